// Another try and giving up, from the pause's buttons to the backend and back.
#include "core/events/game_event_codes.h"
#include "game/base/kept_requests.h"
#include "game/data/api/live_events.h"
#include "game/data/api/races.h"
#include "game/data/api/sync.h"
#include "game/data/api/tutorial.h"
#include "game/entry/race_start.h"
#include "game/garage/user_car_manager.h"
#include "game/live_events/live_events_manager.h"
#include "game/live_events/milestone_event_manager.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/player/fuel_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/shop/rewarded_ads_manager.h"
#include "platform/ads/house_adverts.h"
#include "ui/race/pause_race_popup.h"
#include "ui/race_on_screen.h"

namespace torvex::game {
namespace {

using Kind = RaceEventType;

// Plays the pause of a race against a backend that answers, and checks what a restart or an exit
// sends, costs and opens. The fixture logs in, and Pause then opens a race of the wanted kind on
// the backend and stops it at the pause popup. From there two subscriptions write requests,
// popups, screens and the quitting of the race into one string, in the order in which they happen.
// Press taps a button and hands that string over, so one comparison checks both what happened and
// in which order. Pause has to come before the helpers that read the payload, the race or the
// token.
class PausedRace : public RaceOnScreen {
protected:
    void Begin() override {
        Game::StartBoot(BootModeType::DoServerLogin);
        ASSERT_TRUE(RunUntil([] { return Game::BootStage() == BootStageType::Done; }));
        Ask(Api::ClaimFreeStarterCar, {CarDatabase::GetByModel("Halden_Coupe_1_Star")->Guid});
        Sync();
        m_hearsGame = EventRouter::Global().Subscribe<GameEventCode>(
            EventHandler([this](const EventCode& code, const Value& payload) {
                // Nine characters are cut off the front of the request's name, which leaves words
                // such as "retryrace" or "pvg/quitrace" for the story. A shorter name would make
                // substr throw.
                if (code == GameEventCode::Network_RequestStarted)
                    m_story += payload.As<std::string>().substr(9) + " ";
                if (code == GameEventCode::Race_Quit) m_story += "quit ";
            }));
        m_hearsUi = EventRouter::Global().Subscribe<VantorUIEventCode>(
            EventHandler([this](const EventCode& code, const Value& payload) {
                // The name of the popup or screen is the first entry of a list, so an event with
                // another payload is passed over and does not enter the story.
                const auto list = payload.If<List<Value>>();
                if (list && code == VantorUIEventCode::OpenPopup)
                    m_story += NameOf(list->First().As<PopupNames>()) + " ";
                if (list && code == VantorUIEventCode::GoToScreen)
                    m_story += NameOf(list->First().As<ScreenNames>()) + " ";
            }));
    }
    // The body's type is kept out of template deduction, so callers can pass a braced list and the
    // endpoint alone decides what it becomes.
    template <class Q, class T>
    Shared<T> Ask(const Endpoint<Q, T>& endpoint, const std::type_identity_t<Q>& body) {
        const auto request = Request(endpoint, body, kQuiet);
        // An expectation rather than an assertion, because a fatal assertion can't be used in a
        // function that returns a value. The path in the message tells which request failed.
        EXPECT_TRUE(RunUntil([&] { return request.HasSucceeded(); })) << endpoint.path;
        return request.await_resume();
    }
    // Runs the game's own update to its end, so that what a request changed on the backend is
    // known to the managers when this returns.
    void Sync() {
        const RoutineHandle sync = Game::StartDelegateCoroutine(Game::DoDataUpdateAndSync(false));
        RunUntil([&] { return !sync.IsRunning(); });
    }

