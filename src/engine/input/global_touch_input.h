// Samples drags and pinches once per frame, for all cameras that follow a finger.
#pragma once

#include "engine/input/touches.h"
#include "engine/object/component.h"

namespace torvex {

// Base of what must happen once per frame, before anybody else's step: in the frame's first fixed step when it has
// one, else with its updates.
class EarlyUpdates : public Component {
public:
    void OnFixedUpdate() override { MaybeCallEarlyUpdate(); }
    void OnUpdate() override { MaybeCallEarlyUpdate(); }
    void MaybeCallEarlyUpdate();

protected:
    virtual void EarlyUpdate() = 0;

private:
    int64_t FrameEarlyUpdateLastCalled = -1;
};

// A finger's way since the last frame: its touch in Touches beside the one in LastTouches.
class GlobalTouchInput : public EarlyUpdates {
    REGISTERED(GlobalTouchInput)
public:
    static void EnsureExists();  // by each camera that reads the touches

    static inline std::vector<Touch> Touches, LastTouches;  // of this frame and the one before; 16 at most
    static const Touch* FindLast(int fingerId);             // none when the finger wasn't down

    // Fingers that are left out until they lift.
    std::vector<int> IgnoreFingers;

    static Ref<GlobalTouchInput> Instance() { return s_instance; }

protected:
    void EarlyUpdate() override;

private:
    static inline Ref<GlobalTouchInput> s_instance;
};

}  // namespace torvex
