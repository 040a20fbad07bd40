/*
 * Checks small helpers: a cache of fixed size, event handlers, equality of values, type names,
 * zoned dates, file listings, paths and the order of assets. The tests build what they need
 * themselves and don't build on one another. The one on files reaches furthest outside, as it
 * makes a real folder and may switch the effective user of the whole process for a moment.
 */
#include <unistd.h>

#include <filesystem>

#include "caught_log.h"
#include "core/equality.h"
#include "core/event_utils.h"
#include "core/files.h"
#include "core/lru_cache.h"
#include "core/path.h"
#include "core/time_text.h"
#include "engine/resource/asset_info.h"
#include "platform/data/responses.h"

namespace torvex {
namespace {

TEST(LruCache, DropsWhatWasUsedLongestAgo) {
    using Cache = LruCache<std::string, int>;
    struct Case {
        const char* name;
        std::function<void(Cache&)> use;
        const char *dropped, *left;
    };
    // The cache holds three, so after A, B and C the new D pushes one out. Reading A or adding it
    // again makes it the newest, and B goes instead; TryGetValue leaves the order alone, so A
    // still goes. Removing B makes room, and nothing is evicted.
    const Case cases[] = {
        {"nothing", [](Cache&) {}, "A", "DCB"},
        {"read", [](Cache& cache) { cache["A"]; }, "B", "DAC"},
        {"replaced", [](Cache& cache) { cache.Add("A", 9); }, "B", "DAC"},
        {"only looked for", [](Cache& cache) { cache.TryGetValue("A"); }, "A", "DCB"},
        {"removed", [](Cache& cache) { cache.Remove("B"); }, "", "DCA"},
        {"removed with another value",
         [](Cache& cache) {
             // The stored value is 1, so a pair with 9 doesn't match and B stays.
             cache.Remove(Cache::Pair{"B", 9});
         },
         "A", "DCB"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        Cache cache(3);
        std::string dropped, left;
        // Evicted tells of entries pushed out for lack of room; the removal of B isn't reported.
        cache.Evicted.Add([&](const std::string& key, int) { dropped += key; });
        for (const char* key : {"A", "B", "C"}) cache.Add(key, 1);
        c.use(cache);
        cache.Add("D", 1);
        // Iteration runs from the newest entry to the oldest, hence "DCB".
        for (const auto& [key, value] : cache) left += key;
        EXPECT_EQ(dropped, c.dropped);
        EXPECT_EQ(left, c.left);
    }
}

TEST(EventUtils, AHandlerCanBePutInFront) {
    Signal<> event;
    std::string order;
    EXPECT_EQ(EventUtils::Inspect(event, "Car.Hit"), "There are no event handlers for Car.Hit");
    event.Add([&] { order += "a"; });
    EXPECT_TRUE(EventUtils::Inspect(event, "Car.Hit").starts_with("There is 1 handler for Car.Hit:\n  "));
    EventUtils::InsertHandler(event, 0, [&] { order += "b"; });
    // An index equal to the number of handlers appends. With three handlers, 4 is out of range,
    // and the failed insert leaves the event as it was.
    EventUtils::InsertHandler(event, 2, [&] { order += "c"; });
    EXPECT_THROW(EventUtils::InsertHandler(event, 4, [&] { order += "d"; }), RangeError);
    event();
    EXPECT_EQ(order, "bac");
}

TEST(Equality, ValuesByContentRecordsByIdentity) {
    const CaughtLog log;
    const auto record = Make<game::VantorResponse>();
    EXPECT_TRUE(EqualValue({}, {}));
    EXPECT_FALSE(EqualValue(1, {}));
    EXPECT_TRUE(EqualValue("a", "a"));
    EXPECT_FALSE(EqualValue(Topic::UI, Topic::Cars));
    // The same number in another type is an error rather than a plain "no", while nothing may be
    // compared with a number.
    EXPECT_THROW(EqualValue(1, int64_t{1}), PayloadError);
    EXPECT_TRUE(log.lines.empty());
    EXPECT_TRUE(EqualValue(record, record));
    // A clone has the same content but is another object. The two comparisons of records leave two
    // lines in the log, those of plain values none.
    EXPECT_FALSE(EqualValue(record, record.Clone()));
    EXPECT_EQ(log.lines.size(), 2u);
}

TEST(TypeNames, TemplatesAreTakenApart) {
    constexpr auto kName = TypeNameOf<Dictionary<std::string, List<int>>>();
    EXPECT_EQ(TypeUtils::BaseName(kName), "Dictionary");
    // The name itself comes first, then its arguments, with a nested one followed by its own.
    EXPECT_EQ(Join(TypeUtils::WithGenerics(kName), " | "),
              "Dictionary<string, List<int>> | string | List<int> | int");
    EXPECT_EQ(TypeUtils::GenericClassName("int"), std::nullopt);
    EXPECT_TRUE(TypeExtensions::IsSubclassOfRawGeneric(TypeUtils::Find("SyncResponse"), "BaseResponse"));
    EXPECT_FALSE(TypeExtensions::IsSubclassOfRawGeneric(TypeUtils::Find("FactoryResponse"), "BaseResponse"));
    EXPECT_THROW(TypeUtils::Find("Nobody"), Error);
}

TEST(Dates, TellTheirZone) {
    EXPECT_EQ(ZonedString(ParseIso8601("2024-03-05T07:08:09Z")), "2024-03-05 07:08:09 +00:00");
    EXPECT_THROW(ZonedString(DateTime()), Error);
}

TEST(Files, LieBelowAFolderAlsoWhenSomeOfItIsClosed) {
    namespace fs = std::filesystem;
    // mkdtemp writes the final name into this array, so it can't be a string constant.
    char folder[] = "/tmp/torvex-files-XXXXXX";  // others may enter it
    ASSERT_TRUE(mkdtemp(folder));
    for (const char* name : {"/a/1", "/closed/2", "/z/3"}) ReplaceFile(folder + std::string(name), "");
    // mkdtemp lets in the owner alone, and the user switched to below must be able to list the
    // folder.
    fs::permissions(folder, fs::perms(0755));
    fs::create_directory_symlink(folder, folder + std::string("/a/up"));  // would lead in circles
    fs::permissions(folder + std::string("/closed"), fs::perms::none);
    const uid_t user = geteuid();
    constexpr uid_t kNobody = 65534;
    if (user == 0) ASSERT_EQ(seteuid(kNobody), 0);  // nothing is closed to the superuser
    std::vector<std::string> files = FilesBelow(folder);
    // The old user has to be back before the cleanup, which the other one has no right to do.
    if (user == 0) ASSERT_EQ(seteuid(user), 0);
    // A directory is listed in no fixed order.
    std::ranges::sort(files);
    EXPECT_EQ(files, (std::vector<std::string>{folder + std::string("/a/1"), folder + std::string("/z/3")}));
    // remove_all must be able to look into the closed folder to empty it.
    fs::permissions(folder + std::string("/closed"), fs::perms(0700));
    fs::remove_all(folder);
}

TEST(Paths, AFileThatIsMissingHasNoAttributes) {
    const std::string file = Path::GetTempFileName();
    EXPECT_FALSE(Path::GetAttributes(file).value().isFolder);
    std::remove(file.c_str());
    EXPECT_FALSE(Path::GetAttributes(file));
    // A missing file gives an empty result, but here the folder part of the path is missing too,
    // and that is an error.
    EXPECT_THROW(Path::GetAttributes(file + "/inner"), Error);
}

TEST(AssetInfo, IsOrderedByKindThenName) {
    std::vector<AssetInfo> assets{{"b", "Texture"}, {"z", "Mesh"}, {"a", "Texture"}};
    // mem_fn turns the method into the comparison of two arguments that Sort calls.
    Sort(assets, std::mem_fn(&AssetInfo::CompareTo));
    EXPECT_EQ(Join(assets, " "), R"(<Mesh> "z" <Texture> "a" <Texture> "b")");
}

}  // namespace
}  // namespace torvex
