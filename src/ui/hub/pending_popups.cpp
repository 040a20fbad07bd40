/*
 * Decides which popups are due in the hub and shows them one at a time. BuildPendingPopups reads
 * the managers and preferences and fills m_entries in order of importance; ShowNextPopup takes the
 * front entry and opens it, going on to the next when there is nothing to show. An entry is only a
 * name, so its data is looked up again at opening. Some records are cleared at queueing and others
 * at opening, and this decides whether a popup that was not reached comes back. Entries for car
 * deliveries lead to the cars instead of opening a popup.
 */
#include "ui/hub/pending_popups.h"

#include "core/time_text.h"
#include "engine/uikit/localisation/texts.h"
#include "game/base/game.h"
#include "game/base/game_live_config_manager.h"
#include "game/clubs/club_manager.h"
#include "game/data/races/boss_database.h"
#include "game/data/races/race_database.h"
#include "game/data/races/race_turns.h"
#include "game/data/wire/sync_response.h"
#include "game/entry/race_state.h"
#include "game/garage/user_car_manager.h"
#include "game/main/notifications_manager.h"
#include "game/main/rate_the_app.h"
#include "game/player/daily_reward_manager.h"
#include "game/player/ftue_manager.h"
#include "game/player/fuel_manager.h"
#include "game/player/opponent_names.h"
#include "game/player/race_event_payload.h"
#include "game/player/torvex_pass_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/player/user_tier_manager.h"
#include "game/popups/confirmation_popup_data.h"
#include "game/popups/hub_popup_data.h"
#include "game/popups/message_popup_data.h"
#include "game/popups/rewards_popup_data.h"
#include "game/popups/shortfall_data.h"
#include "game/shop/offers_manager.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "platform/services/campaigns.h"
#include "platform/store/iap_manager.h"
#include "ui/daily/daily_popup.h"
#include "ui/dialogs/feature_intro_popup.h"
#include "ui/fuel/fuel_popups.h"
#include "ui/hub/hub_tutorial.h"
#include "ui/kit/widgets.h"
#include "ui/main/destinations.h"
#include "ui/season_pass/pro_pass_popup.h"
#include "ui/settings/account_link.h"
#include "ui/shop/currency_packs.h"

