/*
 * Estimates the server's present time from the last one received plus the real time since then.
 * Until one has been stored, the device's clock answers instead.
 */
#include "game/base/server_clock.h"

#include "core/text.h"
#include "core/time_text.h"
#include "game/base/game.h"
#include "game/base/request.h"
#include "game/data/api/sync.h"

namespace torvex::game {

DateTime ServerClock::ServerUtcDateTime() {
    return Game::Exists() ? Game::Get()->CalculateServerUtcDateTime() : Clock::UtcNow();
}

DateTime ServerClock::CalculateServerUtcDateTime() const {
    if (!HasServerTime()) return Clock::UtcNow();
    // Stored as 12:00:00 at real time 100, it reads 12:00:30 at real time 130.
    return m_latestServerUtcDateTime.AddSeconds(Clock::RealTime() - *m_serverUtcDateTimeReceived);
}

void ServerClock::StoreLatestServerUtcDateTime(const std::string& text) {
    // Empty text falls back to the device's time, while unreadable text leaves the stored pair
    // untouched.
    const std::optional<DateTime> time = text.empty() ? Clock::UtcNow() : TryParseIso8601Milli(text);
    if (text.empty())
        Debug::LogError(
            "Game:StoreLatestServerUtcDateTime - received a null or empty server UTC date time string.");
    if (!time)
        return Debug::LogError("Game:StoreLatestServerUtcDateTime - {0} is no time; the clock runs on.",
                               Quote(text));
    m_latestServerUtcDateTime = *time;
    m_serverUtcDateTimeReceived = Clock::RealTime();
}

Routine ServerClock::DoTimeSync() {
    const Ref<Game> game = Game::Get();
    // Tests and sets the flag in one step; a second caller leaves without clearing the first one's
    // flag.
    if (std::exchange(game->m_waitingForTimeSync, true)) {
        Debug::LogWarning("Game.DoTimeSync is already in progress.");
        co_return;
    }
    co_await EndOfFrame();
    const auto response = co_await Request(Api::TimeSync, kQuiet);
    game->m_waitingForTimeSync = false;
    // The response is only checked here; its time isn't stored by this routine.
    if (!response) Debug::LogError("Game:DoTimeSync - failed to synchronise server time.");
}

}  // namespace torvex::game
