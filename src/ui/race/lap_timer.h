// One row of the lap times.
#pragma once

#include "engine/uikit/label.h"

namespace torvex::game {

class LapTimer : public Component {
    REGISTERED(LapTimer)
public:
    void Init(int lap);  // from 1
    void Refresh(float seconds);

private:
    static constexpr const char* kNoTime = "--:--:--";
    Ref<Label> m_lapLabel, m_lapTime;
    float m_currentLapTime = 0;
    std::string m_lapTimeStringBuilder;
};

}  // namespace torvex::game
