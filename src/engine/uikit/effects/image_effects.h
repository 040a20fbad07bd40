// Images that are skewed or cut, and lines.
#pragma once

#include "engine/uikit/widgets/wrappers.h"

namespace torvex {

// Can leave out any of its nine slices, and lean.
class VantorImageAdvanced : public VantorImage {
    REGISTERED(VantorImageAdvanced)
public:
    // Slices count column by column from the left, each from the bottom up. Other numbers are off and stay so.
    bool GetPolyMaskBit(int index) const;
    void SetPolyMaskBit(int index, bool isDrawn);

    void Draw(UiMesh& mesh, const Box& area, const UiPixels& pixels) override;

protected:
    bool DrawsSlice(int index) const override { return GetPolyMaskBit(index); }

private:
    static bool VantorImageAdvanced::*SliceFlag(int index);
    void WritePositionAsUV1(UiMesh& mesh) const;

    bool m_bL = true, m_mL = true, m_tL = true, m_bC = true, m_mC = true, m_tC = true, m_bR = true,
         m_mR = true, m_tR = true;
    float m_skewX = 0, m_skewY = 0;  // how far the top edge moves to the right, and the right edge up

    // The second texture coordinates are then the place on the canvas, for a material whose pattern runs on from one
    // image to the next.
    bool m_positionAsUV1 = false;
    Vector2 m_scaleUV1{1, 1}, m_offsetUV1{0, 0};
    float m_skewUV1 = 0;  // share of the second coordinate that is added to the first
};

// Shows a window of the image or raw image beside it. The window can slide with the element's place on the screen and
// with the device's tilt.
class UICropAndParallax : public MeshEffect {
    REGISTERED(UICropAndParallax)
public:
    NESTED_ENUM(CroppingMode, int32_t, None = -1, Crop, Parallax)

    CroppingMode Mode() const { return m_mode; }
    void SetMode(CroppingMode mode);

    void OnCreate() override;
    void OnLateUpdate() override;
    void Change(UiMesh& mesh, const Box& area) override;

private:
    Vector2 WindowPosition();
    Box Window(const Vector2& source, const Vector2& element) const;

    CroppingMode m_mode = CroppingMode::Crop;
    float m_amount = 10;                 // texture pixels taken off the width; the height loses its share
    bool m_preserveAspect = true;        // the window has the element's proportions; a crop always has
    float m_xOffset = 0, m_yOffset = 0;  // where it rests: -1 at the left or lower edge, 1 at the other
    bool m_horizontal = true, m_vertical = true;
    float m_parallaxBoost = 0;  // towards 1, less travel sweeps the whole margin
    bool m_useGyroscope = false;
    float m_xSensitivity = 1, m_ySensitivity = 1;
    float m_damping = 0.2f;  // seconds

    bool m_isSetup = false;
    Vector2 m_position{0};
    Vector3 m_acceleration{0};
};

// A polyline through points given as fractions of its rectangle.
class NormalisedLineRenderer : public Graphic {
    REGISTERED(NormalisedLineRenderer)
public:
    const std::vector<Vector2>& NormalisedPoints() const { return points; }
    void SetNormalisedPoints(std::vector<Vector2> newPoints);  // fewer than two give the diagonal

    // The angles are in degrees, about x, y and z.
    static Vector3 RotatePointAroundPivot(const Vector3& point, const Vector3& pivot, const Vector3& angles);

    float Thickness = 2;

    void Draw(UiMesh& mesh, const Box& area, const UiPixels& pixels) override;

private:
    std::vector<Vector2> points;
};

}  // namespace torvex
