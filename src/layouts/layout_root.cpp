/*
 * Runs a print layout against its data object and engine, and answers where the layout gets its
 * configuration, plugins and printers. Print guards the run and afterwards reports its problems,
 * while Run keeps the order: reset the data, BeforePrint, BeginPrint, the sections, FinishPrint,
 * then the finishing of the pages. Data object and engine have to be set before that. One flag,
 * shared by all layouts, keeps a second run from starting inside the first.
 */
#include "layouts/layout_root.h"

#include "foundation/system/errors.h"
#include "foundation/system/user_prompts.h"
#include "interface/forms/waiting.h"
#include "layouts/data_object.h"
#include "layouts/layout_classes.h"
#include "layouts/layout_devices.h"
#include "layouts/layout_section.h"
#include "layouts/page_finishing.h"

#include <QScopedValueRollback>

namespace {

bool isPrinting = false;

void TellProblems(const QStringList& problems)
{
    // Of 12 problems the first 10 are listed, followed by a line of dots.
    constexpr int mostShown = 10;
    if (problems.isEmpty())
        return;
    QStringList lines =
        QStringList(TranslateText("!!Der Ausdruck ist nicht vollständig.")) + problems.mid(0, mostShown);
    if (problems.size() > mostShown)
        lines << "...";
    TUserPrompts::Current().Tell(lines.join(u'\n'), TPromptKind::Warning);
}

}  // namespace

TPrintConfigBase::TPrintConfigBase(TPrintConfigBaseObject* owner) : TPrintPropertyObject(owner)
{
    Name.Visible = false;
}

void TPrintConfigBase::SetDataObject(TPrintDataObjectBase& data)
{
    m_data = &data;
    data.m_layout = this;
}

TArvConfig& TPrintConfigBase::GetConfig() const
{
    if (m_session.config)
        return *m_session.config;
    return m_data ? m_data->GetConfig() : TPrintPropertyObject::GetConfig();
}

TAPIPluginManager* TPrintConfigBase::GetPluginManager() const
{
    // Null when the session has no plugins and there is no data object to ask.
    return m_session.plugins || !m_data ? m_session.plugins : m_data->GetPluginManager();
}

bool TPrintConfigBase::Print()
{
    if (isPrinting)
        throw NqException("!!Es wird bereits ein Ausdruck erstellt.");
    const bool result = Run();
    // Run has reset isPrinting by now, so the open message does not block another run.
    TellProblems(Data().GetProblems());
    return result;
}

bool TPrintConfigBase::Run()
{
    // Restored on an exception too; otherwise no layout could print again.
    const QScopedValueRollback printing(isPrinting, true);
    const auto waitCursor = CreateWaitCursor();
    TPrintDataObjectBase& data = Data();
    data.ResetRun();
    BeforePrint();
    data.BeginPrint();
    const bool result = data.CheckAbort() || PrintSections();
    // An aborted run skips FinishPrint, yet its pages are still finished below.
    if (!data.CheckAbort())
        data.FinishPrint(*this, Engine());
    FinishPages(Engine(), Duplex.Value);
    return result;
}

void TPrintConfigBase::SetSort(const TPrintPropertySort& sort)
{
    m_sort.Assign(sort);
    Data().Refresh();
}

void TPrintConfigBase::SetGrouping(const TPrintPropertyGrouping& grouping)
{
    m_grouping.Assign(grouping);
    Data().Refresh();
}

QString TPrintConfigBase::GetCaption() const
{
    return Name.Value.isEmpty() ? TranslateText("!!Print Konfiguration") : Name.Value;
}

bool TPrintConfigBase::AcceptsChildClass(const QString& className) const
{
    return IsPrintClassOf<TPrintSection>(className) || IsPrintClassOf<TPrintDeviceList>(className);
}

QStringList TPrintConfigBase::ListPrinters() const
{
    QStringList names;
    for (const TPrintDeviceObject* printer : FindPrinters(*this))
        names << printer->GetPrinterName();
    return names;
}

QString TPrintConfigBase::GetPrinterSetupFile(const QString& printerName) const
{
    // The first printer of that name wins; an unknown name gives an empty string.
    for (const TPrintDeviceObject* printer : FindPrinters(*this))
        if (printer->GetPrinterName() == printerName)
            return printer->WriteSetupFile();
    return {};
}
