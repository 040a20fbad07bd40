/*
 * Calls Java classes on a phone through the Android bridge. AutomaticInteraction looks its class
 * up once and keeps it for later runs, while TestAgent hands over the current activity before it
 * starts the agent's service.
 */
#include "tools/platform/test_agent.h"

namespace torvex::game {

void AutomaticInteraction::Initialize() {
    constexpr const char* kClass = "com.vantor.autointeraction.InteractionInterface";
    m_javaClass = AndroidClass::Find(kClass);
    if (!m_javaClass) Debug::Log("Cannot find {0}", kClass);
}

void AutomaticInteraction::RunUIAutomation(const std::optional<std::string>& automationToRun) {
    const Value activity = AndroidClass::Get(AndroidClass::kPlayer)->Field("currentActivity");
    const Value context = activity.As<Shared<AndroidClass>>()->Call("getApplicationContext");
    // Without a name the Java side gets an empty Value, not an empty string.
    m_javaClass->Call("RunUiAutomation", {context, automationToRun ? Value(*automationToRun) : Value()});
}

DESCRIBE(TestAgent, Component) { OPERATIONS(KillAllOpenPackages); }

void TestAgent::OnStart() {
    if (!AndroidClass::HasAny()) return;  // this is no phone
    sendActivityReference("com.vantor.testagent.AgentBootstrap");
    startService();
}

void TestAgent::sendActivityReference(const std::string& packageName) {
    m_player = AndroidClass::Get(AndroidClass::kPlayer);
    m_activity = m_player->Field("currentActivity");
    customClass = AndroidClass::Get(packageName);
    customClass->Call("receiveActivityInstance", {m_activity});
}

// Works on the class that sendActivityReference left in customClass, so that call has to come
// first.
void TestAgent::startService() const { customClass->Call("StartCheckerService"); }

void TestAgent::KillAllOpenPackages() {
    customClass = AndroidClass::Get("com.ironsource.sdk.controller.ControllerManager");
    customClass->Call("destroy");
}

}  // namespace torvex::game
