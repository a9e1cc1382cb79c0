/*
 * Sets the rules for nesting printers in a layout and gets at their setups. Below the root stands
 * one device list, in it devices of different classes, and in these the printer objects.
 * FindPrinters walks exactly these levels, and WriteSetupFile turns a stored setup into a
 * temporary file.
 */
#include "layouts/layout_devices.h"

#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "layouts/layout_classes.h"
#include "layouts/layout_root.h"
#include "printing/printer_setup_file.h"

TPrintDeviceNode::TPrintDeviceNode(TPrintConfigBaseObject* owner) : TPrintPropertyObject(owner)
{
    Name.Visible = false;
}

bool TPrintDeviceList::AcceptsChildClass(const QString& className) const
{
    return IsPrintClassOf<TPrintDevice>(className);
}

bool TPrintDeviceList::AcceptsParent(TPrintConfigBaseObject& parent) const
{
    const TPrintConfigBase* root = parent.GetRoot();
    // A parent that is not yet part of a layout has no root, and then nothing speaks against the
    // list.
    return !root || root->CountChildrenOfClass<TPrintDeviceList>() == 0;
}

bool TPrintDevice::AcceptsChildClass(const QString& className) const
{
    return IsPrintClassOf<TPrintDeviceObject>(className);
}

bool TPrintDevice::AcceptsParent(TPrintConfigBaseObject& parent) const
{
    const auto* list = parent.FindSelfOrAncestor<TPrintDeviceList>();
    // Exact types are compared: a paper and a PDF device may stand side by side, but a second
    // paper device is refused.
    return !list || std::ranges::none_of(list->Children(), [this](const TPrintConfigBaseObject* device) {
        return typeid(*device) == typeid(*this);
    });
}

// Damaged settings do not keep the pages from being printed.
QString TPrintDevSetup::WriteSetupFile() const
{
    if (Setup.DataB64.trimmed().isEmpty())
        return {};
    const QString fileName = MakeTempFileName("prs");
    try {
        WriteBase64ToFile(Setup.DataB64, fileName);
    } catch (const NqException& error) {
        LogFailure("The settings of the printer " + GetPrinterName() + " could not be read", error);
        // The failure is logged, and the caller gets the same empty name as for a printer without
        // stored settings.
        return {};
    }
    return fileName;
}

std::vector<const TPrintDeviceObject*> FindPrinters(const TPrintConfigBase& root)
{
    std::vector<const TPrintDeviceObject*> printers;
    for (const TPrintDeviceList* list : root.Children<TPrintDeviceList>())
        for (const TPrintDevice* device : list->Children<TPrintDevice>())
            std::ranges::copy(device->Children<TPrintDeviceObject>(), std::back_inserter(printers));
    return printers;
}
