#include "platform/services/social_app.h"

namespace torvex::game {

DESCRIBE(SocialApp, Component) {}

Routine SocialApp::AnswerSignIn(Completion done) {
    co_await NextFrame();
    m_isSignedIn = Account.has_value();
    done(m_isSignedIn ? "" : "there is no account on this device");
}

Routine SocialApp::AnswerCredentials(std::string socialId, Completion done) {
    co_await NextFrame();
    done(Account && Account->SocialID == socialId ? "" : "the service doesn't know this user");
}

Routine SocialApp::AnswerProfile(ProfileCallback done) {
    co_await NextFrame();
    if (!m_isSignedIn) co_return done("nobody is signed in", {});
    JsonObject profile = JsonObject::New();
    if (!LimitsDataUse && Account->Profile.Exists()) profile = Account->Profile.Clone();
    profile.Set("id", Account->SocialID);
    profile.Set("name", Account->Name);
    done("", profile);
}

Routine SocialApp::AnswerPermissions(std::vector<std::string> names, Completion done) {
    co_await NextFrame();
    if (!m_isSignedIn) co_return done("nobody is signed in");
    m_permissions.insert(names.begin(), names.end());
    done("");
}

Routine SocialApp::AnswerShare(SharedLink link, Completion done) {
    co_await NextFrame();
    if (!m_isSignedIn) co_return done("nobody is signed in");
    Feed.push_back(std::move(link));
    done("");
}

// The pictures of everybody else come with the game, since no service is behind this machine.
Routine SocialApp::FetchPicture(std::string socialId, int pixels, PictureCallback done) {
    co_await NextFrame();
    if (Account && Account->SocialID == socialId && Account->Picture) co_return done(Account->Picture);
    const std::string name = Format("portrait_{0}_{1}", socialId, pixels);
    if (Resources::PathOf(Texture::kFolder, name).empty()) co_return done(nullptr);
    Resources::LoadInBackground<Texture>(
        name, [done](const Shared<Resource>& picture) { done(picture.As<Texture>()); });
}

}  // namespace torvex::game
