/*
 * Runs three popups for augments: fitting one to a slot, taking one off another car, and selling
 * spare copies. They share no state; each works from its own payload, and looks up owned copies
 * and cars again when it needs them. Fitting passes the choice to the callback in the payload and
 * waits for the equipped event to close. Transferring routes a request event and closes at once,
 * while selling goes straight to the augments manager and closes when that calls back. Samples of
 * the three payloads stand at the end.
 */
#include "ui/upgrade/augment_popups.h"

#include "core/events/game_event_codes.h"
#include "engine/uikit/control.h"
#include "engine/uikit/localisation/texts.h"
#include "game/base/game.h"
#include "game/data/cars/car_upgrades.h"
#include "game/data/wire/economy.h"
#include "game/garage/user_car_manager.h"
#include "ui/cars/car_list.h"
#include "ui/kit/elements.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/main/destinations.h"

namespace torvex::game {

DESCRIBE(InstallAugmentPopupData, VantorPopupData) {}
DESCRIBE(AugmentPopupData, VantorPopupData) {}
DESCRIBE(InstallAugmentPopup, VantorScreenBase) { FIELDS(m_blurredImage, m_scrollRect); }
DESCRIBE(TransferAugmentPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_augment, m_carSelectScrollRect, m_confirmButton);
}
DESCRIBE(InventorySellAugmentsPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_augment, m_ownedText, m_equippedText, m_sellAmountText, m_leftArrowButton,
           m_rightArrowButton, m_sellButton, m_cash);
    OPERATIONS(OnAddItemToSell, OnRemoveItemToSell, OnSellItems);
}

// ---------------------------------------------------------------- fitting

void InstallAugmentPopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    const Shared<CarData> car = Game::UserCarManager()->SelectedUserCarData();
    if (!m_popupData || !car) return;

    std::vector<AugmentRow> rows;
    for (const auto& [maker, kinds] : Game::UserAugmentsManager()->GetValidAugments(
             m_popupData->m_carUpgradeType, car->Manufacturer, m_popupData->m_rarities)) {
        const auto augments = AugmentsList::New();
        // An inventory entry is turned into its catalogue record by GUID. One without a record is
        // skipped, so no null gets into the rows.
        for (const Shared<InventoryAugment>& kind : kinds)
            if (const auto augment = CarUpgradesDatabase::GetAugment(kind->augmentGUID))
                augments.Add(augment);
        AddDenseAugmentRows(rows, maker, augments);
    }
    // The popup equips nothing itself. The callback from the payload already knows the car and the
    // slot, see UpgradeAugmentItem::OfferAugments.
    m_scrollRect->Init(std::move(rows), m_popupData->m_equipCallback);
}

void InstallAugmentPopup::OnWillTransitionIn() {
    BlurredPopupBase::OnWillTransitionIn();
    // Choosing an augment does not close the popup, this event does. It stays open for as long as
    // no equip is reported.
    SubscribeTo(GameEventCode::UserAugment_AugmentEquipped, [this] { Close(); });
}

// ---------------------------------------------------------------- transferring

void TransferAugmentPopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    if (!m_popupData) return;
    m_augment->RefreshData(m_popupData->m_augmentData);
    RefreshCars();
}

void TransferAugmentPopup::OnWillTransitionIn() {
    BlurredPopupBase::OnWillTransitionIn();
    // The payload must hold a shared UserCar. Anything else is logged and leaves the earlier
    // choice standing.
    SubscribeTo(GameUIEventCode::CarSelected, [this](const Value& payload) {
        if (const auto car = payload.If<Shared<UserCar>>()) return Choose(*car);
        Debug::LogError("TransferAugmentPopup:OnCarSelected expected to receive a UserCar!");
    });
    // The end of a fusion builds the list again and so drops the choice: the player has to pick a
    // car once more before confirming.
    for (const GameEventCode event :
         {GameEventCode::UserCar_CarFused, GameEventCode::UserCar_CarFusionSkipped})
        SubscribeTo(event, [this] { RefreshCars(); });
}

// Lists the cars on which GetUserAugment finds this augment. The selected car is left out, because
// it is the one that receives the copy.
void TransferAugmentPopup::RefreshCars() {
    if (!m_popupData) return;
    const UpgradeAugmentsData& augment = *m_popupData->m_augmentData;
    const auto cars = UserCarManager::Cars::New();
    for (const Shared<UserCar>& car : Game::UserCarManager()->UserCars())
        if (car != Game::UserCarManager()->SelectedUserCar() &&
            Game::UserAugmentsManager()->GetUserAugment(car->userCarId, augment.carupgradetype, augment.id))
            cars.Add(car);
    m_carSelectScrollRect->Init(cars, nullptr);
    // An old index could point at a different car in the new list. The highlight and the stored
    // car are cleared together, so Confirm cannot act on a car that is no longer marked.
    m_carSelectScrollRect->SetSelectedIndex(-1);
    Choose(nullptr);
}

