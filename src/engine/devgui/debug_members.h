// The members that a class lists for its debug page: each with its name, its annotations, and how it is read, written or
// called when only the object's address is known.
#pragma once

#include "engine/devgui/debug_annotations.h"

namespace torvex {

// Describes one member after its class type has been erased. The functions take a bare address,
// which those for non-static members cast back to the class that listed them, so it must point to
// an object of that class; those for static members ignore it.
struct DebugMemberInfo {
    enum class Kind : uint8_t { Field, Property, Method };

    // The order of the first fields matters: Add and AddMethod fill them by position.
    Kind kind;
    std::string name;
    bool isStatic;
    DebugAnnotations annotations;

    // Reads the value, or calls the method. An empty optional, Ref or Shared is nothing.
    std::function<Value(void* instance, const std::vector<Value>& arguments)> get;
    std::function<void(void* instance, const Value& value)> set;  // none when it can't be written

    // When the value is an object, or a list of them. No list at all gives none.
    std::type_index objectType = typeid(void);
    std::string_view typeName;
    bool isList = false;
    // The id is for an object held by value, which may have none of its own. Objects behind
    // handles are described without it.
    std::function<std::vector<DebugObject>(void* instance, uint64_t id)> objects;
};

// What MarkDebuggable hands to a class to list its members in. Static members are plain pointers.
template <class T>
class DebugMembers {
public:
    template <class Pointer>
    void Field(std::string name, Pointer field, DebugAnnotations annotations = {}) {
        // Returns a reference to the field itself, so that the same function serves for reading
        // and for assigning.
        const auto at = [field](void* instance) -> auto& {
            if constexpr (std::is_member_pointer_v<Pointer>)
                return static_cast<T*>(instance)->*field;
            else
                return *field;
        };
        using V = std::remove_reference_t<decltype(at(nullptr))>;
        // V keeps the field's const, so a const int is not assignable and gets no setter. The same
        // goes for types that can't be copied.
        DebugMemberInfo& member = Add<Pointer>(Kind::Field, std::move(name), std::move(annotations), at);
        if constexpr (std::is_copy_assignable_v<V>)
            member.set = [at](void* instance, const Value& value) { at(instance) = Unbox<V>(value); };
    }

    template <class Getter>
    void Property(std::string name, Getter getter, DebugAnnotations annotations = {}) {
        // decltype(auto) keeps a returned reference a reference. Add needs this to tell an object
        // that lives on from a temporary copy.
        Add<Getter>(Kind::Property, std::move(name), std::move(annotations),
                    [getter](void* instance) -> decltype(auto) { return Call(getter, instance); });
    }
    template <class Getter, class Setter>
    void Property(std::string name, Getter getter, Setter setter, DebugAnnotations annotations) {
        using V = std::decay_t<decltype(Call(getter, nullptr))>;
        Property(std::move(name), getter, std::move(annotations));
        // The read-only overload has just appended the member, so back() is the one to complete.
        // The value is unboxed as the getter's type, which the setter has to accept.
        list.back().set = [setter](void* instance, const Value& value) {
            Call(setter, instance, Unbox<V>(value));
        };
    }

    template <class R, class... A>
    void Method(std::string name, R (*method)(A...), DebugAnnotations annotations) {
        AddMethod<A...>(std::move(name), method, std::move(annotations));
    }
    template <class C, class R, class... A>
    void Method(std::string name, R (C::*method)(A...), DebugAnnotations annotations) {
        AddMethod<A...>(std::move(name), method, std::move(annotations));
    }
    template <class C, class R, class... A>
    void Method(std::string name, R (C::*method)(A...) const, DebugAnnotations annotations) {
        AddMethod<A...>(std::move(name), method, std::move(annotations));
    }

    std::vector<DebugMemberInfo> list;

private:
    using Kind = DebugMemberInfo::Kind;
    template <class V>
    static constexpr bool kIsHandle = requires(V handle) {
        *handle.Get();
    };  // Ref and Shared
    // Tested before kIsHandle in Box, so that an optional is unwrapped first and its content is
    // then looked at by itself.
    template <class V>
    static constexpr bool kIsOptional = requires(V value) {
        value.has_value();
    };

