// Where the test race runs: on a layout of a track scene, or as one of the game's races.
#pragma once

#include "engine/object/event_subscriber.h"
#include "engine/uikit/widgets/wrappers.h"
#include "tools/test_races/test_race_payload.h"

namespace torvex::game {

class TestRaceTrackPanel : public EventSubscriber {
    REGISTERED(TestRaceTrackPanel)
public:
    static constexpr const char *kAllFilterLabel = "All",
                                *kTestRaceRaceEventNameKey = "TestRaceRaceEventName";

    void LoadVantorPrefs(const Shared<TestRacePayload>& payload);  // what was chosen in an earlier run
    void Setup(const Shared<TestRacePayload>& payload);

    void OnUseRaceEventToggle(bool isOn);
    void OnDoSmashEventToggle(bool isOn);
    void OnChangeRaceEventButtonPressed(int32_t indexChange);
    void OnTrackFilterDropdownValueChanged(int32_t);
    void OnTrackDropdownValueChanged(int32_t index);
    void OnRaceEventFilterDropdownValueChanged(int32_t);
    void OnRaceEventDropdownValueChanged(int32_t index);

protected:
    void Subscribe() override;

private:
    using Names = std::vector<std::string>;

    void CollectRaceEventNames();
    Names FilterTrackNames() const;
    Names FilterRaceEventNames() const;
    void ShowLists();
    void StoreTrackAndPrefabName(const std::string& track);
    void StoreRaceEvent(const std::string& name);
    static List<Shared<TestRacePayload::OpponentData>> CopyRaceOpponentsFromEvent(const RaceEventData& race);
    void UpdateEventUnlockedText();

    Ref<Node> m_trackDropDownContainer, m_raceEventContainer;  // one of them is shown
    Ref<VantorDropdown> m_trackFilterDropDown, m_trackDropDown, m_raceEventFilterDropDown,
        m_raceEventDropDown;
    Ref<Toggle> m_useRaceEventToggle, m_doSmashEventToggle;
    Ref<Label> m_eventUnlockedLabel;

    bool m_setup = false;
    Shared<TestRacePayload> m_testRacePayload;
    Names m_trackSceneNames, m_trackNames;  // the entries of the lists; a filter begins with kAllFilterLabel
    Names m_raceEventTierNames, m_raceEventNames;
    std::vector<std::pair<std::string, Names>> m_raceEventDictionary;  // "Road - Tier 2" and its races
};

}  // namespace torvex::game
