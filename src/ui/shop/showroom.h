// The shop's showroom: a list of cars, the chosen one in the hall, and one button for what can be done with it.
#pragma once

#include "ui/shop/store_purchase.h"

namespace torvex::game {

class Amount;
class CarAvailabilityElement;
class CarControllerAsyncLoader;
class CarSelectElement;
class CarSelectScrollRect;
class CarStatBarsElement;
struct UserCar;

// A race of the map that is won once, such as against a boss. None when no race gives the car.
Shared<RaceEventData> RaceWithPrize(const CarData& car);

class ShopCarsSelectOverlay : public ShopIAPOverlay {
    REGISTERED(ShopCarsSelectOverlay)
public:
    using Data = ShopCarsSelectData;
    NESTED_ENUM(Action, int32_t, None, AlreadyBought, LockedOffRoad, LockedItaly, LockedTracks,
                AvailableInFuture, Buy, NotPurchasable)

    static Action ActionFor(const CarData& car);
    static bool IsCarSaleIAPActive(const CarData& car);
    void SelectCar(const Shared<CarData>& car);

    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;
    void OnWillTransitionOut() override;
    void OnUpdate() override;
    void OnDestroy() override;

    // ---- presses (showroom_actions.cpp)
    void OnCarPurchase();
    void OnCarNonPurchasable();
    void OnLockedClassClicked();
    void OnBackButton() override;

protected:
    void UpdateStoreItems(bool) override { SetupElements(); }
    void StartIAPPurchase(const std::string& productId) override;
    void OnIAPPurchaseComplete(const std::string&) override {}  // the car arrives by its own event
    void IAPBlockerPopupClosed() override;

private:
    void InitList();
    void SetupElements();
    void SetupBuyButton(const CarData& car);
    void SetupClassBar(const CarData& car);
    void UpdateCountdowns();
    void ShowTutorial() const;
    void LoadCar();
    void DestroyCar();
    Routine ShowCarWhenLoaded(Shared<CarControllerAsyncLoader> loader);

    // ---- showroom_actions.cpp
    void CarPurchase();
    void OnCarBought(const UserCar& car) const;
    void OnUserCarAdded(const Value& payload);

    Ref<CarSelectScrollRect> m_carSelectScrollRect;
    Ref<Node> m_carPanel, m_backButton;
    Ref<CarSelectElement> m_carElement;
    Ref<CarStatBarsElement> m_statBars;
    Ref<CarAvailabilityElement> m_availability;
    Ref<Control> m_buyButton, m_nonPurchasableButton;
    Ref<Node> m_alreadyBoughtButton, m_availableInFutureButton, m_lockedButton, m_strikethroughContainer,
        m_saleBar;
    Ref<Amount> m_price;
    Ref<Label> m_actionText, m_strikethroughPrice, m_nonPurchasableText, m_lockedText, m_availableLabel,
        m_availableValue, m_saleTimeLabel, m_carClassText;
    Ref<Image> m_carClassBar, m_carClassIcon;

    Data::Cars m_carList;
    Shared<CarData> m_selectedCarData;
    Shared<CarControllerAsyncLoader> m_loader;  // of the one car in the hall
    RoutineHandle m_loading;
    bool m_allowedToLoad = false;  // not during transitions
    bool m_inTracksAndLapsFTUE = false;
    Action m_action = Action::None;
    bool m_showsSale = false;
    double m_nextCountdownTime = 0;  // real time
};

}  // namespace torvex::game
