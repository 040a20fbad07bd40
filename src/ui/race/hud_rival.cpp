/*
 * Works out from the event's payload who the rival is, announces him before the start and hands
 * him to the tag and to the indicator for a car behind. CreateCarMarker has to run before
 * SetupRival, which fills the tag in and links the indicator to it. SetupRival also starts the
 * intro, whose animator is then steered by triggers: SkipIntro cuts it short on a press and
 * EndIntro closes it. Whether the tag is seen is settled apart from that, by ShowCarMarker.
 */
#include "ui/race/hud_rival.h"

#include "engine/input/keys.h"
#include "engine/uikit/localisation/texts.h"
#include "game/data/races/boss_database.h"
#include "game/player/opponent_names.h"
#include "game/player/race_options.h"
#include "game/race/race_controller.h"
#include "ui/kit/widgets.h"
#include "ui/race/lessons.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;
using Kinds = RaceEventTypeExtensions;
using MarkerType = HUDCarMarker::HUDCarMarkerType;

// The defaults stand for nobody in particular, and SetupRival uses them as they are when there is
// no rival.
struct Rival {
    MarkerType type = MarkerType::Opponent;
    std::string picture, name;
    Key goal = Key::None;  // None when he isn't announced
};

// The first test that fits decides, so single-opponent races are settled before bosses are
// considered. Returns that name no goal leave it at None, and the rival isn't announced.
Rival RivalOf(const Shared<RaceEventPayload>& payload) {
    if (!payload) return {MarkerType::Opponent, "", Localise(Key::HUD_TORVEX_RACER)};
    const RaceEventType kind = payload->RaceEventType();
    if (Kinds::IsSingleOpponentRace(kind))
        return {MarkerType::Player, payload->GetSocialId(), payload->GetOpponentName(),
                Key::RACE_OBJECTIVE_DEFEAT};
    // What is left besides bosses is a field of opponents. In an FTUE race he has a name but no
    // announcement.
    if (kind != RaceEventType::Boss && kind != RaceEventType::BossLadder)
        return {MarkerType::Opponent, "", payload->GetOpponentName(),
                kind == RaceEventType::FTUE ? Key::None : Key::RACE_OBJECTIVE_BEAT};

    const int32_t index = payload->RaceEvent() ? payload->RaceEvent()->BossIndex : 0;
    // A boss is found by class, tier and index, one of the ladder by class and index alone.
    // Without event data the index is 0.
    const Shared<BossData> boss = kind == RaceEventType::Boss
                                      ? BossDatabase::Get(payload->CarClass(), payload->Tier(), index)
                                      : BossDatabase::GetBossLadder(payload->CarClass(), index);
    if (!boss) return {MarkerType::Opponent, "", NameOrUnknown("")};
    return {MarkerType::Boss, boss->ProfileName, payload->GetOpponentName(), Key::RACE_OBJECTIVE_DEFEAT};
}

}  // namespace

void HUDRival::CreateCarMarker(const Ref<Node>& parent, const Ref<Rectangle>& buttonsOnLeft,
                               const Ref<Rectangle>& buttonsOnRight) {
    const Shared<Template> marker = m_carMarkerPrefab.Get();
    if (!marker) return;
    const Ref<Node> node = Instantiate(*marker, parent);
    // Stays off until SetupRival has something to show on it.
    node->SetActive(false);
    m_carMarker = node->Find<HUDCarMarker>();
    if (!m_carMarker) return;
    m_carMarker->ButtonsOnLeft = buttonsOnLeft;
    m_carMarker->ButtonsOnRight = buttonsOnRight;
}

void HUDRival::DestroyCarMarker() {
    // Takes away the whole instantiated node and not just the marker on it.
    if (m_carMarker) Destroy(m_carMarker->GetNode());
}

