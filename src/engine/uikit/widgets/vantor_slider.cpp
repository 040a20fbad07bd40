/*
 * Keeps a label beside the slider in step with its value: giving it a label, changing the
 * precision or showing the state each formats the number anew.
 */
#include "engine/uikit/widgets/vantor_slider.h"

#include "engine/uikit/label.h"

namespace torvex {

DESCRIBE(VantorSlider, Slider) { FIELDS(m_text); }

void VantorSlider::OnCreate() {
    // Replaces a precision set before creation: whole numbers get no decimals, others two.
    m_precision = m_wholeNumbers ? 0 : 2;
    Slider::OnCreate();
}

void VantorSlider::SetPrecision(int decimals) {
    m_precision = decimals >= 0 && decimals <= 3 ? decimals : 4;
    RefreshShownValue();
}

void VantorSlider::SetText(const Ref<Label>& label) {
    m_text = label;
    if (!label) return;
    label->GetNode()->SetParent(GetNode(), KeepTransform::Local);
    label->SetAlignment(Alignment::MiddleLeft);
    if (const Ref<Rectangle> rectangle = label->Place()) {
        rectangle->anchor = {1, 0, 1, 1};
        rectangle->pivot = {0, 0.5f};
        rectangle->position = {5, 0};
        rectangle->size.y = 0;
    }
    RefreshShownValue();
}

void VantorSlider::ShowState() {
    Slider::ShowState();
    RefreshShownValue();
}

void VantorSlider::RefreshShownValue() {
    // The inner call builds the pattern: precision 2 gives {0:F2}, so 0.5 shows as 0.50.
    if (m_text) m_text->SetText(Format(Format("{{0:F{0}}}", m_precision), m_value));
}

}  // namespace torvex
