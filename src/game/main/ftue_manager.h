// How far the player is in the stories of the tutorial, as the backend last told.
#pragma once

#include "engine/engine.h"
#include "game/data/wire/economy.h"

namespace torvex::game {

class FTUEManager : public EventSubscriber {
    REGISTERED(FTUEManager)
public:
    // Before anything is known, none is completed or started.
    bool IsFTUEStepCompleted(FTUEStory story, FTUEStep step) const;
    bool IsFTUEStepStarted(FTUEStory story, FTUEStep step) const;
    bool IsCurrentlyInFTUEStep(FTUEStory story, FTUEStep step) const {
        return IsFTUEStepStarted(story, step) && !IsFTUEStepCompleted(story, step);
    }
    bool IsAnyFTUEStepStarted() const;  // and not completed
    FTUEStep GetLastFTUEStepStarted(FTUEStory story) const;

    // Told to the backend, or only noted here while it can't be reached. FTUE_StepStarted and FTUE_StepCompleted
    // follow when it counts. A story never goes back.
    void StartFTUEStep(FTUEStory story, FTUEStep step, bool isQuietRequest = false);
    void CompleteFTUEStep(FTUEStory story, FTUEStep step, std::function<void()> successCallback = nullptr,
                          bool isQuietRequest = false);

    void ReceiveFTUEProgress(const List<Shared<FTUEProgress>>& progress);  // of all stories
    void UpdateFTUEProgress(const Shared<FTUEProgress>& progress);         // of one
    void DeleteProgress() { m_progress = nullptr; }

protected:
    void Subscribe() override;

private:
    FTUEProgress* Find(FTUEStory story) const;
    void StartLocally(FTUEStory story, FTUEStep step);
    void CompleteLocally(FTUEStory story, FTUEStep step, const std::function<void()>& successCallback);
    void OnFTUEStepCompleted(const Value& payload);

    List<Shared<FTUEProgress>> m_progress;
};

}  // namespace torvex::game
