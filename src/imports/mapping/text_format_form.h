// TFormFormatExcelAscii: the page that asks how text files are separated, and shows what comes of it.
#pragma once

#include "imports/mapping/table_preview.h"

class QCheckBox;
class QComboBox;

class TFormFormatExcelAscii : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormFormatExcelAscii(TArvForm& owner);

    void LoadSettings(const IArvConfigNat& config, const QString& key);
    void SaveSettings(IArvConfigNat& config, const QString& key) const;
    bool GetRemoveQuotes() const;
    QString GetSeparator() const;
    void SetFileList(const QStringList& files);  // shows the first that is no old workbook, if there is one

private:
    QComboBox* m_separator;
    QCheckBox* m_removeQuotes;
    TFormExcelGrid* m_preview;
};
