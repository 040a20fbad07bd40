/*
 * Keeps the player's story progress as it arrives by event and judges from it which steps are
 * completed.
 */
#include "game/main/ftue_manager.h"

namespace torvex::game {

DESCRIBE(FTUEManager, EventSubscriber) {}

void FTUEManager::Subscribe() {
    SubscribeTo(GameEventCode::Network_ReceivedFTUEProgress, [this](const Value& payload) {
        ReceiveFTUEProgress(payload.As<List<Shared<FTUEProgress>>>());
    });
}

// Steps are compared by their order, so each step up to the last completed one counts; a story
// without an entry gives false.
bool FTUEManager::IsFTUEStepCompleted(FTUEStory story, FTUEStep step) const {
    for (const Shared<FTUEProgress>& progress : m_progress)
        if (progress->ftueStory == story) return progress->lastStepComplete >= step;
    return false;
}

void FTUEManager::ReceiveFTUEProgress(const List<Shared<FTUEProgress>>& progress) {
    m_progress = progress;
    EventRouter::Route(GameEventCode::FTUE_ProgressChanged, m_progress);
}

void FTUEManager::UpdateFTUEProgress(const Shared<FTUEProgress>& progress) {
    // DeleteProgress leaves a null list, which could not take the entry added below.
    if (!m_progress.Exists()) m_progress = List<Shared<FTUEProgress>>::New();
    for (Shared<FTUEProgress>& known : m_progress)
        if (known->ftueStory == progress->ftueStory) {
            known = progress;
            return;
        }
    m_progress.Add(progress);
}

}  // namespace torvex::game
