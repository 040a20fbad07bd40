// The app of another service on this device, as far as the game talks to it. This machine has none: a sign-in fails in
// the next frame unless somebody has put an account on the device.
#pragma once

#include "engine/engine.h"
#include "engine/render/texture.h"

namespace torvex::game {

struct DeviceAccount {
    std::string SocialID, AccessToken, Name;
    Shared<Texture> Picture;
};

class SocialApp : public Component {
    REGISTERED(SocialApp)
public:
    using Completion = std::function<void(const std::string& error)>;  // an empty error: it worked

    std::optional<DeviceAccount> Account;

    bool IsSignedIn() const { return m_isSignedIn; }
    void SignIn(Completion done) { Start(AnswerSignIn(std::move(done))); }
    void SignOut() { m_isSignedIn = false; }

private:
    Routine AnswerSignIn(Completion done);

    bool m_isSignedIn = false;
};

}  // namespace torvex::game
