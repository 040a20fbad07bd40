// Other tries in live events: what they cost, and who may ask for them.
#include "backend/client.h"
#include "game/data/events/live_event_util.h"

namespace torvex::backend {
namespace {

class BackendEventRaces : public testing::Test {
protected:
    void SetUp() override {
        // Tuesday at noon in the next week, far from the end of any event.
        constexpr int64_t kWeek = 7 * 86'400;
        const int64_t sinceMonday = Clock::UtcNow().Ticks() / Duration::kTicksPerSecond % kWeek;
        m_client.Later(static_cast<double>(kWeek - sinceMonday + 36 * 3600));
        m_client.LogIn();
    }
    void Open(const char* type) {
        const JsonObject opened = m_client.Ask(
            "debug/backend/eventrace", ToJson(Value(JsonObject{{"eventType", type}, {"userCarId", m_car}})));
        m_body = {{"eventId", opened["eventId"]},
                  {"raceToken", opened["raceToken"]},
                  {"userCarId", m_car},
                  {"opponentGhostId", opened["ghostId"]}};
    }
    // The status; an answer's token serves the next request.
    int Send(const std::string& path) {
        const HttpReply reply = m_client.Send("api/game/" + path, ToJson(Value(m_body)));
        if (reply.status != 200) return reply.status;
        m_answer = ParseAnyJson(reply.body).As<JsonObject>();
        if (m_answer.Contains("raceToken")) m_body.Set("raceToken", m_answer["raceToken"]);
        return 200;
    }

    Client m_client;
    const std::string m_car = Guid::Random().ToString();
    JsonObject m_body, m_answer;
};

TEST_F(BackendEventRaces, ATokenServesItsPlayerOnce) {
    for (const auto& [type, path] : {std::pair{"Ladder", "ladder/retryrace"},
                                     {"Milestone", "milestone/retryrace"},
                                     {"PvG", "pvg/retryrace"}}) {
        SCOPED_TRACE(type);
        m_client.LogIn();
        Open(type);
        const Value first = m_body["raceToken"];
        EXPECT_EQ(Send(path), 200);
        const Value second = m_body["raceToken"];
        m_body.Set("raceToken", first);
        EXPECT_EQ(Send(path), 409);
        m_client.LogIn("fedcba9876543210fedcba9876543210");
        Open(type);
        m_body.Set("raceToken", second);
        EXPECT_EQ(Send(path), 409);
    }
}

TEST_F(BackendEventRaces, TicketsRunOutAndGrowAgain) {
    Open("Milestone");
    for (int i = 0; i < 6; ++i) ASSERT_EQ(Send("milestone/retryrace"), 200);
    EXPECT_EQ(Send("milestone/retryrace"), 409);
    m_client.Later(1201);
    m_client.LogIn();
    EXPECT_EQ(Send("milestone/retryrace"), 200) << "a refusal leaves the race open";
    EXPECT_EQ(Send("milestone/retryrace"), 409);
}

TEST_F(BackendEventRaces, AnAdvertHasItsPause) {
    Open("PvG");
    EXPECT_EQ(Send("pvg/retryracerewardedad"), 200);
    EXPECT_EQ(Send("pvg/retryracerewardedad"), 409);
    const JsonObject state = m_client.Ask("api/game/sync", "");
    EXPECT_EQ(state["rewardedAdPvGRematch"].As<JsonObject>()["numAdsWatched"].As<int32_t>(), 1);
    EXPECT_EQ(state["rewardedAdPvGRematchConfig"].As<JsonObject>()["cooldown"].As<int32_t>(), 600);
    m_client.Later(601);
    m_client.LogIn();
    EXPECT_EQ(Send("pvg/retryracerewardedad"), 200);
}

TEST_F(BackendEventRaces, GivingUpEndsTheRace) {
    Open("PvG");
    ASSERT_EQ(Send("pvg/retryrace"), 200);
    m_body.Set("bucketId", Guid::Random().ToString());
    EXPECT_EQ(Send("pvg/quitrace"), 409);
    m_body.Set("bucketId", m_answer["pvgEventPlayerData"].As<JsonObject>()["bucketId"]);
    EXPECT_EQ(Send("pvg/quitrace"), 200);
    EXPECT_EQ(Send("pvg/quitrace"), 409);
    EXPECT_EQ(Send("pvg/retryrace"), 409);
}

TEST(LiveEventTickets, KeepTheTimeThatIsLeftOver) {
    game::EventBase event;
    event.maxTickets = 5;
    event.ticketRegenerationTime = 100'000;
    game::EventPlayerDataBase entry;
    const DateTime start = entry.lastTicketRefresh = DateTime::ParseIso("2026-12-21T12:00:00Z").value();
    const auto held = [&](double seconds) {
        return game::LiveEventUtil::NumTicketsForEvent(event, entry, start.AddSeconds(seconds));
    };
    EXPECT_EQ(held(-500), 0);
    EXPECT_EQ(held(9000), 5);
    EXPECT_FALSE(game::LiveEventUtil::SpendTickets(event, entry, 3, start.AddSeconds(250)));
    EXPECT_TRUE(game::LiveEventUtil::SpendTickets(event, entry, 1, start.AddSeconds(250)));
    EXPECT_EQ(held(299), 1);
    EXPECT_EQ(held(300), 2);
    event.disableTicketRegen = true;
    EXPECT_EQ(held(9000), 1);
}

}  // namespace
}  // namespace torvex::backend
