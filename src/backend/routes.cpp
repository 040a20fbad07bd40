/*
 * Builds a table with one row for each declared endpoint, sorts it, and then lets the features
 * attach their handlers to its rows. The rows have to exist before the first handler is attached,
 * because SetHandler looks up the row of its endpoint and adds none. A request is matched by path
 * and method and, on the adverts' path, by the kind of advert too. Finding a row doesn't mean that
 * it has a handler.
 */
#include "backend/routes.h"

#include "core/format.h"

namespace torvex::backend {
namespace {

using game::Method;

// A form goes out as POST as well, so a form and a POST endpoint with the same name get the same
// key below and count as twins.
const char* HttpMethod(Method method) { return method == Method::Get ? "GET" : "POST"; }

}  // namespace

Routes::Routes() {
    for (const game::EndpointInfo* endpoint : game::EndpointInfo::All())
        m_routes.push_back({endpoint->method, endpoint->path, endpoint->adType ? endpoint->adType : "",
                            endpoint->response().name, endpoint});

    const auto key = [](const Route& route) { return route.Name() + " " + HttpMethod(route.method); };
    std::ranges::sort(m_routes, {}, key);
    // Sorting has put equal keys side by side, so comparing neighbours is enough.
    if (const auto twin = std::ranges::adjacent_find(m_routes, {}, key); twin != m_routes.end())
        throw Error("two endpoints are declared as " + key(*twin));

    AddAccountRoutes(*this);
    AddAugmentRoutes(*this);
    AddClubMemberRoutes(*this);
    AddClubRoutes(*this);
    AddClubSeasonRoutes(*this);
    AddCrateAndAdvertRoutes(*this);
    AddDailyGiftRoutes(*this);
    AddEventRaceRoutes(*this);
    AddGarageRoutes(*this);
    AddGhostEventRoutes(*this);
    AddGhostRaceRoutes(*this);
    AddGhostRivalRoutes(*this);
    AddLadderRoutes(*this);
    AddMilestoneRoutes(*this);
    AddSmashRoutes(*this);
    AddLoginRoutes(*this);
    AddOfferRoutes(*this);
    AddPlayerRoutes(*this);
    AddRaceRoutes(*this);
    AddSamplePlayerRoutes(*this);
    AddSeasonPassRoutes(*this);
    AddResourceRoutes(*this);
    AddStoreRoutes(*this);
    AddTutorialRoutes(*this);
    AddUpgradeRoutes(*this);
}

Route& Routes::SetHandler(const game::EndpointInfo& endpoint, std::function<Shared<Record>(Call&)> handler) {
    Route& route = *std::ranges::find(m_routes, &endpoint, &Route::endpoint);
    if (route.handler) throw Error(route.Name() + " has two handlers");
    route.handler = std::move(handler);
    // A default drawn from the method; the returned reference lets the caller change it.
    route.effect = route.method == Method::Get ? Effect::Reads : Effect::Changes;
    return route;
}

const Route* Routes::Find(const HttpRequest& request) const {
    std::optional<std::string> adType;
    for (const Route& route : m_routes) {
        if (!MatchPath(route.path, request.path) || request.method != HttpMethod(route.method)) continue;
        // Read from the request at the first row that needs it, then kept for the remaining rows.
        if (!route.adType.empty() && !adType) adType = AdTypeOf(request);
        if (route.adType == adType.value_or("")) return &route;
    }
    // A value here means that path and method fitted an advert's row but the kind fitted none,
    // which is a bad request and not an unknown path.
    if (adType) Refuse(400, "The request has a wrong adType");
    return nullptr;
}

std::string Routes::List() const {
    std::string text;
    for (const Route& route : m_routes)
        text += Format("{0,-4} {1,-76} {2,-42} {3}\n",
                       route.method == Method::Form ? "FORM" : HttpMethod(route.method), route.Name(),
                       route.responseName, route.handler ? "handled" : "no handler");
    return text;
}

}  // namespace torvex::backend
