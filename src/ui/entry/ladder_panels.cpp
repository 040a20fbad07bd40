/*
 * Drives the panels in which the player browses tiers or boss ladder rounds. A selection on the
 * wheel arrives as a routed event; RefreshData turns it into a Choice, made of a race, its state
 * and its prizes, and Show puts that on the panel. The choice then stays in m_choice, where the
 * race button and the click handler read it. SetupContent fills the list and makes the first
 * selection itself, and later ones come through the subscription. The tier panels and the round
 * panel differ in how they find the race, the prizes and the texts.
 */
#include "ui/entry/ladder_panels.h"

#include "engine/uikit/localisation/texts.h"
#include "game/data/events/live_event_util.h"
#include "game/entry/race_entry_data.h"
#include "game/entry/race_facts.h"
#include "game/entry/race_gate.h"
#include "game/garage/user_car_manager.h"
#include "game/player/user_tier_manager.h"
#include "ui/cars/car_card.h"
#include "ui/entry/entry_criteria.h"
#include "ui/entry/ladder_wheels.h"
#include "ui/entry/race_looks.h"
#include "ui/entry/race_prizes.h"
#include "ui/kit/widgets.h"
#include "ui/rewards/reward_item.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;
using Kind = RaceEventType;

// The race of a round that the player would drive next, or its last one.
Shared<RaceEventPayload> RaceOfRound(const RaceEventPayload& ladder, const CarLadderRound& round) {
    // The index may equal the count once every race is won, so it is held at the last one: with
    // three races, index 3 gives min(3, 2) = 2. A round without races yields null.
    const auto& races = round.TierRaceEventDataList;
    if (races.IsEmpty()) return nullptr;
    const RaceEventData& race = *races[std::min(round.CurrentCarLadderIndex, races.Count() - 1)];
    // The round's race data does not say which tier event it belongs to, and the payload needs
    // that event. It is therefore looked up among the boss ladder events of the class by the
    // race's ID. Without a match the result is null, which Show ignores.
    for (const Shared<TierEvent>& event : TierDatabase::GetCarClassBossLadderEvents(ladder.CarClass(), false))
        for (const Shared<TierRaceEventData>& entry : event->RaceEvents)
            if (entry->RaceEventGuid == race.ID)
                return Make<RaceEventPayload>(ladder.CarClass(), race.Tier, ladder.RaceEventType(),
                                              ladder.MapSlotIndex(), ladder.LiveEventId(), event,
                                              ladder.CurrentCarPP(), ladder.OpenContext, false);
    return nullptr;
}

}  // namespace

DESCRIBE(RacePopupBrowsingPanel, RacePopupBasePanel) {
    FIELDS(m_tierText, m_raceText, m_carLadderItemBar, m_entryCriteriaElement, m_roundCompletedSidePanelText,
           m_minPPContainer, m_minPPText, m_bossImageContainer, m_bossPanelImage);
}
DESCRIBE(RacePopupLadderPanel, RacePopupBrowsingPanel) { FIELDS(m_eventScrollRect); }
DESCRIBE(RacePopupWideBossPanel, RacePopupLadderPanel) { FIELDS(m_lastBossPrize); }
DESCRIBE(RacePopupCarLadderPanel, RacePopupBrowsingPanel) {
    FIELDS(m_eventScrollRect, m_grandPrize, m_completeTheLookContainer, m_completeTheLookImage,
           m_completeTheLookImagePath);
}

// ---------------------------------------------------------------- what all of them browse

void RacePopupBrowsingPanel::Show(Choice choice) {
    // A choice without a race event is dropped, and the one before it stays in m_choice. The new
    // choice must be stored before the race elements are set up, because the overrides for
    // difficulty, button and prizes read m_choice.
    if (!choice.race || !choice.race->RaceEvent()) return;
    m_choice = std::move(choice);
    SetupRaceElements(m_choice.race);

    const RaceEventData& race = *m_choice.race->RaceEvent();
    const EntryCriteriaResult entry = LiveEventUtil::EvaluateEntryCriteria(race.EntryCriteriaID);
    // Null criteria make the element hide, so a completed race lists no conditions.
    if (m_entryCriteriaElement)
        m_entryCriteriaElement->Refresh(m_choice.isCompleted ? nullptr : entry.criteria, entry.car);
    SetActive(m_entryCriteriaElement, !m_choice.isCompleted);
    SetActive(m_roundCompletedSidePanelText, m_choice.isCompleted);
    SetActive(m_minPPContainer, race.MinPP > 0);
    SetText(m_minPPText, FormatAmount(race.MinPP));
}

