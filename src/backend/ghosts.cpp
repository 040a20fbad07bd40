/*
 * Stores the drives that players record, finds rivals among them and hands out the recordings.
 * StoreGhost writes a drive in two parts: the driver as JSON, which FindGhosts reads to choose
 * rivals, and the recording itself, which ServeGhost sends. The ghost's id joins them, as
 * FindGhosts puts it into the address that the game loads from. Recorded drives from the tables
 * serve as a measure of pace and can be fetched by id as well.
 */
#include "backend/ghosts.h"

#include "core/format.h"
#include "core/log.h"
#include "game/data/cars/car_rules.h"
#include "game/data/ghosts/ghost.h"

namespace torvex::backend {

using namespace game;

float PowerOf(const Shared<UserCar>& car) {
    return static_cast<float>(
        CarRules::CalculateUpgradedPP(CarModel(car->carId), CarRules::GetCurrentTotalUpgradeLevels(car)));
}

// Built from the host that this request was sent to, so it is made anew for each answer. Without a
// request or a host header it is empty, which IsSlowerThan takes as a rival without a recording.
std::string GhostUrl(Call& call, const Guid& ghostId) {
    const std::string host = call.http ? call.http->Header("host") : "";
    return host.empty() ? "" : "http://" + host + "/ghosts/" + ghostId.ToString();
}

namespace {

// Why the recording isn't of this race; empty when it is.
std::string FaultOf(const Ghost& ghost, const GhostRaceResult& result, const Guid& carId) {
    constexpr float kSlack = 0.5f;  // seconds
    const auto& samples = ghost.TransformSamples.Samples();
    // The stated duration and the last sample are checked separately, as a recording can break off
    // early. For a race of 92.0 s, a duration of 92.4 s passes, but a last sample at 91.2 s is
    // before 91.5 s and counts as a fault. No samples count as an end at 0.
    const float last = samples.empty() ? 0 : samples.back().Time;
    if (ghost.CarID != carId) return "it shows another car";
    if (std::abs(ghost.RaceDuration - result.finishTime) > kSlack)
        return Format("it lasts {0:F1} s, the race {1:F1} s", ghost.RaceDuration, result.finishTime);
    return last < result.finishTime - kSlack ? Format("it ends after {0:F1} s", last) : "";
}

// Only what the car has; anything else shows its factory look.
std::string Owned(const List<std::string>& looks, const std::string& key) {
    return looks.Contains(key) ? key : "";
}

}  // namespace

void StoreGhost(Call& call, const GhostRaceResult& result, const std::string& track) {
    constexpr int kKept = 5;  // of each player and track
    const Shared<UserCar> car = call.OwnedCar(result.userCarId);
    const Shared<Ghost> ghost = result.file.empty() ? nullptr : Ghost::DeserialiseFromBinary(result.file);
    if (!ghost) return;  // such as after a player was put back on the road
    if (const std::string fault = FaultOf(*ghost, result, car->carId); !fault.empty())
        return LogWarning("a recording of player " + call.player.id.ToString() + " is left out: " + fault);

    const auto driver = Make<PvGMatchmakeOpponent>();
    driver->ghostId = Guid::Random();
    driver->vantorId = call.player.id;
    driver->socialName = call.player.Name();
    driver->carId = car->carId;
    driver->pp = PowerOf(car);
    // The time of the result, not of the recording, which may differ by up to half a second. Later
    // rivals are measured against this one.
    driver->finishTime = result.finishTime;
    driver->bodyPaintKey = Owned(car->customisationsPaintBody, result.bodyPaintKey);
    driver->wheelColourKey = Owned(car->customisationsWheelColour, result.wheelColourKey);
    driver->caliperColourKey = Owned(car->customisationsCaliperColour, result.caliperColourKey);
    driver->decalKey = Owned(car->customisationsDecal, result.decalKey);
    driver->noDecal = result.noDecal;
    call.store.Do("INSERT INTO ghost (id, track, power, player, driver, drive) VALUES (?, ?, ?, ?, ?, ?)",
                  driver->ghostId, track, static_cast<double>(driver->pp), call.player.id, ToJson(*driver),
                  Blob{result.file});
    // Runs after the insert, so the new drive is among the five with the highest numbers, and a
    // sixth one pushes out the oldest.
    call.store.Do(
        "DELETE FROM ghost WHERE player = ? AND track = ? AND number NOT IN "
        "(SELECT number FROM ghost WHERE player = ? AND track = ? ORDER BY number DESC LIMIT ?)",
        call.player.id, track, call.player.id, track, kKept);
}

std::vector<Shared<PvGMatchmakeOpponent>> FindGhosts(Call& call, const std::string& track, int32_t tier,
                                                     float pp, size_t most) {
    constexpr double kFarthest = 0.25;                 // of the power
    constexpr float kFastest = 0.8f, kSlowest = 1.3f;  // times the recorded drive
    constexpr int kLookedAt = 100;
    // The yardstick for the pace, from the tables. It may be null, and then the pace counts as 1
    // and no drive is left out for its time.
    const RecordedDrive* usual =
        call.GetTables().Drives().Nearest(track, tier, pp * RecordedDrives::kMatchingPower);
    const double power = pp;
    std::vector<Shared<PvGMatchmakeOpponent>> found;
    const auto add = [&](const Row& row) {
        // The query goes on when enough are found, so the remaining rows are passed over here.
        if (found.size() == most) return;
        const auto rival = TryParseJson<PvGMatchmakeOpponent>(row.Text(0));
        if (!rival) return;
        const bool isKnown =
            std::ranges::any_of(found, [&](const auto& other) { return other->vantorId == rival->vantorId; });
        // If the usual drive takes 100 s, those from 80 s to 130 s are taken. Of each player only
        // the first fitting one counts, which is the nearest in power and, among equals, the
        // newest.
        const float pace = usual ? rival->finishTime / usual->seconds : 1;
        if (!isKnown && pace >= kFastest && pace <= kSlowest) found.push_back(rival);
    };
    // For a power of 400 this looks from 300 to 500. The limit is above what is asked for, as
    // unreadable, repeated and unsuitable drives drop out afterwards.
    call.store.Each(
        "SELECT driver FROM ghost WHERE track = ? AND power BETWEEN ? AND ? AND player <> ? "
        "ORDER BY abs(power - ?), number DESC LIMIT ?",
        add, track, power * (1 - kFarthest), power * (1 + kFarthest), call.player.id, power, kLookedAt);
    for (const Shared<PvGMatchmakeOpponent>& rival : found) {
        rival->ghostURL = GhostUrl(call, rival->ghostId);
        // The name may have changed since the drive. If the account is gone, the recorded name
        // stays.
        if (const auto owner = Player::Load(call.store, rival->vantorId)) {
            rival->socialName = owner->Name();
            rival->socialId = owner->SocialId(call.store);
        }
    }
    return found;
}

HttpReply ServeGhost(Store& store, const Tables& tables, const std::string& id) {
    HttpReply reply{200, "", "application/octet-stream"};
    const auto guid = Guid::Parse(id);
    if (const RecordedDrive* drive = guid ? tables.Drives().Find(*guid) : nullptr) {
        reply.body = drive->bytes;
        return reply;
    }
    // The test for a valid id has to come first, since the query reads *guid. A text that is no id
    // gets the same 404 as an unknown ghost.
    if (!guid ||
        !store.One(
            "SELECT drive FROM ghost WHERE id = ?", [&](const Row& row) { reply.body = row.Text(0); }, *guid))
        Refuse(404, "There is no such ghost");
    return reply;
}

}  // namespace torvex::backend
