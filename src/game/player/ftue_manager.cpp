/*
 * Keeps one progress record per tutorial story and moves it forward, locally and through the
 * backend. Starting or completing a step sends a request, changes the held record and routes an
 * event without waiting; the answer later replaces that record, after a merge that keeps the
 * further step of the two. A full list from the backend replaces all records, and then the race
 * lessons and the road tier are checked against it, which may start or complete more steps.
 * Completed steps also come back as events, to close the overlays that explained them.
 */
#include "game/player/ftue_manager.h"

#include "core/events/game_event_codes.h"
#include "engine/uikit/screens/names.h"
#include "game/base/analytics.h"
#include "game/base/request.h"
#include "game/data/api/tutorial.h"
#include "game/data/tutorial.h"
#include "game/data/wire/economy.h"
#include "game/player/race_lessons.h"
#include "game/player/user_tier_manager.h"
#include "platform/device/vantor_core.h"

namespace torvex::game {

DESCRIBE(FTUEManager, EventSubscriber) {}

void FTUEManager::Subscribe() {
    SubscribeTo(GameEventCode::Network_ReceivedFTUEProgress, [this](const Value& payload) {
        if (const auto progress = payload.If<List<Shared<FTUEProgress>>>())
            return ReceiveFTUEProgress(*progress);
        Debug::LogWarning("FTUEManager:OnReceivedFTUEProgress - expected to receive a FTUEProgress.");
    });
    SubscribeTo(GameEventCode::FTUE_StepCompleted, &FTUEManager::OnFTUEStepCompleted);
    SubscribeTo(GameEventCode::UserTier_TierAdded, [this] { AnnounceTier(); });
    SubscribeTo(GameEventCode::UserTier_TierChanged, &FTUEManager::CompleteRaceLessons);
}

// ---------------------------------------------------------------- questions

FTUEProgress* FTUEManager::Find(FTUEStory story) const {
    // The pointer is borrowed from the list. Fetch it again after anything that may replace the
    // record, such as UpdateFTUEProgress.
    for (const Shared<FTUEProgress>& progress : m_progress)
        if (progress->ftueStory == story) return progress.Get();
    return nullptr;
}
bool FTUEManager::IsFTUEStepCompleted(FTUEStory story, FTUEStep step) const {
    const FTUEProgress* progress = Find(story);
    // Steps are compared by their order in the enum, so completing a late step counts as having
    // completed every one ordered before it. Reordering the enum would change the answers.
    return progress && progress->lastStepComplete >= step;
}
bool FTUEManager::IsFTUEStepStarted(FTUEStory story, FTUEStep step) const {
    const FTUEProgress* progress = Find(story);
    return progress && progress->lastStepStarted == step && progress->lastStepComplete < step;
}
bool FTUEManager::IsAnyFTUEStepStarted() const {
    return std::any_of(m_progress.begin(), m_progress.end(), [](const Shared<FTUEProgress>& progress) {
        // Equal values mean that the last step begun is also done, so nothing is open in this
        // story.
        if (progress->lastStepStarted == progress->lastStepComplete) return false;
        const auto lesson = std::ranges::find(kRaceLessons, progress->lastStepStarted, &RaceLesson::step);
        // A step that is no race lesson counts as soon as it is open. An open race lesson counts
        // only if it is the one that LeadingLesson gives at this moment.
        return lesson == std::end(kRaceLessons) || lesson == LeadingLesson();
    });
}
FTUEStep FTUEManager::GetLastFTUEStepStarted(FTUEStory story) const {
    const FTUEProgress* progress = Find(story);
    // Without a record the answer is SteeringTutorial, so StartFTUEStep returns at its first check
    // when asked for that very step.
    return progress ? progress->lastStepStarted : FTUEStep::SteeringTutorial;
}

// ---------------------------------------------------------------- steps

void FTUEManager::RouteStep(GameEventCode event, FTUEStory story, FTUEStep step) {
    EventRouter::Route(event, List<Value>{story, step});
}

// The game goes on at once, however long the backend takes to hear of it.
void FTUEManager::StartFTUEStep(FTUEStory story, FTUEStep step, bool isQuietRequest) {
    // A step at or before the last one started does nothing: no request, no event. AnnounceTier
    // relies on this, as it asks again whenever a tier is added or a full list arrives.
    if (GetLastFTUEStepStarted(story) >= step) return;
    const bool isOnline = VantorCore::IsInternetAvailable();
    if (isOnline) {
        const auto request = Request(Api::StartFTUEStep, {story, step}, isQuietRequest);
        // When the request couldn't be sent, the record stays as it was and no event goes out, so
        // a later call for the same step gets past the first check again.
        if (!request.WasSent()) return;
        request.OnSuccess(this, [=, this](const FTUEProgressResponse& response) {
            if (!response.ftueProgress) return;
            ReceiveStep(response.ftueProgress);
            Analytics::FTUE::StartStep(story, step);
        });
    }
    // This runs right after sending, not in the answer's handler. Offline it is the only thing
    // that happens, and the record moves on without the backend.
    FTUEProgress* progress = Find(story);
    if (progress) progress->lastStepStarted = step;
    // Online, the event goes out even when no record is held yet. Offline without a record the
    // call has no effect at all.
    if (progress || isOnline) RouteStep(GameEventCode::FTUE_StepStarted, story, step);
}

void FTUEManager::CompleteFTUEStep(FTUEStory story, FTUEStep step, std::function<void()> successCallback,
                                   bool isQuietRequest) {
    // An already completed step ends here, without a request, an event or a call of
    // successCallback.
    if (IsFTUEStepCompleted(story, step)) return;
    const bool isOnline = VantorCore::IsInternetAvailable();
    if (isOnline) {
        const auto request = Request(Api::CompleteFTUEStep, {story, step}, isQuietRequest);
        if (!request.WasSent()) return;
        request.OnSuccess(this, [=, this](const FTUEProgressResponse& response) {
            if (response.ftueProgress) {
                ReceiveStep(response.ftueProgress);
                Analytics::FTUE::CompleteStep(story, step);
            }
            // Called even when the answer lacks a record, as it stands for the end of the request
            // and not for a change of progress.
            if (successCallback) successCallback();
        });
        // A failure continues the caller's flow just as a success does. The local record isn't
        // rolled back.
        request.OnFailure(this, [successCallback](const RequestFailure&) {
            if (successCallback) successCallback();
        });
    }
    FTUEProgress* progress = Find(story);
    if (progress) {
        progress->lastStepComplete = step;
        // A step can be completed without having been started. With started at 3 and 5 completed,
        // both become 5, so the story doesn't look open; with started at 7 it stays 7.
        progress->lastStepStarted = std::max(progress->lastStepStarted, step);
    }
    if (progress || isOnline) RouteStep(GameEventCode::FTUE_StepCompleted, story, step);
    // Offline no answer will come, so the callback runs here, after the record and the event.
    if (!isOnline && successCallback) successCallback();
}

// The player may be further by now than when he asked.
void FTUEManager::ReceiveStep(const Shared<FTUEProgress>& progress) {
    // The incoming record itself is raised before it is stored. If step 6 was started locally
    // while the answer for step 5 was under way, the stored record keeps 6.
    if (const FTUEProgress* known = Find(progress->ftueStory)) {
        progress->lastStepStarted = std::max(progress->lastStepStarted, known->lastStepStarted);
        progress->lastStepComplete = std::max(progress->lastStepComplete, known->lastStepComplete);
    }
    UpdateFTUEProgress(progress);
}

// A touch on "Race" teaches nothing: the start may fail, or the game be closed.
void FTUEManager::CompleteRaceLessons() {
    // One tier of the lesson's class with a win, or with an attempt where no win is asked for, is
    // enough. Once the record holds the step, further matching tiers end at the first check of
    // CompleteFTUEStep.
    for (const RaceLesson& lesson : kRaceLessons)
        for (const Shared<UserTier>& tier : Game::UserTierManager()->GetClassUserTiers(lesson.carClass))
            if (lesson.endsWithWin ? tier->getNumRacesWon(lesson.race) > 0
                                   : tier->getNumRacesAttempted(lesson.race) > 0)
                CompleteFTUEStep(lesson.story, lesson.step);
}

void FTUEManager::AnnounceTier() {
    const int32_t tier = Game::UserTierManager()->GetCurrentTierInCarClass(CarClass::Road);
    // Tier 1 is where everybody begins, so only tier 2 and above start a step.
    if (tier > 1) StartFTUEStep(FTUEStory::Tiers, StepOfReachingTier(tier), kQuiet);
}

// What explained the step isn't needed any more.
void FTUEManager::OnFTUEStepCompleted(const Value& payload) {
    using Step = FTUEStep;
    using Overlay = OverlayNames;
    static const std::pair<std::vector<Step>, std::vector<Overlay>> kOverlays[] = {
        {{Step::FixerIntroduction}, {Overlay::FTUESteeringOverlay, Overlay::FTUEDialoguePhoneOverlay}},
        {{Step::ChooseStarterCar}, {Overlay::FTUEShopCarsFilterOverlay, Overlay::FTUEShopCarsSelectOverlay}},
        {{Step::DriftingTutorial}, {Overlay::FTUEHudOverlay}},
        {{Step::LadderIntroduction}, {Overlay::FTUEUpgradeScreenOverlay}},
        {{Step::FirstBossRaceAvailable, Step::OffRoadLadder1, Step::ItalyLadder1},
         {Overlay::FTUERacePopupOverlay, Overlay::FTUECarScreenOverlay}},
        {{Step::CarInventoryIntroduction},
         {Overlay::FTUECarScreenOverlay, Overlay::FTUEInventoryHomeScreenOverlay,
          Overlay::FTUEInventoryCarsScreenOverlay, Overlay::FTUECarDeliveryScreenOverlay}},
        {{Step::OffRoadIntroduction, Step::ItalyIntroduction},
         {Overlay::FTUERacePopupOverlay, Overlay::FTUEWorldMapScreenOverlay, Overlay::FTUECarScreenOverlay}},
        {{Step::TracksAndLapsIntroduction},
         {Overlay::FTUEDialogueTracksAndLapsOverlay, Overlay::FTUERacePopupOverlay,
          Overlay::FTUECarScreenOverlay}},
        {{Step::TracksAndLapsShopIntroduction},
         {Overlay::FTUECarScreenOverlay, Overlay::FTUEShopCarsFilterOverlay}}};
    const auto items = payload.If<List<Value>>();
    // RouteStep packs the payload as {story, step}, so the step is the second item. A payload of
    // another shape is ignored.
    const auto step = items && items->Count() >= 2 ? (*items)[1].If<FTUEStep>() : std::nullopt;
    if (!step) return;
    // Every row is searched, without stopping at the first match, so a step may be listed in
    // several rows.
    for (const auto& [steps, overlays] : kOverlays)
        if (std::find(steps.begin(), steps.end(), *step) != steps.end())
            for (const Overlay overlay : overlays)
                EventRouter::Route(VantorUIEventCode::DestroyOverlay, overlay);
}

// ---------------------------------------------------------------- progress

void FTUEManager::ReceiveFTUEProgress(const List<Shared<FTUEProgress>>& progress) {
    // The list is replaced without a merge, and before the event and the two checks below, because
    // they look up their stories in it.
    m_progress = progress;
    EventRouter::Route(GameEventCode::FTUE_ProgressChanged, m_progress);
    CompleteRaceLessons();
    AnnounceTier();  // its last race may have been reported while the game was closed
}

void FTUEManager::UpdateFTUEProgress(const Shared<FTUEProgress>& progress) {
    // Only a story that is already in the list is replaced. A null record or an unknown story
    // changes nothing.
    for (Shared<FTUEProgress>& known : m_progress)
        if (progress && known->ftueStory == progress->ftueStory) known = progress;
}

}  // namespace torvex::game
