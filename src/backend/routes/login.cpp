// From a device to a player: registration, login, fresh tokens, and the end of an account.
#include "game/data/api/login.h"
#include "backend/player_rows.h"
#include "backend/routes.h"
#include "backend/rules/races.h"
#include "backend/rules/shown_text.h"
#include "backend/rules/simulated_players.h"
#include "backend/season.h"
#include "core/crypto.h"
#include "game/data/wire/user_tier.h"

namespace torvex::backend {
namespace {

using namespace game;

// Both values are added to the current Unix time in Sign. Registration and login tokens each last
// one hour, since they only lead to the next request; an access token signed at second 1,000,000
// expires at 1,086,400, a day later.
constexpr int64_t kStepLasts = 3600, kAccessLasts = 86'400;  // seconds

struct FactoryRequest {
    REGISTERED_VALUE(FactoryRequest)
    std::string appId, appVersion, deviceId;
};
DESCRIBE_VALUE(FactoryRequest) { MEMBER_KEYS(appId, appVersion, deviceId); }

struct RegisterRequest {
    REGISTERED_VALUE(RegisterRequest)
    std::string locale;
};
DESCRIBE_VALUE(RegisterRequest) { MEMBER_KEYS(locale); }

struct LoginRequest {
    REGISTERED_VALUE(LoginRequest)
    std::string locale;
    // An absent socialType means a plain login by device. Login tests only the type, so a type
    // without a token goes on as an empty token and is refused in AccountOf.
    std::optional<std::string> socialType, socialAccessToken;
};
DESCRIBE_VALUE(LoginRequest) { MEMBER_KEYS(locale, socialType, socialAccessToken); }

struct AssociateRequest {
    REGISTERED_VALUE(AssociateRequest)
    std::string socialType, socialAccessToken;
};
DESCRIBE_VALUE(AssociateRequest) { MEMBER_KEYS(socialType, socialAccessToken); }

struct SignInRequest {
    REGISTERED_VALUE(SignInRequest)
    std::string socialType, socialId;
    std::optional<std::string> name;
};
DESCRIBE_VALUE(SignInRequest) { MEMBER_KEYS(socialType, socialId, name); }

// The content of a sign-in token. SignIn writes it as JSON and AccountOf reads it back, so a
// changed key would make tokens already handed out unreadable.
struct SocialAccount : Record {
    REGISTERED(SocialAccount)
public:
    std::string type, id, name;
};
DESCRIBE(SocialAccount, Record) { MEMBER_KEYS(type, id, name); }

struct DeleteUserResponse : BaseResponse {
    REGISTERED(DeleteUserResponse)
public:
    Guid userId;
};
DESCRIBE(DeleteUserResponse, BaseResponse) { MEMBER_KEYS(userId); }

// The game's backend client sends these by itself, so they aren't in game/data/api.
const Endpoint<FactoryRequest, FactoryResponse> kFactory{Method::Post, "reg/factory"};
const Endpoint<RegisterRequest, RegisterResponse> kRegister{Method::Post, "api/game/register"};
const Endpoint<LoginRequest, GameLoginResponse> kLogin{Method::Post, "api/game/login_v2"};
const Endpoint<NoRequest, RefreshResponse> kRefresh{Method::Post, "api/refresh"};
const Endpoint<SignInRequest, RefreshResponse> kSignIn{Method::Post, "signin/token"};
const Endpoint<AssociateRequest, RefreshResponse> kAssociate{Method::Post, "api/game/associate"};
const Endpoint<NoRequest, DeleteUserResponse> kDeleteUser{Method::Post, "api/game/deleteuser"};

std::string Sign(const Call& call, TokenKind kind, const std::string& deviceId, const std::string& userId,
                 int64_t lasts) {
    Token token;
    token.kind = kind;
    token.deviceId = deviceId;
    token.userId = userId;
    token.expires = static_cast<int64_t>(call.Now().ToUnixSeconds()) + lasts;
    if (kind == TokenKind::Access) {
        token.language = call.player.data->language;
        // Made before the query, so a player without links gets two empty lists.
        token.socialTypes = List<std::string>::New();
        token.socialIds = List<std::string>::New();
        // Runs once for each link. The two lists run in parallel: entry i of both describes the
        // same link, in order of type. tokenType is set only in here, so it keeps its default when
        // there are no links.
        const auto add = [&](const Row& link) {
            token.tokenType = "associate";
            token.socialTypes.Add(link.Text(0));
            token.socialIds.Add(link.Text(1));
        };
        call.store.Each("SELECT type, socialId FROM link WHERE player = ? ORDER BY type", add, userId);
    }
    return token.Sign(call.GetKeys().server);
}

// The sign-in of this machine stands in for all other services. Its token is the account with a signature.
std::string SocialToken(const Call& call, const std::string& account) {
    // The word in front of the account is part of the signed text, so a signature made with the
    // same key over the bare account doesn't match here.
    return account + "." + ToHex(HmacSha256(call.GetKeys().server, "signin " + account));
}

// Checks a sign-in token by building it again from its own text and comparing the whole. The JSON
// is parsed only after the signature has matched.
Shared<SocialAccount> AccountOf(const Call& call, const std::string& type, const std::string& token) {
    // The hex signature has no dot, so the last dot is the border: "abc.12ef" gives "abc". Without
    // a dot the whole token becomes the text, and the rebuilt token is longer, so the comparison
    // fails.
    const std::string text = token.substr(0, token.rfind('.'));
    const Shared<SocialAccount> account = IsEqualInConstantTime(token, SocialToken(call, text))
                                              ? ParseJson<SocialAccount>(FromBase64(text).value_or(""))
                                              : nullptr;
    // The type is compared too, so a token issued for one service can't be used under the name of
    // another.
    if (!account || account->type != type) Refuse(400, "The sign-in doesn't know this token");
    return account;
}

// Gives a default Guid when the account has no link. Associate tests for that with IsValid;
// SwitchToLinkedPlayer refuses when no player loads for the id.
Guid LinkedPlayer(Call& call, const std::string& type, const std::string& socialId) {
    Guid player;
    call.store.One(
        "SELECT player FROM link WHERE type = ? AND socialId = ?",
        [&](const Row& row) { player = row.Id(0); }, type, socialId);
    return player;
}

// Answers only callers on this machine; others get the same 404 as for an unknown request. Nothing
// is stored, as the account travels whole inside the token.
Shared<RefreshResponse> SignIn(Call& call, const SignInRequest& request) {
    if (!call.http->address.starts_with("127.") && call.http->address != "::1")
        Refuse(404, "There is no such request");
    if (request.socialType != "facebook" && request.socialType != "googleplay" &&
        request.socialType != "applesignin")
        Refuse(400, "There is no such sign-in");
    const auto account = Make<SocialAccount>();
    account->type = request.socialType;
    account->id = request.socialId;
    account->name = OrEmpty(request.name);
    // Lengths are in bytes. The id must not be empty, but the name may be: an empty name later
    // leaves the player's accountName as it was.
    if (account->id.empty() || account->id.size() > 64 || account->name.size() > 64)
        Refuse(400, "This is no account");
    const auto response = Make<RefreshResponse>();
    // Base64 has no dot in its alphabet, so the only dot in the token is the one SocialToken puts
    // before the signature.
    response->accessToken = SocialToken(call, ToBase64(ToJson(*account), false));
    return response;
}

// The device id alone logs a player in, so only its hash is kept.
Shared<FactoryResponse> Factory(Call& call, const FactoryRequest& request) {
    if (request.deviceId.size() < 16 || request.deviceId.size() > 128) Refuse(400, "This is no device");
    const auto response = Make<FactoryResponse>();
    // The token carries the SHA-256 as 64 hex digits, with no user id yet. The same device id
    // gives the same hash each time, which is how Register recognises a device it has seen.
    response->registrationToken =
        Sign(call, TokenKind::Register, ToHex(Sha256(request.deviceId)), "", kStepLasts);
    return response;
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

    // Give names no player and works through the call, so the new player must be in place before
    // the starting amounts are given. For the same reason the function returns call.player and not
    // the local copy, which was taken before them.
    call.player = player;
    call.Give(Currency::Gold, start("gold"), "start");
    call.Give(Currency::Cash, start("cash"), "start");
    call.Give(Currency::BronzeKeys, start("bronzeKeys"), "start");
    call.Give(Currency::SilverKeys, start("silverKeys"), "start");
    call.Give(Currency::GoldKeys, start("goldKeys"), "start");
    call.Give(Currency::ResourceKeys, start("resourceKeys"), "start");
    call.Give(Currency::FusionKeys, start("fusionKeys"), "start");
    call.Give(Currency::CustomisationCredits, start("customisationCredits"), "start");

    const auto tier = Make<UserTier>();
    // carClass keeps its default, and the key of the saved item is built from both the class and
    // the index.
    tier->tierIndex = FirstRoadTier(call.GetTables());
    call.SaveItem(TierId(tier->carClass, tier->tierIndex), *tier);
    return call.player;
}

// Can be repeated: a known device gets a fresh login token for the player it already has, and only
// an unknown one creates a player and a device row.
Shared<RegisterResponse> Register(Call& call, const RegisterRequest&) {
    // This is the hash that Factory put into the token, not the raw device id, so it goes into the
    // device table as it is.
    const std::string& device = call.token->deviceId;
    Guid player;
    call.store.One(
        "SELECT player FROM device WHERE hash = ?", [&](const Row& row) { player = row.Id(0); },
        Blob{device});
    if (!player.IsValid()) {
        player = NewPlayer(call).id;
        call.store.Do("INSERT INTO device (hash, player) VALUES (?, ?)", Blob{device}, player);
    }
    const auto response = Make<RegisterResponse>();
    response->loginToken = Sign(call, TokenKind::Login, device, player.ToString(), kStepLasts);
    return response;
}

// The device then belongs to the player of that account.
void SwitchToLinkedPlayer(Call& call, const std::string& type, const std::string& token) {
    const Shared<SocialAccount> account = AccountOf(call, type, token);
    const auto linked = Player::Load(call.store, LinkedPlayer(call, type, account->id));
    if (!linked) Refuse(404, "No player is linked to this account");
    // This player comes from the link and not from the login token, so its state has to be tested
    // here.
    if (linked->state == PlayerState::Banned) Refuse(403, "This account is banned");
    // Set before the copy below, so that call.player carries the new name.
    if (!account->name.empty()) linked->data->accountName = ShownName(call.GetTables(), account->name);
    call.player = *linked;
    // From now on Register finds the linked player for this device, even without a social login.
    call.store.Do("UPDATE device SET player = ? WHERE hash = ?", linked->id, Blob{call.token->deviceId});
}

Shared<GameLoginResponse> Login(Call& call, const LoginRequest& request) {
    if (call.regionEnds && *call.regionEnds < call.Now()) Refuse(451, "The service has ended in this region");
    // Has to come before the reference below is taken, because it replaces call.player.
    if (request.socialType)
        SwitchToLinkedPlayer(call, *request.socialType, OrEmpty(request.socialAccessToken));
    PlayerData& data = *call.player.data;
    // Only a player without a name gets one. The dice are made from the player's id, and later
    // logins find the name and skip this.
    if (data.socialName.empty()) {
        torvex::Random dice = DiceOf(call.player.id);
        data.socialName = SimulatePerson(dice).name;
    }
    // The order matters: after logins at 10:00 and 12:00, previousLogin is 10:00 and lastLogin
    // 12:00. Swapped, both would be 12:00.
    data.previousLogin = data.lastLogin;
    data.lastLogin = call.Now();
    // "en-US" becomes "en", and a shorter locale is kept whole. It must be set before Sign, which
    // copies it into the access token.
    data.language = request.locale.substr(0, 2);
    SeasonOf(call);

    const auto response = Make<GameLoginResponse>();
    // Uses call.player.id and not the id in the login token, since a social login may have changed
    // the player.
    response->accessToken =
        Sign(call, TokenKind::Access, call.token->deviceId, call.player.id.ToString(), kAccessLasts);
    response->ip = call.http->address;
    response->regionWillSunsetAt = call.regionEnds;
    response->raceEndKey = call.GetKeys().seal;
    response->raceEndVector = call.GetKeys().vector;
    return response;
}

// Keeps the device and user of the presented token and gives them another day. Sign reads the
// links anew, so the fresh token also shows links made since the last one.
Shared<RefreshResponse> Refresh(Call& call) {
    const auto response = Make<RefreshResponse>();
    response->accessToken =
        Sign(call, TokenKind::Access, call.token->deviceId, call.token->userId, kAccessLasts);
    return response;
}

// A player has one account of each service; a new one takes the place of the old.
Shared<RefreshResponse> Associate(Call& call, const AssociateRequest& request) {
    const Shared<SocialAccount> account = AccountOf(call, request.socialType, request.socialAccessToken);
    const Guid linked = LinkedPlayer(call, request.socialType, account->id);
    // An account linked to another player is refused. One already linked to this player passes,
    // and its row is simply written again.
    if (linked.IsValid() && linked != call.player.id) Refuse(400, "Social mapping already exists");
    call.store.Do("DELETE FROM link WHERE player = ? AND type = ?", call.player.id, request.socialType);
    call.store.Do("INSERT INTO link (type, socialId, player) VALUES (?, ?, ?)", request.socialType,
                  account->id, call.player.id);
    if (!account->name.empty()) call.player.data->accountName = ShownName(call.GetTables(), account->name);
    // Comes after the insert, so that the new token already lists this link.
    return Refresh(call);
}

Shared<DeleteUserResponse> DeleteUser(Call& call) {
    DeletePlayer(call.store, call.clubs, call.player.id, call.Now());
    // The call's copy is replaced by a blank player that keeps only the id and the deleted state,
    // so no old data stays in it. The id is still needed for the response.
    call.player = {.id = call.player.id, .state = PlayerState::Deleted};
    const auto response = Make<DeleteUserResponse>();
    response->userId = call.player.id;
    return response;
}

}  // namespace

// Login is a chain in which each step's token opens the next: Factory's leads to Register,
// Register's to Login. Factory and SignIn are open, as their callers have no token yet.
void AddLoginRoutes(Routes& routes) {
    const auto allow = [](Route& route, Access access, Effect effect) {
        route.access = access;
        route.effect = effect;
    };
    allow(routes.Add(kFactory, &Factory), Access::Open, Effect::Reads);
    allow(routes.Add(kRegister, &Register), Access::Registering, Effect::Changes);
    allow(routes.Add(kLogin, &Login), Access::LoggingIn, Effect::Changes);
    allow(routes.Add(kRefresh, &Refresh), Access::Refreshing, Effect::Reads);
    allow(routes.Add(kSignIn, &SignIn), Access::Open, Effect::Reads);
    // These two keep the access and effect that Add gives a route.
    routes.Add(kAssociate, &Associate);
    routes.Add(kDeleteUser, &DeleteUser);
}

}  // namespace torvex::backend
