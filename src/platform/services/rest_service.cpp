/*
 * Builds the address and headers of JSON requests, and passes each response to the Answer that the
 * asking routine awaits.
 */
#include "platform/services/rest_service.h"

namespace torvex::game {

std::string RestService::FormatQueryParametersString(const Parameters& parameters) {
    std::string query;
    // A value of nothing keeps its key: a = 1 and b = nothing give "?a=1&b=". Nothing is escaped
    // here.
    for (const auto& [key, value] : parameters)
        query += (query.empty() ? "?" : "&") + key + "=" + (value.IsNothing() ? "" : Format("{0}", value));
    return query;
}

void RestService::Send(const std::string& address, std::optional<std::string> body, const Headers& headers,
                       const Answer<HttpResponse>& answer) {
    constexpr const char* kJson = "application/json";
    HttpRequest request{address, std::move(body), {headers.begin(), headers.end()}};
    const bool namesJson =
        std::ranges::any_of(headers, [](const auto& header) { return header.second == kJson; });
    // Requests without a body get no content type.
    if (request.body && !namesJson) request.headers.emplace_back("Content-Type", kJson);
    Http::Send(std::move(request), [answer](const HttpResponse& response) { answer.Give(response); });
}

std::string RestService::ErrorOf(const HttpResponse& response) {
    // The error text goes first; the status is named only when there is none.
    return response.error.empty() ? Format("status {0}", response.status) : response.error;
}

}  // namespace torvex::game
