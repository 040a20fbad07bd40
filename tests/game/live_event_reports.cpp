// What the game reports of live events: the keys, their order and their values for a fixed player.
#include "core/events/game_event_codes.h"
#include "game/analytics/analytics_save_data.h"
#include "game/base/live_event_analytics.h"
#include "game/base/race_analytics.h"
#include "game/live_events/milestone_event_manager.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/live_events/smash_event_manager.h"
#include "game/player/race_event_payload.h"
#include "game/synced_player.h"
#include "recorded_analytics.h"

namespace torvex::game {
namespace {

using Type = LiveEventEntryCriteriaType;
using Payload = Analytics::Payload;
// Fixed ids, because the reports are compared as whole texts and these stand in them.
const Guid kEvent = Guid::Parse("11111111-2222-3333-4444-555555555555").value();
const Guid kGhost = Guid::Parse("66666666-2222-3333-4444-555555555555").value();

// Keeps the order given, which matters: the reports name the conditions by letters in that order.
Shared<LiveEventEntryCriteria> Criteria(
    const std::vector<std::tuple<Type, std::string, LiveEventEntryCriteriaOperator>>& conditions) {
    const auto criteria = Make<LiveEventEntryCriteria>();
    criteria->conditions = List<Shared<LiveEventEntryCriteriaCondition>>::New();
    for (const auto& [type, value, op] : conditions) {
        const auto condition = Make<LiveEventEntryCriteriaCondition>();
        condition->type = type;
        condition->value = value;
        condition->op = op;
        criteria->conditions.Add(condition);
    }
    return criteria;
}

// Reward may be a derived type, such as LiveEventRaceReward, whose further fields the caller then
// fills in.
template <class Reward = LiveEventReward>
Shared<Reward> MakeReward(RewardType type, int32_t amount, const std::string& id = "") {
    const auto reward = Make<Reward>();
    reward->rewardType = type;
    reward->rewardAmount = amount;
    reward->rewardId = id;
    return reward;
}

// The tests hand events to the game through EventRouter, as if they had been received, and compare
// what is reported as text. Keys, values and order are all part of that text, so moving an entry
// in a report breaks a test.
class LiveEventReports : public SyncedPlayer {
protected:
    // It ends in an hour and a half.
    template <class Event>
    static Shared<Event> MakeEvent() {
        const auto event = Make<Event>();
        event->id = kEvent;
        event->name = "Gravel Week";
        event->tier = 2;
        event->cashCost = 500;
        event->maxTickets = 5;
        // In milliseconds, so a ticket comes back after one hour. Together with the last refresh
        // in Enter() this gives the remaining 30 minutes of the ticket report.
        event->ticketRegenerationTime = 3'600'000;
        event->ticketRefillGoldCost = 20;
        event->startDate = Game::ServerUtcDateTime().AddSeconds(-60);
        // The spare 30 seconds let some time pass while a test runs, and the reports still say 90
        // minutes.
        event->endDate = Game::ServerUtcDateTime().AddSeconds(90 * 60 + 30);
        event->entryCriteria = Criteria({{Type::Tier, "2", LiveEventEntryCriteriaOperator::None}});
        return event;
    }
    // He entered half an hour ago and has two tickets left.
    template <class PlayerData>
    static Shared<PlayerData> Enter(GameEventCode received) {
        const auto entry = Make<PlayerData>();
        entry->eventId = kEvent;
        entry->numTickets = 2;
        entry->lastTicketRefresh = Game::ServerUtcDateTime().AddSeconds(-30 * 60);
        EventRouter::Route(received, List<Shared<PlayerData>>{entry});
        return entry;
    }

    // An event's name and what stands behind the balances.
    std::string Sent(const std::function<void()>& report) {
        // Has to be the number of entries that each report starts with before its own. If a
        // balance is added or taken away, this number must follow, or the texts of all tests that
        // use Sent() shift.
        constexpr int kBalances = 11;
        // Forgets earlier calls, so a report that sends nothing gives ": " and not the text of the
        // one before.
        m_analytics.Clear();
        report();
        RecordedAnalytics::Call call = m_analytics.Last("");
        // Removes the first entry again and again. The key is copied into a string first, since
        // removing the entry would otherwise take away the text that it is looked up by.
        for (int i = 0; i < kBalances && !call.payload.IsEmpty(); ++i)
            call.payload.Remove(std::string(call.payload.begin()->first));
        return call.name + ": " + call.Entries();
    }
    // For the parts that are added to a payload and not sent by themselves. They come out in the
    // same form as in Sent(), but without a name and with no balances to remove.
    static std::string Block(const std::function<void(Payload&)>& fill) {
        Payload payload;
        fill(payload);
        return RecordedAnalytics::Call{.payload = ToObjectPayload(payload)}.Entries();
    }

