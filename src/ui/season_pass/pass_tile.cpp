/*
 * Fills the tile that offers a paid pass and reacts to its press. m_passType, set from outside the
 * code as a registered field, decides the product and with it the price shown. Refresh loads the
 * picture and writes both texts, while SetCostText can be called alone when only the price has to
 * change. A press never buys directly: it opens the pass popup, or a message when no pass is
 * active.
 */
#include "ui/season_pass/pass_tile.h"

#include "engine/uikit/localisation/texts.h"
#include "game/base/game.h"
#include "game/player/torvex_pass_manager.h"
#include "game/popups/message_popup_data.h"
#include "platform/store/iap_manager.h"
#include "ui/kit/widgets.h"
#include "ui/season_pass/pro_pass_popup.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

TorvexPassManager& Pass() { return *Game::TorvexPassManager(); }

}  // namespace

DESCRIBE(OfferTorvexPassButton, Component) {
    FIELDS(m_passType, m_costText, m_veteranPassDescText, m_buttonTXBackground,
           m_buttonTXBackgroundImageName);
    OPERATIONS(OnButtonPressed);
}

const char* OfferTorvexPassButton::ProductId() const {
    switch (m_passType) {
        case PassType::Pro: return TorvexPassManager::kTorvexProPassIAP;
        case PassType::Veteran: return TorvexPassManager::kTorvexVeteranPassIAP;
        case PassType::VeteranUpgrade: return TorvexPassManager::kTorvexVeteranPassUpgradeIAP;
        default: return nullptr;
    }
}

void OfferTorvexPassButton::Refresh() {
    LoadPicture(m_buttonTXBackground, m_buttonTXBackgroundImageName, ScreenImageFlags::Shop);
    // Without a current pass the number of levels is unknown, and the description stays as it is.
    if (const Shared<TXBattlePass>& pass = Pass().GetCurrentPass())
        SetText(m_veteranPassDescText, LocaliseFormat(m_passType == PassType::Veteran
                                                          ? Key::TORVEX_PASS_VETERAN_PASS_DESCRIPTION
                                                          : Key::TORVEX_PASS_VETERAN_PASS_UPGRADE_DESCRIPTION,
                                                      pass->levelsUnlockedWithVeteranPass));
    SetCostText();
}

void OfferTorvexPassButton::SetCostText() {
    // ProductId() is tested first, so no price is asked for a null id. A tile without a product
    // shows the waiting text, and a product whose price isn't known an empty one.
    SetText(m_costText, ProductId() && IAPManager::IsStoreAvailable()
                            ? IAPManager::GetIAPFormattedPrice(ProductId()).value_or("")
                            : Localise(Key::WAITING_FOR_PLAY_STORE));
}

void OfferTorvexPassButton::OnButtonPressed() {
    // Asked at the moment of the press, since the season may have ended while the tile was on
    // screen.
    if (Pass().IsPassActive())
        Navigation::OpenPopup(PopupNames::TorvexPassProPassPopup,
                              Make<TorvexPassProPassPopupData>(Analytics::TorvexPass::PurchaseSource::Store));
    else
        ShowMessage(Key::TORVEX_PASS_PRO_PASS_EXPIRED);
}

}  // namespace torvex::game
