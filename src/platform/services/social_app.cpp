/*
 * Answers as a social network would, from one account kept on this device. KeepAccount writes it
 * to a file for its service, and RestoreAccount reads it back. AnswerSignIn sets m_isSignedIn,
 * without which the profile, permission and share routines refuse. Each routine waits a frame
 * first, so its callback runs after the asking call has returned. An empty text means success, any
 * other is the reason for a failure.
 */
#include "platform/services/social_app.h"

#include "core/files.h"
#include "core/log.h"
#include "engine/store/data_folder.h"

namespace torvex::game {
namespace {

std::string FileOf(const std::string& service) { return DataFolder() + "/account-" + service; }

// Gives the resource's name, such as portrait_42_128 for id 42 and 128 pixels, or an empty text
// when there is no such picture. Callers must test for that before loading.
std::string PictureOf(const std::string& socialId, int pixels) {
    const std::string name = Format("portrait_{0}_{1}", socialId, pixels);
    return Resources::PathOf(Texture::kFolder, name).empty() ? "" : name;
}

}  // namespace

DESCRIBE(SocialApp, Component) {}

// ---------------------------------------------------------------- the account on this device

void SocialApp::KeepAccount(const std::string& service, DeviceAccount account) {
    // Picture and Profile aren't stored, so a restored account has only the portrait that
    // UseAccount may find.
    const JsonObject record{{"id", account.SocialID}, {"token", account.AccessToken}, {"name", account.Name}};
    if (!ReplaceFile(FileOf(service), ToJson(record), FileAccess::OwnerOnly))
        LogWarning("The account of " + service + " can't be stored, so it is gone at the next start");
    UseAccount(std::move(account));
}

void SocialApp::RestoreAccount(const std::string& service) {
    const std::optional<std::string> stored = ReadFile(FileOf(service));
    if (!stored) return;
    try {
        const auto record = ParseAnyJson(*stored).As<JsonObject>();
        const auto text = [&](const char* key) { return record[key].As<std::string>(); };
        // All three texts are read before UseAccount is called, so a record that fails halfway
        // leaves Account as it was.
        UseAccount({text("id"), text("token"), text("name")});
    } catch (const Error& error) {
        LogWarning("The stored account of " + service + " can't be read: " + error.what());
    }
}

void SocialApp::UseAccount(DeviceAccount account) {
    constexpr int kPixels = 128;
    // A picture that came with the account is kept; the portrait only fills a gap.
    if (const std::string own = PictureOf(account.SocialID, kPixels); !account.Picture && !own.empty())
        account.Picture = Resources::Load<Texture>(own);
    Account = std::move(account);
}

// ---------------------------------------------------------------- what the game asks for

Routine SocialApp::AnswerSignIn(Completion done) {
    co_await NextFrame();
    // Account is looked at after the wait, so one that is set in the same frame still counts.
    // Without an account an earlier sign-in ends here.
    m_isSignedIn = Account.has_value();
    done(m_isSignedIn ? "" : "there is no account on this device");
}

Routine SocialApp::AnswerCredentials(std::string socialId, Completion done) {
    co_await NextFrame();
    // Needs no sign-in, only an account with the same id.
    done(Account && Account->SocialID == socialId ? "" : "the service doesn't know this user");
}

Routine SocialApp::AnswerProfile(ProfileCallback done) {
    co_await NextFrame();
    if (!m_isSignedIn) co_return done("nobody is signed in", {});
    JsonObject profile = JsonObject::New();
    // Cloned, so that setting id and name below leaves the account's own profile unchanged. Under
    // LimitsDataUse the answer holds just these two.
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
    // The account's own picture is given as it is, whatever size was asked for.
    if (Account && Account->SocialID == socialId && Account->Picture) co_return done(Account->Picture);
    const std::string name = PictureOf(socialId, pixels);
    if (name.empty()) co_return done(nullptr);
    // Loading ends after this routine has, so the lambda takes its own copy of done.
    Resources::LoadInBackground<Texture>(
        name, [done](const Shared<Resource>& picture) { done(picture.As<Texture>()); });
}

}  // namespace torvex::game
