/*
 * Decides whether a race may start, and opens a popup for what stands in the way. TryRaceStart
 * runs the private checks as one chain of "and", where a failed check has already opened its popup
 * and keeps the later ones from running. When all pass, control goes to AnnounceRaceStart, which
 * sends the payload on as an event. The checks ask the managers for the selected car, the fuel and
 * the garage at the time of the call and keep nothing between calls.
 */
#include "game/entry/race_gate.h"

#include "game/base/analytics.h"
#include "game/data/events/live_event_util.h"
#include "game/data/races/event_difficulties.h"
#include "game/entry/race_entry_data.h"
#include "game/entry/race_facts.h"
#include "game/garage/user_car_manager.h"
#include "game/live_events/milestone_event_manager.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/player/fuel_manager.h"
#include "game/player/opponent_names.h"
#include "game/popups/message_popup_data.h"
#include "game/popups/shortfall_data.h"
#include "game/race/race_difficulty.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;
using Payload = Shared<RaceEventPayload>;

std::string CriteriaNotMetText(const RaceEventPayload& payload) {
    return LocaliseFormat(Key::NOT_FULFIL_ENTRY_CRITERIA_MESSAGE, payload.TierEvent()->DisplayName);
}

bool LendsACar(RaceEventType kind, const RaceEventData& race) {
    // Other kinds are raced in the player's own car even when the race names a variant.
    return !race.PlayerCarVariant.empty() &&
           (kind == RaceEventType::Boss || RaceEventTypeExtensions::IsDailyRace(kind));
}

// Each check opens its popup when it fails.

// A class lends its daily car only to a player who owns one of its cars.
bool CheckMayBorrow(const RaceEventPayload& payload) {
    if (payload.RaceEventType() != RaceEventType::DailyClass) return true;
    constexpr std::pair<CarClass, Key> kRefusals[] = {
        {CarClass::OffRoad, Key::DAILY_OFFROAD_USER_NOT_OWNS_OFFROAD},
        {CarClass::TracksAndLaps, Key::DAILY_TRACKS_AND_LAPS_USER_NOT_OWNS},
        {CarClass::Italy, Key::DAILY_ITALY_USER_NOT_OWNS_COMPACT}};
    const auto refusal = std::ranges::find(kRefusals, payload.CarClass(), &std::pair<CarClass, Key>::first);
    // A class that isn't in the table lends no car: the player is refused even if he owns one of
    // its cars, and gets the general criteria text.
    const bool hasDaily = refusal != std::end(kRefusals);
    if (hasDaily && Game::UserCarManager()->HasUserCarInCarClass(payload.CarClass())) return true;
    ShowMessage(hasDaily ? Localise(refusal->second) : CriteriaNotMetText(payload));
    return false;
}

bool CheckCarFits(const Payload& payload) {
    if (SelectedCarFits(*payload)) return true;
    Navigation::OpenPopup(PopupNames::CarSelectPopup, Make<CarSelectPopupData>(payload));
    return false;
}

bool CheckPower(const RaceEventPayload& payload, const RaceEventData& race) {
    // The limit itself is enough: with a MinPP of 300 a car of 300 passes and one of 299 doesn't.
    // The strength comes from the payload, so the payload has to be made for the selected car.
    if (payload.CurrentCarPP() >= race.MinPP) return true;
    OpenCarTooWeakMessage(payload);
    return false;
}

// A live ladder may be for several tiers: only its criteria count.
bool IsOfItsTier(const RaceEventPayload& payload, const CarData& car) {
    return RaceEventTypeExtensions::IsLiveLadderEvent(payload.RaceEventType()) || payload.IsValidCarTier(car);
}

// A car of another tier may meet the criteria, but can't be raced here.
bool HasCarFor(const RaceEventPayload& payload, const RaceEventEntryCriteria& criteria) {
    return std::ranges::any_of(Game::UserCarManager()->UserCars(), [&](const Shared<UserCar>& car) {
        const Shared<CarData> model = CarDatabase::GetByGUID(car->carId);
        return model && IsOfItsTier(payload, *model) && criteria.Check(car, *model);
    });
}

bool CheckCriteria(const RaceEventPayload& payload, const RaceEventData& race) {
    const EntryCriteriaResult result = LiveEventUtil::EvaluateEntryCriteria(race.EntryCriteriaID);
    // The criteria may be met by a car that this race's tier shuts out, so a met result is checked
    // again against the garage. Without criteria there is nothing to check again.
    if (!result.isMet || (result.criteria && !HasCarFor(payload, *result.criteria))) {
        ShowMessage(CriteriaNotMetText(payload) + "\n" + EntryCriteriaText(race.EntryCriteriaID));
        return false;
    }
    // The criteria can be met by another car than the selected one; then the player has to switch
    // before he may start.
    if (result.car == Game::UserCarManager()->SelectedUserCar()) return true;
    // No payload goes in, only the criteria, which then decide the cars on offer.
    const auto choice = Make<CarSelectPopupData>();
    choice->m_raceEventEntryCriteria = result.criteria;
    Navigation::OpenPopup(PopupNames::CarSelectPopup, choice);
    return false;
}

