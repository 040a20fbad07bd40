#include "game/analytics/analytics.h"

#include "core/debug.h"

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

}  // namespace torvex::game
