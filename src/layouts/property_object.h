// TPrintPropertyObject: a node that the user sees in the tree of a layout, names and edits.
#pragma once

#include "layouts/layout_node.h"
#include "layouts/layout_values.h"

class TPrintPropertyObject : public TPrintConfigBaseObject
{
public:
    using TPrintConfigBaseObject::TPrintConfigBaseObject;

    TPrintPropertyString Name{"Name", this, "!!Name"};

    QWidget* CreateEditor(QWidget* parent) override;  // the list of its properties

    // The layout's own printers. The setup file is a new temporary one; empty when the printer has none.
    virtual QStringList ListPrinters() const;
    virtual QString GetPrinterSetupFile(const QString& printerName) const;

protected:
    QString CaptionWithName(const QString& kind) const { return TranslateText(kind) + u' ' + Name.Value; }
};
