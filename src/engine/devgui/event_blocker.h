// Invisible rectangles above the game's UI that take touches, so that a press on a pinned page doesn't also press
// the game's button under it.
#pragma once

#include "engine/uikit/element.h"

namespace torvex {

class Image;

class EventBlocker : public Component {
    REGISTERED(EventBlocker)
public:
    class Region : public Component {
        REGISTERED(Region)
    public:
        // In device pixels from the upper left corner of the screen.
        void SetPosition(const Box& rect);
        bool Contains(const Vector2& point) const { return ScreenRect.Holds(point); }

        Box ScreenRect;  // pixels from the lower left corner
    };

    static Ref<EventBlocker> Create(const Ref<Node>& parent);
    // Whether a region of an enabled blocker covers this pixel, counted from the lower left corner.
    static bool Blocked(const Vector2& position);

    Ref<Region> AddRegion();
    void RemoveRegion(const Ref<Region>& region);  // none is ignored

    bool DebugRegions = false;  // shows the regions in magenta

    void OnEnable() override { Blockers.push_back(this); }
    void OnDisable() override { std::erase(Blockers, Ref(this)); }
    void OnUpdate() override;
    void OnDeveloperPage() override;

private:
    Colour GetColour() const;

    static inline std::vector<Ref<EventBlocker>> Blockers;
    std::vector<Ref<Region>> Regions;
    bool PreviousDebug = false;
};

}  // namespace torvex
