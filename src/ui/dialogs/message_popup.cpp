/*
 * Shows one message and offers either a confirm button or calls to action with a close button.
 * RefreshContent chooses between the two by whether the data's action list is empty. Close runs
 * the message's callback once and closes the popup unless a new message has arrived meanwhile. The
 * three action handlers close all popups and then go to their screen.
 */
#include "ui/dialogs/message_popup.h"

#include "game/popups/splash_screen_data.h"
#include "ui/kit/elements.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/main/destinations.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {

DESCRIBE(MessagePopup, VantorScreenBase) {
    FIELDS(m_titleText, m_bodyText, m_characterImage, m_confirmButtonText, m_confirmButton, m_closeButton,
           m_goToShopActionButton, m_searchOnMapButton, m_findAnEventButton);
    OPERATIONS(OnGoToShopPressed, OnSearchOnMapPressed, OnFindAnEventPressed);
}

void MessagePopup::RefreshContent(const Value& payload) {
    if (!payload.Is<List<Value>>()) return;  // news for all screens must not cost it its callback
    VantorPopupBase::RefreshContent(payload);
    if (!m_popupData) return;

    const std::vector<Data::CallToAction>& actions = m_popupData->m_callToActionArray;
    // For a list of GoToShop and FindAnEvent, the confirm button and the map button are hidden,
    // while the close, shop and event buttons show.
    const auto offers = [&](Data::CallToAction action) { return std::ranges::count(actions, action) > 0; };
    if (m_characterImage) m_characterImage->Show(m_popupData->m_characterImagePath);
    SetActive(m_confirmButton, actions.empty());
    SetText(m_confirmButtonText, m_popupData->m_confirmButtonTitle);
    SetActive(m_closeButton, !actions.empty());
    SetActive(m_goToShopActionButton, offers(Data::CallToAction::GoToShop));
    SetActive(m_searchOnMapButton, offers(Data::CallToAction::SearchOnMap));
    SetActive(m_findAnEventButton, offers(Data::CallToAction::FindAnEvent));
}

// The callback may close all popups, or show the next message in this one.
void MessagePopup::Close() {
    // Taken out before the call, so that coming back here from the callback can't run it again.
    // Data that is present afterwards belongs to a new message, and the popup stays open for it.
    const Shared<Data> data = std::exchange(m_popupData, nullptr);
    if (data && data->m_closeCallback) data->m_closeCallback();
    if (!m_popupData) VantorPopupBase::Close();
}

void MessagePopup::OnGoToShopPressed() {
    if (!ScreenManager::Exists()) return;
    // Popups are closed before the way on is chosen, and nothing below uses this popup's members
    // any more.
    Navigation::CloseAllPopups();
    // The offers page opens only if there is an offer to see; otherwise the cars page does.
    GoToShop(HasAvailableOffers() ? OverlayNames::ShopOffersOverlay : OverlayNames::ShopCarsFilterOverlay);
}

void MessagePopup::OnSearchOnMapPressed() {
    if (!ScreenManager::Exists()) return;
    Navigation::CloseAllPopups();
    // On the map already, closing the popups was enough, and the question about fusion isn't
    // asked. Elsewhere a true from AskToSkipFusion ends this here, without a change of screen.
    if (ScreenManager::Get()->IsCurrentScreen(ScreenNames::WorldMapScreen) || AskToSkipFusion()) return;
    SplashScreenData::GoToScreen(ScreenNames::WorldMapScreen, SplashScreenData::RevealImageType::Daytime);
}

void MessagePopup::OnFindAnEventPressed() {
    if (!ScreenManager::Exists()) return;
    Navigation::CloseAllPopups();
    // Going to the screen the player is already on would only play the splash again.
    if (ScreenManager::Get()->IsCurrentScreen(ScreenNames::EventHubScreenNew)) return;
    SplashScreenData::GoToScreen(ScreenNames::EventHubScreenNew, SplashScreenData::RevealImageType::Daytime);
}

namespace {

Value PlainMessage() { return Make<MessagePopupData>(LocalisationKeys::INSUFFICIENT_RESOURCES_MESSAGE); }

// Lists all three actions, so every action button shows and the confirm button doesn't.
Value MessageWithActions() {
    using enum MessagePopupData::CallToAction;
    return Make<MessagePopupData>(LocalisationKeys::FTUE_INFO_POPUP_RESOURCES_2,
                                  std::vector{GoToShop, SearchOnMap, FindAnEvent}, "Fixer_01_Panel", nullptr);
}

const ScreenSample kMessageSample({.name = PopupNames::MessagePopup, .data = PlainMessage});
const ScreenSample kActionsSample({.name = PopupNames::MessagePopup,
                                   .variant = "actions",
                                   .data = MessageWithActions});

}  // namespace

}  // namespace torvex::game
