// The player's whole state at the start of a game, and the server's clock.
#include "backend/adverts.h"
#include "backend/entries.h"
#include "backend/routes.h"
#include "game/data/wire/sync_response.h"

namespace torvex::backend {
namespace {

using game::FTUEProgress;
using game::FTUEStory;
using game::SyncResponse;
using game::TimeSyncResponse;

// One record for each story, also for those that have not begun.
List<Shared<FTUEProgress>> Stories(Call& call) {
    const auto stories = List<Shared<FTUEProgress>>::New();
    for (const auto& [name, number] : DescribeEnum(FTUEStory{}).Members()) {
        if (number == 0) continue;
        auto story = call.Item<FTUEProgress>("story", name);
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
    game::RewardType type = game::RewardType::Cash;
    std::string id;
    int32_t value = 0;
    bool isBigPrize = false;
};
DESCRIBE_VALUE(GiftRow) {
    KEYS("calendar", calendar, "day", day, "type", type, "id", id, "value", value, "isBigPrize", isBigPrize);
}

void AddShop(Call& call, SyncResponse& answer) {
    answer.offers = List<Shared<game::Offer>>::New();
    answer.offerReceipts = call.Items<game::OfferReceipt>("offer");
    answer.eventLinkedOfferHistory = List<Shared<game::EventLinkedOfferHistory>>::New();

    answer.dailyGiftConfig = Make<game::DailyRewardConfig>();
    answer.dailyGiftConfig->consecutiveDays = List<Shared<game::DailyRewardPrize>>::New();
    for (const GiftRow& row : call.GetTables().Rows<GiftRow>("DailyGift")) {
        if (row.calendar != 1) continue;
        const auto prize = Make<game::DailyRewardPrize>();
        prize->type = row.type;
        prize->id = row.id;
        prize->value = row.value;
        prize->isBigPrize = row.isBigPrize;
        answer.dailyGiftConfig->consecutiveDays.Add(prize);
    }
    answer.dailyGift = call.Item<game::DailyReward>("gift", "state");
    if (!answer.dailyGift) answer.dailyGift = Make<game::DailyReward>();
    answer.dailyGift->userId = call.player.id;
    answer.dailyGift->nextGift = answer.dailyGiftConfig->GetCurrentPrize(answer.dailyGift->totalGiftsClaimed);

    answer.rewardedAdFuel = AdProgressOf(call, "Fuel");
    answer.rewardedAdGold = AdProgressOf(call, "Gold");
    answer.rewardedAdCash = AdProgressOf(call, "Cash");
    answer.rewardedAdPvGRematch = AdProgressOf(call, "PVGRematch");
    answer.rewardedAdPvGTicket = AdProgressOf(call, "PVGTicket");
    answer.rewardedAdRematch = AdProgressOf(call, "Rematch");
    answer.rewardedAdFuelConfig = AdConfigOf(call, "Fuel");
    answer.rewardedAdGoldConfig = AdConfigOf(call, "Gold");
    answer.rewardedAdCashConfig = AdConfigOf(call, "Cash");
    answer.rewardedAdPvGRematchConfig = AdConfigOf(call, "PVGRematch");
    answer.rewardedAdPvGTicketConfig = AdConfigOf(call, "PVGTicket");
    answer.rewardedAdRematchConfig = AdConfigOf(call, "Rematch");
}

void AddLiveData(SyncResponse& answer) {
    answer.carLiveData = Make<game::CarLiveData>();
    answer.carLiveData->availableToBuyDates = Dictionary<Guid, DateTime>::New();
    answer.carLiveData->onSaleDates = Dictionary<Guid, Shared<game::CarLiveData::SaleData>>::New();
    answer.configVars = Make<game::LiveConfigVars>();
    answer.clubsConfig = Make<game::ClubsConfigObject>();
    answer.clubSeasonRewards = List<Shared<game::ClubSeasonReward>>::New();
}

// Lists may be empty but not absent: the game would keep its old ones.
Shared<SyncResponse> Sync(Call& call) {
    const auto answer = Make<SyncResponse>();
    answer->userCars = call.Items<game::UserCar>("car");
    answer->fuel = call.FuelRecord();
    answer->fuelRegenTime = static_cast<int32_t>(call.GetTables().Number("Fuel", "fuelRegenTime"));
    answer->userTiers = call.Items<game::UserTier>("tier");
    answer->userAugments = call.Items<game::UserAugment>("augment");
    answer->userResources = call.Items<game::UserResource>("resource");
    answer->unequippedCustomisations = call.Items<game::UnequippedCustomisation>("look");
    answer->ftueProgress = Stories(call);
    answer->fusionCredits = call.Items<game::ManufacturerFusionCredits>("credit");
    AddShop(call, *answer);
    AddEvents(call, *answer);
    AddLiveData(*answer);
    return answer;
}

// There are no newer tables than the built-in ones.
Shared<game::AssetSyncResponse> AssetSync(Call&) {
    const auto answer = Make<game::AssetSyncResponse>();
    answer->carDatabaseUrl = answer->lootCratesDatabaseUrl = "";
    return answer;
}

Shared<TimeSyncResponse> TimeSync(Call&) { return Make<TimeSyncResponse>(); }

struct ClockRequest : Record {
    REGISTERED(ClockRequest)
public:
    double seconds = 0;
};
DESCRIBE(ClockRequest, Record) { KEYS("seconds", seconds); }

Shared<TimeSyncResponse> MoveClock(Call& call, const ClockRequest& request) {
    call.moveClock(request.seconds);
    return Make<TimeSyncResponse>();
}

struct ForceAnswerRequest : Record {
    REGISTERED(ForceAnswerRequest)
public:
    std::string path, message;
    int32_t status = 200;
    double delay = 0;  // seconds
};
DESCRIBE(ForceAnswerRequest, Record) {
    KEYS("path", path, "status", status, "message", message, "delay", delay);
}

Shared<TimeSyncResponse> ForceAnswer(Call& call, const ForceAnswerRequest& request) {
    call.forceAnswer(request.path, request.status, request.message, request.delay);
    return Make<TimeSyncResponse>();
}

}  // namespace

void AddPlayerRoutes(Routes& routes) {
    routes.Get("api/game/sync", &Sync);
    routes.Get("api/user/timesync", &TimeSync);
    routes.Get("api/game/asset/sync", &AssetSync);
    routes.Post("debug/backend/clock", &MoveClock);
    routes.Post("debug/backend/answer", &ForceAnswer);
}

}  // namespace torvex::backend
