// A tier's last boss asks for one more race, which is hard without super boost. He dares the player, the fixer
// explains, and the boost is for sale. Who owns it tries again for free.
#pragma once

#include "game/data/races/boss_database.h"
#include "game/popups/confirmation_popup_data.h"
#include "ui/results/result_screen_base.h"
#include "ui/shop/store_purchase.h"

namespace torvex::game {

class CarSelectElement;

// Opens the popup below for the last boss of the race's tier.
void OfferSuperBoost(const RaceEventPayload& race);

// A backdrop for the dialogs.
class SuperBoostScreen : public ResultScreenBase {
    REGISTERED(SuperBoostScreen)
public:
    void OnHasTransitionedIn() override;

protected:
    void OnRaceRefused() override { GoToHub(); }

private:
    void ShowSuperBoost();
    void Explain();
    void Offer();
    void OfferFreeRetry(const BossData& boss);
    // Any way of closing the dialog leads on.
    void Speak(const Shared<ConfirmationPopupData>& words, PopupNames popup,
               void (SuperBoostScreen::*then)());
};

struct SuperBoostRaceIAPPopupData : VantorPopupData {
    REGISTERED(SuperBoostRaceIAPPopupData)
public:
    SuperBoostRaceIAPPopupData() = default;
    SuperBoostRaceIAPPopupData(Shared<game::RaceEventPayload> race, Shared<game::BossData> boss)
        : VantorPopupData(LocalisationKeys::None, LocalisationKeys::None),
          RaceEventPayload(std::move(race)),
          BossData(std::move(boss)) {}

    Shared<game::RaceEventPayload> RaceEventPayload;
    Shared<game::BossData> BossData;
};

// The boss, the car that he stakes, and the price of the boost. The player buys it, races without it, or leaves.
class SuperBoostRaceIAPPopup : public IAPPopupBase<SuperBoostRaceIAPPopupData> {
    REGISTERED(SuperBoostRaceIAPPopup)
public:
    using Data = SuperBoostRaceIAPPopupData;

    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnBackButton() override;  // the boss waits on the map

    // ---- presses
    void BuyIAP();
    void DeclineIAP();
    void ConfirmDeclineIAP();
    void CancelDeclineIAP() { SetActive(m_declinePanel, false); }

private:
    void UpdateStoreItems(bool isStoreAvailable) override;
    void OnIAPPurchaseComplete(const std::string& productId) override;
    void OnIAPPurchaseRestored(const std::string& productId) override { OnIAPPurchaseComplete(productId); }
    void IAPBlockerPopupClosed() override;
    void OnUserTierChanged();
    void ShowRewardCar(const RaceEventData& race);
    std::string ProductId() const;  // empty without one
    bool OwnsSuperBoost() const;
    bool HasSecondChance() const;  // the race may be tried as the player is
    void GoToRace();

    Ref<CarSelectElement> m_carSelectElement;
    Ref<Label> m_title, m_price, m_declineText;
    Ref<Image> m_bossThumbnail;
    Ref<Control> m_buyButton;
    Ref<Node> m_difficultyText, m_noThanksText;  // one of them is shown
    Ref<Node> m_declinePanel;                    // asks once more
};

}  // namespace torvex::game
