/*
 * Lets the player fill in a club and sends it off, either as a new one or as a change to his own.
 * RefreshContent picks the mode and sets up the working club, which the input handlers then write
 * to directly. Confirming checks the texts for bad words before anything is sent. The answer
 * arrives later as a club event: success leads to the club screen, and failure shows a message and
 * leaves the player here with his input.
 */
#include "ui/clubs/club_editor_screen.h"

#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/clubs/club_manager.h"
#include "game/clubs/language_profanity_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/popups/confirmation_popup_data.h"
#include "game/popups/message_popup_data.h"
#include "game/popups/shortfall_data.h"
#include "platform/device/vantor_core.h"
#include "ui/clubs/badge_editor.h"
#include "ui/kit/elements.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

// The manager is dereferenced without a check, so it has to exist before the screen is used.
TXClubManager& Clubs() { return *Game::ClubManager(); }

// True of an empty text as well. Only spaces and newlines count as blank; a tab is text.
bool IsBlank(const std::string& text) { return text.find_first_not_of(" \n") == std::string::npos; }

// The results of founding and of changing a club have the same members for bad words.
template <class Result>
void ShowFailure(Result result) {
    // Whatever isn't about bad words ends as the general network error. That would include
    // Success, so callers deal with it first.
    ShowMessage(result == Result::ProfanityFailName   ? Key::CLUB_CREATE_FAILED_PROFANITY_NAME
                : result == Result::ProfanityFailDesc ? Key::CLUB_CREATE_FAILED_PROFANITY_DESCRIPTION
                                                      : Key::NETWORK_REQUEST_ERROR_MESSAGE);
}

}  // namespace

DESCRIBE(ClubEditorScreen, BlurredScreenBase) {
    FIELDS(m_titleText, m_clubNameInputField, m_clubDescriptionInputField, m_clubIconElement,
           m_hideInSearchToggle, m_confirmButton, m_confirmButtonActionText, m_confirmButtonPrice);
    OPERATIONS(OnClubNameChanged, OnClubDescriptionChanged, OnHideInSearchTogglePressed, OnPressIconEdit,
               OnPressConfirm);
}

void ClubEditorScreen::RefreshContent(const Value& payload) {
    BlurredScreenBase::RefreshContent(payload);
    m_editMode = Clubs().IsUserInClub() ? Mode::Edit : Mode::Create;
    // The player's club is copied so that changes he never sends don't show up in the manager's
    // own.
    m_editableClub = m_editMode == Mode::Edit ? Make<TXClub>(*Clubs().UserClub()->Club) : Clubs().NewClub();
    ShowClub();
}

void ClubEditorScreen::OnWillTransitionIn() {
    BlurredScreenBase::OnWillTransitionIn();
    // The price on the button is read from the manager, so it is shown again when the club
    // configuration arrives.
    SubscribeTo(ClubEventCode::Club_ConfigReceived, [this] { ShowConfirmButton(); });
    SubscribeTo(ClubEventCode::Club_UserClubCreated, &ClubEditorScreen::OnCreated);
    SubscribeTo(ClubEventCode::Club_UserClubEdited, &ClubEditorScreen::OnEdited);
    // Done on the way in, because ReportsProfanity will need the manager when the player confirms.
    if (!Game::ProfanityManager()->IsInitialized())
        Game::ProfanityManager()->InitProfanityController(VantorCore::GetSystemLanguageString());
}

void ClubEditorScreen::OnWillTransitionOut() {
    BlurredScreenBase::OnWillTransitionOut();
    // A change of name or description that still comes in after this finds no club and does
    // nothing.
    m_editableClub = nullptr;
}

void ClubEditorScreen::ShowClub() {
    if (m_titleText)
        m_titleText->SetLocalisationKey(m_editMode == Mode::Edit ? Key::CLUB_CREATE_EDIT_CLUB
                                                                 : Key::FIND_CLUB_CREATE_YOUR_OWN_CLUB);
    // Both fields are treated alike: where the club's name and description are locked, their text
    // is shown but can't be changed.
    const std::pair<Ref<InputField>, std::string> fields[] = {
        {m_clubNameInputField, OrEmpty(m_editableClub->name)},
        {m_clubDescriptionInputField, OrEmpty(m_editableClub->description)}};
    for (const auto& [field, text] : fields) {
        if (!field) continue;
        field->SetText(text);
        field->SetInteractable(!m_editableClub->nameAndDescLocked);
    }
    if (m_clubIconElement) m_clubIconElement->RefreshData(m_editableClub);
    // The toggle stands for the join type: on means Closed.
    if (m_hideInSearchToggle)
        m_hideInSearchToggle->SetOnQuietly(m_editableClub->joinType == ClubJoinType::Closed);
    ShowConfirmButton();
}

// A club needs a name.
void ClubEditorScreen::ShowConfirmButton() {
    const bool isNew = m_editMode == Mode::Create;
    if (m_confirmButtonActionText)
        m_confirmButtonActionText->SetLocalisationKey(isNew ? Key::BUTTON_CREATE_CLUB : Key::BUTTON_CONFIRM);
    // Only founding a club costs gold, so the price is hidden when one is changed.
    SetActive(m_confirmButtonPrice, isNew);
    if (isNew && m_confirmButtonPrice)
        m_confirmButtonPrice->Show(Currency::Type::Gold, Clubs().ClubCreationCost());
    // This also runs when the configuration arrives, so it can't count on there being a club.
    // Without one the button is disabled.
    SetInteractable(m_confirmButton, m_editableClub && !IsBlank(OrEmpty(m_editableClub->name)));
}

