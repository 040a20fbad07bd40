// The way of every purchase for real money: a tile is pressed, the blocker starts the purchase and shows how it
// ended, and the popup or tab beneath hears of it by event.
#pragma once

#include "core/events/game_event_codes.h"
#include "engine/uikit/screens/blurred_background.h"
#include "engine/uikit/widgets/spinner_element.h"
#include "game/popups/shop_data.h"
#include "platform/store/iap_manager.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

class FrameColour;

// What a popup or tab that sells store products adds to its base.
template <class Base>
class IAPSeller : public Base {
public:
    void RefreshContent(const Value& payload) override {
        Base::RefreshContent(payload);
        SetupStore(IAPManager::IsStoreAvailable());
    }
    void OnWillTransitionIn() override {
        Base::OnWillTransitionIn();
        const auto idOf = [](const Value& payload) { return payload.If<std::string>().value_or(""); };
        this->SubscribeTo(GameEventCode::IAP_StoreAvailable, [this] { SetupStore(true); });
        this->SubscribeTo(GameEventCode::IAP_StoreUnavailable, [this] { SetupStore(false); });
        this->SubscribeTo(GameEventCode::IAP_PurchaseComplete,
                          [this, idOf](const Value& payload) { OnIAPPurchaseComplete(idOf(payload)); });
        this->SubscribeTo(GameEventCode::IAP_PurchaseRestored,
                          [this, idOf](const Value& payload) { OnIAPPurchaseRestored(idOf(payload)); });
        this->SubscribeTo(VantorUIEventCode::PopupClosed, [this](const Value& payload) {
            const auto popup = payload.If<Ref<VantorScreenBase>>();
            if (popup && *popup && (*popup)->PopupName() == PopupNames::IAPBlockerPopup)
                IAPBlockerPopupClosed();
        });
    }

protected:
    virtual void UpdateStoreItems(bool isStoreAvailable) = 0;
    virtual void StartIAPPurchase(const std::string& productId) {
        Navigation::OpenPopup(PopupNames::IAPBlockerPopup, Make<IAPBlockerPopupData>(productId));
    }
    virtual void OnIAPPurchaseComplete(const std::string& productId) = 0;  // before the backend has paid out
    virtual void OnIAPPurchaseRestored(const std::string& /*productId*/) {}
    virtual void IAPBlockerPopupClosed() {}

    Ref<Node> m_storeUnavailablePanel;  // the template StoreUnavailable

private:
    void SetupStore(bool isStoreAvailable) {
        SetActive(m_storeUnavailablePanel, !isStoreAvailable);
        UpdateStoreItems(isStoreAvailable);
    }
};

template <class T>
using IAPPopupBase = IAPSeller<BlurredPopupBase<T>>;
using ShopIAPOverlay = IAPSeller<VantorScreenBase>;

class IAPBlockerPopup : public VantorPopupBase<IAPBlockerPopupData> {
    REGISTERED(IAPBlockerPopup)
public:
    using Data = IAPBlockerPopupData;

    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;
    void OnUpdate() override;
    void OnSupportPressed();

private:
    void Dismiss(const std::string& outcome, float seconds);
    void DismissFailure(LocalisationKeys outcome);  // offers to write to the support

    Ref<Label> m_panelText;
    Ref<SpinnerElement> m_spinner;
    Ref<Node> m_supportButton;
    float m_autoDismissWait = 2;          // seconds of real time for which an outcome is shown
    std::optional<float> m_dismissTimer;  // none while it waits for the store
};

// The tile of one pack.
class StoreItem : public Component {
    REGISTERED(StoreItem)
public:
    NESTED_ENUM(Marker, int32_t, None, BestValue, MostPopular)
    using Purchase = std::function<void(const std::string& productId)>;

    // A sale pack comes with the regular pack that it replaces.
    void Init(Purchase purchase, const IAPManager::IAP& pack, Marker marker, bool isStoreAvailable,
              const Shared<IAPManager::IAP>& regularPack = nullptr);
    void OnPurchaseButton();

private:
    void ShowSale(const IAPManager::IAP& pack, const Shared<IAPManager::IAP>& regularPack);

    Ref<Control> m_button;
    Ref<Label> m_price, m_amount, m_regularAmount, m_markerLabel, m_saleMarkerLabel;
    Ref<Image> m_icon, m_itemImage;
    Ref<Node> m_regularAmountGroup, m_marker, m_saleMarker, m_christmasDecorations;
    Ref<FrameColour> m_frameColour;

    std::string m_productId;
    Purchase m_purchase;
};

// Lists the purchases that somebody had to approve, and that have gone through since.
class IAPDeferredCompletedPopup : public VantorPopupBase<VantorPopupData> {
    REGISTERED(IAPDeferredCompletedPopup)
public:
    void RefreshContent(const Value& payload) override;

private:
    Ref<Label> m_products;
};

bool IsChristmas();

}  // namespace torvex::game
