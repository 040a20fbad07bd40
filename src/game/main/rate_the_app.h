// When the game asks for a rating in the app store.
#pragma once

#include "core/prelude.h"

namespace torvex::game {

struct RateTheApp {
    static constexpr int MaxViews = 1;

    // Once three bosses of the first tier are beaten. Each yes is counted.
    static bool ShouldAskForAppRating();
    static void DoAskForAppRating();   // opens the game's page in the store
    static std::string AppStoreURL();  // from the content's "AppStore"; empty without one
};

}  // namespace torvex::game
