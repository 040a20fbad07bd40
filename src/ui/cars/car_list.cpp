/*
 * Fills a scrolling list with owned cars or with cars of the catalogue and keeps its cards up to
 * date. The two public ways in with cars each empty the other kind's list, so an index stands for
 * one car, and then share the plain Init. Items receive their list when they are instantiated and
 * look up their car by index whenever that changes. Taps leave as CarSelected events; fusion
 * changes come in through the list, which hands them to its items.
 */
#include "ui/cars/car_list.h"

#include "game/garage/car_data_utils.h"
#include "game/player/race_event_payload.h"
#include "game/race/race_difficulty.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

// A sorted copy. Each key is computed once: a difficulty takes long, and garages are large.
template <class T, class KeyOf>
List<T> SortedBy(const List<T>& items, const KeyOf& keyOf) {
    // The map keeps keys in ascending order and equal keys in the order of insertion, so cars that
    // tie stay as the caller had them.
    std::multimap<std::invoke_result_t<KeyOf, T>, T> byKey;
    for (const T& item : items) byKey.emplace(keyOf(item), item);
    auto sorted = List<T>::New();
    for (const auto& entry : byKey) sorted.Add(entry.second);
    return sorted;
}

}  // namespace

DESCRIBE(CarSelectScrollRect, VantorScrollRect) { FIELDS(m_sortCarsByAdequacy); }
DESCRIBE(CarSelectScrollItem, VantorScrollerItem) {
    FIELDS(m_carElement, m_raceDifficultyImage, m_selectOnClick);
    OPERATIONS(OnClicked);
}

void CarSelectScrollRect::Init(const List<Shared<UserCar>>& cars, const Shared<RaceEventPayload>& race) {
    m_userCarList = cars;
    m_carDataList = {};
    m_raceEventPayload = race;
    Init();
}

void CarSelectScrollRect::Init(const List<Shared<CarData>>& cars) {
    m_userCarList = {};
    m_carDataList = cars;
    m_raceEventPayload = nullptr;
    Init();
}

void CarSelectScrollRect::Init() {
    // Sorting comes before the refresh because the items find their cars by index.
    if (m_sortCarsByAdequacy) SortCars();
    // One of the lists is empty, so the sum is the length of the other: 12 owned cars and 0 from
    // the catalogue make 12 items.
    SetItemCount(m_userCarList.Count() + m_carDataList.Count());
    RefreshContent();
    if (!IsShort()) ResetPosition();
}

void CarSelectScrollRect::SortCars() {
    // Without a race, or with a PvG event, the difficulty is 0 for every car and PP alone decides.
    const bool hasDifficulty =
        m_raceEventPayload && !RaceEventTypeExtensions::IsPvGEvent(m_raceEventPayload->RaceEventType());
    // Pairs compare the difficulty first, and the minus puts high PP in front. Keys (1, -500), (0,
    // -300) and (1, -650) come out as (0, -300), (1, -650), (1, -500).
    m_userCarList = SortedBy(m_userCarList, [&](const Shared<UserCar>& car) {
        return std::pair(hasDifficulty ? GetRaceEventDifficultyIndex(*m_raceEventPayload, car) : 0,
                         -CarDataUtils::CalculatePP(car));
    });
    m_carDataList = SortedBy(m_carDataList,
                             [](const Shared<CarData>& car) { return -CarDataUtils::CalculateBasePP(car); });
}

Shared<UserCar> CarSelectScrollRect::GetUserCar(int index) const {
    // When the list holds catalogue cars this count is 0, so any index gives null. That is how an
    // item learns to ask for a CarData instead.
    return index >= 0 && index < m_userCarList.Count() ? m_userCarList[index] : nullptr;
}

Shared<CarData> CarSelectScrollRect::GetCarData(int index) const {
    return index >= 0 && index < m_carDataList.Count() ? m_carDataList[index] : nullptr;
}

void CarSelectScrollRect::OnItemInstantiated(const Ref<VantorScrollerItem>& item) {
    if (const auto carItem = item.As<CarSelectScrollItem>()) carItem->Init(this);
}

void CarSelectScrollRect::OnCarFusionStateChanged(const Shared<UserCar>& car) {
    for (const Ref<VantorScrollerItem>& item : Items())
        if (const auto carItem = item.As<CarSelectScrollItem>()) carItem->OnCarFusionStateChanged(car);
}

// ---------------------------------------------------------------- items

void CarSelectScrollItem::OnIndexChanged(int index) {
    VantorScrollerItem::OnIndexChanged(index);
    if (!m_list || !m_carElement) return;

    const Shared<UserCar> userCar = m_list->GetUserCar(index);
    if (userCar)
        m_carElement->RefreshData(userCar);
    else if (const Shared<CarData> car = m_list->GetCarData(index))
        m_carElement->RefreshData(car);
    // The card may still show the selection of the index it had before, so it is set again either
    // way.
    m_carElement->Select(IsSelected());
    // For a catalogue car this passes null, which hides a difficulty left from an earlier car.
    RefreshDifficulty(userCar);
}

// Which race of a kind comes next depends on the car, so each car gets a payload of its own.
void CarSelectScrollItem::RefreshDifficulty(const Shared<UserCar>& car) {
    const Shared<RaceEventPayload>& race = m_list->Race();
    const bool isShown = m_raceDifficultyImage && race && car &&
                         !RaceEventTypeExtensions::IsPvGEvent(race->RaceEventType()) &&
                         !RaceEventTypeExtensions::IsLiveLadderEvent(race->RaceEventType());
    SetVisible(m_raceDifficultyImage, isShown);
    if (!isShown) return;

    // The list's payload is shared by its items and stays untouched. The copy differs in carrying
    // this car's PP.
    const auto own = Make<RaceEventPayload>(race->CarClass(), race->Tier(), race->RaceEventType(),
                                            race->MapSlotIndex(), race->LiveEventId(), race->TierEvent(),
                                            CarDataUtils::CalculatePP(car), race->OpenContext, false);
    m_raceDifficultyImage->SetSprite(
        SpritesPalette::GetMapNodeDifficultySprite(GetRaceEventDifficultyIndex(*own, car)));
}

void CarSelectScrollItem::Select(bool isSelected, bool fromScrollRect) {
    VantorScrollerItem::Select(isSelected, fromScrollRect);
    if (m_carElement) m_carElement->Select(isSelected);
}

void CarSelectScrollItem::OnClicked() {
    // A tap on the selected card does nothing, so the same choice is not announced twice in a row.
    if (!m_carElement || IsSelected()) return;
    // Selects before routing, so listeners to the event already find the item selected.
    if (m_selectOnClick) Select(true, false);
    // Listeners have to expect either type of payload. A card without a car routes nothing.
    if (m_carElement->UserCar())
        EventRouter::Route(GameUIEventCode::CarSelected, m_carElement->UserCar());
    else if (m_carElement->CarData())
        EventRouter::Route(GameUIEventCode::CarSelected, m_carElement->CarData());
}

void CarSelectScrollItem::OnCarFusionStateChanged(const Shared<UserCar>& car) {
    // Compares identities instead of pointers, as the same car may arrive as another object. The
    // car passed in must not be null.
    if (!m_carElement || !m_carElement->UserCar() ||
        m_carElement->UserCar()->userCarGUID() != car->userCarGUID())
        return;
    // The card takes the new object first, so that its refresh works on the changed car.
    m_carElement->SetUserCar(car);
    m_carElement->OnCarFusionStateChanged();
}

}  // namespace torvex::game
