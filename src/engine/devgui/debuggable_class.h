// Debug pages that nobody draws by hand: a class lists its members with annotations, and gets rows, editors and
// buttons for them.
//
//   const bool kHasPage = MarkDebuggable<Pit>(DebugPanelFlags::None, [](DebugMembers<Pit>& members) {
//       members.Field("Grip", &Pit::grip, {DebugEdit{}, SliderAttribute{0, 4}});
//       members.Property("Stops", &Pit::CountStops, {DebugView{}});
//       members.Method("Refuel", &Pit::Refuel, {DebugButton{"Refuel 10", {10}}});
//   });
//
// To reach private members, pass a static member function of the class instead of the lambda.
#pragma once

#include <typeindex>
#include <variant>

#include "core/debug.h"
#include "engine/devgui/gui.h"

namespace torvex {

enum class DebugPanelFlags : uint32_t {
    None = 0,
    StaticOnly = 1,
    ShowAllPublicFields = 2,
    EditAllPublicFields = 4,
    ShowAllPublicProperties = 8,
    EditAllPublicProperties = 16,
};
constexpr DebugPanelFlags operator|(DebugPanelFlags a, DebugPanelFlags b) {
    return static_cast<DebugPanelFlags>(static_cast<uint32_t>(a) | static_cast<uint32_t>(b));
}

// An object that a page shows. Without an address it stands for the static members of its class.
struct DebugObject {
    void* address = nullptr;
    std::type_index type = typeid(void);
    std::string_view typeName;
    uint64_t id = 0;  // never that of an earlier object, even at the same address
    Ref<Object> sceneObject;
    Shared<Record> record;  // keeps it alive

    // Scene objects and shared records have ids of their own; any other object needs one.
    template <class T>
    static DebugObject Of(T& object, uint64_t id = 0);
    static uint64_t IdOf(const Shared<Record>& record);
};

// ---------------------------------------------------------------- annotations

// Draws one member in a way of its own.
struct CallRenderer {
    std::function<bool(const DebugObject& instance, Value& value)> Edit;  // true when it changed the value
    std::function<void(const DebugObject& instance, const Value& value)> Show;  // none: the value's text

    CallRenderer() = default;
    template <std::invocable<const DebugObject&, Value&> F>
    CallRenderer(F edit) : Edit(std::move(edit)) {}
};

// clang-format off
struct DebugView {};                                      // shown read-only
struct DebugEdit { CallRenderer Renderer; };              // editable, by the editor of its type or by this one
struct DebugHeader { std::string Text; };                 // a header above the member
struct DebugSpace { float Height; };                      // a gap above the member
struct SliderAttribute { float min, max; };               // a number is edited with a slider
struct DelayedEdit {};                                    // written once, when the finger lifts
struct NonPublic {};                                      // not among "all public" members
struct DebugButton { std::string Name; std::vector<Value> Parameters; };  // calls the method
struct DebugPanelClassInstance {};                        // the static member that yields the live instances
struct DebugPanelInit {};                                 // a static method, called when the page is built
struct DebugPanelOpen {};                                 // static: the page opens; else: a foldout opens
struct DebugPanelClose {};
struct DebugPanelRender { std::string Title; };           // a hand-written part; with a title, in a foldout
// clang-format on

using DebugAnnotations =
    std::vector<std::variant<DebugView, DebugEdit, DebugHeader, DebugSpace, SliderAttribute, DelayedEdit,
                             NonPublic, DebugButton, DebugPanelClassInstance, DebugPanelInit, DebugPanelOpen,
                             DebugPanelClose, DebugPanelRender>>;

template <class Annotation>
const Annotation* GetAttr(const DebugAnnotations& annotations) {
    for (const auto& annotation : annotations)
        if (const Annotation* found = std::get_if<Annotation>(&annotation)) return found;
    return nullptr;
}

// Base of a custom editor that needs the instance: DebugEdit{GearEditor::Renderer<GearEditor>()}.
template <class TClass, class... T>
class DebugMember;

template <class TClass, class TValue>
class DebugMember<TClass, TValue> {
public:
    virtual ~DebugMember() = default;
    // There is no instance for a static member.
    virtual void Show(TClass* instance, const TValue& value) = 0;  // where it can't be written
    virtual bool Edit(TClass* instance, TValue& value) = 0;

