/*
 * Copies VantorCore's open dialog to the display at each update and answers it with the label of
 * the pressed button.
 */
#include "ui/dialogs/system_dialog.h"

#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE(SystemDialog, Component) {
    FIELDS(m_shown, m_noButton, m_title, m_message, m_yes, m_no);
    OPERATIONS(OnYes, OnNo);
}

void SystemDialog::OnUpdate() {
    const VantorCore::Dialog* const dialog = VantorCore::OpenDialog();
    // The first update after a dialog has gone still passes, to hide the node; later ones stop
    // here.
    if (!m_shown || (!dialog && !m_shown->IsActiveSelf())) return;
    m_shown->SetActive(dialog != nullptr);
    if (!dialog) return;
    SetText(m_title, dialog->title);
    SetText(m_message, dialog->message);
    SetText(m_yes, dialog->trueLabel);
    SetText(m_no, dialog->falseLabel);
    // An empty second label makes it a dialog with one answer.
    SetActive(m_noButton, !dialog->falseLabel.empty());
}

void SystemDialog::OnYes() {
    if (const auto* dialog = VantorCore::OpenDialog())
        VantorCore::AlertButtonClicked(std::string(dialog->trueLabel));
}
void SystemDialog::OnNo() {
    if (const auto* dialog = VantorCore::OpenDialog())
        VantorCore::AlertButtonClicked(std::string(dialog->falseLabel));
}

}  // namespace torvex::game
