// TPrintConfigBase: the root of a print layout, which turns it into the pages of a document.
//
// A run: open a document; load the root, or build its default layout; SetDataObject and SetEngine; Print;
// show or print the document. A layout changes while it prints, so each run loads its own.
#pragma once

#include "frame/session.h"
#include "layouts/page_values.h"
#include "layouts/property_object.h"
#include "layouts/text_data.h"

class TPrintConfigBase : public TPrintPropertyObject
{
public:
    explicit TPrintConfigBase(TPrintConfigBaseObject* owner = nullptr);

    TPrintPropertyMassSystem MassSystem{"MassSystem", this, "!!Masseinheit"};
    TPrintPropertyFont Font{"Font", this, "!!Schriftart"};
    TPrintPropertyOffset POffset{"POffset", this, "!!Seitenränder"};
    TPrintPropertyBoolWithParent QuerDruck{"QuerDruck", this, "!!Querdruck"};
    TPrintPropertyPageSize PageSize{"PageSize", this, "!!Seitengröße"};
    TPrintPropertyBool Duplex{"Duplex", this, "!!Duplexdruck"};

    // The layout owns neither session, data object nor engine. Without a session of its own, it has that of
    // its data object.
    void SetSession(const TArvSession& session) { m_session = session; }
    void SetDataObject(TPrintDataObjectBase& data);
    void SetEngine(TNqVPEngine& document) { m_engine = &document; }
    TPrintDataObjectBase* GetDataObject() const override { return m_data; }
    TNqVPEngine* GetEngine() const override { return m_engine; }
    TArvConfig& GetConfig() const override;
    TAPIPluginManager* GetPluginManager() const;

    // The whole run; at its end the user is told of the problems that it met. While one is under way, no
    // other begins: an NqException.
    bool Print() final;

    // The order and the grouping of the data, which is then refreshed.
    void SetSort(const TPrintPropertySort& sort);
    void SetGrouping(const TPrintPropertyGrouping& grouping);
    const TPrintPropertySort& GetSort() const { return m_sort; }
    const TPrintPropertyGrouping& GetGrouping() const { return m_grouping; }

    // What the editors of texts offer in this kind of layout
    virtual TPrintContext GetLayoutType() const = 0;
    virtual bool HasLanguageChoice() const { return false; }  // one of several numbered languages
    virtual int GetLanguageCount() const { return 0; }
    virtual bool AllowsControlFileTexts() const { return false; }
    virtual bool AllowsPartProperties() const { return false; }
    virtual bool LayoutUsesRecordData() const { return false; }
    // Lets the user pick a "TABLE.FIELD"; empty when that is cancelled.
    virtual QString SelectDatabaseFieldFor(const QStringList& tables, const QString& current,
                                           TFieldContext context) = 0;

    QString GetCaption() const override;
    bool AcceptsChildClass(const QString& className) const override;
    bool IsInchSystem() const override { return MassSystem.Value == TMassSystem::Inch; }
    TPrintContext GetPrintContext() const override { return GetLayoutType(); }
    QStringList ListPrinters() const override;
    QString GetPrinterSetupFile(const QString& printerName) const override;

protected:
    virtual void BeforePrint() {}  // even before the data is read
    // Between the data object's BeginPrint and FinishPrint: all sections, unless a layout picks one.
    virtual bool PrintSections() { return TPrintPropertyObject::Print(); }

private:
    bool Run();

    TArvSession m_session;
    TPrintDataObjectBase* m_data = nullptr;
    TNqVPEngine* m_engine = nullptr;
    TPrintPropertySort m_sort;
    TPrintPropertyGrouping m_grouping;
};
