// The player's club: what members and points do to it, the order of socket messages, and the season's phases.
#include "caught_log.h"
#include "game/clubs/club_manager.h"
#include "game/clubs/club_message_handler.h"
#include "game/synced_player.h"

namespace torvex::game {
namespace {

using Event = ClubEventCode;

// Checks the club's rules without a backend. The first tests feed member lists, searches and
// numbered messages straight into the classes and compare points, JSON or the order of handling.
// Those in the fixture at the end use the running game's club manager, and give it seasons as
// events, a scripted answer or a later time. The three ids are random but fixed for the run: two
// belong to members, and the third is in no club.
const Guid kFirst = Guid::Random(), kSecond = Guid::Random(), kStranger = Guid::Random();

Shared<ClubMember> Member(const Guid& id, int64_t points = 0) {
    const auto member = Make<ClubMember>();
    member->vantorId = id;
    member->clubPoints = points;
    return member;
}

// ---------------------------------------------------------------- points

TEST(UserClub, PointsNeverFallAndTheTotalCountsWhoHasLeft) {
    // Each case starts with members at 10 and 20 and a total of 100. A change to 30 adds the
    // difference of 20 and makes 120, while lower scores and strangers change nothing. A full list
    // sets the total anew from its entries: 30 and the stranger's 70 make 100. If it has only the
    // first member with 5, the known 10 is kept and is the whole total.
    const struct {
        const char* name;
        List<Guid> ids;
        List<int64_t> scores;
        bool isFull;
        int64_t first, total;
    } cases[] = {
        {"a change", {kFirst}, {30}, false, 30, 120},
        {"less than known", {kFirst}, {5}, false, 10, 100},
        {"a change of a stranger", {kStranger}, {70}, false, 10, 100},
        {"all, with a stranger", {kFirst, kStranger}, {30, 70}, true, 30, 100},
        {"all, less than known", {kFirst}, {5}, true, 10, 10},
        {"lists of different lengths", {kFirst}, {1, 2}, false, 10, 100},
        {"nothing", {}, {}, false, 10, 100},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const auto club = Make<TXUserClub>();
        club->UpdateClubMembers({Member(kFirst, 10), Member(kSecond, 20)});
        // The two members account for 30 of these, so the other 70 stand for people who have left.
        // A total summed from the members would lose them.
        club->TotalClubPoints = 100;
        ClubLeaderboardDeltasMessage deltas;
        deltas.vantorIds = c.ids;
        deltas.scores = c.scores;
        deltas.isFullLeaderboard = c.isFull;
        club->UpdateClubMembersLeaderboardDeltas(deltas);
        EXPECT_EQ(club->FindMember(kFirst)->clubPoints, c.first);
        EXPECT_EQ(club->TotalClubPoints, c.total);
    }
}

TEST(UserClub, AMemberWhoIsListedTwiceHidesNobody) {
    const auto club = Make<TXUserClub>();
    // Three entries with two different ids must give two members. Counting the repeated one twice,
    // or letting it take the place of the second, would be wrong.
    club->UpdateClubMembers({Member(kFirst), Member(kFirst), Member(kSecond)});
    EXPECT_EQ(club->ClubMembersList().Count(), 2);
}

// ---------------------------------------------------------------- searching

TEST(ClubSearch, IsBuiltOfClauses) {
    ClubSearchBuilder search("en-GB", 0, 20);
    search
        .AddMustIncludeFilter(
            ClubSearchFilterRange()
                .AddFilterParam(TXClubSearchFilterField::clubPointsTotal, ClubSearchOperator::gte, 10)
                .AddFilterParam(TXClubSearchFilterField::clubPointsTotal, ClubSearchOperator::lte, 20)
                .AddFilterParam(TXClubSearchFilterField::clubPointsTotal, ClubSearchOperator::gte, 15))
        .AddShouldIncludeFilter(ClubSearchFilterWildcard().AddFilterParam(ClubSearchFilterField::name, "Red"))
        .SetLocale("pt-BR")
        .SetLocale("")
        .SetFromIndex(search.GetFromIndex() + 20);
    // The second gte replaces the first, so 15 is sent and not 10, and it keeps its place before
    // lte. The locale is cut to its language, and the empty one set after it changes nothing. The
    // name gets a star at its end, and the index is 0 + 20.
    const EncodedRequest encoded = EncodeRequest(Api::SearchClubs, &search.Request());
    EXPECT_EQ(ToJson(encoded.payload), R"({"locale":"pt","fromIndex":20,"maxResults":20,)"
                                       R"("mustInclude":[{"range":{"clubPointsTotal":{"gte":15,"lte":20}}}],)"
                                       R"("shouldInclude":[{"wildcard":{"name":{"value":"Red*"}}}]})");
}

// ---------------------------------------------------------------- messages

class OrderedMessages : public MessageHandler {
public:
    // Holds the ids in the order they were handled, and with a question mark those that were asked
    // for again. Each entry ends with one space.
    std::string log;

protected:
    bool TryProcessMessage(const MessagingContainer& message) override {
        log += Format("{0} ", *message.MessageId);
        return true;
    }
    void RequestMissingMessage(int64_t id) override { log += Format("?{0} ", id); }
};

TEST(SocketMessages, WaitForTheControlMessageThatIsMissing) {
    // Marks a message that names no control message before it. That differs from naming 0, as the
    // first message of a chain does here without anything being asked for.
    constexpr int64_t kPlain = -1;
    // In the case of a gap, 8 names 7, which hasn't come, so 7 is asked for on arrival, before
    // Process handles anything. 10 names 8, which is already held, so nothing more is requested.
    // Once 7 is there the order is 5 7 8, and the plain 9 follows 8 because it came after it.
    // Without a gap a plain message keeps its place, as 9 does between 6 and 7.
    const struct {
        const char* name;
        std::vector<std::pair<int64_t, int64_t>> messages;  // id, and the control message before it
        const char* expected;
    } cases[] = {
        {"in order", {{5, 0}, {6, 5}, {9, kPlain}, {7, 6}}, "5 6 9 7 "},
        {"a gap", {{5, 0}, {8, 7}, {9, kPlain}, {10, 8}, {7, 5}}, "?7 5 7 8 9 10 "},
        {"a gap behind the gap", {{5, 0}, {8, 7}, {12, 11}, {7, 5}, {11, 8}}, "?7 ?11 5 7 8 11 12 "},
        {"the first one names another", {{3, 2}, {2, kPlain}}, "?2 2 3 "},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        OrderedMessages handler;
        for (const auto& [id, before] : c.messages)
            handler.OnMessageReceived(
                {id, before == kPlain ? std::nullopt : std::optional(before), 1000, Value()});
        handler.Process();
        EXPECT_EQ(handler.log, c.expected);
    }
}

TEST(SocketMessages, DontPileUpBehindOneThatNeverComes) {
    OrderedMessages handler;
    handler.OnMessageReceived({3, 2, 1000, Value()});
    for (int i = 0; i < 1000; ++i) handler.OnMessageReceived({10 + i, std::nullopt, 1000, Value()});
    handler.OnMessageReceived({2, std::nullopt, 1000, Value()});
    handler.Process();
    // Spaces count the entries. Had all been kept, there would be 1003: one request and 1002
    // handled messages. So at least 901 of them must not have been handled.
    EXPECT_LE(std::ranges::count(handler.log, ' '), 102);
}

TEST(SocketMessages, Benchmark) {
    // Runs only when the variable is set, since it prints timings and checks little.
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    constexpr int kMessages = 100'000, kTerms = 10'000;
    OrderedMessages handler;
    const Stopwatch ordering;  // each pair arrives the wrong way round
    // The first pair is 2, which names 1, and then 1, which names 0. So every other message has to
    // wait for the one right after it, and the pairs form one chain up to the last id.
    for (int i = 0; i < kMessages; i += 2) {
        handler.OnMessageReceived({i + 2, i + 1, 1000, Value()});
        handler.OnMessageReceived({i + 1, i, 1000, Value()});
    }
    handler.Process();
    std::printf("put %d messages in order          %8.2f ms\n", kMessages, ordering.Seconds() * 1e3);

    ProfanityFilterController::Records terms;
    // A fixed seed gives the same terms on each run, so the timings can be compared.
    Random dice(5);
    for (int i = 0; i < kTerms; ++i) {
        std::string term;
        for (int letter = 0; letter < 8; ++letter) term += static_cast<char>('a' + dice.Index(26));
        terms.push_back({"eng", term});
    }
    const Stopwatch building;
    const ProfanityFilterController filter(terms, {}, {});
    std::printf("build the word check of %d terms   %8.2f ms\n", kTerms, building.Seconds() * 1e3);
    EXPECT_TRUE(filter.ContainsProfanity("well, " + terms[5].text));
}

TEST(SocketMessages, BecomeEvents) {
    CaughtLog log;
    std::string events;
    const auto listening =
        EventRouter::Global().Subscribe<Event>([&](const EventCode& code, const Value& payload) {
            // The payload's type is noted after a space. The check cuts the text at the first
            // space and so compares only the name of the first event; with no event the text stays
            // empty.
            events += Format("{0} {1}", NameOf(*code.If<Event>()), payload.TypeName());
        });
    const struct {
        int type;
        const char *message, *expected;
    } cases[] = {
        {1000, R"({"club":{}})", "Network_ReceivedUserClubSync"},
        {1000, "null", ""},
        {1002, R"({"vantorId":"nobody"})", ""},
        {1003, R"({"channelId":[10000,10001]})", "Network_ClubSocketChannelJoined"},
        {1005, R"({"club":{"clubId":"0f8fad5b-d9cb-469f-a165-70867728950e"}})", "Network_ReceivedUserClub"},
        {1008, "{}", ""},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.message);
        // Every case sends id 1, so each needs a handler that hasn't seen that id before.
        ClubMessageHandler handler;
        events.clear();
        handler.OnMessageReceived({1, std::nullopt, c.type, ParseAnyJson(c.message)});
        handler.Process();
        EXPECT_EQ(events.substr(0, events.find(' ')), c.expected);
    }
}

// ---------------------------------------------------------------- in the running game

class Clubs : public SyncedPlayer {
protected:
    static TXClubManager& Manager() { return *Game::ClubManager(); }
    static ClubManagerSeasonLeaderboard& Season() { return *Manager().SeasonLeaderboard(); }

