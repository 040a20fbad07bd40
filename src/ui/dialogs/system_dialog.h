// The device's own dialog, on devices that have none: a question in front of everything, with one or two answers.
#pragma once

#include "engine/uikit/canvas.h"
#include "engine/uikit/label.h"
#include "platform/device/vantor_core.h"

namespace torvex::game {

class SystemDialog : public Component {
    REGISTERED(SystemDialog)
public:
    void OnUpdate() override;

    void OnYes();  // pressed
    void OnNo();

private:
    Ref<Node> m_shown, m_noButton;
    Ref<Label> m_title, m_message, m_yes, m_no;
};

}  // namespace torvex::game
