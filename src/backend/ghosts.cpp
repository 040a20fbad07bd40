#include "backend/ghosts.h"

#include "game/data/cars/car_rules.h"
#include "game/data/ghosts/ghost.h"

namespace torvex::backend {

using namespace game;

float PowerOf(const Shared<UserCar>& car) {
    return static_cast<float>(
        CarRules::CalculateUpgradedPP(CarModel(car->carId), CarRules::GetCurrentTotalUpgradeLevels(car)));
}

std::string GhostUrl(Call& call, const Guid& ghostId) {
    const std::string host = call.http ? call.http->Header("host") : "";
    return host.empty() ? "" : "http://" + host + "/ghosts/" + ghostId.ToString();
}

void StoreGhost(Call& call, const GhostRaceResult& result) {
    constexpr int kKept = 20;  // of each player and track
    const auto driver = Make<PvGMatchmakeOpponent>();
    driver->ghostId = Guid::Random();
    driver->vantorId = call.player.id;
    driver->socialName = call.player.Name();
    driver->socialId = "";
    const Shared<UserCar> car = call.OwnedCar(result.userCarId);
    driver->carId = car->carId;
    driver->pp = PowerOf(car);
    driver->finishTime = result.finishTime;
    driver->bodyPaintKey = result.bodyPaintKey;
    driver->wheelColourKey = result.wheelColourKey;
    driver->caliperColourKey = result.caliperColourKey;
    driver->decalKey = result.decalKey;
    driver->noDecal = result.noDecal;
    const bool isReadable = static_cast<bool>(Ghost::DeserialiseFromBinary(result.file));
    call.store.Do("INSERT INTO ghost (id, track, power, player, driver, drive) VALUES (?, ?, ?, ?, ?, ?)",
                  driver->ghostId, result.track, static_cast<double>(driver->pp), call.player.id,
                  ToJson(*driver), Blob{isReadable ? result.file : ""});
    call.store.Do(
        "DELETE FROM ghost WHERE player = ? AND track = ? AND number NOT IN "
        "(SELECT number FROM ghost WHERE player = ? AND track = ? ORDER BY number DESC LIMIT ?)",
        call.player.id, result.track, call.player.id, result.track, kKept);
}

std::vector<Shared<PvGMatchmakeOpponent>> FindGhosts(Call& call, const std::string& track, float pp,
                                                     int most) {
    constexpr double kFarthest = 0.25;  // of the power
    const double power = pp;
    std::vector<Shared<PvGMatchmakeOpponent>> found;
    call.store.Each(
        "SELECT driver, length(drive) FROM ghost WHERE track = ? AND power BETWEEN ? AND ? AND player <> ? "
        "GROUP BY player HAVING number = max(number) ORDER BY abs(power - ?), number DESC LIMIT ?",
        [&](const Row& row) {
            found.push_back(ParseJson<PvGMatchmakeOpponent>(row.Text(0)));
            if (row.Number(1) > 0) found.back()->ghostURL = GhostUrl(call, found.back()->ghostId);
        },
        track, power * (1 - kFarthest), power * (1 + kFarthest), call.player.id, power, most);
    return found;
}

HttpReply ServeGhost(Store& store, const Tables& tables, const std::string& id) {
    HttpReply reply{200, "", "application/octet-stream"};
    const auto guid = Guid::Parse(id);
    if (const RecordedDrive* drive = guid ? tables.Drives().Find(*guid) : nullptr) {
        reply.body = drive->bytes;
        return reply;
    }
    if (!guid ||
        !store.One(
            "SELECT drive FROM ghost WHERE id = ?", [&](const Row& row) { reply.body = row.Text(0); }, *guid))
        Refuse(404, "There is no such ghost");
    return reply;
}

}  // namespace torvex::backend
