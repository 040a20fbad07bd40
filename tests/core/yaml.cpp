/*
 * Checks what ParseYaml makes of a text: a tree whose nodes remember their lines, or a
 * ContentError that names the file and the line of the fault.
 */
#include "core/yaml.h"

namespace torvex {
namespace {

TEST(Yaml, BecomesATreeThatKnowsItsLines) {
    const Yaml root = ParseYaml(
        "# A comment\n"
        "name: Road D\n"
        "empty:\n"
        "quoted: \"null\"\n"
        "like: &car\n"
        "  - {wheels: 4}\n"
        "again: *car\n",
        "Test.yaml");
    ASSERT_EQ(root.entries.size(), 5u);
    EXPECT_EQ(root.Find("name")->text, "Road D");
    EXPECT_TRUE(root.Find("empty")->IsNothing());
    // In quotes, null stays a text of four letters instead of meaning nothing, as the bare word
    // does in YAML.
    EXPECT_EQ(root.Find("quoted")->text, "null");
    for (const char* key : {"like", "again"}) {
        SCOPED_TRACE(key);
        const Yaml& list = *root.Find(key);
        ASSERT_EQ(list.items.size(), 1u);
        EXPECT_EQ(list.items[0].Find("wheels")->text, "4");
        EXPECT_EQ(list.items[0].line, 6);
    }
    EXPECT_TRUE(ParseYaml("", "Test.yaml").IsNothing());
}

TEST(Yaml, NamesTheLineOfAFault) {
    struct Case {
        const char* name;
        std::string text, begins;
    };
    const Case cases[] = {
        {"a list that never ends", "a: 1\nb: [2, 3\n", "Test.yaml:3: "},
        {"a key between the items of a list", "a:\n  - 1\n  b: 2\n", "Test.yaml:3: "},
        {"an unknown anchor", "a: 1\nb: *car\n", "Test.yaml:2: "},
        {"bytes that are no text", "a: 1\nb: \xff\n", "Test.yaml:2: "},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        try {
            ParseYaml(c.text, "Test.yaml");
            ADD_FAILURE() << "nothing was thrown";
        } catch (const ContentError& error) {
            EXPECT_TRUE(std::string(error.what()).starts_with(c.begins)) << error.what();
        }
    }
}

}  // namespace
}  // namespace torvex
