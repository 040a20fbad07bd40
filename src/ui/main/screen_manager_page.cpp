// The developers' page of the screens: hide them, find what costs time, and measure how much text the labels take.
#include "core/files.h"
#include "engine/devgui/gui.h"
#include "engine/store/data_folder.h"
#include "engine/uikit/layout.h"
#include "engine/uikit/widgets/extensions.h"
#include "engine/uikit/widgets/vantor_text.h"
#include "ui/dialogs/feature_intro_popup.h"
#include "ui/kit/widgets.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {
namespace {

// More of the widest letter than any label takes.
std::string ManyWs() { return std::string(800, 'W'); }

}  // namespace

// Drawn anew on each call, with each button answering true when pressed. The W count section costs
// a row per localisation key, so it stays out until its button is pressed, and from then on it
// remains open.
void ScreenManager::RenderDebugPanel() {
    if (Gui::Button(m_visibility ? "Hide UI" : "Show UI")) ToggleVisibility();
    if (Gui::Button(m_safeAreaEnabled ? "Hide Safe Area" : "Show Safe Area")) ToggleSafeArea();
    if (Gui::Button("Reset Update Popup Seen")) FeatureIntroPopup::ResetHasSeenUpdatePref();
    if (Gui::Button("Log Enabled Animators")) LogEnabledAnimators();
    if (Gui::Button("Log Enabled Masks")) LogEnabledMasks();
    if (!m_debugWCountsOpen) {
        m_debugWCountsOpen = Gui::Button("W COUNTS");
        return;
    }

    const GuiVertical counts;
    const auto& keys = DescribeEnum(LocalisationKeys::None).Members();
    // Gives each key a slot before CalculateWCounts can start, since the measuring indexes this
    // vector without checking its size.
    m_debugWCounts.resize(keys.size());
    // While a calculation runs, its button isn't drawn, so a second one can't be started from
    // here.
    if (m_debugCalculateWCounts) return Gui::Label("Calculating W Counts...");
    if (Gui::Button("Set Ws On Current Screen")) SetWTexts();
    if (Gui::Button("Calculate W Counts")) Start(CalculateWCounts());
    for (size_t key = 0; key < keys.size(); ++key) {
        const GuiHorizontal row;
        Gui::Label(keys[key].first);
        Gui::Label(std::to_string(m_debugWCounts[key]), Width(50));
    }
}

// ---------------------------------------------------------------- what is seen

void ScreenManager::ToggleVisibility() {
    // The flag is kept besides being applied, because OnLateUpdate goes on enforcing it while the
    // screens are hidden.
    m_visibility = !m_visibility;
    for (const Ref<VantorScreenBase>& screen : m_screenList)
        if (screen) screen->ToggleVisibility(m_visibility);
}

// After the animators, which would show an opening screen again.
void ScreenManager::OnLateUpdate() {
    if (m_visibility) return;
    // Repeated every frame, which also catches screens created after the UI was hidden.
    for (const Ref<VantorScreenBase>& screen : m_screenList)
        if (screen) screen->ToggleVisibility(false);
}

void ScreenManager::ToggleSafeArea() {
    m_safeAreaEnabled = !m_safeAreaEnabled;
    SetActive(m_safeAreaObject, m_safeAreaEnabled);
    // The sprite is set only on showing, so a picture nobody asks for is never loaded.
    if (m_safeAreaEnabled && m_safeAreaImage && !m_safeAreaImageName.empty())
        m_safeAreaImage->SetSprite(m_safeAreaImageName);
}

void ScreenManager::LogEnabledAnimators() const {
    // Inactive nodes are searched too, so an animator without a controller is reported even where
    // it is switched off. One with a controller is logged only while it runs.
    for (const Ref<Animator>& animator : GetNode()->FindAllInChildren<Animator>(Inactive::Too)) {
        const std::string path = VantorUIUtils::GetComponentPath(*animator);
        if (!animator->HasController())
            Debug::Log("Animator with null AnimatorController found at: {0}", path);
        else if (animator->IsActiveAndEnabled())
            Debug::Log("Enabled Animator found at: {0}", path);
    }
}

