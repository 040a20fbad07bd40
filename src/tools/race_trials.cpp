/*
 * Drives the races of a CSV file one after another, with a simulated thumb in the player's car,
 * and writes a row of figures for each. RaceTrials checks the names, then gives each trial a
 * payload, a track and a TrialRace, and waits for the player to finish or for its patience to end.
 * TrialRace bends the race to the trial and records on each tick how far every car has come. The
 * free functions turn those records into figures afterwards; they rely on seconds and the lists in
 * metres growing together, so that one index means the same frame in all.
 */
#include "tools/race_trials.h"

#include <cstdio>

#include "core/files.h"
#include "core/list.h"
#include "engine/app/app.h"
#include "engine/app/arguments.h"
#include "engine/object/lifecycle.h"
#include "game/base/database_asset_manager.h"
#include "game/base/game.h"
#include "game/cars/car_controller.h"
#include "game/cars/car_inputs_ai.h"
#include "game/race/race_difficulty.h"
#include "game/tracks/track_data.h"
#include "tools/quit_on_error.h"
#include "tools/thumb_inputs.h"

namespace torvex::game {

DESCRIBE_VALUE(RaceTrial) {
    KEYS("racename", racename, "modelname", modelname, "upgrades", upgrades, "opponentupgrademin",
         opponentupgrademin, "opponentupgrademax", opponentupgrademax, "opponentgridspacing",
         opponentgridspacing, "seed", seed, "reactiontime", reactiontime, "tolerance", tolerance, "boosts",
         boosts, "opponents", opponents, "place", place, "laps", laps);
}

// A race of the map in a lent car. It ends without a result.
class TrialRace : public RaceController {
    REGISTERED(TrialRace)
public:
    RaceTrial trial;
    std::vector<float> seconds;              // of each frame
    std::vector<std::vector<float>> metres;  // that each car had come by then, the player last
    int tippings = 0;                        // how often the player's car lay on its side or roof
    int putBack = 0;                         // opponents that had left the road

