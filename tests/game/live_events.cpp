#include "game/driving/cars.h"
#include "game/events/pve_ladder_manager.h"

namespace torvex::game {
namespace {

TEST(Ladders, KeepTheCarRequirementsThatCameOnce) {
    struct Case {
        const char* name;
        const char* sent;  // none for a copy without requirements
        const char* held;
    };
    const Case cases[] = {
        {"the first copy", "2", "2"}, {"one without", nullptr, "2"}, {"new ones", "3", "3"}};
    const Ref<PVELadderManager> ladders = Node::Make("Ladders")->Add<PVELadderManager>();
    const auto races = Make<TierEvent>();
    const Guid id = Guid::Random();
    ladders->AddTierEvent(races, id);
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const auto ladder = Make<LadderEvent>();
        ladder->id = id;
        if (c.sent) {
            ladder->carRequirements = {Make<CarRequirement>()};
            ladder->carRequirements.First()->restrictionValue = c.sent;
        }
        EventRouter::Route(GameEventCode::Network_ReceivedPVELadders, List<Shared<LadderEvent>>{ladder});
        ASSERT_EQ(ladders->LadderEventForTierEvent(races), ladder);
        ASSERT_EQ(ladder->carRequirements.Count(), 1);
        EXPECT_EQ(ladder->carRequirements.First()->restrictionValue, c.held);
    }
    EndScene();
}

}  // namespace
}  // namespace torvex::game
