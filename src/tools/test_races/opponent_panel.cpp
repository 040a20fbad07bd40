/*
 * Edits the opponents of a test race and remembers them in the local settings. The panel owns the
 * link to the payload, and an item shows one place of its opponent list. A change in an item goes
 * through Store, which writes the settings and hands the opponent to the panel; the panel puts it
 * into the payload and redraws the items from there. LoadVantorPrefs goes the other way and fills
 * a payload from the settings. Setup has to give the panel its payload before the toggles have any
 * effect.
 */
#include "tools/test_races/opponent_panel.h"

#include "tools/test_races/car_select_popup.h"
#include "tools/test_races/choices.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

using Choices = TestRaceChoices;

DESCRIBE(TestRaceOpponentPanel, EventSubscriber) {
    FIELDS(m_contentContainer, m_matchPlayerUpgradesToggle, m_pickSplineSideToggle,
           m_forceFactoryWheelColorToggle);
    OPERATIONS(OnMatchPlayerUpgradesToggleChanged, OnPickSplineSideToggleChanged, OnForceFactoryWheelColor);
}
DESCRIBE(TestRaceOpponentItem, Component) {
    FIELDS(m_opponentTitle, m_activeToggle, m_settings, m_carDropdown, m_carVariantDropdown,
           m_gridSlotDropdown);
    OPERATIONS(OnActiveChanged, OnPlayerCarSelectorPressed, OnCarDropdownChanged, OnCarVariantDropdownChanged,
               OnGridSlotDropdownChanged);
}

// ---------------------------------------------------------------- the panel

void TestRaceOpponentPanel::LoadVantorPrefs(const Shared<TestRacePayload>& payload) {
    // An empty place still gets an entry, a null one, so that an index in this list is the place
    // number.
    payload->RaceOpponents = List<Shared<Opponent>>::New();
    for (int place = 0; place < TestRacePayload::kNumOpponents; ++place)
        payload->RaceOpponents.Add(TestRaceOpponentItem::Remembered(place));
    payload->MatchPlayerUpgrades = Choices::IsOn(kTestRaceMatchPlayerUpgradesNameKey);
}

void TestRaceOpponentPanel::Setup(const Shared<TestRacePayload>& payload) {
    // While this is false the toggle handlers return at once, so filling the toggles writes
    // nothing back to the payload or the settings.
    m_isSetup = false;
    m_testRacePayload = payload;
    RefreshData(payload->RaceOpponents);
    LockModes(payload->RaceEventData != nullptr);
    m_matchPlayerUpgradesToggle->SetOnQuietly(payload->MatchPlayerUpgrades);
    m_pickSplineSideToggle->SetOnQuietly(payload->PickSplineSide);
    m_forceFactoryWheelColorToggle->SetOnQuietly(payload->ForceFactoryWheelColor);
    m_isSetup = true;
}

void TestRaceOpponentPanel::RefreshData(const List<Shared<Opponent>>& opponents) {
    // Rows are numbered in the order in which FillRows hands them over, and a row later stores its
    // opponent under that number.
    int place = 0;
    FillRows<TestRaceOpponentItem>(
        m_contentContainer, "TestRaceOpponentItem", opponents,
        [&](TestRaceOpponentItem& item, const auto& opponent) { item.RefreshData(opponent, place++, this); });
}

// Empties the places but keeps their entries, so the rows and their numbers stay. The settings are
// emptied too, or LoadVantorPrefs would bring the opponents back.
void TestRaceOpponentPanel::ClearOpponents() {
    for (int place = 0; place < m_testRacePayload->RaceOpponents.Count(); ++place) {
        TestRaceOpponentItem::Remember(place, nullptr);
        m_testRacePayload->RaceOpponents[place] = nullptr;
    }
    RefreshData(m_testRacePayload->RaceOpponents);
}

void TestRaceOpponentPanel::SetItemValue(int place, const Shared<Opponent>& opponent) {
    // A place outside the list is ignored; the list never grows here.
    if (place < 0 || place >= m_testRacePayload->RaceOpponents.Count()) return;
    m_testRacePayload->RaceOpponents[place] = opponent;
    RefreshData(m_testRacePayload->RaceOpponents);
}

