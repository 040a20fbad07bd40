// The token that tells the backend who the player is: what it claims, and its sealed copy on the device.
#pragma once

#include "platform/backend/vantor_backend.h"
#include "platform/preferences/prefs.h"

namespace torvex::game {

// How far the login is; also what a token is good for.
ENUM(RESTAPIConnectionState, int32_t, Unknown, Factory, Register, Login, Refresh, Access)

const char* NameOfProvider(ESocialProvider provider);  // as the backend calls it

class LoginToken {
public:
    static constexpr const char* PrefsName = "backend";
    static constexpr const char *PrefsTokenKey = "RESTAPIToken{0}",
                                *PrefsTokenTypeKey = "RESTAPITokenType{0}";
    static constexpr const char* EmptyKeychainString = "Empty";  // a stored token that is none

    RESTAPIConnectionState tokenType = RESTAPIConnectionState::Unknown;

    bool ReadToken(BackendTypes::HostType hostType);   // from the device; false without one that gives access
    void WriteToken(BackendTypes::HostType hostType);  // only one that gives access
    bool SetToken(const std::string& text);            // false, and nothing changes, when it is none
    void Clear();                                      // on the device too
    static void DeleteTokens();                        // on the device, while no client runs

    const std::string& Text() const { return token; }
    std::string Claim(const char* name) const;  // empty when it is no text
    std::string UserId() const;
    bool IsAssociated() const { return Claim("tokenType") == "associate"; }
    bool CheckAssociation(ESocialProvider provider) const;
    std::string GetAssociationSocialId(ESocialProvider provider) const;

private:
    bool ParseToken(const std::string& text);
    std::optional<int> PlaceOfAssociation(ESocialProvider provider) const;

    std::string token;
    JsonObject tokenProperties = JsonObject::New();
    std::unique_ptr<Prefs> tokenPrefs;
};

}  // namespace torvex::game