    template <class Editor>
    static CallRenderer Renderer() {
        const std::shared_ptr<DebugMember> editor = std::make_shared<Editor>();
        CallRenderer renderer = [editor](const DebugObject& instance, Value& value) {
            TValue edited = value.If<TValue>().value_or(TValue{});
            editor->InstanceId = instance.id;
            if (!editor->Edit(static_cast<TClass*>(instance.address), edited)) return false;
            value = edited;
            return true;
        };
        renderer.Show = [editor](const DebugObject& instance, const Value& value) {
            editor->InstanceId = instance.id;
            editor->Show(static_cast<TClass*>(instance.address), value.If<TValue>().value_or(TValue{}));
        };
        return renderer;
    }

protected:
    uint64_t InstanceId = 0;  // of the object that is drawn now
};

// One that keeps something for each instance, such as which part of it is unfolded.
template <class TClass, class TData, class TValue>
class DebugMember<TClass, TData, TValue> : public DebugMember<TClass, TValue> {
public:
    virtual void Show(TClass*, TData&, const TValue& value) { Gui::Label(ValueUtils::ToString(value)); }
    virtual bool Edit(TClass* instance, TData& data, TValue& value) = 0;
    virtual TData MakeData(TClass* instance, const TValue& value) = 0;

    void Show(TClass* instance, const TValue& value) final {
        Show(instance, GetData(instance, value), value);
    }
    bool Edit(TClass* instance, TValue& value) final {
        return Edit(instance, GetData(instance, value), value);
    }

private:
    TData& GetData(TClass* instance, const TValue& value) {
        const auto found = InstanceData.find(this->InstanceId);
        if (found != InstanceData.end()) return found->second;
        return InstanceData.emplace(this->InstanceId, MakeData(instance, value)).first->second;
    }
    std::unordered_map<uint64_t, TData> InstanceData;
};

// ---------------------------------------------------------------- members

struct DebugMemberInfo {
    enum class Kind : uint8_t { Field, Property, Method };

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
    std::function<std::vector<DebugObject>(void* instance, uint64_t id)> objects;
};

// What MarkDebuggable hands to a class to list its members in. Static members are plain pointers.
template <class T>
class DebugMembers {
public:
    template <class Pointer>
    void Field(std::string name, Pointer field, DebugAnnotations annotations = {}) {
        const auto at = [field](void* instance) -> auto& {
            if constexpr (std::is_member_pointer_v<Pointer>)
                return static_cast<T*>(instance)->*field;
            else
                return *field;
        };
        using V = std::remove_reference_t<decltype(at(nullptr))>;
        DebugMemberInfo& member = Add<Pointer>(Kind::Field, std::move(name), std::move(annotations), at);
        if constexpr (std::is_copy_assignable_v<V>)
            member.set = [at](void* instance, const Value& value) { at(instance) = Unbox<V>(value); };
    }

