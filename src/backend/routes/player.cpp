// The player's whole state at the start of a game, and the server's clock.
#include "backend/adverts.h"
#include "backend/economy.h"
#include "backend/entries.h"
#include "backend/offers.h"
#include "backend/player_club.h"
#include "backend/routes.h"
#include "backend/rules/live_data.h"
#include "backend/rules/live_events.h"
#include "backend/season.h"
#include "game/data/api/sync.h"
#include "game/data/wire/user_tier.h"

namespace torvex::backend {
namespace {

using namespace game;

// One record for each story, also for those that have not begun.
List<Shared<FTUEProgress>> Stories(Call& call) {
    const auto stories = List<Shared<FTUEProgress>>::New();
    // Goes through the enum's own description, so a new story appears here without a change. Saved
    // progress is found by the member's name, so renaming a member would lose it.
    for (const auto& [name, number] : DescribeEnum(FTUEStory{}).Members()) {
        // Zero stands for no story and gets no record.
        if (number == 0) continue;
        auto story = call.Item<FTUEProgress>(name);
        if (!story) {
            // This record only fills the response and isn't saved. It needs the player and the
            // story set, because nothing else tells the game which story it is.
            story = Make<FTUEProgress>();
            story->vantorId = call.player.id;
            story->ftueStory = static_cast<FTUEStory>(number);
        }
        stories.Add(story);
    }
    return stories;
}

void AddShop(Call& call, SyncResponse& response) {
    response.offers = OffersOf(call);
    // Uses the list just stored in the response, so offers and receipts match.
    response.offerReceipts = OfferReceiptsOf(call, response.offers);

    response.dailyGift = DailyGiftOf(call);
    // Which calendar applies depends on the number of gifts claimed, so dailyGift has to be filled
    // first.
    response.dailyGiftConfig = GiftCalendarOf(call.GetTables(), response.dailyGift->totalGiftsClaimed);
    response.resourceShopData = ResourceOfferOf(call);

    // Each kind of advert needs its progress here and its config below under the same key. The key
    // must also be the one that is counted when an advert is watched: RematchForAd uses "Rematch".
    response.rewardedAdFuel = AdProgressOf(call, "Fuel");
    response.rewardedAdGold = AdProgressOf(call, "Gold");
    response.rewardedAdCash = AdProgressOf(call, "Cash");
    response.rewardedAdPvGRematch = AdProgressOf(call, "PVGRematch");
    response.rewardedAdPvGTicket = AdProgressOf(call, "PVGTicket");
    response.rewardedAdRematch = AdProgressOf(call, "Rematch");
    response.rewardedAdFuelConfig = AdConfigOf(call, "Fuel");
    response.rewardedAdGoldConfig = AdConfigOf(call, "Gold");
    response.rewardedAdCashConfig = AdConfigOf(call, "Cash");
    response.rewardedAdPvGRematchConfig = AdConfigOf(call, "PVGRematch");
    response.rewardedAdPvGTicketConfig = AdConfigOf(call, "PVGTicket");
    response.rewardedAdRematchConfig = AdConfigOf(call, "Rematch");
}

// Shared by the full sync and the one for live data alone, so both fill these values alike. A
// response type needs all three fields under these names.
template <class Response>
void AddLiveData(Call& call, Response& response) {
    response.carLiveData = CarLiveDataOf(call.GetTables(), call.Now());
    response.configVars = LiveConfigOf(call.GetTables());
    response.clubsConfig = ClubsConfigOf(call.GetTables());
}

// Lists may be empty but not absent: the game would keep its old ones.
Shared<SyncResponse> Sync(Call& call) {
    // Fills one response from the player's saved items, the tables and the current events. The
    // parts that smaller requests also send come from the same helpers, so a later partial sync
    // agrees with this one.
    const auto response = Make<SyncResponse>();
    response->userCars = call.Items<UserCar>();
    response->fuel = call.FuelRecord();
    response->fuelRegenTime = static_cast<int32_t>(call.GetTables().Number("Fuel", "fuelRegenTime"));
    response->userTiers = call.Items<UserTier>();
    response->userAugments = call.Items<UserAugment>();
    response->userResources = call.Items<UserResource>();
    response->unequippedCustomisations = call.Items<UnequippedCustomisation>();
    response->ftueProgress = Stories(call);
    response->fusionCredits = call.Items<ManufacturerFusionCredits>();
    response->restoredFrom = call.player.data->restoredFrom;
    AddShop(call, *response);
    AddEvents(call, *response);
    response->pvgConfig = PvGConfigOf(call.GetTables());
    response->battlePass = PassOf(call);
    // The progress comes from the season record, while the pass itself and an ended one are looked
    // up separately.
    response->battlePassPlayerData = SeasonOf(call).progress;
    response->endedBattlePass = EndedPassOf(call);
    AddLiveData(call, *response);
    AddClub(call, *response);
    return response;
}

// The events part of Sync by itself, for a game that already has the rest.
Shared<SyncEventsResponse> SyncEvents(Call& call) {
    const auto response = Make<SyncEventsResponse>();
    AddEvents(call, *response);
    return response;
}

Shared<SyncLiveDataResponse> SyncLiveData(Call& call) {
    const auto response = Make<SyncLiveDataResponse>();
    AddLiveData(call, *response);
    return response;
}

// The tables are served under the same name by which the game has reached the backend.
Shared<AssetSyncResponse> AssetSync(Call& call) {
    const PublishedTables& published = call.GetPublishedTables();
    // The game names the version of the tables it holds in this header, and the published version
    // is compared with it.
    const bool isNewer = published.IsNewerThan(call.http->Header("vantor-hash-version"));
    // Built from the Host header, so the address works for whatever name or port the game used to
    // get here.
    const std::string folder = "http://" + call.http->Header("host") + "/tables/";
    const auto response = Make<AssetSyncResponse>();
    // An empty address tells the game to keep its table. The published version is read only when
    // it is newer, so both fields depend on the same test and change together.
    response->carDatabaseUrl = isNewer ? folder + *published.Version()->carHash : "";
    response->lootCratesDatabaseUrl = isNewer ? folder + *published.Version()->lootCratesHash : "";
    return response;
}

// Sets nothing of its own and reads nothing from the call; the plain response is the whole answer.
Shared<TimeSyncResponse> TimeSync(Call&) { return Make<TimeSyncResponse>(); }

Shared<TimeSyncResponse> MoveClock(Call& call, const MoveClockRequest& request) {
    // The shift is in seconds and is passed on as received, with no limit applied here.
    call.moveClock(request.seconds);
    return Make<TimeSyncResponse>();
}

Shared<TimeSyncResponse> ForceResponse(Call& call, const ForceResponseRequest& request) {
    // Passes on which path is to get the forced answer, and with what status, message and delay.
    // This request itself is still answered normally.
    call.forceAnswer(request.path, request.status, request.message, request.delay);
    return Make<TimeSyncResponse>();
}

}  // namespace

// No route here sets its own access or effect, so each keeps what Add gives it.
void AddPlayerRoutes(Routes& routes) {
    routes.Add(Api::Sync, &Sync);
    routes.Add(Api::SyncEvents, &SyncEvents);
    routes.Add(Api::SyncLiveData, &SyncLiveData);
    routes.Add(Api::TimeSync, &TimeSync);
    routes.Add(Api::AssetSync, &AssetSync);
    routes.Add(Api::DebugMoveClock, &MoveClock);
    routes.Add(Api::DebugForceResponse, &ForceResponse);
}

}  // namespace torvex::backend
