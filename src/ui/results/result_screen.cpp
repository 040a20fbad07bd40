/*
 * Fills the results page from the finished race and holds the player there until the rewards are
 * in or have been waited for long enough. RefreshContent clears what the last race left, copies
 * the outcome from RaceController and starts the wait, while rewards and a late rival arrive
 * through events subscribed to before the page comes in. Two moments steer the rest:
 * m_reportedTime, before which the page neither stops waiting nor lets the player leave, and
 * m_inSightTime, until which the counters hold back. The samples at the end put made-up results
 * into the race and open the same page.
 */
#include "ui/results/result_screen.h"

#include "core/events/game_event_codes.h"
#include "engine/animation/animator.h"
#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/screens/navigation.h"
#include "game/audio/audio_manager.h"
#include "game/cars/car_controller.h"
#include "game/data/wire/prizes.h"
#include "game/garage/car_data_utils.h"
#include "game/garage/user_car_manager.h"
#include "game/live_events/live_events_manager.h"
#include "game/live_events/smash_event_manager.h"
#include "game/popups/splash_screen_data.h"
#include "game/race/race_controller.h"
#include "game/race/race_difficulty.h"
#include "game/tracks/smash_obstacles.h"
#include "ui/clubs/badge.h"
#include "ui/dialogs/request_overlay.h"
#include "ui/kit/elements.h"
#include "ui/kit/frame.h"
#include "ui/kit/number_ticker.h"
#include "ui/kit/palette.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/live_events/event_samples.h"
#include "ui/main/screen_manager.h"
#include "ui/map/race_texts.h"
#include "ui/race/hud.h"
#include "ui/race/race_event_name_element.h"
#include "ui/rewards/reward_item.h"

