// The help desk. Its articles are web pages of the backend. What it should know of a player who asks for help goes into
// a file in the data folder. A conversation is an e-mail to TORVEX_SUPPORT_EMAIL with all that; without such an address
// the page about help opens, which tells how to report a fault.
#pragma once

#include <deque>

#include "core/json.h"
#include "platform/service.h"
#include "platform/services/push_messaging.h"

namespace torvex::game {

class VantorSupport : public VantorSingleton<VantorSupport> {
    REGISTERED(VantorSupport)
public:
    NESTED_ENUM(ScreenOrientation, int32_t, ORIENTATION_DEFAULT = -1, ORIENTATION_LANDSCAPE,
                ORIENTATION_PORTRAIT)
    static constexpr const char *kReportFile = "support.txt", *kAllQuestions = "support";

    void OnCreate() override;

    // ---- who asks
    void SetUserId(const std::string& id) { Login(id, "", ""); }
    void Login(const std::string& id, const std::string& name, const std::string& email);
    void LeaveBreadcrumb(const std::string& text);  // what the player just did; only the latest are kept
    Signal<std::map<std::string, std::string>&, std::vector<std::string>&> UpdateMetadata;  // facts and tags
    // What a help desk's own program is started with. "tags" and "customMetaData" when a listener added some; for
    // children also "fullPrivacy" and "enableContactUs".
    JsonObject GetInstallConfig();

    // ---- where he asks
    bool TakesMail() const { return !MailAddress().empty(); }
    void ShowFAQ() { ShowFAQQuestion(kAllQuestions); }
    void ShowFAQSection(const std::string& id) { ShowFAQQuestion(id); }  // a section is a page, too
    void ShowFAQQuestion(const std::string& id);
    void ShowConversation() { ShowPrefilledConversation(""); }
    void ShowPrefilledConversation(const std::string& text);

    const std::string& FCMPushNotificationToken() const { return m_pushToken; }  // the latest

private:
    std::string MailAddress() const;  // empty when nobody answers
    std::string MakeReport();
    void OnFCMTokenReceived(const std::string& token);
    void OnFCMMessageReceived(const PushMessage& message);

    bool m_bEnableCOPPAMode = false;                  // a build for children: no names, no conversations
    bool m_bEnableHelpshiftPushNotifications = true;  // answers of the help desk
    bool m_enableLogging = false;                     // of its program
    ScreenOrientation m_screenOrientation = ScreenOrientation::ORIENTATION_DEFAULT;
    std::string m_notificationIcon, m_largeNotificationIcon;  // empty for the program's own
    std::string m_userId, m_userName, m_userEmail, m_pushToken;
    std::deque<std::string> m_breadcrumbs;
};

}  // namespace torvex::game
