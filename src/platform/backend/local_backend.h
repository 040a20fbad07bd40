// The backend on this machine, a program of its own: started before the first request, started again when it
// crashed, and gone with the game. "--server URL" names another one instead.
#pragma once

#include "core/signal.h"
#include "platform/service.h"

namespace torvex::game {

class LocalBackend : public VantorSingleton<LocalBackend> {
    REGISTERED(LocalBackend)
public:
    // "http://127.0.0.1:41234/": where requests go. They fail at once while the program has never come up.
    static std::string Address();
    Signal<const std::string&> Moved;  // the address at which it came up, when it isn't the last one

    enum class Trouble : uint8_t { None, FolderInUse, DiskFull, Other };
    static Trouble WhatIsWrong();   // why the program has never come up, or can't keep anything
    static std::string LogFile();   // tells more of it
    static void TryAgainToStart();  // only when something was wrong

    void OnCreate() override { SetInstance(); }
    void OnUpdate() override;
    void OnDestroy() override;

private:
    void StartProgram();  // throws Error when it doesn't come up
    void StartFirst();

    int m_process = 0, m_input = -1;  // the program ends when its input closes
    int m_port = 0;                   // 0 until it first came up
    Trouble m_trouble = Trouble::None;
    std::vector<double> m_starts;  // real time of each, of the last minute
};

}  // namespace torvex::game
