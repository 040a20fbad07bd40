#include "game/data/wire/club_chat.h"

namespace torvex::game {

DESCRIBE(ClubChatLogObject, Record) {
    KEYS("MessageId", MessageId, "VantorId", VantorId, "MessageTime", MessageTime, "ClubChatMessageType",
         ClubChatMessageType, "Content", Content, "ProfanityResult", ProfanityResult, "NumReports",
         NumReports, "LastReportReasons", LastReportReasons, "LastReportVantorIds", LastReportVantorIds,
         "OriginalMessage", OriginalMessage, "AdminDisplayName", AdminDisplayName, "AdminEmail", AdminEmail);
}
DESCRIBE(TableContinuationToken, Record) {
    KEYS("NextPartitionKey", NextPartitionKey, "NextRowKey", NextRowKey, "NextTableName", NextTableName);
}
DESCRIBE(ClubChatLogContinuationObject, Record) {
    KEYS("Logs", Logs, "SearchStart", SearchStart, "Token", Token);
}
DESCRIBE(GameWideMessage, Record) {
    KEYS("MessageId", MessageId, "StartTime", StartTime, "EndTime", EndTime, "MessageType", MessageType,
         "Content", Content);
}

DESCRIBE(ChatMessage, Record) { MEMBER_KEYS(Message); }
DESCRIBE(ChatHistoryMessage, Record) { MEMBER_KEYS(Message); }
DESCRIBE(GameWideChatMessage, Record) { MEMBER_KEYS(Message); }
DESCRIBE(BadClientRequestMessage, Record) { MEMBER_KEYS(Message, ClientMessageId); }
DESCRIBE(ClientChatMessage, Record) { MEMBER_KEYS(Content, MessageType); }
DESCRIBE(MoreHistoryMessage, Record) { MEMBER_KEYS(MaxMessages, SearchStart, Token); }
DESCRIBE(VantorKeepAliveMessage, Record) {}

}  // namespace torvex::game
