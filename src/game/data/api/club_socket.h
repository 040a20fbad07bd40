// What a club and its members tell each other over the club's socket.
#pragma once

#include "game/data/wire/clubs.h"

namespace torvex::game {

// From the backend.
ENUM(ClubSocketMessageType, int32_t, Sync = 1000, MemberStatusUpdate, MemberLeaveClub, ChannelSubscribeAck,
     ChannelUnsubscribeAck, ClubUpdate, ClubsLeaderboardDeltas, MemberJoinMessage)
// From the game.
ENUM(SocketSendMessageType, int32_t, None = -1, ReplayMessage = 10000)
ENUM(ClubSendMessageType, int32_t, None = -1, ChannelSubscribe = 10001, ChannelUnsubscribe)

// Statuses and points go only to members who have joined their channel.
ENUM(ClubSocketChannel, int32_t, ChannelManagement, MemberStatus = 10000, ClubLeaderboard)

// One frame: {"MessageId":7,"LastControlMessageId":5,"MessageType":1005,"Message":{"club":{…}}}
struct MessagingContainer : Record {
    REGISTERED(MessagingContainer)
public:
    MessagingContainer() = default;
    MessagingContainer(int64_t id, std::optional<int64_t> lastControl, int32_t type, Value message)
        : MessageId(id), LastControlMessageId(lastControl), MessageType(type), Message(std::move(message)) {}

    std::optional<int64_t> MessageId;  // by their sender's count
    // Only in control messages: the one before it on this connection, 0 for the first. Other messages may get lost.
    std::optional<int64_t> LastControlMessageId;
    std::optional<int32_t> MessageType;
    Value Message;

    bool IsControlMessage() const { return LastControlMessageId.has_value(); }
};

// ---- from the backend

struct TXClubSyncMessage : Record {
    REGISTERED(TXClubSyncMessage)
public:
    Shared<ClubsConfigObject> clubsConfig;
    Shared<TXClub> club;
    Shared<ClubPlayerDataObject> clubPlayerData;
    List<Shared<ClubMember>> clubMembers;
    List<Shared<ClubMemberStatusObject>> memberStatus;
    List<Shared<ClubLeaderboardEntryObject>> clubLeaderboard;
};

struct MemberStatusUpdateMessage : Record {
    REGISTERED(MemberStatusUpdateMessage)
public:
    List<Shared<ClubMemberStatusObject>> memberStatus;
};

struct MemberLeaveClubMessage : Record {
    REGISTERED(MemberLeaveClubMessage)
public:
    Guid vantorId;
};

struct ChannelJoinedMessage : Record {
    REGISTERED(ChannelJoinedMessage)
public:
    List<ClubSocketChannel> channelId;
};

struct ChannelLeftMessage : Record {
    REGISTERED(ChannelLeftMessage)
public:
    List<ClubSocketChannel> channelId;
};

struct ClubUpdateMessage : Record {
    REGISTERED(ClubUpdateMessage)
public:
    Shared<TXClub> club;
};

struct ClubLeaderboardDeltasMessage : Record {
    REGISTERED(ClubLeaderboardDeltasMessage)
public:
    Guid clubId;
    List<Guid> vantorIds;
    List<int64_t> scores;            // what each of them has now
    bool isFullLeaderboard = false;  // nobody is missing
};

struct MemberJoinMessage : Record {
    REGISTERED(MemberJoinMessage)
public:
    Shared<ClubMember> clubMember;
};

// ---- from the game

struct ReplayMessage : Record {
    REGISTERED(ReplayMessage)
public:
    int64_t id = 0;  // of the message that is missing
};

struct ChannelSubscribeMessage : Record {
    REGISTERED(ChannelSubscribeMessage)
public:
    List<int32_t> channelId;
    List<std::string> args;  // one for each channel, empty so far
};

struct ChannelUnsubscribeMessage : Record {
    REGISTERED(ChannelUnsubscribeMessage)
public:
    List<int32_t> channelId;
};

}  // namespace torvex::game
