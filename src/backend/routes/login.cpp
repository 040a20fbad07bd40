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

struct AssociateRequest : Record {
    REGISTERED(AssociateRequest)
public:
    std::string socialType, socialAccessToken;
};
DESCRIBE(AssociateRequest, Record) { KEYS("socialType", socialType, "socialAccessToken", socialAccessToken); }

struct SignInRequest : Record {
    REGISTERED(SignInRequest)
public:
    std::string socialType, socialId;
};
DESCRIBE(SignInRequest, Record) { KEYS("socialType", socialType, "socialId", socialId); }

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
    if (kind == TokenKind::Access) {
        token.socialTypes = List<std::string>::New();
        token.socialIds = List<std::string>::New();
        const auto add = [&](const Row& link) {
            token.tokenType = "associate";
            token.socialTypes.Add(link.Text(0));
            token.socialIds.Add(link.Text(1));
        };
        call.store.Each("SELECT type, socialId FROM link WHERE player = ? ORDER BY type", add, userId);
    }
    return token.Sign(call.GetKeys().server);
}

// The sign-in of this machine stands in for all other services. Its token is the account's id with a signature.
std::string SocialToken(const Call& call, const std::string& type, const std::string& socialId) {
    if (type != "facebook" && type != "googleplay" && type != "applesignin")
        Refuse(400, "There is no such sign-in");
    return socialId + "." + ToHex(HmacSha256(call.GetKeys().server, "signin " + type + " " + socialId));
}

std::string SocialIdOf(const Call& call, const std::string& type, const std::string& token) {
    const std::string socialId = token.substr(0, token.rfind('.'));
    if (!IsEqualInConstantTime(token, SocialToken(call, type, socialId)))
        Refuse(400, "The sign-in doesn't know this token");
    return socialId;
}

Guid LinkedPlayer(Call& call, const std::string& type, const std::string& socialId) {
    Guid player;
    call.store.One(
        "SELECT player FROM link WHERE type = ? AND socialId = ?",
        [&](const Row& row) { player = row.Id(0); }, type, socialId);
    return player;
}

Shared<RefreshResponse> SignIn(Call& call, const Caller& caller, const SignInRequest& request) {
    if (!caller.address.starts_with("127.") && caller.address != "::1")
        Refuse(404, "There is no such request");
    if (request.socialId.empty() || request.socialId.size() > 64) Refuse(400, "This is no account");
    const auto answer = Make<RefreshResponse>();
    answer->accessToken = SocialToken(call, request.socialType, request.socialId);
    return answer;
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

// The device then belongs to the player of that account.
void SwitchToLinkedPlayer(Call& call, const Caller& caller, const std::string& type,
                          const std::string& token) {
    const auto linked = Player::Load(call.store, LinkedPlayer(call, type, SocialIdOf(call, type, token)));
    if (!linked) Refuse(404, "No player is linked to this account");
    if (linked->state == PlayerState::Banned) Refuse(403, "This account is banned");
    if (linked->id == call.player.id) return;
    call.player = *linked;
    call.store.Do("UPDATE device SET player = ? WHERE hash = ?", linked->id, Blob{caller.token->deviceId});
}

Shared<LoginAnswer> Login(Call& call, const Caller& caller, const LoginRequest& request) {
    if (request.socialType)
        SwitchToLinkedPlayer(call, caller, *request.socialType, OrEmpty(request.socialAccessToken));
    PlayerData& data = *call.player.data;
    data.previousLogin = data.lastLogin;
    data.lastLogin = call.Now();

    const auto answer = Make<LoginAnswer>();
    answer->accessToken =
        Sign(call, TokenKind::Access, caller.token->deviceId, call.player.id.ToString(), kAccessLasts);
    answer->ip = caller.address;
    return answer;
}

Shared<RefreshResponse> Refresh(Call& call, const Caller& caller, const NoRequest&) {
    const auto answer = Make<RefreshResponse>();
    answer->accessToken =
        Sign(call, TokenKind::Access, caller.token->deviceId, caller.token->userId, kAccessLasts);
    return answer;
}

// A player has one account of each service; a new one takes the place of the old.
Shared<RefreshResponse> Associate(Call& call, const Caller& caller, const AssociateRequest& request) {
    const std::string socialId = SocialIdOf(call, request.socialType, request.socialAccessToken);
    const Guid linked = LinkedPlayer(call, request.socialType, socialId);
    if (linked.IsValid() && linked != call.player.id) Refuse(400, "Social mapping already exists");
    call.store.Do("DELETE FROM link WHERE player = ? AND type = ?", call.player.id, request.socialType);
    call.store.Do("INSERT INTO link (type, socialId, player) VALUES (?, ?, ?)", request.socialType, socialId,
                  call.player.id);
    return Refresh(call, caller, {});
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
    routes.Post("signin/token", Access::Open, Effect::Reads, &SignIn);
    routes.Post("api/game/associate", Access::Player, Effect::Changes, &Associate);
    routes.Post("api/game/deleteuser", &DeleteUser);
}

}  // namespace torvex::backend
