/*
 * Edits a text by keyboard while the field has the focus. Focus starts an edit; OnUpdate then
 * takes the keys of each frame, sends typed characters through Insert and ValidateInput, and lets
 * ShowText bring label, placeholder and caret up to date. EndEdit is the common way out for
 * Escape, Return, deselecting, disabling and a closed screen. The text is kept as whole
 * characters, so the cursor counts characters and not bytes, and must stay between 0 and their
 * number.
 */
#include "engine/uikit/input_field.h"

#include "engine/app/clock.h"
#include "engine/input/keys.h"
#include "engine/uikit/canvas.h"

namespace torvex {
namespace {

std::string ToUtf8(const std::u32string& characters) {
    constexpr uint32_t kLeads[] = {0, 0xc0, 0xe0, 0xf0};
    std::string text;
    for (const char32_t c : characters) {
        // How many bytes follow the first. For 0xe9 it is one: the lead is 0xc0 | 3, the next byte
        // 0x80 | 0x29, together c3 a9.
        int following = (c >= 0x80) + (c >= 0x800) + (c >= 0x10000);
        text += static_cast<char>(kLeads[following] | c >> 6 * following);
        while (following-- > 0) text += static_cast<char>(0x80 | (c >> 6 * following & 0x3f));
    }
    return text;
}

}  // namespace

DESCRIBE(InputField, Control) {
    FIELDS(m_label, m_placeholder, m_caret, m_characterLimit, m_digitsOnly, m_hasLines, m_onChanged,
           m_onEndEdit);
    OPERATIONS(SetText, Focus);
}

void InputField::OnCreate() {
    Control::OnCreate();
    // What the label already shows becomes the first content, less what the field refuses.
    // Listeners aren't called for it.
    if (m_label) Insert(m_label->GetText());
    ShowText();
}

void InputField::OnDisable() {
    EndEdit();
    Control::OnDisable();
}

// Its screen has closed.
void InputField::OnCanvasChanged() {
    const Ref<Canvas> canvas = FindInParents<Canvas>();
    if (!canvas || !canvas->Top()->IsActiveAndEnabled()) EndEdit();
}

std::string InputField::GetText() const { return ToUtf8(m_characters); }

void InputField::SetText(const std::string& text) {
    const std::u32string before = std::exchange(m_characters, {});
    m_cursor = 0;
    const int limit = std::exchange(m_characterLimit, 0);  // a stored text may be older than the limit
    Insert(text);
    m_characterLimit = limit;
    ShowText();
    // Setting the text it already has calls nobody, so a listener may write the same text back
    // without going round in circles.
    if (m_characters != before) InvokeAll(m_onChanged, Value(GetText()));
}

void InputField::Focus() {
    if (!CanBePressed()) return;
    Pointers::Select(GetNode());
    m_isFocused = true;
    m_cursor = m_characters.size();
    SetSelected(true);
    ShowText();
}

void InputField::EndEdit() {
    // The flag falls before anything else is called, so a second call from in there returns at
    // once and listeners hear of the end once per edit.
    if (!std::exchange(m_isFocused, false)) return;
    SetSelected(false);
    ShowText();
    InvokeAll(m_onEndEdit, Value(GetText()));
}

void InputField::OnSubmit() {
    if (!m_hasLines) return EndEdit();
    const std::u32string before = m_characters;
    Insert("\n");
    if (m_characters != before) InvokeAll(m_onChanged, Value(GetText()));
}

void InputField::OnUpdate() {
    if (!m_isFocused) return;
    // Escape counts when it goes up: while it is down, the field still keeps it from being the back key.
    if (Keys::IsReleased("Escape")) return EndEdit();
    const std::u32string before = m_characters;
    TakeKeys();
    // Needed on frames without keys as well, because the caret blinks by it.
    ShowText();
    if (m_characters != before) InvokeAll(m_onChanged, Value(GetText()));
}

void InputField::TakeKeys() {
    Insert(Keys::Typed());
    if (IsStruck("Backspace") && m_cursor > 0) m_characters.erase(--m_cursor, 1);
    // With the cursor at the end this erases nothing.
    if (IsStruck("Delete")) m_characters.erase(m_cursor, 1);
    if (IsStruck("Left") && m_cursor > 0) --m_cursor;
    if (IsStruck("Right") && m_cursor < m_characters.size()) ++m_cursor;
    if (IsStruck("Home")) m_cursor = 0;
    if (IsStruck("End")) m_cursor = m_characters.size();
}

// Pressed now, or held for long enough to count again and again.
bool InputField::IsStruck(std::string_view key) {
    constexpr double kFirstPause = 0.4, kPause = 0.04;  // seconds
    if (Keys::IsPressed(key)) {
        // One key repeats at a time; the last one pressed takes over. Held without a break, it
        // counts at once, after 0.4 seconds, and then at most every 0.04.
        m_heldKey = key;
        m_countsAgain = Clock::RealTime() + kFirstPause;
        return true;
    }
    if (key != m_heldKey || !Keys::IsDown(key) || Clock::RealTime() < m_countsAgain) return false;
    m_countsAgain = Clock::RealTime() + kPause;
    return true;
}

void InputField::Insert(std::string_view typed) {
    for (const char32_t c : FromUtf8(typed)) {
        // A full field drops the rest of the text, while a refused character is only skipped.
        if (m_characterLimit > 0 && std::ssize(m_characters) >= m_characterLimit) return;
        if (const char32_t taken = ValidateInput(m_characters, m_cursor, c))
            m_characters.insert(m_cursor++, 1, taken);
    }
}

char32_t InputField::ValidateInput(const std::u32string&, size_t, char32_t added) {
    const bool isTaken =
        m_digitsOnly ? added >= '0' && added <= '9' : added >= ' ' || (m_hasLines && added == '\n');
    return isTaken ? added : 0;
}

// May run inside ValidateInput: Insert reads the cursor after that returns, so a character that is
// still accepted lands behind the new text.
void InputField::ReplaceText(std::u32string text) {
    m_characters = std::move(text);
    m_cursor = m_characters.size();
}

void InputField::ShowText() {
    if (m_placeholder) m_placeholder->SetActive(m_characters.empty());
    if (m_caret) m_caret->GetNode()->SetActive(m_isFocused && std::fmod(Clock::RealTime(), 1.0) < 0.6);
    if (!m_label) return;
    m_label->SetText(GetText());
    const Ref<Rectangle> line = m_label->Place();
    if (!line) return;

    const Vector2 caret = m_isFocused ? CaretPlace() : Vector2{0};
    // The caret's place counts y downwards from the first line, hence the minus.
    if (m_caret) m_caret->position = {caret.x, m_hasLines ? -caret.y : m_caret->position.y};
    if (m_hasLines) return;
    constexpr float kCaretRoom = 4;
    // In a field 100 wide with the caret at 130, the label moves to -34. It never moves right of
    // 0, and goes back there when the focus is lost.
    line->position.x = m_isFocused ? std::min(line->Extent().x - kCaretRoom - caret.x, 0.0f) : 0;
}

Vector2 InputField::CaretPlace() const {
    const TextLayout& layout = m_label->Layout();
    size_t lineStart = 0;  // in the typed text, where line ends count as characters
    float y = 0;
    for (const TextLayout::Line& line : layout.Lines()) {
        const auto length = static_cast<size_t>(line.endCharacter - line.firstCharacter);
        // At the end of a wrapped line the caret stays there instead of going to the next one.
        if (m_cursor <= lineStart + length) {
            if (m_cursor == lineStart) return {0, y};
            const auto last = static_cast<size_t>(line.firstCharacter) + m_cursor - lineStart - 1;
            return {layout.Characters()[last].x + layout.Characters()[last].width, y};
        }
        lineStart += length;
        // A typed line end belongs to neither line. In "ab\ncd" the second line thus starts at 3,
        // and cursor 4 stands behind its first character.
        if (lineStart < m_characters.size() && m_characters[lineStart] == '\n') ++lineStart;
        y += layout.LineHeight();
    }
    return {0, 0};
}

}  // namespace torvex
