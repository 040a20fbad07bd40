/*
 * Turns navigation events into loading, opening, closing and destroying of screens, popups and
 * overlays. Subscribe ties event codes to handlers; an opening handler turns the name in its
 * payload into an index, finds the ScreenResource and either opens its instance or queues a load
 * that is to open it later. ScreenOpened then records the newcomer in m_currentScreen, which the
 * way back and the depth checks start from. OnUpdate drives the load queues and the back key. An
 * instance gets its content, and where needed its sorting order, before it is opened.
 */
#include "engine/uikit/screens/screen_manager.h"

#include <set>

#include "engine/app/display.h"
#include "engine/input/keys.h"
#include "engine/uikit/graphic.h"
#include "engine/uikit/widgets/gesture_controller.h"

namespace torvex {
namespace {

template <class E>
int CountOf() {
    // Counted at the first call and kept, so the index ranges stay put for the rest of the run.
    // None is among the members, hence the - 1 in the callers.
    static const int count = static_cast<int>(DescribeEnum(E{}).Members().size());
    return count;
}
// Where each kind begins; the names None have no number.
int FirstPopup() { return CountOf<ScreenNames>() - 1; }
// With 4 screen names and 3 popup names, None included, screens have 0 to 2, popups 3 and 4, and
// overlays begin at 5.
int FirstOverlay() { return FirstPopup() + CountOf<PopupNames>() - 1; }
int EndOfOverlays() { return FirstOverlay() + CountOf<OverlayNames>() - 1; }

// The name in a payload: the value itself, or the first of a list. Throws PayloadError when it is none.
template <class Name>
Name NameIn(const Value& payload, const std::optional<List<Value>>& list) {
    // An empty list falls through to the payload itself, which is then a list and no name.
    return (list && !list->IsEmpty() ? list->First() : payload).As<Name>();
}

}  // namespace

DESCRIBE(VantorScreenManager, EventSubscriber) {
    FIELDS(m_screens, m_popups, m_overlays, m_maxActiveLoads, m_isBackButtonAllowed);
}

// Needs no check for None: its value 0 gives -1 by itself. The other two kinds add an offset and
// would turn None into the last index of the kind before.
int VantorScreenManager::EnumToResourceIndex(ScreenNames name) { return static_cast<int>(name) - 1; }
int VantorScreenManager::EnumToResourceIndex(PopupNames name) {
    return name == PopupNames::None ? -1 : FirstPopup() + static_cast<int>(name) - 1;
}
int VantorScreenManager::EnumToResourceIndex(OverlayNames name) {
    return name == OverlayNames::None ? -1 : FirstOverlay() + static_cast<int>(name) - 1;
}
bool VantorScreenManager::IsScreen(int index) { return index >= 0 && index < FirstPopup(); }
bool VantorScreenManager::IsPopup(int index) { return index >= FirstPopup() && index < FirstOverlay(); }
bool VantorScreenManager::IsOverlay(int index) { return index >= FirstOverlay() && index < EndOfOverlays(); }
// The type inside the returned Value tells the kind. If popups begin at 3, index 3 gives the popup
// name with value 3 - 3 + 1 = 1. An index outside all ranges, such as -1, gives ScreenNames::None.
Value VantorScreenManager::ResourceIndexToEnum(int index) {
    if (IsPopup(index)) return static_cast<PopupNames>(index - FirstPopup() + 1);
    if (IsOverlay(index)) return static_cast<OverlayNames>(index - FirstOverlay() + 1);
    return IsScreen(index) ? static_cast<ScreenNames>(index + 1) : ScreenNames::None;
}

// ---------------------------------------------------------------- life

void VantorScreenManager::Subscribe() {
    using Code = VantorUIEventCode;
    SubscribeTo(Code::GoToScreen, &VantorScreenManager::GoToScreen);
    SubscribeTo(Code::OpenPopup, &VantorScreenManager::OpenPopup);
    // For a popup that still loads there is nothing to close; CloseIfOpen then drops its pending
    // opening, so that it doesn't appear after it was closed.
    SubscribeTo(Code::ClosePopup, [this](const Value& payload) { CloseIfOpen(payload.As<PopupNames>()); });
    SubscribeTo(Code::CloseAllPopups, &VantorScreenManager::CloseAllPopups);
    SubscribeTo(Code::OpenOverlay, &VantorScreenManager::OpenOverlay);
    SubscribeTo(Code::CloseOverlay,
                [this](const Value& payload) { CloseIfOpen(payload.As<OverlayNames>()); });
    SubscribeTo(Code::CloseUnusedOverlays, &VantorScreenManager::CloseUnusedOverlays);
    SubscribeTo(Code::Back, &VantorScreenManager::Back);
    SubscribeTo(Code::RaycastAndBack, &VantorScreenManager::RaycastAndBack);
    SubscribeTo(Code::ScreenOpened, &VantorScreenManager::ScreenOpened);
    SubscribeTo(Code::Prewarm, &VantorScreenManager::Prewarm);
    SubscribeTo(Code::RefreshContent, &VantorScreenManager::RefreshContent);

    // Destroys the instance if there is one and drops a pending opening in either case. The
    // handlers below copy this lambda, since it is a local that is gone by the time an event
    // arrives.
    const auto destroy = [this](int index) {
        ScreenResource* const resource = index < 0 ? nullptr : FindScreenResource(index);
        if (resource && resource->m_instance) DestroyScreen(*resource);
        ForgetOpening(index);
    };
    SubscribeTo(Code::DestroyScreen,
                [=](const Value& payload) { destroy(EnumToResourceIndex(payload.As<ScreenNames>())); });
    SubscribeTo(Code::DestroyPopup,
                [=](const Value& payload) { destroy(EnumToResourceIndex(payload.As<PopupNames>())); });
    SubscribeTo(Code::DestroyOverlay,
                [=](const Value& payload) { destroy(EnumToResourceIndex(payload.As<OverlayNames>())); });
    SubscribeTo(Code::DestroyAllScreens, [this] { DestroyAll(m_screens); });
    SubscribeTo(Code::DestroyAllPopups, [this] { DestroyAll(m_popups); });
    SubscribeTo(Code::DestroyAllOverlays, [this] { DestroyAll(m_overlays); });
    SubscribeTo(Code::DestroyAllScreensWithoutPrewarm, [this] { DestroyAll(m_screens, true); });
}

void VantorScreenManager::OnUpdate() {
    // Skipped while both queues are empty.
    if (!AllAssetsLoaded()) ProcessLoadingQueues();
    ReadBackKey();
}

std::vector<Ref<VantorScreenBase>> VantorScreenManager::Instances() const {
    std::vector<Ref<VantorScreenBase>> instances;
    // m_dict has only the resources that were asked for, and one that still loads has no instance
    // yet, so both checks matter to callers who want everything that exists.
    for (const auto& [index, resource] : m_dict)
        if (resource->m_instance) instances.push_back(resource->m_instance);
    return instances;
}

namespace {

template <class Test>
bool AnyOpen(const std::vector<Ref<VantorScreenBase>>& instances, const Test& test) {
    return std::any_of(instances.begin(), instances.end(),
                       [&](const auto& instance) { return instance->IsOpen() && test(*instance); });
}

}  // namespace

bool VantorScreenManager::IsAnyScreenOpen() const {
    return AnyOpen(Instances(), [](const auto& one) { return !one.IsPopup() && !one.IsOverlay(); });
}
bool VantorScreenManager::IsAnyPopupOpen() const {
    return AnyOpen(Instances(), [](const auto& one) { return one.IsPopup(); });
}
bool VantorScreenManager::IsAnyOverlayOpen() const {
    return AnyOpen(Instances(), [](const auto& one) { return one.IsOverlay(); });
}

// ---------------------------------------------------------------- opening

void VantorScreenManager::GoToScreen(const Value& payload) {
    // Takes a full EventPayloadGoToScreen, a bare name or a list that starts with the name. A list
    // is handed on whole as the content, name included, and both short forms count as a forward
    // move.
    EventPayloadGoToScreen move;
    const auto list = payload.If<List<Value>>();
    if (const auto whole = payload.If<EventPayloadGoToScreen>()) {
        move = *whole;
    } else if (list || payload.IsNothing() || payload.Is<ScreenNames>()) {
        move = {NameIn<ScreenNames>(payload, list), list ? payload : Value(), true};
    }
    if (move.m_target == ScreenNames::None) return Debug::LogWarning("Ignoring goto screen request None!");
    // While another one loads, the last one is closed and can be called back.
    if (m_currentScreen && m_currentScreen->IsOpen() && m_currentScreen->ScreenName() == move.m_target)
        return;

    // Looked up before anything is closed, so a name that can't be shown leaves the current screen
    // as it is.
    ScreenResource* const resource = FindScreenResource(EnumToResourceIndex(move.m_target));
    if (!resource) return;
    // Set before the load is queued, so that a screen which arrives late can be compared with the
    // latest wish.
    m_wantedScreen = move.m_target;
    // Closed even if the next one must still load. m_currentScreen keeps pointing to it until
    // ScreenOpened replaces it, so it can still serve as the source.
    if (m_currentScreen) m_currentScreen->Close();
    const Ref<VantorScreenBase> instance = resource->m_instance;
    if (!instance) return AddToLoadingQueue(*resource, true, move.m_payload, move.m_isForward, false);

    // Going from A to B gives B the source A. Going forward from B to A again leaves A's source
    // alone, because B already leads back to A. A move back never sets a source.
    if (move.m_isForward && m_currentScreen && m_currentScreen != instance && !LeadsBackTo(move.m_target))
        instance->SetSource(m_currentScreen);
    instance->RefreshContent(move.m_payload);
    CheckForScreenCollision(*instance);
    instance->Open();
}

void VantorScreenManager::OpenPopup(const Value& payload) {
    const auto list = payload.If<List<Value>>();
    const PopupNames name = NameIn<PopupNames>(payload, list);
    if (name == PopupNames::None) return Debug::LogWarning("Ignoring open popup request None!");
    ScreenResource* const resource = FindScreenResource(EnumToResourceIndex(name));
    if (!resource) return;
    // A list goes to the popup whole, with the name still at its start; a bare name brings no
    // content.
    const Value content = list ? payload : Value();
    const Ref<VantorScreenBase> instance = resource->m_instance;
    if (!instance) return AddToLoadingQueue(*resource, true, content, true, false);

    instance->RefreshContent(content);
    // Done at each opening, since what else is shown may have changed since the last one.
    RaycastPopupSortingOrder(*instance);
    instance->Open();
}

void VantorScreenManager::OpenOverlay(const Value& payload) {
    const auto list = payload.If<List<Value>>();
    const OverlayNames name = NameIn<OverlayNames>(payload, list);
    if (name == OverlayNames::None) return;
    ScreenResource* const resource = FindScreenResource(EnumToResourceIndex(name));
    if (!resource) return;
    // The list is read as name, content, immediate. Unlike a popup, an overlay gets only the
    // second entry as content. A third entry that is missing or no bool counts as false.
    const Value content = list && list->Count() > 1 ? (*list)[1] : Value();
    const bool isImmediate = list && list->Count() > 2 && (*list)[2].If<bool>().value_or(false);
    const Ref<VantorScreenBase> instance = resource->m_instance;
    // The false before isImmediate is isForward: an overlay that loads is not to lead back to the
    // current screen.
    if (!instance) return AddToLoadingQueue(*resource, true, content, false, isImmediate);

    instance->RefreshContent(content);
    if (isImmediate)
        instance->OpenImmediate(false);
    else
        instance->Open();
}

void VantorScreenManager::ScreenOpened(const Value& payload) {
    const auto opened = payload.As<Ref<VantorScreenBase>>();
    // Popups and overlays become current too, but leave m_previousScreen as it was.
    if (m_currentScreen && !opened->IsPopup() && !opened->IsOverlay()) m_previousScreen = m_currentScreen;
    // The old one is cleared before the new one is set. If the same instance opens again, the
    // reverse order would leave it marked as not current.
    if (m_currentScreen) m_currentScreen->SetIsCurrent(false);
    m_currentScreen = opened;
    opened->SetIsCurrent(true);
}

// ---------------------------------------------------------------- closing

void VantorScreenManager::CloseAllPopups() {
    // Walks a copy and asks IsOpen again at each step, because closing one popup may close others.
    for (const Ref<VantorScreenBase>& instance : Instances())
        if (IsOpen(instance) && instance->IsPopup()) instance->Close();
    // Popups that still load have no instance and are missed by the loop above; without this they
    // would open after everything was closed.
    for (const ScreenResource& popup : m_popups) ForgetOpening(popup.m_resourceIndex);
}

void VantorScreenManager::CloseUnusedOverlays(const Value& payload) {
    // An empty list keeps nothing, so each open overlay is closed.
    const auto kept = payload.As<List<OverlayNamesClass>>();
    const auto isKept = [&](const ScreenResource& overlay) {
        return std::any_of(kept.begin(), kept.end(), [&](const OverlayNamesClass& name) {
            return EnumToResourceIndex(name.Value()) == overlay.m_resourceIndex;
        });
    };
    for (const ScreenResource& overlay : m_overlays)
        if (!isKept(overlay) && IsOpen(overlay.m_instance)) overlay.m_instance->Close();
}

// What still loads belongs to the scene that ends, too.
void VantorScreenManager::DestroyAll(std::vector<ScreenResource>& resources, bool keepsPrewarmed) {
    for (ScreenResource& resource : resources) {
        // With keepsPrewarmed, a prewarmed instance survives, yet its pending opening is dropped
        // below like that of the others.
        if (resource.m_instance && !(keepsPrewarmed && resource.m_prewarm)) DestroyScreen(resource);
        ForgetOpening(resource.m_resourceIndex);
    }
}

// ---------------------------------------------------------------- the way back

void VantorScreenManager::ReadBackKey() {
    const bool isPressed =
        Keys::IsPressed("Escape") || Keys::IsPressed("Joystick 0") || Keys::IsPressed("Backspace");
    if (isPressed && IsBackButtonAllowed() && GestureController::CanPressButton(0, false))
        EventRouter::Route(VantorUIEventCode::RaycastAndBack);
}

// Two screens that were opened from each other would lead back to each other for ever. The first keeps its way out.
bool VantorScreenManager::LeadsBackTo(ScreenNames target) const {
    // Walks from the current screen along the sources. With A opened first, then B from A and C
    // from B, asking at C for A passes B and finds A. The set ends the walk when a name comes up
    // twice, and a source without an instance ends it as well.
    std::set<ScreenNames> passed;
    for (Ref<VantorScreenBase> screen = m_currentScreen; screen && passed.insert(screen->ScreenName()).second;
         screen = InstanceOf(screen->Source())) {
        // A screen with another back action doesn't follow its source, so the chain is cut there.
        const BackActionType action = screen->BackAction();
        if (action != BackActionType::Default && action != BackActionType::PreviousScreen) return false;
        if (screen->Source() == target) return true;
    }
    return false;
}

void VantorScreenManager::Back() {
    if (!m_currentScreen) return;
    // Both are read before OnBackButton runs, since that call may change which screen is current.
    const ScreenNames source = m_currentScreen->Source();
    const Ref<VantorScreenBase> sourceObj = m_currentScreen->SourceObj();
    if (source != ScreenNames::None) {
        m_currentScreen->OnBackButton();
        // The false marks a move back. Otherwise the screen returned to could take the one just
        // left as its source, and the next press would lead forward again.
        EventRouter::Route(VantorUIEventCode::GoToScreen, EventPayloadGoToScreen{source, {}, false});
    } else if (sourceObj) {
        sourceObj->Open();
    }
}

// Asks what lies under the middle of the display, then the current screen. They may pass the press on.
void VantorScreenManager::RaycastAndBack() {
    // A screen may route the event again while it answers, which enters this method a second time.
    // Only the outermost call finds the list empty, and it alone clears it at the end.
    const bool isFirst = m_askedForBack.empty();
    // Stays the choice if no hit names another screen.
    Ref<VantorScreenBase> asked = m_currentScreen;
    for (const Canvas::Hit& hit : Canvas::HitsAt(Display::Size() / 2.0f)) {
        const auto screen = hit.graphic->FindInParents<VantorScreenBase>();
        const auto canvas = hit.graphic->FindInParents<Canvas>();
        // A canvas in the world without a screen above it is part of the scene and is passed over.
        // Any other hit without a screen ends the search and the press.
        const bool isSign = canvas && canvas->Top()->m_mode == Canvas::Mode::World;
        if (!screen && !isSign) return;  // an advert, the store, a system's dialog: the key is theirs
        if (!screen || screen->IgnoreRaycastBack()) continue;
        asked = screen;
        break;
    }
    // One press asks each screen once, or a screen that passes it on would ask itself for ever.
    const bool isAskedAlready =
        std::find(m_askedForBack.begin(), m_askedForBack.end(), asked) != m_askedForBack.end();
    // If screen P passes the press on and is found again, it is already in the list and the inner
    // call ends here.
    if (!asked || isAskedAlready) return;
    m_askedForBack.push_back(asked);
    Guard(asked.Get(), "the back key", [&] { asked->OnBackButton(); });
    if (isFirst) m_askedForBack.clear();
}

// ---------------------------------------------------------------- news

void VantorScreenManager::RefreshContent(const Value& payload) {
    if (const auto list = payload.If<List<Value>>()) {
        // A list must bring a name and its content; a shorter one is ignored.
        if (list->Count() < 2) return;
        const Value& name = (*list)[0];
        Ref<VantorScreenBase> instance;
        // A Value holds one type, so at most one of these three matches. If none does, or the
        // instance isn't loaded, nothing is refreshed.
        if (const auto screen = name.If<ScreenNames>()) instance = InstanceOf(*screen);
        if (const auto popup = name.If<PopupNames>()) instance = InstanceOf(*popup);
        if (const auto overlay = name.If<OverlayNames>()) instance = InstanceOf(*overlay);
        if (instance) instance->RefreshContent((*list)[1]);
        return;
    }
    if (m_currentScreen) m_currentScreen->RefreshContent(payload);
    for (const auto* resources : {&m_popups, &m_overlays})
        for (const ScreenResource& resource : *resources)
            if (IsOpen(resource.m_instance)) resource.m_instance->RefreshContent(payload);
}

// ---------------------------------------------------------------- depth

int VantorScreenManager::GetHighestSortingOrderExcludingScreen(const Ref<VantorScreenBase>& screen) const {
    // Starts empty rather than at 0, so that negative orders count: with -3 and -1 shown, the
    // result is 0.
    std::optional<int> highest;
    for (const Ref<VantorScreenBase>& other : Instances()) {
        // Enabled ones count even when not open, as they still take up a depth.
        if (other == screen || !(other->IsOpen() || other->IsEnabled())) continue;
        highest =
            std::max(highest.value_or(other->GetHighestSortingOrder()), other->GetHighestSortingOrder());
    }
    if (highest) return *highest + 1;
    Debug::LogWarning("GetHighestSortingOrderExcludingScreen did not find an open screen!");
    return -1;
}

void VantorScreenManager::RaycastPopupSortingOrder(VantorScreenBase& popup) const {
    // With a default of 2 and a highest order of 7 elsewhere, the popup gets 8. With nothing else
    // shown the lookup gives -1, and k_minPopupSorting lifts the popup to 5.
    popup.SetSortingOrder(
        std::max({popup.DefaultSorting(), GetHighestSortingOrderExcludingScreen(&popup), k_minPopupSorting}));
}

// Two screens on the same depth, one of which is just leaving: one of them moves in front, each in turn.
void VantorScreenManager::CheckForScreenCollision(VantorScreenBase& opened) {
    // The first screen has nothing to collide with, and one that opens again must not be compared
    // with itself.
    if (!m_currentScreen || m_currentScreen == Ref(&opened)) return;
    VantorScreenBase& current = *m_currentScreen;
    const int a = current.GetLowestSortingOrder(), b = current.GetHighestSortingOrder();
    const int c = opened.GetLowestSortingOrder(), d = opened.GetHighestSortingOrder();
    // True when either end of the opened range c to d lies within the current range a to b.
    // Current 0 to 3 and opened 2 to 5 collide, since 2 lies within 0 to 3.
    const bool collide = c == a || (a < c && c <= b) || (a <= d && d <= b);
    if (!collide) return;

    // In that example the opened screen moves to 4, or else the current one to 6. A current screen
    // that has collided before stays, and the opened one moves whatever the switch says.
    const bool movesOpened = m_collisionSwitch || current.HasCollided();
    if (movesOpened) {
        opened.SetSortingOrder(b + 1);
        // Together with the flip at the end this cancels out, so a collision settled by
        // HasCollided doesn't use up a turn.
        if (current.HasCollided()) m_collisionSwitch = !m_collisionSwitch;
    } else {
        current.SetSortingOrder(d + 1);
    }
    LogScreenCollision((movesOpened ? opened : current).GetNode()->Name(),
                       (movesOpened ? current : opened).GetNode()->Name());
    current.SetHasCollided();
    opened.SetHasCollided();
    m_collisionSwitch = !m_collisionSwitch;
}

void VantorScreenManager::LogScreenCollision(const std::string& moved, const std::string& other) {
    // Silent outside debug builds.
    if (Debug::isDebugBuild)
        Debug::LogWarning("Screens {0} and {1} lie on the same depth; {0} was moved forward", moved, other);
}

}  // namespace torvex
