/*
 * Puts the tutorial's lessons over the race and the menus and tells the FTUE manager which steps
 * start and finish. A screen takes its payload in RefreshContent, fills itself there or in a
 * routine, and moves on through taps, timers or an event that a step was completed. Pausing goes
 * through one base class, which remembers what it stopped so that closing can release it. A step
 * is started while its screen is set up or shown, but completed in OnHasClosed, once the screen is
 * gone. The sample payloads at the end show the screens without a running tutorial.
 */
#include "ui/tutorial/tutorial_overlays.h"

#include "core/events/game_event_codes.h"
#include "game/audio/audio_manager.h"
#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/player/ftue_manager.h"
#include "game/player/user_tier_manager.h"
#include "game/race/race_controller.h"
#include "ui/kit/elements.h"
#include "ui/kit/frame.h"
#include "ui/kit/palette.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

// Step None marks a screen that teaches nothing to record, so both helpers pass over it. The check
// for Game lets an overlay be shown where no game object exists.
void StartStep(FTUEStory story, FTUEStep step) {
    if (step != FTUEStep::None && Game::Exists()) Game::FTUEManager()->StartFTUEStep(story, step, true);
}

void CompleteStep(FTUEStory story, FTUEStep step) {
    if (step != FTUEStep::None && Game::Exists())
        Game::FTUEManager()->CompleteFTUEStep(story, step, nullptr, true);
}

}  // namespace

DESCRIBE(FreezingOverlay, VantorScreenBase) {}
DESCRIBE(FTUEOverlay, FreezingOverlay) {
    FIELDS(m_inputBlocker, m_FTUEinputBlocker, m_tapToContinue, m_tapToContinueText, m_mask, m_highlight,
           m_stepLocators, m_tierFeast, m_newTier);
    OPERATIONS(OnTap);
}
DESCRIBE(FTUEHudOverlay, FreezingOverlay) {}
DESCRIBE(FTUEDialoguePhoneOverlay, BlurredScreenBase) {
    FIELDS(m_phoneImage, m_caller, m_messages, m_tapButton, m_closeButton, m_secondsPerMessage);
    OPERATIONS(OnTap);
}
DESCRIBE(FTUEDialogueTracksAndLapsElement, Component) {
    FIELDS(m_leftCharacterImage, m_rightCharacterImage, m_leftCharacterImageName, m_rightCharacterImageName,
           m_line, m_lines, m_tapButton);
    OPERATIONS(OnTap);
}
DESCRIBE(FTUEDialogueTracksAndLapsOverlay, VantorScreenBase) {
    FIELDS(m_conversationPart1, m_conversationPart2, m_conversationPart3);
}
DESCRIBE(FTUEInfoPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_infoTitle, m_characterImage, m_characterImagePath, m_continueButton,
           m_continueDelaySeconds, m_resourcesLayout, m_augmentsLayout, m_carImportsLayout,
           m_customisationLayout);
}

void FreezingOverlay::Freeze(bool time, bool raceAudio) {
    if (time) Game::PauseGame(true);
    if (raceAudio) AudioManager::PauseRace(true);
    // The flags add up over several calls. If step one freezes time and step two doesn't, true |
    // false stays true, so the race remains stopped until Unfreeze and isn't released between
    // steps.
    m_hasFrozenTime |= time;
    m_hasPausedAudio |= raceAudio;
}

// A race that is paused below it stays so.
void FreezingOverlay::Unfreeze() {
    const bool isPaused =
        ScreenManager::Exists() && ScreenManager::Get()->IsPopupOpen(PopupNames::PauseRacePopup);
    // The exchange clears the flag before anything else is decided, so a second call does nothing,
    // however many of the closing paths run. The flag is also cleared while the pause popup is
    // open; after that this overlay won't resume the game, and the popup's own pause stands.
    if (std::exchange(m_hasFrozenTime, false) && Game::Exists() && !isPaused) Game::PauseGame(false);
    if (std::exchange(m_hasPausedAudio, false) && AudioManager::RacePaused) AudioManager::PauseRace(false);
}

