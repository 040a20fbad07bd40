// The questions before the boot: who is asked what, and which privacy modes follow.
#include "core/json.h"
#include "engine/app/arguments.h"
#include "engine/input/script.h"
#include "engine/object/node_path.h"
#include "engine/object/scene.h"
#include "game/base/game.h"
#include "platform/fresh_device.h"
#include "platform/services/privacy.h"
#include "platform/services/region_restrictions.h"
#include "ui/startup/consent_flow.h"
#include "ui/startup/consent_sheet.h"

namespace torvex::game {
namespace {

// TearDown also serves in the middle of tests to end one start before the next. It clears the
// scene, the game and the privacy modes but doesn't delete the saved preferences, so the next
// start still finds the earlier answers.
class Consent : public FreshDevice {
protected:
    void SetUp() override { PrivacyConsent::Clear(); }
    void TearDown() override {
        Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
        EndGame();
        PrivacyConsent::Clear();
        ConsentSheet::failsToOpen = false;
    }

    // What the service told some hours ago; it isn't asked again within a day.
    static void SetRegion(bool needsAge, bool needsForm, double hoursAgo = 1) {
        CMPRestrictionsDTO rules;
        // The record's age decides whether it still counts: 30 hours put it 108,000 seconds back,
        // past the limit of a day.
        rules.serverTime = Clock::UtcNow().AddSeconds(-3600 * hoursAgo).ToIso();
        rules.IsAgeGateRequired = needsAge;
        rules.IsCMPRequired = needsForm;
        VantorPlayerPrefs::SetString(RegionRestrictions::k_serialisedCMPRestrictionModelKey, ToJson(rules));
    }
    // Answers what is asked, by touch, until the game wakes. Returns the questions.
    std::string Begin(const std::string& age, const std::string& answer,
                      const std::function<void(ConsentFlow&)>& prepare = {}) {
        std::string questions;
        Scenes::Load("Start");
        // One frame has to run before the flow can be found; prepare then changes it before a
        // question is answered.
        if (prepare) {
            App::RunFrame();
            prepare(*First<ConsentFlow>());
        }
        const auto tap = [&](const std::string& path) {
            Run(0.5);  // until it has come to rest
            InputScript::Play("- {tap: " + path + "}", "");
            Run(1);
        };
        // The condition does the work itself: it answers what is on the screen, then reports
        // whether the game exists. A sheet that stayed open after its tap would be recorded again,
        // so the returned text also shows that no question came twice.
        RunUntil([&] {
            if (const Ref<BasicAgeGateStrategy> gate = First<BasicAgeGateStrategy>()) {
                questions += "age ";
                tap("/Consent/AgeGate/Sheet/" + age);
            }
            if (ConsentSheet::IsOpen()) {
                questions += "form ";
                tap("/ConsentSheet/Sheet/" + answer);
            }
            return Game::Exists();
        });
        return questions;
    }
    // The modes that are on for all services.
    static std::string Modes() {
        using Mode = PrivacyConsent::ConsentTypes;
        std::string modes;
        // One service without the mode, or with Allow unset, is enough to leave it out. Names come
        // in the order of the loop with a space behind each, and the expected texts have to match
        // that.
        const auto services = DataProcessors::GetDataProcessingServices();
        for (const Mode mode : {Mode::COPPA, Mode::FullPrivacy, Mode::NoTracking}) {
            const bool isOnEverywhere = std::ranges::all_of(services, [&](const DataProcessor& service) {
                return std::ranges::any_of(
                    PrivacyConsent::GetStatusesForDps(service.name),
                    [&](const auto& state) { return state.Consent == mode && state.Allow; });
            });
            if (isOnEverywhere) modes += NameOf(mode) + " ";
        }
        return modes;
    }
};

TEST_F(Consent, AsksWhatAgeAndRegionNeed) {
    // age and answer name the buttons to tap; they are empty where no answer is due.
    struct Case {
        const char* name;
        bool needsAge, needsForm;
        const char *age, *answer;
        const char *questions, *modes;
        bool formFails = false;
    };
    // The child and the teen get no form. A form that can't open leaves even an adult with the
    // same strict modes as the child.
    const Case cases[] = {
        {"a child", true, true, "Child", "", "age ", "COPPA FullPrivacy NoTracking "},
        {"13 to 15", true, true, "Teen", "", "age ", "NoTracking "},
        {"16 to 17, denies", true, true, "Youth", "DenyAll", "age form ", "NoTracking "},
        {"an adult accepts", true, true, "Adult", "Accept", "age form ", ""},
        {"an adult denies", true, true, "Adult", "DenyAll", "age form ", "NoTracking "},
        {"nothing required", false, false, "", "", "", ""},
        {"the form fails", true, true, "Adult", "", "age ", "COPPA FullPrivacy NoTracking ", true},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // This order is needed: TearDown resets failsToOpen, and DeleteAll would wipe the record
        // that SetRegion writes.
        TearDown();
        VantorPlayerPrefs::DeleteAll();
        ConsentSheet::failsToOpen = c.formFails;
        SetRegion(c.needsAge, c.needsForm);
        EXPECT_EQ(Begin(c.age, c.answer), c.questions);
        EXPECT_EQ(Modes(), c.modes);
        EXPECT_EQ(ConsentManager::Get()->CanResurfaceCMP(),
                  std::string(c.questions).find("form") != std::string::npos);

        ConsentSheet::failsToOpen = false;
        EXPECT_EQ(ConsentManager::Get()->CMPFailedToInitialise, c.formFails);
        if (c.formFails) {
            EXPECT_TRUE(ConsentManager::Get()->CanConsentToCmp) << "the age allows it all the same";
            continue;
        }
        // This time the preferences are kept. The modes were cleared, so finding the same ones
        // again shows that the start restored them from the saved answers.
        TearDown();
        EXPECT_EQ(Begin("", ""), "") << "the second start asks nothing";
        EXPECT_EQ(Modes(), c.modes);
    }
}

TEST_F(Consent, HisLastAnswerReplacesTheFirst) {
    SetRegion(true, true);
    Begin("Adult", "DenyAll");
    ASSERT_TRUE(RunUntil(&Game::TargetedAdsDeclined));
    // Begins from a refusal, so both turns change the answer. The form can be found as soon as
    // DisplayCMPDialog returns, and one frame later the modes must be right.
    for (const bool isAccepted : {true, false}) {
        ConsentFlow::DisplayCMPDialog([](bool) {});
        const Ref<ConsentSheet> form = First<ConsentSheet>();
        isAccepted ? form->OnAcceptAll() : form->OnDenyAll();
        App::RunFrame();
        EXPECT_EQ(Game::TargetedAdsAccepted(), isAccepted);
        EXPECT_EQ(Modes(), isAccepted ? "" : "NoTracking ");
    }
}

TEST_F(Consent, AsksTheServiceOnceADay) {
    EXPECT_FALSE(RegionRestrictions::IsFresh());
    EXPECT_EQ(Begin("Adult", "Accept"), "age form ");
    EXPECT_TRUE(RegionRestrictions::IsFresh());
    SetRegion(true, true, 30);
    EXPECT_FALSE(RegionRestrictions::IsFresh());
    // Text that holds no usable record must be refused, not taken for rules that require nothing.
    for (const char* text : {"", "null", "[]", "no record"})
        EXPECT_FALSE(RegionRestrictions::Read(text)) << text;
}

TEST_F(Consent, AsksEverythingWhereTheRegionIsUnknown) {
    char program[] = "test", option[] = "--server", nowhere[] = "http://127.0.0.1:1/";
    char* arguments[] = {program, option, nowhere};
    // Points the game at a server that isn't expected to answer. With no saved record either, both
    // questions come.
    Arguments::Set(3, arguments);
    EXPECT_EQ(Begin("Adult", "Accept"), "age form ");
    TearDown();
    SetRegion(false, false, 30);
    VantorPlayerPrefs::SetInt(ConsentFlow::k_ageGroupKey, -1, false);
    EXPECT_EQ(Begin("Adult", "Accept"), "") << "an old answer is better than none";
    // Back to the program name alone, so the server option doesn't reach later tests.
    Arguments::Set(1, arguments);
}

TEST_F(Consent, AsksInEveryRegionAndAtEveryStartWhenTheSceneSaysSo) {
    SetRegion(false, false);
    // The first switch overrules a region that requires nothing, the second a saved age: the
    // adult's answers are still stored, yet the next start asks again and ends with the child's
    // modes.
    const auto askAlways = [](ConsentFlow& flow) {
        flow.m_applyRegionRestrictions = false;
        flow.m_alwaysDisplayAgeGate = true;
    };
    EXPECT_EQ(Begin("Adult", "Accept", askAlways), "age form ");
    TearDown();
    EXPECT_EQ(Begin("Child", "", askAlways), "age ");
    EXPECT_EQ(Modes(), "COPPA FullPrivacy NoTracking ");
}

}  // namespace
}  // namespace torvex::game
