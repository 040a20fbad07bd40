// Shows what the race's mirror camera sees, as a mirror does.
#pragma once

#include "engine/uikit/image.h"

namespace torvex::game {

class RearViewMirror : public Component {
    REGISTERED(RearViewMirror)
public:
    void OnLateUpdate() override;

private:
    Ref<RawImage> m_image;
};

}  // namespace torvex::game
