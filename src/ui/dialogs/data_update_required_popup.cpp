#include "ui/dialogs/data_update_required_popup.h"

namespace torvex::game {

DESCRIBE(DataUpdateRequiredPopupData, VantorPopupData) {}
DESCRIBE(DataUpdateRequiredPopup, VantorScreenBase) { FIELDS(m_titleText, m_bodyText); }

void DataUpdateRequiredPopup::Confirm(const Ref<Node>& source) {
    if (m_popupData && m_popupData->m_confirmCallback) m_popupData->m_confirmCallback();
    VantorPopupBase::Confirm(source);
}

}  // namespace torvex::game
