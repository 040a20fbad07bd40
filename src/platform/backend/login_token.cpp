/*
 * Keeps one token in memory with its claims and, once it gives access, a sealed copy in the
 * preferences under keys made from the host type. Text from the disk and text from the backend
 * both pass through ParseToken, which fills the claims; the questions about the user and the
 * social accounts are answered from these. ReadToken must run before WriteToken, because it opens
 * the preferences that WriteToken uses. SetToken leaves tokenType to its caller.
 */
#include "platform/backend/login_token.h"

#include "core/crypto.h"
#include "core/files.h"
#include "core/list.h"
#include "platform/device/vantor_core.h"

namespace torvex::game {

using State = RESTAPIConnectionState;

namespace {

// Null when the claim is missing or is no list; the callers ask for Count() of the result without
// a check of their own.
List<Value> ListIn(const JsonObject& claims, std::string_view name) {
    const Value* claim = claims.Find(name);
    return claim ? claim->If<List<Value>>().value_or(nullptr) : nullptr;
}

// Tokens lie sealed on the disk; the key lies in a file of its own that only the user can read.
std::string TokenKey() {
    // A missing key, or one that isn't 32 bytes long, is replaced by a new random one; what was
    // sealed with the former key can't be opened after that.
    const std::string path = VantorCore::GetGameStorageDirectory() + "backend.key";
    if (auto key = ReadIfExists(path); key && key->size() == 32) return *key;
    const std::string key = RandomBytes(32);
    ReplaceFile(path, key, FileAccess::OwnerOnly);
    return key;
}
// Tells a sealed token from a plain one. ReadToken takes a value without this prefix as it stands,
// and the next WriteToken stores the token sealed.
constexpr std::string_view kSealed = "sealed ";

}  // namespace

const char* NameOfProvider(ESocialProvider provider) {
    switch (provider) {
        case ESocialProvider::k_eApple: return "applesignin";
        case ESocialProvider::k_eGooglePlayGameServices: return "googleplay";
        default: return "facebook";
    }
}

bool LoginToken::ReadToken(BackendTypes::HostType hostType) {
    tokenPrefs = std::make_unique<Prefs>(PrefsName, true);
    std::string stored = tokenPrefs->GetString(Format(PrefsTokenKey, hostType), "");
    // Judged before unsealing, so a stored token that can't be opened is logged as an error, while
    // a device without one only logs that none was read.
    const bool isStored = !stored.empty() && stored != EmptyKeychainString;
    if (stored.starts_with(kSealed)) {
        const auto sealed = FromBase64(std::string_view(stored).substr(kSealed.size()));
        stored = sealed ? OrEmpty(Unseal(TokenKey(), *sealed)) : "";
    }
    if (!isStored || !ParseToken(stored)) {
        if (isStored) VantorCore::LogError("ParseToken=false");
        VantorCore::Log("No token read.");
        return false;
    }
    // The default 0 is Unknown, so a token stored without its type is refused below.
    const auto type = static_cast<State>(tokenPrefs->GetInt(Format(PrefsTokenTypeKey, hostType), 0));
    if (type != State::Access) {
        VantorCore::LogError(
            Format("Expected an access token, but received a {0} token from disk!", NameOf(type)));
        return false;
    }
    token = stored;
    tokenType = State::Access;
    return true;
}

void LoginToken::WriteToken(BackendTypes::HostType hostType) {
    if (token.empty())
        return VantorCore::LogError("Did not write null token for token type " + NameOf(tokenType));
    // Tokens of the earlier login steps stay in memory only.
    if (tokenType != State::Access) return;
    tokenPrefs->SetString(Format(PrefsTokenKey, hostType),
                          std::string(kSealed) + ToBase64(Seal(TokenKey(), token)));
    tokenPrefs->SetInt(Format(PrefsTokenTypeKey, hostType), static_cast<int32_t>(tokenType));
}

bool LoginToken::SetToken(const std::string& text) {
    if (!ParseToken(text)) {
        VantorCore::LogError("A token failed to parse and is not taken.");
        return false;
    }
    token = text;
    return true;
}

void LoginToken::Clear() {
    tokenType = RESTAPIConnectionState::Unknown;
    token.clear();
    tokenProperties = JsonObject::New();
    // Null until ReadToken has run.
    if (tokenPrefs) tokenPrefs->Clear();
}

// Takes the claims of the middle part. A token that is no token changes nothing.
bool LoginToken::ParseToken(const std::string& text) {
    if (text.empty()) {
        VantorCore::LogError("Token is null or empty!");
        return false;
    }
    // Empty parts are dropped before counting: a.b.c gives 3, but a.b. gives 2 and is refused.
    // Only the middle part is decoded.
    const std::vector<std::string> parts =
        Filter(Split(text, '.'), [](const std::string& part) { return !part.empty(); });
    if (parts.size() != 3) {
        VantorCore::LogError(
            Format("Invalid token! Incorrect number of parts detected: {0} - expected 3", parts.size()));
        return false;
    }
    const auto body = FromBase64(parts[1]);
    if (!body) return false;
    try {
        const auto claims = ParseAnyJson(*body).If<JsonObject>();
        if (!claims) return false;
        tokenProperties = *claims;
        return true;
    } catch (const JsonError&) {
        return false;
    }
}

std::string LoginToken::Claim(const char* name) const {
    const Value* claim = tokenProperties.Find(std::string_view(name));
    return claim ? claim->If<std::string>().value_or("") : "";
}

std::string LoginToken::UserId() const {
    return tokenType == State::Unknown || tokenType == State::Factory ? "" : Claim("userId");
}

// NameOfProvider answers facebook for a provider it doesn't list, so others must be turned away
// here or they would pass for Facebook.
bool LoginToken::CheckAssociation(ESocialProvider provider) const {
    const bool isKnown = provider == ESocialProvider::k_eFacebook ||
                         provider == ESocialProvider::k_eGooglePlayGameServices ||
                         provider == ESocialProvider::k_eApple;
    return isKnown && PlaceOfAssociation(provider);
}

std::string LoginToken::GetAssociationSocialId(ESocialProvider provider) const {
    // The two lists run in parallel: with socialTypes googleplay, applesignin and socialIds g1,
    // a7, Apple has place 1 and gets a7. A place beyond the end of socialIds gives an empty text.
    const auto place = PlaceOfAssociation(provider);
    const List<Value> ids = ListIn(tokenProperties, "socialIds");
    return place && *place < ids.Count() ? ids[*place].If<std::string>().value_or("") : "";
}

std::optional<int> LoginToken::PlaceOfAssociation(ESocialProvider provider) const {
    // Without an association there is nothing to search. An entry that is no text matches nothing,
    // and the first match counts.
    const List<Value> types = IsAssociated() ? ListIn(tokenProperties, "socialTypes") : nullptr;
    for (int i = 0; i < types.Count(); ++i)
        if (types[i].If<std::string>() == NameOfProvider(provider)) return i;
    return std::nullopt;
}

// Works on the file itself and needs no instance; the key file stays.
void LoginToken::DeleteTokens() { ReplaceFile(Prefs::BuildPath(PrefsName), "0\n"); }

}  // namespace torvex::game
