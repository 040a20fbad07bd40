// Wheel pickers: lists whose value nearest to the centre is the selected one, and which always come to rest with a
// value on the centre line.
#pragma once

#include "engine/uikit/lists/scroll_rect.h"
#include "engine/uikit/screens/popup_base.h"
#include "engine/uikit/sprite.h"

namespace torvex {

class Image;

// What DESCRIBE names as the base of a picker's item.
class SpinnerScrollRectItemBase : public VantorScrollerItem {
    REGISTERED(SpinnerScrollRectItemBase)
public:
    void OnPressed();  // for the item's button: the picker glides to it
    // 0 on the centre, 1 or -1 once it has left the viewport; positive to the right, or above.
    virtual void OnPositionChanged(float /*deltaToCenter*/) {}

protected:
    std::function<void(int index)> m_onPressed;
};

template <class P>
class SpinnerScrollRectItem : public SpinnerScrollRectItemBase {
public:
    void Init(const List<P>& values, std::function<void(int)> onPressed) {
        m_spinnerValues = values;
        m_onPressed = std::move(onPressed);
    }

protected:
    virtual void RefreshData(int index) = 0;  // only with an index that has a value
    void OnIndexChanged(int index) override {
        VantorScrollerItem::OnIndexChanged(index);
        if (index >= 0 && index < m_spinnerValues.Count()) RefreshData(index);
    }

    List<P> m_spinnerValues;
};

// What DESCRIBE names as the base of a picker. A derived one announces its value in OnItemSelected.
class SpinnerScrollRectBase : public VantorScrollRect {
    REGISTERED(SpinnerScrollRectBase)
public:
    void AutoScrollToTargetIndex(int index);
    void AutoScrollToClosestItem();

protected:
    // Calls setUp once the viewport has its size: at the end of the frame while the picker is active.
    void InitWith(std::function<void()> setUp);
    void ShowValues(int count, int selectedIndex);

    void StartDrag() override;
    void StopDrag() override;
    void StartWheelScroll() override;
    void StopWheelScroll() override;
    void StartAutoScroll() override;
    void ForcesStopped() override;
    void OnItemsPositionChanged() override;

private:
    Routine InitAfterPaddingAdjust(std::function<void()> setUp);
    void AutoAdjustPadding();
    Routine CheckForAutoScrollAtEndOfFrame();
    Ref<VantorScrollerItem> ClosestItem() const;

    bool m_autoAdjustPadding = true;  // so that the first and the last value can reach the centre
    bool m_isShowingValues = false;   // the selection waits until the list is placed
};

template <class T, class P>
class SpinnerScrollRect : public SpinnerScrollRectBase {
public:
    // With an index outside the values, it settles on the one nearest to the centre.
    void Init(const List<P>& values, int selectedIndex) {
        InitWith([this, values, selectedIndex] { Setup(values, selectedIndex); });
    }

protected:
    void OnItemInstantiated(const Ref<VantorScrollerItem>& item) override {
        if (const Ref<T> typed = item.As<T>())
            typed->Init(m_values, [this](int index) { AutoScrollToTargetIndex(index); });
    }

    List<P> m_values;

private:
    void Setup(const List<P>& values, int selectedIndex) {
        m_values = values;
        if (!m_values.Exists()) return;
        for (const Ref<VantorScrollerItem>& item : Items()) SpinnerScrollRect::OnItemInstantiated(item);
        ShowValues(m_values.Count(), selectedIndex);
    }
};

// ---------------------------------------------------------------- a picker of texts and images

struct SpinnerItemData {
    std::string StringValue;  // empty for an image alone
    Shared<Sprite> SpriteValue;
    std::string SpriteNameValue;  // loaded when there is no sprite
    Colour ColorValue;
};

class SpinnerDropdownScrollRectItem : public SpinnerScrollRectItem<SpinnerItemData> {
    REGISTERED(SpinnerDropdownScrollRectItem)
public:
    using ItemData = SpinnerItemData;

protected:
    void RefreshData(int index) override;

private:
    Ref<Label> m_dropdownItemText;
    Ref<Image> m_dropdownItemImage;
};

class SpinnerDropdownScrollRect : public SpinnerScrollRect<SpinnerDropdownScrollRectItem, SpinnerItemData> {
    REGISTERED(SpinnerDropdownScrollRect)
};

// Opens the SpinnerPopup.
struct SpinnerPopupData : VantorPopupData {
    REGISTERED(SpinnerPopupData)
public:
    SpinnerPopupData() : VantorPopupData(LocalisationKeys::None, LocalisationKeys::None) {}

    List<SpinnerItemData> DropdownValues;
    int SelectedIndex = 0;
    std::function<void(int index)> ValueSetCallback;
};

// Shows the chosen value of a list, and opens the popup that picks another.
class SpinnerButton : public Component {
    REGISTERED(SpinnerButton)
public:
    void Init(const List<SpinnerItemData>& values, int selectedIndex);
    void OpenSpinner();
    int SelectedValue() const { return m_selectedValue; }

private:
    void OnSpinnerValueSet(int index);
    void SetValueText();

    Ref<Label> m_valueText;
    List<SpinnerItemData> m_spinnerValues;
    int m_selectedValue = 0;
};

}  // namespace torvex