void TestRaceOpponentPanel::Subscribe() {
    // A payload that holds no bool counts as off and changes nothing.
    const auto fastestLine = [this](const Value& payload) {
        if (payload.If<bool>().value_or(false)) m_pickSplineSideToggle->SetOn(false);
    };
    SubscribeTo(TestRaceUIEventCode::CarChanged, [this] {
        m_matchPlayerUpgradesToggle->SetOn(Choices::IsOn(kTestRaceMatchPlayerUpgradesNameKey));
    });
    SubscribeTo(TestRaceUIEventCode::RaceEventChanged,
                [this] { RefreshData(m_testRacePayload->RaceOpponents); });
    SubscribeTo(TestRaceUIEventCode::EventModeChanged, [this](const Value& isRaceEvent) {
        // Both modes go off before the lock, because LockModes blocks input but leaves the values.
        // A mode that was on would otherwise stay on where the user can't reach it.
        m_matchPlayerUpgradesToggle->SetOn(false);
        m_pickSplineSideToggle->SetOn(false);
        LockModes(isRaceEvent.As<bool>());
        RefreshData(m_testRacePayload->RaceOpponents);
    });
    SubscribeTo(TestRaceUIEventCode::FastestRacingLineToggled, fastestLine);
    SubscribeTo(TestRaceUIEventCode::GhostModeToggled, fastestLine);
    if (m_testRacePayload) Setup(m_testRacePayload);  // what happened before the panel was first opened
}

// A race of the game says itself how its opponents drive.
void TestRaceOpponentPanel::LockModes(bool areLocked) {
    m_matchPlayerUpgradesToggle->SetInteractable(!areLocked);
    m_pickSplineSideToggle->SetInteractable(!areLocked);
}

void TestRaceOpponentPanel::OnMatchPlayerUpgradesToggleChanged(bool isOn) {
    if (!m_isSetup) return;
    // Of the three toggles this is the one kept in the settings, where LoadVantorPrefs and the
    // CarChanged handler read it again.
    m_testRacePayload->MatchPlayerUpgrades = isOn;
    Choices::SetOn(kTestRaceMatchPlayerUpgradesNameKey, isOn);
    m_testRacePayload->UpdateStatsSavePath();
}

void TestRaceOpponentPanel::OnPickSplineSideToggleChanged(bool isOn) {
    if (!m_isSetup) return;
    m_testRacePayload->PickSplineSide = isOn;
    m_testRacePayload->UpdateStatsSavePath();
    // Routed last, so a listener that looks into the payload finds the new value.
    EventRouter::Route(TestRaceUIEventCode::PickSplineSideToggled, isOn);
}

void TestRaceOpponentPanel::OnForceFactoryWheelColor(bool isOn) {
    if (m_isSetup) m_testRacePayload->ForceFactoryWheelColor = isOn;
}

// ---------------------------------------------------------------- one place

void TestRaceOpponentItem::Remember(int place, const Shared<Opponent>& opponent) {
    LocalSettings settings = Choices::Settings();
    const std::string car = Format(kTestRaceOpponentCarNameKey, place),
                      look = Format(kTestRaceOpponentCarVariantKey, place),
                      gridSlot = Format(kTestRaceOpponentGridSlotKey, place);
    // The old values go first, so that a part the new opponent lacks doesn't survive from the one
    // before. For place 2 the car's key is "TestRaceOpponent2CarName". A null opponent ends here,
    // and the missing car name is what marks the place as empty.
    for (const std::string& key : {car, look, gridSlot}) settings.Delete(key);
    if (!opponent) return;
    if (opponent->CarData) settings.SetString(car, opponent->CarData->DisplayNameWithStars());
    if (opponent->CarVariant) settings.SetString(look, opponent->CarVariant->Name);
    // Slots count from 1, so 0 means none and leaves the key deleted.
    if (opponent->GridSlot > 0) settings.SetInt(gridSlot, opponent->GridSlot);
}

Shared<TestRacePayload::OpponentData> TestRaceOpponentItem::Remembered(int place) {
    const LocalSettings settings = Choices::Settings();
    const auto name = settings.TryGetString(Format(kTestRaceOpponentCarNameKey, place));
    const Shared<CarData> car = name ? CarDatabase::GetByDisplayNameWithStarts(*name) : nullptr;
    // The car decides whether the place is used: with no saved name, or one that finds no car, the
    // look and the grid slot aren't even read.
    if (!car) return nullptr;
    const auto opponent = Make<Opponent>();
    opponent->CarData = car;
    if (const auto look = settings.TryGetString(Format(kTestRaceOpponentCarVariantKey, place))) {
        opponent->CarVariant = CarVariant::Load(*look);
        if (!opponent->CarVariant) Debug::LogWarning("Failed to load specified variant resource {0}.", *look);
    }
    // Covers both a look that was never saved and one that failed to load.
    if (!opponent->CarVariant) opponent->CarVariant = car->BaseVariant();
    opponent->GridSlot = settings.GetInt(Format(kTestRaceOpponentGridSlotKey, place));
    return opponent;
}

