/*
 * Leads the player through deleting the account in three popups. The first warns and opens the
 * second, which shows a code and enables the delete button only while the typed text equals it.
 * Confirm then sends the request and sets m_awaitingResponse, which blocks closing and a second
 * request until OnDeleted or ShowFailure clears it. Success opens the third popup with the user
 * id, and closing that one shows the splash screen.
 */
#include "ui/settings/account_deletion.h"

#include "engine/app/window.h"
#include "engine/uikit/localisation/texts.h"
#include "game/base/analytics.h"
#include "game/base/network_request_payloads.h"
#include "game/popups/splash_screen_data.h"
#include "platform/backend/vantor_backend.h"
#include "platform/services/consent.h"
#include "ui/kit/widgets.h"
#include "ui/main/destinations.h"

namespace torvex::game {

DESCRIBE(AccountDeletionPopup, VantorScreenBase) { FIELDS(m_blurredImage, m_appleSignInText); }
DESCRIBE(AccountDeletionCodeEntryPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_titleWithCodeText, m_codeLabel, m_codeInputField, m_popupButtons,
           m_deleteAccountButton);
    OPERATIONS(OnCodeInputValueChanged);
}
DESCRIBE(AccountDeletionConfirmedPopupData, VantorPopupData) {}
DESCRIBE(AccountDeletionConfirmedPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_dataDeletionLink);
    OPERATIONS(OnDataDeletionClicked);
}

void AccountDeletionPopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    // Exists is tested first because Get is used right after it. Without a backend the Apple text
    // is hidden.
    SetActive(m_appleSignInText,
              VantorBackend::Exists() && VantorBackend::Get()->CheckAssociation(ESocialProvider::k_eApple));
}

void AccountDeletionPopup::Confirm(const Ref<Node>&) {
    Navigation::OpenPopup(PopupNames::AccountDeletionCodeEntryPopup);
    Close();
}

// ---------------------------------------------------------------- the code

std::string AccountDeletionCodeEntryPopup::GenerateCode() {
    // Short numbers are filled up with zeros at the end, so 42 becomes "420000". The code thus has
    // six characters whatever number is drawn.
    std::string code = std::to_string(Random::Effects().Index(999'999) + 1);
    code.resize(6, '0');
    return code;
}

void AccountDeletionCodeEntryPopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    // Each refresh makes a new code, so the text typed for the old one is cleared below and the
    // buttons are updated after that.
    m_generatedCode = GenerateCode();
    SetText(m_codeLabel, m_generatedCode);
    SetText(m_titleWithCodeText,
            Localise(LocalisationKeys::ACCOUNT_DEL_IOS_ENTER_CODE_HEADER) + " - " + m_generatedCode);
    if (m_codeInputField) m_codeInputField->SetText("");
    UpdateAllButtons();
}

// Compares as text and exactly: "42000" or "420000" with a blank after it doesn't match "420000".
bool AccountDeletionCodeEntryPopup::CanDelete() const {
    return !m_awaitingResponse && m_codeInputField && m_codeInputField->GetText() == m_generatedCode;
}

void AccountDeletionCodeEntryPopup::UpdateAllButtons() {
    for (const Ref<VantorButton>& button : m_popupButtons) SetInteractable(button, !m_awaitingResponse);
    SetInteractable(m_deleteAccountButton, CanDelete());
}

void AccountDeletionCodeEntryPopup::Confirm(const Ref<Node>&) {
    // Checked here as well as on the button, so a second Confirm during a running request does
    // nothing.
    if (!CanDelete()) return;
    // Set before the request goes out, so that Close and Confirm are already blocked if the answer
    // comes at once.
    m_awaitingResponse = true;
    Navigation::OpenOverlay(OverlayNames::NetworkRequestOverlay,
                            Make<EndPointPayload>(VantorBackend::kDeleteAccountEndpoint));
    UpdateAllButtons();
    // The answer may come after the screen has gone, so the callbacks hold a Ref and test it
    // instead of using this.
    const Ref<AccountDeletionCodeEntryPopup> popup = this;
    VantorBackend::Get()->DeleteAccount(
        [popup](const std::string& userId) {
            if (popup) popup->OnDeleted(userId);
        },
        [popup](int status, const std::string& message) {
            if (popup) popup->Start(popup->ShowFailure(status, message));
        });
}

void AccountDeletionCodeEntryPopup::OnDeleted(const std::string& userId) {
    // Must come before Close at the end, which does nothing while the flag is set.
    m_awaitingResponse = false;
    Analytics::AccountDeleted();
    ConsentManager::Get()->Reset();
    Navigation::CloseOverlay(OverlayNames::NetworkRequestOverlay);
    Navigation::OpenPopup(PopupNames::AccountDeletionConfirmedPopup,
                          Make<AccountDeletionConfirmedPopupData>(userId));
    UpdateAllButtons();
    Close();
}

// The message is taken by value because the routine goes on after the wait, when the callback's
// string may no longer exist.
Routine AccountDeletionCodeEntryPopup::ShowFailure(int status, std::string message) {
    Navigation::CloseOverlay(OverlayNames::NetworkRequestOverlay);
    // The flag stays set during this pause between the two overlays, so the player can neither
    // close the popup nor send again until the error is up.
    co_await RealSeconds(0.1);
    m_awaitingResponse = false;
    Navigation::OpenOverlay(OverlayNames::NetworkRequestOverlay,
                            Make<ErrorPayload>(VantorBackend::kDeleteAccountEndpoint, status, message));
    UpdateAllButtons();
}

void AccountDeletionCodeEntryPopup::Close() {
    if (!m_awaitingResponse) BlurredPopupBase::Close();
}

// ---------------------------------------------------------------- the receipt

void AccountDeletionConfirmedPopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    if (m_popupData) Window::SetClipboard(m_popupData->UserId);
}

void AccountDeletionConfirmedPopup::OnDataDeletionClicked() {
    // Copied again, as the player may have copied something else since the popup opened.
    if (m_popupData) Window::SetClipboard(m_popupData->UserId);
    OpenWebPage(m_dataDeletionLink);
}

void AccountDeletionConfirmedPopup::Close() {
    // Takes the data out, so a second Close finds none and doesn't show the splash screen again.
    const bool wasDeleted = std::exchange(m_popupData, nullptr) != nullptr;
    BlurredPopupBase::Close();
    using Splash = SplashScreenData;
    if (wasDeleted)
        Splash::Show(Make<Splash>(Splash::RevealType::FadeIn, Splash::RevealImageType::NightTime, false,
                                  false, false, true));
}

}  // namespace torvex::game
