// What the popups are told that sell what the player lacks for a race.
#pragma once

#include "engine/uikit/screens/popup_base.h"
#include "game/data/events/live_event.h"

namespace torvex::game {

struct OutOfFuelPopupData : VantorPopupData {
    REGISTERED(OutOfFuelPopupData)
public:
    bool ShowFillAllButton = false;
};

struct LiveEventPurchaseTicketsPopupData : VantorPopupData {
    REGISTERED(LiveEventPurchaseTicketsPopupData)
public:
    Shared<EventBase> m_event;
    Shared<EventPlayerDataBase> m_playerData;
};

struct MiniShopPopupData : VantorPopupData {
    REGISTERED(MiniShopPopupData)
public:
    static void Show(Currency::Type currency, int32_t missingAmount);

    std::string m_currency;  // "Gold"
    int32_t m_missingAmount = 0;
};

}  // namespace torvex::game
