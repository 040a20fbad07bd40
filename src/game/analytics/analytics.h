// Tells how the game is played. Each event has a name and a few texts; nothing in them says who the player is.
#pragma once

#include "core/signal.h"

namespace torvex::game {

class Analytics {
public:
    using Payload = std::map<std::string, std::string>;

    static void LogEvent(const std::string& name, const Payload& payload = {});
    static inline Signal<const std::string&, const Payload&> Logged;  // for whoever sends them on

    struct NetworkRequest {
        static void InProgress(const Payload& payload) { LogEvent("NetworkRequest.InProgress", payload); }
        static void Failed(const Payload& payload) { LogEvent("NetworkRequest.Fail", payload); }
    };
    struct ForceUpdate {
        static void TryLogPopup() { LogEvent("ForceUpdatePopUp"); }
    };
    struct FTUE {
        static void StartStep(const std::string& story, const std::string& step) {
            LogEvent("Ftue.startStep", {{"Story", story}, {"Step", step}});
        }
        static void CompleteStep(const std::string& story, const std::string& step) {
            LogEvent("Ftue.completeStep", {{"Story", story}, {"Step", step}});
        }
    };
    struct FuelOut {
        static void Error(int fuel, int cost);
        static void Empty() { LogEvent("FuelOut.Empty"); }
    };
    static void TiltControlsToggle(bool isOn) {
        LogEvent(isOn ? "Options.TiltControls.On" : "Options.TiltControls.Off");
    }
};

}  // namespace torvex::game
