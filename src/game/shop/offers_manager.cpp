/*
 * Keeps the player's offers and decides which of them are on. Offers, receipts and claims per
 * event arrive from requests and network events and are stored by id. OnUpdate starts a refresh
 * when one is due and otherwise a check, which drops offers that ended, lists those that fit and
 * triggers new ones. Checks do nothing until offers, receipts and a profile are there and checking
 * is allowed, which it isn't during a race. The list of available offers stays null until it is
 * first needed. Queries read the stored records and the server's clock.
 */
#include "game/shop/offers_manager.h"

#include "core/events/game_event_codes.h"
#include "engine/store/data_folder.h"
#include "engine/uikit/screens/screen_base.h"
#include "game/base/game.h"
#include "game/data/cars/car_data.h"
#include "game/data/crates/loot_crate.h"
#include "game/garage/user_car_manager.h"
#include "game/player/ftue_manager.h"
#include "game/player/payloads.h"
#include "game/player/user_profile_manager.h"
#include "game/player/user_tier_manager.h"

namespace torvex::game {
namespace {

constexpr double kCheckInterval = 1;  // seconds

std::string SaveDataFile() { return DataFolder() + OffersManager::kSaveDataFilePath; }

// Offers stay off until the player has finished this step of the introduction.
bool KnowsOffers() {
    return Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::LadderIntroduction);
}

// The highest priority first, then what has run longest.
bool OfferRevealPriority(const Shared<Offer>& a, const Shared<Offer>& b) {
    // Priority 5 comes before priority 2; of two with priority 2, the one that started yesterday
    // comes before today's.
    return a->priority != b->priority ? a->priority > b->priority : a->startDate < b->startDate;
}

void LogWarning(const std::string& text) { Debug::LogWarning(text); }
void LogError(const std::string& text) { Debug::LogError(text); }

// Points at the slot inside the list, so a caller can replace the record in place. Adding to the
// list or erasing from it may make the pointer stale, so it must not be kept.
Shared<Offer>* FindOffer(const OffersManager::Offers& offers, const Guid& id) {
    const auto found = std::ranges::find(offers, id, [](const auto& offer) { return offer->id; });
    return found == offers.end() ? nullptr : found;
}

}  // namespace

Ref<game::OffersManager> GameManagers::OffersManager() { return Game::Get()->Find<game::OffersManager>(); }

DESCRIBE(OffersManager, EventSubscriber) { FIELDS(m_refreshInterval); }

void OffersManager::OnStart() { m_offerSaveData = OffersSaveData::LoadDataFile(SaveDataFile()); }

void OffersManager::Subscribe() {
    using enum GameEventCode;
    // Zero switches a timer off, see OnUpdate, so neither a refresh nor a timed check starts while
    // the sync runs.
    SubscribeTo(Network_SyncStarted, [this] { m_nextOfferRefreshTime = m_nextAvailabilityCheckTime = 0; });
    SubscribeTo(Network_SyncSucceeded, [this] {
        // The refresh waits a whole interval after a sync, while the check below runs at once and
        // starts its own timer.
        m_nextOfferRefreshTime = Clock::RealTime() + m_refreshInterval;
        m_canCheckOfferAvailability = KnowsOffers();
        CheckForAvailableOffers();
    });

    SubscribeTo(Network_ReceivedOffers, [this](const Value& payload) {
        ReceiveOffers(ListPayload<Offer>(
            payload, "OffersManager:OnReceivedOffers - expected to receive a List<Offer>."));
    });
    SubscribeTo(Network_ReceivedOfferReceipts, [this](const Value& payload) {
        ReceiveOfferReceipts(ListPayload<OfferReceipt>(
            payload, "OffersManager:OnReceivedOfferReceipts - expected to receive a List<OfferReceipts>."));
    });
    SubscribeTo(Network_ReceivedEventLinkedOffer, [this](const Value& payload) {
        ReceiveEventLinkedOffer(RecordPayload<EventLinkedOfferHistory>(
            payload,
            "OffersManager:OnReceivedEventLinkedOffer - expected to receive a EventLinkedOfferHistory."));
    });
    SubscribeTo(Network_ReceivedEventLinkedOffers, [this](const Value& payload) {
        const auto histories = ListPayload<EventLinkedOfferHistory>(
            payload,
            "OffersManager:OnReceivedEventOfferLinks - expected to receive a EventLinkedOfferHistory[].");
        // A readable list replaces all that was known, even when it is empty. A payload of the
        // wrong type leaves the old claims alone.
        if (histories.Exists()) m_eventLinkOfferDictionary.clear();
        for (const auto& history : histories) ReceiveEventLinkedOffer(history);
    });
    SubscribeTo(IAP_ValidationSucceeded, &OffersManager::OnIAPValidationSucceeded);

    // No offer appears or goes while a race is on.
    SubscribeTo(Race_Started, [this] { m_canCheckOfferAvailability = false; });
    SubscribeTo(Race_Quit, [this] { SetCanCheckOfferAvailability(KnowsOffers()); });
    // Checks resume after a race only if the game booted with a server login and has finished
    // booting.
    const auto resume = [this] {
        if (Game::BootMode() == BootModeType::DoServerLogin && Game::BootStage() == BootStageType::Done)
            SetCanCheckOfferAvailability(KnowsOffers());
    };
    SubscribeTo(RaceEnd_ReceivedRacePrizes, resume);
    SubscribeTo(VantorUIEventCode::ScreenClosed, [resume](const Value& payload) {
        // The payload may hold something else than a screen; that gives null and is ignored.
        const auto screen = payload.If<Ref<VantorScreenBase>>().value_or(nullptr);
        if (screen && screen->ScreenName() == ScreenNames::ResultScreen) resume();
    });
}

