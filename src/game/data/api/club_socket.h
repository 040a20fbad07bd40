// What a club and its members tell each other over the club's socket. Each frame is one JSON object:
//   {"MessageId":7,"LastControlMessageId":5,"MessageType":1005,"Message":{"club":{…}}}
// A control message names the control message before it on this connection, the first one 0. Others lack that key and
// may get lost.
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
