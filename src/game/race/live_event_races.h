// What the manager of a kind of live event does for its races. He takes part for as long as he lives.
#pragma once

#include "game/race/race_event_payload.h"

namespace torvex::game {

class RaceController;

class LiveEventRaces {
public:
    enum class Kind : uint8_t { Ladder, Smash, PvG, Milestone, Count };
    struct Event {
        std::string name;
        DateTime endDate;
    };

    static LiveEventRaces* Of(Kind kind) { return g_managers[static_cast<size_t>(kind)]; }  // may be none

    explicit LiveEventRaces(Kind kind) : m_kind(kind) { g_managers[static_cast<size_t>(kind)] = this; }
    LiveEventRaces(const LiveEventRaces&) = delete;
    LiveEventRaces& operator=(const LiveEventRaces&) = delete;
    virtual ~LiveEventRaces() {
        if (Of(m_kind) == this) g_managers[static_cast<size_t>(m_kind)] = nullptr;
    }

    virtual std::optional<Event> EventFor(
        const Shared<TierEvent>& tierEvent) const = 0;  // none when it is gone
    virtual void ResetNetworkResponseBools() = 0;       // the result screen waits from now on
    virtual void NetworkRaceEnd(const RaceController& race, const RaceEventPayload& payload) = 0;

private:
    Kind m_kind;
    static inline std::array<LiveEventRaces*, static_cast<size_t>(Kind::Count)> g_managers{};
};

}  // namespace torvex::game
