/*
 * Lets a developer choose cars and tracks, then races every chosen car on every chosen track, one
 * pair after another. Setup fills the lists and restores the saved choices, OnRaceClicked starts
 * the results file and the first race, and OnUpdate moves on to the next pair each time the screen
 * is back. The place in the batch is kept in the screen itself, so the same screen object has to
 * last through the scene changes. The choices reach the race through a shared payload and two
 * static settings.
 */
#include "tools/test_races/repeated_screen.h"

#include "core/files.h"
#include "core/number_text.h"
#include "engine/app/time_utils.h"
#include "engine/store/data_folder.h"
#include "game/base/game.h"
#include "game/cars/car_inputs_ai.h"
#include "game/data/races/race_database.h"
#include "game/popups/splash_screen_data.h"
#include "tools/test_races/choices.h"
#include "tools/test_races/repeated_test_race_controller.h"

namespace torvex::game {
namespace {

using Choices = TestRaceChoices;

// Keeps the order in which names first appear. A track that several events or tiers use is
// therefore raced only once for each car.
void AddOnce(std::vector<std::string>& names, const std::vector<std::string>& more) {
    for (const std::string& name : more)
        if (!std::ranges::count(names, name)) names.push_back(name);
}

// A remembered place in a list that has become shorter is forgotten.
int SavedPlace(const char* key, const std::vector<std::string>& entries, const char* error) {
    // What is saved is a position and not a name: with 40 entries 0 to 39 are accepted, while 40
    // is reported, deleted and replaced by the first entry.
    const int32_t saved = Choices::Settings().GetInt(key);
    if (saved >= 0 && saved < std::ssize(entries)) return saved;
    Debug::LogError("{0}", error);
    Choices::Settings().Delete(key);
    return 0;
}

// "All Tier 1 Cars" and so on, then "All Cars".
void AddGroups(std::vector<std::string>& names, const char* what) {
    // SelectCars and SelectTracks work out the group from its position alone, so the order here,
    // tiers first and the whole list last, has to stay as they expect.
    for (int tier = 1; tier <= TierDatabase::Count(); ++tier)
        names.push_back(Format("All Tier {0} {1}", tier, what));
    names.push_back(Format("All {0}", what));
}

}  // namespace

DESCRIBE(RepeatedTestRaceScreen, TestRaceToolScreen) {
    FIELDS(m_car_dropdown, m_track_dropdown, m_save_name_text, m_save_folder_text, m_selected_cars_text,
           m_selected_tracks_text, m_use_racing_line_offset_toggle, m_use_fastest_racing_line_toggle,
           m_time_scale_input_field);
    OPERATIONS(OnRaceClicked, OnCarDropdownValueChanged, OnTrackDropdownValueChanged,
               OnUseRacingLineOffsetChanged, OnUseFastestRacingLineChanged, OnTimeScaleInputFieldChanged);
}

void RepeatedTestRaceScreen::RefreshContent(const Value& payload) {
    TestRaceToolScreen::RefreshContent(payload);
    if (!m_setup) Setup();
    // The name contains the time, so a refresh between two races of a batch would send the
    // remaining results to another file, one without a header.
    if (!m_running_repeated_tests) UpdateSavePath();
}

void RepeatedTestRaceScreen::OnHasTransitionedIn() {
    TestRaceToolScreen::OnHasTransitionedIn();
    // Allows OnUpdate to go on to the next pair, now that the race is over and the screen is shown
    // again.
    m_gone_to_race_scene = false;
}

// ---------------------------------------------------------------- choices

void RepeatedTestRaceScreen::Setup() {
    m_test_race_payload = Make<TestRacePayload>();
    m_car_names = CarDatabase::DisplayNames(true);
    AddGroups(m_car_names, "Cars");
    m_car_dropdown->SetOptions(m_car_names);
    // The change handler must not run at this point: it calls UpdateSavePath, which looks up a
    // name in m_track_names while that is still empty. SelectCars is called directly instead.
    m_car_dropdown->ChooseQuietly(
        SavedPlace(c_repeated_test_race_car_index_key, m_car_names, "Saved car index is out of range!"));
    SelectCars(m_car_dropdown->Chosen());

    m_track_names = Choices::AllTracks();
    AddGroups(m_track_names, "Tracks");
    m_track_dropdown->SetOptions(m_track_names);
    m_track_dropdown->ChooseQuietly(SavedPlace(c_repeated_test_race_track_index_key, m_track_names,
                                               "Saved track index is out of range!"));
    SelectTracks(m_track_dropdown->Chosen());

    const LocalSettings settings = Choices::Settings();
    m_use_racing_line_offset = settings.GetInt(c_repeated_test_race_use_racing_line_offset_key) == 1;
    m_use_racing_line_offset_toggle->SetOnQuietly(m_use_racing_line_offset);
    m_use_fastest_racing_line = settings.GetInt(c_repeated_test_race_use_fastest_racing_line_key) == 1;
    m_use_fastest_racing_line_toggle->SetOnQuietly(m_use_fastest_racing_line);
    // Without a saved value the scale is 1, and a saved one below 1 is raised to 1, the same limit
    // as for typed input.
    m_time_scale = std::max(settings.GetFloat(c_repeated_test_race_time_scale_key, 1), 1.0f);
    m_time_scale_input_field->SetText(Format("{0}", m_time_scale));
    m_setup = true;
}

// Single cars come first in the list, in the order of the database, then the tiers, then all. With
// 30 cars and 5 tiers, index 30 makes only 1 and picks tier 1, 34 picks tier 5, and 35 makes only
// 6, which is above the number of tiers and so takes every tier.
void RepeatedTestRaceScreen::SelectCars(int index) {
    const int numCars = CarDatabase::Count(), numTiers = TierDatabase::Count();
    m_selected_cars.clear();
    if (index < numCars) {
        m_selected_cars = {CarDatabase::Get(index)};
    } else {
        const int only = index - numCars + 1;
        for (int tier = 1; tier <= numTiers; ++tier)
            if (only == tier || only > numTiers)
                for (const auto& car : CarDatabase::GetAllByTier(tier)) m_selected_cars.push_back(car);
    }
    SetText(m_selected_cars_text, Join(Map(m_selected_cars, &CarData::DisplayNameWithStars), "\n"));
}

void RepeatedTestRaceScreen::SelectTracks(int index) {
    const auto& tiers = TierDatabase::All();
    // The groups at the end are one for each tier and one for all. A list of 27 entries with 5
    // tiers thus has 21 tracks.
    const int numTracks = static_cast<int>(m_track_names.size()) - tiers.Count() - 1;
    m_selected_tracks.clear();
    if (index < numTracks) {
        m_selected_tracks = {m_track_names[static_cast<size_t>(index)]};
    } else {
        // Counts from 0, unlike in SelectCars, since the tiers are indexed directly here. With 21
        // tracks and 5 tiers, index 21 gives 0, the first tier, and 26 gives 5, which means all.
        const int only = index - numTracks;
        for (int tier = 0; tier < tiers.Count(); ++tier)
            if (only == tier || only >= tiers.Count()) AddOnce(m_selected_tracks, TracksOfTier(*tiers[tier]));
    }
    SetText(m_selected_tracks_text, Join(m_selected_tracks, "\n"));
}

// Collects the tracks from the tier's events. An event that isn't set counts as one without races,
// and a race that the database doesn't find is skipped. The names join scene and layout with a
// hyphen, the form that GoToRace hands on to SetTrack.
std::vector<std::string> RepeatedTestRaceScreen::TracksOfTier(const TierData& tier) {
    std::vector<Shared<TierEvent>> events(tier.BossEvents.begin(), tier.BossEvents.end());
    events.insert(events.end(), {tier.LadderEvent, tier.EasyMoneyEvent, tier.DailyBattleEvent,
                                 tier.DailyClassBattleEvent, tier.DoublePayoutEvent});
    std::vector<std::string> tracks;
    for (const Shared<TierEvent>& event : events)
        for (const auto& reference : event ? event->RaceEvents : TierEvent::Races::New())
            if (const auto race = RaceEventsDatabase::GetRaceEventByGUID(reference->RaceEventGuid))
                AddOnce(tracks, {race->TrackSceneName() + "-" + race->TrackPrefab});
    return tracks;
}

// Needs the lists and the payload from Setup. The time down to the second keeps batches with equal
// choices in separate files.
void RepeatedTestRaceScreen::UpdateSavePath() {
    const auto onOrOff = [](bool isOn) { return isOn ? "ON" : "OFF"; };
    std::string name = Format("REPEAT_{0}_{1}_RLOFFSET_{2}_FASTLINE_{3}_TS_{4}_{5:dd-MM-yyyy-HH-mm-ss}.csv",
                              m_car_names[static_cast<size_t>(m_car_dropdown->Chosen())],
                              m_track_names[static_cast<size_t>(m_track_dropdown->Chosen())],
                              onOrOff(m_use_racing_line_offset), onOrOff(m_use_fastest_racing_line),
                              m_time_scale, TimeUtils::UtcNow());
    // Names in the lists contain spaces: "All Tier 1 Cars" becomes "All_Tier_1_Cars".
    std::ranges::replace(name, ' ', '_');
    // Only the file name is stored; the race puts the data folder in front of it, as OnRaceClicked
    // does.
    m_test_race_payload->SavePath = name;
    SetText(m_save_name_text, "CSV save name: " + name);
    SetText(m_save_folder_text, "CSV save folder: " + DataFolder());
}

void RepeatedTestRaceScreen::OnCarDropdownValueChanged(int32_t index) {
    SelectCars(index);
    Choices::Settings().SetInt(c_repeated_test_race_car_index_key, index);
    UpdateSavePath();
}

void RepeatedTestRaceScreen::OnTrackDropdownValueChanged(int32_t index) {
    SelectTracks(index);
    Choices::Settings().SetInt(c_repeated_test_race_track_index_key, index);
    UpdateSavePath();
}

void RepeatedTestRaceScreen::OnUseRacingLineOffsetChanged(bool isOn) {
    m_use_racing_line_offset = isOn;
    // Stored as 1 or 0, and Setup takes only 1 as on.
    Choices::Settings().SetInt(c_repeated_test_race_use_racing_line_offset_key, isOn);
    UpdateSavePath();
}

void RepeatedTestRaceScreen::OnUseFastestRacingLineChanged(bool isOn) {
    m_use_fastest_racing_line = isOn;
    Choices::Settings().SetInt(c_repeated_test_race_use_fastest_racing_line_key, isOn);
    UpdateSavePath();
}

// Slower than real time is of no use, and 0 would never end.
void RepeatedTestRaceScreen::OnTimeScaleInputFieldChanged(const std::string& text) {
    const auto number = TryParseNumber<float>(text);
    // Text that isn't a number, such as a field just emptied, leaves the last scale in force.
    if (!number) return;
    m_time_scale = std::max(*number, 1.0f);
    Choices::Settings().SetFloat(c_repeated_test_race_time_scale_key, m_time_scale);
    UpdateSavePath();
}

// ---------------------------------------------------------------- the batch

void RepeatedTestRaceScreen::OnRaceClicked() {
    // A tier may have no cars or no tracks. GoToRace takes the first entry of both lists, so
    // neither may be empty.
    if (m_selected_cars.empty() || m_selected_tracks.empty()) return;
    UpdateSavePath();  // each batch has a file of its own
    m_test_race_payload->UseFastestRacingLine = m_use_fastest_racing_line;
    RepeatedTestRaceController::SetRepeatedTestRacePayload(m_test_race_payload);
    // Static, so it also holds for the drivers created in the race scene. Either option needs the
    // steering, but only the fastest line is passed in the payload as well.
    CarInputsAI::RacingLineSteeringEnabled = m_use_racing_line_offset || m_use_fastest_racing_line;
    RepeatedTestRaceController::UnattendedTimeScale = m_time_scale;

    const std::string file = DataFolder() + "/" + m_test_race_payload->SavePath;
    // The header has to be in place before the first race, because the races only append their
    // lines. On failure the batch isn't marked as running, so OnUpdate doesn't start anything.
    if (!ReplaceFile(file, std::string(RepeatedTestRaceController::kResultsHeader) + "\n"))
        return Debug::LogError("{0} can't be written, so the races don't start", file);
    m_running_repeated_tests = true;
    m_repeated_tests_car_index = m_repeated_tests_track_index = 0;
    GoToRace();
}

// All cars on the first track, then all on the next.
void RepeatedTestRaceScreen::OnUpdate() {
    // While a race is on its way or running, the indices must stand still; otherwise each further
    // frame would skip a pair.
    if (!m_running_repeated_tests || m_gone_to_race_scene) return;
    // The pair just raced is left behind before the next is chosen. With 2 cars and 3 tracks, car
    // 1 on track 0 is followed by car 0 on track 1; after car 1 on track 2 the track index becomes
    // 3 and the batch ends.
    if (++m_repeated_tests_car_index == m_selected_cars.size()) {
        m_repeated_tests_car_index = 0;
        ++m_repeated_tests_track_index;
    }
    m_running_repeated_tests = m_repeated_tests_track_index < m_selected_tracks.size();
    if (m_running_repeated_tests) GoToRace();
}

void RepeatedTestRaceScreen::GoToRace() {
    m_test_race_payload->SetCarData(m_selected_cars[m_repeated_tests_car_index]);
    Choices::SetTrack(*m_test_race_payload, m_selected_tracks[m_repeated_tests_track_index]);
    // Set before the scene change is asked for, so that an update in the meantime doesn't count
    // on.
    m_gone_to_race_scene = true;
    SplashScreenData::GoToScene(m_test_race_payload->TrackName, SplashScreenData::RevealImageType::Daytime);
}

}  // namespace torvex::game
