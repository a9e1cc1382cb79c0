// TAPIPluginManager: what windows ask of the plug-ins and tell them, all of them as one.
#pragma once

#include "database/display_filter.h"
#include "database/places.h"
#include "database/related_info_request.h"

#include <QIcon>

class QWidget;
class TArvForm;
class TDLLPanel;
class TStuecklistenFelder;

struct TStartAssembly
{
    TStructureNode node;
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
    QString kind;  // "K" a row of a parts list, "I" a drawing, "D" a chapter
    TRelInfoPart part = {};
    QString materialText = {};
    TRelInfoDrawing drawing = {};
    TRelInfoDocument document = {};
};

enum class TOrderAction : quint8
{
    Mail = 1,
    Print = 2,
    Export = 3
};

using TPluginCommand = void (*)();

struct TPluginMenuItem
{
    QString menuCaption;
    QString caption;
    TPluginCommand command = nullptr;
    int plugin = -1;
};

struct TPluginCommandState
{
    bool isEnabled = true;
    bool isVisible = true;
    bool isChecked = false;
};

struct TPluginToolButton
{
    QString caption;
    QString hint;
    QIcon icon;
    TPluginCommand click = nullptr;                         // may be missing, as the next one
    std::function<void(TPluginCommandState&)> updateState;  // of which it reads and changes the first two
};

// An order's field, or a whole order line, that plug-ins change or check. What the three texts and the two
// flags mean is agreed between the window and its plug-in.
struct TPluginOrderEdit
{
    QString text1, text2, text3;
    QStringList lines;
    QString value = {};
    bool flag1 = false;
    bool flag2 = false;
    TArvRecord* record = nullptr;  // may be missing; else plug-ins may change it
    // What the plug-in that was asked last has written
    QStringList newLines = {};
    QString newValue = {};
};

struct TPluginOrderPanelField
{
    int number1 = 0;
    int number2 = 0;
    QString text1, text2;
};

struct TPluginPrintField
{
    QString table;  // of the plug-in, as the field
    QString field;
    QString tableCaption;
    QString fieldCaption;
};

struct TPluginPrintFieldUse
{
    int fieldContext = 0;    // GetFieldContext of the layout node
    bool isPicture = false;  // chosen as a picture, not as a text
    int printContext = 0;    // GetPrintContext of the layout: 0 catalogue, 1 parts list, 2 order
};

struct TPluginPrintFieldRequest
{
    QString table;  // of the plug-in, as the field
    QString field;
    TArvRecord record;
    QString recordTable;  // "KATALOG"; empty for an order
    int printContext = 0;
    int flag = 1;  // 0 for the rows of a parts list
    QString language = {};
};

// The answers here are those of a viewer without plug-ins; the plug-ins' own come from
// plugins/plugin_loader.h. An operation without a plug-in's number asks all of them. Plug-ins are counted
// from 0.
class TAPIPluginManager : public IArvRecordFilter
{
public:
    // What plug-ins ask of the program
    std::function<void(const TPluginMenuItem&)> OnNewMenuItem;
    std::function<std::optional<QString>(const QString& name)> OnGetAppParam;
    std::function<bool(const TArvRecords& positions, bool resolvesHistory)> OnAddBasket;
    std::function<void(const TRelInfoData&)> OnShowRelInfoEvent;
    std::function<void()> OnChangeFilter;

    virtual int PluginCount() { return 0; }
    // While one answers, it may handle messages. What it was asked for must not vanish then.
    virtual bool IsAnyAnswering() { return false; }

    // Loads the plug-ins and lends them the program, and ends that
    virtual void StartApi(TArvForm& /*mainWindow*/) {}
    virtual void ShutdownApi() {}
    virtual void RegisterPluginRelatedInfoPages() {}

    // The start and the end of the program
    virtual bool HasStartScreenEntry() { return false; }
    virtual bool DeclinesStartScreen() { return false; }
    virtual bool RequestsProgramEnd() { return false; }
    virtual bool StartPlugins() { return true; }  // false: they refuse the start
    virtual void NotifyWindow(const QString& /*name*/, QWidget&) {}
    virtual void NotifyDatabaseChanged() {}
    virtual void NotifyCatalogueReady() {}
    virtual void NotifyFilterChanged() {}
    virtual void NotifyClosing() {}

    // Menus and tool buttons. A command is called through here, where its errors are caught.
    virtual void RunCommand(int /*plugin*/, TPluginCommand) {}
    virtual TPluginCommandState UpdateMenuItemState(TPluginCommand) { return {}; }
    virtual std::optional<TPluginToolButton> GetToolButton(int /*plugin*/, int /*button*/) { return {}; }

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

    // Values by name
    virtual QString GetPluginParam(int /*plugin*/, const QString& /*name*/) { return {}; }
    virtual bool SetPluginParam(int /*plugin*/, const QString& /*name*/, const QString& /*value*/)
    {
        return false;
    }
    virtual QString QueryPluginText(const QString& /*key*/, int /*plugin*/) { return {}; }
    QStringList FindPluginTexts(const QString& key);  // all plug-ins' answers, each once

