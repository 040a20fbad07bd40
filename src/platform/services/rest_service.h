// JSON requests to servers other than the game's backend: no queue, no retries, no login of the player. A request is a
// routine of whoever asks, and ends with him.
#pragma once

#include "core/stored_json.h"
#include "engine/net/http.h"
#include "platform/service.h"

namespace torvex::game {

class RestService {
public:
    using Headers = OrderedMap<std::string, std::string>;
    using Parameters = OrderedMap<std::string, Value>;

    template <class T>
    struct ServerResponse {
        T ResultObject{};      // empty after a failure, or without an answer
        bool Success = false;  // of the request; its answer may be unreadable
    };

    // Empty results don't tell a failure from an empty answer.
    template <class T>
    static Routine GetRequest(std::string uri, Parameters parameters, std::function<void(const T&)> complete,
                              Headers headers) {
        const Answer<HttpResponse> answer;
        Send(uri + FormatQueryParametersString(parameters), std::nullopt, headers, answer);
        const HttpResponse response = co_await answer;
        if (complete) complete(ResponseOf<T>(response).ResultObject);
    }

    // Without a payload it asks with GET.
    template <class T>
    static Routine Post(std::string path, Shared<Record> payLoad,
                        std::function<void(const ServerResponse<T>&)> onComplete, Headers headers) {
        const Answer<HttpResponse> answer;
        Send(path, payLoad ? std::optional(ToJson(*payLoad)) : std::nullopt, headers, answer);
        const HttpResponse response = co_await answer;
        if (!response.IsGood()) Debug::LogError("Request failed! Error: {0}", ErrorOf(response));
        if (onComplete) onComplete(ResponseOf<T>(response));
    }

    // "?a=1&b=x". Keys and values must be safe inside an address.
    static std::string FormatQueryParametersString(const Parameters& parameters);

private:
    static void Send(const std::string& address, std::optional<std::string> body, const Headers& headers,
                     const Answer<HttpResponse>& answer);
    static std::string ErrorOf(const HttpResponse& response);

    template <class T>
    static ServerResponse<T> ResponseOf(const HttpResponse& response) {
        ServerResponse<T> result{.Success = response.IsGood()};
        if (!result.Success || response.body.empty()) return result;
        try {
            JsonReader reader(response.body);
            T object{};
            ReadStoredJson(reader, ShapeOf<T>(), &object);
            reader.End();
            result.ResultObject = std::move(object);
        } catch (const Error& error) {
            Debug::LogWarning("The answer of a server can't be read: {0}", error.what());
        }
        return result;
    }
};

}  // namespace torvex::game
