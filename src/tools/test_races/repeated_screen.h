// Runs batches of repeated test races: every chosen car on every chosen track, at every upgrade level. All results go
// into one file.
#pragma once

#include "engine/uikit/widgets/wrappers.h"
#include "game/data/races/race_event_data.h"
#include "tools/test_races/test_race_payload.h"
#include "tools/test_races/tool_screen.h"

namespace torvex::game {

class RepeatedTestRaceScreen : public TestRaceToolScreen {
    REGISTERED(RepeatedTestRaceScreen)
public:
    // clang-format off
    static constexpr const char
        *c_repeated_test_race_track_index_key = "RepeatedTestRaceTrackIndex",
        *c_repeated_test_race_car_index_key = "RepeatedTestRaceCarIndex",
        *c_repeated_test_race_use_racing_line_offset_key = "RepeatedTestRaceUseRacingLineOffset",
        *c_repeated_test_race_use_fastest_racing_line_key = "RepeatedTestRaceUseFastestRacingLine",
        *c_repeated_test_race_time_scale_key = "RepeatedTestRaceUTimeScale";
    // clang-format on

    void OnUpdate() override;
    void RefreshContent(const Value& payload) override;
    void OnHasTransitionedIn() override;

    void OnRaceClicked();
    void OnCarDropdownValueChanged(int32_t index);
    void OnTrackDropdownValueChanged(int32_t index);
    void OnUseRacingLineOffsetChanged(bool isOn);
    void OnUseFastestRacingLineChanged(bool isOn);
    void OnTimeScaleInputFieldChanged(const std::string& text);

private:
    void Setup();
    void SelectCars(int index);    // of the list: one car, those of a tier, or all
    void SelectTracks(int index);  // the same for tracks
    static std::vector<std::string> TracksOfTier(const TierData& tier);
    void UpdateSavePath();
    void GoToRace();

    Ref<VantorDropdown> m_car_dropdown, m_track_dropdown;
    Ref<Label> m_save_name_text, m_save_folder_text, m_selected_cars_text, m_selected_tracks_text;
    Ref<Toggle> m_use_racing_line_offset_toggle, m_use_fastest_racing_line_toggle;
    Ref<InputField> m_time_scale_input_field;

    bool m_setup = false;
    std::vector<std::string> m_car_names, m_track_names;
    std::vector<Shared<CarData>> m_selected_cars;
    std::vector<std::string> m_selected_tracks;
    bool m_use_racing_line_offset = false, m_use_fastest_racing_line = false;
    float m_time_scale = 1;
    Shared<TestRacePayload> m_test_race_payload;

    // ---- the batch
    bool m_running_repeated_tests = false;
    bool m_gone_to_race_scene = false;  // the screen hasn't been shown since
    size_t m_repeated_tests_car_index = 0, m_repeated_tests_track_index = 0;
};

}  // namespace torvex::game
