// Watches a race that nobody plays, prints what the backend made of it, and ends the program: with 0 when the result
// is stored. "./play --headless --race NAME" runs one.
#pragma once

#include "engine/engine.h"
#include "game/data/wire/forward.h"

namespace torvex::game {

// A new player for one run, who leaves nothing behind. So a race that is run again and again never lacks fuel.
class PassingPlayer {
public:
    PassingPlayer();
    PassingPlayer(const PassingPlayer&) = delete;
    ~PassingPlayer();

private:
    std::string m_folder;
};

class RaceReport : public EventSubscriber {
    REGISTERED(RaceReport)
public:
    void OnCreate() override;
    void OnFixedUpdate() override;

protected:
    void Subscribe() override;

private:
    Routine Watch();
    void Print() const;

    bool m_isFinished = false;
    uint64_t m_fingerprint = 0;  // of where all cars stood in each step
    Shared<RaceEventRewardBreakdown> m_reward;
};

}  // namespace torvex::game
