/*
 * Shows the player's balances, level, trophies and picture, and keeps itself at the right depth
 * among popups. Currency counts are polled every frame, while experience, level and trophies
 * arrive as events; a lock holds back both until the unlock event. Opening the bar records the
 * popup or screen it belongs to in m_openedBy and subscribes to the events that drive everything
 * else. When popups leave, that record decides whether the bar closes with them, moves to another
 * depth or returns to its original one.
 */
#include "ui/hub/top_bar.h"

#include "core/events/game_event_codes.h"
#include "game/base/game.h"
#include "game/data/levels.h"
#include "game/entry/race_state.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/player/currency_animation_manager.h"
#include "game/player/ftue_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/popups/shortfall_data.h"
#include "game/race/race_controller.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"
#include "ui/main/destinations.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {
namespace {

Shared<TorvexRacingUserAppProfile> Profile() {
    return Game::Exists() ? Game::UserProfileManager()->UserProfile() : nullptr;
}

// A popup that does not set overlays never counts, even if its list names the bar.
bool ShouldShowWithPopup(const Ref<VantorScreenBase>& popup) {
    return popup && popup->DoesSetOverlays() &&
           std::ranges::count(popup->Overlays(), OverlayNamesClass(OverlayNames::TopBar)) > 0;
}

}  // namespace

DESCRIBE(TopBar, VantorScreenBase) {
    FIELDS(m_profileGroup, m_profilePicture, m_defaultProfilePictureSprite, m_cash, m_gold, m_level,
           m_trophies, m_levelFillAmount, m_trophiesIcon, m_currencyShopButton, m_fuelButton,
           m_trophiesButton);
    FIELDS(m_keysGroup, m_objectsToToggleWhenShowingKeys, m_goldKeysText, m_silverKeysText, m_bronzeKeysText);
    OPERATIONS(OnCurrencyShopClicked, OnFuelButtonClicked);
}

void TopBar::RefreshContent(const Value& payload) {
    VantorScreenBase::RefreshContent(payload);
    UpdateButtons(ScreenManager::Get()->IsOverlayOpen(OverlayNames::ShopCurrencyOverlay));
    // The trophies button is set only on a refresh; the other two also follow overlay and live
    // event changes.
    SetInteractable(m_trophiesButton, AreButtonsEnabled());
    UpdateKeysBalanceVisibility();
    SetActive(m_profileGroup, ScreenManager::Get()->IsCurrentScreen(ScreenNames::CarScreen));
    ShowProfile();
}

void TopBar::OnWillTransitionIn() {
    VantorScreenBase::OnWillTransitionIn();
    const Ref<ScreenManager> screens = ScreenManager::Get();
    // Kept from the first opening only, and read before the bar can be raised below, so a raised
    // order is never taken for the original.
    if (!m_originalSortingOrder) m_originalSortingOrder = GetLowestSortingOrder();
    // A popup that led to this screen may still be open, and must not take the bar with it.
    const Ref<VantorScreenBase> popup = screens->CurrentPopup();
    if (popup) screens->PlaceAboveAllScreens(*this);
    // A popup that does not ask for the bar still has the bar placed above it, but the bar then
    // belongs to the screen, so that popup's leaving does not close it.
    m_openedBy = ShouldShowWithPopup(popup) ? popup : screens->CurrentScreen();

    if (VantorSocial_New::Exists()) {
        auto& pictureLoaded = VantorSocial_New::Get()->Facebook().ProfilePictureLoaded;
        // The bar can open many times, so the earlier listener is removed first; otherwise one
        // picture would be reported more than once.
        pictureLoaded.Remove(m_pictureListener);
        m_pictureListener = pictureLoaded.Add(this, &TopBar::OnProfilePictureLoaded);
    }

    // The payload carries the new value but not its kind, so each subscription keeps its own copy
    // of the code.
    for (const GameEventCode code :
         {GameEventCode::UserProfile_XPChanged, GameEventCode::UserProfile_LevelChanged,
          GameEventCode::UserProfile_TrophiesChanged})
        SubscribeTo(code, [this, code](const Value& payload) { OnValueChanged(code, payload); });
    SubscribeTo(GameUIEventCode::TopBar_Lock, [this] { m_isLocked = true; });
    SubscribeTo(GameUIEventCode::TopBar_Unlock, [this] { OnUnlock(); });
    SubscribeTo(GameUIEventCode::TopBar_Hide, [this] { EnableCanvas(false); });
    SubscribeTo(GameUIEventCode::TopBar_Show, [this] { EnableCanvas(true); });
    SubscribeTo(GameUIEventCode::FacebookPopup_ServerLogInSuccess, [this] { SetProfilePicture(); });
    // A focused event can keep the buttons off on the map, so they are worked out again once the
    // focus ends.
    SubscribeTo(GameUIEventCode::LiveEvent_FocusFinished, [this] {
        UpdateButtons(ScreenManager::Get()->IsOverlayOpen(OverlayNames::ShopCurrencyOverlay));
    });
    // Any overlay other than the currency shop gives false here, which lets the shop button work
    // again if the buttons are enabled at all.
    SubscribeTo(VantorUIEventCode::OverlayOpened, [this](const Value& payload) {
        UpdateButtons(payload.As<Ref<VantorScreenBase>>()->OverlayName() ==
                      OverlayNames::ShopCurrencyOverlay);
    });
    SubscribeTo(VantorUIEventCode::PopupWillTransitionIn, [this](const Value& payload) {
        if (ShouldShowWithPopup(payload.As<Ref<VantorScreenBase>>()))
            ScreenManager::Get()->PlaceAboveAllScreens(*this);
    });
    SubscribeTo(VantorUIEventCode::PopupWillTransitionOut, &TopBar::OnPopupWillTransitionOut);
    SubscribeTo(VantorUIEventCode::PopupHasTransitionedOut, &TopBar::OnPopupHasTransitionedOut);
}

