// Who else drives in the test race, place by place: which car, how it looks and where on the grid it stands.
#pragma once

#include "engine/object/event_subscriber.h"
#include "engine/uikit/widgets/wrappers.h"
#include "tools/test_races/test_race_payload.h"

namespace torvex::game {

class TestRaceOpponentPanel : public EventSubscriber {
    REGISTERED(TestRaceOpponentPanel)
public:
    using Opponent = TestRacePayload::OpponentData;
    static constexpr const char* kTestRaceMatchPlayerUpgradesNameKey = "TestRaceMatchPlayerUpgrades";

    static void LoadVantorPrefs(const Shared<TestRacePayload>& payload);
    void Setup(const Shared<TestRacePayload>& payload);
    void RefreshData(const List<Shared<Opponent>>& opponents);
    void ClearOpponents();
    void SetItemValue(int place, const Shared<Opponent>& opponent);  // none leaves the place empty

    void OnMatchPlayerUpgradesToggleChanged(bool isOn);
    void OnPickSplineSideToggleChanged(bool isOn);
    void OnForceFactoryWheelColor(bool isOn);

protected:
    void Subscribe() override;

private:
    void LockModes(bool areLocked);

    Ref<Node> m_contentContainer;  // takes an item for each place
    Ref<Toggle> m_matchPlayerUpgradesToggle, m_pickSplineSideToggle, m_forceFactoryWheelColorToggle;

    bool m_isSetup = false;
    Shared<TestRacePayload> m_testRacePayload;
};

class TestRaceOpponentItem : public Component {
    REGISTERED(TestRaceOpponentItem)
public:
    using Opponent = TestRacePayload::OpponentData;
    static constexpr const char *kTestRaceOpponentCarNameKey = "TestRaceOpponent{0}CarName",
                                *kTestRaceOpponentCarVariantKey = "TestRaceOpponent{0}CarVariant",
                                *kTestRaceOpponentGridSlotKey = "TestRaceOpponent{0}GridSlot";
    static constexpr int kGridSlotAmount = 16;

    // What the place holds in the next run of the game.
    static void Remember(int place, const Shared<Opponent>& opponent);
    static Shared<Opponent> Remembered(int place);

    void RefreshData(const Shared<Opponent>& opponent, int place, const Ref<TestRaceOpponentPanel>& panel);

    void OnActiveChanged(bool isActive);
    void OnPlayerCarSelectorPressed();
    void OnCarDropdownChanged(int32_t index);
    void OnCarVariantDropdownChanged(int32_t index);
    void OnGridSlotDropdownChanged(int32_t index);

private:
    void OnCarSelected(const Shared<CarData>& car);
    void Store(const Shared<Opponent>& opponent);

    Ref<Label> m_opponentTitle;
    Ref<Toggle> m_activeToggle;
    Ref<Node> m_settings;  // the lists; only while the place is used
    Ref<VantorDropdown> m_carDropdown, m_carVariantDropdown, m_gridSlotDropdown;

    int m_listIndex = 0;
    Ref<TestRaceOpponentPanel> m_panel;
    Shared<Opponent> m_selectedOpponentData;  // none for an empty place
};

}  // namespace torvex::game
