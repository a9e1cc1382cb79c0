// TFileExportQuoteHtml: a quote or order as HTML, by the dealer's template.
#pragma once

#include "foundation/files/text_files.h"
#include "quotation/exports/quote_export.h"

// Marks of a template: ##NAME## between two tags is a value, ####NAME#### its caption. An attribute
// "######HEADER.DEALER-LOGO######" is the logo, which is copied beside the file. The lines <####TABLE_POS>
// and <####TABLE_AddCharges> stand for the rows of the two tables. A tag has to end in its line.
class TFileExportQuoteHtml : public TFileExportQuoteBase
{
public:
    using TFileExportQuoteBase::TFileExportQuoteBase;

    static QString GetTemplate(const TArvConfig& quotation, TOrderMode mode);  // the dealer's file
    static QString FindTemplateProblem(const QString& fileName);  // for the user; empty when it exists
    static QStringList ListMissingPictures(const TArvConfig& quotation, TOrderMode mode);  // of the template
    bool Export() override;  // false without a template, and then nothing is written
    bool Open() override;
    void Close() override;
    QStringList GetCreatedFiles() const override { return m_createdFiles; }  // copies of the logo

protected:
    void AddFormatFields() override;

private:
    QByteArray ProcessTemplateLine(const QByteArray& line);
    QByteArray ResolveText(const QByteArray& text) const;
    QByteArray ResolveTag(const QByteArray& tag);
    QString CopyLogoFile(const QString& logo);      // beside the exported file
    QByteArray Encoded(const QString& text) const;  // in letters that any encoding has, unless it is UTF-8
    QByteArray MakeTable(const QString& section, int rowCount) const;

    std::vector<QByteArray> m_lines;  // of the template
    bool m_hasMark = false;
    bool m_isUtf8 = false;
    QStringList m_createdFiles;
};
