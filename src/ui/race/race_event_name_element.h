// The name of a race's track, with a picture of its place.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/label.h"

namespace torvex::game {

class RaceEventPayload;

class RaceEventNameElement : public Component {
    REGISTERED(RaceEventNameElement)
public:
    void Refresh(const Shared<RaceEventPayload>& payload);  // empty without a race

private:
    Ref<Image> m_icon;
    Ref<Label> m_label;
};

}  // namespace torvex::game
