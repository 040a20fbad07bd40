/*
 * Lets the player try looks on the selected car, pay for them and equip them. m_preview holds two
 * looks, the applied one and the previewed one; a choice, a removal or a reset changes the
 * previewed one, and ShowPreview then puts it on the car and updates the buttons, cart, totals and
 * open panel. Buying only sends a request: the result comes back as a car event, and its handler
 * saves the look and makes it the applied one. Leaving the screen puts the applied look back on
 * the car.
 */
#include "ui/customisation/customisation_screen.h"

#include "core/events/game_event_codes.h"
#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/screens/navigation.h"
#include "engine/uikit/widgets/animated_value_text.h"
#include "game/base/game.h"
#include "game/customisation/car_customisations.h"
#include "game/garage/user_car_manager.h"
#include "game/hub/hub.h"
#include "game/player/user_profile_manager.h"
#include "game/popups/confirmation_popup_data.h"
#include "game/popups/ftue_step_data.h"
#include "game/popups/message_popup_data.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "ui/customisation/shopping_cart.h"
#include "ui/kit/elements.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/main/screen_manager.h"
#include "ui/upgrade/purchases.h"

namespace torvex::game {
namespace {

using Text = LocalisationKeys;

constexpr const char* kIntroduction = "Customisation_ShowIntroduction";

int32_t Credits() { return Game::UserProfileManager()->Balance(Currency::Type::CustomisationCredits); }

}  // namespace

DESCRIBE(CustomisationScreen, VantorScreenBase) {
    FIELDS(m_camera_area, m_panels, m_shoppingCart, m_reset_button, m_buy_button,
           m_buy_button_description_text, m_totals, m_item_source_text, m_item_source_text_parent,
           m_customisationCreditsBalance);
    OPERATIONS(OnResetButton, OnBuyButton);
}

// ---------------------------------------------------------------- opening and closing

void CustomisationScreen::OnCreate() {
    VantorScreenBase::OnCreate();
    for (const auto& panel : m_panels) panel->Init(Ref(this));
}

void CustomisationScreen::RefreshContent(const Value& payload) {
    VantorScreenBase::RefreshContent(payload);
    // It has to precede LoadSelectedCar, which takes whatever the car wears as the applied look.
    // After the screen has been closed no car is held, and the call does nothing.
    Wear(m_preview.applied);  // a refresh while open must not take an unpaid look for the car's own
    LoadSelectedCar();
    if (Hub::Exists()) Hub::Get()->SetTouchRegion(m_camera_area);
    // Opens the first tab, so at least one panel must exist. This also runs ShowPreview for the
    // car just loaded.
    OnCustomisationButton(m_panels.front());
    m_customisationCreditsBalance->SetFormat("#,##0");
    // Start and end are equal, so the balance stands at once instead of counting up.
    m_customisationCreditsBalance->SetTarget(Credits(), Credits());
}

void CustomisationScreen::LoadSelectedCar() {
    const Shared<UserCar> car = Game::UserCarManager()->SelectedUserCar();
    const Shared<CarCustomisationOptions> options = Game::CarCustomisations().GetAvailableOptions(car);
    m_car_customisation = Game::CarCustomisations().GetCustomisation(car);
    // Cleared before the options are checked, so that nothing of the previous car's preview
    // survives the early return.
    m_preview = {};
    if (!options) {
        // Having no car selected is passed over quietly; a car without options is logged.
        if (car)
            Debug::LogError("Unable to find available customisation options for user car " +
                            car->userCarId.ToString());
        return;
    }
    // Both looks start out the same, so a freshly loaded car has no change to buy or discard.
    m_preview.applied = m_preview.previewed = *m_car_customisation->Records();
    m_preview.options = *options;
    // Has to follow the assignment, which would bring the removed records back.
    m_preview.options.RemoveAllExcludeFromStoreRecords();
    m_preview.owned = car->getCustomisations(*Game::CarCustomisationDatabase());
}

void CustomisationScreen::OnWillTransitionIn() {
    VantorScreenBase::OnWillTransitionIn();
    // This is also how the result of a purchase started in OnBuyButton reaches the screen.
    SubscribeTo(GameEventCode::UserCar_CarCustomisationsChanged,
                &CustomisationScreen::OnCarCustomisationsChanged);
    SubscribeTo(GameEventCode::UserProfile_CustomisationCreditsChanged,
                &CustomisationScreen::OnUserCustomisationCreditsChanged);
}

void CustomisationScreen::OnHasTransitionedIn() {
    VantorScreenBase::OnHasTransitionedIn();
    // Switched off again in OnWillTransitionOut; the two calls belong together.
    if (Hub::Exists()) Hub::Get()->SetCarCustomisationPreviewActive(true);
    if (!VantorPlayerPrefs::GetBool(kIntroduction, true)) return;
    VantorPlayerPrefs::SetBool(kIntroduction, false);
    Navigation::OpenPopup(PopupNames::FTUEInfoPopup, Make<FTUEInfoPopupData>(FTUEInfo::Customisation));
}

void CustomisationScreen::OnBackButton() {
    // With nothing to lose, back works as on other screens. Otherwise the player is asked first,
    // and the question's wording depends on whether the changes cost anything.
    if (!IsOpen() || !m_preview.HasChanges()) return VantorScreenBase::OnBackButton();
    const auto question = Make<ConfirmationPopupData>(
        Text::CUSTOMISATION,
        m_preview.HasCosts() ? Text::CUSTOMISATION_CONFIRM_DISCARD_CHANGES
                             : Text::CUSTOMISATION_CONFIRM_DISCARD_CHANGES_ZERO_COST,
        [] { Navigation::GoToScreen(ScreenNames::CarScreen); });
    question->m_confirmButtonLabel = Text::BUTTON_YES;
    question->m_cancelButtonLabel = Text::BUTTON_NO;
    question->m_showCloseButton = true;
    Navigation::OpenPopup(PopupNames::ConfirmationPopup, question);
}

// Every way out passes here.
void CustomisationScreen::OnWillTransitionOut() {
    VantorScreenBase::OnWillTransitionOut();
    // Must come before the car is let go on the next line, since Wear does nothing without one;
    // the unpaid look would stay on the car.
    Wear(m_preview.applied);
    m_car_customisation = nullptr;
    // The look is restored above this check, so that happens without a hub as well.
    if (!Hub::Exists()) return;
    Hub::Get()->SetCarCustomisationPreviewActive(false);
    Hub::Get()->SetTouchRegion(nullptr);
    Hub::Get()->SetDefaultCamera();
}

// ---------------------------------------------------------------- trying on

void CustomisationScreen::OnCustomisationButton(const Ref<CustomisationScreenPaintPanel>& panel) {
    // The panel is made active before it opens and before ShowPreview, which updates active panels
    // alone.
    for (const auto& other : m_panels) SetActive(other, other == panel);
    panel->Open();
    ShowPreview();
}

void CustomisationScreen::CustomisationSelected(const CustomisationOption& option) {
    m_preview.Choose(option);
    ShowPreview();
}

void CustomisationScreen::OnRemoveRecord(CustomisationRecordType area) {
    // Reached from the cart, where taking out a row undoes the choice for that area and leaves the
    // others.
    m_preview.Revert(area);
    ShowPreview();
}

void CustomisationScreen::OnResetButton() {
    m_preview.previewed = m_preview.applied;
    ShowPreview();
}

void CustomisationScreen::Wear(const CarCustomisationRecords& look) {
    // The car gets a new copy of the records, so later changes to m_preview don't reach it until
    // the next call.
    if (m_car_customisation) m_car_customisation->SetRecords(Make<CarCustomisationRecords>(look));
}

// To be called after a change to m_preview; without it the car, buttons and cart would go on
// showing the earlier choice.
void CustomisationScreen::ShowPreview() {
    Wear(m_preview.previewed);
    UpdateBuyButton();
    SetInteractable(m_reset_button, m_preview.HasChanges());
    // The callback ends in ShowPreview again, so the cart must bear being refilled from within its
    // own callback.
    m_shoppingCart->RefreshData(m_preview.Cart(),
                                [this](CustomisationRecordType area) { OnRemoveRecord(area); });
    UpdateItemSourceText();
    // Hidden panels are skipped and catch up when OnCustomisationButton turns to them.
    for (const auto& panel : m_panels)
        if (panel->GetNode()->IsActive()) panel->UpdatePanelSelection();
}

void CustomisationScreen::UpdateBuyButton() {
    // Three states follow: nothing pending disables the button and reads as equipped, a pending
    // change that costs something offers to buy, and a free one offers to equip.
    const bool isPending = m_preview.HasPendingChange();
    SetInteractable(m_buy_button, isPending);
    SetText(m_buy_button_description_text, Localise(!isPending             ? Text::BUTTON_EQUIPPED
                                                    : m_preview.HasCosts() ? Text::BUTTON_BUY
                                                                           : Text::BUTTON_EQUIP));
    for (const auto& [currency, amount] : m_totals) {
        // Currencies that the look doesn't need are hidden: with 500 cash and 0 gold, just the
        // cash total shows.
        SetActive(amount, isPending && m_preview.Total(currency) > 0);
        amount->Show(currency, m_preview.Total(currency));
    }
}

void CustomisationScreen::UpdateItemSourceText() {
    using Source = UnpurchasableShopItemAvailability;
    const Source source = m_preview.ItemSource();
    SetActive(m_item_source_text_parent, source != Source::None);
    // Set even for None, when the last text is chosen, but its parent is hidden then.
    SetText(m_item_source_text,
            Localise(source == Source::Events       ? Text::CAR_CUSTOMISATION_ITEM_AVAILABILITY_EVENTS
                     : source == Source::LootCrates ? Text::CAR_CUSTOMISATION_ITEM_AVAILABILITY_CRATES
                                                    : Text::CAR_CUSTOMISATION_ITEM_AVAILABILITY_BOTH));
}

// ---------------------------------------------------------------- buying

void CustomisationScreen::OnBuyButton() {
    if (!m_car_customisation) return;
    // Cash is checked before gold, and the first shortfall ends the purchase before anything is
    // requested.
    for (const Currency::Type currency : {Currency::Type::Cash, Currency::Type::Gold})
        if (!HasEnoughOrOfferMore(currency, m_preview.Total(currency))) return;
    // Credits equal to the total are enough. A shortfall brings a message about earning more
    // instead of an offer.
    if (Credits() < m_preview.Total(Currency::Type::CustomisationCredits))
        return Navigation::OpenPopup(
            PopupNames::MessagePopup,
            Make<MessagePopupData>(Text::CUSTOMISATION_SCREEN_CUSTOMISATION_CREDITS_EARN_MORE));

    // Sends the equipable look, which may differ from the previewed one. Nothing is marked as
    // applied yet; that waits for OnCarCustomisationsChanged.
    Game::UserCarManager()->BuyCustomisations(m_car_customisation->UserCarID(), m_preview.Equipable());
}

// A look that can't be saved stays a pending change. It is paid for by then, so trying again is free.
void CustomisationScreen::OnCarCustomisationsChanged(const Value& payload) {
    // A payload of another type and a null car both end up as null, and are logged.
    const Shared<UserCar> car = payload.If<Shared<UserCar>>().value_or(nullptr);
    if (!car)
        return Debug::LogError(
            "CustomisationScreen:OnCarCustomisationsChanged expected to receive a UserCar.");
    // The event may concern another car, or come after the screen has let its car go.
    if (!m_car_customisation || car->userCarId != m_car_customisation->UserCarID()) return;

    // Renewed first, so that the steps below work from what the car owns now.
    m_preview.owned = car->getCustomisations(*Game::CarCustomisationDatabase());
    m_preview.previewed = m_preview.Equipable();
    Wear(m_preview.previewed);
    // The applied look moves on only when saving succeeds. Until then leaving the screen or
    // resetting goes back to the old one.
    if (m_car_customisation->ApplyToProfile()) {
        m_preview.applied = m_preview.previewed;
        PlaySound(SoundClipNames::PurchaseCustomisations);
    }
    // Ownership has changed, so the open panel is refreshed in full; ShowPreview alone would
    // update just its selection.
    for (const auto& panel : m_panels)
        if (panel->GetNode()->IsActive()) panel->Refresh();
    ShowPreview();
}

void CustomisationScreen::OnUserCustomisationCreditsChanged(const Value& payload) {
    const auto change = payload.If<Shared<UserProfileManager::ValueChanged>>().value_or(nullptr);
    if (!change)
        return Debug::LogError(
            "CustomisationScreen:OnUserCustomisationCreditsChanged expected to receive a ValueChanged "
            "object.");
    // Ends a count still under way before the new one starts: a change from 120 to 150 runs
    // between exactly those two values.
    m_customisationCreditsBalance->ResetAnim();
    m_customisationCreditsBalance->SetTarget(change->OldValue, change->NewValue);
}

namespace {

// Serves as the data of the samples below: it turns the introduction popup off and hands the
// screen an empty payload.
Value WithoutIntroduction() {
    VantorPlayerPrefs::SetBool(kIntroduction, false);
    return {};
}

// Tries on one row of each area, in the order of kCustomisationAreas, and turns to a tab. A heading stands for the row
// below it.
ScreenSample::Setup TryingOn(const char* variant, std::array<size_t, 4> rows, int tab) {
    // The step in "then" runs after this function has returned, so it captures the rows and the
    // tab by value.
    return {.name = ScreenNames::CustomisationScreen,
            .variant = variant,
            .data = WithoutIntroduction,
            .then = [=] {
                const auto screen = ScreenManager::Get()->GetNode()->FindInChildren<CustomisationScreen>();
                for (size_t area = 0; area < rows.size(); ++area) {
                    const auto options = screen->Preview().Rows(kCustomisationAreas[area]);
                    // A heading has no option, and adding the flag moves on by one: if row 22 is a
                    // heading, row 23 is tried on. A row past the end throws from at().
                    const bool isHeading = !options.at(rows[area]).option;
                    screen->CustomisationSelected(*options.at(rows[area] + isHeading).option);
                }
                // The tab is turned after the choices are made, and the refresh then fills it with
                // them in place.
                screen->Panels().front()->OnToggleSelected(tab);
                screen->Panels().front()->Refresh();
            }};
}

const ScreenSample kUnchanged({.name = ScreenNames::CustomisationScreen, .data = WithoutIntroduction});
// Tries on row 22 of the first area, 2 of the second, 6 of the third and 2 of the fourth, then
// shows tab 0.
const ScreenSample kFullCart(TryingOn("cart", {22, 2, 6, 2}, 0));
const ScreenSample kNotForSale(TryingOn("locked", {29, 3, 1, 1}, 0));
const ScreenSample kWheels(TryingOn("wheels", {4, 1, 2, 3}, 1));
const ScreenSample kDecals(TryingOn("decals", {4, 3, 2, 3}, 3));

}  // namespace

}  // namespace torvex::game
