/*
 * Keeps the device's analytics counters in one JSON file, read into a record at load and written
 * out whole by Save. Each Add method and RegisterShown changes the record in memory first and then
 * saves it. Dated entries carry a day, month and year, which GetDateTime turns back into midnight
 * of that day. The sums over past days and the clean-up in CheckSavedData share one test of age,
 * IsWithin, so they agree on where a day falls out.
 */
#include "game/analytics/analytics_save_data.h"

#include <chrono>
#include <filesystem>

#include "core/files.h"
#include "core/json.h"
#include "core/number_text.h"
#include "core/time_text.h"
#include "engine/store/data_folder.h"
#include "game/base/analytics.h"
#include "game/base/game.h"

namespace torvex::game {
namespace {

using Registers = AnalyticsSaveData::Registers;

std::string FilePath() { return DataFolder() + Analytics::SaveDataFilePath; }

Register Today(float value) {
    using namespace std::chrono;
    // Rounding down to whole days drops the time, so all entries made on one server day carry the
    // same date and CountToday can match them.
    const year_month_day date{floor<days>(sys_seconds(seconds(ToUnixTimestamp(Game::ServerUtcDateTime()))))};
    return {int(unsigned(date.day())), int(unsigned(date.month())), int(date.year()), value};
}

bool IsWithin(const Register& entry, int days) {
    // Entries stand at midnight, so today counts as the first day. At 15:00 on 10 March with 7
    // days the bound is 15:00 on 3 March, which keeps 4 to 10 March. An impossible date gives an
    // empty optional, which compares below any time and is left out.
    return entry.GetDateTime() > Game::ServerUtcDateTime().AddSeconds(-days * SingleDay.TotalSeconds());
}

float SumPastDays(const Registers& entries, int days) {
    float sum = 0;
    for (const Register& entry : entries)
        if (IsWithin(entry, days)) sum += entry.Value;
    return sum;
}

void CountToday(Registers& entries) {
    const Register today = Today(1);
    const auto entry = std::ranges::find(entries, today.GetDateTime(), &Register::GetDateTime);
    if (entry == entries.end())
        entries.push_back(today);
    else
        ++entry->Value;
}

}  // namespace

DESCRIBE_VALUE(Register) {
    KEYS("Day", Day, "Month", Month, "Year", Year, "Value", Value, "LiveEventID", LiveEventID);
}
DESCRIBE_VALUE(OfferViews) { KEYS("OfferGUID", OfferGUID, "ViewCount", ViewCount); }
DESCRIBE(AnalyticsSaveData, Record) {
    KEYS("RacesCompletedLifetime", RacesCompletedLifetime, "RacesCompleted", RacesCompleted, "Spender",
         Spender, "SpendLifetimeFloat", SpendLifetimeFloat, "SpendFloat", SpendFloat, "SessionsLifetime",
         SessionsLifetime, "Sessions", Sessions, "OfferViews", OfferViews, "OffersPurchasedLifetime",
         OffersPurchasedLifetime);
    KEYS("PvELaddersShown", PvELaddersShown, "PvGEventsShown", PvGEventsShown, "SmashEventsShown",
         SmashEventsShown, "MilestoneEventsShown", MilestoneEventsShown, "PvGEventRacesStartedLifetime",
         PvGEventRacesStartedLifetime);
}

std::optional<DateTime> Register::GetDateTime() const {
    using namespace std::chrono;
    // Checked as plain integers first, because the chrono month and day types are too narrow to
    // hold every int.
    if (Year < 1 || Year > 9999 || Month < 1 || Month > 12 || Day < 1 || Day > 31) return std::nullopt;
    const year_month_day date{year(Year), month(unsigned(Month)), day(unsigned(Day))};
    // Catches days that pass the ranges but don't exist, such as 30 February.
    if (!date.ok()) return std::nullopt;
    return UnixEpoch + Duration(sys_days(date).time_since_epoch().count() * SingleDay.Ticks());
}

Shared<AnalyticsSaveData> AnalyticsSaveData::LoadDataFile() {
    const std::optional<std::string> text = ReadFile(FilePath());
    if (!text) return Make<AnalyticsSaveData>();
    try {
        const Shared<AnalyticsSaveData> saved = ParseJson<AnalyticsSaveData>(*text);
        // Only the lists that are summed by day are filtered. The lists of shown events are
        // searched by ID, so their dates don't matter here.
        for (Registers* entries : {&saved->RacesCompleted, &saved->Sessions, &saved->SpendFloat})
            std::erase_if(*entries, [](const Register& entry) { return !entry.GetDateTime(); });
        return saved;
    } catch (const torvex::Error& error) {
        Debug::LogException(error, "while reading {0}; it is kept as .damaged", FilePath());
        std::error_code ignored;
        // Moves the unreadable text out of the way before the next Save writes to the same path.
        // With the error code a failed rename doesn't throw, and the game still gets a new record.
        std::filesystem::rename(FilePath(), FilePath() + ".damaged", ignored);
        return Make<AnalyticsSaveData>();
    }
}

void AnalyticsSaveData::CheckSavedData() {
    constexpr int kDaysKept = 30;
    // The lists of shown events stay whole, so an event shown long ago still counts as shown.
    for (Registers* entries : {&RacesCompleted, &Sessions, &SpendFloat})
        std::erase_if(*entries, [](const Register& entry) { return !IsWithin(entry, kDaysKept); });
    Save();
}

void AnalyticsSaveData::Save() const { ReplaceFile(FilePath(), ToJson(*this)); }

void AnalyticsSaveData::AddSession() {
    CountToday(Sessions);
    ++SessionsLifetime;
    Save();
}

void AnalyticsSaveData::AddRaceCompleted() {
    CountToday(RacesCompleted);
    ++RacesCompletedLifetime;
    Save();
}

void AnalyticsSaveData::AddSpend(const std::string& price) {
    if (const std::optional<float> amount = TryParseNumber<float>(price)) {
        SpendFloat.push_back(Today(*amount));
        SpendLifetimeFloat += *amount;
    } else {
        Debug::LogError("AnalyticsSaveData:AddSpend - unable to parse spend amount from {0}", price);
    }
    // Set even when the price can't be parsed: the purchase still marks a spender, though no
    // amount is added.
    Spender = 1;
    Save();
}

int AnalyticsSaveData::SessionsPastDays(int days) const { return ToInt32(SumPastDays(Sessions, days)); }
int AnalyticsSaveData::RacesCompletedPastDays(int days) const {
    return ToInt32(SumPastDays(RacesCompleted, days));
}
float AnalyticsSaveData::SpendPastDays(int days) const { return SumPastDays(SpendFloat, days); }

void AnalyticsSaveData::AddOfferView(const Guid& offerId) {
    // A new entry starts with a ViewCount of 1, so the first view needs no increment.
    const auto views = std::ranges::find(OfferViews, offerId, &game::OfferViews::OfferGUID);
    if (views == OfferViews.end())
        OfferViews.push_back({offerId});
    else
        ++views->ViewCount;
    Save();
}

int AnalyticsSaveData::NumOfferViews(const Guid& offerId) const {
    const auto views = std::ranges::find(OfferViews, offerId, &game::OfferViews::OfferGUID);
    return views == OfferViews.end() ? 0 : views->ViewCount;
}

void AnalyticsSaveData::AddOfferPurchase() {
    ++OffersPurchasedLifetime;
    Save();
}

void AnalyticsSaveData::AddPvGEventRaceStarted() {
    ++PvGEventRacesStartedLifetime;
    Save();
}

bool AnalyticsSaveData::HasRegisteredShown(const Registers& shown, const Guid& eventId) {
    return std::ranges::find(shown, eventId, &Register::LiveEventID) != shown.end();
}

void AnalyticsSaveData::RegisterShown(Registers& shown, const Guid& eventId) {
    // Appends without looking for an earlier entry, so a caller that wants one per event asks
    // HasRegisteredShown first.
    shown.emplace_back(Today(1)).LiveEventID = eventId;
    Save();
}

}  // namespace torvex::game
