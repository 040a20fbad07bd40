// One screen, popup or overlay that can be loaded, and a request to load it.
#pragma once

#include "engine/uikit/screens/screen_base.h"

namespace torvex {

class ScreenResource {
public:
    REGISTERED_VALUE(ScreenResource)
    // The group of players that this device belongs to, for comparing two looks of a screen.
    NESTED_ENUM(ABGroup, int32_t, None, A, B, C, D, E)
    struct ScreenResourceAB {
        REGISTERED_VALUE(ScreenResourceAB)
        ABGroup m_abGroup = ABGroup::A;
        std::string m_prefabPath;
    };

    const std::string& ID() const { return m_id; }  // its name among the screens, popups or overlays
    int ResourceIndex() const { return m_resourceIndex; }
    bool Prewarm() const { return m_prewarm; }  // loads at the start, and stays when the scene changes
    const Ref<VantorScreenBase>& Instance() const { return m_instance; }  // none until it has loaded
    bool LoadRequested() const { return m_loadRequested; }

    // Its template for this device's group; empty until somebody has built it.
    const std::string& PrefabPath() const;
    bool EnableABTesting() const { return m_enableABTesting; }
    const std::vector<ScreenResourceAB>& ABTests() const { return m_abTests; }
    static ABGroup ABTestingGroup() { return m_abGroup; }
    static void SetABTestingGroup(ABGroup group) { m_abGroup = group; }  // for what loads from now on

private:
    friend class VantorScreenManager;
    static inline ABGroup m_abGroup = ABGroup::None;

    std::string m_id = "New Screen";
    std::string m_prefabPath;  // the template of its own name, unless the list gives another
    bool m_prewarm = false;
    int m_resourceIndex = -1;  // that of its name, unless the list gives one
    bool m_enableABTesting = false;
    std::vector<ScreenResourceAB> m_abTests;

    Ref<VantorScreenBase> m_instance;
    bool m_loadRequested = false;
};

struct ScreenResourceRequest {
    std::string m_path;
    int m_resourceIndex = -1;
    bool m_openOnLoad = false;  // else it is only made ready
    Value m_payload;            // for its first refresh
    bool m_isForward = true;    // it will lead back to the current screen
    bool m_isImmediate = false;

    std::optional<Answer<Shared<Template>>> m_asyncRequest;  // once its load has begun
    bool HasArrived() const { return m_asyncRequest && m_asyncRequest->IsReady(); }
};

}  // namespace torvex
