/*
 * Decides which cars a list shows, by asking each registered filter in turn. A popup's life runs
 * through Subscribe, SetupCarFilterElement, the selection events, Apply and Unsubscribe. Matching
 * reads only the applied values, so selection events have no effect on a list until Apply copies
 * them over and routes the applied event. The set filters hold several values and the state
 * filters just one, while the concrete classes supply their events, the popup's setup method and
 * the test on a car.
 */
#include "game/garage/car_filters.h"

#include "game/base/game.h"
#include "game/garage/user_car_manager.h"

namespace torvex::game {

using Event = GameUIEventCode;

CarFilters& CarFilters::Register(Shared<ICarFilter> filter) {
    m_filters.push_back(std::move(filter));
    return *this;
}

bool CarFilters::MatchesFilter(const Shared<UserCar>& userCar, const Shared<CarData>& car) const {
    // Stops at the first filter that refuses. With no filters registered, every car matches.
    return std::ranges::all_of(m_filters,
                               [&](const auto& filter) { return filter->MatchesFilter(userCar, car); });
}

void CarFilters::Subscribe() {
    for (const Shared<ICarFilter>& filter : m_filters) filter->Subscribe();
}

void CarFilters::Unsubscribe() {
    for (const Shared<ICarFilter>& filter : m_filters) filter->Unsubscribe();
}

void CarFilters::SetupCarFilterElement(ICarFilterElement& element) {
    for (const Shared<ICarFilter>& filter : m_filters) filter->SetupCarFilterElement(element);
}

void CarFilters::Apply() {
    for (const Shared<ICarFilter>& filter : m_filters) filter->Apply();
}

void CarFilters::Reset() {
    for (const Shared<ICarFilter>& filter : m_filters) filter->Reset();
}

// ---------------------------------------------------------------- sets

template <class T>
bool SetCarFilter<T>::MatchesFilter(const Shared<UserCar>&, const Shared<CarData>& car) const {
    // A car without catalogue data is refused even when nothing is applied.
    return car && (m_applied.IsEmpty() || IsInAppliedSet(*car));
}

template <class T>
void SetCarFilter<T>::Subscribe() {
    const auto toggle = [this](const Value& payload) {
        const T value = payload.As<T>();
        // Remove tells whether the value was there. With 3 selected, an event for 3 leaves
        // nothing, while an event for 4 leaves 3 and 4.
        if (!m_selected.Remove(value)) m_selected.Add(value);
    };
    // The handler refers to this filter, so the subscription is kept in a member for Unsubscribe
    // to end.
    m_selectedEventSubscription = EventRouter::Global().Subscribe(toggle, {m_selectedEvent});
}

template <class T>
void SetCarFilter<T>::SetupCarFilterElement(ICarFilterElement& element) {
    // Copies the contents, not the list handle. If both members named one list, each toggle would
    // change the applied set before Apply.
    m_selected.All() = m_applied.All();
    (element.*m_setup)(m_applied);
}

template <class T>
void SetCarFilter<T>::Apply() {
    // Filled in place, so that a popup which kept the applied list sees the new values.
    m_applied.All() = m_selected.All();
    EventRouter::Route(m_appliedEvent, m_applied);
}

template <class T>
void SetCarFilter<T>::Reset() {
    m_selected.Clear();
    m_applied.Clear();
}

// The template bodies live in this source file, so the header's extern declarations depend on
// these lines. A filter over another value type needs both, or it will not link.
template class SetCarFilter<CarClass>;
template class SetCarFilter<Manufacturer>;
template class SetCarFilter<int32_t>;

CarClassCarFilter::CarClassCarFilter()
    : SetCarFilter(Event::CarClassSelected, Event::CarClassesApplied,
                   &ICarFilterElement::SetupCarClassFilters) {}

bool CarClassCarFilter::IsInAppliedSet(const CarData& car) const {
    return Applied().Contains(car.CarClass) || Applied().Contains(car.CarClassSecondary);
}

ManufacturerCarFilter::ManufacturerCarFilter()
    : SetCarFilter(Event::ManufacturerSelected, Event::ManufacturersApplied,
                   &ICarFilterElement::SetupManufacturerFilters) {}

bool ManufacturerCarFilter::IsInAppliedSet(const CarData& car) const {
    return Applied().Contains(car.Manufacturer);
}

TierCarFilter::TierCarFilter()
    : SetCarFilter(Event::TierSelected, Event::TiersApplied, &ICarFilterElement::SetupTierFilters) {}

// Listens to and routes the same events as the tier filter, and differs in the setup method it
// calls on the popup.
RarityFilter::RarityFilter()
    : SetCarFilter(Event::TierSelected, Event::TiersApplied, &ICarFilterElement::SetupRarityFilters) {}

bool TierCarFilter::IsInAppliedSet(const CarData& car) const { return Applied().Contains(car.Tier); }

// ---------------------------------------------------------------- states

template <class State>
void StateCarFilter<State>::Subscribe() {
    // A new choice replaces the last one, where the set filters toggle.
    const auto select = [this](const Value& payload) { m_selectedState = payload.As<State>(); };
    m_selectedEventSubscription = EventRouter::Global().Subscribe(select, {m_selectedEvent});
}

template <class State>
void StateCarFilter<State>::SetupCarFilterElement(ICarFilterElement& element) {
    // Drops a choice that was made earlier but never applied.
    m_selectedState = m_appliedState;
    (element.*m_setup)(m_appliedState);
}

template <class State>
void StateCarFilter<State>::Apply() {
    m_appliedState = m_selectedState;
    EventRouter::Route(m_appliedEvent, m_appliedState);
}

template class StateCarFilter<UnlockedLockedFilterState>;
template class StateCarFilter<UniquenessFilterState>;

UnlockedLockedCarFilter::UnlockedLockedCarFilter()
    : StateCarFilter(Event::UnlockedLockedFilterSelected, Event::UnlockedLockedFilterApplied,
                     &ICarFilterElement::SetupCarUnlockedLockedFilter) {}

bool UnlockedLockedCarFilter::MatchesFilter(const Shared<UserCar>& userCar, const Shared<CarData>&) const {
    return UserCarManager::CarMatchesUnlockedFilter(userCar, Applied());
}

UniquenessCarFilter::UniquenessCarFilter()
    : StateCarFilter(Event::UniquenessFilterSelected, Event::UniquenessFilterApplied,
                     &ICarFilterElement::SetupCarUniquenessFilter) {}

bool UniquenessCarFilter::MatchesFilter(const Shared<UserCar>& userCar, const Shared<CarData>& car) const {
    const List<Shared<UserCar>>& garage = Game::UserCarManager()->UserCars();
    // An empty garage has nothing to compare with, so Unique and Duplicate both match no car. With
    // None the call goes on.
    if (Applied() != UniquenessFilterState::None && garage.IsEmpty()) return false;
    return UserCarManager::CarMatchesUniquenessFilter(garage, userCar, car, Applied());
}

}  // namespace torvex::game
