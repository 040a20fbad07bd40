/*
 * Fills two popups about competitions. The ended ladder takes its event and the player's progress
 * from the popup's data and shows the round reached as text and as a bar. The trophy popup instead
 * asks the managers for the player's trophies, derives the band from them and gives both to each
 * band element, which compares its own index with that band. A sample ladder at the end feeds the
 * first popup.
 */
#include "ui/results/event_popups.h"

#include "engine/uikit/localisation/texts.h"
#include "game/base/game.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/player/user_profile_manager.h"
#include "ui/entry/race_panels.h"
#include "ui/kit/elements.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"
#include "ui/live_events/event_samples.h"
#include "ui/live_events/event_top_bar.h"

namespace torvex::game {

DESCRIBE(PvELadderEventEndedPopupData, VantorPopupData) {}
DESCRIBE(PvELadderEventEndedPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_top_bar, m_event_ended_info_text, m_background_image, m_rungs);
}
DESCRIBE(PvGEventTrophyBandElement, Component) {
    FIELDS(m_trophyImage, m_trophyImageNotReachedColour, m_name, m_trophiesRequiredValueLabel,
           m_trophiesRequiredProgress, m_currentMark);
}
DESCRIBE(PvGEventTrophyPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_currentTrophyBandName, m_currentTrophyBandTotal, m_currentTrophyBandBigImage,
           m_trophyBandElements);
}

// ---------------------------------------------------------------- a ladder that is over

void PvELadderEventEndedPopup::RefreshContent(const Value& payload) {
    if (!payload.Is<List<Value>>()) return;
    BlurredPopupBase::RefreshContent(payload);
    if (!m_popupData || !m_popupData->m_ladder_event || !m_popupData->m_ladder_event_player_data) return;

    const LadderEvent& event = *m_popupData->m_ladder_event;
    // The round is one more than the rung, but never above the total: of 10 rungs, rung 6 reads as
    // round 7 and rung 10 as round 10.
    const int32_t round = std::min(m_popupData->m_ladder_event_player_data->rung + 1, event.totalRungs);
    if (m_top_bar) m_top_bar->Refresh(m_popupData->m_ladder_event, m_popupData->m_ladder_event_player_data);
    SetText(m_event_ended_info_text,
            LocaliseFormat(LocalisationKeys::PVE_LADDER_COMPLETED_INFO, round, event.totalRungs));
    // The lower limit of 1 avoids dividing by zero for a ladder without rungs. Round 7 of 10 fills
    // the bar to 0.7.
    if (m_rungs)
        m_rungs->SetValue(static_cast<float>(round) / static_cast<float>(std::max(event.totalRungs, 1)));
    const std::string scene = event.currentRung ? event.currentRung->raceScene.value_or("") : "";
    LoadPicture(m_background_image, RacePopupBackgroundImageNames::Of(event.carClass, event.tier, scene),
                ScreenImageFlags::Map);
}

// ---------------------------------------------------------------- trophies

std::string TrophyBandName(int32_t band) {
    // Counts on from the first name's key, so the keys must stay together in the enum in the order
    // of the bands. The index starts at 0 and is not checked here.
    return Localise(
        static_cast<LocalisationKeys>(static_cast<int32_t>(LocalisationKeys::PVG_TROPHY_BAND_NAME_1) + band));
}

// The picture's number is the index itself, one less than the number in the name's key: band 0 is
// Trophy_big_0 but PVG_TROPHY_BAND_NAME_1.
std::string BigTrophyPicture(int32_t band) { return Format("Trophy_big_{0}", band); }

void PvGEventTrophyBandElement::Refresh(int32_t trophyBandIndex, int32_t currentPlayerTrophyBandIndex,
                                        int32_t currentPlayerTrophyTotal) {
    const Shared<PvGConfig>& config = Game::PVGEventManager()->PvGConfig();
    const Shared<PvGTrophyBand> band = config ? config->GetTrophyBand(trophyBandIndex) : nullptr;
    // Without a configuration, or for an index it doesn't have, the element is left as it was.
    if (!band) return;
    const bool isReached = currentPlayerTrophyBandIndex >= trophyBandIndex;
    SetSprite(m_trophyImage, SpritesPalette::GetTrophyMediumSprite(trophyBandIndex));
    SetTint(m_trophyImage, isReached ? Colour::kWhite : m_trophyImageNotReachedColour);
    SetText(m_name, TrophyBandName(trophyBandIndex));
    SetText(m_trophiesRequiredValueLabel, FormatAmount(band->requiredTrophies) + "+");
    SetActive(m_currentMark, trophyBandIndex == currentPlayerTrophyBandIndex);

    // Bands below the player's are full and those above are empty. Only his own band shows a part:
    // with 500 trophies, between 400 for this band and 800 for the next, the bar stands at a
    // quarter. The highest band has no next one and stays full.
    float share = isReached ? 1 : 0;
    const Shared<PvGTrophyBand> next = config->GetTrophyBand(trophyBandIndex + 1);
    if (trophyBandIndex == currentPlayerTrophyBandIndex && next)
        share =
            Fraction(static_cast<float>(currentPlayerTrophyTotal), static_cast<float>(band->requiredTrophies),
                     static_cast<float>(next->requiredTrophies));
    if (m_trophiesRequiredProgress) m_trophiesRequiredProgress->SetValue(share);
}

void PvGEventTrophyPopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    const int32_t trophies = Game::UserProfileManager()->Trophies();
    // Worked out once for the heading and the elements alike, so that they agree on the band to
    // mark.
    const int32_t band = Game::PVGEventManager()->CalculateTrophyBandIndex(trophies);
    SetText(m_currentTrophyBandName, TrophyBandName(band));
    SetText(m_currentTrophyBandTotal, FormatAmount(trophies));
    LoadPicture(m_currentTrophyBandBigImage, BigTrophyPicture(band), ScreenImageFlags::PvG);
    // An element's position in the list is its band, starting at 0, so the list has to be in the
    // order of the bands.
    for (int32_t i = 0; const Ref<PvGEventTrophyBandElement>& element : m_trophyBandElements)
        element->Refresh(i++, band, trophies);
}

namespace {

Value EndedLadder() {
    const auto sample = SampleOfEvent(LiveEventType::Ladder, true).If<Shared<LiveEventRacePopupData>>();
    if (!sample) return {};
    const auto entry = Make<LadderEventPlayerData>();
    // Shown as round 7, provided the sample ladder has at least seven rungs.
    entry->rung = 6;
    return Make<PvELadderEventEndedPopupData>((*sample)->m_event.As<LadderEvent>(), entry);
}

const ScreenSample kLadderSample({.name = PopupNames::PvELadderEventEndedPopup, .data = EndedLadder});

}  // namespace

}  // namespace torvex::game
