// Who wants a ghost race chooses between three rivals: recordings of other players, and simulated ones.
#include "backend/ghost_standings.h"
#include "backend/ghosts.h"
#include "backend/player_club.h"
#include "backend/routes.h"
#include "backend/rules/live_events.h"
#include "backend/rules/looks.h"
#include "backend/rules/simulated_players.h"

namespace torvex::backend {
namespace {

using namespace game;

// A simulated player of the bucket, in a car of that power, with the drive that comes nearest to it. Without one a
// computer drives for him.
Shared<PvGMatchmakeOpponent> Simulate(Call& call, const PvGEvent& event, const PvGLeaderboardEntry& player,
                                      float pp, const RecordedDrive* drive) {
    const auto rival = Make<PvGMatchmakeOpponent>();
    torvex::Random dice = DiceOf(player.vantorId);
    rival->vantorId = player.vantorId;
    rival->ghostId = Guid::Random();
    rival->socialName = player.socialName;
    rival->socialId = player.socialId;
    const Shared<CarData> car = SimulatedCar(event.carClass, event.tier, pp, dice);
    rival->carId = car->Guid;
    rival->pp = pp;
    rival->ghostURL = "";
    if (drive) {
        rival->ghostId = drive->id;
        rival->carId = drive->carId;
        rival->pp = drive->pp;
        rival->finishTime = drive->seconds;
        rival->ghostURL = GhostUrl(call, drive->id);
    }
    constexpr float kPaintedCars = 0.4f;  // of all
    if (dice.Chance(kPaintedCars))
        rival->bodyPaintKey = AnyPaint(*CarDatabase::GetByGUID(rival->carId), call.GetTables(), dice);
    return rival;
}

// About half of the track's recordings, so that others come up each time. The slowest car's is always there for who has
// just come into the tier, and as many as there are rivals.
std::vector<Guid> DrivesToLeaveOut(const std::vector<RecordedDrive>& recorded, size_t rivals,
                                   torvex::Random& dice) {
    std::vector<Guid> out;
    for (size_t i = 1; i < recorded.size() && out.size() + rivals < recorded.size(); ++i)
        if (dice.Chance(0.5f)) out.push_back(recorded[i].id);
    return out;
}

// Whose drive is raced may be in another bucket, and then has no place in the player's.
void SetStanding(Call& call, const PvGEvent& event, const GhostLeaderboard& standings,
                 PvGMatchmakeOpponent& rival) {
    const auto entry =
        std::ranges::find(standings, rival.vantorId, [](const auto& one) { return one->vantorId; });
    const bool isPlaced = entry != standings.end();
    rival.position = isPlaced ? static_cast<int32_t>(entry - standings.begin()) + 1 : 0;
    int64_t score = isPlaced ? (*entry)->eventScore : 0;
    if (!isPlaced)
        call.store.One(
            "SELECT trophies FROM entrant WHERE event = ? AND player = ?",
            [&](const Row& row) { score = row.Number(0); }, event.id, rival.vantorId);
    rival.trophies = rival.trophiesAtStart = static_cast<int32_t>(score);
}

Shared<PvGMatchmakeResponse> Matchmake(Call& call, const PvGMatchmakeRequest& request) {
    constexpr float kPowers[] = {0.95f, 1, 1.06f};  // of the player's car: easy, medium, hard
    constexpr int kTries = 100;
    const Shared<PvGEvent> event = RunningGhostEvent(call, request.eventId);
    GiveUpGhostRace(call);  // who chooses again
    const auto entry = GhostEntryOf(call, event->id);
    CheckCar(call, event->challenge, request.userCarId);
    PayForRace(call, *event->challenge, *event, *entry);

    const Shared<PvGConfig> config = PvGConfigOf(call.GetTables());
    const float power = PowerOf(call.OwnedCar(request.userCarId));
    const GhostLeaderboard standings = LeaderboardOf(call, *event, entry->bucketId);
    const std::string track = event->challenge->raceTrack.value_or("");
    const auto ghosts = FindGhosts(call, track, event->tier, power, std::size(kPowers));
    torvex::Random dice = call.Random("ghost rivals");
    const auto race = Make<OpenEventRace>();
    race->eventId = event->id;
    race->userCarId = request.userCarId;
    race->device = call.token->deviceId;
    race->opponents = List<Shared<PvGMatchmakeOpponent>>::New();
    const float recordedPower = power * RecordedDrives::kMatchingPower;
    const RecordedDrives& recorded = call.GetTables().Drives();
    std::vector<Guid> taken = DrivesToLeaveOut(recorded.Of(track, event->tier), std::size(kPowers), dice);
    for (size_t i = 0; i < std::size(kPowers); ++i) {
        Shared<PvGMatchmakeOpponent> rival = i < ghosts.size() ? ghosts[i] : nullptr;
        const RecordedDrive* drive = recorded.Nearest(track, event->tier, recordedPower * kPowers[i], taken);
        if (drive) taken.push_back(drive->id);
        for (int tries = 0; !rival; ++tries) {
            const auto& player = standings[dice.Index(standings.Count())];
            const bool isTaken = player->vantorId == call.player.id ||
                                 std::ranges::any_of(race->opponents, [&](const auto& other) {
                                     return other->vantorId == player->vantorId;
                                 });
            if (isTaken && standings.Count() >= 5) continue;
            // A real player's name belongs on his own drives. But there may be nobody else.
            if (tries < kTries && Player::Load(call.store, player->vantorId)) continue;
            rival = Simulate(call, *event, *player, power * kPowers[i], drive);
        }
        race->opponents.Add(rival);
    }
    // The faster one is worth more. Nobody knows how fast a computer will be, so that one is the easiest.
    std::ranges::stable_sort(race->opponents, std::greater(), [](const auto& rival) {
        return rival->finishTime > 0 ? rival->finishTime : std::numeric_limits<float>::max();
    });
    const int32_t stakes[][2] = {{config->easyOpponentWinTrophies, config->easyOpponentLoseTrophies},
                                 {config->mediumOpponentWinTrophies, config->mediumOpponentLoseTrophies},
                                 {config->hardOpponentWinTrophies, config->hardOpponentLoseTrophies}};
    for (int i = 0; i < race->opponents.Count(); ++i) {
        PvGMatchmakeOpponent& rival = *race->opponents[i];
        AddClubBeside(call, rival);
        rival.difficulty = static_cast<PvGOpponentDifficulty>(i);
        rival.playerTrophiesForWin = stakes[i][0];
        rival.playerTrophiesForLose = -stakes[i][1];
        rival.opponentTrophiesForWin = stakes[i][1];
        rival.opponentTrophiesForLose = -stakes[i][1];
        SetStanding(call, *event, standings, rival);
    }

    entry->challengeInProgress = true;
    entry->rematchToken = {};
    call.SaveItem(event->id, *entry);
    const auto response = Make<PvGMatchmakeResponse>();
    response->raceToken = OpenRaceOfKind(call, RaceKind::PvG, *race);
    response->opponents = race->opponents;
    response->fuel = call.FuelRecord();
    response->pvgEventPlayerData = entry;
    response->playerScore = power;
    return response;
}

}  // namespace

void AddGhostRivalRoutes(Routes& routes) { routes.Add(Api::PvGMatchmake, &Matchmake); }

}  // namespace torvex::backend
