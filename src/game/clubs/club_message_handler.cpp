/*
 * Parses a club's socket messages and sends them on as events of ClubEventCode. TryProcessMessage
 * checks the type number, RouteClubMessage picks the record and the event for it, and RouteMessage
 * parses and routes. No state is kept here; changing the club is left to subscribers such as
 * TXClubManager.
 */
#include "game/clubs/club_message_handler.h"

#include "core/debug.h"
#include "core/events/event_router.h"

namespace torvex::game {
namespace {

// Most events carry the whole message, some only what is in it.
template <class Message>
void RouteMessage(const std::string& json, ClubEventCode event) {
    if (const auto message = ParseJson<Message>(json)) EventRouter::Route(event, message);
}
// The part is routed even if it is null: a ClubUpdate without a club reaches TXClubManager as the
// news that the player is in none.
template <class Message, class Part>
void RouteMessage(const std::string& json, ClubEventCode event, Part Message::*part) {
    if (const auto message = ParseJson<Message>(json)) EventRouter::Route(event, (*message).*part);
}

void RouteClubMessage(ClubSocketMessageType type, const std::string& json) {
    using enum ClubEventCode;
    // There is no default, as TryProcessMessage has already turned away numbers without a name. A
    // new type needs a case here, or it counts as processed without any event.
    switch (type) {
        case ClubSocketMessageType::Sync:
            return RouteMessage<TXClubSyncMessage>(json, Network_ReceivedUserClubSync);
        case ClubSocketMessageType::MemberStatusUpdate:
            return RouteMessage<MemberStatusUpdateMessage>(json, Network_ReceivedMemberStatusUpdate);
        case ClubSocketMessageType::MemberLeaveClub:
            return RouteMessage<MemberLeaveClubMessage>(json, Network_ReceivedMemberLeaveClub);
        case ClubSocketMessageType::ChannelSubscribeAck:
            return RouteMessage(json, Network_ClubSocketChannelJoined, &ChannelJoinedMessage::channelId);
        case ClubSocketMessageType::ChannelUnsubscribeAck:
            return RouteMessage(json, Network_ClubSocketChannelLeft, &ChannelLeftMessage::channelId);
        case ClubSocketMessageType::ClubUpdate:
            return RouteMessage(json, Network_ReceivedUserClub, &ClubUpdateMessage::club);
        case ClubSocketMessageType::ClubsLeaderboardDeltas:
            return RouteMessage<ClubLeaderboardDeltasMessage>(json, Network_ReceivedClubLeaderboardDeltas);
        case ClubSocketMessageType::MemberJoinMessage:
            return RouteMessage<MemberJoinMessage>(json, Network_ReceivedMemberJoin);
    }
}

}  // namespace

void ClubMessageHandler::OnSyncedOpen() { EventRouter::Route(ClubEventCode::Network_ClubSocketOpen); }

// Listeners read the list by position: the message first, then the code.
void ClubMessageHandler::OnSyncedClose(const std::string& message, GameCloseStatusCode code) {
    EventRouter::Route(ClubEventCode::Network_ClubSocketClosed, List<Value>{message, code});
}

void ClubMessageHandler::OnSyncedConnectionFail() {
    MessageHandler::OnSyncedConnectionFail();
    EventRouter::Route(ClubEventCode::Network_ClubSocketConnectionFail);
}

bool ClubMessageHandler::TryProcessMessage(const MessagingContainer& message) {
    // MessageType has to hold a value here. The cast takes unknown numbers too, so it is the
    // lookup by name below that rejects them.
    const auto type = static_cast<ClubSocketMessageType>(*message.MessageType);
    const std::string json = ToJson(message.Message);
    Debug::Log("NormalProcessMessage : {0}, \njToken : \n{1}", NameOf(type), json);
    if (!DescribeEnum(type).NameOf(*message.MessageType)) return false;
    // A malformed message is logged and reported as not processed. Errors other than JsonError
    // pass through to the caller.
    try {
        RouteClubMessage(type, json);
        return true;
    } catch (const JsonError& error) {
        Debug::LogError(
            "ProcessMessage - Exception occurred (possibly while deserializing the data) with message: {0}. "
            "The error "
            "is: {1}",
            NameOf(type), error.what());
        return false;
    }
}

}  // namespace torvex::game