    template <class Getter>
    void Property(std::string name, Getter getter, DebugAnnotations annotations = {}) {
        Add<Getter>(Kind::Property, std::move(name), std::move(annotations),
                    [getter](void* instance) -> decltype(auto) { return Call(getter, instance); });
    }
    template <class Getter, class Setter>
    void Property(std::string name, Getter getter, Setter setter, DebugAnnotations annotations) {
        using V = std::decay_t<decltype(Call(getter, nullptr))>;
        Property(std::move(name), getter, std::move(annotations));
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
    template <class V>
    static constexpr bool kIsOptional = requires(V value) {
        value.has_value();
    };

    template <class F, class... A>
    static decltype(auto) Call(F function, void* instance, A&&... arguments) {
        if constexpr (std::is_member_pointer_v<F>)
            return (static_cast<T*>(instance)->*function)(std::forward<A>(arguments)...);
        else
            return function(std::forward<A>(arguments)...);
    }

    template <class V>
    static Value Box(const V& value) {
        if constexpr (kIsOptional<V>)
            return value ? Box(*value) : Value();
        else if constexpr (kIsHandle<V>)
            return value ? Value(value) : Value();
        else
            return Value(value);
    }
    template <class V>
    static V Unbox(const Value& value) {
        if constexpr (kIsOptional<V>)
            return value.As<typename V::value_type>();
        else
            return value.As<V>();
    }

    template <class Pointer, class Read>
    DebugMemberInfo& Add(Kind kind, std::string name, DebugAnnotations annotations, Read read) {
        using Result = decltype(read(nullptr));
        using V = std::decay_t<Result>;
        DebugMemberInfo& member = list.emplace_back(DebugMemberInfo{
            kind, std::move(name), !std::is_member_pointer_v<Pointer>, std::move(annotations)});
        member.get = [read](void* instance, const std::vector<Value>&) { return Box(read(instance)); };
        member.typeName = TypeNameOf<V>();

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
        std::vector<DebugObject> objects;
        for (const auto& handle : handles)
            if (handle) objects.push_back(DebugObject::Of(*handle));
        return objects;
    }

    template <class... A, class F>
    void AddMethod(std::string name, F method, DebugAnnotations annotations) {
        const auto call = [method]<size_t... I>(
            void* instance, [[maybe_unused]] const std::vector<Value>& arguments, std::index_sequence<I...>) {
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

// ---------------------------------------------------------------- classes

struct DebuggableClass {
    std::type_index type;
    std::string_view typeName;
    DebugPanelFlags Flags;
    std::function<std::vector<DebugMemberInfo>()> listMembers;

    template <class T>
    static DebuggableClass Of(DebugPanelFlags flags, void (*describe)(DebugMembers<T>&));
    static std::vector<DebuggableClass>& Marked();
};

// Gives the class a page, named after it. Singletons are found by themselves; other classes with instance members
// mark a static member as DebugPanelClassInstance.
template <class T>
bool MarkDebuggable([[maybe_unused]] DebugPanelFlags flags,
                    [[maybe_unused]] std::type_identity_t<void (*)(DebugMembers<T>&)> describe) {
#ifdef TORVEX_DEVELOPMENT
    DebuggableClass::Marked().push_back(DebuggableClass::Of<T>(flags, describe));
#endif
    return true;
}

// Builds and draws those pages. Hand-written pages may use its rows and editors, too; each returns whether the
// developer changed the value.
class DebuggableClassRenderer {
public:
    static constexpr float ItemLabelWidth = 250;

    static void InitialiseDebugPanel();                        // a section for every marked class
    static void RegisterClass(const DebuggableClass& marked);  // probes it and adds its section

    // The rows of an object of a marked class. Without recursion, read-only sub-objects are left out.
    template <class T>
    static bool RenderObject(T& instance, bool recursive) {
        return RenderDebuggableClass(DebugObject::Of(instance, typeid(T).hash_code()), recursive);
    }
    // Collapsible, under a caption.
    template <class T, class... A>
    static bool RenderObject(T& instance, bool recursive, std::string_view format, const A&... arguments) {
        const std::string caption = Format(format, arguments...);
        return DrawSubclass(caption, "", DebugObject::Of(instance, std::hash<std::string>()(caption)),
                            recursive);
    }
    template <class T, class... A>
    static bool RenderObject(T& instance, const char* format, const A&... arguments) {
        return RenderObject(instance, true, format, arguments...);
    }
    static bool RenderDebuggableClass(const DebugObject& instance, bool recursive);
    static bool DrawSubclass(const std::string& caption, const std::string& valueText,
                             const DebugObject& value, bool recursive);
    // Replaces the editor of one member of a marked class.
    static void RegisterMemberRenderer(std::type_index type, std::string_view member, CallRenderer renderer);

    // ---- value_editors.cpp
    // The setting belongs to the member and is nothing at first; step editors keep their step in it.
    using TypeControl =
        std::function<bool(Value& value, Value& setting, const DebugAnnotations& annotations)>;
    static void AddTypeControl(const Shape& type, TypeControl control);
    // With the editor of the value's type; a red line when there is none.
    static bool EditValue(Value& value, Value& setting, const DebugAnnotations& annotations);

    // A row that begins with a name. It is open until the end of the block.
    struct Item : GuiHorizontal {
        explicit Item(std::string_view name, GuiAlign align = GuiAlign::None);
    };
    static void ShowValue(std::string_view name, const FormatArgument& value);
    static bool EditBool(std::string_view name, bool& value);
    static bool EditFloat(std::string_view name, float& value, float min, float max);
    static bool RenderFloatSlider(float& value, float min, float max);
    static bool RenderIntegerSlider(int32_t& value, float min, float max);
    static bool RenderEnumField(const EnumDescription& type, int64_t& value);
    template <DescribedEnum E>
    static bool RenderEnumField(E& value) {
        auto number = static_cast<int64_t>(value);
        if (!RenderEnumField(DescribeEnum(value), number)) return false;
        value = static_cast<E>(number);
        return true;
    }
    static void DrawHeader(std::string_view text);
    static void DrawDivider();
    static void DrawError(std::string_view text) { Gui::Label(text, ErrorLabel()); }

    // Of the skin's, for pages that draw their own rows.
    static GuiStyle BoldLabel() { return Gui::skin.label.Bold(); }
    static GuiStyle CentredLabel() { return Gui::skin.label.Align(0.5f); }
    static GuiStyle RightLabel() { return Gui::skin.label.Align(1); }
    static GuiStyle ErrorLabel() { return Gui::skin.label.Colourise({0.75f, 0, 0, 1}); }
    static GuiStyle DividerStyle() {
        GuiStyle style = Gui::skin.box.Strip(StripEdge::Horizontal);
        style.background = Gui::skin.button.background;
        return style;
    }
};

#ifndef TORVEX_DEVELOPMENT  // see gui_release.h
// clang-format off
inline uint64_t DebugObject::IdOf(const Shared<Record>&) NEVER_CALLED
inline bool DebuggableClassRenderer::RenderDebuggableClass(const DebugObject&, bool) NEVER_CALLED
inline bool DebuggableClassRenderer::DrawSubclass(const std::string&, const std::string&, const DebugObject&, bool) NEVER_CALLED
inline DebuggableClassRenderer::Item::Item(std::string_view, GuiAlign) NEVER_CALLED
inline void DebuggableClassRenderer::ShowValue(std::string_view, const FormatArgument&) NEVER_CALLED
inline bool DebuggableClassRenderer::EditBool(std::string_view, bool&) NEVER_CALLED
inline bool DebuggableClassRenderer::EditFloat(std::string_view, float&, float, float) NEVER_CALLED
inline bool DebuggableClassRenderer::RenderFloatSlider(float&, float, float) NEVER_CALLED
inline bool DebuggableClassRenderer::RenderIntegerSlider(int32_t&, float, float) NEVER_CALLED
inline bool DebuggableClassRenderer::RenderEnumField(const EnumDescription&, int64_t&) NEVER_CALLED
inline void DebuggableClassRenderer::DrawHeader(std::string_view) NEVER_CALLED
inline void DebuggableClassRenderer::DrawDivider() NEVER_CALLED
// clang-format on
#endif

    template <class T>
    DebugObject DebugObject::Of(T& object, uint64_t id) {
    using Mutable = std::remove_const_t<T>;
    DebugObject made{const_cast<Mutable*>(&object), typeid(T), TypeNameOf<Mutable>(), id};
    if constexpr (std::is_base_of_v<Object, T>) {
        made.sceneObject = const_cast<Mutable*>(&object);
        made.id = object.Serial();
    } else if constexpr (std::is_base_of_v<Record, T>) {
        if (id != 0) return made;  // not shared: nobody counts its owners
        made.record = Shared<Record>(const_cast<Mutable*>(&object));
        made.id = IdOf(made.record);
    }
    return made;
}

template <class T>
DebuggableClass DebuggableClass::Of(DebugPanelFlags flags, void (*describe)(DebugMembers<T>&)) {
    return {typeid(T), TypeNameOf<T>(), flags, [describe] {
                DebugMembers<T> members;
                if constexpr (requires { T::Exists(), T::Get(); })
                    members.Property("Get", +[] { return T::Exists() ? T::Get() : nullptr; },
                                     {DebugPanelClassInstance{}, NonPublic{}});
                else if constexpr (requires { T::Instance().Get(); })
                    members.Property("Instance", &T::Instance, {DebugPanelClassInstance{}, NonPublic{}});
                describe(members);
                return std::move(members.list);
            }};
}

}  // namespace torvex
