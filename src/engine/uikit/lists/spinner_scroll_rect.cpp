/*
 * Keeps scroll position and selected index in step: as items move, the one nearest to the centre
 * becomes the selection, and once drag, wheel or force has ended, a glide brings that item onto
 * the centre line. Set-up goes in a fixed order: padding, values for the items, then ShowValues,
 * which places the list before the selection may follow it. The button at the end holds a list and
 * an index of its own, hands both to a popup, and receives the new index through a callback.
 */
#include "engine/uikit/lists/spinner_scroll_rect.h"

#include "engine/object/node_operations.h"
#include "engine/uikit/group.h"
#include "engine/uikit/screens/navigation.h"
#include "engine/uikit/widgets/screen_image_loader.h"

namespace torvex {

DESCRIBE(SpinnerScrollRectItemBase, VantorScrollerItem) { OPERATIONS(OnPressed); }
DESCRIBE(SpinnerScrollRectBase, VantorScrollRect) { FIELDS(m_autoAdjustPadding); }
DESCRIBE(SpinnerDropdownScrollRectItem, SpinnerScrollRectItemBase) {
    FIELDS(m_dropdownItemText, m_dropdownItemImage);
}
DESCRIBE(SpinnerDropdownScrollRect, SpinnerScrollRectBase) {}
DESCRIBE(SpinnerPopupData, VantorPopupData) {}
DESCRIBE(SpinnerButton, Component) {
    FIELDS(m_valueText);
    OPERATIONS(OpenSpinner);
}

// ---------------------------------------------------------------- set-up

void SpinnerScrollRectBase::InitWith(std::function<void()> setUp) {
    // With an inactive node or without the adjustment, setUp runs before this returns and the
    // padding stays as it is. Otherwise the caller gets control back before the values are in
    // place.
    if (m_autoAdjustPadding && GetNode()->IsActive())
        Start("Init", InitAfterPaddingAdjust(std::move(setUp)));
    else
        setUp();
}

Routine SpinnerScrollRectBase::InitAfterPaddingAdjust(std::function<void()> setUp) {
    co_await EndOfFrame();
    // The padding shifts where each value lies, so it must be set before setUp snaps the list to
    // an index.
    AutoAdjustPadding();
    setUp();
}

void SpinnerScrollRectBase::AutoAdjustPadding() {
    // A viewport of 500 and an item of 100 give 200: the first item then spans 200 to 300, with
    // its middle at 250, the centre.
    if (m_itemTemplate) m_padding = (ViewportLength() - m_itemTemplate->RectTransform().Extent()[Axis()]) / 2;
}

void SpinnerScrollRectBase::ShowValues(int count, int selectedIndex) {
    const bool hasSelection = selectedIndex >= 0 && selectedIndex < count;
    // A glide still under way would go on towards an index of the earlier values.
    StopAutoScroll();
    // Placing items can lead to OnItemsPositionChanged, which would select whatever is nearest to
    // the centre halfway through.
    m_isShowingValues = true;
    SetItemCount(count);
    if (hasSelection) Snap(static_cast<float>(selectedIndex));
    m_isShowingValues = false;

    // An index of -1, or of 5 for five values, gets no snap; the list then settles from wherever
    // it stands. With no active item, that selects nothing.
    hasSelection ? SetSelectedIndex(selectedIndex) : AutoScrollToClosestItem();
}

// ---------------------------------------------------------------- the selection follows the centre

void SpinnerScrollRectBase::OnItemsPositionChanged() {
    for (const Ref<VantorScrollerItem>& item : Items()) {
        const Ref<SpinnerScrollRectItemBase> value = item.As<SpinnerScrollRectItemBase>();
        if (!value || !item->GetNode()->IsActiveSelf()) continue;
        // The divisor is the offset at which the item has just left the viewport. With a viewport
        // of 400 and an item of 100 it is 250, so an offset of 125 gives 0.5.
        const float share = OffsetFromCentre(*item) / ((ViewportLength() + LengthOf(*item)) / 2);
        value->OnPositionChanged(std::clamp(Axis() == 0 ? share : -share, -1.0f, 1.0f));
    }
    if (const Ref<VantorScrollerItem> closest = ClosestItem(); closest && !m_isShowingValues)
        SetSelectedIndex(closest->Index());
}

Ref<VantorScrollerItem> SpinnerScrollRectBase::ClosestItem() const {
    Ref<VantorScrollerItem> closest;
    for (const Ref<VantorScrollerItem>& item : Items()) {
        if (!item->GetNode()->IsActiveSelf()) continue;
        // Of two items equally far from the centre, the earlier one in Items() wins, since only a
        // smaller distance replaces it.
        if (!closest || std::abs(OffsetFromCentre(*item)) < std::abs(OffsetFromCentre(*closest)))
            closest = item;
    }
    return closest;
}

void SpinnerScrollRectItemBase::OnPressed() {
    // Empty until the item's Init has run; a press before that does nothing.
    if (m_onPressed) m_onPressed(Index());
}

void SpinnerScrollRectBase::AutoScrollToTargetIndex(int index) {
    // Pressing the value that is already selected starts no glide.
    if (index < 0 || index >= m_numberOfItems || index == m_selectedIndex) return;
    AutoScroll(static_cast<float>(index));
    SetSelectedIndex(index);
}

void SpinnerScrollRectBase::AutoScrollToClosestItem() {
    const Ref<VantorScrollerItem> closest = ClosestItem();
    if (!closest) return;
    // Within 0.05 of the centre an item counts as centred, so that a list at rest isn't set moving
    // again. Its index is selected either way.
    if (std::abs(OffsetFromCentre(*closest)) > 0.05f) AutoScroll(static_cast<float>(closest->Index()));
    SetSelectedIndex(closest->Index());
}

// ---------------------------------------------------------------- coming to rest

void SpinnerScrollRectBase::StartDrag() {
    // The glide ends before the base takes over the drag, or both would move the list.
    if (m_isAutoScrolling) StopAutoScroll();
    VantorScrollRect::StartDrag();
}

// Also after a mere tap: it may have stopped a glide between two values.
void SpinnerScrollRectBase::StopDrag() {
    VantorScrollRect::StopDrag();
    Start("Settle", CheckForAutoScrollAtEndOfFrame());
}

void SpinnerScrollRectBase::StartWheelScroll() {
    if (m_isAutoScrolling) StopAutoScroll();
    VantorScrollRect::StartWheelScroll();
}

void SpinnerScrollRectBase::StopWheelScroll() {
    VantorScrollRect::StopWheelScroll();
    Start("Settle", CheckForAutoScrollAtEndOfFrame());
}

Routine SpinnerScrollRectBase::CheckForAutoScrollAtEndOfFrame() {
    co_await EndOfFrame();
    // Whatever still moves the list would compete with a glide started now. After forces,
    // ForcesStopped does the settling instead.
    if (!m_isUsingForce && !m_isAutoScrolling && !m_isDragging) AutoScrollToClosestItem();
}

// Its values can be pressed while it glides.
void SpinnerScrollRectBase::StartAutoScroll() {
    VantorScrollRect::StartAutoScroll();
    // Set after the base's call, so that this value is the one that stays.
    m_contentGroup->m_blocksRaycasts = true;
}

void SpinnerScrollRectBase::ForcesStopped() {
    VantorScrollRect::ForcesStopped();
    // A glide already has a value as its target and needs no second one.
    if (!m_isAutoScrolling) AutoScrollToClosestItem();
}

// ---------------------------------------------------------------- a picker of texts and images

void SpinnerDropdownScrollRectItem::RefreshData(int index) {
    // An item may show one index after another, so text and image are switched on or off anew for
    // each value.
    const ItemData& value = m_spinnerValues[index];
    if (m_dropdownItemText) m_dropdownItemText->GetNode()->SetActive(!value.StringValue.empty());
    SetText(m_dropdownItemText, value.StringValue);

    if (!m_dropdownItemImage) return;
    // A sprite takes precedence over a name. With neither, the image is hidden.
    const bool loadsImage = !value.SpriteValue && !value.SpriteNameValue.empty();
    m_dropdownItemImage->GetNode()->SetActive(value.SpriteValue || loadsImage);
    if (loadsImage) {
        const Ref<ScreenImageLoader> loader =
            GetOrAddComponent<ScreenImageLoader>(*m_dropdownItemImage->GetNode());
        // The loader gets the tint, as the image it belongs to may arrive later.
        loader->SetLoadedColour(value.ColorValue);
        return loader->LoadFromResources(value.SpriteNameValue, ScreenImageFlags::Misc);
    }
    // An earlier value's image may still be on its way.
    if (const Ref<ScreenImageLoader> loader = m_dropdownItemImage->Find<ScreenImageLoader>())
        loader->DeregisterAndClear();
    m_dropdownItemImage->SetSprite(value.SpriteValue);
    m_dropdownItemImage->SetTint(value.ColorValue);
}

void SpinnerButton::Init(const List<SpinnerItemData>& values, int selectedIndex) {
    m_spinnerValues = values;
    // Taken as given: an index outside the list leaves the label's text as it was.
    m_selectedValue = selectedIndex;
    SetValueText();
}

void SpinnerButton::OpenSpinner() {
    if (!m_spinnerValues.Exists()) return;
    const Shared<SpinnerPopupData> data = Make<SpinnerPopupData>();
    data->DropdownValues = m_spinnerValues;
    data->SelectedIndex = m_selectedValue;
    // The popup may outlive the button, so the callback tests its reference before using it.
    data->ValueSetCallback = [self = Ref(this)](int index) {
        if (self) self->OnSpinnerValueSet(index);
    };
    Navigation::OpenPopup(PopupNames::SpinnerPopup, data);
}

void SpinnerButton::OnSpinnerValueSet(int index) {
    // With five values, 7 becomes 4 and -1 becomes 0. The lower bound is applied last, so an empty
    // list gives 0 and not -1.
    m_selectedValue = std::max(std::min(index, m_spinnerValues.Count() - 1), 0);
    SetValueText();
}

void SpinnerButton::SetValueText() {
    if (m_selectedValue >= 0 && m_selectedValue < m_spinnerValues.Count())
        SetText(m_valueText, m_spinnerValues[m_selectedValue].StringValue);
}

}  // namespace torvex
