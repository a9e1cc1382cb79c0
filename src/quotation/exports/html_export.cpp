/*
 * Turns the dealer's template into the finished HTML page, line by line. Export prepares the
 * fields, lets Open read the template into m_lines, and writes each line either as a table or
 * through ProcessTemplateLine, which gives text to ResolveText and tags to ResolveTag. Open also
 * sets m_hasMark and m_isUtf8, which Encoded needs, so it has to run before any value is written.
 */
#include "quotation/exports/html_export.h"

#include "configuration/config.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/text/encodings.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "quotation/exports/order_value_names.h"
#include "quotation/quotation_keys.h"

#include <QFileInfo>
#include <QRegularExpression>
#include <algorithm>

using namespace order_values;

// Takes the place of a logo whose file isn't found. The picture is contained in the address
// itself, so the page doesn't refer to a file.
static const QString emptyPicture =
    "data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7";

// Registers names without caption or value. AddOrUpdate replaces the whole field of the same name,
// so values filled in earlier would be lost here.
void TFileExportQuoteHtml::AddFormatFields()
{
    QStringList names;
    for (int i = 0; i < orderAddressSectionCount; ++i) {
        const QString section = GetOrderAddressSectionName(i);
        names += {section + u'.' + section, section + ".Company", section + ".UserName"};
    }
    for (const QString& section : {QString("Supplier"), QString("Buyer")})
        for (const QString& field : addressFieldsOfExports)
            names += section + u'.' + field;
    names += {"HEADER.HEADER-INFO",       "HEADER.HEADER-TOTALS",
              "HEADER.HEADER-ADDCHARGES", "HEADER.HEADER-ADRESS",
              "HEADER.HEADER-BASKET",     "MISC.ITEMSUM-NoTax",
              "MISC.OrderNumber",         "MISC.PaymentTerm",
              "MISC.O_COMMENT",           dealerLogo};
    for (const QString& name : names)
        Fields.AddOrUpdate({.Name = name});
}

QString TFileExportQuoteHtml::GetTemplate(const TArvConfig& quotation, TOrderMode mode)
{
    return quotation.Read(mode == TOrderMode::Quote ? keys::QuoteTemplate : keys::OrderTemplate);
}

QString TFileExportQuoteHtml::FindTemplateProblem(const QString& fileName)
{
    if (SafeFileExists(fileName))
        return {};
    if (QFileInfo(fileName).fileName().isEmpty())  // only the folder of the templates
        return "!!Keine HTML-Vorlage definiert";
    return WideFormat(TranslateText("!!Die HTML-Vorlage %s wurde nicht gefunden."), {fileName}) + u'\n' +
           TranslateText("!!Liegt sie bei einem Kollegen, soll er die Einstellungen öffnen und schließen. "
                         "Dann bekommen alle eine Kopie.");
}

// Gives the logo's path when it is set, its file isn't found and the template mentions it. The
// template is read only after the first two checks, and a single mention is enough.
QStringList TFileExportQuoteHtml::ListMissingPictures(const TArvConfig& quotation, TOrderMode mode)
{
    const QString logo = quotation.Read(keys::DealerLogo);
    if (logo.isEmpty() || SafeFileExists(logo))
        return {};
    for (TUnicodeFileReader reader(GetTemplate(quotation, mode)); !reader.Eof();)
        if (reader.ReadLine().contains(dealerLogo))
            return {logo};
    return {};
}

// A template with a byte-order mark becomes UTF-8, any other one keeps its bytes.
bool TFileExportQuoteHtml::Open()
{
    m_lines.clear();
    // A document that isn't closed gets an empty template name, as if none were set, and so isn't
    // exported.
    const bool isClosed = IsQuoteDocument() || IsOrderDocument();
    const QString fileName = isClosed ? GetTemplate(QuotationConfig(), OrderData.Mode) : QString();
    if (const QString problem = FindTemplateProblem(fileName); !problem.isEmpty()) {
        AddMessage(problem);
        return false;
    }
    TUnicodeFileReader reader(fileName);
    m_hasMark = reader.Encoding() != TTextEncoding::Ansi;
    if (m_hasMark) {
        while (!reader.Eof())
            m_lines.push_back(EncodeUtf8(reader.ReadLine()));
    } else {
        // Reads raw bytes, since the encoding is unknown without a mark. The line ends are removed
        // because Export adds "\r\n" to each line itself.
        for (TSourceFile file(fileName); !file.atEnd();)
            m_lines.push_back(file.readLine().replace('\r', "").replace('\n', ""));
    }
    // Finds a charset other than UTF-8: charset="iso-8859-1" matches, charset=utf-8 and
    // charset="UTF8" don't.
    static const QRegularExpression otherCharset("charset\\s*=\\s*[\"']?\\s*(?!utf-?8)\\w",
                                                 QRegularExpression::CaseInsensitiveOption);
    const auto namesOther = [](const QByteArray& line) {
        return QString::fromLatin1(line).contains(otherCharset);
    };
    // Bytes that are valid UTF-8 aren't enough: a template in plain ASCII may still declare
    // another charset, and a browser would then misread UTF-8 values.
    m_isUtf8 = m_hasMark || (IsUtf8File(fileName) && std::ranges::none_of(m_lines, namesOther));
    return true;
}

void TFileExportQuoteHtml::Close() { m_lines.clear(); }

