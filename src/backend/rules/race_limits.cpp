/*
 * Decides whether a reported race result could have happened. A RaceLimits is built from the
 * track's row and then given a car by one of the SetCar overloads, which must happen before
 * WhyImpossible, as the checks divide and multiply by the top speed. Each check compares one group
 * of reported numbers with a generous upper bound and returns a text when it is exceeded.
 * WhyImpossible returns the first such text with its heading.
 */
#include "backend/rules/race_limits.h"

#include <numeric>

#include "core/format.h"
#include "game/data/cars/car_upgrades.h"
#include "game/data/wire/user_car.h"

namespace torvex::backend {
namespace {

using namespace game;

constexpr float kMetresPerSecondPerMPH = 0.44704f;
constexpr float kBoostFactor = 2;                // on the engine's top speed, as an average over a whole lap
constexpr float kClockSlack = 1;                 // seconds
constexpr float kMostPointsPerSecond = 300;      // of the best-paid skill, before the streak's multiplier
constexpr float kMostOvertakesPerSecond = 0.5f;  // of each opponent, who may come back
constexpr int32_t kMoreWithSuperBoost = 2;

struct TrackRow {
    REGISTERED_VALUE(TrackRow)
    std::string prefab;
    float lapMetres = 0;
    int32_t laps = 1;
};
// The sheet's column names differ from the members', so each is paired by hand.
DESCRIBE_VALUE(TrackRow) { KEYS("trackprefab", prefab, "lengthmetres", lapMetres, "laps", laps); }

// Each check gives what is wrong, or nothing.
std::string CheckTime(const RaceResult& result, const RaceLimits& limits, double secondsSinceStart) {
    if (result.finishTime > secondsSinceStart + kClockSlack)
        return Format("{0:F1} s, but it began {1:F1} s ago", result.finishTime, secondsSinceStart);
    if (std::ssize(result.lapTimes) != limits.laps)
        return Format("{0} laps instead of {1}", result.lapTimes.size(), limits.laps);

    // The shortest time that a lap can take: 4000 m at a bound of 160 m/s make 25 s. The number of
    // laps was checked above, so every lap of the race is covered.
    const float fastest = limits.lapMetres / limits.topSpeed;
    for (const float lap : result.lapTimes)
        if (lap < fastest) return Format("a lap of {0:F1} s, but the car needs {1:F1} s", lap, fastest);

    // The laps must add up to the finish time to within a second either way. Otherwise plausible
    // laps could stand beside an unrelated total.
    const double sum = std::accumulate(result.lapTimes.begin(), result.lapTimes.end(), 0.0);
    if (std::abs(sum - result.finishTime) > kClockSlack)
        return Format("laps of {0:F1} s in a race of {1:F1} s", sum, result.finishTime);
    return "";
}

std::string CheckPlaces(const RaceResult& result, const RaceLimits& limits) {
    // The player counts as one of the cars: five opponents make places 1 to 6. A rival's place of
    // -1 is accepted as it is; any other must be in that range and differ from the player's.
    const int32_t cars = limits.opponents + 1;
    const auto isPlace = [cars](int32_t place) { return place >= 1 && place <= cars; };
    const bool rivalFits = result.rivalPosition == -1 ||
                           (isPlace(result.rivalPosition) && result.rivalPosition != result.position);
    if (isPlace(result.position) && rivalFits) return "";
    return Format("places {0} and {1} among {2} cars", result.position, result.rivalPosition, cars);
}

// An unbroken streak raises its multiplier by less than one a second.
std::string CheckPoints(const RaceResult& result, const RaceLimits& limits) {
    // After t seconds the multiplier is below 1 + t, so taking its final value for the whole race
    // can only overestimate. A race of 60 s allows 300 * 60 * 61 = 1,098,000 points. Overtaking is
    // paid per opponent, and without opponents it and drafting must be zero.
    const double most = double{kMostPointsPerSecond} * result.finishTime * (1 + result.finishTime);
    const std::tuple<const char*, int32_t, double> skills[] = {
        {"overtake", result.overtakePoints, most * limits.opponents},
        {"draft", result.draftPoints, limits.opponents > 0 ? most : 0},
        {"drift", result.driftPoints, most},
        {"air time", result.airTimePoints, most}};
    for (const auto& [name, points, limit] : skills)
        if (points < 0 || points > limit)
            return Format("{0} {1} points, at most {2:F0}", points, name, limit);
    return "";
}

// Seconds or metres of a skill. A car that drifts doesn't fly.
std::string CheckSkills(const RaceResult& result, const RaceLimits& limits) {
    constexpr float kDetour = 1.5f;  // a slide to and fro is longer than the track
    const float seconds = result.finishTime + kClockSlack;
    // The smaller of two bounds: what the car could cover in the time, and the track's length with
    // the detour.
    const float metres = std::min(seconds * limits.topSpeed, limits.TrackMetres() * kDetour);
    const auto of = [](const std::optional<float>& value) { return value.value_or(0); };
    // Values that weren't reported count as 0. Drifting and flying share one bound, as they
    // exclude each other. The two entries with a minus sign catch negative times: -3 s turns into
    // 3, which is above 0. Without them a negative value could make room for too large a one in
    // the shared sum.
    const std::tuple<const char*, float, float> skills[] = {
        {"m of drifting", of(result.driftDistance), metres},
        {"m of drafting", of(result.draftDistance), limits.opponents > 0 ? metres : 0},
        {"m in the air", of(result.airtimeDistance), metres},
        {"s of drifting and flying", of(result.driftSeconds) + of(result.airtimeSeconds), seconds},
        {"s of drafting", of(result.draftSeconds), limits.opponents > 0 ? seconds : 0},
        {"s of drifting", -of(result.driftSeconds), 0},
        {"s in the air", -of(result.airtimeSeconds), 0},
        {"overtakes", of(result.numberOfOvertakes),
         seconds * static_cast<float>(limits.opponents) * kMostOvertakesPerSecond}};
    // Written as a negation so that NaN fails too; value > most would let it through.
    for (const auto& [name, value, most] : skills)
        if (!(value <= most)) return Format("{0:F1} {1}, at most {2:F1}", value, name, most);
    return "";
}

// The charge comes back once a lap.
std::string CheckBoosts(const RaceResult& result, const RaceLimits& limits) {
    const auto& lengths = result.boostDuration;
    // Three laps allow four boosts, or six with the super boost.
    const auto most = static_cast<size_t>(limits.laps + 1 + (limits.hasSuperBoost ? kMoreWithSuperBoost : 0));
    if (lengths.size() > most) return Format("{0} boosts, at most {1}", lengths.size(), most);
    const double sum = std::accumulate(lengths.begin(), lengths.end(), 0.0);
    // Each length is tested alone because a negative one would lower the sum and hide others that
    // are too long. The negated comparison also catches NaN.
    const bool isShort = std::ranges::any_of(lengths, [](float seconds) { return !(seconds >= 0); });
    return isShort || sum > result.finishTime + kClockSlack ? Format("{0:F1} s of boost", sum) : "";
}

std::string CheckUpgrades(const RaceResult& result, const RaceLimits& limits) {
    // The order must be that of CarUpgradeType, since the index is cast to it for the message and
    // also selects the entry of upgradePercent, which SetCar fills by the same cast.
    const float reported[] = {result.playerCarIntakeUpgradePercent,  result.playerCarExhaustUpgradePercent,
                              result.playerCarEngineUpgradePercent,  result.playerCarBoostUpgradePercent,
                              result.playerCarGearboxUpgradePercent, result.playerCarTyresUpgradePercent};
    // The margin is for rounding. Only too high a value is refused; a lower one passes.
    for (size_t part = 0; part < std::size(reported); ++part)
        if (reported[part] > limits.upgradePercent[part] + 0.01f)
            return Format("{0} upgraded to {1:F2}, the car's is at {2:F2}", static_cast<CarUpgradeType>(part),
                          reported[part], limits.upgradePercent[part]);
    return "";
}

}  // namespace

// Throws ContentError for a track without a row. A lap count of zero or less means the track's
// own. The car's part of the limits isn't set here.
RaceLimits::RaceLimits(const Tables& tables, const std::string& trackPrefab, int32_t laps, int32_t opponents)
    : opponents(opponents) {
    const auto& tracks = tables.Rows<TrackRow>("Tracks");
    const auto track = std::ranges::find(tracks, trackPrefab, &TrackRow::prefab);
    if (track == tracks.end()) throw ContentError("Tracks has no row " + trackPrefab);
    lapMetres = track->lapMetres;
    this->laps = laps > 0 ? laps : track->laps;
}

// For a car whose parts all stand at the same percentage. An intended 200 mph gives a bound of 200
// * 0.44704 * 2, about 179 m/s.
void RaceLimits::SetCar(const CarData& model, float percent) {
    topSpeed = model.IntendedTopSpeedMPH * kMetresPerSecondPerMPH * kBoostFactor;
    upgradePercent.fill(percent);
}

void RaceLimits::SetCar(const CarData& model, const UserCar& owned, DateTime start) {
    // Sets the top speed and puts all parts at 0, where they stay when there is no upgrade data
    // for the tier.
    SetCar(model, 0);
    const Shared<TierUpgradesData> upgrades = CarUpgradesDatabase::GetUpgradesData(model.Tier);
    for (size_t part = 0; upgrades && part < upgradePercent.size(); ++part) {
        const auto type = static_cast<CarUpgradeType>(part);
        const std::optional<DateTime>& done = owned.*owned.CompletionTimeOf(type);
        // The stored level already includes an upgrade that is still being fitted. At level 3, due
        // ten seconds after the start, the car raced with level 2; due within the slack of one
        // second, or with no completion time, it counts as 3.
        const bool wasFitted = !done || *done <= start.AddSeconds(kClockSlack);
        upgradePercent[part] =
            upgrades->GetUpgradePercent(owned.*owned.LevelOf(type) - (wasFitted ? 0 : 1), model.Stars);
    }
}

std::optional<Impossibility> WhyImpossible(const RaceResult& result, const RaceLimits& limits,
                                           double secondsSinceStart) {
    // All checks run while the array is built, so each must cope with results that another would
    // refuse. The order only decides which reason is given when several apply.
    const Impossibility checks[] = {
        {"The time doesn't fit the race", CheckTime(result, limits, secondsSinceStart)},
        {"The place doesn't fit the field", CheckPlaces(result, limits)},
        {"The points don't fit the race", CheckPoints(result, limits)},
        {"The skills don't fit the race", CheckSkills(result, limits)},
        {"The boosts don't fit the race", CheckBoosts(result, limits)},
        {"The upgrades don't fit the car", CheckUpgrades(result, limits)}};
    for (const Impossibility& check : checks)
        if (!check.detail.empty()) return check;
    return std::nullopt;
}

}  // namespace torvex::backend
