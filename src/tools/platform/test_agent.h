// Lets automation outside the game drive the test scenes on a phone. A desktop has neither of the two sides.
#pragma once

#include "engine/engine.h"
#include "platform/device/android_bridge.h"

namespace torvex::game {

// Runs a named automation of the screen, from a library that is packaged with the test application.
class AutomaticInteraction {
public:
    static void Initialize();
    // After Initialize. Throws when the phone's side lacks something.
    static void RunUIAutomation(const std::optional<std::string>& automationToRun);

private:
    static inline Shared<AndroidClass> m_javaClass;
};

// Hands the running activity to the test agent, which then watches it.
class TestAgent : public Component {
    REGISTERED(TestAgent)
public:
    void OnStart() override;
    void sendActivityReference(const std::string& packageName);
    void startService() const;
    void KillAllOpenPackages();  // those of the advert network

private:
    Shared<AndroidClass> m_player, customClass;
    Value m_activity;
};

}  // namespace torvex::game
