/*
 * Goes through the backend's sheets and stops with a ContentError at the first cell that doesn't
 * fit. Small predicates of type Fits judge one cell; OneOf, MayBeEmpty, EachOf and In build
 * others, and CheckCells applies them by a table of rules. Rewards, settings, the week and the
 * rungs have checks of their own, since there one cell depends on another. CheckTables runs these
 * checks first and then makes the configuration, events, offers and the like from the same sheets,
 * so that an error thrown while making them comes at once.
 */
#include "backend/table_check.h"

#include <set>

#include "backend/adverts.h"
#include "backend/economy.h"
#include "backend/news.h"
#include "backend/promotions.h"
#include "backend/rules/club_seasons.h"
#include "backend/rules/event_rows.h"
#include "backend/rules/live_criteria.h"
#include "backend/rules/live_data.h"
#include "backend/rules/offers.h"
#include "backend/rules/races.h"
#include "backend/season.h"
#include "core/json.h"
#include "core/number_text.h"
#include "core/text.h"
#include "core/time_text.h"
#include "game/data/cars/car_upgrades.h"
#include "game/data/races/race_database.h"
#include "game/data/sale_periods.h"
#include "platform/data/store_records.h"

namespace torvex::backend {
namespace {

using namespace game;
using Fits = std::function<bool(const std::string& cell)>;

[[noreturn]] void FailAt(const std::string& sheet, size_t row, const std::string& column,
                         const std::string& cell, const std::string& what) {
    // The row counts data rows from 0 and the sheet's first line holds the column names, so index
    // 0 is shown as row 2, as a spreadsheet numbers it.
    throw ContentError(Format("{0}, row {1}, {2}: \"{3}\" is no {4}", sheet, row + 2, column, cell, what));
}

// Columns are found by name, so their order in the sheet is free. A missing one throws; otherwise
// a renamed column would go unchecked.
size_t PlaceOf(const Csv& csv, const std::string& sheet, const std::string& column) {
    const auto found = std::ranges::find(csv.columns, column);
    if (found == csv.columns.end()) throw ContentError(Format("{0} has no column {1}", sheet, column));
    return static_cast<size_t>(found - csv.columns.begin());
}

// ---------------------------------------------------------------- single cells

// What has to be in some columns.
struct Rule {
    // The rule holds for every pair of these: with two sheets and three columns six columns are
    // checked, and each sheet has to have all three.
    std::vector<std::string> sheets, columns;
    std::string what;
    Fits fits;
};

// Text that is no Guid doesn't throw: it is looked up as a default Guid, and the database's answer
// decides. IsCrate and IsRaceReward work the same way.
bool IsCar(const std::string& id) { return CarDatabase::DoesGUIDExist(Guid::Parse(id).value_or(Guid())); }
bool IsCrate(const std::string& id) {
    return bool(LootCratesDatabase::GetLootCrateByGUID(Guid::Parse(id).value_or(Guid())));
}
bool IsRaceReward(const std::string& id) {
    return bool(RaceEventsDatabase::GetRewardByGUID(Guid::Parse(id).value_or(Guid())));
}
bool IsGrade(const std::string& text) {
    // Text that is no number becomes 0 and fails the first test, so the database is asked only for
    // grades from 1. A grade counts when the engine's resources for it have something under
    // Manufacturer::None.
    const int32_t grade = TryParseNumber<int32_t>(text).value_or(0);
    return grade >= 1 && !CarUpgradesDatabase::GetResources(CarUpgradeType::Engine, grade, CarClass::None,
                                                            Manufacturer::None)[Manufacturer::None]
                              .IsEmpty();
}
bool IsText(const std::string& text) { return !text.empty(); }
bool IsDate(const std::string& text) { return bool(DateTime::ParseIso(text)); }
// The fallback lies just outside the allowed range, so an empty or unreadable cell fails like a
// number that is too small. IsCount takes 1 and refuses 0; IsAmount, with -1 as its fallback,
// takes 0 and 0.99.
bool IsCount(const std::string& text) { return TryParseNumber<int32_t>(text).value_or(0) >= 1; }
bool IsAmount(const std::string& text) { return TryParseNumber<double>(text).value_or(-1) >= 0; }
bool IsPattern(const std::string& text) {  // of a price
    return text.find("{0}") != text.npos && text.find("{1}") != text.npos;
}

Fits OneOf(std::vector<std::string> names) {
    // The closure owns its names, so the check can be kept in a Rule after the vector it was made
    // from is gone.
    return [names = std::move(names)](const std::string& cell) {
        return std::ranges::find(names, cell) != names.end();
    };
}
Fits MayBeEmpty(Fits fits) {
    return [fits = std::move(fits)](const std::string& cell) { return cell.empty() || fits(cell); };
}
// For cells with several of them, between semicolons.
Fits EachOf(Fits fits) {
    // One wrong part fails the cell, and the error then shows the whole cell: with IsCount,
    // "10;0;30" is refused because of the 0.
    return [fits = std::move(fits)](const std::string& cell) {
        return std::ranges::all_of(Split(cell, ';'), fits);
    };
}
// That another sheet has in a column.
Fits In(const Tables& tables, const std::string& sheet, const std::string& column) {
    const Csv& csv = tables.Cells(sheet);
    const size_t place = PlaceOf(csv, sheet, column);
    std::vector<std::string> names;
    // Cells of the other sheet may hold lists too: "a;b" allows a and b, but not "a;b" itself.
    // Names that occur twice do no harm, since OneOf only asks whether one is there.
    for (const auto& cells : csv.rows)
        for (const std::string& name : Split(cells[place], ';')) names.push_back(name);
    return OneOf(std::move(names));
}

void CheckCells(const Tables& tables, const Rule& rule) {
    for (const std::string& sheet : rule.sheets)
        for (const std::string& column : rule.columns) {
            const Csv& csv = tables.Cells(sheet);
            const size_t place = PlaceOf(csv, sheet, column);
            for (size_t row = 0; row < csv.rows.size(); ++row)
                if (const std::string& cell = csv.rows[row][place]; !rule.fits(cell))
                    FailAt(sheet, row, column, cell, rule.what);
        }
}

void CheckCells(const Tables& tables) {
    const std::vector<std::string> races{"LadderRungs", "MilestoneLevels", "PvGEvents", "SmashEvents"},
        events{"LadderEvents", "PvGEvents", "MilestoneEvents"};
    // A ContentError from CriteriaNamed is turned into false, so that the message comes from
    // FailAt with sheet, row and column. The lambda holds tables by reference, so it must not be
    // kept beyond this function.
    const auto isEntryRule = [&](const std::string& name) {
        try {
            return name.empty() || CriteriaNamed(tables, name);
        } catch (const ContentError&) {
            return false;
        }
    };
    // In reads its sheet while this array is built, so a sheet or column missing there throws
    // before the first cell is checked. The sheets and columns that a rule is for are looked up
    // only when the rule runs.
    const Rule rules[] = {
        {{"CarDates", "SmashEvents"}, {"carId"}, "car", &IsCar},
        {{"Offers"}, {"carId", "pityTimerCarTracked"}, "car", MayBeEmpty(&IsCar)},
        {{"LadderRungs"},
         {"opponent1carId", "opponent2carId", "opponent3carId", "opponent4carId", "opponent5carId"},
         "car",
         MayBeEmpty(&IsCar)},
        {{"LadderRungs", "MilestoneLevels", "Offers"}, {"lootCrateId"}, "crate", MayBeEmpty(&IsCrate)},
        {{"RewardedAdCash"}, {"lootCrateId"}, "crate", &IsCrate},
        {{"SmashEvents"}, {"prizes"}, "list of crates", EachOf(&IsCrate)},
        {{"SmashEvents"}, {"prizePoints"}, "list of points", EachOf(&IsCount)},
        {races, {"raceScene"}, "scene of a track", In(tables, "Tracks", "trackscenes")},
        {{"SmashEvents"}, {"ownScene"}, "scene of a track", MayBeEmpty(In(tables, "Tracks", "trackscenes"))},
        {races, {"raceTrack"}, "track", In(tables, "Tracks", "trackprefab")},
        {races, {"raceEventRewardId"}, "reward of a race", &IsRaceReward},
        {events, {"tier"}, "tier", In(tables, "Tiers", "tier")},
        {{"SmashEvents"}, {"tier"}, "tier", In(tables, "Tiers", "tier")},
        {{"PvGEvents"}, {"highestBand"}, "trophy band", In(tables, "PvGTrophyBands", "band")},
        {{"PvGPrizes"}, {"band"}, "trophy band", In(tables, "PvGTrophyBands", "band")},
        {events, {"entrycriteria"}, "entry rule", isEntryRule},
        {{"EventSpecials"}, {"entrycriteria"}, "entry rule", isEntryRule},
        {{"EventWeek"}, {"startDay"}, "day from 1 to 7", OneOf({"1", "2", "3", "4", "5", "6", "7"})},
        {{"EventWeek"}, {"lengthHours"}, "number of hours", &IsCount},
        {{"EventSpecials"}, {"week"}, "week from 1 to 8", OneOf({"1", "2", "3", "4", "5", "6", "7", "8"})},
        {{"LadderRungs"}, {"event"}, "ladder", In(tables, "LadderEvents", "event")},
        {{"MilestoneLevels", "MilestoneStageRewards"},
         {"event"},
         "milestone event",
         In(tables, "MilestoneEvents", "event")},
        {{"MilestoneLevels", "MilestoneStageRewards"}, {"stage"}, "stage", &IsCount},
        {{"OfferDrops", "OfferImages"}, {"offer"}, "offer", In(tables, "Offers", "offer")},
        {{"Offers"}, {"iap"}, "product", MayBeEmpty(In(tables, "StoreProducts", "id"))},
        {{"Offers"}, {"type"}, "text", &IsText},
        {{"Offers"},
         {"hardCurrency1Cost", "hardCurrency2Cost", "bronzeKeyCost", "silverKeyCost", "goldKeyCost",
          "resourceKeyCost", "fusionKeyCost", "duration", "minTriggerTier", "maxTriggerTier",
          "minTriggerPlayerLevel", "maxTriggerPlayerLevel"},
         "number",
         MayBeEmpty(&IsAmount)},
        {{"CarDates"}, {"availableFrom", "saleStart", "saleEnd"}, "date", MayBeEmpty(&IsDate)},
        {{"Offers"}, {"withdrawn"}, "date", MayBeEmpty(&IsDate)},
        {{"News"}, {"activated"}, "date", &IsDate},
        {{"News"}, {"intent"}, "kind of news", OneOf({"InboxMessage", "Interstitial"})},
        {{"News"}, {"ctaType"}, "kind of target", OneOf({"None", "Helpshift", "External"})},
        {{"StoreProducts", "ResourceShop"}, {"price"}, "price", &IsAmount},
        {{"StoreProducts"}, {"quantity"}, "whole number of at least 1", &IsCount},
        {{"StoreProducts"},
         {"item"},
         "kind of product",
         OneOf({"Cash", "Gold", "GoldKey", "SilverKey", "BronzeKey", "ResourceKey", "FusionKey", "Car",
                "Fuel", "SuperBoost", "TorvexPass", "SmashEntry", "Offer"})},
        {{"StoreRegions"}, {"countries", "currency"}, "text", &IsText},
        {{"StoreRegions"}, {"rate"}, "rate", &IsAmount},
        {{"StoreRegions"}, {"pattern"}, "pattern with {0} and {1}", &IsPattern},
        {{"ResourceShop"}, {"roadtier", "amountAvailable", "hours"}, "whole number of at least 1", &IsCount},
        {{"ResourceShop"}, {"grade"}, "grade of a resource", &IsGrade},
        {{"ResourceShop"}, {"currencyType"}, "currency", OneOf({"Cash", "Gold"})},
        {{"RewardedAds"},
         {"type"},
         "kind of advert",
         OneOf({"Fuel", "Gold", "Cash", "PVGRematch", "PVGTicket", "Rematch"})},
        {{"ClubDescriptions", "ClubSeasonNames", "LiveEventTexts", "OfferTexts", "SeasonPassNames"},
         {"en", "de"},
         "text",
         &IsText},
        {{"Pages"}, {"page", "title", "text", "titleDe", "textDe"}, "text", &IsText},
        {{"SeasonPassGoals"}, {"kind"}, "kind of goal", OneOf({"Daily", "Weekly"})},
        {{"SeasonPassGoals"}, {"targetAmount"}, "amount", &IsCount},
    };
    for (const Rule& rule : rules) CheckCells(tables, rule);
    // The rules above go over rows, so a sheet without rows passes them all. These three need at
    // least one.
    for (const char* sheet : {"ClubSeasonNames", "SeasonPassNames", "StoreRegions"})
        if (tables.Cells(sheet).rows.empty()) throw ContentError(std::string(sheet) + " has no rows");
}

// ---------------------------------------------------------------- rewards

bool IsReward(RewardType type, const std::string& text) {
    const Guid id = Guid::Parse(text).value_or(Guid());
    switch (type) {
        case RewardType::Car: return CarDatabase::DoesGUIDExist(id);
        case RewardType::Augment: return bool(CarUpgradesDatabase::GetAugment(id));
        case RewardType::Resource: return bool(CarUpgradesDatabase::GetResource(id));
        case RewardType::FusionCredits:
            // Unreadable text falls back to None and is refused together with None written out:
            // fusion credits must name a manufacturer.
            return TryParse<Manufacturer>(text).value_or(Manufacturer::None) != Manufacturer::None;
        case RewardType::Customisation: return !text.empty();
        // The remaining kinds are told by type and amount alone, so an id beside them fails.
        default: return text.empty();
    }
}

void CheckRewards(const Tables& tables) {
    struct Columns {
        const char *sheet, *type, *id, *amount;
    };
    // SeasonPassLevels stands here twice, as each of its rows holds two rewards, which are checked
    // apart.
    constexpr Columns kRewards[] = {
        {"ClubSeasonPrizes", "rewardType", "rewardId", "rewardAmount"},
        {"LadderRungs", "rewardType", "rewardId", "rewardAmount"},
        {"MilestoneLevels", "rewardType", "rewardId", "rewardAmount"},
        {"MilestoneStageRewards", "rewardType", "rewardId", "rewardAmount"},
        {"OfferDrops", "rewardType", "rewardId", "rewardAmount"},
        {"PvGEvents", "rewardType", "rewardId", "rewardAmount"},
        {"PvGPrizes", "rewardType", "rewardId", "rewardAmount"},
        {"DailyGift", "type", "id", "value"},
        {"SeasonPassLevels", "amateurRewardType", "amateurRewardId", "amateurRewardAmount"},
        {"SeasonPassLevels", "proRewardType", "proRewardId", "proRewardAmount"}};
    for (const auto& [sheet, typeColumn, idColumn, amountColumn] : kRewards) {
        const Csv& csv = tables.Cells(sheet);
        const size_t type = PlaceOf(csv, sheet, typeColumn), id = PlaceOf(csv, sheet, idColumn),
                     amount = PlaceOf(csv, sheet, amountColumn);
        for (size_t row = 0; row < csv.rows.size(); ++row) {
            const std::vector<std::string>& cells = csv.rows[row];
            // An amount that is empty or 0 counts as none. With an amount of 5 but neither type
            // nor id the reward isn't skipped and has to pass the checks below like a full one.
            const bool isNone = cells[type].empty() && cells[id].empty() && !IsCount(cells[amount]);
            // Only a level of the season pass may go without a reward. The string_view is needed
            // because == between two const char pointers would compare addresses.
            if (isNone && std::string_view(sheet) == "SeasonPassLevels") continue;
            const auto kind = TryParse<RewardType>(cells[type]);
            if (!kind) FailAt(sheet, row, typeColumn, cells[type], "kind of reward");
            if (!IsReward(*kind, cells[id]))
                FailAt(sheet, row, idColumn, cells[id], "id of " + NameOf(*kind));
            if (!IsAmount(cells[amount])) FailAt(sheet, row, amountColumn, cells[amount], "amount");
        }
    }
}

// ---------------------------------------------------------------- sheets of keys and values

bool IsSwitch(const std::string& text) {
    return text == "true" || text == "false" || text == "TRUE" || text == "FALSE";
}
bool ArePeriods(const std::string& json) {
    try {
        // The list is filled only to try the text and is then dropped. What counts is whether a
        // JsonError comes; other exceptions pass through to the caller.
        std::vector<Shared<SalePeriod>> periods;
        JsonReader reader(json);
        ReadJson(reader, ShapeOf<std::vector<Shared<SalePeriod>>>(), &periods);
        reader.End();
        return true;
    } catch (const JsonError&) {
        return false;
    }
}

// Nobody would miss a misspelt setting.
void CheckKeys(const Tables& tables, const std::string& sheet, const Type& record) {
    // Filling a record passes over keys that it lacks, so without this check a misspelt one would
    // leave its setting unchanged without a word.
    const std::vector<KeyValueRow>& rows = tables.Rows<KeyValueRow>(sheet);
    for (size_t row = 0; row < rows.size(); ++row)
        if (!record.FindField(rows[row].key)) FailAt(sheet, row, "key", rows[row].key, "setting");
}

void CheckLiveConfig(const Tables& tables) {
    const std::map<std::string, Fits> texts{{"OffroadLadderEnabled", &IsSwitch},
                                            {"ClubsEnabled", &IsSwitch},
                                            {"ItalyEasyMoneyEnabled", &IsSwitch},
                                            {"ItalyLadderEnabled", &IsSwitch},
                                            {"ChristmasHubEnabled", &IsSwitch},
                                            {"ClubsCohortLevel", &IsCount},
                                            {"TosDate", &IsDate},
                                            {"GoldSalePeriods", &ArePeriods}};
    const std::vector<KeyValueRow>& rows = tables.Rows<KeyValueRow>("LiveConfig");
    for (size_t row = 0; row < rows.size(); ++row) {
        const auto& [key, value] = rows[row];
        const auto text = texts.find(key);
        // Keys that aren't in the map pass here, and so do empty values, because filling a record
        // leaves the field as it is for an empty cell.
        if (text != texts.end() && !value.empty() && !text->second(value))
            FailAt("LiveConfig", row, "value", value, "value for " + key);
    }
}

void CheckNumbers(const Tables& tables) {
    struct Numbers {
        const char* sheet;
        int64_t least;
        std::vector<const char*> keys;
    };
    // NewPlayer and Clubs come more than once because their keys have different least values: a
    // level of 0 is refused, while 0 cash is fine.
    const Numbers all[] = {
        {"Fuel", 1, {"max", "maxUpgraded", "fuelRegenTime", "CostPerFuel"}},
        {"NewPlayer", 1, {"level"}},
        {"NewPlayer",
         0,
         {"cash", "gold", "bronzeKeys", "silverKeys", "goldKeys", "resourceKeys", "fusionKeys",
          "customisationCredits", "xp", "trophies"}},
        {"Clubs", 5, {"maxClubMembers"}},
        {"Clubs", 1, {"seasonHours"}},
        {"Clubs",
         0,
         {"simulatedClubs", "clubCreationCost", "cashPerPoint", "newcomers", "pointsForPrize",
          "seasonEndKickPreventionSeconds"}},
        {"SeasonPass",
         0,
         {"levelsUnlockedWithVeteranPass", "maxLevelVeteranPassCanBeClaimed", "swapGoalCostAmount",
          "swapWeeklyGoalCostAmount"}},
    };
    // Number throws for a missing key, for text that is no whole number and for a value below
    // least; its result isn't needed here.
    for (const auto& [sheet, least, keys] : all)
        for (const char* key : keys) tables.Number(sheet, key, least);
    for (const char* key : {"swapGoalCostCurrencyType", "swapWeeklyGoalCostCurrencyType"})
        if (const std::string& currency = tables.Value("SeasonPass", key); !CurrencyOfKey(currency))
            throw ContentError(Format("SeasonPass, {0}: \"{1}\" is no currency", key, currency));
}

// ---------------------------------------------------------------- events

// The week and its specials name events by how their names begin.
Fits BeginningIn(const Tables& tables, const std::vector<std::string>& sheets) {
    std::vector<std::string> names;
    for (const std::string& sheet : sheets) {
        const Csv& csv = tables.Cells(sheet);
        const size_t place = PlaceOf(csv, sheet, "event");
        for (const auto& cells : csv.rows) names.push_back(cells[place]);
    }
    return [names = std::move(names)](const std::string& beginning) {
        // The empty beginning has to be refused first, as starts_with is true of it for every
        // name.
        return !beginning.empty() && std::ranges::any_of(names, [&](const std::string& name) {
            return name.starts_with(beginning);
        });
    };
}

void CheckWeek(const Tables& tables) {
    const std::map<std::string, Fits> kinds{{"Ladder", BeginningIn(tables, {"LadderEvents"})},
                                            {"PvG", BeginningIn(tables, {"PvGEvents"})},
                                            {"Milestone", BeginningIn(tables, {"MilestoneEvents"})},
                                            {"Smash", BeginningIn(tables, {"SmashEvents"})}};
    const std::vector<WeekRow>& week = tables.Rows<WeekRow>("EventWeek");
    for (size_t row = 0; row < week.size(); ++row) {
        const auto kind = kinds.find(week[row].eventType);
        if (kind == kinds.end()) FailAt("EventWeek", row, "eventType", week[row].eventType, "kind of event");
        // The week parts its events with '|', not with the ';' of the lists above. Each part is
        // tested only against the sheet of the row's own kind, so a PvG row can't name an event
        // that only LadderEvents has.
        for (const std::string& beginning : Split(week[row].events, '|'))
            if (!kind->second(beginning)) FailAt("EventWeek", row, "events", beginning, "event");
    }
    // A special has no column here that binds it to one kind, so its beginning may come from any
    // of three sheets; SmashEvents isn't among them.
    CheckCells(tables, {{"EventSpecials"},
                        {"event"},
                        "event",
                        BeginningIn(tables, {"LadderEvents", "PvGEvents", "MilestoneEvents"})});
}

// Each ladder's rungs stand one below the other, from 1.
void CheckRungs(const Tables& tables) {
    const Csv& csv = tables.Cells("LadderRungs");
    const size_t event = PlaceOf(csv, "LadderRungs", "event"), rung = PlaceOf(csv, "LadderRungs", "rung");
    int number = 0;
    for (size_t row = 0; row < csv.rows.size(); ++row) {
        // Only the row above is compared, so a ladder's rungs must stand together. With the rows A
        // 1, B 1, A 2 the third starts a new count, expects 1 and fails as row 4.
        const bool isSameLadder = row > 0 && csv.rows[row][event] == csv.rows[row - 1][event];
        number = isSameLadder ? number + 1 : 1;
        if (csv.rows[row][rung] != std::to_string(number))
            FailAt("LadderRungs", row, "rung", csv.rows[row][rung], Format("rung {0}", number));
    }
}

void CheckLadder(const LadderEvent& ladder) {
    const std::string place = "LadderEvents, " + OrEmpty(ladder.name);
    // CheckRungs can't see that rungs are missing at a ladder's end, as 1 to 9 is unbroken. With
    // 10 announced it shows here, where only 9 rewards are counted.
    if (!ladder.currentRung || ladder.rewards.Count() != ladder.totalRungs)
        throw ContentError(Format("{0}: {1} rungs are announced, and LadderRungs has {2}", place,
                                  ladder.totalRungs, ladder.rewards.Count()));
    if (ladder.frontImageType == EventForegroundImageType::Car && !IsCar(OrEmpty(ladder.frontImageValue)))
        throw ContentError(Format("{0}: frontImageValue is no car", place));
    // A restriction of "1" is the one value that needs no entry rule. The rungIndex counts from 0,
    // so 1 is added for the message.
    for (const Shared<CarRequirement>& requirement : ladder.carRequirements)
        if (!ladder.entryCriteria && requirement->restrictionValue != "1")
            throw ContentError(Format("{0}: rung {1} asks for stars, so the event needs an entry rule", place,
                                      requirement->rungIndex + 1));
}

// From week to week only the specials change. A ladder may have its entry rule from them, and then lacks it in the others.
void CheckEvents(const Tables& tables, DateTime now) {
    // As many weeks as the week column of EventSpecials can name. The loop asks for now, then for
    // 7 days later, and so on up to 49 days.
    constexpr int kWeeks = 8;
    // There is no player whose rung could be asked for, so each ladder is made as it stands at
    // rung index 0.
    const auto atFirstRung = [](const Guid&) { return 0; };
    for (int week = 0; week < kWeeks; ++week)
        for (const auto& ladder :
             RunningLadders(tables, now + Duration(SingleDay.Ticks() * 7 * week), atFirstRung, Runs::Latest))
            CheckLadder(*ladder);
    RunningPvGEvents(tables, now, Runs::Latest);
    RunningMilestones(tables, now, Runs::Latest);
    RunningSmashEvents(tables, now, Runs::Latest);
}

}  // namespace

void CheckTables(Call& call) {
    // The checks that name sheet, row and column run before the functions that build records from
    // the same cells, so that a wrong cell is reported as exactly as possible.
    const Tables& tables = call.GetTables();
    CheckCells(tables);
    CheckRewards(tables);
    CheckKeys(tables, "LiveConfig", LiveConfigVars::StaticType());
    CheckKeys(tables, "PvGConfig", PvGConfig::StaticType());
    CheckLiveConfig(tables);
    CheckNumbers(tables);
    FirstRoadTier(tables);
    CheckWeek(tables);
    CheckRungs(tables);
    CheckEvents(tables, call.Now());

    // The calls from here on are made for what they throw, and their results are dropped. A new
    // function that builds answers from the sheets belongs here too, or its errors come up only
    // when it is first used.
    LiveConfigOf(tables);
    CarLiveDataOf(tables, call.Now());
    PublishedOffers(tables, call.Now());
    GiftCalendarOf(tables, 0);
    AdConfigOf(call, "Cash");
    PvGConfigOf(tables);
    ClubsConfigOf(tables);
    ClubSeasonRecord(tables, LatestClubSeason(tables, call.Now()), call.Now());
    PassOf(call);
    for (int32_t tier = 1; tier <= TierDatabase::InClassTierCount(CarClass::Road); ++tier)
        ScheduledResourceOffer(call, tier);

    const std::vector<StoreProductRow>& products = tables.Rows<StoreProductRow>("StoreProducts");
    for (size_t row = 0; row < products.size(); ++row)
        if (products[row].item == "Car" && !CarDatabase::GetByIAPId(products[row].id))
            FailAt("StoreProducts", row, "id", products[row].id, "car's product");
    ServeCampaigns(tables, R"({"campaignIds":[]})", "");
    ServePromotedGames(tables, "");
}

}  // namespace torvex::backend
