/*
 * Asks the user whether to look for updates now, and turns the buttons and the check box into one
 * TUpdateAnswer. AskForUpdates runs the dialog modally and reads Choice only after OK; any other
 * way of closing it counts as Later.
 */
#include "updates/reminder_dialog.h"

#include "foundation/text/translation.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"

#include <QCheckBox>
#include <QLabel>

TUpdateAnswer AskForUpdates(TArvForm& owner, bool showResetOption)
{
    TfrmAskForUpdatesDlg dialog(owner, showResetOption);
    return dialog.ShowModal() == ModalOk ? dialog.Choice() : TUpdateAnswer::Later;
}

TfrmAskForUpdatesDlg::TfrmAskForUpdatesDlg(TArvForm& owner, bool showResetOption)
    : TArvForm(&owner),
      m_info(Named("lb_InfoUpdate", new QLabel)),
      m_onlyResets(Named("Cb_ResetTimeSlice", new QCheckBox("!!nur Zeitplan neu setzen")))
{
    auto* layout = new TDialogLayout(*this, "!!Update");
    SetCaption("Updatemanager");
    layout->Fields().addWidget(m_info);
    layout->Fields().addWidget(m_onlyResets);
    m_onlyResets->setVisible(showResetOption);
    layout->AddButton("!!Abbrechen", ModalCancel)->setObjectName("ElPopupButton2");
    QPushButton* ok = layout->AddButton("!!Ok", ModalOk);
    ok->setObjectName("ElPopupButton1");
    layout->SetMainStep(*ok);
}

void TfrmAskForUpdatesDlg::RefreshTexts()
{
    m_info->setText(TranslateText("!!Für den Katalog können Updates zu Verfügung stehen!") + "\r\n" +
                    TranslateText("!!Möchten Sie jetzt nach Updates suchen?"));
}

TUpdateAnswer TfrmAskForUpdatesDlg::Choice() const
{
    // isHidden tells only whether the box itself was hidden by setVisible(false). isVisible
    // wouldn't do here: once the dialog is closed, it is false for its children too, so a ticked
    // box would be ignored.
    return !m_onlyResets->isHidden() && m_onlyResets->isChecked() ? TUpdateAnswer::ResetSchedule
                                                                  : TUpdateAnswer::UpdateNow;
}
