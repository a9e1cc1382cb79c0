/*
 * Writes a quote or order as two text files, a header of one line and a basket with a line for
 * each item, with "|" between the values. Lines are gathered in m_lines between Open and Close,
 * and only Close writes them to disk. After a successful Export, FileName is that of the basket.
 */
#include "quotation/exports/text_export.h"

#include "foundation/files/paths.h"
#include "foundation/files/text_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"

#include <QFileInfo>

static const QString separator = "|";

QString GetBasketFileName(const QString& headerFile)
{
    const QString name = ExtractFileNameWithoutExt(headerFile, true);
    QString basketName = ReplaceAll(name, "_header", "_basket");
    // "a_header" becomes "a_basket" and "a" becomes "a_basket"; a header already called "a_basket"
    // leads to "a_basket_basket", so the two names differ.
    if (!basketName.contains("_basket") || basketName == name)
        basketName += "_basket";
    return QFileInfo(ToNativePath(headerFile)).path() + u'/' + basketName + ".txt";
}

bool TFileExportQuoteTxt::Open()
{
    m_lines.emplace();
    return true;
}

void TFileExportQuoteTxt::Close()
{
    if (const auto lines = std::exchange(m_lines, std::nullopt))
        WriteLines(FileName, *lines, m_encoding);
}

void TFileExportQuoteTxt::AddValue(const QString& text) { m_values += WithoutBreaks(text, separator); }

bool TFileExportQuoteTxt::WriteLine()
{
    if (!m_lines)
        return false;
    *m_lines += std::exchange(m_values, {}).join(separator);
    return true;
}

void TFileExportQuoteTxt::WriteFile(const std::vector<QStringList>& rows)
{
    Open();
    for (const QStringList& row : rows) {
        for (const QString& value : row)
            AddValue(value);
        WriteLine();
    }
    Close();
}

bool TFileExportQuoteTxt::Export()
{
    try {
        PrepareFields(false);
        const QStringList header = CollectHeaderValues();
        const std::vector<QStringList> items = CollectBasketValues();
        QStringList all = header;
        for (const QStringList& item : items)
            all += item;
        // Chosen from all values, so both files share one encoding.
        m_encoding = EncodingFor(all);
        WriteFile({header});
        FileName = GetBasketFileName(FileName);
        WriteFile(items);
        return true;
    } catch (const NqException& error) {
        // Drops the gathered lines, so a later Close writes nothing.
        m_lines.reset();
        AddMessage(error.Text());
        return false;
    }
}
