/*
 * Shows the failures of an installation as read-only text and can write that same text to a log
 * file. The text is built once, when the window is made, so later changes in the parameters don't
 * reach it.
 */
#include "installer/pages/error_details_window.h"

#include "foundation/files/file_tools.h"
#include "foundation/text/encodings.h"
#include "installer/setup/install_errors.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/style/looks.h"

#include <QPlainTextEdit>

TFinst_ErrorDetails::TFinst_ErrorDetails(TArvForm& owner, const TInstCfgList& parameters)
    : TArvForm(&owner),
      m_parameters(parameters),
      m_memo(Named("Memo", new QPlainTextEdit(DescribeInstallErrors(parameters).join(u'\n'))))
{
    auto* layout = new TDialogLayout(*this, "!!Installation fehlerhaft");
    // With this constraint the layout sets no more than a minimum size, so the size given below
    // takes effect.
    layout->setSizeConstraint(QLayout::SetDefaultConstraint);
    m_memo->setReadOnly(true);
    layout->Fields().addWidget(m_memo);
    connect(layout->AddSideButton("!!Speichern"), &QPushButton::clicked, this, &TFinst_ErrorDetails::Save);
    layout->SetMainStep(*layout->AddButton("!!Schließen", ModalOk));
    resize(Scaled(640), Scaled(420));
}

void TFinst_ErrorDetails::Save()
{
    const auto file = ShowSaveFileDialog({.filter = "ErrorLogfile (*.log)|*.log|alle Dateien (*.*)|*.*",
                                          .folder = m_parameters.InstallFolder(),
                                          .fileName = "InstError.log",
                                          .defaultExtension = "log"});
    // Without a chosen file nothing is written. The added line break ends the last line, as join
    // puts breaks only between entries.
    if (file)
        WriteTextToFile(*file, WideToUtf8(m_memo->toPlainText() + u'\n'));
}
