// What the event builders share: how values are written, and blocks of keys that describe the player, the device, a
// car or prizes. A block replaces the value of a key that is there, and keeps its place.
#pragma once

#include "game/analytics/analytics_save_data.h"
#include "game/base/analytics.h"

namespace torvex::game {
struct TorvexRacingUserAppProfile;
}

namespace torvex::game::analytics {

using Payload = Analytics::Payload;

// ---- values
template <class T>
std::string Text(const T& value) {
    return Format("{0}", value);
}
std::string FormatFloat(int decimalPlaces, float value);
inline const char* YesNo(bool flag) { return flag ? Analytics::Yes : Analytics::No; }
inline std::string OrNone(const std::string& text) { return text.empty() ? Analytics::None : text; }
std::string GUIDToString(const Guid& id);                // "None" for the empty one
int TotalDaysSince(DateTime date, DateTime serverDate);  // whole days, not below 0
std::string IAPCost(const std::string& productId);       // the reference price; "0" for an unknown product
std::string Minutes(Duration time);                      // whole ones, rounded down
void SetAll(Payload& payload, const Payload& entries);

// ---- a catalogue car; "None", "0" or "NO" without one
using CarModel = Shared<CarData>;
std::string CarDataID(const CarModel& car);
std::string CarDataModel(const CarModel& car);
std::string CarDataManufacturer(const CarModel& car);
std::string CarDataTier(const CarModel& car);
std::string CarDataClass(const CarModel& car);
std::string CarDataStars(const CarModel& car);
std::string CarDataCashCost(const CarModel& car);
std::string CarDataGoldCost(const CarModel& car);
std::string CarDataIAPCost(const CarModel& car);
std::string CarDataCrateExclusive(const CarModel& car);
std::string CarDataEventExclusive(const CarModel& car);
std::string CarDataSkipFusionGoldCost(const CarModel& car);
std::string CarDataFusionSkipTime(const CarModel& car);

// ---- the player and the race
Shared<TorvexRacingUserAppProfile> Profile();  // none before the first response
CarModel SelectedCarData();
std::string TrophiesRank(int trophies);  // the name of the band that they reach
int FusionCredits(Manufacturer maker);
std::string CurrentFuel();
std::string CurrentMaxTier();
std::string CurrentCampaignTier();
std::string ControlType();
std::string ControlSensitivity();
std::string RaceCameraView();
void AddRaceIdentityPayload(Payload& payload);  // "RaceID", "RaceName", "RaceTier", "RaceCarClass"

// ---- blocks
void AddDefaultPayload(Payload& payload);  // fuel and balances
void AddInstallAndLoginPayload(Payload& payload);
void AddSystemSpecsPayload(Payload& payload);
void AddMemoryPressurePayload(Payload& payload, float processMegabytes);
void AddCarDataPayload(Payload& payload, const Shared<UserCar>& userCar);  // nothing for an unknown car
void AddCarDataPayload(Payload& payload);                                  // the selected one
void AddCarSlotsPayload(Payload& payload);
// "Club.Name", "Club.Player.Points" and so on; "None" throughout for a player without a club.
void AddClubPayload(Payload& payload, const char* idKey = "Club.ID");
void AddFusionCreditsPayload(Payload& payload);
// "Item1ID", "Item1Type", "Item1Name", "Item1Amount" and so on; resources over the limit count apart, as "Refund".
void AddPrizeItemsPayload(Payload& payload, const Shared<Prizes>& prizes, const Shared<Refunds>& refunds,
                          const std::string& prefix);

// Reports an event as seen by the player, once for each event and installation. The list is one of those of shown events.
// Not before the user update.
void ReportShown(AnalyticsSaveData::Registers AnalyticsSaveData::*shownEvents, const Guid& eventId,
                 const char* eventName, const std::function<void(Payload&)>& fill);

}  // namespace torvex::game::analytics
