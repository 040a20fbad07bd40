#include "engine/uikit/scroll_view.h"

#include "engine/app/clock.h"
#include "engine/uikit/canvas.h"

namespace torvex {
namespace {

constexpr float kLeastSpeed = 4;       // units a second; slower than that it stands
constexpr float kReturnRate = 14;      // a stretched end comes back by this, a second
constexpr float kSpeedSmoothing = 20;  // the last twentieth of a second of a drag decides the fling
constexpr float kWheelStep = 64;

// The further a finger pulls, the less the end follows; never beyond the window's length.
float Stretched(float pull, float window) {
    return std::copysign(window * (1 - 1 / (std::abs(pull) * 0.55f / window + 1)), pull);
}

}  // namespace

DESCRIBE(Scrollbar, Control) { FIELDS(m_handle, m_vertical, m_minSize, m_onChanged); }
DESCRIBE(ScrollView, Component) {
    FIELDS(m_content, m_scrollbar, m_vertical, m_snapsToPages, m_isElastic, m_deceleration);
    OPERATIONS(ScrollTo);
}

// ---------------------------------------------------------------- the bar

void Scrollbar::Show(float value, float size) {
    m_value = Clamp01(value);
    m_size = std::clamp(size, m_minSize, 1.0f);
    if (!m_handle) return;
    const float start = m_value * (1 - m_size);
    m_handle->anchor =
        m_vertical ? Vector4(0, 1 - start - m_size, 1, 1 - start) : Vector4(start, 0, start + m_size, 1);
}

float Scrollbar::FractionAt(const Vector2& pixel) const {
    const Box area = Find<Rectangle>()->Area();
    const Vector2 share =
        (Vector2(GetNode()->ToLocal({pixel, 0})) - area.low) / glm::max(area.Size(), Vector2(1));
    return m_vertical ? 1 - share.y : share.x;
}

// Beside the handle, a press brings its middle there.
void Scrollbar::OnPointerDown(const PointerEvent& event) {
    Control::OnPointerDown(event);
    const float grip = (FractionAt(event.position) - m_value * (1 - m_size)) / m_size;
    m_grip = grip == Clamp01(grip) ? grip : 0.5f;
    OnDrag(event);
}

void Scrollbar::OnDrag(const PointerEvent& event) {
    if (!CanBePressed() || m_size >= 1) return;
    Show((FractionAt(event.position) - m_grip * m_size) / (1 - m_size), m_size);
    InvokeAll(m_onChanged, torvex::Value(m_value));
}

// ---------------------------------------------------------------- the view

void ScrollView::OnCreate() {
    if (m_scrollbar) m_scrollbar->m_onChanged.push_back({this, "ScrollTo", {}});
}

void ScrollView::OnDisable() {
    m_finger.reset();
    m_velocity = Vector2(0);
}

Vector2 ScrollView::Offset() const { return m_content ? m_content->position * Vector2(-1, 1) : Vector2(0); }
Vector2 ScrollView::Range() const {
    return m_content ? glm::max(m_content->Extent() - Find<Rectangle>()->Extent(), Vector2(0)) : Vector2(0);
}

void ScrollView::SetOffset(const Vector2& offset) {
    m_pageOffset.reset();
    m_velocity = Vector2(0);
    MoveTo(offset[Axis()] - Overshoot(offset[Axis()]));
}
void ScrollView::ScrollTo(float share) { SetOffset(Range() * share); }

void ScrollView::MoveTo(float offset) {
    if (m_content) m_content->position[Axis()] = m_vertical ? offset : -offset;
}
float ScrollView::Overshoot(float offset) const { return offset - std::clamp(offset, 0.0f, Range()[Axis()]); }

float ScrollView::AlongAt(const Vector2& pixel) const {
    const Vector3 spot = GetNode()->ToLocal({pixel, 0});
    return m_vertical ? spot.y : -spot.x;
}

// A drag across the list is for whoever stands above it.
bool ScrollView::OnDragBegin(const PointerEvent& event) {
    const Vector2 way = glm::abs(event.position - event.start);
    if (m_finger || way[Axis()] < way[1 - Axis()] || !Canvas::IsInteractable(*GetNode())) return false;
    m_finger = event.finger;
    m_dragStart = Offset()[Axis()] - AlongAt(event.position - event.delta);
    return true;
}

void ScrollView::OnDrag(const PointerEvent& event) {
    const float before = Offset()[Axis()], wanted = m_dragStart + AlongAt(event.position),
                pull = Overshoot(wanted);
    const float window = std::max(Find<Rectangle>()->Extent()[Axis()], 1.0f);
    MoveTo(wanted - pull + (m_isElastic ? Stretched(pull, window) : 0));

    const float seconds = Clock::UnscaledStep();
    m_velocityBefore = m_velocity;
    m_velocity[Axis()] = Lerp(m_velocity[Axis()], (Offset()[Axis()] - before) / seconds,
                              1 - std::exp(-kSpeedSmoothing * seconds));
}

// A finger often lifts in a frame of its own. That is no rest.
void ScrollView::OnDragEnd(const PointerEvent& event) {
    if (event.delta == Vector2(0)) m_velocity = m_velocityBefore;
    m_finger.reset();
    if (m_snapsToPages) ChoosePage();
}

// A swipe goes on to the next page in its direction; a slow drag ends on the nearest.
void ScrollView::ChoosePage() {
    constexpr float kSwipeSpeed = 200;
    const float page = std::max(Find<Rectangle>()->Extent()[Axis()], 1.0f), at = Offset()[Axis()] / page;
    const float speed = std::exchange(m_velocity, Vector2(0))[Axis()];
    const float chosen = speed > kSwipeSpeed    ? std::ceil(at)
                         : speed < -kSwipeSpeed ? std::floor(at)
                                                : std::round(at);
    m_pageOffset = std::clamp(chosen * page, 0.0f, Range()[Axis()]);
}

void ScrollView::GlideToPage(float seconds) {
    const float left = (Offset()[Axis()] - *m_pageOffset) * std::exp(-kReturnRate * seconds);
    const bool hasArrived = std::abs(left) < 0.1f;
    MoveTo(*m_pageOffset + (hasArrived ? 0 : left));
    if (hasArrived) m_pageOffset.reset();
}

void ScrollView::OnWheel(const PointerEvent& event) {
    if (m_snapsToPages) return;  // the wheel belongs to what is on the page
    SetOffset(Offset() - Vector2(event.delta.y * kWheelStep));
}

void ScrollView::OnLateUpdate() {
    if (!m_content) return;
    if (!m_finger) m_pageOffset ? GlideToPage(Clock::UnscaledStep()) : Coast(Clock::UnscaledStep());
    if (!m_scrollbar) return;
    const float range = Range()[Axis()], length = m_content->Extent()[Axis()];
    m_scrollbar->Show(Fraction(Offset()[Axis()], 0, range), 1 - Fraction(range, 0, length));
}

// A fling runs out. At an end it is caught, and what stands over comes back without a bounce.
void ScrollView::Coast(float seconds) {
    float& speed = m_velocity[Axis()];
    const float offset = Offset()[Axis()] + speed * seconds, over = Overshoot(offset);
    if (over == 0) {
        speed *= std::pow(m_deceleration, seconds);
        if (std::abs(speed) < kLeastSpeed) speed = 0;
        return MoveTo(offset);
    }
    const float kept = m_isElastic ? std::exp(-kReturnRate * seconds) : 0;
    const bool hasArrived = std::abs(over * kept) < 0.1f;
    speed *= hasArrived ? 0 : kept * kept;
    MoveTo(offset - over + (hasArrived ? 0 : over * kept));
}

}  // namespace torvex
