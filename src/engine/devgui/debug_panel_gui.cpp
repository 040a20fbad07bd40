/*
 * Runs the panel's input and drawing for one frame at a time. OnUpdate works out the panel's
 * units, decides which finger the panel owns and passes both to GuiPass, which calls back into
 * RenderOnGUI; the triangles then reach the screen through a view on its own canvas. DisplayMode
 * selects the full or the pinned presentation, and both draw their rows with
 * RenderDebugPanelSections. Rectangles drawn for pinned rows become EventBlocker regions, which
 * OnUpdate consults to tell the panel's touches from the game's. CreateView has to run before the
 * first OnUpdate, which uses m_view unchecked.
 */
#include "engine/app/clock.h"
#include "engine/app/display.h"
#include "engine/devgui/debug_panel.h"
#include "engine/devgui/gui_pass.h"
#include "engine/input/touches.h"
#include "engine/uikit/ui_builder.h"

namespace torvex {

// Shows the GUI's triangles on a canvas whose units are the panel's.
class DebugPanelView : public Graphic {
    REGISTERED(DebugPanelView)
public:
    void Draw(UiMesh& mesh, const Box&, const UiPixels&) override {
        GuiPass::Draw(mesh);
        // The GUI counts y downwards and the canvas upwards, so y changes sign.
        for (UiVertex& vertex : mesh.vertices) {
            vertex.position.y = -vertex.position.y;
            // Clip holds low x, low y, high x, high y. Negating y also swaps its ends: 10 to 30
            // becomes -30 to -10.
            vertex.clip = {vertex.clip.x, -vertex.clip.w, vertex.clip.z, -vertex.clip.y};
        }
    }
};
DESCRIBE(DebugPanelView, Graphic) {}

namespace {

using Options = DebugPanelOptions;

Box Rect(float x, float y, const Vector2& size) { return {{x, y}, Vector2(x, y) + size}; }
Box Union(const Box& a, const Box& b) { return {glm::min(a.low, b.low), glm::max(a.high, b.high)}; }
// A rectangle wholly outside the bounds collapses onto their edge with no size: y 0 to 50 against
// 100 to 400 gives 100 to 100.
Box Clipped(const Box& rect, const Box& bounds) {
    return {glm::clamp(rect.low, bounds.low, bounds.high), glm::clamp(rect.high, bounds.low, bounds.high)};
}

GuiAlign RowAlignment(bool showPinned) {
    if (!showPinned || Options::HorizontalAlignment == HorizontalAlignment::Left) return GuiAlign::Left;
    return Options::HorizontalAlignment == HorizontalAlignment::Right ? GuiAlign::Right : GuiAlign::Centre;
}

// A page that fails ends there; its scopes close and the other pages are drawn.
void RunPage(DebugSection& section, const std::function<void()>& run) {
    try {
        run();
    } catch (const std::exception& error) {
        // The exchange stores this frame even when nothing is logged, so failures in frames 100,
        // 101 and 102 give one message. A page that recovers for a frame is logged again at its
        // next failure.
        if (Clock::Frame() - std::exchange(section.lastFailedFrame, Clock::Frame()) > 1)
            Debug::LogException(Topic::DebugPanel, error, "in the debug page {0}", Quote(section.Name));
    }
}

}  // namespace

void DebugPanel::CreateView() {
    const Ref<Node> canvas = AddUiChild(GetNode(), "Panel")->GetNode();
    AddOverlayCanvas(canvas, Vector2(0), kSortingOrder);
    const Ref<Rectangle> view = AddUiChild(canvas, "View");
    // The origin is the top left corner, from which Draw's negated y runs down.
    view->pivot = {0, 1};
    m_view = view->GetNode()->Add<DebugPanelView>();
}

// ---------------------------------------------------------------- a frame

void DebugPanel::OnUpdate() {
    const Vector2 display = Display::Size();
    // A display of 2400x1080 with 1200 units across gives 2 pixels a unit and a height of 540
    // units.
    ScreenRatio = display.x / static_cast<float>(ScreenWidth);
    ScreenHeight = ToInt32(display.y / ScreenRatio);
    m_view->GetCanvas()->m_scale = ScreenRatio;

    // Beside the pinned sections, fingers belong to the game.
    const auto isOnPanel = [this](const Vector2& pixel) { return IsVisible || EventBlocker::Blocked(pixel); };
    // A finger may be gone without its end having been seen here; keeping it would shut out later
    // ones.
    if (m_finger && !Touches::Find(*m_finger)) m_finger.reset();
    for (const Touch& touch : Touches::All())
        if (!m_finger && touch.phase == TouchPhase::Began && isOnPanel(touch.position))
            m_finger = touch.fingerId;
    // On the frame of its release the finger is still found, so the GUI gets the release at the
    // right place. Only then is the panel's claim dropped.
    const Touch* touch = m_finger ? Touches::Find(*m_finger) : nullptr;
    const bool isDown = touch && touch->phase != TouchPhase::Ended && touch->phase != TouchPhase::Cancelled;
    const Vector2 pixel = touch ? touch->position : Touches::Pointer();
    if (!isDown) m_finger.reset();

    // Input goes from pixels with y up to units with y down. The wheel counts only over the panel,
    // or anywhere while the full panel is visible.
    const GuiPass::Input input{display / ScreenRatio, ScreenRatio,
                               Vector2(pixel.x, display.y - pixel.y) / ScreenRatio, isDown,
                               isOnPanel(pixel) ? Touches::Wheel().y : 0};
    GuiPass::Run(input, [this] { RenderOnGUI(); });
    m_view->Redraw();
    AdvanceTransition();
}

void DebugPanel::RenderOnGUI() {
    const GuiColour opacity(Colour::kWhite.WithAlpha(std::clamp(Options::Opacity, 0.1f, 1.0f)));
    const DebugPanelSettings& settings = *GetData();
    const auto width = static_cast<float>(ScreenWidth);
    ContentWidth = width - static_cast<float>(2 * settings.IndentSize) - GuiScroll::ScrollbarSize -
                   Around(BackgroundStyle.padding + CloseButtonStyle.padding).x - 20;
    DropDeadSections();

    const Vector2 size = settings.ButtonSize;
    const float centre = settings.XPosition * width;
    if (DisplayMode == eDisplayMode::Closed) return Debug::LogWarning("Urrr, we should be disabled!");
    if (DisplayMode == eDisplayMode::ShowingPinned) {
        DisplayPinnedPanels();
        // One region covers both buttons. At a centre of 960 and a width of 200 they span 760 to
        // 960 and 960 to 1160.
        Block(m_blockedButtons, Rect(centre - size.x, 0, size * Vector2(2, 1)));
        DrawOpenButton(Rect(centre - size.x, 0, size));
        DrawCloseButton(Rect(centre, 0, size));
        return;
    }
    DisplayDebugPanel();
    DrawSizeButtons();
    if (DisplayMode != eDisplayMode::Closing) DrawCloseButton(Rect(centre - size.x / 2, 0, size));
}

// ---------------------------------------------------------------- the buttons at the top

void DebugPanel::DrawOpenButton(const Box& rect) {
    if (Gui::Button(rect, "Open Debug", OpenButtonStyle.Align(0.5f))) Open();
}

void DebugPanel::DrawCloseButton(const Box& rect) {
    if (!Gui::Button(rect, "Close Debug", CloseButtonStyle.Align(0.5f))) return;
    // From the pinned view this puts the whole panel away; from the full one it starts closing.
    DisplayMode == eDisplayMode::ShowingPinned ? Deactivate() : Close();
}

// Fewer units across make everything larger.
void DebugPanel::DrawSizeButtons() {
    const Vector2 buttonSize = GetData()->ButtonSize;
    const float left = CalculateHorizontalOffset(), right = static_cast<float>(ScreenWidth) - left;
    // On a narrow panel they keep clear of "Close Debug".
    const float roomOnTheLeft =
        GetData()->XPosition * static_cast<float>(ScreenWidth) - buttonSize.x / 2 - left;
    // Two buttons share the room left of the middle one. At 512 units, with a 200-unit button
    // centred at 256, the room is 156, so each gets 78; 40 is the least.
    const Vector2 size(std::clamp(roomOnTheLeft / 2, 40.0f, std::max(buttonSize.x, 40.0f)), buttonSize.y);

    const GuiStyle& style = Gui::skin.button;
    std::optional<int> width;
    if (Gui::Button(Rect(left, 0, size), "Chunkier", style))
        width = std::max(ScreenWidth * 3 / 4, MinScreenWidth);
    // As many units as pixels, which makes the ratio 1.
    if (Gui::Button(Rect(left + size.x, 0, size), "Reset", style)) width = ToInt32(Display::Size().x);
    if (Gui::Button(Rect(right - size.x, 0, size), "Slimmer", style))
        width = std::min(ScreenWidth * 4 / 3, MaxScreenWidth);
    if (!width) return;
    // The rest of this frame keeps the old ratio and height; the next OnUpdate derives them from
    // the new width.
    ScreenWidth = *width;
    SaveScreenWidth();
}

// On a screen of 2:1 or wider, the inset that leaves a 16:9 band in its middle.
float DebugPanel::CalculateHorizontalOffset() const {
    const Vector2 display = Display::Size();
    if (display.x < 2 * display.y) return 0;
    // At 2400x1080 the band is 1920 pixels, 0.8 of the width, so each side loses a tenth: 120 of
    // 1200 units.
    return static_cast<float>(ScreenWidth) * (1 - 16.0f / 9 * display.y / display.x) / 2;
}

// ---------------------------------------------------------------- the two presentations

void DebugPanel::DisplayDebugPanel() {
    const float offset = CalculateHorizontalOffset(), top = GetData()->ButtonSize.y;
    // The area grows downwards as the panel opens. The floor of one unit keeps it from being empty
    // at scale 0.
    const float height = std::max((static_cast<float>(ScreenHeight) - top) * TransitionScale, 1.0f);
    const GuiArea area(Rect(offset, top, {static_cast<float>(ScreenWidth) - 2 * offset, height}),
                       BackgroundStyle);
    const auto scrollView = FullScroller.Container();
    RenderDebugPanelSections(false);
}

void DebugPanel::DisplayPinnedPanels() {
    // Time is added outside the measuring pass, and the refresh happens inside one, so that
    // measuring and the drawing after it see the same objects.
    if (!Gui::IsMeasuring()) {
        LastFindInstances += Clock::Step();
    } else if (LastFindInstances >= FindInstancesUpdate) {
        LastFindInstances = 0;
        // Works on a copy of the list, since a refresh runs page code that could change what is
        // pinned.
        for (const auto& entry : SectionList(State.PinnedSections))
            if (const Section section = entry.lock()) section->FindInstances();
    }

    const float top = GetData()->ButtonSize.y;
    const Vector2 room = Vector2(ScreenWidth, ScreenHeight) - Vector2(0, top);
    const Vector2 size = glm::min(room, Vector2(Options::WidthLimit, Options::HeightLimit));
    // The position divides the spare room: 1200 units with a limit of 600 and a position of 0.5
    // start at 300.
    const Vector2 low = (room - size) * Vector2(Options::HorizontalPosition, Options::VerticalPosition);
    const bool hasBackground = Options::ShowBackground && !State.PinnedSections.empty();
    const GuiArea area(Rect(low.x, top + low.y, size), hasBackground ? BackgroundStyle : GuiStyle());
    const auto scrollView = PinnedScroller.Container();
    // Middle gets a stretching space on both sides, Top only below and Bottom only above.
    if (Options::VerticalAlignment != VerticalAlignment::Top) Gui::FlexibleSpace();
    RenderDebugPanelSections(true);
    if (Options::VerticalAlignment != VerticalAlignment::Bottom) Gui::FlexibleSpace();
}

// ---------------------------------------------------------------- sections

void DebugPanel::RenderDebugPanelSections(bool showPinned) {
    GuiScroll& scroller = showPinned ? PinnedScroller : FullScroller;
    const Box view = scroller.ContainerRect, visible = scroller.VisibleRect;
    decltype(BlockedRegions) blocked;
    std::optional<float> contentTop;
    bool isCutAcross = false, isCutDown = false;

    for (const Section& section : std::vector(DebugSections)) {  // a page may register or unregister others
        if (showPinned && !Contains(State.PinnedSections, section)) continue;

        // This text stands in the title when GetInfo throws, and the section can still be opened.
        DebugSection::Info info{"failed"};
        RunPage(*section, [&] { info = section->GetInfo(); });
        const std::string title = Format("{0} - {1}", section->Name, info.text);
        const Box rect = Contains(State.OpenSections, section)
                             ? DrawOpenSection(section, title, showPinned)
                             : DrawClosedSection(section, title, info.enabled, showPinned);
        if (Gui::IsMeasuring()) continue;

        // Scroll positions count from the first row drawn, so a target at 260 under a first row at
        // 60 scrolls to 200. Measuring passes are skipped because rows have no final rectangles
        // yet.
        if (!contentTop) contentTop = rect.low.y;
        if (section->Name == m_scrollTarget) {
            scroller.SetPosition({0, rect.low.y - *contentTop});
            m_scrollTarget.clear();
        }
        // Checked again, because the row's own toggle may just have unpinned it.
        if (!showPinned || !Contains(State.PinnedSections, section)) continue;
        const Box clipped = Clipped(rect, visible);
        isCutAcross |= clipped.Size().x != rect.Size().x;
        isCutDown |= clipped.Size().y != rect.Size().y;
        // Moves last frame's region into the new map, so a section that stays pinned keeps its
        // region.
        Block(blocked[section.get()] = std::exchange(BlockedRegions[section.get()], nullptr), clipped);
    }
    if (Gui::IsMeasuring()) return;

    // What remains in the old map belongs to sections no longer drawn as pinned. The full panel
    // fills no new entries, so it releases them all.
    for (auto& [section, region] : std::exchange(BlockedRegions, std::move(blocked)))
        Block(region, std::nullopt);
    const Box verticalBar{{visible.high.x, view.low.y}, {view.high.x, visible.high.y}};
    const Box horizontalBar{{view.low.x, visible.high.y}, {visible.high.x, view.high.y}};
    // A row cut in height means that the content scrolls vertically, so the strip beside the
    // visible part takes touches too; likewise for width.
    Block(BlockedVerticalScrollbar, isCutDown ? std::optional(verticalBar) : std::nullopt);
    Block(BlockedHorizontalScrollbar, isCutAcross ? std::optional(horizontalBar) : std::nullopt);
}

// A pinned page is only as wide as its content, so that the game stays visible beside it.
Box DebugPanel::DrawOpenSection(const Section& section, const std::string& title, bool showPinned) {
    const GuiHorizontal row(showPinned ? RowAlignment(true) : GuiAlign::None);
    {
        const GuiVertical frame(CloseButtonStyle, ExpandWidth(!showPinned));
        {
            const GuiHorizontal header;
            if (Gui::Button(title, TitleStyle)) SetOpen(section, false);
            DrawPinToggle(section);
        }
        // Tested after the header, whose title may just have closed the section.
        if (Contains(State.OpenSections, section)) {
            const GuiHorizontal indented;
            Gui::Space(static_cast<float>(GetData()->IndentSize));
            const GuiVertical page;
            RunPage(*section, section->Render);
        }
    }
    // The frame has closed but the row hasn't, so this is the frame's own rectangle, without the
    // row's spare width.
    return Gui::LastRect();
}

Box DebugPanel::DrawClosedSection(const Section& section, const std::string& title, bool enabled,
                                  bool showPinned) {
    const GuiHorizontal row(RowAlignment(showPinned));
    {
        // Covers just the title, so a section that can't be opened can still be pinned or
        // unpinned.
        const GuiEnable enable(enabled);
        if (Gui::Button(title, OpenButtonStyle, ExpandWidth(false))) SetOpen(section, true);
    }
    const Box button = Gui::LastRect();
    {
        const GuiHorizontal box(BoxStyle);
        DrawPinToggle(section);
    }
    return Union(button, Gui::LastRect());
}

void DebugPanel::DrawPinToggle(const Section& section) {
    bool isPinned = Contains(State.PinnedSections, section);
    if (GuiThings::Toggle(isPinned, "Pin", ExpandWidth(false))) SetPinned(section, isPinned);
}

// Places the region on a rectangle in panel units; without one, removes it.
void DebugPanel::Block(Ref<EventBlocker::Region>& region, const std::optional<Box>& rect) {
    if (!rect) return Blocker->RemoveRegion(region);
    if (!region) region = Blocker->AddRegion();
    // Regions are in device pixels: at 2 pixels a unit, 100 becomes 200.
    region->SetPosition({rect->low * ScreenRatio, rect->high * ScreenRatio});
}

}  // namespace torvex
