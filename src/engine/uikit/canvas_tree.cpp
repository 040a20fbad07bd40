/*
 * Flattens the nodes below a top canvas into one list, sizes and places them, and turns them into
 * triangles, one drawing for each layer. Layout() rebuilds the list when the UI version has
 * changed, measures and arranges one axis after the other, then resolves how each element is seen.
 * It marks the layers this touches and Draw() rebuilds only marked ones, so Layout() comes first.
 * A parent stands in the list before all that is below it: passes run forwards to hand things down
 * and backwards to gather sizes. NotifyResized() empties the list of resized nodes that Layout()
 * fills.
 */
#include "engine/uikit/canvas_tree.h"

#include "engine/app/display.h"
#include "engine/object/lifecycle.h"
#include "engine/uikit/glyph_atlas.h"
#include "engine/uikit/graphic.h"
#include "engine/uikit/group.h"
#include "engine/uikit/image.h"
#include "engine/uikit/layout.h"

namespace torvex {
namespace {

Affine FromNode(const Node& node) {
    const Vector3& scale = node.LocalScale();
    const Vector2 origin(node.LocalPosition());
    if (node.LocalRotation() == Quaternion(1, 0, 0, 0)) return {{scale.x, 0}, {0, scale.y}, origin};
    return {Vector2(node.LocalRotation() * Vector3(scale.x, 0, 0)),
            Vector2(node.LocalRotation() * Vector3(0, scale.y, 0)), origin};
}

// The upright box around the four moved corners. A turned area gets a larger one: a square of side
// 1, turned by 45 degrees, gives about 1.41 by 1.41.
Box Around(const Affine& place, const Box& area) {
    const Vector2 a = place.Point(area.low), b = place.Point({area.high.x, area.low.y});
    const Vector2 c = place.Point(area.high), d = place.Point({area.low.x, area.high.y});
    return {glm::min(glm::min(a, b), glm::min(c, d)), glm::max(glm::max(a, b), glm::max(c, d))};
}

UiBatch::Kind KindOf(const UiVertex& vertex) {
    return vertex.isGlyph == 0               ? UiBatch::Pictures
           : vertex.uv == GlyphAtlas::kSolid ? UiBatch::Colours
                                             : UiBatch::Glyphs;
}

// A draw call of their own takes as long as a few thousand pixels.
bool IsLarge(const Box& covered) {
    constexpr float kLarge = 2'000;  // units of the canvas, which has about a million
    const Vector2 size = covered.Size();
    // Two negative sides would multiply to a positive number, hence the look at x. 40 by 50 units
    // is not large yet, 50 by 41 is.
    return size.x > 0 && size.x * size.y > kLarge;
}

}  // namespace

// ---------------------------------------------------------------- the flat list

void CanvasTree::Collect() {
    m_elements.clear();
    Collect(*m_top.GetNode(), -1);
    // Read after the walk, so that whatever the walk itself does to the version, as by adding a
    // Rectangle, does not ask for another one.
    m_uiVersion = Lifecycle::UiVersion();
    for (const auto& layer : m_layers) layer->isChanged = true;

    // What is gone needs no triangles any more.
    std::vector<bool> isUsed(m_layers.size());
    // A layer without elements only loses its canvas. It keeps its slot, as elements name layers
    // by index, and LayerOf() hands the slot out again.
    for (const Element& element : m_elements) isUsed[static_cast<size_t>(element.layer)] = true;
    for (size_t i = 0; i < m_layers.size(); ++i)
        if (!isUsed[i]) m_layers[i]->canvas = nullptr;
}

void CanvasTree::Collect(Node& node, int parent) {
    const size_t index = m_elements.size();
    // This reference holds only until the first child is collected, since the list may then move
    // in memory. That is why the end is written through the index below.
    Element& element = m_elements.emplace_back();
    element.node = &node;
    element.parent = parent;
    for (Component* component : node.Components()) {
        if (!component->Takes(Component::kIsUiComponent)) continue;
        // True for every canvas, also an enabled one. A disabled canvas has to join as well, or
        // LooksOf() could not tell that all below it is hidden.
        const bool isHiddenCanvas = &component->GetType() == &Canvas::StaticType();
        if (component->IsActiveAndEnabled() || isHiddenCanvas)
            static_cast<UiComponent*>(component)->Join(element);
    }
    // The later passes use the rectangle without asking. It is added after the loop, which walks
    // the node's components.
    if (!element.rectangle) element.rectangle = node.Add<Rectangle>().Get();
    if (parent < 0)
        element.layer = LayerOf(m_top);
    else if (element.canvas && element.canvas->m_overrideSorting)
        element.layer = LayerOf(*element.canvas);
    else
        element.layer = m_elements[static_cast<size_t>(parent)].layer;

    for (int i = 0; i < node.ChildCount(); ++i)
        if (const Ref<Node> child = node.Child(i); child->IsActive())
            Collect(*child, static_cast<int>(index));
    // One past the last element below this one. A node at 3 with two leaves has them at 4 and 5
    // and ends at 6; a leaf ends right behind itself.
    m_elements[index].end = static_cast<int>(m_elements.size());
}

// Looks through all layers for the canvas before it takes the first free slot; otherwise a canvas
// behind a free slot would get a second layer.
int CanvasTree::LayerOf(Canvas& canvas) {
    size_t free = m_layers.size();
    for (size_t i = 0; i < m_layers.size(); ++i) {
        if (m_layers[i]->canvas == &canvas) return static_cast<int>(i);
        if (!m_layers[i]->canvas) free = std::min(free, i);
    }
    if (free == m_layers.size()) m_layers.push_back(std::make_unique<Layer>());
    m_layers[free]->canvas = &canvas;
    return static_cast<int>(free);
}

// Steps from child to child by jumping over what is below each: with 3 ending at 9 and 4 ending at
// 7, the children of 3 are 4 and 7. The pointers go into the list itself, so they die with the
// next Collect().
const std::vector<Element*>& CanvasTree::ChildrenOf(int index) {
    m_children.clear();
    for (int i = index + 1; i < m_elements[static_cast<size_t>(index)].end;
         i = m_elements[static_cast<size_t>(i)].end) {
        Element& child = m_elements[static_cast<size_t>(i)];
        if (!child.item || !child.item->m_ignoreLayout) m_children.push_back(&child);
    }
    return m_children;
}

// ---------------------------------------------------------------- layout

void CanvasTree::Layout() {
    if (m_uiVersion != Lifecycle::UiVersion()) Collect();
    m_top.PlaceOnScreen();
    if (m_pixels != m_top.PixelsPerUnit()) RedrawAll();  // letters are made for this size
    m_pixels = m_top.PixelsPerUnit();

    bool isMeasured = false;
    // Only what fits itself or stands in a layout needs a wanted size. Without such elements the
    // whole measuring is left out.
    for (Element& element : m_elements) {
        const Element* parent =
            element.parent < 0 ? nullptr : &m_elements[static_cast<size_t>(element.parent)];
        element.isMeasured = element.fit || (parent && parent->layout);
        isMeasured |= element.isMeasured;
    }
    // Widths are settled before heights are measured, because a graphic's preferred height may
    // depend on the width it got, as with wrapped text.
    for (int axis = 0; axis < 2; ++axis) {
        if (isMeasured) Measure(axis);
        Arrange(axis);
    }
    Resolve();
}

// Children before parents: how large everything wants to be.
void CanvasTree::Measure(int axis) {
    for (int i = static_cast<int>(m_elements.size()) - 1; i >= 0; --i) {
        Element& element = m_elements[static_cast<size_t>(i)];
        if (!element.isMeasured) continue;
        float& least = element.least[axis];
        float& wanted = element.wanted[axis];
        least = wanted = element.grow[axis] = 0;
        if (element.layout) {
            element.layout->Measure(element, ChildrenOf(i), axis);
        } else if (element.graphic) {
            wanted = element.graphic->PreferredSize(element.area.Size())[axis];
            least = element.graphic->CanShrink() ? 0 : wanted;
        }
        // A size of its own beats what the graphic or layout asked for, unless the element fits
        // itself. Only a width can grow: with 100 of its own and 140 wanted, m_growsToFit gives
        // 140, but 100 stays the least.
        if (const float own = element.rectangle->size[axis]; own > 0 && !element.fit) {
            const bool growsToFit = axis == 0 && element.item && element.item->m_growsToFit;
            least = own;
            wanted = growsToFit ? std::max(wanted, own) : own;
        }
        if (element.item) {
            // Below 0 means not set; 0 is a real value. The wanted size never ends up under the
            // least: with an own size of 100, a preferred 50 still gives 100, unless m_minSize is
            // set to 50 or less.
            if (element.item->m_minSize[axis] >= 0) least = element.item->m_minSize[axis];
            if (element.item->m_preferredSize[axis] >= 0) wanted = element.item->m_preferredSize[axis];
            wanted = std::max(wanted, least);
            element.grow[axis] = element.item->m_grow[axis];
        }
    }
}

// Parents before children: how large everything is.
void CanvasTree::Arrange(int axis) {
    const auto slot = static_cast<size_t>(axis);
    for (size_t i = 0; i < m_elements.size(); ++i) {
        Element& element = m_elements[i];
        Rectangle& rectangle = *element.rectangle;
        if (element.parent < 0) {
            element.area = m_top.Area();
        } else {
            const Element& parent = m_elements[static_cast<size_t>(element.parent)];
            const bool isGiven = parent.layout && !(element.item && element.item->m_ignoreLayout);
            // A parent with a layout has already had its turn in this loop and decides for its
            // children. For all others the given values are cleared, so that none stay behind from
            // an earlier layout; then a fit may set the size on this axis.
            if (!isGiven) {
                rectangle.m_givenLow[slot] = rectangle.m_givenSize[slot] = std::nullopt;
                if (element.fit && (axis == 0 ? element.fit->m_width : element.fit->m_height))
                    rectangle.m_givenSize[slot] = element.wanted[axis];
            }
            element.area = rectangle.AreaIn(parent.area);
        }
        // Comes after the element's own area is known, for that is the space to share out, and
        // before the loop reaches the children.
        if (element.layout) element.layout->Arrange(element, ChildrenOf(static_cast<int>(i)), axis);
    }
}

void CanvasTree::Resolve() {
    for (size_t i = 0; i < m_elements.size(); ++i) {
        Element& element = m_elements[i];
        Rectangle& rectangle = *element.rectangle;
        if (element.parent >= 0) rectangle.PlaceIn(m_elements[static_cast<size_t>(element.parent)].area);

        const Element::Looks looks = LooksOf(static_cast<int>(i));
        Layer& layer = *m_layers[static_cast<size_t>(element.layer)];
        if (looks != element.looks) {
            element.looks = looks;
            layer.isChanged = true;
        }
        // The flag is taken back even if the looks have already marked the layer, so one change
        // does not cause a second redraw in the next frame.
        if (element.graphic && std::exchange(element.graphic->m_isChanged, false)) layer.isChanged = true;

        const Vector2 extent = element.area.Size();
        // Only the size counts here. An element that merely moves is not queued.
        if (rectangle.m_toldExtent == extent) continue;
        rectangle.m_toldExtent = extent;
        m_resized.push_back(element.node);
    }
}

// Looks go down from parent to child, so the parent's must be up to date already. Whether it takes
// touches is kept on the element and not in the looks: a change there needs no new triangles.
Element::Looks CanvasTree::LooksOf(int index) {
    Element& element = m_elements[static_cast<size_t>(index)];
    Element::Looks looks;
    looks.area = element.area;
    element.takesTouches = element.isInteractable = true;
    if (element.parent < 0) {
        looks.clip = {Vector2(-1e6f), Vector2(1e6f)};
    } else {
        const Element& parent = m_elements[static_cast<size_t>(element.parent)];
        const Affine place = FromNode(*element.node);
        looks = parent.looks;
        looks.area = element.area;
        looks.toCanvas = parent.looks.toCanvas * place;
        element.takesTouches = parent.takesTouches;
        element.isInteractable = parent.isInteractable;
    }

    if (const CanvasGroup* group = element.group) {
        // Cuts off the alpha and touch settings from above, but not the clip, the picture mask or
        // a hidden canvas. Otherwise alphas multiply: 0.5 within 0.5 is seen at 0.25.
        if (group->m_ignoreParentGroups) {
            looks.alpha = 1;
            element.takesTouches = element.isInteractable = true;
        }
        looks.alpha *= group->m_alpha;
        element.takesTouches &= group->m_blocksRaycasts;
        element.isInteractable &= group->m_isInteractable;
    }
    // Nothing further down sets this back to true, so an enabled canvas below a disabled one stays
    // hidden, too.
    if (element.canvas && !element.canvas->IsActiveAndEnabled()) looks.isShown = false;
    if (const Mask* mask = element.mask) {
        if (mask->m_shape == Mask::Shape::Picture) {
            looks.pictureMask = index;
        } else {
            // Left, bottom, right, top: an area from 0 to 100 across with 10 on the left and 20 on
            // the right cuts at 10 and 80. The clip can only shrink on the way down, while a mask
            // without a radius keeps the one from above.
            const Vector4& padding = mask->m_padding;
            const Box inner{element.area.low + Vector2(padding),
                            element.area.high - Vector2(padding.z, padding.w)};
            looks.clip = looks.clip.Common(Around(looks.toCanvas, inner));
            if (mask->m_radius > 0) looks.clipRadius = mask->m_radius;
        }
    }
    return looks;
}

bool CanvasTree::NotifyResized() {
    // Taken out first, since a handler may cause another layout that fills m_resized anew. A
    // handler may also destroy nodes or components that are still to come, hence the checks in the
    // loops.
    const std::vector<Ref<Node>> resized = std::exchange(m_resized, {});
    for (const Ref<Node>& node : resized) {
        if (!node) continue;
        for (const Ref<Component>& component : node->FindAll<Component>())
            if (component && component->Takes(Component::kRectangleResized))
                Guard(component.Get(), "OnRectangleResized", [&] { component->OnRectangleResized(); });
    }
    return !resized.empty();
}

Vector2 CanvasTree::FromScreen(const Vector2& pixel) const {
    return Vector2(m_top.GetNode()->ToLocal({pixel, 0}));
}

// ---------------------------------------------------------------- triangles

void CanvasTree::RedrawAll() {
    for (const auto& layer : m_layers) layer->isChanged = true;
}

void CanvasTree::Draw() {
    // Shared by all trees, so that two rebuilt drawings never carry the same number.
    static uint64_t versions = 0;
    for (size_t i = 0; i < m_layers.size(); ++i) {
        Layer& layer = *m_layers[i];
        if (!layer.canvas) continue;
        UiDrawing& drawing = layer.drawing;
        // Order and mode are taken over each time, so a change of either needs no new triangles.
        layer.order = layer.canvas->m_order;
        drawing.isInWorld = m_top.m_mode == Canvas::Mode::World;
        if (!std::exchange(layer.isChanged, false)) continue;

        drawing.vertices.clear();
        drawing.indices.clear();
        drawing.runs.clear();
        drawing.graphics.clear();
        drawing.version = ++versions;
        for (size_t e = 0; e < m_elements.size(); ++e)
            if (m_elements[e].layer == static_cast<int>(i) && m_elements[e].graphic)
                Append(drawing, static_cast<int>(e));
        m_batcher.MoveTo(drawing);
    }
}

void CanvasTree::Append(UiDrawing& drawing, int index) {
    const Element& element = m_elements[static_cast<size_t>(index)];
    const Element::Looks& looks = element.looks;
    if (!looks.isShown || looks.alpha <= 0 || element.graphic->Tint().a <= 0) return;
    const bool isMask = element.mask && element.mask->m_shape == Mask::Shape::Picture;
    // A mask that is not shown still cuts what is below it: BatchFor() reads its picture from the
    // element, not from drawn triangles.
    if (isMask && !element.mask->m_showMaskGraphic) return;
    // Texts and effects may stand over their edge; what is far outside is left out.
    const Vector2 margin = looks.area.Size() * 0.5f + Vector2(16);
    // An area of 100 by 20 gets a margin of 66 and 26 on each side.
    if (!Around(looks.toCanvas, {looks.area.low - margin, looks.area.high + margin}).Overlaps(looks.clip))
        return;

    m_mesh.Clear();
    m_mesh.material = element.graphic->GetMaterial();
    Guard(element.graphic, "Draw", [&] {
        element.graphic->Draw(m_mesh, looks.area, PixelsOf(looks));
        if (!element.hasEffects) return;
        for (const Ref<MeshEffect>& effect : element.node->FindAll<MeshEffect>())
            if (effect->IsActiveAndEnabled()) effect->Change(m_mesh, looks.area);
    });
    if (m_mesh.indices.empty()) return;

    const auto offset = static_cast<uint32_t>(drawing.vertices.size());
    for (UiVertex vertex : m_mesh.vertices) {
        vertex.position = looks.toCanvas.Point(vertex.position);
        Box clip = looks.clip;
        // All zeros stand for no clip of the graphic's own. Any other is in the element's space
        // and has to be brought into that of the canvas first.
        if (vertex.clip != Vector4(0))  // the graphic cuts itself, too
            clip =
                clip.Common(Around(looks.toCanvas, {Vector2(vertex.clip), {vertex.clip.z, vertex.clip.w}}));
        vertex.clip = {clip.low, clip.high};
        vertex.clipRadius = looks.clipRadius;
        // Alpha sits in the top eight bits: 200 under a group of 0.5 becomes 100. The limit of 1
        // keeps a group alpha above that from overflowing them.
        const float alpha = static_cast<float>(vertex.colour >> 24) * std::min(looks.alpha, 1.0f);
        vertex.colour = (vertex.colour & 0xffffff) | static_cast<uint32_t>(std::lround(alpha)) << 24;
        drawing.vertices.push_back(vertex);
    }

    const auto& parent = m_elements[static_cast<size_t>(std::max(element.parent, 0))];
    // A mask does not cut its own graphic; that one obeys the mask above it.
    const UiBatch batch = BatchFor(isMask ? parent.looks.pictureMask : looks.pictureMask);
    for (uint32_t& index : m_mesh.indices) index += offset;
    // Each call takes at least the first triangle, so the loop comes to an end.
    for (std::span<const uint32_t> left = m_mesh.indices; !left.empty();)
        left = left.subspan(AppendOneKind(drawing, *element.graphic, batch, left));
}

// The first triangles, as many as are of one kind.
size_t CanvasTree::AppendOneKind(const UiDrawing& drawing, const Graphic& graphic, UiBatch batch,
                                 std::span<const uint32_t> indices) {
    const UiBatch::Kind kind = KindOf(drawing.vertices[indices[0]]);
    Box covered{Vector2(1e6f), Vector2(-1e6f)};
    bool isClipped = false;
    size_t count = 0;
    for (; count < indices.size(); ++count) {
        const UiVertex& vertex = drawing.vertices[indices[count]];
        // Asked only at the first corner, so a run never splits a triangle.
        if (count % 3 == 0 && KindOf(vertex) != kind) break;
        // The box is drawn in by the radius on all sides, so that anything near a round corner
        // counts as clipped: with a clip from 0 to 100 and a radius of 10, only 10 to 90 goes
        // without.
        const Vector2 low = Vector2(vertex.clip) + vertex.clipRadius,
                      high = Vector2(vertex.clip.z, vertex.clip.w) - vertex.clipRadius;
        isClipped |= glm::clamp(vertex.position, low, high) != vertex.position;
        covered = {glm::min(covered.low, vertex.position), glm::max(covered.high, vertex.position)};
    }
    const Vector4& clip = drawing.vertices[indices[0]].clip;
    covered = covered.Common({Vector2(clip), {clip.z, clip.w}});
    // Nothing of it can be seen, but the count still goes back so that the caller moves past these
    // triangles.
    if (covered.low.x >= covered.high.x || covered.low.y >= covered.high.y) return count;

    // A small plain area goes along as a glyph, which it can as its uv is a spot of the glyph
    // atlas; this saves a draw call.
    batch.kinds = kind == UiBatch::Colours && !IsLarge(covered) ? UiBatch::Glyphs : kind;
    if (isClipped) batch.kinds |= UiBatch::Clipped;
    if (kind != UiBatch::Pictures && !batch.material) batch.picture = nullptr;
    m_batcher.Add(graphic, batch, covered, indices.first(count));
    return count;
}

// Letters are drawn as large as they are seen. While something grows or shrinks a little, they only stretch.
UiPixels CanvasTree::PixelsOf(const Element::Looks& looks) const {
    const float scale = glm::length(looks.toCanvas.x);
    // Away from 1 it goes to the nearest power of two: 3 gives 4, and 0.3 gives 0.25. The floor of
    // 0.01 keeps the logarithm finite at scale 0.
    const float step =
        scale > 0.7f && scale < 1.4f ? 1 : std::exp2(std::round(std::log2(std::max(scale, 0.01f))));
    UiPixels pixels{m_pixels * step, std::nullopt};
    const bool isStraight = looks.toCanvas.x == Vector2(1, 0) && looks.toCanvas.y == Vector2(0, 1);
    // Only what is neither turned nor scaled gets a pixel origin. On a display of 800 by 600 with
    // 2 pixels a unit, (10, -5) lies at (420, 290).
    if (isStraight && m_top.m_mode == Canvas::Mode::Screen)
        pixels.origin = Display::Size() * 0.5f + looks.toCanvas.origin * m_pixels;
    return pixels;
}

UiBatch CanvasTree::BatchFor(int mask) const {
    UiBatch run;
    run.picture = m_mesh.picture;
    run.material = m_mesh.material;
    if (mask < 0) return run;
    const Element& cutter = m_elements[static_cast<size_t>(mask)];
    const auto* image = dynamic_cast<const Image*>(cutter.graphic);
    const Shared<Sprite> sprite = image ? image->GetSprite() : nullptr;
    // A mask without an image, sprite or texture cuts nothing.
    if (!sprite || !sprite->texture) return run;
    const Vector2 extent = glm::max(cutter.area.Size(), Vector2(1e-3f));
    // From the mask's area to 0..1: with its low edge at 20 and a width of 200, 120 becomes 0.5.
    // The vertices are in canvas space by now, so toMask first goes back into the mask's own
    // space.
    const Affine toShare{{1 / extent.x, 0}, {0, 1 / extent.y}, -cutter.area.low / extent};
    run.mask = sprite->texture.Get();
    run.toMask = toShare * cutter.looks.toCanvas.Inverted();
    run.maskUv = sprite->uv;
    return run;
}

}  // namespace torvex
