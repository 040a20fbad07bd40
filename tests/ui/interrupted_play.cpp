// The first hour of a new player, cut at random moments: the game is killed, its backend is killed, the line drops.
// Each next start goes on from there, and nothing that was confirmed is lost or given twice.
#include <fcntl.h>
#include <netinet/in.h>
#include <sys/file.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>

#include "backend/store.h"
#include "core/files.h"
#include "core/list.h"
#include "engine/object/scene.h"
#include "game/base/game.h"
#include "game/base/login_manager.h"
#include "game/base/request.h"
#include "game/data/api/sync.h"
#include "game/garage/user_car_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/player/user_tier_manager.h"
#include "tools/scripted_player.h"
#include "ui/sample_game.h"

namespace torvex::game {
namespace {

bool IsLong() { return std::getenv("TORVEX_CAREER") != nullptr; }  // "./test --career"

// TORVEX_SEED gives other moments than the usual ones.
Random Moments() {
    const char* seed = std::getenv("TORVEX_SEED");
    return Random(seed ? static_cast<uint64_t>(std::atoi(seed)) : 7);
}

// The one that this game has started, if it has.
void KillBackendOf(pid_t game) {
    for (const auto& folder : std::filesystem::directory_iterator("/proc")) {
        const std::string status = ReadFile(folder.path() / "status").value_or("");
        if (status.starts_with("Name:\ttorvex-backend\n") &&
            status.find(Format("\nPPid:\t{0}\n", game)) != status.npos)
            kill(std::atoi(folder.path().filename().c_str()), SIGKILL);
    }
}

// What the player gets by a request, and how often by the backend's notes.
struct Deed {
    const char *request, *notes;
};
constexpr Deed kDeeds[] = {
    {"/endracev2", "count(*) FROM result"},
    {"/endracev2", "count(*) FROM ledger WHERE reason = 'race' AND currency = 'Cash'"},
    {"/upgradecar", "count(*) FROM ledger WHERE reason = 'upgrade' AND currency = 'Cash'"},
    {"/claimstartercar", "count(*) FROM item WHERE kind = 'car'"},
    {"/dailygift", "sum(data ->> 'totalGiftsClaimed') FROM item WHERE kind = 'gift'"},  // some aren't money
};

// What the backend's file says, once its program has left it; 0 before its first start.
int64_t Stored(const std::string& dataFolder, const std::string& notes) {
    if (!std::filesystem::exists(dataFolder + "/backend/torvex.db")) return 0;
    const int lock = open((dataFolder + "/backend/lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    flock(lock, LOCK_EX);
    close(lock);
    int64_t number = 0;
    backend::Store(dataFolder + "/backend/torvex.db")
        .One(("SELECT " + notes + " /* full scan */").c_str(),
             [&](const backend::Row& row) { number = row.Number(0); });
    return number;
}

// ---------------------------------------------------------------- the real program

// The game as players start it, played by the scripted player. Its log tells how far it is.
class PlayedGame {
public:
    PlayedGame(const std::string& folder, int races, int seed = 1, bool makesDetours = false) {
        int output[2];
        if (pipe2(output, O_CLOEXEC) != 0) throw Error("no pipe");
        const std::string count = std::to_string(races), number = std::to_string(seed);
        if ((m_process = fork()) == 0) {
            dup2(output[1], STDOUT_FILENO);
            dup2(output[1], STDERR_FILENO);
            execl(TORVEX_BUILD "/torvex-racing", "torvex-racing", "--headless", "--autoplay", count.c_str(),
                  "--seed", number.c_str(), "--data", folder.c_str(), makesDetours ? "--detours" : nullptr,
                  nullptr);
            _exit(127);
        }
        close(output[1]);
        m_log = fdopen(output[0], "r");
    }
    ~PlayedGame() {
        if (m_process != 0) Kill();
        std::fclose(m_log);
    }

    // Until so many lines hold the text; false when the program ended before.
    bool RunUntil(std::string_view text, int times) {
        char line[4096];
        while (times > 0 && std::fgets(line, sizeof line, m_log)) {
            times -= std::string_view(line).find(text) != std::string_view::npos;
            m_lines.emplace_back(line);
        }
        return times == 0;
    }
    void Kill() {
        kill(m_process, SIGKILL);
        End();
    }
    void KillBackend() const { KillBackendOf(m_process); }
    // Its exit code; -1 when it was killed.
    int End() {
        RunUntil("\n", std::numeric_limits<int>::max());  // what it had still to say
        int status = 0;
        waitpid(std::exchange(m_process, 0), &status, 0);
        return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    }
    // Responses that have arrived.
    int64_t Confirmed(std::string_view request) const {
        return std::ranges::count_if(m_lines, [&](const std::string& line) {
            return line.find("Parsed Response") != line.npos && line.find(request) != line.npos;
        });
    }
    std::string LastLines() const {
        return Join(std::vector(m_lines.end() - std::min<ptrdiff_t>(std::ssize(m_lines), 40), m_lines.end()),
                    "");
    }

private:
    pid_t m_process = 0;
    FILE* m_log = nullptr;
    std::vector<std::string> m_lines;
};

TEST(KilledGame, GoesOnWithAllThatWasConfirmedAndNothingTwice) {
    const std::string folder =
        std::filesystem::temp_directory_path() / ("torvex-" + Guid::Random().ToString());
    std::map<std::string, int64_t> confirmed;
    Random moments = Moments();
    const int cuts = IsLong() ? 16 : 4, mostTouches = IsLong() ? 60 : 16;
    for (int cut = 1; cut <= cuts; ++cut) {
        SCOPED_TRACE(cut);
        PlayedGame game(folder, 100);
        ASSERT_TRUE(game.RunUntil("The player touches", moments.Range(1, mostTouches))) << game.LastLines();
        usleep(static_cast<useconds_t>(moments.Range(0, 400'000)));
        enum { Game, Both, BackendFirst };
        // Among many tests, another one's backend could take the port before the game has started its own again.
        const int victim = cut % (IsLong() ? 3 : 2);
        if (victim != Game) game.KillBackend();
        if (victim == BackendFirst) ASSERT_TRUE(game.RunUntil("The player touches", 6)) << game.LastLines();
        game.Kill();

        for (const Deed& deed : kDeeds) confirmed[deed.notes] += game.Confirmed(deed.request);
        for (const Deed& deed : kDeeds) {
            SCOPED_TRACE(deed.notes);
            EXPECT_GE(Stored(folder, deed.notes), confirmed[deed.notes]) << "lost";
            EXPECT_LE(Stored(folder, deed.notes), confirmed[deed.notes] + cut) << "given twice";
        }
    }
    PlayedGame game(folder, 2);
    EXPECT_EQ(game.End(), 0) << game.LastLines();
    std::filesystem::remove_all(folder);
}

// ---------------------------------------------------------------- detours

class Detours : public testing::TestWithParam<int> {};

// Up to the last lesson.
TEST_P(Detours, LeadToARaceSoon) {
    if (!IsLong()) GTEST_SKIP() << "it takes minutes; ./test --career";
    const std::string folder =
        std::filesystem::temp_directory_path() / ("torvex-" + Guid::Random().ToString());
    PlayedGame game(folder, 1, GetParam(), true);
    EXPECT_EQ(game.End(), 0) << game.LastLines();
    std::filesystem::remove_all(folder);
}
INSTANTIATE_TEST_SUITE_P(Seeds, Detours, testing::Range(1, 21));

// ---------------------------------------------------------------- the port

class KilledBackend : public SampleGame {};

// A socket that listens on the port, as soon as it is free.
int TakePort(int port) {
    const int taken = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const int reuse = 1;
    setsockopt(taken, SOL_SOCKET, SO_REUSEADDR, &reuse, sizeof reuse);
    const sockaddr_in address{AF_INET, htons(static_cast<uint16_t>(port)), {htonl(INADDR_LOOPBACK)}};
    while (bind(taken, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0) usleep(1000);
    listen(taken, 1);
    return taken;
}

TEST_F(KilledBackend, ComesBackOnAnotherPortWhenItsOwnIsTaken) {
    Boot("early");
    const std::string before = LoginManager::Host();
    const auto waiting = Request(Api::TimeSync, kQuiet);
    KillBackendOf(getpid());
    const int taken = TakePort(std::stoi(before.substr(before.rfind(':') + 1)));
    ASSERT_TRUE(RunUntil([&] { return !waiting.IsWaiting(); }));
    EXPECT_TRUE(waiting.HasSucceeded());
    EXPECT_NE(LoginManager::Host(), before);
    close(taken);
}

// ---------------------------------------------------------------- the line

class DroppedLine : public SampleGame {};

// The player goes on touching meanwhile. In the end he compares what the game holds with a fresh sync.
TEST_F(DroppedLine, IsSurvivedAtAnyMoment) {
    const Ref<ScriptedPlayer> player = ScriptedPlayer::Create();
    player->racesToDrive = IsLong() ? 30 : 4;
    Scenes::Load("Start");
    Random moments = Moments();
    const auto play = [&](double seconds) {
        const double end = Clock::RealTime() + seconds;
        RunUntil([&] { return player->IsDone() || Clock::RealTime() > end; }, 100'000'000);
    };
    // The last race ends undisturbed, or its result would still be on its way when he compares.
    const double lastDrop = Clock::RealTime() + (IsLong() ? 1800 : 200);
    while (Clock::RealTime() < lastDrop && !player->IsDone()) {
        play(moments.Range(10, 60));
        Device::SetNetworkReachable(false);
        play(moments.Range(1, 40));
        Device::SetNetworkReachable(true);
    }
    RunUntil([&] { return player->IsDone(); }, 100'000'000);
    std::fputs(player->Report().c_str(), stdout);
    std::vector<std::string> problems = player->Problems();
    std::erase_if(problems, [](const std::string& problem) {  // which is true
        return problem.find("Network not reachable") != problem.npos;
    });
    EXPECT_EQ(Join(problems, "\n"), "");
}

}  // namespace
}  // namespace torvex::game