    // For a plain function the instance is dropped, so null will do for static members.
    template <class F, class... A>
    static decltype(auto) Call(F function, void* instance, A&&... arguments) {
        if constexpr (std::is_member_pointer_v<F>)
            return (static_cast<T*>(instance)->*function)(std::forward<A>(arguments)...);
        else
            return function(std::forward<A>(arguments)...);
    }

    // Unwraps step by step: an optional holding 5 becomes 5, while an empty optional, a null
    // handle and an optional holding a null handle all become an empty Value.
    template <class V>
    static Value Box(const V& value) {
        if constexpr (kIsOptional<V>)
            return value ? Box(*value) : Value();
        else if constexpr (kIsHandle<V>)
            return value ? Value(value) : Value();
        else
            return Value(value);
    }
    // The reverse for optionals: the value is read as the inner type, and the result is an
    // optional that holds it.
    template <class V>
    static V Unbox(const Value& value) {
        if constexpr (kIsOptional<V>)
            return value.As<typename V::value_type>();
        else
            return value.As<V>();
    }

    // Read is called with null only inside decltype, where nothing runs. The order of the branches
    // below counts: a handle or a list of handles is itself a class, and as a field would
    // otherwise match the last one. That one asks for a non-const reference, so a struct field can
    // be opened as an object, but a struct that a getter returns by value can't.
    template <class Pointer, class Read>
    DebugMemberInfo& Add(Kind kind, std::string name, DebugAnnotations annotations, Read read) {
        using Result = decltype(read(nullptr));
        using V = std::decay_t<Result>;
        DebugMemberInfo& member = list.emplace_back(DebugMemberInfo{
            kind, std::move(name), !std::is_member_pointer_v<Pointer>, std::move(annotations)});
        member.get = [read](void* instance, const std::vector<Value>&) { return Box(read(instance)); };
        member.typeName = TypeNameOf<V>();

        // The object type comes from the declaration, so it is known even while the handle is null
        // or the list is empty.
        if constexpr (kIsHandle<V>) {
            member.objectType = typeid(decltype(*std::declval<V>()));
            member.objects = [read](void* instance, uint64_t) {
                return ObjectsOf(std::array{read(instance)});
            };
        } else if constexpr (requires(V handles) { *handles.begin()->Get(); }) {
            member.objectType = typeid(decltype(**std::declval<V>().begin()));
            member.isList = true;
            member.objects = [read](void* instance, uint64_t) { return ObjectsOf(read(instance)); };
        } else if constexpr (std::is_class_v<V> && std::is_same_v<Result, V&>) {
            member.objectType = typeid(V);
            member.objects = [read](void* instance, uint64_t id) {
                return std::vector{DebugObject::Of(read(instance), id)};
            };
        }
        return member;
    }

    template <class Handles>
    static std::vector<DebugObject> ObjectsOf(const Handles& handles) {
        // Null handles are left out, so positions can shift: a list of A, null and B gives two
        // objects, with B at index 1.
        std::vector<DebugObject> objects;
        for (const auto& handle : handles)
            if (handle) objects.push_back(DebugObject::Of(*handle));
        return objects;
    }

    template <class... A, class F>
    void AddMethod(std::string name, F method, DebugAnnotations annotations) {
        // Pairs each parameter type with its place in the arguments: for a method taking an int
        // and a float, argument 0 is read as int and argument 1 as float. With too few arguments
        // at() throws; surplus ones are ignored. Decaying lets a const reference parameter bind to
        // a temporary that lasts for the call.
        const auto call = [method]<size_t... I>(
            void* instance, [[maybe_unused]] const std::vector<Value>& arguments, std::index_sequence<I...>) {
            // A void method still has to yield a Value, so the comma adds an empty one after the
            // call.
            if constexpr (std::is_void_v<decltype(Call(method, instance, std::declval<A>()...))>)
                return Call(method, instance, arguments.at(I).template As<std::decay_t<A>>()...), Value();
            else
                return Box(Call(method, instance, arguments.at(I).template As<std::decay_t<A>>()...));
        };
        list.push_back({Kind::Method, std::move(name), !std::is_member_pointer_v<F>, std::move(annotations),
                        [call](void* instance, const std::vector<Value>& arguments) {
                            return call(instance, arguments, std::index_sequence_for<A...>());
                        }});
    }
};

}  // namespace torvex
