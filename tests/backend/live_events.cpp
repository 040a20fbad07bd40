// The events of the week follow from the date.
#include "backend/rules/live_events.h"

#include <set>

#include "backend/client.h"
#include "core/time_text.h"
#include "game/data/events/live_event_util.h"
#include "game/data/wire/sync_response.h"
#include "game/data/wire/user_car.h"

namespace torvex::backend {
namespace {

// Joins the names of the tier 1 Road ladders running at the given time, each followed by a
// semicolon, in the order RunningLadders returns them. An expected string therefore checks both
// which ladders run and their order.
std::string RunningAt(const char* time) {
    // Static, so the tables load on the first call and serve the later ones.
    static const Tables tables(TORVEX_SOURCE "/content/tables");
    std::string names;
    for (const auto& ladder :
         RunningLadders(tables, DateTime::ParseIso(time).value(), [](const Guid&) { return 0; }))
        if (ladder->carClass == game::CarClass::Road && ladder->tier == 1) names += *ladder->name + ";";
    return names;
}

TEST(LiveEventsOfTheWeek, FollowTheCalendar) {
    EXPECT_EQ(RunningAt("2026-12-21T07:59:59Z"), "Weekend Skiffs;") << "on a Monday, still last week's";
    EXPECT_EQ(RunningAt("2026-12-23T08:00:00Z"), "Harbour Steps;");
    EXPECT_EQ(RunningAt("2026-12-24T08:00:00Z"), "Harbour Steps;Weekend Skiffs;")
        << "the old one takes no entries";
}

// Whoever starts to play meets one event of each kind that he can still enter.
TEST(LiveEventsOfTheWeek, AreOpenAtEveryHour) {
    const Tables tables(TORVEX_SOURCE "/content/tables");
    // Samples fall at half past each hour, from Monday 00:30 to Sunday 23:30, 168 in all.
    const DateTime monday = DateTime::ParseIso("2026-12-21T00:30:00Z").value();
    for (int hour = 0; hour < 7 * 24; ++hour) {
        const DateTime now = monday.AddSeconds(hour * 3600.0);
        // Shared by the four calls of look below, while the set of taken slots starts anew in each
        // call. Two events of one kind may not share a slot, but events of different kinds may.
        std::set<std::string> open;
        const auto look = [&](const auto& events) {
            std::set<game::MapSlotIndex> taken;
            for (const auto& event : events) {
                if (event->carClass != game::CarClass::Road || event->tier != 1) continue;
                // Comes before the registration check, so an event that is closed to entries still
                // holds its slot.
                EXPECT_TRUE(taken.insert(event->slotIndex).second) << now.ToIso() << " " << *event->name;
                if (now <= event->registrationEndDateTime) open.insert(NameOf(event->eventType));
            }
        };
        look(RunningLadders(tables, now, [](const Guid&) { return 0; }));
        look(RunningPvGEvents(tables, now));
        look(RunningMilestones(tables, now));
        look(RunningSmashEvents(tables, now));
        // The set holds names of kinds, so two open events of one kind count once, and four means
        // that no kind is missing.
        EXPECT_EQ(open.size(), 4u) << now.ToIso();
    }
}

TEST(LiveEventsOfTheWeek, ASmashEventShowsWhereItIsHeld) {
    const Tables tables(TORVEX_SOURCE "/content/tables");
    const auto inTheWoods = RunningSmashEvents(tables, DateTime::ParseIso("2026-12-24T12:00:00Z").value());
    EXPECT_EQ(inTheWoods.First()->eventHubBackImage, "EventHub_Class_OffRoad");
}

// In special weeks, too. Only a rule that names tiers itself may let in others.
TEST(LiveEventsOfTheWeek, AreForCarsOfTheirTierAndClass) {
    const Tables tables(TORVEX_SOURCE "/content/tables");
    const auto upgraded = Make<game::UserCar>();
    // The same user car goes into each check, so within one rule the outcome depends on the
    // CarData alone.
    upgraded->upgradeEngineLevel = 99;
    const auto look = [&](const auto& events) {
        for (const auto& event : events) {
            const auto rule = game::LiveEventUtil::GenerateRaceEventEntryCriteria(event->entryCriteria, "");
            // A failed ASSERT leaves just the lambda: the rest of this list is skipped, but the
            // other lists and days are still looked at.
            ASSERT_TRUE(rule) << *event->name;
            std::set<int32_t> tiers;
            for (const Shared<game::CarData>& car : game::CarDatabase::All()) {
                if (!rule->Check(upgraded, *car)) continue;
                tiers.insert(car->Tier);
                EXPECT_TRUE(car->ContainsCarClass(event->carClass))
                    << *event->name << ": " << car->DisplayName;
            }
            // With MinTier as the second condition the tiers are not compared, though the class of
            // each admitted car was still checked above.
            if (rule->m_conditionB->m_type != game::EntryCriteriaConditionType::MinTier) {
                // Also fails for a rule that admits no car, as the set is then empty: a tier 1
                // event must give exactly {1}.
                EXPECT_EQ(tiers, std::set{event->tier}) << *event->name;
            }
        }
    };
    const DateTime monday = DateTime::ParseIso("2026-12-21T00:30:00Z").value();
    // One sample a day for 56 days, to reach weeks that differ from the first.
    for (int day = 0; day < 8 * 7; ++day) {
        const DateTime now = monday.AddSeconds(day * 86'400.0);
        look(RunningLadders(tables, now, [](const Guid&) { return 0; }));
        look(RunningPvGEvents(tables, now));
        look(RunningMilestones(tables, now));
    }
}

TEST(LiveEventsOfTheWeek, AreToldOfBeforeTheyBegin) {
    const Tables tables(TORVEX_SOURCE "/content/tables");
    // Three and a half days, or 84 hours. The product is taken before the division; 7 / 2 on its
    // own would be 3 in integers.
    const Duration ahead(SingleDay.Ticks() * 7 / 2);
    const DateTime monday = DateTime::ParseIso("2026-12-21T00:30:00Z").value();
    int milestones = 0;
    for (int hour = 0; hour < 7 * 24; hour += 3) {
        const DateTime now = monday.AddSeconds(hour * 3600.0);
        const auto count = [&](const auto& events) {
            // An id enters only after both date checks pass, so the returned count covers distinct
            // events inside the window. For Monday 00:30 that is after 00:30 and up to Thursday
            // 12:30 inclusive.
            std::set<Guid> ids;
            for (const auto& event : events)
                EXPECT_TRUE(event->startDate > now && event->startDate <= now + ahead &&
                            ids.insert(event->id).second)
                    << now.ToIso() << " " << *event->name;
            return static_cast<int>(ids.size());
        };
        // ComingEvents gets the rule for running events as a callback and supplies the time and
        // the Runs itself. Ladders, like the PvG events below, must have something ahead at each
        // of the 56 samples.
        EXPECT_GT(count(ComingEvents<game::LadderEvent>(now, ahead, Runs::Now,
                                                        [&](DateTime time, Runs runs) {
                                                            return RunningLadders(
                                                                tables, time, [](const Guid&) { return 0; },
                                                                runs);
                                                        })),
                  0)
            << now.ToIso();
        EXPECT_GT(count(ComingEvents<game::PvGEvent>(
                      now, ahead, Runs::Now,
                      [&](DateTime time, Runs runs) { return RunningPvGEvents(tables, time, runs); })),
                  0)
            << now.ToIso();
        // Summed over the week, since a single sample may have no milestone ahead. The same
        // milestone can be counted in several samples, so only a total above zero means anything.
        milestones +=
            count(ComingEvents<game::MilestoneEvent>(now, ahead, Runs::Now, [&](DateTime time, Runs runs) {
                return RunningMilestones(tables, time, runs);
            }));
    }
    EXPECT_GT(milestones, 0);
}

TEST(LiveEventsOfTheWeek, GoOnWithThePlayer) {
    const Tables tables(TORVEX_SOURCE "/content/tables");
    const DateTime now = DateTime::ParseIso("2026-12-21T12:00:00Z").value();
    // The callback's number is the count of rungs done: 0 gives the first rung, 2 the third, 9 the
    // tenth. The time stays fixed, so any difference comes from progress.
    const auto first = RunningLadders(tables, now, [](const Guid&) { return 0; }).First(),
               third = RunningLadders(tables, now, [](const Guid&) { return 2; }).First();
    EXPECT_EQ(first->id, third->id);
    EXPECT_NE(first->currentRung->seed, third->currentRung->seed);
    const auto last = RunningLadders(tables, now, [](const Guid&) { return 9; }).First();
    // The first rung asks no more than the ladder itself; the last one adds its own condition at
    // the end of the list.
    EXPECT_EQ(ToJson(*first->currentRung->entryCriteria), ToJson(*first->entryCriteria));
    EXPECT_EQ(last->currentRung->entryCriteria->conditions.Last()->valueAsInt(), 2) << "stars";
    // Rung indexes start at zero, so 9 is the tenth and last rung.
    EXPECT_EQ(first->carRequirements.Last()->rungIndex, 9);
    // With all ten rungs done there is no current rung, so code that reads it must allow for null.
    const auto done = RunningLadders(tables, now, [](const Guid&) { return 10; }).First();
    EXPECT_EQ(done->currentRung, nullptr);
}

TEST(LiveEventsOfTheWeek, ComeWithTheSyncAndTakeTheirPlaceInATier) {
    using namespace game;
    Client client;
    client.GoToTuesday();  // whose ladder is the same in all weeks
    client.LogIn();
    const auto sync = ParseJson<SyncResponse>(client.Send("api/game/sync", "").body);
    const auto found = std::ranges::find_if(sync->ladderEvents, [](const auto& one) {
        return one->carClass == CarClass::Road && one->tier == 1;
    });
    // An ASSERT, because the next line dereferences the iterator and must not run with end().
    ASSERT_NE(found, sync->ladderEvents.end());
    const LadderEvent& ladder = **found;
    // The server's own time from the reply, so the date checks don't depend on the clock of the
    // machine running the test.
    const DateTime now = DateTime::ParseIso(*sync->serverTime).value();
    EXPECT_TRUE(ladder.startDate <= now && now < ladder.endDate &&
                ladder.registrationEndDateTime < ladder.endDate);
    EXPECT_EQ(ladder.eventType, LiveEventType::Ladder);
    EXPECT_EQ(std::tuple(ladder.maxTickets, ladder.ticketRegenerationTime, ladder.maxPlayerLevel),
              std::tuple(5, 1'200'000, 80));
    EXPECT_EQ(ladder.rewards.Count(), ladder.totalRungs);
    EXPECT_EQ(ladder.currentRung->opponents.Count(), 5);
    EXPECT_TRUE(CarDatabase::DoesGUIDExist(ladder.currentRung->opponents[0]->carGUID()));
    EXPECT_NE(ladder.currentRung->seed, 0);
    EXPECT_EQ(ladder.carRequirements.First()->restrictionType, LiveEventEntryCriteriaType::MinStars);
    // A road car, and of tier 1, in the numbers of live events.
    EXPECT_EQ(ToJson(*ladder.entryCriteria),
              R"({"conditions":[{"type":18,"value":"1","op":2},{"type":16,"value":"1","op":0}]})");

    TierData tier;
    const auto races = Make<TierEvent>(*ladder.name);
    // Looks the event up afresh on each call, once by its slot and once by its id in the hub, so
    // it serves both before and after the removal.
    const auto places = [&] {
        return std::pair(tier.GetTierEvent(RaceEventType::LiveLadder, ladder.slotIndex),
                         tier.GetTierEvent(RaceEventType::LiveLadder, MapSlotIndex::Hub, ladder.id));
    };
    tier.PvELadderEventSlotted.Set(ladder.slotIndex, races);
    tier.PvELadderEventHubList.Set(ladder.id, races);
    EXPECT_EQ(places(), std::pair(races, races));
    // The two maps are independent, so an event has to be taken out of both.
    tier.PvELadderEventSlotted.Remove(ladder.slotIndex);
    tier.PvELadderEventHubList.Remove(ladder.id);
    EXPECT_FALSE(places().first || places().second);
}

// A German player reads German: none of their texts is the one that an English player gets.
TEST(LiveEventsOfTheWeek, SpeakThePlayersLanguage) {
    // Collects the distinct names and descriptions that one login's sync returns, with a new
    // Client for each language.
    const auto textsIn = [](const char* login) {
        Client client;
        client.LogIn();
        const HttpReply reply = client.Send("api/game/login_v2", login);
        // Keeps the token of the first login for the sync. The reply to the second login is
        // dropped, so for DE the texts must stay German although an EN login came later.
        client.token = ParseAnyJson(reply.body).As<JsonObject>()["accessToken"].As<std::string>();
        client.Send("api/game/login_v2", R"({"locale":"EN"})");  // another device, with a token of its own
        const auto sync = ParseJson<game::SyncResponse>(client.Send("api/game/sync", "").body);
        std::set<std::string> texts;
        const auto add = [&](const auto& events) {
            for (const auto& event : events) texts.insert({event->name.value(), event->description.value()});
        };
        add(sync->ladderEvents);
        add(sync->pvgEvents);
        add(sync->milestoneEvents);
        return texts;
    };
    const std::set<std::string> english = textsIn(R"({"locale":"EN"})"),
                                german = textsIn(R"({"locale":"DE"})");
    // Equal counts of distinct texts show that no two texts fell together in one language only.
    EXPECT_EQ(english.size(), german.size());
    for (const std::string& text : german) EXPECT_FALSE(english.contains(text)) << text;
}

}  // namespace
}  // namespace torvex::backend