void TestRaceOpponentItem::RefreshData(const Shared<Opponent>& opponent, int place,
                                       const Ref<TestRaceOpponentPanel>& panel) {
    m_selectedOpponentData = opponent;
    m_listIndex = place;
    m_panel = panel;
    GetNode()->SetName(Format("Item {0}", place));
    SetText(m_opponentTitle, Format("OPPONENT #{0}", place));
    // Set quietly, as OnActiveChanged would replace the opponent with a new default one.
    m_activeToggle->SetOnQuietly(opponent != nullptr);
    SetActive(m_settings, opponent != nullptr);
    // The lists of an empty place keep their old entries, which don't show as m_settings is
    // hidden.
    if (!opponent) return;

    const Shared<CarData>& car = opponent->CarData;
    m_carDropdown->SetOptions(CarDatabase::DisplayNames(true));
    if (car)
        m_carDropdown->ChooseQuietly(CarDatabase::GetIndexByGUID(car->Guid));
    else
        m_carDropdown->ChooseNone();

    std::vector<std::string> slots;
    for (int slot = 1; slot <= kGridSlotAmount; ++slot) slots.push_back(std::to_string(slot));
    m_gridSlotDropdown->SetOptions(slots);
    // Slot 1 is entry 0, so slot 5 is entry 4; OnGridSlotDropdownChanged adds the 1 again.
    m_gridSlotDropdown->ChooseQuietly(opponent->GridSlot - 1);

    const auto looks = car ? Map(Choices::LooksOf(*car), [](const auto& look) { return look->Name; })
                           : std::vector<std::string>();
    const auto chosen =
        opponent->CarVariant ? std::ranges::find(looks, opponent->CarVariant->Name) : looks.end();
    m_carVariantDropdown->SetOptions(looks);
    m_carVariantDropdown->ChooseQuietly(chosen != looks.end() ? static_cast<int>(chosen - looks.begin()) : 0);
}

void TestRaceOpponentItem::Store(const Shared<Opponent>& opponent) {
    // The settings are written before the panel is told, as SetItemValue refreshes the rows, this
    // one included.
    Remember(m_listIndex, opponent);
    m_panel->SetItemValue(m_listIndex, opponent);
}

void TestRaceOpponentItem::OnActiveChanged(bool isActive) {
    if (!isActive) return Store(nullptr);
    // A place switched on starts with the database's first car in its base look, on the slot after
    // its own number: place 0 takes slot 1, place 3 slot 4. What it held before was deleted when
    // it was switched off.
    const auto opponent = Make<Opponent>();
    opponent->CarData = CarDatabase::Get(0);
    opponent->CarVariant = opponent->CarData->BaseVariant();
    opponent->GridSlot = m_listIndex + 1;
    Store(opponent);
}

void TestRaceOpponentItem::OnCarDropdownChanged(int32_t index) { OnCarSelected(CarDatabase::Get(index)); }

void TestRaceOpponentItem::OnCarSelected(const Shared<CarData>& car) {
    if (!m_selectedOpponentData) return;
    m_selectedOpponentData->CarData = car;
    // A look belongs to its car, so a new car starts with its base one. The grid slot stays.
    m_selectedOpponentData->CarVariant = car->BaseVariant();
    Store(m_selectedOpponentData);
}

void TestRaceOpponentItem::OnCarVariantDropdownChanged(int32_t index) {
    if (!m_selectedOpponentData || !m_selectedOpponentData->CarData) return;
    // The index counts in the same list of looks that RefreshData put into the dropdown.
    m_selectedOpponentData->CarVariant =
        Choices::LooksOf(*m_selectedOpponentData->CarData).at(static_cast<size_t>(index));
    Store(m_selectedOpponentData);
}

void TestRaceOpponentItem::OnGridSlotDropdownChanged(int32_t index) {
    if (!m_selectedOpponentData) return;
    m_selectedOpponentData->GridSlot = index + 1;
    Store(m_selectedOpponentData);
}

void TestRaceOpponentItem::OnPlayerCarSelectorPressed() {
    if (!m_selectedOpponentData) return;
    // The popup answers later, when this item may be gone, so the callback tests its Ref before
    // using it.
    Navigation::OpenPopup(PopupNames::TestRaceCarSelectPopup,
                          Make<TestRaceCarSelectPopupData>(m_selectedOpponentData->CarData,
                                                           [item = Ref(this)](const Shared<CarData>& car) {
                                                               if (item) item->OnCarSelected(car);
                                                           }));
}

}  // namespace torvex::game
