// Passes what the platform logs on to the game's log, under the topic that the line names: "VantorStore: …".
#pragma once

#include "core/debug.h"

namespace torvex::game {

class VantorLogCapture {
public:
    static void Start();  // for the whole run; a second call changes nothing

    // Takes the name off the text. A text without the name of a topic keeps all of it, under Topic::Vantor.
    static Topic ExtractTopic(std::string& text);

private:
    // Lines that a provider of the platform's log has written are left out.
    static void OnVantorCoreLog(const std::string& text, bool wasOutput);
    static void OnVantorCoreLogWarning(const std::string& text, bool wasOutput);
    static void OnVantorCoreLogError(const std::string& text, bool wasOutput);
    static void OnVantorCoreLogException(const std::exception& error, bool wasOutput);
};

}  // namespace torvex::game
