/*
 * Fills two hub popups and keeps the hub's controls off while either is on the screen. A refresh
 * sets the texts and buttons, the way in disables the controls and the way out enables them again,
 * so the two transitions have to stay paired. The account popup also gives its link a callback,
 * which closes the popup after a successful log-in.
 */
#include "ui/hub/hub_popups.h"

#include "game/base/game.h"
#include "ui/kit/widgets.h"
#include "ui/main/destinations.h"

namespace torvex::game {

using Key = LocalisationKeys;

DESCRIBE(FacebookPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_message, m_appleRoot, m_facebookRoot);
    OPERATIONS(OnFacebookClicked, OnAppleClicked);
}
DESCRIBE(EndOfCampaignPopup, VantorScreenBase) { FIELDS(m_FTUEMessageElement); }

void FacebookPopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    if (m_message)
        m_message->SetLocalisationKey(Game::IsAppleSignInAvailable ? Key::FB_CONNECT_APPLE_BODY
                                                                   : Key::FB_CONNECT_BODY);
    SetActive(m_appleRoot, AccountLink::IsOffered(ESocialProvider::k_eApple));
    SetActive(m_facebookRoot, AccountLink::IsOffered(ESocialProvider::k_eFacebook));
    // The event goes out before the popup closes. The callback captures this, which holds because
    // the link is a member and goes together with the popup.
    m_accountLink.Setup("FacebookPopup", [this] {
        EventRouter::Route(GameUIEventCode::FacebookPopup_ServerLogInSuccess);
        Close();
    });
}

void FacebookPopup::OnWillTransitionIn() {
    BlurredPopupBase::OnWillTransitionIn();
    SetHubControlsEnabled(false);
}

void FacebookPopup::OnWillTransitionOut() {
    BlurredPopupBase::OnWillTransitionOut();
    SetHubControlsEnabled(true);
    // Done on the way out rather than in the callback, so the link is also finished when the popup
    // closes without a log-in.
    m_accountLink.Finish();
}

void EndOfCampaignPopup::RefreshContent(const Value& payload) {
    VantorPopupBase::RefreshContent(payload);
    if (m_FTUEMessageElement)
        m_FTUEMessageElement->RefreshData(Key::None,
                                          {Key::CAMPAIGN_END_DIALOGUE_1, Key::CAMPAIGN_END_DIALOGUE_2,
                                           Key::CAMPAIGN_END_DIALOGUE_3, Key::CAMPAIGN_END_DIALOGUE_4},
                                          "");
}

void EndOfCampaignPopup::OnWillTransitionIn() {
    VantorPopupBase::OnWillTransitionIn();
    SetHubControlsEnabled(false);
}

void EndOfCampaignPopup::OnWillTransitionOut() {
    VantorPopupBase::OnWillTransitionOut();
    SetHubControlsEnabled(true);
}

}  // namespace torvex::game
