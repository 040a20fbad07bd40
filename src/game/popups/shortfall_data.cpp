/*
 * Decides what a player sees who lacks a currency: the mini shop if it is sold, otherwise a
 * message on how to win it. Show makes that choice with IsSold and takes the message from
 * HowToWin.
 */
#include "game/popups/shortfall_data.h"

#include "game/popups/message_popup_data.h"

namespace torvex::game {

DESCRIBE(OutOfFuelPopupData, VantorPopupData) {}
DESCRIBE(LiveEventPurchaseTicketsPopupData, VantorPopupData) {}
DESCRIBE(MiniShopPopupData, VantorPopupData) {}

void MiniShopPopupData::Show(Currency::Type currency, int32_t missingAmount) {
    // Returns before any shop data is made, so missingAmount plays no part for such keys.
    if (!IsSold(currency)) return ShowMessage(HowToWin(currency));
    const auto data = Make<MiniShopPopupData>();
    data->m_currency = NameOf(currency);
    data->m_missingAmount = missingAmount;
    Navigation::OpenPopup(PopupNames::MiniShopPopup, data);
}

// Names the two exceptions, so any other currency counts as sold, bronze, silver and gold keys
// included.
bool MiniShopPopupData::IsSold(Currency::Type currency) {
    return currency != Currency::Type::ResourceKey && currency != Currency::Type::FusionKey;
}

// Show gets here only with ResourceKey or FusionKey. The other kinds of key have texts too, though
// IsSold is true for them.
LocalisationKeys MiniShopPopupData::HowToWin(Currency::Type currency) {
    switch (currency) {
        case Currency::Type::BronzeKey: return Parse<LocalisationKeys>("LOOT_CRATE_BRONZE_EARN_MORE");
        case Currency::Type::SilverKey: return Parse<LocalisationKeys>("LOOT_CRATE_SILVER_EARN_MORE");
        case Currency::Type::GoldKey: return Parse<LocalisationKeys>("LOOT_CRATE_GOLD_EARN_MORE");
        case Currency::Type::ResourceKey: return LocalisationKeys::LOOT_CRATE_RESOURCE_EARN_MORE;
        case Currency::Type::FusionKey: return LocalisationKeys::LOOT_CRATE_FUSION_EARN_MORE;
        default: return LocalisationKeys::None;
    }
}

}  // namespace torvex::game
