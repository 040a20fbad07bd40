/*
 * Works out which prizes to show for races. SeriesOf is the common core: other functions gather
 * the races of a ladder, of bosses or of a car ladder round, and it numbers them from 1 and marks
 * them by the count of wins. GetRewardItemData boils one reward down to a single item, guided by
 * the same kind of option that a list carries along. Apart from the prizes, the last function
 * prepares payloads for an event's difficulty levels.
 */
#include "game/entry/race_prizes.h"

#include "core/list.h"
#include "engine/uikit/localisation/texts.h"
#include "game/data/wire/user_tier.h"
#include "game/entry/race_facts.h"
#include "game/player/opponent_names.h"

namespace torvex::game {
namespace {

using Bonus = RaceEventReward::AdditionalRewardItem;

bool Takes(ShowBonusOption option, RewardType type) {
    using enum RewardType;
    constexpr RewardType kGoldOrKeysOrCar[] = {Gold,         GoldKeys,   SilverKeys, BronzeKeys,
                                               ResourceKeys, FusionKeys, Car};
    // ShowBonusOption::None has no case of its own and ends in the default, so with it no bonus is
    // taken.
    switch (option) {
        case ShowBonusOption::OnlyCar: return type == Car;
        case ShowBonusOption::OnlyCustomisation: return type == Customisation;
        case ShowBonusOption::OnlyGoldOrKeysOrCar: return std::ranges::count(kGoldOrKeysOrCar, type) > 0;
        case ShowBonusOption::All: return type != None;
        default: return false;
    }
}

Shared<RewardItemData> PrizeOf(const Bonus& bonus) {
    const RewardType type = bonus.m_additionalRewardType;
    const int32_t amount = bonus.m_additionalRewardAmount;
    switch (type) {
        case RewardType::Resource:
        case RewardType::Car:
        case RewardType::Augment: return Make<RewardItemData>(type, bonus.m_additionalRewardId, amount);
        case RewardType::Customisation:
            return Make<RewardItemData>(type, bonus.m_additionalRewardStringId, amount);
        case RewardType::FusionCredits:
            return Make<RewardItemData>(type, bonus.m_additionalRewardManufacturer, amount);
        default: return Make<RewardItemData>(type, amount);
    }
}

// How many parts a win is sure to bring; none when it may bring nothing.
std::optional<std::pair<int32_t, int32_t>> CertainParts(const RaceEventReward& reward) {
    const auto drop = reward.GetResourceDropStats();
    // The chance is a fraction here, compared with a small tolerance for rounding; the possible
    // parts below are added up in percent.
    if (std::abs(drop.chance - 1) < 1e-6f) return std::pair(drop.minQuantity, drop.maxQuantity);

    // A draw gives one of several parts, so their chances add up.
    const auto& bonus = reward.m_bonusRewards;
    // One draw that is certain to happen is enough. Without it even a full set of parts may bring
    // nothing.
    if (!bonus || std::ranges::none_of(bonus->m_nResourcesChance, [](float draw) { return draw >= 1; }))
        return std::nullopt;
    float chance = 0;
    int32_t least = std::numeric_limits<int32_t>::max();
    for (const auto& part : bonus->m_possibleResources) {
        if (part.m_chance <= 0) continue;
        chance += part.m_chance;
        least = std::min(least, part.m_amount);
    }
    // Parts of 60 and 40 percent with amounts 2 and 3 reach 100, so at least 2 are certain; 60 and
    // 30 don't. An empty list, where least is still the largest integer, ends here too.
    if (chance < 99.99f) return std::nullopt;
    return std::pair(least, drop.maxQuantity);
}

std::string RaceTitle(int32_t number) {
    return LocaliseFormat(LocalisationKeys::RACE_LADDER_PRIZE_TITLE, number);
}

// A race that is missing leaves a gap in the numbers.
RacePrizeList SeriesOf(const std::vector<Shared<RaceEventData>>& races, int32_t won, ShowBonusOption option,
                       const std::function<std::string(int32_t number)>& nameOf) {
    // With 2 of 5 races won, entries 1 and 2 are marked as won, 3 is the current one and snapTo is
    // 3. With all 5 won no entry is current and snapTo is 6, past the end.
    RacePrizeList list{.prizes = {}, .showBonusRewards = option, .snapTo = won + 1};
    for (int32_t i = 0; i < std::ssize(races); ++i)
        if (const Shared<RaceEventData>& race = races[i])
            list.prizes.push_back({RaceEventsDatabase::GetRewardByGUID(race->RewardID), nameOf(i + 1), i + 1,
                                   i == won, i < won});
    return list;
}

std::vector<Shared<RaceEventData>> RacesOf(const Shared<TierEvent>& event) {
    std::vector<Shared<RaceEventData>> races;
    if (!event) return races;
    for (const Shared<TierRaceEventData>& entry : event->RaceEvents)
        races.push_back(entry ? RaceEventsDatabase::GetRaceEventByGUID(entry->RaceEventGuid) : nullptr);
    return races;
}

// The tier is 0 for the bosses of a class's ladder.
RacePrizeList BossesOf(const List<Shared<TierEvent>>& events, int32_t won, CarClass carClass, int32_t tier) {
    std::vector<Shared<RaceEventData>> races;
    // Each boss event is represented by its first race; an event without one leaves a gap.
    for (const Shared<TierEvent>& event : events) races.push_back(FirstOrDefault(RacesOf(event)));
    return SeriesOf(races, won, ShowBonusOption::OnlyCar, [=](int32_t number) {
        const Shared<BossData> boss = BossDatabase::Get(carClass, tier, number);
        return boss ? BossName(*boss) : "";
    });
}

}  // namespace

Shared<RewardItemData> GetRewardItemData(const Shared<RaceEventReward>& reward, ShowBonusOption option) {
    if (!reward) return nullptr;
    const std::vector<Bonus>& bonuses = reward->m_additionalRewardArray;
    // Only the first bonus is looked at. If the option refuses it, the search goes on with certain
    // parts, then gold, cash and club points: with 0 gold, 500 cash and 20 points the result is
    // 500 cash.
    if (!bonuses.empty() && Takes(option, bonuses[0].m_additionalRewardType)) return PrizeOf(bonuses[0]);

    if (const auto parts = CertainParts(*reward)) {
        const auto [least, most] = *parts;
        return least == most ? Make<RewardItemData>(RewardType::Resource, least)
                             : Make<RewardItemData>(RewardType::Resource, least, most);
    }
    for (const auto& [type, amount] : {std::pair(RewardType::Gold, reward->m_goldForWin),
                                       std::pair(RewardType::Cash, reward->m_cashForWin),
                                       std::pair(RewardType::ClubPoints, reward->m_clubPointsForWin)})
        if (amount > 0) return Make<RewardItemData>(type, amount);
    return nullptr;
}

std::pair<int32_t, int32_t> RacePrizeList::GetCashPrizeRange() const {
    // The bounds start crossed, so a list without cash returns a first value above the second,
    // which a caller has to test for. Cash for the win and a cash bonus are taken separately, not
    // added: 300 with a bonus of 200 gives 200 to 300.
    std::pair<int32_t, int32_t> range(std::numeric_limits<int32_t>::max(), 0);
    const auto take = [&](int32_t cash) {
        range = {std::min(range.first, cash), std::max(range.second, cash)};
    };
    for (const RaceEventPrizeData& prize : prizes) {
        if (!prize.RaceEventReward) continue;
        if (prize.RaceEventReward->m_cashForWin > 0) take(prize.RaceEventReward->m_cashForWin);
        const std::vector<Bonus>& bonuses = prize.RaceEventReward->m_additionalRewardArray;
        if (!bonuses.empty() && bonuses[0].m_additionalRewardType == RewardType::Cash)
            take(bonuses[0].m_additionalRewardAmount);
    }
    return range;
}

std::optional<RacePrizeList> PrizeListOf(const RaceEventPayload& payload) {
    const Shared<UserTier> progress = ProgressOf(payload);
    const Shared<TierData> tier = TierDatabase::Get(payload.CarClass(), payload.Tier());
    // No value means a locked or unknown tier, while a kind without prizes here gives an empty
    // list.
    if (!progress || !tier) return std::nullopt;

    const RaceEventType kind = payload.RaceEventType();
    if (kind == RaceEventType::Ladder)
        return SeriesOf(RacesOf(tier->LadderEvent), progress->ladderRacesWon, ShowBonusOption::None,
                        RaceTitle);
    if (kind == RaceEventType::Boss)
        return BossesOf(tier->BossEvents, progress->bossRacesWon, tier->CarClass, tier->Tier);
    if (kind == RaceEventType::BossLadder)
        return BossesOf(tier->BossLadderEvents, progress->bossLadderRacesWon, tier->CarClass, 0);

    RacePrizeList list;
    if (const Shared<RaceEventData> race = payload.RaceEvent();
        race && (kind == RaceEventType::EasyMoney || IsTimedRace(kind)))
        list.prizes.push_back(
            {RaceEventsDatabase::GetRewardByGUID(race->RewardID), RaceTitle(1), 1, true, false});
    return list;
}

RacePrizeList PrizeListOfTier(const RaceEventPayload& payload) {
    const Shared<UserTier> progress = ProgressOf(payload);
    const Shared<TierData> tier = TierDatabase::Get(payload.CarClass(), payload.Tier());
    // A locked tier still gets its list: it counts 0 wins, so race 1 is the current one.
    const int32_t won = progress ? progress->getNumRacesWon(payload.RaceEventType()) : 0;
    if (!tier) return {};
    if (payload.RaceEventType() == RaceEventType::Ladder)
        return SeriesOf(RacesOf(tier->LadderEvent), won, ShowBonusOption::OnlyCar, RaceTitle);

    std::vector<Shared<RaceEventData>> races;
    // The races of all boss events are joined into one row without gaps: events of 3 and 2 races
    // give the numbers 1 to 5.
    for (const Shared<TierEvent>& event : tier->BossEvents)
        for (const Shared<RaceEventData>& race : RacesOf(event))
            if (race) races.push_back(race);
    return SeriesOf(races, won, ShowBonusOption::OnlyGoldOrKeysOrCar, RaceTitle);
}

RacePrizeList PrizeListOfRound(const CarLadderRound& round, CarClass carClass) {
    const auto& races = round.TierRaceEventDataList;
    return SeriesOf(
        {races.begin(), races.end()}, round.CurrentCarLadderIndex,
        carClass == CarClass::Italy ? ShowBonusOption::OnlyCustomisation : ShowBonusOption::OnlyCar,
        RaceTitle);
}

std::array<Shared<RaceEventPayload>, 3> BuildRaceEventPayloadsForDifficulties(
    const Shared<RaceEventPayload>& payload) {
    const TierEvent& event = *payload->TierEvent();
    const int32_t easy = event.RaceEventsEasy.Count(), all = event.RaceEvents.Count();
    // With easy races only there is nothing to choose, and the two other places stay null.
    if (all == easy) return {payload, nullptr, nullptr};

    // RaceEvents has to hold easy, medium and hard races in this order. With 3, 3 and 2 of them
    // the starts are 0, 3, 6 and 8, and index 5 belongs to level 1 as the third of its group.
    const int32_t starts[] = {0, easy, easy + event.RaceEventsMedium.Count(), all};
    const int32_t index = payload->RaceEventIndex, own = (index >= starts[1]) + (index >= starts[2]);
    std::array<Shared<RaceEventPayload>, 3> payloads;
    for (int32_t i = 0; i < 3; ++i) {
        // The race's own level keeps the caller's object; the others are copies, so that their
        // index can change without touching it.
        payloads[i] = i == own ? payload : RaceEventPayload::Copy(payload);
        // The same place in another group, or its last race if the group is shorter: index 5 from
        // above becomes 2 for easy, and 7 instead of 8 for hard.
        if (i != own)
            payloads[i]->RaceEventIndex = std::min(index - starts[own] + starts[i], starts[i + 1] - 1);
    }
    return payloads;
}

}  // namespace torvex::game
