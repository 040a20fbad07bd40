// Logs the player in, by his device or an account of another service, and links such accounts. It installs the client
// on creation; the boot then asks for a login and waits for one of the outcomes.
#pragma once

#include "core/lru_cache.h"
#include "platform/backend/vantor_backend.h"
#include "platform/services/social.h"

namespace torvex::game {

class LoginManager : public VantorSingleton<LoginManager> {
    REGISTERED(LoginManager)
public:
    NESTED_ENUM(LoginMethod, int32_t, DeviceId, GooglePlay, Facebook, Apple)

    void OnCreate() override;

    // ---- the login
    void StartLogin();
    static LoginMethod ServerLoginMethod();
    static void SetServerLoginMethod(LoginMethod method);

    bool LoginSucceeded() const { return m_loginSucceeded; }
    bool LoginFailed() const { return m_loginFailed; }
    bool UserBanned() const { return m_userBanned; }
    bool AccountDeleted() const { return m_accountDeleted; }
    bool UpgradeRequired() const { return m_upgradeRequired; }
    bool RegionUnsupported() const { return m_regionUnsupported; }
    bool HasOutcome() const {
        return m_loginSucceeded || m_loginFailed || m_userBanned || m_accountDeleted || m_upgradeRequired ||
               m_regionUnsupported;
    }
    Signal<> ServerLoginSuccess, ServerLoginFail;

    static bool IsLoggedIn() { return VantorBackend::Exists() && VantorBackend::Get()->IsLoggedIn(); }
    static std::string UserId() { return VantorBackend::Get()->UserId(); }
    static std::string Host() { return VantorBackend::Get()->Client().Host(); }
    VantorBackend::HostType HostType() const { return m_hostType; }
    int DataVersion() const { return m_dataVersion; }
    // Seal a race's result, together with its token; shared with the backend, never logged.
    const std::string& EncryptionKey() const { return m_encryptionKey; }
    const std::string& EncryptionVector() const { return m_encryptionVector; }
    void TakeKeys(const std::string& key, const std::string& vector);  // of each login

    // ---- accounts of other services
    static bool IsAssociated(ESocialProvider provider);
    // Without a token the player is signed in first.
    void Associate(ESocialProvider provider, std::optional<std::string> accessToken = std::nullopt);
    // Goes on as the player whom that account belongs to. VantorBackend tells how it ends.
    void LogInAsOwnerOf(ESocialProvider provider);
    Signal<ESocialProvider, const JsonObject&> AssociateSuccess;
    Signal<ESocialProvider, VantorBackend::AssociationError> AssociateFail;
    // For the player to read to the support: his id and those of his linked accounts.
    static std::string GetUserIdString();

    // Answers once: at once when the picture is known or the id empty, else when the download ends.
    void FetchFacebookProfilePicture(const std::string& id, VantorSocial_New::PictureCallback done);
    void ClearFacebookProfilePicCache() { m_profilePicCache.Clear(); }

private:
    static void Log(const std::string& text);
    std::unique_ptr<IBackend> CreateVantorBackend(const std::string& host) const;

    Routine DoLogin();
    Routine SocialLogin(ESocialProvider provider);
    void ClearOutcome();
    static std::optional<bool> IsGooglePlayEnabled();  // none until the first sign-in has ended
    static void SetGooglePlayEnabled(bool isEnabled);
    void OnSocialLoginSuccess(ESocialProvider provider);
    void OnSocialLoginFail(ESocialProvider provider);
    void OnSocialLogout(ESocialProvider provider);
    void OnServerLoginSuccess(bool isNewPlayer);
    void OnServerLoginFail(VantorBackend::AuthenticationError error);
    void OnUserBanned();
    void OnAccountDeleted();
    void OnUpgradeRequired();
    void OnRegionUnsupported();
    void OnBackendMoved(const std::string& address);
    void OnRequestRequeued(const RequestRequeueData& data);
    void OnProcessRequestHeaders(std::map<std::string, std::string>& headers);

    Routine DoAssociate(ESocialProvider provider, std::optional<std::string> accessToken);
    void OnAssociateSuccess(ESocialProvider provider, const JsonObject& response);
    void OnAssociateFail(ESocialProvider provider, VantorBackend::AssociationError error);
    void RememberAccount(ESocialProvider provider);  // the next start logs in with it
    static void StoreAssociationID(ESocialProvider provider);
    static void ClearAssociationID(ESocialProvider provider);
    static bool HasAssociationID(ESocialProvider provider);

    VantorBackend::HostType m_hostType = VantorBackend::HostType::Prod;
    std::string m_prodHost;  // empty for the backend on this machine
    int32_t m_dataVersion = 1;
    std::string m_encryptionKey, m_encryptionVector;
    bool m_loginFailed = false, m_loginSucceeded = false, m_userBanned = false, m_accountDeleted = false,
         m_upgradeRequired = false, m_regionUnsupported = false;
    bool m_waitingForSocialLogin = false;
    LruCache<std::string, Shared<Texture>> m_profilePicCache{10};
};

}  // namespace torvex::game
