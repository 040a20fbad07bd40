// What players and clubs have stored: read by each new version, and with a wrong byte.
#include <regex>

#include "backend/client.h"
#include "caught_log.h"
#include "core/files.h"
#include "core/text.h"
#include "game/data/api/account.h"
#include "game/data/api/store.h"
#include "game/data/api/sync.h"

namespace torvex::backend {
namespace {

using namespace game;

// stored_records.txt has a line for each type: its name, and such a record with all its keys.
TEST(StoredRecords, OfEachTypeCanStillBeRead) {
    const std::string records = *ReadFile(TORVEX_SOURCE "/tests/backend/stored_records.txt");
    // The last character, a line feed, is cut off, as it would otherwise give an empty line
    // without a type.
    for (const std::string& line : Split(records.substr(0, records.size() - 1), '\n')) {
        SCOPED_TRACE(line +
                     "\nSuch records are in all players' saves, and who has one couldn't play any more, or "
                     "would lose what it holds. Keep what it needs; or let a new step in store.cpp change "
                     "the saves, and change this line in stored_records.txt like them.");
        const size_t blank = line.find(' ');
        // Static, so that the lambda below can use it without a capture. It is assigned separately
        // because an initialiser would run for the first line only.
        static const Type* type;
        type = FindType(line.substr(0, blank));
        ASSERT_TRUE(type);
        std::string read;
        // Read and written out again, so that a key the type no longer knows is missing from the
        // result.
        ASSERT_NO_THROW(
            read = ToJson(*ParseRecord([]() -> const Type& { return *type; }, line.substr(blank + 1))));
        static const std::regex kKey("\"\\w+\":");
        // Looks for each key, such as "start":, anywhere in the result. Neither its value nor its
        // place is compared.
        for (std::sregex_iterator key(line.begin(), line.end(), kKey), end; key != end; ++key)
            EXPECT_NE(read.find(key->str()), read.npos) << key->str() << " is lost";
    }
    // The other direction: every kind of item declared in the header must have a line in the file,
    // so that a new kind can't be forgotten. The kinds are found in the source text, where the
    // macro must begin a line.
    const std::string kinds = *ReadFile(TORVEX_SOURCE "/src/backend/items.h");
    static const std::regex kKind("\nITEM_KIND\\((?:game::)?(\\w+)");
    for (std::sregex_iterator kind(kinds.begin(), kinds.end(), kKind), end; kind != end; ++kind)
        EXPECT_NE(records.find((*kind)[1].str() + " {"), records.npos)
            << "stored_records.txt needs a line for " << (*kind)[1];
}

constexpr const char *kWorn = "a device whose disk is worn out", *kOther = "a device of somebody else";

// Two players share one backend, and the tests damage stored records behind its back. The player
// on kWorn is the one who suffers, and the one on kOther shows whether somebody else is touched.
class UnreadableRecords : public testing::Test {
protected:
    // The order matters: the client speaks for whoever logged in last, so the tests begin as the
    // player on kWorn.
    UnreadableRecords() {
        m_client.LogIn(kOther);
        m_player = m_client.LogIn(kWorn);
    }
    // Writes straight into the database file, past the backend and its checks.
    void Change(const std::string& sql) const {
        Store(m_client.Folder() + "/torvex.db").Do((sql + " /* full scan */").c_str());
    }
    // Logs in on that device and stays there, so later requests of the test are this player's as
    // well.
    Shared<SyncResponse> StateOn(const char* device) {
        m_client.LogIn(device);
        return m_client.Ask(Api::Sync);
    }

