// Three ghosts to choose from. The chosen one's recording is fetched while the two stand face to face; then the race
// can start.
#pragma once

#include "engine/uikit/group.h"
#include "engine/uikit/screens/blurred_background.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/player/race_event_payload.h"

namespace torvex {
class SpinnerElement;
}

namespace torvex::game {

class InternetElement;
class PvGEventOpponentElement;
class PvGEventPlayerElement;
class RaceEventNameElement;

struct PvGEventOpponentSelectScreenData : Record {
    REGISTERED(PvGEventOpponentSelectScreenData)
public:
    Shared<PvGEvent> Event;
    Shared<PvGEventPlayerData> EventPlayerData;
    Shared<game::RaceEventPayload> RaceEventPayload;
    Shared<PVGMatchmakeSucessData> MatchmakeSucessData;
};

class PvGEventOpponentSelectScreen : public BlurredScreenBase {
    REGISTERED(PvGEventOpponentSelectScreen)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;
    void OnHasTransitionedOut() override;
    void OnBackButton() override;

    void OnOpponentClicked(int index);
    void OnFirstOpponentClicked() { OnOpponentClicked(0); }
    void OnSecondOpponentClicked() { OnOpponentClicked(1); }
    void OnThirdOpponentClicked() { OnOpponentClicked(2); }
    void OnRaceButtonClicked();

private:
    static constexpr int kSlots = PVGEventManager::kNumOpponents;
    static constexpr float kRaceButtonFadeInTime = 0.55f;  // seconds

    Routine Reveal();
    void StartOpponentImageCapture();
    void FinishOpponentImageCapture();
    void OnOpponentImageCaptured(int slot, int opening, const std::string& car,
                                 const Shared<Texture>& picture);
    Routine OnVSAnimationFinished();
    void OnSyncedEvents();
    void ShowVersus(bool isShown);
    Shared<PVGRaceOpponentData> OpponentAt(int slot) const;

    Ref<Node> m_inputBlocker;
    Ref<RaceEventNameElement> m_topBarRaceName;
    Ref<PvGEventPlayerElement> m_topBarPlayerElement, m_versusPlayerElement;
    std::vector<Ref<PvGEventOpponentElement>> m_opponentElements;
    Ref<PvGEventOpponentElement> m_versusOpponentElement;
    Ref<Node> m_choiceRoot, m_versusRoot;
    std::vector<Ref<Graphic>> m_tintedSashes;               // in the event's colour
    std::vector<Ref<Image>> m_opponentCarSilhouetteImages;  // behind the rivals
    Ref<Node> m_raceButtonRoot;
    Ref<torvex::CanvasGroup> m_raceButtonCanvasGroup;
    Ref<Node> m_waitingPanelRoot;
    Ref<SpinnerElement> m_waitingPanelSpinnerElement;
    Ref<InternetElement> m_waitingPanelInternetElement;
    float m_versusTime = 1.2f;  // seconds that the two stand face to face at least

    Shared<PvGEventOpponentSelectScreenData> m_data;
    bool m_eventEnded = false, m_showAIOpponentTimes = true;
    Shared<PVGRaceOpponentData> m_selectedOpponent;
    std::array<Shared<Sprite>, kSlots> m_opponentSprites;  // of their own cars
    int m_numOpponentsWithCustomisation = 0;               // pictures that are on their way
    int m_openings = 0;                                    // a picture of an earlier one comes too late
};

}  // namespace torvex::game
