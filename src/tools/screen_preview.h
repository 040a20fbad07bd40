// Opens any screen, popup or overlay over the scene that it belongs to, for a sample player of the real backend.
//
//     ./play --screen MessagePopup [--player veteran] [--size 1560x720 --notch] [--language de] [--picture FILE]
//     ./play --screens FOLDER      a picture of each, and contact sheets
#pragma once

#include "engine/engine.h"
#include "ui/kit/screen_sample.h"

namespace torvex {
class VantorScreenBase;
}

namespace torvex::game {

class RaceEventPayload;

class ScreenPreview : public Component {
    REGISTERED(ScreenPreview)
public:
    using Sample = ScreenSample::Setup;

    static Ref<ScreenPreview> Create();  // it outlives scenes
    // For the command line. Throws Error, with the nearest name, for an unknown screen or player.
    static void RunFromArguments();

    // The declared samples, and a plain one for each other screen that has a template; sorted by stage.
    static std::vector<Sample> AllSamples();
    static std::string NameOf(const Sample& sample);  // "NetworkRequestOverlay.failed"

    // Boots the game as "new", "early", "mid" or "veteran". It needs an empty data folder.
    Routine Boot(std::string player);
    // Loads the sample's scene unless that is up, and closes what was shown before.
    Routine Prepare(Sample sample);
    // Ends when the screen has moved in. Shown() is none if it never opened.
    Routine Open(Sample sample);
    const Ref<VantorScreenBase>& Shown() const { return m_shown; }

private:
    Routine EnterMenus();
    Routine EnterRace();
    Routine Run(std::string player, std::vector<Sample> samples);

    bool m_isBooted = false, m_isPrepared = false;
    std::optional<ScreenSample::Stage> m_stage;
    std::string m_stageScene;
    Shared<RaceEventPayload> m_race;                      // that of the stage "Race"
    ScreenNames m_homeScreen = ScreenNames::EmptyScreen;  // under the popups of this stage
    Ref<VantorScreenBase> m_shown;
};

}  // namespace torvex::game
