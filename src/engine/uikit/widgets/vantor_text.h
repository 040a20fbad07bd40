// The label of all screens. A key fills it in the player's language; code may also set its text.
#pragma once

#include "engine/uikit/label.h"
#include "engine/uikit/localisation/keys.h"

namespace torvex {

class VantorText : public Label {
    REGISTERED(VantorText)
public:
    void OnCreate() override { LocaliseCurrent(); }

    LocalisationKeys LocalisationKey() const { return m_localisationKey.Value(); }
    void SetLocalisationKey(LocalisationKeys key);
    const std::string& CustomKey() const { return m_customKey; }
    void SetCustomKey(const std::string& name);  // a key by its name
    bool IsLocalised() const { return m_isLocalised; }
    void SetLocalised(bool isLocalised) { m_isLocalised = isLocalised; }
    void LocaliseCurrent();  // anew, such as after the language has changed

private:
    bool m_isLocalised = false;
    LocalisationKeysClass m_localisationKey;
    std::string m_customKey;
};

}  // namespace torvex
