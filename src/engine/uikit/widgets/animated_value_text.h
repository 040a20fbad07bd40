// A whole number that counts up to its new value. A lower one shows at once.
#pragma once

#include "engine/uikit/widgets/vantor_text.h"

namespace torvex {

class VantorAnimatedValueText : public VantorText {
    REGISTERED(VantorAnimatedValueText)
public:
    void SetTarget(int start, int target);  // a count that runs keeps its start and its time
    void ResetAnim();
    void SetFormat(const std::string& format) { m_format = "{0:" + format + "}"; }  // "#,###"

    void OnUpdate() override;

private:
    void Show(int value);

    float m_anim_time = 1;  // seconds
    float m_current_anim_time = 0;
    int m_start_value = 0, m_target_value = 0;
    std::optional<int> m_shownValue;
    std::string m_format = "{0}";
};

}  // namespace torvex
