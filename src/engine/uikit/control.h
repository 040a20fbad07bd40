// Interactive controls: buttons, toggles and sliders.
#pragma once

#include "engine/object/template.h"
#include "engine/uikit/graphic.h"
#include "engine/uikit/pointer.h"
#include "engine/uikit/sprite.h"

namespace torvex {

class Image;

// Looks as its state says: another sprite and tint for the picture, and contents that go down with its face.
class Control : public Component, public PressTarget, public SelectTarget {
    REGISTERED(Control)
public:
    NESTED_ENUM(State, uint8_t, Normal, Pressed, Selected, Disabled)

    bool IsInteractable() const { return m_isInteractable; }
    void SetInteractable(bool isInteractable);
    bool CanBePressed() const;  // also as the groups above it say
    bool IsSelected() const { return m_isSelected; }
    void SetSelected(bool isSelected);
    State Shown() const { return m_shown; }

    void OnCreate() override;
    void OnEnable() override { ShowState(); }
    void OnDisable() override;
    void OnLateUpdate() override;
    void OnFieldsWritten() override { ShowState(); }

    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;
    void OnPointerEnter(const PointerEvent& event) override;
    void OnPointerExit(const PointerEvent& event) override;

protected:
    virtual void ShowState();

    bool m_isInteractable = true;
    bool m_isSelected = false;
    Ref<Graphic> m_targetGraphic;  // the one on its own node when none is set
    // By state; a state without an entry looks like the normal one.
    OrderedMap<State, Asset<Sprite>> m_sprites;
    OrderedMap<State, Colour> m_tints;
    Ref<Rectangle> m_content;  // moves down with a pressed face
    float m_pressDepth = 3;
    OrderedMap<State, Colour>
        m_contentTints;  // of the graphics on its face, by state; it needs the normal one

private:
    State m_shown = State::Normal;
    bool m_isHeld = false, m_isUnderFinger = false;
    float m_depth = 0;  // of the content, now
    Asset<Sprite> m_normalSprite;
    Colour m_normalTint;
};

class Button : public Control {
    REGISTERED(Button)
public:
    void OnPointerClick(const PointerEvent& event) override;
    void OnSubmit() override;
    void Press();  // as if a finger had

    std::vector<Action> m_onPressed;
};

class ToggleGroup;

class Toggle : public Control {
    REGISTERED(Toggle)
public:
    bool IsOn() const { return m_isOn; }
    void SetOn(bool isOn);  // tells who listens
    void SetOnQuietly(bool isOn);

    void OnCreate() override;
    void OnPointerClick(const PointerEvent& event) override;

    std::vector<Action> m_onChanged;  // takes the new state

protected:
    void ShowState() override;

    bool m_isOn = false;
    Ref<Node> m_whenOn, m_whenOff;  // shown in that state
    Ref<ToggleGroup> m_group;       // its parent's when none is set
};

// Of the switches in it, one is on.
class ToggleGroup : public Component {
    REGISTERED(ToggleGroup)
public:
    bool m_allowSwitchOff = false;
    Ref<Toggle> Chosen() const;

private:
    friend class Toggle;
    std::vector<Ref<Toggle>> m_toggles;
};

class Slider : public Control, public DragTarget {
    REGISTERED(Slider)
public:
    float Value() const { return m_value; }
    void SetValue(float value);  // tells who listens
    void SetValueQuietly(float value);
    void SetRange(float least, float most);

    void OnCreate() override;
    void OnPointerDown(const PointerEvent& event) override;
    bool OnDragBegin(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;

    std::vector<Action> m_onChanged;  // takes the new value

protected:
    void ShowState() override;

    float m_value = 0, m_min = 0, m_max = 1;
    bool m_wholeNumbers = false;  // keeps to whole numbers
    bool m_vertical = false;
    Ref<Rectangle> m_fill;    // covers its parent up to the value
    Ref<Rectangle> m_handle;  // stands in its parent at the value

private:
    void Follow(const PointerEvent& event);
};

}  // namespace torvex
