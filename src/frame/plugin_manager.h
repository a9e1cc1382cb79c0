// TAPIPluginManager: what windows ask of the plug-ins and tell them, all of them as one.
#pragma once

#include "database/display_filter.h"
#include "database/places.h"
#include "foundation/system/related_info_request.h"

#include <QIcon>

class QWidget;
class TDLLPanel;

struct TStartAssembly
{
    QString node;  // of the structure
    QString version;
    bool offersChoice = true;
};

struct TAssemblySheet
{
    TAssemblyKey assembly;
    QString sheet;  // its index, as a text; may be empty
};

// What a plug-in is asked to tell more about
struct TItemInfoSubject
{
    QString kind;  // "K" a row of a parts list, "I" a drawing
    TRelInfoPart part = {};
    QString materialText = {};
    TRelInfoDrawing drawing = {};
};

enum class TOrderAction : quint8
{
    Mail = 1,
    Print = 2,
    Export = 3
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

    // Parts lists and their drawings. Plug-ins are counted from 0.
    virtual int GetItemInfoPluginCount() { return 0; }
    virtual bool QueryItemInfo(int /*plugin*/, const TItemInfoSubject&) { return false; }
    virtual QIcon GetItemInfoIcon(int /*plugin*/, const TItemInfoSubject&) { return {}; }
    virtual void ShowItemInfo(int /*plugin*/, const QPoint& /*onScreen*/, const TItemInfoSubject&) {}
    virtual bool IsFieldVisible(const QString& /*tableField*/) { return true; }  // none of them refuses it
    virtual bool QueryAllPluginsFlag() { return false; }                         // one wants no notes
    virtual bool MayPrintDocuments() { return true; }                            // none forbids it
    // For a hotspot of that sheet which leads to another assembly
    virtual std::optional<QString> GetAssemblyLinkHint(const TAssemblyKey&, const QString& /*sheetName*/,
                                                       const QString& /*key*/, const QString& /*keyVersion*/)
    {
        return {};
    }

    // Where such a hotspot leads, if one of them knows better than its key
    virtual std::optional<TAssemblySheet> ResolveAssemblyLink(const TAssemblyKey& /*root*/,
                                                              const TAssemblyKey& /*shown*/,
                                                              const QString& /*key*/,
                                                              const QString& /*keyVersion*/)
    {
        return {};
    }

    // The order list
    virtual bool QueryOrderButtonState(int /*buttonCode*/, bool /*state*/)
    {
        return false;
    }  // one turns it off
    virtual bool ConfirmOrderAction(const QString& /*orderId*/, TOrderAction) { return true; }

    // Pages of the information window. A plug-in numbers those that it has made; no panel hides the page.
    virtual QString TranslatePluginText(const QString& text, int /*plugin*/) { return text; }
    virtual int CreateRelatedInfoPage(int /*plugin*/, int /*page*/) { return 0; }
    virtual void DestroyRelatedInfoPage(int /*plugin*/, int /*instance*/) {}
    virtual void LoadRelatedInfoPageVisibility(int /*plugin*/, int /*instance*/, const QString& /*key*/) {}
    virtual void SaveRelatedInfoPageVisibility(int /*plugin*/, int /*instance*/, const QString& /*key*/) {}
    virtual void SetRelatedInfoRequest(int /*plugin*/, int /*instance*/, const TRelInfoData&) {}
    virtual bool RelatedInfoPageHasContent(int /*plugin*/, int /*instance*/) { return false; }
    virtual void EmbedRelatedInfoPage(int /*plugin*/, int /*instance*/, TDLLPanel*) {}  // its summary
    virtual void EmbedRelatedInfoPageForm(int /*plugin*/, int /*instance*/, TDLLPanel*) {}

    bool HasRecordFilter() override { return false; }
    bool RecordPasses(const QString&, const TArvRecord&) override { return true; }
    QStringList GetFilterConditions() override { return {}; }
};
