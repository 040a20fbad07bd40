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

#include "engine/devgui/debug_members.h"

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
