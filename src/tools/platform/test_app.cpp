/*
 * Builds the menu of test screens and shows verdicts and log lines. MainMenu makes a hidden
 * instance and a button for each template of a folder; a click goes from the button back to the
 * menu, which switches screens. DebugControl collects log lines under a mutex on the logging
 * thread and writes them to its label in OnUpdate.
 */
#include "tools/platform/test_app.h"

#include <mutex>

#include "core/text.h"
#include "platform/log/log_capture.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

// ---------------------------------------------------------------- the menu

DESCRIBE(TestAppScreen, Component) { FIELDS(m_testScreenName); }
DESCRIBE(MainMenu, Component) { FIELDS(m_screenFolder, m_buttonPrefab, m_buttonList, m_testScreenViewport); }
DESCRIBE(MainMenuButton, Component) {
    FIELDS(m_label);
    OPERATIONS(OnClick);
}

std::vector<std::string> TestAppScreenRegister::FindTestScreens(const std::string& folder) {
    Debug::Log("TestAppScreenRegister: Registering Screens Started");
    std::vector<std::string> screens = Resources::Names(Template::kFolder);
    std::erase_if(screens, [&](const std::string& name) {
        // The slashes on both sides match whole folder names: "testers/manual" doesn't pick up a
        // template under "testers/manual2".
        return Resources::PathOf(Template::kFolder, name).find("/" + folder + "/") == std::string::npos;
    });
    Debug::Log("TestAppScreenRegister: Registered {0} test screens", screens.size());
    return screens;
}

void MainMenu::SetupMenu() {
    for (const std::string& name : TestAppScreenRegister::FindTestScreens(m_screenFolder)) {
        const Ref<Node> instance = Instantiate(name, m_testScreenViewport);
        instance->SetName(name);
        instance->SetActive(false);
        // The screen's name is read without a check, so a template in this folder needs a
        // TestAppScreen that Find can reach.
        InstantiateAs<MainMenuButton>(m_buttonPrefab, m_buttonList)
            ->Initialize(this, instance, instance->Find<TestAppScreen>()->GetScreenName());
    }
}

void MainMenu::ButtonPressed(const Ref<Node>& screenToEnable) {
    // The chosen screen is switched off with the rest, so pressing the button of the visible
    // screen turns it off and on again.
    for (const Ref<Node>& screen : m_testScreenViewport->Children()) screen->SetActive(false);
    SetActive(screenToEnable, true);
}

void MainMenuButton::Initialize(const Ref<MainMenu>& parent, const Ref<Node>& screen,
                                const std::string& label) {
    m_parent = parent;
    m_testScreen = screen;
    SetText(m_label, label);
}

// ---------------------------------------------------------------- results

DESCRIBE(DebugMessaging, Component) { FIELDS(m_debugText); }

// The message follows the coloured verdict without a space, so the caller supplies one: " signed
// in" with Pass gives "Result: <color=green>Pass</color> signed in". Without an instance nothing
// is shown.
void DebugMessaging::Log(const std::string& message, TestResult action) {
    const auto show = [&](const char* colour) {
        if (Instance())
            SetText(Instance()->m_debugText, Format("Result: <color={0}>{1}</color>{2}", colour,
                                                    std::string(NameOf(action)), message));
    };
    switch (action) {
        case TestResult::Pass: return show("green");
        case TestResult::RequiresAction: return show("orange");
        case TestResult::Fail: return show("red");
    }
    Debug::Assert(false, "Unknown Action Type: {0}", static_cast<int>(action));
}

DESCRIBE(DebugControl, Component) {
    FIELDS(debugPanel, debugText);
    OPERATIONS(OpenDebug, CloseDebug, ClearDebug);
}

namespace {

// Lines come from any thread.
std::mutex g_mutex;
std::vector<std::string> g_lines;

}  // namespace

void DebugControl::OnLog(Severity /*severity*/, const Object* /*context*/,
                         std::span<const std::string> lines) {
    constexpr size_t kMost = 3;  // of an exception's report, without the calls that led there
    const std::lock_guard lock(g_mutex);
    // first() must not ask for more than the span holds, hence the min: a report of ten lines
    // gives three, a single line gives one.
    for (const std::string& line : lines.first(std::min(lines.size(), kMost))) g_lines.push_back(line);
}

void DebugControl::OnEnable() {
    VantorLogCapture::Start();
    for (const Topic topic : {Topic::Vantor, Topic::VantorAds, Topic::VantorAnalytics, Topic::VantorCore,
                              Topic::VantorNotifications, Topic::VantorSocial, Topic::VantorStore})
        LogTopics::Enable(topic);
    Debug::AddListener(&DebugControl::OnLog);
}
// Takes off the listener alone; the capture and the topics that OnEnable turned on stay on.
void DebugControl::OnDisable() { Debug::RemoveListener(&DebugControl::OnLog); }

void DebugControl::OnUpdate() {
    constexpr size_t kMostLines = 14;
    // OnLog takes this same mutex, which isn't recursive, so keep log calls out of the code below.
    const std::lock_guard lock(g_mutex);
    // Spares rebuilding the text when nothing is new, and ensures that front() below has a line to
    // return.
    if (g_lines.empty()) return;
    std::vector<std::string> shown = Split(debugText ? debugText->GetText() : "", '\n');
    shown.insert(shown.end(), g_lines.begin(), g_lines.end());
    g_lines.clear();
    // The oldest lines go first: 13 shown and 4 new make 17, so the first 3 are dropped and 14
    // remain.
    if (shown.size() > kMostLines) shown.erase(shown.begin(), shown.end() - kMostLines);
    std::string text = shown.front();
    for (size_t i = 1; i < shown.size(); ++i) text += "\n" + shown[i];
    SetText(debugText, text);
}

void DebugControl::OpenDebug() { SetActive(debugPanel, true); }
void DebugControl::CloseDebug() { SetActive(debugPanel, false); }
// Empties the label but not g_lines, so lines still waiting there appear at the next update.
void DebugControl::ClearDebug() { SetText(debugText, ""); }

}  // namespace torvex::game
