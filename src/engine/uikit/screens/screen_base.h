// The top of every screen, popup and overlay. The manager loads its template, hands it what it shows, and opens and
// closes it; the screen plays its transitions and tells each stage as an event.
//
// A screen asks for another one by routing an event, never by calling it.
#pragma once

#include "core/events/event_router.h"
#include "engine/uikit/canvas.h"
#include "engine/uikit/group.h"
#include "engine/uikit/screens/animated_ui.h"
#include "engine/uikit/screens/screen_events.h"

namespace torvex {

class ParticleSystem;
class VantorScrollRect;

class VantorScreenBase : public Component,
                         public IScreenEventListener,
                         public IRapidActionListener,
                         public IScreenTransitionListener {
    REGISTERED(VantorScreenBase)
public:
    static constexpr const char *k_transitionIn = "TransitionIn", *k_transitionOut = "TransitionOut";

    void OnCreate() override;
    void OnStart() override;
    void OnDestroy() override { Unsubscribe(); }

    // ---- opening and closing
    void Open() override;
    void Close() override;
    // Without an animation. With callbacks it also goes through the stages of a transition.
    virtual void OpenImmediate(bool transitionCallbacks);
    virtual void CloseImmediate(bool transitionCallbacks);
    bool IsOpen() const { return m_isOpen; }

    // ---- stages; whoever overrides one calls the base first
    // Before each opening, and whenever somebody has news for the screen.
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;
    void OnWillTransitionOut() override;
    void OnHasTransitionedOut() override;

    // ---- presses
    void OnBackButton() override;
    void Confirm(const Ref<Node>& source) override;
    void Cancel(const Ref<Node>& source) override;
    void Prev(const Ref<Node>&) override {}
    void Next(const Ref<Node>&) override {}
    void GoToScreen(ScreenNames target, const Ref<Node>& source) override;
    void OpenPopup(PopupNames target, const Ref<Node>& source) override;
    virtual void OpenOverlay(OverlayNames target, bool immediate);
    void Select(int, const Ref<Node>&) override {}
    void Deselect(int, const Ref<Node>&) override {}
    bool RapidActionStart(RapidActionType, const std::string&, const Ref<Node>&) override { return true; }
    void RapidActionEnd(RapidActionType, const std::string&, const Ref<Node>&) override {}
    void RapidAction(RapidActionType, const std::string&, const Ref<Node>&) override {}
    void RapidActionPressure(RapidActionType, float, const std::string&, const Ref<Node>&) override {}

    virtual void Register(const Ref<ScreenTransitionListener>& listener);
    virtual void Deregister(const Ref<ScreenTransitionListener>& listener);

    // ---- what it is; the manager says so once it stands
    bool IsPopup() const { return m_popupName != PopupNames::None; }
    bool IsOverlay() const { return m_overlayName != OverlayNames::None; }
    ScreenNames ScreenName() const { return m_screenName; }
    PopupNames PopupName() const { return m_popupName; }
    OverlayNames OverlayName() const { return m_overlayName; }
    std::string NameText() const;  // of whichever it is
    void SetName(ScreenNames name) { m_screenName = name; }
    void SetName(PopupNames name) { m_popupName = name; }
    void SetName(OverlayNames name) { m_overlayName = name; }
    void SetIsCurrent(bool isCurrent) { m_isCurrent = isCurrent; }

    // ---- the way back: the screen that this one was opened from. One without a name is kept itself.
    ScreenNames Source() const;
    const Ref<VantorScreenBase>& SourceObj() const { return m_sourceObj; }
    void SetSource(const Ref<VantorScreenBase>& opener);
    virtual bool IgnoreRaycastBack() const { return m_ignoreRaycastBack || IsOverlay(); }
    void SetIgnoreRaycastBack(bool ignoresIt) { m_ignoreRaycastBack = ignoresIt; }

    // ---- what its template has chosen
    ScreenAnimationNames AnimationType() const { return m_animationType.Value(); }
    void SetAnimationType(ScreenAnimationNames type) { m_animationType.SetValue(type); }
    BackActionType BackAction() const { return m_backActionType.Value(); }
    void SetBackAction(BackActionType action) { m_backActionType.SetValue(action); }
    ScreenNames BackButtonScreen() const { return m_backButtonScreen.Value(); }
    void SetBackButtonScreen(ScreenNames target) { m_backButtonScreen.SetValue(target); }
    PopupNames BackButtonPopup() const { return m_backButtonPopup.Value(); }
    void SetBackButtonPopup(PopupNames target) { m_backButtonPopup.SetValue(target); }
    SoundClipNames TransitionInSound() const { return m_transitionInSound.Value(); }
    void SetTransitionInSound(SoundClipNames sound) { m_transitionInSound.SetValue(sound); }
    SoundClipNames TransitionOutSound() const { return m_transitionOutSound.Value(); }
    void SetTransitionOutSound(SoundClipNames sound) { m_transitionOutSound.SetValue(sound); }
    bool FlickerCanvases() const { return m_flickerCanvases; }
    void SetFlickerCanvases(bool flickers) { m_flickerCanvases = flickers; }
    bool DoesSetOverlays() const { return m_setOverlays; }
    void SetDoesSetOverlays(bool setsThem) { m_setOverlays = setsThem; }
    std::vector<OverlayNamesClass>& Overlays() { return m_overlays; }
    std::vector<OptionalOverlayNamesClass>& OptionalOverlays() { return m_optionalOverlays; }

    // ---- depth: the orders of all its canvases move together, and with them the particles that they draw
    int GetLowestSortingOrder() const;
    int GetHighestSortingOrder() const;
    void SetSortingOrder(int sortingOrder);
    int DefaultSorting() const { return m_defaultSorting; }
    void SetDefaultSorting(int sortingOrder) { m_defaultSorting = sortingOrder; }
    bool HasCollided() const { return m_hasCollided; }
    void SetHasCollided() { m_hasCollided = true; }

    void ToggleVisibility(bool isVisible);
    void FindCanvases();  // all below it
    void EnableCanvas(bool isEnabled);
    std::vector<Ref<Canvas>> RootCanvases() const;  // that stand below no other
    const std::vector<Ref<Canvas>>& Canvases() const { return m_canvases; }
    const Ref<torvex::CanvasGroup>& CanvasGroup() const { return m_canvasGroup; }
    const Ref<VantorAnimatedUI>& AnimManager() const { return m_animManager; }

    // Gets the name of each screen that wants its opening counted.
    static inline void (*reportOpening)(const std::string& name) = nullptr;

protected:
    // What a screen passes to the ones that it opens.
    virtual Value CreateScreenPayload(ScreenNames, const Ref<Node>&) { return {}; }
    virtual Value CreatePopupPayload(PopupNames, const Ref<Node>&) { return {}; }
    virtual Value CreateOverlayPayload(OverlayNames, const Ref<Node>&) { return m_screenName; }
    virtual void OnOverlaysRefreshed() {}
    virtual void OnHasClosed();

    // Until the screen begins to close. Made in OnWillTransitionIn.
    template <class F>
    void SubscribeTo(const EventCode& code, F function) {
        m_eventSubscriptions.push_back(
            EventRouter::Global().Subscribe({this, std::move(function)}, std::vector{code}));
    }

private:
    struct Stage {
        VantorUIEventCode screen, popup, overlay;
    };
    void RouteStage(const Stage& stage);
    void ShowParticles(bool areShown);
    void EnableRectMasks(bool areEnabled);
    void NotifyListeners(const std::function<void(ScreenTransitionListener&)>& tell);
    void RefreshOverlays(bool immediate);
    void GoToScreenWithPayload(ScreenNames target, const Value& payload, bool isForward);
    void OpenPopupWithPayload(PopupNames target, const Value& payload);
    void CloseToLeave();
    void GoBack();
    void ForwardBackKey();
    void Unsubscribe() { m_eventSubscriptions.clear(); }

    // ---- set in the template
    std::vector<Ref<Canvas>> m_canvases;  // all below it when none is named
    ScreenAnimationNamesClass m_animationType = ScreenAnimationNames::Default;
    Asset<AnimatorController> m_customController;
    BackActionTypeClass m_backActionType = BackActionType::Default;
    ScreenNamesClass m_backButtonScreen, m_backButtonFallback;
    PopupNamesClass m_backButtonPopup;
    bool m_flickerCanvases = false;  // off and on at the end of each opening
    bool m_setOverlays = false;      // decides which overlays are open while it is shown
    std::vector<OverlayNamesClass> m_overlays;
    std::vector<OptionalOverlayNamesClass> m_optionalOverlays;
    SoundClipNamesClass m_transitionInSound = SoundClipNames::ScreenOpening;
    SoundClipNamesClass m_transitionOutSound = SoundClipNames::None;
    bool m_sendOpenAnalyticsEvent = false;

    Ref<VantorAnimatedUI> m_animManager;
    Ref<torvex::CanvasGroup> m_canvasGroup;
    std::vector<Ref<Mask>> m_rectMasks;
    std::vector<Ref<ParticleSystem>> m_particleSystems;
    std::vector<Ref<VantorScrollRect>> m_scrollRects;  // their items come later and may bring more
    std::vector<Ref<ScreenTransitionListener>> m_listeners;
    std::vector<RouterSubscription> m_eventSubscriptions;

    bool m_isOpen = true;
    bool m_hasCalledOpen = false;  // stays true after closing
    bool m_isCurrent = false;
    ScreenNames m_screenName = ScreenNames::None, m_source = ScreenNames::None;
    PopupNames m_popupName = PopupNames::None;
    OverlayNames m_overlayName = OverlayNames::None;
    Ref<VantorScreenBase> m_sourceObj;
    bool m_ignoreRaycastBack = false;
    int m_defaultSorting = 0;  // of a popup, as its template has it
    bool m_hasCollided = false;
};

// Plays a sound of the UI; None is silent.
void PlaySound(SoundClipNames sound);

}  // namespace torvex
