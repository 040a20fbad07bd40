// Base of nodes, components and scene assets. Others refer to them with Ref<T>, a weak reference that is null once
// its target is destroyed.
#pragma once

#include "core/registry.h"

namespace torvex {

class Object {
public:
    Object();
    virtual ~Object();
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    virtual const Type& GetType() const { return StaticType(); }
    static const Type& StaticType();

    // Where the object stands, for log lines: "/Race/Car 3/Body (CarLights)".
    virtual std::string Path() const { return GetType().name; }

    // From now on every reference reads as none. The owner frees the memory later.
    void Die();
    bool IsAlive() const { return g_generations[m_slot] == m_generation; }
    // Grows with every object made; the order of creation.
    uint64_t Serial() const { return m_serial; }

private:
    template <class>
    friend class Ref;
    static std::vector<uint32_t> g_generations;  // one for each slot; changes when its object dies

    uint32_t m_slot, m_generation;
    uint64_t m_serial;
};

template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* target) : m_target(target) {
        if (!target) return;
        const Object* object;
        if constexpr (std::is_base_of_v<Object, T>)
            object = target;
        else
            object = dynamic_cast<const Object*>(target);  // an interface
        m_slot = object->m_slot;
        m_generation = object->m_generation;
    }
    template <class U>
    requires(!std::is_same_v<U, T> && std::is_convertible_v<U*, T*>) Ref(const Ref<U>& other)
        : Ref(static_cast<T*>(other.Get())) {}

    T* Get() const { return m_target && Object::g_generations[m_slot] == m_generation ? m_target : nullptr; }
    explicit operator bool() const { return Get() != nullptr; }
    bool HasDied() const { return m_target && !Get(); }
    T* operator->() const { return &**this; }
    T& operator*() const {
        if (T* target = Get()) return *target;
        ThrowNone(TypeNameOf<T>());
    }
    template <class U>
    bool operator==(const Ref<U>& other) const {
        return Key() == other.Key();
    }
    bool operator==(std::nullptr_t) const { return Get() == nullptr; }

    // The same object as another type; none when it isn't one.
    template <class U>
    Ref<U> As() const {
        return dynamic_cast<U*>(Get());
    }
    // One number for each object that ever lived; 0 for none.
    uint64_t Key() const { return Get() ? uint64_t{m_generation} << 32 | m_slot : 0; }

private:
    T* m_target = nullptr;
    uint32_t m_slot = 0, m_generation = 0;
};

template <class T>
struct detail::Shaper<Ref<T>> {
    static void Fill(Shape& shape) {
        shape.kind = Shape::Kind::Reference;
        if constexpr (requires { T::StaticType(); })
            shape.type = []() -> const Type& { return T::StaticType(); };
        shape.exists = [](const void* value) { return static_cast<const Ref<T>*>(value)->Get() != nullptr; };
        shape.object = [](const void* value) -> Object* {
            return dynamic_cast<Object*>(
                const_cast<std::remove_const_t<T>*>(static_cast<const Ref<T>*>(value)->Get()));
        };
        shape.setObject = [](void* value, Object* object) {
            T* target = dynamic_cast<T*>(object);
            if (object && !target) return false;
            *static_cast<Ref<T>*>(value) = target;
            return true;
        };
        shape.path = [](const void* value) {
            const auto& ref = *static_cast<const Ref<T>*>(value);
            const auto* object = dynamic_cast<const Object*>(ref.Get());
            return object ? object->Path() : ref.HasDied() ? "*** DESTROYED OBJECT ***" : "";
        };
    }
};

// Lets events skip handlers of what has died.
inline std::function<bool()> AliveCheckOf(const Object& object) {
    return [target = Ref(&object)] { return target.Get() != nullptr; };
}

// Runs a piece of the game. An exception ends that piece only: it is logged with the object's path.
void Guard(const Object* object, const char* what, const std::function<void()>& run);
void LogFailure(const Object* object, std::string_view what, const std::exception& error);

}  // namespace torvex

template <class T>
struct std::hash<torvex::Ref<T>> {
    size_t operator()(const torvex::Ref<T>& ref) const noexcept { return std::hash<uint64_t>{}(ref.Key()); }
};
