#include "engine/uikit/widgets/vantor_text.h"

#include "engine/uikit/localisation/texts.h"

namespace torvex {

DESCRIBE(VantorText, Label) { FIELDS(m_isLocalised, m_localisationKey, m_customKey); }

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
    if (const auto key = TryParse<LocalisationKeys>(m_customKey)) return SetText(Localise(*key));
    SetText(m_customKey);
    SetTint({1, 0, 1, 1});
    Debug::LogWarning("[VantorText] - MISSING localised string key {0} - {1}", GetNode()->Path(),
                      m_customKey);
}

}  // namespace torvex
