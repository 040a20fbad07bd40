// The event hub: its order, what it shows of an event, entering one by touch, and the way there.
#include <cstdio>

#include "core/events/game_event_codes.h"
#include "engine/uikit/drawing.h"
#include "engine/uikit/screens/navigation.h"
#include "game/data/api/pvg.h"
#include "game/entry/race_popups.h"
#include "game/garage/user_car_manager.h"
#include "game/live_events/live_events_manager.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/live_events/smash_event_manager.h"
#include "game/player/user_tier_manager.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "ui/event_hub/event_hub_screen.h"
#include "ui/event_hub/event_list.h"
#include "ui/event_hub/grand_prize.h"
#include "ui/event_hub/registered_panels.h"
#include "ui/sample_game.h"

namespace torvex::game {
namespace {

using enum RewardType;

// BestOf is tested with a table: each row gives the rewards in a mixed order, the event type, the
// cards expected in their order and whether something was left out. Only kinds and order are
// compared, so the amount that a merged card shows isn't checked here.
TEST(GrandPrize, ShowsOneCardOfTheBestKinds) {
    const auto reward = [](RewardType type, int amount) { return Make<RewardItemData>(type, amount); };
    const Guid id = Guid::Random();
    const struct {
        const char* name;
        std::vector<Shared<RewardItemData>> rewards;
        LiveEventType type;
        std::vector<RewardType> cards;
        // True when a kind found no card. Of gold, cash, XP and gold keys the limit of three drops
        // XP, so it is true; gold twice and cash once fit on two cards, so it is false although a
        // reward was merged. A car leaves out even a single cash reward.
        bool hasMore;
    } cases[] = {
        {"a car stands alone",
         {reward(Cash, 9), Make<RewardItemData>(Car, id)},
         LiveEventType::Ladder,
         {Car},
         true},
        {"ladders prefer club points",
         {reward(Gold, 5), reward(ClubPoints, 5)},
         LiveEventType::Ladder,
         {ClubPoints, Gold},
         false},
        {"ghost events prefer gold",
         {reward(ClubPoints, 5), reward(Gold, 5)},
         LiveEventType::PvG,
         {Gold, ClubPoints},
         false},
        {"so do milestone events",
         {reward(Resource, 3), reward(Gold, 42)},
         LiveEventType::Milestone,
         {Gold, Resource},
         false},
        {"one card for each kind",
         {reward(Gold, 1), reward(Gold, 5), reward(Cash, 2)},
         LiveEventType::PvG,
         {Gold, Cash},
         false},
        {"four kinds are one too many",
         {reward(Gold, 1), reward(Cash, 5), reward(XP, 2), reward(GoldKeys, 1)},
         LiveEventType::PvG,
         {GoldKeys, Gold, Cash},
         true},
        {"equal ids with other amounts",
         {Make<RewardItemData>(Augment, id, 1), reward(Gold, 1), Make<RewardItemData>(Augment, id, 7)},
         LiveEventType::PvG,
         {Gold, Augment},
         false},
        {"nothing", {}, LiveEventType::PvG, {}, false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        // The 3 is the largest number of cards, which the rows above count on.
        const auto choice = EventHubGrandPrize::BestOf(List<Shared<RewardItemData>>(c.rewards), c.type, 3);
        std::vector<RewardType> cards;
        for (const auto& card : choice.cards) cards.push_back(card->m_type);
        EXPECT_EQ(cards, c.cards);
        EXPECT_EQ(choice.hasMore, c.hasMore);
    }
}

// PrizesAt turns tier sizes into ranges of places by adding them up, so the order of the tiers
// matters.
TEST(GrandPrize, OfAGhostEventFollowsThePlace) {
    const auto tier = [](int people) {
        const auto made = Make<LiveEventRewardTier>();
        made->numPeopleInTier = people;
        made->rewards = {Make<LiveEventRaceReward>()};
        return made;
    };
    PvGEventRewardTrophyGroup group;
    group.tiers = {tier(1), tier(2), tier(3)};
    const auto at = [&](int place) {
        const auto prizes = EventHubRegisteredPvGPanel::PrizesAt(group, place, 50);
        return prizes.tier ? Format("{0}: {1}-{2}", prizes.index, prizes.firstPlace, prizes.lastPlace)
                           : "none";
    };
    // Sizes 1, 2 and 3 end at places 1, 1 + 2 = 3 and 1 + 2 + 3 = 6. Place 7 is past the last tier
    // and wins nothing as long as the group has no default tier.
    EXPECT_EQ(at(1) + ", " + at(2) + ", " + at(6) + ", " + at(7), "0: 1-1, 1: 2-3, 2: 4-6, none");
    // The default tier takes all places after the others, from 7 to the 50 that was passed in. It
    // isn't in the list of tiers, so its index is -1, and its own count of 0 people plays no part
    // in the range.
    group.defaultTier = tier(0);
    EXPECT_EQ(at(7) + ", " + at(50), "-1: 7-50, -1: 7-50");
}

// Each test starts with the hub open for the sample player "mid". The tests find their events by
// type and state rather than by position, so the sample must hold an entered or open event of each
// type they ask for.
class EventHub : public SampleGame {
protected:
    void SetUp() override {
        SampleGame::SetUp();
        Boot("mid");
        for (const RaceEventType kind :
             {RaceEventType::LiveLadder, RaceEventType::PvG, RaceEventType::Milestone})
            VantorPlayerPrefs::SetBool(ShowIntroductionKey(kind), false);  // else their help comes first
        m_hub = Show("EventHubScreenNew").As<EventHubScreenNew>();
        // A fatal failure in SetUp keeps the test body from running, so the tests may use m_hub
        // without checking it.
        ASSERT_TRUE(m_hub);
        Run(0.5);
    }
    // Looks the list up at each call, so a test may leave the hub and return without holding on to
    // an old list. m_hub, in contrast, is set once.
    static Ref<EventHubNewScrollRect> Events() { return First<EventHubNewScrollRect>(); }
    // The first event that the player has entered, or still may enter, chosen by its row.
    Shared<EventBase> Choose(LiveEventType type, bool isEntered) {
        for (int i = 0; i < Events()->ItemCount(); ++i) {
            const Shared<EventBase> event = Events()->EventAt(i);
            const auto manager = LiveEventsManager::GetEventManager(event);
            if (event->eventType != type || manager->IsRegisteredForEvent(event) != isEntered) continue;
            // The deadline matters only for events not yet entered. One that was entered is taken
            // even after its registration has ended.
            if (!isEntered && Game::ServerUtcDateTime() > event->registrationEndDateTime) continue;
            // Selects through the list as the hub's own index and then runs some frames, so that
            // the panel shows the event before the test reads its texts.
            Events()->SetSelectedIndex(i);
            Run(0.1);
            return event;
        }
        // ASSERT macros can't be used in a function that returns a value, so this records the
        // failure and returns null.
        ADD_FAILURE() << "there is no such event";
        return nullptr;
    }
    // One that the hub leads the player to, as if he had seen none yet.
    Shared<LadderEvent> FeatureALadder() {
        Game::LiveEventsManager()->DestroyDataFile();
        const auto event = Choose(LiveEventType::Ladder, false).As<LadderEvent>();
        // This changes the event itself, which must happen before the route below, since the
        // listeners decide by these two fields when the list arrives.
        event->slotIndex = MapSlotIndex::Hub;
        event->focusOnMap = true;
        // Plays the part of the network: the ladder arrives as if it had just been received.
        EventRouter::Route(GameEventCode::Network_ReceivedPVELadders, List<Shared<LadderEvent>>{event});
        return event;
    }
    Ref<EventHubScreenNew> m_hub;
};

TEST_F(EventHub, ATapChoosesAnEvent) {
    Tap("EventHubScreenNew/Hub/Events/Viewport/Items/Events - Item 2");
    // Rows are named by their index from 0, so "Item 2" is the third row and must match
    // EventAt(2).
    EXPECT_EQ(m_hub->SelectedEvent(), Events()->EventAt(2));
}

TEST_F(EventHub, EnteringTurnsTheEntryIntoProgress) {
    const auto event = Choose(LiveEventType::Milestone, false);
    EXPECT_EQ(TextAt("EventHubScreenNew/Default/Title"), *event->name);
    EXPECT_TRUE(IsShown("EventHubScreenNew/Default/Entry"));
    EXPECT_TRUE(EventHubButton::HasNews());
    // This button only opens the popup. The entry itself is made by the popup's own Enter button
    // below.
    Tap("EventHubScreenNew/Default/Enter");
    ASSERT_TRUE(
        RunUntil([] { return ScreenManager::Get()->IsPopupOpen(PopupNames::MilestoneEventRacePopup); }));
    // Lets the popup come to rest before it is tapped.
    Run(1);
    Tap("MilestoneEventRacePopup/Enter");
    // The panel changes only after the entry has gone through, which can take a number of frames,
    // so this waits instead of checking at once.
    ASSERT_TRUE(RunUntil([] { return IsShown("EventHubScreenNew/Default/Registered"); }));
    EXPECT_FALSE(IsShown("EventHubScreenNew/Default/Entry"));
    // Compared by id, so the check also holds if the entry has put a new object in the event's
    // place.
    EXPECT_EQ(m_hub->SelectedEvent()->id, event->id);
}

// Also for those of other tiers, which the map doesn't show. It still introduces its own.
TEST_F(EventHub, TheDotGoesOutForWhoHasSeenTheList) {
    // Without this the test would also pass if the dot had never been lit.
    ASSERT_TRUE(EventHubButton::HasNews());
    const auto onMap = Choose(LiveEventType::Milestone, false);
    Navigation::GoToScreen(ScreenNames::CarScreen);
    Run(2);
    EXPECT_FALSE(EventHubButton::HasNews());
    EXPECT_FALSE(IsShown("CarScreen/Events/Dot"));
    EXPECT_FALSE(UserTierManager::IsLiveEventIntroduced(
        onMap->carClass, onMap->tier, RaceEventType::Milestone, onMap->slotIndex, onMap->id));
}

TEST_F(EventHub, AFinishedLadderOffersNoRace) {
    const auto ladder = Choose(LiveEventType::Ladder, true).As<LadderEvent>();
    EXPECT_EQ(TextAt("EventHubScreenNew/Default/Enter"), "Race");
    // A ladder is finished when the rung equals totalRungs. Writing it here tells nobody, so the
    // two choices below leave the ladder and come back, which makes the panel read the rung again.
    Game::PVELadderManager()->PlayerDataForEvent(ladder)->rung = ladder->totalRungs;
    Choose(LiveEventType::Milestone, true);
    Choose(LiveEventType::Ladder, true);
    EXPECT_EQ(TextAt("EventHubScreenNew/Default/Enter"), "Prizes");
}

TEST_F(EventHub, ASmashEventShowsItsCratesAndTheFreeRun) {
    const auto event = Choose(LiveEventType::Smash, false).As<SmashEvent>();
    EXPECT_FALSE(IsShown("EventHubScreenNew/Default"));
    // Index 2 of prizePoints belongs to the gold crate.
    EXPECT_EQ(TextAt("EventHubScreenNew/Smash/Crates/Gold/Points"), std::to_string(event->prizePoints[2]));
    EXPECT_TRUE(IsShown("EventHubScreenNew/Smash/FirstRun"));
    Tap("EventHubScreenNew/Smash/Crates/Gold");
    EXPECT_TRUE(ScreenManager::Get()->IsPopupOpen(PopupNames::SmashCrateInfoPopup));
    // The crate's popup has to be gone before the next tap, or it would lie over the button.
    Navigation::CloseAllPopups();
    Run(1);
    Tap("EventHubScreenNew/Smash/Free");
    // The scene of the event decides which of the two popups opens, so the test follows the same
    // choice and holds for either kind of sample event.
    EXPECT_TRUE(ScreenManager::Get()->IsPopupOpen(event->raceScene == SmashEventManager::kOldSmashEventScene
                                                      ? PopupNames::SmashEventRacePopup
                                                      : PopupNames::SmashEventRacePopupNew));
}

TEST_F(EventHub, AFailedLeaderboardDoesntWaitForOtherAnswers) {
    const auto known = Choose(LiveEventType::PvG, true).As<PvGEvent>();
    PVGEventManager& ghosts = *Game::PVGEventManager();
    // A copy, because the new id below must not reach the event that the hub is showing.
    const Shared<PvGEvent> lost = known.Clone();  // nobody ranks its players
    const Shared<PvGEventPlayerData> entry = ghosts.PlayerDataForEvent(known).Clone();
    // Event and player data must share the new id, since the id is what ties the entry to its
    // event.
    lost->id = entry->eventId = Guid::Random();
    EventRouter::Route(GameEventCode::Network_ReceivedPVGEventsPlayerData,
                       List<Shared<PvGEventPlayerData>>{ghosts.PlayerDataForEvent(known), entry});
    const auto panel = First<EventHubRegisteredPvGPanel>();
    const auto isMissing = [] { return IsShown("EventHubScreenNew/Default/Ghosts/Place/Error"); };
    panel->Refresh(lost);
    // Not an error yet: the request has only just been made, and the failure shows when its answer
    // arrives.
    EXPECT_FALSE(isMissing());
    ASSERT_TRUE(RunUntil(isMissing));

    // Starts a request for another event and returns to the lost one without running a frame. The
    // failure is already known, so the error must stand there at once and not wait for this
    // answer.
    ghosts.NetworkRefreshLeaderboard(known);
    panel->Refresh(lost);
    EXPECT_TRUE(isMissing());
}

TEST_F(EventHub, AGhostEventThatIsOverPaysWhileALeaderboardIsFetched) {
    const auto event = Choose(LiveEventType::PvG, true).As<PvGEvent>();
    PVGEventManager& ghosts = *Game::PVGEventManager();
    Navigation::GoToScreen(ScreenNames::CarScreen);
    // A leaderboard can't be fetched again right away. Waiting for it here makes sure that the
    // return to the hub starts a request, which is the situation under test.
    ASSERT_TRUE(RunUntil([&] { return ghosts.CanRefreshLeaderboardForEvent(event); }, 10'000));
    event->isSpecialEvent = true;  // it is chosen first
    ghosts.PlayerDataForEvent(event)->prizesReady = true;
    bool isClaimed = false;
    // Listens to the path of each request that starts. The |= keeps the answer true when other
    // requests follow the claim.
    const RouterSubscription hears = EventRouter::Global().Subscribe(
        [&](const Value& path) { isClaimed |= path.As<std::string>() == Api::PvGClaimPrizes.path; },
        {GameEventCode::Network_RequestStarted});
    Navigation::GoToScreen(ScreenNames::EventHubScreenNew);
    Run(1);
    // Proves that the leaderboard was requested in the meantime. Otherwise the claim would not
    // have had to compete with anything.
    EXPECT_FALSE(ghosts.CanRefreshLeaderboardForEvent(event));
    EXPECT_TRUE(isClaimed);
}

TEST_F(EventHub, ALeaderboardIsFetchedOnceAndKept) {
    const auto isShown = [] { return IsShown("EventHubScreenNew/Default/Ghosts/Place/Own"); };
    const auto event = Choose(LiveEventType::PvG, true).As<PvGEvent>();
    ASSERT_TRUE(RunUntil(isShown));
    // Kept to be compared after the hub was left and opened again.
    const auto leaderboard = Game::PVGEventManager()->LeaderboardForEvent(event);

    Navigation::GoToScreen(ScreenNames::CarScreen);
    Run(1);
    Navigation::GoToScreen(ScreenNames::EventHubScreenNew);
    Run(1);
    Choose(LiveEventType::PvG, true);
    EXPECT_TRUE(isShown());
    EXPECT_EQ(Game::PVGEventManager()->LeaderboardForEvent(event), leaderboard) << "without another request";

    // An empty leaderboard for this event stands for a refusal. The error must replace the place
    // at once, as no frame runs before the check.
    EventRouter::Route(GameEventCode::PVG_ReceivedLeaderboard,
                       List<Value>{Shared<EventBase>(event), PVGEventManager::Leaderboard()});
    EXPECT_TRUE(IsShown("EventHubScreenNew/Default/Ghosts/Place/Error")) << "refused";
}

TEST_F(EventHub, SpecialEventsComeFirstAndThoseThatAreOverLast) {
    // Taken once, so that events with the same start hour have exactly equal dates and the tier
    // has to decide between them.
    const DateTime now = Game::ServerUtcDateTime();
    EventHubScreenNew::Events events;
    // Hours count from now, negative ones lie in the past: -3 and 1 make an event that began three
    // hours ago and ends in one.
    const auto add = [&](const char* name, bool isSpecial, int startHours, int endHours, int tier = 1) {
        events.push_back(Make<PvGEvent>());
        events.back()->tier = tier;
        events.back()->name = name;
        events.back()->id = Guid::Random();
        events.back()->isSpecialEvent = isSpecial;
        events.back()->startDate = now.AddSeconds(startHours * 3600.0);
        events.back()->endDate = now.AddSeconds(endHours * 3600.0);
    };
    add("over", false, -2, -1);
    add("early", false, -9, 1);
    add("late", false, -3, 1);
    add("without a car", false, -3, 1, 5);
    add("rich", false, -3, 1, 3);
    add("special", true, -20, 1);
    EventHubScreenNew::SortEvents(events);
    std::string order;
    for (const auto& event : events) order += *event->name + " ";
    // "special" is first although it began earliest. Then the later start wins, so the three from
    // three hours ago precede "early" from nine hours ago; among them tier 3 comes before 1, and 5
    // is last. "over" began latest of all, but it has ended.
    EXPECT_EQ(order, "special rich late without a car early over ");
}

// A race there would first ask for gold, and nothing else could be touched.
TEST_F(EventHub, NobodyIsLedToAnEventWhileHisCarIsFused) {
    LiveEventsManager& events = *Game::LiveEventsManager();
    FeatureALadder();
    events.RefreshHubEventToFocus();
    // Shows that the ladder would be chosen, so that its absence below can only come from the car.
    ASSERT_TRUE(events.GetHubEventToFocus());
    // A completion time in the future means that the fusion is still going on.
    Game::UserCarManager()->SelectedUserCar()->fusionCompletionTime =
        Game::ServerUtcDateTime().AddSeconds(100);
    events.RefreshHubEventToFocus();
    EXPECT_FALSE(events.GetHubEventToFocus());
}

// Others mustn't wait for a pointer that the hub has shown once.
TEST_F(EventHub, ATutorialLeadsToAFeaturedEvent) {
    FeatureALadder();
    EventRouter::Route(GameEventCode::LiveEvents_SyncedEvents);
    ASSERT_TRUE(RunUntil(
        [] { return ScreenManager::Get()->IsOverlayOpen(OverlayNames::FTUEEventHubScreenNewOverlay); }));
    Run(1.5);
    // The tutorial has selected the featured event by itself; the test hasn't touched the list
    // since.
    EXPECT_EQ(Game::LiveEventsManager()->GetHubEventToFocus()->id, m_hub->SelectedEvent()->id);
    Tap("EventHubScreenNew/Default/Enter");
    ASSERT_TRUE(RunUntil([] { return ScreenManager::Get()->IsPopupOpen(PopupNames::PvELadderRacePopup); }));
    EXPECT_FALSE(ScreenManager::Get()->IsOverlayOpen(OverlayNames::FTUEEventHubScreenNewOverlay));
    // Following the pointer marks the event as focused, which is what keeps the hub from leading
    // there again.
    EXPECT_TRUE(Game::LiveEventsManager()->IsHubEventFocused(m_hub->SelectedEvent()->id));
}

TEST_F(EventHub, WhoeverGoesBackFromAFeaturedEventIsntLedToItAgain) {
    LiveEventsManager& events = *Game::LiveEventsManager();
    const Shared<LadderEvent> event = FeatureALadder();
    EventRouter::Route(GameEventCode::LiveEvents_SyncedEvents);
    Run(1.5);
    ASSERT_EQ(events.GetHubEventToFocus(), event);
    // Leaves without touching the event. That alone must count as having been led to it, and the
    // car screen must not start its own pointer.
    Navigation::GoToScreen(ScreenNames::CarScreen);
    Run(2);
    EXPECT_TRUE(events.IsHubEventFocused(event->id));
    EXPECT_FALSE(ScreenManager::Get()->IsOverlayOpen(OverlayNames::FTUECarScreenOverlay));
}

TEST_F(EventHub, Benchmark) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    // Runs and draws the given number of frames and returns their mean in milliseconds: 500 frames
    // in 0.5 s give 1.
    const auto frames = [](int count) {
        const Stopwatch watch;
        for (int i = 0; i < count; ++i) {
            App::RunFrame();
            DrawUi();
        }
        return watch.Seconds() / count * 1e3;
    };
    frames(20);  // fonts and pictures load
    for (const int count : {20, 50}) {
        EventHubNewScrollRect::Events events;
        // Repeats the sample's events until there are enough: with 8 of them, row 9 shows event 1
        // again.
        for (int i = 0; i < count; ++i) events.push_back(Events()->EventAt(i % Events()->ItemCount()));
        const Stopwatch watch;
        Events()->Init(events, 0);
        // The time of opening includes the first frame after Init, so that work put off until then
        // is counted too.
        frames(1);
        const double opening = watch.Seconds() * 1e3;
        // These frames aren't reported, so that the mean below is that of a list at rest.
        frames(20);
        std::printf("%-44s %8.2f ms   (then %.2f ms a frame, with %zu rows)\n",
                    Format("the event hub takes {0} events", count).c_str(), opening, frames(500),
                    Events()->Items().size());
    }
}

}  // namespace
}  // namespace torvex::game
