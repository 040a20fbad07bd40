// The badge of somebody's club, on his photo. It stands out when it is the player's own club.
#pragma once

#include "engine/object/component.h"
#include "game/data/wire/forward.h"

namespace torvex::game {

class ClubIconElement;

class ClubMark : public Component {
    REGISTERED(ClubMark)
public:
    void Show(const Guid& clubId, const Shared<PvGClubBadge>& badge);  // hidden without a badge

private:
    Ref<ClubIconElement> m_badge;
    Ref<Node> m_sameClubPanel;
};

}  // namespace torvex::game
