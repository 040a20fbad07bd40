/*
 * Downloads a ghost in a coroutine, with growing pauses between attempts. FaultOf judges each
 * answer: a faultless one goes to ReadGhost and ends the loop, any other joins the list of
 * failures. The result starts out as AI driving and changes only when readable bytes arrive, so
 * each way out of the loop leaves a config for the callback.
 */
#include "game/live_events/ghost_requester.h"

#include "core/letter_case.h"
#include "engine/net/http.h"

namespace torvex::game {
namespace {

// Only a binary answer is a ghost: a page of some proxy on the way may say 200, too.
std::string FaultOf(const HttpResponse& response) {
    if (response.status == 0) return response.error.empty() ? "Unknown ghost request error" : response.error;
    const auto type = std::ranges::find_if(
        response.headers, [](const auto& header) { return ToUpper(header.first) == "CONTENT-TYPE"; });
    // The type is judged before the status, so a 404 with an HTML page is reported as a wrong
    // type.
    if (type == response.headers.end()) return "Response headers has no Content-Type";
    if (type->second.find("application/octet-stream") == std::string::npos)
        return "Invalid response Content-Type: " + type->second;
    return response.status == 200 ? "" : "Unknown ghost request error";
}

GhostConfig ReadGhost(const std::string& bytes, const std::string& url) {
    if (const Shared<Ghost> ghost = Ghost::DeserialiseFromBinary(bytes)) {
        Debug::Log("Received and deserialised ghost of length {0} from: {1}", bytes.size(), url);
        return {GhostConfig::GhostMode::ReplayGhostData, ghost};
    }
    Debug::LogError("Unable to deserialize ghost data received from: {0}", url);
    return {GhostConfig::GhostMode::AIAsGhost, nullptr};
}

}  // namespace

Routine GhostRequester::GetGhost(std::string url, AfterTimeout afterTimeout,
                                 std::function<void(const Result&)> callback) {
    Result result{{GhostConfig::GhostMode::AIAsGhost, nullptr}, {}};
    if (url.empty()) Debug::Log("No ghost to download so falling back to using AI as ghost.");

    for (int attempt = 0; !url.empty() && attempt < k_numGhostDownloadAttempts; ++attempt) {
        // Six pauses fit between seven attempts: the second attempt waits for entry 0, 0.2
        // seconds, and the seventh for entry 5, 10 seconds.
        if (attempt > 0) co_await RealSeconds(k_ghostDownloadBackoffStrategy[attempt - 1]);
        const double start = Clock::RealTime();
        // Shared with the callback, so that a late answer still has somewhere to go if the routine
        // is gone by then.
        const auto answer = std::make_shared<std::optional<HttpResponse>>();
        Http::Send({.url = url,
                    .headers = {{"Accept-Encoding", "gzip"}},
                    .timeout = kTimeout,
                    .largestAnswer = kLargestGhost},
                   [answer](const HttpResponse& response) { *answer = response; });
        co_await Until([answer] { return answer->has_value(); });

        const HttpResponse& response = **answer;
        const std::string fault = FaultOf(response);
        if (fault.empty()) {
            result.config = ReadGhost(response.body, url);
            // Also when the bytes couldn't be read as a ghost: a complete answer isn't fetched
            // again.
            break;
        }
        result.failures.push_back({response.status, fault});
        Debug::LogError("Failed to retrieve ghost from {0}\nError: {1}\nResponse Code: {2}", url, fault,
                        response.status);
        if (response.isUnreadable) break;
        // A timeout is told by the time spent, not by the error: under GiveUp a quick refusal is
        // still retried, but an attempt that took 31 seconds is the last.
        if (afterTimeout == AfterTimeout::GiveUp && Clock::RealTime() - start >= kTimeout) break;
    }
    callback(result);
}

}  // namespace torvex::game
