// What players and clubs have stored is read by each new version.
#include <regex>

#include "backend/client.h"
#include "core/files.h"
#include "core/text.h"

namespace torvex::backend {
namespace {

using namespace game;

// stored_records.txt has a line for each type: its name, and such a record with all its keys.
TEST(StoredRecords, OfEachTypeCanStillBeRead) {
    const std::string records = *ReadFile(TORVEX_SOURCE "/tests/backend/stored_records.txt");
    for (const std::string& line : Split(records.substr(0, records.size() - 1), '\n')) {
        SCOPED_TRACE(line +
                     "\nSuch records are in all players' saves, and who has one couldn't play any more, or "
                     "would lose what it holds. Keep what it needs; or let a new step in store.cpp change "
                     "the saves, and change this line in stored_records.txt like them.");
        const size_t blank = line.find(' ');
        static const Type* type;
        type = FindType(line.substr(0, blank));
        ASSERT_TRUE(type);
        std::string read;
        ASSERT_NO_THROW(
            read = ToJson(*ParseRecord([]() -> const Type& { return *type; }, line.substr(blank + 1))));
        static const std::regex kKey("\"\\w+\":");
        for (std::sregex_iterator key(line.begin(), line.end(), kKey), end; key != end; ++key)
            EXPECT_NE(read.find(key->str()), read.npos) << key->str() << " is lost";
    }
    const std::string kinds = *ReadFile(TORVEX_SOURCE "/src/backend/items.h");
    static const std::regex kKind("\nITEM_KIND\\((?:game::)?(\\w+)");
    for (std::sregex_iterator kind(kinds.begin(), kinds.end(), kKind), end; kind != end; ++kind)
        EXPECT_NE(records.find((*kind)[1].str() + " {"), records.npos)
            << "stored_records.txt needs a line for " << (*kind)[1];
}

}  // namespace
}  // namespace torvex::backend
