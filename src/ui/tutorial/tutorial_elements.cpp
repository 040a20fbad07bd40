/*
 * Implements the parts of a tutorial overlay: a veil that leaves one control free, and a panel in
 * which a character speaks. The veil looks for its target by routing an event with its tag;
 * elements answer through OnFoundTarget(), which frames the best one, and OnLateUpdate() then
 * fades the veil by whether that target can be pressed. m_state records that a search has been
 * made, so a change of the canvas doesn't start a second one. The panel fills its labels first and
 * then plays its entrance, during which its button is locked.
 */
#include "ui/tutorial/tutorial_elements.h"

#include "engine/app/display.h"
#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/screens/screen_base.h"
#include "engine/uikit/widgets/gesture_controller.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE(FTUEInputBlocker, Component) {
    FIELDS(m_targetTagName, m_customTag, m_onFrameUpdate, m_color, m_padding, m_fadeCurveType,
           m_fadeInDuration, m_fadeOutDuration, m_images, m_highlight);
}
DESCRIBE(FTUEMessageElement, Component) {
    FIELDS(m_titleText, m_messages, m_characterImage, m_defaultCharacterImageName, m_tapToContinueButton,
           m_overrideTapToContinueLabel, m_animationLength, m_animatorManager);
    OPERATIONS(OnAnimationEnded);
}
DESCRIBE(FTUEStepLocatorData, Component) {
    FIELDS(m_prefab, m_inputBlockerTarget, m_mask, m_hightlight, m_message);
}
DESCRIBE(FTUEInfoElement, Component) { FIELDS(m_image); }

// ---------------------------------------------------------------- the veil

void FTUEInputBlocker::SetTarget(UITagNames tag, const std::string& customTag) {
    // Only forgets the old target. Clearing m_state lets the next change of the canvas search for
    // the new one.
    m_targetTagName = tag;
    m_customTag = customTag;
    m_state = false;
    m_target = nullptr;
    m_fade = 0;
}

void FTUEInputBlocker::ChangeTarget(UITagNames tag, const std::string& customTag) {
    SetTarget(tag, customTag);
    // With the canvas off, Setup() returns without a search; m_state is still false then, so
    // OnCanvasChanged() makes up for it later.
    Setup();
}

bool FTUEInputBlocker::IsCanvasEnabled() const {
    const Ref<Canvas> canvas = FindInParents<Canvas>(Inactive::Too);
    return canvas && canvas->IsEnabled();
}

void FTUEInputBlocker::OnCanvasChanged() {
    // Drops a search that is still waiting, so that at most one is pending however often the
    // canvas changes.
    Stop(m_setupRoutine);
    if (!IsCanvasEnabled()) {
        // With the canvas off the target is forgotten, since its element may be another one by the
        // time the canvas comes back.
        m_state = false;
        m_target = nullptr;
    }
    UpdateFade();
    if (!m_state && IsCanvasEnabled() && GetNode()->IsActive()) m_setupRoutine = Start(SetupOnNextFrame());
}

// The screen with the target may still be loading; its tags answer from their first frame on.
Routine FTUEInputBlocker::SetupOnNextFrame() {
    // The limit keeps a screen that doesn't finish loading from holding up the search for good: at
    // 60 frames a second, 100 frames are about 1.7 s.
    constexpr int kMostFrames = 100;
    for (int frame = 0; frame < kMostFrames && GestureController::WaitingForScreens(); ++frame)
        co_await NextFrame();
    co_await NextFrame();
    co_await EndOfFrame();
    // Asked again, because ChangeTarget() may have searched during the wait.
    if (!m_state) Setup();
}

void FTUEInputBlocker::Setup() {
    if (!IsCanvasEnabled()) return;
    // Set even when there is no tag or nothing answers, so a failed search isn't repeated until
    // the canvas goes off or the target changes.
    m_state = true;
    // Must be empty before the event goes out, or the old target would compete with the answers.
    // They have to arrive while Route() runs, since m_target is tested right after it.
    m_target = nullptr;
    m_fade = 0;
    const std::string searched = Tag() == UITagNames::Custom ? m_customTag : NameOf(Tag());
    if (Tag() != UITagNames::None && !searched.empty()) {
        EventRouter::Route(VantorUIEventCode::FindUITag, List<Value>{searched, Ref<Component>(this)});
        if (!m_target) Debug::LogError("Unable to find target with UITag: {0}, {1}", m_customTag, Tag());
    }
    UpdateFade();
}

void FTUEInputBlocker::OnFoundTarget(const Ref<Rectangle>& target, const std::string&) {
    if (!target || (m_target && !ResolveTagConflict(*target))) return;
    m_target = target;
    MoveTo();
}

// An element on an open screen wins; of two alike, the later answer.
bool FTUEInputBlocker::ResolveTagConflict(const Rectangle& other) const {
    // An element without a screen loses to one on an open screen but holds against one on a closed
    // screen. A held element on a closed screen gives way to any other, and one on an open screen
    // only to another on an open screen.
    const Ref<VantorScreenBase> held = m_target->FindInParents<VantorScreenBase>(Inactive::Too),
                                found = other.FindInParents<VantorScreenBase>(Inactive::Too);
    if (!held) return !found || found->IsOpen();
    return !held->IsOpen() || (found && found->IsOpen());
}

// Needs m_target. Two opposite corners become anchors as fractions of the display: on 1920 x 1080
// a corner at (480, 270) gives (0.25, 0.25). The negative insets then let the frame stand out by
// the padding on each side.
void FTUEInputBlocker::MoveTo() {
    const Ref<Rectangle> own = Find<Rectangle>();
    if (!own) return;
    const auto corners = m_target->WorldCorners();
    own->pivot = Vector2(0.5f);
    own->Stretch(-m_padding, -m_padding);
    own->anchor = {Vector2(corners[0]) / Display::Size(), Vector2(corners[2]) / Display::Size()};
}

