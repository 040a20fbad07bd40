/*
 * Runs a player's season pass: deals daily and weekly goals, counts what happens against them,
 * turns completed goals into points and tells which prizes are left. SeasonOf is the entrance; its
 * first use in a request loads or starts the season, fits it to the present tables and deals the
 * day's goals, and later uses get the same object. Events come in through Call::Happened and go on
 * to Count and Advance, which move a goal and the points together. StoreSeason only writes the
 * season back when Season::change exists, so whatever alters the season must go through ChangeOf.
 */
#include "backend/season.h"

#include "backend/entries.h"
#include "backend/live_races.h"
#include "backend/rules/schedule.h"
#include "core/text.h"
#include "core/time_text.h"
#include "game/data/races/race_turns.h"
#include "game/data/wire/user_tier.h"

namespace torvex::backend {

using namespace game;

// On what terms the player's season began, which later tables don't change.
struct SeasonTerms : Record {
    REGISTERED(SeasonTerms)
public:
    DateTime start, end;
    // The number of levels that the claimed prizes were numbered by when they were last saved.
    // Renumber starts from it, so it has to be saved together with the progress.
    int32_t levels = 0;
    bool isSettled = false;  // it is over, and all its prizes are collected
};
DESCRIBE(SeasonTerms, Record) { MEMBER_KEYS(start, end, levels, isSettled); }

namespace {

constexpr int32_t kDaysPerWeek = 7;

// A goal is known by its goalIndex and its kind together; a daily and a weekly one may share a
// number.
struct GoalRow {
    REGISTERED_VALUE(GoalRow)
    std::string kind;  // Daily or Weekly
    int32_t week = 0;  // from 1; weekly ones of week 0 only take the place of others
    GoalTypeEnum type = GoalTypeEnum::None;
    int32_t goalIndex = 0, targetAmount = 0, pointsWorth = 0, minTier = 0;
    std::string goalString, de;

