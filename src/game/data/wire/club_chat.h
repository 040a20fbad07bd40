// What the backend keeps of a club's chat. The game has no chat yet; these records only say how it would arrive.
#pragma once

#include "core/registry.h"

namespace torvex::game {

ENUM(ClubChatMessageType, int32_t, Text, Emote)
ENUM(ClubChatReportType, int32_t, Spam, Bullying, CheatsOrExploit, TradingAccounts,
     SellingInGameCurrencyOrItems, EncouragingRuleBreaking, InstigatingArguments, EncouragingSelfHarm,
     OffensiveLanguage, SexualSolicitations, SexuallyOrientedActivitiesOrRolePlaying, CensorsBypassAttempt,
     OffensiveUsernames, SharingPersonalInformation, SharingSocialMediaProfiles)

// Message types of the chat's socket, from the backend and from the game.
ENUM(ClubChatSocketMessageType, int32_t, VantorKeepAlive, TextMessage, BadClientRequestMessage,
     ServerChat = 1000, ServerChatHistory, GameWideChat, ModeratedServerChat, MoreChatHistoryMessage)
ENUM(ClubChatClientSocketMessageType, int32_t, VantorKeepAlive, TextMessage, ReplayMessage = 10000,
     ClientChat, MoreHistory)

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

}  // namespace torvex::game