// ---------------------------------------------------------------- what the backend tells

void OffersManager::ReceiveOffers(const Offers& offers) {
    // A missing list is not an answer: it must not set the flag below. An empty list is one, and
    // lets the checks begin.
    if (!offers.Exists()) return;
    for (const Shared<Offer>& offer : offers) {
        // Records are merged by id. An offer that this answer leaves out stays stored, and the
        // checks decide on it by its dates and limits.
        m_offers.Set(offer->id, offer);
        // The braces copy the list handles, not their elements, so the write through the pointer
        // reaches the member lists. Without it they would keep showing the old record.
        for (const Offers& list : {m_availableOffers, m_offersToReveal})
            if (Shared<Offer>* old = FindOffer(list, offer->id)) *old = offer;
    }
    m_networkOffersReceived = true;
}

void OffersManager::ReceiveOfferReceipts(const List<Shared<OfferReceipt>>& receipts) {
    if (!receipts.Exists()) return;
    for (const Shared<OfferReceipt>& receipt : receipts) ReceiveOfferReceipt(receipt);
    m_networkReceiptsReceived = true;
}

Shared<OfferReceipt> OffersManager::ReceiveOfferReceipt(const Shared<OfferReceipt>& receipt) {
    // The newer receipt replaces the older one for that offer; the caller must pass one that isn't
    // null.
    return m_receipts[receipt->offerId] = receipt;
}

void OffersManager::ReceiveEventLinkedOffer(const Shared<EventLinkedOfferHistory>& history) {
    if (!history || !history->claimedOfferIds.Exists()) return;
    auto& claims = m_eventLinkOfferDictionary[history->eventId];
    // Counted afresh each time, so hearing the same history twice doesn't double the claims. An id
    // appears once per claim: A, B, A gives 2 for A and 1 for B.
    claims.clear();
    for (const Guid& offerId : history->claimedOfferIds) ++claims[offerId];
}

// ---------------------------------------------------------------- questions

Shared<Offer> OffersManager::FindAvailable(const Guid& offerId) const {
    const Shared<Offer>* offer = FindOffer(m_availableOffers, offerId);
    return offer ? *offer : nullptr;
}

Shared<Offer> OffersManager::GetOffer(const Guid& offerId) const {
    const Shared<Offer>* offer = m_offers.Find(offerId);
    return offer ? *offer : nullptr;
}

Shared<OfferReceipt> OffersManager::GetOfferReceipt(const Guid& offerId) const {
    const auto receipt = m_receipts.find(offerId);
    return receipt == m_receipts.end() ? nullptr : receipt->second;
}

bool OffersManager::IsOfferClaimed(const Guid& offerId) const {
    const Shared<OfferReceipt> receipt = GetOfferReceipt(offerId);
    return receipt && receipt->numTimesClaimed > 0;
}

bool OffersManager::HasOfferStarted(const Shared<Offer>& offer) const {
    return offer && offer->startDate <= Game::ServerUtcDateTime();
}

