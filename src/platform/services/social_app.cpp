#include "platform/services/social_app.h"

namespace torvex::game {

DESCRIBE(SocialApp, Component) {}

Routine SocialApp::AnswerSignIn(Completion done) {
    co_await NextFrame();
    m_isSignedIn = Account.has_value();
    done(m_isSignedIn ? "" : "there is no account on this device");
}

}  // namespace torvex::game
