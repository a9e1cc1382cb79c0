/*
 * Shows the import log as rows of a grid and counts what went wrong. AddLogLine sorts a message by
 * its kind; errors and warnings raise their counters and then, like plain lines, go through
 * WriteLog into m_log. The grid fetches its texts from GetLog by row number, so rows and lines
 * must stay in step.
 */
#include "imports/import_wizard_form.h"

#include "imports/importer.h"
#include "interface/forms/form_building.h"
#include "interface/forms/progress.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"

#include <QStackedWidget>

TArvImportWizardForm::TArvImportWizardForm(TArvForm& owner) : TArvForm(&owner) {}

TNqStringGrid* TArvImportWizardForm::MakeLogList()
{
    m_logList = Named("ListBoxLog", new TNqStringGrid);
    m_logList->SetColumns({{.stretches = true}});
    m_logList->OnTextNeeded = [this](TNqGridItem& row, int) { return GetLog().value(row.Index()); };
    return m_logList;
}

void TArvImportWizardForm::AddLogLine(const QString& text, int kind, bool hasTime)
{
    if (kind == ImportWarning)
        AddWarning(text);
    else if (kind == ImportError)
        AddError(text, hasTime);
    else
        WriteLog(text, hasTime);
}

void TArvImportWizardForm::AddError(const QString& text, bool hasTime)
{
    ++m_errorCount;
    WriteLog(text, hasTime);
}

void TArvImportWizardForm::AddWarning(const QString& text, int indent)
{
    constexpr int blanks = 10;
    ++m_warningCount;
    WriteLog(QString(indent * blanks, u' ') + text, false);
}

void TArvImportWizardForm::WriteLog(const QString& text, bool hasTime, bool onlyOnce)
{
    // Without a grid nothing is logged, so MakeLogList has to come first. The row is added after
    // the line, and only if the log took it, so that its index finds its text.
    if (m_logList && m_log.Write(text, hasTime, onlyOnce))
        m_logList->MakeVisible(m_logList->AddItem());
}

TNqBiAutoProgress* TArvImportWizardForm::GetAnimation(bool mustExist) const
{
    auto* animation = findChild<TNqBiAutoProgress*>();
    if (!animation && mustExist)
        throw std::logic_error("Kein Animation-Control gefunden");
    return animation;
}

QStackedWidget* TArvImportWizardForm::GetPageControl() const { return findChild<QStackedWidget*>(); }
