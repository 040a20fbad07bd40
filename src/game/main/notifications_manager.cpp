/*
 * Plans the reminders a player gets while away from the game and withdraws them on return.
 * OnAppPause answers the app being suspended and OnUpdate a change of window focus; on leaving,
 * both end in Schedule, which goes through the categories the player has switched on. The methods
 * it calls read the managers' state at that moment and turn dates on the server's clock into
 * seconds from now. A reminder then goes straight to AddLocalNotification, or is collected with
 * others of its kind for MergeAndScheduleLocalNotifications. Dates that have passed are dropped in
 * SecondsOf, so the callers needn't check for them.
 */
#include "game/main/notifications_manager.h"

#include "core/time_text.h"
#include "engine/app/app.h"
#include "engine/devgui/gui.h"
#include "engine/uikit/localisation/texts.h"
#include "game/base/game.h"
#include "game/clubs/club_manager.h"
#include "game/data/cars/car_data.h"
#include "game/data/races/race_database.h"
#include "game/garage/user_car_manager.h"
#include "game/live_events/milestone_event_manager.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/player/fuel_manager.h"
#include "game/player/torvex_pass_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/player/user_tier_manager.h"
#include "game/shop/offers_manager.h"
#include "game/shop/resource_shop_manager.h"
#include "platform/ads/vantor_ads.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "platform/services/notifications.h"
#include "platform/store/iap_manager.h"

