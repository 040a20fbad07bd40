// When the game asks for a rating in the app store.
#pragma once

#include "core/prelude.h"

namespace torvex::game {

struct RateTheApp {
    static constexpr int MaxViews = 1;
    static constexpr const char* AppStoreURL = "https://torvex-racing.example/get";

    static bool
    ShouldAskForAppRating();          // once three bosses of the first tier are beaten; each yes is counted
    static void DoAskForAppRating();  // opens the game's page in the store
};

}  // namespace torvex::game
