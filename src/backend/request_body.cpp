/*
 * Turns a request into a typed record in two steps. DecodeBody gathers the values by key, from the
 * path, a form or a JSON body, depending on the endpoint's method. ReadRequest then writes them
 * into the record's fields, checking each against its shape. Whatever doesn't fit ends in a
 * refusal with status 400 that names the key where it can.
 */
#include "backend/request_body.h"

#include "backend/call.h"
#include "backend/rules/shown_text.h"
#include "core/crypto.h"

namespace torvex::backend {
namespace {

using Kind = Shape::Kind;

[[noreturn]] void RefuseKey(const std::string& key) { Refuse(400, "The request has a wrong " + key); }
[[noreturn]] void RefuseUnreadable() { Refuse(400, "The request can't be read"); }

// Takes the text up to the separator, and the separator, off the front. None when there is no separator.
std::optional<std::string_view> TakeUntil(std::string_view& text, std::string_view separator) {
    const size_t at = text.find(separator);
    if (at == text.npos) return std::nullopt;
    // The result is a view into the caller's text, so that text has to outlive it. Without a
    // separator the text is left unchanged.
    const std::string_view taken = text.substr(0, at);
    text.remove_prefix(at + separator.size());
    return taken;
}

JsonObject ParseObject(const std::string& body) {
    try {
        // An empty body counts as an object without keys, so an endpoint whose fields are all
        // optional needs none.
        const auto object = ParseAnyJson(body.empty() ? "{}" : body).If<JsonObject>();
        if (!object) Refuse(400, "The request is no object");
        return *object;
    } catch (const JsonError&) {
        RefuseUnreadable();
    }
}

// ---------------------------------------------------------------- forms

std::string BoundaryOf(std::string_view contentType) {
    if (!contentType.starts_with("multipart/form-data") || !TakeUntil(contentType, "boundary="))
        Refuse(400, "The request is no form");
    // The check above has already moved contentType past "boundary=". From boundary="ab12";
    // charset=x this leaves ab12, as the quotes aren't part of it.
    std::string boundary(contentType.substr(0, contentType.find(';')));
    std::erase(boundary, '"');
    return boundary;
}

TextFields ParseForm(std::string_view body, const std::string& boundary) {
    const std::string separator = "\r\n--" + boundary;
    // The first boundary stands at the start without a line break before it, so the separator's
    // "\r\n" is cut off here.
    if (!TakeUntil(body, std::string_view(separator).substr(2))) RefuseUnreadable();

    TextFields fields;
    // After each separator the body goes on with a line break and the next part's headers, or with
    // "--" at the end. A body that breaks off has no further separator and is refused, so the loop
    // can't run on.
    while (!body.starts_with("--")) {
        auto part = TakeUntil(body, separator);
        auto headers = part ? TakeUntil(*part, "\r\n\r\n") : std::nullopt;
        // The space before name matters: without it, filename="..." would match as well.
        const auto name =
            headers && TakeUntil(*headers, " name=\"") ? TakeUntil(*headers, "\"") : std::nullopt;
        if (!name) RefuseUnreadable();
        fields.emplace_back(*name, *part);
    }
    return fields;
}

// Forms and paths hold only text; the record says what each key means.
Value FromText(const Type& type, const std::string& key, const std::string& text) {
    const Field* field = type.FindField(key);
    if (!field) return text;
    const Shape& shape = field->shape->kind == Kind::Optional ? *field->shape->element() : *field->shape;
    // Text has to stay text even when it looks like a number: "42" remains "42" for a text field
    // and becomes the number 42 for an integer one. An optional field is judged by what it holds.
    if (shape.kind == Kind::Text || shape.kind == Kind::Guid || shape.kind == Kind::DateTime) return text;
    // JSON only knows the small spelling, so these two would fail in the parser below.
    if (text == "True" || text == "False") return text == "True";
    try {
        return ParseAnyJson(text);
    } catch (const JsonError&) {
        RefuseKey(key);
    }
}

RequestBody FromFields(const Type& type, TextFields fields) {
    RequestBody body{JsonObject::New()};
    for (auto& [key, text] : fields) {
        if (key == "file")
            body.file = std::move(text);
        else
            body.values.Set(key, FromText(type, key, text));
    }
    return body;
}

RequestBody DecodeForm(const Type& type, const HttpRequest& request) {
    const std::string& contentType = request.Header("content-type");
    if (contentType == "application/octet-stream") return {JsonObject::New(), request.body};  // a file alone

    RequestBody body = FromFields(type, ParseForm(request.body, BoundaryOf(contentType)));
    // The hash covers the file alone, not the other fields. One that isn't text yields no string
    // here and so never matches.
    const Value* hash = body.values.Find("hash");
    if (!hash) Refuse(400, "The request lacks hash");
    if (hash->If<std::string>() != Sha1Pairs(body.file)) RefuseKey("hash");
    return body;
}

// ---------------------------------------------------------------- values

// JSON lets through an enumeration's number that names nothing, and a number too large for a float.
bool IsUsable(const Shape& shape, const void* value) {
    constexpr size_t kMostItems = 500;  // more than any screen lets a player choose; each may cost a query
    if (shape.kind == Kind::Sequence && shape.count(value) > kMostItems) return false;
    if (shape.kind == Kind::Enumeration) return shape.enumeration->NameOf(shape.number(value)) != nullptr;
    if (shape.kind == Kind::Float) return std::isfinite(*static_cast<const float*>(value));
    // Shapes without a count hold no elements and pass. For the others one unusable element,
    // however deep, makes the whole value unusable, and the limit above applies to each nested
    // list by itself.
    for (size_t i = 0; shape.count && i < shape.count(value); ++i)
        if (!IsUsable(*shape.element(), shape.item(value, i))) return false;
    return true;
}

void ReadField(const Field& field, const Value& value, void* member) {
    try {
        // The value is written out and read back so that ReadJson checks it against the field's
        // shape. The member is already filled when IsUsable looks at it, so after a refusal the
        // record must not be used.
        const std::string json = ToJson(value);
        if (!IsUtf8(json)) RefuseKey(field.key);  // others may be sent it
        JsonReader reader(json);
        ReadJson(reader, *field.shape, member);
    } catch (const JsonError&) {
        RefuseKey(field.key);
    }
    if (!IsUsable(*field.shape, member)) RefuseKey(field.key);
}

}  // namespace

RequestBody DecodeBody(const game::EndpointInfo& endpoint, const HttpRequest& request) {
    switch (endpoint.method) {
        case game::Method::Get:
            // The path is matched again to get its fields. The endpoint must have been chosen by
            // this same pattern, since the result is taken for granted.
            return FromFields(endpoint.request(), *MatchPath(endpoint.path, request.path));
        case game::Method::Form: return DecodeForm(endpoint.request(), request);
        default: return {ParseObject(request.body)};
    }
}

// The request must point to a record of the given type, as the fields find their places in it
// through an untyped pointer.
void ReadRequest(const RequestBody& body, const Type& type, void* request) {
    for (const Field& field : type.fields) {
        const Value* value = body.values.Find(field.key);
        // A field without a key is where the record takes the file.
        if (field.key.empty())
            *static_cast<std::string*>(field.In(request)) = body.file;
        else if (value && !value->IsNothing())
            ReadField(field, *value, field.In(request));
        else if (field.shape->kind != Kind::Optional && field.key != "haveGoalsProgressed")  // only a hint
            Refuse(400, "The request lacks " + field.key);
    }
}

std::optional<TextFields> MatchPath(std::string_view pattern, std::string_view path) {
    TextFields fields;
    // For "/club/{clubId}/log" and "/club/7/log", the literal "/club/" is cut off both, "7" is
    // taken up to the next slash, and "/log" is left on each side. The leftovers must be equal, so
    // a longer path doesn't match.
    while (const auto literal = TakeUntil(pattern, "{")) {
        if (!path.starts_with(*literal)) return std::nullopt;
        path.remove_prefix(literal->size());
        const std::string_view text = path.substr(0, path.find('/'));
        path.remove_prefix(text.size());
        fields.emplace_back(*TakeUntil(pattern, "}"), text);
    }
    if (path != pattern) return std::nullopt;

    // Ids are checked only once the whole path fits. A malformed one then refuses the request
    // instead of counting as no match.
    for (const auto& [key, text] : fields)
        if (key.ends_with("Id") && !Guid::Parse(text)) RefuseKey(key);
    return fields;
}

std::string AdTypeOf(const HttpRequest& request) {
    const JsonObject body = ParseObject(request.body);
    if (!body.Contains("adType")) Refuse(400, "The request lacks adType");
    // A value that is there but isn't text comes back as an empty string, and only a missing key
    // is refused.
    return body["adType"].If<std::string>().value_or("");
}

}  // namespace torvex::backend
