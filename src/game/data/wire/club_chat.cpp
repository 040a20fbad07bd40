/*
 * Ties the fields of the chat records to their keys in the backend's data. The keys are written
 * out as strings, so renaming a member leaves the data format as it is, while a new field needs a
 * pair here to be part of it.
 */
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

// The three frames here share the key Message but hold different records, so the key alone doesn't
// tell them apart.
DESCRIBE(ChatMessage, Record) { KEYS("Message", Message); }
DESCRIBE(ChatHistoryMessage, Record) { KEYS("Message", Message); }
DESCRIBE(GameWideChatMessage, Record) { KEYS("Message", Message); }
DESCRIBE(BadClientRequestMessage, Record) { KEYS("Message", Message, "ClientMessageId", ClientMessageId); }
DESCRIBE(ClientChatMessage, Record) { KEYS("Content", Content, "MessageType", MessageType); }
// SearchStart and Token have the same types and keys as in ClubChatLogContinuationObject, the page
// of history.
DESCRIBE(MoreHistoryMessage, Record) {
    KEYS("MaxMessages", MaxMessages, "SearchStart", SearchStart, "Token", Token);
}
DESCRIBE(VantorKeepAliveMessage, Record) {}

}  // namespace torvex::game
