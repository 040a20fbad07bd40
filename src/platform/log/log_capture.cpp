/*
 * Listens to the four log events of VantorCore and repeats their lines in the game's log. Start
 * subscribes the handlers; from then on each line arrives with a flag that tells whether it was
 * already written, and is dropped if so. Plain lines, warnings and errors go through ExtractTopic,
 * which picks the topic and shortens the text.
 */
#include "platform/log/log_capture.h"

#include <regex>

#include "core/enum_utils.h"
#include "platform/device/vantor_core.h"

namespace torvex::game {

void VantorLogCapture::Start() {
    // The initialiser of a static local runs once, even with several threads calling, so no
    // handler is added twice.
    [[maybe_unused]] static const bool isListening = [] {
        VantorCore::LogEvent.Add(&OnVantorCoreLog);
        VantorCore::LogWarningEvent.Add(&OnVantorCoreLogWarning);
        VantorCore::LogErrorEvent.Add(&OnVantorCoreLogError);
        VantorCore::LogExceptionEvent.Add(&OnVantorCoreLogException);
        return true;
    }();
}

// "VantorCore[Prefs] - saved" becomes "[Prefs] saved".
Topic VantorLogCapture::ExtractTopic(std::string& text) {
    static const std::regex kName(R"((Vantor\w+)(\[\w+\])?(?::| -)? )");
    std::smatch parts;
    // The name has to stand at the very start; one further on in the text is left alone.
    if (!std::regex_search(text, parts, kName, std::regex_constants::match_continuous)) return Topic::Vantor;
    const std::optional<Topic> topic = TryParse<Topic>(parts[1].str());
    if (!topic) return Topic::Vantor;

    // The matches point into text, so both parts are copied out before text is overwritten.
    const std::string source = parts[2], message = parts.suffix();
    text = source.empty() ? message : source + " " + message;
    return *topic;
}

void VantorLogCapture::OnVantorCoreLog(const std::string& text, bool wasOutput) {
    if (wasOutput) return;
    // ExtractTopic changes its argument, so it gets a copy of the event's text.
    std::string message = text;
    const Topic topic = ExtractTopic(message);
    Debug::Log(topic, message);
}

void VantorLogCapture::OnVantorCoreLogWarning(const std::string& text, bool wasOutput) {
    if (wasOutput) return;
    std::string message = text;
    const Topic topic = ExtractTopic(message);
    Debug::LogWarning(topic, message);
}

void VantorLogCapture::OnVantorCoreLogError(const std::string& text, bool wasOutput) {
    if (wasOutput) return;
    std::string message = text;
    const Topic topic = ExtractTopic(message);
    Debug::LogError(topic, message);
}

void VantorLogCapture::OnVantorCoreLogException(const std::exception& error, bool wasOutput) {
    if (!wasOutput) Debug::LogException(Topic::Vantor, error);
}

}  // namespace torvex::game
