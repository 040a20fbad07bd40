/*
 * Turns a request into the path, payload and file that travel, and turns the JSON of an answer
 * into a record. Each EndpointInfo adds its own address to one shared list as it is constructed,
 * and All() hands out that list. EncodeRequest walks the fields described for the request's type,
 * has PlainValue convert them, and for a GET moves the result into the path. ParseRecord goes the
 * other way and gives an empty pointer for null.
 */
#include "game/data/api/endpoint.h"

#include "game/data/wire/rewarded_ads.h"

namespace torvex::game {
namespace {

std::vector<const EndpointInfo*>& Endpoints() {
    // Built on first use, so endpoints defined as globals in other source files can register
    // before main() whatever their order of initialisation.
    static std::vector<const EndpointInfo*> endpoints;
    return endpoints;
}

// Text, number, flag or list, as a JSON body or a form would hold it.
Value PlainValue(const Field& field, const void* member) {
    std::string json;
    WriteJson(json, *field.shape, member);
    const Value value = ParseAnyJson(json);
    if (value.IsNothing() || !field.FindAttribute("SentByName")) return value;

    const Shape& shape = field.shape->enumeration ? *field.shape : *field.shape->element();
    const std::string* name = shape.enumeration->NameOf(value.As<int32_t>());
    return name ? Value(*name) : value;
}

}  // namespace

DESCRIBE_VALUE(NoRequest) {}
DESCRIBE(AdResponse, BaseResponse) { MEMBER_KEYS(rewardedAd); }

EndpointInfo::EndpointInfo(Method method, const char* path, bool isKept, TypeGetter request,
                           TypeGetter response)
    : method(method), path(path), isKept(isKept), request(request), response(response) {
    Endpoints().push_back(this);
}

EndpointInfo::EndpointInfo(RewardedAdType type, bool isKept, TypeGetter request, TypeGetter response)
    : EndpointInfo(Method::Post, "api/game/rewardedad", isKept, request, response) {
    adType = type.name;
}

const std::vector<const EndpointInfo*>& EndpointInfo::All() { return Endpoints(); }

EncodedRequest EncodeRequest(const EndpointInfo& endpoint, const void* request) {
    EncodedRequest encoded{endpoint.path, JsonObject::New()};
    if (endpoint.adType) encoded.payload.Set("adType", endpoint.adType);

    for (const Field& field : endpoint.request().fields) {
        // An empty key marks the form's file, which stays out of the payload.
        if (field.key.empty())
            encoded.file = *static_cast<const std::string*>(field.In(request));
        else if (const Value value = PlainValue(field, field.In(request)); !value.IsNothing())
            encoded.payload.Set(field.key, value);
    }
    if (endpoint.method != Method::Get) return encoded;

    // The exchange leaves payload null, as a GET has no body. For the key "id", "{id}" is
    // replaced, 2 + 2 characters; each key that gets here needs its placeholder in the path.
    for (const auto& [key, value] : std::exchange(encoded.payload, nullptr))
        encoded.path.replace(encoded.path.find("{" + key + "}"), key.size() + 2,
                             value.If<std::string>().value_or(ToJson(value)));
    return encoded;
}

Shared<Record> ParseRecord(TypeGetter type, std::string_view json) {
    JsonReader reader(json);
    Shared<Record> record;
    if (!reader.TakeNull()) {
        record = Shared<Record>(type().makeRecord());
        // The cast to void* yields the start of the complete object, which need not be where its
        // Record base lies.
        ReadJson(reader, {.kind = Shape::Kind::Inline, .type = type}, dynamic_cast<void*>(record.Get()));
        record->AfterReading();
    }
    reader.End();
    return record;
}

}  // namespace torvex::game
