/*
 * Shows one augment slot of a car part and answers a tap on it. RefreshData stores the part type
 * and a copy of the slot, which OnOpenSlot uses later, so a refresh has to come first. A tap
 * offers to remove the fitted augment, opens the popup with those that fit, or says that there are
 * none. The part is looked up again at the tap, while the slot is the stored copy.
 */
#include "ui/upgrade/augment_slot.h"

#include "core/events/game_event_codes.h"
#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/screens/navigation.h"
#include "game/base/game.h"
#include "game/data/wire/economy.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/popups/confirmation_popup_data.h"
#include "game/popups/message_popup_data.h"
#include "ui/kit/widgets.h"
#include "ui/main/destinations.h"
#include "ui/rewards/item_icons.h"
#include "ui/upgrade/augment_popups.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

// The button that leads to events is added only if a PVG or PVE event is both unlocked and active,
// so it does not send the player looking for nothing.
void SayThatNoneFits() {
    const auto message = Make<MessagePopupData>(Key::CAR_UPGRADE_NO_AUGMENTS_MESSAGE);
    if (Game::PVGEventManager()->AnyUnlockedActiveEvents() ||
        Game::PVELadderManager()->AnyUnlockedActiveEvents())
        message->m_callToActionArray = {MessagePopupData::CallToAction::FindAnEvent};
    Navigation::OpenPopup(PopupNames::MessagePopup, message);
}

}  // namespace

DESCRIBE(UpgradeAugmentItem, Component) {
    FIELDS(m_emptySlot, m_notification, m_lockedSlot, m_fullSlot, m_unlockLevelLabel, m_effectText,
           m_augment);
    OPERATIONS(OnOpenSlot);
}

void UpgradeAugmentItem::RefreshData(const PartUpgrade& part, const PartUpgrade::Slot& slot) {
    m_upgradeType = part.type;
    m_slot = slot;
    const auto augment = slot.augment ? CarUpgradesDatabase::GetAugment(slot.augment->augmentId) : nullptr;
    // Just one of the three looks is on. A fitted augment wins over the lock, and one whose id is
    // not in the catalogue counts as absent, so the slot then shows as locked or empty.
    SetActive(m_fullSlot, augment != nullptr);
    SetActive(m_lockedSlot, !augment && slot.isLocked);
    SetActive(m_emptySlot, !augment && !slot.isLocked);
    SetActive(m_notification, part.HasAugmentFor(slot));
    // Levels count from 0 and stages from 1: slot level 2 reads as stage 3.
    SetText(m_unlockLevelLabel, LocaliseFormat(Key::CAR_UPGRADE_STAGE, slot.level + 1));
    SetText(m_effectText, augment ? EffectOf(*augment) : "");
    m_augment->RefreshData(augment);
}

void UpgradeAugmentItem::OnOpenSlot() {
    const std::optional<PartUpgrade> part = PartUpgrade::OfSelectedCar(m_upgradeType);
    // Without a part of a selected car there is nothing to open. A true answer from
    // AskToSkipFusion ends the tap as well.
    if (!part || AskToSkipFusion()) return;
    if (m_slot.augment)
        AskToConfirm(
            Key::CAR_UPGRADE_REMOVE_AUGMENT, Key::CAR_UPGRADE_REMOVE_AUGMENT_DESCRIPTION,
            [augment = m_slot.augment] { Game::UserAugmentsManager()->UnequipAugment(augment); },
            Key::BUTTON_REMOVE);
    else if (part->HasAugmentFor(m_slot))
        OfferAugments(*part);
    else
        SayThatNoneFits();
}

void UpgradeAugmentItem::OfferAugments(const PartUpgrade& part) const {
    const auto data = Make<InstallAugmentPopupData>();
    data->m_carUpgradeType = part.type;
    data->m_rarities = m_slot.rarities;
    // The car id and slot number are copied, because the callback runs later, when this item may
    // have been refreshed with another slot or car.
    data->m_equipCallback = [car = part.userCar->userCarId,
                             slot = m_slot.number](const InventoryAugment& kind) {
        Game::UserAugmentsManager()->EquipAugment(car, kind, slot);
    };
    Navigation::OpenPopup(PopupNames::InstallAugmentPopup, data);
    EventRouter::Route(GameEventCode::UserAugment_EmptyUpgradeSlotOpened, m_slot.number);
}

}  // namespace torvex::game
