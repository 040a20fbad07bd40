// The overlays through which the tutorial speaks, and its information popup.
#pragma once

#include "engine/uikit/screens/blurred_background.h"
#include "ui/tutorial/tutorial_elements.h"

namespace torvex::game {

class Portrait;

// An overlay that may stop the game and its sound. However it goes, they run again.
class FreezingOverlay : public VantorScreenBase {
    REGISTERED(FreezingOverlay)
public:
    void OnWillTransitionOut() override;
    void CloseImmediate(bool transitionCallbacks) override;
    void OnDestroy() override;

protected:
    void Freeze(bool time, bool raceAudio);
    virtual void Unfreeze();

private:
    bool m_hasFrozenTime = false, m_hasPausedAudio = false;
};

// A list of steps, each at one of the template's places. A step waits for a tap anywhere, or lets only one tagged
// control be pressed and goes on when its tutorial step is completed. Its payload is a List<Shared<FTUEStepData>>.
class FTUEOverlay : public FreezingOverlay {
    REGISTERED(FTUEOverlay)
public:
    using StepData = FTUEStepData;

    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnWillTransitionOut() override;
    void OnTap();

protected:
    void OnHasClosed() override;

private:
    Shared<StepData> CurrentStep() const;
    Ref<FTUEStepLocatorData> CurrentLocator() const;  // none for a place that the template lacks
    Routine SetUpStep();
    void ShowStep(const StepData& step, FTUEStepLocatorData& locator);
    void Advance();
    void OnStepCompleted(const Value& payload);

    Ref<Node> m_inputBlocker;  // takes all touches while a step is on its way
    Ref<FTUEInputBlocker> m_FTUEinputBlocker;
    Ref<Node> m_tapToContinue, m_tapToContinueText;
    Ref<Image> m_mask, m_highlight;
    std::vector<Ref<FTUEStepLocatorData>> m_stepLocators;
    Ref<Node> m_tierFeast;  // while a step tells of a new tier
    Ref<Image> m_newTier;

    List<Shared<StepData>> m_stepsData;
    int m_stepIndex = -1;
    RoutineHandle m_initCoroutine;
};

// Holds the race for one fixed message: that of FTUESteeringOverlay. Its payload is [story, step].
class FTUEHudOverlay : public FreezingOverlay {
    REGISTERED(FTUEHudOverlay)
public:
    void RefreshContent(const Value& payload) override;
    void Close() override;

protected:
    void OnHasClosed() override;

private:
    FTUEStory m_story = FTUEStory::MainFTUE;
    FTUEStep m_step = FTUEStep::None;
};

// A phone rings; once it is answered, the caller's lines come one after another.
class FTUEDialoguePhoneOverlay : public BlurredScreenBase {
    REGISTERED(FTUEDialoguePhoneOverlay)
public:
    using StepData = FTUEPhoneStepData;

    void RefreshContent(const Value& payload) override;
    void OnHasTransitionedIn() override;
    void OnWillTransitionOut() override;
    void OnTap();

protected:
    void OnHasClosed() override;

private:
    Routine Ring();
    Routine Talk();

    Ref<Node> m_phoneImage;
    Ref<Label> m_caller;
    std::vector<Ref<Label>> m_messages;  // each in a bubble of its own
    Ref<VantorButton> m_tapButton, m_closeButton;
    float m_secondsPerMessage = 1.1f;
    Shared<StepData> m_stepData;
    RoutineHandle m_routine;
};

// One talk about the circuits: a line for each tap.
class FTUEDialogueTracksAndLapsElement : public Component {
    REGISTERED(FTUEDialogueTracksAndLapsElement)
public:
    void Setup(bool isActive);
    void OnTap();

private:
    Routine ShowLine();

    Ref<Image> m_leftCharacterImage, m_rightCharacterImage;
    std::string m_leftCharacterImageName, m_rightCharacterImageName;
    Ref<Label> m_line;
    std::vector<LocalisationKeysClass> m_lines;
    Ref<VantorButton> m_tapButton;
    size_t m_tapCount = 0;
};

// Its payload is a ConversationPartType.
class FTUEDialogueTracksAndLapsOverlay : public VantorScreenBase {
    REGISTERED(FTUEDialogueTracksAndLapsOverlay)
public:
    ConversationPartType ConversationPart() const { return m_conversationPart; }
    void RefreshContent(const Value& payload) override;

private:
    Ref<FTUEDialogueTracksAndLapsElement> m_conversationPart1, m_conversationPart2, m_conversationPart3;
    ConversationPartType m_conversationPart = ConversationPartType::None;
};

// Explains parts, augments, crates or the paint shop.
class FTUEInfoPopup : public BlurredPopupBase<FTUEInfoPopupData> {
    REGISTERED(FTUEInfoPopup)
public:
    using Data = FTUEInfoPopupData;

    void RefreshContent(const Value& payload) override;

private:
    Routine AllowContinuingLater();

    Ref<Label> m_infoTitle;
    Ref<Portrait> m_characterImage;
    std::string m_characterImagePath = "Fixer_01_Panel";
    Ref<VantorButton> m_continueButton;
    float m_continueDelaySeconds = 1.5f;
    Ref<FTUEInfoElement> m_resourcesLayout, m_augmentsLayout, m_carImportsLayout, m_customisationLayout;
};

}  // namespace torvex::game