void TransferAugmentPopup::Choose(const Shared<UserCar>& car) {
    m_selectedCarToStealFrom = car;
    SetInteractable(m_confirmButton, car != nullptr);
}

void TransferAugmentPopup::Confirm(const Ref<Node>&) {
    // The local copy keeps the car for the whole call, even if a refresh clears the member
    // meanwhile.
    const Shared<UserCar> car = m_selectedCarToStealFrom;
    if (!car || !m_popupData) return;
    // The popup stays open here. When the fusion is then skipped, its event runs RefreshCars.
    if (AskToSkipFusion(car)) return;

    const UpgradeAugmentsData& kind = *m_popupData->m_augmentData;
    const UserAugmentsManager& augments = *Game::UserAugmentsManager();
    // The fitted copy is looked up now, not remembered from the list. If it has gone, no request
    // is sent, but the popup still closes. Listeners get the inventory entry first and the fitted
    // copy second.
    if (const Shared<UserAugment> copy =
            augments.GetUserAugment(car->userCarId, kind.carupgradetype, kind.id))
        EventRouter::Route(GameEventCode::UserAugment_RequestAugmentTransfer,
                           List<Value>{augments.GetInventoryAugment(kind.id), copy});
    Close();
}

// ---------------------------------------------------------------- selling

void InventorySellAugmentsPopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    if (!m_popupData) return;
    const auto owned = Game::UserAugmentsManager()->GetInventoryAugment(m_popupData->m_augmentData->id);
    m_augment->RefreshData(m_popupData->m_augmentData);
    SetText(m_ownedText,
            LocaliseFormat(LocalisationKeys::CAR_UPGRADE_AUGMENTS_OWNED, owned ? owned->total : 0));
    SetText(m_equippedText,
            LocaliseFormat(LocalisationKeys::CAR_UPGRADE_AUGMENTS_EQUIPPED, owned ? owned->equipped : 0));
    // Clears the count left from an earlier opening, and sets the price, the arrows and the sell
    // button along with it.
    SetAmount(0);
}

// The ids of the copies that are on no car; empty when the player has no entry for this augment.
// Callers must have checked m_popupData.
std::vector<Guid> InventorySellAugmentsPopup::SpareCopies() const {
    const auto owned = Game::UserAugmentsManager()->GetInventoryAugment(m_popupData->m_augmentData->id);
    return owned ? owned->unequippedAugments : std::vector<Guid>();
}

// All changes to the count come through here, so it stays between 0 and the number of spare
// copies. With 3 spare, a request for 4 becomes 3, shows as "003" and disables the right arrow.
// With none spare, both arrows and the sell button are disabled.
void InventorySellAugmentsPopup::SetAmount(int32_t amount) {
    if (!m_popupData) return;
    const auto spare = static_cast<int32_t>(SpareCopies().size());
    m_nItemsToSell = std::clamp(amount, 0, spare);
    SetText(m_sellAmountText, Format("{0:D3}", m_nItemsToSell));
    // Widened before the multiplication, so a large count times the price does not overflow 32
    // bits.
    m_cash->Show(Currency::Type::Cash, int64_t{m_nItemsToSell} * m_popupData->m_augmentData->cashsellprice);
    SetInteractable(m_leftArrowButton, m_nItemsToSell > 0);
    SetInteractable(m_rightArrowButton, m_nItemsToSell < spare);
    SetInteractable(m_sellButton, m_nItemsToSell > 0);
}

void InventorySellAugmentsPopup::OnSellItems() {
    if (!m_popupData) return;
    std::vector<Guid> copies = SpareCopies();
    // The spare copies were just read again and may be fewer than when the count was set: a count
    // of 3 with 2 left sells 2. Without the minimum, resize would pad the list with empty ids.
    copies.resize(std::min<size_t>(copies.size(), m_nItemsToSell));
    // The popup closes only when the manager calls back, and the captured Ref is tested because
    // the popup may be gone by then.
    Game::UserAugmentsManager()->SellAugments(m_popupData->m_augmentData->id, copies, [popup = Ref(this)] {
        if (popup) popup->Close();
    });
}

namespace {

// The first Intake augment of the given category that belongs to no maker.
Value SampleAugment(int32_t category) {
    return Make<AugmentPopupData>(
        CarUpgradesDatabase::GetAugments(CarUpgradeType::Intake, category)[Manufacturer::None].First());
}

const ScreenSample kInstall({.name = PopupNames::InstallAugmentPopup, .data = [] {
                                 const auto data = Make<InstallAugmentPopupData>();
                                 // Part and rarities keep their defaults, Intake and all. The
                                 // callback is empty, so choosing an augment in the sample changes
                                 // nothing.
                                 data->m_equipCallback = [](const InventoryAugment&) {};
                                 return data;
                             }});
const ScreenSample kTransfer({.name = PopupNames::TransferAugmentPopup,
                              .data = [] { return SampleAugment(3); }});
const ScreenSample kSell({.name = PopupNames::InventorySellAugmentsPopup,
                          .data = [] { return SampleAugment(1); }});

}  // namespace

}  // namespace torvex::game
