// How a member shows on a debug page: read-only or editable, with a slider, as a button, by an editor of its own.
#pragma once

#include <typeindex>
#include <variant>

#include "core/debug.h"
#include "engine/devgui/gui.h"

namespace torvex {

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
            editor->m_instanceId = instance.id;
            if (!editor->Edit(static_cast<TClass*>(instance.address), edited)) return false;
            value = edited;
            return true;
        };
        renderer.Show = [editor](const DebugObject& instance, const Value& value) {
            editor->m_instanceId = instance.id;
            editor->Show(static_cast<TClass*>(instance.address), value.If<TValue>().value_or(TValue{}));
        };
        return renderer;
    }

protected:
    uint64_t m_instanceId = 0;  // of the object that is drawn now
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
        const auto found = InstanceData.find(this->m_instanceId);
        if (found != InstanceData.end()) return found->second;
        return InstanceData.emplace(this->m_instanceId, MakeData(instance, value)).first->second;
    }
    std::unordered_map<uint64_t, TData> InstanceData;
};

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

#ifndef TORVEX_DEVELOPMENT  // see gui_release.h
inline uint64_t DebugObject::IdOf(const Shared<Record>&) NEVER_CALLED
#endif

}  // namespace torvex
