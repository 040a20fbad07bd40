// One gift for each day on which the player comes. The calendars follow each other and then begin again; a missed day
// loses nothing.
#include "backend/economy.h"
#include "backend/routes.h"
#include "core/time_text.h"
#include "game/data/api/account.h"

namespace torvex::backend {

using namespace game;

namespace {

// One fixed key, so each player has a single gift state, which claiming, unlocking and reading all
// share.
constexpr const char* kState = "state";

// One day's gift. The order of the rows is the order of the days, and rows with the same calendar
// number are shown together.
struct GiftRow {
    REGISTERED_VALUE(GiftRow)
    int32_t calendar = 0;
    RewardType type = RewardType::Cash;
    std::string id;
    int32_t value = 0;
    bool isBigPrize = false;
};
DESCRIBE_VALUE(GiftRow) { MEMBER_KEYS(calendar, type, id, value, isBigPrize); }

// Takes off the time since midnight and adds a day: 15:30 on the 3rd gives 00:00 on the 4th.
// Exactly midnight gives the midnight after it, never the same moment.
DateTime NextMidnight(DateTime now) { return now - Duration(now.Ticks() % SingleDay.Ticks()) + SingleDay; }

// Wraps the prize as an additional reward item, so that GiveDrawn can hand it out like other drawn
// rewards.
Drawn GiftOf(const DailyRewardPrize& prize) {
    RaceEventReward::AdditionalRewardItem item;
    item.m_additionalRewardType = prize.type;
    item.m_additionalRewardAmount = prize.value;
    item.m_additionalRewardId = prize.prizeGUID();
    item.m_additionalRewardManufacturer = prize.prizeManufacturer();
    item.m_additionalRewardStringId = OrEmpty(prize.id);

    Drawn gift;
    gift.Add(item);
    return gift;
}

Shared<DailyGiftResponse> ClaimDailyGift(Call& call, const DailyGiftRequest& request) {
    const Shared<DailyReward> state = DailyGiftOf(call);
    // An empty date compares as earlier than any time, so a player who has never claimed, or whose
    // gift was unlocked, passes.
    call.Require(state->dateNextConsecutiveGiftAvailable <= call.Now(), "Today's gift has been claimed");

    const auto response = Make<DailyGiftResponse>();
    // Given before the count goes up, because nextGift belongs to the old count.
    response->prizes = call.GiveDrawn(GiftOf(*state->nextGift), CarReceivedSource::DailyGift, "daily gift",
                                      response->refunds);
    ++state->totalGiftsClaimed;
    state->dateNextGiftAvailable = state->dateNextConsecutiveGiftAvailable = NextMidnight(call.Now());
    call.SaveItem(kState, *state);

    // Read again after saving, so nextGift is now the one for the following day.
    response->dailyGift = DailyGiftOf(call);
    // Uses the raised count: after the last gift of a calendar the player already gets the next
    // calendar.
    if (request.getDailyGiftConfig)
        response->dailyGiftConfig = GiftCalendarOf(call.GetTables(), state->totalGiftsClaimed);
    return response;
}

Shared<DailyGiftStateResponse> DebugUnlockDailyGift(Call& call) {
    const auto response = Make<DailyGiftStateResponse>();
    const Shared<DailyReward> state = response->dailyGift = DailyGiftOf(call);
    // Only the dates are cleared. The count stays, so the same gift comes next.
    state->dateNextGiftAvailable = state->dateNextConsecutiveGiftAvailable = std::nullopt;
    call.SaveItem(kState, *state);
    return response;
}

}  // namespace

Shared<DailyRewardConfig> GiftCalendarOf(const Tables& tables, int32_t totalGiftsClaimed) {
    const std::vector<GiftRow>& rows = tables.Rows<GiftRow>("DailyGift");
    if (rows.empty()) throw ContentError("DailyGift has no rows");
    // The total never goes back; the remainder makes the calendars begin again after the last row.
    const size_t today = static_cast<size_t>(totalGiftsClaimed) % rows.size();

    const auto config = Make<DailyRewardConfig>();
    config->configStartDay = totalGiftsClaimed;
    config->consecutiveDays = List<Shared<DailyRewardPrize>>::New();
    for (size_t day = 0; day < rows.size(); ++day) {
        if (rows[day].calendar != rows[today].calendar) continue;
        // Moves the start back by one for each earlier day of the same calendar. Take three rows
        // of calendar 0, two of calendar 1 and 9 claimed gifts: today is row 4, one row of its
        // calendar comes before it, and the start day is 8.
        if (day < today) --config->configStartDay;
        const auto prize = Make<DailyRewardPrize>();
        prize->type = rows[day].type;
        prize->id = rows[day].id;
        prize->value = rows[day].value;
        prize->isBigPrize = rows[day].isBigPrize;
        config->consecutiveDays.Add(prize);
    }
    config->maxConsecutiveDays = config->consecutiveDays.Count();
    return config;
}

Shared<DailyReward> DailyGiftOf(Call& call) {
    const auto state = call.ItemOrNew<DailyReward>(kState);
    state->userId = call.player.id;
    // Worked out from the count on each read, so the gift follows the current table and not what
    // was saved.
    state->nextGift =
        GiftCalendarOf(call.GetTables(), state->totalGiftsClaimed)->GetCurrentPrize(state->totalGiftsClaimed);
    return state;
}

void AddDailyGiftRoutes(Routes& routes) {
    routes.Add(Api::ClaimDailyGift, &ClaimDailyGift);
    routes.Add(Api::DebugUnlockDailyGift, &DebugUnlockDailyGift);
}

}  // namespace torvex::backend
