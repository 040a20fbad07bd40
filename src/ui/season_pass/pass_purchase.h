// What follows when a paid season pass was bought, from whatever screen.
#pragma once

#include "engine/uikit/screens/blurred_background.h"
#include "ui/season_pass/pass_prizes.h"

namespace torvex::game {

std::string PassPriceOf(const char* productId, bool isStoreAvailable);

// False for a product that isn't a pass.
bool CelebratePassPurchase(const std::string& productId);

// For developers: opens the paid pass without a payment. What a purchase shows follows, and the popup that sells closes.
Routine DebugSetProRoutine(Ref<VantorScreenBase> popup, bool isVeteran, bool isVeteranUpgrade);

void SampleProPass();  // as if it were bought, on this device only

// The pro pass is the player's, and its prizes of all levels so far wait.
class TorvexPassProPassUnlockedPopup : public BlurredPopupBase<VantorPopupData> {
    REGISTERED(TorvexPassProPassUnlockedPopup)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;
    void OnHasTransitionedOut() override;
    void OnBackButton() override { OnCollectPressed(); }
    void OnCollectPressed();

private:
    Ref<PassPrizeScrollRect> m_prizeScrollRect;
    PassPrizes m_received;
};

// The same when nothing waits yet.
class TorvexPassProPassLevelOneUnlockedPopup : public BlurredPopupBase<VantorPopupData> {
    REGISTERED(TorvexPassProPassLevelOneUnlockedPopup)
public:
    void OnHasTransitionedIn() override;
};

}  // namespace torvex::game
