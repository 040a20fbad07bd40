/*
 * Turns pointer events into the states of buttons, toggles and sliders and shows them by tints,
 * sprites and a sinking content. Handlers and setters change flags or values and then call
 * ShowState(), which works out the whole look anew. OnCreate() has to run before that, as it keeps
 * the tint and sprite to go back to. SetOn() and SetValue() tell their listeners about a change;
 * the quiet forms only store and show it.
 */
#include "engine/uikit/control.h"

#include "engine/app/clock.h"
#include "engine/uikit/canvas.h"
#include "engine/uikit/image.h"

namespace torvex {
namespace {

constexpr float kPressSeconds = 0.05f, kReleaseSeconds = 0.12f;

}  // namespace

DESCRIBE(Control, Component) {
    FIELDS(m_isInteractable, m_isSelected, m_targetGraphic, m_sprites, m_tints, m_contentTints, m_content,
           m_pressDepth);
    OPERATIONS(SetInteractable, SetSelected);
}
DESCRIBE(Button, Control) {
    FIELDS(m_onPressed);
    OPERATIONS(Press);
}
DESCRIBE(Toggle, Control) {
    FIELDS(m_isOn, m_whenOn, m_whenOff, m_group, m_onChanged);
    OPERATIONS(SetOn);
}
DESCRIBE(ToggleGroup, Component) { FIELDS(m_allowSwitchOff); }
DESCRIBE(Slider, Control) {
    FIELDS(m_value, m_min, m_max, m_wholeNumbers, m_vertical, m_fill, m_handle, m_onChanged);
    OPERATIONS(SetValue);
}

// ---------------------------------------------------------------- any control

void Control::OnCreate() {
    if (!m_targetGraphic) m_targetGraphic = Find<Graphic>();
    if (!m_targetGraphic) return;
    m_targetGraphic->SetRaycastTarget(true);
    // Whatever tint the graphic has at this moment counts as the normal one.
    m_normalTint = m_targetGraphic->Tint();
    if (const Ref<Image> image = m_targetGraphic.As<Image>()) m_normalSprite = image->SpriteAsset();
}

void Control::OnDisable() {
    // Ends a press that is under way, or the control would still count as held when it is enabled
    // again.
    m_isHeld = m_isUnderFinger = false;
    ShowState();
}

void Control::SetInteractable(bool isInteractable) {
    m_isInteractable = isInteractable;
    ShowState();
}
void Control::SetSelected(bool isSelected) {
    m_isSelected = isSelected;
    ShowState();
}
bool Control::CanBePressed() const { return m_isInteractable && Canvas::IsInteractable(*GetNode()); }

void Control::OnPointerDown(const PointerEvent&) {
    m_isHeld = true;
    ShowState();
}
void Control::OnPointerUp(const PointerEvent&) {
    m_isHeld = false;
    ShowState();
}
void Control::OnPointerEnter(const PointerEvent&) {
    m_isUnderFinger = true;
    ShowState();
}
void Control::OnPointerExit(const PointerEvent&) {
    m_isUnderFinger = false;
    ShowState();
}

void Control::ShowState() {
    // Held and under the finger are kept apart: a finger that slides off lets the control rise,
    // and sliding back presses it again.
    const bool isDown = m_isHeld && m_isUnderFinger && CanBePressed();
    // Disabled follows the control's own flag alone. A group that blocks it only keeps it from
    // looking pressed.
    m_shown = !m_isInteractable ? State::Disabled
              : isDown          ? State::Pressed
              : m_isSelected    ? State::Selected
                                : State::Normal;
    // No earlier tint is kept for the content, so without an entry for Normal there is nothing to
    // go back to and the content is left alone.
    if (const Colour* normal = m_content ? m_contentTints.Find(State::Normal) : nullptr) {
        const Colour* tint = m_contentTints.Find(m_shown);
        for (const Ref<Node>& child : m_content->GetNode()->Children())
            if (const Ref<Graphic> graphic = child->Find<Graphic>()) graphic->SetTint(tint ? *tint : *normal);
    }
    if (!m_targetGraphic) return;
    if (!m_tints.IsEmpty()) {
        const Colour* tint = m_tints.Find(m_shown);
        m_targetGraphic->SetTint(tint ? *tint : m_normalTint);
    }
    if (const Ref<Image> image = m_targetGraphic.As<Image>(); image && !m_sprites.IsEmpty()) {
        const Asset<Sprite>* sprite = m_sprites.Find(m_shown);
        image->SetSprite(sprite ? *sprite : m_normalSprite);
    }
}

// The face of a button is down at once; what stands on it follows within a few frames.
void Control::OnLateUpdate() {
    const float wanted = m_shown == State::Pressed ? m_pressDepth : 0;
    if (m_depth == wanted || !m_content) return;
    const float seconds = wanted > 0 ? kPressSeconds : kReleaseSeconds;
    // The speed covers the full depth in the given time: a depth of 6 sinks at 120 units a second,
    // 2 in a step of 1/60, so it is down in three steps.
    const float depth = MoveTowards(m_depth, wanted, m_pressDepth / seconds * Clock::UnscaledStep());
    // Only the difference is applied, so that other moves of the content are kept.
    m_content->position.y -= depth - m_depth;
    m_depth = depth;
}

// ---------------------------------------------------------------- buttons

void Button::OnPointerClick(const PointerEvent&) {
    if (CanBePressed()) Press();
}
void Button::OnSubmit() {
    if (CanBePressed()) Press();
}
// Does not ask whether the button can be pressed; the two callers above do. Code that calls it
// directly also presses a disabled button.
void Button::Press() { InvokeAll(m_onPressed); }

// ---------------------------------------------------------------- switches

void Toggle::OnCreate() {
    // Comes first, so that the normal tint and sprite are kept before ShowState() changes them.
    Control::OnCreate();
    if (!m_group && GetNode()->Parent()) m_group = GetNode()->Parent()->Find<ToggleGroup>();
    if (m_group) m_group->m_toggles.push_back(this);
    ShowState();
}

void Toggle::OnPointerClick(const PointerEvent&) {
    if (!CanBePressed()) return;
    // In a group that must keep one on, a click cannot switch off the one that is on. SetOn(false)
    // from code still can.
    const bool isLastOne = m_group && m_isOn && !m_group->m_allowSwitchOff;
    if (!isLastOne) SetOn(!m_isOn);
}

void Toggle::SetOn(bool isOn) {
    if (m_isOn == isOn) return;
    SetOnQuietly(isOn);
    // Walks a copy, as a listener may create a toggle that joins the group. The others go off
    // before this one's listeners are called, so those already find it as the chosen one.
    if (isOn && m_group)
        for (const Ref<Toggle>& other : std::vector(m_group->m_toggles))
            if (other && other != Ref(this)) other->SetOn(false);
    InvokeAll(m_onChanged, Value(isOn));
}

void Toggle::SetOnQuietly(bool isOn) {
    m_isOn = isOn;
    ShowState();
}

void Toggle::ShowState() {
    // Only a copy of m_isOn, written at each call, and needed before Control::ShowState() picks
    // the state.
    m_isSelected = m_isOn;
    Control::ShowState();
    if (m_whenOn) m_whenOn->SetActive(m_isOn);
    if (m_whenOff) m_whenOff->SetActive(!m_isOn);
}

Ref<Toggle> ToggleGroup::Chosen() const {
    for (const Ref<Toggle>& toggle : m_toggles)
        if (toggle && toggle->IsOn()) return toggle;
    return nullptr;
}

// ---------------------------------------------------------------- sliders

void Slider::OnCreate() {
    Control::OnCreate();
    SetValueQuietly(m_value);
}

void Slider::SetRange(float least, float most) {
    m_min = least;
    m_max = most;
    SetValueQuietly(m_value);
}

void Slider::SetValue(float value) {
    const float before = m_value;
    SetValueQuietly(value);
    // Compared after rounding and clamping: with whole numbers, going from 3 to 3.2 stays at 3 and
    // tells nobody.
    if (m_value != before) InvokeAll(m_onChanged, torvex::Value(m_value));
}

void Slider::SetValueQuietly(float value) {
    // Clamping would let a NaN through, as all comparisons with it are false.
    if (std::isnan(value)) return;
    if (m_wholeNumbers) value = static_cast<float>(RoundToEven(value));
    // std::clamp needs its bounds in order; if m_max lies below m_min, the value becomes m_min.
    m_value = std::clamp(value, m_min, std::max(m_min, m_max));
    ShowState();
}

void Slider::ShowState() {
    Control::ShowState();
    const float share = Fraction(m_value, m_min, m_max);
    const int axis = m_vertical ? 1 : 0;
    // The fill moves only its high anchor and so stretches; the handle moves both and so travels.
    // A value of 30 between 20 and 60 puts them at 0.25.
    if (m_fill) m_fill->anchor[axis + 2] = share;
    if (m_handle) m_handle->anchor[axis] = m_handle->anchor[axis + 2] = share;
}

void Slider::OnPointerDown(const PointerEvent& event) {
    Control::OnPointerDown(event);
    Follow(event);
}
bool Slider::OnDragBegin(const PointerEvent& event) {
    const Vector2 way = glm::abs(event.position - event.start);
    // Only a drag along the rail is taken, and a tie counts as along: on a horizontal slider (8,
    // 5) begins one, (5, 8) does not.
    return CanBePressed() && (m_vertical ? way.y >= way.x : way.x >= way.y);
}
void Slider::OnDrag(const PointerEvent& event) { Follow(event); }

// The value runs along the rail: what the knob, or else the fill, stands in.
void Slider::Follow(const PointerEvent& event) {
    // Asked at each move, so a slider that is disabled during a drag stops following.
    if (!CanBePressed()) return;
    const Ref<Rectangle> part = m_handle ? m_handle : m_fill;
    const Ref<Node> rail = part ? part->GetNode()->Parent() : GetNode();
    const Ref<Rectangle> rectangle = rail->Find<Rectangle>();
    if (!rectangle) return;
    const Box area = rectangle->Area();
    const Vector2 spot(rail->ToLocal({event.position, 0}));
    const int axis = m_vertical ? 1 : 0;
    // On a rail from 0 to 200, a touch at 50 is a quarter of the way, which gives 2.5 in a range
    // from 0 to 10.
    SetValue(Lerp(m_min, m_max, Fraction(spot[axis], area.low[axis], area.high[axis])));
}

}  // namespace torvex
