// A test on a device that was never used: a data folder of its own, and no service left from before.
#pragma once

#include <filesystem>

#include "caught_log.h"
#include "engine/app/app.h"
#include "engine/object/lifecycle.h"
#include "engine/store/data_folder.h"
#include "platform/backend/vantor_backend.h"
#include "platform/device/device.h"
#include "platform/device/vantor_core.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {

class FreshDevice : public testing::Test {
protected:
    FreshDevice() {
        EndGame();
        SetDataFolder(
            (std::filesystem::temp_directory_path() / ("torvex-" + Guid::Random().ToString())).string());
    }
    ~FreshDevice() override {
        EndGame();
        std::filesystem::remove_all(DataFolder());
        SetDataFolder(m_folderBefore);
        Device::SetNetworkReachable(std::nullopt);
    }

    // The next use of a service makes it anew, as in another run.
    static void EndGame() {
        Lifecycle::DestroyChildren(Lifecycle::PersistentRoot());
        Lifecycle::EndFrame();
        VantorCore::SetLazyCreate(true);
        VantorPlayerPrefs::SetLazyCreate(true);
        VantorBackend::SetLazyCreate(true);
    }
    bool RunUntil(const std::function<bool()>& isDone, int frames = 4000) {
        for (; frames > 0 && !isDone(); --frames) {
            App::RunFrame();
            AfterFrame();
        }
        return isDone();
    }
    void Run(double seconds) {
        RunUntil([end = Clock::RealTime() + seconds] { return Clock::RealTime() >= end; });
    }
    virtual void AfterFrame() {}

    static int LinesWith(std::string_view text) {
        return static_cast<int>(std::ranges::count_if(
            CaughtLog::lines, [&](const std::string& line) { return line.find(text) != line.npos; }));
    }

    CaughtLog m_log;

private:
    const std::string m_folderBefore = DataFolder();
};

}  // namespace torvex::game