namespace torvex::game {
namespace {

using Entry = PendingPopups::Entry;
using Key = LocalisationKeys;

// Read with true as its default, so a missing key means that the dialogue is still to come.
constexpr const char* kShowEndOfCampaignDialogueKey = "ShowEndOfCampaignDialogue";
constexpr const char* kSeenRestoredCopyKey = "SeenRestoredCopy";  // the time of the copy

bool IsCompleted(FTUEStory story, FTUEStep step) {
    return Game::FTUEManager()->IsFTUEStepCompleted(story, step);
}

int32_t Level() { return Game::UserProfileManager()->Level(); }

// The player meets each offer in one place only.
bool HasPlaceOfItsOwn(OfferPlacementType placement) {
    using enum OfferPlacementType;
    return placement == StarterOffer || placement == StarterLockbox || placement == TierUnlock;
}

// Used both for queueing and for opening, so the two cannot disagree about which offer an entry
// means.
bool IsFor(Entry entry, const Offer& offer) {
    using enum OfferPlacementType;
    switch (entry) {
        case Entry::StarterOffer: return offer.placementType == StarterOffer;
        case Entry::StarterLockbox: return offer.placementType == StarterLockbox;
        case Entry::TierOffer:
            // The tier must match exactly: an offer for tier 3 no longer fits once tier 4 is the
            // current one.
            return offer.placementType == TierUnlock && offer.minTriggerTier == HubTutorial::CampaignTier();
        case Entry::LevelUpOffer:
            // The level too must match exactly. Offers with a place of their own are left out, or
            // a starter offer with the same trigger level could appear here as well.
            return offer.minTriggerPlayerLevel == Level() && !HasPlaceOfItsOwn(offer.placementType);
        default: return false;
    }
}

Shared<Offer> OfferFor(Entry entry) {
    // The first match in the manager's order wins. Null means that there is none, which callers
    // use as a plain yes or no.
    for (const Shared<Offer>& offer : Game::OffersManager()->AvailableOffers())
        if (IsFor(entry, *offer)) return offer;
    return nullptr;
}

// ---------------------------------------------------------------- the boss's words

Shared<BossData> PendingBoss() {
    const Game& game = *Game::Get();
    // An index of -1 means that no boss result is waiting.
    return game.PendingBossIndex() == -1 ? nullptr
                                         : BossDatabase::Get(game.PendingBossCarClass(),
                                                             game.PendingBossTier(), game.PendingBossIndex());
}

Key PendingBossQuote() {
    const Shared<BossData> boss = PendingBoss();
    if (!boss) return Key::None;
    const std::vector<std::string>& quotes =
        Game::Get()->PendingBossWonRace() ? boss->LostRaceQuotes : boss->WonRaceQuotes;
    if (quotes.empty()) return Key::None;
    // The second quote is for a super boost race, and only if there is a second: two quotes give
    // index 1, a single one gives index 0. Text that is no known key becomes None, which counts as
    // having nothing to say.
    return TryParse<Key>(quotes[Game::Get()->PendingBossSuperBoostRace() && quotes.size() > 1 ? 1 : 0])
        .value_or(Key::None);
}

// A ladder's boss names the car of his next race. Empty without one.
std::string NextBossLadderCar() {
    const CarClass carClass = Game::Get()->PendingBossCarClass();
    if (Game::Get()->PendingBossRaceEventType() != RaceEventType::BossLadder) return "";
    // Zero or less means that no boss ladder is active, so there is no next car to name.
    const int32_t tier =
        Game::UserTierManager()->GetFirstActiveTier(carClass, RaceEventType::BossLadder, MapSlotIndex::None);
    if (tier <= 0) return "";
    // Made only to find out which race comes next, and dropped at once.
    const auto race = Make<RaceEventPayload>(carClass, tier, RaceEventType::BossLadder, -1,
                                             RaceEventOpenContext::WorldMap, false)
                          ->RaceEvent();
    // Both checks are needed: there may be no race, and a race may have no opponent cars, in which
    // case index 0 would not exist.
    const Shared<CarData> car = race && !race->OpponentCarModels.IsEmpty()
                                    ? CarDatabase::GetByModel(race->OpponentCarModels[0])
                                    : nullptr;
    return car ? car->DisplayName : "";
}

// These open their popup, or give false when there is nothing to show any more.
bool ShowBossMessage() {
    const Key quote = PendingBossQuote();
    if (quote != Key::None) {
        const std::string car = NextBossLadderCar();
        // The car's name fills a place in the quote. Without a car the quote is localised as it
        // stands.
        const auto data = Make<ConfirmationPopupData>(
            BossName(*PendingBoss()), car.empty() ? Localise(quote) : LocaliseFormat(quote, car));
        data->m_confirmButtonLabel = Key::TAP_TO_CONTINUE;
        data->m_cancelButtonLabel = Key::None;
        data->m_characterImagePath = PendingBoss()->PanelName;
        data->m_showCloseButton = true;
        Navigation::OpenPopup(PopupNames::BossPopUp, data);
    }
    // Has to come after the popup data is built, because the boss, his quote and the next car are
    // all read from this record. It also clears a result that has no quote.
    Game::Get()->ClearPendingBossRaceResult();
    return quote != Key::None;
}

// ---------------------------------------------------------------- other popups with a record

std::optional<DateTime> UnseenRestoredCopy() {
    // There may be no response yet, and a response need not come from a copy; both end as nullopt.
    const Shared<SyncResponse>& state = Game::SyncResponse();
    const auto copied = state ? state->restoredFrom : std::nullopt;
    // Compares the time of the copy, not a mere flag, so a later copy is announced again.
    return copied && VantorPlayerPrefs::GetString(kSeenRestoredCopyKey) != copied->ToIso() ? copied
                                                                                           : std::nullopt;
}

bool TellOfRestoredCopy() {
    const std::optional<DateTime> copied = UnseenRestoredCopy();
    if (!copied) return false;
    // The time is stored as it came and turned into local time only for the message. Moving to
    // another time zone therefore does not make the same copy look new.
    VantorPlayerPrefs::SetString(kSeenRestoredCopyKey, copied->ToIso());
    const DateTime local = ToLocalTime(*copied);
    ShowMessage(
        LocaliseFormat(Parse<Key>("RESTORED_COPY_MESSAGE"), FormatDate(local), FormatTimeOfDay(local)));
    return true;
}

// The response to a race that was left too soon may have brought the level, but no rewards.
bool ShowLevelUp() {
    Game& game = *Game::Get();
    // Read before the next line overwrites it. At level 7 with 6 on record, the popup gets 6 and
    // the record becomes 7.
    const int32_t previous = Game::UserProfileManager()->PreviousLevel();
    Game::UserProfileManager()->SetPreviousLevel(Level());
    // The level on record is brought up to date even without rewards; only the popup is left out.
    if (game.PendingLevelUpRewards() == nullptr) return false;
    const auto data = Make<LevelUpRewardPopupData>();
    data->m_previousLevel = previous;
    data->m_rewards = game.PendingLevelUpRewards();
    data->m_refunds = game.PendingLevelUpRefunds();
    Navigation::OpenPopup(PopupNames::LevelUpRewardPopup, data);
    // Cleared after the data has taken them. Another entry of this kind would then find nothing
    // and be skipped.
    game.ClearPendingLevelUpRewards();
    return true;
}

bool ShowDailyReward() {
    Game& game = *Game::Get();
    // The rewards may have been shown since the entry was queued.
    if (game.PendingDailyRewardRewards() == nullptr) return false;
    const auto data = Make<RewardsPopupData>();
    data->m_rewards = game.PendingDailyRewardRewards();
    data->m_refunds = game.PendingDailyRewardRefunds();
    Navigation::OpenPopup(PopupNames::RewardsPopup, data);
    game.ClearPendingDailyRewardRewards();
    return true;
}

// Has no record to check, since AddReminders cleared the counter when it queued the entry.
bool SuggestUpgrades() {
    const auto data = Make<ConfirmationPopupData>(Key::GO_TO_UPGRADES_TITLE, Key::GO_TO_UPGRADES_MESSAGE,
                                                  GoToCheapestUpgrade);
    data->m_confirmButtonLabel = Key::CAR_UPGRADE_UPGRADE;
    data->m_cancelButtonLabel = Key::None;
    data->m_characterImagePath = "Fixer_01_Panel";
    data->m_showCloseButton = true;
    Navigation::OpenPopup(PopupNames::ConfirmationPopup, data);
    return true;
}

bool ShowFusedCar() {
    // The car is asked for again at opening, so null here simply moves the queue on.
    const Shared<UserCar> car = Game::UserCarManager()->GetPendingFusionCompleteCar();
    if (!car) return false;
    Game::Get()->AddPendingCar(PendingCarsToReveal::FusionCompleteCars, car->userCarGUID());
    Navigation::OpenPopup(PopupNames::FusionCompletePopup, Make<FusionCompletePopupData>(car));
    return true;
}

bool ShowOffer(const Shared<Offer>& offer, bool isEarned) {
    // Null is allowed, which lets callers pass the result of OfferFor straight in.
    if (!offer) return false;
    Navigation::OpenPopup(PopupNames::OfferPopup,
                          Make<OfferPopupData>(offer, Analytics::Offer::Location::Hub, nullptr, isEarned));
    return true;
}

// Drops those that were shown elsewhere, or have a place of their own.
bool HasOfferToReveal() {
    using enum OfferPlacementType;
    const OffersManager& offers = *Game::OffersManager();
    // Removes from the front until an offer fits or the list is empty. The fitting one stays in
    // first place, where RevealOffer picks it up.
    while (!offers.OffersToReveal().IsEmpty()) {
        const Offer& next = *offers.OffersToReveal().First();
        const OfferPlacementType placement = next.placementType;
        // The comparison depends on the order of the enum: a placement added after CarStoreUpsell
        // is revealed here unless it is excluded.
        if ((placement == Standard || placement == StandardLockbox || placement > CarStoreUpsell) &&
            !offers.IsOfferShown(next.id))
            return true;
        offers.OffersToReveal().RemoveAt(0);
    }
    return false;
}

bool RevealOffer() {
    const OffersManager::Offers& offers = Game::OffersManager()->OffersToReveal();
    if (offers.IsEmpty()) return false;
    // Held by its own pointer, so the offer outlives its removal from the list.
    const Shared<Offer> offer = offers.First();
    offers.RemoveAt(0);
    return ShowOffer(offer, true);
}

// ---------------------------------------------------------------- what each entry opens

std::optional<PendingCarsToReveal> CarsToDeliver(Entry entry) {
    // A value marks the entry as a delivery; nullopt means that it has a popup.
    switch (entry) {
        case Entry::GoToLevelUpCarDelivery: return PendingCarsToReveal::LevelUpCars;
        case Entry::GoToDailyRewardCarDelivery: return PendingCarsToReveal::DailyRewardCars;
        case Entry::GoToFusionCompleteCarDelivery: return PendingCarsToReveal::FusionCompleteCars;
        default: return std::nullopt;
    }
}

// False when there is nothing to show any more.
bool ShowPopup(Entry entry) {
    using enum PopupNames;
    // Gives true each time, so a case can return it directly or join it to a condition with &&.
    const auto open = [](PopupNames popup, const Value& data = {}) {
        Navigation::OpenPopup(popup, data);
        return true;
    };
    switch (entry) {
        case Entry::RestoredCopy: return TellOfRestoredCopy();
        case Entry::IAPValidatedDeferredPopup: return open(IAPValidatedDeferredPopup);
        case Entry::AllowNotifications:
            // Lowered at opening and not at queueing, so a dialogue that was queued but not
            // reached stays due.
            VantorPlayerPrefs::SetBool(PendingPopups::kShowNotificationsDialogueKey, false);
            return open(AllowNotificationsPopup);
        case Entry::BossMessage: return ShowBossMessage();
        case Entry::EndOfCampaignPopup:
            // Likewise written only now, when its turn has really come.
            VantorPlayerPrefs::SetBool(kShowEndOfCampaignDialogueKey, false);
            return open(EndOfCampaignPopup);
        case Entry::LevelUpRewards: return ShowLevelUp();
        case Entry::DailyRewardItem: return ShowDailyReward();
        // The starter offers pass false for isEarned; the tier, level and revealed offers pass
        // true.
        case Entry::StarterOffer:
        case Entry::StarterLockbox: return ShowOffer(OfferFor(entry), false);
        case Entry::TierOffer:
            // The offer was there when the entry was queued. If it has gone since, this leaves a
            // warning and lets the next entry have its turn.
            if (ShowOffer(OfferFor(entry), true)) return true;
            Debug::LogWarning("CarScreen:ShowNextPopup - No tier {0} offer to show!",
                              TierDatabase::GetString(HubTutorial::CampaignTier()));
            return false;
        case Entry::LevelUpOffer:
            if (ShowOffer(OfferFor(entry), true)) return true;
            Debug::LogWarning("CarScreen:ShowNextPopup - No level {0} offer to show!", Level());
            return false;
        case Entry::RevealOffer: return RevealOffer();
        case Entry::GoldOfferPopup:
            // The sale may have ended while the entry waited. The popup opens only if the first
            // test holds.
            return Game::LiveConfigManager()->IsGoldOnSale() && open(GoldSaleOfferPopup);
        case Entry::OffRoadHelpPopup: return open(OffroadHelpPopup);
        case Entry::ItalyHelpPopup: return open(ItalyHelpPopup);
        case Entry::TracksAndLapsHelpPopup: return open(TracksAndLapsHelpPopup);
        case Entry::ClubSeasonResultsPopup: return open(ClubSeasonResultsPopup);
        // Both names lead to the same call, which picks the popup itself.
        case Entry::TorvexPassLevelUpPopup:
        case Entry::TorvexPassProPassUnlockedPopup: return PassPrizes::OpenNextPopup();
        case Entry::TorvexPassProPassPopup:
            return open(TorvexPassProPassPopup,
                        Make<TorvexPassProPassPopupData>(Analytics::TorvexPass::PurchaseSource::HubPopUp));
        case Entry::FacebookPopup: return open(FacebookPopup);
        case Entry::FusionComplete: return ShowFusedCar();
        case Entry::FreeFuel: return open(FreeFuelPopup);
        // Gives back its own answer, so the queue goes on if no fuel is offered.
        case Entry::HalfFuelPopup: return OfferFuelAtHalfTank();
        case Entry::OutOfFuelPopup: return open(OutOfFuelPopup, Make<OutOfFuelPopupData>());
        case Entry::RateTheApp: return open(RateTheAppPopup);
        case Entry::GoToUpgrades: return SuggestUpgrades();
        case Entry::DailyPopup: return open(DailyPopup, Make<DailyPopupData>(OverlayNames::DailyNewsOverlay));
        // Deliveries do not get this far, since ShowNextPopup handles them first. A new entry
        // without a case would be skipped silently.
        default: return false;
    }
}

}  // namespace

// ---------------------------------------------------------------- what is due

bool PendingPopups::AddLast(Entry entry) {
    // The constant true lets the planners write return AddLast(...) and end the search in the same
    // line.
    Add(entry);
    return true;
}

// It counts as shown once it is queued.
bool PendingPopups::AddLastOnce(Entry entry, const char* prefsKey) {
    // A missing key reads as true, so the entry is due until this has run once. As a success uses
    // up the only chance, callers test their other conditions first.
    if (!VantorPlayerPrefs::GetBool(prefsKey, true)) return false;
    VantorPlayerPrefs::SetBool(prefsKey, false);
    return AddLast(entry);
}

// The first five checks are independent and can all queue something. From AddProgress on the
// groups exclude each other: true from one keeps the later ones out.
void PendingPopups::BuildPendingPopups() {
    if (UnseenRestoredCopy()) Add(Entry::RestoredCopy);
    if (IAPManager::HasValidatedDeferredProductIDs()) Add(Entry::IAPValidatedDeferredPopup);
    if (VantorPlayerPrefs::GetBool(kShowNotificationsDialogueKey)) Add(Entry::AllowNotifications);
    if (PendingBossQuote() != Key::None) Add(Entry::BossMessage);
    if (Game::UserTierManager()->IsCampaignCompleted() &&
        VantorPlayerPrefs::GetBool(kShowEndOfCampaignDialogueKey, true))
        Add(Entry::EndOfCampaignPopup);
    if (AddProgress()) return;
    // With clubs active the clubs lesson has to be over, otherwise the lesson on the first boss
    // race. Until then a newcomer gets nothing beyond the entries above.
    const bool knowsGame = Game::ClubManager()->IsClubsActiveForPlayer()
                               ? IsCompleted(FTUEStory::Clubs, FTUEStep::ClubsIntroduction)
                               : IsCompleted(FTUEStory::MainFTUE, FTUEStep::FirstBossRaceAvailable);
    if (!knowsGame) return;
    // Reminders come only when there was neither an introduction nor a one-off.
    if (!AddIntroductions() && !AddOneOffs()) AddReminders();
}

bool PendingPopups::AddProgress() {
    // A started step for the completed tier ties this offer to the time just after the tier
    // opened.
    if (Game::FTUEManager()->IsFTUEStepStarted(FTUEStory::Tiers, HubTutorial::GetCompletedTierStep()) &&
        OfferFor(Entry::TierOffer))
        return AddLast(Entry::TierOffer);
    if (Game::UserProfileManager()->LevelHasIncreased()) {
        // Added without returning. With neither cars nor a level offer to follow, the search goes
        // on below and other popups can line up behind the rewards.
        Add(Entry::LevelUpRewards);
        // Cars go before the level offer, which is not queued if there is a delivery.
        if (!Game::Get()->PendingLevelUpCars().empty()) return AddLast(Entry::GoToLevelUpCarDelivery);
        if (OfferFor(Entry::LevelUpOffer)) return AddLast(Entry::LevelUpOffer);
    }
    // AddLastOnce stands last because it writes its key; in front it would use up the offer while
    // there was none to show.
    return IsCompleted(FTUEStory::MainFTUE, FTUEStep::LadderIntroduction) && OfferFor(Entry::StarterOffer) &&
           AddLastOnce(Entry::StarterOffer, "ShowStarterOffer");
}

bool PendingPopups::AddIntroductions() {
    // True even if the help popup has been seen: while the player is being led to the off-road
    // campaign, one-offs and reminders stay away.
    if (IsLedBy(FTUEStep::OffRoadIntroduction) || IsLedBy(FTUEStep::OffRoadLadder1)) {
        if (!FeatureIntroPopup::HasAlreadySeenFeatureIntro(PopupNames::OffroadHelpPopup))
            Add(Entry::OffRoadHelpPopup);
        return true;
    }
    // Looked at only when off-road has no claim on the player.
    if (!IsOnTheWayToItaly()) return false;
    if (!FeatureIntroPopup::HasAlreadySeenFeatureIntro(PopupNames::ItalyHelpPopup))
        Add(Entry::ItalyHelpPopup);
    return true;
}

bool PendingPopups::AddOneOffs() {
    if (OfferFor(Entry::StarterLockbox) && AddLastOnce(Entry::StarterLockbox, "ShowStarterLockbox")) {
        // The player has not yet settled whether he wants notifications. BuildPendingPopups has
        // already passed its test of this flag, so the question is queued at the next build.
        if (!VantorPlayerPrefs::HasKey(NotificationsManager::kLocalNotificationsEnabledKey))
            VantorPlayerPrefs::SetBool(kShowNotificationsDialogueKey, true);
        return true;
    }
    if (Game::UserTierManager()->IsCarClassUnlocked(CarClass::TracksAndLaps) &&
        !FeatureIntroPopup::HasSeenUpdatePopup(PopupNames::TracksAndLapsHelpPopup))
        return AddLast(Entry::TracksAndLapsHelpPopup);
    // Who comes back after weeks gets both at once.
    const bool hasEndedPass = Game::TorvexPassManager()->EndedPass() != nullptr;
    // Does not return, so that the club results can follow in the same queue.
    if (hasEndedPass) Add(Entry::TorvexPassLevelUpPopup);
    if (Game::ClubManager()->SeasonLeaderboard()->HasSeasonRewards())
        return AddLast(Entry::ClubSeasonResultsPopup);
    // An ended pass already has its entry, so the prizes of the running one are not asked about.
    if (hasEndedPass || AddPassPrizes()) return true;
    if (AccountLink::IsOffered(ESocialProvider::k_eFacebook) &&
        AddLastOnce(Entry::FacebookPopup, "ShowFacebookPopup"))
        return true;
    if (!Game::UserCarManager()->HasPendingFusionCompleteCars()) return false;
    // The order matters: ShowFusedCar puts the car on the list that the delivery behind it
    // reveals.
    Add(Entry::FusionComplete);
    return AddLast(Entry::GoToFusionCompleteCarDelivery);
}

bool PendingPopups::AddPassPrizes() {
    const TorvexPassManager& pass = *Game::TorvexPassManager();
    if (!pass.HasPrizeLevelsToClaim()) return false;
    // One entry stands for the unlocked pro pass, however many levels are waiting.
    if (TorvexPassManager::ShouldShowTorvexPassProUnlocked())
        return AddLast(Entry::TorvexPassProPassUnlockedPopup);
    // Each entry opens one popup, so three levels to claim need three entries.
    for (int32_t i = 0; i < pass.GetAmountPrizeLevelsToClaim(); ++i) Add(Entry::TorvexPassLevelUpPopup);
    return true;
}

void PendingPopups::AddReminders() {
    const FuelManager& fuel = *Game::FuelManager();
    // Only a tank at exactly 0 counts. This stands before the return below, so a player in the
    // middle of the circuit lessons can still get his fuel.
    if (fuel.FuelRemaining() == 0 && !IsCompleted(FTUEStory::Fuel, FTUEStep::FuelIntroduction))
        Add(Entry::FreeFuel);
    // No further reminders from the start of the circuit introduction until its shop lesson is
    // completed.
    if (IsLedBy(FTUEStep::TracksAndLapsIntroduction) ||
        (IsCompleted(FTUEStory::TracksAndLaps, FTUEStep::TracksAndLapsIntroduction) &&
         !IsCompleted(FTUEStory::TracksAndLaps, FTUEStep::TracksAndLapsShopIntroduction)))
        return;
    const GameLiveConfigManager& live = *Game::LiveConfigManager();
    // The sale is tested first, since its period is read through a pointer in the second half. The
    // start time identifies the sale, so a later one is announced again.
    if (live.IsGoldOnSale() &&
        !GoldSaleOfferPopup::SeenGoldSalePopup(ToIso8601(live.GoldSalePeriod()->Start)))
        return Add(Entry::GoldOfferPopup);
    // Adds without returning, so an offer can still be queued behind it.
    if (IsCompleted(FTUEStory::TorvexPass, FTUEStep::TorvexPassIntroduction) &&
        TorvexPassProPassPopup::ShouldShowNewPass())
        Add(Entry::TorvexPassProPassPopup);
    // This question also clears unfit offers from the front of the list, so RevealOffer can take
    // the first without testing it again.
    if (HasOfferToReveal()) return Add(Entry::RevealOffer);
    // The rating comes before the advice on upgrades. That advice is given only while road tier 2
    // is locked and the counter has reached its limit.
    if (RateTheApp::ShouldAskForAppRating()) {
        Add(Entry::RateTheApp);
    } else if (!Game::UserTierManager()->IsUserTierUnlocked(CarClass::Road, 2) &&
               Game::Get()->PendingUpgradeCounter() >= kPendingUpgradeCounterPopupDisplayCount) {
        Add(Entry::GoToUpgrades);
        // Cleared at queueing, so the count begins again even if the popup is not reached.
        Game::Get()->ClearPendingUpgradeCounter();
    }

    // Before the first live event a newcomer has enough to read.
    const bool followsNews =
        Game::UserTierManager()->GetCarClassBossesDefeated(CarClass::Road) >= kSmashTierDBossWinsUnlockCount;
    // News comes only to an empty queue. Exists is asked before Get, which is used here without a
    // check.
    if (m_entries.empty() && followsNews && VantorCampaigns::Exists() &&
        VantorCampaigns::Get()->NextInterstitial())
        Add(Entry::DailyPopup);
    // Tests the queue again, because the news may just have been added; the two do not come
    // together.
    if (m_entries.empty() && CanOfferFuelAtHalfTank()) Add(Entry::HalfFuelPopup);
}

// They are shown when the popup that claimed them closes.
void PendingPopups::AddDailyReward(const Value& claim) {
    const auto [rewards, refunds] = DailyRewardManager::ReadClaim(claim);
    // A claim without rewards changes neither the record nor the queue.
    if (!rewards.Exists()) return;
    // Put on record before anything is queued, because ShowDailyReward and the check for cars
    // below read from there.
    Game::Get()->AddPendingCarsFromRewards(PendingCarsToReveal::DailyRewardCars, rewards);
    Game::Get()->SetPendingDailyRewardRewards(rewards, refunds);
    if (!m_entries.empty()) return;
    Add(Entry::DailyRewardItem);
    // The delivery stands behind the rewards popup, so the player reads what he has won before he
    // is taken to the car.
    if (!Game::Get()->PendingDailyRewardCars().empty()) Add(Entry::GoToDailyRewardCarDelivery);
}

// ---------------------------------------------------------------- showing

bool PendingPopups::ShowNextPopup() {
    if (m_entries.empty()) return false;
    const Entry entry = m_entries.front();
    // A delivery counts as shown as soon as the player is sent there. Its entry is not taken from
    // the queue here.
    if (const auto cars = CarsToDeliver(entry)) {
        GoToCarDelivery(*cars);
        return true;
    }
    // Taken out before it is shown, so that the call below meets the next entry and not this one
    // again.
    m_entries.pop_front();
    // Goes on until a popup opens or the queue is empty. With a vanished tier offer followed by a
    // rating request, the first gives false, the second opens, and the caller sees a single true.
    return ShowPopup(entry) || ShowNextPopup();
}

}  // namespace torvex::game
