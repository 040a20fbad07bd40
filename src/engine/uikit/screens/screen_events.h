// How widgets and their screen talk. A button finds the nearest ScreenEventCollector above it and tells that; a
// widget that follows its screen's transitions derives from ScreenTransitionListener.
#pragma once

#include "engine/object/component.h"
#include "engine/uikit/screens/names.h"

namespace torvex {

class VantorScreenBase;

// source: the node of the widget that asks.
class IScreenEventListener {
public:
    virtual ~IScreenEventListener() = default;
    virtual void Open() = 0;
    virtual void Close() = 0;
    virtual void OnBackButton() = 0;
    virtual void Confirm(const Ref<Node>& source) = 0;
    virtual void Cancel(const Ref<Node>& source) = 0;
    virtual void Prev(const Ref<Node>& source) = 0;
    virtual void Next(const Ref<Node>& source) = 0;
    virtual void GoToScreen(ScreenNames target, const Ref<Node>& source) = 0;
    virtual void OpenPopup(PopupNames target, const Ref<Node>& source) = 0;
    virtual void Select(int index, const Ref<Node>& source) = 0;
    virtual void Deselect(int index, const Ref<Node>& source) = 0;
};

// For buttons that act while they are held.
class IRapidActionListener {
public:
    virtual ~IRapidActionListener() = default;
    // Whether the action may start.
    virtual bool RapidActionStart(RapidActionType action, const std::string& custom,
                                  const Ref<Node>& source) = 0;
    virtual void RapidActionEnd(RapidActionType action, const std::string& custom,
                                const Ref<Node>& source) = 0;
    virtual void RapidAction(RapidActionType action, const std::string& custom, const Ref<Node>& source) = 0;
    virtual void RapidActionPressure(RapidActionType action, float pressure, const std::string& custom,
                                     const Ref<Node>& source) = 0;
};

class IScreenTransitionListener {
public:
    virtual ~IScreenTransitionListener() = default;
    virtual void RefreshContent(const Value& payload) = 0;
    virtual void OnWillTransitionIn() = 0;
    virtual void OnHasTransitionedIn() = 0;
    virtual void OnWillTransitionOut() = 0;
    virtual void OnHasTransitionedOut() = 0;
};

// Stands beside a screen, or beside a panel that wants the presses in it for itself, and passes them on.
class ScreenEventCollector : public Component, public IScreenEventListener, public IRapidActionListener {
    REGISTERED(ScreenEventCollector)
public:
    void OnCreate() override;

    void Open() override;
    void Close() override;
    void OnBackButton() override;
    void Confirm(const Ref<Node>& source) override;
    void Cancel(const Ref<Node>& source) override;
    void Prev(const Ref<Node>& source) override;
    void Next(const Ref<Node>& source) override;
    void GoToScreen(ScreenNames target, const Ref<Node>& source) override;
    void OpenPopup(PopupNames target, const Ref<Node>& source) override;
    void Select(int index, const Ref<Node>& source) override;
    void Deselect(int index, const Ref<Node>& source) override;
    bool RapidActionStart(RapidActionType action, const std::string& custom,
                          const Ref<Node>& source) override;
    void RapidActionEnd(RapidActionType action, const std::string& custom, const Ref<Node>& source) override;
    void RapidAction(RapidActionType action, const std::string& custom, const Ref<Node>& source) override;
    void RapidActionPressure(RapidActionType action, float pressure, const std::string& custom,
                             const Ref<Node>& source) override;

private:
    Ref<IScreenEventListener> m_screenListener;
    Ref<IRapidActionListener> m_rapidListener;
};

// One row of a list.
class IItemEventListener {
public:
    virtual ~IItemEventListener() = default;
    virtual int Index() const = 0;
    virtual bool IsSelected() const = 0;
    virtual void ToggleExpanded() = 0;
    virtual void ToggleSelected() = 0;
};

// Stands beside a row, and passes on what the buttons in it ask.
class ItemEventCollector : public Component, public IItemEventListener {
    REGISTERED(ItemEventCollector)
public:
    void OnCreate() override;

    int Index() const override { return m_item ? m_item->Index() : 0; }
    bool IsSelected() const override { return m_item && m_item->IsSelected(); }
    void ToggleExpanded() override;
    void ToggleSelected() override;

private:
    Ref<IItemEventListener> m_item;
};

// Is told of every stage of the screen that it stands in, and sleeps while that is closed.
class ScreenTransitionListener : public Component, public IScreenTransitionListener {
    REGISTERED(ScreenTransitionListener)
public:
    void OnStart() override;
    void OnDestroy() override { Deregister(); }
    void OnParentChanged() override;
    void FindParentScreen();

    void RefreshContent(const Value&) override {}
    void OnWillTransitionIn() override { SetEnabled(true); }
    void OnHasTransitionedIn() override {}
    void OnWillTransitionOut() override {}
    void OnHasTransitionedOut() override { SetEnabled(false); }

protected:
    Ref<VantorScreenBase> m_parentScreen;

private:
    void Register();
    void Deregister();
    bool m_isRegistered = false;
};

}  // namespace torvex
