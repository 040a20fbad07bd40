// Shows at the lower edge of the screen that a developer has shifted the clock.
#pragma once

#include "engine/object/singleton.h"

namespace torvex {

class Label;

// Two lines: the offset and the shifted local time.
class DebugTimeOffset : public Component {
    REGISTERED(DebugTimeOffset)
public:
    static constexpr float TextSize = 24;
    static constexpr Colour TextColour{1, 0.667f, 0.333f, 1};

    void OnCreate() override;
    void OnUpdate() override;

private:
    Ref<Label> Offset, Time;
};

class DebugOverlay : public PersistentSingleton<DebugOverlay> {
    REGISTERED(DebugOverlay)
public:
    bool AlwaysDisplayTimeOffset = false;

    void OnUpdate() override { UpdateTimeOffset(); }

private:
    void UpdateTimeOffset();

    Ref<DebugTimeOffset> TimeOffset;  // none while there is nothing to show
};

}  // namespace torvex
