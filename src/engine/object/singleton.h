// Components of which one exists. It is found by its class and stays until it is destroyed. Services of the platform
// have a base of their own, which makes them on first use.
//
//     class RaceCamera : public SingletonBehaviour<RaceCamera> { … };     one in the scene; it claims its place
//     class DebugPanel : public PersistentSingleton<DebugPanel> { … };    made by Create, stays across scenes
#pragma once

#include "core/debug.h"
#include "core/text.h"
#include "core/type_names.h"
#include "engine/object/node_operations.h"
#include "engine/resource/resources.h"

namespace torvex {

// Loads once, when it is enabled for the first time.
class LoadableBehaviour : public Component {
public:
    void OnEnable() override {
        if (!m_isInitialised) OnLoad();
        m_isInitialised = true;
    }

protected:
    virtual void OnLoad() = 0;

private:
    bool m_isInitialised = false;
};

class DestroyableSingleton : public LoadableBehaviour {
public:
    static void DestroyAll();  // whatever their classes

protected:
    // Each is listed once.
    void Register();
    void Unregister();
    static void ReportSecond(const Component& first, const Component& second);
};

template <class T>
class SingletonBehaviour : public DestroyableSingleton {
public:
    static const Ref<T>& Instance() { return s_instance; }  // none until one has claimed the place

    // On this node, unless there is one anywhere.
    static Ref<T> Create(const Ref<Node>& node) {
        if (!s_instance) {
            const Ref<T> found = GetOrAddComponent<T>(*node);
            s_instance = found;  // an inactive node hasn't enabled it
            found->Register();
        }
        return s_instance;
    }
    static void Destroy() {
        if (s_instance) torvex::Destroy(s_instance->GetNode());
    }

    void OnDestroy() override {
        if (s_instance.Get() != this) return;  // a second one leaves the first alone
        Debug::Log(Topic::Singleton, "Releasing the instance of {0}: {1}", T::StaticType().name,
                   this->GetNode()->Name());
        Unregister();
        s_instance = nullptr;
    }

protected:
    void OnLoad() override {
        if (!s_instance) {
            s_instance = static_cast<T*>(this);
            Register();
        } else if (s_instance.Get() != this) {
            ReportSecond(*s_instance, *this);
        }
    }

private:
    static inline Ref<T> s_instance;
};

// The node at a path such as "/Persist/Debug Panel", made level by level where it is missing, alive across scenes.
Ref<Node> GetPathObject(const std::string& path);

// Lives below "/Persist": under the names that ATTRIBUTE(PersistSubPath, …) gives, or its type's. Those of one path
// share a node. With a type of data, it also loads the asset that ATTRIBUTE(PersistentResource, …) names.
template <class T, class Data = void>
class PersistentSingleton;

template <class T>
class PersistentSingleton<T, void> : public SingletonBehaviour<T> {
public:
    static constexpr const char* RootObjectName = "Persist";

    static Ref<T> Create() {
        if (const Ref<T>& existing = SingletonBehaviour<T>::Instance()) return existing;
        return SingletonBehaviour<T>::Create(GetPathObject(HierarchyPath()));
    }
    static std::string HierarchyPath() {
        std::string path = std::string("/") + RootObjectName;
        const std::vector<std::string> levels = T::StaticType().GetAttributes("PersistSubPath");
        for (const std::string& level : levels) path += "/" + level;
        return levels.empty() ? path + "/" + T::StaticType().fullName : path;
    }
};

template <class T, class Data>
class PersistentSingleton : public PersistentSingleton<T> {
public:
    // True when this call loaded the data. A missing asset is replaced by an empty one.
    static bool Create() {
        const Ref<T> instance = PersistentSingleton<T>::Create();
        PersistentSingleton& self = *instance;
        if (self.m_data) return false;

        const std::vector<std::string> names = T::StaticType().GetAttributes("PersistentResource");
        if (names.size() != 1)
            throw Error(
                Format("Wrong number of \"PersistentResource\" attributes on {0} - should be 1 not {1}",
                       Quote(T::StaticType().name), names.size()));
        self.m_resourceExists = !Resources::PathOf(Data::kFolder, names[0]).empty();
        if (self.m_resourceExists) self.m_data = Resources::Load<Data>(names[0]);
        if (!self.m_data) self.m_data = Make<Data>();
        Debug::Log(Topic::Singleton,
                   self.m_resourceExists ? "Loaded {0} data from resource {1}"
                                         : "Using new {0} data as resource {1} doesn't exist",
                   T::StaticType().name, Quote(names[0]));
        return true;
    }

    const Shared<Data>& GetData() const { return m_data; }
    bool ResourceExists() const { return m_resourceExists; }

private:
    Shared<Data> m_data;
    bool m_resourceExists = false;
};

// Found in the scene, or made on first use.
template <class T>
class SimpleSingleton : public DestroyableSingleton {
public:
    static Ref<T> Instance() { return s_instance ? s_instance : CreateInstance(); }
    static Ref<T> CreateInstance() {
        if (!s_instance) s_instance = FindObjectOfType<T>(false);
        if (!s_instance) {
            const Ref<Node> node = Node::Make(T::StaticType().name);
            node->KeepAcrossScenes();
            s_instance = node->Add<T>();
        }
        s_instance->Register();
        return s_instance;
    }
    static void Destroy() {
        if (s_instance) torvex::Destroy(s_instance->GetNode());
        s_instance = nullptr;
    }
    void OnDestroy() override { Unregister(); }

protected:
    void OnLoad() override {}

private:
    static inline Ref<T> s_instance;
};

// No component: one plain object, made on first use, for the whole run.
template <class T>
class StaticSingleton {
public:
    static T& Instance() {
        static T instance;
        return instance;
    }
};

}  // namespace torvex