bool CheckDifficulty(const Payload& payload) {
    if (!IsHardRaceEventDifficulty(*payload)) return true;
    Navigation::OpenPopup(PopupNames::HardRacePopup, Make<RacePopupData>(payload));
    return false;
}

bool MayStart(const Payload& payload, const RaceEventData& race) {
    // Fit, power, criteria and difficulty concern the selected car, which isn't driven when one is
    // lent.
    if (LendsACar(payload->RaceEventType(), race))
        return CheckMayBorrow(*payload) && HasEnoughFuel(race.FuelCost);
    // Difficulty comes last, so the popup for a hard race appears only when nothing else is
    // missing.
    return CheckCarFits(payload) && CheckPower(*payload, race) && HasEnoughFuel(race.FuelCost) &&
           CheckCriteria(*payload, race) && CheckDifficulty(payload);
}

}  // namespace

void TryRaceStart(const Payload& payload) {
    const Shared<RaceEventData> race = payload->RaceEvent();
    // Without race data nothing happens: no popup and no sound.
    if (!race) return;
    if (MayStart(payload, *race)) return AnnounceRaceStart(payload);
    PlaySound(SoundClipNames::DefaultButtonPress);
}

void AnnounceRaceStart(const Payload& payload) {
    EventRouter::Route(GameUIEventCode::RaceStarted, payload);
    PlaySound(SoundClipNames::StartRace);
}

bool HasEnoughFuel(int fuelCost) {
    const Ref<FuelManager> fuel = Game::FuelManager();
    if (fuel->CanSpendFuel(fuelCost)) return true;
    Analytics::FuelOut::Error(fuel->FuelRemaining(), fuelCost);
    const auto data = Make<OutOfFuelPopupData>();
    data->ShowFillAllButton = true;
    Navigation::OpenPopup(PopupNames::OutOfFuelPopup, data);
    return false;
}

bool IsEventOver(const Payload& payload) {
    // The second manager is asked only if the first has opened nothing, so the player isn't told
    // twice.
    return Game::PVELadderManager()->OpenedEventHasEndedPopup(payload) ||
           Game::MilestoneEventManager()->OpenedEventHasEndedPopup(payload);
}

bool HasEnoughTickets(const RaceEventPayload& payload) {
    const int32_t cost = TicketCostOf(payload);
    const auto [event, entry] = LiveRaceOf(payload);
    // A cost of 0 passes before tickets are counted, as other kinds of race may have no event to
    // count them for. With a cost of 2, holding 2 is enough.
    if (cost == 0 || LiveEventUtil::NumTicketsForEvent(event, entry) >= cost) return true;
    const auto data = Make<LiveEventPurchaseTicketsPopupData>();
    data->m_event = event;
    data->m_playerData = entry;
    Navigation::OpenPopup(PopupNames::LiveEventPurchaseTicketsPopup, data);
    return false;
}

bool IsHardRaceEventDifficulty(const RaceEventPayload& payload) {
    return GetRaceEventDifficultyIndex(payload) > kHardDifficulty;
}

bool SelectedCarFits(const RaceEventPayload& payload) {
    const Shared<CarData> car = Game::UserCarManager()->SelectedUserCarData();
    // With no car selected only the FTUE race fits.
    return car ? IsOfItsTier(payload, *car) : payload.RaceEventType() == RaceEventType::FTUE;
}

void OpenCarTooWeakMessage(const RaceEventPayload& payload) {
    const Shared<CarData> car = Game::UserCarManager()->SelectedUserCarData();
    const Shared<BossData> boss = BossOf(payload);
    ShowMessage(LocaliseFormat(Key::BOSS_RACE_LOCKED_MESSAGE, car ? car->DisplayName : "",
                               boss ? InSentence(BossName(*boss)) : ""));
}

std::string EntryCriteriaText(const Guid& criteriaId) {
    using Operator = RaceEventEntryCriteria::EntryCriteriaOperator;
    const Shared<RaceEventEntryCriteria> criteria = RaceEventsDatabase::GetEntryCriteriaByGUID(criteriaId);
    if (!criteria) return "";
    std::string text = Localise(Key::ENTRY_CRITERIA_TITLE) + ": " + criteria->m_conditionA->GetName();
    for (const auto& [joint, condition] : {std::pair(criteria->m_operatorAB, criteria->m_conditionB),
                                           std::pair(criteria->m_operatorBC, criteria->m_conditionC)}) {
        // The joints form a chain, so a None between A and B drops C as well.
        if (joint == Operator::None) break;
        text += Format(" {0} {1}",
                       Localise(joint == Operator::And ? Key::ENTRY_CRITERIA_AND : Key::ENTRY_CRITERIA_OR),
                       condition->GetName());
    }
    return text;
}

}  // namespace torvex::game
