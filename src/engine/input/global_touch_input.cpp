/*
 * Keeps the touches of this frame and of the one before in two static lists, so that a finger's
 * way can be read from the pair. Whichever update comes first in a frame takes the sample; later
 * ones find the frame's number already stored and do nothing. EnsureExists makes one node for
 * this, however often it is called.
 */
#include "engine/input/global_touch_input.h"

#include "engine/app/clock.h"

namespace torvex {

DESCRIBE(GlobalTouchInput, Component) { ORDER(-1000); }

void EarlyUpdates::MaybeCallEarlyUpdate() {
    if (std::exchange(FrameEarlyUpdateLastCalled, Clock::Frame()) != Clock::Frame()) EarlyUpdate();
}

void GlobalTouchInput::EnsureExists() {
    if (s_instance) return;
    const Ref<Node> node = Node::Make("GlobalTouchInput");
    node->KeepAcrossScenes();
    s_instance = node->Add<GlobalTouchInput>();
}

const Touch* GlobalTouchInput::FindLast(int fingerId) {
    const auto found = std::find_if(LastTouches.begin(), LastTouches.end(),
                                    [&](const Touch& touch) { return touch.fingerId == fingerId; });
    // The pointer goes into LastTouches, so it holds only until the next EarlyUpdate overwrites
    // that list.
    return found == LastTouches.end() ? nullptr : &*found;
}

void GlobalTouchInput::EarlyUpdate() {
    LastTouches = Touches;
    Touches.clear();
    for (const Touch& touch : torvex::Touches::All()) {
        const auto ignored = std::find(IgnoreFingers.begin(), IgnoreFingers.end(), touch.fingerId);
        if (ignored == IgnoreFingers.end() || touch.phase == TouchPhase::Began)
            Touches.push_back(touch);
        else if (touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Cancelled)
            IgnoreFingers.erase(ignored);
    }
}

}  // namespace torvex
