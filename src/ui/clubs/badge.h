// A club's badge: a symbol on a ground, each in its own colour. Template: ClubBadge, which takes any square size.
#pragma once

#include "engine/uikit/group.h"
#include "engine/uikit/image.h"
#include "game/clubs/user_club.h"
#include "game/data/wire/forward.h"

namespace torvex::game {

class ClubIconElement : public Component {
    REGISTERED(ClubIconElement)
public:
    // None changes nothing, nor does a badge without names.
    void RefreshData(const Shared<TXClub>& club);
    void RefreshData(const Shared<PvGClubBadge>& badge);
    void RefreshData(const Shared<ClubIcon>& icon);
    void SetAlpha(float alpha);
    std::string AddImageSizeName(const std::string& name) const;

private:
    Ref<CanvasGroup> m_canvasGroup;
    Ref<Image> m_clubIconBackgroundImage, m_clubIconImage;
    Ref<Image> m_clubOutlineImage;    // the symbol's dark edge, below it
    bool m_showPanelVersion = false;  // the large pictures
};

}  // namespace torvex::game
