/*
 * Draws the score side of a smash event: best score, bolt bar, three crates and the button for the
 * next run. Refresh stores the event and passes the player's record on to the score and the
 * buttons, while RefreshIAPCost sets the price by itself whenever the store changes. A tap on a
 * crate looks up its prize in the stored event and opens the crate popup. A missing record stands
 * for a player who has not driven yet.
 */
#include "ui/smash_events/smash_panel.h"

#include "engine/uikit/localisation/texts.h"
#include "game/live_events/smash_event_manager.h"
#include "platform/store/iap_manager.h"
#include "ui/kit/widgets.h"
#include "ui/race/smash_bar.h"
#include "ui/smash_events/crate_info_popup.h"

namespace torvex::game {

using Key = LocalisationKeys;

DESCRIBE(SmashEventRewardElement, Component) {
    FIELDS(m_lootType, m_defaultBackground, m_claimedBackground, m_filledStars, m_points, m_lootCrateImage,
           m_lootCrateDefaultColor, m_lootCrateClaimedColor, m_claimedLabel);
}
DESCRIBE(EventSmashPanel, Component) {
    FIELDS(m_bestScoreValue, m_boltBar, m_boltBarBorders, m_bronzeBoxReward, m_silverBoxReward,
           m_goldBoxReward, m_firstRunInfoParent);
    FIELDS(m_freeRaceButton, m_IAPRaceButton, m_freeRaceUnlockedLayout, m_freeRaceLockedLayout,
           m_freeRaceLabel, m_IAPRaceCostText);
    OPERATIONS(OnOpenLootCrateInfo);
}

void SmashEventRewardElement::Refresh(int32_t points, bool isCompleted) {
    // Any type other than gold and silver gets the bronze picture. The colour passed along tells a
    // won crate from an open one.
    LoadPicture(m_lootCrateImage,
                m_lootType == LootType::Gold     ? kGoldSmallCrateName
                : m_lootType == LootType::Silver ? kSilverSmallCrateName
                                                 : kBronzeSmallCrateName,
                ScreenImageFlags::Map, isCompleted ? m_lootCrateClaimedColor : m_lootCrateDefaultColor);
    SetText(m_points, FormatAmount(points));
    for (const Ref<Graphic>& star : m_filledStars) SetActive(star, isCompleted);
    SetActive(m_defaultBackground, !isCompleted);
    SetActive(m_claimedBackground, isCompleted);
    SetActive(m_claimedLabel, isCompleted);
}

void EventSmashPanel::Refresh(const Shared<SmashEvent>& event, const Shared<SmashEventPlayerData>& entry) {
    // The event is stored first, because ShowScore and ShowRaceButtons read it from the member.
    m_smashEvent = event;
    ShowScore(entry);
    ShowRaceButtons(entry);
    SetActive(m_firstRunInfoParent, !entry || entry->hasFreeRun);
}

void EventSmashPanel::ShowScore(const Shared<SmashEventPlayerData>& entry) {
    const int32_t best = entry ? entry->highestPoints : 0;
    SetText(m_bestScoreValue, FormatAmount(best));
    const std::vector<int32_t> steps = SmashEventManager::GetPointStepsForSmashEvent(m_smashEvent);
    const Ref<SmashEventRewardElement> crates[] = {m_bronzeBoxReward, m_silverBoxReward, m_goldBoxReward};
    // Each crate needs its own step. With fewer than three, crates and bar keep their last state
    // and only the score is new.
    if (steps.size() < std::size(crates)) return;
    // One index serves steps, crates and prizesWon alike, bronze being 0. With prizesWon {0} only
    // the bronze crate is drawn as won.
    for (size_t i = 0; i < std::size(crates); ++i)
        if (crates[i])
            crates[i]->Refresh(steps[i], entry && entry->prizesWon.Exists() &&
                                             entry->prizesWon.Contains(static_cast<int32_t>(i)));
    if (m_boltBar)
        m_boltBar->SetValue(SmashBarFill(
            best, SmashEventManager::GetNumStarsForSmashEvent(m_smashEvent, best), steps, m_boltBarBorders));
}

// The first run is free. A run that was paid but not driven waits as a free one.
void EventSmashPanel::ShowRaceButtons(const Shared<SmashEventPlayerData>& entry) {
    // A waiting run shows the free button, even in a completed event. With no run left, a
    // completed event shows that button locked, and any other event shows the paid button instead.
    // So the two buttons are never visible together.
    const bool isCompleted = Game::SmashEventManager()->IsEventCompleted(m_smashEvent),
               isFirst = !entry || entry->hasFreeRun, hasRun = !entry || entry->HasRun();
    SetActive(m_freeRaceButton, isCompleted || hasRun);
    SetInteractable(m_freeRaceButton, hasRun);
    SetActive(m_freeRaceUnlockedLayout, hasRun);
    SetActive(m_freeRaceLockedLayout, isCompleted && !hasRun);
    SetText(m_freeRaceLabel, Localise(isFirst ? Key::SMASH_MAP_BUTTON_FREE_RUN : Key::BUTTON_RACE));
    SetActive(m_IAPRaceButton, !isCompleted && !hasRun);
}

void EventSmashPanel::RefreshIAPCost(bool isStoreAvailable, const Shared<SmashEvent>& event) {
    // A closed store, a missing event and a product without a price all end in the same text for
    // unavailable. The button itself is not touched.
    const auto price =
        isStoreAvailable && event
            ? IAPManager::GetIAPFormattedPrice(Game::SmashEventManager()->IapIdForSmashEvent(event))
            : std::nullopt;
    SetText(m_IAPRaceCostText, price.value_or(Localise(Key::BUTTON_UNAVAILABLE)));
}

// The lesson lets nothing else be tapped, so any tap ends it.
void EventSmashPanel::OnOpenLootCrateInfo(int32_t lootCrateIndex) {
    // The overlay closes before the checks, so the lesson ends even when no crate can be shown.
    Navigation::CloseOverlay(OverlayNames::FTUESmashEventRacePopupOverlay);
    // The index counts into the event's prizes: with three of them 0 to 2 pass, while -1 and 3
    // stop here.
    if (!m_smashEvent || lootCrateIndex < 0 || lootCrateIndex >= m_smashEvent->prizes.Count()) return;
    const Shared<LootCrateData> crate =
        LootCratesDatabase::GetLootCrateByGUID(m_smashEvent->prizes[lootCrateIndex]);
    if (!crate) return;
    Navigation::OpenPopup(PopupNames::SmashCrateInfoPopup, Make<LootCratePopupData>(crate));
}

}  // namespace torvex::game
