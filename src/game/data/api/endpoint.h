// An endpoint is declared once, beside its records. The game's request and the backend's route both take that
// declaration, so a wrong key or type doesn't compile. See "Adding an endpoint" in backend/README.md.
#pragma once

#include "core/json.h"
#include "game/data/enums.h"
#include "game/data/wire/forward.h"
#include "game/data/wire/profile.h"

// For a record whose members are named like their keys.
#define MEMBER_KEYS(...) TORVEX_EACH(TORVEX_MEMBER_KEY, __VA_ARGS__)
#define TORVEX_MEMBER_KEY(member) TORVEX_KEY(#member, member)
// An enumeration of a request that travels as its member's name, not as a number.
#define SENT_BY_NAME(member) FIELD_ATTRIBUTE(member, SentByName, "")

namespace torvex::game {

enum class Method : uint8_t {
    Get,   // the request's members fill the {placeholders} of the path
    Post,  // a JSON body
    Form,  // a multipart body; the request's member `file` is its file
};

// The rewarded adverts share one path; the body's key "adType" tells them apart.
struct RewardedAdType {
    const char* name;
};

using TypeGetter = const Type& (*)();

// For requests that report what the player has earned already: the game keeps them until they are answered.
constexpr bool kIsKept = true;

// An endpoint without its C++ types. Each one lists itself in All().
struct EndpointInfo {
    EndpointInfo(Method method, const char* path, bool isKept, TypeGetter request, TypeGetter response);
    EndpointInfo(RewardedAdType adType, bool isKept, TypeGetter request, TypeGetter response);
    EndpointInfo(const EndpointInfo&) = delete;

    static const std::vector<const EndpointInfo*>& All();

    Method method;
    const char* path;
    const char* adType = nullptr;
    bool isKept;
    TypeGetter request, response;
};

template <class Request, class Response>
struct Endpoint : EndpointInfo {
    Endpoint(Method method, const char* path, bool isKept = false)
        : EndpointInfo(method, path, isKept, &Request::StaticType, &Response::StaticType) {}
    explicit Endpoint(RewardedAdType adType, bool isKept = false)
        : EndpointInfo(adType, isKept, &Request::StaticType, &Response::StaticType) {}
};

struct NoRequest {
    REGISTERED_VALUE(NoRequest)
};

// Base of the responses that say nothing about content and season pass.
using PlainResponse = Vantor::ServerResponses::BaseResponse<TorvexRacingUserAppProfile>;

// Base of the responses to whatever an advert paid for.
struct AdResponse : BaseResponse {
    REGISTERED(AdResponse)
public:
    Shared<RewardedAd> rewardedAd;  // the player's count after this one
};

// A request as it travels.
struct EncodedRequest {
    std::string path;
    JsonObject payload;               // none for a GET; keys in the order of their declaration
    std::optional<std::string> file;  // only for a form
};
EncodedRequest EncodeRequest(const EndpointInfo& endpoint, const void* request);

// A record of that type; none for null. Throws JsonError.
Shared<Record> ParseRecord(TypeGetter type, std::string_view json);

}  // namespace torvex::game