void TopBar::OnHasTransitionedOut() {
    VantorScreenBase::OnHasTransitionedOut();
    m_outOfFuelPopupOpen = false;
    RestoreSortingOrder();
}

// ---------------------------------------------------------------- values

void TopBar::ShowProfile() {
    const auto profile = Profile();
    if (!profile) return;
    const UserProfileManager& wallet = *Game::UserProfileManager();
    using Type = Currency::Type;
    for (const auto& [label, currency] : {std::pair{m_cash, Type::Cash},
                                          {m_gold, Type::Gold},
                                          {m_goldKeysText, Type::GoldKey},
                                          {m_silverKeysText, Type::SilverKey},
                                          {m_bronzeKeysText, Type::BronzeKey}})
        SetText(label, FormatAmount(wallet.Balance(currency)));
    // These go through Apply directly rather than OnValueChanged, so they are shown at once and
    // never queued.
    Apply({GameEventCode::UserProfile_XPChanged, profile->xp});
    Apply({GameEventCode::UserProfile_LevelChanged, profile->level});
    Apply({GameEventCode::UserProfile_TrophiesChanged, profile->trophies});
    SetProfilePicture();
}

void TopBar::SetProfilePicture() {
    // The default sprite stands in when there is no social service, no user or no picture yet. A
    // later log-in runs this again.
    const auto user = VantorSocial_New::Exists()
                          ? VantorSocial_New::Get()->PlayerUser(ESocialProvider::k_eFacebook)
                          : nullptr;
    SetSprite(m_profilePicture, user && user->ProfilePicture ? Sprite::Of(user->ProfilePicture)
                                                             : m_defaultProfilePictureSprite.Get());
}

// Reading a count moves it on, so a locked bar also holds the counts.
void TopBar::OnUpdate() {
    if (m_isLocked || !Game::Exists()) return;
    CurrencyAnimationManager& counts = *Game::CurrencyAnimationManager();
    // A label whose count may not update keeps its last text, such as the balance written by
    // ShowProfile.
    if (counts.CanUpdateCash()) SetText(m_cash, FormatAmount(counts.Cash()));
    if (counts.CanUpdateGold()) SetText(m_gold, FormatAmount(counts.Gold()));
    if (counts.CanUpdateGoldKeys()) SetText(m_goldKeysText, FormatAmount(counts.GoldKeys()));
    if (counts.CanUpdateSilverKeys()) SetText(m_silverKeysText, FormatAmount(counts.SilverKeys()));
    if (counts.CanUpdateBronzeKeys()) SetText(m_bronzeKeysText, FormatAmount(counts.BronzeKeys()));
}

void TopBar::OnValueChanged(GameEventCode code, const Value& payload) {
    // A payload of another type, or a null one, is ignored.
    const auto change = payload.If<Shared<UserProfileManager::ValueChanged>>().value_or(nullptr);
    if (!change) return;
    if (m_isLocked)
        m_pendingValuesToUpdate.push_back({code, change->NewValue});
    else
        Apply({code, change->NewValue});
}

void TopBar::OnUnlock() {
    m_isLocked = false;
    // The queue is emptied before its values are applied, so each is used once. They go in order
    // of arrival: trophies of 100 and then 120 end on 120.
    for (const PendingValue& value : std::exchange(m_pendingValuesToUpdate, {})) Apply(value);
}

