// Reminders against a booted game: which are left when it goes to the background, and when they are due.
#include <cstdio>

#include "core/events/game_event_codes.h"
#include "core/list.h"
#include "core/time_text.h"
#include "game/campaign.h"
#include "game/data/wire/season_pass.h"
#include "game/live_events/milestone_event_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/main/notifications_manager.h"
#include "game/shop/offers_manager.h"
#include "game/synced_player.h"
#include "platform/device/notification_center.h"
#include "platform/services/notification_strategies.h"
#include "platform/store/iap_manager.h"

namespace torvex::game {
namespace {

using Manager = NotificationsManager;

// Feeds a booted game with server data through EventRouter, sends it to the background and
// compares the reminders then waiting, written as one text. Data and switches have to be in place
// before Pause, since the reminders are worked out at that moment and taken back on return. SetUp
// turns on the general switch and the categories; SwitchOnly leaves one category, so that a test
// sees its own kind of reminder, beside Inactivity48, which belongs to none of the categories
// chosen here.
class Reminders : public SyncedPlayer {
protected:
    void SetUp() override {
        Boot();
        VantorPlayerPrefs::SetInt(Manager::kLocalNotificationsEnabledKey, 1);
        Manager::SetCategoriesPlayerPrefs(1);
    }
    // The pause is a state of the app, not of the fixture, and would be carried into the next
    // test.
    void TearDown() override { App::SetPaused(false); }

