/*
 * Turns localisation keys into shown text and places text that is cut off. A key is kept either as
 * an enum value or, under Custom, as a name; both setters end in LocaliseCurrent, which looks the
 * text up and passes it to SetText. Running that again after a change of language refills the
 * label from the kept key.
 */
#include "engine/uikit/widgets/vantor_text.h"

#include "core/enum_utils.h"
#include "engine/uikit/widgets/extensions.h"

namespace torvex {

DESCRIBE(VantorText, Label) {
    FIELDS(m_isLocalised, m_noLocalisationNeeded, m_localisationKey, m_customKey, m_ellipsisKerning,
           m_useUnicode, m_overrideColor, m_ellipsisColor, m_forceAlwaysUpdateText);
}

void VantorText::SetText(std::string text) {
    Label::SetText(std::move(text));
    if (m_forceAlwaysUpdateText) OnFieldsWritten();
}

// ---------------------------------------------------------------- keys

std::string VantorText::Localise(LocalisationKeys key) {
    // With a null system the key's own name is shown, so a label is not left blank.
    return m_localisationSystem ? m_localisationSystem(key) : NameOf(key);
}
std::string VantorText::Localise(LocalisationKeys key, const std::string& first) {
    return FillText(key, Localise(key), {first});
}
std::string VantorText::Localise(LocalisationKeys key, const std::string& first, const std::string& second) {
    return FillText(key, Localise(key), {first, second});
}

void VantorText::SetLocalisationKey(LocalisationKeys key) {
    m_isLocalised = true;
    m_localisationKey.SetValue(key);
    LocaliseCurrent();
}

void VantorText::SetCustomKey(const std::string& name) {
    m_isLocalised = true;
    m_localisationKey.SetValue(LocalisationKeys::Custom);
    m_customKey = name;
    LocaliseCurrent();
}

void VantorText::LocaliseCurrent() {
    if (!m_isLocalised) return;
    if (LocalisationKey() != LocalisationKeys::Custom) return SetText(Localise(LocalisationKey()));
    // A custom name is looked up only now. One that matches no key is shown as it stands, in
    // magenta, and logged with the label's path.
    if (const auto key = EnumUtils::TryParse<LocalisationKeys>(m_customKey)) return SetText(Localise(*key));
    SetText(m_customKey);
    SetTint({1, 0, 1, 1});
    Debug::LogWarning("[VantorText] - MISSING localised string key {0} - {1}",
                      VantorUIUtils::GetComponentPath(*this), m_customKey);
}

// ---------------------------------------------------------------- texts that are too long

void VantorText::SetHorizontalWrapping(HorizontalOverflow mode) {
    SetFit(mode);
    SetupWrapping();
}

void VantorText::SetVerticalWrapping(VeritcalOverflow mode) {
    m_truncateLines = mode == VeritcalOverflow::Truncate;
    Redraw();
}

// A line that is cut turns about the side that it is aligned to. Its rectangle stays where it is.
void VantorText::SetupWrapping() {
    const Ref<Rectangle> place = Place();
    if (!place || (m_overflow != Fit::Truncate && m_overflow != Fit::Ellipsis)) return;
    const Vector2 pivot = AnchorToPivot(m_alignment);
    // Moving the pivot alone would shift the rectangle, so the position moves by the same share of
    // the size. From pivot x 0.5 to 0 at width 200, x drops by 100 and the left edge stays put.
    place->position += (pivot - place->pivot) * place->size;
    place->pivot = pivot;
}

TextLayout::Ellipsis VantorText::EllipsisLooks() const {
    return {m_useUnicode ? "…" : "...", m_ellipsisKerning,
            m_overrideColor ? std::optional(m_ellipsisColor) : std::nullopt};
}

}  // namespace torvex
