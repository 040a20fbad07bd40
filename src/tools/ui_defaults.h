// The house style for tools that build UI elements, and the flags that those tools keep. The game never reads it.
#pragma once

#include "engine/animation/clip.h"
#include "engine/render/material.h"
#include "engine/uikit/canvas.h"
#include "engine/uikit/font.h"
#include "engine/uikit/screens/names.h"
#include "engine/uikit/sprite.h"

namespace torvex::game {

class VantorUIDefaults : public Component {
    REGISTERED(VantorUIDefaults)
public:
    struct StandardAnimation {
        REGISTERED_VALUE(StandardAnimation)
        std::string m_animationName = "Default";
        Asset<AnimatorController> m_controller;
    };
    struct UIAnimationsBlock {
        REGISTERED_VALUE(UIAnimationsBlock)
        std::vector<StandardAnimation> m_buttons, m_screens;
    };
    struct UIDefaultsBlock {
        REGISTERED_VALUE(UIDefaultsBlock)
        SoundClipNamesClass m_onClickSound = SoundClipNames::None, m_disabledSound = SoundClipNames::None;
        std::vector<OverlayNamesClass> m_overlays;  // of a new screen
        float m_buttonDelay = 0.25f;
    };
    NESTED_ENUM(ScaleMode, uint8_t, ConstantPixelSize, ScaleWithScreenSize, ConstantPhysicalSize)
    // What becomes of a screen whose shape isn't the reference's: one side counts, it shows more, or it shows less.
    NESTED_ENUM(ScreenMatchMode, uint8_t, MatchWidthOrHeight, Expand, Shrink)
    struct UICanvasBlock {
        REGISTERED_VALUE(UICanvasBlock)
        bool m_splitCanvases = false;  // one for images, one for texts
        ScaleMode m_scaleMode = ScaleMode::ScaleWithScreenSize;
        ScreenMatchMode m_screenMatchMode = ScreenMatchMode::Expand;
        Vector2 m_referenceResolution = Canvas::kReference;
        float m_matchWidthOrHeight = 0;  // 0 for the width, 1 for the height
    };
    struct UISkinBlock {
        REGISTERED_VALUE(UISkinBlock)
        Asset<Font> m_font;
        Asset<Sprite> m_defaultSprite, m_knobSprite, m_squareSprite, m_closeSprite, m_frameSprite,
            m_downArrowSprite, m_panelSprite, m_dropShadowSprite, m_roundedSprite;
        Colour m_panelColor{160 / 255.0f, 170 / 255.0f, 200 / 255.0f};
        Colour m_inputBlockerColor{25 / 255.0f, 25 / 255.0f, 25 / 255.0f, 175 / 255.0f};
        Colour m_textColor{65 / 255.0f, 85 / 255.0f, 110 / 255.0f};
    };
    struct UIAdvancedBlock {
        REGISTERED_VALUE(UIAdvancedBlock)
        VantorLayerName m_layer;
        bool m_textProDefault = false;  // new texts use the tools' other text renderer
        Asset<Material> m_UIMaterial, m_fontMaterial;
    };

    // Which parts of the tools are unfolded, and whether they show hit zones. Kept on the device.
    enum class Flag {
        ExpandTextCharacter,
        ExpandTextParagraph,
        ExpandAudio,
        ExpandFeedback,
        ExpandAdvanced,
        ExpandExtras,
        ShowHitZones
    };
    static bool GetFlag(Flag flag);
    static void SetFlag(Flag flag, bool isOn);
    static constexpr Colour HighlightedColor{0.8f, 1, 0.8f}, GreenColor{0.55f, 1, 0.55f},
        RedColor{1, 0.55f, 0.55f};

    // The skin's sprites. The default one takes the place of any other that isn't set.
    const Asset<Sprite>& DefaultSprite() const { return m_skin.m_defaultSprite; }
    const Asset<Sprite>& DefaultKnobSprite() const { return SpriteOrDefault(m_skin.m_knobSprite); }
    const Asset<Sprite>& DefaultSquareSprite() const { return SpriteOrDefault(m_skin.m_squareSprite); }
    const Asset<Sprite>& DefaultFrameSprite() const { return SpriteOrDefault(m_skin.m_frameSprite); }
    const Asset<Sprite>& DefaultCloseSprite() const { return SpriteOrDefault(m_skin.m_closeSprite); }
    const Asset<Sprite>& DefaultDownArrowSprite() const { return SpriteOrDefault(m_skin.m_downArrowSprite); }
    const Asset<Sprite>& DefaultPanelSprite() const { return SpriteOrDefault(m_skin.m_panelSprite); }
    const Asset<Sprite>& DefaultRoundedSprite() const { return SpriteOrDefault(m_skin.m_roundedSprite); }
    const Asset<Sprite>& DefaultDropShadow() const { return SpriteOrDefault(m_skin.m_dropShadowSprite); }
    // Case doesn't count, nor do the blanks in a button animation's name. None when there is no such animation.
    Shared<AnimatorController> FindButtonAnimByName(const std::string& name) const;
    Shared<AnimatorController> FindScreenAnimByName(const std::string& name) const;

    UIAnimationsBlock m_animations;
    UIDefaultsBlock m_defaults;
    UICanvasBlock m_canvas;
    UISkinBlock m_skin;
    UIAdvancedBlock m_advanced;
    std::vector<std::string> m_tags, m_filterNames;

private:
    const Asset<Sprite>& SpriteOrDefault(const Asset<Sprite>& sprite) const {
        return sprite.Name().empty() ? m_skin.m_defaultSprite : sprite;
    }
};

}  // namespace torvex::game
