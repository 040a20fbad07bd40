// What a damaged disk leaves of a career, and of the server's keys.

#include <thread>

#include "backend/client.h"
#include "caught_log.h"
#include "core/files.h"
#include "full_disk.h"
#include "game/data/api/account.h"
#include "game/data/api/sync.h"

namespace torvex::backend {
namespace {

using namespace game;

// Fills the range with a fixed pattern, so each run does the same damage. The end is cut to the
// size of the bytes, so a length that is too large is fine, and a start beyond the end changes
// nothing.
std::string Overwritten(std::string bytes, size_t from, size_t length) {
    for (size_t i = from; i < std::min(from + length, bytes.size()); ++i) bytes[i] = static_cast<char>(i * 7);
    return bytes;
}

TEST(BackendDamage, ADamagedDatabaseGivesWayToItsNewestGoodCopy) {
    // A plain function pointer is enough, as the lambdas below capture nothing.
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
        // Declared before the client and so destroyed after it, which lets it catch what the
        // client logs while it shuts down.
        const CaughtLog log;
        Client client;
        const std::string player = client.LogIn();
        // The gold tells the copies apart: the first holds this amount, the second holds 5 more.
        client.Ask(Api::DebugChangeValue, {"hardCurrency1", 500});
        const int32_t gold = client.Ask(Api::Sync)->user->gold();
        ASSERT_TRUE(client.Backend().CopyDatabase());
        client.Ask(Api::DebugChangeValue, {"hardCurrency1", 5});
        ASSERT_TRUE(client.Backend().CopyDatabase());

        client.Stop();
        // In spite of its name, newest is the folder of the copies.
        const std::string database = client.Folder() + "/torvex.db", newest = client.Folder() + "/copies";
        ReplaceFile(database, c.damage(*ReadFile(database)));
        // The second copy's name begins with 000002. With that one ruined as well, the restart has
        // to go back to the first.
        for (const auto& copy : std::filesystem::directory_iterator(newest))
            if (copy.path().filename().string().starts_with("000002"))
                ReplaceFile(copy.path(), "no database");
        client.Restart();
        EXPECT_EQ(client.LogIn(), player);
        const auto state = client.Ask(Api::Sync);
        EXPECT_EQ(state->user->gold(), gold) << "of the copy before the last";
        EXPECT_TRUE(state->restoredFrom) << "the player is told";
        // Another device id makes another player, while LogIn without one returns to the usual
        // player.
        client.LogIn("0123456789abcdef0123456789abcde0");
        EXPECT_FALSE(client.Ask(Api::Sync)->restoredFrom) << "of a new player nothing was lost";
        EXPECT_EQ(CaughtLog::errors, 1) << testing::PrintToString(CaughtLog::lines);
    }
}

TEST(BackendDamage, ShortGamesHaveCopiesToo) {
    for (const bool hasOneOfNextYear : {false, true}) {
        SCOPED_TRACE(hasOneOfNextYear);
        Client client;
        client.LogIn();
        const auto copies = [&] {
            std::vector<std::string> files = FilesBelow(client.Folder() + "/copies");
            std::erase_if(files, [](const std::string& file) { return !file.ends_with(".db"); });
            return files;
        };
        const auto now = std::filesystem::file_time_type::clock::now();
        // The copies' own times mustn't decide alone: one dated a year ahead must not hold up the
        // next copy.
        if (hasOneOfNextYear) {
            ASSERT_TRUE(client.Backend().CopyDatabase());
            std::filesystem::last_write_time(copies().front(), now + std::chrono::years(1));
        }
        client.Stop();
        std::filesystem::last_write_time(client.Folder() + "/server.key", now - std::chrono::minutes(3));
        // Counted after the stop and before the backups start, so just their own copy is added: 1
        // in the first round, 2 in the second.
        const size_t expected = copies().size() + 1;
        Backups backups(client.Folder());
        backups.Start();
        // The copy is made in the background, so this polls for up to 1000 times 10 ms, about ten
        // seconds, and leaves as soon as the count is right.
        for (int tries = 0; tries < 1000 && copies().size() != expected; ++tries)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        EXPECT_EQ(copies().size(), expected);
    }
}

TEST(BackendDamage, NoDamagedFileTakesTheNameOfAnother) {
    const CaughtLog log;
    Client client;
    for (const std::string damage : {"the first", "the second"}) {
        client.Stop();
        ReplaceFile(client.Folder() + "/torvex.db", damage);
        client.Restart();
    }
    // Each restart moves the unreadable database into the folder of copies under the next free
    // number, so the second doesn't overwrite the first.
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
        // Changed after the copy, so that falling back to the copy would show as missing gold.
        // Without a copy, a fresh start would show as another player.
        client.Ask(Api::DebugChangeValue, {"hardCurrency1", 500});
        const int32_t gold = client.Ask(Api::Sync)->user->gold();
        client.Stop();

        {
            // The block ends the full disk before the next restart. The failed start has to throw
            // and leave the database as it was.
            const FullDisk disk;
            EXPECT_THROW(client.Restart(), Error);
        }

        client.Restart();
        EXPECT_EQ(client.LogIn(), player);
        EXPECT_EQ(client.Ask(Api::Sync)->user->gold(), gold);
    }
}

