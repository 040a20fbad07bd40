// What the popup with one message and one button shows.
#pragma once

#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/screens/popup_base.h"

namespace torvex::game {

struct MessagePopupData : VantorPopupData {
    REGISTERED(MessagePopupData)
public:
    MessagePopupData() = default;
    MessagePopupData(std::string body, LocalisationKeys button, std::function<void()> closeCallback)
        : VantorPopupData(LocalisationKeys::None, std::move(body)),
          m_confirmButtonTitle(Localise(button)),
          m_closeCallback(std::move(closeCallback)) {}

    std::string m_confirmButtonTitle;
    std::function<void()> m_closeCallback;
};

}  // namespace torvex::game