// It is only told for a car that may take part.
void RacePopupBrowsingPanel::SetupRaceDifficulty(const RaceEventPayload& payload) {
    const auto criteria = RaceEventsDatabase::GetEntryCriteriaByGUID(payload.RaceEvent()->EntryCriteriaID);
    const Ref<UserCarManager> garage = Game::UserCarManager();
    const Shared<CarData> model = garage->SelectedUserCarData();
    // The order of the tests matters: criteria and model are checked for null before Check uses
    // them. The difficulty stays hidden for Tracks and Laps, for a completed race, and when the
    // selected car does not meet the criteria.
    const bool isKnown = payload.CarClass() != CarClass::TracksAndLaps && !m_choice.isCompleted && criteria &&
                         model && criteria->Check(garage->SelectedUserCar(), *model);
    SetActive(m_widgets->m_raceDifficultyRoot, isKnown);
    // Reset on each call, since the base is skipped when the difficulty is not known and a lock
    // from the race shown before must not linger.
    m_raceLocked = false;
    if (isKnown) RacePopupBasePanel::SetupRaceDifficulty(payload);
}

void RacePopupBrowsingPanel::SetupRaceButton(const RaceEventPayload& payload) {
    RacePopupBasePanel::SetupRaceButton(payload);
    // Comes after the base call so that this setting stands. Unmet entry criteria do not disable
    // the button: the click is needed to open the popup that names the required car.
    SetInteractable(m_widgets->m_raceButton, !m_choice.isCompleted && !m_choice.isLocked);
}

void RacePopupBrowsingPanel::SetupRacePrizes(const RaceEventPayload&) {
    // The prizes were worked out with the choice, for a whole tier or round, so the payload is not
    // consulted.
    if (m_widgets->m_raceEventPrizesScrollRect) m_widgets->m_raceEventPrizesScrollRect->Init(m_choice.prizes);
}

void RacePopupBrowsingPanel::ShowBoss() {
    // Needs m_raceEventPayload to be set; both SetupContent methods call this after using it
    // themselves.
    const Shared<BossData> boss = BossOf(*m_raceEventPayload);
    SetActive(m_bossImageContainer, boss != nullptr);
    if (boss) LoadPicture(m_bossPanelImage, boss->PanelName, ScreenImageFlags::Boss);
}

void RacePopupBrowsingPanel::OnRaceClicked() {
    const Shared<RaceEventData> race = m_choice.race ? m_choice.race->RaceEvent() : nullptr;
    // Guards the handler itself, whatever state the button is in.
    if (!race || m_choice.isCompleted || m_choice.isLocked) return;
    // The criteria are evaluated anew at the click instead of reusing the result from Show, so a
    // car changed in between counts.
    if (LiveEventUtil::EvaluateEntryCriteria(race->EntryCriteriaID).isMet) return TryRaceStart(m_choice.race);
    const auto need = Make<CarRequiredPopupData>(m_choice.race->CarClass(), m_choice.race->Tier());
    // The tier panels leave requiredCar null, so the popup falls back on class and tier. The round
    // panel sets the round's car, and the popup then names that one.
    need->m_requiredCarData = m_choice.requiredCar;
    Navigation::OpenPopup(PopupNames::CarRequiredPopup, need);
}

// ---------------------------------------------------------------- tiers

void RacePopupLadderPanel::Subscribe() {
    SubscribeTo(GameUIEventCode::TierEventSelected, [this](const Value& payload) {
        // A panel that is not active ignores the event. A payload that is not an int becomes -1,
        // which RefreshData rejects.
        if (IsActiveAndEnabled()) RefreshData(payload.If<int>().value_or(-1));
    });
}

void RacePopupLadderPanel::SetupContent() {
    const Kind kind = m_raceEventPayload->RaceEventType();
    m_availableTiers = ClassTiersOf(m_raceEventPayload->CarClass(), kind);
    // The previous index goes in as well, so StartingTier can take the player's last selection
    // into account. The wheel and RefreshData get the same index, which keeps the wheel and the
    // panel in step.
    m_selectedTierIndex = StartingTier(m_availableTiers, kind, m_selectedTierIndex);
    ShowBoss();
    m_eventScrollRect->Init(m_availableTiers, m_selectedTierIndex);
    RefreshData(m_selectedTierIndex);
}

void RacePopupLadderPanel::RefreshData(int selectedTierIndex) {
    if (!m_raceEventPayload || selectedTierIndex < 0 || selectedTierIndex >= m_availableTiers.Count()) return;
    m_selectedTierIndex = selectedTierIndex;
    const ClassTier& tier = m_availableTiers[selectedTierIndex];
    // The popup's own payload is left alone; a payload for the chosen tier is derived from it on
    // each selection.
    const auto race = Renewed(*m_raceEventPayload, m_raceEventPayload->CurrentCarPP(), tier.Tier);
    // Show has to come before ShowTexts, because the boss panel's version reads the prizes through
    // Shown().
    Show({race, tier.Completed, tier.Locked, PrizeListOfTier(*race)});
    ShowTexts(*race, tier);

    std::vector<bool> areComplete;
    for (const ClassTier& each : m_availableTiers) areComplete.push_back(each.Completed);
    if (m_carLadderItemBar) m_carLadderItemBar->RefreshData(std::move(areComplete), selectedTierIndex);
}

void RacePopupLadderPanel::ShowTexts(const RaceEventPayload& race, const ClassTier& tier) {
    SetText(m_tierText, LocaliseFormat(Key::RACE_POPUP_TIER_LADDER, TierDatabase::GetString(tier.Tier)));
    // RaceEventIndex counts from zero, so index 0 reads as race 1.
    SetText(m_raceText, tier.Completed
                            ? Localise(Key::COMPLETED)
                            : LocaliseFormat(Key::RACE_POPUP_RACE_NUMBER, race.RaceEventIndex + 1));
}

