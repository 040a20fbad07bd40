// The developers' panel over the running game: a list of sections that open, close and can be pinned. The full panel
// pauses the game; pinned sections stay on the screen while it runs. Game code adds its pages through pages.h.
#pragma once

#include "core/local_settings.h"
#include "core/signal.h"
#include "engine/devgui/event_blocker.h"
#include "engine/devgui/gui.h"
#include "engine/object/singleton.h"

namespace torvex {

class Graphic;

// One page.
struct DebugSection {
    struct Info {
        std::string text = "local";  // follows the name in the title
        bool enabled = true;         // the closed section can be opened
    };

    std::string Name;  // also the key of its pin
    std::function<void()> Render;
    std::function<Info()> GetInfo = [] { return Info(); };
    std::function<void()> FindInstancesAction;  // refreshes the objects that the page shows
    std::string OnOpenDescription, OnCloseDescription;
    std::function<void()> OnOpen, OnClose;
    int64_t lastFailedFrame = -2;  // a page that keeps failing is logged once

    void FindInstances() const;
};

class DebugPanelSettings : public DataAsset {
    REGISTERED(DebugPanelSettings)
public:
    bool DebugButtonExists = true;     // without the button, only the key opens the panel
    bool DebugButtonBeVisible = true;  // an invisible one still takes taps
    Vector2 ButtonSize{200, 50};
    float XPosition = 0.5f;  // of the buttons, as a fraction of the width
    std::optional<GuiSkin> DebugSkin;
    float TransitionSpeed = 3;  // openings a second
    int IndentSize = 20;
    bool PauseWhenOpen = true;
};

ENUM(HorizontalAlignment, int32_t, Left, Centre, Right)
ENUM(VerticalAlignment, int32_t, Top, Middle, Bottom)

// What a developer chose on the panel's own page. Kept on the device.
struct DebugPanelOptions {
    static inline float Opacity = 1;

    // The pinned area. Positions are fractions of the room that the limits leave.
    static inline bool ShowBackground = false;
    static inline int WidthLimit = 0, HeightLimit = 0;
    static inline float HorizontalPosition = 0, VerticalPosition = 0;
    static inline torvex::HorizontalAlignment HorizontalAlignment{};
    static inline torvex::VerticalAlignment VerticalAlignment{};

    static std::string PanelSize();
    static void Load();
    static void Close();  // saves
};

class DebugPanel : public PersistentSingleton<DebugPanel, DebugPanelSettings> {
    REGISTERED(DebugPanel)
public:
    NESTED_ENUM(eDisplayMode, int32_t, Closed, ShowingPinned, Opening, ShowingAll, Closing)

    static constexpr Topic LogTopic = Topic::DebugPanel;
    static constexpr Vector2 ReferenceResolution{1920, 1080};
    static constexpr int kSortingOrder = 32000;  // above every screen
    static constexpr float FindInstancesUpdate = 0.5f;
    static constexpr int MinScreenWidth = 512, MaxScreenWidth = 2048;
    static constexpr int MinScreenHeight = 288, MaxScreenHeight = 1536;

    // For pages: the skin's custom styles, and the width that a section's content has.
    static inline GuiStyle TopOpenButtonStyle, OpenButtonStyle, CloseButtonStyle, BackgroundStyle, TitleStyle,
        BoxStyle;
    static inline float ContentWidth = 0;
    static inline Signal<bool> VisibilityChanged;  // of the full panel

    template <class... A>
    static void Info(std::string_view format, const A&... arguments) {
        Debug::Log(LogTopic, format, arguments...);
    }
    template <class... A>
    static void Warn(std::string_view format, const A&... arguments) {
        Debug::LogWarning(LogTopic, format, arguments...);
    }
    template <class... A>
    static void Error(std::string_view format, const A&... arguments) {
        Debug::LogError(LogTopic, format, arguments...);
    }

    // The panel with its open button and no sections.
    static Ref<DebugPanel> Create();

