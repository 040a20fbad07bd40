// What every request passes through, from its bytes to its response.
#pragma once

#include "backend/backups.h"
#include "backend/club_sockets.h"
#include "backend/routes.h"
#include "backend/server.h"
#include "backend/settings.h"

namespace torvex::backend {

class Pipeline {
public:
    struct Setup {
        std::string dataFolder, tableFolder;
        bool isDeveloper = false;  // allows paths under debug/
    };
    explicit Pipeline(const Setup& setup);

    // Runs the requests one after the other as one transaction and answers them once it is stored.
    void Run(std::vector<Waiting> requests);
    Routes& GetRoutes() { return m_routes; }
    Settings& GetSettings() { return *m_settings; }
    void StartBackups() { m_backups.Start(); }
    bool CopyDatabase() { return m_backups.Copy(); }
    void SetClock(double secondsAhead) { m_clockAhead = secondsAhead; }

private:
    HttpReply Answer(const HttpRequest& request);
    HttpReply ServeTable(const std::string& hash) const;
    HttpReply ServeRegionRules() const;
    const Route& FindRoute(const HttpRequest& request) const;
    void RestoreClub(const Guid& club);
    void RunWithCopy(const UnreadableRecord& record, const Route& route, const HttpRequest& request,
                     HttpReply& reply);
    void RunRoute(const Route& route, const HttpRequest& request, HttpReply& reply);
    void LoadPlayer(Call& call, bool isRepeated);
    // None when the reply is a refusal whose changes are kept; any other one is thrown.
    Shared<Record> Handle(const Route& route, Call& call, const std::string& nonce, HttpReply& reply);
    Shared<Token> CheckToken(Access access, const HttpRequest& request) const;
    void CheckApp(const HttpRequest& request) const;
    // Refuses a request for the club's socket like any other.
    SocketOwner OwnerOfSocket(const HttpRequest& request);
    void TellClubs(const std::vector<Waiting>& batch);
    void HandleSocket(const Waiting& waiting, DateTime now);
    Shared<Record> AnsweredBefore(const Token& token, const std::string& nonce, const Route& route);
    void Remember(const Token& token, const std::string& nonce, const std::string& path,
                  const std::string& answer);
    void DeleteFromCopies(const Guid& player);
    void FollowSimulatedTime(const HttpRequest& request);
    void AddEnvelope(Record& answer, const Call& call);
    Player OwnerOf(const std::string& accessToken, const Player& player);
    DateTime Now() const;

    Setup m_setup;
    double m_clockAhead = 0;                    // of the machine's own clock
    std::map<std::string, HttpReply> m_forced;  // by developers, for a path
    std::vector<Guid> m_deleted;                // players who are still in the copies
    std::set<Guid> m_beyondHelp;                // players without a copy that can be read
    Shared<Settings> m_settings;
    Keys m_keys;
    Tables m_tables;
    PublishedTables m_published;
    Backups m_backups;  // looks at the file before the store opens it
    Store m_store;
    Clubs m_clubs;
    ClubSockets m_clubSockets;
    Routes m_routes;
};

}  // namespace torvex::backend
