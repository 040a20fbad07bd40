// Values that the team can change without a new build. They double as the values of A/B tests.
#pragma once

#include "core/signal.h"
#include "platform/analytics/services.h"

namespace torvex::game {

class RemoteConfiguration : public std::enable_shared_from_this<RemoteConfiguration> {
public:
    using Values = IRemoteValuesService::Values;

    // After each fetch, with the values of the activation before it.
    static inline Signal<const Values&> OnFirebaseRemoteConfigReceived;

    void Initialize(std::function<void()> onProcessDataComplete);  // which runs after each activation
    void Fetch();                                                  // does nothing while one is under way
    void Refresh() { Fetch(); }

    bool HasReceivedABTestData() const { return m_firebaseLatestABTestDataStringDict.Exists(); }
    const Values& ABTestData() const { return m_firebaseLatestABTestDataStringDict; }
    // None without any values; empty for an unknown key.
    static std::optional<std::string> GetGameConfigValue(const std::string& key);
    static std::string GetABTestAttributeString(const std::string& key, const std::string& otherwise);
    static std::string GetABTestItemAttributeString(const std::string& item, const std::string& attribute,
                                                    const std::string& otherwise);

    // ---- values that name a field: "HUD.Panel.Alpha" is Alpha of the component Panel on the node HUD
    struct AttributeName {
        std::string object, component, field;
    };
    static AttributeName SplitAttributeName(const std::string& key);
    static void ApplyABTestAttributes(const std::string& prefix = "");      // calls SetAttribute("Alpha.0.5")
    static void AutoApplyABTestAttributes(const std::string& prefix = "");  // writes the field

private:
    void OnFetched(bool succeeded);

    Values m_firebaseLatestABTestDataStringDict;
    bool m_calledRemoteConfig = false;
    std::function<void()> OnProcessDataComplete;
};

}  // namespace torvex::game