// ---------------------------------------------------------------- what the player changes

void ClubEditorScreen::OnClubNameChanged(const std::string& name) {
    if (!m_editableClub) return;
    m_editableClub->name = name;
    // The button depends on the name, so it is updated with each change; the description has no
    // say in it.
    ShowConfirmButton();
}

void ClubEditorScreen::OnClubDescriptionChanged(const std::string& description) {
    if (m_editableClub) m_editableClub->description = description;
}

void ClubEditorScreen::OnHideInSearchTogglePressed(bool isHidden) {
    m_editableClub->joinType = isHidden ? ClubJoinType::Closed : ClubJoinType::Open;
}

void ClubEditorScreen::OnPressIconEdit() {
    // The popup gets a ClubIcon of its own, made from the club. The callback holds on to the club
    // itself, so a confirmed badge goes into the club it was opened for, even if m_editableClub
    // has been dropped or replaced by then.
    Navigation::OpenPopup(
        PopupNames::ClubIconEditorPopup,
        Make<ClubIconEditorPopupData>(Make<ClubIcon>(m_editableClub),
                                      [this, club = m_editableClub](const Shared<ClubIcon>& icon) {
                                          club->backgroundName = icon->backgroundName;
                                          // A new ColorDto takes the place of the old one, which
                                          // isn't altered for others that may hold it.
                                          club->backgroundColor = Make<ColorDto>(icon->backgroundColor);
                                          club->iconName = icon->iconName;
                                          club->iconColor = Make<ColorDto>(icon->iconColor);
                                          if (m_clubIconElement) m_clubIconElement->RefreshData(club);
                                      }));
}

// ---------------------------------------------------------------- sending it

void ClubEditorScreen::OnPressConfirm() {
    if (!m_editableClub) return;
    // A description of nothing but spaces and newlines is sent as an empty one.
    if (IsBlank(OrEmpty(m_editableClub->description))) m_editableClub->description = "";
    if (ReportsProfanity()) return;
    // A change is sent at once, while founding first goes through the price and a question to the
    // player.
    m_editMode == Mode::Edit ? Clubs().NetworkEditClub(m_editableClub) : Create();
}

// Both texts are checked before anything is shown, so two bad texts give two messages. The server
// can still refuse a text that passes here, and ShowFailure then reports it with the same
// messages.
bool ClubEditorScreen::ReportsProfanity() const {
    const auto isBad = [](const std::optional<std::string>& text) {
        return Game::ProfanityManager()->ContainsProfanity(OrEmpty(text));
    };
    const bool hasBadName = isBad(m_editableClub->name),
               hasBadDescription = isBad(m_editableClub->description);
    if (hasBadName) ShowMessage(Key::CLUB_CREATE_FAILED_PROFANITY_NAME);
    if (hasBadDescription) ShowMessage(Key::CLUB_CREATE_FAILED_PROFANITY_DESCRIPTION);
    return hasBadName || hasBadDescription;
}

void ClubEditorScreen::Create() {
    // With a cost of 500 and a balance of 350, 150 is missing and the shop popup is shown for that
    // amount. A balance of 500 or more gives zero or less, and the question follows.
    const int32_t missing =
        Clubs().ClubCreationCost() - Game::UserProfileManager()->Balance(Currency::Type::Gold);
    if (missing > 0) return MiniShopPopupData::Show(Currency::Type::Gold, missing);

    // The callback holds the club, so it can still be sent if the screen has let go of it before
    // the player agrees.
    AskToConfirm(Key::CONFIRM_PURCHASE_CREATE_CLUB_TITLE, Key::CONFIRM_PURCHASE_CREATE_CLUB,
                 [club = m_editableClub] {
                     // Set just before the request, so that it is in place when the gold is spent.
                     Analytics::SetCurrencyContext(Analytics::CurrencyContextSource::Club,
                                                   Analytics::CurrencyContextCategory::ClubCreate);
                     Clubs().NetworkCreateClub(club, Currency::GetCurrencyServerName(Currency::Type::Gold));
                 });
}

void ClubEditorScreen::OnCreated(const Value& payload) {
    // A payload of another type is ignored.
    const auto result = payload.If<ClubCreationResult>();
    if (!result) return;
    if (*result != ClubCreationResult::Success) return ShowFailure(*result);
    PlaySound(SoundClipNames::Purchase);
    Navigation::GoToScreen(ScreenNames::ClubScreen);
    // UserClub() is only read once the manager confirms that the player is in a club; the result
    // alone doesn't show that.
    if (Clubs().IsUserInClub())
        Analytics::Clubs::Created(Clubs().UserClub()->Club, Clubs().ClubCreationCost());
}

// Works like OnCreated, but nothing was bought, so there is no purchase sound and no report of a
// cost.
void ClubEditorScreen::OnEdited(const Value& payload) {
    const auto result = payload.If<ClubUpdateResult>();
    if (!result) return;
    if (*result != ClubUpdateResult::Success) return ShowFailure(*result);
    Navigation::GoToScreen(ScreenNames::ClubScreen);
}

}  // namespace torvex::game