    bool IsWeekly() const { return kind == "Weekly"; }
};
DESCRIBE_VALUE(GoalRow) {
    MEMBER_KEYS(kind, week, type, goalIndex, targetAmount, pointsWorth, minTier, goalString, de);
}

struct PassLevelRow {
    REGISTERED_VALUE(PassLevelRow)
    int32_t points = 0, costToSkip = 0;
    RewardType amateurRewardType = RewardType::None, proRewardType = RewardType::None;
    std::string amateurRewardId, proRewardId;
    int32_t amateurRewardAmount = 0, proRewardAmount = 0;
    bool amateurIsBigPrize = false, proIsBigPrize = false;
};
DESCRIBE_VALUE(PassLevelRow) {
    MEMBER_KEYS(points, costToSkip, amateurRewardType, amateurRewardId, amateurRewardAmount,
                amateurIsBigPrize, proRewardType, proRewardId, proRewardAmount, proIsBigPrize);
}

// The seasons follow each other in this order and then begin again.
struct SeasonNameRow {
    REGISTERED_VALUE(SeasonNameRow)
    std::string en, de;
};
DESCRIBE_VALUE(SeasonNameRow) { MEMBER_KEYS(en, de); }

const std::vector<GoalRow>& GoalRows(const Call& call) {
    return call.GetTables().Rows<GoalRow>("SeasonPassGoals");
}

// None for a goal that the table has lost.
const GoalRow* FindRow(const Call& call, int32_t goalIndex, bool isWeekly) {
    for (const GoalRow& row : GoalRows(call))
        if (row.goalIndex == goalIndex && row.IsWeekly() == isWeekly) return &row;
    return nullptr;
}

const GoalRow& RowOf(const Call& call, int32_t goalIndex, bool isWeekly) {
    const GoalRow* row = FindRow(call, goalIndex, isWeekly);
    if (!row) Refuse(404, "There is no such goal");
    return *row;
}

int32_t Number(const Call& call, const char* key, int64_t least = 0) {
    return static_cast<int32_t>(call.GetTables().Number("SeasonPass", key, least));
}

int32_t LengthDays(const Call& call) { return Number(call, "lengthDays", 1); }

Window SeasonAt(const Call& call) { return RepeatingWindow(LengthDays(call), call.Now()); }

int32_t DaysBetween(DateTime start, DateTime end) {
    return static_cast<int32_t>((end - start).Ticks() / SingleDay.Ticks());
}

// ---------------------------------------------------------------- dealing goals

Shared<GoalProgress> NewProgress(const GoalRow& row) {
    const auto progress = Make<GoalProgress>();
    progress->goalIndex = row.goalIndex;
    progress->type = static_cast<int32_t>(row.type);
    return progress;
}

// Bosses of the road's first tier open the events, one kind after the other.
bool HasOpened(Call& call, GoalTypeEnum goal) {
    // Goals that aren't about events need 0 bosses and are open even to a player without a tier
    // record. For the two event goals a missing record means not opened.
    const int32_t bosses = goal == GoalTypeEnum::EnterLadderEvent ? kPvETierDBossWinsUnlockCount
                           : goal == GoalTypeEnum::EnterPvGEvent  ? kPvGTierDBossWinsUnlockCount
                                                                  : 0;
    const auto tier = call.Item<UserTier>(TierId(CarClass::Road, 1));
    return bosses == 0 || (tier && tier->bossRacesWon >= bosses);
}

template <class Entry, class Event>
bool IsAnyToEnter(Call& call, const List<Shared<Event>>& events) {
    return std::ranges::any_of(events, [&](const Shared<Event>& event) {
        return !call.Item<Entry>(event->id) && CanEnter(call, *event);
    });
}

// Only entering counts for some goals, and the player may be in all events already.
bool IsWithinReach(Call& call, GoalTypeEnum goal) {
    if (!HasOpened(call, goal)) return false;
    if (goal == GoalTypeEnum::EnterLadderEvent)
        return IsAnyToEnter<LadderEventPlayerData>(call, LaddersOf(call));
    if (goal == GoalTypeEnum::EnterPvGEvent)
        return IsAnyToEnter<PvGEventPlayerData>(call, GhostEventsOf(call));
    return true;
}

// All players have the same goals on a day, but for those that are out of reach for one. They come round once all have had
// their turn.
List<Shared<GoalProgress>> GoalsOfDay(Call& call, const Window& window, int32_t day) {
    // HasOpened alone decides about the pool, and IsWithinReach is asked later. Otherwise entering
    // an event would change the size of the pool, and with it the goals of all later days.
    std::vector<const GoalRow*> pool;
    for (const GoalRow& row : GoalRows(call))
        if (!row.IsWeekly() && HasOpened(call, row.type)) pool.push_back(&row);
    const auto goals = List<Shared<GoalProgress>>::New();
    if (pool.empty()) return goals;
    // The season's start is the seed, so the same pool gets the same order on each day without
    // storing it.
    torvex::Random(static_cast<uint64_t>(window.start.Ticks())).Shuffle(pool);

    // Today's come first. Behind them begin those from half a round away, which take the place of others: no goal comes on
    // two days running.
    const auto size = std::ssize(pool), count = std::min<ptrdiff_t>(Number(call, "numberOfDailyGoals"), size);
    // Each day moves on by count. With 10 goals, 3 a day and day 4 this is 12 % 10 = 2, so the day
    // gets places 2, 3 and 4.
    std::rotate(pool.begin(), pool.begin() + day * count % size, pool.end());
    // With 10 goals and 3 a day the rest begins at 3 and is turned at (10 + 3) / 2 = 6. The order
    // becomes 0 1 2, then 6 7 8 9, then 3 4 5, so tomorrow's goals are the last to stand in.
    std::rotate(pool.begin() + count, pool.begin() + (size + count) / 2, pool.end());
    for (const GoalRow* row : pool)
        if (goals.Count() < count && IsWithinReach(call, row->type)) goals.Add(NewProgress(*row));
    return goals;
}

// Deals the weekly goals of the whole season at once, in the order of the table. Count works out a
// goal's week from its place in this list, so the rows must be sorted by week, with
// numberOfWeeklyGoals of them for each.
List<Shared<GoalProgress>> GoalsOfWeeks(const Call& call) {
    const auto goals = List<Shared<GoalProgress>>::New();
    for (const GoalRow& row : GoalRows(call))
        if (row.IsWeekly() && row.week > 0) goals.Add(NewProgress(row));
    return goals;
}

// Others of the kind that the player could still complete. A visit of today has been counted before.
std::vector<const GoalRow*> OtherGoals(Call& call, const List<Shared<GoalProgress>>& held, bool isWeekly,
                                       int32_t daysLeft) {
    std::vector<const GoalRow*> others;
    for (const GoalRow& row : GoalRows(call)) {
        const bool isTaken = std::ranges::any_of(
            held, [&](const auto& progress) { return progress->goalIndex == row.goalIndex; });
        // Today's visit is already spent, so a daily visit goal is never offered. A weekly one
        // needs a day for each visit: with 5 whole days left a target of 5 still passes, and 6
        // doesn't.
        const bool isTooLate = row.type == GoalTypeEnum::LogIn && (!isWeekly || row.targetAmount > daysLeft);
        if (row.IsWeekly() == isWeekly && !isTaken && !isTooLate && IsWithinReach(call, row.type))
            others.push_back(&row);
    }
    return others;
}

// Goals that the table has lost make room for others.
void ReplaceLostGoals(Call& call, List<Shared<GoalProgress>>& goals, bool isWeekly, int32_t daysLeft) {
    for (Shared<GoalProgress>& progress : goals) {
        if (FindRow(call, progress->goalIndex, isWeekly)) continue;
        // Looked up anew for each lost goal, since the list may now hold a goal dealt just before.
        const auto others = OtherGoals(call, goals, isWeekly, daysLeft);
        progress = others.empty() ? nullptr : NewProgress(*others.front());
    }
    std::erase(goals.All(), nullptr);
}

// ---------------------------------------------------------------- what has moved

List<Shared<GoalProgress>>& ProgressOf(Season& season, bool isWeekly) {
    return isWeekly ? season.progress->weeklyGoalProgress : season.progress->dailyGoalProgress;
}

// Asking for the change creates it, and its mere existence makes StoreSeason save the season.
// Don't call this just to look.
BattlePassData& ChangeOf(Season& season) {
    if (!season.change) season.change = Make<BattlePassData>();
    return *season.change;
}

void SetPoints(Call& call, Season& season, int32_t points) {
    const PassLevels levels = LevelsOf(call.GetTables());
    season.progress->currentPoints = std::max(points, 0);
    season.progress->upgradeToNextLevelCost =
        levels.CostToSkip(levels.LevelAt(season.progress->currentPoints) + 1, season.progress->currentPoints);
    ChangeOf(season).upgradeToNextLevelCost = season.progress->upgradeToNextLevelCost;
}

void Report(Season& season, const Shared<GoalProgress>& progress, bool isWeekly) {
    BattlePassData& change = ChangeOf(season);
    List<Shared<GoalProgress>>& moved =
        isWeekly ? change.battlePassWeeklyGoalProgress : change.battlePassDailyGoalProgress;
    if (!moved.Exists()) moved = List<Shared<GoalProgress>>::New();
    if (!moved.Contains(progress)) moved.Add(progress);
}

// Sets a goal to a new total, not an increment, and books the difference in points. It works both
// ways: with a target of 10 worth 100 points, a total of 12 is stored as 10 and brings 100, and a
// later total of 4 takes the 100 away. A goal that stays complete brings nothing more.
void Advance(Call& call, Season& season, const Shared<GoalProgress>& progress, const GoalRow& row,
             double progression) {
    const bool wasComplete = progress->isComplete;
    progress->progression = static_cast<float>(std::clamp<double>(progression, 0, row.targetAmount));
    progress->isComplete = progression >= row.targetAmount;
    Report(season, progress, row.IsWeekly());
    const int32_t gain = (progress->isComplete ? row.pointsWorth : 0) - (wasComplete ? row.pointsWorth : 0);
    SetPoints(call, season, season.progress->currentPoints + gain);
}

// The table may ask for less than it did when the player did the rest.
void CompleteReachedGoals(Call& call, Season& season, bool isWeekly) {
    // Has to run after ReplaceLostGoals, as RowOf refuses a goal without a row. With 8 done and a
    // target lowered from 10 to 6, the goal is stored as 6, complete, and brings its points.
    for (const Shared<GoalProgress>& progress : ProgressOf(season, isWeekly)) {
        const GoalRow& row = RowOf(call, progress->goalIndex, isWeekly);
        if (!progress->isComplete && progress->progression >= row.targetAmount)
            Advance(call, season, progress, row, progress->progression);
    }
}

// Goals of a week that lies ahead don't count yet.
void Count(Call& call, Season& season, GoalTypeEnum what, double amount) {
    const int32_t perWeek = std::max(Number(call, "numberOfWeeklyGoals"), 1);
    for (const bool isWeekly : {false, true}) {
        int32_t place = 0;
        for (const Shared<GoalProgress>& progress : ProgressOf(season, isWeekly)) {
            // The place moves on for each weekly goal, complete or not, because it stands for the
            // week. With 3 goals a week, places 0 to 2 count from day 0, 3 to 5 from day 7 and 6
            // to 8 from day 14.
            const bool hasBegun = !isWeekly || place++ / perWeek * kDaysPerWeek <= season.progress->day;
            if (hasBegun && !progress->isComplete && progress->type == static_cast<int32_t>(what))
                Advance(call, season, progress, RowOf(call, progress->goalIndex, isWeekly),
                        progress->progression + amount);
        }
    }
}

Shared<Goal> ToGoal(const Call& call, const GoalRow& row) {
    const auto goal = Make<Goal>();
    goal->goalIndex = row.goalIndex;
    goal->type = static_cast<int32_t>(row.type);
    goal->targetAmount = row.targetAmount;
    goal->pointsWorth = row.pointsWorth;
    goal->goalString = call.player.data->language == "DE" ? row.de : row.goalString;
    goal->minTier = row.minTier;
    return goal;
}

List<Shared<Reward>> RewardsOf(RewardType type, const std::string& id, int32_t amount, bool isBigPrize) {
    if (type == RewardType::None) return List<Shared<Reward>>::New();
    const auto reward = Make<Reward>();
    reward->rewardType = static_cast<int32_t>(type);
    reward->rewardId = id;
    reward->rewardAmount = amount;
    reward->isBigPrize = isBigPrize;
    return {reward};
}

}  // namespace

// ---------------------------------------------------------------- the player's season

namespace {

// Of the season that runs; none before the player's first request in it. A season keeps its end, whatever length the
// next one gets, and its record, whatever the clock says in between.
Shared<SeasonTerms> FindTerms(Call& call) {
    for (const Shared<SeasonTerms>& terms : call.Items<SeasonTerms>())
        if (terms->start <= call.Now() && call.Now() < terms->end) return terms;
    return nullptr;
}

// Pro prizes are numbered behind the free ones, so their numbers change with the number of levels.
void Renumber(List<int32_t>& claimed, int32_t levelsBefore, int32_t levels) {
    // Levels count from 0. With 50 levels the pro prize of level 3 has number 53; when the table
    // grows to 60 it becomes 63, while the free one stays 3. Running this twice for the same
    // change would shift the numbers too far.
    for (int32_t& index : claimed)
        if (index >= levelsBefore) index += levels - levelsBefore;
}

}  // namespace

Season& SeasonOf(Call& call) {
    // Kept for the rest of the request, but looked up anew if the call has got another player
    // meanwhile.
    if (call.season && call.season->player == call.player.id) return *call.season;
    call.season = std::make_shared<Season>();
    Season& season = *call.season;
    const Shared<SeasonTerms> terms = FindTerms(call);
    const Window window = season.window = terms ? Window{terms->start, terms->end} : SeasonAt(call);
    season.player = call.player.id;
    // The id follows from the start alone, so EndedPassOf can work it out again from the terms.
    season.pass = IdOf("Season pass", window.start);

    season.progress = call.Item<BattlePassPlayerData>(season.pass);
    const int32_t levels = LevelsOf(call.GetTables()).Count(), daysLeft = DaysBetween(call.Now(), window.end);
    if (season.progress) {
        const BattlePassPlayerData& held = *season.progress;
        if (!held.prizeLevelsClaimed.Exists() || !held.dailyGoalProgress.Exists() ||
            !held.weeklyGoalProgress.Exists())
            throw UnreadableRecord("it lacks a list", call.player.id,  // a wrong byte in its key hides it
                                   ItemKind<BattlePassPlayerData>::kName, season.pass.ToString());
        // Only in memory for now. If nothing else changes, neither the list nor the terms are
        // saved, and the next request starts from the same old numbers.
        if (terms) Renumber(season.progress->prizeLevelsClaimed, terms->levels, levels);
        for (const bool isWeekly : {false, true}) {
            ReplaceLostGoals(call, ProgressOf(season, isWeekly), isWeekly, daysLeft);
            CompleteReachedGoals(call, season, isWeekly);
        }
    } else {
        season.progress = Make<BattlePassPlayerData>();
        season.progress->vantorId = call.player.id.ToString();
        season.progress->passId = season.pass.ToString();
        // No day of a season is -1, so the block below is sure to deal the first goals.
        season.progress->day = -1;
        season.progress->prizeLevelsClaimed = List<int32_t>::New();
        season.progress->weeklyGoalProgress = GoalsOfWeeks(call);
        SetPoints(call, season, 0);
    }
    // The order matters: Count reads the day to see which weeks have begun, and the new daily
    // goals must be there to get this visit. As the day is saved, later requests of the same day
    // skip all this and a visit counts once.
    if (const int32_t day = DaysBetween(window.start, call.Now()); season.progress->day != day) {
        season.progress->day = day;
        season.progress->dailyGoalProgress = GoalsOfDay(call, window, day);
        Count(call, season, GoalTypeEnum::LogIn, 1);
        ChangeOf(season).needToRefresh = true;  // the game still has the old ones
    }
    return season;
}

// The free prize has the number of its level, counted from 0, and the pro prize that plus the
// number of levels. With 50 levels, 2 of them reached and nothing collected, a pro player gets 0,
// 50, 1, 51 and others 0, 1.
std::vector<int32_t> PrizesLeft(const Tables& tables, const BattlePassPlayerData& progress) {
    const PassLevels levels = LevelsOf(tables);
    std::vector<int32_t> left;
    for (int32_t level = 0; level < levels.LevelAt(progress.currentPoints); ++level)
        for (const int32_t index : {level, levels.Count() + level})
            if (!progress.prizeLevelsClaimed.Contains(index) && (index == level || progress.isPro))
                left.push_back(index);
    return left;
}

// The claimed prizes come back numbered by the present table, but nothing is stored yet. Save a
// changed record with SaveEarlierSeason, which writes the matching level count too; the record
// alone would be renumbered a second time.
Shared<BattlePassPlayerData> EarlierSeason(Call& call, const Guid& pass) {
    const auto progress = call.Item<BattlePassPlayerData>(pass);
    const auto terms = call.Item<SeasonTerms>(pass);
    if (!progress || !terms) return nullptr;
    Renumber(progress->prizeLevelsClaimed, terms->levels, LevelsOf(call.GetTables()).Count());
    return progress;
}

// Expects a record from EarlierSeason: the terms must exist, and the prizes must be numbered by
// the present table.
void SaveEarlierSeason(Call& call, const Guid& pass, const BattlePassPlayerData& progress) {
    const auto terms = call.Item<SeasonTerms>(pass);
    terms->levels = LevelsOf(call.GetTables()).Count();
    terms->isSettled = PrizesLeft(call.GetTables(), progress).empty();
    call.SaveItem(pass, *terms);
    call.SaveItem(pass, progress);
}

Shared<EndedBattlePass> EndedPassOf(Call& call) {
    for (const Shared<SeasonTerms>& terms : call.Items<SeasonTerms>()) {
        if (terms->isSettled || terms->end > call.Now()) continue;
        const auto ended = Make<EndedBattlePass>();
        ended->id = IdOf("Season pass", terms->start);
        const auto progress = EarlierSeason(call, ended->id);
        if (!progress) continue;
        ended->level = LevelsOf(call.GetTables()).LevelAt(progress->currentPoints);
        ended->prizesLeft = List<int32_t>(PrizesLeft(call.GetTables(), *progress));
        if (!ended->prizesLeft.IsEmpty()) return ended;
        SaveEarlierSeason(call, ended->id, *progress);  // settled, so that nobody looks again
    }
    return nullptr;
}

// Without a change nothing is written, not even renumbered prizes. Otherwise progress and terms go
// out together, because the level count has to match the numbers in the list.
void StoreSeason(Call& call, Record& response) {
    if (!call.season || !call.season->change) return;
    call.SaveItem(call.season->pass, *call.season->progress);
    SeasonTerms terms;
    terms.start = call.season->window.start;
    terms.end = call.season->window.end;
    terms.levels = LevelsOf(call.GetTables()).Count();
    call.SaveItem(call.season->pass, terms);
    if (auto* base = dynamic_cast<BaseResponse*>(&response)) base->battlePassData = call.season->change;
}

PassLevels LevelsOf(const Tables& tables) {
    std::vector<PassLevelStep> steps;
    for (const PassLevelRow& row : tables.Rows<PassLevelRow>("SeasonPassLevels"))
        steps.push_back({row.points, row.costToSkip});
    return PassLevels(std::move(steps));
}

Shared<TXBattlePass> PassOf(Call& call) {
    Season& season = SeasonOf(call);
    const Tables& tables = call.GetTables();
    const auto pass = Make<TXBattlePass>();
    tables.FillFromValues("SeasonPass", *pass);
    const Window& window = season.window;
    pass->id = season.pass;
    pass->startDate = window.start;
    pass->endDate = window.end;

    const DateTime first = tables.Date("SeasonPass", "firstSeason");
    // Whole season lengths since the first one. At 30 days each, a start 90 days later gives 3 and
    // so version 4; with 3 names, 3 % 3 = 0 takes the first name again. A start before the first
    // season counts as 0.
    const int32_t number = std::max(DaysBetween(first, window.start) / LengthDays(call), 0);
    const auto& names = tables.Rows<SeasonNameRow>("SeasonPassNames");
    const SeasonNameRow& name = names.at(static_cast<size_t>(number) % names.size());
    pass->version = number + 1;
    pass->name = call.player.data->language == "DE" ? name.de : name.en;
    pass->weeklyBackgrounds = List<std::string>(Split(tables.Value("SeasonPass", "weeklyBackgrounds"), ' '));

    for (const bool isWeekly : {false, true}) {
        const auto goals = List<Shared<Goal>>::New();
        for (const Shared<GoalProgress>& progress : ProgressOf(season, isWeekly))
            goals.Add(ToGoal(call, RowOf(call, progress->goalIndex, isWeekly)));
        (isWeekly ? pass->weeklyGoals : pass->dailyGoals) = goals;
    }
    pass->levels = List<Shared<PassLevel>>::New();
    for (const PassLevelRow& row : tables.Rows<PassLevelRow>("SeasonPassLevels")) {
        const auto level = Make<PassLevel>();
        level->points = row.points;
        level->costToSkip = row.costToSkip;
        level->amateurRewards = RewardsOf(row.amateurRewardType, row.amateurRewardId, row.amateurRewardAmount,
                                          row.amateurIsBigPrize);
        level->proRewards =
            RewardsOf(row.proRewardType, row.proRewardId, row.proRewardAmount, row.proIsBigPrize);
        pass->levels.Add(level);
    }
    return pass;
}

// ---------------------------------------------------------------- what happens

void Call::Happened(GoalTypeEnum what, double amount) {
    // Without a player or a positive amount the season isn't even loaded. Otherwise SeasonOf may
    // first deal a new day's goals, which then count this event too.
    if (player.id.IsValid() && amount > 0) Count(*this, SeasonOf(*this), what, amount);
}

// Skills only come while a goal counts them. They can't last longer than the race.
void ReportRace(Call& call, const RaceResult& result) {
    using enum GoalTypeEnum;
    const auto within = [](std::optional<float> value, float most) {
        return std::clamp(value.value_or(0), 0.0f, most);
    };
    constexpr float kFastest = 150;  // m/s
    // A race of 100 seconds lets at most 15,000 metres count for each distance.
    const float seconds = result.finishTime, metres = seconds * kFastest;
    call.Happened(Race);
    call.Happened(UseNitros, static_cast<double>(result.boostDuration.size()));
    call.Happened(TorvexBonus, double{0} + result.overtakePoints + result.driftPoints + result.draftPoints +
                                   result.airTimePoints);
    if (!result.haveGoalsProgressed) return;
    call.Happened(Overtake, within(result.numberOfOvertakes, seconds));
    call.Happened(Drift, within(result.driftDistance, metres));
    call.Happened(DriftSeconds, within(result.driftSeconds, seconds));
    call.Happened(Draft, within(result.draftDistance, metres));
    call.Happened(DraftSeconds, within(result.draftSeconds, seconds));
    call.Happened(Airtime, within(result.airtimeDistance, metres));
    call.Happened(AirtimeSeconds, within(result.airtimeSeconds, seconds));
}

void AddPassPoints(Call& call, int32_t points) {
    Season& season = SeasonOf(call);
    SetPoints(call, season, season.progress->currentPoints + points);
}

void UnlockPass(Call& call, bool isVeteran) {
    BattlePassPlayerData& progress = *SeasonOf(call).progress;
    const bool wasVeteran = std::exchange(progress.isVeteran, progress.isVeteran || isVeteran);
    // This alone creates no change. AddPassPoints below does so even for 0 points, and without
    // that call the unlocked pass wouldn't be saved.
    progress.isPro = true;
    const PassLevels levels = LevelsOf(call.GetTables());
    // The gift is the distance between two limits. If PointsLimit is 4000 for level 4 and 14,000
    // for level 14, a player with 4300 points gets 10,000 and ends at 14,300. The levels given
    // stop at the last one.
    const int32_t reached = levels.LevelAt(progress.currentPoints);
    // Only the first step to veteran brings levels; a plain pass or a repeated unlock gives 0.
    const int32_t given = isVeteran && !wasVeteran ? Number(call, "levelsUnlockedWithVeteranPass") : 0;
    // What was gained towards the next level stays.
    AddPassPoints(
        call, levels.PointsLimit(std::min(reached + given, levels.Count())) - levels.PointsLimit(reached));
}

// ---------------------------------------------------------------- one goal

PlayersGoal FindGoal(Call& call, int32_t goalIndex, bool isWeekly) {
    // The result points to the place in the list and not to the progress itself, so SwapGoal can
    // put another goal there. It holds until the list is dealt anew.
    for (Shared<GoalProgress>& progress : ProgressOf(SeasonOf(call), isWeekly))
        if (progress->goalIndex == goalIndex)
            return {ToGoal(call, RowOf(call, goalIndex, isWeekly)), &progress};
    Refuse(409, "This goal isn't yours any more");
}

// Takes the new total, so a lower one can undo a completed goal and its points. After SwapGoal
// pass on what that returned, since the old goal still carries the former number.
void SetGoalProgress(Call& call, const PlayersGoal& goal, double progression, bool isWeekly) {
    Advance(call, SeasonOf(call), *goal.progress, RowOf(call, goal.goal->goalIndex, isWeekly), progression);
}

PlayersGoal SwapGoal(Call& call, int32_t goalIndex, bool isWeekly, std::optional<int32_t> newGoalIndex) {
    Season& season = SeasonOf(call);
    const PlayersGoal old = FindGoal(call, goalIndex, isWeekly);
    auto others =
        OtherGoals(call, ProgressOf(season, isWeekly), isWeekly, DaysBetween(call.Now(), season.window.end));
    // Without a wanted number each row is compared with itself and all stay. With one, just that
    // goal is left, if the player may get it at all.
    std::erase_if(
        others, [&](const GoalRow* row) { return row->goalIndex != newGoalIndex.value_or(row->goalIndex); });
    call.Require(!others.empty(), "There is no other goal");
    const GoalRow& chosen =
        *others[static_cast<size_t>(call.Random("goal").Index(static_cast<int>(others.size())))];
    *old.progress = NewProgress(chosen);
    Report(season, *old.progress, isWeekly);
    // The total stays as it is; this puts the price of the next level into the change.
    SetPoints(call, season, season.progress->currentPoints);
    return {ToGoal(call, chosen), old.progress};
}

// The same day gives the same order, so the daily goals come back with new progress while what is
// within reach hasn't changed. Points already gained stay.
void DealGoals(Call& call, bool isWeekly) {
    Season& season = SeasonOf(call);
    ProgressOf(season, isWeekly) =
        isWeekly ? GoalsOfWeeks(call) : GoalsOfDay(call, season.window, season.progress->day);
    ChangeOf(season);
}

}  // namespace torvex::backend
