// Makes a small control easier to hit: it takes touches and shows nothing.
#pragma once

#include "engine/uikit/graphic.h"

namespace torvex {

class InvisibleHitZone : public Graphic {
    REGISTERED(InvisibleHitZone)
public:
    InvisibleHitZone() { m_raycastTarget = true; }

    // With auto padding it covers its parent, and the padding on every side of that.
    bool AutoPadding() const { return m_autoPadding; }
    void SetAutoPadding(bool isOn) { m_autoPadding = isOn && !m_neverAutoPad; }
    bool NeverAutoPad() const { return m_neverAutoPad; }
    void SetNeverAutoPad(bool isNever);
    float Padding() const { return m_padding; }
    void SetPadding(float padding);
    void Stretch();

    // Shows all zones as green boxes.
    static bool Debug() { return m_debug; }
    static void SetDebug(bool isOn);

    void OnCreate() override;
    void Draw(UiMesh& mesh, const Box& area, const UiPixels& pixels) override;

private:
    static inline bool m_debug = false;
    bool m_autoPadding = true, m_neverAutoPad = false;
    float m_padding = 5;
};

}  // namespace torvex
