// One thing that a player has won, as the screens show it.
#pragma once

#include "game/data/enums.h"

namespace torvex::game {

struct RewardItemData : Record {
    RewardItemData(RewardType type, const Guid& id) : m_type(type), m_id(id) {}

    RewardType m_type;
    Guid m_id;  // of the car, augment or resource
};

}  // namespace torvex::game
