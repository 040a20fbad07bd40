/*
 * Lets the user pick a recorded drive and a track, then loads that track's scene with both in a
 * payload for the ghost viewer's controller. Choosing a drive reads its file, looks up its car and
 * preselects a track. The watch button can be pressed only while that car is known, and
 * OnWatchClicked counts on this: it uses m_ghost without testing it.
 */
#include "tools/test_races/ghost_viewer_screen.h"

#include "game/cars/ghost_recording.h"
#include "game/data/races/race_database.h"
#include "game/popups/splash_screen_data.h"
#include "tools/test_races/choices.h"
#include "tools/test_races/ghost_viewer_controller.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE(GhostViewerScreen, TestRaceToolScreen) {}
DESCRIBE(GhostChooser, Component) {
    FIELDS(m_ghostDropDown, m_trackDropDown, m_carLabel, m_watchButton);
    OPERATIONS(OnGhostDropdownValueChanged, OnWatchClicked);
}

void GhostChooser::OnCreate() {
    m_ghostNames = TestRaceChoices::RecordedDrives();
    m_trackNames = TestRaceChoices::AllTracks();
    m_ghostDropDown->SetOptions(m_ghostNames.empty() ? std::vector<std::string>{"No recording"}
                                                     : m_ghostNames);
    m_trackDropDown->SetOptions(m_trackNames);
    // The first entry is handled by hand, so label, button and track fit the list from the start.
    // It comes last because it searches m_trackNames and sets the track list.
    OnGhostDropdownValueChanged(0);
}

void GhostChooser::OnGhostDropdownValueChanged(int32_t index) {
    const std::string name = m_ghostNames.empty() ? "" : m_ghostNames.at(static_cast<size_t>(index));
    m_ghost = name.empty() ? nullptr : GhostFiles::DeserialiseFromFile(name);
    const Shared<CarData> car = m_ghost ? CarDatabase::GetByGUID(m_ghost->CarID) : nullptr;
    SetInteractable(m_watchButton, car != nullptr);
    SetText(m_carLabel,
            car ? Format("{0}, {1:F2}s", car->DisplayNameWithStars(), m_ghost->RaceDuration) : "");
    if (car) ChooseTrackOf(name);
}

// That of its race, or else the one that its name tells. For others somebody has to say it.
void GhostChooser::ChooseTrackOf(const std::string& name) {
    const auto race = RaceEventsDatabase::GetRaceEventByGUID(m_ghost->RaceEventID);
    const auto track = std::ranges::find_if(m_trackNames, [&](const std::string& entry) {
        const auto& [scene, layout] = TestRaceChoices::SplitTrack(entry);
        return race ? scene == race->TrackSceneName() && layout == race->TrackPrefab
                    : name.find(scene + "_" + layout) != std::string::npos;
    });
    // The first fitting track in the list wins. Without one the earlier choice stays.
    if (track != m_trackNames.end())
        m_trackDropDown->ChooseQuietly(static_cast<int>(track - m_trackNames.begin()));
}

void GhostChooser::OnWatchClicked() {
    const auto payload = Make<GhostViewerPayload>();
    payload->Ghost = m_ghost;
    payload->CarData = CarDatabase::GetByGUID(m_ghost->CarID);
    std::tie(payload->TrackName, payload->TrackPrefab) =
        TestRaceChoices::SplitTrack(m_trackNames.at(static_cast<size_t>(m_trackDropDown->Chosen())));
    // The payload has to wait before the scene changes, as the track scene runs what waits.
    GhostViewerController::SetGhostViewerPayload(payload);
    SplashScreenData::GoToScene(payload->TrackName, SplashScreenData::RevealImageType::Daytime);
}

}  // namespace torvex::game
