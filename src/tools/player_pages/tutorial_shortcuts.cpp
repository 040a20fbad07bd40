#include "tools/player_pages/tutorial_shortcuts.h"

#include "core/events/game_event_codes.h"
#include "game/base/game.h"
#include "game/data/api/tutorial.h"
#include "game/data/races/race_database.h"
#include "game/data/tutorial.h"
#include "game/garage/user_car_manager.h"
#include "game/player/ftue_manager.h"
#include "game/player/user_tier_manager.h"

namespace torvex::game {
namespace {

using Race = RaceEventType;

constexpr const char *kDebugStarterCarModelName = "Halden_Coupe_1_Star",
                     *kDebugTracksAndLapsCarModelName = "Cobham_Trackday_2_Star";
constexpr int kBossRacesInTier = 7;

RoutineHandle g_batch;
std::map<FTUEStory, RequestHandle> g_storyRequests;

bool HasStarterCar() {
    return Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::ChooseStarterCar);
}

void RequestStep(const Endpoint<FTUEStepRequest, FTUEProgressResponse>& endpoint, GameEventCode event,
                 FTUEStory story, FTUEStep step) {
    if (TutorialShortcuts::IsChanging(story))
        return Debug::LogWarning(
            event == GameEventCode::FTUE_StepStarted
                ? "FTUEManager:DebugNetworkStartFTUEStep - debug network start FTUE step already in progress"
                : "FTUEManager:DebugNetworkCompleteFTUEStep - debug network complete FTUE step already in "
                  "progress");
    g_storyRequests[story] =
        Request(endpoint, {story, step}, kQuiet).OnSuccess([=](FTUEProgressResponse& response) {
            if (!response.ftueProgress) return;
            Game::FTUEManager()->UpdateFTUEProgress(response.ftueProgress);
            FTUEManager::RouteStep(event, story, step);
        });
}

// ---------------------------------------------------------------- what batches are made of

Routine Complete(FTUEStory story, FTUEStep step) {
    if (story == FTUEStory::MainFTUE && step > FTUEStep::ShopIntroduction)
        co_await TutorialShortcuts::ClaimStarterCar();
    RequestStep(Api::DebugCompleteFTUEStep, GameEventCode::FTUE_StepCompleted, story, step);
    co_await Until([story] { return !TutorialShortcuts::IsChanging(story); });
}

Routine Complete(FTUEStory story) { return Complete(story, GetFirstAndLastStoryStep(story).second); }

Routine Win(Race type, CarClass carClass, int32_t tier, int races = 1) {
    Game::UserTierManager()->DebugNetworkSetTierCounters(carClass, tier, type, races, races, kQuiet);
    co_await Until(
        [=] { return !Game::UserTierManager()->DebugNetworkSetTierDataRequested(carClass, tier); });
}

Routine WinRoadRaces(int32_t tier, int bossRaces) {
    co_await Win(Race::EasyMoney, CarClass::Road, tier);
    co_await Win(Race::Ladder, CarClass::Road, tier);
    co_await Win(Race::Boss, CarClass::Road, tier, bossRaces);
}

Routine UnlockFrom(CarClass carClass, int32_t firstTier) {
    return Game::UserTierManager()->DebugUnlockMultipleTiers(carClass, firstTier,
                                                             TierDatabase::InClassTierCount(carClass));
}

Routine OpenClass(CarClass carClass, FTUEStory story) {
    co_await UnlockFrom(carClass, 1);
    co_await Win(Race::DailyClass, carClass, 1);
    co_await Complete(story);
}

// ---------------------------------------------------------------- from one goal to the next

Routine ReachFirstBoss() {
    co_await WinRoadRaces(1, 1);
    co_await Complete(FTUEStory::MainFTUE);
}

Routine ReachLiveEvents() {
    co_await Win(Race::Boss, CarClass::Road, 1, 4);
    co_await Complete(FTUEStory::TorvexPass);
}

Routine ReachOffRoad() {
    co_await Win(Race::Boss, CarClass::Road, 1);
    co_await OpenClass(CarClass::OffRoad, FTUEStory::OffRoad);
}

Routine ReachItaly() {
    co_await Win(Race::Boss, CarClass::Road, 1);
    co_await Complete(FTUEStory::Tiers, FTUEStep::CompleteTier1);
    co_await Game::UserTierManager()->DebugUnlockMultipleTiers(CarClass::Road, 2, 2);
    co_await WinRoadRaces(2, 3);
    co_await OpenClass(CarClass::Italy, FTUEStory::Italy);
}

Routine ReachLastBossRace() {
    const int32_t highest = TierDatabase::InClassTierCount(CarClass::Road);
    co_await Win(Race::Boss, CarClass::Road, 2, 4);
    co_await UnlockFrom(CarClass::Road, 3);
    for (int32_t tier = 3; tier <= highest; ++tier)
        co_await WinRoadRaces(tier, tier < highest ? kBossRacesInTier : kBossRacesInTier - 1);
    co_await Complete(FTUEStory::Tiers);
    co_await UnlockFrom(CarClass::TracksAndLaps, 1);
}

Routine ReachEndOfCampaign() {
    co_await Win(Race::Boss, CarClass::Road, TierDatabase::InClassTierCount(CarClass::Road));
    co_await Win(Race::Boss, CarClass::TracksAndLaps, 3);
    if (const Shared<CarData> car = CarDatabase::GetByModel(kDebugTracksAndLapsCarModelName)) {
        Game::UserCarManager()->DebugNetworkBuyCar(car->Guid);
        co_await Until(
            [car] { return !Game::UserCarManager()->IsWaitingForDebugNetworkBuyCarRequest(car->Guid); });
    }
    co_await Complete(FTUEStory::TracksAndLaps);
}

// ---------------------------------------------------------------- batches

Routine Skip(TutorialShortcuts::Goal goal) {
    static constexpr Routine (*kLegs[])() = {ReachFirstBoss, ReachLiveEvents,   ReachOffRoad,
                                             ReachItaly,     ReachLastBossRace, ReachEndOfCampaign};
    co_await TutorialShortcuts::ClaimStarterCar();
    if (!HasStarterCar())
        co_return Debug::LogError("The shortcut ends: the starter car could not be claimed.");
    for (size_t leg = 0; leg <= static_cast<size_t>(goal); ++leg) co_await kLegs[leg]();
    Game::AcceptTermsOfService();
    Game::QuitGame();
}

Routine UnlockRoadTiers() {
    const int32_t next = Game::UserTierManager()->GetCurrentTierInCarClass(CarClass::Road) + 1;
    co_await UnlockFrom(CarClass::Road, next);
    for (int32_t tier = next; tier <= TierDatabase::InClassTierCount(CarClass::Road); ++tier)
        co_await WinRoadRaces(tier, 1);
    Game::QuitGame();
}

Routine CompleteAll() {
    const auto response = co_await Request(Api::DebugCompleteAllFTUESteps, kQuiet);
    if (response.failure.status == RequestFailure::kNotSent) co_return;
    if (response && response->ftueProgress.Exists())
        Game::FTUEManager()->ReceiveFTUEProgress(response->ftueProgress);
    Game::QuitGame();
}

constexpr const char* kSkips[] = {
    "SkipInitialFTUE",     "SkipToLiveEventsUnlocked",  "SkipToOffRoadUnlocked",
    "SkipToItalyUnlocked", "SkipToLastBossRaceOfTierS", "SkipToTracksAndLapsUnlockedAndCampaignComplete"};

void StartBatch(const char* name, Routine batch) {
    if (g_batch.IsRunning())
        return Debug::LogWarning(
            "FTUEManager:DebugNetwork{0} - debug network batch operation already in progress{1}", name,
            name == kSkips[0] ? "" : ".");
    g_batch = Game::StartDelegateCoroutine(std::move(batch));
}

}  // namespace

