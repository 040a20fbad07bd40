// What the hub tells the popups of other features.
#pragma once

#include "engine/uikit/screens/popup_base.h"
#include "game/data/wire/offers.h"
#include "game/data/wire/user_car.h"

namespace torvex::game {

struct OfferPopupData : VantorPopupData {
    REGISTERED(OfferPopupData)
public:
    OfferPopupData() = default;
    OfferPopupData(Shared<Offer> offer, bool confirmsSpending)
        : m_offer(std::move(offer)), m_confirmsSpending(confirmsSpending) {}

    Shared<Offer> m_offer;
    bool m_confirmsSpending = false;
};

struct FusionCompletePopupData : VantorPopupData {
    REGISTERED(FusionCompletePopupData)
public:
    explicit FusionCompletePopupData(Shared<UserCar> userCar = nullptr) : m_userCar(std::move(userCar)) {}

    Shared<UserCar> m_userCar;
};

}  // namespace torvex::game
