// TFileExportQuoteHtml: a quote or order as HTML, by the dealer's template.
#pragma once

#include "foundation/files/text_files.h"
#include "quotation/exports/quote_export.h"

// Marks of a template: ##NAME## between two tags is a value, ####NAME#### its caption. An attribute
// "######HEADER.DEALER-LOGO######" is the logo, which is copied beside the file. The lines <####TABLE_POS>
// and
// <####TABLE_AddCharges> are the rows of the two tables. A tag has to end in its line.
class TFileExportQuoteHtml : public TFileExportQuoteBase
{
public:
    using TFileExportQuoteBase::TFileExportQuoteBase;

    bool Export() override;  // false without a template, and then nothing is written
    bool Open() override;
    void Close() override;
    QStringList GetCreatedFiles() const override { return m_createdFiles; }  // copies of the logo

protected:
    void AddFormatFields() override;

private:
    QString ProcessTemplateLine(const QString& line);
    QString ResolveText(const QString& text) const;
    QString ResolveTag(const QString& tag);
    QString CopyLogoFile(const QString& logo);
    QStringList MakeTable(const QString& section, int rowCount) const;

    std::optional<TUnicodeFileReader> m_template;
    QStringList m_createdFiles;
};
