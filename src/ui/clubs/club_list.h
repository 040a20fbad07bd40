// A club on a card, and the clubs that a search has found.
#pragma once

#include "engine/uikit/label.h"
#include "engine/uikit/lists/scroll_rect.h"
#include "game/data/wire/clubs.h"

namespace torvex {
class SpinnerElement;
}

namespace torvex::game {

class ClubIconElement;

class ClubItem : public Component {
    REGISTERED(ClubItem)
public:
    // Others see only the id of a club that is hidden, or that the player has reported.
    void RefreshData(const Shared<TXClub>& club);

private:
    Ref<Label> m_clubName, m_clubDescription;
    Ref<Node> m_clubDescriptionContainer;
    Ref<Label> m_clubMemberAmount;  // "28/30"
    Ref<ClubIconElement> m_clubIcon;
    Ref<Label> m_clubPointsText;
};

// An entry without a club stands for those that are being fetched.
class ClubListScrollRect : public VantorScrollRect {
    REGISTERED(ClubListScrollRect)
public:
    using Clubs = std::vector<Shared<TXClub>>;
    void Init(Clubs clubs);  // none is selected then
    Shared<TXClub> ClubAt(int index) const;

private:
    Clubs m_clubs;
};

class ClubListScrollRectItem : public VantorScrollerItem {
    REGISTERED(ClubListScrollRectItem)
public:
    void Select(bool isSelected, bool fromScrollRect) override;
    void OnClicked();

protected:
    void OnIndexChanged(int index) override;

private:
    void ShowSelection();

    Ref<ClubItem> m_clubItem;
    Ref<Node> m_clubItemContainer, m_loadingContainer;
    Ref<SpinnerElement> m_loadingSpinner;
    Ref<Node> m_clubPointsContainer;  // only during a season
    Ref<Image> m_background;
    Asset<Sprite> m_unselectedBackgroundSprite, m_selectedBackgroundSprite;
    std::vector<Ref<Graphic>> m_texts;
    Colour m_textUnselectedColor = Colour::kWhite, m_textSelectedColor = Colour::kWhite;
};

}  // namespace torvex::game
