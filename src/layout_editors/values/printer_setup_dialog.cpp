/*
 * Names a printer setup and lets the user edit its settings in the printing engine's own dialog.
 * Confirming leads through Accept, which checks the name, to EditSetup, which passes the settings
 * through a temporary file. The result waits in m_data until Store writes it to the property
 * together with the name.
 */
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/translation.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "layout_editors/controls/rows.h"
#include "layout_editors/values/value_dialogs.h"
#include "layouts/layout_devices.h"
#include "printing/print_document.h"
#include "printing/printer_setup_file.h"

#include <QLineEdit>
#include <QScopeGuard>

namespace {

class TFormPrintPropertyDlgSetup : public TPropertyDialog
{
public:
    explicit TFormPrintPropertyDlgSetup(TPrintPropertySetup& property);

protected:
    bool Accept() override;
    void Store() override;

private:
    bool EditSetup();

    TPrintPropertySetup& m_property;
    QStringList m_usedNames;  // of the same device
    QString m_data;           // the setup that the user has confirmed
    QLineEdit* m_name = Named("ed_SetupName", new QLineEdit);
};

TFormPrintPropertyDlgSetup::TFormPrintPropertyDlgSetup(TPrintPropertySetup& property)
    : TPropertyDialog("!!Druckereinstellungen..."),
      m_property(property)
{
    const TPrintConfigBaseObject* setup = property.GetOwner();
    // Without an owner or an enclosing device no names are collected, and the name below falls
    // back to the stored one.
    const auto* device = setup ? setup->FindAncestorOfClass<TPrintDevice>() : nullptr;
    if (device)
        for (const TPrintDeviceObject* printer : device->Children<TPrintDeviceObject>())
            if (printer != setup)
                m_usedNames += printer->GetPrinterName();

    // Only a setup with both a name and data counts as complete. Its name is then locked;
    // otherwise a name is suggested by the kind of device and can be changed.
    const bool isSetUp = !property.SetupName.isEmpty() && !property.DataB64.trimmed().isEmpty();
    m_name->setText(isSetUp                                          ? property.SetupName
                    : dynamic_cast<const TPrintPDFDevice*>(device)   ? TranslateText("!!PDF-Drucker1")
                    : dynamic_cast<const TPrintPaperDevice*>(device) ? TranslateText("!!Papier-Drucker1")
                                                                     : property.SetupName);
    m_name->setEnabled(!isSetUp);
    Add(MakeCaption("!!Druckerauswahl"));
    AddRows().addRow("!!Name:", m_name);
    OkButton().setText("!!Einstellungen");
}

bool TFormPrintPropertyDlgSetup::Accept()
{
    // A locked name is not checked, since it can't have changed in this dialog.
    if (m_name->isEnabled() && m_usedNames.contains(m_name->text())) {
        ShowInfoMessage(TranslateText("!!Einstellung bereits vorhanden!") + "\r\n" +
                        TranslateText("!!Bitte wählen Sie einen anderen Namen"));
        return false;
    }
    return EditSetup();
}

// A stored setup that can't be read is no reason to have none.
bool TFormPrintPropertyDlgSetup::EditSetup()
{
    const QString file = MakeTempFileName("prs");
    // Removes the file on every way out, whether the user cancels or an exception passes through.
    const auto remove = qScopeGuard([&] { QFile::remove(file); });
    try {
        WriteBase64ToFile(m_property.DataB64.trimmed(), file);
    } catch (const NqException& error) {
        LogFailure("The stored settings of a printer could not be read", error);
    }
    // On cancelling, m_data keeps its former content and the refusal is passed on through Accept.
    if (!TNqVPEngine::EditPrinterSetupFile(file))
        return false;
    // The file has to be read here, before the guard deletes it on return.
    m_data = ReadFileAsBase64(file);
    return true;
}

// Must follow a successful Accept. Until then m_data is empty and would replace the stored
// settings.
void TFormPrintPropertyDlgSetup::Store()
{
    m_property.SetupName = m_name->text();
    m_property.SetData(m_data);
}

}  // namespace

TPropertyDialogPtr MakePrinterSetupDialog(TPrintPropertySetup& setup)
{
    return std::make_unique<TFormPrintPropertyDlgSetup>(setup);
}
