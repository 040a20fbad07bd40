// What a race of a milestone event pays, as small as a row needs it: a picture and a few words.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/label.h"
#include "game/data/reward_item_data.h"
#include "ui/kit/palette.h"

namespace torvex::game {

class CustomisationItem;

class MilestoneEventRacePrizeElement : public Component {
    REGISTERED(MilestoneEventRacePrizeElement)
public:
    void RefreshData(const RewardItemData& reward);  // one that the tables don't know changes nothing

private:
    void ShowCustomisation(const RewardItemData& reward);
    void ShowResource(const RewardItemData& reward);
    void ShowCar(const RewardItemData& reward);
    void ShowAugment(const RewardItemData& reward);
    void ShowFusionCredits(const RewardItemData& reward);
    void ShowSimple(const RewardItemData& reward);
    void ShowPicture(const std::string& name);
    void ShowSprite(SpritesPalette::Key sprite, const Colour& colour);
    void ShowIcon(bool isCustomisation);
    std::string Named(const RewardItemData& reward, const std::string& name) const;

    bool m_displayAmountOnly = false;
    Ref<Image> m_icon;
    Ref<Label> m_label;
    Colour m_iconColor, m_xpColor;
    Ref<CustomisationItem> m_customisationIcon;
    Ref<Label> m_customisationLabel;
};

}  // namespace torvex::game
