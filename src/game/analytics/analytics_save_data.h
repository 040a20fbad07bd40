// Counts that analytics reports and the backend doesn't send, kept on the device. Days are the server's, in UTC.
// Every change is written at once.
#pragma once

#include "core/registry.h"

namespace torvex::game {

struct Register {
    REGISTERED_VALUE(Register)
    int32_t Day = 0, Month = 0, Year = 0;
    float Value = 0;   // a count, or a price
    Guid LiveEventID;  // in the lists of shown events

    std::optional<DateTime> GetDateTime() const;  // midnight; none for an impossible date
};

struct OfferViews {
    REGISTERED_VALUE(OfferViews)
    Guid OfferGUID;
    int32_t ViewCount = 1;
};

struct AnalyticsSaveData : Record {
    REGISTERED(AnalyticsSaveData)
public:
    using Registers = std::vector<Register>;

    int32_t RacesCompletedLifetime = 0, SessionsLifetime = 0;
    Registers RacesCompleted, Sessions;  // one entry a day
    int32_t Spender = 0;                 // 1 after any purchase
    float SpendLifetimeFloat = 0;
    Registers SpendFloat;  // one entry a purchase, with its reference price
    std::vector<game::OfferViews> OfferViews;
    int32_t OffersPurchasedLifetime = 0, PvGEventRacesStartedLifetime = 0;
    Registers PvELaddersShown, PvGEventsShown, SmashEventsShown, MilestoneEventsShown;

    // A new record when there is no file. One that can't be read is put aside.
    static Shared<AnalyticsSaveData> LoadDataFile();
    void CheckSavedData();  // drops what is 30 days old
    void Save() const;

    void AddSession();
    void AddRaceCompleted();
    void AddSpend(const std::string& price);
    // Today and the days before it.
    int SessionsPastDays(int days) const;
    int RacesCompletedPastDays(int days) const;
    float SpendPastDays(int days) const;

    void AddOfferView(const Guid& offerId);
    int NumOfferViews(const Guid& offerId) const;
    void AddOfferPurchase();
    void AddPvGEventRaceStarted();

    // With one of the four lists of shown events.
    static bool HasRegisteredShown(const Registers& shown, const Guid& eventId);
    void RegisterShown(Registers& shown, const Guid& eventId);
};

}  // namespace torvex::game