    void SetupRaceEvent() override {
        RaceController::SetupRaceEvent();
        WillBroadcastAnalytics = false;
        // The settings go into a copy, so that a race that occurs in several rows doesn't carry
        // one trial's values into the next.
        RaceEvent = RaceEvent.Clone();
        const Shared<CarData> car = CarDatabase::GetByModel(trial.modelname);
        RaceEvent->PlayerCarVariant = car->BaseVariantName;
        RaceEvent->PlayerCarVariantDataGuid = car->Guid;
        RaceEvent->PlayerUpgradePercent = trial.upgrades;
        RaceEvent->OpponentUpgradeMin = trial.opponentupgrademin;
        RaceEvent->OpponentUpgradeMax = trial.opponentupgrademax;
        RaceEvent->OpponentGridSpacing = trial.opponentgridspacing;
        if (trial.seed != 0) RaceEvent->OpponentSeed = trial.seed;
        if (!trial.opponents.empty()) MeetOpponentsOfLadder();
    }
    // They have the places on the grid that the ladder gives them.
    void MeetOpponentsOfLadder() {
        constexpr int32_t kFirstSlot = 2;
        const auto models = List<std::string>::New(), looks = List<std::string>::New();
        RaceEvent->OpponentGridSlotsInUse = List<int32_t>::New();
        for (const std::string& model : Split(trial.opponents, ';')) {
            models.Add(model);
            looks.Add(CarDatabase::GetByModel(model)->BaseVariantName);
            // The count already includes the model just added, so the first opponent gets slot 2 +
            // 1 - 1 = 2, the second slot 3, and so on.
            RaceEvent->OpponentGridSlotsInUse.Add(kFirstSlot + models.Count() - 1);
        }
        RaceEvent->OpponentCarModels = models;
        RaceEvent->OpponentCarVariants = looks;
        RaceEvent->OpponentCarParams = List<std::string>::New();
        RaceEvent->NumOpponentCarVariantsInUse = models.Count();
        // The trial's place and laps take effect only here. Without opponents of its own, a trial
        // keeps the win condition and the laps of the race.
        RaceEvent->WinCondition =
            Make<RaceEventWinCondition>(RaceEventWinConditionType::Position, trial.place);
        RaceEvent->LapCount = trial.laps;
    }
    void CreateCars(int playerLod, int rivalLod, int opponentLod) override {
        RaceController::CreateCars(playerLod, rivalLod, opponentLod);
        // The base class has to make the cars before their inputs can be swapped. The AI driver
        // goes at once, so that it doesn't steer alongside the thumb.
        DestroyNow(PlayerCar->Find<CarInputsAI>());
        const Ref<ThumbInputs> player = PlayerCar->GetNode()->Add<ThumbInputs>();
        player->thumb = Thumb(trial.reactiontime, trial.tolerance);
        player->boosts = trial.boosts;
        // One list more than there are opponents: the last is the player's, and RaceTick and
        // Company count on that.
        metres.resize(OpponentCars.size() + 1);
        m_isPutBack.resize(OpponentCars.size());
    }
    void RaceTick(float raceTime, float) override {
        seconds.push_back(raceTime);
        for (size_t i = 0; i < metres.size(); ++i) {
            const CarController& car = i < OpponentCars.size() ? *OpponentCars[i] : *PlayerCar;
            metres[i].push_back(car.SplineTracker->CurrentLapSplineDistance());
            if (i == OpponentCars.size()) continue;
            const bool isPutBack = car.RaceState == CarController::eRaceState::RestartingPosition;
            // Counts the change, not the frames: an opponent who spends 40 frames restarting adds
            // one.
            putBack += isPutBack && !m_isPutBack[i];
            m_isPutBack[i] = isPutBack;
        }
        // For a unit vector this is the cosine of the tilt, so the car counts as over beyond about
        // 73 degrees from upright. At 80 degrees it is 0.17. As above, only the moment of tipping
        // is counted.
        const bool isOver = PlayerCar->GetNode()->Up().y < 0.3f;
        tippings += isOver && !m_isOver;
        m_isOver = isOver;
    }
    // Empty so that the scene stays: Drive still reads the cars after the finish and then clears
    // them away itself.
    void PerformRaceEndedSceneChange() override {}

private:
    bool m_isOver = false;
    std::vector<bool> m_isPutBack;
};
DESCRIBE(TrialRace, RaceController) {}

namespace {

constexpr double kPatience = 500;  // seconds for a race

// The share of the race after which the player was ahead of that opponent for good; 9 when he never was.
float PassedAt(const std::vector<float>& player, const std::vector<float>& opponent) {
    // Walks back from the last frame while the player leads; a tie ends the walk. With the player
    // at 0, 10, 30, 60, 100 and the opponent at 5, 15, 25, 50, 90 it stops at i = 2, which gives
    // 30 / 100 = 0.3. A player who isn't ahead in the last frame gets 9, one who led throughout 0.
    size_t i = player.size();
    while (i > 0 && player[i - 1] > opponent[i - 1]) --i;
    if (i == player.size()) return 9;
    return (player[i] - player.front()) / (player.back() - player.front());
}

// When a car had come that far; none when it didn't.
std::optional<float> SecondsTo(float distance, const std::vector<float>& car,
                               const std::vector<float>& seconds) {
    // The first frame at or beyond the distance counts, without interpolation, so the time can be
    // late by up to a frame.
    const auto there = std::ranges::find_if(car, [=](float metres) { return metres >= distance; });
    if (there == car.end()) return std::nullopt;
    return seconds[static_cast<size_t>(there - car.begin())];
}

// How often the second car got a length ahead of the first, after it had been as far behind.
int TimesPassed(const std::vector<float>& first, const std::vector<float>& second) {
    constexpr float kLength = 5;
    int times = 0;
    bool wasBehind = false;
    for (size_t i = 0; i < first.size(); ++i) {
        // The two thresholds keep cars that run side by side from counting again and again. With
        // the first car at 100, the second has to drop below 95 and then exceed 105 to count once;
        // the exchange clears the flag, so it must fall below 95 again before it can count anew.
        if (second[i] < first[i] - kLength) wasBehind = true;
        if (second[i] > first[i] + kLength) times += std::exchange(wasBehind, false);
    }
    return times;
}

// How much of a fight the race was, for the row of results.
std::string Company(const std::vector<std::vector<float>>& metres) {
    constexpr float kSight = 150;  // metres
    const std::vector<float>& player = metres.back();
    const size_t rivals = metres.size() - 1;
    int overtakes = 0, lostPlaces = 0;
    std::vector<bool> hasCompany(player.size());  // in each frame: a car ahead is in sight
    for (size_t i = 0; i < rivals; ++i) {
        // Both orders of a pair are visited, as TimesPassed counts only what the second car gains
        // on the first. Overtaking by the player isn't part of the sum.
        for (size_t k = 0; k < rivals; ++k)
            if (k != i) overtakes += TimesPassed(metres[i], metres[k]);
        lostPlaces += TimesPassed(player, metres[i]);
        for (size_t frame = 0; frame < player.size(); ++frame) {
            const float ahead = metres[i][frame] - player[frame];
            if (ahead > 0 && ahead < kSight) hasCompany[frame] = true;
        }
    }
    // minmax returns the smallest first, hence last before first. The player is among them, and
    // the field's length is taken in the final frame.
    const auto [last, first] =
        std::ranges::minmax(metres, {}, [](const std::vector<float>& car) { return car.back(); });
    return Format(
        "{0},{1},{2:F2},{3:F0}", overtakes, lostPlaces,
        static_cast<float>(std::ranges::count(hasCompany, true)) / static_cast<float>(player.size()),
        first.back() - last.back());
}

// The PP of the player's car on the race's track.
float PPOf(const RaceTrial& trial, const RaceEventData& race) {
    const Shared<CarData> car = CarDatabase::GetByModel(trial.modelname);
    const Shared<TierUpgradesData> tier = CarUpgradesDatabase::GetUpgradesData(car->Tier);
    const CarTrackData* curve = EventDifficultiesAsset::Get()->CarTrackDataForCarData(*car, race.TrackPrefab);
    if (!curve || !tier) return 0;
    // The number of upgrades that fill every type to its top level. If there were 4 types with 6
    // levels each, that would be 4 * 5 = 20, and a share of 0.5 would stand for 10 upgrades.
    const auto most = static_cast<float>(CarRules::kNumCarUpgradeTypes * (tier->NumLevels(car->Stars) - 1));
    return CarRules::CalculatePPForTrack(*curve, ToInt32(std::round(trial.upgrades * most)), 0);
}

// Opponents of live ladders have drivers of their own.
Shared<RaceEventPayload> AsRung(const RaceEventPayload& race, const CarData& car) {
    const auto rung = Make<RaceEventPayload>(race.CarClass(), car.Tier, RaceEventType::LiveLadder,
                                             MapSlotIndex::None, Guid(), race.TierEvent(), 0,
                                             RaceEventOpenContext::WorldMap, false);
    rung->RaceEventIndex = race.RaceEventIndex;
    return rung;
}

}  // namespace

DESCRIBE(RaceTrials, Component) {}

void RaceTrials::OnStart() {
    GetNode()->KeepAcrossScenes();
    Game::Create();
    DatabaseAssetManager::Initialise();
    Start(QuitOnError(DriveAll(Arguments::Text("trials"))));
}

Routine RaceTrials::DriveAll(std::string file) {
    const std::optional<std::string> sheet = ReadFile(file);
    if (!sheet) throw ContentError("--trials names no file: \"" + file + "\"");
    const std::vector<RaceTrial> trials = ReadCsv<RaceTrial>(*sheet, file);
    // Every row is checked before the first race, so a wrong name further down shows at once and
    // not after the races above it.
    for (const RaceTrial& trial : trials) {
        if (!RaceEventsDatabase::GetRaceEventByName(trial.racename))
            throw ContentError(file + ": no race is called " + trial.racename);
        if (!CarDatabase::GetByModel(trial.modelname))
            throw ContentError(file + ": no car is called " + trial.modelname);
    }
    // The order has to match the row that Drive formats. Company fills four of these columns, from
    // overtakes to field, through a single placeholder.
    m_results =
        "racename,won,place,playerseconds,rivalseconds,gap,passed,tippings,strength,difficulty,overtakes,"
        "lostplaces,insight,field,putback,drifted,drafted,flown\n";
    for (const RaceTrial& trial : trials) co_await Drive(trial);
    // Nothing is written until the last race is done: "a.csv" then gets "a.csv.driven" beside it.
    // A failed write turns into exit code 1.
    App::Quit(ReplaceFile(file + ".driven", m_results) ? 0 : 1);
}

Routine RaceTrials::Drive(RaceTrial trial) {
    const Shared<RaceEventPayload> payload = RaceEventPayload::ForRace(trial.racename);
    RaceController::SetRaceEventPayload(
        trial.opponents.empty() ? payload : AsRung(*payload, *CarDatabase::GetByModel(trial.modelname)));
    const Ref<TrackData> track =
        InstantiateAs<TrackData>(RaceController::RaceEventPayload()->RaceEvent()->TrackPrefab);
    const Ref<TrialRace> race = Node::Make("Race")->Add<TrialRace>();
    // SetupRaceEvent and CreateCars read the trial, so it has to be in place before the race gets
    // its track.
    race->trial = trial;
    race->SetTrack(*track);

    const double start = Clock::Time();
    // A race that outlasts the patience still gets its row, with a place that isn't above zero.
    co_await Until([=] { return race->RacePlayerFinishPosition > 0 || Clock::Time() - start > kPatience; });
    const std::vector<float>& player = race->metres.back();
    std::string passed, gap;  // to the rival after three quarters of the way; positive when the player leads
    // Stays 0 when no opponent is the rival. A rival who hasn't finished gets an estimate: if the
    // player finished at 90 s and the rival is 60 m behind at 30 m/s, it is 92 s. The floor of 5
    // m/s keeps a standing rival from causing a division by zero.
    float rivalSeconds = 0;
    for (size_t i = 0; i < race->OpponentCars.size(); ++i) {
        const std::vector<float>& opponent = race->metres[i];
        passed += Format("{0}{1:F2}", i > 0 ? ";" : "", PassedAt(player, opponent));
        if (race->OpponentCars[i] != race->RivalAICar) continue;
        // Records that run from -20 to 2980 put this point at 2230. If either car never got there,
        // the gap stays blank.
        const float there = std::lerp(player.front(), player.back(), 0.75f);
        const auto theirs = SecondsTo(there, opponent, race->seconds),
                   ours = SecondsTo(there, player, race->seconds);
        if (theirs && ours) gap = Format("{0:F2}", *theirs - *ours);
        // Who comes in behind the player finds him braking in his way, so his time would say little.
        rivalSeconds = race->RivalAICar->FinishTime > 0
                           ? race->RivalAICar->FinishTime
                           : race->PlayerCar->FinishTime + (player.back() - opponent.back()) /
                                                               std::max(race->RivalAICar->SpeedMS, 5.0f);
    }
    const EventDifficultiesAsset& table = *EventDifficultiesAsset::Get();
    const float pp = PPOf(trial, *race->RaceEvent);
    // The strength is the player's PP over the race's own, and 1 where the table has no entry for
    // the race, as pp is then divided by itself.
    m_results += Format(
        "{0},{1},{2},{3:F2},{4:F2},{5},{6},{7},{8:F3},{9},{10},{11},{12:F0},{13:F0},{14:F2}\n",
        trial.racename, race->RaceWon ? 1 : 0, race->RacePlayerFinishPosition, race->PlayerCar->FinishTime,
        rivalSeconds, gap, passed, race->tippings,
        pp / table.TryGetEventPPData(race->RaceEvent->ID).value_or(pp),
        AlwaysCountsAsEasy(*RaceController::RaceEventPayload())
            ? kEasyDifficulty
            : table.CalculateRaceEventDifficultyIndex(*race->RaceEvent, pp, false),
        Company(race->metres), race->putBack, race->DriftingDistance, race->DraftingDistance, race->AirTime);
    // The race and its cars go here, so every figure has to be taken before.
    Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
    RaceController::SetRaceEventPayload(nullptr);
}

}  // namespace torvex::game
