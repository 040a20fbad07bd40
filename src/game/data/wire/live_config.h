// What the backend can switch while the game is out: features, seasons, sales. Member names are the keys.
#pragma once

#include "game/data/enums.h"

namespace torvex::game {

struct LiveConfigVars : Record {
    REGISTERED(LiveConfigVars)
public:
    // ---- switches: on when absent, empty or "true"
    std::optional<std::string> OffroadLadderEnabled, ClubsEnabled, ItalyEasyMoneyEnabled, ItalyLadderEnabled,
        ChristmasHubEnabled;
    // ---- whole numbers
    std::optional<std::string> CostPerFuel;       // gold for a pip
    std::optional<std::string> ClubsCohortLevel;  // from which level on clubs are open

    std::optional<std::string> TosDate;  // of the present terms
    DateTime GoldOfferStartDate, GoldOfferEndDate;
    bool HalloweenAssetsEnabled = false, ShowHubItalyCampaignButton = false;
    int32_t ShopDailyRewardPriority = -1;  // -1: as the shop has it
    bool HidePvgOpponentRaceTimeOnSelection = false;

    // ---- seasons by date, which then count instead of the switches
    bool OverrideChristmasAssetsStatusUsingDates = false;
    DateTime ChristmasAssetsStartDate, ChristmasAssetsEndDate;
    bool OverrideHalloweenAssetsStatusUsingDates = false;
    DateTime HalloweenAssetsStartDate, HalloweenAssetsEndDate;
    bool GoldSaleReschedulingEnabled = false;
    std::optional<std::string> GoldSalePeriods;  // JSON

    bool OffroadLadderEnabledBool() const { return IsOn(OffroadLadderEnabled); }
    bool ClubsEnabledBool() const { return IsOn(ClubsEnabled); }
    bool ItalyEasyMoneyEnabledBool() const { return IsOn(ItalyEasyMoneyEnabled); }
    bool ItalyLadderEnabledBool() const { return IsOn(ItalyLadderEnabled); }
    bool ChristmasHubEnabledBool(DateTime now) const;
    bool HalloweenAssetsEnabledBool(DateTime now) const;
    int32_t CostPerFuelInt() const;  // 0 for what is no number
    int32_t ClubsCohortLevelInt() const;

private:
    static bool IsOn(const std::optional<std::string>& text) {
        return !text || text->empty() || *text == "true";
    }
};

struct CarLiveData : Record {
    REGISTERED(CarLiveData)
public:
    struct SaleData : Record {
        REGISTERED(SaleData)
    public:
        DateTime startDate, endDate;
    };

    Dictionary<Guid, DateTime> availableToBuyDates;
    Dictionary<Guid, Shared<SaleData>> onSaleDates;
};

}  // namespace torvex::game
