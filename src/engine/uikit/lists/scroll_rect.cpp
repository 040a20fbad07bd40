/*
 * Shows a long list with a small pool of items that are recycled as the content moves. Setup waits
 * for a viewport with a size and for a template, then measures the template, fills the pool and
 * hands over to CheckItemCount, which also runs when the number of entries or the viewport
 * changes. m_itemList is kept in the order of the row, first item in front, and the placing code
 * relies on that. The selection is held as an index, because an item may show another entry after
 * recycling.
 */
#include "engine/uikit/lists/scroll_rect.h"

#include "engine/object/clone.h"
#include "engine/object/node_operations.h"
#include "engine/render/particles.h"
#include "engine/uikit/canvas.h"
#include "engine/uikit/group.h"

namespace torvex {

DESCRIBE_VALUE(VantorScrollRect::AutoscrollBlock) {
    FIELDS(m_autoscrollForce, m_autoscrollNearLimit, m_autoscrollNearDamping, m_autoscrollTeleportThresh);
}
DESCRIBE_VALUE(VantorScrollRect::ScrollerAdvancedBlock) {
    FIELDS(m_itemBuffer, m_dragDisableThreshold, m_movementType, m_elasticBuffer, m_elasticConstant,
           m_inertia, m_decelerationRate, m_scrollSensitivity, m_scrollWheelSensitivity, m_overrideHitZone,
           m_shortAlignment, m_underForcesThreshold, m_autoscroll);
}
DESCRIBE_VALUE(VantorScrollRect::ScrollerComponentsBlock) { FIELDS(m_viewport, m_maskRect, m_content); }
DESCRIBE(VantorScrollRect, Component) {
    ORDER(100);
    FIELDS(m_type, m_snap, m_isLooped, m_isMasked, m_scrollable, m_itemTemplate, m_spacing, m_padding,
           m_leftPadding, m_rightPadding, m_topPadding, m_bottomPadding, m_numberOfItems, m_startingFocus,
           m_advanced, m_components, m_onHitMinBounds, m_onHitMaxBounds);
    OPERATIONS(SetItemCount, ResetPosition);
}

// ---------------------------------------------------------------- set-up

void VantorScrollRect::OnStart() {
    if (m_itemTemplate) return;
    Debug::LogError(
        this,
        "No item template was set for Vantor Scroll Rect searching for a valid template!\n"
        "Searching is expensive! It is much better to assign the template in the Vantor Scroll Rect "
        "directly.");
    m_itemTemplate = FindInChildren<VantorScrollerItem>(Inactive::Too);
    // An earlier Setup may have given up for want of a template, so it gets another try now.
    if (m_isSetupPending) Setup();
}

// False while the list can't be built; a later call tries again.
bool VantorScrollRect::Setup() {
    if (m_isSetup) return true;
    // The layout is forced only on the first try. Once the set-up is pending, OnRectangleResized
    // tries again when the size arrives.
    if (ViewportLength() <= k_minViewportSize && !m_isSetupPending) {
        Canvas::LayoutNow();  // the rows and columns above a new list have yet to give it its size
        if (m_isSetup) return true;
    }
    m_viewportSize = ViewportLength();
    m_isSetupPending = m_viewportSize <= k_minViewportSize || !m_itemTemplate;
    if (m_isSetupPending) return false;

    // Set before the work is done, so that a callback from below which calls Setup again returns
    // at once instead of building a second pool.
    m_isSetup = true;
    for (const Ref<Node>& child : Content()->Children())
        if (child != m_itemTemplate->GetNode()) DestroyNow(child);
    m_contentGroup = GetOrAddComponent<CanvasGroup>(*Content());
    InitTemplate();
    SetOffset(*m_components.m_content, LeadingPadding());
    // The pool has to be filled before CheckItemCount, which reads the front of m_itemList. From
    // here on the list holds at least one item.
    CreateItems(m_maxItemCount);
    CheckItemCount();
    if (m_startingFocus > 1) ResetPosition();
    return true;
}

// A list that was filled in this frame gets its size with the next layout.
void VantorScrollRect::WarnWhilePending() {
    constexpr int kPatience = 3;
    // Comparing for equality makes this warn once, at the third call, rather than in each later
    // frame.
    if (++m_framesPending == kPatience && ViewportLength() <= k_minViewportSize)
        Debug::LogWarning(this, "Unable to build Scroll Rect because the viewport is too small!");
}

// Measures the template, hangs the content from the viewport's leading edge and sizes the pool.
void VantorScrollRect::InitTemplate() {
    const int axis = Axis();
    m_itemSize = m_itemTemplate->RectTransform().Extent();
    m_itemScale = m_itemTemplate->GetNode()->LocalScale()[axis];
    m_itemTemplate->GetNode()->SetActive(false);

    Rectangle& content = *m_components.m_content;
    // The content is pinned to the left edge for a row and to the top edge for a column, and spans
    // the viewport across. The pivot lies on the same edge, so its offset is the distance from
    // there.
    content.anchor = axis == 0 ? Vector4(0, 0, 0, 1) : Vector4(0, 1, 1, 1);
    content.pivot = axis == 0 ? Vector2(0, 0.5f) : Vector2(0.5f, 1);
    content.size[axis] = m_viewportSize;
    content.size[1 - axis] = content.position[1 - axis] = 0;

    // Both are kept at 1 or more, so that an empty template or a negative spacing can't lead to a
    // division by 0 or less.
    const float length = std::max(m_itemSize[axis] * m_itemScale, 1.0f),
                pitch = std::max(length + m_spacing, 1.0f);
    const int inView =
        ToInt32(RoundToEven(m_viewportSize / (axis == 0 ? pitch : std::max(pitch + m_spacing, 1.0f))));
    // Counts items cut off at both edges too: a viewport of 300 with items of 100 and a spacing of
    // 10 gives 400 / 110, rounded up to 4. In a row, inView is 3 there, so a buffer of 1 makes the
    // pool 3 + 2 = 5.
    const int mostTouchingTheView = ToInt32(std::ceil((m_viewportSize + length) / pitch));
    m_maxItemCount = std::max({inView + 2 * m_advanced.m_itemBuffer, mostTouchingTheView, 3});
}

void VantorScrollRect::OnRectangleResized() {
    if (m_isSetup)
        RefreshItemCount();
    else if (m_isSetupPending)
        Setup();
}

void VantorScrollRect::RefreshItemCount() {
    const float size = ViewportLength();
    // A collapsed viewport keeps the old pool, and a change too small to matter doesn't cause a
    // rebuild.
    if (size <= k_minViewportSize || std::abs(size - m_viewportSize) < 0.001f) return;
    m_viewportSize = size;
    InitTemplate();
    CheckItemCount();
}

// ---------------------------------------------------------------- entries

void VantorScrollRect::SetItemCount(int count) {
    m_numberOfItems = std::max(count, 0);
    // Setup runs CheckItemCount itself. While it can't, the number waits in m_numberOfItems for
    // the try that succeeds.
    if (m_isSetup)
        CheckItemCount();
    else
        Setup();
}

// Fits the row to the number of entries. A scrolled list keeps its place, or its distance from the end when it lost
// entries; one that has an item for every entry starts at its beginning.
void VantorScrollRect::CheckItemCount() {
    const int entries = m_numberOfItems,
              lost = std::max(std::exchange(m_prevNumberOfItems, entries) - entries, 0);
    // Only the index is dropped here; the rebuild below goes through SetItemIndex, which deselects
    // the item that still shows it.
    if (m_selectedIndex >= entries) m_selectedIndex = -1;

    const bool hasSpareItems = entries < std::ssize(m_itemList) && !(m_isLooped && entries > 0);
    if (!hasSpareItems && !m_isShort) {
        // When 20 of 100 entries go and the first item showed 90, it now shows 70, which is again
        // 10 from the end. The offset is read before the pool changes, so the row stays where it
        // was on screen.
        const int first = std::max(m_itemList.front()->Index() - lost, 0);
        const float offset = OffsetOf(m_itemList.front()->RectTransform());
        CreateItems(m_isLooped ? m_maxItemCount : std::min(entries, m_maxItemCount));
        RebuildScroller(first, 0, offset);
        CheckWrapping();
        return OnItemsPositionChanged();
    }

    CreateItems(m_maxItemCount);
    for (int i = 0; i < m_maxItemCount; ++i)
        m_itemList[static_cast<size_t>(i)]->GetNode()->SetActive(i < entries || (m_isLooped && entries > 0));
    // With the content and the first item at 0, the end of the last entry's item is the length of
    // the whole list. It is measured after the rebuild because filling an item may change its
    // length.
    SetOffset(*m_components.m_content, 0);
    RebuildScroller(0, 0, 0);

    const bool mayFit = entries < m_maxItemCount && !(m_isLooped && entries > 0);
    const float length = mayFit && entries > 0 ? EndOf(*m_itemList[static_cast<size_t>(entries - 1)]) : 0;
    m_isShort =
        mayFit && (entries == 0 || LeadingPadding() + length + TrailingPadding() <= m_viewportSize + 0.01f);
    // Too long for the viewport, yet with fewer entries than the pool has items: the surplus
    // leaves the row, so that its last item stands for a real entry and CheckWrapping can go by
    // its index.
    if (mayFit && !m_isShort) CreateItems(entries);

    const ShortAlignment alignment =
        m_isShort && entries > 0 ? m_advanced.m_shortAlignment : ShortAlignment::LeftOrTop;
    // For a viewport of 500 and a length of 310 with a trailing padding of 10, Middle gives 95 and
    // the far end 180. Middle takes no account of the padding.
    SetOffset(*m_components.m_content, alignment == ShortAlignment::LeftOrTop ? LeadingPadding()
                                       : alignment == ShortAlignment::Middle
                                           ? (m_viewportSize - length) / 2
                                           : m_viewportSize - length - TrailingPadding());
    StopMoving();
    OnItemsPositionChanged();
}

void VantorScrollRect::RefreshContent() {
    // Goes over a copy, since filling an item may call back and change the list.
    for (const Ref<VantorScrollerItem>& item : std::vector(m_itemList)) SetItemIndex(*item, item->Index());
}

float VantorScrollRect::TotalContentWidth() const {
    const auto entries = static_cast<float>(m_numberOfItems);
    return LeadingPadding() + TrailingPadding() + m_itemSize.x * entries +
           m_spacing * std::max(entries - 1, 0.0f);
}

// ---------------------------------------------------------------- the pool

// New items get their indices and places from the next rebuild.
void VantorScrollRect::CreateItems(int count) {
    while (std::ssize(m_itemList) < count) {
        const Ref<VantorScrollerItem> item = CachedInstantiate();
        item->GetNode()->SetName(Format("{0} - Item {1}", GetNode()->Name(), m_itemList.size()));
        m_itemList.push_back(item);
        OnItemInstantiated(item);
    }
    while (std::ssize(m_itemList) > count) {
        const Ref<VantorScrollerItem> item = m_itemList.back();
        m_itemList.pop_back();
        OnItemDestroyed(item);
        item->GetNode()->SetActive(false);
        // Items in use and spares together stay within the pool's size: with 4 of 7 kept, up to 3
        // are put by and the others destroyed.
        if (count + std::ssize(m_cachedItemList) < m_maxItemCount)
            m_cachedItemList.push_back(item);
        else
            DestroyNow(item->GetNode());
    }
}

Ref<VantorScrollerItem> VantorScrollRect::CachedInstantiate() {
    // A spare still has its callbacks, anchors and listed particle systems from when it was
    // cloned, so it skips the steps below. It also still has its old index until the next rebuild.
    if (!m_cachedItemList.empty()) {
        const Ref<VantorScrollerItem> spare = m_cachedItemList.back();
        m_cachedItemList.pop_back();
        spare->GetNode()->SetActive(true);
        return spare;
    }
    const Ref<VantorScrollerItem> item = Clone(m_itemTemplate, Content());
    Rectangle& rectangle = item->RectTransform();
    const int axis = Axis();
    // Both anchors and the pivot go to the leading edge, so that an item's offset is where it
    // starts. As the anchors then span nothing along the axis, the size has to be set to the
    // measured one.
    rectangle.anchor[axis] = rectangle.anchor[axis + 2] = rectangle.pivot[axis] = axis == 0 ? 0 : 1;
    rectangle.size[axis] = m_itemSize[axis];

    const Ref<VantorScrollRect> self = this;
    item->SetDimensionChangedCallback(
        [self](VantorScrollerItem& changed) { self->OnItemDimensionsChanged(changed); });
    item->SetSelectCallback([self](int index) { self->OnItemSelected(index); });
    std::ranges::copy(item->GetNode()->FindAllInChildren<ParticleSystem>(Inactive::Too),
                      std::back_inserter(m_particleSystems));
    return item;
}

// ---------------------------------------------------------------- the row

float VantorScrollRect::LengthOf(VantorScrollerItem& item) const {
    return item.RectTransform().size[Axis()] * m_itemScale;
}
float VantorScrollRect::StartOf(VantorScrollerItem& item) const {
    return OffsetOf(*m_components.m_content) + OffsetOf(item.RectTransform());
}
// 0 when the item is centred: in a viewport of 500, an item of 100 that starts at 200 gives 200 +
// (100 - 500) / 2 = 0.
float VantorScrollRect::OffsetFromCentre(VantorScrollerItem& item) const {
    return StartOf(item) + (LengthOf(item) - m_viewportSize) / 2;
}

// The remainder of a negative number is negative in C++, hence the second step: for 5 entries, -1
// becomes (-1 + 5) % 5 = 4.
int VantorScrollRect::Wrapped(int index) const {
    return m_isLooped && m_numberOfItems > 0 ? (index % m_numberOfItems + m_numberOfItems) % m_numberOfItems
                                             : index;
}

// Lays out the whole row around one entry, which gets the offset. Near the list's ends it has fewer or more items
// before it than asked for.
void VantorScrollRect::RebuildScroller(int index, int itemsBefore, float offset) {
    const int count = static_cast<int>(m_itemList.size());
    int first = index - itemsBefore;
    // Keeps the row within the list: with 20 entries and 6 items, asking for 18 with one before it
    // would start at 17, but starts at 14. The loop below then moves the offset back by four
    // items, so 18 still lands where it was asked for.
    if (!m_isLooped) first = std::max(std::min(first, m_numberOfItems - count), 0);

    for (int i = 0; i < count; ++i) {
        VantorScrollerItem& item = *m_itemList[static_cast<size_t>(i)];
        SetItemIndex(item, Wrapped(first + i));
        if (first + i < index) offset -= LengthOf(item) + m_spacing;
    }
    // Places are given in a second pass, because filling in the first may change lengths and shift
    // items through OnItemDimensionsChanged.
    for (const Ref<VantorScrollerItem>& item : m_itemList) {
        SetOffset(item->RectTransform(), offset);
        offset += LengthOf(*item) + m_spacing;
    }
}

// Recycles: an item that is out of view moves to the other end as soon as it would be nearer to the view there.
void VantorScrollRect::CheckWrapping() {
    m_wrappedAt = OffsetOf(*m_components.m_content);
    // Both are distances outside the view, and here is above 0 only for an item that is wholly
    // out. The margin of half a unit keeps an item from hopping back and forth between two places
    // equally far away.
    const auto isNearer = [](float there, float here) { return here > 0 && there < here - 0.5f; };

    for (;;) {
        VantorScrollerItem &first = *m_itemList.front(), &last = *m_itemList.back();
        const float offset = OffsetOf(last.RectTransform()) + LengthOf(last) + m_spacing;
        const bool hasNext = m_isLooped || last.Index() < m_numberOfItems - 1;
        // Without a positive length, moving an item would bring the row no further and the loop
        // might not end.
        if (!hasNext || LengthOf(first) + m_spacing <= 0) break;
        if (!isNearer(m_wrappedAt + offset - m_viewportSize, -EndOf(first))) break;
        SetItemIndex(first, Wrapped(last.Index() + 1));
        SetOffset(first.RectTransform(), offset);
        // Keeps the list in the order of the row, so the next round finds the new first and last
        // items at its ends.
        std::rotate(m_itemList.begin(), m_itemList.begin() + 1, m_itemList.end());
    }
    for (;;) {
        VantorScrollerItem &first = *m_itemList.front(), &last = *m_itemList.back();
        const float end = OffsetOf(first.RectTransform()) - m_spacing;
        const bool hasPrevious = m_isLooped || first.Index() > 0;
        if (!hasPrevious || LengthOf(last) + m_spacing <= 0) break;
        if (!isNearer(-(m_wrappedAt + end), StartOf(last) - m_viewportSize)) break;
        SetItemIndex(last, Wrapped(first.Index() - 1));
        // The item is placed by its far edge, so its length is taken only now, after the new entry
        // has been filled in.
        SetOffset(last.RectTransform(), end - LengthOf(last));
        std::rotate(m_itemList.begin(), m_itemList.end() - 1, m_itemList.end());
    }
}

void VantorScrollRect::SetItemIndex(VantorScrollerItem& item, int index) {
    item.SetIndex(index);
    // The second condition clears a recycled item that was selected for its former entry.
    if (index == m_selectedIndex || item.IsSelected()) item.Select(index == m_selectedIndex, true);
}

// The items behind it make room.
void VantorScrollRect::OnItemDimensionsChanged(VantorScrollerItem& item) {
    // An item that isn't in the row, such as a spare, is not found, and nothing moves. Otherwise
    // the item keeps its own start, and each one behind it is placed after the one before.
    auto before = std::ranges::find(m_itemList, &item, &Ref<VantorScrollerItem>::Get);
    for (; before != m_itemList.end() && before + 1 != m_itemList.end(); ++before)
        SetOffset(before[1]->RectTransform(),
                  OffsetOf((*before)->RectTransform()) + LengthOf(**before) + m_spacing);
}

// ---------------------------------------------------------------- selection

void VantorScrollRect::SetSelectedIndex(int index) {
    if (index == m_selectedIndex) return;
    Setup();
    for (const Ref<VantorScrollerItem>& item : m_itemList)
        if (item->Index() == index) item->Select(true, true);
    // The entry may have no item at the moment. Its index is kept all the same, and SetItemIndex
    // marks an item once one shows it. An index of -1 clears the selection.
    OnItemSelected(index);
}

// A short looped list may show one entry in several items; a player has toggled one of them.
void VantorScrollRect::OnItemSelected(int index) {
    const bool wasSelected = m_selectedIndex == index;
    // With 2 entries in 5 items, an entry stands in several. If its index is reported again and
    // one of those items is off, the entry counts as switched off, and the loop below turns off
    // the rest.
    const bool isToggledOff = wasSelected && std::ranges::any_of(m_itemList, [&](const auto& item) {
                                  return item->Index() == index && !item->IsSelected();
                              });
    m_selectedIndex = isToggledOff ? -1 : index;
    // The new index is already stored and only items that differ are touched, so a Select that
    // calls back here finds less and less to do.
    for (const Ref<VantorScrollerItem>& item : std::vector(m_itemList))
        if (const bool isChosen = item->Index() == m_selectedIndex; item->IsSelected() != isChosen)
            item->Select(isChosen, true);
}

// ---------------------------------------------------------------- masking

void VantorScrollRect::SetIsMasked(bool isMasked) {
    m_isMasked = isMasked;
    CheckMask();
}

void VantorScrollRect::CheckMask() {
    const auto& [viewport, maskRect, content] = m_components;
    if (!viewport || !maskRect || !content) return;
    // The content hangs under the mask's node while masked and directly under the viewport
    // otherwise. It changes parents only when it isn't there yet, so repeated calls leave it in
    // place.
    const Ref<Node> parent = (m_isMasked ? maskRect : viewport)->GetNode();
    if (Content()->Parent() != parent) {
        content->Place();
        Content()->SetParent(parent);
    }
    if (const Ref<Mask> mask = maskRect->Find<Mask>()) mask->SetEnabled(m_isMasked);
}

}  // namespace torvex
