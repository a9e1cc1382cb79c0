/*
 * Passes questions about printers on to an ancestor that is a TPrintConfigBase; a node with no
 * such ancestor answers with an empty list or an empty text.
 */
#include "layouts/property_object.h"

#include "layouts/layout_editors.h"
#include "layouts/layout_root.h"

QWidget* TPrintPropertyObject::CreateEditor(QWidget* parent)
{
    return CreateNodeEditor(typeid(TPrintPropertyObject), *this, parent);
}

QStringList TPrintPropertyObject::ListPrinters() const
{
    const auto* root = FindAncestorOfClass<TPrintConfigBase>();
    return root ? root->ListPrinters() : QStringList();
}

QString TPrintPropertyObject::GetPrinterSetupFile(const QString& printerName) const
{
    const auto* root = FindAncestorOfClass<TPrintConfigBase>();
    return root ? root->GetPrinterSetupFile(printerName) : QString();
}
