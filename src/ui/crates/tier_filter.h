// A column of tiers to choose from. A tap routes TierSelected; tiers that the player hasn't reached are locked.
#pragma once

#include "engine/uikit/image.h"

namespace torvex::game {

class CrateTierFilterButton : public Component {
    REGISTERED(CrateTierFilterButton)
public:
    void Init(int32_t tier, int32_t selectedTier, std::function<void(int32_t)> clickCallback);
    void Select(bool isSelected);
    void OnButtonClicked();

private:
    Ref<Image> m_tierImage;
    Ref<Node> m_selectedImage, m_lockedImage;
    int32_t m_tier = 0;
    std::function<void(int32_t)> m_clickCallback;
};

class CrateFilterElement : public Component {
    REGISTERED(CrateFilterElement)
public:
    void Init(int32_t selectedTier);  // nothing for a tier that the player hasn't reached
    void OnButtonClicked(int32_t tier);
    void SetTierArrow();

private:
    Ref<CrateTierFilterButton> ButtonOf(int32_t tier) const;
    Routine PlaceArrowAfterLayout();

    Ref<Node> m_tiersParent, m_tierArrow;
    std::string m_tierButtonPrefab;  // the template of a button
    std::vector<Ref<CrateTierFilterButton>> m_tierButtons;
    int32_t m_selectedTier = 0;
};

}  // namespace torvex::game
