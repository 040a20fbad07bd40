/*
 * Measures a screen as it is laid out and drawn at this moment and returns a line of text for each
 * problem found. Texts and controls are checked one by one first. Unless the screen is one for
 * developers, the draw lists of the UI are then split into letters and the patches behind them to
 * work out contrasts, and the elements that take touches are gathered into zones to compare sizes
 * and distances. The painting works in pixels and the touch zones in millimetres, so a box from
 * one can't be compared with a box from the other.
 */
#include "tools/screen_problems.h"

#include <regex>
#include <set>

#include "engine/animation/animator.h"
#include "engine/app/display.h"
#include "engine/uikit/canvas.h"
#include "engine/uikit/canvas_tree.h"
#include "engine/uikit/control.h"
#include "engine/uikit/glyph_atlas.h"
#include "engine/uikit/group.h"
#include "engine/uikit/screens/screen_base.h"
#include "engine/uikit/scroll_view.h"
#include "engine/uikit/widgets/hit_zone.h"
#include "engine/uikit/widgets/vantor_text.h"
#include "game/cars/car_inputs_local.h"
#include "ui/race/driving_controls.h"

namespace torvex::game {
namespace {

using Problems = std::vector<std::string>;

// The diagonal is taken as 152.4 mm whatever the display. At 1560 x 720 it has about 1718 pixels,
// which gives 0.089 mm for a pixel.
float MillimetresPerPixel() {
    constexpr float kDiagonal = 6 * 25.4f;
    return kDiagonal / glm::length(Display::Size());
}

// ---------------------------------------------------------------- texts

std::string Quote(const Label& label) { return label.GetNode()->Path() + " \"" + label.GetText() + "\""; }

void CheckText(Label& label, Problems& problems) {
    // Matches placeholders such as "{0}" or "{1:F2}", and capitals joined by underscores such as
    // "MENU_TITLE". A single word in capitals has no underscore and passes.
    static const std::regex kRawText(R"(\{\d[^}]*\}|\b[A-Z][A-Z0-9]+(_[A-Z0-9]+)+\b)");
    const auto* localised = dynamic_cast<const VantorText*>(&label);
    if (std::regex_search(label.GetText(), kRawText))
        problems.push_back(Quote(label) + " shows a key or placeholder");
    // An empty text counts only for a localised label. For a label of another kind the cast gives
    // null, and this check is skipped.
    if (localised && localised->IsLocalised() && label.GetText().empty())
        problems.push_back(Quote(label) + " has no text in this language");
    if (label.Overflows()) problems.push_back(Quote(label) + " leaves its box");
}

// ---------------------------------------------------------------- colours of texts

// What is drawn behind the texts, in pixels. Letters don't count.
struct Patch {
    // One triangle. The same index means the same vertex in corners, uv and colours.
    std::array<Vector2, 3> corners, uv;
    std::array<Colour, 3> colours;
    // The bounds are already cut to the clip area, so a pixel inside them needs no second test
    // against clip.
    Box bounds, clip;
    const Texture* picture = nullptr;  // none for a plain colour
    bool isScene = false;              // what a camera has drawn: nobody knows it here
    // It counts on from one drawing to the next, so a higher number is drawn later.
    size_t order = 0;                  // of its graphic
};

// The colour under a spot, as far as it is known: the rest is the scene, which may be light or dark.
struct Ground {
    Colour colour = Colour::kClear;  // alpha multiplied in
    // The share of the scene that still shows through: 1 before anything is drawn, 0 behind an
    // opaque patch.
    float scene = 1;