void FreezingOverlay::OnWillTransitionOut() {
    VantorScreenBase::OnWillTransitionOut();
    Unfreeze();
}

void FreezingOverlay::CloseImmediate(bool transitionCallbacks) {
    VantorScreenBase::CloseImmediate(transitionCallbacks);
    Unfreeze();
}

// The last resort for an overlay that is destroyed without having been closed. After an ordinary
// closing both flags are already false and this has no effect.
void FreezingOverlay::OnDestroy() {
    Unfreeze();
    VantorScreenBase::OnDestroy();
}

// ---------------------------------------------------------------- a list of steps

void FTUEOverlay::RefreshContent(const Value& payload) {
    FreezingOverlay::RefreshContent(payload);
    // A routine from an earlier payload may still be waiting on its delay; left alone, it would
    // show its old step over the new list.
    Stop(m_initCoroutine);
    m_stepsData = payload.If<List<Shared<StepData>>>().value_or(nullptr);
    m_stepIndex = 0;
    for (const Ref<FTUEStepLocatorData>& locator : m_stepLocators) SetActive(locator, false);
    SetActive(m_FTUEinputBlocker, false);
    SetActive(m_tapToContinue, false);
    SetActive(m_tierFeast, false);
    // The blocker goes up only if there is a first step, because it is SetUpStep that takes it
    // down again.
    SetActive(m_inputBlocker, CurrentStep() != nullptr);
    if (CurrentStep()) m_initCoroutine = Start(SetUpStep());
}

void FTUEOverlay::OnWillTransitionIn() {
    FreezingOverlay::OnWillTransitionIn();
    SubscribeTo(GameEventCode::FTUE_StepCompleted, &FTUEOverlay::OnStepCompleted);
}

// The index is -1 until a payload arrives, so callers must be ready for null.
Shared<FTUEStepData> FTUEOverlay::CurrentStep() const {
    return m_stepIndex >= 0 && m_stepIndex < m_stepsData.Count() ? m_stepsData[m_stepIndex] : nullptr;
}

Ref<FTUEStepLocatorData> FTUEOverlay::CurrentLocator() const {
    const Shared<StepData> step = CurrentStep();
    // The cast folds two cases into one check: -1, whether from a missing step or from the data,
    // becomes the largest size_t and fails the comparison with size(). A locator that isn't null
    // therefore also proves that there is a current step, which OnTap and OnStepCompleted rely on.
    const auto place = static_cast<size_t>(step ? step->m_stepLocatorIndex : -1);
    return place < m_stepLocators.size() ? m_stepLocators[place] : nullptr;
}

// Brings up the current step with all touches blocked: first the step's delay, then ShowStep, then
// the message's animation. RefreshContent and Advance start it, and its handle is kept in
// m_initCoroutine so that they can stop it.
Routine FTUEOverlay::SetUpStep() {
    const Shared<StepData> step = CurrentStep();
    const Ref<FTUEStepLocatorData> locator = CurrentLocator();
    SetActive(m_inputBlocker, true);
    SetActive(m_FTUEinputBlocker, false);
    SetActive(m_tapToContinue, false);
    if (!locator) {
        Debug::LogError("{0} has no place {1}; the step is passed over", NameText(),
                        step->m_stepLocatorIndex);
        co_await NextFrame();  // it may not be open yet
        // Advance stops whatever m_initCoroutine holds, and here that is this very routine.
        // Emptying the handle first keeps it from stopping itself before the next step is started.
        m_initCoroutine = {};
        co_return Advance();
    }
    // In real time: "back" may have paused the race below.
    if (step->m_delay > 0) co_await RealSeconds(step->m_delay);
    ShowStep(*step, *locator);
    // The blocker stays up while the message animates, so a hasty tap can't pass over it. A step
    // that freezes time skips this wait and takes input at once.
    if (!step->m_freezeTime && locator->Message())
        co_await RealSeconds(locator->Message()->AnimationLength());
    SetActive(m_inputBlocker, false);
}

