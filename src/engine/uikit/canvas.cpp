/*
 * Lays out trees of UI elements, finds what lies under a touch and gathers their drawings. g_tops
 * holds the active canvases without another above them; OnEnable, OnDisable and OnParentChanged
 * keep it up to date, and layout, touches and drawing walk it. LayoutNow runs in the Layout step
 * of a frame, and HitsAt lays out once more before it looks. Signs in the world are drawn and
 * touched through the same matrix from ToPixels, so both agree.
 */
#include "engine/uikit/canvas.h"

#include "engine/app/app.h"
#include "engine/app/display.h"
#include "engine/render/camera.h"
#include "engine/uikit/canvas_tree.h"
#include "engine/uikit/captured_ui.h"
#include "engine/uikit/glyph_atlas.h"
#include "engine/uikit/graphic.h"
#include "engine/uikit/group.h"
#include "engine/uikit/pointer.h"

namespace torvex {
namespace {

constexpr int kRoundsInFrame = 3;  // of layouts that ask for another one; the rest waits for the next frame

std::vector<Canvas*> g_tops;  // active ones

// Keeps the order of equal ones, and needs no memory.
template <class T, class Before>
void SortFew(std::vector<T>& items, const Before& isBefore) {
    // Insertion sort: the part before item is sorted, and rotate moves item behind those that are
    // equal or come earlier. In 1, 3, 2 the 2 goes to the second place and the 3 moves on by one.
    for (auto item = items.begin(); item != items.end(); ++item)
        std::rotate(std::upper_bound(items.begin(), item, *item, isBefore), item, item + 1);
}

// Front ones first; of equal ones, the newer.
const std::vector<Canvas*>& FrontToBack() {
    SortFew(g_tops, [](const Canvas* a, const Canvas* b) {
        return a->m_order != b->m_order ? a->m_order > b->m_order : a->Serial() > b->Serial();
    });
    // This is g_tops itself, sorted in place, so a caller that may change it meanwhile walks a
    // copy.
    return g_tops;
}

// In the space of a top canvas; none for a sign that isn't seen, or only from its edge.
std::optional<Vector2> SpotUnder(Canvas& canvas, const Vector2& pixel) {
    if (canvas.m_mode == Canvas::Mode::Screen) return canvas.Tree().FromScreen(pixel);
    const std::optional<Matrix4> toPixels = canvas.ToPixels();
    if (!toPixels) return std::nullopt;
    // Points of a sign have z = 0, so a pixel is axes * spot + offset, solved here for the spot.
    // With a scale of 2 and the offset (100, 50), the pixel (120, 70) gives (10, 10).
    const glm::mat2 axes(*toPixels);
    if (glm::determinant(axes) == 0) return std::nullopt;
    return glm::inverse(axes) * (pixel - Vector2((*toPixels)[3]));
}

// Of a canvas in the world. A sign is small, so the perspective at its pivot serves for all of it.
std::optional<Matrix4> ToPixelsOf(const Camera& camera, const Canvas& canvas) {
    const Node& node = *canvas.GetNode();
    // Bit n of the mask stands for layer n.
    if (!(camera.Mask() >> node.Layer() & 1)) return std::nullopt;
    const Matrix4 toClip = camera.Projection() * camera.WorldToCamera() * node.WorldMatrix();
    const Vector4& pivot = toClip[3];
    // Behind the camera w isn't positive, and the divisions below would mirror the sign or fail. A
    // z beyond w lies outside the near or far plane.
    if (pivot.w <= 0 || std::abs(pivot.z) > pivot.w) return std::nullopt;
    const Vector2 half = Display::Size() * 0.5f, spot = Vector2(pivot) / pivot.w;
    Matrix4 toPixels(1);
    // How far the pixel moves for one unit along the axis: the derivative of x / w at the pivot,
    // times half the display.
    for (int axis = 0; axis < 2; ++axis)
        toPixels[axis] = Vector4((Vector2(toClip[axis]) - spot * toClip[axis].w) / pivot.w * half, 0, 0);
    // Turns -1..1 into pixels: on a display 1920 wide, 0.5 gives 1.5 * 960 = 1440.
    toPixels[3] = Vector4((spot + 1.0f) * half, 0, 1);
    return toPixels;
}

}  // namespace

DESCRIBE(Canvas, UiComponent) {
    FIELDS(m_mode, m_order, m_overrideSorting, m_referenceResolution, m_scale, m_safeArea, m_worldCamera);
}

Canvas::Canvas() : m_tree(std::make_unique<CanvasTree>(*this)) {}
Canvas::~Canvas() = default;

// Goes up to the root instead of stopping at the first canvas, since they may be nested. One that
// is disabled counts as well; with none above, it is the canvas itself.
Ref<Canvas> Canvas::Top() const {
    Ref<Canvas> top = const_cast<Canvas*>(this);
    for (Ref<Node> node = GetNode()->Parent(); node; node = node->Parent())
        if (const Ref<Canvas> canvas = node->Find<Canvas>()) top = canvas;
    return top;
}
bool Canvas::IsTop() const { return Top() == Ref(this); }

void Canvas::OnEnable() {
    // The static makes the first canvas register the layout step, once for all of them.
    [[maybe_unused]] static const bool isListening = (App::On(FrameStep::Layout, 0, LayoutNow), true);
    Pointers::Listen();
    if (IsTop()) g_tops.push_back(this);
    NotifyCanvasChanged();
}
void Canvas::OnDisable() {
    std::erase(g_tops, this);
    NotifyCanvasChanged();
}

// Under its new parent it may have another canvas above it or none any longer, so it is taken out
// and judged again.
void Canvas::OnParentChanged() {
    std::erase(g_tops, this);
    if (IsActiveAndEnabled() && IsTop()) g_tops.push_back(this);
}

// Who sleeps while he isn't seen looks again, also where he is hidden now, as nobody wakes him when he is shown.
void Canvas::NotifyCanvasChanged() const {
    // Of those that take the event, this leaves out the enabled ones in an inactive node.
    for (const Ref<Component>& component : GetNode()->FindAllInChildren<Component>(Inactive::Too))
        if (component && component->Takes(kCanvasChanged) &&
            (component->IsActiveAndEnabled() || !component->IsEnabled()))
            Guard(component.Get(), "OnCanvasChanged", [&] { component->OnCanvasChanged(); });
}

// The smaller ratio counts, so that the whole reference area fits: 1920x1080 on a display of
// 2400x1080 without insets gives 1.25 and 1, so m_scale * 1. A reference of zero leaves just
// m_scale.
float Canvas::PixelsPerUnit() const {
    if (m_referenceResolution == Vector2(0)) return m_scale;
    const Vector4 insets = m_safeArea ? Display::SafeInsets() : Vector4(0);
    const Vector2 room = Display::Size() - Vector2(insets.x + insets.z, insets.y + insets.w);
    // At least 1, as a reference with one side of 0 would divide by zero.
    const Vector2 fit = room / glm::max(m_referenceResolution, Vector2(1));
    return std::min(fit.x, fit.y) * m_scale;
}

std::optional<Matrix4> Canvas::ToPixels() const {
    // PlaceOnScreen gives the node the middle of the display and the scale in pixels, so its
    // matrix leads to pixels already.
    if (m_mode == Mode::Screen) return GetNode()->WorldMatrix();
    if (!m_worldCamera || !m_worldCamera->IsActiveAndEnabled()) return std::nullopt;
    return ToPixelsOf(*m_worldCamera, *this);
}

Box Canvas::Area() const {
    if (m_mode == Mode::Screen) {
        // At 2 pixels per unit, 1920x1080 reaches from (-480, -270) to (480, 270). The insets' x
        // and y then come off the lower corner, z and w off the upper one.
        const Vector2 half = Display::Size() / PixelsPerUnit() * 0.5f;
        const Vector4 insets = SafeInsets();
        return {-half + Vector2(insets), half - Vector2(insets.z, insets.w)};
    }
    const Ref<Rectangle> rectangle = Find<Rectangle>();
    if (!rectangle) return {-kReference * 0.5f, kReference * 0.5f};
    // Measured from the pivot: (0.5, 0) with a size of 200x100 gives (-100, 0) to (100, 100).
    return {-rectangle->pivot * rectangle->size, (Vector2(1) - rectangle->pivot) * rectangle->size};
}

Vector4 Canvas::SafeInsets() const {
    return m_safeArea ? Display::SafeInsets() / PixelsPerUnit() : Vector4(0);
}

void Canvas::PlaceOnScreen() {
    if (m_mode == Mode::World) return;
    Node& node = *GetNode();
    const Vector3 middle(Display::Size() * 0.5f, 0), scale(PixelsPerUnit(), PixelsPerUnit(), 1);
    // Compared first, so that the node is touched only when the display or the scale has changed.
    if (node.Position() != middle) node.SetPosition(middle);
    if (node.LocalScale() != scale) node.SetLocalScale(scale);
}

void Canvas::LayoutNow() {
    for (int round = 0; round < kRoundsInFrame; ++round) {
        bool hasNews = false;
        // A callback may begin or end a canvas; the next round comes to any that this one has missed.
        for (size_t i = 0; i < g_tops.size(); ++i) {
            CanvasTree& tree = *g_tops[i]->m_tree;
            tree.Layout();
            // With |= each tree is notified, where || would skip the rest after the first news.
            hasNews |= tree.NotifyResized();
        }
        if (!hasNews) return;
    }
}

// ---------------------------------------------------------------- touches

std::vector<Canvas::Hit> Canvas::HitsAt(const Vector2& pixel) {
    struct Found {
        std::pair<bool, int> order;  // signs lie behind all that is on the screen
        Hit hit;
    };
    std::vector<Found> found;
    // A copy, so that a change to g_tops during the layout doesn't upset the loop.
    for (Canvas* canvas : std::vector(FrontToBack())) {
        canvas->m_tree->Layout();
        const std::optional<Vector2> under = SpotUnder(*canvas, pixel);
        if (!under) continue;
        const Vector2 spot = *under;
        const auto& elements = canvas->m_tree->Elements();
        // Backwards, so that of equal order the later element comes first; the stable sort below
        // keeps it so.
        for (auto element = elements.rbegin(); element != elements.rend(); ++element) {
            const Element::Looks& looks = element->looks;
            if (!element->graphic || !element->graphic->IsRaycastTarget() || !element->takesTouches ||
                !looks.isShown)
                continue;
            // An inverse without an x axis can't tell points apart, so such an element can't be
            // hit.
            if (!looks.clip.Holds(spot) || looks.toCanvas.Inverted().x == Vector2(0)) continue;
            if (!element->graphic->IsHit(looks.toCanvas.Inverted().Point(spot))) continue;
            // The layer's canvas may be one below the top, with an order of its own.
            const int order = canvas->m_tree->Layers()[static_cast<size_t>(element->layer)]->canvas->m_order;
            found.push_back(
                {{canvas->m_mode == Mode::Screen, order}, {element->graphic, element->isInteractable}});
        }
    }
    // The bool is compared first: (true, -5) comes before (false, 100).
    std::stable_sort(found.begin(), found.end(),
                     [](const Found& a, const Found& b) { return a.order > b.order; });
    std::vector<Hit> hits;
    for (const Found& one : found) hits.push_back(one.hit);
    return hits;
}

// The nearest group is asked first. One that isn't interactable ends the walk with false, one that
// ignores its parents ends it with true, and inactive ones are passed over.
bool Canvas::IsInteractable(const Node& node) {
    for (Ref<Node> at = const_cast<Node*>(&node); at; at = at->Parent()) {
        const Ref<CanvasGroup> group = at->Find<CanvasGroup>();
        if (!group || !group->IsActiveAndEnabled()) continue;
        if (!group->m_isInteractable) return false;
        if (group->m_ignoreParentGroups) return true;
    }
    return true;
}

// ---------------------------------------------------------------- drawing

namespace {

// Those that the function gives a place.
const std::vector<const UiDrawing*>& Draw(
    const std::function<std::optional<Matrix4>(const Canvas& canvas)>& toPixelsOf) {
    // Kept between calls to reuse their memory. DrawUi and DrawCapturedUi share them, so the next
    // call of either overwrites the list that was returned.
    static std::vector<const UiDrawing*> drawings;
    static std::vector<CanvasTree::Layer*> layers;
    const std::vector<Canvas*>& tops = FrontToBack();
    for (Canvas* canvas : tops) canvas->Tree().Draw();
    // After Clear the drawings made so far would use glyphs that are gone, so each tree is redrawn
    // whole. This happens once in a call, even if the atlas fills up again.
    if (GlyphAtlas::IsFull()) {
        // Keeps only what is seen now.
        GlyphAtlas::Clear();
        for (Canvas* canvas : tops) {
            canvas->Tree().RedrawAll();
            canvas->Tree().Draw();
        }
    }

    layers.clear();
    // Back to front, so that of layers with equal order those of the front canvas come last and
    // are drawn on top.
    for (auto canvas = tops.rbegin(); canvas != tops.rend(); ++canvas) {
        const std::optional<Matrix4> toPixels = toPixelsOf(**canvas);
        for (const auto& layer : (*canvas)->Tree().Layers()) {
            if (!toPixels || !layer->canvas || layer->drawing.indices.empty()) continue;
            layer->drawing.toWorld = *toPixels;
            layers.push_back(layer.get());
        }
    }
    SortFew(layers, [](const CanvasTree::Layer* a, const CanvasTree::Layer* b) {
        // False sorts before true, so the signs in the world come first and the screen's layers
        // lie over them.
        return std::pair(!a->drawing.isInWorld, a->order) < std::pair(!b->drawing.isInWorld, b->order);
    });
    drawings.clear();
    for (const CanvasTree::Layer* layer : layers) drawings.push_back(&layer->drawing);
    return drawings;
}

}  // namespace

const std::vector<const UiDrawing*>& DrawUi() { return Draw(&Canvas::ToPixels); }

const std::vector<const UiDrawing*>& DrawCapturedUi(const Camera& camera) {
    return Draw([&](const Canvas& canvas) {
        // Only signs bound to this very camera. Unlike ToPixels, it doesn't ask whether the camera
        // is active.
        const bool isCaptured = canvas.m_mode == Canvas::Mode::World && canvas.m_worldCamera.Get() == &camera;
        return isCaptured ? ToPixelsOf(camera, canvas) : std::nullopt;
    });
}

}  // namespace torvex
