// Behaviour of a node. A class overrides the lifecycle callbacks that it needs; only those are called.
#pragma once

#include "engine/object/node.h"
#include "engine/object/routine.h"

namespace torvex {

class Collider;
struct Contact;

class Component : public Object {
public:
    const Type& GetType() const override { return StaticType(); }
    static const Type& StaticType();
    std::string Path() const override;

    // ---- callbacks, in the order of a life and of a frame
    virtual void OnCreate() {}  // the whole template stands and its fields are wired
    virtual void OnEnable() {}
    virtual void OnStart() {}  // once, before the first fixed step or frame
    virtual void OnFixedUpdate() {}
    virtual void OnTriggerEnter(Ref<Collider>) {}
    virtual void OnTriggerStay(Ref<Collider>) {}
    virtual void OnTriggerExit(Ref<Collider>) {}
    virtual void OnContactBegin(const Contact&) {}
    virtual void OnContactStay(const Contact&) {}
    virtual void OnContactEnd(const Contact&) {}
    virtual void OnUpdate() {}
    virtual void OnLateUpdate() {}
    virtual void OnBeforeCull() {}  // the next three on the node of a camera
    virtual void OnBeforeDraw() {}
    virtual void OnAfterDraw() {}
    virtual void OnDisable() {}
    virtual void OnDestroy() {}  // only if OnCreate ran

    // ---- callbacks that also come while the component is disabled
    virtual void OnAppPause(bool /*isPaused*/) {}
    virtual void OnAppQuit() {}
    virtual void OnLowMemory() {}
    virtual void OnRectangleResized() {}
    virtual void OnParentChanged() {}
    virtual void OnCanvasChanged() {}
    virtual void OnFieldsWritten() {}  // an animator or a developer page wrote registered fields

    virtual void OnDeveloperPage() {}  // twice a frame: one pass measures, one draws

    // ---- state
    const Ref<Node>& GetNode() const { return m_node; }
    bool IsEnabled() const { return m_isEnabled; }  // the component's own switch
    void SetEnabled(bool isEnabled);
    bool IsActiveAndEnabled() const { return m_isRunning; }

    // ---- neighbours
    template <class T>
    Ref<T> Find() const {
        return m_node->Find<T>();
    }
    template <class T>
    Ref<T> FindInParents(Inactive inactive = Inactive::Skip) const {
        return m_node->FindInParents<T>(inactive);
    }
    template <class T>
    Ref<T> FindInChildren(Inactive inactive = Inactive::Skip) const {
        return m_node->FindInChildren<T>(inactive);
    }
    Ref<Node> FindNode(std::string_view path) const { return m_node->FindNode(path); }

    // ---- routines; they end with this component and when its node is deactivated
    RoutineHandle Start(Routine routine) { return Routines::Start(*this, std::move(routine)); }
    RoutineHandle Start(std::string name, Routine routine) {
        return Routines::Start(*this, std::move(routine), std::move(name));
    }
    static void Stop(const RoutineHandle& handle) { Routines::Stop(handle); }
    void Stop(std::string_view name) { Routines::Stop(*this, name); }
    void StopAllRoutines() { Routines::StopAll(*this); }

    // clang-format off
    enum Hook : uint32_t {
        kStart = 1, kFixedUpdate = 2, kUpdate = 4, kLateUpdate = 8, kTrigger = 16, kContact = 32,
        kBeforeCull = 64, kBeforeDraw = 128, kAfterDraw = 256, kAppPause = 512, kLowMemory = 1024, kAppQuit = 2048,
        kRectangleResized = 4096, kParentChanged = 8192, kCanvasChanged = 16384, kDeveloperPage = 32768,
        kIsUiComponent = 65536,  // no callback: the class is a part of the UI
    };
    // clang-format on

    // Which callbacks a class overrides: an inherited one still has the base's type.
    template <class T>
    static constexpr uint32_t HooksOf() {
        using None = void (Component::*)();
        using Flag = void (Component::*)(bool);
        using Trigger = void (Component::*)(Ref<Collider>);
        using Touch = void (Component::*)(const Contact&);
        uint32_t hooks = 0;
        const auto mark = [&](bool overrides, Hook hook) { hooks |= overrides ? hook : 0u; };
        mark(!std::is_same_v<decltype(&T::OnStart), None>, kStart);
        mark(!std::is_same_v<decltype(&T::OnFixedUpdate), None>, kFixedUpdate);
        mark(!std::is_same_v<decltype(&T::OnUpdate), None>, kUpdate);
        mark(!std::is_same_v<decltype(&T::OnLateUpdate), None>, kLateUpdate);
        mark(!std::is_same_v<decltype(&T::OnTriggerEnter), Trigger> ||
                 !std::is_same_v<decltype(&T::OnTriggerStay), Trigger> ||
                 !std::is_same_v<decltype(&T::OnTriggerExit), Trigger>,
             kTrigger);
        mark(!std::is_same_v<decltype(&T::OnContactBegin), Touch> ||
                 !std::is_same_v<decltype(&T::OnContactStay), Touch> ||
                 !std::is_same_v<decltype(&T::OnContactEnd), Touch>,
             kContact);
        mark(!std::is_same_v<decltype(&T::OnBeforeCull), None>, kBeforeCull);
        mark(!std::is_same_v<decltype(&T::OnBeforeDraw), None>, kBeforeDraw);
        mark(!std::is_same_v<decltype(&T::OnAfterDraw), None>, kAfterDraw);
        mark(!std::is_same_v<decltype(&T::OnAppPause), Flag>, kAppPause);
        mark(!std::is_same_v<decltype(&T::OnAppQuit), None>, kAppQuit);
        mark(!std::is_same_v<decltype(&T::OnLowMemory), None>, kLowMemory);
        mark(!std::is_same_v<decltype(&T::OnRectangleResized), None>, kRectangleResized);
        mark(!std::is_same_v<decltype(&T::OnParentChanged), None>, kParentChanged);
        mark(!std::is_same_v<decltype(&T::OnCanvasChanged), None>, kCanvasChanged);
        mark(!std::is_same_v<decltype(&T::OnDeveloperPage), None>, kDeveloperPage);
        mark(
            requires { typename T::IsUiComponent; }, kIsUiComponent);
        return hooks;
    }
    bool Takes(Hook hook) const { return (GetType().hooks & hook) != 0; }

    ~Component() override;

private:
    friend class Node;
    friend class Lifecycle;

    Ref<Node> m_node;
    bool m_isEnabled = true;
    bool m_isCreated = false;  // OnCreate ran
    bool m_isRunning = false;  // enabled on an active node, after OnEnable began
    bool m_hasStarted = false;
};

// Holds routines that belong to no behaviour of their own.
class RoutineHost : public Component {
    REGISTERED(RoutineHost)
};

}  // namespace torvex

#include "engine/object/node_find.h"