// A target without a Control above it counts as one that can be pressed.
bool FTUEInputBlocker::CanTargetBePressed() const {
    const Ref<Control> control = m_target ? m_target->FindInParents<Control>(Inactive::Too) : nullptr;
    return m_target && (!control || control->CanBePressed());
}

// After the lists have moved.
void FTUEInputBlocker::OnLateUpdate() {
    if (m_target && m_onFrameUpdate) MoveTo();
    const bool isShown = CanTargetBePressed();
    // The lower bound avoids a division by zero: a duration of 0 gives a step far above 1, which
    // the clamp turns into a full fade in one frame. With 0.33 s at 60 frames a second a step is
    // about 0.05, so the fade takes some 20 frames.
    const float step =
        Clock::UnscaledStep() / std::max(isShown ? m_fadeInDuration : m_fadeOutDuration, 0.001f);
    const float before = std::exchange(m_fade, Clamp01(isShown ? m_fade + step : m_fade - step));
    // While any veil is left this runs even without a change in the fade, because blocking depends
    // on the target's state. The comparison catches the last step down to 0.
    if (m_fade != before || m_fade > 0) UpdateFade();
}

void FTUEInputBlocker::UpdateFade() {
    // The veil's own alpha is scaled, while the frame goes up to full: halfway through SineInOut,
    // a colour alpha of 0.5 gives 0.25 for the veil and 0.5 for the frame. Blocking doesn't wait
    // for the fade; it switches as soon as the target's state does.
    const float alpha = Ease(m_fadeCurveType, m_fade);
    if (m_highlight) m_highlight->SetTint(m_highlight->Tint().WithAlpha(alpha));
    for (const Ref<Image>& image : m_images) SetTint(image, m_color.WithAlpha(m_color.a * alpha));
    if (const Ref<CanvasGroup> group = Find<CanvasGroup>()) group->m_blocksRaycasts = CanTargetBePressed();
}

// ---------------------------------------------------------------- the message

std::string FTUEMessageElement::GetLocalisation(const FTUEStepMessageData& message) {
    // Puts the arguments in for {0}, {1} and so on, wherever they occur: "Win {0} of {1}" with 2
    // and 5 becomes "Win 2 of 5". The search goes on behind the inserted text, so an argument that
    // contains its own placeholder can't loop forever.
    std::string text = Localise(message.Key);
    for (size_t i = 0; i < message.Arguments.size(); ++i)
        for (size_t at = 0; (at = text.find(Format("{{{0}}}", i), at)) != text.npos;
             at += message.Arguments[i].size())
            text.replace(at, Format("{{{0}}}", i).size(), message.Arguments[i]);
    return text;
}

void FTUEMessageElement::RefreshData(const std::string& title, const std::vector<std::string>& messages,
                                     const std::string& characterImageName) {
    SetText(m_titleText, title);
    ShowMessages(messages);
    ShowCharacter(characterImageName);
}

void FTUEMessageElement::RefreshData(LocalisationKeys title, const std::vector<FTUEStepMessageData>& messages,
                                     const std::string& characterImageName) {
    // Without a title of its own it is the panel's character who speaks, whoever spoke here before.
    if (const Ref<VantorText> label = m_titleText.As<VantorText>()) label->LocaliseCurrent();
    if (title != LocalisationKeys::None) SetText(m_titleText, Localise(title));
    std::vector<std::string> texts;
    for (const FTUEStepMessageData& message : messages) texts.push_back(GetLocalisation(message));
    ShowMessages(texts);
    ShowCharacter(characterImageName);
}

void FTUEMessageElement::ShowMessages(const std::vector<std::string>& messages) {
    // A single label takes all paragraphs with an empty line between them. With several labels
    // each paragraph gets its own, and the parents of the spare ones are hidden, so there must be
    // at least as many labels as paragraphs.
    if (m_messages.size() == 1) {
        std::string joined;
        for (const std::string& message : messages) joined += (joined.empty() ? "" : "\n\n") + message;
        return SetText(m_messages[0], joined);
    }
    for (size_t i = 0; i < m_messages.size(); ++i) {
        if (!m_messages[i]) continue;
        SetActive(m_messages[i]->GetNode()->Parent(), i < messages.size());
        if (i < messages.size()) m_messages[i]->SetText(messages[i]);
    }
}

void FTUEMessageElement::ShowCharacter(const std::string& name) {
    const std::string& picture = name.empty() ? m_defaultCharacterImageName : name;
    if (m_characterImage) m_characterImage->SetEnabled(!picture.empty());
    LoadPicture(m_characterImage, picture);
    if (!m_animatorManager) return;
    // Locked before the trigger, so that a callback that comes at once isn't undone. Without an
    // animator the button is left as it is, since nothing would unlock it.
    SetInteractable(m_tapToContinueButton, false);
    m_animatorManager->SetTrigger(VantorScreenBase::k_transitionIn, [this] { OnAnimationEnded(); });
}

void FTUEMessageElement::OnAnimationEnded() { SetInteractable(m_tapToContinueButton, true); }

void FTUEStepLocatorData::OnCreate() {
    // The message is created under this node, so hiding the node afterwards hides it too. One that
    // is already set is kept, and without a prefab there is none.
    if (!m_message && m_prefab) m_message = Instantiate(*m_prefab, GetNode())->Find<FTUEMessageElement>();
    GetNode()->SetActive(false);
}

void FTUEInfoElement::RefreshData(const std::string& imageName) { LoadPicture(m_image, imageName); }

}  // namespace torvex::game
