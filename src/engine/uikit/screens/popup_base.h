// A popup shows one record. Its template has a title and a text; both are keys or plain texts.
//
//     class MessagePopup : public VantorPopupBase<MessagePopupData> { … };
//     Navigation::OpenPopup(PopupNames::MessagePopup, data);
#pragma once

#include "engine/uikit/screens/navigation.h"
#include "engine/uikit/screens/screen_base.h"
#include "engine/uikit/widgets/vantor_text.h"

namespace torvex {

struct VantorPopupData : Record {
    REGISTERED(VantorPopupData)
public:
    VantorPopupData() = default;
    VantorPopupData(LocalisationKeys title, LocalisationKeys body)
        : m_title(NameOf(title)),
          m_body(NameOf(body)),
          m_localiseTitle(IsKey(title)),
          m_localiseBody(IsKey(body)) {}
    VantorPopupData(LocalisationKeys title, std::string body)
        : m_title(NameOf(title)),
          m_body(std::move(body)),
          m_localiseTitle(IsKey(title)),
          m_localiseBody(false) {}
    VantorPopupData(std::string title, LocalisationKeys body)
        : m_title(std::move(title)),
          m_body(NameOf(body)),
          m_localiseTitle(false),
          m_localiseBody(IsKey(body)) {}
    VantorPopupData(std::string title, std::string body)
        : m_title(std::move(title)), m_body(std::move(body)), m_localiseTitle(false), m_localiseBody(false) {}

    std::string m_title, m_body;  // the names of keys when localised
    bool m_localiseTitle = true, m_localiseBody = true;

private:
    static bool IsKey(LocalisationKeys key) { return key != LocalisationKeys::None; }
};

// "None" and an empty text hide the label.
void ShowPopupText(const Ref<VantorText>& label, const std::string& text, bool isLocalised);

template <class T>
class VantorPopupBase : public VantorScreenBase {
public:
    VantorPopupBase() {
        SetTransitionInSound(SoundClipNames::PopupOpening);
        SetTransitionOutSound(SoundClipNames::PopupClosing);
    }

    void RefreshContent(const Value& payload) override {
        VantorScreenBase::RefreshContent(payload);
        // Anything but a list is news for all open screens, such as another language.
        m_popupData = payload.Is<List<Value>>() ? Navigation::DataOf<T>(payload, NameText()) : nullptr;
        if (!m_popupData) return;
        ShowPopupText(m_titleText, m_popupData->m_title, m_popupData->m_localiseTitle);
        ShowPopupText(m_bodyText, m_popupData->m_body, m_popupData->m_localiseBody);
    }

protected:
    Ref<VantorText> m_titleText, m_bodyText;
    Shared<T> m_popupData;  // of the last refresh; none when it brought none
};

}  // namespace torvex
