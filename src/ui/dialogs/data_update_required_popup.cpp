/*
 * Runs the confirm callback and then the base's Confirm. The data is taken out first, so a second
 * press finds no callback to run.
 */
#include "ui/dialogs/data_update_required_popup.h"

namespace torvex::game {

DESCRIBE(DataUpdateRequiredPopupData, VantorPopupData) {}
DESCRIBE(DataUpdateRequiredPopup, VantorScreenBase) { FIELDS(m_titleText, m_bodyText); }

void DataUpdateRequiredPopup::Confirm(const Ref<Node>& source) {
    const Shared<Data> data = std::exchange(m_popupData, nullptr);
    if (data && data->m_confirmCallback) data->m_confirmCallback();
    VantorPopupBase::Confirm(source);
}

}  // namespace torvex::game
