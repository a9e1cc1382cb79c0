// The printers that a layout brings along for single pages: a list of devices, each with its setups.
#pragma once

#include "layouts/page_values.h"
#include "layouts/property_object.h"

// The nodes here have no names of their own, and print nothing.
class TPrintDeviceNode : public TPrintPropertyObject
{
public:
    explicit TPrintDeviceNode(TPrintConfigBaseObject* owner);
};

class TPrintDeviceList : public TPrintDeviceNode
{
public:
    using TPrintDeviceNode::TPrintDeviceNode;

    QString GetCaption() const override { return TranslateText("!!Ausgabegeräte"); }
    bool AcceptsChildClass(const QString& className) const override;
    bool AcceptsParent(TPrintConfigBaseObject& parent) const override;  // a layout has one list
};

class TPrintDevice : public TPrintDeviceNode
{
public:
    using TPrintDeviceNode::TPrintDeviceNode;

    bool AcceptsChildClass(const QString& className) const override;
    bool AcceptsParent(TPrintConfigBaseObject& parent) const override;  // a list has one of each class
};

class TPrintPaperDevice : public TPrintDevice
{
public:
    using TPrintDevice::TPrintDevice;

    QString GetCaption() const override { return TranslateText("!!Papier-Drucker"); }
};

class TPrintPDFDevice : public TPrintDevice
{
public:
    using TPrintDevice::TPrintDevice;

    QString GetCaption() const override { return TranslateText("!!PDF-Drucker"); }
};

class TPrintDeviceObject : public TPrintDeviceNode
{
public:
    using TPrintDeviceNode::TPrintDeviceNode;

    virtual QString GetPrinterName() const = 0;
    virtual QString WriteSetupFile() const = 0;  // a new temporary one; empty without a usable setup
};

class TPrintDevSetup : public TPrintDeviceObject
{
public:
    using TPrintDeviceObject::TPrintDeviceObject;

    TPrintPropertySetup Setup{"Setup", this, "!!Druckereinstellung "};

    QString GetCaption() const override { return TranslateText("!!Einstellung") + u' ' + GetPrinterName(); }
    QString GetPrinterName() const override { return Setup.SetupName; }
    QString WriteSetupFile() const override;
};

std::vector<const TPrintDeviceObject*> FindPrinters(const TPrintConfigBase& root);
