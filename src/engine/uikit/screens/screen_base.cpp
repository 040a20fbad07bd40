/*
 * Takes a screen, popup or overlay through its life: OnCreate gathers its canvases, masks and
 * particles, and the stages of opening and closing then switch them, tell the listeners and route
 * an event. Open and Close begin a transition; its end comes from the animation's callback, or at
 * once where there is no animation. Both set m_isOpen before they tell anybody and test it again
 * between the steps, since whoever is told may open or close the screen in turn. Overlays and
 * other screens are reached through events alone.
 */
#include "engine/uikit/screens/screen_base.h"

#include "engine/render/particles.h"
#include "engine/uikit/lists/scroll_rect.h"

namespace torvex {

DESCRIBE(VantorScreenBase, Component) {
    FIELDS(m_canvases, m_animationType, m_customController, m_backActionType, m_backButtonScreen,
           m_backButtonPopup, m_backButtonFallback, m_flickerCanvases, m_setOverlays, m_overlays,
           m_optionalOverlays, m_listeners, m_transitionInSound, m_transitionOutSound,
           m_sendOpenAnalyticsEvent);
    OPERATIONS(Open, Close, OnBackButton);
}

void PlaySound(SoundClipNames sound) {
    if (sound != SoundClipNames::None) EventRouter::Route(VantorAudioEventCode::PlayOneShotSound, sound);
}

// ---------------------------------------------------------------- life

// The manager hasn't said yet what this is.
void VantorScreenBase::OnCreate() {
    m_animManager = Find<VantorAnimatedUI>();
    m_canvasGroup = Find<torvex::CanvasGroup>();
    if (m_animManager) {
        if (const Ref<Animator> animator = Find<Animator>()) {
            const ScreenAnimationNames type = AnimationType();
            // None takes the controller away and Custom sets the one from the template, even over
            // one that is there. The other types load a controller by name only if the animator
            // has none: TopBar asks for "ScreenTopBar".
            if (type == ScreenAnimationNames::None)
                animator->SetController({});
            else if (type == ScreenAnimationNames::Custom)
                animator->SetController(m_customController);
            else if (!animator->HasController())
                animator->SetController(Asset<AnimatorController>("Screen" + NameOf(type)));
        }
        m_animManager->SleepAnimator();
    }
    if (m_canvases.empty()) FindCanvases();
    m_rectMasks = GetNode()->FindAllInChildren<Mask>(Inactive::Too);
    // Only rectangular masks are switched with the screen by EnableRectMasks; masks of other
    // shapes are left as they are.
    std::erase_if(m_rectMasks, [](const Ref<Mask>& mask) { return mask->m_shape != Mask::Shape::Rectangle; });
    m_particleSystems = GetNode()->FindAllInChildren<ParticleSystem>(Inactive::Too);
    m_scrollRects = GetNode()->FindAllInChildren<VantorScrollRect>(Inactive::Too);
}

void VantorScreenBase::FindCanvases() { m_canvases = GetNode()->FindAllInChildren<Canvas>(Inactive::Too); }

std::vector<Ref<Canvas>> VantorScreenBase::RootCanvases() const {
    std::vector<Ref<Canvas>> roots = m_canvases;
    std::erase_if(roots, [](const Ref<Canvas>& canvas) { return !canvas || !canvas->IsTop(); });
    return roots;
}

// A screen that stands in a scene, with no manager to open it.
void VantorScreenBase::OnStart() {
    // m_isOpen starts as true and m_hasCalledOpen as false, so the two together mean that the
    // screen has been neither closed nor opened by Open.
    if (!m_isOpen || m_hasCalledOpen) return;
    RefreshContent({});
    OpenImmediate(true);
}

std::string VantorScreenBase::NameText() const {
    // An overlay's name goes before a popup's, and a popup's before a screen's. RouteStage chooses
    // its event in the same order, so the two agree.
    return IsOverlay() ? NameOf(m_overlayName) : IsPopup() ? NameOf(m_popupName) : NameOf(m_screenName);
}

void VantorScreenBase::RouteStage(const Stage& stage) {
    EventRouter::Route(IsOverlay() ? stage.overlay : IsPopup() ? stage.popup : stage.screen, Ref(this));
}

void VantorScreenBase::NotifyListeners(const std::function<void(ScreenTransitionListener&)>& tell) {
    // The loop runs over a copy, because a listener may register or deregister while it is told,
    // which would upset a loop over m_listeners itself. One that is removed meanwhile is still
    // told this time if its reference holds.
    for (const Ref<ScreenTransitionListener>& listener : std::vector(m_listeners))
        if (listener) tell(*listener);
}

void VantorScreenBase::Register(const Ref<ScreenTransitionListener>& listener) {
    if (std::find(m_listeners.begin(), m_listeners.end(), listener) == m_listeners.end())
        m_listeners.push_back(listener);
}
void VantorScreenBase::Deregister(const Ref<ScreenTransitionListener>& listener) {
    std::erase(m_listeners, listener);
}

// ---------------------------------------------------------------- opening and closing

namespace {

using enum VantorUIEventCode;

}  // namespace

// Whoever hears of a stage may close the screen again; the rest of the opening is then left out.
void VantorScreenBase::Open() {
    // The second test lets the first Open through although m_isOpen is true from the start. On a
    // screen that is already open, a further call skips all the stages.
    if (!m_isOpen || !m_hasCalledOpen) {
        m_hasCalledOpen = m_isOpen = true;
        if (m_canvasGroup) m_canvasGroup->m_blocksRaycasts = true;
        RouteStage({ScreenOpened, PopupOpened, OverlayOpened});
        if (!m_isOpen) return;
        OnWillTransitionIn();
        // Closing has already dropped the subscriptions, but an override of OnWillTransitionIn
        // calls the base first and may subscribe after the base has led to the closing. Those late
        // ones are dropped here.
        if (!m_isOpen) return Unsubscribe();
        if (m_animManager) {
            // A trigger left from a closing that was cut short must not play after this one.
            m_animManager->ResetTrigger(k_transitionOut);
            m_animManager->SetTrigger(k_transitionIn, [this] { OnHasTransitionedIn(); });
        } else {
            OnHasTransitionedIn();
        }
        if (!m_isOpen) return;
        // OnHasTransitionedIn may still be to come here, so the canvases are on while the
        // animation plays.
        EnableCanvas(true);
        RefreshOverlays(false);
    }
    // A repeated Open gets here too, so an overlay has its canvases switched off and on with each
    // call, even when the stages were skipped.
    if (m_isOpen && (FlickerCanvases() || IsOverlay())) {
        EnableCanvas(false);
        EnableCanvas(true);
    }
}

void VantorScreenBase::Close() {
    if (!m_isOpen) return;
    // Cleared before anybody is told, so that a second Close from a listener returns at once and
    // an Open from a listener goes through.
    m_isOpen = false;
    OnWillTransitionOut();
    if (m_isOpen) return;  // opened again by somebody who heard of it
    const auto finish = [this] {
        // With an animation this can run long after Close has returned. If the screen was opened
        // again in between, the old ending must not switch its canvases off.
        if (m_isOpen) return;
        OnHasTransitionedOut();
        OnHasClosed();
    };
    if (!m_animManager) return finish();
    m_animManager->ResetTrigger(k_transitionIn);
    m_animManager->SetTrigger(k_transitionOut, finish);
}

void VantorScreenBase::OpenImmediate(bool transitionCallbacks) {
    if (!m_isOpen && m_animManager) {  // it may still be fading out
        m_animManager->ResetTrigger(k_transitionOut);
        m_animManager->SleepAnimator();
    }
    // Without callbacks no stage follows, so canvases and masks are switched on here even if the
    // screen already counts as open. A screen that OnStart opens comes with callbacks and m_isOpen
    // true, and skips this; OnWillTransitionIn sees to its masks.
    if (!m_isOpen || !transitionCallbacks) {
        m_isOpen = true;
        if (m_canvasGroup) {
            m_canvasGroup->SetAlpha(1);
            m_canvasGroup->m_blocksRaycasts = true;  // closing has turned it off
        }
        EnableCanvas(true);
        EnableRectMasks(true);
    }
    // A popup or overlay opened without callbacks keeps the flag as it was. If it was still false,
    // a later Open runs the whole transition, and a Close before that makes no sound.
    if (!IsPopup() && !IsOverlay()) m_hasCalledOpen = true;
    RouteStage({ScreenOpened, PopupOpened, OverlayOpened});
    RefreshOverlays(true);
    if (!transitionCallbacks) return;
    m_hasCalledOpen = true;
    OnWillTransitionIn();
    OnHasTransitionedIn();
}

// The stages of closing still run, out of sight.
void VantorScreenBase::CloseImmediate(bool /*transitionCallbacks*/) {
    // The canvases go off first, so the closing animation isn't seen. Its last stages still wait
    // for the animation's callback, if there is one.
    EnableCanvas(false);
    Close();
}

void VantorScreenBase::OnWillTransitionIn() {
    NotifyListeners([](ScreenTransitionListener& listener) { listener.OnWillTransitionIn(); });
    EnableRectMasks(true);
    PlaySound(TransitionInSound());
    RouteStage({ScreenWillTransitionIn, PopupWillTransitionIn, OverlayWillTransitionIn});
}

void VantorScreenBase::OnHasTransitionedIn() {
    NotifyListeners([](ScreenTransitionListener& listener) { listener.OnHasTransitionedIn(); });
    ShowParticles(true);
    RouteStage({ScreenHasTransitionedIn, PopupHasTransitionedIn, OverlayHasTransitionedIn});
}

void VantorScreenBase::OnWillTransitionOut() {
    NotifyListeners([](ScreenTransitionListener& listener) { listener.OnWillTransitionOut(); });
    ShowParticles(false);
    if (m_canvasGroup) m_canvasGroup->m_blocksRaycasts = false;
    if (m_hasCalledOpen) PlaySound(TransitionOutSound());  // one that is only loaded ahead is closed too
    RouteStage({ScreenWillTransitionOut, PopupWillTransitionOut, OverlayWillTransitionOut});
    // Ends the subscriptions when closing begins, not when it ends, so routed events no longer
    // reach them while the screen fades out.
    Unsubscribe();
}

void VantorScreenBase::OnHasTransitionedOut() {
    EnableCanvas(false);
    if (m_animManager) m_animManager->SleepAnimator();
    NotifyListeners([](ScreenTransitionListener& listener) { listener.OnHasTransitionedOut(); });
    EnableRectMasks(false);
    ShowParticles(false);
    RouteStage({ScreenHasTransitionedOut, PopupHasTransitionedOut, OverlayHasTransitionedOut});
}

void VantorScreenBase::OnHasClosed() { RouteStage({ScreenClosed, PopupClosed, OverlayClosed}); }

void VantorScreenBase::RefreshContent(const Value& payload) {
    NotifyListeners([&](ScreenTransitionListener& listener) { listener.RefreshContent(payload); });
    if (m_sendOpenAnalyticsEvent && reportOpening) reportOpening(NameText());
}

// A closed screen costs nothing: nothing in it is laid out, drawn or called in a frame.
void VantorScreenBase::EnableCanvas(bool isEnabled) {
    for (const Ref<Canvas>& canvas : m_canvases)
        if (canvas) canvas->SetEnabled(isEnabled);
    SetEnabled(isEnabled);
}

void VantorScreenBase::EnableRectMasks(bool areEnabled) {
    for (const Ref<Mask>& mask : m_rectMasks)
        if (mask) mask->SetEnabled(areEnabled);
}

void VantorScreenBase::ToggleVisibility(bool isVisible) {
    // Only the alpha and the particles change. The screen stays open, its canvases stay enabled
    // and no stage is told.
    if (m_canvasGroup) m_canvasGroup->SetAlpha(isVisible ? 1.0f : 0.0f);
    ShowParticles(isVisible);
}

// They know nothing of canvases and groups, so they are told.
void VantorScreenBase::ShowParticles(bool areShown) {
    const auto show = [areShown](const std::vector<Ref<ParticleSystem>>& systems) {
        for (const Ref<ParticleSystem>& particles : systems) {
            if (!particles) continue;
            // Stopping reaches every system and clears what it has emitted. Starting is narrower:
            // only those with m_playOnAwake begin, and one that is already playing isn't started
            // again.
            if (!areShown)
                particles->Stop(ParticleSystem::StopBehaviour::StopEmittingAndClear);
            else if (particles->m_playOnAwake && !particles->IsPlaying())
                particles->Play();
        }
    };
    show(m_particleSystems);
    for (const Ref<VantorScrollRect>& list : m_scrollRects)
        if (list) show(list->ParticleSystems());
}

// ---------------------------------------------------------------- overlays that come along

void VantorScreenBase::RefreshOverlays(bool immediate) {
    if (!m_setOverlays || IsOverlay()) return;
    using State = OptionalOverlayNamesClass::StateName;
    std::vector<OverlayNamesClass> kept;
    std::vector<OverlayNames> suppressed;
    for (OptionalOverlayNamesClass& optional : m_optionalOverlays) {
        const OverlayNames name = optional.Overlay.Value();
        if (name == OverlayNames::None) continue;
        const State state = optional.State;
        if (state == State::Active || state == State::ActiveOneShot) kept.push_back(name);
        if (state == State::Disabled || state == State::DisabledOneShot) suppressed.push_back(name);
        if (state == State::ActiveOneShot || state == State::DisabledOneShot) optional.State = State::None;
    }
    for (const OverlayNamesClass& overlay : m_overlays) {
        const bool isSuppressed =
            std::find(suppressed.begin(), suppressed.end(), overlay.Value()) != suppressed.end();
        if (overlay.Value() != OverlayNames::None && !isSuppressed) kept.push_back(overlay);
    }
    // None stands for no overlays, so the list that goes out below is never empty.
    if (kept.empty()) kept.emplace_back(OverlayNames::None);

    for (const OverlayNamesClass& overlay : kept) OpenOverlay(overlay.Value(), immediate);
    // The list names what may stay open. A popup leaves this event out, so it adds its overlays to
    // those already open and asks for none to be closed.
    if (!IsPopup()) EventRouter::Route(CloseUnusedOverlays, List(kept));
    OnOverlaysRefreshed();
}

// ---------------------------------------------------------------- ways to other screens

void VantorScreenBase::GoToScreen(ScreenNames target, const Ref<Node>& source) {
    // The payload is made and the request sent before this screen closes, so CreateScreenPayload
    // can still read its state.
    GoToScreenWithPayload(target, CreateScreenPayload(target, source), true);
    CloseToLeave();
}
void VantorScreenBase::GoToScreenWithPayload(ScreenNames target, const Value& payload, bool isForward) {
    EventRouter::Route(VantorUIEventCode::GoToScreen, EventPayloadGoToScreen{target, payload, isForward});
}
// The current screen is closed by the manager, which knows whether the next one can come.
void VantorScreenBase::CloseToLeave() {
    if (!IsOverlay() && !m_isCurrent) Close();
}

void VantorScreenBase::OpenPopup(PopupNames target, const Ref<Node>& source) {
    OpenPopupWithPayload(target, CreatePopupPayload(target, source));
}
void VantorScreenBase::OpenPopupWithPayload(PopupNames target, const Value& payload) {
    EventRouter::Route(VantorUIEventCode::OpenPopup, List<Value>{target, payload});
}
void VantorScreenBase::OpenOverlay(OverlayNames target, bool immediate) {
    // Unless a subclass overrides CreateOverlayPayload, the data is this screen's name, which is
    // None for a popup that was given only a popup name.
    EventRouter::Route(VantorUIEventCode::OpenOverlay,
                       List<Value>{target, CreateOverlayPayload(target, nullptr), immediate});
}

void VantorScreenBase::Confirm(const Ref<Node>&) {
    if (IsPopup()) Close();
}
void VantorScreenBase::Cancel(const Ref<Node>&) {
    if (IsPopup()) Close();
}

ScreenNames VantorScreenBase::Source() const {
    // The fallback counts only when neither a name nor an opener is kept. After SetSource with
    // CarScreen this gives CarScreen; with a nameless opener it gives None, and SourceObj has the
    // answer; with HUD it gives m_backButtonFallback.
    if (m_source != ScreenNames::None) return m_source;
    return m_sourceObj ? ScreenNames::None : m_backButtonFallback.Value();
}

// Nobody goes back to a loading screen, which would have nothing to load, nor to a race that is over.
void VantorScreenBase::SetSource(const Ref<VantorScreenBase>& opener) {
    using enum ScreenNames;
    const ScreenNames name = opener->ScreenName();
    const bool isPassage =
        name == SplashScreen || name == AirportSplashScreen || name == EmptyScreen || name == HUD;
    m_source = isPassage ? None : name;
    m_sourceObj = name == None ? opener : nullptr;
}

void VantorScreenBase::OnBackButton() {
    if (!m_isOpen) return;
    switch (BackAction()) {
        case BackActionType::None: return;
        case BackActionType::Default:
            if (IsPopup()) return Close();
            if (IsOverlay()) return ForwardBackKey();
            return GoBack();
        case BackActionType::PreviousScreen: return GoBack();
        case BackActionType::Close: return Close();
        case BackActionType::GoToScreen: {
            // Returns before anything is closed, so a back key without a target leaves the screen
            // as it is.
            if (BackButtonScreen() == ScreenNames::None) return;
            const Value payload = CreateScreenPayload(BackButtonScreen(), nullptr);
            CloseToLeave();
            return GoToScreenWithPayload(BackButtonScreen(), payload, false);
        }
        case BackActionType::OpenPopup:
            if (BackButtonPopup() == PopupNames::None) return;
            return OpenPopupWithPayload(BackButtonPopup(), CreatePopupPayload(BackButtonPopup(), nullptr));
        case BackActionType::RaycastSendBack: return ForwardBackKey();
    }
}

void VantorScreenBase::GoBack() {
    // With no way back the screen stays open. Source gives None for a nameless opener as well, so
    // m_sourceObj is tested too.
    if (Source() == ScreenNames::None && !m_sourceObj) return;
    Close();
    EventRouter::Route(Back);
}

// To what lies under the middle of the display, this one left out from now on.
void VantorScreenBase::ForwardBackKey() {
    SetIgnoreRaycastBack(true);
    EventRouter::Route(RaycastAndBack);
}

// ---------------------------------------------------------------- depth

int VantorScreenBase::GetLowestSortingOrder() const {
    std::optional<int> lowest;
    for (const Ref<Canvas>& canvas : m_canvases)
        if (canvas) lowest = std::min(lowest.value_or(canvas->m_order), canvas->m_order);
    return lowest.value_or(0);
}
int VantorScreenBase::GetHighestSortingOrder() const {
    std::optional<int> highest;
    for (const Ref<Canvas>& canvas : m_canvases)
        if (canvas) highest = std::max(highest.value_or(canvas->m_order), canvas->m_order);
    return highest.value_or(0);
}
void VantorScreenBase::SetSortingOrder(int sortingOrder) {
    // All canvases move by one difference, which keeps their distances: orders 2, 5 and 9 set to
    // 20 move by 18 and become 20, 23 and 27.
    const int difference = sortingOrder - GetLowestSortingOrder();
    for (const Ref<Canvas>& canvas : m_canvases)
        if (canvas) canvas->m_order += difference;
}

}  // namespace torvex