    // These do nothing without a panel.
    static void RegisterSection(DebugSection section);
    static void UnregisterSection(std::string_view name);
    static void Open();
    static void Close();
    static bool IsOpen() { return Instance() && Instance()->IsVisible; }

    void Activate();  // shows the pinned sections, or the full panel when there are none
    void Deactivate();
    void ShowSection(std::string_view name);  // at once in the full panel, open and scrolled to

    std::vector<std::string> SectionNames() const;
    eDisplayMode Mode() const { return DisplayMode; }

    int ScreenWidth = 0, ScreenHeight = 0;  // in panel units
    float ScreenRatio = 1;                  // device pixels a unit

    void OnUpdate() override;
    void OnAppQuit() override;
    void OnDestroy() override;

private:
    using Section = std::shared_ptr<DebugSection>;
    using SectionList = std::vector<std::weak_ptr<DebugSection>>;  // in the order of their names
    struct PanelState {
        SectionList OpenSections, PinnedSections;
    };

    // ---- debug_panel.cpp: start-up, sections and modes
    void StartUp();
    Ref<Node> CreateOpenButton();
    void LoadScreenWidth(int defaultWidth);
    void SaveScreenWidth();
    std::vector<std::string> LoadPinnedSections() const;
    void SavePinnedSections();
    void AddSection(DebugSection section);
    void DropDeadSections();
    void SetMode(eDisplayMode mode);
    void SetShown(bool isShown);
    void StartedOpening();
    void FinishedClosing();
    void AdvanceTransition();
    std::vector<Section> OpenSectionsUnpinnedAtStart() const;
    void SetOpen(const Section& section, bool isOpen);
    void SetPinned(const Section& section, bool isPinned);
    static void Invoke(const std::function<void()>& action, const std::string& description);
    static bool Contains(const SectionList& list, const Section& section);

    // ---- debug_panel_gui.cpp: input and drawing
    void CreateView();
    void RenderOnGUI();
    float CalculateHorizontalOffset() const;
    void DrawOpenButton(const Box& rect);
    void DrawCloseButton(const Box& rect);
    void DrawSizeButtons();
    void DisplayDebugPanel();
    void DisplayPinnedPanels();
    void RenderDebugPanelSections(bool showPinned);
    Box DrawOpenSection(const Section& section, const std::string& title, bool showPinned);
    Box DrawClosedSection(const Section& section, const std::string& title, bool enabled, bool showPinned);
    void DrawPinToggle(const Section& section);
    void Block(Ref<EventBlocker::Region>& region, const std::optional<Box>& rect);

    LocalSettings Settings{"DebugPanel"};
    std::vector<Section> DebugSections;  // in the order of their names
    PanelState State;
    std::vector<std::string> PinnedSectionNames;  // as read at start-up

    eDisplayMode DisplayMode = eDisplayMode::Closed;
    bool IsVisible = false;     // the full panel, from the start of opening to the end of closing
    float TransitionScale = 0;  // how far it is open
    float OldTimeScale = 1;
    float LastFindInstances = 0;  // seconds since the pinned sections refreshed

    GuiScroll FullScroller, PinnedScroller;
    std::string m_scrollTarget;   // a section that the next frame scrolls to
    std::optional<int> m_finger;  // that came down on the panel
    Ref<Graphic> m_view;
    Ref<Node> OpenButton;

    Ref<EventBlocker> Blocker;
    std::map<const DebugSection*, Ref<EventBlocker::Region>> BlockedRegions;
    Ref<EventBlocker::Region> BlockedVerticalScrollbar, BlockedHorizontalScrollbar, m_blockedButtons;
};

// While the full panel is shown, the game's own UI takes no input.
class DebugPanelBlockUGUI : public PersistentSingleton<DebugPanelBlockUGUI> {
    REGISTERED(DebugPanelBlockUGUI)
public:
    void OnCreate() override;
    void OnDestroy() override;

private:
    void OnDebugPanelVisibilityChanged(bool isVisible);
};

}  // namespace torvex