void FTUEOverlay::ShowStep(const StepData& step, FTUEStepLocatorData& locator) {
    Freeze(step.m_freezeTime, step.m_pauseRaceAudio);
    StartStep(step.m_story, step.m_step);
    locator.GetNode()->SetActive(true);
    if (m_tierFeast && step.m_story == FTUEStory::Tiers) {
        // The tier is read from the player's present state, not from the step, so the new tier
        // must have been reached before this step is shown.
        const int32_t tier = Game::UserTierManager()->CurrentCampaignTier();
        SetSprite(m_newTier, SpritesPalette::GetTierSprite(tier));
        if (const auto frame = m_tierFeast->Find<FrameColour>())
            frame->SetColour(Palette::GetColour(Palette::TierToMainTierKey(tier)));
        m_tierFeast->SetActive(true);
        PlaySound(SoundClipNames::PvGTierUp);
    }
    const Ref<FTUEMessageElement>& message = locator.Message();
    if (message) message->RefreshData(step.m_title, step.m_messages, step.m_characterImageName);

    // The step's own tag wins over the target of its place. An empty result means that a tap
    // anywhere goes on; otherwise the input blocker is aimed at the tagged control.
    const std::string& tag =
        step.m_locatorCustomTag.empty() ? locator.InputBlockerTarget() : step.m_locatorCustomTag;
    SetActive(m_tapToContinue, tag.empty());
    // A message may bring its own wording for this. Then just the text is hidden, while
    // m_tapToContinue keeps the state set above.
    SetActive(m_tapToContinueText, !message || !message->OverrideTapToContinue());
    if (tag.empty() || !m_FTUEinputBlocker) return;
    m_FTUEinputBlocker->SetTarget(UITagNames::Custom, tag);
    SetActive(m_FTUEinputBlocker, true);
    SetSprite(m_mask, locator.Mask());
    SetSprite(m_highlight, locator.Highlight());
}

void FTUEOverlay::Advance() {
    // On the last step the index stays where it is, so that OnHasClosed still finds that step and
    // completes it. With three steps, index 2 gives 2 + 1 >= 3 and closes.
    if (m_stepIndex + 1 >= m_stepsData.Count()) return Close();
    // Must come before the increment, since CurrentLocator follows m_stepIndex and would otherwise
    // hide the next place and leave the old one showing.
    SetActive(CurrentLocator(), false);
    ++m_stepIndex;
    Stop(m_initCoroutine);
    m_initCoroutine = Start(SetUpStep());
}

void FTUEOverlay::OnTap() {
    const Ref<FTUEStepLocatorData> locator = CurrentLocator();
    // Where the place names a target and the step has no tag of its own, a tap does nothing and
    // the step waits for OnStepCompleted.
    if (locator && (locator->InputBlockerTarget().empty() || !CurrentStep()->m_locatorCustomTag.empty()))
        Advance();
}

void FTUEOverlay::OnStepCompleted(const Value& payload) {
    const Shared<StepData> step = CurrentStep();
    const Ref<FTUEStepLocatorData> locator = CurrentLocator();
    const auto done = payload.If<List<Value>>();
    // The event carries [story, step]; a shorter list or another payload is ignored. Steps set to
    // None can't be matched to an event.
    if (!locator || !done || done->Count() < 2 || step->m_step == FTUEStep::None) return;
    // A step that is passed by a tap anywhere mustn't also be passed by an event, or one action
    // could skip two steps.
    if (locator->InputBlockerTarget().empty() && step->m_locatorCustomTag.empty()) return;
    // An entry of the wrong type gives an empty optional, which equals no story or step, so it
    // counts as no match.
    if ((*done)[0].If<FTUEStory>() == step->m_story && (*done)[1].If<FTUEStep>() == step->m_step) Advance();
}

void FTUEOverlay::OnWillTransitionOut() {
    FreezingOverlay::OnWillTransitionOut();
    // A setup that is still in its delay would otherwise reach ShowStep and freeze the race again
    // after Unfreeze has run.
    Stop(m_initCoroutine);
}

// The last thing of all, since a completed step destroys its overlays.
void FTUEOverlay::OnHasClosed() {
    FreezingOverlay::OnHasClosed();
    if (const Shared<StepData> step = CurrentStep()) CompleteStep(step->m_story, step->m_step);
}