bool TFileExportQuoteHtml::Export()
{
    PrepareFields(true);
    // The target is created only after the template has been read, so a missing template leaves no
    // file behind.
    if (!Open())
        return false;
    TTargetFile file(FileName);
    if (m_hasMark)
        file.Write("\xEF\xBB\xBF");
    for (const QByteArray& line : m_lines) {
        // The mark of a table may be indented, but has to be alone in its line.
        const QByteArray mark = line.trimmed();
        if (mark == "<####TABLE_POS>")
            file.Write(MakeTable(positions, OrderData.GetPositionCount()));
        else if (mark == "<####TABLE_AddCharges>")
            file.Write(MakeTable(charges, OrderData.GetChargeCount()));
        else
            file.Write(ProcessTemplateLine(line) + "\r\n");
    }
    file.Commit();
    Close();
    return true;
}

// Copies the line piece by piece. In "<td>##A##</td>" the text before "<td>" is empty, the tag
// goes through ResolveTag, "##A##" through ResolveText because another tag follows, and then
// "</td>" is copied. Text behind the last tag stays as it is, marks included.
QByteArray TFileExportQuoteHtml::ProcessTemplateLine(const QByteArray& line)
{
    QByteArray result;
    qsizetype position = 0;
    for (qsizetype tag = line.indexOf('<'); tag >= 0; tag = line.indexOf('<', position)) {
        result += ResolveText(line.mid(position, tag - position));
        const qsizetype end = line.indexOf('>', tag);
        if (end < 0)
            return result;
        result += ResolveTag(line.mid(tag, end + 1 - tag));
        position = end + 1;
    }
    return result + line.mid(position);
}

QByteArray TFileExportQuoteHtml::Encoded(const QString& text) const
{
    if (text.isEmpty())
        return "&nbsp;";
    // Escaping comes first, or the "<br>" tags would be escaped too. "\r\n" is replaced before
    // "\n", so that no "\r" remains.
    const QString html = text.toHtmlEscaped().replace("\r\n", "<br>").replace(u'\n', "<br>");
    if (m_isUtf8)
        return EncodeUtf8(html);
    QByteArray encoded;
    // Goes by whole code points, so that a character beyond 16 bits becomes one number and not two
    // halves. "ü" becomes "&#252;", which any encoding based on ASCII can carry.
    for (const char32_t character : html.toStdU32String())
        encoded += character < 0x80 ? QByteArray(1, char(character))
                                    : "&#" + QByteArray::number(uint(character)) + ';';
    return encoded;
}

QByteArray TFileExportQuoteHtml::ResolveText(const QByteArray& text) const
{
    if (!text.contains("##"))
        return text;
    // All of the text without its "#" is taken as the name, so nothing else may stand between the
    // two tags, not even a blank. An unknown name gives a blank cell.
    const TExportField* field = Fields.FindByName(DecodeUtf8(QByteArray(text).replace('#', "")));
    if (!field)
        return "&nbsp;";
    return Encoded(text.contains("####") ? field->Caption : field->Value);
}

QByteArray TFileExportQuoteHtml::ResolveTag(const QByteArray& tag)
{
    const TExportField* logo = Fields.FindByName(dealerLogo);
    if (!tag.contains("######") || !tag.contains("DEALER-LOGO") || !logo || logo->Value.isEmpty())
        return tag;
    const QByteArray result = QByteArray(tag).replace('#', "");
    // The mark is what stands in the first pair of quotes: <img
    // src="######HEADER.DEALER-LOGO######"> gives HEADER.DEALER-LOGO. The logo therefore has to be
    // the first quoted attribute of its tag.
    const QByteArray mark = result.split('"').value(1);
    const QString picture = SafeFileExists(logo->Value) ? CopyLogoFile(logo->Value) : emptyPicture;
    return mark.isEmpty() ? result : QByteArray(result).replace(mark, Encoded(picture));
}

QString TFileExportQuoteHtml::CopyLogoFile(const QString& logo)
{
    const QFileInfo copy(CopyBesideOthers(logo, QFileInfo(ToNativePath(FileName)).path()));
    // A logo that already lies in the target folder is the dealer's own file and no copy, so it
    // isn't listed as created. The second check keeps a logo used twice from being listed twice.
    if (copy != QFileInfo(ToDiskPath(logo)) && !m_createdFiles.contains(copy.filePath()))
        m_createdFiles += copy.filePath();
    // Only the name without a folder, so that the page finds the picture beside itself wherever
    // both are moved.
    return copy.fileName();
}

QByteArray TFileExportQuoteHtml::MakeTable(const QString& section, int rowCount) const
{
    const bool hasItems = section == positions;
    // Without charges their table vanishes altogether, while the table of items keeps its header
    // row even when it has no items.
    if (!hasItems && rowCount == 0)
        return {};
    const QStringList fields = hasItems ? OrderData.GetPositionFields()
                                        : OrderData.GetSectionFields(section, TFieldListKind::Charges);
    // Header and rows are built from the same list of fields, so that each value stands under its
    // caption. textOf gets the full key, section and field joined by a point.
    const auto makeRow = [&](const char* tag, auto textOf) {
        QByteArray row = "  <tr>\r\n";
        for (const QString& field : fields)
            row += QByteArray("    <") + tag + '>' + Encoded(textOf(section + u'.' + field)) + "</" + tag +
                   ">\r\n";
        return row + "  </tr>\r\n";
    };
    QByteArray rows = makeRow("th", [&](const QString& key) { return GetCaption(key); });
    for (int row = 0; row < rowCount; ++row)
        rows += makeRow("td", [&](const QString& key) {
            return hasItems ? GetItemValue(row, key) : GetChargeValue(row, key);
        });
    return rows;
}
