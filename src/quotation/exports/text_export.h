// TFileExportQuoteTxt: a quote or order as two text files, its header and its items, with "|" between the
// values.
#pragma once

#include "foundation/files/text_files.h"
#include "quotation/exports/quote_export.h"

#include <optional>

class TFileExportQuoteTxt : public TFileExportQuoteBase
{
public:
    using TFileExportQuoteBase::TFileExportQuoteBase;

    // Writes the header to FileName and the items beside it, whose file FileName then names. False when one
    // of them can't be written.
    bool Export() override;
    bool Open() override;
    void Close() override;
    void AddValue(const QString& text) override;
    bool WriteLine() override;

private:
    void WriteFile(const std::vector<QStringList>& rows);

    std::optional<QStringList> m_lines;       // of the open file
    std::optional<TTextEncoding> m_encoding;  // whoever reads both files expects the same
    QStringList m_values;
};

QString GetBasketFileName(const QString& headerFile);  // "x_header.txt" gives "x_basket.txt"
