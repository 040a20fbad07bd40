/*
 * Moves a player's stored dates back after the server's clock was set back. CorrectStoredTimes
 * measures how far ahead the clock was from the player's last visit and puts that into a
 * Correction. It then runs the Correction over the player's row and his stored items, saving each
 * item again under its own key. Races under way and club times have a statement and a call of
 * their own. The last visit is set to now at the end, so the next request finds nothing to
 * correct.
 */
#include "backend/clock_correction.h"

#include "core/log.h"
#include "core/time_text.h"
#include "game/data/events/milestone_event.h"
#include "game/data/events/smash_event.h"
#include "game/data/wire/economy.h"
#include "game/data/wire/gifts.h"
#include "game/data/wire/offers.h"
#include "game/data/wire/rewarded_ads.h"
#include "game/data/wire/user_tier.h"

namespace torvex::backend {
namespace {

using namespace game;

struct Correction {
    DateTime now;
    Duration ahead;  // of the clock, when it was seen last

    // What would then lie long ago was stored while the clock was right, unless nobody has to wait for so long.
    void Apply(DateTime& stored) const {
        // Separates a plausible wait from a date that the correction would push too far into the
        // past.
        constexpr Duration kLongestWait = SingleDay;
        const DateTime corrected = stored - ahead;
        // With now at 12:00 and a clock 3 hours ahead, a gift due at 17:00 moves to 14:00, while
        // an attempt stamped 14:30 would become 11:30 and is held at 12:00. With a clock 30 days
        // ahead, a date 2 hours from now would land almost 30 days back, so it stays; one 5 days
        // from now exceeds the longest wait and becomes now.
        if (stored > now && (corrected > now - kLongestWait || stored > now + kLongestWait))
            stored = std::max(corrected, now);
    }
    // An empty date means there is nothing to wait for, and it stays empty.
    void Apply(std::optional<DateTime>& stored) const {
        if (stored) Apply(*stored);
    }
};

void Correct(const Correction& correction, UserTier& tier) {
    for (std::optional<DateTime> UserTier::*date :
         {&UserTier::bossRaceLastAttempt, &UserTier::bossLadderRaceLastAttempt,
          &UserTier::ladderRaceLastAttempt, &UserTier::easyMoneyRaceLastAttempt,
          &UserTier::dailyRaceLastAttempt, &UserTier::dailyClassRaceLastAttempt})
        correction.Apply(tier.*date);
    for (DateTime& attempt : tier.doublePayoutRaceLastAttempts) correction.Apply(attempt);
}

void Correct(const Correction& correction, UserCar& car) {
    // CompletionTimeOf gives a pointer to the member, so the date changes in the car itself. The
    // loop relies on the parts having the values 0 to 5.
    for (int part = 0; part < 6; ++part)
        correction.Apply(car.*car.CompletionTimeOf(static_cast<CarUpgradeType>(part)));
    correction.Apply(car.fusionCompletionTime);
}

template <class Entry>
void CorrectEntries(Call& call, const Correction& correction) {
    for (const Shared<Entry>& entry : call.Items<Entry>()) {
        correction.Apply(entry->lastTicketRefresh);
        call.SaveItem(entry->eventId, *entry);
    }
}

}  // namespace

void CorrectStoredTimes(Call& call) {
    constexpr double kSlack = 60;  // seconds, by which a clock is set right all the time
    PlayerData& data = *call.player.data;
    // This is a copy, so correcting lastLogin below can't alter the measured difference.
    const std::optional<DateTime> seen = data.lastSeen ? data.lastSeen : data.lastLogin;
    if (!seen || *seen <= call.Now().AddSeconds(kSlack)) return;
    const Correction correction{call.Now(), *seen - call.Now()};
    LogWarning(Format("the clock was {0:F0} s ahead when player {1} was here last",
                      correction.ahead.TotalSeconds(), call.player.id));

    correction.Apply(call.player.fuelSince);
    correction.Apply(data.lastLogin);
    correction.Apply(data.previousLogin);
    correction.Apply(data.registered);
    for (const Shared<UserTier>& tier : call.Items<UserTier>()) {
        Correct(correction, *tier);
        call.SaveItem(TierId(tier->carClass, tier->tierIndex), *tier);
    }
    for (const Shared<UserCar>& car : call.Items<UserCar>()) {
        Correct(correction, *car);
        call.SaveItem(car->userCarId, *car);
    }
    if (const auto gift = call.Item<DailyReward>("state")) {
        correction.Apply(gift->dateNextGiftAvailable);
        correction.Apply(gift->dateNextConsecutiveGiftAvailable);
        call.SaveItem("state", *gift);
    }
    if (const auto shop = call.Item<ResourceShopData>("state")) {
        correction.Apply(shop->dateNextAvailable);
        call.SaveItem("state", *shop);
    }
    // Adverts are stored by type, so a new type has to be added here too. A type without a record
    // is skipped.
    for (const char* type : {"Fuel", "Gold", "Cash", "PVGRematch", "PVGTicket", "Rematch"})
        if (const auto ad = call.Item<AdProgress>(type)) {
            correction.Apply(ad->firstAdWatchedInPeriod);
            correction.Apply(ad->lastAdWatched);
            call.SaveItem(type, *ad);
        }
    for (const Shared<OfferReceipt>& receipt : call.Items<OfferReceipt>()) {
        correction.Apply(receipt->triggeredDate);
        call.SaveItem(receipt->offerId, *receipt);
    }
    CorrectEntries<LadderEventPlayerData>(call, correction);
    CorrectEntries<PvGEventPlayerData>(call, correction);
    CorrectEntries<MilestoneEventPlayerData>(call, correction);
    // This only caps the start at now and doesn't shift it by the difference; starts in the past
    // keep their value.
    call.store.Do("UPDATE race SET started = min(started, ?) WHERE player = ?", call.Now().Ticks(),
                  call.player.id);
    call.clubs.CorrectTimes(call.player.id, call.Now());
    data.lastSeen = call.Now();
    call.player.Save(call.store);
}

}  // namespace torvex::backend