    // Lays one more patch on top. White with alpha 0.25 over the bare scene leaves a colour of
    // 0.25 and a scene of 0.75. A patch that shows the scene adds its alpha to that share and
    // nothing to the colour, so the known and unknown parts still add up to 1.
    void Add(const Colour& over, bool isScene) {
        const float rest = 1 - over.a, share = isScene ? 0 : over.a;
        colour = {colour.r * rest + over.r * share, colour.g * rest + over.g * share,
                  colour.b * rest + over.b * share, 1};
        scene = scene * rest + (isScene ? over.a : 0);
    }
    // Fills the unknown part with a grey of the given light. A colour of 0.25 with a scene of 0.75
    // becomes 0.25 for a black scene and 1 for a white one.
    Colour Before(float sceneLight) const {
        const float light = scene * sceneLight;
        return {colour.r + light, colour.g + light, colour.b + light, 1};
    }
};

struct Letter {
    Box place;  // pixels
    Colour colour;
    size_t order = 0;
};

struct Legibility {
    // Higher than any real ratio, which ends at 21, so the first one measured replaces it.
    float contrast = 100;
    Colour letter, ground;
};

// Red is in the lowest byte and alpha in the highest: 0x80FFFFFF is white with an alpha of 128 /
// 255, about 0.5.
Colour Unpack(uint32_t colour) {
    const auto part = [colour](int shift) { return static_cast<float>(colour >> shift & 255) / 255; };
    return {part(0), part(8), part(16), part(24)};
}

Colour PixelOf(const Texture& picture, const Vector2& uv) {
    const Pixels& pixels = picture.GetPixels();
    // Wraps round like a repeating texture: 1.25 and -0.75 both read at a quarter of the size. The
    // clamp is for a share that rounds up to exactly 1, which would index one past the end.
    const auto at = [](float share, int size) {
        return std::clamp(static_cast<int>((share - std::floor(share)) * static_cast<float>(size)), 0,
                          size - 1);
    };
    const uint8_t* bytes = pixels.At(at(uv.x, pixels.width), at(uv.y, pixels.height));
    return {bytes[0] / 255.0f, bytes[1] / 255.0f, bytes[2] / 255.0f, bytes[3] / 255.0f};
}

// The relative luminance of WCAG: sRGB values are made linear before they are weighted. White
// gives 1, but a grey of 0.5 only about 0.21.
float Luminance(const Colour& colour) {
    const auto linear = [](float value) {
        return value <= 0.04045f ? value / 12.92f : std::pow((value + 0.055f) / 1.055f, 2.4f);
    };
    return 0.2126f * linear(colour.r) + 0.7152f * linear(colour.g) + 0.0722f * linear(colour.b);
}

float Contrast(const Colour& a, const Colour& b) {
    // With a list, minmax returns copies. The form with two arguments returns references, which
    // would be left pointing at temporaries here. Black on white gives 1.05 / 0.05 = 21, and equal
    // colours give 1.
    const auto [dark, light] = std::minmax({Luminance(a), Luminance(b)});
    return (light + 0.05f) / (dark + 0.05f);
}

// Holds the UI as it was drawn when the object was made; the queries only read from it. It keeps
// bare pointers to graphics and textures, so it must not outlive them.
class Painting {
public:
    explicit Painting(const VantorScreenBase& screen);

    // Of the letter that is hardest to read; none for a text that shows nothing, or stands on the scene itself.
    std::optional<Legibility> LegibilityOf(const Label& label) const;

private:
    void AddRun(const UiDrawing& drawing, const UiBatch& run, size_t firstGraphic);
    // This filters only the patches. Letters are kept whoever they belong to.
    bool IsGround(const Graphic& graphic) const { return !m_only || graphic.GetNode()->IsChildOf(*m_only); }
    Ground GroundAt(const Vector2& pixel, size_t order) const;
    std::optional<Legibility> LegibilityOf(const Letter& letter) const;

