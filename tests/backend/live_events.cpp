// The events of the week follow from the date.
#include "backend/rules/live_events.h"

namespace torvex::backend {
namespace {

std::string RunningAt(const char* time) {
    static const Tables tables(TORVEX_SOURCE "/content/tables");
    std::string names;
    for (const auto& ladder :
         RunningLadders(tables, DateTime::ParseIso(time).value(), [](const Guid&) { return 0; }))
        if (ladder->carClass == game::CarClass::Road && ladder->tier == 1) names += *ladder->name + ";";
    return names;
}

TEST(LiveEventsOfTheWeek, FollowTheCalendar) {
    EXPECT_EQ(RunningAt("2026-12-21T07:59:59Z"), "Weekend Skiffs;") << "on a Monday, still last week's";
    EXPECT_EQ(RunningAt("2026-12-21T08:00:00Z"), "Harbour Steps;");
    EXPECT_EQ(RunningAt("2026-12-24T07:59:59Z"), "Harbour Steps;");
    EXPECT_EQ(RunningAt("2026-12-24T08:00:00Z"), "Weekend Skiffs;");
}

TEST(LiveEventsOfTheWeek, GoOnWithThePlayer) {
    const Tables tables(TORVEX_SOURCE "/content/tables");
    const DateTime now = DateTime::ParseIso("2026-12-21T12:00:00Z").value();
    const auto first = RunningLadders(tables, now, [](const Guid&) { return 0; }).First(),
               third = RunningLadders(tables, now, [](const Guid&) { return 2; }).First();
    EXPECT_EQ(first->id, third->id);
    EXPECT_NE(first->currentRung->seed, third->currentRung->seed);
    const auto done = RunningLadders(tables, now, [](const Guid&) { return 10; }).First();
    EXPECT_EQ(done->currentRung, nullptr);
}

}  // namespace
}  // namespace torvex::backend
