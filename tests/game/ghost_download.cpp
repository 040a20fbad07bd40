// Whatever the server does, the player gets somebody to race.
#include "backend/recorded_drives.h"
#include "game/live_events/ghost_requester.h"
#include "platform/scripted_server.h"

namespace torvex::game {
namespace {

// Asks a scripted server for a ghost and compares the answer with the requests that the server
// saw. Fetch empties m_seen, starts the GetGhost routine on a new node and runs the game until the
// callback has stored a result. A reply meant to replace the recording must be scripted before
// Fetch, and m_seen describes the latest Fetch alone.
class GhostDownload : public ScriptedServer {
protected:
    GhostRequester::Result Fetch(const std::string& url) {
        std::optional<GhostRequester::Result> result;
        m_seen.clear();
        Node::Make("Download")
            ->Add<RoutineHost>()
            ->Start(GhostRequester::GetGhost(url, GhostRequester::AfterTimeout::TryAgain,
                                             [&](const auto& fetched) { result = fetched; }));
        EXPECT_TRUE(RunUntil([&] { return result.has_value(); }, 100'000));
        // Without an answer in time the check above fails, and an empty result keeps the test from
        // reading an unset optional.
        return result.value_or(GhostRequester::Result{});
    }

    const std::string m_path =
        "ghosts/" +
        backend::RecordedDrives("content/ghosts").Nearest("Tier1_1_CliffBeach", 1, 0)->id.ToString();
};

TEST_F(GhostDownload, EndsWithTheRecordingOrAComputer) {
    constexpr const char *kBinary = "application/octet-stream",
                         *kPacked = "application/octet-stream\r\nContent-Encoding: gzip",
                         *kWithOddHeader = "application/octet-stream\r\nA\xE9s: 1";
    struct Case {
        const char* name;
        std::optional<backend::HttpReply> first;  // in place of the recording
        size_t requests;
        bool isReplay;
    };
    // An HTML page or a 503 counts as passing trouble: the second request finds the recording,
    // hence 2 requests and a replay. A 200 of binary type whose content is unusable, such as 2 <<
    // 20 = 2,097,152 bytes, is final: one request, then a computer.
    for (const Case& c : {Case{"the recording", {}, 1, true},
                          Case{"a page of somebody on the way", {{200, "<html>", "text/html"}}, 2, true},
                          Case{"a busy server", {{503, "", kBinary}}, 2, true},
                          Case{"far too much", {{200, std::string(2 << 20, 'x'), kBinary}}, 1, false},
                          Case{"badly packed", {{200, "x", kPacked}}, 1, false},
                          Case{"a header that isn't UTF-8", {{200, "x", kWithOddHeader}}, 1, false},
                          Case{"no ghost at all", {{200, "nonsense", kBinary}}, 1, false}}) {
        SCOPED_TRACE(c.name);
        if (c.first) Script(m_path, c.first->status, c.first->body, c.first->contentType);
        const GhostConfig config = Fetch(Address() + m_path).config;
        EXPECT_EQ(m_seen.size(), c.requests);
        EXPECT_EQ(static_cast<bool>(config.Ghost), c.isReplay);
        EXPECT_EQ(config.ReplayAsAI(), !c.isReplay);
    }
}

TEST_F(GhostDownload, GivesUpAfterSevenTriesWithGrowingPauses) {
    EXPECT_TRUE(Fetch("").config.ReplayAsAI());
    EXPECT_TRUE(m_seen.empty());

    const GhostRequester::Result result = Fetch(Address() + "ghosts/nobody");
    EXPECT_TRUE(result.config.ReplayAsAI());
    EXPECT_EQ(result.failures.size(), 7u);
    EXPECT_EQ(result.failures.front().status, 404);
    ASSERT_EQ(m_seen.size(), 7u);
    // Seven requests have six pauses between them, so the loop reads entries 0 to 5 of the table.
    for (size_t i = 1; i < m_seen.size(); ++i)
        EXPECT_NEAR(m_seen[i].time - m_seen[i - 1].time,
                    GhostRequester::k_ghostDownloadBackoffStrategy[i - 1], 0.3);
    EXPECT_EQ(Fetch("file:///etc/hostname").failures.size(), 7u) << "only web addresses are asked";
}

}  // namespace
}  // namespace torvex::game