    // Parts lists, drawings and chapters
    virtual int GetItemInfoPluginCount() { return PluginCount(); }
    virtual bool QueryItemInfo(int /*plugin*/, const TItemInfoSubject&) { return false; }
    virtual QIcon GetItemInfoIcon(int /*plugin*/, const TItemInfoSubject&) { return {}; }
    virtual void ShowItemInfo(int /*plugin*/, const QPoint& /*onScreen*/, const TItemInfoSubject&) {}
    // The caption of an entry in the item's popup menu; the first one that is missing ends them.
    virtual std::optional<QString> GetItemMenuEntry(int /*plugin*/, int /*entry*/, const TItemInfoSubject&)
    {
        return {};
    }
    virtual void RunItemMenuEntry(int /*plugin*/, int /*entry*/, const QPoint& /*onScreen*/,
                                  const TItemInfoSubject&)
    {}
    virtual bool IsFieldVisible(const QString& /*tableField*/) { return true; }  // none of them refuses it
    void HideRefusedFields(TStuecklistenFelder& fields);
    virtual bool QueryAllPluginsFlag() { return false; }  // one wants no notes
    virtual bool MayPrintDocuments() { return true; }     // none forbids it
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
    virtual void NotifyOrderWindow(QWidget&) {}
    virtual std::optional<QString> GetOrderButtonCaption(int /*plugin*/) { return {}; }
    // 1 or 2: the order list is saved before the click, with 2 in its second way.
    virtual int GetOrderButtonKind(int /*plugin*/) { return 0; }
    virtual void OrderButtonClick(int /*plugin*/, const QString& /*orderId*/, const QString& /*user*/) {}
    // A file that goes with the order. The quotation system hands over the name that it proposes for its
    // order file in place of the user.
    virtual QString GetOrderText(int /*plugin*/, const QString& /*orderId*/, const QString& /*user*/)
    {
        return {};
    }
    virtual bool QueryOrderFlag(const QString& /*orderId*/, const QString& /*user*/) { return false; }
    virtual bool CheckOrderQuantity(const QString& /*text*/, bool /*flag1*/, bool flag2) { return flag2; }

    // Values of an order, which pass through one plug-in after the other
    virtual QString FilterOrderValue(const QString& /*text1*/, const QString& /*text2*/,
                                     const QString& /*text3*/, const QString& value)
    {
        return value;
    }
    virtual QString FilterOrderFieldText(const QString& /*text1*/, const QString& /*text2*/,
                                         const QString& /*text3*/, const QString& value, int /*number*/)
    {
        return value;
    }
    // None: the plug-in has no say in it.
    virtual std::optional<QString> FilterOrderHeaderValue(int /*plugin*/, const QString& /*section*/,
                                                          const QString& /*value*/, int /*number*/,
                                                          const QString& /*field*/)
    {
        return {};
    }

    // The first plug-in that answers true ends the question.
    virtual bool HasOrderFieldEditor() { return false; }
    virtual bool EditOrderField(TPluginOrderEdit&) { return false; }
    virtual bool HasOrderRecordCheck() { return false; }
    virtual bool CheckOrderRecord(TPluginOrderEdit&) { return false; }

    // Fields that plug-ins add to orders
    virtual int GetOrderFieldCount(int /*plugin*/) { return 0; }
    virtual std::array<QString, 4> GetOrderFieldInfo(int /*plugin*/, int /*field*/,
                                                     const QString& /*language*/)
    {
        return {};
    }
    virtual QString GetOrderFieldValue(int /*plugin*/, const QString& /*key*/, const QString& /*text*/,
                                       const TArvRecord&, const TArvRecord&, bool /*flag*/)
    {
        return {};
    }
    virtual int GetOrderPanelFieldCount(int /*plugin*/) { return 0; }
    virtual TPluginOrderPanelField GetOrderPanelField(int /*plugin*/, int /*field*/, const QString& /*panel*/)
    {
        return {};
    }

    // Fields that plug-ins add to print layouts
    virtual int GetPrintFieldCount(int /*plugin*/) { return 0; }
    virtual TPluginPrintField GetPrintFieldInfo(int /*plugin*/, int /*field*/, const QString& /*language*/)
    {
        return {};
    }
    virtual bool PrintFieldAppliesTo(int /*plugin*/, int /*field*/, const TPluginPrintFieldUse&)
    {
        return false;
    }
    virtual bool ServesPrintField(int /*plugin*/, const QString& /*table*/, const QString& /*field*/)
    {
        return false;
    }
    virtual QString GetPrintFieldValue(int /*plugin*/, const TPluginPrintFieldRequest&) { return {}; }
    // All that a layout may offer; and the value by the last plug-in that serves the field
    QList<TPluginPrintField> FindPrintFields(const TPluginPrintFieldUse& use, const QString& language);
    std::optional<QString> FindPrintFieldValue(const TPluginPrintFieldRequest& request);

    // Updates. The answer to a step is -1 when the plug-in has none. Around the import of a folder plug-ins
    // add messages to the run's, and the first one that answers false is the last one asked.
    virtual int NotifyUpdateStep(int /*plugin*/, int /*step*/, const QString& /*text*/) { return -1; }
    virtual bool BeforeUpdateImport(const QString& /*folder*/, QStringList& /*messages*/) { return true; }
    virtual bool AfterUpdateImport(const QString& /*folder*/, QStringList& /*messages*/) { return true; }

    // Pages of the information window. A plug-in numbers those that it has made, if it can make them; no
    // panel hides the page.
    virtual QString TranslatePluginText(const QString& text, int /*plugin*/) { return text; }
    virtual std::optional<int> CreateRelatedInfoPage(int /*plugin*/, int /*page*/) { return 0; }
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
