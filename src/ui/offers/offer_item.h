// The tile of one offer: in the shop, the hub, a live event's popup, and large in the offer's own popup. It sells
// nothing; a tap opens that popup.
#pragma once

#include "engine/object/routine.h"
#include "engine/uikit/image.h"
#include "engine/uikit/label.h"
#include "game/popups/hub_popup_data.h"
#include "platform/store/iap_manager.h"

namespace torvex {
class Control;
class ParticleSystem;
}  // namespace torvex

namespace torvex::game {

class OfferItemLayout;

// How long an offer lasts, or when a lockbox opens.
class OfferStateLayout : public Component {
    REGISTERED(OfferStateLayout)
public:
    NESTED_ENUM(eOfferState, int32_t, None, Locked, Unlocked, Expired)

    void RefreshData(const Shared<Offer>& offer,
                     const Shared<OfferReceipt>& receipt);  // the receipt may be none
    void RefreshUI();
    bool RefreshTimer();  // true when the state has changed

private:
    std::string StateText() const;

    Ref<Label> m_offerStateText, m_timerText;
    Ref<Graphic> m_offerBarBackgroundImage;
    Ref<Node> m_lockImage, m_timeImage;
    bool m_shortTimer = false;  // the bare time, without words

    eOfferState m_offerState = eOfferState::None;
    Shared<Offer> m_offerData;
    Shared<OfferReceipt> m_offerReceipt;
};

class OfferItem : public Component {
    REGISTERED(OfferItem)
public:
    using Location = Analytics::Offer::Location;
    using IAP = IAPManager::IAP;
    static constexpr const char* DEFAULT_OFFER_BACKGROUND = "V2_Offer_backing_default";
    NESTED_ENUM(BackgroundType, int32_t, Panel, Small, Popup)

    // Bars for offers that show certain things side by side.
    struct CombinedTypesArray {
        REGISTERED_VALUE(CombinedTypesArray)
        std::vector<OfferForegroundImageType> CombinedTypes;
    };
    struct CombinedOfferState {
        REGISTERED_VALUE(CombinedOfferState)
        std::vector<game::OfferItem::CombinedTypesArray> CombinedTypesArray;
        Ref<game::OfferStateLayout> OfferStateLayout;
    };

    // The event is the one that the offer is sold for; both it and the store's product may be none.
    void Init(const Shared<Offer>& offer, Location location, const Shared<EventBase>& linkedEvent = nullptr,
              const Shared<IAP>& offerIAP = nullptr);
    void RefreshUI();
    void StartUpdating();  // its countdown; it ends when the tile is hidden
    void StopUpdating();
    void EnableParticles(bool enableParticles);
    void OnStoreAvailable();  // fills in the price
    void OnOpenOfferInfoClicked();

    void OnEnable() override {
        if (m_offer) StartUpdating();
    }

private:
    void RefreshInfoLayout();
    void RefreshRemaining();
    void RefreshBackgroundImage();
    std::string GetBackgroundImage() const;
    void RefreshPriceLayout();
    void RefreshClaimButton();
    void RefreshParticles();
    void RefreshOfferState();
    Ref<OfferStateLayout> StateFor(const Offer& offer) const;
    std::vector<Ref<OfferStateLayout>> AllStates() const;
    Routine UpdateTimers();

    Ref<Label> m_titleText, m_tagText, m_remainingText, m_priceText, m_keysText, m_actionStateText;
    Ref<Image> m_tagBackground, m_priceImage, m_backgroundImage, m_fittedBackgroundImage;
    BackgroundType m_backgroundType = BackgroundType::Panel;
    Ref<Node> m_priceAmountLayout;
    bool m_usePriceAsStateText = false;  // a free offer says there whether it can be opened
    Ref<OfferItemLayout> m_offerItemLayout;
    Ref<OfferStateLayout> m_offerStateLayout, m_offerStateLayoutWithDropRates;
    std::vector<CombinedOfferState> m_combinedOfferStates;
    Ref<Control> m_claimButton;
    std::vector<Ref<ParticleSystem>> m_particleSystems;
    bool m_deactivateParticlesIfFitted = true;

    Shared<Offer> m_offer;
    Shared<OfferReceipt> m_offerReceipt;
    Shared<IAP> m_offerIAP;
    Location m_offerLocation = Location::Unknown;
    Shared<EventBase> m_linkedEvent;
    RoutineHandle m_updating;
};

}  // namespace torvex::game
