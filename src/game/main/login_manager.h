// Logs the player in, and knows where the backend is. It installs the client on creation; the boot then asks for a
// login and waits for one of the outcomes.
#pragma once

#include "platform/backend/vantor_backend.h"

namespace torvex::game {

class LoginManager : public VantorSingleton<LoginManager> {
    REGISTERED(LoginManager)
public:
    NESTED_ENUM(LoginMethod, int32_t, DeviceId, GooglePlay, Facebook, Apple)

    void OnCreate() override;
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

    static std::string UserId() { return VantorBackend::Get()->UserId(); }
    // For the player to read to the support: his id and those of his linked accounts.
    static std::string GetUserIdString();
    int DataVersion() const { return m_dataVersion; }
    // Seal a race's result, together with its token; shared with the backend, never logged.
    const std::string& EncryptionKey() const { return m_encryptionKey; }
    const std::string& EncryptionVector() const { return m_encryptionVector; }

    Signal<> ServerLoginSuccess, ServerLoginFail;

private:
    Routine DoLogin();
    void OnServerLoginSuccess(bool isNewPlayer);
    void OnServerLoginFail(VantorBackend::AuthenticationError error);
    void ReadKeys();

    int32_t m_dataVersion = 1;
    std::string m_encryptionKey, m_encryptionVector;
    bool m_loginFailed = false, m_loginSucceeded = false, m_userBanned = false, m_accountDeleted = false,
         m_upgradeRequired = false, m_regionUnsupported = false;
};

}  // namespace torvex::game
