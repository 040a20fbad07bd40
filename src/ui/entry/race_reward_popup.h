// How likely a race is to drop each upgrade resource: one part at a time.
#pragma once

#include "engine/uikit/screens/blurred_background.h"
#include "game/entry/race_entry_data.h"
#include "ui/upgrade/part_toggles.h"

namespace torvex::game {

class ResourceItem;
struct RaceEventReward;
struct UpgradeResourcesData;

class RaceRewardResourceItemElement : public Component {
    REGISTERED(RaceRewardResourceItemElement)
public:
    void RefreshData(const Shared<UpgradeResourcesData>& resource, float dropChance);  // 0 to 1
    void OnClickedResource();  // tells where else it is found

private:
    Ref<ResourceItem> m_resource;
    Ref<Label> m_dropChanceText;
    Ref<CanvasGroup> m_canvasGroup;
    float m_resourceImageAlpha = 0.3f;  // of one that the race never drops

    Shared<UpgradeResourcesData> m_resourceData;
};

class RaceRewardPopup : public BlurredPopupBase<RacePopupData> {
    REGISTERED(RaceRewardPopup)
public:
    void RefreshContent(const Value& payload) override;

private:
    void ShowPart(CarUpgradeType type);

    std::vector<Ref<UpgradeTypeInventoryToggle>> m_toggles;
    Ref<Node> m_resourceItem;  // the parent of the cells
    Ref<Label> m_eventTitle;
    Ref<Image> m_eventTier;
    Ref<Node> m_stage6OnlyInEventsText;  // while no resource of the best kind can drop

    Shared<RaceEventReward> m_reward;  // none for an unknown race
};

}  // namespace torvex::game