// A round is a tier.
void RacePopupWideBossPanel::ShowTexts(const RaceEventPayload& race, const ClassTier& tier) {
    const Shared<UserTier> progress = ProgressOf(race);
    // Rounds are numbered within the class: if its lowest tier is 3, tier 5 is round 5 - 3 + 1 =
    // 3.
    const int round = tier.Tier - TierDatabase::MinTierInClass(tier.CarClass) + 1;
    SetText(m_tierText, LocaliseFormat(Key::RACE_POPUP_TIER, TierDatabase::GetString(tier.Tier)));
    // The race number is the one after those won: two wins give race 3. Without any progress it is
    // race 1.
    SetText(m_raceText, tier.Completed ? Localise(Key::COMPLETED)
                                       : LocaliseFormat(Key::EVENT_ROUND_RACE, round,
                                                        progress ? progress->bossRacesWon + 1 : 1));
    const RacePrizeList& prizes = Shown().prizes;
    if (m_lastBossPrize)
        m_lastBossPrize->RefreshData(
            prizes.prizes.empty()
                ? nullptr
                : GetRewardItemData(prizes.prizes.back().RaceEventReward, ShowBonusOption::All));
}

// ---------------------------------------------------------------- rounds

void RacePopupCarLadderPanel::Subscribe() {
    SubscribeTo(GameUIEventCode::CarLadderRoundSelected, [this](const Value& payload) {
        // The event carries the round itself, not an index. A payload of another type becomes
        // null, which RefreshData ignores.
        if (IsActiveAndEnabled()) RefreshData(payload.If<Shared<CarLadderRound>>().value_or(nullptr));
    });
}

void RacePopupCarLadderPanel::SetupContent() {
    const auto ladder = Game::UserTierManager()->GetCarClassCarLadderEvent(
        m_raceEventPayload->CarClass(), m_raceEventPayload->RaceEventType());
    // A missing ladder becomes an empty list, so the early return below also protects the use of
    // ladder after it. The list must be filled before ShowGrandPrize, which looks at its last
    // round. With no rounds, the boss and grand prize are still refreshed.
    m_carLadderRoundArray = ladder ? ladder->RoundArray() : List<Shared<CarLadderRound>>::New();
    ShowBoss();
    ShowGrandPrize();
    if (m_carLadderRoundArray.IsEmpty()) return;
    const Shared<CarLadderRound> current = ladder->GetCurrentRound();
    m_eventScrollRect->Init(m_carLadderRoundArray, current->RoundIndex);
    RefreshData(current);
}

void RacePopupCarLadderPanel::ShowGrandPrize() {
    const bool isItaly = m_raceEventPayload->CarClass() == CarClass::Italy;
    // The emptiness tests run first because Last() is called on both lists. The grand prize is the
    // car of the last race in the last round.
    const bool hasRaces =
        !m_carLadderRoundArray.IsEmpty() && !m_carLadderRoundArray.Last()->TierRaceEventDataList.IsEmpty();
    const Shared<CarData> car =
        !isItaly && hasRaces
            ? RaceEventsDatabase::GetCarPrize(*m_carLadderRoundArray.Last()->TierRaceEventDataList.Last())
            : nullptr;
    // For Italy the picture takes the place of the car, and car stays null, so the two are not
    // shown together.
    SetActive(m_completeTheLookContainer, isItaly);
    if (isItaly) LoadPicture(m_completeTheLookImage, m_completeTheLookImagePath, ScreenImageFlags::Boss);
    SetActive(m_grandPrize, car != nullptr);
    if (car && m_grandPrize) m_grandPrize->RefreshData(car);
}

void RacePopupCarLadderPanel::RefreshData(const Shared<CarLadderRound>& round) {
    if (!round || !m_raceEventPayload) return;
    // The round's car goes along as requiredCar, to be offered if the player's car does not
    // qualify.
    Show({RaceOfRound(*m_raceEventPayload, *round), round->Completed(), round->Locked,
          PrizeListOfRound(*round, m_raceEventPayload->CarClass()), round->RoundCarData});
    SetText(m_tierText, round->RoundCarData ? round->RoundCarData->DisplayName : "");
    // Both numbers count from one. The race number is capped at the number of races: after three
    // of three the index is 3, and min(4, 3) keeps the text at race 3.
    SetText(m_raceText,
            LocaliseFormat(Key::EVENT_ROUND_RACE, round->RoundIndex + 1,
                           std::min(round->CurrentCarLadderIndex + 1, round->TierRaceEventDataList.Count())));

    std::vector<bool> areComplete;
    for (const Shared<CarLadderRound>& each : m_carLadderRoundArray) areComplete.push_back(each->Completed());
    if (m_carLadderItemBar) m_carLadderItemBar->RefreshData(std::move(areComplete), round->RoundIndex);
}

}  // namespace torvex::game