    // Both times are seconds from the server's present, and a negative one lies in the past.
    static Shared<ClubSeason> MakeSeason(double startsIn, double endsIn, ClubSeasonState state) {
        const auto season = Make<ClubSeason>();
        season->id = Guid::Random();
        season->startDate = Game::ServerUtcDateTime().AddSeconds(startsIn);
        season->endDate = Game::ServerUtcDateTime().AddSeconds(endsIn);
        season->state = state;
        return season;
    }
};

TEST_F(Clubs, ASeasonHasPhases) {
    using enum ClubSeasonState;
    constexpr double kDay = 86'400;
    // State and dates count together. A running season past its end is still active but waits for
    // prizes, while one that is awarded or finished is not active, whatever its dates. Kicking is
    // prevented an hour before the end, but not yet a day before it.
    const struct {
        const char* name;
        double startsIn, endsIn;
        ClubSeasonState state;
        bool isActive, isInProgress, isWaiting, isKickPrevented;
    } cases[] = {
        {"ahead", kDay, 7 * kDay, Scheduling, false, false, false, false},
        {"running", -kDay, kDay, Running, true, true, false, false},
        {"last hours", -kDay, 3600, Running, true, true, false, true},
        {"prizes are worked out", -kDay, -60, Running, true, false, true, false},
        {"prizes are there", -kDay, -60, Awarded, false, false, false, false},
        {"claimed early", -kDay, kDay, Finished, false, false, false, false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        EventRouter::Route(ClubSeasonLeaderboardEventCode::Network_ReceivedClubSeason,
                           MakeSeason(c.startsIn, c.endsIn, c.state));
        EXPECT_EQ(Season().SeasonActive(), c.isActive);
        EXPECT_EQ(Season().SeasonInProgress(), c.isInProgress);
        EXPECT_EQ(Season().WaitingForSeasonRewards(), c.isWaiting);
        EXPECT_EQ(Season().InSeasonEndKickPreventionTime(), c.isKickPrevented);
    }
}

TEST_F(Clubs, ASearchEndsWhateverComesBack) {
    int results = 0;
    const RouterSubscription counting = EventRouter::Global().Subscribe(
        EventHandler([&](const Value& payload) { results += payload.Is<List<Shared<TXClub>>>(); }),
        {Event::Club_SearchReceived});
    // The answer succeeds but has no clubs in it. Whoever waits for the search must still get its
    // event, or the wait would never end.
    Script("api/game/clubs/search", 200, "{}");
    Manager().NetworkSearchClubs(ClubSearchBuilder("en", 0, 25));
    EXPECT_TRUE(RunUntil([&] { return results == 1; }));
}

TEST_F(Clubs, ANewClubHasABadgeAndTheDevicesLanguage) {
    const auto club = Manager().NewClub();
    const auto settings = Manager().ClubSettings();
    // A count of one proves that the chosen name is on offer, and that it is listed only once.
    EXPECT_EQ(std::ranges::count(settings->AvailableIconBackgrounds(), *club->backgroundName), 1);
    EXPECT_EQ(std::ranges::count(settings->AvailableIconForegrounds(), *club->iconName), 1);
    EXPECT_EQ(club->locale, "en");
}

TEST_F(Clubs, AReportedClubCantBeReportedAgainForTwoDays) {
    const Guid club = Guid::Random();
    EXPECT_TRUE(Manager().Reporting().CanReportClub(club));
    Manager().Reporting().AddClubReported(club);
    Later(47 * 3600);
    // A newly made object knows only what the folder holds, so this also proves that the report
    // was saved. After 47 hours the club is still barred, and one more hour completes the two
    // days.
    EXPECT_FALSE(ClubManagerReporting(DataFolder()).CanReportClub(club));
    Later(3600);
    EXPECT_TRUE(ClubManagerReporting(DataFolder()).CanReportClub(club));
}

}  // namespace
}  // namespace torvex::game
