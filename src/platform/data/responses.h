// What every answer of the backend carries, and the answers of the login. Member names are the keys.
#pragma once

#include "core/registry.h"

namespace torvex::game {

// An answer that brings a token for the next step.
struct ITokenResponse {
    virtual ~ITokenResponse() = default;
    virtual std::string GetToken() const = 0;  // empty when it is missing
};

struct VantorResponse : Record {
    REGISTERED(VantorResponse)
public:
    std::optional<std::string> serverId;
    Guid requestId;
    std::optional<std::string> serverTime;  // UTC, as written
};

// The player's account, as every game of the house knows it.
struct UserAppProfile : Record {
    REGISTERED(UserAppProfile)
public:
    Guid vantorId;
    std::optional<std::string> appId;
    int32_t flags = 0;
    std::optional<std::string> socialName, region;
    std::optional<std::string> registrationDate, lastLoginDate, previousLoginDate;
};

struct FactoryResponse : VantorResponse, ITokenResponse {
    REGISTERED(FactoryResponse)
public:
    std::optional<std::string> registrationToken;
    std::string GetToken() const override { return OrEmpty(registrationToken); }
};

struct RegisterResponse : VantorResponse, ITokenResponse {
    REGISTERED(RegisterResponse)
public:
    std::optional<std::string> loginToken;
    std::string GetToken() const override { return OrEmpty(loginToken); }
};

struct RefreshResponse : VantorResponse, ITokenResponse {
    REGISTERED(RefreshResponse)
public:
    std::optional<std::string> accessToken;
    std::string GetToken() const override { return OrEmpty(accessToken); }
};

// P is the game's own profile.
template <class P>
struct LoginResponse : VantorResponse, ITokenResponse {
    REGISTERED_TEMPLATE(LoginResponse, VantorResponse,
                        KEYS("accessToken", accessToken, "user", user, "ip", ip, "regionWillSunsetAt",
                             regionWillSunsetAt))
    std::optional<std::string> accessToken;
    Shared<P> user;
    std::optional<std::string> ip;               // of the player, as the server saw it
    std::optional<DateTime> regionWillSunsetAt;  // when the player's region stops being served
    std::string GetToken() const override { return OrEmpty(accessToken); }
};

namespace Vantor::ServerResponses {

template <class P>
struct BaseResponse : VantorResponse {
    REGISTERED_TEMPLATE(BaseResponse, VantorResponse, KEYS("user", user))
    Shared<P> user;
};

}  // namespace Vantor::ServerResponses
}  // namespace torvex::game
