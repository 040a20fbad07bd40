// One screen, popup or overlay that can be loaded, and the wish to have it.
#pragma once

#include "engine/uikit/screens/screen_base.h"

namespace torvex {

struct ScreenResource {
    REGISTERED_VALUE(ScreenResource)
    // The group of players that this device belongs to, for comparing two looks of a screen.
    NESTED_ENUM(ABGroup, int32_t, None, A, B, C, D, E)
    struct ScreenResourceAB {
        REGISTERED_VALUE(ScreenResourceAB)
        ABGroup m_abGroup = ABGroup::A;
        std::string m_prefabPath;
    };

    std::string m_id;          // its name among the screens, popups or overlays
    std::string m_prefabPath;  // its template; empty until somebody has built it
    bool m_prewarm = false;    // loads at the start, and stays when the scene changes
    bool m_enableABTesting = false;
    std::vector<ScreenResourceAB> m_abTests;

    int m_resourceIndex = -1;
    Ref<VantorScreenBase> m_instance;  // none until it has loaded
    bool m_loadRequested = false;

    const std::string& PrefabPath() const;

    static inline ABGroup m_abGroup = ABGroup::None;
};

struct ScreenResourceRequest {
    std::string m_path;
    int m_resourceIndex = -1;
    bool m_openOnLoad = false;  // else it is only made ready
    Value m_payload;            // for its first refresh
    bool m_isForward = true;    // it will lead back to the current screen
    bool m_isImmediate = false;

    std::optional<Answer<Shared<Template>>> m_asyncRequest;  // once its load has begun
    bool HasArrived() const { return m_asyncRequest && m_asyncRequest->IsThere(); }
};

}  // namespace torvex
