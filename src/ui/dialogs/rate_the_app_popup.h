// Asks for a rating in the app store.
#pragma once

#include "engine/uikit/screens/blurred_background.h"

namespace torvex::game {

class Portrait;

struct RateTheAppPopupData : VantorPopupData {
    REGISTERED(RateTheAppPopupData)
public:
    explicit RateTheAppPopupData(std::function<void()> closeCallback = nullptr)
        : m_closeCallback(std::move(closeCallback)) {}

    // May be empty. It runs whatever the player answers, after the popup has closed and before a
    // rating is asked for.
    std::function<void()> m_closeCallback;
};

class RateTheAppPopup : public BlurredPopupBase<RateTheAppPopupData> {
    REGISTERED(RateTheAppPopup)
public:
    using Data = RateTheAppPopupData;

    void RefreshContent(const Value& payload) override;
    void OnRateTheAppPopupDismissed(bool rateTheApp);

private:
    Ref<Portrait> m_fixerImage;
    // Given to m_fixerImage at each refresh; without that portrait it has no effect.
    std::string m_fixerImageName;
};

}  // namespace torvex::game
