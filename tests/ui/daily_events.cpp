// The events page of the daily popup: who may enter, which stars a ladder asks for, and what there is to win.
#include <set>

#include <cstdio>

#include "backend/rules/live_events.h"
#include "core/events/game_event_codes.h"
#include "game/data/cars/car_data.h"
#include "game/live_events/live_events_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "ui/daily/events_page.h"
#include "ui/sample_game.h"

namespace torvex::game {
namespace {

using Type = LiveEventEntryCriteriaType;
using Operator = LiveEventEntryCriteriaOperator;
using Group = DailyEventInfoEntryRequirementsGroup;

// One condition of a criteria, short enough to write whole tables of them. The operator joins a
// part to the one behind it, so the last part keeps None.
struct Part {
    Type type;
    std::string value;
    Operator op = Operator::None;
};

// Turns the parts into the game's own criteria, in the same order, and returns the sentence built
// from them. It is empty when the conditions fit no known pattern.
std::string Sentence(const std::vector<Part>& parts) {
    LiveEventEntryCriteria criteria;
    criteria.conditions = List<Shared<LiveEventEntryCriteriaCondition>>::New();
    for (const Part& part : parts) {
        const auto condition = Make<LiveEventEntryCriteriaCondition>();
        condition->type = part.type;
        condition->value = part.value;
        condition->op = part.op;
        criteria.conditions.Add(condition);
    }
    return Group::CriteriaLabelBuilder::Build(criteria);
}

// Conditions hold their values as text, so an enum value goes in as the digits of its number.
std::string Number(auto value) { return std::to_string(static_cast<int>(value)); }

TEST(EntrySentence, TellsWhichCarsMayRace) {
    const Shared<CarData> car = CarDatabase::GetByGUID(CarDatabase::All().First()->Guid);
    const std::string halden = Number(Manufacturer::Halden), laps = Number(CarClass::TracksAndLaps);
    std::string stars;
    // A model is named with one star for each that the car has, so the expected text follows the
    // car data.
    for (int i = 0; i < car->Stars; ++i) stars += "★";
    // Tiers are given as numbers and named by letters: 1 is D, 2 is C and 3 is B. Tier and maker
    // give the same sentence in either order. A part of the type None ends the reading, so the
    // tier behind it is left out. Two conditions that can't be joined, or a maker that doesn't
    // exist, give an empty sentence and not half of one.
    const struct {
        const char* name;
        std::vector<Part> parts;
        std::string expected;
    } cases[] = {
        {"a maker", {{Type::Manufacturer, halden}}, "Halden"},
        {"a class", {{Type::CarClass, laps}}, "Track cars"},
        {"a model", {{Type::CarModel, car->Guid.ToString()}}, car->DisplayName + " " + stars},
        {"tier and maker",
         {{Type::Tier, "2", Operator::And}, {Type::Manufacturer, halden}},
         "Halden cars of tier C"},
        {"maker and tier",
         {{Type::Manufacturer, halden, Operator::And}, {Type::Tier, "2"}},
         "Halden cars of tier C"},
        {"the kinds in between", {{Type::MaxTier, "3", Operator::And}, {Type::MinTier, "1"}}, "Tiers D to B"},
        {"maker or family",
         {{Type::Manufacturer, halden, Operator::Or}, {Type::CarFamily, car->FamilyName}},
         "Halden or " + CarDatabase::GetByFamilyName(car->FamilyName).First()->DisplayName},
        {"one of three",
         {{Type::Manufacturer, halden, Operator::Or},
          {Type::Manufacturer, "2", Operator::Or},
          {Type::Manufacturer, "3"}},
         "Halden, Mirasaki or Pavone"},
        {"families of a tier leave the tier out",
         {{Type::Tier, "1", Operator::And},
          {Type::CarFamily, car->FamilyName, Operator::Or},
          {Type::CarFamily, car->FamilyName}},
         Format("{0} or {0}", CarDatabase::GetByFamilyName(car->FamilyName).First()->DisplayName)},
        {"makers of a tier",
         {{Type::Tier, "1", Operator::And},
          {Type::Manufacturer, halden, Operator::Or},
          {Type::Manufacturer, "2"}},
         "Halden or Mirasaki cars of tier D"},
        {"nothing counts behind a gap",
         {{Type::MinStars, "2", Operator::And}, {Type::None, ""}, {Type::Tier, "1"}},
         "2 or more stars"},
        {"a missing second kind stays empty",
         {{Type::Tier, "1", Operator::And}, {Type::Tier, "2"}},
         " cars of tier D"},
        {"no pattern", {{Type::Manufacturer, halden, Operator::And}, {Type::CarFamily, car->FamilyName}}, ""},
        {"an unknown maker", {{Type::Manufacturer, "999"}}, ""},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(Sentence(c.parts), c.expected);
    }
}

// Runs the real event tables through the sentence builder, so that a criteria in the content which
// fits no pattern is found here, with the name of its event.
TEST(EntrySentence, TellsOfEveryEventOfTheCalendar) {
    const backend::Tables tables(TORVEX_SOURCE "/content/tables");
    // A Monday at half past midnight UTC. Steps of 86,400 seconds keep that time of day through
    // all 56 days.
    const DateTime monday = DateTime::ParseIso("2026-12-21T00:30:00Z").value();
    std::set<std::string> sentences;
    const auto look = [&](const auto& events) {
        for (const auto& event : events) {
            // An event without criteria is open to everyone and needs no sentence.
            if (!event->entryCriteria) continue;
            sentences.insert(Group::CriteriaLabelBuilder::Build(*event->entryCriteria));
            EXPECT_NE(Group::CriteriaLabelBuilder::Build(*event->entryCriteria), "") << *event->name;
        }
    };
    for (int day = 0; day < 8 * 7; ++day) {
        const DateTime now = monday.AddSeconds(day * 86'400.0);
        look(backend::RunningLadders(tables, now, [](const Guid&) { return 0; }));
        look(backend::RunningPvGEvents(tables, now));
        look(backend::RunningMilestones(tables, now));
    }
    // The loop above would pass with no events at all, so a few sentences that must turn up are
    // asked for by their words.
    for (const char* one :
         {"Halden Coupe", "Road cars of tiers D to C", "Road cars of tier D with 2 or more stars",
          "Road cars of tier D with 6 or more upgrades", "Road cars of tier D with 2 engine upgrades"})
        EXPECT_TRUE(sentences.contains(one)) << one;
}

// Measures and prints but expects nothing, and is skipped unless TORVEX_BENCH is set. The
// milliseconds are for all 1000 sentences, so the same figure is also the microseconds for one.
// The printed text names the count by itself and has to change along with kTimes.
TEST(EntrySentence, Benchmark) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    constexpr int kTimes = 1000;
    const Stopwatch watch;
    for (int i = 0; i < kTimes; ++i)
        Sentence({{Type::Tier, "2", Operator::And}, {Type::Manufacturer, Number(Manufacturer::Halden)}});
    std::printf("%-44s %8.2f ms\n", "1,000 sentences on who may enter", watch.Seconds() * 1e3);
}

// Rungs are stored from 0 and shown from 1, so a rise to 3 stars at index 3 reads "4:3". The 3
// that comes again at index 5 adds no row, and neither does the drop from 3 to 2 in the second
// ladder. A ladder without requirements still yields one row, 0:0.
TEST(EntrySentence, LaddersNameOnlyRisingStars) {
    const auto look = [](std::initializer_list<std::pair<int, const char*>> wanted) {
        LadderEvent ladder;
        ladder.carRequirements = List<Shared<CarRequirement>>::New();
        for (const auto& [rung, stars] : wanted) {
            const auto requirement = Make<CarRequirement>();
            requirement->rungIndex = rung;
            requirement->restrictionType = Type::MinStars;
            requirement->restrictionValue = stars;
            ladder.carRequirements.Add(requirement);
        }
        std::string rows;
        for (const auto& row : DailyEventInfoFusionRequirementsGroup::RequirementsOf(ladder))
            rows += Format("{0}:{1} ", row.Rung, row.Stars);
        return rows;
    };
    EXPECT_EQ(look({{0, "2"}, {3, "3"}, {5, "3"}, {7, "4"}}), "4:3 8:4 ");
    EXPECT_EQ(look({{2, "3"}, {4, "2"}}), "3:3 ");
    EXPECT_EQ(look({}), "0:0 ");
}

// Opens the events page in the booted game and reads it back through its nodes. Which events are
// there depends on the game's clock and content, so the tests pick them by place or by type and
// take the expected names from the events themselves.
class DailyEvents : public SampleGame {
protected:
    void SetUp() override {
        SampleGame::SetUp();
        Boot("mid");
        ASSERT_TRUE(Show("DailyPopup.events"));
        Run(0.5);
    }
    // Looked up anew at each call, so no test holds on to a list that the page may have replaced.
    static Ref<DailyEventInfoScrollRect> Events() {
        return NodeAt("DailyEventInfoOverlay")->FindInChildren<DailyEventInfoScrollRect>();
    }
    static std::vector<std::string> Prizes() {
        std::vector<std::string> prizes;
        // Rows without a prize stay in the tree but are inactive, so they must be passed over.
        for (const Ref<Node>& row : NodeAt("DailyEventInfoOverlay/Prizes/Rows")->Children())
            if (row->IsActive()) prizes.push_back(ResolvePath(*row, "Words")->Find<Label>()->GetText());
        return prizes;
    }
    // Taps are for the rows in sight; this is the same for any.
    void Choose(LiveEventType type) {
        // Takes the first event of the type and gives the page a moment to show it. If there is
        // none the failure is noted, but the test goes on with the event that was chosen before.
        for (int i = 0; i < Events()->ItemCount(); ++i)
            if (Events()->EventAt(i)->eventType == type) {
                EventRouter::Route(GameUIEventCode::LiveEvent_Selected, Events()->EventAt(i));
                return Run(0.1);
            }
        ADD_FAILURE() << "there is no such event";
    }
};

TEST_F(DailyEvents, ATapShowsAnotherEvent) {
    const auto first = Events()->EventAt(0), second = Events()->EventAt(1);
    EXPECT_GE(first->startDate, second->startDate);
    EXPECT_GT(first->startDate, Game::ServerUtcDateTime()) << "a ghost event comes every few days";
    std::set<LiveEventType> coming;
    for (int i = 0; i < Events()->ItemCount(); ++i) {
        const auto event = Events()->EventAt(i);
        // Events that have started may well have a place on the map. Those still to come are
        // listed too, but must have no tier event yet.
        if (event->startDate <= Game::ServerUtcDateTime()) continue;
        coming.insert(event->eventType);
        EXPECT_FALSE(LiveEventsManager::GetEventManager(event)->GetTierEventForEvent(event))
            << *event->name << " isn't on the map yet";
    }
    EXPECT_TRUE(coming.contains(LiveEventType::PvG) && coming.contains(LiveEventType::Ladder));
    EXPECT_EQ(TextAt("DailyEventInfoOverlay/Page/Name"), *first->name);
    // Items count from 0, so Item 1 is the second event.
    Tap("DailyEventInfoOverlay/Events/List/Viewport/Items/List - Item 1");
    EXPECT_EQ(TextAt("DailyEventInfoOverlay/Page/Name"), *second->name);
    // A sync may rebuild the list. The page must then keep the chosen event and not jump back to
    // the first.
    EventRouter::Route(GameEventCode::LiveEvents_SyncedEvents);
    EXPECT_EQ(TextAt("DailyEventInfoOverlay/Page/Name"), *second->name) << "news keep the choice";
}

TEST_F(DailyEvents, PrizesAreInAFixedOrderAndGhostEventsNameNoAmounts) {
    Choose(LiveEventType::PvG);
    // A missing row reads as empty, so a list that is too short fails the comparison and isn't
    // read past its end.
    const auto of = [](size_t i) { return Prizes().size() > i ? Prizes()[i] : ""; };
    // Compared in full, so an amount behind either name would fail. The milestone below must show
    // one.
    EXPECT_EQ(of(0) + ", " + of(1), "Cash, Gold");
    Choose(LiveEventType::Milestone);
    EXPECT_TRUE(of(0).starts_with("Cash (x")) << of(0);
    EXPECT_FALSE(IsShown("DailyEventInfoOverlay/Page/Stars")) << "only ladders ask for more and more stars";
}

}  // namespace
}  // namespace torvex::game
