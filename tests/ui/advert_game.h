// The sample game with a player who watches adverts.
#pragma once

#include "platform/ads/house_adverts.h"
#include "ui/sample_game.h"

namespace torvex::game {

class AdvertGame : public SampleGame {
protected:
    static bool IsOpen(PopupNames name) { return ScreenManager::Get()->IsPopupOpen(name); }
    // Taps the button, and closes its advert after that time. One pays after 8 seconds.
    void WatchAdvert(const std::string& button, double seconds = 9) {
        ASSERT_TRUE(RunUntil([] { return VantorAds::Get()->IsRewardedVideoAvailable(); }));
        Run(1.1);  // the buttons look once a second
        Tap(button);
        Run(seconds);
        ASSERT_TRUE(First<HouseAdvertView>());
        First<HouseAdvertView>()->OnClose();
        Run(1);
    }
};

}  // namespace torvex::game