bool OffersManager::HasOfferExpired(const Shared<Offer>& offer) const {
    return offer && HasExpired(*offer, GetOfferReceipt(offer->id).Get(), Game::ServerUtcDateTime());
}

// Needs a receipt, so an offer that was never triggered can't be claimed.
bool OffersManager::CanOfferBeClaimed(const Shared<Offer>& offer) const {
    const Shared<OfferReceipt> receipt = offer ? GetOfferReceipt(offer->id) : nullptr;
    if (!receipt) return false;
    // For a lockbox the end date is when it opens: a claim is refused while that date lies ahead,
    // or if the box was never triggered.
    if (offer->type == OfferType::Lockbox &&
        (!receipt->triggeredDate || GetOfferExpiryDateTime(offer) > Game::ServerUtcDateTime()))
        return false;
    return offer->maxClaims < 1 || receipt->numTimesClaimed < offer->maxClaims;
}

// Without an offer the answer is the present moment, so a countdown made from it has nothing left.
DateTime OffersManager::GetOfferExpiryDateTime(const Shared<Offer>& offer) const {
    return offer ? EndOf(*offer, GetOfferReceipt(offer->id).Get()) : Game::ServerUtcDateTime();
}

int32_t OffersManager::GetOfferClaimsLeft(const Shared<Offer>& offer, const Guid& eventId) const {
    if (!offer) return 0;
    // The overall limit goes before the one per event. With a limit of 3 and 1 claim on the
    // receipt 2 are left; without a receipt all 3 are.
    if (offer->maxClaims != 0) {
        const Shared<OfferReceipt> receipt = GetOfferReceipt(offer->id);
        return offer->maxClaims - (receipt ? receipt->numTimesClaimed : 0);
    }
    if (offer->maxClaimsPerEvent >= 1)
        return offer->maxClaimsPerEvent - GetEventLinkedOfferClaims(eventId, offer->id);
    Debug::LogWarning("OffersManager: {0} offer maxClaims is set to 0 but maxClaimsPerEvent is not set!",
                      offer->id.ToString());
    return 0;
}

// An event or offer without a recorded claim gives 0.
int32_t OffersManager::GetEventLinkedOfferClaims(const Guid& eventId, const Guid& offerId) const {
    const auto event = m_eventLinkOfferDictionary.find(eventId);
    if (event == m_eventLinkOfferDictionary.end()) return 0;
    const auto claims = event->second.find(offerId);
    return claims == event->second.end() ? 0 : claims->second;
}

// ---------------------------------------------------------------- what was shown

void OffersManager::AddOfferShown(const Guid& offerId) {
    m_offerSaveData.AddOfferShown(offerId);
    SaveShownOffers();
}

void OffersManager::SaveShownOffers() { m_offerSaveData.CheckSavedData(SaveDataFile(), m_availableOffers); }

void OffersManager::RemoveOfferShown(const Guid& offerId) {
    m_offerSaveData.RemoveOfferShown(offerId);
    SaveShownOffers();
}

void OffersManager::DestroyDataFile() {
    OffersSaveData::DestroyDataFile(SaveDataFile());
    m_offerSaveData = {};
    m_offers.Clear();
    m_receipts.clear();
    m_eventLinkOfferDictionary.clear();
    // Null rather than empty: SetCanCheckOfferAvailability takes null as a sign that no check has
    // got through yet.
    m_availableOffers = nullptr;
    m_offersToReveal = Offers::New();
    m_offersTriggering.clear();
    m_triggerOfferFailCount.clear();
    m_currentDaysLapsed.reset();
    // With both flags down, no check passes until new offers and new receipts have arrived, so the
    // next player isn't judged by old data.
    m_networkOffersReceived = m_networkReceiptsReceived = false;
    m_nextOfferRefreshTime = m_nextAvailabilityCheckTime = 0;
}

// ---------------------------------------------------------------- the checks

void OffersManager::OnUpdate() {
    // A time of zero means switched off, not overdue.
    const auto isDue = [](double time) { return time > 0 && Clock::RealTime() >= time; };
    // Only one of the two runs per update, because a refresh does a check itself.
    if (isDue(m_nextOfferRefreshTime))
        RefreshOffersAndReceipts();
    else if (isDue(m_nextAvailabilityCheckTime))
        CheckForAvailableOffers();
}

