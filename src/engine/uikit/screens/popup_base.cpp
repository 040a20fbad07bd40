#include "engine/uikit/screens/popup_base.h"

namespace torvex {

DESCRIBE(VantorPopupData, Record) { FIELDS(m_title, m_body, m_localiseTitle, m_localiseBody); }

void ShowPopupText(const Ref<VantorText>& label, const std::string& text, bool isLocalised) {
    if (!label) return;
    const bool isShown = !text.empty() && text != "None";
    label->SetLocalised(isLocalised);
    if (isShown && isLocalised) label->SetCustomKey(text);
    if (isShown && !isLocalised) label->SetText(text);
    label->SetEnabled(isShown);
    label->GetNode()->SetActive(isShown);  // or it would keep its place in the popup's column
}

}  // namespace torvex
