// TAPIPluginManager: what windows ask of the plug-ins and tell them, all of them as one.
#pragma once

#include "database/display_filter.h"

class QWidget;

struct TStartAssembly
{
    QString node;  // of the structure
    QString version;
    bool offersChoice = true;
};

// The answers here are those of a viewer without plug-ins.
class TAPIPluginManager : public IArvRecordFilter
{
public:
    // The start and the end of the program
    virtual bool DeclinesStartScreen() { return false; }
    virtual bool RequestsProgramEnd() { return false; }
    virtual bool StartPlugins() { return true; }  // false: they refuse the start
    virtual void NotifyWindow(const QString& /*name*/, QWidget&) {}
    virtual void NotifyDatabaseChanged() {}
    virtual void NotifyCatalogueReady() {}
    virtual void NotifyFilterChanged() {}
    virtual void NotifyClosing() {}

    // A plug-in may let the user choose the device in its own way. None: the user has cancelled.
    virtual bool HasStartAssemblyEntry() { return false; }
    virtual std::optional<TStartAssembly> GetStartAssembly(const TStartAssembly& /*configured*/)
    {
        return {};
    }

    // The level of assemblies of which the user sees only those that a plug-in accepts; empty when there is
    // none.
    virtual QString GetLastPluginText() { return {}; }
    virtual bool BroadcastTexts(const QString& /*assembly*/, const QString& /*version*/) { return true; }

    bool HasRecordFilter() override { return false; }
    bool RecordPasses(const QString&, const TArvRecord&) override { return true; }
    QStringList GetFilterConditions() override { return {}; }
};
