// A bubble beside a control that explains it. The component on the control opens an overlay of its choice, whose
// class is UITooltipOverlay.
#pragma once

#include "core/events/event_payload.h"
#include "engine/uikit/control.h"
#include "engine/uikit/lists/scroll_rect.h"
#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/screens/screen_base.h"

namespace torvex {

// Invisible; it takes the touches of its rectangle, and may pass them on to the control under it.
class UITooltipComponent : public Graphic, public PressTarget, public SelectTarget {
    REGISTERED(UITooltipComponent)
public:
    NESTED_ENUM(TriggerGesture, int32_t, PointerDown, PointerClick)

    UITooltipComponent() { m_raycastTarget = true; }
    void TriggerTooltip();

    LocalisationKeysClass m_titleKey, m_bodyKey;

    void Draw(UiMesh& mesh, const Box& area, const UiPixels& pixels) override;
    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerClick(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override { PassOn(&Control::OnPointerUp, event); }
    void OnPointerEnter(const PointerEvent& event) override { PassOn(&Control::OnPointerEnter, event); }
    void OnPointerExit(const PointerEvent& event) override { PassOn(&Control::OnPointerExit, event); }
    void OnSelect() override { PassOn(&Control::OnSelect); }
    void OnDeselect() override { PassOn(&Control::OnDeselect); }
    void OnSubmit() override { PassOn(&Control::OnSubmit); }
    void OnMove(MoveDirection direction) override { PassOn(&Control::OnMove, direction); }

private:
    template <class Handler, class... Arguments>
    void PassOn(Handler handler, const Arguments&... arguments) {
        if (m_raycastFallsThrough && m_selectable) (*m_selectable.*handler)(arguments...);
    }
    Box SourceRect();
    std::string TextOf(const std::string& text, LocalisationKeys key, const std::string& customKey) const;

    OverlayNamesClass m_tooltipOverlay;
    TriggerGesture m_triggerGesture = TriggerGesture::PointerDown;
    std::string m_titleString, m_bodyString = "This is a tooltip";
    bool m_isLocalized = false;                     // the keys count in place of those
    std::string m_customTitleKey, m_customBodyKey;  // for the key Custom
    Ref<Rectangle> m_tipAnchor;                     // it points there instead of at its own edge
    bool m_flipContent = false;                     // above, or to the left

    Ref<Control> m_selectable;
    bool m_raycastFallsThrough = false;
    bool m_showIfSelectableDisabled = false;  // and only then
};

// What the overlay is opened with.
struct TooltipData {
    Box m_rtPosInput;  // the source, in pixels
    std::string m_titleInput, m_bodyInput;
    bool m_flipInput = false;
    float m_delayInput = 0;  // extra seconds before it closes
    static constexpr std::tuple kItems{&TooltipData::m_rtPosInput, &TooltipData::m_titleInput,
                                       &TooltipData::m_bodyInput, &TooltipData::m_flipInput,
                                       &TooltipData::m_delayInput};
};

// The frame is a child of the tip anchor and fits itself to the labels.
class UITooltipOverlay : public VantorScreenBase {
    REGISTERED(UITooltipOverlay)
public:
    void OnCreate() override;
    void OnUpdate() override;
    void RefreshContent(const Value& payload) override;  // of TooltipData
    void OnWillTransitionIn() override;

private:
    int Axis() const { return m_type == VantorScrollRect::ScrollerType::Horizontal ? 0 : 1; }
    void SetData();
    void ShowText(const Ref<Label>& label, const std::string& text) const;
    Box FrameRect() const;
    void AutoFlip();
    Routine CheckLayoutAtEndOfFrame();

    VantorScrollRect::ScrollerType m_type = VantorScrollRect::ScrollerType::Vertical;  // below, or beside
    Ref<Label> m_title, m_body;
    Ref<Rectangle> m_tipAnchor, m_frame;
    float m_duration = 0.5f;  // seconds after the finger has lifted; 0 for ever
    float m_padding = 10;     // to the edges of the screen
    float m_maxWidth = 300;   // of a line; 0 for any

    Vector2 m_framePos{0}, m_framePivot{0.5f, 1};  // as the template has them
    TooltipData m_input;
    bool m_autoFlipped = false;
    double m_startTime = 0;
    bool m_countdown = false;
};

}  // namespace torvex