    static void SwitchOnly(const char* category) {
        // All off first, then the one on; the other way round would clear it again. The general
        // switch has a key of its own.
        Manager::SetCategoriesPlayerPrefs(0);
        VantorPlayerPrefs::SetInt(category, 1);
    }
    static Shared<Offer> MakeOffer(OfferType type, double hours) {
        const auto offer = Make<Offer>();
        offer->id = Guid::Random();
        offer->name = "Offer";
        offer->type = type;
        offer->startDate = Game::ServerUtcDateTime().AddSeconds(-60);
        // The half second makes up for the time that passes until the reminders are worked out.
        // Without it, whole seconds could come out one short.
        offer->expiryDate = Game::ServerUtcDateTime().AddSeconds(hours * 3600 + 0.5);
        offer->duration = 600;
        offer->maxClaims = 1;
        offer->useOtherDrops = true;
        offer->drops = {Make<LiveEventReward>()};
        return offer;
    }
    // In place of the backend's own.
    static void ReceiveOffers(const List<Shared<Offer>>& offers, const List<Shared<OfferReceipt>>& receipts) {
        OffersManager& manager = *Game::OffersManager();
        // Drops what is stored of earlier offers. The receipts then follow the offers they refer
        // to, and the check is started by hand so that Pause finds its result.
        manager.DestroyDataFile();
        EventRouter::Route(GameEventCode::Network_ReceivedOffers, offers);
        EventRouter::Route(GameEventCode::Network_ReceivedOfferReceipts, receipts);
        manager.SetCanCheckOfferAvailability(true);
        manager.CheckForAvailableOffers();
    }
    // "FuelRefill 1325, Inactivity48 172800", by name.
    static std::string Scheduled() {
        std::vector<std::string> texts;
        // The stored names may outlive their notifications, so an id the center doesn't find is
        // left out. The first three letters, "LN_", are cut off, and F0 rounds away the moments
        // since scheduling.
        for (const auto& [name, id] : VantorNotifications::Get()->GetAndroidNotifications())
            if (const DeviceNotification* notification = NotificationCenter::Get()->Find(id))
                texts.push_back(Format("{0} {1:F0}", name.substr(3),
                                       (notification->fireTime - Clock::UtcNow()).TotalSeconds()));
        return Join(texts, ", ");
    }
    static std::string Pause() {
        // Resumes first, so that the pause is a change even if the game was paused already, and
        // the reminders are worked out afresh.
        App::SetPaused(false);
        App::SetPaused(true);
        return Scheduled();
    }
};

TEST_F(Reminders, ExistOnlyInTheBackground) {
    SwitchOnly(Manager::kLocalFuelNotificationsEnabledKey);
    // 598,000 ms and the two seconds make 600 seconds for a unit of fuel. The timer started 474.3
    // seconds ago, so the next unit is 125.7 away. From 7 to 10 takes that and two full units:
    // 1325.7, of which whole seconds are kept.
    EventRouter::Route(GameEventCode::Network_ReceivedFuelRegenTime, 598'000);  // and a buffer of two seconds
    const auto fuel = Make<Fuel>();
    fuel->remaining = 7;
    fuel->max = 10;
    fuel->timer = Game::ServerUtcDateTime().AddSeconds(125.7 - 600);
    EventRouter::Route(GameEventCode::Network_ReceivedFuel, fuel);
    EXPECT_EQ(Pause(), "FuelRefill 1325, Inactivity48 172800");
    App::SetPaused(false);
    EXPECT_EQ(Scheduled(), "");

    SetFuel(10);
    EXPECT_EQ(Pause(), "Inactivity48 172800") << "the tank is full";
    SetFuel(7);
    VantorPlayerPrefs::SetInt(Manager::kLocalFuelNotificationsEnabledKey, 0);
    EXPECT_EQ(Pause(), "Inactivity48 172800") << "the player doesn't want to know";

    // The game is still paused here, with one reminder waiting. Coming back would remove it, if
    // the switch were on.
    VantorPlayerPrefs::SetInt(Manager::kLocalNotificationsEnabledKey, 0);
    App::SetPaused(false);
    EXPECT_EQ(Scheduled(), "Inactivity48 172800") << "switched off, it touches nothing";
}

TEST_F(Reminders, ComeAlsoWhileAnotherWindowHasTheKeys) {
    SwitchOnly(Manager::kLocalFuelNotificationsEnabledKey);
    App::SetFocused(false);
    // Unlike a pause, a change of focus takes effect with the next frame.
    App::RunFrame();
    EXPECT_EQ(Scheduled(), "Inactivity48 172800");
    App::SetFocused(true);
    App::RunFrame();
    EXPECT_EQ(Scheduled(), "");
}

TEST_F(Reminders, WaitWhileThePlayerIsPaying) {
    ASSERT_TRUE(RunUntil([] { return IAPManager::IsStoreAvailable(); }));
    ASSERT_TRUE(IAPManager::StartIAPPurchase("torvex_racing_gold_1"));
    ASSERT_TRUE(RunUntil([] { return IAPManager::IsIAPPurchaseInProgress(); }));
    // Even the reminder of inactivity is missing: a player who pays in the store's own window
    // hasn't left.
    EXPECT_EQ(Pause(), "");
}

TEST_F(Reminders, DueTogetherBecomeOne) {
    struct Case {
        const char* name;
        std::vector<int32_t> times;
        const char* expected;
    };
    // The earliest time opens a group, which takes in what is due less than 3600 seconds later.
    // The result has the name of the earliest and the time of the latest. Of 3700, 100, 3699 and
    // 2000, the group from 100 reaches to 3699, so it is named 1 and comes at 3699, while 3700
    // stays alone.
    const Case cases[] = {
        {"none", {}, ""},
        {"one keeps its text", {100}, "0 100 alone"},
        {"an hour counts from the first one", {3700, 100, 3699, 2000}, "0 3700 alone, 1 3699 merged"},
        {"two groups", {0, 3599, 3600, 7199}, "0 3599 merged, 2 7199 merged"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // The reminders of the case before would otherwise be listed with this one's.
        VantorNotifications::Get()->RemoveAllLocalNotifications();
        std::vector<Manager::NotificationData> candidates;
        // The name holds the position in the list, so the result shows which candidate gave a
        // group its name.
        for (size_t i = 0; i < c.times.size(); ++i)
            candidates.push_back({Format("LN_{0}", i), "alone", c.times[i]});
        Manager::Get()->MergeAndScheduleLocalNotifications(candidates, "merged");
        std::vector<std::string> texts;
        for (const auto& [name, id] : VantorNotifications::Get()->GetAndroidNotifications())
            if (const DeviceNotification* one = NotificationCenter::Get()->Find(id))
                texts.push_back(Format("{0} {1:F0} {2}", name.substr(3),
                                       (one->fireTime - Clock::UtcNow()).TotalSeconds(), one->text));
        EXPECT_EQ(Join(texts, ", "), c.expected);
    }
}

TEST_F(Reminders, OfCarsThatCanBeBoughtSoon) {
    SwitchOnly(Manager::kLocalCarNotificationsEnabledKey);
    GiveMoney(-Cash(), 0);
    // Clears the other cars first, so that these two alone can bring a reminder. The offsets are
    // seconds from now on the server's clock.
    const auto dates = [](double first, double second) {
        CarDatabase::ClearAllPurchasableDates();
        CarDatabase::Get(0)->PurchasableDate = ToIso8601(Game::ServerUtcDateTime().AddSeconds(first));
        CarDatabase::Get(1)->PurchasableDate = ToIso8601(Game::ServerUtcDateTime().AddSeconds(second));
    };
    const std::string first = "CarAvailable_" + CarDatabase::Get(0)->ModelName;
    // The dates are 1000 seconds apart and become one reminder under the first car's name. Its
    // time, near 101,000, still begins with the "10" that is looked for.
    dates(100'000, 101'000);
    EXPECT_NE(Pause().find(first + " 10"), std::string::npos) << Scheduled();
    EXPECT_EQ(Scheduled().find("CarAvailable_" + CarDatabase::Get(1)->ModelName), std::string::npos);
    // The first date has passed, and the second is some 300 years away, more seconds than the 32
    // bits of a reminder's time can hold.
    dates(-5, 1e10);
    EXPECT_EQ(Pause().find("CarAvailable"), std::string::npos) << "over, and too far away: " << Scheduled();
    CarDatabase::ClearAllPurchasableDates();
}

TEST_F(Reminders, OfLiveEvents) {
    SwitchOnly(Manager::kLocalEventNotificationsEnabledKey);
    constexpr double kDay = 86'400;
    // The events the game booted with are silenced, so the lists below hold just the event of each
    // case.
    for (const auto& event : Game::PVGEventManager()->AllEvents()) event->scheduleNotifications = false;
    for (const auto& event : Game::MilestoneEventManager()->AllEvents()) event->scheduleNotifications = false;
    struct Case {
        const char* name;
        bool isWanted, isRegistered;
        double start, end;  // of the registration, and the event with it; seconds from now
        const char* expected;
    };
    // The warning of an end comes a day ahead: an end at a day and 9000 seconds gives 9000, while
    // one at a day less 10 seconds would be past and gives none. A player who has entered is
    // reminded of the end of the event, not of the registration. An end at 1e10 is too far off to
    // schedule.
    const Case cases[] = {
        {"opens and closes", true, false, 500, kDay + 9'000,
         "LadderEventRegistrationEnd0 9000, LadderEventRegistrationStart0 500, "},
        {"closes within a day", true, false, -10, kDay - 10, ""},
        {"entered", true, true, 500, kDay + 9'000, "LadderEventEnd0 9000, "},
        {"entered, without end", true, true, 500, 1e10, ""},
        {"an event that reminds nobody", false, false, 500, kDay + 9'000, ""},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const auto event = Make<LadderEvent>();
        event->id = Guid::Random();
        event->name = "Harbour Steps";
        event->tier = 1;
        event->scheduleNotifications = c.isWanted;
        event->startDate = event->registrationStartDateTime = Game::ServerUtcDateTime().AddSeconds(c.start);
        event->endDate = event->registrationEndDateTime = Game::ServerUtcDateTime().AddSeconds(c.end);
        auto entries = List<Shared<LadderEventPlayerData>>::New();
        // An entry with the event's id is what makes the player count as registered.
        if (c.isRegistered) {
            entries.Add(Make<LadderEventPlayerData>());
            entries.Last()->eventId = event->id;
            entries.Last()->endDateTime = event->endDate;
        }
        EventRouter::Route(GameEventCode::Network_ReceivedPVELaddersPlayerData, entries);
        EventRouter::Route(GameEventCode::Network_ReceivedPVELadders, List<Shared<LadderEvent>>{event});
        // The expected texts end in ", ", which is cut off here. The max keeps an empty text from
        // going below zero, where an unsigned size would wrap round to a huge length.
        EXPECT_EQ(Pause(),
                  "Inactivity48 172800" + std::string(*c.expected ? ", " : "") +
                      std::string(c.expected).substr(0, std::max<size_t>(strlen(c.expected), 2) - 2));
    }
}

TEST_F(Reminders, OfOffersThatEndAndBoxesThatOpen) {
    SwitchOnly(Manager::kLocalOfferNotificationsEnabledKey);
    const Shared<Offer> box = MakeOffer(OfferType::Lockbox, 48);
    const auto receipt = Make<OfferReceipt>();
    receipt->offerId = box->id;
    receipt->offer = box;
    receipt->triggeredDate = Game::ServerUtcDateTime().AddSeconds(0.5);
    ReceiveOffers({MakeOffer(OfferType::SetDates, 24), MakeOffer(OfferType::SetDates, 24.5),
                   MakeOffer(OfferType::SetDates, 3), box},
                  {receipt});
    // Offers are announced four hours before they end. The ones of 24 and 24.5 hours fall at
    // 72,000 and 73,800 seconds, less than an hour apart, and become one at the later time; for
    // the one of 3 hours it is too late. The box opens 36,000 seconds after its receipt, with a
    // first reminder four hours earlier, at 21,600.
    EXPECT_EQ(Pause(),
              "Inactivity48 172800, OfferExpireSoon1 73800, OfferUnlockSoon0 21600, OfferUnlocked0 36000");
}

TEST_F(Reminders, OfTheSeason) {
    SwitchOnly(Manager::kLocalTorvexPassNotificationsEnabledKey);
    constexpr double kDay = 86'400;
    const auto pass = Make<TXBattlePass>();
    pass->id = Guid::Random();
    // Half a day off a whole number of days, so each reminder has a distinct time. The season is
    // at day 9.5 of 20: new daily tasks come at day 10, weekly ones at day 14, and the warning at
    // day 17, three days before the end.
    pass->startDate = Game::ServerUtcDateTime().AddSeconds(-9.5 * kDay);
    pass->endDate = pass->startDate.AddSeconds(20 * kDay);
    EventRouter::Route(BattlePassEventCode::Network_ReceivedBattlePass, pass);
    EXPECT_EQ(Pause(), Format("Inactivity48 172800, TorvexPassEnding {0}, TorvexPassNewDailyChallenges {1}, "
                              "TorvexPassNewWeeklyChallenges {2}",
                              7.5 * kDay, 0.5 * kDay, 4.5 * kDay));
}

TEST_F(Reminders, KeepTheirIdsOverARestart) {
    // A minute ahead, so that nothing becomes due during the test and the count stays exact. The
    // id is read back by name.
    const auto add = [](const char* name) {
        VantorNotifications::Get()->AddLocalNotification(name, "", "text", Duration::FromSeconds(60));
        return VantorNotifications::Get()->GetAndroidNotifications()[name];
    };
    const int32_t first = add("LN_First"), second = add("LN_Second");
    EXPECT_NE(first, second);
    EXPECT_EQ(add("LN_First"), first) << "replaced";
    EXPECT_EQ(NotificationCenter::Get()->Count(), 2u);
    add("");
    EXPECT_EQ(NotificationCenter::Get()->Count(), 2u) << "nothing is posted without a name";

    // A second entry of the same name, as an interrupted run may leave it.
    const int32_t count = VantorPlayerPrefs::GetInt("NumLiveNotifications");
    VantorPlayerPrefs::SetString(Format("LiveNotificationName{0}", count), "LN_First");
    VantorPlayerPrefs::SetInt(Format("LiveNotificationID{0}", count), 999);
    VantorPlayerPrefs::SetInt("NumLiveNotifications", count + 1);
    // Written out before the restart, which reads the entries back.
    VantorPlayerPrefs::LocalPrefs()->Save(true);
    Restart();
    // Of two entries with one name the first counts, so the id is not 999.
    EXPECT_EQ(add("LN_First"), first);
    EXPECT_GT(add("LN_Third"), second) << "an id of an earlier run is never given again";
}

TEST_F(Reminders, BringTheirDataWhenTheyAreDue) {
    struct Case {
        const char *text, *expected;  // none for what can't be read
    };
    using Strategy = AndroidNotificationStrategy;
    // A pair is cut at each "=" and its first two parts are kept, so "more" is lost. An empty
    // value is allowed. A part without "=", a key given twice or an empty text makes the whole
    // text unreadable, not just that pair.
    for (const Case& c :
         {Case{"smallIcon=small_icon,largeIcon=large_icon", "smallIcon=small_icon,largeIcon=large_icon"},
          {"key=value=more", "key=value"},
          {"key=", "key="},
          {"no pair", nullptr},
          {"key=1,key=2", nullptr},
          {"", nullptr}}) {
        SCOPED_TRACE(c.text);
        const auto data = Strategy::StringToDict(c.text);
        ASSERT_EQ(data.has_value(), c.expected != nullptr);
        if (data) EXPECT_EQ(Strategy::DictToString(*data), c.expected);
    }

    std::string received;
    VantorNotifications::NotificationReceived = [&](const auto& data) {
        received = Strategy::DictToString(data);
    };
    VantorNotifications::Get()->AddLocalNotification("LN_Test", "", "text", Duration::FromSeconds(0.5),
                                                     "0000", {{"from", "test"}});
    // One frame is far less than the half second, so nothing may have arrived yet.
    App::RunFrame();
    EXPECT_EQ(received, "");
    EXPECT_TRUE(RunUntil([&] { return received == "from=test"; }, 100'000));
    // The callback is static and refers to a local variable, so it has to go before the test ends.
    VantorNotifications::NotificationReceived = nullptr;
}

TEST_F(Reminders, PushMessagesNeedThePermission) {
    const Ref<PushNotificationHandler> handler =
        VantorNotifications::Get()->GetNode()->Find<PushNotificationHandler>();
    int messages = 0;
    handler->OnFCMPushNotificationReceived.Add([&](const PushMessage&) { ++messages; });
    // Denied comes first, since the messages are counted over both rounds.
    for (const auto permission :
         {NotificationCenter::Permission::Denied, NotificationCenter::Permission::Allowed}) {
        NotificationCenter::permission = permission;
        // Asked twice on purpose: if each request signed up for messages again, the one message
        // sent below would be counted twice.
        for (int times = 0; times < 2; ++times) Manager::RequestNotificationsAuthorization();
        Run(1);
        PushMessaging::MessageReceived("server", {"server", {}});
        const bool isAllowed = permission == NotificationCenter::Permission::Allowed;
        EXPECT_EQ(messages, isAllowed ? 1 : 0);
        EXPECT_EQ(!handler->FcmPushNotificationToken().empty(), isAllowed);
    }
}

TEST_F(Reminders, BenchmarkOfTheStepToTheBackground) {
    // Runs only when the environment variable is set, as it measures and checks nothing.
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    Receive(ManyCars(300));
    auto events = List<Shared<LadderEvent>>::New();
    for (int i = 0; i < 20; ++i) {
        events.Add(Make<LadderEvent>());
        events.Last()->id = Guid::Random();
        events.Last()->tier = 1;
        events.Last()->scheduleNotifications = true;
        // 10,000 seconds apart, and the offers below an hour apart, so that no two of a kind fall
        // into one group and the full number has to be scheduled.
        events.Last()->registrationStartDateTime = Game::ServerUtcDateTime().AddSeconds(10'000.0 * (i + 1));
        events.Last()->registrationEndDateTime = events.Last()->endDate =
            Game::ServerUtcDateTime().AddSeconds(1e6);
    }
    EventRouter::Route(GameEventCode::Network_ReceivedPVELadders, events);
    const auto offers = List<Shared<Offer>>::New();
    for (int i = 0; i < 60; ++i) offers.Add(MakeOffer(OfferType::SetDates, 24 + i));
    ReceiveOffers(offers, List<Shared<OfferReceipt>>::New());
    // Pause resumes the game before it pauses it, so the time holds the way back as well.
    std::printf("to the background with 300 cars, %d offers and 20 events %8.2f ms\n",
                Game::OffersManager()->AvailableOffers().Count(), Measure([] { Pause(); }));
}

}  // namespace
}  // namespace torvex::game