    // A race of that kind that the backend has opened, paused on its way.
    void Pause(Kind kind) {
        // Easy money goes the way of the game itself, through NetworkRaceStart. The other kinds
        // are opened by a debug request, and their payload is then built by hand from the answer.
        Shared<RaceEventPayload> payload = Pend(kind);
        if (kind == Kind::EasyMoney) {
            RaceController::NetworkRaceStart(payload);
            RunUntil([] { return !RaceController::WaitingForNetworkResponse(); });
        } else {
            const auto opened =
                Ask(Api::DebugOpenEventRace,
                    {kind == Kind::LiveLadder ? LiveEventType::Ladder : Parse<LiveEventType>(NameOf(kind)),
                     Game::UserCarManager()->SelectedUserCar()->userCarId});
            Sync();
            // The event can be looked up by its id because the sync above has just fetched what
            // the debug request opened.
            const auto event = LiveEventsManager::GetEventManager(kind)->GetEvent(opened->eventId);
            // The opponents are taken from the first payload before it is replaced. Without them
            // the new one would have no ghost to which the backend's id could be given.
            const auto ghosts = payload->PVGRaceOpponents;
            const auto milestoneGhost = payload->MilestoneEventRaceOpponentData;
            payload = Make<RaceEventPayload>(event->carClass, event->tier, kind, event->slotIndex, event->id,
                                             nullptr, 0, RaceEventOpenContext::WorldMap, false);
            payload->NetworkRaceToken = opened->raceToken;
            payload->PVGRaceOpponents = ghosts;
            // The ghost must carry the id that the backend chose for this race, or requests about
            // the race would name another opponent.
            payload->PVGRaceOpponents[0]->m_opponent->ghostId = opened->ghostId;
            payload->MilestoneEventRaceOpponentData = milestoneGhost;
            RaceController::SetRaceEventPayload(payload);
        }
        // Kept so that HasNewToken can later tell a race opened again from the one that was
        // paused.
        m_token = payload->NetworkRaceToken;
        // Quitting and restarting are closed to a player who has not yet had the drifting lesson,
        // so it is marked as learnt before the race begins.
        Learn(FTUEStep::DriftingTutorial);
        m_race = Race(1);
        Go();
        Tap("HUD/Pause");
        // Drops what the way here has written, the opening of the pause popup included, so that
        // the next story begins with the button pressed.
        m_story.clear();
    }
    std::string Press(const std::string& button) {
        InputScript::Play("- {tap: /Game/ScreenManager/" + button + "}", "");
        return Outcome();
    }
    // Until the race has begun again or is left, or nothing more comes of it.
    std::string Outcome() {
        // Ends early on a splash screen or a restart; otherwise the two seconds run out, which is
        // how a test learns that nothing more has come. The space after "SplashScreen" belongs to
        // the comparison, since each entry ends with one. After a restart the counter stays above
        // zero, so a later call returns at once.
        const double end = Clock::RealTime() + 2;
        RunUntil([&] {
            return Clock::RealTime() > end || m_story.ends_with("SplashScreen ") || m_race->Restarts > 0;
        });
        // Empties the story as it is handed over, so each press is compared with its own events
        // alone.
        return std::exchange(m_story, "");
    }
    bool HasNewToken() const {
        // Read from the controller's present payload, because a restart may have put another one
        // in place of that which Pause prepared.
        const Guid token = RaceController::RaceEventPayload()->NetworkRaceToken;
        return token.IsValid() && token != m_token;
    }
    // The player's entry is found through the tier event of the present payload. Tests write to it
    // directly, so they change the game's own figures and not the backend's.
    static Shared<EventPlayerDataBase> Entry(Kind kind) {
        const Shared<TierEvent>& races = RaceController::RaceEventPayload()->TierEvent();
        if (kind == Kind::LiveLadder)
            return Game::PVELadderManager()->PlayerDataForEvent(
                Game::PVELadderManager()->LadderEventForTierEvent(races));
        if (kind == Kind::Milestone)
            return Game::MilestoneEventManager()->GetPlayerData(
                Game::MilestoneEventManager()->GetMilestoneEvent(races));
        return Game::PVGEventManager()->PlayerDataForEvent(
            Game::PVGEventManager()->PVGEventForTierEvent(races));
    }
    static int Gold() { return Game::UserProfileManager()->UserProfile()->gold(); }
    static bool StillStands() {
        return Game::IsGamePaused() && ScreenManager::Get()->IsPopupOpen(PopupNames::PauseRacePopup);
    }

