/*
 * Three components that shape UI triangles. One image leaves out slices and leans by moving the
 * vertices of its finished mesh. The crop effect throws its graphic's mesh away and puts one box
 * there whose texture coordinates show a window of the picture; its late update works out where
 * the window rests and asks for a redraw when that changes, and the mesh change reads the stored
 * place later. The line renderer builds quads along its points.
 */
#include "engine/uikit/effects/image_effects.h"

#include "engine/app/display.h"
#include "engine/input/accelerometer.h"
#include "engine/uikit/canvas.h"

namespace torvex {

DESCRIBE(VantorImageAdvanced, VantorImage) {
    FIELDS(m_bL, m_mL, m_tL, m_bC, m_mC, m_tC, m_bR, m_mR, m_tR, m_skewX, m_skewY, m_positionAsUV1,
           m_scaleUV1, m_offsetUV1, m_skewUV1);
}
DESCRIBE(UICropAndParallax, MeshEffect) {
    ORDER(200);
    FIELDS(m_mode, m_amount, m_preserveAspect, m_xOffset, m_yOffset, m_horizontal, m_vertical,
           m_parallaxBoost, m_useGyroscope, m_xSensitivity, m_ySensitivity, m_damping);
}
DESCRIBE(NormalisedLineRenderer, Graphic) { FIELDS(Thickness, points); }

// ---------------------------------------------------------------- slices and skew

bool VantorImageAdvanced::*VantorImageAdvanced::SliceFlag(int index) {
    // The order has to match the slice numbers: 0 to 2 are the left column from the bottom up, so
    // 3 is the bottom of the middle column. Other numbers give a null member pointer, which both
    // callers test before they use it.
    constexpr bool Self::*kFlags[] = {&Self::m_bL, &Self::m_mL, &Self::m_tL, &Self::m_bC, &Self::m_mC,
                                      &Self::m_tC, &Self::m_bR, &Self::m_mR, &Self::m_tR};
    return index >= 0 && index < 9 ? kFlags[index] : nullptr;
}

bool VantorImageAdvanced::GetPolyMaskBit(int index) const {
    return SliceFlag(index) && this->*SliceFlag(index);
}

void VantorImageAdvanced::SetPolyMaskBit(int index, bool isDrawn) {
    if (SliceFlag(index)) this->*SliceFlag(index) = isDrawn;
    Redraw();
}

void VantorImageAdvanced::Draw(UiMesh& mesh, const Box& area, const UiPixels& pixels) {
    Image::Draw(mesh, area, pixels);
    if (area.Size().x <= 0 || area.Size().y <= 0) return;
    // Both shifts use the share from before the move, so they don't add to each other. With a
    // skewX of 10, a vertex at the top edge moves 10 to the right, one at half height 5 and one at
    // the bottom none. An area without width or height has returned above, as the share would
    // divide by zero.
    for (UiVertex& vertex : mesh.vertices) {
        const Vector2 share = (vertex.position - area.low) / area.Size();
        vertex.position += Vector2(share.y * m_skewX, share.x * m_skewY);
    }
    if (m_positionAsUV1) WritePositionAsUV1(mesh);
}

void VantorImageAdvanced::WritePositionAsUV1(UiMesh& mesh) const {
    const Ref<Canvas> canvas = GetCanvas();
    if (!canvas) return;
    const Vector2 place(canvas->GetNode()->ToLocal(GetNode()->Position()));
    for (UiVertex& vertex : mesh.vertices) {
        // With a scale of 0.01 and no offset, a vertex at 50 on the canvas gets 0.5 + 0.5 = 1, and
        // the canvas's origin gets 0.5. The skew below uses the second coordinate after its scale
        // and offset.
        vertex.uv1 = (vertex.position + place) * m_scaleUV1 + 0.5f - m_offsetUV1;
        vertex.uv1.x += vertex.uv1.y * m_skewUV1;
    }
}

// ---------------------------------------------------------------- crop and parallax

void UICropAndParallax::OnCreate() {
    const Ref<Image> image = Find<Image>();
    // An image needs a sprite, while a raw image only has to be there. This is decided once:
    // without it, neither the late update nor the mesh change does anything.
    m_isSetup = image ? image->GetSprite() != nullptr : Find<RawImage>() != nullptr;
    if (m_isSetup) return;
    Debug::LogError(this, image ? "Image has no sprite! Parallax disabled!"
                                : "UIParallax requires either an Image, RawImage or derived class!");
}

void UICropAndParallax::SetMode(CroppingMode mode) {
    m_mode = mode;
    Redraw();
}

void UICropAndParallax::OnLateUpdate() {
    if (!m_isSetup) return;
    const Vector2 position = WindowPosition();
    // The new place is stored and compared with the old one in one step, so a window at rest costs
    // no redraw.
    if (std::exchange(m_position, position) != position) Redraw();
}

// Call it once a frame: with the gyroscope on, each call moves the smoothed acceleration on by a
// frame's step.
Vector2 UICropAndParallax::WindowPosition() {
    Vector2 position(m_xOffset, m_yOffset);
    if (const Ref<Rectangle> rectangle = Find<Rectangle>(); rectangle && m_mode == CroppingMode::Parallax) {
        rectangle->Place();
        // On a display 1920 wide, half is 960. Without boost an element has to be 960 from the
        // centre to bring the window to its end; with a boost of 1, 48 is enough. The factor 0.95
        // keeps the travel above zero there. The two flags count as 0 or 1 and so switch an axis
        // off.
        const Vector2 half = Display::Size() / 2.0f, travel = half * (1 - 0.95f * m_parallaxBoost);
        position += (Vector2(GetNode()->Position()) - half) / travel * Vector2(m_horizontal, m_vertical);
    }
    // Clamped before the tilt is added too, so that an element far outside still answers at once
    // when the device tilts back.
    position = glm::clamp(position, -1.0f, 1.0f);
    if (!m_useGyroscope) return position;

    // A step of 0.02 s with a damping of 0.2 closes a tenth of the gap to the new reading. No
    // damping takes the reading as it is and avoids dividing by zero.
    const float share = m_damping > 0 ? Clamp01(Clock::UnscaledStep() / m_damping) : 1;
    m_acceleration = Lerp(m_acceleration, Normalised(Accelerometer::Acceleration), share);
    const Vector2 tilt = Vector2(m_acceleration) * Vector2(m_xSensitivity, m_ySensitivity);
    return glm::clamp(position + (m_amount < 0 ? -tilt : tilt), -1.0f, 1.0f);
}

// In pixels of the source, from its lower left corner.
Box UICropAndParallax::Window(const Vector2& source, const Vector2& element) const {
    const bool isCrop = m_mode == CroppingMode::Crop;
    // A negative amount takes nothing off in a crop, but counts by its size otherwise. The
    // source's sides limit it, so the size below can't turn negative.
    const float amount = std::min({isCrop && m_amount < 0 ? 0 : std::abs(m_amount), source.x, source.y});
    // A source of 200 by 100 with an amount of 10 gives 190 by 95. For a square element, the next
    // line then fits the largest square into that: 95 by 95.
    Vector2 size = glm::max(source * (1 - amount / source.x), Vector2(1));
    if (isCrop || m_preserveAspect) size = element * std::min(size.x / element.x, size.y / element.y);

    // For that square the margin is 105 by 5. A position of -1 puts the left edge at 0, 0 puts it
    // at 52.5, and 1 at 105, where the right edge meets the source's end.
    const Vector2 low = (source - size) * (m_position + 1.0f) / 2.0f;
    return {low, low + size};
}

// Only the texture coordinates change, so a moving window makes no sprites.
void UICropAndParallax::Change(UiMesh& mesh, const Box& area) {
    const bool isOff = m_mode == CroppingMode::None && !m_useGyroscope;
    if (!m_isSetup || isOff || !mesh.picture || area.Size().x <= 0 || area.Size().y <= 0) return;

    const Ref<Image> image = Find<Image>();
    const Vector4 whole = image ? image->GetSprite()->uv : Vector4(0, 0, 1, 1);
    // The lower edge is in w and the upper one in y. For a raw image the span is (1, -1), as the
    // second coordinate falls on the way up; hence the absolute value for the size in pixels.
    const Vector2 lowerLeft(whole.x, whole.w), span = Vector2(whole.z, whole.y) - lowerLeft;
    const Vector2 source = glm::abs(span) * Vector2(mesh.picture->Width(), mesh.picture->Height());
    const Box window = Window(source, area.Size());
    const Vector2 low = lowerLeft + span * window.low / source,
                  high = lowerLeft + span * window.high / source;

    // Nothing of the earlier mesh survives, slices and skew included, so the tint has to be given
    // again.
    mesh.vertices.clear();
    mesh.indices.clear();
    mesh.AddBox(area, {low.x, high.y, high.x, low.y}, PackColour(Find<Graphic>()->Tint()));
}

// ---------------------------------------------------------------- lines

void NormalisedLineRenderer::SetNormalisedPoints(std::vector<Vector2> newPoints) {
    points = std::move(newPoints);
    Redraw();
}

Vector3 NormalisedLineRenderer::RotatePointAroundPivot(const Vector3& point, const Vector3& pivot,
                                                       const Vector3& angles) {
    return pivot + FromEuler(angles) * (point - pivot);
}

// A quad for each segment, and one that closes the gap at each joint.
void NormalisedLineRenderer::Draw(UiMesh& mesh, const Box& area, const UiPixels&) {
    // The diagonal is stored in the member, so the getter returns it as well from then on.
    if (points.size() < 2) points = {{0, 0}, {1, 1}};
    const auto addQuad = [&](const std::array<Vector2, 4>& corners) {
        mesh.AddPlainBox({}, PackColour(m_tint));
        // Relies on the plain box having appended its four vertices last; only their positions are
        // replaced.
        for (size_t i = 0; i < 4; ++i) mesh.vertices[mesh.vertices.size() - 4 + i].position = corners[i];
    };

    Vector2 lastSide(0);
    for (size_t i = 1; i < points.size(); ++i) {
        const Vector2 start = area.At(points[i - 1]), end = area.At(points[i]);
        const float angle = Degrees(std::atan2(end.y - start.y, end.x - start.x));
        // Half the thickness, turned square to the segment: for a thickness of 2 it is (0, 1) on a
        // level line and (-1, 0) on one going up. The ends are already in the area's units, so a
        // stretched rectangle doesn't change the thickness.
        const Vector2 side(RotatePointAroundPivot({0, Thickness / 2, 0}, Vector3(0), {0, 0, angle}));
        // Its corners are the ends of both segments' sides around the shared point, in an order
        // that runs round the quad. The first segment has no joint before it.
        if (i > 1) addQuad({start + lastSide, start + side, start - lastSide, start - side});
        addQuad({start - side, start + side, end + side, end - side});
        lastSide = side;
    }
}

}  // namespace torvex