// A ghost wears no tag.
void HUDRival::SetupRival(const RaceController& race, bool hasRival) {
    const Shared<RaceEventPayload>& payload = RaceController::RaceEventPayload();
    const Rival rival = hasRival ? RivalOf(payload) : Rival();
    // Against a ghost the marker is still set up and its node active, but this flag makes
    // ShowCarMarker keep it invisible.
    m_carMarkerEnabled = hasRival && !(payload && Kinds::IsPvGEvent(payload->RaceEventType()));
    SetActive(m_carMarker, hasRival);
    SetActive(m_opponentBehindIndicator, hasRival);
    m_showOpponentTag = RaceOptions::IsOn(OptionType::ShowOpponentTag);
    if (hasRival && m_carMarker) m_carMarker->Setup(rival.type, rival.picture, rival.name);
    if (hasRival && m_opponentBehindIndicator) {
        m_opponentBehindIndicator->Setup(rival.type, rival.picture, rival.name);
        m_opponentBehindIndicator->OpposingCarMarker = m_carMarker;
    }
    // Also runs without a rival: the goal is None then, the objective is empty and its plates are
    // hidden, but the intro itself still plays.
    ShowIntro(race, rival.goal == Key::None ? "" : LocaliseFormat(rival.goal, InSentence(rival.name)));
}

void HUDRival::HideRival() {
    SetActive(m_carMarker, false);
    SetActive(m_opponentBehindIndicator, false);
}

void HUDRival::ShowCarMarker(bool isDisplayShown) {
    // All three must hold: the display is up, there is a rival who may be tagged, and the player's
    // option is on.
    if (m_carMarker) m_carMarker->SetVisible(isDisplayShown && m_carMarkerEnabled && m_showOpponentTag);
}

// ---------------------------------------------------------------- before the start

// A plate with nothing to tell stays away.
void HUDRival::ShowIntro(const RaceController& race, const std::string& objective) {
    SetText(m_introObjective, objective);
    SetText(m_introTopObjective, objective);
    for (const Ref<Node>& plate : m_introObjectivePlates) SetActive(plate, !objective.empty());
    // The car's name is held back until the player has completed this step.
    const bool namesCar = race.RivalAICar && HasCompleted(FTUEStep::FixerIntroduction);
    const Shared<CarData> car = namesCar ? race.RivalAICar->CarData : nullptr;
    SetActive(m_carNamePanel, static_cast<bool>(car));
    if (car) SetText(m_introCarName, car->DisplayName);
    // With 3 stars on the car the first three nodes are shown. Without a car they are all hidden,
    // so none remain from an earlier race.
    for (size_t i = 0; i < m_introCarNameStars.size(); ++i)
        SetActive(m_introCarNameStars[i], car && static_cast<int>(i) < car->Stars);
    if (!objective.empty()) PlaySound(SoundClipNames::RaceObjectiveShow);
    if (!m_introAnimator) return;
    // Cleared before the restart, so that a trigger still set from the last run can't skip or end
    // this one.
    for (const char* trigger : {"SkipEstablishing", "End", "ShowTopObjective"})
        m_introAnimator->ResetTrigger(trigger);
    for (const char* trigger : {"Reset", "Start"}) m_introAnimator->SetTrigger(trigger);
}

// "Back" pauses the film, and presses on the pause aren't meant for it.
void HUDRival::SkipIntro(RaceController& race) {
    // Only a touch that starts in this frame counts. A finger already resting on the screen skips
    // nothing.
    const auto hasBegun = [](const Touch& touch) { return touch.phase == TouchPhase::Began; };
    const bool isPressed = std::ranges::any_of(Touches::All(), hasBegun) || Keys::IsAnyPressed();
    if (!isPressed || Game::IsGamePaused() || !race.RaceWaitingForIntro || !IsRaceAfterTutorial()) return;
    // Ends the wait for the intro, and makes further presses return at the check above.
    race.RaceWaitingForIntro = false;
    if (m_introAnimator) m_introAnimator->SetTrigger("SkipEstablishing");
}

void HUDRival::EndIntro() {
    if (!m_introAnimator) return;
    for (const char* trigger : {"End", "ShowTopObjective"}) m_introAnimator->SetTrigger(trigger);
}

}  // namespace torvex::game