    Ref<Node> m_only;  // an overlay that is shown alone: what it usually lies on isn't there
    // GroundAt blends these from back to front and stops at the first one with too high an order,
    // so they have to stay sorted by order.
    std::vector<Patch> m_patches;
    std::unordered_map<const Graphic*, std::vector<Letter>> m_letters;
};

Painting::Painting(const VantorScreenBase& screen) {
    if (screen.IsOverlay()) m_only = screen.GetNode();
    size_t order = 0;
    for (const UiDrawing* drawing : DrawUi()) {
        for (const UiBatch& run : drawing->runs) AddRun(*drawing, run, order);
        // Graphics are numbered from 0 within a drawing, so the next drawing starts after all
        // those before it.
        order += drawing->graphics.size();
    }
}

void Painting::AddRun(const UiDrawing& drawing, const UiBatch& run, size_t firstGraphic) {
    for (uint32_t corner = run.first; corner < run.first + run.count; corner += 3) {
        // The graphics are sorted by the index at which their triangles begin. The first one that
        // begins after this corner is found, and the one before it owns the triangle: with
        // beginnings at 0, 6 and 18, corner 9 belongs to the second. Where several begin at the
        // same index, the last is taken, since the others have drawn nothing. The first graphic
        // must not begin after the corner, or there is none to step back to.
        const auto after = std::ranges::upper_bound(drawing.graphics, corner, {},
                                                    &std::pair<const Graphic*, uint32_t>::second);
        const auto graphic = std::prev(after);
        const size_t order = firstGraphic + static_cast<size_t>(graphic - drawing.graphics.begin());

        Patch patch;
        patch.order = order;
        const UiVertex& first = drawing.vertices[drawing.indices[corner]];
        const auto toPixels = [&](const Vector2& spot) {
            return Vector2(drawing.toWorld * Vector4(spot, 0, 1));
        };
        // Inside out, so that the first corner sets both ends.
        patch.bounds = {Vector2(1e9f), Vector2(-1e9f)};
        for (size_t i = 0; i < 3; ++i) {
            const UiVertex& vertex = drawing.vertices[drawing.indices[corner + i]];
            patch.corners[i] = toPixels(vertex.position);
            patch.uv[i] = vertex.uv;
            patch.colours[i] = Unpack(vertex.colour);
            patch.bounds = {glm::min(patch.bounds.low, patch.corners[i]),
                            glm::max(patch.bounds.high, patch.corners[i])};
        }
        // The vertices carry their clip area as low x, low y, high x and high y, in the units of
        // the drawing. The first vertex speaks for the whole triangle.
        patch.clip = {toPixels(Vector2(first.clip)), toPixels({first.clip.z, first.clip.w})};
        patch.bounds = patch.bounds.Common(patch.clip);
        const bool isSeen =
            std::ranges::any_of(patch.colours, [](const Colour& colour) { return colour.a > 0; });
        // What is clipped away or transparent at all three corners neither hides anything nor can
        // be read. The alpha of the picture isn't known yet at this point.
        if (patch.bounds.Size().x <= 0 || patch.bounds.Size().y <= 0 || !isSeen) continue;

        // A vertex that is marked as a glyph but points at the solid spot of the atlas draws a
        // plain area. It counts as ground, with nothing but its vertex colours.
        const bool isPlain = first.isGlyph > 0 && first.uv == GlyphAtlas::kSolid;
        if (first.isGlyph > 0 && !isPlain) {
            // This is done for one triangle at a time, so a letter made of two triangles has two
            // entries. The colour of the first corner stands for the whole letter.
            m_letters[graphic->first].push_back({patch.bounds, patch.colours[0], order});
            continue;
        }
        if (!IsGround(*graphic->first)) continue;
        if (!isPlain) patch.picture = run.picture.Get();
        patch.isScene = patch.picture && dynamic_cast<const RenderTexture*>(patch.picture);
        m_patches.push_back(patch);
    }
}

Ground Painting::GroundAt(const Vector2& pixel, size_t order) const {
    Ground ground;
    for (const Patch& patch : m_patches) {
        // Only what is drawn before the letter's own graphic lies behind it. Patches of the same
        // graphic are left out too.
        if (patch.order >= order) break;
        if (!patch.bounds.Holds(pixel)) continue;
        const auto& [a, b, c] = patch.corners;
        const auto cross = [](const Vector2& u, const Vector2& v) { return u.x * v.y - u.y * v.x; };
        // Twice the area, with a sign. Since both shares are divided by it, they come out positive
        // inside the triangle whichever way its corners run. A flat triangle would divide by 0,
        // and the test below drops it before the shares are used.
        const float area = cross(b - a, c - a);
        const float shareB = cross(pixel - a, c - a) / area, shareC = cross(b - a, pixel - a) / area;
        if (area == 0 || shareB < 0 || shareC < 0 || shareB + shareC > 1) continue;
        const auto& [colourA, colourB, colourC] = patch.colours;
        // The inner step mixes a and b by what c leaves over. With a shareB of 0.3 and a shareC of
        // 0.4 it is 0.3 / 0.6 = 0.5, and 0.5 of the remaining 0.6 gives b its 0.3 again. The lower
        // limit avoids a division by 0 at corner c itself.
        Colour colour = Lerp(Lerp(colourA, colourB, shareB / std::max(1 - shareC, 1e-6f)), colourC, shareC);
        // A texture that shows the scene isn't read; the alpha of its vertices alone says how much
        // it covers. For other pictures the texel is tinted by the vertex colour, so a hole in the
        // picture leaves the ground as it was.
        if (patch.picture && !patch.isScene) {
            const Colour texel = PixelOf(*patch.picture, patch.uv[0] * (1 - shareB - shareC) +
                                                             patch.uv[1] * shareB + patch.uv[2] * shareC);
            colour = {colour.r * texel.r, colour.g * texel.g, colour.b * texel.b, colour.a * texel.a};
        }
        ground.Add(colour, patch.isScene);
    }
    return ground;
}

// Where the scene shows through, it may be as light or dark as is worst for the letter.
std::optional<Legibility> Painting::LegibilityOf(const Letter& letter) const {
    // Shares of the letter's box: its middle and a spot near each side. Their mean stands for the
    // ground, so a single dark or light detail doesn't decide alone.
    constexpr Vector2 kSpots[] = {{0.5f, 0.5f}, {0.1f, 0.5f}, {0.9f, 0.5f}, {0.5f, 0.1f}, {0.5f, 0.9f}};
    constexpr float kMostScene = 0.5f;
    Ground mean;
    // A new Ground starts as pure scene, but this one is a sum and has to start from nothing.
    mean.scene = 0;
    for (const Vector2& spot : kSpots) {
        const Ground ground = GroundAt(letter.place.At(spot), letter.order);
        constexpr float kShare = 1.0f / std::size(kSpots);
        mean.scene += ground.scene * kShare;
        mean.colour = {mean.colour.r + ground.colour.r * kShare, mean.colour.g + ground.colour.g * kShare,
                       mean.colour.b + ground.colour.b * kShare, 1};
    }
    // With more than half of the ground unknown, a ratio would say little about the text, so none
    // is given.
    if (mean.scene > kMostScene) return std::nullopt;
    Legibility worst;
    // Black and white stand for the unknown scene, and the lower contrast is kept. A letter that
    // is itself half transparent is mixed with the same ground first: white with alpha 0.5 on
    // black is seen as a grey of 0.5.
    for (const float sceneLight : {0.0f, 1.0f}) {
        const Colour ground = mean.Before(sceneLight);
        const Colour seen = Lerp(ground, letter.colour.WithAlpha(1), letter.colour.a);
        if (const float contrast = Contrast(seen, ground); contrast < worst.contrast)
            worst = {contrast, seen, ground};
    }
    return worst;
}

std::optional<Legibility> Painting::LegibilityOf(const Label& label) const {
    constexpr size_t kSamples = 6;
    const auto found = m_letters.find(&label);
    // Nothing of it was drawn, or all of its letters were clipped away or transparent.
    if (found == m_letters.end()) return std::nullopt;
    // A shadow is drawn first.
    const std::span<const Letter> letters =
        std::span(found->second).subspan(label.Find<Shadow>() ? found->second.size() / 2 : 0);
    std::optional<Legibility> worst;
    // Spreads at most six samples over the text: 20 entries give a step of 20 / 6 + 1 = 4, so
    // entries 0, 4, 8, 12 and 16 are measured. The 1 also keeps the step from being 0 for a short
    // text.
    const size_t step = letters.size() / kSamples + 1;
    for (size_t i = 0; i < letters.size(); i += step)
        if (const auto one = LegibilityOf(letters[i]); one && (!worst || one->contrast < worst->contrast))
            worst = one;
    return worst;
}

// ---------------------------------------------------------------- eyes

// Its smallest capital, in millimetres.
float CapitalHeight(Label& label) {
    constexpr float kCapital = 0.72f;  // of the size, in the game's fonts
    const Ref<Canvas> canvas = label.GetCanvas()->Top();
    const auto toPixels = canvas->ToPixels();
    // Larger than any limit, so a label that can't be measured isn't reported. A text without
    // glyphs passes in the same way through the large size below.
    if (!toPixels) return 100;
    float size = 1e6f;
    for (const TextLayout::Glyph& glyph : label.Layout().Glyphs()) size = std::min(size, glyph.size);
    const Matrix4 toCanvas = glm::inverse(canvas->GetNode()->WorldMatrix()) * label.GetNode()->WorldMatrix();
    // The last component is 0, so this is a direction: positions drop out and only scale and
    // rotation count. At half a pixel for a unit, a size of 30 gives 30 * 0.72 * 0.5 = 10.8
    // pixels, or 0.96 mm at 1560 x 720.
    return glm::length(Vector2(*toPixels * toCanvas * Vector4(0, size * kCapital, 0, 0))) *
           MillimetresPerPixel();
}

// On a control that can't be pressed, or beside one in its row.
bool IsDisabled(const Label& label) {
    // A control above the label decides. Only without one is a control looked for under the
    // label's parent, as for a caption beside its switch.
    Ref<Control> control = label.FindInParents<Control>();
    if (!control) control = label.GetNode()->Parent()->FindInChildren<Control>();
    return control && !control->CanBePressed();
}

// Half faded by an animation: it is about to be read, or has been.
bool IsMoving(const Label& label) {
    // A faded group without an Animator above it is taken to stay that way, so its texts are still
    // checked.
    const Ref<CanvasGroup> group = label.FindInParents<CanvasGroup>();
    return group && group->Alpha() < 1 && group->FindInParents<Animator>();
}

void CheckReading(Label& label, const Painting& painting, Problems& problems) {
    constexpr float kLeastCapital = 0.9f;  // millimetres
    constexpr float kLarge = 30;           // units of a canvas, for bold letters
    constexpr float kLeastContrast = 4.5f, kLeastContrastOfLarge = 3;
    const auto seen = painting.LegibilityOf(label);
    // This comes before both checks, so a text whose ground isn't known isn't measured for its
    // size either.
    if (!seen || IsMoving(label) || label.GetNode()->Name().ends_with("Logo")) return;
    // A ratio of 3.8 passes at a size of 30 and is reported at 29. A control that is disabled
    // excuses a pale text, but not a small one.
    if (seen->contrast < (label.TextSize() >= kLarge ? kLeastContrastOfLarge : kLeastContrast) &&
        !IsDisabled(label))
        problems.push_back(Format("{0} has a contrast of {1:F2} to 1: {2} on {3}", Quote(label),
                                  seen->contrast, seen->letter.ToHex(), seen->ground.ToHex()));
    if (const float height = CapitalHeight(label); height < kLeastCapital)
        problems.push_back(Format("{0} has capitals of {1:F2} mm", Quote(label), height));
}

// ---------------------------------------------------------------- thumbs

bool TakesTouches(const Control& control) {
    return std::ranges::any_of(control.GetNode()->FindAllInChildren<Graphic>(), &Graphic::IsRaycastTarget);
}

// What is in a list leaves the display on purpose.
bool IsInSafeArea(const Control& control) {
    constexpr float kSlack = 1;  // pixels
    const Ref<Rectangle> rectangle = control.Find<Rectangle>();
    if (!rectangle || rectangle->bleed || control.FindInParents<Mask>()) return true;
    const auto corners = rectangle->WorldCorners();
    const Vector4 insets = Display::SafeInsets();
    // The first two insets come off the low sides and the last two off the high ones. The slack
    // lets rounding pass: with an inset of 88 pixels, 87 is still accepted.
    const Vector2 low = Vector2(insets) - kSlack,
                  high = Display::Size() - Vector2(insets.z, insets.w) + kSlack;
    return corners[0].x >= low.x && corners[0].y >= low.y && corners[2].x <= high.x && corners[2].y <= high.y;
}

void CheckControl(const Control& control, Problems& problems) {
    if (!IsInSafeArea(control)) problems.push_back(control.GetNode()->Path() + " is outside the safe area");
    if (!TakesTouches(control)) problems.push_back(control.GetNode()->Path() + " takes no touches");
}

// Where a finger presses a widget, in millimetres. The zone may be larger than what is seen of it.
struct TouchZone {
    Ref<Node> node;
    Box zone = kNowhere, seen = kNowhere;
    bool isCut = false;  // the rest has to be scrolled to

