/*
 * Maps the live settings to their keys and turns raw values into answers for the game. The two
 * seasonal methods ask IsSeason first, which answers when the override is on and both dates are
 * set; otherwise the plain switch decides. Numbers that arrive as text go through WholeNumber. The
 * caller supplies the current time.
 */
#include "game/data/wire/live_config.h"

#include "core/time_text.h"
#include "game/data/events/live_event.h"

namespace torvex::game {

DESCRIBE(LiveConfigVars, Record) {
    KEYS("OffroadLadderEnabled", OffroadLadderEnabled, "ClubsEnabled", ClubsEnabled, "ItalyEasyMoneyEnabled",
         ItalyEasyMoneyEnabled, "ItalyLadderEnabled", ItalyLadderEnabled, "ChristmasHubEnabled",
         ChristmasHubEnabled, "CostPerFuel", CostPerFuel, "ClubsCohortLevel", ClubsCohortLevel, "TosDate",
         TosDate, "GoldOfferStartDate", GoldOfferStartDate, "GoldOfferEndDate", GoldOfferEndDate,
         "HalloweenAssetsEnabled", HalloweenAssetsEnabled, "ShowHubItalyCampaignButton",
         ShowHubItalyCampaignButton, "ShopDailyRewardPriority", ShopDailyRewardPriority,
         "HidePvgOpponentRaceTimeOnSelection", HidePvgOpponentRaceTimeOnSelection,
         "OverrideChristmasAssetsStatusUsingDates", OverrideChristmasAssetsStatusUsingDates,
         "ChristmasAssetsStartDate", ChristmasAssetsStartDate, "ChristmasAssetsEndDate",
         ChristmasAssetsEndDate, "OverrideHalloweenAssetsStatusUsingDates",
         OverrideHalloweenAssetsStatusUsingDates, "HalloweenAssetsStartDate", HalloweenAssetsStartDate,
         "HalloweenAssetsEndDate", HalloweenAssetsEndDate, "GoldSaleReschedulingEnabled",
         GoldSaleReschedulingEnabled, "GoldSalePeriods", GoldSalePeriods);
}
DESCRIBE(CarLiveData, Record) {
    KEYS("availableToBuyDates", availableToBuyDates, "onSaleDates", onSaleDates);
}
DESCRIBE(CarLiveData::SaleData, Record) { KEYS("startDate", startDate, "endDate", endDate); }

namespace {

// In the same days of every year; none when a date is missing.
std::optional<bool> IsSeason(bool goesByDate, DateTime now, DateTime start, DateTime end) {
    // No answer differs from false: nullopt hands the decision to the plain switch, whereas false
    // from the period keeps the season off even when that switch is on. A default DateTime counts
    // as a missing date.
    if (!goesByDate || start == DateTime() || end == DateTime()) return std::nullopt;
    return WithinPeriodIgnoringYear(now, start, end);
}

// Absent text and text that is no number both end as 0, so callers can't tell them from a real
// "0".
int32_t WholeNumber(const std::optional<std::string>& text) {
    return ParseWholeNumber(text.value_or("")).value_or(0);
}

}  // namespace

// Without usable dates the text switch decides through IsOn, so absent or empty text leaves the
// hub on.
bool LiveConfigVars::ChristmasHubEnabledBool(DateTime now) const {
    return IsSeason(OverrideChristmasAssetsStatusUsingDates, now, ChristmasAssetsStartDate,
                    ChristmasAssetsEndDate)
        .value_or(IsOn(ChristmasHubEnabled));
}
// The fallback is a bool that starts as false, so without dates or a switch these assets stay off,
// the opposite of the Christmas hub.
bool LiveConfigVars::HalloweenAssetsEnabledBool(DateTime now) const {
    return IsSeason(OverrideHalloweenAssetsStatusUsingDates, now, HalloweenAssetsStartDate,
                    HalloweenAssetsEndDate)
        .value_or(HalloweenAssetsEnabled);
}
int32_t LiveConfigVars::CostPerFuelInt() const { return WholeNumber(CostPerFuel); }
int32_t LiveConfigVars::ClubsCohortLevelInt() const { return WholeNumber(ClubsCohortLevel); }

}  // namespace torvex::game
