// Deleting the account: a warning, a code to type, and the receipt. The loading screen then starts a new player.
#pragma once

#include "engine/uikit/input_field.h"
#include "engine/uikit/screens/blurred_background.h"
#include "engine/uikit/widgets/vantor_button.h"

namespace torvex::game {

class AccountDeletionPopup : public BlurredPopupBase<VantorPopupData> {
    REGISTERED(AccountDeletionPopup)
public:
    void RefreshContent(const Value& payload) override;
    void Confirm(const Ref<Node>& source) override;

private:
    Ref<Node> m_appleSignInText;
};

// The code is no secret. It only proves that the player has read this.
class AccountDeletionCodeEntryPopup : public BlurredPopupBase<VantorPopupData> {
    REGISTERED(AccountDeletionCodeEntryPopup)
public:
    void RefreshContent(const Value& payload) override;
    void Confirm(const Ref<Node>& source) override;
    void Close() override;  // not while the backend works
    void OnCodeInputValueChanged() { UpdateAllButtons(); }

private:
    static std::string GenerateCode();
    bool CanDelete() const;
    void UpdateAllButtons();
    void OnDeleted(const std::string& userId);
    Routine ShowFailure(int status, std::string message);

    Ref<Label> m_titleWithCodeText, m_codeLabel;
    Ref<InputField> m_codeInputField;
    std::vector<Ref<VantorButton>> m_popupButtons;
    Ref<VantorButton> m_deleteAccountButton;
    std::string m_generatedCode;
    bool m_awaitingResponse = false;
};

struct AccountDeletionConfirmedPopupData : VantorPopupData {
    REGISTERED(AccountDeletionConfirmedPopupData)
public:
    explicit AccountDeletionConfirmedPopupData(std::string userId = "") : UserId(std::move(userId)) {}

    std::string UserId;  // the form for personal data asks for it
};

class AccountDeletionConfirmedPopup : public BlurredPopupBase<AccountDeletionConfirmedPopupData> {
    REGISTERED(AccountDeletionConfirmedPopup)
public:
    using Data = AccountDeletionConfirmedPopupData;

    void RefreshContent(const Value& payload) override;
    void Close() override;
    void OnDataDeletionClicked();

private:
    std::string m_dataDeletionLink;
};

}  // namespace torvex::game
