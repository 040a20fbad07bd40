// The app of another service on this device, as far as the game talks to it. This machine has none: a sign-in fails in
// the next frame unless somebody has put an account on the device, where it stays for later runs.
#pragma once

#include <set>

#include "core/json.h"
#include "engine/engine.h"
#include "engine/render/texture.h"

namespace torvex::game {

struct DeviceAccount {
    std::string SocialID, AccessToken, Name;
    Shared<Texture> Picture;
    JsonObject Profile;  // "gender", "birthday", "friends" and whatever else the service tells
};

class SocialApp : public Component {
    REGISTERED(SocialApp)
public:
    // An empty error: it worked.
    using Completion = std::function<void(const std::string& error)>;
    using ProfileCallback = std::function<void(const std::string& error, const JsonObject& profile)>;
    using PictureCallback = std::function<void(const Shared<Texture>& picture)>;

    std::optional<DeviceAccount> Account;
    // In a file that only this user of the machine can read: its token logs the player in.
    void KeepAccount(const std::string& service, DeviceAccount account);
    void RestoreAccount(const std::string& service);
    // What the game has reported, by the service's ids; achievements in percent.
    std::map<std::string, int64_t> Scores;
    std::map<std::string, float> Achievements;
    bool LimitsDataUse = false;  // the profile then holds nothing but "id" and "name"

    struct SharedLink {
        std::string Link, Caption;
    };
    std::vector<SharedLink> Feed;  // what the user has shared

    bool IsSignedIn() const { return m_isSignedIn; }
    void SignIn(Completion done) { Start(AnswerSignIn(std::move(done))); }
    // Whether the user is still signed in to the service, maybe since an earlier run.
    void CheckCredentials(std::string socialId, Completion done) {
        Start(AnswerCredentials(std::move(socialId), std::move(done)));
    }
    void SignOut() { m_isSignedIn = false; }
    // What the game may do in the user's name, by the service's names. A user who is signed in agrees.
    void RequestPermissions(std::vector<std::string> names, Completion done) {
        Start(AnswerPermissions(std::move(names), std::move(done)));
    }
    bool HasPermissions(const std::vector<std::string>& names) const {
        return std::ranges::all_of(names, [this](const auto& name) { return m_permissions.contains(name); });
    }
    void ShareLink(SharedLink link, Completion done) { Start(AnswerShare(std::move(link), std::move(done))); }
    void RequestProfile(ProfileCallback done) { Start(AnswerProfile(std::move(done))); }
    // Anybody's square picture with so many pixels on a side, or none.
    Routine FetchPicture(std::string socialId, int pixels, PictureCallback done);

private:
    void UseAccount(DeviceAccount account);
    Routine AnswerSignIn(Completion done);
    Routine AnswerCredentials(std::string socialId, Completion done);
    Routine AnswerProfile(ProfileCallback done);
    Routine AnswerPermissions(std::vector<std::string> names, Completion done);
    Routine AnswerShare(SharedLink link, Completion done);

    bool m_isSignedIn = false;
    std::set<std::string> m_permissions;  // the user gives them once, for all later sign-ins
};

}  // namespace torvex::game
