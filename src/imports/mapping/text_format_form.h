// TFormFormatExcelAscii: the page on which the user chooses the separator of text files, with a preview of
// the table.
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
    void SetFileList(const QStringList& files);  // previews the first file that is not an XLS workbook

private:
    QComboBox* m_separator;
    QCheckBox* m_removeQuotes;
    TFormExcelGrid* m_preview;
};
