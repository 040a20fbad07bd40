// Helpers that screens and widgets share.
#pragma once

#include "engine/uikit/rectangle.h"

namespace torvex {

struct UIExtensionMethods {
    // The child covers the parent, and the padding beyond each edge. Without a parent it stays in its own.
    static void SetParentAndStretch(const Component& child, const Ref<Component>& parent = nullptr,
                                    float padding = 0);
    // Puts rect beside other, exactly on it.
    static void CloneOther(Rectangle& rect, const Rectangle& other);
    // Letters, digits and underscores, and no digit first.
    static bool IsValidIndentifier(std::string_view text);

    // The first one on the same node that isn't the component itself. T may be an interface.
    template <class T>
    static Ref<T> GetAnotherComponent(const Component& component) {
        for (const Ref<T>& one : component.GetNode()->FindAll<T>())
            if (dynamic_cast<const Component*>(one.Get()) != &component) return one;
        return nullptr;
    }
};

struct VantorUIUtils {
    static std::string GetComponentPath(const Component& component) { return component.GetNode()->Path(); }
};

// Lets code hear of a moment in a clip: its event calls InvokeCallback.
class AnimationEventCallback : public Component {
    REGISTERED(AnimationEventCallback)
public:
    void SetCallback(std::function<void()> callback) { m_callback = std::move(callback); }
    void InvokeCallback();

private:
    std::function<void()> m_callback;
};

// Marks a node; it does nothing.
class PackageGlob : public Component {
    REGISTERED(PackageGlob)
};

// Runs the routines of managers that are no components.
class RoutineManager : public Component {
    REGISTERED(RoutineManager)
public:
    RoutineHandle StartRoutine(Routine routine) { return Start(std::move(routine)); }
    void StopRoutine(const RoutineHandle& handle) { Stop(handle); }
};

}  // namespace torvex