    // Declared before the client, so it is built first and destroyed last, and is there for the
    // client's whole life.
    const CaughtLog m_log;
    Client m_client;
    std::string m_player;
};

TEST_F(UnreadableRecords, TakeTheirOwnerBackAndNobodyElse) {
    struct Case {
        const char *name, *change;
    };
    // {0} becomes the id of the damaged player, so that only his rows change. Some of the changes
    // leave valid JSON with a wrong value or key, others leave no JSON at all.
    const Case cases[] = {
        {"his own row",
         R"(UPDATE player SET data = replace(data, '"registered":"2', '"registered":"x') WHERE id = '{0}')"},
        {"a date that is none",
         R"(UPDATE item SET data = replace(data, '"start":"2', '"start":"x') WHERE player = '{0}')"},
        {"a list whose key is wrong",
         "UPDATE item SET data = replace(data, 'weeklyGoal', 'weeklyGaol') WHERE player = '{0}'"},
        {"a tier whose number's key is wrong",
         "UPDATE item SET data = replace(data, 'tierIndex', 'tierIndux') WHERE player = '{0}'"},
        {"a text that is no JSON", "UPDATE item SET data = replace(data, ':', ';') WHERE player = '{0}'"},
    };
    const int32_t gold = StateOn(kWorn)->user->gold();
    ASSERT_TRUE(m_client.Backend().CopyDatabase());
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // One more gold for everybody tells the present from the copy: with 50 in the copy, the
        // damaged player must be back at 50 while the other keeps 51. The mark of the previous
        // case is removed too, so that the one checked below is new.
        Change("UPDATE player SET gold = gold + 1, data = json_remove(data, '$.restoredFrom')");
        const int32_t others = StateOn(kOther)->user->gold();
        Change(Format(c.change, m_player));
        // The damage is now in the newest copy, so the backend has to look further back.
        ASSERT_TRUE(m_client.Backend().CopyDatabase()) << "the newest one has the same fault";

        const auto other = StateOn(kOther), state = StateOn(kWorn);
        EXPECT_EQ(state->user->gold(), gold);
        EXPECT_TRUE(state->restoredFrom) << "the player is told";
        EXPECT_EQ(other->user->gold(), others);
        EXPECT_FALSE(other->restoredFrom);
    }
}

// Such as after an update that misreads a kind of record. The oldest copy is of a time when he had none.
TEST_F(UnreadableRecords, StayAsTheyAreWhenNoCopyHelps) {
    // This copy can be read but has no car in it, so going back to it would cost him what he got
    // since.
    ASSERT_TRUE(m_client.Backend().CopyDatabase());
    m_client.Ask(Api::DebugMakeSamplePlayer, {"early"});
    const int32_t cash = m_client.Ask(Api::Sync)->user->cash();
    // The exclamation mark makes the JSON invalid. It can be taken out again exactly, which is
    // done below.
    Change("UPDATE item SET data = replace(data, 'garageSlot\":', 'garageSlot\":!') WHERE kind = 'car'");
    for (int i = 0; i < 2; ++i) ASSERT_TRUE(m_client.Backend().CopyDatabase());
    m_client.LogIn(kWorn);
    // Asked twice, as the first refusal must not change anything that would let the second one
    // through.
    for (int tries = 0; tries < 2; ++tries) EXPECT_EQ(m_client.Send(Api::Sync).status, 426);
    EXPECT_EQ(FilesBelow(m_client.Folder() + "/copies").size(), 3);

    // Plays the part of an update that can read the records again. Cash and car are then as
    // before, which shows that nothing was overwritten in the meantime.
    Change("UPDATE item SET data = replace(data, 'garageSlot\":!', 'garageSlot\":') WHERE kind = 'car'");
    m_client.Restart();
    const auto state = StateOn(kWorn);
    EXPECT_EQ(std::pair(state->user->cash(), state->userCars.Count()), std::pair(cash, 1));
}

TEST_F(UnreadableRecords, OfClosedEventsTakeNobodyBackEither) {
    ASSERT_TRUE(m_client.Backend().CopyDatabase());
    m_client.Ask(Api::DebugMakeSamplePlayer, {"mid"});
    // Takes away the events themselves, so that the damage that follows is met in the records that
    // remain.
    Change("DELETE FROM item WHERE kind = 'event'");
    Change("UPDATE item SET data = replace(data, 'numTickets\":', 'numTickets\":!')");
    // With two newer copies that have the same damage, the readable one from before isn't taken,
    // and he is refused instead.
    for (int i = 0; i < 2; ++i) ASSERT_TRUE(m_client.Backend().CopyDatabase());
    m_client.LogIn(kWorn);
    EXPECT_EQ(m_client.Send(Api::Sync).status, 426);
}

// The newest copy is of this start, and has the same fault. The one before is of the last start.
TEST_F(UnreadableRecords, OfTheLastGameCostNoMoreThanThatGame) {
    ASSERT_TRUE(m_client.Backend().CopyDatabase());
    m_client.Ask(Api::DebugMakeSamplePlayer, {"early"});
    Change("UPDATE item SET data = replace(data, 'garageSlot\":', 'garageSlot\":!') WHERE kind = 'car'");
    // Only one copy has the damage here, so the one before it is taken, although it has no car
    // yet. In the test with two such copies that step back is refused.
    ASSERT_TRUE(m_client.Backend().CopyDatabase());
    EXPECT_TRUE(StateOn(kWorn)->restoredFrom);
}

TEST_F(UnreadableRecords, WhatWasPaidSinceTheCopyIsHandedOverAgain) {
    // Made before the purchase, so the copy knows nothing of it.
    ASSERT_TRUE(m_client.Backend().CopyDatabase());
    const int32_t gold = m_client.Ask(Api::Sync)->user->gold();
    const auto sold = m_client.Ask(Api::StoreBuy, {.deviceId = kWorn, .productId = "torvex_racing_gold_1"});
    const StoreCreditRequest receipt{sold->productId, sold->transactionId, sold->purchaseData,
                                     sold->signature};
    m_client.Ask(Api::StoreCredit, receipt);
    m_client.Ask(Api::StoreConfirm, {kWorn, sold->transactionId});
    // Damages every item of every player, after the purchase was credited and confirmed.
    Change("UPDATE item SET data = ''");

    EXPECT_EQ(StateOn(kWorn)->user->gold(), gold);
    // The purchase is open again although it was confirmed, because the player's restored state
    // doesn't contain it.
    const auto open = m_client.Ask(Api::StoreOpen, {kWorn})->purchases;
    ASSERT_EQ(open.Count(), 1);
    EXPECT_EQ(open[0]->transactionId, sold->transactionId);
    // The same receipt is taken a second time and brings its 100 gold. Over both times he has
    // gained them just once, as the first credit was lost with the damaged state.
    m_client.Ask(Api::StoreCredit, receipt);
    EXPECT_EQ(m_client.Ask(Api::Sync)->user->gold(), gold + 100);
}

// A wrong byte in its key hides it.
TEST_F(UnreadableRecords, AnEntryWithoutADateStopsNobody) {
    m_client.Ask(Api::DebugMakeSamplePlayer, {"mid"});
    Change("DELETE FROM item WHERE kind = 'event'");
    // The JSON stays valid, so the record is read and merely lacks its date. That must not send
    // the player back to a copy.
    Change("UPDATE item SET data = replace(data, 'entryDateTime', 'entryDabeTime')");
    EXPECT_FALSE(StateOn(kWorn)->restoredFrom);
}

// Its members have none until the next start, and go on with everything else.
TEST_F(UnreadableRecords, AClubComesBackFromACopy) {
    m_client.Ask(Api::DebugMakeSamplePlayer, {"veteran"});
    const int32_t cash = m_client.Ask(Api::Sync)->user->cash();
    ASSERT_TRUE(m_client.Backend().CopyDatabase());
    // The first damage leaves no JSON, the second leaves valid JSON with wrong keys. The second
    // round damages the club that the first one brought back.
    for (const char* damage : {"replace(data, ':', ';')", "replace(data, 'club\"', 'clue\"')"}) {
        SCOPED_TRACE(damage);
        Change(Format("UPDATE club SET data = {0}", damage));
        // Without a readable club the player still gets his state, only with no club in it.
        EXPECT_FALSE(StateOn(kWorn)->club);
        m_client.Restart();
        const auto state = StateOn(kWorn);
        ASSERT_TRUE(state->club);
        EXPECT_EQ(state->club->ownerId.ToString(), m_player);
        // Only the club comes from the copy. The player's cash is untouched, and he isn't marked
        // as restored.
        EXPECT_EQ(state->user->cash(), cash);
        EXPECT_FALSE(state->restoredFrom);
    }
}

}  // namespace
}  // namespace torvex::backend
