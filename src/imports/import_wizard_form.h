// TArvImportWizardForm: the base of the windows in which imports run. The base keeps the log and counts
// errors and warnings.
#pragma once

#include "frame/arv_form.h"
#include "imports/import_log.h"

class QStackedWidget;
class TNqBiAutoProgress;
class TNqStringGrid;

class TArvImportWizardForm : public TArvForm
{
    Q_OBJECT

public:
    explicit TArvImportWizardForm(TArvForm& owner);

    virtual void ShowPage(int index) = 0;
    virtual void UpdateButtons() = 0;
    virtual void SetInfoText(const QString&) {}
    virtual int GetErrorCount() const { return m_errorCount; }
    virtual int GetWarningCount() const { return m_warningCount; }

    // The lines of the log, as in TImportLog
    void AddLogLine(const QString& text, int kind, bool hasTime);  // of a TImportMessage
    void AddError(const QString& text, bool hasTime);
    void AddWarning(const QString& text, int indent = 0);
    void WriteLog(const QString& text, bool hasTime, bool onlyOnce = false);
    const QStringList& GetLog() const { return m_log.Lines(); }
    void SetLogFileName(const QString& fileName) { m_log.SetFileName(fileName); }

    TNqBiAutoProgress* GetAnimation(bool mustExist = false) const;  // shows that the import is at work
    QStackedWidget* GetPageControl() const;

protected:
    TNqStringGrid* MakeLogList();  // the lines are shown in the first one

private:
    TNqStringGrid* m_logList = nullptr;
    TImportLog m_log;
    int m_errorCount = 0;
    int m_warningCount = 0;
};
