// Filters for lists of cars. Each has a selected state, which the open popup edits through events, and an applied
// state, which decides what matches. Closing the popup without Apply changes nothing.
#pragma once

#include "core/events/event_router.h"
#include "game/data/cars/car_data.h"

namespace torvex::game {

struct UserCar;

ENUM(UnlockedLockedFilterState, int32_t, None, Unlocked, Locked)
ENUM(UniquenessFilterState, int32_t, None, Unique, Duplicate)

// The content of the filter popup. It may keep the lists: they are the filters' own applied sets.
class ICarFilterElement {
public:
    virtual ~ICarFilterElement() = default;
    virtual void SetupCarClassFilters(const List<CarClass>& applied) = 0;
    virtual void SetupManufacturerFilters(const List<Manufacturer>& applied) = 0;
    virtual void SetupTierFilters(const List<int32_t>& applied) = 0;
    virtual void SetupRarityFilters(const List<int32_t>& applied) = 0;
    virtual void SetupCarUnlockedLockedFilter(UnlockedLockedFilterState applied) = 0;
    virtual void SetupCarUniquenessFilter(UniquenessFilterState applied) = 0;
};

class ICarFilter : public Record {
public:
    // The owned car is none for a catalogue car, the data for a model that the catalogue lacks.
    virtual bool MatchesFilter(const Shared<UserCar>& userCar, const Shared<CarData>& car) const = 0;
    virtual void Subscribe() = 0;
    virtual void Unsubscribe() = 0;
    virtual void SetupCarFilterElement(ICarFilterElement& element) = 0;  // starts a new selection
    virtual void Apply() = 0;  // routes the filter's "applied" event
    virtual void Reset() = 0;  // routes nothing
};

// Matches what all of its filters match.
class CarFilters : public ICarFilter {
public:
    CarFilters& Register(Shared<ICarFilter> filter);

    bool MatchesFilter(const Shared<UserCar>& userCar, const Shared<CarData>& car) const override;
    void Subscribe() override;
    void Unsubscribe() override;
    void SetupCarFilterElement(ICarFilterElement& element) override;
    void Apply() override;
    void Reset() override;

private:
    std::vector<Shared<ICarFilter>> m_filters;
};

// ---------------------------------------------------------------- any number of values

// Each "selected" event toggles one value. With none applied, every car matches.
template <class T>
class SetCarFilter : public ICarFilter {
public:
    const List<T>& Applied() const { return m_applied; }

    bool MatchesFilter(const Shared<UserCar>& userCar, const Shared<CarData>& car) const override;
    void Subscribe() override;
    void Unsubscribe() override { m_selectedEventSubscription.Dispose(); }
    void SetupCarFilterElement(ICarFilterElement& element) override;
    void Apply() override;
    void Reset() override;

protected:
    using Setup = void (ICarFilterElement::*)(const List<T>&);
    SetCarFilter(GameUIEventCode selected, GameUIEventCode applied, Setup setup)
        : m_selectedEvent(selected), m_appliedEvent(applied), m_setup(setup) {}
    virtual bool IsInAppliedSet(const CarData& car) const = 0;

private:
    GameUIEventCode m_selectedEvent, m_appliedEvent;
    Setup m_setup;
    List<T> m_selected = List<T>::New(), m_applied = List<T>::New();
    RouterSubscription m_selectedEventSubscription;
};
extern template class SetCarFilter<CarClass>;
extern template class SetCarFilter<Manufacturer>;
extern template class SetCarFilter<int32_t>;

class CarClassCarFilter : public SetCarFilter<CarClass> {
public:
    CarClassCarFilter();

private:
    bool IsInAppliedSet(const CarData& car) const override;  // by its primary or secondary class
};

class ManufacturerCarFilter : public SetCarFilter<Manufacturer> {
public:
    ManufacturerCarFilter();

private:
    bool IsInAppliedSet(const CarData& car) const override;
};

class TierCarFilter : public SetCarFilter<int32_t> {
public:
    TierCarFilter();

private:
    bool IsInAppliedSet(const CarData& car) const override;
};

// For lists of augments, which ask for what is applied.
class RarityFilter : public SetCarFilter<int32_t> {
public:
    RarityFilter();

private:
    bool IsInAppliedSet(const CarData&) const override { return true; }
};

// ---------------------------------------------------------------- one of several states

template <class State>
class StateCarFilter : public ICarFilter {
public:
    State Applied() const { return m_appliedState; }

    void Subscribe() override;
    void Unsubscribe() override { m_selectedEventSubscription.Dispose(); }
    void SetupCarFilterElement(ICarFilterElement& element) override;
    void Apply() override;
    void Reset() override { m_selectedState = m_appliedState = State::None; }

protected:
    using Setup = void (ICarFilterElement::*)(State);
    StateCarFilter(GameUIEventCode selected, GameUIEventCode applied, Setup setup)
        : m_selectedEvent(selected), m_appliedEvent(applied), m_setup(setup) {}

private:
    GameUIEventCode m_selectedEvent, m_appliedEvent;
    Setup m_setup;
    State m_selectedState = State::None, m_appliedState = State::None;
    RouterSubscription m_selectedEventSubscription;
};
extern template class StateCarFilter<UnlockedLockedFilterState>;
extern template class StateCarFilter<UniquenessFilterState>;

// By the lock that keeps a car out of fusions.
class UnlockedLockedCarFilter : public StateCarFilter<UnlockedLockedFilterState> {
public:
    UnlockedLockedCarFilter();
    bool MatchesFilter(const Shared<UserCar>& userCar, const Shared<CarData>& car) const override;
};

// By whether the player owns another car of the same family.
class UniquenessCarFilter : public StateCarFilter<UniquenessFilterState> {
public:
    UniquenessCarFilter();
    bool MatchesFilter(const Shared<UserCar>& userCar, const Shared<CarData>& car) const override;
};

}  // namespace torvex::game
