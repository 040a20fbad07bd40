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
    // Sells what is missing. Of keys that aren't sold it tells how they are won.
    static void Show(Currency::Type currency, int32_t missingAmount);
    static bool IsSold(Currency::Type currency);
    static LocalisationKeys HowToWin(Currency::Type currency);  // a kind of key; None for any other currency

    std::string m_currency;  // "Gold"
    int32_t m_missingAmount = 0;
};

}  // namespace torvex::game
