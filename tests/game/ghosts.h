// Opponents whose recorded drives never came.
#pragma once

#include "game/data/events/milestone_event.h"
#include "game/data/events/pvg_event.h"
#include "game/player/race_opponents.h"

namespace torvex::game {

// Makes race opponents with a car from CarDatabase and a name but no recording, so that a test can
// meet the case where there is nothing to replay.
inline Shared<PVGRaceOpponentData> GhostOf(const std::string& socialId, const std::string& name) {
    const auto ghost = Make<PVGRaceOpponentData>();
    ghost->m_car = CarDatabase::GetByModel("Halden_Coupe_1_Star");
    ghost->m_opponent = Make<PvGMatchmakeOpponent>();
    ghost->m_opponent->socialId = socialId;
    ghost->m_opponent->socialName = name;
    return ghost;
}

// Takes no id, unlike the function above: the name alone is set, in a new ghost info.
inline Shared<MilestoneEventRaceOpponentData> MilestoneGhostOf(const std::string& name) {
    const auto ghost = Make<MilestoneEventRaceOpponentData>();
    ghost->m_car = CarDatabase::GetByModel("Halden_Coupe_1_Star");
    ghost->m_ghostInfo = Make<MilestoneEventGhostInfo>();
    ghost->m_ghostInfo->socialName = name;
    return ghost;
}

}  // namespace torvex::game
