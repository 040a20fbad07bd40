// The popups that filter and sort a list of cars.
#pragma once

#include "engine/uikit/screens/blurred_background.h"
#include "game/garage/car_filters.h"
#include "game/garage/car_inventory.h"

namespace torvex::game {

// One value of a filter.
class FilterChip : public Component {
    REGISTERED(FilterChip)
public:
    void Setup(const std::string& label, const Shared<Sprite>& icon, std::function<void()> onClicked);
    bool IsSelected() const { return m_isSelected; }
    void Select(bool isSelected);
    void OnButtonClicked();  // toggles it, then tells

private:
    Ref<VantorButton> m_button;
    Ref<Label> m_label;
    Ref<Image> m_icon;
    Ref<Node> m_tick;
    bool m_isSelected = false;
    std::function<void()> m_onClicked;
};

// Each filter of a set shows its own row. Taps only route the events that those filters listen for.
class CarFilterElement : public Component, public ICarFilterElement {
    REGISTERED(CarFilterElement)
public:
    void DisableFilterPanels();
    void SetupTierFilters(const List<int32_t>& applied) override;
    void SetupRarityFilters(const List<int32_t>& applied) override;
    void SetupCarClassFilters(const List<CarClass>& applied) override;
    void SetupManufacturerFilters(const List<Manufacturer>&) override {}  // makers have no row
    void SetupCarUnlockedLockedFilter(UnlockedLockedFilterState applied) override;
    void SetupCarUniquenessFilter(UniquenessFilterState applied) override;

private:
    void UpdateDivider();

    Ref<Node> m_tierPanel, m_rarityPanel, m_carClassPanel, m_divider, m_carUnlockedPanel,
        m_carUniquenessPanel;
    Ref<FilterChip> m_unlocked, m_locked, m_unique, m_duplicate;
};

struct CarFilterPopupData : VantorPopupData {
    REGISTERED(CarFilterPopupData)
public:
    explicit CarFilterPopupData(Shared<ICarFilter> filters = nullptr) : m_carFilters(std::move(filters)) {}

    Shared<ICarFilter> m_carFilters;  // the calling screen's; edited in place
};

class CarFilterPopup : public BlurredPopupBase<CarFilterPopupData> {
    REGISTERED(CarFilterPopup)
public:
    void RefreshContent(const Value& payload) override;
    void OnResetClicked();
    void OnApplyClicked();

private:
    Ref<CarFilterElement> m_carFilterElement;
    Shared<ICarFilter> m_carFilters;
};

// One key to sort by. Taps lead from off to descending, ascending and off again.
class CarSortElement : public Component {
    REGISTERED(CarSortElement)
public:
    CarSort Sort() const { return {m_carSortValueType, m_carSortSelectionType}; }
    void Setup(CarSortSelectionType direction);
    void OnClicked();

private:
    Ref<VantorButton> m_button;
    Ref<Node> m_check;
    Ref<Label> m_label;
    LocalisationKeys m_labelKey = LocalisationKeys::None;
    CarSortValueType m_carSortValueType = CarSortValueType::None;
    CarSortSelectionType m_carSortSelectionType = CarSortSelectionType::None;
};

struct CarSortPopupData : VantorPopupData {
    REGISTERED(CarSortPopupData)
public:
    explicit CarSortPopupData(CarSort sort = {}) : m_sort(sort) {}

    CarSort m_sort;  // in force
};

class CarSortPopup : public BlurredPopupBase<CarSortPopupData> {
    REGISTERED(CarSortPopup)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnResetClicked();
    void OnApplyClicked();

private:
    void OnSortSelected(const Value& payload);

    std::vector<Ref<CarSortElement>> m_carSortElements;
};

}  // namespace torvex::game
