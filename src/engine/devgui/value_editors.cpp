/*
 * Draws the controls by which a debug page shows and changes values. EditValue looks up a control
 * by the shape of the value, falls back to a list of buttons for an enumeration, and otherwise
 * draws an error. An editor works on a typed copy and returns whether to store it; ControlFor does
 * the unpacking and the storing. The setting passed along holds the step size of the button
 * editors, so a caller has to keep it between frames or the step falls back to 1.
 */
#include "core/text.h"
#include "core/time_text.h"
#include "core/type_names.h"
#include "engine/devgui/debuggable_class.h"

namespace torvex {
namespace {

using Renderer = DebuggableClassRenderer;

bool StepButton(std::string_view text, bool enabled = true, float width = 50) {
    const GuiEnable enable(enabled);
    return Gui::Button(text, Width(width));
}

// The column is there for the space: directly in the row it would push the slider sideways instead
// of down.
float SliderInRow(float value, float min, float max) {
    const GuiVertical column;
    Gui::Space(1);  // lines it up with the label
    return Gui::Slider(value, min, max);
}

// ---------------------------------------------------------------- step editors

bool RenderIntegerButtons(int32_t& value, Value& setting) {
    constexpr int64_t kMin = std::numeric_limits<int32_t>::min(), kMax = std::numeric_limits<int32_t>::max();
    // The largest power of ten in an int32_t. The step grows only while it is below this, so from
    // 100,000,000 it can still be multiplied by ten without overflow.
    constexpr int32_t kLargestStep = 1'000'000'000;
    const int32_t step = setting.If<int32_t>().value_or(1);
    const GuiOptions labelWidth = MinWidth(150) | ExpandWidth(false);

    const GuiHorizontal row(GuiAlign::Left);
    int64_t change = 0;
    if (StepButton("  -  ", value > kMin)) change = -step;
    Gui::Label(Format("{0:N0}", value), Renderer::CentredLabel(), labelWidth);
    if (StepButton("  +  ", value < kMax)) change = step;
    Gui::Space(5);
    // Disabled at 1, as 1 / 10 would leave a step of 0. The new step counts from the next pass on;
    // this one goes on with its copy, and changing the step alone isn't reported as an edit.
    if (StepButton("  <<  ", step > 1)) setting = step / 10;
    Gui::Label(Format("±{0:N0}", step), Renderer::CentredLabel(), labelWidth);
    if (StepButton("  >>  ", step < kLargestStep)) setting = step * 10;

    // Added in 64 bits, then cut to the range: 2,147,483,000 with a step of 1,000 gives
    // 2,147,484,000 and ends at 2,147,483,647.
    value = static_cast<int32_t>(std::clamp(value + change, kMin, kMax));
    return change != 0;
}

template <class Number>
bool RenderFloatButtons(Number& value, Value& setting) {
    // The step is stored in the type of the number itself, so that it is found again here. Unlike
    // the integer step it may go below 1, to 0.1 and further.
    const Number step = setting.If<Number>().value_or(1);

    const GuiHorizontal row(GuiAlign::Left);
    int direction = 0;
    if (StepButton("  -  ")) direction = -1;
    Gui::Label(Format("{0}", value), Renderer::CentredLabel(), MinWidth(100));
    if (StepButton("  +  ")) direction = 1;
    Gui::Space(5);
    if (StepButton("  <<  ")) setting = step / 10;
    Gui::Label(Format("+{0}", step), Renderer::CentredLabel(), MinWidth(100));
    if (StepButton("  >>  ")) setting = step * 10;

    if (direction != 0) value += static_cast<Number>(direction) * step;
    return direction != 0;
}

// Stops at the ends of the range. The lower end mirrors the upper one, so that it can be negated.
Duration AddClamped(Duration value, int64_t seconds) {
    constexpr int64_t kMax = std::numeric_limits<int64_t>::max();
    const int64_t step = seconds * Duration::kTicksPerSecond;
    // The value is cut before the addition, so the sum can't overflow. With a step of 10 ticks,
    // kMax - 5 is first lowered to kMax - 10 and ends at exactly kMax.
    return Duration(step > 0 ? std::min(value.Ticks(), kMax - step) + step
                             : std::max(value.Ticks(), -kMax - step) + step);
}

// ---------------------------------------------------------------- one editor for each type

bool RenderIntegerField(int32_t& value, Value& setting, const DebugAnnotations& annotations) {
    const SliderAttribute* slider = GetAttr<SliderAttribute>(annotations);
    return slider ? Renderer::RenderIntegerSlider(value, slider->min, slider->max)
                  : RenderIntegerButtons(value, setting);
}

bool RenderFloatField(float& value, Value& setting, const DebugAnnotations& annotations) {
    const SliderAttribute* slider = GetAttr<SliderAttribute>(annotations);
    return slider ? Renderer::RenderFloatSlider(value, slider->min, slider->max)
                  : RenderFloatButtons(value, setting);
}

bool RenderDoubleField(double& value, Value& setting, const DebugAnnotations&) {
    return RenderFloatButtons(value, setting);
}

bool RenderBoolField(bool& value, Value&, const DebugAnnotations&) { return GuiThings::Toggle(value); }

bool RenderStringField(std::string& value, Value&, const DebugAnnotations&) {
    const std::string edited = Gui::TextField(value);
    // The exchange returns the old text, so this compares old with new after storing.
    return std::exchange(value, edited) != edited;
}

bool RenderTimeSpanField(Duration& value, Value&, const DebugAnnotations&) {
    constexpr std::pair<const char*, int64_t> kSteps[] = {{"-d", -86'400}, {"-h", -3600}, {"-m", -60},
                                                          {"-s", -1},      {"+s", 1},     {"+m", 60},
                                                          {"+h", 3600},    {"+d", 86'400}};
    const Duration before = value;
    const GuiVertical column;
    {
        const GuiHorizontal row;
        Gui::Space(60);
        Gui::Label(Format(value), Renderer::CentredLabel(), Width(250));
        if (StepButton("zero", value != Duration(), 60)) value = Duration();
    }
    // The row above is closed by its own braces; without them this one would open inside it.
    const GuiHorizontal row(GuiAlign::Left);
    for (const auto& [caption, seconds] : kSteps) {
        if (seconds == 1) Gui::Space(20);
        if (StepButton(caption, true, 40)) value = AddClamped(value, seconds);
    }
    // Compared with the start, so a press that is stopped at the end of the range reports no
    // change.
    return value != before;
}

template <class T>
std::pair<const Shape* const, Renderer::TypeControl> ControlFor(bool (*edit)(T&, Value&,
                                                                             const DebugAnnotations&)) {
    // An editor that returns false has its copy thrown away, so it must return true for an edit to
    // last.
    return {&ShapeOf<T>(), [edit](Value& value, Value& setting, const DebugAnnotations& annotations) {
                T edited = value.As<T>();
                if (!edit(edited, setting, annotations)) return false;
                value = edited;
                return true;
            }};
}

// Keyed by the address of the shape, which ShapeOf has to give as the same object for a type each
// time.
std::unordered_map<const Shape*, Renderer::TypeControl>& TypeControls() {
    static std::unordered_map<const Shape*, Renderer::TypeControl> controls{
        ControlFor(RenderIntegerField), ControlFor(RenderFloatField),  ControlFor(RenderDoubleField),
        ControlFor(RenderBoolField),    ControlFor(RenderStringField), ControlFor(RenderTimeSpanField)};
    return controls;
}

// Needs a value that holds an enumeration, which EditValue checks first. The value is replaced
// only after a press, by way of a fresh object that takes the number.
bool EditEnum(Value& value) {
    const Shape& shape = *value.GetShape();
    int64_t number = shape.number(value.Data());
    if (!Renderer::RenderEnumField(*shape.enumeration, number)) return false;
    const std::shared_ptr<void> edited = shape.make();
    shape.setNumber(edited.get(), number);
    value = shape.box(edited.get());
    return true;
}

}  // namespace

// Replaces an earlier control for the type, a built-in one too. One for an enumeration comes
// before its buttons, as EditValue searches the table first.
void DebuggableClassRenderer::AddTypeControl(const Shape& type, TypeControl control) {
    TypeControls()[&type] = std::move(control);
}

bool DebuggableClassRenderer::EditValue(Value& value, Value& setting, const DebugAnnotations& annotations) {
    if (const auto found = TypeControls().find(value.GetShape()); found != TypeControls().end())
        return found->second(value, setting, annotations);
    if (!value.IsNothing() && value.GetShape()->enumeration) return EditEnum(value);
    DrawError(Format("Don't know how to edit {0} value!", TypeUtils::Name(value.TypeName(), true)));
    return false;
}

// ---------------------------------------------------------------- rows for any page

DebuggableClassRenderer::Item::Item(std::string_view name, GuiAlign align) : GuiHorizontal(align) {
    Gui::Label(name, Width(ItemLabelWidth));
}

void DebuggableClassRenderer::ShowValue(std::string_view name, const FormatArgument& value) {
    const Item row(name);
    Gui::Label(ValueUtils::ToString(value));
}

bool DebuggableClassRenderer::EditBool(std::string_view name, bool& value) {
    const Item row(name);
    return GuiThings::Toggle(value);
}

bool DebuggableClassRenderer::EditFloat(std::string_view name, float& value, float min, float max) {
    const Item row(name);
    return RenderFloatSlider(value, min, max);
}

bool DebuggableClassRenderer::RenderFloatSlider(float& value, float min, float max) {
    const GuiHorizontal row;
    const float now = SliderInRow(value, min, max);
    Gui::Label(Format("{0:F3}", now), RightLabel(), Width(100));
    return std::exchange(value, now) != now;
}

bool DebuggableClassRenderer::RenderIntegerSlider(int32_t& value, float min, float max) {
    const GuiHorizontal row;
    const float shown = static_cast<float>(value), position = SliderInRow(shown, min, max);
    // An untouched slider keeps the integer itself, as a float can't hold each one: 16,777,217
    // becomes 16,777,216 and would change just by being shown. A moved one is rounded, with 2.5
    // going to 2 and 3.5 to 4.
    const int32_t now = position == shown ? value : ToInt32(RoundToEven(position));
    Gui::Label(Format("{0:N0}", now), RightLabel(), Width(100));
    return std::exchange(value, now) != now;
}

bool DebuggableClassRenderer::RenderEnumField(const EnumDescription& type, int64_t& value) {
    const int64_t before = value;
    for (const auto& [name, number] : type.Members()) {
        // Compared with the number from before the loop, so a press doesn't alter which of the
        // later buttons are enabled. Names that share the current number are all disabled.
        const GuiEnable enable(number != before);
        if (Gui::Button(name)) value = number;
    }
    return value != before;
}

void DebuggableClassRenderer::DrawHeader(std::string_view text) {
    constexpr char32_t kHairSpace = 0x200a;
    std::string spaced;
    while (!text.empty()) {
        AppendCharacter(spaced, TakeCharacter(text));
        // Only between characters, so "AB" gets one space and none at its end, which would put a
        // centred text off.
        if (!text.empty()) AppendCharacter(spaced, kHairSpace);
    }
    Gui::Label(spaced, BoldLabel());
}

void DebuggableClassRenderer::DrawDivider() {
    // An empty row, closed at once: its style and the height of 1 make the line.
    const GuiHorizontal line(GuiAlign::Left, DividerStyle(), Height(1));
}

}  // namespace torvex
