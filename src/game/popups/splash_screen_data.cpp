#include "game/popups/splash_screen_data.h"

namespace torvex::game {

DESCRIBE(SplashScreenData, Record) { FIELDS(m_reveal, m_revealImage, m_sceneToFollow, m_requestSync); }

}  // namespace torvex::game
