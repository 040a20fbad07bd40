// The manual tests of the platform's services: ./play --scene PlatformTests, choose the analytics providers and start.
// Each service has a screen, a template in the folder "testers/manual"; the menu finds them all.
#pragma once

#include "engine/object/singleton.h"
#include "engine/uikit/control.h"
#include "engine/uikit/label.h"

namespace torvex::game {

// ---------------------------------------------------------------- the menu

// On top of each screen.
class TestAppScreen : public Component {
    REGISTERED(TestAppScreen)
public:
    const std::string& GetScreenName() const { return m_testScreenName; }

private:
    std::string m_testScreenName;  // on its button
};

struct TestAppScreenRegister {
    // The names of the templates in a folder, sorted.
    static std::vector<std::string> FindTestScreens(const std::string& folder);
};

// A button for each screen. The chosen one is shown alone; at first none is.
class MainMenu : public Component {
    REGISTERED(MainMenu)
public:
    void OnStart() override { SetupMenu(); }
    void ButtonPressed(const Ref<Node>& screenToEnable);

private:
    void SetupMenu();

    std::string m_screenFolder;
    std::string m_buttonPrefab = "TesterMenuButton";
    Ref<Node> m_buttonList, m_testScreenViewport;
};

class MainMenuButton : public Component {
    REGISTERED(MainMenuButton)
public:
    void Initialize(const Ref<MainMenu>& parent, const Ref<Node>& screen, const std::string& label);
    void OnClick() { m_parent->ButtonPressed(m_testScreen); }

private:
    Ref<Label> m_label;
    Ref<MainMenu> m_parent;
    Ref<Node> m_testScreen;
};

// ---------------------------------------------------------------- results

// One line that tells how the last step went.
class DebugMessaging : public SingletonBehaviour<DebugMessaging> {
    REGISTERED(DebugMessaging)
public:
    NESTED_ENUM(TestResult, int32_t, Pass, RequiresAction, Fail)

    static void Log(const std::string& message, TestResult action);

private:
    Ref<Label> m_debugText;
};

// What the game logs while the tests run.
class DebugControl : public Component {
    REGISTERED(DebugControl)
public:
    void OpenDebug();
    void CloseDebug();
    void ClearDebug();

    void OnEnable() override;
    void OnDisable() override;
    void OnUpdate() override;

private:
    static void OnLog(Severity severity, const Object* context, std::span<const std::string> lines);

    Ref<Node> debugPanel;
    Ref<Label> debugText;
};

}  // namespace torvex::game
