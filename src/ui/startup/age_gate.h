// Asks for the player's age band, once, before the game boots.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

// 0 to 12, 13 to 15, 16 to 17, and 18 or older.
ENUM(AgeGroup, int32_t, None = -1, AgeGroup0, AgeGroup1, AgeGroup2, AgeGroup3)

class BasicAgeGateStrategy : public Component {
    REGISTERED(BasicAgeGateStrategy)
public:
    void Show() { GetNode()->SetActive(true); }
    bool HasSelectedAge() const { return m_ageGroup != AgeGroup::None; }
    AgeGroup GetAgeGroup() const { return m_ageGroup; }

    void AgeGroup0Selected() { Select(AgeGroup::AgeGroup0); }
    void AgeGroup1Selected() { Select(AgeGroup::AgeGroup1); }
    void AgeGroup2Selected() { Select(AgeGroup::AgeGroup2); }
    void AgeGroup3Selected() { Select(AgeGroup::AgeGroup3); }

private:
    void Select(AgeGroup ageGroup) {
        m_ageGroup = ageGroup;
        GetNode()->SetActive(false);
    }

    AgeGroup m_ageGroup = AgeGroup::None;
};

}  // namespace torvex::game
