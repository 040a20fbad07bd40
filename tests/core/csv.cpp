/*
 * Reads sheets into a described value type and checks both the filled rows and the wording of
 * faults. The description ties column names to fields, and ReadCsv turns cells into those fields'
 * types.
 */
#include "core/csv.h"

namespace torvex {
namespace {

ENUM(Prize, int32_t, None, Car, Gold)

struct PrizeRow {
    REGISTERED_VALUE(PrizeRow)
    std::string name;
    // These defaults are neither the first enumerator nor zero, so a cell that was skipped can be
    // told from one read as nothing.
    Prize prize = Prize::Car;
    int32_t amount = 7;
    bool isBig = false;
    std::vector<int32_t> slots;
};
DESCRIBE_VALUE(PrizeRow) {
    KEYS("name", name, "prize", prize, "amount", amount, "big", isBig, "slots", slots);
}

TEST(Csv, RowsFillTheirTypes) {
    // The note column belongs to no key and is passed over. Both \r\n and \n end a row.
    const auto rows = ReadCsv<PrizeRow>(
        "name,note,prize,amount,big,slots\n\"A, \"\"B\"\"\",x,Gold,-3,TRUE,2;3\r\nC,,,,,\n,,,,,\n,,,,,\n",
        "Prizes");
    ASSERT_EQ(rows.size(), 2u) << "without the empty ones that spreadsheets leave at the end";
    EXPECT_EQ(rows[0].name, "A, \"B\"");
    EXPECT_EQ(rows[0].prize, Prize::Gold);
    EXPECT_EQ(rows[0].amount, -3);
    EXPECT_TRUE(rows[0].isBig);
    EXPECT_EQ(rows[0].slots, (std::vector<int32_t>{2, 3}));
    EXPECT_EQ(rows[1].amount, 7);  // an empty cell leaves the default
}

TEST(Csv, FaultsNameTheirCell) {
    struct Case {
        const char *text, *fault;
    };
    // The header counts as row 1. A wrong number of cells is told before the columns that the
    // header lacks.
    const Case cases[] = {
        {"name,prize,amount,big,slots\na,Golt,1,TRUE,",
         "Prizes, row 2, prize: Prize has no member Golt; Gold?"},
        {"name,prize,amount,big,slots\na,Gold,many,TRUE,",
         "Prizes, row 2, amount: \"many\" is no number that fits"},
        {"name,prize,amount,big\na,Gold,1,TRUE", "Prizes, row 2, slots: the sheet has no such column"},
        {"name,prize\na", "Prizes, row 2: 1 cells, but 2 columns"},
        {"name\n\"a", "Prizes: a quote has no end"},
    };
    for (const Case& c : cases) {
        try {
            ReadCsv<PrizeRow>(c.text, "Prizes");
            ADD_FAILURE() << c.text;
        } catch (const ContentError& error) {
            EXPECT_STREQ(error.what(), c.fault);
        }
    }
}

}  // namespace
}  // namespace torvex