    Ref<RaceController> m_race;
    Guid m_token;
    std::string m_story;  // requests, popups and screens
    RouterSubscription m_hearsGame, m_hearsUi;
};

TEST_F(PausedRace, PaysFuelOnceForAPlainRestart) {
    Pause(Kind::EasyMoney);
    const int fuel = Game::FuelManager()->FuelRemaining(),
              cost = RaceController::RaceEventPayload()->RaceEvent()->FuelCost;
    ASSERT_GT(cost, 0);
    const auto popup =
        ScreenManager::Get()->GetPopupInstance(PopupNames::PauseRacePopup).As<PauseRacePopup>();
    // The second call comes while the first is still under way. One request, one restart and one
    // payment must result from both, which the story, the counter and the fuel below each check.
    popup->Restart();
    popup->Restart();
    ASSERT_TRUE(RunUntil([&] { return !popup->IsOpen(); }));
    EXPECT_EQ(m_story, "retryrace ");
    EXPECT_EQ(m_race->Restarts, 1);
    EXPECT_EQ(Game::FuelManager()->FuelRemaining(), fuel - cost);
    EXPECT_TRUE(HasNewToken());
    RunFor(0.5f);
    EXPECT_EQ(ScreenManager::Get()->CurrentScreen()->CanvasGroup()->Alpha(), 1);
}

class WonRace : public PausedRace, public testing::WithParamInterface<Kind> {};
INSTANTIATE_TEST_SUITE_P(, WonRace,
                         testing::Values(Kind::EasyMoney, Kind::LiveLadder, Kind::Milestone, Kind::PvG),
                         [](const auto& kind) { return NameOf(kind.param); });

// The game may be killed before it has told the backend.
TEST_P(WonRace, IsKeptAtOnceAndPaidOnce) {
    Pause(GetParam());
    // The clock goes on by 400 before a race of 350 is reported, so that the duration told fits
    // into the time since the race was opened.
    Ask(Api::DebugMoveClock, {400});
    m_race->RaceEvent = RaceController::RaceEventPayload()->RaceEvent();
    m_race->RaceWon = true;
    m_race->RacePlayerFinishPosition = 1;
    m_race->RaceDuration = 350;
    m_race->PlayerCar->LapTime = {350};
    m_race->PerformRaceEndedSceneChange();
    // The result must be stored as soon as the race ends, before an answer has come; it is this
    // stored request that the sync below delivers.
    ASSERT_EQ(KeptRequest::OfPlayer().size(), 1u);

    const auto cash = [&] { return Ask(Api::Sync, {})->user->cash(); };
    const int32_t before = cash();
    Sync();  // as the next start does
    EXPECT_TRUE(KeptRequest::OfPlayer().empty());
    const int32_t paid = cash();
    EXPECT_GT(paid, before);

    // Quitting gives the same race a second chance to report its result. The cash must then still
    // be what the first report paid.
    m_race->OnAppQuit();
    EXPECT_TRUE(RunUntil([] { return KeptRequest::OfPlayer().empty(); }));
    EXPECT_EQ(cash(), paid);
}

TEST_P(WonRace, HasAResponseThatStartsNoOther) {
    if (GetParam() == Kind::PvG) GTEST_SKIP() << "the player picks a ghost before";
    Pause(GetParam());
    Ask(Api::DebugMoveClock, {400});
    m_race->RaceEvent = RaceController::RaceEventPayload()->RaceEvent();
    m_race->PerformRaceEndedSceneChange();
    m_race->OnAppQuit();
    const Answer<bool> isAllowed;
    // Asks for a new start while the result of the old race is still on its way. The answer to the
    // result must not be taken for the permission to start.
    m_race->Start(AskForRaceStart(RaceController::RaceEventPayload(), isAllowed));
    ASSERT_TRUE(RunUntil([] { return KeptRequest::OfPlayer().empty(); }));
    // A short while after the result is through, the start must still be waiting; its own answer
    // comes later and is awaited below.
    RunFor(0.1f);
    EXPECT_FALSE(isAllowed.IsReady());
    EXPECT_TRUE(RunUntil([&] { return isAllowed.IsReady(); }));
}

TEST_F(PausedRace, OffersAnotherStartWhereTheRulesAllowOne) {
    struct Case {
        Kind kind;
        bool isWon, isOffered;
    };
    Pause(Kind::EasyMoney);
    for (const Case& c : {Case{Kind::EasyMoney, true, true}, Case{Kind::DoublePayout, true, true},
                          Case{Kind::Daily, false, true}, Case{Kind::Daily, true, false},
                          Case{Kind::Boss, false, true}, Case{Kind::Boss, true, false},
                          Case{Kind::Milestone, false, true}, Case{Kind::Milestone, true, false}}) {
        SCOPED_TRACE(std::string(NameOf(c.kind)) + (c.isWon ? ", won" : ""));
        // Changes the kind under the popup that is already open, so one paused race serves all the
        // cases. RefreshContent then makes the popup judge the button again.
        Pend(c.kind);
        m_race->RaceWon = c.isWon;
        ScreenManager::Get()->GetPopupInstance(PopupNames::PauseRacePopup)->RefreshContent({});
        EXPECT_EQ(NodeAt("PauseRacePopup/Restart")->Find<Control>()->IsInteractable(), c.isOffered);
    }
}

TEST_F(PausedRace, TellsWhatLeavingCosts) {
    Pause(Kind::EasyMoney);
    for (const auto& [kind, race, loss] :
         {std::tuple{Kind::EasyMoney, "Road D Easy Money Easy 1", "won't count."},
          {Kind::Daily, "Road D Daily 1", "Your try is used up."},
          {Kind::PvG, "Road D Easy Money Easy 1", "The head to head is lost."}}) {
        Pend(kind, race);
        Press("PauseRacePopup/Quit");
        EXPECT_TRUE(TextAt("ConfirmationPopup/Plate/Body").ends_with(loss)) << NameOf(kind);
        // Closes the question, so that the next kind opens it anew with its own words.
        Press("ConfirmationPopup/Plate/Cancel");
    }
}

TEST_F(PausedRace, StartsAgainThoughBackIsPressedMeanwhile) {
    Pause(Kind::EasyMoney);
    Press("PauseRacePopup/Restart");
    // Four presses, 0.12 seconds apart, spread over about half a second, so that they fall into
    // different moments of the restart.
    for (int press = 0; press < 4; ++press) {
        InputScript::Play("- {key: Escape}", "");
        RunFor(0.12f);
    }
    EXPECT_TRUE(RunUntil([&] { return !m_race->IsRaceRestarting(); }));
}

class PausedForTickets : public PausedRace, public testing::WithParamInterface<Kind> {
protected:
    static bool IsLadder() { return GetParam() == Kind::LiveLadder; }
    static std::string Path() { return IsLadder() ? "ladder/retryrace" : "milestone/retryrace"; }
};
INSTANTIATE_TEST_SUITE_P(, PausedForTickets, testing::Values(Kind::LiveLadder, Kind::Milestone),
                         [](const auto& kind) { return NameOf(kind.param); });

TEST_P(PausedForTickets, PaysOne) {
    Pause(GetParam());
    SavePicture("pause_tickets");
    EXPECT_EQ(TextAt("PauseRacePopup/Restart/Costs/Tickets/Number"), "1");
    // Takes the tickets away on the game's side and remembers their number. The story then holds
    // the shop popup and no request, so the lack is noticed before the backend is asked.
    const int tickets = std::exchange(Entry(GetParam())->numTickets, 0);
    EXPECT_EQ(Press("PauseRacePopup/Restart"), "LiveEventPurchaseTicketsPopup ");
    EXPECT_TRUE(StillStands());

    Entry(GetParam())->numTickets = tickets;
    RunFor(1);  // the popup that sells them closes by itself
    // A ladder race starts again in place, so its story ends with the request. A milestone race
    // goes through the splash screen instead, and its old controller counts no restart.
    EXPECT_EQ(Press("PauseRacePopup/Restart"), Path() + (IsLadder() ? " " : " SplashScreen "));
    EXPECT_EQ(m_race->Restarts, IsLadder() ? 1 : 0);
    EXPECT_EQ(Entry(GetParam())->numTickets, tickets - 1);
    EXPECT_TRUE(HasNewToken());
    EXPECT_FALSE(Game::IsGamePaused());
}

TEST_P(PausedForTickets, StaysWhenTheBackendRefuses) {
    Pause(GetParam());
    const int tickets = Entry(GetParam())->numTickets;
    // A token that the backend has not given out makes it refuse. The request is still sent, but
    // the tickets, the race and the pause must stay as they were.
    RaceController::RaceEventPayload()->NetworkRaceToken = Guid::Random();
    EXPECT_EQ(Press("PauseRacePopup/Restart"), Path() + " ");
    EXPECT_TRUE(StillStands());
    EXPECT_TRUE(ScreenManager::Get()->IsOverlayOpen(OverlayNames::NetworkRequestOverlay));
    EXPECT_EQ(m_race->Restarts, 0);
    EXPECT_EQ(Entry(GetParam())->numTickets, tickets);
}

TEST_P(PausedForTickets, HearsThatTheEventIsOver) {
    Pause(GetParam());
    // Eight days in seconds, 691,200, which takes the clock past the end of the event. The story
    // then has a message and no request.
    Ask(Api::DebugMoveClock, {8 * 86'400.0});
    EXPECT_EQ(Press("PauseRacePopup/Restart"), "MessagePopup ");
    SavePicture("pause_event_over");
    EXPECT_NE(TextAt("MessagePopup/Plate/Body"), "");
    Tap("MessagePopup/Plate/Confirm");
    EXPECT_FALSE(ScreenManager::Get()->IsPopupOpen(PopupNames::MessagePopup));
    EXPECT_TRUE(StillStands());
}

TEST_F(PausedRace, TellsTheBackendBeforeItLeavesAGhost) {
    Pause(Kind::PvG);
    SavePicture("pause_ghost");
    EXPECT_FALSE(IsShown("PauseRacePopup/Restart"));
    EXPECT_EQ(Press("PauseRacePopup/Quit"), "ConfirmationPopup ");
    // The order matters: the backend hears of it first, then the race is quit, and the screen
    // changes last.
    EXPECT_EQ(Press("ConfirmationPopup/Plate/Confirm"), "pvg/quitrace quit SplashScreen ");
    EXPECT_EQ(Entry(Kind::PvG).As<PvGEventPlayerData>()->eventTrophies, -4);
}

TEST_F(PausedRace, LeavesAGhostThatIsMissing) {
    Pause(Kind::PvG);
    // With no opponent left there is nobody to name to the backend, so the story lacks the
    // request, but the player still gets out.
    RaceController::RaceEventPayload()->PVGRaceOpponents.clear();
    Press("PauseRacePopup/Quit");
    EXPECT_EQ(Press("ConfirmationPopup/Plate/Confirm"), "quit SplashScreen ");
}

TEST_F(PausedRace, MeetsTheGhostAgainForGold) {
    Pause(Kind::PvG);
    EXPECT_EQ(TextAt("PauseRacePopup/RetryForGold/Gold/Number"), "5");
    // One gold short of the price of 5, so the shop must open and show 1 as missing.
    const int gold = std::exchange(Game::UserProfileManager()->UserProfile()->hardCurrency1, 4);
    EXPECT_EQ(Press("PauseRacePopup/RetryForGold"), "MiniShopPopup ");
    Game::UserProfileManager()->UserProfile()->hardCurrency1 = gold;
    EXPECT_EQ(TextAt("MiniShopPopup/Plate/Heading/Header/Missing/Number"), "1");
    Press("MiniShopPopup/Plate/Close");

    EXPECT_EQ(Press("PauseRacePopup/RetryForGold"), "ConfirmationPopup ");
    EXPECT_FALSE(CanPress("RetryForGold"));
    // An empty story proves that neither a request nor a change of screen follows a cancelled
    // question.
    EXPECT_EQ(Press("ConfirmationPopup/Plate/Cancel"), "");
    EXPECT_EQ(Press("PauseRacePopup/RetryForGold"), "ConfirmationPopup ");
    EXPECT_EQ(Press("ConfirmationPopup/Plate/Confirm"), "pvg/retryrace SplashScreen ");
    EXPECT_EQ(Gold(), gold - 5);
    EXPECT_TRUE(HasNewToken());
}

TEST_F(PausedRace, MeetsTheGhostAgainForAnAdvert) {
    // Press waits for an outcome before the given seconds begin, so the advert is open for longer
    // than they say. What counts is the outcome after it has been closed.
    const auto watchFor = [&](float seconds) {
        Press("PauseRacePopup/RetryForAd");
        RunFor(seconds);
        VantorAds::Get()->GetNode()->FindInChildren<HouseAdvertView>()->OnClose();
        return Outcome();
    };
    ASSERT_TRUE(RunUntil([] { return Game::RewardedAdsManager()->IsRewardedAdReadyToPlay(); }));
    Pause(Kind::PvG);
    RunFor(1.1f);
    // Closed too early, the advert earns nothing: no request goes out, and both ways to try again
    // stay open.
    EXPECT_EQ(watchFor(1), "");
    EXPECT_TRUE(CanPress("RetryForAd") && CanPress("RetryForGold"));
    const int gold = Gold();
    EXPECT_EQ(watchFor(9), "pvg/retryracerewardedad SplashScreen ");
    EXPECT_EQ(Gold(), gold);
    EXPECT_TRUE(HasNewToken());

    // The popup is opened once more after the race was left, to see that the advert's button now
    // counts down and can't be pressed.
    EventRouter::Route(VantorUIEventCode::OpenPopup, PopupNames::PauseRacePopup);
    EXPECT_TRUE(TextAt("PauseRacePopup/RetryForAd/Face/Label").starts_with("Next ad in 00:"));
    EXPECT_FALSE(CanPress("RetryForAd"));
}

}  // namespace
}  // namespace torvex::game
