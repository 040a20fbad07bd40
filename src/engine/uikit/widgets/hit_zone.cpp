/*
 * Keeps a touch area stretched over its parent and draws it only in debug mode.
 */
#include "engine/uikit/widgets/hit_zone.h"

#include "engine/uikit/widgets/extensions.h"

namespace torvex {

DESCRIBE(InvisibleHitZone, Graphic) { FIELDS(m_autoPadding, m_padding, m_neverAutoPad); }

void InvisibleHitZone::OnCreate() {
    // Goes first, so that m_neverAutoPad can clear the flag before SetPadding decides whether to
    // stretch.
    SetAutoPadding(m_autoPadding);
    SetPadding(m_padding);
}

void InvisibleHitZone::SetNeverAutoPad(bool isNever) {
    m_neverAutoPad = isNever;
    // Turning the ban on clears auto padding; lifting it doesn't bring auto padding back.
    SetAutoPadding(m_autoPadding);
}

void InvisibleHitZone::SetPadding(float padding) {
    m_padding = padding;
    if (m_autoPadding) Stretch();
}

void InvisibleHitZone::Stretch() { UIExtensionMethods::SetParentAndStretch(*this, nullptr, m_padding); }

void InvisibleHitZone::SetDebug(bool isOn) {
    m_debug = isOn;
    for (const Ref<InvisibleHitZone>& zone : All<InvisibleHitZone>(Inactive::Too)) zone->Redraw();
}

void InvisibleHitZone::Draw(UiMesh& mesh, const Box& area, const UiPixels&) {
    if (m_debug) mesh.AddPlainBox(area, PackColour({0, 1, 0, 100 / 255.0f}));
}

}  // namespace torvex
