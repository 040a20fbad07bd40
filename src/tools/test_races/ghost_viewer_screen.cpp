#include "tools/test_races/ghost_viewer_screen.h"

#include "game/cars/ghost_recording.h"
#include "game/data/races/race_database.h"
#include "game/popups/splash_screen_data.h"
#include "game/test_races/ghost_viewer_controller.h"
#include "tools/test_races/choices.h"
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
    OnGhostDropdownValueChanged(0);
}

// A drive of one of the game's races knows its track. For others somebody has to say it.
void GhostChooser::OnGhostDropdownValueChanged(int32_t index) {
    m_ghost = m_ghostNames.empty()
                  ? nullptr
                  : GhostFiles::DeserialiseFromFile(m_ghostNames.at(static_cast<size_t>(index)));
    const Shared<CarData> car = m_ghost ? CarDatabase::GetByGUID(m_ghost->CarID) : nullptr;
    SetInteractable(m_watchButton, car != nullptr);
    SetText(m_carLabel,
            car ? Format("{0}, {1:F2}s", car->DisplayNameWithStars(), m_ghost->RaceDuration) : "");
    const auto race = m_ghost ? RaceEventsDatabase::GetRaceEventByGUID(m_ghost->RaceEventID) : nullptr;
    const auto track = race
                           ? std::ranges::find(m_trackNames, race->TrackSceneName() + "-" + race->TrackPrefab)
                           : m_trackNames.end();
    if (track != m_trackNames.end())
        m_trackDropDown->ChooseQuietly(static_cast<int>(track - m_trackNames.begin()));
}

void GhostChooser::OnWatchClicked() {
    const auto payload = Make<GhostViewerPayload>();
    payload->Ghost = m_ghost;
    payload->CarData = CarDatabase::GetByGUID(m_ghost->CarID);
    std::tie(payload->TrackName, payload->TrackPrefab) =
        TestRaceChoices::SplitTrack(m_trackNames.at(static_cast<size_t>(m_trackDropDown->Chosen())));
    GhostViewerController::SetGhostViewerPayload(payload);
    SplashScreenData::GoToScene(payload->TrackName, SplashScreenData::RevealImageType::Daytime);
}

}  // namespace torvex::game