// Doesn't wait for the responses; a later check sees what they bring.
void OffersManager::RefreshOffersAndReceipts() {
    // Moved on before the requests go out, so the next update doesn't start another refresh while
    // these are under way.
    m_nextOfferRefreshTime = Clock::RealTime() + m_refreshInterval;
    NetworkRequestOffers();
    NetworkRequestOfferReceipts();
    CheckForAvailableOffers();
}

void OffersManager::SetCanCheckOfferAvailability(bool canCheck) {
    m_canCheckOfferAvailability = canCheck;
    // Runs at once only if no list exists yet. Otherwise the timer brings the next check within
    // about a second.
    if (canCheck && !m_availableOffers.Exists()) CheckForAvailableOffers();
}

// Whoever hears of a change may claim, open or ask at once, so the events come after all changes.
void OffersManager::CheckForAvailableOffers() {
    // Set before the early return, so a check that can't run yet is tried again a second later.
    m_nextAvailabilityCheckTime = Clock::RealTime() + kCheckInterval;
    // Receipts matter as much as offers: without them, an offer that was triggered or used up long
    // ago would look new and be triggered again.
    if (!m_networkOffersReceived || !m_networkReceiptsReceived || !m_canCheckOfferAvailability ||
        !Game::UserProfileManager()->UserProfile())
        return;
    if (!m_availableOffers.Exists()) m_availableOffers = Offers::New();
    const OfferCustomer customer = CurrentCustomer();

    // Both lists are local, so the events at the end walk over something that listeners can't
    // change.
    std::vector<Shared<Offer>> expired, triggered;
    // Only collected here; RemoveOffer erases from this very list, which would upset the loop.
    for (int i = m_availableOffers.Count() - 1; i >= 0; --i)
        if (!IsOfferAvailable(*m_availableOffers[i], customer)) expired.push_back(m_availableOffers[i]);
    for (const Shared<Offer>& offer : expired) RemoveOffer(offer->id);

    std::unordered_set<Guid> available;
    for (const Shared<Offer>& offer : m_availableOffers) available.insert(offer->id);
    for (const auto& [id, offer] : m_offers) {
        if (available.contains(id) || !IsOfferAvailable(*offer, customer)) continue;
        // A receipt means the offer was triggered before, so it is listed without being revealed
        // again. One marked massOfferTrigger is not triggered from here and waits until a receipt
        // arrives.
        if (m_receipts.contains(id))
            AddAvailableOffer(offer);
        else if (!offer->massOfferTrigger)
            triggered.push_back(offer);
    }
    for (const Shared<Offer>& offer : triggered) {
        // Only offers with their own dates are listed right away. The others follow in
        // OnOfferTriggered, once the backend has sent a receipt.
        if (offer->type != OfferType::SetDates) continue;
        AddAvailableOffer(offer);
        AddOfferToReveal(offer);
    }
    SaveShownOffers();

    for (const Shared<Offer>& offer : expired) EventRouter::Route(GameEventCode::Offers_OfferExpired, offer);
    for (const Shared<Offer>& offer : triggered) TriggerOffer(offer);
}

// The profile must exist; CheckForAvailableOffers tests for it first.
OfferCustomer OffersManager::CurrentCustomer() {
    OfferCustomer customer = OfferCustomer::Of(*Game::UserProfileManager()->UserProfile());
    // The first value is kept until DestroyDataFile. If it was 5 and the profile later says 0,
    // conditions are still tested against 5, so offers don't come and go as the profile is
    // updated.
    if (!m_currentDaysLapsed) m_currentDaysLapsed = customer.daysLapsed;
    customer.daysLapsed = *m_currentDaysLapsed;
    return customer;
}

// An offer with dates of its own stays only as long as the player fits its conditions, unless he has a receipt.
bool OffersManager::IsOfferAvailable(const Offer& offer, const OfferCustomer& customer) const {
    const DateTime now = Game::ServerUtcDateTime();
    // These rules hold with or without a receipt, so an offer that is killed or blocked by its
    // chain also leaves a player who has already triggered it.
    if (offer.isKilled || offer.startDate > now || IsOfferChainBlocked(offer)) return false;
    const Shared<OfferReceipt> receipt = GetOfferReceipt(offer.id);
    if (HasExpired(offer, receipt.Get(), now)) return false;
    // The player's conditions count only up to the receipt; after that, just the expiry above and
    // the claim limit below do.
    if (!receipt) return CanOfferBeTriggered(offer, customer);
    return offer.maxClaims < 1 || receipt->numTimesClaimed < offer.maxClaims;
}

