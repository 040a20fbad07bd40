// From the bytes of a request to its record. Whatever doesn't fit is refused with 400, and the message names the key.
#pragma once

#include "backend/server.h"
#include "game/data/api/endpoint.h"

namespace torvex::backend {

// The same for a JSON body, a form and the placeholders of a path.
struct RequestBody {
    JsonObject values;  // in the order in which they came
    std::string file;   // of a form; its hash has been checked
};

RequestBody DecodeBody(const game::EndpointInfo& endpoint, const HttpRequest& request);
void ReadRequest(const RequestBody& body, const Type& type, void* request);

// The texts in place of the pattern's {placeholders}; none for another path. One whose name ends in "Id" must be a GUID.
using TextFields = std::vector<std::pair<std::string, std::string>>;
std::optional<TextFields> MatchPath(std::string_view pattern, std::string_view path);

std::string AdTypeOf(const HttpRequest& request);

}  // namespace torvex::backend
