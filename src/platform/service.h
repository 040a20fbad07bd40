// Services of the platform: made on first use, alive across scenes, reached from anywhere.
//
//     VantorCore::Get()->…            makes the service when there is none
//     if (VantorCore::Exists()) …     never makes one
#pragma once

#include "engine/engine.h"

namespace torvex::game {

// The template for a service, by device and build; none when there is no such file.
Ref<Node> InstantiateServiceTemplate(const std::string& typeName);

template <class T>
class VantorSingleton : public Component {
public:
    static Ref<T> Get() {
        if (g_instance) return g_instance;
        g_instance = First<T>();
        if (!g_instance && g_bLazyCreate) {
            g_bLazyCreate = false;
            const std::string& name = T::StaticType().name;
            if (const Ref<Node> node = InstantiateServiceTemplate(name))
                g_instance = node->FindInChildren<T>(Inactive::Too);
            if (!g_instance) {
                // Its creation may ask for the service itself, so the instance is known before.
                g_instance = Node::Make(name)->Add<T>();
            }
        }
        g_bLazyCreate = false;
        if (g_instance) Keep(*g_instance);
        return g_instance;
    }
    static bool Exists() { return static_cast<bool>(g_instance); }
    static bool LazyCreate() { return g_bLazyCreate; }
    static void SetLazyCreate(bool isOn) { g_bLazyCreate = isOn; }

    // Makes the service even after it was destroyed. A Get that the type itself declares is asked first.
    static Ref<T> Create() {
        if (!g_instance) g_bLazyCreate = true;
        return T::Get();
    }
    // Afterwards Get gives none until Create.
    static void Destroy() {
        if (g_instance) torvex::Destroy(g_instance->GetNode());
        g_instance = nullptr;
        g_bLazyCreate = false;
    }

protected:
    // For OnCreate: takes the place of the instance unless there is one.
    void SetInstance() {
        if (g_instance) return;
        g_instance = static_cast<T*>(this);
        Keep(*g_instance);
    }

private:
    static void Keep(T& instance) {
        instance.GetNode()->SetName(T::StaticType().name);
        instance.GetNode()->KeepAcrossScenes();
    }
    static inline Ref<T> g_instance;
    static inline bool g_bLazyCreate = true;
};

}  // namespace torvex::game
