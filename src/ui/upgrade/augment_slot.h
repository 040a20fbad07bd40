// One augment slot of the shown part: locked, empty or full.
#pragma once

#include "engine/uikit/label.h"
#include "game/garage/part_upgrade.h"

namespace torvex::game {

class AugmentItem;

class UpgradeAugmentItem : public Component {
    REGISTERED(UpgradeAugmentItem)
public:
    void RefreshData(const PartUpgrade& part, const PartUpgrade::Slot& slot);
    void OnOpenSlot();

private:
    void OfferAugments(const PartUpgrade& part) const;

    Ref<Node> m_emptySlot, m_notification, m_lockedSlot, m_fullSlot;
    Ref<Label> m_unlockLevelLabel, m_effectText;
    Ref<AugmentItem> m_augment;

    CarUpgradeType m_upgradeType = CarUpgradeType::Intake;
    PartUpgrade::Slot m_slot;
};

}  // namespace torvex::game