TEST(BackendDamage, CopiesMakeRoomForNewOnes) {
    Client client;
    client.LogIn();
    const std::string foreign = client.Folder() + "/copies/old.db";
    ReplaceFile(foreign, "somebody's own");
    // More copies than are kept, so old ones have to go. The foreign file must survive this
    // although it ends in .db too.
    for (int i = 0; i < 30; ++i) ASSERT_TRUE(client.Backend().CopyDatabase());
    // Remove returns true only if the file was still there. It also takes the file out of the
    // count below.
    EXPECT_TRUE(std::filesystem::remove(foreign));
    const std::filesystem::directory_iterator copies(client.Folder() + "/copies");
    EXPECT_EQ(std::distance(begin(copies), end(copies)), 24 + 1)
        << "of today only the last one stays beside them";
}

// The quick check of each start doesn't see it.
TEST(BackendDamage, ACopyWhoseIndexIsDamagedIsPassedOver) {
    const CaughtLog log;
    Client client;
    client.LogIn();
    const int32_t gold = client.Ask(Api::Sync)->user->gold();
    for (int i = 0; i < 2; ++i) {
        ASSERT_TRUE(client.Backend().CopyDatabase());
        client.Ask(Api::DebugChangeValue, {"hardCurrency1", 5});
    }
    client.Stop();
    std::vector<std::string> copies = FilesBelow(client.Folder() + "/copies");
    {
        // The names begin with a rising number, so the greatest name is the newest copy. The block
        // closes the store before the server starts.
        Store newest(*std::ranges::max_element(copies));
        // SQLite refuses to update sqlite_schema without this.
        newest.Do("PRAGMA writable_schema = ON");
        // Swaps the columns in the definition of the index but not in its entries. The pages stay
        // well formed, and only a comparison of the index with its table shows the damage.
        newest.Do(
            "UPDATE sqlite_schema SET sql = replace(sql, 'player, number', 'number, player') /* full scan "
            "*/");
    }
    ReplaceFile(client.Folder() + "/torvex.db", "no database");
    client.Restart();
    client.LogIn();
    EXPECT_EQ(client.Ask(Api::Sync)->user->gold(), gold);
}

TEST(BackendDamage, NoCopyBringsADeletedPlayerBack) {
    const CaughtLog log;
    Client client;
    const std::string deletedDevice = "0123456789abcdef0123456789abcde0";
    // The device to be deleted logs in last, so the requests below act for its player.
    const std::string stays = client.LogIn(), leaves = client.LogIn(deletedDevice);
    const std::string name = client.Ask(Api::Sync)->user->socialName.value();
    for (int i = 0; i < 2; ++i) ASSERT_TRUE(client.Backend().CopyDatabase());
    const auto copied = std::filesystem::last_write_time(FilesBelow(client.Folder() + "/copies").front());
    // Searches the raw bytes of each file, so a name left behind in unused space of a database
    // counts as well.
    const auto filesWithName = [&] {
        return std::ranges::count_if(FilesBelow(client.Folder()), [&](const std::string& file) {
            return ReadFile(file)->find(name) != std::string::npos;
        });
    };
    EXPECT_GE(filesWithName(), 3);
    // Kept to put the copy back later as it was before the deletion.
    const std::string copy = FilesBelow(client.Folder() + "/copies").front(), before = *ReadFile(copy);
    const HttpRequest deletion = client.MakeRequest("api/game/deleteuser", "{}");
    // The callback runs when the reply is given, at which point files may still hold the name. Run
    // returns after the copies are done, hence the 0 below.
    const auto send = [&](int64_t expectedFiles) {
        client.Backend().Run({{deletion, [&](const HttpReply& reply) {
                                   EXPECT_EQ(reply.status, 200);
                                   EXPECT_GE(filesWithName(), expectedFiles) << "the copies take their time";
                               }}});
    };
    send(2);
    EXPECT_EQ(filesWithName(), 0);
    // Rewriting a copy has to keep its time, or an old copy would pass for a recent one.
    EXPECT_EQ(std::filesystem::last_write_time(copy), copied);

    // A kill came before the copies were done. The next start goes on, but not each repeat of the request.
    ReplaceFile(copy, before);
    // The same request once more: it is answered with 200 again but leaves the restored copy
    // alone.
    send(1);
    EXPECT_EQ(filesWithName(), 1);
    Store(client.Folder() + "/torvex.db")
        .Do("UPDATE player SET seed = x'01' WHERE state = 2 /* full scan */");
    client.Restart();
    client.LogIn();
    EXPECT_EQ(filesWithName(), 0);

    client.Stop();
    // Now the players have to come from a copy, which still knows the one and no longer the other.
    ReplaceFile(client.Folder() + "/torvex.db", "damaged");
    client.Restart();
    EXPECT_EQ(client.LogIn(), stays);
    EXPECT_NE(client.LogIn(deletedDevice), leaves);
}

TEST(BackendDamage, KeysThatAreNotWholeAreMadeAnew) {
    // Nothing at all, text that is no JSON, JSON with an empty key, and JSON that breaks off.
    for (const char* damage : {"", "short", "{\"raceEndKey\":\"\"}", "{"}) {
        SCOPED_TRACE(damage);
        const CaughtLog log;
        Client client;
        const std::string player = client.LogIn();
        client.Stop();
        for (const char* key : {"/server.key", "/shared.key"}) ReplaceFile(client.Folder() + key, damage);
        client.Restart();
        // The session from before the restart doesn't hold under the new keys. The player is in
        // the database, so logging in finds the same one.
        EXPECT_EQ(client.Send(Api::Sync).status, 401) << "the game then logs in";
        EXPECT_EQ(client.LogIn(), player);
        const auto told = [](const std::string& line) { return line.find("is damaged") != line.npos; };
        // One line for each of the two key files.
        EXPECT_EQ(std::ranges::count_if(CaughtLog::lines, told), 2);
    }
}

}  // namespace
}  // namespace torvex::backend