// Any code other than level or trophies is treated as experience, so a newly subscribed code needs
// a branch of its own here.
void TopBar::Apply(const PendingValue& value) {
    if (value.EventCode == GameEventCode::UserProfile_LevelChanged) {
        SetText(m_level, std::to_string(value.NewValue));
    } else if (value.EventCode == GameEventCode::UserProfile_TrophiesChanged) {
        SetText(m_trophies, FormatAmount(value.NewValue));
        SetSprite(m_trophiesIcon, SpritesPalette::GetTrophySmallSprite(
                                      Game::PVGEventManager()->CalculateTrophyBandIndex(value.NewValue)));
    } else if (m_levelFillAmount && Profile()) {
        // The fill is worked out against the profile's level at this moment, which for a queued
        // value may be later than when it arrived.
        m_levelFillAmount->SetFill(
            Levelling::GetProgress(Profile()->level, static_cast<float>(value.NewValue)));
    }
}

void TopBar::UpdateKeysBalanceVisibility() {
    const bool showsKeys = ScreenManager::Get()->IsScreenOpen(ScreenNames::ShopScreen);
    SetActive(m_keysGroup, showsKeys);
    for (const Ref<Node>& other : m_objectsToToggleWhenShowingKeys) SetActive(other, !showsKeys);
}

// ---------------------------------------------------------------- buttons

bool TopBar::AreButtonsEnabled() {
    // Game is checked before its tutorial manager is used. During a race, or until the ladder
    // introduction is completed, the buttons stay off on every screen.
    if (RaceController::Exists() || !Game::Exists() ||
        !Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::LadderIntroduction))
        return false;
    const ScreenManager& screens = *ScreenManager::Get();
    const bool isOnMap = screens.IsScreenOpen(ScreenNames::WorldMapScreen) ||
                         screens.IsScreenOpen(ScreenNames::ItalyMapScreen);
    // A focused event or a class lesson blocks the buttons only while one of the two maps is open.
    return !isOnMap || (!FocusedEventHere() && !IsClassLessonRunning());
}

void TopBar::UpdateButtons(bool isCurrencyShopOpen) {
    SetInteractable(m_currencyShopButton, AreButtonsEnabled() && !isCurrencyShopOpen);
    SetInteractable(m_fuelButton, AreButtonsEnabled());
}

void TopBar::OnCurrencyShopClicked() {
    if (!ScreenManager::Exists()) return;
    Navigation::CloseAllPopups();
    GoToShop(OverlayNames::ShopCurrencyOverlay);
}

void TopBar::OnFuelButtonClicked() {
    // The flag is read and set in one step: the first press finds false and opens the popup, and
    // further presses return here until that popup or the bar has transitioned out.
    if (std::exchange(m_outOfFuelPopupOpen, true)) return;
    const auto data = Make<OutOfFuelPopupData>();
    data->ShowFillAllButton = true;
    Navigation::OpenPopup(PopupNames::OutOfFuelPopup, data);
}

// ---------------------------------------------------------------- depth

void TopBar::OnPopupWillTransitionOut(const Value& payload) {
    if (payload.As<Ref<VantorScreenBase>>() == m_openedBy) return Close();

    const Ref<VantorScreenBase> popup = ScreenManager::Get()->CurrentPopup();
    if (!popup) {
        // The opener was a popup other than the one leaving, yet none is current any more, so the
        // bar has nothing left to belong to.
        if (m_openedBy && m_openedBy->IsPopup()) return Close();
        // This only notes that the order is to be restored. The bar keeps its depth until the
        // popup has finished leaving.
        m_restoreOriginalSortingOrder = static_cast<bool>(m_openedBy);
    } else if (!ShouldShowWithPopup(popup)) {
        // The bar goes just beneath a popup that does not want it: a lowest order of 20 gives 19,
        // and 0 stays 0.
        SetSortingOrder(std::max(popup->GetLowestSortingOrder() - 1, 0));
    } else if (popup->GetHighestSortingOrder() + 1 > GetHighestSortingOrder()) {
        // The bar is only ever raised here. With the popup's highest order at 30, a bar at 30
        // moves to 31, while one at 31 or above stays put.
        SetSortingOrder(popup->GetHighestSortingOrder() + 1);
    }
}

// A popup that shows the bar may have opened while the last one was leaving.
void TopBar::OnPopupHasTransitionedOut(const Value& payload) {
    // If a popup that shows the bar is current, the flag stays set and the next popup to finish
    // leaving tries again.
    if (m_restoreOriginalSortingOrder && !ShouldShowWithPopup(ScreenManager::Get()->CurrentPopup()))
        RestoreSortingOrder();
    if (payload.As<Ref<VantorScreenBase>>()->PopupName() == PopupNames::OutOfFuelPopup)
        m_outOfFuelPopupOpen = false;
}

void TopBar::RestoreSortingOrder() {
    // Without a recorded order, which the first opening supplies, the depth is left as it is and
    // only the flag is cleared.
    if (m_originalSortingOrder) SetSortingOrder(*m_originalSortingOrder);
    m_restoreOriginalSortingOrder = false;
}

}  // namespace torvex::game
