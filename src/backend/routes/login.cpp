// From a device to a player: registration, login, fresh tokens, and the end of an account.
#include "backend/routes.h"
#include "core/crypto.h"
#include "game/data/wire/user_tier.h"

namespace torvex::backend {
namespace {

using game::FactoryResponse;
using game::RefreshResponse;
using game::RegisterResponse;
using LoginAnswer = game::LoginResponse<game::TorvexRacingUserAppProfile>;

constexpr int64_t kStepLasts = 3600, kAccessLasts = 86'400;  // seconds

struct FactoryRequest : Record {
    REGISTERED(FactoryRequest)
public:
    std::string appId, appVersion, deviceId;
};
DESCRIBE(FactoryRequest, Record) { KEYS("appId", appId, "appVersion", appVersion, "deviceId", deviceId); }

struct RegisterRequest : Record {
    REGISTERED(RegisterRequest)
public:
    std::string locale;
};
DESCRIBE(RegisterRequest, Record) { KEYS("locale", locale); }

struct LoginRequest : Record {
    REGISTERED(LoginRequest)
public:
    std::string locale;
    std::optional<std::string> socialType, socialAccessToken;
};
DESCRIBE(LoginRequest, Record) {
    KEYS("locale", locale, "socialType", socialType, "socialAccessToken", socialAccessToken);
}

struct NoRequest : Record {
    REGISTERED(NoRequest)
};
DESCRIBE(NoRequest, Record) {}

struct DeleteUserResponse : game::BaseResponse {
    REGISTERED(DeleteUserResponse)
public:
    Guid userId;
};
DESCRIBE(DeleteUserResponse, game::BaseResponse) { KEYS("userId", userId); }

std::string Sign(const Call& call, TokenKind kind, const std::string& deviceId, const std::string& userId,
                 int64_t lasts) {
    Token token;
    token.kind = kind;
    token.deviceId = deviceId;
    token.userId = userId;
    token.expires = static_cast<int64_t>(call.Now().ToUnixSeconds()) + lasts;
    return token.Sign(call.GetKeys().server);
}

// The device id alone logs a player in, so only its hash is kept.
Shared<FactoryResponse> Factory(Call& call, const Caller&, const FactoryRequest& request) {
    if (request.deviceId.size() < 16 || request.deviceId.size() > 128) Refuse(400, "This is no device");
    const auto answer = Make<FactoryResponse>();
    answer->registrationToken =
        Sign(call, TokenKind::Register, ToHex(Sha256(request.deviceId)), "", kStepLasts);
    return answer;
}

Player NewPlayer(Call& call) {
    const auto start = [&](const char* key) { return call.GetTables().Number("NewPlayer", key); };
    Player player;
    player.id = Guid::Random();
    player.seed = RandomBytes(16);
    player.xp = start("xp");
    player.level = start("level");
    player.trophies = start("trophies");
    player.fuel = call.GetTables().Number("Fuel", "max");
    player.data->registered = call.Now();
    player.Insert(call.store);

    call.player = player;
    call.Give(Currency::Gold, start("gold"), "start");
    call.Give(Currency::Cash, start("cash"), "start");
    call.Give(Currency::BronzeKeys, start("bronzeKeys"), "start");
    call.Give(Currency::SilverKeys, start("silverKeys"), "start");
    call.Give(Currency::GoldKeys, start("goldKeys"), "start");
    call.Give(Currency::ResourceKeys, start("resourceKeys"), "start");
    call.Give(Currency::FusionKeys, start("fusionKeys"), "start");
    call.Give(Currency::CustomisationCredits, start("customisationCredits"), "start");

    const auto tier = Make<game::UserTier>();
    tier->tierIndex = static_cast<int32_t>(start("roadTier"));
    call.SaveItem("tier", "Road " + std::to_string(tier->tierIndex), *tier);
    return call.player;
}

Shared<RegisterResponse> Register(Call& call, const Caller& caller, const RegisterRequest&) {
    const std::string& device = caller.token->deviceId;
    Guid player;
    call.store.One(
        "SELECT player FROM device WHERE hash = ?", [&](const Row& row) { player = row.Id(0); },
        Blob{device});
    if (!player.IsValid()) {
        player = NewPlayer(call).id;
        call.store.Do("INSERT INTO device (hash, player) VALUES (?, ?)", Blob{device}, player);
    }
    const auto answer = Make<RegisterResponse>();
    answer->loginToken = Sign(call, TokenKind::Login, device, player.ToString(), kStepLasts);
    return answer;
}

Shared<LoginAnswer> Login(Call& call, const Caller& caller, const LoginRequest& request) {
    if (request.socialType) Refuse(409, "Sign-in with " + *request.socialType + " isn't offered here");
    PlayerData& data = *call.player.data;
    data.previousLogin = data.lastLogin;
    data.lastLogin = call.Now();

    const auto answer = Make<LoginAnswer>();
    answer->accessToken =
        Sign(call, TokenKind::Access, caller.token->deviceId, caller.token->userId, kAccessLasts);
    answer->ip = caller.address;
    return answer;
}

Shared<RefreshResponse> Refresh(Call& call, const Caller& caller, const NoRequest&) {
    const auto answer = Make<RefreshResponse>();
    answer->accessToken =
        Sign(call, TokenKind::Access, caller.token->deviceId, caller.token->userId, kAccessLasts);
    return answer;
}

// The rows of answered requests stay, or a repeated request would be done again. The device is free for a new player.
Shared<DeleteUserResponse> DeleteUser(Call& call, const NoRequest&) {
    call.player.state = PlayerState::Deleted;
    call.player.data = Make<PlayerData>();
    call.store.Do("DELETE FROM device WHERE player = ?", call.player.id);
    call.store.Do("DELETE FROM link WHERE player = ?", call.player.id);
    call.store.Do("DELETE FROM item WHERE player = ?", call.player.id);
    const auto answer = Make<DeleteUserResponse>();
    answer->userId = call.player.id;
    return answer;
}

}  // namespace

void AddLoginRoutes(Routes& routes) {
    routes.Post("reg/factory", Access::Open, Effect::Reads, &Factory);
    routes.Post("api/game/register", Access::Registering, Effect::Changes, &Register);
    routes.Post("api/game/login_v2", Access::LoggingIn, Effect::Changes, &Login);
    routes.Post("api/refresh", Access::Refreshing, Effect::Reads, &Refresh);
    routes.Post("api/game/deleteuser", &DeleteUser);
}

}  // namespace torvex::backend