    RecordedAnalytics m_analytics;
};

TEST_F(LiveEventReports, EntryCriteriaUseThreeLetters) {
    // The condition without a type uses up no letter, so MinTier becomes A. The fifth one finds no
    // letter left and is dropped. The third is reported without its operator, although it has one
    // here.
    const auto criteria = Criteria({{Type::None, "", LiveEventEntryCriteriaOperator::None},
                                    {Type::MinTier, "5", LiveEventEntryCriteriaOperator::And},
                                    {Type::Manufacturer, "0", LiveEventEntryCriteriaOperator::Or},
                                    {Type::CarFamily, "x", LiveEventEntryCriteriaOperator::And},
                                    {Type::Tag, "y", LiveEventEntryCriteriaOperator::None}});
    EXPECT_EQ(Block([&](Payload& payload) {
                  Analytics::LiveEvent::AddEventEntryCriteriaPayload(payload, criteria, "PvE");
              }),
              "PvECriteriaTypeA=MinTier PvECriteriaValueA=5 PvECriteriaOpA=And "
              "PvECriteriaTypeB=Manufacturer PvECriteriaValueB=0 PvECriteriaOpB=Or "
              "PvECriteriaTypeC=CarFamily PvECriteriaValueC=x");
}

TEST_F(LiveEventReports, PrizesByTheirType) {
    const Shared<CarData> car = CarDatabase::GetByModel("Halden_Coupe_1_Star");
    const std::string carId = car->Guid.ToString();
    struct Case {
        Shared<LiveEventReward> prize;
        std::string expected;
    };
    // Where the id goes depends on the type: to PID for a customisation, to PName for fusion
    // credits. A known car gives its model as the name and its tier in place of the amount. An id
    // that fits no car falls back to None and the plain amount, and no prize at all adds no
    // entries.
    const Case cases[] = {
        {MakeReward(RewardType::Cash, 700), "PID=None PType=Cash PName=None PAmount=700 PTier=None"},
        {MakeReward(RewardType::Car, 1, carId),
         "PID=" + carId + " PType=Car PName=Halden_Coupe_1_Star PAmount=D PTier=D"},
        {MakeReward(RewardType::Car, 1, "unknown"), "PID=None PType=Car PName=None PAmount=1 PTier=None"},
        {MakeReward(RewardType::FusionCredits, 30, "Halden"),
         "PID=None PType=FusionCredits PName=Halden PAmount=30 PTier=None"},
        {MakeReward(RewardType::Customisation, 1, "Red"),
         "PID=Red PType=Customisation PName=None PAmount=1 PTier=None"},
        {nullptr, ""},
    };
    for (const Case& c : cases)
        EXPECT_EQ(Block([&](Payload& payload) {
                      Analytics::LiveEvent::AddPrizePayload(payload, c.prize, "P", true);
                  }),
                  c.expected);
}

TEST_F(LiveEventReports, ALadderFromItsSignToItsTickets) {
    using Ladder = Analytics::PvELadder;
    const auto ladder = MakeEvent<LadderEvent>();
    ladder->totalRungs = 10;
    // Stands last in the rewards below and is the one reported as the top prize, with the name of
    // its crate looked up by id.
    const auto top = MakeReward<LiveEventRaceReward>(RewardType::Gold, 50);
    top->lootCrateId = LootCratesDatabase::GetLootCrateByName("Gold Crate")->m_ID;
    ladder->rewards = {MakeReward<LiveEventRaceReward>(RewardType::Cash, 1), top};
    EventRouter::Route(GameEventCode::Network_ReceivedPVELadders, List<Shared<LadderEvent>>{ladder});

    // The part that all reports of this ladder begin with. What follows it differs, as the ticket
    // report leaves out the criteria and the entry cost.
    const std::string event = "PvEID=" + kEvent.ToString() + " PvEName=Gravel Week PvETier=2 PvEStages=10 ";
    // The player has not entered yet: the stage is 0 and the time None, although the event itself
    // has an end.
    const std::string shown = event +
                              "PvEStage=0 PvECriteriaTypeA=Tier PvECriteriaValueA=2 PvECriteriaOpA=None "
                              "TimeRemaining=None PvEEntryCost=500 PvEEntryCostCurrency=Cash";
    EXPECT_EQ(Sent([&] { Ladder::Shown(ladder); }), "PvE.Shown: " + shown);
    // The second call for the same event must send nothing, and Sent() then has neither name nor
    // entries.
    EXPECT_EQ(Sent([&] { Ladder::Shown(ladder); }), ": ") << "once for each event";
    EXPECT_EQ(Sent([&] { Ladder::Register(ladder, nullptr); }),
              "PvE.Register: " + shown +
                  " PvETopPrizeID=None PvETopPrizeType=Gold PvETopPrizeName=None PvETopPrizeAmount=50 "
                  "PvETopPrizeCrateID=" +
                  top->lootCrateId->ToString() + " PvETopPrizeCrateName=Gold Crate");

    const auto entry = Enter<LadderEventPlayerData>(GameEventCode::Network_ReceivedPVELaddersPlayerData);
    // Rungs count from 0 and stages from 1, so rung 3 is reported as stage 4.
    entry->rung = 3;
    // Once he has entered, his own end counts and not that of the event. It was 90 seconds ago,
    // and these -1.5 minutes are reported as -2.
    entry->endDateTime = Game::ServerUtcDateTime().AddSeconds(-90);
    // Of the hour that a ticket takes, half has gone since the last refresh, so 30 minutes are
    // left. The price is what a refill costs in gold, not the cash of the entry.
    EXPECT_EQ(Sent([&] { Ladder::TicketPurchase(ladder); }),
              "PvE.Ticket.Purchase: " + event +
                  "PvEStage=4 PvETicketsRemaining=2 TimeRemaining=-2 TicketRegenTime=30 CurrencyCost=20 "
                  "CurrencyType=Gold");
}

TEST_F(LiveEventReports, AGhostEventFromItsOpponentToItsPrize) {
    using Ghosts = Analytics::PvGEvents;
    const auto event = MakeEvent<PvGEvent>();
    EventRouter::Route(GameEventCode::Network_ReceivedPVGEvents, List<Shared<PvGEvent>>{event});
    const auto entry = Enter<PvGEventPlayerData>(GameEventCode::Network_ReceivedPVGEventsPlayerData);
    entry->eventTrophies = 12;
    entry->position = 7;

    const auto opponent = Make<PvGMatchmakeOpponent>();
    opponent->carId = CarDatabase::GetByModel("Halden_Coupe_1_Star")->Guid;
    // Reported as 201: the fraction is cut off and not rounded.
    opponent->pp = 201.9f;
    opponent->ghostId = kGhost;
    opponent->ghostURL = "ghosts/6";
    opponent->difficulty = PvGOpponentDifficulty::Hard;
    opponent->finishTime = 61.5f;
    opponent->playerTrophiesForWin = 20;
    opponent->playerTrophiesForLose = -4;
    // Upgrade levels are reported one higher than they are held, so 1,0,2,0,0,0 becomes
    // 2,1,3,1,1,1. The total adds up the levels as held and stays 3. The last number is that of
    // the augments.
    const Ghosts::OpponentCar car{{1, 0, 2, 0, 0, 0}, 1};
    const std::string block = "PvGID=" + kEvent.ToString() +
                              " PvGName=Gravel Week PvGTier=2 BucketID=None LeaderboardPosition=7 "
                              "PvGTicketsRemaining=2 TimeRemaining=90 TrophiesRank=Novice";
    EXPECT_EQ(
        Sent([&] {
            // The list in the end holds the opponents he could choose from. The empty place in it
            // is passed over, which leaves Hard/Hard.
            Ghosts::MatchmakingOpponent(event, nullptr, opponent, car, {opponent, nullptr, opponent});
        }),
        "PvG.MatchmakingOpponent: " + block +
            " EventScore=12 OpponentDifficultyChoices=Hard/Hard OpponentCarID=" + opponent->carId.ToString() +
            " OpponentModel=Halden_Coupe_1_Star OpponentManufacturer=Halden OpponentCarTier=D "
            "OpponentCarClass=Road OpponentCarStars=1 OpponentCarPP=201 OpponentAugments=1 "
            "OpponentUpgrades=2,1,3,1,1,1 OpponentTotalUpgrades=3 OpponentTrophiesAtStart=0 "
            "OpponentTrophiesAtStartRank=Novice OpponentDifficulty=Hard OpponentEventScore=0 "
            "OpponentType=Human OpponentGhostURL=ghosts/6 OpponentID=None OpponentGhostID=" +
            kGhost.ToString() + " OpponentFinishTime=61.50");
    // The report of the opponent also counts the race as started in the saved data, so sending it
    // twice would count two races.
    EXPECT_EQ(Analytics::AnalyticsSaveData->PvGEventRacesStartedLifetime, 1);
    // The score of the race is what the opponent was worth for a win or for a defeat, and may be
    // negative.
    for (const auto& [won, score] : {std::pair{true, "20"}, {false, "-4"}})
        EXPECT_EQ(Block([&](Payload& payload) { Ghosts::AddPvGRaceCompletePayload(payload, won, opponent); }),
                  std::string("TrophiesRaceScore=") + score);

    // Called twice with the same numbers, so the difference in the band comes from the reward
    // groups alone.
    const auto claim = [&] { Ghosts::ClaimPrize(event, kGhost, 12, 7, 50, nullptr, nullptr); };
    claim();
    EXPECT_EQ(m_analytics.Last("PvG.ClaimPrize").Text("PrizeBand"), "None") << "an event without bands";
    const auto group = Make<PvGEventRewardTrophyGroup>();
    group->tiers = {Make<LiveEventRewardTier>(), Make<LiveEventRewardTier>()};
    // The first tier has three places, so place 7 falls to the second one. Tiers are named from 1,
    // hence Tier2.
    group->tiers[0]->numPeopleInTier = 3;
    group->tiers[1]->numPeopleInTier = 10;
    event->rewardTrophyGroups = {group};
    claim();
    EXPECT_EQ(m_analytics.Last("PvG.ClaimPrize").Text("PrizeBand"), "Tier2");
    EXPECT_EQ(m_analytics.Last("PvG.ClaimPrize").Text("LeaderboardSize"), "50");
}

TEST_F(LiveEventReports, AGhostRaceSaysNothingOfItsOpponentOnceItsEventHasGone) {
    const auto opponent = Make<PVGRaceOpponentData>();
    opponent->m_opponent = Make<PvGMatchmakeOpponent>();
    // The race names an event that this test never routes to the game. The opponent is there, but
    // without its event the payload has to stay empty, and asking for it must not crash.
    RaceEventPayload race(CarClass::Road, 1, RaceEventType::PvG, MapSlotIndex::None, kEvent,
                          Make<TierEvent>(), 0, RaceEventOpenContext::WorldMap, false);
    race.PVGRaceOpponents = {opponent};
    EXPECT_TRUE(AnalyticsRaceEvent::GetSupplementalDefaultPayload(race).IsEmpty());
}

TEST_F(LiveEventReports, ASmashRunWithItsScore) {
    const auto event = MakeEvent<SmashEvent>();
    EventRouter::Route(GameEventCode::Network_ReceivedSmashEvents, List<Shared<SmashEvent>>{event});
    // No player data has come for this event, so these are the values of somebody who has not
    // tried yet: score 0, a free attempt and not completed.
    EXPECT_EQ(Sent([&] { Analytics::SmashEvents::Opened(event); }),
              "Smash.Opened: SmashID=" + kEvent.ToString() +
                  " SmashName=Gravel Week SmashTier=2 SmashHighestScore=0 SmashIsFreeAttempt=YES "
                  "SmashCriteriaTypeA=Tier SmashCriteriaValueA=2 SmashCriteriaOpA=None TimeRemaining=90 "
                  "SmashEntryIAPCost=1.99 SmashCompleted=NO");
    // Each pair is points and how often they were made, written as 3x100 and closed by a
    // semicolon. The score is the one handed over: the pairs would add up to 800, but 230 is
    // reported.
    EXPECT_EQ(
        Block([&](Payload& payload) {
            Analytics::SmashEvents::AddSmashRaceCompletePayload(payload, event, 230, {{100, 3}, {500, 1}});
        }),
        "Smash.Score=230 Smash.Score.Stars=2 Smash.Score.Breakdown=3x100;1x500; SmashEntryIAPCost=1.99");
}

TEST_F(LiveEventReports, AMilestoneWithItsStages) {
    using Milestones = Analytics::MilestoneEvents;
    const auto event = MakeEvent<MilestoneEvent>();
    event->stages = {Make<MilestoneStage>(), Make<MilestoneStage>()};
    // The levels themselves are null, as only their number is needed: 5 and 4 give the 9 rungs of
    // the whole event.
    event->stages[0]->levels = List<Shared<MilestoneLevel>>(std::vector<Shared<MilestoneLevel>>(5));
    event->stages[1]->levels = List<Shared<MilestoneLevel>>(std::vector<Shared<MilestoneLevel>>(4));
    // Only the last stage has rewards. Its first one, the gold, is reported as the top prize.
    event->stages.Last()->rewards = {MakeReward(RewardType::Gold, 30), MakeReward(RewardType::Cash, 9)};
    EventRouter::Route(GameEventCode::Network_ReceivedMilestoneEvents, List<Shared<MilestoneEvent>>{event});

    // Takes the three values that change between the reports here; the rest of the block stays the
    // same.
    const auto block = [](const char* rung, const char* stage, const char* tickets) {
        return Format(
            "PvMEntryCost=500 PvMEntryCostCurrency=Cash PvMID={0} PvMName=Gravel Week PvMRung={1} PvMRungs=9 "
            "PvMStage={2} PvMStages=2 PvMStageRungs=5 PvMTicketsRemaining={3} PvMTier=2 PvMTierList=2 "
            "TimeRemaining=90",
            kEvent, rung, stage, tickets);
    };
    // Before he enters, rung and stage are 0 and he is shown the full five tickets of the event.
    EXPECT_EQ(Sent([&] { Milestones::Shown(event); }), "PvM.Shown: " + block("0", "0", "5"));
    const auto entry =
        Enter<MilestoneEventPlayerData>(GameEventCode::Network_ReceivedMilestoneEventsPlayerData);
    // Both count from 0 and are reported from 1, so level 2 of stage 1 reads as rung 3 of stage 2.
    entry->currentLevel = 2;
    entry->currentStage = 1;
    EXPECT_EQ(
        Sent([&] { Milestones::StageComplete(event, 1, nullptr); }),
        "PvM.Stage.Complete: " + block("3", "2", "2") +
            " Club.ID=None Club.Name=None Club.Player.Points=None Club.Total.Points=None "
            "Club.Leaderboard.Position=None Prize1ID=None Prize1Type=Gold Prize1Name=None Prize1Amount=30 "
            "Prize2ID=None Prize2Type=Cash Prize2Name=None Prize2Amount=9 PvMStageComplete=2 "
            "PvMTopPrizeID=None PvMTopPrizeType=Gold PvMTopPrizeName=None PvMTopPrizeAmount=30");
    // With two stages the last index is 1. An index beyond that is answered with one line in the
    // log.
    Milestones::StageComplete(event, 2, nullptr);
    EXPECT_EQ(LinesWith("does not have stage index 2"), 1);

    const auto completed = Make<MilestoneEventCompletedPlayerData>();
    // The claim goes by this record and not by the entry: level 3 becomes rung 4, where the entry
    // would give 3.
    completed->highestStageIndex = 1;
    completed->highestLevelIndex = 3;
    Milestones::ClaimPrize(event, entry, completed, nullptr, nullptr);
    const auto claim = m_analytics.Last("PvM.ClaimPrize");
    // Three texts in a row and not a number: rung 4, stage 2 and 1 stage complete.
    EXPECT_EQ(claim.Text("PvMRung") + claim.Text("PvMStage") + claim.Text("PvMStagesComplete"), "421");
}

// A race against nobody's recording still says so.
TEST_F(LiveEventReports, AMilestonesOpponent) {
    const auto opponentOf = [](const Shared<MilestoneEventGhostInfo>& ghost) {
        return Block([&](Payload& payload) {
            Analytics::MilestoneEvents::AddOpponentPayload(payload, ghost, {}, nullptr);
        });
    };
    // Without a recording there are no entries for the class, model or stars of a car, and the
    // upgrades are None.
    EXPECT_EQ(opponentOf(nullptr),
              "OpponentAugments=0 OpponentCarPP=0 OpponentUpgrades=None OpponentTotalUpgrades=0 "
              "OpponentDifficulty=None OpponentEventScore=0 OpponentType=AI OpponentGhostURL=None "
              "OpponentID=None OpponentGhostID=None OpponentFinishTime=0");
    // An empty recording gives the full set of entries instead, in another order. All upgrade
    // levels are 0 and read as 1, the points are cut to 180, and the time has two decimals, unlike
    // the plain 0 above. The opponent still counts as AI.
    const auto ghost = Make<MilestoneEventGhostInfo>();
    ghost->pp = 180.7f;
    EXPECT_EQ(opponentOf(ghost),
              "OpponentAugments=0 OpponentCarClass=None OpponentCarID=None OpponentCarPP=180 "
              "OpponentCarStars=0 OpponentCarTier=None OpponentFinishTime=0.00 OpponentGhostID=None "
              "OpponentGhostURL=None OpponentType=AI OpponentID=None OpponentManufacturer=None "
              "OpponentModel=None OpponentTotalUpgrades=0 OpponentUpgrades=1,1,1,1,1,1");
}

}  // namespace
}  // namespace torvex::game
