// The open sockets of club members. The backend remembers what each game knows of its club, and sends what has changed
// since: so no request has to tell members what it did.
#pragma once

#include <deque>
#include <set>

#include "backend/clubs.h"
#include "backend/server.h"
#include "game/data/api/club_socket.h"

namespace torvex::backend {

struct SocketOwner {
    Guid player;
    std::string device;
};

class ClubSockets {
public:
    ClubSockets(const Clubs& clubs, const Tables& tables) : m_clubs(clubs), m_tables(tables) {}

    using Socket = std::shared_ptr<WebSocket>;
    void Open(const Socket& socket, const SocketOwner& owner, DateTime now);
    void Receive(const Socket& socket, const std::string& frame, DateTime now);
    void Close(const Socket& socket, DateTime now);
    void Refresh(const Socket& socket, DateTime now);  // simulated members come, go and score by themselves
    void Refresh(const Guid& club, DateTime now);

private:
    struct Known {
        std::string name;
        int64_t points = 0;
        bool isOnline = false;
    };
    struct Listener {
        Guid player, club;
        std::string device;
        std::set<game::ClubSocketChannel> channels;

        // ---- what the game knows
        int32_t season = 0;
        std::string record;  // of the club
        std::map<Guid, Known> members;
        bool hasWrongTotal = false;  // it takes the points of a member along when he leaves or comes back
        int64_t ownPoints = 0;
        bool lacksOwnPoints = false;  // those that another of the player's devices has earned

        // ---- frames
        int64_t lastId = 0, lastControlId = 0;
        std::deque<std::pair<int64_t, std::string>> sent;  // the game may ask for one again
    };

    bool IsOnline(const ClubMemberNow& member) const;
    Shared<game::ClubMember> MemberRecord(const ClubNow& club, const ClubMemberNow& member) const;
    void Send(const Socket& socket, Listener& listener, game::ClubSocketMessageType type,
              const Record& message);
    void SendEverything(const Socket& socket, Listener& listener, const ClubNow& club);
    void SendChanges(const Socket& socket, Listener& listener, const std::optional<ClubNow>& club);
    void SendStatuses(const Socket& socket, Listener& listener, const ClubNow& club);
    void SendPoints(const Socket& socket, Listener& listener, const ClubNow& club);
    void Answer(const Socket& socket, Listener& listener, const JsonObject& frame);

    const Clubs& m_clubs;
    const Tables& m_tables;
    std::map<Socket, Listener> m_listeners;
    std::unordered_map<Guid, int> m_online;  // open sockets of a player
};

}  // namespace torvex::backend
