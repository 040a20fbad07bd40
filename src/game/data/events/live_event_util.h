// Rules that all kinds of live events share.
#pragma once

#include "game/data/events/milestone_event.h"
#include "game/data/wire/forward.h"

namespace torvex::game {

// How the garage stands to the criteria of a race or an event.
struct EntryCriteriaResult {
    bool isMet = true;
    // The selected car if it passes, else the first other one that passes and isn't being fused, else the closest.
    Shared<UserCar> car;
    Shared<RaceEventEntryCriteria> criteria;  // none when there are none
};

struct LiveEventUtil {
    // ---- tickets
    // Those that are stored, and those that have grown since.
    static int32_t NumTicketsForEvent(const EventBase& event, const EventPlayerDataBase& entry, DateTime now);
    static int32_t NumTicketsForEvent(const Shared<EventBase>& event,
                                      const Shared<EventPlayerDataBase>& entry);  // now; the game has it
    // Zero when no ticket grows. It doesn't ask whether the event has switched that off.
    static Duration TimeUntilNextTicketRegeneration(const Shared<EventBase>& event,
                                                    const Shared<EventPlayerDataBase>& entry, DateTime now);
    // False, and nothing changes, when they are too few. Time left over counts towards the next one.
    static bool SpendTickets(const EventBase& event, EventPlayerDataBase& entry, int32_t cost, DateTime now);

    // ---- ghost events: bands of trophies, and which of their tiers a place wins
    static int32_t TrophyBandIndex(const Shared<PvGConfig>& config, int32_t trophies);  // 0 without bands
    // One past the last for the default tier, -1 without tiers.
    static int32_t RewardTierIndex(const List<Shared<LiveEventRewardTier>>& tiers, int32_t position);
    static int32_t RewardTierIndex(const Shared<PvGEventRewardTrophyGroup>& group, int32_t position) {
        return group ? RewardTierIndex(group->tiers, position) : -1;
    }
    static Shared<LiveEventRewardTier> RewardTier(const Shared<PvGEventRewardTrophyGroup>& group,
                                                  int32_t position);

    // ---- what the backend sends, as races have it
    // None when it names no condition that the game knows. The names of its parts begin with the prefix.
    static Shared<RaceEventEntryCriteria> GenerateRaceEventEntryCriteria(
        const Shared<LiveEventEntryCriteria>& criteria, const std::string& namePrefix);
    static Shared<EntryCriteriaCondition> CreateEntryCriteriaCondition(
        const Shared<LiveEventEntryCriteriaCondition>& condition, const std::string& namePrefix);
    static RaceEventEntryCriteria::EntryCriteriaOperator EntryCriteriaOperatorForLiveEntryCriteriaOperator(
        LiveEventEntryCriteriaOperator op);
    // A copy of the reward that it names, with what it adds; none when there is no such reward.
    static Shared<RaceEventReward> CreateRaceEventReward(const Shared<LiveEventRaceReward>& reward,
                                                         const std::string& name);
    static Shared<RaceEventReward> CreateRaceEventReward(const Shared<MilestoneLevel>& level,
                                                         const std::string& name) {
        return CreateRaceEventReward(MilestoneLevel::ToLiveEventRaceReward(level), name);
    }
    // The same for the same event and number, so that a race keeps its id when its event comes again.
    static Guid CreateRaceEventGUID(const Guid& eventId, int32_t uniqueValue);

    // ---- criteria and the player's garage; the game has these
    // An event's own criteria may ask for several cars, and then the garage as a whole counts.
    static EntryCriteriaResult EvaluateEntryCriteria(const Guid& criteriaId,
                                                     bool isEventEntryCriteria = false);
    // Which conditions to show as met: those of the one car that comes closest.
    static std::array<bool, 2> EvaluateEntryCriteriaWithAnd(const Shared<RaceEventEntryCriteria>& criteria);
    static std::array<bool, 3> EvaluateEntryCriteriaWithAndOr(const Shared<RaceEventEntryCriteria>& criteria);
    static std::array<bool, 3> EvaluateEntryCriteriaWithAndAnd(
        const Shared<RaceEventEntryCriteria>& criteria);
    // Whether one car meets them all.
    static bool EvaluateEntryCriteriaConditions(const List<Shared<EntryCriteriaCondition>>& conditions);

    // The one to race next; none behind the last.
    static Shared<MilestoneLevel> CurrentLevel(const MilestoneEvent& event,
                                               const MilestoneEventPlayerData& entry);
};

}  // namespace torvex::game