bool OffersManager::IsOfferChainBlocked(const Offer& offer) const {
    // If the offer names no known predecessor, nothing is found and the chain doesn't block it.
    const Shared<Offer> previous = GetOffer(offer.chainPreviousOfferId);
    return previous &&
           IsChainBlocked(offer, *previous, GetOfferReceipt(previous->id).Get(), Game::ServerUtcDateTime());
}

bool OffersManager::CanOfferBeTriggered(const Offer& offer, const OfferCustomer& customer) const {
    // Tier 0 stands for an offer that isn't tied to a car class.
    const int32_t tier = offer.triggerClass == CarClass::None
                             ? 0
                             : Game::UserTierManager()->GetCurrentTierInCarClass(offer.triggerClass);
    // Contents are tested last because that test writes to the log, so only offers the player
    // would otherwise get are reported.
    return MeetsConditions(offer, customer, tier) && HasValidContents(offer);
}

// Turns down offers whose contents can't be delivered. Each fault in the data is logged with the
// offer's name and id.
bool OffersManager::HasValidContents(const Offer& offer) const {
    const auto ignore = [&](const std::string& reason, void (*log)(const std::string&) = &LogWarning) {
        log(Format("OffersManager:CanOfferBeTriggered - ignoring {0} ({1}) as {2}", offer.name.value_or(""),
                   offer.id.ToString(), reason));
        return false;
    };
    if (offer.lootCrateId.IsValid() && !LootCratesDatabase::GetLootCrateByGUID(offer.lootCrateId))
        return ignore("the referenced loot crate " + offer.lootCrateId.ToString() + " does not exist.");
    if (offer.carId.IsValid()) {
        const Shared<CarData> car = CarDatabase::GetByGUID(offer.carId);
        if (!car) return ignore("the referenced car " + offer.carId.ToString() + " does not exist.");
        // Owning a car of the same family is no fault in the data, so the offer is dropped without
        // a log entry. It applies only to cars with an IAPid.
        if (!car->IAPid.empty() && Game::UserCarManager()->OwnsFamilyOfCar(car->FamilyName)) return false;
    }
    const bool hasCredits = offer.fusionCreditType != Manufacturer::None;
    if (hasCredits && offer.fusionCreditAmount < 1)
        return ignore(Format("fusion credits amount is set to {0}.", offer.fusionCreditAmount));

    // Other drops count only when the offer uses them and at least one is neither null nor of type
    // None.
    const auto isPrize = [](const auto& drop) { return drop && drop->rewardType != RewardType::None; };
    if (offer.lootCrateId.IsValid() || offer.carId.IsValid() || hasCredits ||
        (offer.useOtherDrops && std::ranges::any_of(offer.drops, isPrize)))
        return true;
    return ignore("it does not reference a loot crate, car, fusion credits or other drops.", &LogError);
}

// Doesn't look for duplicates, so callers make sure that the offer isn't listed yet. Equal
// priorities keep the order in which they were added: a new 3 goes behind an older 3 but ahead of
// a 1.
void OffersManager::AddAvailableOffer(const Shared<Offer>& offer) {
    if (!m_availableOffers.Exists()) m_availableOffers = Offers::New();
    m_availableOffers.Add(offer);
    std::ranges::stable_sort(m_availableOffers, std::greater(),
                             [](const auto& one) { return one->priority; });
}

void OffersManager::AddOfferToReveal(const Shared<Offer>& offer) {
    // An offer that the player has already seen isn't queued a second time.
    if (IsOfferShown(offer->id)) return;
    m_offersToReveal.Add(offer);
    std::ranges::stable_sort(m_offersToReveal, OfferRevealPriority);
}

// It is shown again should it come back.
void OffersManager::RemoveOffer(const Guid& offerId) {
    // The available list may still be null at this point, hence the test. As in ReceiveOffers, the
    // copied handles share their elements with the members.
    for (const Offers& list : {m_availableOffers, m_offersToReveal})
        if (list.Exists()) std::erase_if(list.All(), [&](const auto& offer) { return offer->id == offerId; });
    // Changed in memory only; callers follow up with SaveShownOffers, which lets a check that
    // removes several offers save once.
    m_offerSaveData.RemoveOfferShown(offerId);
}

}  // namespace torvex::game
