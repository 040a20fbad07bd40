// What the tutorial's overlays are built from: a veil with a hole over one control, and a panel that speaks.
#pragma once

#include "core/easing.h"
#include "engine/uikit/image.h"
#include "engine/uikit/widgets/ui_tag.h"
#include "engine/uikit/widgets/vantor_button.h"
#include "game/popups/ftue_step_data.h"

namespace torvex::game {

// Its rectangle frames the tagged element, and its images shade the rest and take the touches there. Without a target
// that can be pressed it neither shades nor blocks. Its parent must cover the whole display.
class FTUEInputBlocker : public Component, public ITagSearcher {
    REGISTERED(FTUEInputBlocker)
public:
    UITagNames Tag() const { return m_targetTagName.Value(); }
    bool HasTarget() const { return static_cast<bool>(m_target); }
    void SetTarget(UITagNames tag, const std::string& customTag);     // it searches once it is shown
    void ChangeTarget(UITagNames tag, const std::string& customTag);  // it searches at once
    void SetPadding(float x, float y) { m_padding = {x, y}; }
    void Setup();  // searches

    void OnFoundTarget(const Ref<Rectangle>& target, const std::string& tag) override;
    void OnEnable() override { OnCanvasChanged(); }
    void OnCanvasChanged() override;
    void OnLateUpdate() override;

private:
    Routine SetupOnNextFrame();
    bool IsCanvasEnabled() const;
    bool ResolveTagConflict(const Rectangle& other) const;  // true when the other one is the better target
    bool CanTargetBePressed() const;
    void MoveTo();
    void UpdateFade();

    UITagNamesClass m_targetTagName;
    std::string m_customTag;
    bool m_onFrameUpdate = false;  // follows a target that moves
    Colour m_color{0, 0, 0, 0.5f};
    Vector2 m_padding{20, 20};
    Easing m_fadeCurveType = Easing::SineInOut;
    float m_fadeInDuration = 0.33f, m_fadeOutDuration = 0.25f;  // seconds
    std::vector<Ref<Image>> m_images;
    Ref<Graphic> m_highlight;  // the frame; it fades with the veil

    bool m_state = false;  // it has searched since its canvas came on
    Ref<Rectangle> m_target;
    float m_fade = 0;  // 0 is transparent, 1 the full veil
    RoutineHandle m_setupRoutine;
};

// A character says one or several paragraphs.
class FTUEMessageElement : public Component {
    REGISTERED(FTUEMessageElement)
public:
    // An empty picture name gives the panel's own character.
    void RefreshData(const std::string& title, const std::vector<std::string>& messages,
                     const std::string& characterImageName);
    void RefreshData(LocalisationKeys title, const std::vector<FTUEStepMessageData>& messages,
                     const std::string& characterImageName);
    static std::string GetLocalisation(const FTUEStepMessageData& message);

    // It has a label of its own for that.
    bool OverrideTapToContinue() const { return m_overrideTapToContinueLabel; }
    float AnimationLength() const { return m_animationLength; }
    const Ref<VantorAnimatedUI>& AnimationManager() const { return m_animatorManager; }
    void OnAnimationEnded();

private:
    void ShowMessages(const std::vector<std::string>& messages);
    void ShowCharacter(const std::string& name);

    Ref<Label> m_titleText;
    std::vector<Ref<Label>> m_messages;  // one for all paragraphs, or one in a bubble of its own for each
    Ref<Image> m_characterImage;
    std::string m_defaultCharacterImageName;
    Ref<VantorButton> m_tapToContinueButton;  // waits until the character has come in
    bool m_overrideTapToContinueLabel = false;
    float m_animationLength = 0;  // seconds that it takes to come in
    Ref<VantorAnimatedUI> m_animatorManager;
};

// One place of an overlay at which a step can speak. It is hidden until then.
class FTUEStepLocatorData : public Component {
    REGISTERED(FTUEStepLocatorData)
public:
    // A tag; empty for a tap anywhere.
    const std::string& InputBlockerTarget() const { return m_inputBlockerTarget; }
    Shared<Sprite> Mask() const { return m_mask.Get(); }
    Shared<Sprite> Highlight() const { return m_hightlight.Get(); }
    const Ref<FTUEMessageElement>& Message() const { return m_message; }  // none for a pointer alone

    void OnCreate() override;

private:
    Asset<Template> m_prefab;  // of its message, unless it has one
    std::string m_inputBlockerTarget;
    Asset<Sprite> m_mask{"tutorial_hole"}, m_hightlight{"selection"};
    Ref<FTUEMessageElement> m_message;
};

// A picture of the tutorial's information popup.
class FTUEInfoElement : public Component {
    REGISTERED(FTUEInfoElement)
public:
    void RefreshData(const std::string& imageName);

private:
    Ref<Image> m_image;
};

}  // namespace torvex::game