// ---------------------------------------------------------------- steering

void FTUEHudOverlay::RefreshContent(const Value& payload) {
    FreezingOverlay::RefreshContent(payload);
    // Entries that are absent fall back to MainFTUE and None, so an empty list still freezes the
    // race but starts no step. An entry of the wrong type returns before Freeze, and nothing is
    // left paused. A payload that isn't such a list keeps the story and step already held.
    if (const auto list = payload.If<List<Value>>()) {
        const auto story = list->Count() > 0 ? (*list)[0].If<FTUEStory>() : FTUEStory::MainFTUE;
        const auto step = list->Count() > 1 ? (*list)[1].If<FTUEStep>() : FTUEStep::None;
        if (!story || !step)
            return Debug::LogError("{0} expected a story and a step; the game isn't paused", NameText());
        m_story = *story;
        m_step = *step;
    }
    Freeze(true, true);
    StartStep(m_story, m_step);
}

void FTUEHudOverlay::Close() {
    FreezingOverlay::Close();
    const bool hasTaught = m_step != FTUEStep::None;  // one that is only loaded ahead is closed too
    // The race's wait ends as soon as closing begins, whereas the step is completed later, in
    // OnHasClosed.
    if (hasTaught && RaceController::Exists()) RaceController::Get()->RaceWaitingForFTUE = false;
}

void FTUEHudOverlay::OnHasClosed() {
    FreezingOverlay::OnHasClosed();
    CompleteStep(m_story, m_step);
}

// ---------------------------------------------------------------- the phone

void FTUEDialoguePhoneOverlay::RefreshContent(const Value& payload) {
    BlurredScreenBase::RefreshContent(payload);
    m_stepData = payload.If<Shared<StepData>>().value_or(nullptr);
    // The label's parent is hidden, not the label, so that the empty bubble goes too.
    for (const Ref<Label>& message : m_messages) SetActive(message->GetNode()->Parent(), false);
    SetActive(m_tapButton, m_stepData != nullptr);
    // Without data there will be no ringing and no talk to bring up the close button later, so it
    // is offered at once.
    SetActive(m_closeButton, !m_stepData);
    // The phone can't be answered until Ring runs, after the transition in.
    SetInteractable(m_tapButton, false);
    if (m_stepData) StartStep(FTUEStory::MainFTUE, FTUEStep::FixerIntroduction);
}

void FTUEDialoguePhoneOverlay::OnHasTransitionedIn() {
    BlurredScreenBase::OnHasTransitionedIn();
    if (m_stepData) m_routine = Start(Ring());
}

// Shakes the phone for the first 0.6 of every 1.4 seconds: at 1.0 s it lies still, at 1.5 s the
// remainder is 0.1 and it swings, up to 5 degrees either way and about eight times a second.
// Unscaled time keeps it moving while the game is paused. While the image exists the loop has no
// end of its own; OnTap or the transition out stops it.
Routine FTUEDialoguePhoneOverlay::Ring() {
    constexpr float kPeriod = 1.4f, kBurst = 0.6f, kDegrees = 5;
    SetInteractable(m_tapButton, true);
    AudioManager::PlaySfx(SFX::UI::FTUEPhoneLoop);
    for (float time = 0; m_phoneImage; time += Clock::UnscaledStep()) {
        const float shake = std::fmod(time, kPeriod) < kBurst ? kDegrees * std::sin(time * 50) : 0;
        m_phoneImage->SetLocalRotation(AngleAxis(shake, {0, 0, 1}));
        co_await NextFrame();
    }
}

void FTUEDialoguePhoneOverlay::OnTap() {
    // Ring and Talk share one handle, so the ringing must be stopped before Talk takes it over. It
    // also has to stop before the phone is set straight, or its next frame would tilt it again.
    // The looping sound isn't tied to the routine and is stopped separately.
    Stop(m_routine);
    AudioManager::StopSfx(SFX::UI::FTUEPhoneLoop);
    if (m_phoneImage) m_phoneImage->SetLocalRotation(AngleAxis(0, {0, 0, 1}));
    SetActive(m_tapButton, false);
    if (m_caller) m_caller->SetText(Localise(Key::FIXER_CHARACTER_NAME));
    if (m_stepData) m_routine = Start(Talk());
}

