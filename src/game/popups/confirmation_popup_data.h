// A question before something that costs, or that can't be taken back. Exactly one of its callbacks runs.
//
//     AskToConfirm(title, body, onYes);
#pragma once

#include "engine/uikit/screens/popup_base.h"
#include "game/data/wire/user_car.h"

namespace torvex::game {

struct ConfirmationPopupData : VantorPopupData {
    REGISTERED(ConfirmationPopupData)
public:
    using Callback = std::function<void()>;

    // Asks about a purchase.
    explicit ConfirmationPopupData(Callback confirmCallback = nullptr)
        : ConfirmationPopupData(LocalisationKeys::CONFIRM_PURCHASE_TITLE,
                                LocalisationKeys::CONFIRM_PURCHASE_MESSAGE, std::move(confirmCallback)) {}
    // Title and body are each a key or a finished text.
    template <class Title, class Body>
    ConfirmationPopupData(Title title, Body body, Callback confirmCallback = nullptr)
        : VantorPopupData(std::move(title), std::move(body)), m_confirmCallback(std::move(confirmCallback)) {}

    LocalisationKeys m_confirmButtonLabel = LocalisationKeys::BUTTON_OK;
    LocalisationKeys m_cancelButtonLabel = LocalisationKeys::BUTTON_CANCEL;  // None for no such button
    std::string m_characterImagePath, m_carImagePath;                        // empty for none
    bool m_showCloseButton = false;
    Callback m_confirmCallback, m_cancelCallback;
    Callback m_closeCallback;  // for the close button and the back key
};

template <class Title, class Body>
void AskToConfirm(Title title, Body body, ConfirmationPopupData::Callback onConfirm,
                  LocalisationKeys button = LocalisationKeys::BUTTON_CONFIRM) {
    const auto question =
        Make<ConfirmationPopupData>(std::move(title), std::move(body), std::move(onConfirm));
    question->m_confirmButtonLabel = button;
    question->m_showCloseButton = true;
    Navigation::OpenPopup(PopupNames::ConfirmationPopup, question);
}

// For the question whether to pay for the rest of a fusion's time.
struct ConfirmCarFusionSkipPopupData : VantorPopupData {
    REGISTERED(ConfirmCarFusionSkipPopupData)
public:
    ConfirmCarFusionSkipPopupData() = default;
    explicit ConfirmCarFusionSkipPopupData(Shared<UserCar> userCar) : m_userCar(std::move(userCar)) {}

    Shared<UserCar> m_userCar;
};

}  // namespace torvex::game
