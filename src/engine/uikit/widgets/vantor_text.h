// The label of all screens. A key fills it in the player's language; code may also set its text.
#pragma once

#include "engine/uikit/label.h"
#include "engine/uikit/localisation/texts.h"

namespace torvex {

class VantorText : public Label {
    REGISTERED(VantorText)
public:
    // Templates set them as m_overflow and m_truncateLines.
    using HorizontalOverflow = Fit;
    NESTED_ENUM(VeritcalOverflow, uint8_t, Truncate, Overflow)

    // What turns keys into texts for all labels: the language's table, until another is set. Without one, labels show
    // the names of their keys.
    using LocalizationSystem = const std::string& (*)(LocalisationKeys key);
    static void SetLocalisationSystem(LocalizationSystem system) { m_localisationSystem = system; }
    static std::string Localise(LocalisationKeys key);
    static std::string Localise(LocalisationKeys key, const std::string& first);
    static std::string Localise(LocalisationKeys key, const std::string& first, const std::string& second);

    VantorText() { m_truncateLines = true; }
    void OnCreate() override { LocaliseCurrent(); }
    void SetText(std::string text) override;

    LocalisationKeys LocalisationKey() const { return m_localisationKey.Value(); }
    void SetLocalisationKey(LocalisationKeys key);
    const std::string& CustomKey() const { return m_customKey; }
    void SetCustomKey(const std::string& name);  // a key by its name
    bool IsLocalised() const { return m_isLocalised; }
    void SetLocalised(bool isLocalised) { m_isLocalised = isLocalised; }
    // The same in every language, on purpose.
    bool NoLocalisatinoNeeded() const { return m_noLocalisationNeeded; }
    void SetNoLocalisatinoNeeded(bool isSame) { m_noLocalisationNeeded = isSame; }
    void LocaliseCurrent();
    void RefreshLocalisation() { LocaliseCurrent(); }  // after the language has changed

    HorizontalOverflow HorizontalWrapping() const { return m_overflow; }
    void SetHorizontalWrapping(HorizontalOverflow mode);
    VeritcalOverflow VerticalWrapping() const {
        return m_truncateLines ? VeritcalOverflow::Truncate : VeritcalOverflow::Overflow;
    }
    void SetVerticalWrapping(VeritcalOverflow mode);
    static Vector2 AnchorToPivot(Alignment alignment) { return FractionOf(alignment); }

protected:
    TextLayout::Ellipsis EllipsisLooks() const override;

private:
    void SetupWrapping();

    static inline LocalizationSystem m_localisationSystem = &torvex::Localise;

    bool m_isLocalised = false, m_noLocalisationNeeded = false;
    LocalisationKeysClass m_localisationKey;
    std::string m_customKey;

    float m_ellipsisKerning = -2;  // pulls the dots to the last letter
    bool m_useUnicode = false;     // one sign in place of three full stops
    bool m_overrideColor = false;  // the dots have the next colour, not that of the last letter
    Colour m_ellipsisColor = Colour::kWhite;
    bool m_forceAlwaysUpdateText = false;  // also a text that is set again is laid out anew
};

// Stands for labels of the other text renderer, which no template uses.
class VantorTextPro {};

}  // namespace torvex
