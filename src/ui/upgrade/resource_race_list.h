// The races that drop a resource, two to a row under the badge of their tier or class. A tap leads to the race.
#pragma once

#include "engine/uikit/image.h"
#include "game/entry/resource_drops.h"
#include "ui/upgrade/augment_list.h"

namespace torvex {
class Control;
}

namespace torvex::game {

std::string FormatDropChance(float one, float other);  // "12.50%", "25.00%-50.00%"

class ResourceRaceEventItem : public Component {
    REGISTERED(ResourceRaceEventItem)
public:
    void RefreshData(const ResourceDrop& drop);
    void OnEventPress();

private:
    Ref<Image> m_kindImage;
    Ref<Label> m_nameText, m_dropChanceText;
    Ref<CanvasGroup> m_face;
    Ref<Node> m_padLock;
    Ref<Control> m_eventButton;
    float m_lockedAlphaValue = 0.33f;

    Shared<RaceEventPayload> m_race;
};

class ResourceRaceEventScrollRect : public VantorScrollRect {
    REGISTERED(ResourceRaceEventScrollRect)
public:
    static constexpr size_t kEventPerDataItem = 2;

    void Init(const std::vector<ResourceDrop>& drops);  // opens on the highest tier that the player has
    const std::vector<ResourceDropGroup>& Rows() const { return m_rows; }  // one without drops is a heading
    int StartingIndex() const { return m_startingIndex; }                  // -1 for the top

private:
    std::vector<ResourceDropGroup> m_rows;
    int m_startingIndex = -1;
};

class ResourceRaceEventScrollRectItem : public HeadedScrollItem {
    REGISTERED(ResourceRaceEventScrollRectItem)
protected:
    void OnIndexChanged(int index) override;

private:
    Ref<Image> m_tierImage;
    std::vector<Ref<ResourceRaceEventItem>> m_elements;
};

}  // namespace torvex::game
