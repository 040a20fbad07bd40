/*
 * Shows the points and pictures of a smash run and holds the race while it is open. RefreshContent
 * pauses the game and the race audio and notes this in m_holdsRace; OnWillTransitionOut undoes
 * both and releases the waiting race, but only if the note is set. The samples open it on the race
 * stage with points of their own.
 */
#include "ui/smash_events/intro_popup.h"

#include "engine/uikit/localisation/texts.h"
#include "game/audio/audio_manager.h"
#include "game/base/game.h"
#include "game/race/race_controller.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE(SmashEventIntroPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_pointLabelArray, m_torvexCrateImageArray, m_torvexCrateImageNames,
           m_mainBackgroundImage, m_mainBackgroundName);
}

void SmashEventIntroPopup::RefreshContent(const Value& payload) {
    // A payload that is not a list is turned away before the pause, so closing then has nothing to
    // resume.
    if (!payload.Is<List<Value>>()) return;
    BlurredPopupBase::RefreshContent(payload);
    m_holdsRace = true;
    Game::PauseGame(true);
    AudioManager::PauseRace(true);
    const std::vector<int32_t> points = m_popupData ? m_popupData->m_obstaclePoints : std::vector<int32_t>();
    // The shorter list sets the limit: points {1, 4, 10} fill at most three labels, and a label
    // beyond them keeps its text.
    for (size_t i = 0; i < std::min(points.size(), m_pointLabelArray.size()); ++i)
        SetText(m_pointLabelArray[i], LocaliseFormat(LocalisationKeys::SMASH_INFO_POINTS, points[i]));
    for (size_t i = 0; i < std::min(m_torvexCrateImageNames.size(), m_torvexCrateImageArray.size()); ++i)
        LoadPicture(m_torvexCrateImageArray[i], m_torvexCrateImageNames[i], ScreenImageFlags::Event);
    LoadPicture(m_mainBackgroundImage, m_mainBackgroundName, ScreenImageFlags::Event);
}

// However it closes, the race goes on.
void SmashEventIntroPopup::OnWillTransitionOut() {
    BlurredPopupBase::OnWillTransitionOut();
    // The exchange clears the note as it reads it, so a second closing cannot resume a race that
    // something else has paused since.
    if (!std::exchange(m_holdsRace, false)) return;
    Game::PauseGame(false);
    AudioManager::PauseRace(false);
    if (RaceController::Exists()) RaceController::Get()->RaceWaitingForSmashIntro = false;
}

namespace {

ScreenSample Sample(PopupNames popup) {
    return ScreenSample({.name = popup, .stage = ScreenSample::Stage::Race, .data = [] {
                             const auto data = Make<SmashEventIntroPopupData>();
                             data->m_obstaclePoints = {1, 4, 10};
                             return Value(data);
                         }});
}

const ScreenSample kSamples[] = {Sample(PopupNames::SmashEventIntroPopupNew),
                                 Sample(PopupNames::SmashEventIntroPopup)};

}  // namespace

}  // namespace torvex::game