namespace torvex::game {

// Only the tunable times are listed. m_isFocused and m_testPending are state of the running game.
DESCRIBE(NotificationsManager, Component) {
    FIELDS(m_offerExpiredReminderTimeSecs, m_upgradeReminderTimeSecs, m_buyCarReminderTimeSecs,
           m_bossUndefeatedReminderTimeSecs, m_inactivityReminderTimeSecs,
           m_eventRegistrationEndReminderTimeSecs, m_eventEndReminderTimeSecs,
           m_clubSeasonStartedReminderTimeSecs, m_clubSeasonEndingReminderTimeSecs,
           m_torvexPassStartedReminderTimeSecs, m_torvexPassEndingReminderTimeSecs,
           m_aggregateNotificationsSecs);
    DEVELOPER_PAGE("Notifications");
}

namespace {

using Text = LocalisationKeys;
using Candidates = std::vector<NotificationsManager::NotificationData>;

constexpr Duration Seconds(int64_t seconds) { return Duration(seconds * Duration::kTicksPerSecond); }
constexpr Duration Days(int64_t days) { return Seconds(days * 86'400); }
// Floors rather than truncates, so a time before the start counts backwards: half a day gives 0,
// minus half a day gives -1. ScheduleTorvexPass relies on this for a pass that hasn't begun.
int64_t WholeDays(Duration time) { return static_cast<int64_t>(std::floor(time.TotalSeconds() / 86'400)); }

// Whole seconds. None for what is over, and for what is too far away to remind of, such as the end of an event
// without end.
std::optional<int32_t> SecondsOf(Duration wait) {
    // Fractions are cut off, so 12.9 seconds become 12. ScheduleCarAvailable makes up for this
    // where a second matters.
    const int64_t seconds = wait.Ticks() / Duration::kTicksPerSecond;
    // The test is on the wait itself and not on the whole seconds: half a second still to go gives
    // 0, not none. The upper bound keeps the cast below from overflowing.
    if (wait <= Duration() || seconds > std::numeric_limits<int32_t>::max()) return std::nullopt;
    return static_cast<int32_t>(seconds);
}

// Measured against the server's clock, so a wrong clock on the device doesn't shift the reminder.
std::optional<int32_t> SecondsUntil(DateTime moment) { return SecondsOf(moment - Game::ServerUtcDateTime()); }

// Does nothing for a moment that has passed, so a list can stay empty even though its caller
// offered it candidates.
void AddCandidate(Candidates& candidates, std::string name, std::string message, DateTime moment) {
    if (const auto seconds = SecondsUntil(moment))
        candidates.push_back({std::move(name), std::move(message), *seconds});
}

// The counterpart of AddCandidate for reminders that are never merged. It drops past moments in
// the same way.
void RemindAt(DateTime moment, const std::string& name, const std::string& text) {
    if (const auto seconds = SecondsUntil(moment))
        NotificationsManager::AddLocalNotification(name, text, *seconds);
}

Shared<RaceEventData> FindRace(const Shared<TierEvent>& event, int32_t index) {
    // Turns away a missing event and an index on either side of the list, so callers may pass a
    // count of wins unchecked and need only test the result for null.
    if (!event || index < 0 || index >= event->RaceEvents.Count()) return nullptr;
    return RaceEventsDatabase::GetRaceEventByGUID(event->RaceEvents[index]->RaceEventGuid);
}

// The races of an event come round again and again.
Shared<RaceEventData> NextRace(const Shared<TierEvent>& event, int32_t racesWon) {
    // With 5 races and 7 wins the next one has index 7 % 5 = 2. The count is tested first because
    // a remainder by zero is undefined.
    const int count = event ? event->RaceEvents.Count() : 0;
    return count > 0 ? FindRace(event, racesWon % count) : nullptr;
}

// The last boss is a matter of its own: nobody is reminded of him.
bool CanBeatNextBoss(const List<Shared<TierEvent>>& bosses, int32_t racesWon) {
    // With 5 bosses, 0 to 3 wins go on to the check of the car, while 4 wins leave only the last
    // boss and return false.
    if (racesWon < 0 || racesWon >= bosses.Count() - 1) return false;
    // The number of wins picks the boss, and the first race of his event stands for him.
    const Shared<RaceEventData> race = FindRace(bosses[racesWon], 0);
    // Beatable means that the selected car, not the best one owned, reaches the race's minimum PP.
    return race && Game::UserCarManager()->CalculateSelectedUserCarPP() >= race->MinPP;
}

// How long the limit of races per period still holds the player back. Callers take a result below
// 1 as a race that needs no waiting, and set no reminder for it.
int32_t SecondsUntilRace(const UserTier& progress, RaceEventType kind, const RaceEventData& race) {
    const Duration wait = progress.getTimeUntilNextAvailableRace(
        kind, Game::ServerUtcDateTime(), race.TimePeriodMaxRaces, race.TimePeriodInMins);
    return static_cast<int32_t>(wait.Ticks() / Duration::kTicksPerSecond);
}

// Visits the tiers that the player has unlocked, class by class, until the visitor has found what it wants.
void FindTier(const std::function<bool(const TierData&, const UserTier&)>& visit) {
    // The classes come from the enum's description, so one added there is visited without a change
    // here. Their order there decides which match is found first.
    for (const auto& [name, value] : DescribeEnum(CarClass{}).Members()) {
        const auto carClass = static_cast<CarClass>(value);
        if (carClass == CarClass::None) continue;
        // Tiers count from 1, hence the inclusive upper bound.
        for (int32_t tier = 1; tier <= TierDatabase::InClassTierCount(carClass); ++tier) {
            const Shared<TierData> data = TierDatabase::Get(carClass, tier);
            const Shared<UserTier> progress = Game::UserTierManager()->GetUserTier(carClass, tier);
            // A tier lacking its data or the player's progress is passed over, so visitors get
            // plain references. The return leaves both loops at once.
            if (data && progress && visit(*data, *progress)) return;
        }
    }
}

// Only a stored 1 means on; a stored 0 and any other number mean off.
bool IsOn(const char* key) { return VantorPlayerPrefs::GetInt(key) == 1; }

std::string DailyClassRaceTitle(CarClass carClass) {
    switch (carClass) {
        case CarClass::OffRoad: return Localise(Text::DAILY_OFFROAD_BATTLE_TITLE);
        case CarClass::TracksAndLaps: return Localise(Text::DAILY_TRACKS_AND_LAPS_BATTLE_TITLE);
        case CarClass::Italy: return Localise(Text::DAILY_ITALY_BATTLE_TITLE);
        // The remaining classes have no title here, so the message is filled in with an empty one.
        default: return "";
    }
}

}  // namespace

// ---------------------------------------------------------------- what the player wants

bool NotificationsManager::AllPlayerPrefsCategoriesSetUp() {
    // Asks whether each category has been chosen, not whether it is on: a stored 0 counts as set
    // up, too.
    return std::ranges::all_of(kCategoryKeys, [](const char* key) { return VantorPlayerPrefs::HasKey(key); });
}

void NotificationsManager::SetCategoriesPlayerPrefs(int32_t value) {
    // Overwrites what the player chose for single categories. The main switch isn't in
    // kCategoryKeys and keeps its value.
    for (const char* key : kCategoryKeys) VantorPlayerPrefs::SetInt(key, value);
}

void NotificationsManager::RequestNotificationsAuthorization() {
    VantorNotifications::Get()->RequestAuthorization();
}

// ---------------------------------------------------------------- into the background and back

// The game may be ended right after this, so nothing is left for later.
void NotificationsManager::OnAppPause(bool isPausing) {
    // The main switch comes before the categories: while it is off, they aren't even looked at.
    if (!IsOn(kLocalNotificationsEnabledKey)) return;

    // Needed in both directions. On return the reminders have lost their point, and on leaving
    // those that OnUpdate may have set when the window lost focus must make way for fresh ones.
    VantorNotifications::Get()->RemoveAllLocalNotifications();
    if (!isPausing) return;
    // The player has only left for an advert's page, or to pay.
    if ((VantorAds::Exists() && VantorAds::IsShowingAd()) || IAPManager::IsIAPPurchaseInProgress()) return;
    Schedule();
    // Saved at once, as there may be no later chance, but only if a preference has changed.
    if (Prefs* prefs = VantorPlayerPrefs::LocalPrefs(); prefs && prefs->Dirty()) prefs->Save(true);
}

// Who works in another window has the game's still open, and hears of it, too. What was scheduled as he minimised it is
// replaced.
void NotificationsManager::OnUpdate() {
    const bool isFocused = App::IsFocused();
    // The new focus is stored before the switch is looked at. Otherwise a change made while
    // notifications were off would be taken for a new one as soon as they were turned on. Most
    // frames end here, since the focus is the same as before.
    if (std::exchange(m_isFocused, isFocused) == isFocused || !IsOn(kLocalNotificationsEnabledKey)) return;
    if (isFocused)
        VantorNotifications::Get()->RemoveAllLocalNotifications();
    else if (!IAPManager::IsIAPPurchaseInProgress())
        Schedule();
}

void NotificationsManager::Schedule() {
    // The categories read the profile, the cars and the events, so they wait for a finished boot
    // with a server login. If the player leaves earlier, he still gets the reminders further down,
    // which need none of that.
    if (Game::BootStage() == BootStageType::Done && Game::BootMode() == BootModeType::DoServerLogin) {
        if (IsOn(kLocalFuelNotificationsEnabledKey)) ScheduleFuel();
        if (IsOn(kLocalCarNotificationsEnabledKey)) {
            ScheduleBuyCar();
            ScheduleCarAvailable();
            ScheduleUpgrade();
            ScheduleFusionComplete();
            ScheduleResourceShop();
        }
        if (IsOn(kLocalRaceNotificationsEnabledKey)) {
            ScheduleBoss();
            ScheduleBossLadder();
            // The {0} is filled in with the tier by ScheduleDailyRace, so the name tells which
            // tier the reminder is about.
            ScheduleDailyRace(RaceEventType::Daily, "LN_DailyRace{0}", Text::NOTIFICATION_MESSAGE_DAILY_RACE);
            ScheduleDailyClassRace();
            ScheduleDailyRace(RaceEventType::DoublePayout, "LN_DoublePayout{0}",
                              Text::NOTIFICATION_MESSAGE_DOUBLE_PAYOUT_RACE);
        }
        if (IsOn(kLocalOfferNotificationsEnabledKey)) ScheduleOffers();
        if (IsOn(kLocalEventNotificationsEnabledKey)) ScheduleEvents();
        if (IsOn(kLocalClubNotificationsEnabledKey)) ScheduleClubSeason();
        if (IsOn(kLocalTorvexPassNotificationsEnabledKey)) ScheduleTorvexPass();
    }

    // Belongs to no category, so the main switch alone governs it. With the default of 172,800
    // seconds it comes after 48 hours away.
    AddLocalNotification("LN_Inactivity48", Localise(Text::NOTIFICATION_MESSAGE_UP_FOR_A_RACE),
                         m_inactivityReminderTimeSecs);
    // The exchange clears the request as it reads it, so one press of the button gives one test.
    if (std::exchange(m_testPending, false))
        AddLocalNotification("LN_Test", "This is a test.  Do not adjust your TV sets.", 10);
}

// The time is counted from the call, not given as a date. It is static so that RemindAt, which has
// no manager at hand, can use it.
void NotificationsManager::AddLocalNotification(const std::string& notificationName, const std::string& body,
                                                int32_t remaining) {
    VantorNotifications::Get()->AddLocalNotification(
        notificationName, "Torvex Racing", body, Seconds(remaining),
        VantorNotifications::k_defaultNotificationChannelId,
        {{"smallIcon", "small_icon"}, {"largeIcon", "large_icon"}}, 0);
    Debug::Log(Topic::Notifications,
               "Set local notification: {0} = {1} in {2} secs at {3:dd MMM HH:mm:ss} utc", notificationName,
               body, remaining, Clock::UtcNow() + Seconds(remaining));
}

// Sorts by time and cuts the list into groups. With a window of 3,600 and times of 100, 3,000 and
// 3,800, the first two form a group (2,900 apart) and are told at 3,000 with the merged text. The
// third is 3,700 after the first, so it starts a group of its own and keeps its own message. An
// empty list schedules nothing.
void NotificationsManager::MergeAndScheduleLocalNotifications(std::vector<NotificationData> notifications,
                                                              const std::string& mergedText) const {
    // Grouping needs ascending times. The stable sort keeps equal ones in the order they were
    // collected, so it is predictable which of them gives the group its name.
    std::ranges::stable_sort(notifications, {}, &NotificationData::Time);
    for (size_t first = 0, next; first < notifications.size(); first = next) {
        const NotificationData& group = notifications[first];
        // Measured from the group's first member and not from the neighbour, so a long chain of
        // close reminders can't push a group further and further back. Afterwards next is one past
        // the group, where the following one begins.
        for (next = first + 1; next < notifications.size(); ++next)
            if (notifications[next].Time - group.Time >= m_aggregateNotificationsSecs) break;
        const bool isAlone = next == first + 1;
        // The time is that of the last member, as the merged text speaks for the whole group and
        // shouldn't come before all of it is due.
        AddLocalNotification(group.Name, isAlone ? group.Message : mergedText, notifications[next - 1].Time);
    }
}

// ---------------------------------------------------------------- fuel and cars

void NotificationsManager::ScheduleFuel() const {
    // Finds when the tank will be full. With 7 of 10 units, 600 seconds for each and 200 until the
    // next, 3 are missing: 2 * 600 + 200 = 1,400 seconds.
    const FuelManager& fuel = *Game::FuelManager();
    const int missing = fuel.MaxFuel() - fuel.FuelRemaining();
    // A regeneration time of -1 gives no reminder, and neither does a tank that is full or holds
    // more than its maximum.
    if (fuel.FuelRegenTime() == -1 || missing <= 0) return;
    // The unit now being refilled is left out here, since part of its time has already passed. The
    // product is formed in 64 bits so that it can't overflow.
    const Duration others = Seconds(int64_t{fuel.FuelRegenTime()} * (missing - 1));
    if (const auto seconds = SecondsOf(others + fuel.GetTimeUntilNextFuel()))
        AddLocalNotification("LN_FuelRefill", Localise(Text::NOTIFICATION_MESSAGE_FUEL_REFILL), *seconds);
}

void NotificationsManager::ScheduleBuyCar() const {
    // Judged by the cash at the moment of leaving, and told a fixed time later, two hours by
    // default.
    if (Game::UserProfileManager()->Balance(Currency::Type::Cash) >= CarDatabase::GetCheapestCarCost())
        AddLocalNotification("LN_BuyCar", Localise(Text::NOTIFICATION_MESSAGE_BUY_CAR),
                             m_buyCarReminderTimeSecs);
}

void NotificationsManager::ScheduleCarAvailable() const {
    Candidates candidates;
    for (const Shared<CarData>& car : CarDatabase::All()) {
        // Cars without a date have no day to announce.
        if (car->PurchasableDate.empty()) continue;
        // A date that can't be parsed leaves the car out. SecondsOf cuts off fractions, so just
        // under a second is added: a wait of 12.3 seconds becomes 13, while one of exactly 12
        // stays 12.
        const std::optional<DateTime> date = TryParseIso8601(car->PurchasableDate);
        // Rounded up: a second too early the car couldn't be bought yet.
        if (date)
            AddCandidate(candidates, "LN_CarAvailable_" + car->ModelName,
                         LocaliseFormat(Text::NOTIFICATION_MESSAGE_CAR_AVAILABLE, car->DisplayName),
                         *date + Duration(Duration::kTicksPerSecond - 1));
    }
    MergeAndScheduleLocalNotifications(std::move(candidates),
                                       Localise(Text::NOTIFICATION_MESSAGE_CAR_AVAILABLE_MERGED));
}

void NotificationsManager::ScheduleUpgrade() const {
    const Shared<UserCar> car = Game::UserCarManager()->SelectedUserCar();
    // The car is checked first, as there may be none selected.
    if (car && UserCarManager::CanUpgradeUserCar(car))
        AddLocalNotification("LN_Upgrade", Localise(Text::NOTIFICATION_MESSAGE_UPGRADE_WAITING),
                             m_upgradeReminderTimeSecs);
}

void NotificationsManager::ScheduleFusionComplete() const {
    Candidates candidates;
    const auto& cars = Game::UserCarManager()->PendingFusionUserCars();
    // The index keeps the names apart within one round. It is a place in the list of pending cars,
    // not a lasting mark of the car.
    for (size_t i = 0; i < cars.size(); ++i) {
        // Cars whose timer is no longer running have nothing left to announce.
        if (!cars[i]->isWaitingForFusionTimer(Game::ServerUtcDateTime())) continue;
        if (const Shared<CarData> data = CarDatabase::GetByGUID(cars[i]->carId))
            AddCandidate(candidates, Format("LN_FusionComplete{0}", i),
                         LocaliseFormat(Text::NOTIFICATION_MESSAGE_FUSION_COMPLETE, data->DisplayName),
                         cars[i]->fusionCompletionTime.value_or(DateTime()));
    }
    MergeAndScheduleLocalNotifications(std::move(candidates),
                                       Localise(Text::NOTIFICATION_MESSAGE_FUSION_COMPLETE_MERGED));
}

void NotificationsManager::ScheduleResourceShop() const {
    const Shared<ResourceShopData>& item = Game::ResourceShopManager()->CurrentResourceShopItem();
    // Without a valid resource on offer, the date of the next one isn't used.
    if (item && item->resourceId.IsValid())
        RemindAt(item->dateNextAvailable, "LN_ResourcesShopRefreshed",
                 Localise(Text::NOTIFICATION_MESSAGE_RESOURCES_SHOP_REFRESHED));
}

// ---------------------------------------------------------------- races

void NotificationsManager::ScheduleBoss() const {
    const UserTierManager& tiers = *Game::UserTierManager();
    // Takes a missing progress as well, and then does nothing, so neither call below has to check
    // what it passes.
    const auto remindOf = [this](const Shared<UserTier>& progress) {
        const auto tier = progress ? TierDatabase::Get(progress->carClass, progress->tierIndex) : nullptr;
        if (tier && CanBeatNextBoss(tier->BossEvents, progress->bossRacesWon))
            AddLocalNotification("LN_BossUnbeaten", Localise(Text::NOTIFICATION_MESSAGE_BOSS_UNBEATEN),
                                 m_bossUndefeatedReminderTimeSecs);
    };
    // The campaign's current tier comes first; the laps class is looked at separately below, with
    // its own progress.
    remindOf(tiers.CurrentCampaignUserTier());
    constexpr CarClass kLaps = CarClass::TracksAndLaps;
    // Both the campaign and the class must be open before its first active boss tier is asked for.
    if (tiers.IsTracksAndLapsCampaignUnlocked() && tiers.IsCarClassUnlocked(kLaps))
        remindOf(tiers.GetUserTier(kLaps,
                                   tiers.GetFirstActiveTier(kLaps, RaceEventType::Boss, MapSlotIndex::None)));
}

void NotificationsManager::ScheduleBossLadder() const {
    // Returning false sends FindTier on to the next tier, returning true ends the search. So there
    // is at most one ladder reminder, for the first tier whose next boss the selected car can take
    // on.
    FindTier([this](const TierData& tier, const UserTier& progress) {
        if (!CanBeatNextBoss(tier.BossLadderEvents, progress.bossLadderRacesWon)) return false;
        AddLocalNotification("LN_BossLadderUnbeaten",
                             Localise(Text::NOTIFICATION_MESSAGE_BOSS_LADDER_UNBEATEN),
                             m_bossUndefeatedReminderTimeSecs);
        return true;
    });
}

// The highest tier in which the race must wait.
void NotificationsManager::ScheduleDailyRace(RaceEventType kind, const std::string& name,
                                             LocalisationKeys text) const {
    const UserTierManager& tiers = *Game::UserTierManager();
    const Shared<UserTier> current = tiers.CurrentCampaignUserTier();
    // Goes down from the current tier to 1. Without a current tier it starts at 0 and the loop is
    // never entered.
    for (int32_t index = current ? current->tierIndex : 0; index >= 1; --index) {
        const Shared<TierData> tier = TierDatabase::Get(CarClass::Road, index);
        const Shared<UserTier> progress = tiers.GetUserTier(CarClass::Road, index);
        // A tier where bosses still lock this kind of race is skipped, as there is nothing to wait
        // for there.
        if (!tier || !progress || !TierDataUtils::IsBossLockedRaceUnlocked(kind, tier, progress)) continue;
        const Shared<RaceEventData> race = NextRace(tier->GetTierEvent(kind), progress->getNumRacesWon(kind));
        if (!race) continue;
        const int32_t wait = SecondsUntilRace(*progress, kind, *race);
        // If the race can be run now in tier 4 but needs 900 seconds in tier 3, the reminder is
        // for tier 3 and is due in 900 seconds. The return keeps lower tiers from adding more.
        if (wait >= 1) return AddLocalNotification(Format(name, index), Localise(text), wait);
    }
}

void NotificationsManager::ScheduleDailyClassRace() const {
    constexpr int32_t kRacesWithLentCar = 2;
    FindTier([](const TierData& tier, const UserTier& progress) {
        if (progress.dailyClassRacesWon <= kRacesWithLentCar &&
            !Game::UserCarManager()->HasUserCarInCarClass(tier.CarClass))
            return false;
        // The wins also choose the race, as the class battle goes round its list like the other
        // daily races.
        const Shared<RaceEventData> race = NextRace(tier.DailyClassBattleEvent, progress.dailyClassRacesWon);
        if (!race) return false;
        const int32_t wait = SecondsUntilRace(progress, RaceEventType::DailyClass, *race);
        // A race that can be run now needs no reminder, so the search goes on to the next tier.
        if (wait < 1) return false;
        // The name holds the tier but not the class. That is enough, because the search ends with
        // this one.
        AddLocalNotification(
            Format("LN_DailyClassRace{0}", tier.Tier),
            LocaliseFormat(Text::NOTIFICATION_MESSAGE_DAILY_CLASS_RACE, DailyClassRaceTitle(tier.CarClass)),
            wait);
        return true;
    });
}

// ---------------------------------------------------------------- offers

void NotificationsManager::ScheduleOffers() const {
    const OffersManager& offers = *Game::OffersManager();
    // One list for each text, since a merged message can speak for one kind only.
    Candidates unlockSoon, unlocked, expireSoon;
    for (int i = 0; i < offers.AvailableOffers().Count(); ++i) {
        const Shared<Offer>& offer = offers.AvailableOffers()[i];
        // Captures the offer and the index by reference, so it may only be used within this turn
        // of the loop.
        const auto add = [&](Candidates& list, const char* name, LocalisationKeys text, DateTime moment) {
            AddCandidate(list, Format("LN_Offer{0}{1}", name, i),
                         LocaliseFormat(text, offer->name.value_or("")), moment);
        };
        // With the default of four hours, an offer ending in 10 hours is recalled in 6. For one
        // ending in 3 the reminder would lie an hour back, and AddCandidate drops it.
        const DateTime end = offers.GetOfferExpiryDateTime(offer),
                       reminder = end - Seconds(m_offerExpiredReminderTimeSecs);
        // For a lockbox the same date is told as its unlocking; for other types it is the end of
        // the offer.
        if (offer->type != OfferType::Lockbox) {
            add(expireSoon, "ExpireSoon", Text::NOTIFICATION_MESSAGE_OFFER_EXPIRE_SOON, reminder);
            continue;
        }
        add(unlockSoon, "UnlockSoon", Text::NOTIFICATION_MESSAGE_OFFER_UNLOCK_SOON, reminder);
        const Shared<OfferReceipt> receipt = offers.GetOfferReceipt(offer->id);
        // The news that a box is open needs a receipt with a triggered date. It comes at the date
        // itself, not ahead of it.
        if (receipt && receipt->triggeredDate)
            add(unlocked, "Unlocked", Text::NOTIFICATION_MESSAGE_OFFER_UNLOCKED, end);
    }
    MergeAndScheduleLocalNotifications(std::move(unlockSoon),
                                       Localise(Text::NOTIFICATION_MESSAGE_OFFER_UNLOCK_SOON_MERGED));
    MergeAndScheduleLocalNotifications(std::move(unlocked),
                                       Localise(Text::NOTIFICATION_MESSAGE_OFFER_UNLOCKED_MERGED));
    MergeAndScheduleLocalNotifications(std::move(expireSoon),
                                       Localise(Text::NOTIFICATION_MESSAGE_OFFER_EXPIRE_SOON_MERGED));
}

// ---------------------------------------------------------------- live events and the season pass

void NotificationsManager::ScheduleEvents() const {
    // Filled from all three managers before anything is merged, so a ladder and a milestone event
    // that end close together share one reminder.
    Candidates ends, registrationStarts, registrationEnds;
    // The prefix keeps the managers apart: each counts its events from 0, so the index alone would
    // give the same name more than once.
    const auto collect = [&](const IRaceEventManager& manager, const std::string& prefix) {
        const auto& events = manager.AllEvents();
        for (size_t i = 0; i < events.size(); ++i) {
            const EventBase& event = *events[i];
            // An event must ask for notifications, and its tier must be open to the player, or he
            // would be called to something he can't enter.
            if (!event.scheduleNotifications ||
                !Game::UserTierManager()->IsUserTierUnlocked(event.carClass, event.tier))
                continue;
            const auto add = [&](Candidates& list, const char* kind, LocalisationKeys text, DateTime moment) {
                AddCandidate(list, Format("{0}{1}{2}", prefix, kind, i),
                             LocaliseFormat(text, event.name.value_or("")), moment);
            };
            // Registered players hear only of the end, the others only of the registration.
            if (manager.IsRegisteredForEvent(events[i])) {
                add(ends, "End", Text::NOTIFICATION_MESSAGE_EVENT_END,
                    manager.GetEventEndDate(events[i]) - Seconds(m_eventEndReminderTimeSecs));
                continue;
            }
            // While registration is already open this moment has passed and is dropped, which
            // leaves only the reminder of its closing.
            add(registrationStarts, "RegistrationStart", Text::NOTIFICATION_MESSAGE_EVENT_REGISTRATION_START,
                event.registrationStartDateTime);
            add(registrationEnds, "RegistrationEnd", Text::NOTIFICATION_MESSAGE_EVENT_REGISTRATION_END,
                event.registrationEndDateTime - Seconds(m_eventRegistrationEndReminderTimeSecs));
        }
    };
    collect(*Game::PVELadderManager(), "LN_LadderEvent");
    collect(*Game::PVGEventManager(), "LN_PvGEvent");
    collect(*Game::MilestoneEventManager(), "LN_MilestoneEvent");

    // Merged by kind, each with its own text. The three calls don't influence one another.
    MergeAndScheduleLocalNotifications(std::move(ends),
                                       Localise(Text::NOTIFICATION_MESSAGE_EVENT_END_MERGED));
    MergeAndScheduleLocalNotifications(std::move(registrationStarts),
                                       Localise(Text::NOTIFICATION_MESSAGE_EVENT_REGISTRATION_START_MERGED));
    MergeAndScheduleLocalNotifications(std::move(registrationEnds),
                                       Localise(Text::NOTIFICATION_MESSAGE_EVENT_REGISTRATION_END_MERGED));
}

void NotificationsManager::ScheduleClubSeason() const {
    const Ref<TXClubManager> clubs = Game::ClubManager();
    // The order matters: the manager must exist before it is asked, and the leaderboard is only
    // consulted for a player who is in a club and for whom clubs are active.
    if (!clubs || !clubs->IsUserInClub() || !clubs->IsClubsActiveForPlayer() ||
        !clubs->SeasonLeaderboard()->SeasonActive())
        return;

    const ClubSeason& season = *clubs->SeasonLeaderboard()->ClubSeason();
    // Comes some time after the start, two hours by default. Once that has passed, only the
    // reminder of the end is left.
    RemindAt(season.startDate + Seconds(m_clubSeasonStartedReminderTimeSecs), "LN_ClubSeasonStarted",
             Localise(Text::NOTIFICATION_MESSAGE_CLUB_SEASON_STARTED));
    RemindAt(season.endDate - Seconds(m_clubSeasonEndingReminderTimeSecs), "LN_ClubSeasonEnding",
             Localise(Text::NOTIFICATION_MESSAGE_CLUB_SEASON_ENDING_SOON));
}

void NotificationsManager::ScheduleTorvexPass() const {
    const Ref<game::TorvexPassManager> manager = Game::TorvexPassManager();
    const Shared<TXBattlePass> pass = manager ? manager->GetCurrentPass() : nullptr;
    if (!pass) return;

    RemindAt(pass->startDate + Seconds(m_torvexPassStartedReminderTimeSecs), "LN_TorvexPassStarted",
             Localise(Text::NOTIFICATION_MESSAGE_TORVEX_PASS_STARTED));
    // The text names the days left, worked out from the lead time: 259,200 / 86,400 = 3. The
    // division drops fractions, so a lead time that isn't whole days would be told as fewer.
    RemindAt(pass->endDate - Seconds(m_torvexPassEndingReminderTimeSecs), "LN_TorvexPassEnding",
             LocaliseFormat(Text::NOTIFICATION_MESSAGE_TORVEX_PASS_ENDING_SOON,
                            m_torvexPassEndingReminderTimeSecs / 86'400));

    // Negative while the pass has yet to start.
    const Duration running = Game::ServerUtcDateTime() - pass->startDate;
    // Days are counted from the start of the pass, not from midnight. After 2.5 days, WholeDays
    // gives 2, so the next one begins at day 3, in 12 hours. Half a day before the start it gives
    // -1, and the reminder falls on the start itself.
    RemindAt(pass->startDate + Days(WholeDays(running) + 1), "LN_TorvexPassNewDailyChallenges",
             Localise(Text::NOTIFICATION_MESSAGE_NEW_DAILY_CHALLENGES));
    // After 10 days, 10 / 7 is floored to 1, so the next week begins on day 14. The division is
    // done in floating point because an integer one rounds towards zero: for day -1 it would give
    // 0 and skip the first week, whereas the floor gives -1 and so the start.
    const DateTime nextWeek =
        pass->startDate +
        Days(7 * (static_cast<int64_t>(std::floor(static_cast<double>(WholeDays(running)) / 7)) + 1));
    // A week that would begin at the end of the pass or later isn't announced.
    if (nextWeek < pass->endDate)
        RemindAt(nextWeek, "LN_TorvexPassNewWeeklyChallenges",
                 Localise(Text::NOTIFICATION_MESSAGE_NEW_WEEKLY_CHALLENGES));
}

// ---------------------------------------------------------------- developers

void NotificationsManager::OnDeveloperPage() {
    // The absent key means that nothing has been chosen yet, so the test button stays hidden until
    // the main switch has been stored.
    if (!VantorPlayerPrefs::HasKey(kLocalNotificationsEnabledKey)) {
        if (!Gui::Button("Enable notifications")) return;
        RequestNotificationsAuthorization();
        // Sets the main switch only. The categories keep their values, so this alone doesn't bring
        // their reminders.
        VantorPlayerPrefs::SetInt(kLocalNotificationsEnabledKey, 1);
    } else if (m_testPending) {
        Gui::Label("Test notification is pending when the game is closed or put into the background.");
    } else if (Gui::Button("Send test notification in 10 seconds time")) {
        // Only notes the wish. Schedule sends the test when the game is left, so the ten seconds
        // run from then and not from the press.
        m_testPending = true;
    }
}

}  // namespace torvex::game
