// What the popup with one message shows. It has one button, or calls to action instead.
#pragma once

#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/screens/popup_base.h"

namespace torvex::game {

// Holds either a button text or a list of calls to action. Each constructor fills one and leaves
// the other empty, and none of them sets a title.
struct MessagePopupData : VantorPopupData {
    REGISTERED(MessagePopupData)
public:
    NESTED_ENUM(CallToAction, int32_t, GoToShop, SearchOnMap, FindAnEvent)
    using Callback = std::function<void()>;

    MessagePopupData() = default;
    // A body is a key or a finished text.
    template <class Body>
    requires std::is_constructible_v<VantorPopupData, LocalisationKeys, Body>
    explicit MessagePopupData(Body body, LocalisationKeys button = LocalisationKeys::BUTTON_OK,
                              Callback closeCallback = nullptr)
        : MessagePopupData(std::move(body), button, "", std::move(closeCallback)) {}
    // Localises the label now, so the data keeps finished text and not the key. The shorter
    // constructor comes here with an empty image path.
    template <class Body>
    MessagePopupData(Body body, LocalisationKeys button, std::string characterImagePath,
                     Callback closeCallback)
        : VantorPopupData(LocalisationKeys::None, std::move(body)),
          m_confirmButtonTitle(Localise(button)),
          m_characterImagePath(std::move(characterImagePath)),
          m_closeCallback(std::move(closeCallback)) {}
    // The type of the second argument alone selects this one: a vector of actions instead of a
    // key.
    template <class Body>
    MessagePopupData(Body body, std::vector<CallToAction> actions, std::string characterImagePath,
                     Callback closeCallback)
        : VantorPopupData(LocalisationKeys::None, std::move(body)),
          m_characterImagePath(std::move(characterImagePath)),
          m_closeCallback(std::move(closeCallback)),
          m_callToActionArray(std::move(actions)) {}

    // Stays empty when the data was made with calls to action.
    std::string m_confirmButtonTitle;
    std::string m_characterImagePath;  // empty for none
    Callback m_closeCallback;          // runs once, however the popup closes
    std::vector<CallToAction> m_callToActionArray;
};

// Passes just the body, so the other arguments take their defaults: BUTTON_OK, no image and no
// callback.
template <class Body>
void ShowMessage(Body body) {
    Navigation::OpenPopup(PopupNames::MessagePopup, Make<MessagePopupData>(std::move(body)));
}

}  // namespace torvex::game
