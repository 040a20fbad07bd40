// A car's curve on a track is its curve from the catalogue, scaled by how well its traits suit the track's character.
// The opponents' PP is the rating that the race's row gives for an even race.
#include "generator/sheets/difficulties.h"

#include "core/format.h"
#include "core/list.h"
#include "core/stored_json.h"
#include "game/data/races/event_difficulties.h"
#include "generator/sheets/sheet.h"

namespace torvex::generator {
namespace {

using namespace game;

// PP gained by one point of a trait on a track that asks one point more of it than the average track. With traits from
// -2 to 4 this moves a car by up to half a difficulty.
constexpr float kGainPerPoint = 0.004f;
constexpr std::pair<const char*, const char*> kTraitForCharacter[] = {{"topspeed", "fast"},
                                                                      {"handling", "twisty"}};

float ColumnMean(const Sheet& sheet, const char* column) {
    float sum = 0;
    for (size_t row = 0; row < sheet.Rows(); ++row) sum += sheet.Number(row, column);
    return sum / static_cast<float>(sheet.Rows());
}

// Over all tracks it averages 1, so the PP in the garage stays honest.
std::vector<float> SuitabilityByTrack(const Sheet& models, size_t model, const Sheet& tracks) {
    std::vector<float> factors(tracks.Rows(), 1);
    for (const auto& [trait, character] : kTraitForCharacter) {
        const float strength = models.Number(model, trait) - ColumnMean(models, trait);
        const float average = ColumnMean(tracks, character);
        for (size_t track = 0; track < tracks.Rows(); ++track)
            factors[track] += kGainPerPoint * strength * (tracks.Number(track, character) - average);
    }
    return factors;
}

void AddCurves(EventDifficultiesAsset& asset, const std::string& tables, const CarDatabaseAsset& catalogue) {
    const Sheet cars(tables, "Cars"), models(tables, "CarModels"), tracks(tables, "Tracks");
    asset.m_car_track_data = decltype(asset.m_car_track_data)::New();
    for (size_t row = 0; row < cars.Rows(); ++row) {
        const CarData& car = *catalogue.AllCars[static_cast<int64_t>(row)];
        const size_t model = models.Find("prefabname", car.PrefabName, cars, row, "prefabname");
        const std::vector<float> factors = SuitabilityByTrack(models, model, tracks);

        const auto curves = asset.m_car_track_data[car.Guid] =
            EventDifficultiesAsset::TrackCarDataDictionary::New();
        for (size_t track = 0; track < tracks.Rows(); ++track)
            curves[tracks.Cell(track, "trackprefab")] = {
                factors[track] * car.UpgradeLeadingCoefficient, factors[track] * car.UpgradeCoefficient,
                factors[track] * (static_cast<float>(car.BasePP) + car.UpgradeConstant)};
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
        const int32_t computed =
            DifficultyIndex(pp, 1, races.Number(row, "easydifficultypp"),
                            races.Number(row, "mediumdifficultypp"), races.Number(row, "harddifficultypp"));
        ++counts[static_cast<size_t>(fixed == -1 ? computed : fixed)];
    }
    return counts;
}

void Report(Output& output, const EventDifficultiesAsset& asset, const std::string& tables,
            const Sheet& races, const CarDatabaseAsset& catalogue) {
    const Sheet tiers(tables, "Tiers"), levels(tables, "TierMaxLevel");
    output.Say("races that are easy/medium/hard/hardest:");
    for (size_t tier = 0; tier < tiers.Rows(); ++tier) {
        const CarData& car = TypicalCar(catalogue, tiers, tier);
        const size_t row = levels.Find("tier", tiers.Cell(tier, "tier"), tiers, tier, "tier");
        const int numLevels =
            std::stoi(Split(levels.Cell(row, "maxlevel"), ';').at(static_cast<size_t>(car.Stars - 1)));
        const std::string& id = tiers.Cell(tier, "tierid");
        const auto stock = CountDifficulties(asset, races, id, car, 0);
        const auto upgraded =
            CountDifficulties(asset, races, id, car, CarRules::kNumCarUpgradeTypes * (numLevels - 1));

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
    AddCurves(asset, tables, cars);

    const Sheet races(tables, "TierImport"), tracks(tables, "Tracks");
    asset.m_event_pp_data = Dictionary<Guid, float>::New();
    for (size_t row = 0; row < races.Rows(); ++row) {
        tracks.Find("trackprefab", races.Cell(row, "trackprefab"), races, row, "trackprefab");
        const float pp = races.Number(row, "mediumdifficultypp");
        if (pp <= 0) races.Refuse(row, "mediumdifficultypp", "the opponents have no PP");
        asset.m_event_pp_data[races.Id(row, "raceeventid")] = pp;
    }
    Report(output, asset, tables, races, cars);
    output.Write("data/EventDifficulties.json", ToStoredJson(asset));
}

}  // namespace torvex::generator
