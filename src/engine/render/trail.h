// A ribbon along the path of a moving node: a skid mark, a light streak.
#pragma once

#include "engine/render/effect.h"

namespace torvex {

// Follows its node, or takes its edges from whoever lays it. The material's picture runs to and fro along it.
class TrailRenderer : public EffectRenderer {
    REGISTERED(TrailRenderer)
public:
    NESTED_ENUM(Alignment, uint8_t, Flat, View)  // lies across the node's right axis, or faces each camera

    struct Edge {
        Vector3 middle{0};
        Vector3 across{0};  // from one rim to the other
        Colour colour;
        double born = 0;
    };

    bool m_isEmitting = true;  // it follows its node
    Alignment m_alignment = Alignment::Flat;
    float m_width = 0.25f;
    float m_spacing = 0.25f;  // metres from edge to edge, at least
    float m_lifetime = 0;     // seconds in which an edge fades and goes; 0 for ever
    int32_t m_maxEdges = 50;  // the oldest one makes room
    Colour m_colour;

    void AddEdge(const Vector3& middle, const Vector3& across, const Colour& colour);
    void FadeHead();  // the newest edge becomes clear, as the oldest one always is
    void SetOpacity(float opacity);
    void Clear();
    const std::vector<Edge>& Edges() const { return m_edges; }

    void OnCreate() override;
    void OnLateUpdate() override;
    void WriteQuads(std::vector<EffectVertex>& vertices) const override;
    Height GetHeight() const override {
        return m_alignment == Alignment::Flat ? Height::OnTheGround : Height::InTheAir;
    }

private:
    EffectVertex CornerOf(size_t edge, float side) const;

    std::vector<Edge> m_edges;  // the oldest first
    size_t m_dropped = 0;       // edges that are gone; the picture stays where it lies
    float m_opacity = 1;
};

}  // namespace torvex
