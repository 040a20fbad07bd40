// The kit's elements under the names that the game's templates use. Those that are pressed ask the gate first.
#pragma once

#include "engine/object/event_subscriber.h"
#include "engine/uikit/dropdown.h"
#include "engine/uikit/group.h"
#include "engine/uikit/image.h"
#include "engine/uikit/input_field.h"
#include "engine/uikit/scroll_view.h"

namespace torvex {

class VantorImage : public Image {
    REGISTERED(VantorImage)
};
class VantorRawImage : public RawImage {
    REGISTERED(VantorRawImage)
};
class VantorScrollbar : public Scrollbar {
    REGISTERED(VantorScrollbar)
};

// Cuts at its rectangle.
class VantorRectMask2D : public Mask {
    REGISTERED(VantorRectMask2D)
};
// Cuts at the shape of its picture.
class VantorMask : public Mask {
    REGISTERED(VantorMask)
public:
    VantorMask() { m_shape = Shape::Picture; }
};

// Mark the canvases of a template that hold only pictures, or only texts.
class ImageCanvas : public Component {
    REGISTERED(ImageCanvas)
};
class TextCanvas : public Component {
    REGISTERED(TextCanvas)
};

class VantorInputField : public InputField {
    REGISTERED(VantorInputField)
public:
    void OnPointerClick(const PointerEvent& event) override;
};

class VantorDropdown : public Dropdown {
    REGISTERED(VantorDropdown)
public:
    void OnPointerClick(const PointerEvent& event) override;
};

// Day, month or year of birth. Its picture is hidden from the press until the click.
class AgeGateDropdown : public VantorDropdown {
    REGISTERED(AgeGateDropdown)
public:
    const Ref<VantorImage>& Highlight() const { return m_highlight; }
    void SetHighlight(const Ref<VantorImage>& highlight) { m_highlight = highlight; }

    void OnPointerClick(const PointerEvent& event) override;
    void OnSelect() override;

private:
    Ref<VantorImage> m_highlight;
};

// The clip of a swipe button tells the game of its moment through this.
class SwipeButtonAnimEventHandler : public EventSubscriber {
    REGISTERED(SwipeButtonAnimEventHandler)
public:
    void OnSwipeAnimationEvent();

protected:
    void Subscribe() override {}
};

}  // namespace torvex
