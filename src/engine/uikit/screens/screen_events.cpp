/*
 * Passes the presses of widgets on to a screen or a list row, and ties widgets to the stages of
 * their screen. The collectors look up their listeners once, in OnCreate, and then forward each
 * call unchanged; without a listener the call does nothing. A transition listener finds its screen
 * among its parents, registers there, and moves its registration when its parent changes. The flag
 * m_isRegistered keeps it from registering twice with the same screen.
 */
#include "engine/uikit/screens/screen_events.h"

#include "engine/uikit/screens/screen_base.h"
#include "engine/uikit/widgets/extensions.h"

namespace torvex {

DESCRIBE(ItemEventCollector, Component) {}
DESCRIBE(ScreenEventCollector, Component) {}
DESCRIBE(ScreenTransitionListener, Component) { FIELDS(m_parentScreen); }

// ---------------------------------------------------------------- presses

void ScreenEventCollector::OnCreate() {
    // The collector implements both interfaces itself, so the search has to yield a different
    // component: if it found this one, each forwarded call would call itself without end.
    m_screenListener = UIExtensionMethods::GetAnotherComponent<IScreenEventListener>(*this);
    m_rapidListener = UIExtensionMethods::GetAnotherComponent<IRapidActionListener>(*this);
}

void ScreenEventCollector::Open() {
    if (m_screenListener) m_screenListener->Open();
}
void ScreenEventCollector::Close() {
    if (m_screenListener) m_screenListener->Close();
}
void ScreenEventCollector::OnBackButton() {
    if (m_screenListener) m_screenListener->OnBackButton();
}
void ScreenEventCollector::Confirm(const Ref<Node>& source) {
    if (m_screenListener) m_screenListener->Confirm(source);
}
void ScreenEventCollector::Cancel(const Ref<Node>& source) {
    if (m_screenListener) m_screenListener->Cancel(source);
}
void ScreenEventCollector::Prev(const Ref<Node>& source) {
    if (m_screenListener) m_screenListener->Prev(source);
}
void ScreenEventCollector::Next(const Ref<Node>& source) {
    if (m_screenListener) m_screenListener->Next(source);
}
void ScreenEventCollector::GoToScreen(ScreenNames target, const Ref<Node>& source) {
    if (m_screenListener) m_screenListener->GoToScreen(target, source);
}
void ScreenEventCollector::OpenPopup(PopupNames target, const Ref<Node>& source) {
    if (m_screenListener) m_screenListener->OpenPopup(target, source);
}
void ScreenEventCollector::Select(int index, const Ref<Node>& source) {
    if (m_screenListener) m_screenListener->Select(index, source);
}
void ScreenEventCollector::Deselect(int index, const Ref<Node>& source) {
    if (m_screenListener) m_screenListener->Deselect(index, source);
}

bool ScreenEventCollector::RapidActionStart(RapidActionType action, const std::string& custom,
                                            const Ref<Node>& source) {
    // With no listener the answer is true, so nobody objects and the action may start. Otherwise
    // the listener decides.
    return !m_rapidListener || m_rapidListener->RapidActionStart(action, custom, source);
}
void ScreenEventCollector::RapidActionEnd(RapidActionType action, const std::string& custom,
                                          const Ref<Node>& source) {
    if (m_rapidListener) m_rapidListener->RapidActionEnd(action, custom, source);
}
void ScreenEventCollector::RapidAction(RapidActionType action, const std::string& custom,
                                       const Ref<Node>& source) {
    if (m_rapidListener) m_rapidListener->RapidAction(action, custom, source);
}
void ScreenEventCollector::RapidActionPressure(RapidActionType action, float pressure,
                                               const std::string& custom, const Ref<Node>& source) {
    if (m_rapidListener) m_rapidListener->RapidActionPressure(action, pressure, custom, source);
}

void ItemEventCollector::OnCreate() {
    m_item = UIExtensionMethods::GetAnotherComponent<IItemEventListener>(*this);
}
void ItemEventCollector::ToggleExpanded() {
    if (m_item) m_item->ToggleExpanded();
}
void ItemEventCollector::ToggleSelected() {
    if (m_item) m_item->ToggleSelected();
}

// ---------------------------------------------------------------- stages

void ScreenTransitionListener::OnStart() {
    // A screen that is already set is kept, and the search is skipped. Register then does nothing
    // if a change of parent has registered this one before.
    if (!m_parentScreen) FindParentScreen();
    Register();
}

void ScreenTransitionListener::OnParentChanged() {
    FindParentScreen();
    Register();
}

void ScreenTransitionListener::FindParentScreen() {
    const Ref<VantorScreenBase> found = FindInParents<VantorScreenBase>(Inactive::Too);
    // Deregister works on m_parentScreen, so it must run before the new screen is stored, or the
    // old one would keep a pointer to this listener. If the same screen is found again, the
    // registration stays and the Register that follows returns at once.
    if (found != m_parentScreen) Deregister();
    m_parentScreen = found;
}

void ScreenTransitionListener::Register() {
    if (!m_parentScreen || m_isRegistered) return;
    m_parentScreen->Register(this);
    m_isRegistered = true;
}

void ScreenTransitionListener::Deregister() {
    if (m_parentScreen && m_isRegistered) m_parentScreen->Deregister(this);
    // The flag is cleared even when there is no screen to tell; otherwise a later Register would
    // take this listener for registered and skip the new screen.
    m_isRegistered = false;
}

}  // namespace torvex