bool TutorialShortcuts::IsBatchRunning() { return g_batch.IsRunning(); }
void TutorialShortcuts::SkipTo(Goal goal) { StartBatch(kSkips[static_cast<size_t>(goal)], Skip(goal)); }
void TutorialShortcuts::UnlockRemainingRoadTiers() {
    StartBatch("UnlockRemainingRoadTiers", UnlockRoadTiers());
}
void TutorialShortcuts::CompleteAllSteps() { StartBatch("CompleteAllFTUESteps", CompleteAll()); }

bool TutorialShortcuts::IsChanging(FTUEStory story) { return g_storyRequests[story].IsWaiting(); }

void TutorialShortcuts::StartStep(FTUEStory story, FTUEStep step) {
    RequestStep(Api::DebugStartFTUEStep, GameEventCode::FTUE_StepStarted, story, step);
}

void TutorialShortcuts::CompleteStep(FTUEStory story, FTUEStep step) {
    Game::StartDelegateCoroutine(Complete(story, step));
}

Routine TutorialShortcuts::ClaimStarterCar() {
    const Shared<CarData> car = CarDatabase::GetByModel(kDebugStarterCarModelName);
    if (!car || HasStarterCar()) co_return;
    const RequestHandle request = Game::FTUEManager()->ClaimFreeStarterCar(*car);
    co_await Until([request] { return !request.IsWaiting(); });
}

}  // namespace torvex::game
