// The small screens: the platform's log, the help desk with push messages, and the device's app-set id.
#pragma once

#include "engine/uikit/dropdown.h"
#include "engine/uikit/label.h"
#include "platform/log/vantor_log.h"
#include "platform/services/push_messaging.h"
#include "platform/user_details.h"

namespace torvex::game {

// Sends lines of each severity to a provider, or to all while none is chosen.
class LogTesting : public Component {
    REGISTERED(LogTesting)
public:
    void OnCreate() override;
    void UpdateUserId();
    void UpdateProvider();
    void UpdateThreshold();

    void SendLog();
    void SendWarningLog();
    void SendErrorLog();
    void SendExceptionLog();

private:
    void AddProviders();
    void SetData();

    Ref<Dropdown> thresholdDropdown, providersDropdown;
    Ref<Label> appVersion, dataVersion, userId, platform, environment;
    Ref<UserDetails> m_userDetails;
    std::vector<std::string> m_providers;  // as the dropdown lists them
    std::string loggingProvider;           // empty for all
    LoggingThreshold loggingThreshold = LoggingThreshold::Info;
};

class SupportTester : public Component {
    REGISTERED(SupportTester)
public:
    void OnCreate() override;
    void ShowFAQ();

private:
    void UpdateMetaData(std::map<std::string, std::string>& meta, std::vector<std::string>& tags);
};

// Shows the device's token and who sent the last push message.
class CloudMessaging : public Component {
    REGISTERED(CloudMessaging)
public:
    void OnStart() override;

private:
    void OnTokenReceived(const std::string& sender, const std::string& token);
    void OnMessageReceived(const std::string& sender, const PushMessage& message);

    Ref<Label> m_token, m_messageFrom;
};

class AppTracking : public Component {
    REGISTERED(AppTracking)
public:
    void OnStart() override { Start(AssignAppSetIdWhenAvailable()); }

private:
    Routine AssignAppSetIdWhenAvailable();
    Ref<Label> m_AppSetIdValueText;
};

}  // namespace torvex::game
