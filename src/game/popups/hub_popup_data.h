// What the hub tells the popups of other features.
#pragma once

#include "engine/uikit/screens/popup_base.h"
#include "game/base/analytics.h"
#include "game/data/wire/offers.h"
#include "game/data/wire/user_car.h"

namespace torvex::game {

struct OfferPopupData : VantorPopupData {
    REGISTERED(OfferPopupData)
public:
    using Location = Analytics::Offer::Location;

    OfferPopupData() = default;
    OfferPopupData(Shared<Offer> offer, Location location, Shared<EventBase> linkedEvent = nullptr,
                   bool requireSpendConfirmation = false)
        : m_offer(std::move(offer)),
          m_offerLocation(location),
          m_linkedEvent(std::move(linkedEvent)),
          m_requireSpendConfirmation(requireSpendConfirmation) {}

    Shared<Offer> m_offer;
    Location m_offerLocation = Location::Unknown;  // where the player met it
    Shared<EventBase> m_linkedEvent;               // for which it is sold; it may count claims by itself
    bool m_requireSpendConfirmation = false;
};

struct FusionCompletePopupData : VantorPopupData {
    REGISTERED(FusionCompletePopupData)
public:
    explicit FusionCompletePopupData(Shared<UserCar> userCar = nullptr) : m_userCar(std::move(userCar)) {}

    Shared<UserCar> m_userCar;
};

}  // namespace torvex::game
