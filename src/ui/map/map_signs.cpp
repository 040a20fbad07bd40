/*
 * Drives the signs on the map: how they appear and attract attention, what a locked tier says, and
 * when the airport can be entered. WorldMapTransitionableElement holds the shared fading and
 * animation, on which LockedTierElement and AirportElement build. AirportElement draws its state
 * in Refresh and asks InFocusLock again when it is pressed.
 */
#include "ui/map/map_signs.h"

#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/screens/animated_ui.h"
#include "game/base/game.h"
#include "game/entry/race_state.h"
#include "ui/entry/race_looks.h"
#include "ui/kit/widgets.h"
#include "ui/map/airport.h"

namespace torvex::game {
namespace {

LocalisationKeys UnlockText(CarClass carClass, int32_t tier) {
    using Key = LocalisationKeys;
    constexpr Key kFromSecondTier[] = {Key::MAP_REGION_UNLOCK_CRITERIA_D, Key::MAP_REGION_UNLOCK_CRITERIA_C,
                                       Key::MAP_REGION_UNLOCK_CRITERIA_B, Key::MAP_REGION_UNLOCK_CRITERIA_A};
    // Tiers 2 to 5 of the road class have their own texts: tier 2 takes index 0, tier 5 index 3.
    // Other tiers and classes fall through to the choice by class.
    if (carClass == CarClass::Road && tier >= 2 && tier - 2 < std::ssize(kFromSecondTier))
        return kFromSecondTier[tier - 2];
    return KeyByClass(carClass, Key::MAP_REGION_UNLOCK_CRITERIA_D, Key::MAP_REGION_UNLOCK_CRITERIA_S,
                      Key::None);
}

}  // namespace

DESCRIBE(WorldMapSignsGrip, Component) {}
DESCRIBE(WorldMapTransitionableElement, Component) { FIELDS(m_canvasGroup, m_animator, m_highlight); }
DESCRIBE(LockedTierElement, WorldMapTransitionableElement) {
    FIELDS(m_lockedTierText, m_stripesImage, m_lockBackgroundImage);
}
DESCRIBE(AirportElement, WorldMapTransitionableElement) {
    FIELDS(m_panelButton, m_lockedRoot, m_footerBox);
    OPERATIONS(OpenAirport);
}

void WorldMapTransitionableElement::SetAlpha(float alpha) {
    if (m_canvasGroup) m_canvasGroup->SetAlpha(alpha);
}

void WorldMapTransitionableElement::TransitionIn(std::function<void()> callback) {
    // Where no animation can play, the sign is shown and the callback runs at once. It is called
    // unchecked, so it must not be empty.
    if (!IsHidden() || !m_animator || !IsActiveAndEnabled()) {
        Show();
        return callback();
    }
    m_animator->SetTrigger("TransitionIn", std::move(callback));
    Start(ShowOnceAnimated());
}

// It mustn't be seen at full size before the animator has taken hold of it.
Routine WorldMapTransitionableElement::ShowOnceAnimated() {
    co_await EndOfFrame();
    Show();
}

void WorldMapTransitionableElement::SetAttractState(EventNodeAnimationType type) {
    // The exchange stores the new state and compares the old one, so a repeated call leaves the
    // animator alone. Without an animator nothing is stored.
    if (!m_animator || std::exchange(m_attractState, type) == type) return;
    constexpr auto kLast = static_cast<float>(EventNodeAnimationType::GlintAroundShieldEdges);
    m_animator->WakeAnimator();
    // Scales the state so that GlintAroundShieldEdges gives 1 and a state numbered 0 gives 0.
    m_animator->SetFloat("AttractState", static_cast<float>(type) / kLast);
}

void LockedTierElement::Refresh(CarClass carClass, int32_t tier) {
    SetText(m_lockedTierText, Localise(UnlockText(carClass, tier)));
    SetTint(m_stripesImage, RaceColour(carClass, tier));
    SetTint(m_lockBackgroundImage, RaceColour(carClass, tier));
}

bool AirportElement::InFocusLock() {
    // A lesson locks the airport unless it leads to Italy. Without a lesson, a focused event locks
    // it.
    return LeadingLesson() ? !IsOnTheWayToItaly() : FocusedEventHere() != nullptr;
}

void AirportElement::Refresh() {
    // No map at all counts as being at home.
    const bool isAtHome = !WorldMap::Exists() || WorldMap::Get()->WorldLocation() == WorldLocation::World;
    SetActive(m_footerBox, isAtHome && HasNewsAbroad(CarClass::Italy));
    SetActive(m_highlight, isAtHome && IsOnTheWayToItaly());
    SetActive(m_lockedRoot, InFocusLock());
    SetInteractable(m_panelButton, !InFocusLock());
}

void AirportElement::OpenAirport() {
    // The lock is tested again, because it may have changed since Refresh set the button.
    if (!WorldMap::Exists() || InFocusLock()) return;
    Navigation::OpenPopup(PopupNames::AirportPopup, Make<AirportPopupData>(WorldMap::Get()->WorldLocation()));
}

}  // namespace torvex::game
