// Screens, popups and overlays that are nothing but templates: they open, stack and close by events.
#include "caught_log.h"
#include "engine/render/particles.h"
#include "engine/uikit/screen.h"
#include "engine/uikit/screens/screen_manager.h"
#include "engine/uikit/widgets/gesture_controller.h"
#include "engine/uikit/widgets/vantor_button.h"

namespace torvex {
namespace {

using Code = VantorUIEventCode;

class Screens : public UiTest {
protected:
    void SetUp() override {
        UiTest::SetUp();
        m_screens = InstantiateAs<VantorScreenManager>("TestManager");
        m_hears = EventRouter::Global().Subscribe<Code>(
            EventHandler([this](const EventCode& code, const Value& payload) {
                const auto screen = payload.If<Ref<VantorScreenBase>>();
                if (screen && *screen) m_story += NameOf(*code.If<Code>()) + " ";
            }));
        RunFor(0.3);  // the gate opens
    }
    static void Tap(const std::string& path) { Play("- {tap: /Screens/" + path + "}"); }
    static void PressBack() { Play("- {key: Escape, for: 0.05}"); }
    std::string Taken() { return std::exchange(m_story, ""); }

    Ref<VantorScreenManager> m_screens;
    std::string m_story;  // what screens told of themselves
    RouterSubscription m_hears;
};

TEST_F(Screens, LeadFromOneToTheNextAndBack) {
    const std::string opened = "ScreenOpened ScreenWillTransitionIn ScreenHasTransitionedIn ",
                      closed = "ScreenWillTransitionOut ScreenHasTransitionedOut ScreenClosed ";
    EventRouter::Route(Code::GoToScreen, ScreenNames::CarScreen);
    RunFor(0.2);
    SavePicture("screens_1_first");
    EXPECT_EQ(Taken(), "ScreenCreated " + opened);

    Tap("TestScreen/Go");
    SavePicture("screens_2_next");
    EXPECT_EQ(Taken(), closed + "ScreenCreated " + opened +
                           "ScreenCreated OverlayOpened OverlayWillTransitionIn OverlayHasTransitionedIn ");

    Tap("TestShop/Ask");
    SavePicture("screens_3_popup");
    EXPECT_EQ(Taken(), "ScreenCreated PopupOpened PopupWillTransitionIn PopupHasTransitionedIn ");
    // In front of the screen, which reaches 12, whatever its template says.
    EXPECT_EQ(m_screens->GetPopupInstance(PopupNames::MessagePopup)->GetLowestSortingOrder(), 13);

    PressBack();
    SavePicture("screens_4_popup_closed");
    EXPECT_EQ(Taken(), "PopupWillTransitionOut PopupHasTransitionedOut PopupClosed ");

    PressBack();
    SavePicture("screens_5_back");
    EXPECT_EQ(Taken(), closed + opened);
    EXPECT_TRUE(m_screens->IsScreenOpen(ScreenNames::CarScreen));
    PressBack();  // the first screen leads nowhere
    EXPECT_EQ(Taken(), "");
}

TEST_F(Screens, SparkleOnlyWhileTheyAreSeen) {
    const Ref<Node> node = Show(
        "  - {node: Prize, parts: [CanvasGroup, VantorScreenBase], children: [{node: Sparks, parts: "
        "[{ParticleSystem: {m_rate: 50}}]}]}");
    const Ref<VantorScreenBase> screen = node->FindInChildren<VantorScreenBase>();
    const Ref<ParticleSystem> sparks = node->FindInChildren<ParticleSystem>();
    screen->Open();
    RunFor(0.2);
    screen->ToggleVisibility(false);
    EXPECT_FALSE(sparks->IsPlaying());
    screen->ToggleVisibility(true);
    EXPECT_TRUE(sparks->IsPlaying());
    screen->Close();
    EXPECT_FALSE(sparks->IsPlaying());
    screen->Open();
    EXPECT_TRUE(sparks->IsPlaying());
}

TEST_F(Screens, LoadAFewAtATime) {
    const PopupNames all[] = {PopupNames::MessagePopup, PopupNames::OfferPopup,     PopupNames::RewardsPopup,
                              PopupNames::DailyPopup,   PopupNames::ClubIntroPopup, PopupNames::AirportPopup,
                              PopupNames::FacebookPopup};
    for (const PopupNames name : all) EventRouter::Route(Code::OpenPopup, name);
    EXPECT_FALSE(GestureController::CanPressButton(0, true));
    const auto countOpen = [&] {
        return std::count_if(std::begin(all), std::end(all),
                             [&](PopupNames name) { return m_screens->IsPopupOpen(name); });
    };
    App::RunFrame();
    App::RunFrame();
    EXPECT_EQ(countOpen(), 5);
    App::RunFrame();
    EXPECT_EQ(countOpen(), 7);
    EXPECT_FALSE(GestureController::CanPressButton(0, true));
    RunFor(0.1);
    EXPECT_TRUE(GestureController::CanPressButton(0, true));
}

TEST_F(Screens, OpenWhatIsJustBeingMadeReady) {
    EventRouter::Route(Code::Prewarm, ScreenNames::CarScreen);
    EventRouter::Route(Code::GoToScreen, ScreenNames::CarScreen);
    RunFor(0.2);
    EXPECT_TRUE(m_screens->IsScreenOpen(ScreenNames::CarScreen));
    EventRouter::Route(Code::Prewarm, ScreenNames::OptionsScreen);
    RunFor(0.2);
    EXPECT_TRUE(m_screens->IsScreenInstanceLoaded(ScreenNames::OptionsScreen));
    EXPECT_FALSE(m_screens->IsScreenOpen(ScreenNames::OptionsScreen));
}

TEST_F(Screens, StayWhenTheNextOneCantCome) {
    EventRouter::Route(Code::GoToScreen, ScreenNames::CarScreen);
    RunFor(0.2);
    struct Case {
        const char* name;
        Value payload;
    };
    const Case cases[] = {{"no template yet", ScreenNames::UpgradeScreen},
                          {"a template that is missing", ScreenNames::FusionScreen},
                          {"not in the lists", ScreenNames::HUD},
                          {"none", ScreenNames::None},
                          {"a popup's name", PopupNames::MessagePopup},
                          {"nothing", Value()}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        EventRouter::Route(Code::GoToScreen, c.payload);
        RunFor(0.2);
        EXPECT_TRUE(m_screens->IsScreenOpen(ScreenNames::CarScreen));
        EXPECT_TRUE(GestureController::CanPressButton(0, true));
    }
}

TEST_F(Screens, StayWhenTheirButtonLeadsNowhere) {
    EventRouter::Route(Code::GoToScreen, ScreenNames::CarScreen);
    RunFor(0.4);
    m_screens->FindNode("TestScreen/Go")->Find<VantorButton>()->SetTargetScreen(ScreenNames::UpgradeScreen);
    const CaughtLog log;
    Tap("TestScreen/Go");
    EXPECT_EQ(log.lines.size(), 1u);
    EXPECT_TRUE(m_screens->IsScreenOpen(ScreenNames::CarScreen));
}

TEST_F(Screens, LeadBackTheWayThatWasGone) {
    const ScreenNames way[] = {ScreenNames::CarScreen, ScreenNames::OptionsScreen, ScreenNames::ClubScreen};
    for (const ScreenNames name : way) {
        EventRouter::Route(Code::GoToScreen, name);
        RunFor(0.4);
    }
    for (const ScreenNames name : {way[1], way[0]}) {
        PressBack();
        EXPECT_EQ(m_screens->CurrentScreen()->ScreenName(), name);
    }
    m_screens->CurrentScreen()->SetBackAction(BackActionType::RaycastSendBack);  // to itself, but only once
    PressBack();
    EXPECT_TRUE(m_screens->IsScreenOpen(way[0]));
}

TEST_F(Screens, TellEachStageOnceAlsoInAPauseAndWhenCutShort) {
    EventRouter::Route(Code::GoToScreen, ScreenNames::ShopScreen);
    RunFor(0.2);
    Taken();
    EventRouter::Route(Code::CloseOverlay, OverlayNames::TopBar);
    EXPECT_EQ(Taken(), "OverlayWillTransitionOut OverlayHasTransitionedOut OverlayClosed ");

    Clock::SetScale(0);
    EventRouter::Route(Code::OpenPopup, PopupNames::MessagePopup);
    RunFor(0.2);
    EXPECT_EQ(Taken(), "ScreenCreated PopupOpened PopupWillTransitionIn ");
    EventRouter::Route(Code::CloseAllPopups);
    RunFor(1);
    EXPECT_EQ(Taken(), "PopupWillTransitionOut PopupHasTransitionedOut PopupClosed ");
    EventRouter::Route(Code::OpenPopup, PopupNames::MessagePopup);
    RunFor(1);
    m_screens->GetPopupInstance(PopupNames::MessagePopup)->AnimManager()->WakeAnimator();
    RunFor(1);
    EXPECT_EQ(Taken(), "PopupOpened PopupWillTransitionIn PopupHasTransitionedIn ");
    Clock::SetScale(1);
}

TEST_F(Screens, HaveOneNumberForEachName) {
    using Manager = VantorScreenManager;
    EXPECT_EQ(Manager::EnumToResourceIndex(ScreenNames::PrivacySettingsScreen), 37);
    EXPECT_EQ(Manager::EnumToResourceIndex(PopupNames::RacePopup), 38);
    EXPECT_EQ(Manager::EnumToResourceIndex(PopupNames::TargetedAdsPopupCCPA), 136);
    EXPECT_EQ(Manager::EnumToResourceIndex(OverlayNames::TopBar), 137);
    EXPECT_EQ(Manager::EnumToResourceIndex(OverlayNames::CrossPromoOverlay), 180);
    EXPECT_EQ(Manager::EnumToResourceIndex(PopupNames::None), -1);
    EXPECT_EQ(Manager::ResourceIndexToEnum(38).If<PopupNames>(), PopupNames::RacePopup);
    EXPECT_EQ(Manager::ResourceIndexToEnum(180).If<OverlayNames>(), OverlayNames::CrossPromoOverlay);
    EXPECT_EQ(Manager::ResourceIndexToEnum(181).If<ScreenNames>(), ScreenNames::None);
    EXPECT_EQ(Manager::ResourceIndexToEnum(-1).If<ScreenNames>(), ScreenNames::None);
}

// Two screens on the same depth, one of which is just leaving.
TEST_F(Screens, MoveOutOfEachOthersWay) {
    struct Case {
        const char* name;
        std::array<int, 2> current, incoming;  // lowest and highest order
        int movedTo;                           // lowest order of the incoming one afterwards
    };
    const Case cases[] = {
        {"the same lowest order", {0, 3}, {0, 1}, 4}, {"one begins behind the other", {0, 3}, {4, 6}, 4},
        {"one ends in the other", {5, 8}, {2, 6}, 9}, {"one begins in the other", {0, 3}, {3, 9}, 4},
        {"one around the other", {3, 4}, {0, 9}, 0},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const auto setOrders = [&](ScreenNames name, const std::array<int, 2>& orders) {
            const auto& canvases = m_screens->GetScreenInstance(name)->Canvases();
            for (size_t i = 0; i < 2; ++i) canvases[i]->m_order = orders[i];
        };
        EventRouter::Route(Code::Prewarm, ScreenNames::BonusRewardsScreen);
        EventRouter::Route(Code::GoToScreen, ScreenNames::ResultScreen);
        RunFor(0.2);
        setOrders(ScreenNames::ResultScreen, c.current);
        setOrders(ScreenNames::BonusRewardsScreen, c.incoming);
        EventRouter::Route(Code::GoToScreen, ScreenNames::BonusRewardsScreen);
        EXPECT_EQ(m_screens->GetScreenInstance(ScreenNames::BonusRewardsScreen)->GetLowestSortingOrder(),
                  c.movedTo);
        TearDown();  // who has moved once is remembered
        m_screens = InstantiateAs<VantorScreenManager>("TestManager");
        RunFor(0.1);
    }
}

TEST(ScreenTemplates, DependOnTheGroupOfPlayers) {
    using Group = ScreenResource::ABGroup;
    struct Case {
        const char* name;
        bool isTested;
        Group group;
        const char* path;
    };
    const Case cases[] = {{"no group", true, Group::None, "Usual"},
                          {"the second one's", true, Group::B, "Other"},
                          {"a group without a template", true, Group::C, "Usual"},
                          {"a group that isn't listed", true, Group::E, "Usual"},
                          {"no comparison", false, Group::B, "Usual"}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        ScreenResource resource;
        resource.m_prefabPath = "Usual";
        resource.m_enableABTesting = c.isTested;
        resource.m_abTests = {{Group::A, "First"}, {Group::B, "Other"}, {Group::C, ""}};
        ScreenResource::m_abGroup = c.group;
        EXPECT_EQ(resource.PrefabPath(), c.path);
    }
    ScreenResource::m_abGroup = Group::None;
}

}  // namespace
}  // namespace torvex
