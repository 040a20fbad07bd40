// The player's whole state at the start of a game, and the server's clock.
#include "backend/adverts.h"
#include "backend/entries.h"
#include "backend/routes.h"
#include "game/data/api/sync.h"
#include "game/data/wire/user_tier.h"

namespace torvex::backend {
namespace {

using namespace game;

// One record for each story, also for those that have not begun.
List<Shared<FTUEProgress>> Stories(Call& call) {
    const auto stories = List<Shared<FTUEProgress>>::New();
    for (const auto& [name, number] : DescribeEnum(FTUEStory{}).Members()) {
        if (number == 0) continue;
        auto story = call.Item<FTUEProgress>(name);
        if (!story) {
            story = Make<FTUEProgress>();
            story->vantorId = call.player.id;
            story->ftueStory = static_cast<FTUEStory>(number);
        }
        stories.Add(story);
    }
    return stories;
}

struct GiftRow {
    REGISTERED_VALUE(GiftRow)
    int32_t calendar = 0, day = 0;
    RewardType type = RewardType::Cash;
    std::string id;
    int32_t value = 0;
    bool isBigPrize = false;
};
DESCRIBE_VALUE(GiftRow) {
    KEYS("calendar", calendar, "day", day, "type", type, "id", id, "value", value, "isBigPrize", isBigPrize);
}

void AddShop(Call& call, SyncResponse& response) {
    response.offers = List<Shared<Offer>>::New();
    response.offerReceipts = call.Items<OfferReceipt>();
    response.eventLinkedOfferHistory = List<Shared<EventLinkedOfferHistory>>::New();

    response.dailyGiftConfig = Make<DailyRewardConfig>();
    response.dailyGiftConfig->consecutiveDays = List<Shared<DailyRewardPrize>>::New();
    for (const GiftRow& row : call.GetTables().Rows<GiftRow>("DailyGift")) {
        if (row.calendar != 1) continue;
        const auto prize = Make<DailyRewardPrize>();
        prize->type = row.type;
        prize->id = row.id;
        prize->value = row.value;
        prize->isBigPrize = row.isBigPrize;
        response.dailyGiftConfig->consecutiveDays.Add(prize);
    }
    response.dailyGift = call.Item<DailyReward>("state");
    if (!response.dailyGift) response.dailyGift = Make<DailyReward>();
    response.dailyGift->userId = call.player.id;
    response.dailyGift->nextGift =
        response.dailyGiftConfig->GetCurrentPrize(response.dailyGift->totalGiftsClaimed);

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

void AddLiveData(SyncResponse& response) {
    response.carLiveData = Make<CarLiveData>();
    response.carLiveData->availableToBuyDates = Dictionary<Guid, DateTime>::New();
    response.carLiveData->onSaleDates = Dictionary<Guid, Shared<CarLiveData::SaleData>>::New();
    response.configVars = Make<LiveConfigVars>();
    response.clubsConfig = Make<ClubsConfigObject>();
    response.clubSeasonRewards = List<Shared<ClubSeasonReward>>::New();
}

// Lists may be empty but not absent: the game would keep its old ones.
Shared<SyncResponse> Sync(Call& call) {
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
    AddShop(call, *response);
    AddEvents(call, *response);
    AddLiveData(*response);
    return response;
}

// There are no newer tables than the built-in ones.
Shared<AssetSyncResponse> AssetSync(Call&) {
    const auto response = Make<AssetSyncResponse>();
    response->carDatabaseUrl = response->lootCratesDatabaseUrl = "";
    return response;
}

Shared<TimeSyncResponse> TimeSync(Call&) { return Make<TimeSyncResponse>(); }

Shared<TimeSyncResponse> MoveClock(Call& call, const MoveClockRequest& request) {
    call.moveClock(request.seconds);
    return Make<TimeSyncResponse>();
}

Shared<TimeSyncResponse> ForceResponse(Call& call, const ForceResponseRequest& request) {
    call.forceAnswer(request.path, request.status, request.message, request.delay);
    return Make<TimeSyncResponse>();
}

}  // namespace

void AddPlayerRoutes(Routes& routes) {
    routes.Add(Api::Sync, &Sync);
    routes.Add(Api::TimeSync, &TimeSync);
    routes.Add(Api::AssetSync, &AssetSync);
    routes.Add(Api::DebugMoveClock, &MoveClock);
    routes.Add(Api::DebugForceResponse, &ForceResponse);
}

}  // namespace torvex::backend
