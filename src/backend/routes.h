// The route table: every declared endpoint, and the handler of those that have one.
//
//     routes.Add(Api::BuyCar, &BuyCar);
#pragma once

#include "backend/call.h"
#include "backend/server.h"

namespace torvex::backend {

// What the token of a request must allow.
enum class Access : uint8_t { Open, Registering, LoggingIn, Refreshing, Player };
enum class Effect : uint8_t { Reads, Changes };  // a change is made once for each nonce

struct Route {
    game::Method method;
    std::string path;    // may hold {placeholders}
    std::string adType;  // only on the adverts' shared path
    std::string responseName;
    const game::EndpointInfo* endpoint = nullptr;  // none while its records aren't written

    Access access = Access::Player;
    Effect effect = Effect::Changes;
    std::function<Shared<Record>(Call&)> handler;

    std::string Name() const { return adType.empty() ? path : path + "=" + adType; }
    bool IsForDevelopers() const { return path.starts_with("debug/"); }
};

class Routes {
public:
    Routes();

    template <class Request, class Response>
    Route& Add(const game::Endpoint<Request, Response>& endpoint,
               Shared<Response> (*handler)(Call&, const Request&)) {
        return SetHandler(endpoint, [handler](Call& call) -> Shared<Record> {
            Request request;
            ReadRequest(call.body, Request::StaticType(), &request);
            return handler(call, request);
        });
    }
    template <class Response>
    Route& Add(const game::Endpoint<game::NoRequest, Response>& endpoint,
               Shared<Response> (*handler)(Call&)) {
        return SetHandler(endpoint, handler);
    }

    // None for an unknown path. Refuses a malformed id in the path, and an unknown kind of advert.
    const Route* Find(const HttpRequest& request) const;
    const std::vector<Route>& All() const { return m_routes; }  // by path
    std::string List() const;                                   // one line for each

private:
    Route& SetHandler(const game::EndpointInfo& endpoint, std::function<Shared<Record>(Call&)> handler);

    std::vector<Route> m_routes;
};

void AddAccountRoutes(Routes& routes);
void AddAugmentRoutes(Routes& routes);
void AddClubMemberRoutes(Routes& routes);
void AddClubRoutes(Routes& routes);
void AddClubSeasonRoutes(Routes& routes);
void AddCrateAndAdvertRoutes(Routes& routes);
void AddDailyGiftRoutes(Routes& routes);
void AddEventRaceRoutes(Routes& routes);
void AddGhostEventRoutes(Routes& routes);
void AddGhostRaceRoutes(Routes& routes);
void AddGhostRivalRoutes(Routes& routes);
void AddLadderRoutes(Routes& routes);
void AddMilestoneRoutes(Routes& routes);
void AddSmashRoutes(Routes& routes);
void AddGarageRoutes(Routes& routes);
void AddLoginRoutes(Routes& routes);
void AddOfferRoutes(Routes& routes);
void AddPlayerRoutes(Routes& routes);
void AddRaceRoutes(Routes& routes);
void AddSamplePlayerRoutes(Routes& routes);
void AddSeasonPassRoutes(Routes& routes);
void AddResourceRoutes(Routes& routes);
void AddStoreRoutes(Routes& routes);
void AddTutorialRoutes(Routes& routes);
void AddUpgradeRoutes(Routes& routes);

}  // namespace torvex::backend
