#include "game/analytics/analytics.h"

#include "core/debug.h"
#include "engine/store/data_folder.h"
#include "platform/device/vantor_system.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {

void Analytics::LogEvent(const std::string& name, const Payload& payload) {
    std::string line = "Analytics: " + name;
    for (const auto& [key, text] : payload) line += " " + key + "=" + text;
    Debug::Log("{0}", line);
    Logged(name, payload);
}

void Analytics::FuelOut::Error(int fuel, int cost) {
    LogEvent("FuelOut.Error", {{"Fuel", std::to_string(fuel)}, {"Cost", std::to_string(cost)}});
}

void Analytics::ForceUpdate::TryLogCachedPopupEvent() {
    constexpr const char* kKey = "ForceUpgradeRequired";
    if (!VantorPlayerPrefs::HasKey(kKey)) return;
    VantorPlayerPrefs::DeleteKey(kKey);
    TryLogPopup();
}

void Analytics::GDPR::PopUp(bool decisionMade, int count, const std::string& source, bool previousDecision) {
    const auto word = [](bool isAccepted) { return isAccepted ? "Accept" : "Decline"; };
    LogEvent("GDPR.PopUp", {{"DecisionMade", word(decisionMade)},
                            {"Count", std::to_string(count)},
                            {"Source", source},
                            {"PreviousDecision", word(previousDecision)}});
}

void Analytics::DatabaseAsset::SetTriggerLocation(const std::string& location) {
    if (location != "api/game/asset/sync") TriggerLocation = location;
}

void Analytics::MemoryPressure(float megabytes) {
    LogEvent("MemoryPressure", {{"Memory", Format("{0:F2}", megabytes)}});
}
void Analytics::UserUpdate(float bootSeconds) {
    LogEvent("UserUpdate", {{"BootTime", Format("{0:F2}", bootSeconds)}});
}
void Analytics::SetAppOpen() { VantorPlayerPrefs::SetString("AppOpen", "General"); }
void Analytics::DestroyDataFile() { VantorSystem::FileDelete(DataFolder() + "/analyticsSaveData.dat"); }

}  // namespace torvex::game
