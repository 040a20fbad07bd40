/*
 * Opens a text bubble at a control and fits it onto the screen. The component on the control packs
 * its source box, texts, direction and delay into a TooltipData and opens the overlay with it.
 * RefreshContent stores that input, and SetData lays it out once the canvas is on: it places the
 * tip, measures the frame and may flip it to the other side. A routine at the end of the frame
 * checks the size again and can shift the frame sideways, while OnUpdate decides when to close.
 */
#include "engine/uikit/widgets/tooltip.h"

#include "core/enum_utils.h"
#include "engine/app/display.h"
#include "engine/uikit/screens/navigation.h"
#include "engine/uikit/widgets/gesture_controller.h"
#include "engine/uikit/widgets/hit_zone.h"
#include "engine/uikit/widgets/vantor_text.h"

namespace torvex {
namespace {

Box WorldRectOf(Rectangle& rectangle) {
    // Corners 0 and 2 are opposite each other. Taking the minimum and maximum keeps low below high
    // even where a negative scale has swapped them.
    const auto corners = rectangle.WorldCorners();
    return {Vector2(glm::min(corners[0], corners[2])), Vector2(glm::max(corners[0], corners[2]))};
}

}  // namespace

DESCRIBE(UITooltipComponent, Graphic) {
    FIELDS(m_tooltipOverlay, m_triggerGesture, m_titleString, m_bodyString, m_isLocalized, m_titleKey,
           m_customTitleKey, m_bodyKey, m_customBodyKey, m_tipAnchor, m_flipContent, m_selectable,
           m_raycastFallsThrough, m_showIfSelectableDisabled);
}
DESCRIBE(UITooltipOverlay, VantorScreenBase) {
    FIELDS(m_type, m_title, m_body, m_tipAnchor, m_frame, m_duration, m_padding, m_maxWidth);
}

// ---------------------------------------------------------------- on the control

void UITooltipComponent::Draw(UiMesh& mesh, const Box& area, const UiPixels&) {
    if (InvisibleHitZone::Debug()) mesh.AddPlainBox(area, PackColour({0, 1, 1, 100 / 255.0f}));
}

void UITooltipComponent::OnPointerDown(const PointerEvent& event) {
    PassOn(&Control::OnPointerDown, event);
    if (m_triggerGesture == TriggerGesture::PointerDown) TriggerTooltip();
}

void UITooltipComponent::OnPointerClick(const PointerEvent& event) {
    PassOn(&Control::OnPointerClick, event);
    if (m_triggerGesture == TriggerGesture::PointerClick) TriggerTooltip();
}

void UITooltipComponent::TriggerTooltip() {
    // With both flags set, a control that can be pressed reacts to the touch itself and shows no
    // tooltip. Without m_raycastFallsThrough, m_showIfSelectableDisabled has no effect.
    if (m_raycastFallsThrough && m_selectable && m_showIfSelectableDisabled && m_selectable->CanBePressed())
        return;
    if (m_tooltipOverlay.Value() == OverlayNames::None || !GestureController::CanPressButton(0, true)) return;

    // Added to the overlay's m_duration: with 0.5 seconds there, a tooltip opened by a click
    // closes after 1.5 seconds, and one opened by a press 0.5 seconds after the touch ends.
    const float delay = m_triggerGesture == TriggerGesture::PointerClick ? 1.0f : 0.0f;
    Navigation::OpenOverlay(
        m_tooltipOverlay.Value(),
        ToPayload(TooltipData{SourceRect(), TextOf(m_titleString, m_titleKey.Value(), m_customTitleKey),
                              TextOf(m_bodyString, m_bodyKey.Value(), m_customBodyKey), m_flipContent,
                              delay}));
}

Box UITooltipComponent::SourceRect() {
    if (!m_tipAnchor) return WorldRectOf(*Place());
    const Vector2 point(m_tipAnchor->GetNode()->Position());
    // Both corners are the same point, so the tip lands there whichever edge SetData picks.
    return {point, point};
}

std::string UITooltipComponent::TextOf(const std::string& text, LocalisationKeys key,
                                       const std::string& customKey) const {
    if (!m_isLocalized) return text;
    // A custom key that does not parse leaves the key at Custom, which is then localised like the
    // others.
    if (key == LocalisationKeys::Custom) key = EnumUtils::TryParse<LocalisationKeys>(customKey).value_or(key);
    return key == LocalisationKeys::None ? "" : VantorText::Localise(key);
}

// ---------------------------------------------------------------- the bubble

void UITooltipOverlay::OnCreate() {
    // SetData starts from these values on each pass, because a flip overwrites the pivot and the
    // sideways shift overwrites the position.
    if (m_frame) {
        m_framePos = m_frame->position;
        m_framePivot = m_frame->pivot;
    }
    VantorScreenBase::OnCreate();
}

void UITooltipOverlay::RefreshContent(const Value& payload) {
    // An empty payload keeps the earlier input. New input may flip again, and is laid out here
    // only if the overlay is open; otherwise OnWillTransitionIn does it.
    if (const auto input =
            payload.IsNothing() ? std::nullopt : FromPayload<TooltipData>(payload, "UITooltipOverlay")) {
        m_input = *input;
        m_autoFlipped = false;
        if (IsOpen()) SetData();
    }
    VantorScreenBase::RefreshContent(payload);
}

// A hidden canvas has no layout to measure.
void UITooltipOverlay::OnWillTransitionIn() {
    VantorScreenBase::OnWillTransitionIn();
    EnableCanvas(true);
    Canvas::LayoutNow();
    SetData();
}

void UITooltipOverlay::SetData() {
    m_countdown = false;
    m_startTime = Clock::RealTime();
    ShowText(m_title, m_input.m_titleInput);
    ShowText(m_body, m_input.m_bodyInput);
    if (!m_tipAnchor) return;

    const int axis = Axis();
    Vector2 edge(0.5f);
    // Vertically, a flipped bubble takes the top edge (1) and an unflipped one the bottom (0).
    // Horizontally the comparison turns round: flipped takes the left edge (0), unflipped the
    // right (1). The other axis stays in the middle at 0.5.
    edge[axis] = m_input.m_flipInput == (axis == 1) ? 1.0f : 0.0f;
    m_tipAnchor->Place();
    m_tipAnchor->GetNode()->SetPosition({m_input.m_rtPosInput.At(edge), 0});
    if (!m_frame) return;

    // The tip is mirrored; the frame is mirrored back, so that its texts stay readable.
    Vector3 scale(1);
    scale[axis] = m_input.m_flipInput ? -1 : 1;
    m_tipAnchor->GetNode()->SetLocalScale(scale);
    m_frame->GetNode()->SetLocalScale(scale);
    m_frame->position = m_framePos;
    // Flipping moves the pivot to the opposite side along the axis: a template pivot of 1 becomes
    // 0.
    m_frame->pivot[axis] = m_input.m_flipInput ? 1 - m_framePivot[axis] : m_framePivot[axis];

    // The frame fits itself to the labels, so it has to be laid out with the new texts before it
    // is measured.
    Canvas::LayoutNow();
    const Box frame = FrameRect();
    if (!m_autoFlipped &&
        (frame.low[axis] < m_padding || frame.high[axis] > Display::Size()[axis] - m_padding))
        return AutoFlip();
    Start("CheckLayout", CheckLayoutAtEndOfFrame());
}

// A label is as wide as its text, and wraps at the limit.
void UITooltipOverlay::ShowText(const Ref<Label>& label, const std::string& text) const {
    if (!label) return;
    label->GetNode()->SetActive(!text.empty());
    label->SetText(text);
    // Rounded up, so that the label is not narrower than its text. With a limit of 300, a width of
    // 120.2 becomes 121 and one of 420.3 becomes 300.
    const float width = std::ceil(label->PreferredSize(Canvas::kReference).x);
    if (const Ref<Rectangle> rectangle = label->Place())
        rectangle->size.x = m_maxWidth > 0 ? std::min(width, m_maxWidth) : width;
}

Box UITooltipOverlay::FrameRect() const { return WorldRectOf(*m_frame); }

void UITooltipOverlay::AutoFlip() {
    // Set before SetData runs again; otherwise a bubble that fits on neither side would flip back
    // and forth without end.
    m_autoFlipped = true;
    m_input.m_flipInput = !m_input.m_flipInput;
    SetData();
}

// Now the frame has its final size.
Routine UITooltipOverlay::CheckLayoutAtEndOfFrame() {
    co_await EndOfFrame();
    const Ref<Canvas> canvas = Canvases().empty() ? nullptr : Canvases().front();
    const Ref<Rectangle> area = canvas ? canvas->Find<Rectangle>() : nullptr;
    const float scale = canvas ? canvas->GetNode()->Scale().x : 1;
    Box limits = area ? WorldRectOf(*area) : Box{Vector2(0), Display::Size()};
    // The padding is in canvas units and the boxes are in world units: 10 at a scale of 2 keeps 20
    // clear.
    limits = {limits.low + m_padding * scale, limits.high - m_padding * scale};

    const int axis = Axis(), across = 1 - axis;
    const Box frame = FrameRect();
    if (!m_autoFlipped && (frame.low[axis] < limits.low[axis] || frame.high[axis] > limits.high[axis])) {
        AutoFlip();
    } else if (frame.low[across] < limits.low[across]) {
        // Divided by the scale to get back to canvas units: at a scale of 2, a low edge at 8 with
        // its limit at 20 moves by 6. If both sides stick out, this one wins.
        m_frame->position[across] += (limits.low[across] - frame.low[across]) / scale;
    } else if (frame.high[across] > limits.high[across]) {
        m_frame->position[across] += (limits.high[across] - frame.high[across]) / scale;
    }
}

void UITooltipOverlay::OnUpdate() {
    if (!IsOpen() || m_duration <= 0) return;
    const auto isHeld = [](const Touch& touch) {
        return touch.phase != TouchPhase::Ended && touch.phase != TouchPhase::Cancelled;
    };
    // Once no touch is held the countdown stays on, even if another touch begins, until SetData
    // resets it. Before that, the start time keeps moving with the clock.
    m_countdown |= std::ranges::none_of(Touches::All(), isHeld);
    if (!m_countdown) m_startTime = Clock::RealTime();
    if (Clock::RealTime() > m_startTime + m_duration + m_input.m_delayInput) Close();
}

}  // namespace torvex
