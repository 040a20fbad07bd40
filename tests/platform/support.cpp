/*
 * Checks what the support service hands over: its install settings as JSON, a report file for an
 * email conversation, and the push messages it shows. The fixture brings up notifications before
 * each test, and the tests create the support service themselves. The settings are compared as
 * text, so the order of their keys counts too.
 */
#include "platform/services/support.h"

#include "core/files.h"
#include "platform/fresh_device.h"
#include "platform/services/email.h"
#include "platform/services/notifications.h"

namespace torvex::game {
namespace {

class HelpDesk : public FreshDevice {
protected:
    HelpDesk() { VantorNotifications::Create()->Initialize(); }
    // The variable belongs to the whole process. Removing it here works even when a test stops
    // halfway.
    ~HelpDesk() override { unsetenv("TORVEX_SUPPORT_EMAIL"); }

    static void MakeForChildren(VantorSupport& support) {
        void* owner = &support;
        const Field* field = VantorSupport::StaticType().FindField("m_bEnableCOPPAMode", &owner);
        field->SetValue(owner, true);
    }
};

TEST_F(HelpDesk, GetsOnlyWhatThereIs) {
    VantorSupport& support = *VantorSupport::Create();
    // The closing brace is left off so that each check can append the keys it expects.
    const std::string always =
        R"({"screenOrientation":-1,"disableEntryExitAnimations":"no","enableInboxPolling":"no",)"
        R"("enableInAppNotification":"yes","enableDefaultFallbackLanguage":"yes","enableLogging":"no")";
    EXPECT_EQ(ToJson(support.GetInstallConfig()), always + "}");

    support.UpdateMetadata.Add([](auto&, auto& tags) { tags.push_back("vip1"); });
    EXPECT_EQ(ToJson(support.GetInstallConfig()), always + R"(,"tags":["vip1"]})");

    // The tag added before stays, and the two privacy keys go in front of it.
    MakeForChildren(support);
    EXPECT_EQ(ToJson(support.GetInstallConfig()),
              always + R"(,"fullPrivacy":"yes","enableContactUs":"no","tags":["vip1"]})");
}

TEST_F(HelpDesk, AConversationIsAnEmailWithAReport) {
    VantorSupport& support = *VantorSupport::Create();
    support.Login("player-7", "Ann", "ann@torvex.example");
    support.LeaveBreadcrumb("Race.Start");
    const auto report = [] {
        return ReadFile(DataFolder() + "/" + VantorEmail::k_sMetadataFilename).value_or("");
    };
    // Without a support address no report is written. The same call has to write one as soon as
    // the variable is set.
    support.ShowPrefilledConversation("My car is gone");
    EXPECT_EQ(report(), "") << "nobody would read it";

    setenv("TORVEX_SUPPORT_EMAIL", "help@torvex.example", 1);
    support.ShowPrefilledConversation("My car is gone");
    EXPECT_TRUE(report().starts_with(VantorEmail::GetDeviceDetailsMetadata() + "Version: ")) << report();
    for (const char* fact : {"player-7", "Ann", "Race.Start"})
        EXPECT_NE(report().find(fact), std::string::npos);
}

TEST_F(HelpDesk, OnlyItsOwnPushMessagesAreShown) {
    const Ref<VantorSupport> support = VantorSupport::Create();
    const auto pushes = VantorNotifications::Get()->GetNode()->Find<PushNotificationHandler>();
    pushes->SetFcmPushNotificationToken("token");
    EXPECT_EQ(support->FCMPushNotificationToken(), "token");
    // The origin is compared with its case, so "Helpshift" is not shown and "helpshift" is. The
    // refused one goes first, because the count is of all notifications so far.
    for (const auto& [origin, count] : {std::pair{"Helpshift", 0}, {"helpshift", 1}}) {
        pushes->SetFcmPushNotificationMessage({"server", {{"origin", origin}, {"message", "We found it"}}});
        EXPECT_EQ(std::ssize(VantorNotifications::Get()->GetAndroidNotifications()), count);
    }
}

}  // namespace
}  // namespace torvex::game
