// What the backend keeps of a club's chat. The game has no chat yet; these records only say how it would arrive.
#pragma once

#include "core/registry.h"

namespace torvex::game {

ENUM(ClubChatMessageType, int32_t, Text, Emote)
ENUM(ClubChatReportType, int32_t, Spam, Bullying, CheatsOrExploit, TradingAccounts,
     SellingInGameCurrencyOrItems, EncouragingRuleBreaking, InstigatingArguments, EncouragingSelfHarm,
     OffensiveLanguage, SexualSolicitations, SexuallyOrientedActivitiesOrRolePlaying, CensorsBypassAttempt,
     OffensiveUsernames, SharingPersonalInformation, SharingSocialMediaProfiles)

struct ClubChatLogObject : Record {
    REGISTERED(ClubChatLogObject)
public:
    Guid MessageId, VantorId;  // VantorId: who wrote it
    DateTime MessageTime;
    game::ClubChatMessageType ClubChatMessageType = game::ClubChatMessageType::Text;
    std::optional<std::string> Content, ProfanityResult;
    int32_t NumReports = 0;
    List<ClubChatReportType> LastReportReasons;
    List<Guid> LastReportVantorIds;
    std::optional<std::string> OriginalMessage;               // before somebody of the house changed it
    std::optional<std::string> AdminDisplayName, AdminEmail;  // who did
};

// Where the next page of the history begins.
struct TableContinuationToken : Record {
    REGISTERED(TableContinuationToken)
public:
    std::optional<std::string> NextPartitionKey, NextRowKey, NextTableName;
};

// One page of the history.
struct ClubChatLogContinuationObject : Record {
    REGISTERED(ClubChatLogContinuationObject)
public:
    List<Shared<ClubChatLogObject>> Logs;
    DateTime SearchStart;
    Shared<TableContinuationToken> Token;
};

// An announcement to all clubs.
struct GameWideMessage : Record {
    REGISTERED(GameWideMessage)
public:
    Guid MessageId;
    DateTime StartTime, EndTime;
    ClubChatMessageType MessageType = ClubChatMessageType::Text;
    std::optional<std::string> Content;
};

// ---- frames of the chat's socket

struct ChatMessage : Record {
    REGISTERED(ChatMessage)
public:
    Shared<ClubChatLogObject> Message;
};

struct ChatHistoryMessage : Record {
    REGISTERED(ChatHistoryMessage)
public:
    Shared<ClubChatLogContinuationObject> Message;
};

struct GameWideChatMessage : Record {
    REGISTERED(GameWideChatMessage)
public:
    Shared<GameWideMessage> Message;
};

// The backend couldn't use a frame of the game.
struct BadClientRequestMessage : Record {
    REGISTERED(BadClientRequestMessage)
public:
    std::optional<std::string> Message;
    int64_t ClientMessageId = 0;
};

struct ClientChatMessage : Record {
    REGISTERED(ClientChatMessage)
public:
    std::optional<std::string> Content;
    ClubChatMessageType MessageType = ClubChatMessageType::Text;
};

struct MoreHistoryMessage : Record {
    REGISTERED(MoreHistoryMessage)
public:
    int32_t MaxMessages = 0;
    DateTime SearchStart;
    Shared<TableContinuationToken> Token;
};

struct VantorKeepAliveMessage : Record {
    REGISTERED(VantorKeepAliveMessage)
};

}  // namespace torvex::game
