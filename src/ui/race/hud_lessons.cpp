#include "ui/race/hud_lessons.h"

#include "game/cars/car_controller.h"
#include "game/popups/ftue_step_data.h"
#include "game/race/race_controller.h"
#include "ui/race/lessons.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

void OpenLesson(int32_t locator, FTUEStep step, Key title, Key message, float delay) {
    if (RaceController::IsPlayerAway())
        return;  // nobody would answer, and the race would stand still for ever
    const auto data = Make<FTUEStepData>();
    data->m_stepLocatorIndex = locator;
    data->m_story = FTUEStory::MainFTUE;
    data->m_step = step;
    data->m_freezeTime = data->m_pauseRaceAudio = true;
    data->m_messages = {message};
    data->m_title = title;
    data->m_delay = delay;
    EventRouter::Route(VantorUIEventCode::OpenOverlay,
                       List<Value>{OverlayNames::FTUEHudOverlay, List<Shared<FTUEStepData>>{data}});
}

}  // namespace

// Who has found the button by himself needs no lesson.
void HUDLessons::ShowBoostLesson(const RaceController& race) {
    if (race.IsTestRace || std::exchange(m_shownBoostTutorial, true)) return;
    if (HasCompleted(FTUEStep::FixerIntroduction)) return;
    const Ref<CarController>& car = race.PlayerCar;
    if (car && (car->Boosting || car->CompletedBoostCount > 0))
        Game::FTUEManager()->CompleteFTUEStep(FTUEStory::MainFTUE, FTUEStep::BoostTutorial);
    else
        OpenLesson(0, FTUEStep::BoostTutorial, Key::FTUE_BOOST_TITLE, Key::FTUE_BOOST_MESSAGE, 1);
}

// A thumb that happens to be steering mustn't send the lesson away at once.
void HUDLessons::ShowDriftLesson(const RaceController& race, const Ref<SteeringButton>& steering) {
    if (race.IsTestRace || std::exchange(m_shownDriftingTutorial, true)) return;
    if (HasCompleted(FTUEStep::DriftingTutorial)) return;
    if (steering) steering->DisableInput(0.5f);
    OpenLesson(1, FTUEStep::DriftingTutorial, Key::FTUE_DRIFTING_TITLE, Key::FTUE_DRIFTING_MESSAGE, 0);
}

}  // namespace torvex::game
