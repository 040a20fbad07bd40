/*
 * Describes the three text settings of LogToSlack; GameLogToSlack adds none.
 */
#include "platform/log/log_to_slack.h"

namespace torvex::game {

DESCRIBE(LogToSlack, Component) { FIELDS(m_token, m_channel, m_iconEmoji); }
DESCRIBE(GameLogToSlack, LogToSlack) {}

}  // namespace torvex::game