namespace torvex::game {

DESCRIBE(ResultScreen, ResultScreenBase) {
    FIELDS(m_objectiveStatus, m_objectiveName, m_raceTierImage, m_raceTypeLabel, m_raceNameElement,
           m_firstPosition, m_secondPosition, m_position, m_time, m_frameColour, m_raceResultsWinColor,
           m_raceResultsLoseColor, m_waiting, m_spinnerElement, m_internetElement, m_smashResults,
           m_smashIcon, m_torvexPointsElementArray, m_totalPoints, m_skills, m_skillCash);
    FIELDS(m_raceRewardRowArray, m_noSeasonActiveCard, m_clubBadge, m_levelBar, m_continueButton,
           m_raceAgainButtons, m_raceAgainButtonLabel, m_raceAgainButtonFuelCostLabel,
           m_raceAgainButtonFuelCost, m_raceAgainButtonTicketCost, m_raceAgainButtonTicketCostLabel,
           m_pvgRetryButtons, m_ladderProgressLabel, m_nextRacePanel, m_difficultyImage,
           m_nextRaceNameElement);
    OPERATIONS(ToNextStep, SkipAnim, OnRaceAgain);
}

void ResultScreen::OnWillTransitionIn() {
    using Splash = SplashScreenData;
    ResultScreenBase::OnWillTransitionIn();
    // The finish is still filmed, and a thumb may still be steering: touches count once the page is seen.
    if (CanvasGroup()) CanvasGroup()->m_blocksRaycasts = false;
    SubscribeTo(GameEventCode::RaceEnd_ReceivedRewardsBreakdown, &ResultScreen::OnReceivedRewardsBreakdown);
    SubscribeTo(GameEventCode::RaceEnd_ReceivedRacePrizes, &ResultScreen::OnReceivedRacePrizes);
    // The handler is called without the screen, so it can't touch the page's members.
    SubscribeTo(GameEventCode::RaceEnd_ReceivedLevelUpPrizes,
                [](const Value& payload) { OnReceivedLevelUpPrizes(payload); });
    SubscribeTo(GameEventCode::Opponent_FinishedRace, [this] { OnOpponentFinishedRace(); });
    SubscribeTo(GameUIEventCode::RaceStarted, &ResultScreen::OnRaceStarted);
    SubscribeTo(GameUIEventCode::RaceUpgradeRequested, [] {
        Splash::Show(Make<Splash>(Splash::RevealType::FadeIn, Splash::RevealImageType::NightTime,
                                  Splash::SceneToSwitchTo::Frontend, ScreenNames::UpgradeScreen,
                                  CarUpgradeType::Intake));
    });
    // m_raceWon is read when the advert starts, not when subscribing, so the sting that is stopped
    // fits the race last shown.
    SubscribeTo(GameEventCode::RewardedAd_RewardedAdStarted,
                [this] { m_raceWon ? AudioManager::StopWinSting() : AudioManager::StopLoseSting(); });
    // A failed advert needs the same treatment as a finished one: the sting stopped at the start
    // has to come back either way.
    for (const GameEventCode code :
         {GameEventCode::RewardedAd_RewardedAdFinished, GameEventCode::RewardedAd_RewardedAdFailed})
        SubscribeTo(code, [this] {
            m_raceWon ? AudioManager::StartWinSting() : AudioManager::StartLoseSting();
            AudioManager::HoldMusic(0);  // the advert's end has begun it
        });
}

void ResultScreen::OnHasTransitionedIn() {
    ResultScreenBase::OnHasTransitionedIn();
    // Undoes the block set in OnWillTransitionIn. Without it the page would stay deaf to touches.
    if (CanvasGroup()) CanvasGroup()->m_blocksRaycasts = true;
    PlaySound(SoundClipNames::RaceResultsScoreCounters);
    if (RaceController::Exists()) RaceController::Get()->OnTorvexPointsResults();
}

void ResultScreen::OnWillTransitionOut() {
    ResultScreenBase::OnWillTransitionOut();
    // The player may leave while a request is still out, and the spinner and the connection check
    // must not run on after the page.
    ShowWaiting(false);
}

void ResultScreen::RefreshContent(const Value& payload) {
    constexpr double kReportDelay = 2.5, kSmashReportDelay = 3.5;  // seconds; longer than the race waits
    ResultScreenBase::RefreshContent(payload);
    // Everything that belongs to the previous race is cleared before the race is looked up, so old
    // rewards and buttons are gone even if there is no race and the method returns early.
    m_bonus = nullptr;
    m_bonusLootCrateIds.clear();
    SetRewards(nullptr);
    ShowWaiting(true);
    SetActive(m_continueButton, true);
    SetActive(m_raceAgainButtons, false);
    SetActive(m_nextRacePanel, false);
    if (m_pvgRetryButtons) m_pvgRetryButtons->Hide();
    const Ref<RaceController> race = RaceController::Get();
    if (!race) return;

    // Kept in a member because the advert handlers need it later, without asking the race again.
    m_raceWon = race->RaceWon;
    // Until this moment, the absence of a pending request doesn't count as an answer. Filled at
    // 100 seconds, the page waits at least until 102.5, or 103.5 after a smash race.
    m_reportedTime = Clock::Time() + (race->IsSmashRace() ? kSmashReportDelay : kReportDelay);

    SetText(m_objectiveStatus, Localise(race->RaceWon ? LocalisationKeys::RACERESULTS_OBJECTIVESTATUS_COMPLETE
                                                      : LocalisationKeys::RACERESULTS_OBJECTIVESTATUS_FAIL));
    SetText(m_position, std::to_string(race->RacePlayerFinishPosition));
    std::string time;
    SetText(m_time, HUD::BuildDurationString(time, Duration::FromSeconds(race->RaceDuration)));
    if (m_frameColour)
        m_frameColour->SetColour(race->RaceWon ? m_raceResultsWinColor : m_raceResultsLoseColor);
    // The order of these calls matters. SetTorvexPoints takes its delay from the moment set here,
    // and SetSmashResults comes after SetPositions because it hides the cards shown there and
    // replaces the objective status written above.
    LeaveTimeForShots();
    SetRaceInfo();
    SetPositions();
    SetTorvexPoints();
    SetSmashResults();
    // The routine compares against m_reportedTime, so that must be set by now.
    Start("StopWaiting", StopWaiting());
}

// As long as in the screen's animator.
void ResultScreen::LeaveTimeForShots() {
    constexpr double kPlayersShot = 1.6, kBothShots = 4.6;  // seconds
    const Shared<RaceEventPayload>& race = RaceController::RaceEventPayload();
    const bool hasBossShot = race && race->RaceEventType() == RaceEventType::Boss;
    // Measured on the real-time clock, unlike m_reportedTime, which is on Clock::Time. The two
    // can't be compared with each other.
    m_inSightTime = Clock::RealTime() + (hasBossShot ? kBothShots : kPlayersShot);
    if (const Ref<Animator> animator = Find<Animator>()) animator->SetBool("HasBossShot", hasBossShot);
}

// Gives what is left of the delay, not its full length. With a boss shot, a call one second after
// the page was filled returns 3.6, and one after five seconds returns 0, so late counters start at
// once.
float ResultScreen::SecondsUntilInSight() const {
    return static_cast<float>(std::max(m_inSightTime - Clock::RealTime(), 0.0));
}

namespace {

bool IsWaitingForResponse() {
    const Shared<RaceEventPayload>& race = RaceController::RaceEventPayload();
    // If the kind of event has a manager of its own, that one is asked about the request. Only
    // without a payload or such a manager does the race controller answer.
    const Ref<IRaceEventManager> manager =
        race ? LiveEventsManager::GetEventManager(race->RaceEventType()) : nullptr;
    return manager ? manager->WaitingForNetworkResponse() : RaceController::WaitingForNetworkResponse();
}

}  // namespace

void ResultScreen::ShowWaiting(bool isWaiting) {
    SetActive(m_waiting, isWaiting);
    if (m_spinnerElement) isWaiting ? m_spinnerElement->StartSpinner() : m_spinnerElement->StopSpinner();
    if (m_internetElement)
        isWaiting ? m_internetElement->StartDetecting() : m_internetElement->StopDetecting();
}

// A request that has failed brings no rewards.
Routine ResultScreen::StopWaiting() {
    // Both conditions must hold. An answer after one second still keeps the spinner until
    // m_reportedTime, and a request that ends after eight seconds keeps it for eight.
    co_await Until([this] { return Clock::Time() >= m_reportedTime && !IsWaitingForResponse(); });
    ShowWaiting(false);
}

void ResultScreen::SetRaceInfo() {
    const Shared<RaceEventPayload>& race = RaceController::RaceEventPayload();
    SetActive(m_raceTierImage, race != nullptr);
    SetActive(m_raceTypeLabel, race != nullptr);
    // Refreshed before the return, so that without a payload the name element is told so too and
    // doesn't keep the last race's name.
    if (m_raceNameElement) m_raceNameElement->Refresh(race);
    if (!race) return;
    SetSprite(m_raceTierImage, SpritesPalette::GetTierSprite(race->Tier()));
    const std::string kind = RaceKindTitle(*race);
    SetText(m_raceTypeLabel,
            kind.empty() ? RaceName(*race) : kind);  // bosses and events have names of their own
}

void ResultScreen::SetSmashResults() {
    const RaceController& race = *RaceController::Get();
    SetActive(m_smashResults, race.IsSmashRace());
    SetActive(m_position, !race.IsSmashRace());  // there is nobody to be ahead of
    SetActive(m_smashIcon, race.IsSmashRace());
    if (!race.IsSmashRace()) return;

    // SetPositions has just shown these cards, so they are hidden again here.
    SetActive(m_firstPosition, false);
    SetActive(m_secondPosition, false);
    const auto smashed =
        race.SmashObstacleSpawner ? race.SmashObstacleSpawner->GetSmashedObstacleIndexes().size() : 0;
    // Replaces the won or lost text with the number of obstacles hit. Only exactly 1 takes the
    // singular text; 0, which also stands for a race without a spawner, takes the other.
    SetText(m_objectiveStatus,
            LocaliseFormat(smashed == 1 ? LocalisationKeys::RACERESULTS_OBJECTIVESTATUS_SMASHED_SINGLE
                                        : LocalisationKeys::RACERESULTS_OBJECTIVESTATUS_SMASHED,
                           static_cast<int>(smashed)));
    const Shared<RaceEventPayload>& payload = RaceController::RaceEventPayload();
    const auto event =
        payload ? Game::SmashEventManager()->SmashEventForTierEvent(payload->TierEvent()) : nullptr;
    // Negative points are raised to 0, so the count never runs downwards from its start at 0.
    if (m_smashResults)
        m_smashResults->SetResults(std::max(race.GetPlayerSmashPoints(), 0),
                                   SmashEventManager::GetPointStepsForSmashEvent(event));
}

namespace {

// Who had to be beaten, or how far the player came.
std::string DescribeGoal(const RaceController& race, const std::string& rival) {
    using Type = RaceEventWinConditionType;
    const Shared<RaceEventWinCondition> goal = race.RaceWinCondition();
    const Shared<RaceEventPayload>& payload = RaceController::RaceEventPayload();
    const bool isDuel = payload && (payload->RaceEventType() == RaceEventType::Boss ||
                                    RaceEventTypeExtensions::IsSingleOpponentRace(payload->RaceEventType()));
    // A race without a win condition is treated as one for position. In that case, an empty rival
    // name gives an empty text, since there is nobody to name. The distances and the air time are
    // what the player achieved, not what was asked for.
    switch (goal ? goal->Type : Type::Position) {
        case Type::Position:
            return rival.empty() ? ""
                                 : LocaliseFormat(isDuel ? LocalisationKeys::RACE_OBJECTIVE_DEFEAT
                                                         : LocalisationKeys::RACE_OBJECTIVE_BEAT,
                                                  InSentence(rival));
        case Type::DriftingDistance:
            return LocaliseFormat(LocalisationKeys::RACERESULTS_OBJECTIVE_DRIFTING,
                                  FormatNumber("{0:N0}", race.DriftingDistance));
        case Type::DraftingDistance:
            return LocaliseFormat(LocalisationKeys::RACERESULTS_OBJECTIVE_DRAFTING,
                                  FormatNumber("{0:N0}", race.DraftingDistance));
        case Type::AirTime:
            return LocaliseFormat(LocalisationKeys::RACERESULTS_OBJECTIVE_AIRTIME,
                                  FormatNumber("{0:F1}", race.AirTime));
        case Type::SmashPoints: return Localise(LocalisationKeys::RACERESULTS_OBJECTIVE_SMASH_POINTS);
    }
    // Reached only with a type that has no case above.
    return "";
}

// An owned car is rated from the player's garage entry. Otherwise the raced car's own data and
// upgrades are used, and a car without data rates 0.
int32_t PlayerPP(const CarController& raced, const Shared<UserCar>& owned) {
    if (owned) return CarDataUtils::CalculatePP(owned);
    const CarUpgrades& upgrades = raced.Upgrades();
    return raced.CarData ? CarDataUtils::CalculatePP(
                               raced.CarData, upgrades.IntakeUpgradePercent, upgrades.ExhaustUpgradePercent,
                               upgrades.EngineUpgradePercent, upgrades.BoostUpgradePercent,
                               upgrades.GearboxUpgradePercent, upgrades.TiresUpgradePercent)
                         : 0;
}

}  // namespace

// The better one stands above.
void ResultScreen::SetPositions() {
    const RaceController& race = *RaceController::Get();
    const int player = race.RacePlayerFinishPosition, rival = race.RaceRivalFinishPosition;
    // A rival position of -1 counts as no rival, even if there is a rival car. The player then
    // takes the upper card whatever the position. With a rival, second against first puts the
    // player on the lower card; equal places would too.
    const bool hasRival = race.RivalAICar && rival != -1, isAhead = !hasRival || player < rival;
    const Shared<RaceEventPayload>& payload = RaceController::RaceEventPayload();
    const std::string name = payload ? payload->GetOpponentName() : HUD::GetOpponentName(race.RaceEvent);
    SetText(m_objectiveName, DescribeGoal(race, hasRival ? name : ""));
    // These are references to the two members, so the rest of the method fills the right card
    // without asking again who was ahead.
    const Ref<RaceResultsPositionElement>&mine = isAhead ? m_firstPosition : m_secondPosition,
          &other = isAhead ? m_secondPosition : m_firstPosition;
    // Visibility is settled before the checks below, so that a missing car can't leave a card from
    // the last race on the page.
    SetActive(mine, true);
    SetActive(other, hasRival);
    if (!mine || !race.PlayerCar) return;
    // With a variant named for the player's car, the selected car isn't the one that raced. It
    // stays null, which gives an empty GUID and makes PlayerPP rate the raced car itself.
    const Shared<UserCar> car = race.RaceEvent->PlayerCarVariant.empty() && Game::Exists()
                                    ? Game::UserCarManager()->SelectedUserCar()
                                    : nullptr;  // a lent one is nobody's
    mine->RefreshPlayerData(race.PlayerCar->CarData, car ? car->userCarGUID() : Guid(),
                            PlayerPP(*race.PlayerCar, car), player, race.RaceDuration);
    // The player's card is complete by now; what follows needs a rival and a card to show him on.
    if (!other || !hasRival) return;
    const auto* record = race.GetCarFinishingRecord(race.RivalAICar);
    // A rival who is still driving has no time, so his card gets none and no gap is shown.
    // OnOpponentFinishedRace adds both when he arrives.
    const bool hasTime = record && record->Time > 0;
    other->RefreshOpponentData(race.RivalAICar->CarData, race.RivalAICarSprite,
                               payload ? GetOpponentPP(*payload, *race.RivalAICar, car) : 0, rival, name,
                               hasTime ? std::optional(record->Time) : std::nullopt);
    other->ShowOpponentPicture(payload);
    if (hasTime) mine->RefreshPlayerDeltaTime(race.RaceDuration, record->Time);
}

// Against one other there is nobody to overtake or to follow.
void ResultScreen::SetTorvexPoints() {
    struct Skill {
        LocalisationKeys title;
        std::string performance;
        int points;
    };
    const RaceController& race = *RaceController::Get();
    const Shared<RaceEventPayload>& payload = RaceController::RaceEventPayload();
    // In a duel the overtaking and drafting rows are left out, which leaves two skills instead of
    // four. They are listed in the order in which they are handed to the rows.
    const bool isDuel = payload && RaceEventTypeExtensions::IsSingleOpponentRace(payload->RaceEventType());
    std::vector<Skill> skills;
    SetActive(m_skills, !race.IsSmashRace());  // only what is smashed counts there
    SetActive(m_skillCash, false);             // the backend tells
    if (!isDuel)
        skills.push_back({LocalisationKeys::RACERESULTS_RACEPOINTS_OVERTAKES,
                          Format("x{0}", race.OvertakesTracked), race.OvertakingPoints});
    skills.push_back({LocalisationKeys::RACERESULTS_RACEPOINTS_DRIFTING,
                      FormatNumber("{0:N0}m", race.DriftingDistance), race.DriftingPoints});
    if (!isDuel)
        skills.push_back({LocalisationKeys::RACERESULTS_RACEPOINTS_DRAFTING,
                          FormatNumber("{0:N0}m", race.DraftingDistance), race.DraftingPoints});
    skills.push_back({LocalisationKeys::RACERESULTS_RACEPOINTS_AIRTIME, FormatNumber("{0:F}s", race.AirTime),
                      race.AirTimePoints});

    // The wait is worked out as each row is filled, so the rows and the total start counting when
    // the page comes into sight. It depends on LeaveTimeForShots having run for this race.
    FillRows(m_torvexPointsElementArray, skills, [this](RaceResultsPointsElement& row, const Skill& skill) {
        row.RefreshData(Localise(skill.title), skill.performance, skill.points, SecondsUntilInSight());
    });
    if (m_totalPoints)
        m_totalPoints->RefreshData(std::max(race.TotalTorvexPoints, 0), 0, SecondsUntilInSight());
}

// The rival was still on the road when the results came up.
void ResultScreen::OnOpponentFinishedRace() {
    const Ref<RaceController>& race = RaceController::Get();
    // Only a rival who came in behind the player is handled, because then the player has the first
    // card and the rival the second. Player 1 and rival 2 go on; player 2 and rival 1 return, as
    // does a rival at -1.
    if (!race || !race->RivalAICar || race->RaceRivalFinishPosition <= race->RacePlayerFinishPosition) return;
    const auto* record = race->GetCarFinishingRecord(race->RivalAICar);
    if (!record || !m_firstPosition || !m_secondPosition) return;
    // The upper card gets the gap between the two times, the lower one the rival's own time.
    m_firstPosition->RefreshPlayerDeltaTime(race->RaceDuration, record->Time);
    m_secondPosition->ReceiveDelayedOpponentFinishingRecord(record->Time, race->RivalAICarSprite);
}

// Brings every counter on the page to its end value. The sound started in OnHasTransitionedIn is
// stopped first, as it would otherwise go on over numbers that stand still. Repeated taps do no
// harm to the level bar and the smash points, which ignore a skip when nothing is running.
void ResultScreen::SkipAnim() {
    EventRouter::Route(VantorAudioEventCode::StopOneShotSound, SoundClipNames::RaceResultsScoreCounters);
    for (const Ref<RaceResultsPointsElement>& row : m_torvexPointsElementArray)
        if (row) row->SkipAnimation();
    if (m_totalPoints) m_totalPoints->Finish();
    // Cards that are hidden have nothing to finish and are passed over.
    for (const Ref<RewardItem>& card : m_raceRewardRowArray)
        if (card && card->GetNode()->IsActive()) card->FinishCounting();
    if (m_levelBar) m_levelBar->SkipAnimation();
    if (m_smashResults) m_smashResults->SkipAnimation();
}

// Who leaves before the backend's response doesn't see his prizes. After a failed request this is the only way on, and
// a line that is down holds nobody for long.
void ResultScreen::ToNextStep() {
    constexpr double kPatience = 15;  // seconds
    const bool isRematching = m_pvgRetryButtons && m_pvgRetryButtons->IsBusy();
    // Worked out afresh at each tap. With m_reportedTime at 102.5, a pending request holds the
    // player until 117.5, but if the answer comes at 105, the next tap after that gets through. A
    // tap that is too early is dropped, not remembered.
    const double earliest = m_reportedTime + (IsWaitingForResponse() ? kPatience : 0);
    if (IsLeaving() || isRematching || Clock::Time() < earliest) return;
    // A bonus is opened before the player can quit, so it isn't passed over.
    if (m_bonus)
        OpenBonusRewards(nullptr);
    else
        Quit();
}

namespace {

// Writes the outcome straight into the running race, which must therefore exist. All of it has to
// be in place before the page opens, since RefreshContent reads it then.
void WinSampleRace() {
    RaceController& race = *RaceController::Get();
    race.RaceWon = true;
    race.RacePlayerFinishPosition = 1;
    race.RaceRivalFinishPosition = 2;
    race.RaceDuration = 161.906f;
    race.OvertakesTracked = 7;
    race.OvertakingPoints = 700;
    race.DriftingDistance = 412;
    race.DriftingPoints = 1'240;
    // Adds up to 1940, the sum of the two skills set above.
    race.TotalTorvexPoints = race.OvertakingPoints + race.DriftingPoints;
    // Gives the rival a time, so that the page shows a gap: 162.748 against 161.906 is 0.842
    // seconds.
    if (race.RivalAICar)
        race.FinishingRecords.push_back({162.748f, race.RivalAICar->CarData->Guid, "", race.RivalAICar});
    Navigation::GoToScreen(ScreenNames::ResultScreen);
}

// The rival is first, so with any later position the player's card is the lower one.
void LoseSampleRace(int position) {
    RaceController& race = *RaceController::Get();
    race.RaceWon = false;
    race.RacePlayerFinishPosition = position;
    race.RaceRivalFinishPosition = 1;
    race.RaceDuration = 168.2f;
    Navigation::GoToScreen(ScreenNames::ResultScreen);
}

// It can be driven again.
void LoseSampleDuel() {
    const auto duel =
        SampleOfEvent(LiveEventType::PvG, true).If<Shared<LiveEventRacePopupData>>().value_or(nullptr);
    // Must come before LoseSampleRace, which opens the page that reads this payload. If the sample
    // holds no such race, the payload stays as it was.
    if (duel) RaceController::SetRaceEventPayload(duel->m_raceEventPayload);
    LoseSampleRace(2);
}

// Sent as the same event that a real answer brings, so the page's own handler shows the amounts.
void PaySampleRewards() {
    const auto paid = Make<RaceEventRewardBreakdown>();
    paid->cash = 18'500;
    paid->gold = 5;
    paid->xp = 240;
    EventRouter::Route(GameEventCode::RaceEnd_ReceivedRewardsBreakdown, paid);
}

void SmashSampleRace() {
    // Set before the page opens, because DescribeGoal chooses its text by this type.
    RaceController::Get()->RaceEvent->WinCondition =
        Make<RaceEventWinCondition>(RaceEventWinConditionType::SmashPoints, 100);
    WinSampleRace();
}

void CountSamplePoints() {
    const auto smash = ScreenManager::Get()->CurrentScreen()->FindInChildren<RaceResultsSmash>();
    // Replaces the points that the page took from the race. 250 passes 100 and 200 but not 300,
    // which makes two stars.
    smash->SetResults(250, {100, 200, 300});
    // Takes effect because SetResults has just started the routine. The bar stands at its end
    // value without the delay and the count.
    smash->SkipAnimation();
    PaySampleRewards();
}

// Paying is a separate step after opening, since the page subscribes to the rewards event only as
// it comes in. An earlier event would find no listener there.
const ScreenSample kResultSample({.name = ScreenNames::ResultScreen,
                                  .stage = ScreenSample::Stage::Race,
                                  .open = WinSampleRace,
                                  .then = PaySampleRewards});
// The samples that follow share the screen's name and are told apart by their variant. Here the
// player comes fourth.
const ScreenSample kLostSample({.name = ScreenNames::ResultScreen,
                                .variant = "lost",
                                .stage = ScreenSample::Stage::Race,
                                .open = [] { LoseSampleRace(4); },
                                .then = PaySampleRewards});
const ScreenSample kGhostSample({.name = ScreenNames::ResultScreen,
                                 .variant = "ghost",
                                 .stage = ScreenSample::Stage::Race,
                                 .open = LoseSampleDuel,
                                 .then = PaySampleRewards});
const ScreenSample kSmashSample({.name = ScreenNames::ResultScreen,
                                 .variant = "smash",
                                 .stage = ScreenSample::Stage::Race,
                                 .open = SmashSampleRace,
                                 .then = CountSamplePoints});

}  // namespace

}  // namespace torvex::game
