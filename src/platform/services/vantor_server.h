// A server of the publisher other than the game's backend. Each client derives from this and says where its server is.
#pragma once

#include "core/crypto.h"
#include "platform/services/rest_service.h"

namespace torvex::game {

template <class T>
class VantorServer : public VantorSingleton<T> {
public:
    static constexpr const char* k_urlFormat = "{0}/{1}";

    // ---- of the server
    virtual std::string GetProductionServerBaseAddress() const = 0;
    virtual std::string GetAuthUser() const {
        return "";
    }  // "name:password"; empty for a server without a login

    std::string GetEndpointServerUrl(const std::string& endpoint) const {
        return Format(k_urlFormat, GetProductionServerBaseAddress(), endpoint);
    }
    RestService::Headers FormatAuthHeader() const {
        const std::string login = GetAuthUser();
        if (login.empty()) return {};
        return {{"Authorization", " Basic " + ToBase64(login)}};
    }

protected:
    // A later one of the same endpoint takes an earlier one's place.
    template <class Result>
    void GetRequest(const RestService::Parameters& parameters, const std::string& endpoint,
                    std::function<void(const Result&)> onComplete) {
        this->Start(endpoint, RestService::GetRequest<Result>(GetEndpointServerUrl(endpoint), parameters,
                                                              std::move(onComplete), FormatAuthHeader()));
    }
    template <class Result>
    void Post(const Shared<Record>& request, const std::string& endpoint,
              std::function<void(bool hasSucceeded, const Result& result)> onComplete) {
        const auto pass = [onComplete =
                               std::move(onComplete)](const RestService::ServerResponse<Result>& response) {
            onComplete(response.Success, response.ResultObject);
        };
        this->Start(endpoint, RestService::Post<Result>(GetEndpointServerUrl(endpoint), request, pass,
                                                        FormatAuthHeader()));
    }
};

}  // namespace torvex::game
