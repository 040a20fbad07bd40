// Founds a club, or changes the player's own: its name, description and badge, and whether a search finds it.
#pragma once

#include "engine/uikit/input_field.h"
#include "engine/uikit/screens/blurred_background.h"
#include "engine/uikit/widgets/toggles.h"
#include "game/clubs/user_club.h"

namespace torvex::game {

class Amount;
class ClubIconElement;

// Without data the player's club is changed, or a new one founded if he has none.
class ClubEditorScreen : public BlurredScreenBase {
    REGISTERED(ClubEditorScreen)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnWillTransitionOut() override;

    void OnClubNameChanged(const std::string& name);
    void OnClubDescriptionChanged(const std::string& description);
    void OnHideInSearchTogglePressed(bool isHidden);
    void OnPressIconEdit();
    void OnPressConfirm();

private:
    NESTED_ENUM(Mode, int32_t, Create, Edit)

    void ShowClub();
    void ShowConfirmButton();
    bool ReportsProfanity() const;
    void Create();
    void OnCreated(const Value& payload);
    void OnEdited(const Value& payload);

    Ref<VantorText> m_titleText;
    Ref<InputField> m_clubNameInputField, m_clubDescriptionInputField;
    Ref<ClubIconElement> m_clubIconElement;
    Ref<VantorToggle> m_hideInSearchToggle;
    Ref<Control> m_confirmButton;
    Ref<VantorText> m_confirmButtonActionText;
    Ref<Amount> m_confirmButtonPrice;

    Mode m_editMode = Mode::Create;
    Shared<TXClub> m_editableClub;  // a new one, or a copy
};

}  // namespace torvex::game
