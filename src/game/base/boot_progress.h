// How far the game's start is, and how its login and its last sync went. What failed may be tried again.
#pragma once

#include "game/data/wire/forward.h"

namespace torvex::game {

ENUM(BootModeType, int32_t, None = -1, DoServerLogin, NoServerLogin)
ENUM(BootStageType, int32_t, None = -1, Initialise, Platform, Login, DataUpdate, AgeGate, Sync, Legal,
     Analytics, Done)

class BootProgress {
public:
    static BootModeType BootMode();
    static BootStageType BootStage();  // None before the start

    static bool LoginRequested();
    static bool LoginSucceeded();
    static bool LoginFailed();
    static bool LoginUserBanned();
    static bool LoginAccountDeleted();
    static bool LoginUpgradeRequired();
    static bool LoginRegionUnsupported();

    static bool SyncRequested();
    static bool SyncSucceeded();
    static bool SyncFailed();
    static bool SyncMalformed();
    static const Shared<game::SyncResponse>& SyncResponse();

protected:
    BootModeType m_bootMode = BootModeType::None;
    BootStageType m_bootStage = BootStageType::None;
    bool m_loginRequested = false, m_loginSucceeded = false, m_loginFailed = false, m_loginUserBanned = false,
         m_loginAccountDeleted = false, m_loginUpgradeRequired = false, m_loginRegionUnsupported = false;
    bool m_syncRequested = false, m_syncSucceeded = false, m_syncFailed = false, m_syncMalformed = false;
    Shared<game::SyncResponse> m_syncResponse;
};

}  // namespace torvex::game
