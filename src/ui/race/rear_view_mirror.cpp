/*
 * Hands the global mirror texture to the image late in the frame, and only when it differs from
 * the one there, so a texture replaced later is picked up too.
 */
#include "ui/race/rear_view_mirror.h"

#include "engine/render/material.h"

namespace torvex::game {

DESCRIBE(RearViewMirror, Component) { FIELDS(m_image); }

void RearViewMirror::OnLateUpdate() {
    const Shared<Texture> view = ShaderGlobals::GetTexture("_RearViewMirrorTexture");
    if (!m_image || !view || m_image->GetTexture() == view) return;
    m_image->SetTexture(view);
    m_image->m_uv = {1, 0, 0, 1};
}

}  // namespace torvex::game