    // Low lies above high, so joining it with another box gives that box unchanged. It also marks
    // a zone to which nothing has been added.
    static constexpr Box kNowhere{Vector2(1e6f), Vector2(-1e6f)};
    void Add(const Element& element, const Matrix4& toPixels);
};

Box Around(const Box& a, const Box& b) { return {glm::min(a.low, b.low), glm::max(a.high, b.high)}; }

void TouchZone::Add(const Element& element, const Matrix4& toPixels) {
    const Element::Looks& looks = element.looks;
    // A transform that turns or mirrors may swap the two ends, so they are sorted again before
    // they are clipped.
    const Vector2 a = looks.toCanvas.Point(looks.area.low), b = looks.toCanvas.Point(looks.area.high);
    const Box whole{glm::min(a, b), glm::max(a, b)}, inSight = whole.Common(looks.clip);
    const auto scale = [&](const Vector2& spot) {
        return Vector2(toPixels * Vector4(spot, 0, 1)) * MillimetresPerPixel();
    };
    const Box place{scale(inSight.low), scale(inSight.high)};
    zone = Around(zone, place);
    // An invisible zone widens what reacts to a finger, but not what the player aims at.
    if (!dynamic_cast<const InvisibleHitZone*>(element.graphic)) seen = Around(seen, place);
    // Once an element is cut, the zone stays marked as cut. CheckTouchZones then skips its size,
    // because what is in sight now isn't all of it.
    isCut |= !(inSight == whole);
}

// Goes up from the node itself to the first one with an active press target: a touch on the icon
// of a button presses the button. Null if there is none.
Ref<Node> PressedAt(Ref<Node> node) {
    for (; node; node = node->Parent())
        for (Component* component : node->Components())
            if (dynamic_cast<PressTarget*>(component) && component->IsActiveAndEnabled()) return node;
    return nullptr;
}

// A list's own bar doesn't count: a finger moves the list itself.
std::vector<TouchZone> FindTouchZones(const std::vector<Ref<VantorScreenBase>>& screens) {
    std::vector<TouchZone> zones;
    std::set<Canvas*> canvases;
    // The nodes that can be reached get empty zones first, and the elements of their canvases fill
    // them afterwards. An element whose press goes to a node outside this list finds no zone and
    // is left out.
    for (const auto& [node, middle] : Pointers::Reachable()) {
        const Ref<VantorScreenBase> screen = node->FindInParents<VantorScreenBase>();
        if (!screen || std::ranges::count(screens, screen) == 0 || node->Find<Scrollbar>()) continue;
        zones.push_back({node});
        // A set, because many zones share a canvas, and its elements need to be walked only once.
        canvases.insert(node->FindInParents<Canvas>()->Top().Get());
    }
    for (Canvas* canvas : canvases)
        for (const Element& element : canvas->Tree().Elements()) {
            if (!element.graphic || !element.graphic->IsRaycastTarget() || !element.takesTouches) continue;
            const auto zone = std::ranges::find(zones, PressedAt(element.node), &TouchZone::node);
            if (zone != zones.end()) zone->Add(element, *canvas->ToPixels());
        }
    // Made of invisible parts alone, so what reacts has to stand for what is seen.
    for (TouchZone& zone : zones)
        if (zone.seen == TouchZone::kNowhere) zone.seen = zone.zone;
    return zones;
}

// Below 0 where they overlap.
float DistanceBetween(const Box& a, const Box& b) {
    // An axis has a positive gap where the boxes are apart on it. Gaps of 3 and 4 are a diagonal
    // of 5; gaps of 2 and -5 give 2; -1 and -5 give -1, an overlap.
    const Vector2 gap = glm::max(a.low - b.high, b.low - a.high);
    return gap.x > 0 && gap.y > 0 ? glm::length(gap) : std::max(gap.x, gap.y);
}

bool Contains(const Box& outer, const Box& inner) { return outer.Common(inner) == inner; }

// Neighbours may touch where a wrong one is seen at once and costs one more tap.
bool MayTouch(const std::string& one, const std::string& other) {
    static const std::regex kLists(
        "/Wheel/"                // it is turned, and a tap only brings an entry to the middle
        "|/Colours/Grid/"        // of a club's badge
        "|/PaintPanel/Options/"  // paints to try on
        "|/Arrows/"              // on the map, to events that lie in the same direction
    );
    std::smatch first, second;
    // The text before the match must be the same, so that both lie in one list: "A/Wheel/1" and
    // "A/Wheel/2" may touch, but "A/Wheel/1" and "B/Wheel/1" may not.
    return std::regex_search(one, first, kLists) && std::regex_search(other, second, kLists) &&
           first.prefix() == second.prefix();
}

void CheckTouchZones(const std::vector<TouchZone>& zones, Problems& problems) {
    constexpr float kLeastSize = 6.5f, kLeastDistance = 1;  // millimetres
    for (const TouchZone& one : zones) {
        const std::string path = one.node->Path();
        const Vector2 size = one.zone.Size();
        // The shorter side decides: 12 x 6 mm is reported, although it is long enough.
        if (!one.isCut && std::min(size.x, size.y) < kLeastSize)
            problems.push_back(Format("{0} is touched on {1:F1} x {2:F1} mm", path, size.x, size.y));
        for (const TouchZone& other : zones) {
            // From what is seen of one to what reacts of the other, since a finger aims at the
            // first and may land on the second. This isn't the same the other way round, so both
            // orders are tried and a pair may be reported twice.
            const float distance = DistanceBetween(one.seen, other.zone);
            // A zone within another is taken as a widget on a larger one, such as a button on a
            // row, and not as its neighbour.
            if (&one == &other || distance >= kLeastDistance || Contains(one.zone, other.zone) ||
                Contains(other.zone, one.zone) || MayTouch(path, other.node->Path()))
                continue;
            problems.push_back(Format("{0} is {1:F2} mm from {2}", path, distance, other.node->Path()));
        }
    }
}

// Where the thumbs steer, a button would do both.
void CheckSteeringCorners(const std::vector<TouchZone>& zones, Problems& problems) {
    const auto steers = [](const TouchZone& zone) { return zone.node->Find<SteeringButton>() != nullptr; };
    if (std::ranges::none_of(zones, steers)) return;
    // Turned from pixels into millimetres, the unit of the zones.
    const Vector2 corner =
        CarInputsLocal::GetTouchAreaDimensionsScaledForScreenSize().size * MillimetresPerPixel();
    const float width = Display::Size().x * MillimetresPerPixel();
    for (const TouchZone& one : zones) {
        // Either side counts. With a corner 40 mm wide on a display of 138 mm, a zone is aside if
        // it begins before 40 mm or ends after 98 mm.
        const bool isAside = one.zone.low.x < corner.x || one.zone.high.x > width - corner.x;
        if (one.zone.low.y < corner.y && isAside && !steers(one))
            problems.push_back(one.node->Path() + " reaches into a corner that steers");
    }
}

// The screen, and what lies on it: an overlay may be one of its tabs.
std::vector<Ref<VantorScreenBase>> FindScreensInFront(const VantorScreenBase& screen) {
    std::vector<Ref<VantorScreenBase>> screens{const_cast<VantorScreenBase*>(&screen)};
    // An overlay is judged alone, as in Painting, where only its own graphics count as ground.
    if (screen.IsOverlay()) return screens;
    for (const auto& [node, middle] : Pointers::Reachable()) {
        const Ref<VantorScreenBase> one = node->FindInParents<VantorScreenBase>();
        if (one && std::ranges::count(screens, one) == 0) screens.push_back(one);
    }
    return screens;
}

// They are for a mouse.
bool IsForDevelopers(const VantorScreenBase& screen) {
    const std::string& name = screen.GetNode()->Name();
    return name.find("Test") != std::string::npos || name == "GhostViewerScreen";
}

}  // namespace

// Each group up to the root is asked, and only an alpha of exactly 0 hides: a text at 0.01 is
// still in sight and gets checked.
bool IsInSight(const Component& component) {
    for (Ref<Node> node = component.GetNode(); node; node = node->Parent())
        if (const Ref<CanvasGroup> group = node->Find<CanvasGroup>(); group && group->Alpha() == 0)
            return false;
    return component.IsActiveAndEnabled();
}

std::vector<std::string> FindScreenProblems(const VantorScreenBase& screen) {
    // All that follows reads positions, glyphs and draw lists, which would be out of date if a
    // change hadn't been laid out yet.
    Canvas::LayoutNow();
    Problems problems;
    const std::vector<Ref<VantorScreenBase>> screens = FindScreensInFront(screen);
    for (const Ref<VantorScreenBase>& one : screens) {
        for (const Ref<Label>& label : one->GetNode()->FindAllInChildren<Label>())
            if (IsInSight(*label)) CheckText(*label, problems);
        for (const Ref<Control>& control : one->GetNode()->FindAllInChildren<Control>())
            if (IsInSight(*control)) CheckControl(*control, problems);
    }
    // Such a screen still gets the checks of texts and controls above, but none for contrast, size
    // or touch zones.
    if (IsForDevelopers(screen)) return problems;

    // Built once for all labels, as it goes through everything that the UI draws.
    const Painting painting(screen);
    for (const Ref<VantorScreenBase>& one : screens)
        for (const Ref<Label>& label : one->GetNode()->FindAllInChildren<Label>())
            if (IsInSight(*label)) CheckReading(*label, painting, problems);
    const std::vector<TouchZone> zones = FindTouchZones(screens);
    CheckTouchZones(zones, problems);
    CheckSteeringCorners(zones, problems);
    return problems;
}

}  // namespace torvex::game
