// What a damaged disk leaves of a career, and of the server's keys.
#include <sys/resource.h>

#include <csignal>
#include <thread>

#include "backend/client.h"
#include "caught_log.h"
#include "core/files.h"
#include "game/data/api/account.h"
#include "game/data/api/sync.h"

namespace torvex::backend {
namespace {

using namespace game;

std::string Overwritten(std::string bytes, size_t from, size_t length) {
    for (size_t i = from; i < std::min(from + length, bytes.size()); ++i) bytes[i] = static_cast<char>(i * 7);
    return bytes;
}

TEST(BackendDamage, ADamagedDatabaseGivesWayToItsNewestGoodCopy) {
    struct Case {
        const char* name;
        std::string (*damage)(const std::string& bytes);
    };
    const Case cases[] = {
        {"damaged pages", [](const std::string& bytes) { return Overwritten(bytes, 4096, bytes.size()); }},
        {"a damaged header", [](const std::string& bytes) { return Overwritten(bytes, 0, 100); }},
        {"an empty file", [](const std::string&) { return std::string(); }},
        {"half a file", [](const std::string& bytes) { return bytes.substr(0, bytes.size() / 2); }},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const CaughtLog log;
        Client client;
        const std::string player = client.LogIn();
        client.Ask(Api::DebugChangeValue, {"hardCurrency1", 500});
        const int32_t gold = client.Ask(Api::Sync)->user->gold();
        ASSERT_TRUE(client.Backend().CopyDatabase());
        client.Ask(Api::DebugChangeValue, {"hardCurrency1", 5});
        ASSERT_TRUE(client.Backend().CopyDatabase());

        client.Stop();
        const std::string database = client.Folder() + "/torvex.db", newest = client.Folder() + "/copies";
        ReplaceFile(database, c.damage(*ReadFile(database)));
        for (const auto& copy : std::filesystem::directory_iterator(newest))
            if (copy.path().filename().string().starts_with("000002"))
                ReplaceFile(copy.path(), "no database");
        client.Restart();
        EXPECT_EQ(client.LogIn(), player);
        const auto state = client.Ask(Api::Sync);
        EXPECT_EQ(state->user->gold(), gold) << "of the copy before the last";
        EXPECT_TRUE(state->restoredFrom) << "the player is told";
        client.LogIn("0123456789abcdef0123456789abcde0");
        EXPECT_FALSE(client.Ask(Api::Sync)->restoredFrom) << "of a new player nothing was lost";
        EXPECT_EQ(CaughtLog::errors, 1) << testing::PrintToString(CaughtLog::lines);
    }
}

// Who never plays for an hour at once would have none.
TEST(BackendDamage, TheFirstCopyComesSoon) {
    Client client;
    client.LogIn();
    client.Stop();
    const auto copies = [&] {
        int count = 0;
        std::error_code missing;
        for (const auto& file : std::filesystem::directory_iterator(client.Folder() + "/copies", missing))
            count += file.path().extension() == ".db";
        return count;
    };
    Backups backups(client.Folder());
    backups.Start(std::chrono::seconds(0));
    for (int tries = 0; tries < 1000 && copies() == 0; ++tries)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_EQ(copies(), 1);
}

TEST(BackendDamage, NoDamagedFileTakesTheNameOfAnother) {
    const CaughtLog log;
    Client client;
    for (const std::string damage : {"the first", "the second"}) {
        client.Stop();
        ReplaceFile(client.Folder() + "/torvex.db", damage);
        client.Restart();
    }
    EXPECT_EQ(ReadFile(client.Folder() + "/copies/damaged-1"), "the first");
    EXPECT_EQ(ReadFile(client.Folder() + "/copies/damaged-2"), "the second");
}

// Else the next start would begin with an older copy, or with a new player.
TEST(BackendDamage, AFullDiskAtTheStartIsNoDamage) {
    for (const bool hasCopy : {false, true}) {
        SCOPED_TRACE(hasCopy);
        Client client;
        const std::string player = client.LogIn();
        if (hasCopy) ASSERT_TRUE(client.Backend().CopyDatabase());
        client.Ask(Api::DebugChangeValue, {"hardCurrency1", 500});
        const int32_t gold = client.Ask(Api::Sync)->user->gold();
        client.Stop();

        rlimit limit{};
        getrlimit(RLIMIT_FSIZE, &limit);
        const rlimit full{0, limit.rlim_max};
        std::signal(SIGXFSZ, SIG_IGN);
        setrlimit(RLIMIT_FSIZE, &full);
        EXPECT_THROW(client.Restart(), Error);
        setrlimit(RLIMIT_FSIZE, &limit);

        client.Restart();
        EXPECT_EQ(client.LogIn(), player);
        EXPECT_EQ(client.Ask(Api::Sync)->user->gold(), gold);
    }
}

TEST(BackendDamage, CopiesMakeRoomForNewOnes) {
    Client client;
    client.LogIn();
    for (int i = 0; i < 30; ++i) ASSERT_TRUE(client.Backend().CopyDatabase());
    const std::filesystem::directory_iterator copies(client.Folder() + "/copies");
    EXPECT_EQ(std::distance(begin(copies), end(copies)), 24 + 1)
        << "of today only the last one stays beside them";
}

TEST(BackendDamage, KeysThatAreNotWholeAreMadeAnew) {
    for (const char* damage : {"", "short", "{\"raceEndKey\":\"\"}", "{"}) {
        SCOPED_TRACE(damage);
        const CaughtLog log;
        Client client;
        const std::string player = client.LogIn();
        client.Stop();
        for (const char* key : {"/server.key", "/shared.key"}) ReplaceFile(client.Folder() + key, damage);
        client.Restart();
        EXPECT_EQ(client.Send(Api::Sync).status, 401) << "the game then logs in";
        EXPECT_EQ(client.LogIn(), player);
        const auto told = [](const std::string& line) { return line.find("is damaged") != line.npos; };
        EXPECT_EQ(std::ranges::count_if(CaughtLog::lines, told), 2);
    }
}

}  // namespace
}  // namespace torvex::backend
