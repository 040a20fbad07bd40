// The endpoints: a path, what a request must bring, and the function that answers it.
//
//     routes.Post("api/game/garage/buycar", &BuyCar);
//
// where BuyCar takes the call and a registered request record and gives a registered answer.
#pragma once

#include "backend/call.h"
#include "backend/token.h"

namespace torvex::backend {

// What the token of a request must allow.
enum class Access : uint8_t { Open, Registering, LoggingIn, Refreshing, Player };
enum class Effect : uint8_t { Reads, Changes };  // what changes is done once for each nonce

// What handlers of the login need beside the player.
struct Caller {
    Shared<Token> token;  // none for open routes
    std::string address;
};

struct Route {
    Access access = Access::Player;
    Effect effect = Effect::Changes;
    std::function<Shared<Record>(Call&, const Caller&, const std::string& body)> run;
    std::function<Shared<Record>(const std::string& text)> reread;  // a stored answer
};

class Routes {
public:
    template <class Answer, class Request>
    void Post(const std::string& path, Shared<Answer> (*handler)(Call&, const Request&)) {
        Add<Answer>("POST " + path, Access::Player, Effect::Changes,
                    [handler](Call& call, const Caller&, const std::string& body) -> Shared<Record> {
                        return handler(call, *ReadBody<Request>(body));
                    });
    }
    template <class Answer>
    void Get(const std::string& path, Shared<Answer> (*handler)(Call&)) {
        Add<Answer>("GET " + path, Access::Player, Effect::Reads,
                    [handler](Call& call, const Caller&, const std::string&) -> Shared<Record> {
                        return handler(call);
                    });
    }
    // Steps of the login.
    template <class Answer, class Request>
    void Post(const std::string& path, Access access, Effect effect,
              Shared<Answer> (*handler)(Call&, const Caller&, const Request&)) {
        Add<Answer>("POST " + path, access, effect,
                    [handler](Call& call, const Caller& caller, const std::string& body) -> Shared<Record> {
                        return handler(call, caller, *ReadBody<Request>(body));
                    });
    }

    const Route* Find(const std::string& method, const std::string& path) const;
    std::vector<std::string> Names() const;  // "POST api/game/register"

private:
    template <class Answer, class Run>
    void Add(const std::string& name, Access access, Effect effect, Run run) {
        const bool isNew = m_routes
                               .emplace(name, Route{access, effect, run,
                                                    [](const std::string& text) -> Shared<Record> {
                                                        return ParseJson<Answer>(text);
                                                    }})
                               .second;
        if (!isNew) throw Error("two routes are called " + name);
    }
    // Refuses with 400 what is no such record, or lacks a member that may not be absent.
    template <class Request>
    static Shared<Request> ReadBody(const std::string& body) {
        Shared<Request> request;
        CheckBody(body, Request::StaticType(), [&] { request = ParseJson<Request>(body); });
        return request;
    }
    static void CheckBody(const std::string& body, const Type& type, const std::function<void()>& read);

    std::map<std::string, Route> m_routes;
};

void AddEventRaceRoutes(Routes& routes);
void AddLoginRoutes(Routes& routes);
void AddPlayerRoutes(Routes& routes);
void AddRaceRoutes(Routes& routes);
void AddTutorialRoutes(Routes& routes);

}  // namespace torvex::backend
