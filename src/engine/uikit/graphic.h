// Base of everything visible in the UI: images, texts and custom shapes.
#pragma once

#include "engine/uikit/drawing.h"
#include "engine/uikit/rectangle.h"

namespace torvex {

class Graphic : public UiComponent {
    REGISTERED(Graphic)
public:
    const Colour& Tint() const { return m_tint; }
    void SetTint(const Colour& tint);
    const Shared<Material>& GetMaterial() const { return m_material; }  // none for the UI's own
    void SetMaterial(const Shared<Material>& material);
    void SetRaycastTarget(bool takes) { m_raycastTarget = takes; }
    bool IsRaycastTarget() const { return m_raycastTarget; }
    // Whether a touch on this spot of its own space hits it.
    virtual bool IsHit(const Vector2& point) const;

    Ref<Rectangle> Place() const { return Find<Rectangle>(); }
    Ref<Canvas> GetCanvas() const;

    // How large it would like to be, in a row or when it fits its node to itself.
    virtual Vector2 PreferredSize(const Vector2& /*extent*/) { return Vector2(0); }
    virtual bool CanShrink() const { return false; }  // below that, when a row is too short
    // Fills the mesh with what stands in the area, in its own space.
    virtual void Draw(UiMesh& mesh, const Box& area, const UiPixels& pixels) = 0;

    // Its looks have changed.
    void Redraw() { m_isChanged = true; }
    void OnFieldsWritten() override { Redraw(); }
    void OnEnable() override { Redraw(); }

    void Join(Element& element) override { element.graphic = this; }

protected:
    Colour m_tint = Colour::kWhite;
    bool m_raycastTarget = false;  // stops touches, even when nothing here answers them

private:
    friend class CanvasTree;
    Shared<Material> m_material;
    bool m_isChanged = true;
};

// Changes the triangles of the graphic beside it. Several work in written order.
class MeshEffect : public UiComponent {
    REGISTERED(MeshEffect)
public:
    virtual void Change(UiMesh& mesh, const Box& area) = 0;
    void Redraw();  // its fields have changed
    void OnFieldsWritten() override { Redraw(); }
    void Join(Element& element) override { element.hasEffects = true; }
};

// A copy in another colour, a little aside, under the graphic.
class Shadow : public MeshEffect {
    REGISTERED(Shadow)
public:
    Colour m_colour{0, 0, 0, 0.5f};
    Vector2 m_offset{1, -1};
    void Change(UiMesh& mesh, const Box& area) override;
};

}  // namespace torvex
