// All cars were driven on the tracks of their classes, and all races in a typical car. A time on a track is worth the PP
// that has the same place among the garage's PP as the time has among all times, so the two agree on the whole, and
// differ for a car that suits the track well or badly. A race's opponents are worth the time that ties with them.
#include "generator/sheets/difficulties.h"

#include <numeric>

#include "core/format.h"
#include "core/list.h"
#include "core/stored_json.h"
#include "game/data/races/event_difficulties.h"
#include "generator/sheets/sheet.h"

namespace torvex::generator {
namespace {

using namespace game;

constexpr size_t kStock = 0, kHalf = 1, kFull = 2;
using Times = std::array<float, 3>;  // seconds for a lap: stock, with half the upgrades and with all

// How many upgrades a car can have, over all its parts.
class UpgradeLevels {
public:
    explicit UpgradeLevels(const std::string& tables) : m_levels(tables, "TierMaxLevel") {}
    int32_t Of(const CarData& car) const {
        for (size_t row = 0; row < m_levels.Rows(); ++row)
            if (m_levels.Whole(row, "tier") == car.Tier)
                return CarRules::kNumCarUpgradeTypes *
                       (std::stoi(Split(m_levels.Cell(row, "maxlevel"), ';').at(size_t(car.Stars - 1))) - 1);
        throw Error(Format("TierMaxLevel has no tier {0}, which {1} has", car.Tier, car.ModelName));
    }

private:
    Sheet m_levels;
};

// What a time on one track is worth.
class TrackRating {
public:
    void Add(float seconds, float pp) {
        m_seconds.push_back(std::log(seconds));
        m_pp.push_back(std::log(pp));
    }
    // The mean of each tenth counts, so that no single car bends the curve.
    void Settle() {
        constexpr size_t kGroups = 10;
        std::ranges::sort(m_seconds, std::greater());
        std::ranges::sort(m_pp);
        const auto meanOf = [](const std::vector<float>& values, size_t group) {
            const auto at = [&](size_t i) {
                return values.begin() + std::ptrdiff_t(i * values.size() / kGroups);
            };
            return std::accumulate(at(group), at(group + 1), 0.0f) / float(at(group + 1) - at(group));
        };
        for (size_t group = 0; group < kGroups; ++group)
            m_curve.emplace_back(meanOf(m_seconds, group), meanOf(m_pp, group));
    }
    // Beyond the ends it goes on as steeply.
    float PP(float seconds) const {
        const float time = std::log(seconds);
        size_t next = 1;
        while (next + 1 < m_curve.size() && m_curve[next].first > time) ++next;
        const auto [slow, low] = m_curve[next - 1];
        const auto [fast, high] = m_curve[next];
        return std::exp(low + (high - low) * (time - slow) / (fast - slow));
    }

private:
    std::vector<float> m_seconds, m_pp;            // logarithms
    std::vector<std::pair<float, float>> m_curve;  // from the slowest on
};

struct Driven {
    std::map<std::pair<std::string, std::string>, Times> times;  // by track and model
    std::map<std::string, TrackRating> ratings;                  // by track
};

Driven ReadLapTimes(const std::string& tables, const CarDatabaseAsset& catalogue,
                    const UpgradeLevels& levels) {
    const Sheet laps(tables, "LapTimes"), cars(tables, "Cars");
    Driven driven;
    for (size_t row = 0; row < laps.Rows(); ++row) {
        const CarData& car = *catalogue.AllCars[int64_t(
            cars.Find("modelname", laps.Cell(row, "modelname"), laps, row, "modelname"))];
        const std::string& track = laps.Cell(row, "trackprefab");
        const Times times{laps.Number(row, "stock"), laps.Number(row, "half"), laps.Number(row, "full")};
        for (size_t i : {kStock, kHalf, kFull}) {
            if (times[i] <= 0) laps.Refuse(row, "stock", "the car didn't arrive");
            const auto pp = car.BasePP + CarRules::CarUpgradeTotalPP(car, levels.Of(car) * int32_t(i) / 2);
            driven.ratings[track].Add(times[i], float(pp));
        }
        driven.times[{track, car.ModelName}] = times;
    }
    for (auto& [track, rating] : driven.ratings) rating.Settle();
    return driven;
}

// A parabola through the three ratings that never falls.
CarTrackData FitCurve(const TrackRating& rating, const Times& times, int32_t numLevels) {
    const float stock = rating.PP(times[kStock]), half = rating.PP(times[kHalf]),
                full = std::max(rating.PP(times[kFull]), stock), levels = float(numLevels);
    const float most = (full - stock) / (levels * levels);
    const float leading = std::clamp(2 * (stock + full - 2 * half) / (levels * levels), -most, most);
    return {leading, (full - stock) / levels - leading * levels, stock};
}

// Where a car doesn't race it keeps its curve from the catalogue.
void AddCurves(EventDifficultiesAsset& asset, const std::string& tables, const CarDatabaseAsset& catalogue,
               const Driven& driven, const UpgradeLevels& levels) {
    const Sheet tracks(tables, "Tracks");
    asset.m_car_track_data = decltype(asset.m_car_track_data)::New();
    for (const Shared<CarData>& car : catalogue.AllCars) {
        const auto curves = asset.m_car_track_data[car->Guid] =
            EventDifficultiesAsset::TrackCarDataDictionary::New();
        for (size_t row = 0; row < tracks.Rows(); ++row) {
            const std::string& track = tracks.Cell(row, "trackprefab");
            const auto times = driven.times.find({track, car->ModelName});
            curves[track] = times != driven.times.end()
                                ? FitCurve(driven.ratings.at(track), times->second, levels.Of(*car))
                                : CarTrackData{car->UpgradeLeadingCoefficient, car->UpgradeCoefficient,
                                               float(car->BasePP) + car->UpgradeConstant};
        }
    }
}

// The rating of a time that would have tied with the opponent who has to be beaten.
void AddOpponents(EventDifficultiesAsset& asset, const std::string& tables, const Driven& driven) {
    const Sheet races(tables, "TierImport"), trials(tables, "RaceTrials"), tracks(tables, "Tracks");
    asset.m_event_pp_data = Dictionary<Guid, float>::New();
    for (size_t row = 0; row < races.Rows(); ++row) {
        tracks.Find("trackprefab", races.Cell(row, "trackprefab"), races, row, "trackprefab");
        const size_t trial =
            trials.Find("raceeventid", races.Cell(row, "raceeventid"), races, row, "raceeventid");
        const std::string& track = trials.Cell(trial, "trackprefab");
        const Times& times = driven.times.at({track, trials.Cell(trial, "modelname")});
        const float upgrades = 2 * trials.Number(trial, "upgrades");
        const float alone = upgrades < 1 ? std::lerp(times[kStock], times[kHalf], upgrades)
                                         : std::lerp(times[kHalf], times[kFull], upgrades - 1);
        const float ahead = trials.Number(trial, "rivalseconds") - trials.Number(trial, "playerseconds");
        const auto laps = float(std::max(races.Whole(row, "lapcount"), 1));
        asset.m_event_pp_data[races.Id(row, "raceeventid")] =
            driven.ratings.at(track).PP(alone + ahead / laps);
    }
}

// The middle one, by PP, of the cars that the shop sells for that tier.
const CarData& TypicalCar(const CarDatabaseAsset& catalogue, const Sheet& tiers, size_t tier) {
    auto cars = Filter(catalogue.AllCars, [&](const Shared<CarData>& car) {
        return car->Purchasable && car->Tier == tiers.Whole(tier, "tier") &&
               car->ContainsCarClass(tiers.Choice<CarClass>(tier, "carclass"));
    });
    if (cars.empty()) tiers.Refuse(tier, "tier", "the shop sells no car for this tier");
    std::ranges::stable_sort(cars, {}, [](const Shared<CarData>& car) { return car->BasePP; });
    return *cars[cars.size() / 2];
}

// How many of a tier's races have each difficulty.
std::array<int, 4> CountDifficulties(const EventDifficultiesAsset& asset, const Sheet& races,
                                     const std::string& tierId, const CarData& car, int32_t totalLevels) {
    std::array<int, 4> counts{};
    for (size_t row = 0; row < races.Rows(); ++row) {
        if (races.Cell(row, "tierid") != tierId) continue;
        const float pp = CarRules::CarUpgradeTotalPP(
            *asset.CarTrackDataForCarData(car, races.Cell(row, "trackprefab")), totalLevels);
        const int32_t fixed = races.Whole(row, "difficultyoverride");
        if (fixed < -1 || fixed > kHardestDifficulty)
            races.Refuse(row, "difficultyoverride", "expected -1 to 3");
        const float even = races.Number(row, "mediumdifficultypp");
        const int32_t computed = DifficultyIndex(pp, *asset.TryGetEventPPData(races.Id(row, "raceeventid")),
                                                 races.Number(row, "easydifficultypp") / even, 1,
                                                 races.Number(row, "harddifficultypp") / even);
        ++counts[static_cast<size_t>(fixed == -1 ? computed : fixed)];
    }
    return counts;
}

void Report(Output& output, const EventDifficultiesAsset& asset, const std::string& tables,
            const Sheet& races, const CarDatabaseAsset& catalogue) {
    const Sheet tiers(tables, "Tiers");
    const UpgradeLevels levels(tables);
    output.Say("races that are easy/medium/hard/hardest:");
    for (size_t tier = 0; tier < tiers.Rows(); ++tier) {
        const CarData& car = TypicalCar(catalogue, tiers, tier);
        const std::string& id = tiers.Cell(tier, "tierid");
        const auto stock = CountDifficulties(asset, races, id, car, 0);
        const auto upgraded = CountDifficulties(asset, races, id, car, levels.Of(car));

        if (stock[1] + stock[2] + stock[3] == 0)
            tiers.Refuse(tier, "tier", "every race is easy for a stock car");
        if (upgraded[0] + upgraded[1] + upgraded[2] == 0)
            tiers.Refuse(tier, "tier", "no race is in reach of an upgraded car");
        output.Say(Format("  {0,-13} {1,-2}  stock {2,-12} upgraded {3,-12} {4}",
                          tiers.Cell(tier, "carclass"), tiers.Cell(tier, "tiername"), Join(stock, "/"),
                          Join(upgraded, "/"), car.DisplayName));
    }
}

}  // namespace

void WriteDifficulties(Output& output, const std::string& tables, const CarDatabaseAsset& cars) {
    EventDifficultiesAsset asset;
    const UpgradeLevels levels(tables);
    const Driven driven = ReadLapTimes(tables, cars, levels);
    AddCurves(asset, tables, cars, driven, levels);
    AddOpponents(asset, tables, driven);
    Report(output, asset, tables, Sheet(tables, "TierImport"), cars);
    output.Write("data/EventDifficulties.json", ToStoredJson(asset));
}

}  // namespace torvex::generator
