/*
 * Signs the player in to Facebook, copies the profile into m_user and shares posts. LogIn leads
 * through the sign-in and the basic permissions to RequestProfile, which fills the user and only
 * then reports success. The requests answer through callbacks, and the outcomes reach the game as
 * signals of m_social. The small readers at the top turn absent or mistyped profile fields into
 * empty values, so SetupUser needs no checks of its own.
 */
#include "core/letter_case.h"
#include "engine/render/quality.h"
#include "platform/device/vantor_core.h"
#include "platform/services/social.h"

namespace torvex::game {
namespace {

// A missing key and a value of another type both give an empty text.
std::string TextIn(const JsonObject& record, const char* key) {
    const Value* value = record.Find(key);
    return value ? value->If<std::string>().value_or("") : "";
}

// Gives 0 for a missing key as well as for a value that isn't a whole number.
int32_t NumberIn(const JsonObject& record, const char* key) {
    const Value* value = record.Find(key);
    return value ? value->If<int32_t>().value_or(0) : 0;
}
// SetupUser searches the result without checking it, so an absent record has to behave like an
// empty one.
JsonObject RecordIn(const JsonObject& record, const char* key) {
    const Value* value = record.Find(key);
    return value ? value->If<JsonObject>().value_or(nullptr) : nullptr;
}

// Only this very text is female; any other one counts as male.
ESocialUserGender GenderIn(const JsonObject& record) {
    // A missing gender, or one that isn't a text, stays unknown instead of falling through to
    // male.
    const std::string gender = TextIn(record, "gender");
    if (gender.empty()) return ESocialUserGender::k_eUnknown;
    return gender == "female" ? ESocialUserGender::k_eFemale : ESocialUserGender::k_eMale;
}

// The flag may come as a boolean or as a text, so true, "true" and "True" all count; a missing one
// doesn't.
bool HasTheGame(const JsonObject& friendRecord) {
    const Value* installed = friendRecord.Find("installed");
    return installed &&
           (installed->If<bool>().value_or(false) || ToLower(TextIn(friendRecord, "installed")) == "true");
}

}  // namespace

void FacebookProvider::Initialise() {
    AddPlaceholderUser("FacebookPlayer");
    const Ref<CCPAConsent> consent = m_social.GetNode()->Add<CCPAConsent>();
    // The signal brings later decisions. One that was made before has to be passed on by hand
    // below, or it would go unnoticed in this run.
    consent->CCPAConsentUpdated.Add(&m_social, &VantorSocial_New::OnCCPADecision);
    if (CCPAConsent::HasCCPADecision()) m_social.OnCCPADecision(CCPAConsent::UserCCPADecision());
}

// ---------------------------------------------------------------- posts

void FacebookProvider::RequestPublishPermissions() {
    const std::vector<std::string>& wanted = Config().m_sFacebookPublishPermissions;
    // RequestProfile comes here after each successful login, so permissions that are already there
    // must not be asked for again.
    if (m_app->HasPermissions(wanted))
        return VantorCore::Log("VantorSocial[Facebook]: Publish permissions already granted.");
    m_app->RequestPermissions(wanted, [](const std::string& error) {
        VantorCore::Log(error.empty()
                            ? "VantorSocial[Facebook]: Publish permissions granted."
                            : "VantorSocial[Facebook]: Publish permissions denied. Error: " + error);
    });
}

// A player who has taken the permissions back must sign in anew.
void FacebookProvider::FBPost(const std::string& status) {
    if (!m_app->HasPermissions(Config().m_sFacebookBasicPermissions)) {
        // Logging out comes first, so listeners hear of the logout before they hear that the post
        // failed.
        Logout();
        return m_social.PostFail(GetProviderType());
    }
    // A cancelled post and a failed one both arrive as an error, and listeners get PostFail for
    // either.
    m_app->ShareLink({Config().m_sPostAppURL, status}, [this](const std::string& error) {
        VantorCore::Log(error.empty() ? "VantorSocial[Facebook]: Post succeeded."
                                      : "VantorSocial[Facebook]: Post failed or cancelled.");
        (error.empty() ? m_social.PostSuccess : m_social.PostFail)(GetProviderType());
    });
}

// ---------------------------------------------------------------- the login

void FacebookProvider::LogIn() {
    // A player who is already signed in gets the success signal at once, without a new request for
    // the profile.
    if (IsLoggedIn()) return m_social.NetworkLogInSuccess(GetProviderType());
    VantorCore::Log("VantorSocial[Facebook]: Logging in...");
    // The answer to the permission request is ignored: the profile is asked for either way, and
    // its result decides whether the login succeeds.
    m_app->SignIn([this](const std::string& error) {
        if (error.empty())
            return m_app->RequestPermissions(Config().m_sFacebookBasicPermissions,
                                             [this](const std::string&) { RequestProfile(); });
        VantorCore::Log("VantorSocial[Facebook]: Login failed, error: " + error);
        m_social.NetworkLogInFail(GetProviderType());
    });
}

// The login is complete with the profile: the backend links the account by its id.
void FacebookProvider::RequestProfile() {
    m_app->RequestProfile([this](const std::string& error, const JsonObject& profile) {
        if (!error.empty()) {
            VantorCore::LogError("VantorSocial[Facebook]: ERROR receiving user me data: " + error);
            // Listeners get the failure first and then the logout, which Logout signals itself.
            m_social.NetworkLogInFail(GetProviderType());
            return Logout();
        }
        // The user and the picture are set before the signal, so that its listeners already find
        // the new id and name.
        SetupUser(profile);
        UsePicture(m_app->Account->Picture);
        m_social.NetworkLogInSuccess(GetProviderType());
        // Asked only after the login is reported, so a refusal here can't turn it into a failure.
        RequestPublishPermissions();
    });
}

// Each field is overwritten even when the profile lacks it, so nothing of an earlier account
// remains. An age range with only a min of 21 gives 21 and 0.
void FacebookProvider::SetupUser(const JsonObject& profile) {
    m_user->SocialID = TextIn(profile, "id");
    m_user->Name = TextIn(profile, "name");
    m_user->Gender = GenderIn(profile);
    m_user->Locale = TextIn(profile, "locale");
    m_user->Birthday = TextIn(profile, "birthday");
    m_user->Email = TextIn(profile, "email");

    const JsonObject ages = RecordIn(profile, "age_range");
    m_user->AgeRangeMin = NumberIn(ages, "min");
    m_user->AgeRangeMax = NumberIn(ages, "max");

    // The list is built anew from the records under "data" in "friends". Entries that aren't
    // records, and friends without the game, are left out.
    m_friends.clear();
    const Value* friends = RecordIn(profile, "friends").Find("data");
    for (const Value& record : friends ? friends->If<List<Value>>().value_or(nullptr) : nullptr)
        if (const auto known = record.If<JsonObject>(); known && HasTheGame(*known))
            m_friends.push_back(TextIn(*known, "name"));
}

void FacebookProvider::Logout() {
    VantorCore::Log("VantorSocial[Facebook]: Logged out.");
    // The account is signed out and the friends are cleared before the signal, so its listeners
    // see the finished state. m_user keeps its values here.
    m_app->SignOut();
    m_friends.clear();
    m_social.NetworkLogOut(GetProviderType());
}

// The login is checked first, because the account is read only for a signed-in player.
std::string FacebookProvider::AccessToken() const { return IsLoggedIn() ? m_app->Account->AccessToken : ""; }

Routine FacebookProvider::FetchFBProfilePicCoroutine(const std::string& id,
                                                     SocialApp::PictureCallback done) const {
    // Quality levels 0 and 1 get a picture of 64 pixels, levels from 2 on one of 128.
    const int pixels = Quality::Level() < 2 ? 64 : 128;
    // An empty id stands for the test user from the settings.
    return m_app->FetchPicture(id.empty() ? Config().m_sFacebookTestUserId : id, pixels, std::move(done));
}

}  // namespace torvex::game
