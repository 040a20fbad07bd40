// Where a team's chat would get the log. It holds the settings only; nothing is sent.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

class LogToSlack : public Component {
    REGISTERED(LogToSlack)
public:
    static constexpr const char* kPostMessageURL = "https://chat.invalid/postMessage";
    static constexpr float kPostMessageFrequency = 1.5f;  // seconds between two posts

    struct Message {
        Severity LogType = Severity::Info;
        std::string MessageString, MessageStackTrace;
    };

protected:
    std::string m_token, m_channel, m_iconEmoji;
};

// What of this game's log would stay out of the chat.
class GameLogToSlack : public LogToSlack {
    REGISTERED(GameLogToSlack)
public:
    static constexpr std::string_view kDeviceNamesToIgnore[] = {"pit-wall", "paddock", "test-bench"};
    static constexpr std::string_view kLogStringIgnoreSearchTerms[] = {
        "debug.keystore", "render texture of the default format can't be created",
        "resource generation tool is missing"};
    static constexpr int kNumStackTraceLinesToShow = 4;
};

}  // namespace torvex::game
