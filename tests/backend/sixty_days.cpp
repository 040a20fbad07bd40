// What a player meets within his first sixty days, and what a year brings: the calendar leaves nothing idle that is built.
#include <gtest/gtest.h>
#include "backend/rules/live_data.h"
#include "backend/rules/live_events.h"
#include "core/time_text.h"

namespace torvex::backend {
namespace {

using namespace game;

// Fixed, so that the result doesn't depend on the day the test runs. Every sample is taken at this
// time of day.
const DateTime kToday = *DateTime::ParseIso("2026-12-27T12:00:00Z");

// Notes what one event shows, as enum names and phrases. ExpectAll compares these texts literally,
// so a phrase changed here must be changed in the lists below too.
void AddEvent(std::set<std::string>& met, const EventBase& event) {
    met.insert(NameOf(event.eventType));
    met.insert(NameOf(event.animationType));
    if (event.cashCost > 0) met.insert("an entry price");
    if (event.focusOnMap && event.slotIndex != MapSlotIndex::Hub) met.insert("an event in the map's focus");
    // Both are needed: tickets that come back in either way would still grow.
    if (event.disableTicketRegen && event.disableTicketRefill) met.insert("tickets that don't grow");
    // Levels 1 to 80 count as no limit. An event for 5 to 80 is noted, one for 1 to 80 isn't.
    if (event.minPlayerLevel > 1 || event.maxPlayerLevel < 80) met.insert("an event for some levels");
    if (event.scheduleNotifications) met.insert("reminders of events");
    // Events without criteria end here, so anything to be noted for every event belongs above this
    // line.
    if (!event.entryCriteria) return;
    for (const auto& condition : event.entryCriteria->conditions) {
        // The prefix keeps the names of rules apart from those of events and animations in the
        // same set.
        met.insert("rule " + NameOf(condition->type));
        if (condition->op == LiveEventEntryCriteriaOperator::Or) met.insert("rule with or");
    }
}

// A template because the rungs of ladders and the levels of milestones are different types that
// share this member. One entry at 100 percent is enough; 99 doesn't count.
template <class Rewards>
void AddCrates(std::set<std::string>& met, const Rewards& rewards, const char* what) {
    if (std::ranges::any_of(rewards, [](const auto& one) { return one->lootCrateWinProbability == 100; }))
        met.insert(what);
}

std::set<std::string> MetWithin(int days) {
    const Tables tables(TORVEX_SOURCE "/content/tables");
    std::set<std::string> met;
    // One sample a day, so an event that begins and ends between two samples isn't met.
    for (int day = 0; day < days; ++day) {
        const DateTime now = kToday.AddSeconds(day * 86'400.0);
        // The callback answers 0 for every id, so no stored player is needed. The comma makes both
        // calls the body of the loop.
        for (const auto& event : RunningLadders(tables, now, [](const Guid&) { return 0; }))
            AddEvent(met, *event), AddCrates(met, event->rewards, "a rung with a certain crate");
        for (const auto& event : RunningPvGEvents(tables, now)) AddEvent(met, *event);
        for (const auto& event : RunningMilestones(tables, now)) {
            AddEvent(met, *event);
            for (const auto& stage : event->stages)
                AddCrates(met, stage->levels, "a milestone race with a certain crate");
        }
        for (const auto& event : RunningSmashEvents(tables, now)) AddEvent(met, *event);

        const auto config = LiveConfigOf(tables);
        if (config->ChristmasHubEnabledBool(now)) met.insert("Christmas");
        if (config->HalloweenAssetsEnabledBool(now)) met.insert("Halloween");
        if (IsGoldOnSale(tables, now)) met.insert("gold for less");
        const auto cars = CarLiveDataOf(tables, now);
        // Compared anew on each day, so one car can bring both texts: with a date ten days ahead
        // it is first to come and later has come. A date equal to now counts as come.
        for (const auto& [car, date] : cars->availableToBuyDates)
            met.insert(date > now ? "a car that comes later" : "a car that has come");
    }
    return met;
}

// Names each text that is missing instead of stopping at the first. Anything met beyond the list
// is ignored.
void ExpectAll(const std::set<std::string>& met, std::initializer_list<const char*> wanted) {
    for (const char* one : wanted) EXPECT_TRUE(met.contains(one)) << one;
}

// Halloween and cheaper gold are left to the test of a whole year, as sixty days needn't contain
// them.
TEST(SixtyDays, BringAllKindsOfEventRuleAndSale) {
    ExpectAll(MetWithin(60), {"Ladder",
                              "PvG",
                              "Milestone",
                              "Smash",
                              "AnimatedBackground",
                              "SparklesBackground",
                              "TextAppearLetterByLetter",
                              "GlintAroundShieldEdges",
                              "an entry price",
                              "an event in the map's focus",
                              "tickets that don't grow",
                              "an event for some levels",
                              "reminders of events",
                              "rule with or",
                              "rule Manufacturer",
                              "rule CarPrefab",
                              "rule CarFamily",
                              "rule MinTier",
                              "rule MaxTier",
                              "rule EngineUpgradeLevel",
                              "rule GlobalUpgradeLevel",
                              "rule MinStars",
                              "a rung with a certain crate",
                              "a milestone race with a certain crate",
                              "Christmas",
                              "a car that comes later",
                              "a car that has come"});
}

// 366 daily samples cover every day of a year, a leap year too, so the choice of kToday doesn't
// matter here.
TEST(SixtyDays, AYearBringsItsSeasons) {
    ExpectAll(MetWithin(366), {"Christmas", "Halloween", "gold for less"});
}

}  // namespace
}  // namespace torvex::backend
