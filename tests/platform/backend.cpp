/*
 * Runs the real client against a local server through a first login, a restart and a lost
 * connection. StartGame just asks for the login, so a test runs the game until m_logins shows that
 * the answer came. EndGame and StartGame within one test play a restart, in which the data folder
 * carries the player over.
 */
#include <filesystem>

#include "core/files.h"
#include "engine/app/app.h"
#include "engine/object/lifecycle.h"
#include "engine/store/data_folder.h"
#include "game/data/wire/profile.h"
#include "platform/backend/local_backend.h"
#include "platform/backend/rest_api.h"
#include "platform/device/device.h"
#include "platform/device/vantor_core.h"
#include "platform/fresh_device.h"

namespace torvex::game {
namespace {

using Client = VantorBackend_RESTAPI<TorvexRacingUserAppProfile>;

// A game on a machine that was never used, with the real backend.
class BackendClient : public FreshDevice {
protected:
    void SetUp() override { StartGame(); }

    void StartGame() {
        VantorCore::Create();
        m_backend = VantorBackend::Create();
        m_backend->Init(std::make_unique<Client>(VantorBackend::HostType::Prod, LocalBackend::Address()));
        // Never emptied, so after a restart it shows both logins in order.
        m_backend->ServerLogInSuccess.Add([this](bool isNew) { m_logins += isNew ? "new " : "known "; });
        m_backend->Client().LogInWithDeviceId();
    }

    Ref<VantorBackend> m_backend;
    std::string m_logins;
};

TEST_F(BackendClient, LogsInAndComesBackAsTheSamePlayer) {
    ASSERT_TRUE(RunUntil([&] { return !m_logins.empty(); }));
    EXPECT_TRUE(m_backend->IsLoggedIn());
    const std::string player = m_backend->UserId();
    EXPECT_FALSE(player.empty());
    const std::string file = ReadFile(DataFolder() + "/backend.dat").value_or("");
    EXPECT_EQ(file.find(m_backend->UserToken()), file.npos);  // the token lies sealed

    EndGame();
    StartGame();
    // Asked before the game has run on, so the id comes from what was saved, not from the server's
    // answer.
    EXPECT_EQ(m_backend->UserId(), player);
    ASSERT_TRUE(RunUntil([&] { return m_logins == "new known "; }));
    EXPECT_EQ(m_backend->Client().NumRequests, 1);
}

TEST_F(BackendClient, ARequestOutlivesItsBackend) {
    ASSERT_TRUE(RunUntil([&] { return !m_logins.empty(); }));
    std::vector<std::string> tries;
    m_backend->RequestRequeued.Add([&](const RequestRequeueData& data) { tries.push_back(data.Nonce); });
    Device::SetNetworkReachable(false);
    std::string deleted;
    m_backend->DeleteAccount([&](const std::string& id) { deleted = id; }, nullptr);
    // The condition is never met, so this runs to its limit.
    RunUntil([&] { return false; }, 50);
    EXPECT_TRUE(deleted.empty());  // nothing is sent without a connection
    Device::SetNetworkReachable(std::nullopt);

    // The deletion was requested before this and still succeeds, so it has kept its old address.
    m_backend->Client().SetHost("http://127.0.0.1:9/");  // only for requests that are made from now on
    std::string failure;
    m_backend->Execute<BaseResponse>(
        "api/user/timesync", nullptr, nullptr,
        [&](int status, const std::string&) { failure = std::to_string(status); });
    m_backend->SetMinimumRequestRequeues(true);
    ASSERT_TRUE(RunUntil([&] { return !failure.empty(); }));
    EXPECT_EQ(deleted, m_backend->UserId());
    // Not an HTTP status: no answer came. The request was queued again twice before it gave up.
    EXPECT_EQ(failure, "0");
    ASSERT_EQ(tries.size(), 2u);
    EXPECT_EQ(tries[0], tries[1]);  // it may have arrived, so it keeps its nonce
}

TEST_F(BackendClient, BenchmarkOfAFirstLogin) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    const double start = Clock::RealTime();
    const Stopwatch watch;
    ASSERT_TRUE(RunUntil([&] { return !m_logins.empty(); }));
    // The first number includes waiting on the game's clock, the second comes from the stopwatch.
    std::printf("from a fresh start to logged in: %.2f s on the game's clock, %.0f ms of work\n",
                Clock::RealTime() - start, watch.Seconds() * 1000);
}

}  // namespace
}  // namespace torvex::game