Routine FTUEDialoguePhoneOverlay::Talk() {
    // A copy, because the routine sleeps between lines and RefreshContent may replace m_stepData
    // meanwhile.
    const std::vector<Key> lines = m_stepData->m_messages;
    // Lines beyond the number of bubbles are dropped. An empty line leaves its bubble hidden and
    // costs no time. With four lines, four bubbles and 1.1 seconds each, the close button comes
    // after about 4.4 seconds, so the last line has its time too.
    for (size_t i = 0; i < std::min(lines.size(), m_messages.size()); ++i) {
        if (lines[i] == Key::None) continue;
        m_messages[i]->SetText(Localise(lines[i]));
        SetActive(m_messages[i]->GetNode()->Parent(), true);
        co_await RealSeconds(m_secondsPerMessage);
    }
    SetActive(m_closeButton, true);
}

void FTUEDialoguePhoneOverlay::OnWillTransitionOut() {
    BlurredScreenBase::OnWillTransitionOut();
    Stop(m_routine);
    // Needed when the overlay goes while the phone still rings, as OnTap hasn't silenced it then.
    AudioManager::StopSfx(SFX::UI::FTUEPhoneLoop);
    AudioManager::StopWinSting();
}

void FTUEDialoguePhoneOverlay::OnHasClosed() {
    BlurredScreenBase::OnHasClosed();
    if (m_stepData) CompleteStep(m_stepData->m_story, m_stepData->m_step);
}

// ---------------------------------------------------------------- the circuits

void FTUEDialogueTracksAndLapsOverlay::RefreshContent(const Value& payload) {
    VantorScreenBase::RefreshContent(payload);
    using enum ConversationPartType;
    m_conversationPart = payload.If<ConversationPartType>().value_or(None);
    if (m_conversationPart == None)
        return Debug::LogError(
            "FTUEDialogueTracksAndLapsOverlay:RefreshContent - expected to receive a valid "
            "ConversationPartType.");
    // Every part that exists is set up, not just the chosen one, so that a part left over from an
    // earlier showing is switched off.
    for (const auto& [element, part] :
         {std::pair{m_conversationPart1, Part1}, {m_conversationPart2, Part2}, {m_conversationPart3, Part3}})
        if (element) element->Setup(part == m_conversationPart);
}

void FTUEDialogueTracksAndLapsElement::Setup(bool isActive) {
    // The overlay can be shown again with the same element, and the talk must then begin at its
    // first line.
    m_tapCount = 0;
    GetNode()->SetActive(isActive);
    if (!isActive) return;
    for (const auto& [image, name, side] :
         {std::tuple{m_leftCharacterImage, m_leftCharacterImageName, "left"},
          {m_rightCharacterImage, m_rightCharacterImageName, "right"}}) {
        if (name.empty() || !image)
            Debug::LogError(
                "FTUEDialogueTracksAndLapsElement:LoadCharacterImages -  {0} character image {1}.", side,
                name.empty() ? "name is empty" : "is null");
        LoadPicture(image, name);
    }
    Start("Line", ShowLine());
}

// A double tap mustn't skip a line.
Routine FTUEDialogueTracksAndLapsElement::ShowLine() {
    SetInteractable(m_tapButton, false);
    // With no lines at all the text is left as it is, and the first tap closes the overlay.
    if (m_tapCount < m_lines.size()) SetText(m_line, Localise(m_lines[m_tapCount].Value()));
    co_await RealSeconds(0.4);
    SetInteractable(m_tapButton, true);
}

void FTUEDialogueTracksAndLapsElement::OnTap() {
    if (++m_tapCount >= m_lines.size())
        return Navigation::CloseOverlay(OverlayNames::FTUEDialogueTracksAndLapsOverlay);
    Start("Line", ShowLine());
}

// ---------------------------------------------------------------- the information popup

void FTUEInfoPopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    if (!m_popupData) return;
    using InfoType = Analytics::FTUE::InfoType;
    // The rows are picked by the numeric value of FTUEInfo, so their order must follow that enum,
    // starting from 0. A new kind of information needs its row at the matching place.
    const std::tuple<Ref<FTUEInfoElement>, Key, const char*, InfoType> topics[] = {
        {m_resourcesLayout, Key::INVENTORY_RESOURCES_TITLE, "FTUE_Info_Resources", InfoType::Resources},
        {m_augmentsLayout, Key::INVENTORY_AUGMENTS_TITLE, "FTUE_Info_Augment", InfoType::Augments},
        {m_carImportsLayout, Key::CRATES, "FTUE_Info_Crate", InfoType::CarImports},
        {m_customisationLayout, Key::CUSTOMISATION, "FTUE_Info_Customise", InfoType::Customisation}};
    // All layouts are hidden first, as the popup may have shown another topic before.
    for (const auto& topic : topics) SetActive(std::get<0>(topic), false);

    const auto& [layout, title, picture, infoType] = topics[static_cast<size_t>(m_popupData->m_ftueInfo)];
    SetText(m_infoTitle, Localise(title));
    SetActive(layout, true);
    if (layout) layout->RefreshData(picture);
    if (m_characterImage) m_characterImage->Show(m_characterImagePath);
    Analytics::FTUE::InfoPopup(infoType);
    Start("Continue", AllowContinuingLater());
}

Routine FTUEInfoPopup::AllowContinuingLater() {
    SetInteractable(m_continueButton, false);
    co_await RealSeconds(m_continueDelaySeconds);
    SetInteractable(m_continueButton, true);
}

namespace {

// Everything is a template argument, so each lesson becomes a function without parameters, which
// is what a sample takes as its data.
template <int32_t place, Key title, Key message>
Value RaceLesson() {
    const auto step = Make<FTUEStepData>(place, 0.0f, std::vector<FTUEStepMessageData>{message});
    step->m_title = title;
    return List<Shared<FTUEStepData>>{step};
}

Value FirstCall() {
    // The step is None, so closing this sample completes nothing in the tutorial.
    return Make<FTUEPhoneStepData>(FTUEStory::MainFTUE, FTUEStep::None,
                                   std::vector{Key::FTUE_PHONE_DIALOGUE_1, Key::FTUE_PHONE_DIALOGUE_2,
                                               Key::FTUE_PHONE_DIALOGUE_3, Key::FTUE_PHONE_DIALOGUE_4});
}

void AnswerAtOnce() {
    const auto phone = ScreenManager::Get()->GetOverlayInstance(OverlayNames::FTUEDialoguePhoneOverlay);
    // Calls the handler directly, without regard to whether the button can be pressed yet.
    phone.As<FTUEDialoguePhoneOverlay>()->OnTap();
}

constexpr ScreenSample::Stage kRace = ScreenSample::Stage::Race;
const ScreenSample kSamples[] = {
    ScreenSample({.name = OverlayNames::FTUESteeringOverlay, .stage = kRace}),
    ScreenSample({.name = OverlayNames::FTUEHudOverlay,
                  .stage = kRace,
                  .data = RaceLesson<0, Key::FTUE_BOOST_TITLE, Key::FTUE_BOOST_MESSAGE>}),
    ScreenSample({.name = OverlayNames::FTUEHudOverlay,
                  .variant = "drift",
                  .stage = kRace,
                  .data = RaceLesson<1, Key::FTUE_DRIFTING_TITLE, Key::FTUE_DRIFTING_MESSAGE>}),
    ScreenSample({.name = OverlayNames::FTUEDialoguePhoneOverlay, .data = FirstCall}),
    ScreenSample({.name = OverlayNames::FTUEDialoguePhoneOverlay,
                  .variant = "answered",
                  .data = FirstCall,
                  .then = AnswerAtOnce}),
    ScreenSample({.name = OverlayNames::FTUEDialogueTracksAndLapsOverlay,
                  .data = [] { return ConversationPartType::Part1; }}),
    ScreenSample({.name = PopupNames::FTUEInfoPopup,
                  .data = [] { return Make<FTUEInfoPopupData>(FTUEInfo::Augments); }}),
};

}  // namespace

}  // namespace torvex::game