void ScreenManager::LogEnabledMasks() const {
    // One sweep for each shape, so the log lists all picture masks before the rectangular ones.
    for (const auto& [shape, name] :
         {std::pair{Mask::Shape::Picture, "Mask"}, {Mask::Shape::Rectangle, "RectMask2D"}})
        for (const Ref<Mask>& mask : GetNode()->FindAllInChildren<Mask>())
            if (mask->m_shape == shape && mask->IsActiveAndEnabled())
                Debug::Log("Enabled {0} found at: {1}", name, VantorUIUtils::GetComponentPath(*mask));
}

// ---------------------------------------------------------------- room for translators

void ScreenManager::SetWTexts() {
    for (const Ref<VantorScreenBase>& screen : Get()->m_screenList) {
        if (!screen || !screen->IsOpen()) continue;
        for (const Ref<VantorText>& label : screen->GetNode()->FindAllInChildren<VantorText>()) {
            // Wrapping and truncating let the long text fill the label's box and cut off the rest,
            // which shows the room there is. The former text isn't kept.
            label->SetHorizontalWrapping(VantorText::HorizontalOverflow::Wrap);
            label->SetVerticalWrapping(VantorText::VeritcalOverflow::Truncate);
            label->SetMinSize(0);
            label->SetText(ManyWs());
        }
    }
}

int ScreenManager::CheckForOverflow(const Label& label) { return label.CountFitting(ManyWs()); }

// Measures every screen, including those not made yet: it asks for them, waits for their assets,
// measures one screen per frame, then writes a table to the data folder. The flag stays set
// throughout, so the page shows a notice instead of the numbers.
Routine ScreenManager::CalculateWCounts() {
    m_debugCalculateWCounts = true;
    // Resources without a prefab path have nothing to load and are left out.
    for (const ScreenResource* resource : AllResources())
        if (!resource->Instance() && !resource->PrefabPath().empty())
            EventRouter::Route(VantorUIEventCode::Prewarm, ResourceIndexToEnum(resource->ResourceIndex()));
    co_await Until([this] { return AllAssetsLoaded(); });

    // Walks by index because screens may be added or removed during the wait in each round, which
    // would invalidate iterators.
    for (size_t i = 0; i < m_screenList.size(); ++i) {
        if (m_screenList[i]) MeasureLabels(*m_screenList[i]);
        co_await EndOfFrame();
    }

    std::string lines;
    // One line per key: its name, a tab and its number. A key that no label uses is written as 0.
    for (const auto& [name, key] : DescribeEnum(LocalisationKeys::None).Members())
        lines += Format("{0}\t{1}\n", name, m_debugWCounts[static_cast<size_t>(key)]);
    const std::string file = DataFolder() + "/wCounts.txt";
    if (ReplaceFile(file, lines)) Debug::Log("The W counts are in {0}", file);
    m_debugCalculateWCounts = false;
}

// Labels that grow with their text have no limit.
void ScreenManager::MeasureLabels(VantorScreenBase& screen) {
    // A closed screen's canvas is turned on and laid out at once, because the count depends on the
    // label's final size. The last line turns it off again unless the screen is open.
    screen.EnableCanvas(true);
    Canvas::LayoutNow();
    for (const Ref<VantorText>& label : screen.GetNode()->FindAllInChildren<VantorText>()) {
        if (!label->IsLocalised() || label->FindInParents<FitToContent>()) continue;
        int& least = m_debugWCounts[static_cast<size_t>(label->LocalisationKey())];
        // Keeps the smallest count plus one, so that a label with room for nothing gives 1 and
        // differs from 0, no label. Counts of 12, 9 and 15 store 13, then 10, and leave 10.
        if (const int count = CheckForOverflow(*label); least == 0 || count < least) least = count + 1;
    }
    screen.EnableCanvas(screen.IsOpen());
}

}  // namespace torvex::game
