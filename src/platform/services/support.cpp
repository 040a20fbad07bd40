/*
 * Gathers what the help desk should know of a player and opens either a help page or a prefilled
 * e-mail. The user's id, listeners' facts and tags, and the latest breadcrumbs flow into
 * MakeReport, which goes into a file beside a page or into the mail itself. Whenever mail is
 * impossible, the conversation falls back to the page. Push messages of the help desk come back in
 * as local notifications.
 */
#include "platform/services/support.h"

#include <cstdlib>

#include "core/files.h"
#include "core/list.h"
#include "engine/store/data_folder.h"
#include "platform/backend/vantor_backend.h"
#include "platform/device/vantor_core.h"
#include "platform/services/email.h"
#include "platform/services/notifications.h"
#include "platform/user_details.h"

namespace torvex::game {

DESCRIBE(VantorSupport, Component) {
    FIELDS(m_bEnableCOPPAMode, m_bEnableHelpshiftPushNotifications, m_enableLogging, m_screenOrientation,
           m_notificationIcon, m_largeNotificationIcon);
}

void VantorSupport::OnCreate() {
    const Ref<UserDetails> userDetails = GetNode()->Add<UserDetails>();
    // An id may be known already or arrive later, so it is both read now and listened for.
    if (userDetails->HasUserId()) SetUserId(userDetails->UserId());
    userDetails->OnUserIdUpdated.Add(this, &VantorSupport::SetUserId);

    // The push handler is looked up only here, so the notifications must exist by now for tokens
    // and messages to arrive.
    if (!VantorNotifications::Exists()) return;
    if (const auto pushes = VantorNotifications::Get()->GetNode()->Find<PushNotificationHandler>()) {
        pushes->OnFCMPushTokenReceived.Add(this, &VantorSupport::OnFCMTokenReceived);
        pushes->OnFCMPushNotificationReceived.Add(this, &VantorSupport::OnFCMMessageReceived);
    }
}

// ---------------------------------------------------------------- who asks

void VantorSupport::Login(const std::string& id, const std::string& name, const std::string& email) {
    VantorCore::Log("VantorSupport: Setting user id to: " + id);
    // All three are replaced together. SetUserId passes an empty name and e-mail, so a new id also
    // drops those of the player before.
    m_userId = id;
    m_userName = name;
    m_userEmail = email;
}

void VantorSupport::LeaveBreadcrumb(const std::string& text) {
    constexpr size_t kMost = 100;
    m_breadcrumbs.push_back(text);
    // Text number 101 pushes out the first one.
    if (m_breadcrumbs.size() > kMost) m_breadcrumbs.pop_front();
}

JsonObject VantorSupport::GetInstallConfig() {
    std::map<std::string, std::string> facts;
    std::vector<std::string> tags;
    // Listeners fill both containers by reference, and they are asked anew on each call, so the
    // answer is as fresh as they make it.
    UpdateMetadata(facts, tags);

    const auto yesOrNo = [](bool isOn) { return isOn ? "yes" : "no"; };
    const JsonObject config{{"screenOrientation", static_cast<int32_t>(m_screenOrientation)},
                            {"disableEntryExitAnimations", "no"},
                            {"enableInboxPolling", "no"},
                            {"enableInAppNotification", yesOrNo(m_bEnableHelpshiftPushNotifications)},
                            {"enableDefaultFallbackLanguage", "yes"},
                            {"enableLogging", yesOrNo(m_enableLogging)}};
    if (!m_notificationIcon.empty()) config.Set("notificationIcon", m_notificationIcon);
    if (!m_largeNotificationIcon.empty()) config.Set("largeNotificationIcon", m_largeNotificationIcon);
    // These two are left out altogether in other builds, not set to "no" or "yes".
    if (m_bEnableCOPPAMode) {
        config.Set("fullPrivacy", "yes");
        config.Set("enableContactUs", "no");
    }
    if (!tags.empty()) config.Set("tags", List(tags));
    if (!facts.empty()) {
        const JsonObject metadata = JsonObject::New();
        for (const auto& [name, value] : facts) metadata.Set(name, value);
        config.Set("customMetaData", metadata);
    }
    return config;
}

std::string VantorSupport::MakeReport() {
    std::string report = "Version: " + VantorCore::GetBundleVersion() + "\n";
    const auto add = [&report](const std::string& name, const std::string& value) {
        // A fact without a value gets no line at all.
        if (!value.empty()) report += name + ": " + value + "\n";
    };
    add("Player", m_userId);
    if (!m_bEnableCOPPAMode) {
        add("Name", m_userName);
        add("E-mail", m_userEmail);
    }
    // The facts are taken from the same config that the help desk's program would get, so a
    // listener serves both.
    const JsonObject config = GetInstallConfig();
    if (const Value* metadata = config.Find("customMetaData"))
        for (const auto& [name, value] : metadata->As<JsonObject>()) add(name, value.As<std::string>());
    if (const Value* tags = config.Find("tags")) add("Tags", Join(tags->As<List<std::string>>(), ", "));

    // An empty line parts the facts from the breadcrumbs, which follow from the oldest to the
    // latest.
    report += "\n";
    for (const std::string& breadcrumb : m_breadcrumbs) report += breadcrumb + "\n";
    return report;
}

// ---------------------------------------------------------------- where he asks

void VantorSupport::ShowFAQQuestion(const std::string& id) {
    // The page's address needs the client's host; without a client no report is written either.
    if (!VantorBackend::Get()->HasClient()) return;
    // Written before the page opens, so that the file fits this question. It can hold a name and
    // an e-mail address, hence the access for the owner only.
    ReplaceFile(DataFolder() + "/" + kReportFile, MakeReport(), FileAccess::OwnerOnly);
    // Nothing is put between host and "pages/", so the host has to end with a slash.
    VantorCore::ShowWebPage(VantorBackend::Get()->Client().Host() + "pages/" + id);
}

std::string VantorSupport::MailAddress() const {
    const char* address = std::getenv("TORVEX_SUPPORT_EMAIL");
    // A build for children has no address even if the variable is set, so TakesMail says no and
    // conversations become the help page. getenv gives null for a variable that is not set.
    return m_bEnableCOPPAMode || !address ? "" : address;
}

void VantorSupport::ShowPrefilledConversation(const std::string& text) {
    const std::string address = MailAddress();
    if (address.empty()) return ShowFAQ();
    const auto status = VantorEmail::Send(address, VantorCore::GetProductName(), text, MakeReport(), true);
    // Only a missing mail program leads to the page; any other status is left as it is.
    if (status == VantorEmail::EmailStatus::kEmailClientUnavailble) ShowFAQ();
}

// ---------------------------------------------------------------- push messages

void VantorSupport::OnFCMTokenReceived(const std::string& token) {
    // The token itself stays out of the log.
    VantorCore::Log("VantorSupport: a push token arrived");
    m_pushToken = token;
}

// An answer of the help desk reaches the player as a notification.
void VantorSupport::OnFCMMessageReceived(const PushMessage& message) {
    const auto valueOf = [&message](const char* key) {
        const auto found = message.data.find(key);
        // A missing key reads as empty, so a message without "origin" fails the test below and is
        // ignored.
        return found == message.data.end() ? "" : found->second;
    };
    if (!m_bEnableHelpshiftPushNotifications || valueOf("origin") != "helpshift") return;
    VantorCore::Log("VantorSupport: a message of the help desk arrived");
    VantorNotifications::Get()->AddLocalNotification("HelpDesk", VantorCore::GetProductName(),
                                                     valueOf("message"), Duration::FromSeconds(1));
}

}  // namespace torvex::game
