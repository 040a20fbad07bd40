// Two popups that only the hub's queue and the settings open.
#pragma once

#include "engine/uikit/screens/blurred_background.h"
#include "ui/settings/account_link.h"
#include "ui/tutorial/tutorial_elements.h"

namespace torvex::game {

// Invites the player to link an account, so that his cars follow him to another device.
class FacebookPopup : public BlurredPopupBase<VantorPopupData> {
    REGISTERED(FacebookPopup)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnWillTransitionOut() override;
    void OnFacebookClicked() { m_accountLink.Start(ESocialProvider::k_eFacebook); }
    void OnAppleClicked() { m_accountLink.Start(ESocialProvider::k_eApple); }

private:
    Ref<VantorText> m_message;
    Ref<Node> m_appleRoot, m_facebookRoot;
    AccountLink m_accountLink;
};

// The fixer's words once the last boss is beaten.
class EndOfCampaignPopup : public VantorPopupBase<VantorPopupData> {
    REGISTERED(EndOfCampaignPopup)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnWillTransitionOut() override;

private:
    Ref<FTUEMessageElement> m_FTUEMessageElement;
};

}  // namespace torvex::game
