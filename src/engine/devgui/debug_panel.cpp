/*
 * Runs the debug panel from start-up to shutdown: its sections, its display modes and its saved
 * options. DebugSections owns the sections, while the open and pinned lists hold weak pointers, so
 * a section that is unregistered lapses from both. Activate brings up the pinned area if anything
 * is pinned and opens the full panel otherwise; AdvanceTransition carries the opening and closing
 * through, and closing ends in the pinned area or with the panel hidden. StartUp has to come
 * before any change of mode, because SetShown uses the button, blocker and view made there.
 */
#include "engine/devgui/debug_panel.h"

#include "core/sort.h"
#include "engine/app/clock.h"
#include "engine/app/display.h"
#include "engine/devgui/debuggable_class.h"
#include "engine/uikit/control.h"
#include "engine/uikit/image.h"
#include "engine/uikit/ui_builder.h"

namespace torvex {
namespace {

// Both entries must still be alive, since the locked pointers are used untested. Shared pointers
// convert to weak ones, so the same order serves DebugSections too.
bool IsBefore(const std::weak_ptr<DebugSection>& a, const std::weak_ptr<DebugSection>& b) {
    return CompareText(a.lock()->Name, b.lock()->Name) < 0;
}

// Keeps the list in the order of the names.
void SetListed(std::vector<std::weak_ptr<DebugSection>>& list, const std::shared_ptr<DebugSection>& section,
               bool isListed) {
    // The section is taken out even when it is to be listed, so listing it twice leaves one entry.
    // Expired entries must go as well before IsBefore looks at the names. "Boot" then lands
    // between "Audio" and "Clock".
    std::erase_if(list, [&](const auto& entry) { return entry.expired() || entry.lock() == section; });
    if (isListed) list.insert(std::upper_bound(list.begin(), list.end(), section, IsBefore), section);
}

using Options = DebugPanelOptions;
const bool kOptionsHaveAPage = MarkDebuggable<
    Options>(DebugPanelFlags::StaticOnly | DebugPanelFlags::EditAllPublicFields, [](DebugMembers<Options>&
                                                                                        members) {
    members.Field("Opacity", &Options::Opacity, {SliderAttribute{0.1f, 1}});
    members.Field("ShowBackground", &Options::ShowBackground, {DebugHeader{"Pinned Area"}});
    members.Field("WidthLimit", &Options::WidthLimit, {DelayedEdit{}, SliderAttribute{512, 2048}});
    members.Field("HorizontalPosition", &Options::HorizontalPosition, {DelayedEdit{}, SliderAttribute{0, 1}});
    members.Field("HeightLimit", &Options::HeightLimit, {DelayedEdit{}, SliderAttribute{250, 1536}});
    members.Field("VerticalPosition", &Options::VerticalPosition, {DelayedEdit{}, SliderAttribute{0, 1}});
    members.Field("HorizontalAlignment", &Options::HorizontalAlignment);
    members.Field("VerticalAlignment", &Options::VerticalAlignment);
    members.Property("PanelSize", &Options::PanelSize, {DebugView{}});
    // Ties the saving of the options to the closing of their page.
    members.Method("Close", &Options::Close, {DebugPanelClose{}});
});

}  // namespace

DESCRIBE(DebugPanelSettings, DataAsset) {
    FIELDS(DebugButtonExists, DebugButtonBeVisible, ButtonSize, XPosition, DebugSkin, TransitionSpeed,
           IndentSize, PauseWhenOpen);
    FIELD_ATTRIBUTE(DebugButtonBeVisible, InspectorVisibleOn, "DebugButtonExists");
    FIELD_ATTRIBUTE(ButtonSize, InspectorVisibleOn, "DebugButtonExists");
    FIELD_ATTRIBUTE(XPosition, InspectorVisibleOn, "DebugButtonExists");
}
DESCRIBE(DebugPanel, Component) {
    ATTRIBUTE(PersistSubPath, "Debug Panel");
    ATTRIBUTE(PersistentResource, "DebugPanelSettings");
    OPERATIONS(Activate);
}
DESCRIBE(DebugPanelBlockUGUI, Component) { ATTRIBUTE(PersistSubPath, "Debug Panel"); }

// ---------------------------------------------------------------- start-up

Ref<DebugPanel> DebugPanel::Create() {
    if (PersistentSingleton::Create()) Instance()->StartUp();
    return Instance();
}

void DebugPanel::StartUp() {
    Gui::skin = GetData()->DebugSkin.value_or(GuiSkin());
    GuiStyle* const styles[] = {&TopOpenButtonStyle, &OpenButtonStyle, &CloseButtonStyle,
                                &BackgroundStyle,    &TitleStyle,      &BoxStyle};
    // Styles are matched by position. A skin with four custom styles sets the first four here and
    // leaves TitleStyle and BoxStyle as they were; a seventh would be ignored.
    for (size_t i = 0; i < std::min(std::size(styles), Gui::skin.customStyles.size()); ++i)
        *styles[i] = Gui::skin.customStyles[i];

    DebugPanelOptions::Load();
    LoadScreenWidth(ToInt32(Display::Size().x));
    // Has to be filled before sections are added, as AddSection looks here to see whether a
    // newcomer was pinned.
    PinnedSectionNames = LoadPinnedSections();

    OpenButton = CreateOpenButton();
    Blocker = EventBlocker::Create(GetNode());
    CreateView();
    DebugPanelBlockUGUI::Create();
    SetShown(false);
}

Ref<Node> DebugPanel::CreateOpenButton() {
    const Ref<Node> canvas = AddUiChild(GetNode(), "Canvas")->GetNode();
    AddOverlayCanvas(canvas, ReferenceResolution, kSortingOrder);

    // An invisible button is still built and still has its press handler; it just gets a tint with
    // alpha 0 and no text. Whether the button is active at all is decided in SetShown.
    const bool isVisible = GetData()->DebugButtonBeVisible;
    const Ref<Node> button =
        AddUiChild(canvas, "Open Button", {300, 100}, {GetData()->XPosition, 1})->GetNode();
    button->Add<Image>()->SetTint(Colour::kWhite.WithAlpha(isVisible ? 0.5f : 0));
    // Bound by name, so a new name for Activate has to be entered here too.
    button->Add<Button>()->m_onPressed = {{this, "Activate"}};
    if (isVisible)
        AddText(AddUiChild(button, "Text")->GetNode(), "Open Debug",
                {.size = 48, .colour = {0, 0, 0, 0.75f}, .alignment = Alignment::MiddleCentre});
    return button;
}

void DebugPanel::LoadScreenWidth(int defaultWidth) {
    // Clamped after reading, so neither a stored width nor the display's own can leave the limits.
    ScreenWidth = std::clamp(Settings.GetInt("ScreenWidth", defaultWidth), MinScreenWidth, MaxScreenWidth);
    Info("Loaded screen width of {0}", ScreenWidth);
}

void DebugPanel::SaveScreenWidth() {
    Settings.SetInt("ScreenWidth", ScreenWidth);
    Settings.Save();
    Info("Saved screen width of {0}", ScreenWidth);
}

std::vector<std::string> DebugPanel::LoadPinnedSections() const {
    const std::vector<std::string> names = Settings.GetStringList("PinnedSections");
    Info("Loaded {0}", Item(std::ssize(names), "pinned section"));
    return names;
}

// Stores names, since the sections themselves don't outlast the run. PinnedSectionNames is left as
// it was read at start-up, which OpenSectionsUnpinnedAtStart relies on.
void DebugPanel::SavePinnedSections() {
    std::vector<std::string> names;
    for (const auto& entry : State.PinnedSections)
        if (const Section section = entry.lock()) names.push_back(section->Name);
    Settings.SetStringList("PinnedSections", names);
    Info("Saved {0}", Item(std::ssize(names), "pinned section"));
}

// The options page may still be open, or pinned.
void DebugPanel::OnAppQuit() {
    DebugPanelOptions::Close();
    Settings.Save();
}

void DebugPanel::OnDestroy() {
    // If the panel goes while it is visible, the closing is completed at once, so that the clock
    // doesn't stay paused and listeners hear of it.
    if (IsVisible) FinishedClosing();
    PersistentSingleton::OnDestroy();
}

// ---------------------------------------------------------------- sections

void DebugSection::FindInstances() const {
    if (FindInstancesAction)
        Guard(nullptr, Format("the debug page {0}", Quote(Name)).c_str(), FindInstancesAction);
}

// Without a panel the section is dropped and not kept for later, so the panel must be created
// first.
void DebugPanel::RegisterSection(DebugSection section) {
    if (Instance()) Instance()->AddSection(std::move(section));
}

void DebugPanel::AddSection(DebugSection added) {
    const Section section = std::make_shared<DebugSection>(std::move(added));
    DebugSections.insert(std::upper_bound(DebugSections.begin(), DebugSections.end(), section, IsBefore),
                         section);
    if (std::ranges::find(PinnedSectionNames, section->Name) == PinnedSectionNames.end()) return;

    // A pinned section can be shown without StartedOpening, which looks up the instances
    // otherwise, so they are looked up now.
    section->FindInstances();
    SetListed(State.PinnedSections, section, true);
}

// Takes out the first section of that name; an unknown name is ignored. Its entries in the open
// and pinned lists expire when the last owner lets go.
void DebugPanel::UnregisterSection(std::string_view name) {
    if (!Instance()) return;
    std::vector<Section>& sections = Instance()->DebugSections;
    const auto found = std::ranges::find(sections, name, &DebugSection::Name);
    if (found != sections.end()) sections.erase(found);
}

// Needed before PinnedSections is tested for being empty: an expired entry would still count and
// bring up a pinned area with nothing in it.
void DebugPanel::DropDeadSections() {
    const auto isDead = [](const auto& entry) { return entry.expired(); };
    std::erase_if(State.OpenSections, isDead);
    std::erase_if(State.PinnedSections, isDead);
}

std::vector<std::string> DebugPanel::SectionNames() const {
    std::vector<std::string> names;
    for (const Section& section : DebugSections) names.push_back(section->Name);
    return names;
}

bool DebugPanel::Contains(const SectionList& list, const Section& section) {
    return std::ranges::any_of(list, [&](const auto& entry) { return entry.lock() == section; });
}

// The list is changed before the callback runs, so the callback already finds the new state.
void DebugPanel::SetOpen(const Section& section, bool isOpen) {
    SetListed(State.OpenSections, section, isOpen);
    Info(isOpen ? "Opening section {0}" : "Closing section {0}", Quote(section->Name));
    if (isOpen)
        Invoke(section->OnOpen, section->OnOpenDescription);
    else
        Invoke(section->OnClose, section->OnCloseDescription);
}

void DebugPanel::SetPinned(const Section& section, bool isPinned) {
    SetListed(State.PinnedSections, section, isPinned);
    SavePinnedSections();
}

void DebugPanel::Invoke(const std::function<void()>& action, const std::string& description) {
    if (!action) return;
    Info("Calling {0}...", description);
    Guard(nullptr, description.c_str(), action);
}

// These are the sections whose callbacks go with the opening and closing of the whole panel. The
// test uses the names read at start-up, so pinning a section later doesn't change the result. The
// returned pointers own their sections, which keeps them alive even if a callback unregisters one.
std::vector<DebugPanel::Section> DebugPanel::OpenSectionsUnpinnedAtStart() const {
    std::vector<Section> sections;
    for (const auto& entry : State.OpenSections)
        if (const Section section = entry.lock();
            section && std::ranges::find(PinnedSectionNames, section->Name) == PinnedSectionNames.end())
            sections.push_back(section);
    return sections;
}

// ---------------------------------------------------------------- modes

void DebugPanel::Activate() {
    DropDeadSections();
    // With something pinned, Open isn't called, so the game is not paused and its pointers stay
    // on.
    if (State.PinnedSections.empty()) return Open();
    SetShown(true);
    SetMode(eDisplayMode::ShowingPinned);
}

void DebugPanel::Deactivate() {
    SetMode(eDisplayMode::Closed);
    SetShown(false);
}

// The open button and the panel take turns: one is hidden while the other shows, and the button
// stays hidden if the settings say that it doesn't exist.
void DebugPanel::SetShown(bool isShown) {
    SetEnabled(isShown);
    OpenButton->SetActive(!isShown && GetData()->DebugButtonExists);
    Blocker->GetNode()->SetActive(isShown);
    m_view->GetNode()->Parent()->SetActive(isShown);
    m_finger.reset();
}

void DebugPanel::SetMode(eDisplayMode mode) {
    Info("Switching mode to {0}", mode);
    DisplayMode = mode;
}

// Tests IsVisible and not the mode. It is false in the pinned area, so the full panel can open
// from there; it stays true until a closing has finished, so a call during that time changes
// nothing.
void DebugPanel::Open() {
    const Ref<DebugPanel> panel = Instance();
    if (!panel || panel->IsVisible) return;
    panel->SetShown(true);
    panel->SetMode(eDisplayMode::Opening);
    panel->StartedOpening();
}

// Only starts the closing. The clock and the callbacks follow in FinishedClosing, once
// AdvanceTransition has brought the scale to 0.
void DebugPanel::Close() {
    if (IsOpen()) Instance()->SetMode(eDisplayMode::Closing);
}

void DebugPanel::ShowSection(std::string_view name) {
    Open();
    // Skips the transition that Open has just begun, and also turns back a closing that is under
    // way. Open still comes first, for the pause and the callbacks.
    SetMode(eDisplayMode::ShowingAll);
    TransitionScale = 1;

    const auto found = std::ranges::find(DebugSections, name, &DebugSection::Name);
    // With an unknown name the panel stays open, and the warning offers the nearest name if there
    // is one.
    if (found == DebugSections.end()) {
        const std::optional<std::string> nearest = NearestName(name, SectionNames());
        return Warn("There is no debug page {0}{1}", Quote(name),
                    nearest ? "; " + Quote(*nearest) + "?" : "");
    }
    const Section section = *found;
    // Looked up again, because Open does it only if the panel wasn't visible yet.
    section->FindInstances();
    // A section that is already open is left alone, or its OnOpen would be called again.
    if (!Contains(State.OpenSections, section)) SetOpen(section, true);
    m_scrollTarget = name;
}

void DebugPanel::StartedOpening() {
    IsVisible = true;
    if (GetData()->PauseWhenOpen) {
        // Must be read before the clock is stopped; FinishedClosing puts it back.
        OldTimeScale = Clock::Scale();
        Clock::SetScale(0);
    }
    // Goes through a copy, since an action that adds or removes a section would otherwise
    // invalidate the loop.
    for (const Section& section : std::vector(DebugSections)) section->FindInstances();
    for (const Section& section : OpenSectionsUnpinnedAtStart())
        Invoke(section->OnOpen, section->OnOpenDescription);
    VisibilityChanged(true);
}

// Undoes StartedOpening. It is reached at the end of a closing and from OnDestroy.
void DebugPanel::FinishedClosing() {
    IsVisible = false;
    // A page may have started the clock again, with a change of scene. The old pause is then out of date.
    if (GetData()->PauseWhenOpen && Clock::Scale() == 0) Clock::SetScale(OldTimeScale);
    for (const Section& section : OpenSectionsUnpinnedAtStart())
        Invoke(section->OnClose, section->OnCloseDescription);
    VisibilityChanged(false);
}

// In unscaled time, since the game is paused.
void DebugPanel::AdvanceTransition() {
    // The speed is in full transitions per second: at 4, a frame of 0.016 s moves the scale by
    // 0.064, so the way from 0 to 1 takes 16 frames.
    const float step = Clock::UnscaledStep() * GetData()->TransitionSpeed;
    if (DisplayMode == eDisplayMode::Opening) {
        TransitionScale = Clamp01(TransitionScale + step);
        // The exact comparison works because clamping gives precisely 1 as soon as the sum reaches
        // or passes it.
        if (TransitionScale == 1) SetMode(eDisplayMode::ShowingAll);
    } else if (DisplayMode == eDisplayMode::Closing) {
        TransitionScale = Clamp01(TransitionScale - step);
        if (TransitionScale > 0) return;
        FinishedClosing();
        DropDeadSections();
        // Pinned sections outlive the full panel: if any are left, their area stays up, and
        // otherwise everything is hidden and the open button may return.
        State.PinnedSections.empty() ? Deactivate() : SetMode(eDisplayMode::ShowingPinned);
    }
}

// ---------------------------------------------------------------- the game's UI

void DebugPanelBlockUGUI::OnCreate() {
    DebugPanel::VisibilityChanged.Add(this, &DebugPanelBlockUGUI::OnDebugPanelVisibilityChanged);
}

void DebugPanelBlockUGUI::OnDestroy() {
    PersistentSingleton::OnDestroy();
    // If this goes while the panel is visible, no later event would switch the pointers on again.
    Pointers::SetEnabled(true);
}

void DebugPanelBlockUGUI::OnDebugPanelVisibilityChanged(bool isVisible) { Pointers::SetEnabled(!isVisible); }

// ---------------------------------------------------------------- options

std::string DebugPanelOptions::PanelSize() {
    // Needs a live panel, as the instance is used untested.
    return Format("{0} x {1}", DebugPanel::Instance()->ScreenWidth, DebugPanel::Instance()->ScreenHeight);
}

// The keys and types have to match those in Close, or a stored option isn't found again and the
// default takes its place.
void DebugPanelOptions::Load() {
    const LocalSettings settings("DebugPanelOptions");
    Opacity = settings.GetFloat("Opacity", 1);
    ShowBackground = settings.GetBool("ShowBackground");
    WidthLimit = settings.GetInt("WidthLimit", DebugPanel::MaxScreenWidth);
    HorizontalPosition = settings.GetFloat("HorizontalPosition", 0);
    HeightLimit = settings.GetInt("HeightLimit", DebugPanel::MaxScreenHeight);
    VerticalPosition = settings.GetFloat("VerticalPosition", 0.5f);
    HorizontalAlignment = settings.GetEnum<torvex::HorizontalAlignment>("HorizontalAlignment");
    VerticalAlignment = settings.GetEnum<torvex::VerticalAlignment>("VerticalAlignment");
}

// Closes the options page, not the panel. It can run twice, when the page closes and again from
// OnAppQuit, which is fine because it just writes the current values.
void DebugPanelOptions::Close() {
    LocalSettings settings("DebugPanelOptions");
    settings.SetFloat("Opacity", Opacity);
    settings.SetBool("ShowBackground", ShowBackground);
    settings.SetInt("WidthLimit", WidthLimit);
    settings.SetFloat("HorizontalPosition", HorizontalPosition);
    settings.SetInt("HeightLimit", HeightLimit);
    settings.SetFloat("VerticalPosition", VerticalPosition);
    settings.SetEnum("HorizontalAlignment", HorizontalAlignment);
    settings.SetEnum("VerticalAlignment", VerticalAlignment);
}

}  // namespace torvex
