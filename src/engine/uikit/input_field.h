// A line that the player types into. A tap gives it the keyboard; Return, Escape or a press elsewhere takes it away.
#pragma once

#include "engine/uikit/control.h"
#include "engine/uikit/label.h"

namespace torvex {

class InputField : public Control {
    REGISTERED(InputField)
public:
    std::string GetText() const;
    void SetText(const std::string& text);  // as if typed: what the field doesn't take is left out
    bool IsFocused() const { return m_isFocused; }
    void Focus();

    void OnCreate() override;
    void OnUpdate() override;
    void OnDisable() override;
    void OnCanvasChanged() override;
    void OnPointerClick(const PointerEvent&) override { Focus(); }
    void OnDeselect() override { EndEdit(); }
    void OnSubmit() override;

    std::vector<Action> m_onChanged, m_onEndEdit;  // take the text

protected:
    // What to insert for a typed character, or 0 to refuse it.
    virtual char32_t ValidateInput(const std::u32string& text, size_t position, char32_t added);
    void ReplaceText(std::u32string text);  // from ValidateInput; the caret goes to its end

private:
    void TakeKeys();
    bool IsStruck(std::string_view key);
    void Insert(std::string_view typed);
    void EndEdit();
    void ShowText();
    Vector2 CaretPlace() const;  // from the start of the text

    Ref<Label> m_label;       // with m_overflow: Overflow, below a Mask; it slides to keep the caret in sight
    Ref<Node> m_placeholder;  // seen while the field is empty
    Ref<Rectangle> m_caret;   // in the label, anchored at its left edge
    int m_characterLimit = 0;  // 0 for none
    bool m_digitsOnly = false;
    bool m_hasLines = false;  // Return begins a new one; the label wraps, and it and the caret are anchored at the top

    std::u32string m_characters;
    size_t m_cursor = 0;  // characters before the caret
    bool m_isFocused = false;
    std::string m_heldKey;
    double m_countsAgain = 0;  // real time at which the held key does
};

}  // namespace torvex
