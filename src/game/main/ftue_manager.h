// How far the player is in the stories of the tutorial, as the backend last told.
#pragma once

#include "engine/engine.h"
#include "game/data/wire/economy.h"

namespace torvex::game {

class FTUEManager : public EventSubscriber {
    REGISTERED(FTUEManager)
public:
    bool IsFTUEStepCompleted(FTUEStory story, FTUEStep step) const;  // false before anything is known

    void ReceiveFTUEProgress(const List<Shared<FTUEProgress>>& progress);  // of all stories
    void UpdateFTUEProgress(const Shared<FTUEProgress>& progress);         // of one

protected:
    void Subscribe() override;

private:
    List<Shared<FTUEProgress>> m_progress;
};

}  // namespace torvex::game
