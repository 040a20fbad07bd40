// The backend on this machine, a program of its own: started before the first request, started again when it
// crashed, and gone with the game. "--server URL" names another one instead.
#pragma once

#include "core/signal.h"
#include "platform/service.h"

namespace torvex::game {

class LocalBackend : public VantorSingleton<LocalBackend> {
    REGISTERED(LocalBackend)
public:
    // "http://127.0.0.1:41234/": where requests go. Throws Error when the program can't be started.
    static std::string Address();
    Signal<const std::string&> Moved;  // the address at which it came back, when its port was taken meanwhile

    void OnCreate() override { SetInstance(); }
    void OnUpdate() override;
    void OnDestroy() override;

private:
    void StartProgram();

    int m_process = 0, m_input = -1;  // the program ends when its input closes
    int m_port = 0;
    std::vector<double> m_starts;  // real time of each, of the last minute
};

}  // namespace torvex::game
