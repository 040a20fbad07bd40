// The roots of the scenes in which developers set up test races: they boot the game without the backend, where nobody
// has done so, and open the scene's screen.
#pragma once

#include "core/events/event_router.h"
#include "engine/object/event_subscriber.h"
#include "engine/uikit/screens/names.h"

namespace torvex::game {

class TestSceneRoot : public EventSubscriber {
    REGISTERED(TestSceneRoot)
public:
    bool IsInitialised() const { return m_initialised; }
    void OnCreate() override;

    // The start that all scenes of test tools share: game, customisation, cameras.
    static Routine Boot();

protected:
    virtual ScreenNames TargetScreen() const { return ScreenNames::None; }
    virtual void Open();  // the screen, once the game stands

private:
    Routine Initialise();
    bool m_initialised = false;
};

class TestRace : public TestSceneRoot {
    REGISTERED(TestRace)
public:
    static const Ref<TestRace>& Get() { return m_instance; }
    static bool Exists() { return static_cast<bool>(m_instance); }
    void OnCreate() override;
    void OnDestroy() override;

    // Two screens share a scene, so a race leads back to the one that it was started from.
    static inline ScreenNames screenOfLastRace = ScreenNames::TestRaceSimpleScreen;

protected:
    ScreenNames TargetScreen() const override {
        return m_target_screen == ScreenNames::TestRaceSimpleScreen ? screenOfLastRace : m_target_screen;
    }

private:
    static inline Ref<TestRace> m_instance;
    ScreenNames m_target_screen = ScreenNames::None;
};

// Watches a drive from the ghost folder: ./play --scene GhostViewer --ghost NAME --track Tier1_1_CliffBeach
class GhostViewer : public TestSceneRoot {
    REGISTERED(GhostViewer)
public:
    static const Ref<GhostViewer>& Get() { return m_instance; }
    static bool Exists() { return static_cast<bool>(m_instance); }
    void OnCreate() override;
    void OnDestroy() override;

protected:
    ScreenNames TargetScreen() const override { return m_targetScreen; }
    void Open() override;

private:
    static bool Watch(const std::string& ghostName, const std::string& layout);  // false when there is none

    static inline bool m_hasWatched = false;  // the replay leads back here
    static inline Ref<GhostViewer> m_instance;
    ScreenNames m_targetScreen = ScreenNames::None;
};

}  // namespace torvex::game
