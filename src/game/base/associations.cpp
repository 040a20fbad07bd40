// Accounts of other services that are linked to the player, and their pictures.
#include "game/base/login_manager.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

using enum ESocialProvider;

// Links accounts of social providers to the player's backend account and keeps each linked
// account's ID in the player preferences, under the provider's name followed by "Id". DoAssociate
// obtains an access token, through a social login if the caller gave none, and passes it to the
// backend. OnAssociateSuccess and OnAssociateFail take the outcome; success stores the ID and may
// change the server login method before it is announced. IsAssociated and HasAssociationID later
// read that stored ID.
std::string KeyOf(ESocialProvider provider) { return NameOf(provider) + "Id"; }

}  // namespace

// Needs both the backend's word and a stored ID that isn't empty. HasAssociationID is looser: it
// asks only whether the key exists.
bool LoginManager::IsAssociated(ESocialProvider provider) {
    return VantorBackend::Get()->IsAssociated() && !VantorPlayerPrefs::GetString(KeyOf(provider)).empty();
}

void LoginManager::Associate(ESocialProvider provider, std::optional<std::string> accessToken) {
    Start(DoAssociate(provider, std::move(accessToken)));
}

Routine LoginManager::DoAssociate(ESocialProvider provider, std::optional<std::string> accessToken) {
    if (!accessToken) {
        co_await SocialLogin(provider);
        // A login that ended without success stops here, so the backend is never called without a
        // token.
        if (!VantorSocial_New::Get()->IsLoggedIn(provider)) co_return;
        accessToken = VantorSocial_New::Get()->AccessToken(provider);
    }
    Log("Associating " + NameOf(provider));
    const Ref<VantorBackend> backend = VantorBackend::Get();
    if (provider == k_eApple) backend->AssociateApple(*accessToken, true);
    if (provider == k_eGooglePlayGameServices) backend->AssociatePlayGameServices(*accessToken, true);
    if (provider == k_eFacebook) backend->AssociateFacebook(*accessToken, true);
}

void LoginManager::OnAssociateSuccess(ESocialProvider provider, const JsonObject& response) {
    Log("Associate succeeded for " + NameOf(provider));
    // Comes before AssociateSuccess, so whoever handles that already finds the new ID and login
    // method.
    RememberAccount(provider);
    AssociateSuccess(provider, response);
}

void LoginManager::RememberAccount(ESocialProvider provider) {
    StoreAssociationID(provider);
    // Facebook replaces whatever login method was set, while the others only replace DeviceId.
    // Linking Facebook and then Apple therefore leaves Facebook; linking Apple and then Facebook
    // ends with Facebook too.
    if (provider == k_eFacebook)
        SetServerLoginMethod(LoginMethod::Facebook);
    else if (ServerLoginMethod() == LoginMethod::DeviceId)
        SetServerLoginMethod(provider == k_eApple ? LoginMethod::Apple : LoginMethod::GooglePlay);
}

void LoginManager::LogInAsOwnerOf(ESocialProvider provider) {
    Log("Logging in as the owner of the account of " + NameOf(provider));
    RememberAccount(provider);
    VantorBackend::Get()->Client().LogInWithSocial(provider, VantorSocial_New::Get()->AccessToken(provider));
}

void LoginManager::OnAssociateFail(ESocialProvider provider, VantorBackend::AssociationError error) {
    Log("Associate failed for " + NameOf(provider) + " because: " + NameOf(error));
    AssociateFail(provider, error);
}

void LoginManager::StoreAssociationID(ESocialProvider provider) {
    const Shared<VantorSocial_New::User> user = VantorSocial_New::Get()->PlayerUser(provider);
    // Without a user or an ID, an ID stored earlier stays as it was.
    if (!user || user->SocialID.empty()) return;
    Log("Stored association ID " + user->SocialID + " for " + NameOf(provider));
    VantorPlayerPrefs::SetString(KeyOf(provider), user->SocialID);
}

void LoginManager::ClearAssociationID(ESocialProvider provider) {
    if (!HasAssociationID(provider)) return;
    Log("Cleared association ID " + VantorPlayerPrefs::GetString(KeyOf(provider)) + " for " +
        NameOf(provider));
    VantorPlayerPrefs::DeleteKey(KeyOf(provider));
}

bool LoginManager::HasAssociationID(ESocialProvider provider) {
    return VantorPlayerPrefs::HasKey(KeyOf(provider));
}

// Builds a text such as "42 (FB: 7)" for user 42 with only Facebook account 7 linked. Accounts
// that aren't linked are left out.
std::string LoginManager::GetUserIdString() {
    const auto orNone = [](const std::string& id) { return id.empty() ? "N/A" : id; };
    // IsAssociated below uses the backend, so a missing one has to end the method here.
    if (!VantorBackend::Exists()) return orNone("");
    std::string text = orNone(UserId());
    constexpr std::pair<ESocialProvider, const char*> kAccounts[] = {
        {k_eFacebook, "FB"}, {k_eGooglePlayGameServices, "GP"}, {k_eApple, "AP"}};
    for (const auto& [provider, name] : kAccounts)
        if (IsAssociated(provider))
            text +=
                Format(" ({0}: {1})", name, orNone(VantorBackend::Get()->GetAssociationSocialId(provider)));
    return text;
}

void LoginManager::FetchFacebookProfilePicture(const std::string& id,
                                               VantorSocial_New::PictureCallback done) {
    // A cached entry that holds no picture counts as unknown, so such an ID is fetched again.
    const Shared<Texture> known = m_profilePicCache.TryGetValue(id).value_or(nullptr);
    if (id.empty() || known) {
        if (done) done(known);
        return;
    }
    // Holds copies of the ID and the callback, because the picture can come after this method has
    // returned.
    const auto finish = [this, id, done](const Shared<Texture>& picture) {
        if (!picture) Log("No profile picture came for " + id);
        if (done) done(picture);
        m_profilePicCache.Add(id, picture);
    };
    Start(VantorSocial_New::Get()->Facebook().FetchFBProfilePicCoroutine(id, finish));
}

}  // namespace torvex::game
