/*
 * Keeps open club connections up to date by comparing what each listener was last told with the
 * club as it is now. Open sends the whole club and fills that snapshot; later both forms of
 * Refresh go through SendChanges, which sends what differs and updates the snapshot on the way.
 * Receive takes frames from the game, lets Answer change the channels or repeat an old frame, and
 * then refreshes that socket. New messages leave through Send, which numbers and keeps them.
 * m_online counts the sockets of each player and has to change before the club is refreshed.
 */
#include "backend/club_sockets.h"

#include "core/json.h"
#include "core/log.h"

namespace torvex::backend {

using namespace game;
using Type = ClubSocketMessageType;

namespace {

// These may not get lost: the game counts them, and asks for a missing one.
bool IsControl(Type type) {
    return type == Type::Sync || type == Type::MemberLeaveClub || type == Type::MemberJoinMessage ||
           type == Type::ClubUpdate;
}

// The points change all the time and have a message of their own.
std::string WithoutPoints(const TXClub& club) {
    // Works on a copy, since the club's record is shared and still needs its total. The text
    // serves only for comparison with the one sent before.
    TXClub plain = club;
    plain.clubPointsTotal = 0;
    return ToJson(plain);
}

template <class T>
Shared<T> MessageOf(const JsonObject& frame) {
    // Writes the inner object out as text again, so that the typed parser can read it.
    const auto message = ParseJson<T>(ToJson(frame["Message"]));
    if (!message) throw JsonError("a frame has no message");
    return message;
}

}  // namespace

// ---------------------------------------------------------------- who listens

void ClubSockets::Open(const Socket& socket, const SocketOwner& owner, DateTime now) {
    Listener& listener = m_listeners[socket];
    listener.player = owner.player;
    listener.device = owner.device;
    listener.club = m_clubs.ClubOf(owner.player);
    // Counted before anything is sent, so the player already appears online in his own first
    // message.
    ++m_online[owner.player];
    const std::optional<ClubNow> club = m_clubs.Find(listener.club, now);
    if (!club) return SendChanges(socket, listener, club);  // removed while his game heard nothing of it
    // This comes before the refresh because it fills the snapshot that SendChanges compares with.
    // The refresh then tells the other listeners of the club that he is online.
    SendEverything(socket, listener, *club);
    Refresh(listener.club, now);
}

void ClubSockets::Close(const Socket& socket, DateTime now) {
    // Taking the entry out of the map keeps it readable until the end of the method. A socket that
    // is closed a second time gives nothing here, so the player isn't counted down twice.
    const auto closed = m_listeners.extract(socket);
    if (!closed) return;
    const Listener& listener = closed.mapped();
    // IsOnline asks only whether the entry exists, so it must go at zero. With two devices
    // connected, closing one leaves a count of 1 and the player stays online.
    if (--m_online[listener.player] == 0) m_online.erase(listener.player);
    Refresh(listener.club, now);
}

void ClubSockets::Refresh(const Guid& club, DateTime now) {
    std::optional<ClubNow> found;
    bool isFound = false;
    for (auto& [socket, listener] : m_listeners) {
        if (listener.club != club || !club.IsValid()) continue;
        // The club is looked up at most once, and only if somebody listens. The flag is separate
        // from the result because a club that no longer exists gives an empty result, which would
        // otherwise be looked up again for each listener.
        if (!std::exchange(isFound, true)) found = m_clubs.Find(club, now);
        SendChanges(socket, listener, found);
    }
}

void ClubSockets::Refresh(const Socket& socket, DateTime now) {
    const auto found = m_listeners.find(socket);
    if (found == m_listeners.end() || !found->second.club.IsValid()) return;
    SendChanges(socket, found->second, m_clubs.Find(found->second.club, now));
}

// Someone in a race counts as online even without an open socket.
bool ClubSockets::IsOnline(const ClubMemberNow& member) const {
    return member.isRacing || m_online.contains(member.id);
}

// ---------------------------------------------------------------- what they hear

void ClubSockets::Send(const Socket& socket, Listener& listener, Type type, const Record& message) {
    constexpr size_t kKept = 100;
    std::string frame = "{\"MessageId\":" + std::to_string(++listener.lastId);
    // A control frame names the control frame before it, so a gap can be noticed. If frame 4 was
    // one and 5 and 6 were not, the next has MessageId 7 and LastControlMessageId 4. The old
    // number must be written before it is replaced.
    if (IsControl(type)) {
        frame += ",\"LastControlMessageId\":" + std::to_string(listener.lastControlId);
        listener.lastControlId = listener.lastId;
    }
    frame += ",\"MessageType\":" + std::to_string(static_cast<int>(type)) +
             ",\"Message\":" + ToJson(message) + "}";
    // Kept word for word with its number, so that a replay is the same frame. Only the newest 100
    // remain.
    listener.sent.emplace_back(listener.lastId, frame);
    if (listener.sent.size() > kKept) listener.sent.pop_front();
    socket->Send(std::move(frame));
}

Shared<ClubMember> ClubSockets::MemberRecord(const ClubNow& club, const ClubMemberNow& member) const {
    const auto record = Make<ClubMember>();
    record->vantorId = member.id;
    record->displayName = member.name;
    record->socialId = member.socialId;
    record->role = static_cast<int32_t>(member.id == club.club->ownerId ? ClubMemberRole::Owner
                                                                        : ClubMemberRole::Member);
    return record;
}

// Builds the full message and the listener's snapshot in one pass, so both describe the same
// moment. The subscribed channels are left alone and outlast a new season.
void ClubSockets::SendEverything(const Socket& socket, Listener& listener, const ClubNow& club) {
    TXClubSyncMessage sync;
    sync.clubsConfig = ClubsConfigOf(m_tables);
    sync.club = club.club;
    sync.clubPlayerData = Make<ClubPlayerDataObject>();
    sync.clubPlayerData->vantorId = listener.player;
    sync.clubPlayerData->clubId = club.club->clubId;
    sync.clubMembers = List<Shared<ClubMember>>::New();
    sync.memberStatus = List<Shared<ClubMemberStatusObject>>::New();
    sync.clubLeaderboard = List<Shared<ClubLeaderboardEntryObject>>::New();
    const auto addScore = [&](const Guid& player, int64_t points) {
        const auto entry = Make<ClubLeaderboardEntryObject>();
        entry->vantorId = player;
        entry->clubPoints = static_cast<int32_t>(points);
        sync.clubLeaderboard.Add(entry);
        // The player's own score goes into his personal record too.
        if (player == listener.player) sync.clubPlayerData->clubPoints = entry->clubPoints;
    };
    listener.members.clear();
    for (const ClubMemberNow& member : club.members) {
        const Known& known = listener.members[member.id] = {member.name, member.points, IsOnline(member)};
        sync.clubMembers.Add(MemberRecord(club, member));
        const auto status = Make<ClubMemberStatusObject>();
        status->vantorId = member.id;
        status->onlineState = static_cast<ClubMemberOnlineStateObject>(known.isOnline);
        sync.memberStatus.Add(status);
        addScore(member.id, member.points);
    }
    // These scores appear in the leaderboard only, without a member record or a status.
    for (const auto& [player, points] : club.formerPoints) addScore(player, points);
    listener.season = club.season;
    listener.record = WithoutPoints(*club.club);
    // The message carries every score, so nothing is owed from earlier changes.
    listener.hasWrongTotal = listener.lacksOwnPoints = false;
    listener.ownPoints = sync.clubPlayerData->clubPoints;
    Send(socket, listener, Type::Sync, sync);
}

void ClubSockets::SendChanges(const Socket& socket, Listener& listener, const std::optional<ClubNow>& club) {
    const auto sayLeft = [&](const Guid& player) {
        MemberLeaveClubMessage message;
        message.vantorId = player;
        Send(socket, listener, Type::MemberLeaveClub, message);
    };
    // Without a valid club, both forms of Refresh pass over this socket from now on, so the
    // farewell is sent once.
    if (!club || !club->Find(listener.player)) {
        listener.club = {};  // there is nothing more to say; the game hangs up
        return sayLeft(listener.player);
    }
    // Points only grow in the game, but for this message.
    if (club->season != listener.season) return SendEverything(socket, listener, *club);

    // Collected first, because erasing from the map while walking through it would break the loop.
    std::vector<Guid> left;
    for (const auto& [member, known] : listener.members)
        if (!club->Find(member)) left.push_back(member);
    for (const Guid& member : left) {
        listener.members.erase(member);
        // Remembered until SendPoints next runs, which then sends the full leaderboard instead of
        // single scores.
        listener.hasWrongTotal = true;
        sayLeft(member);
    }
    for (const ClubMemberNow& member : club->members) {
        const auto [known, isNew] = listener.members.try_emplace(member.id);
        // The new name is stored in the same step. A known member with a new name is announced
        // like one who joins, which carries the name to the game.
        if (std::exchange(known->second.name, member.name) == member.name && !isNew) continue;
        // A newcomer without points leaves the total as it was.
        listener.hasWrongTotal |= isNew && member.points > 0;
        MemberJoinMessage message;
        message.clubMember = MemberRecord(*club, member);
        Send(socket, listener, Type::MemberJoinMessage, message);
    }
    if (const int64_t points = club->Find(listener.player)->points;
        std::exchange(listener.ownPoints, points) != points)
        listener.lacksOwnPoints |= m_clubs.LastEarnerOf(listener.player) != listener.device;
    // A change of the points alone sends nothing here, but the message that is sent carries the
    // club with its current total.
    if (std::string record = WithoutPoints(*club->club); record != listener.record) {
        listener.record = std::move(record);
        ClubUpdateMessage message;
        message.club = club->club;
        Send(socket, listener, Type::ClubUpdate, message);
    }
    // Without the subscription the remembered statuses and points stay old, so the differences
    // gather and go out at the first refresh after the game subscribes.
    if (listener.channels.contains(ClubSocketChannel::MemberStatus)) SendStatuses(socket, listener, *club);
    if (listener.channels.contains(ClubSocketChannel::ClubLeaderboard)) SendPoints(socket, listener, *club);
}

// SendChanges has already matched the snapshot to the members, so each of them has an entry here.
void ClubSockets::SendStatuses(const Socket& socket, Listener& listener, const ClubNow& club) {
    MemberStatusUpdateMessage message;
    message.memberStatus = List<Shared<ClubMemberStatusObject>>::New();
    for (const ClubMemberNow& member : club.members) {
        const bool isOnline = IsOnline(member);
        if (std::exchange(listener.members[member.id].isOnline, isOnline) == isOnline) continue;
        const auto status = Make<ClubMemberStatusObject>();
        status->vantorId = member.id;
        status->onlineState = static_cast<ClubMemberOnlineStateObject>(isOnline);
        message.memberStatus.Add(status);
    }
    if (!message.memberStatus.IsEmpty()) Send(socket, listener, Type::MemberStatusUpdate, message);
}

// The game adds the points that it earns itself when an answer brings them. This frame may be faster than the answer, and
// they would count twice. Of the player's own points it only hears when another of his devices has earned some.
void ClubSockets::SendPoints(const Socket& socket, Listener& listener, const ClubNow& club) {
    // The two lists belong together by position. The scores are totals and not differences: a
    // member who goes from 120 to 150 is sent as 150.
    ClubLeaderboardDeltasMessage message;
    message.clubId = club.club->clubId;
    message.vantorIds = List<Guid>::New();
    message.scores = List<int64_t>::New();
    message.isFullLeaderboard = std::exchange(listener.hasWrongTotal, false);
    const auto add = [&](const Guid& player, int64_t points) {
        message.vantorIds.Add(player);
        message.scores.Add(points);
    };
    for (const ClubMemberNow& member : club.members) {
        // The snapshot is updated for every member, whether or not his score is sent.
        const bool isKnown =
            std::exchange(listener.members[member.id].points, member.points) == member.points;
        // For the player himself a changed score isn't enough; the mark from SendChanges decides.
        // A full leaderboard includes him in any case.
        const bool isNews =
            member.id == listener.player ? std::exchange(listener.lacksOwnPoints, false) : !isKnown;
        if (isNews || message.isFullLeaderboard) add(member.id, member.points);
    }
    if (message.isFullLeaderboard)
        for (const auto& [player, points] : club.formerPoints) add(player, points);
    if (!message.vantorIds.IsEmpty()) Send(socket, listener, Type::ClubsLeaderboardDeltas, message);
}

// ---------------------------------------------------------------- what they ask for

void ClubSockets::Receive(const Socket& socket, const std::string& frame, DateTime now) {
    constexpr uint16_t kInvalidData = 1007;
    const auto found = m_listeners.find(socket);
    if (found == m_listeners.end()) return;
    try {
        Answer(socket, found->second, ParseAnyJson(frame).As<JsonObject>());
    } catch (const Error& error) {
        LogWarning(std::string("a club socket sent what nobody can read: ") + error.what());
        return socket->Close(kInvalidData);
    }
    // Runs after each frame that could be read, so a new subscription gets what has changed at
    // once, behind its acknowledgement.
    Refresh(socket, now);
}

void ClubSockets::Answer(const Socket& socket, Listener& listener, const JsonObject& frame) {
    // Stays a plain number because it is compared with values of two different enums. A type that
    // matches none of the branches gets no answer.
    const auto type = frame["MessageType"].As<int32_t>();
    const auto acknowledge = [&](auto message, Type answer, const List<int32_t>& asked, const auto& change) {
        // Lists only what was accepted: unknown channels are dropped and repeated ones count once.
        // If nothing is left, the answer still goes out with an empty list.
        message.channelId = List<ClubSocketChannel>::New();
        for (const int32_t channel : asked) {
            const auto known = static_cast<ClubSocketChannel>(channel);
            if (known != ClubSocketChannel::MemberStatus && known != ClubSocketChannel::ClubLeaderboard)
                continue;
            if (message.channelId.Contains(known)) continue;
            change(known);
            message.channelId.Add(known);
        }
        Send(socket, listener, answer, message);
    };
    if (type == static_cast<int32_t>(ClubSendMessageType::ChannelSubscribe)) {
        acknowledge(ChannelJoinedMessage(), Type::ChannelSubscribeAck,
                    MessageOf<ChannelSubscribeMessage>(frame)->channelId,
                    [&](ClubSocketChannel channel) { listener.channels.insert(channel); });
    } else if (type == static_cast<int32_t>(ClubSendMessageType::ChannelUnsubscribe)) {
        acknowledge(ChannelLeftMessage(), Type::ChannelUnsubscribeAck,
                    MessageOf<ChannelUnsubscribeMessage>(frame)->channelId,
                    [&](ClubSocketChannel channel) { listener.channels.erase(channel); });
    } else if (type == static_cast<int32_t>(SocketSendMessageType::ReplayMessage)) {
        const int64_t wanted = MessageOf<ReplayMessage>(frame)->id;
        // The frame goes straight to the socket and not through Send, which would give it a new
        // number and keep it a second time.
        const auto sent = std::ranges::find(listener.sent, wanted, &std::pair<int64_t, std::string>::first);
        if (sent != listener.sent.end()) return socket->Send(sent->second);
        socket->Close(
            1011);  // unanswered, it would hold back all later messages; the next connection starts anew
    }
}

}  // namespace torvex::backend
