#include "exchange/tables/xlsx_reader.h"

#include "exchange/archive.h"
#include "exchange/tables/cell_texts.h"
#include "foundation/system/errors.h"
#include "foundation/text/numbers.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "foundation/text/xml_reader.h"

#include <QDir>
#include <QRegularExpression>
#include <algorithm>
#include <ranges>

namespace {

// TRelation: a reference from one part of the workbook to another.
struct TRelation
{
    QString id;
    QString type;  // the last word of the address that names it
    QString part;
};

struct TSheetEntry
{
    QString name;
    QString part;
    bool isHidden;
};

class TXlsxReader
{
public:
    TXlsxReader(TSheetCells& cells, const QString& fileName, const QLocale& locale)
        : m_cells(cells),
          m_fileName(fileName),
          m_texts(locale)
    {}

    void Read(const QString& sheet);

private:
    using TRead = std::function<void(QXmlStreamReader&)>;

    [[noreturn]] void FailDamaged() const;
    bool ReadPart(const QString& name, const TRead& read) const;
    std::vector<TRelation> ReadRelations(const QString& part) const;
    std::vector<TSheetEntry> ReadSheetList(const QString& workbook, const std::vector<TRelation>& relations,
                                           const QString& first);
    void ReadStyles(QXmlStreamReader& xml);
    void ReadSharedTexts(QXmlStreamReader& xml);
    void ReadSheet(QXmlStreamReader& xml);
    void ReadCell(QXmlStreamReader& xml, int column, int row);
    void ReadMergedCells(QXmlStreamReader& xml);
    void SetValue(int column, int row, QStringView type, int style, const QString& value);

    TSheetCells& m_cells;
    QString m_fileName;
    TCellTexts m_texts;
    std::vector<QString> m_sharedTexts;
};

QString PartOf(const std::vector<TRelation>& relations, const QString& type)
{
    const auto found = std::ranges::find(relations, type, &TRelation::type);
    return found == relations.end() ? QString() : found->part;
}

// The id of a relation. The namespace differs between the two forms of the format; other attributes called
// "id" have no namespace.
QString RelationOf(const QXmlStreamAttributes& attributes)
{
    for (const QXmlStreamAttribute& attribute : attributes) {
        if (attribute.name() == u"id" && !attribute.namespaceUri().isEmpty())
            return attribute.value().toString();
    }
    return {};
}

// Characters that XML can't hold are written as "_x000D_".
QString DecodeText(const QString& text)
{
    static const QRegularExpression escape("_x([0-9A-Fa-f]{4})_");
    if (!text.contains("_x"))
        return text;
    QString result;
    qsizetype end = 0;
    for (const QRegularExpressionMatch& match : escape.globalMatch(text)) {
        result += QStringView(text).sliced(end, match.capturedStart() - end);
        result += QChar(match.capturedView(1).toUShort(nullptr, 16));
        end = match.capturedEnd();
    }
    return result += QStringView(text).sliced(end);
}

// The text of the current element without its reading aids.
QString ReadRichText(QXmlStreamReader& xml)
{
    TRichText text;
    bool isRaised = false;
    for (int depth = 1; depth > 0 && !xml.atEnd();) {
        xml.readNext();
        if (xml.isEndElement())
            --depth;
        else if (xml.isStartElement() && xml.name() == u"t")
            text.Add(DecodeText(xml.readElementText()), isRaised);
        else if (xml.isStartElement() && xml.name() == u"rPh")
            xml.skipCurrentElement();
        else if (xml.isStartElement()) {
            ++depth;
            if (xml.name() == u"r")
                isRaised = false;
            else if (xml.name() == u"vertAlign")
                isRaised = xml.attributes().value("val") == u"superscript";
        }
    }
    return text.Text();
}

// "AB12" is 27; -1 when it doesn't begin with a column.
int ColumnOfCell(QStringView reference)
{
    constexpr int mostColumns = 16'384;
    int column = 0;
    for (const QChar letter : reference) {
        if (letter < u'A' || letter > u'Z' || column > mostColumns)
            break;
        column = column * 26 + (letter.unicode() - u'A' + 1);
    }
    return column > mostColumns ? -1 : column - 1;
}

}  // namespace

void TXlsxReader::FailDamaged() const
{
    throw NqException(WideFormat(TranslateText("!!Datei %s ist beschädigt"), {m_fileName}));
}

// False when the archive has no such part.
bool TXlsxReader::ReadPart(const QString& name, const TRead& read) const
{
    constexpr qint64 maximumSize = 512 << 20;
    TArchiveReader archive(m_fileName, maximumSize);
    while (archive.Next()) {
        if (archive.Entry().name.compare(name, Qt::CaseInsensitive) != 0)
            continue;
        TArchiveEntryStream stream(archive);
        TXmlReader xml(stream);
        read(xml);
        stream.CheckError();
        if (xml.hasError())
            FailDamaged();
        return true;
    }
    return false;
}

std::vector<TRelation> TXlsxReader::ReadRelations(const QString& part) const
{
    const QString folder = part.left(part.lastIndexOf(u'/') + 1);
    std::vector<TRelation> relations;
    ReadPart(folder + "_rels/" + part.mid(folder.size()) + ".rels", [&](QXmlStreamReader& xml) {
        while (!xml.atEnd()) {
            if (xml.readNext() != QXmlStreamReader::StartElement || xml.name() != u"Relationship")
                continue;
            const QXmlStreamAttributes attributes = xml.attributes();
            const QString target = attributes.value("Target").toString();
            relations.push_back({attributes.value("Id").toString(),
                                 attributes.value("Type").toString().section(u'/', -1),
                                 QDir::cleanPath(target.startsWith(u'/') ? target.mid(1) : folder + target)});
        }
    });
    return relations;
}

void TXlsxReader::Read(const QString& sheet)
{
    const QString workbook = PartOf(ReadRelations({}), "officeDocument");
    const std::vector<TRelation> relations = ReadRelations(workbook);
    const std::vector<TSheetEntry> sheets = ReadSheetList(workbook, relations, sheet);
    ReadPart(PartOf(relations, "styles"), [this](QXmlStreamReader& xml) { ReadStyles(xml); });
    ReadPart(PartOf(relations, "sharedStrings"), [this](QXmlStreamReader& xml) { ReadSharedTexts(xml); });
    const auto readSheet = [&](const TSheetEntry& entry) {
        return ReadPart(entry.part, [this](QXmlStreamReader& xml) { ReadSheet(xml); });
    };
    if (sheets.empty() || !readSheet(sheets[0]))
        FailDamaged();
    for (const TSheetEntry& other : sheets | std::views::drop(1))
        if (!other.isHidden)
            m_cells.AddOtherSheet(other.name, [&] { readSheet(other); });
}

// The one of that name is the first of them, or else the active one.
std::vector<TSheetEntry> TXlsxReader::ReadSheetList(const QString& workbook,
                                                    const std::vector<TRelation>& relations,
                                                    const QString& first)
{
    std::vector<TSheetEntry> sheets;
    int active = 0;
    const auto partOf = [&](const QString& id) {
        const auto found = std::ranges::find(relations, id, &TRelation::id);
        return found == relations.end() ? QString() : found->part;
    };
    const auto read = [&](QXmlStreamReader& xml) {
        while (!xml.atEnd()) {
            if (xml.readNext() != QXmlStreamReader::StartElement)
                continue;
            const QXmlStreamAttributes attributes = xml.attributes();
            if (xml.name() == u"workbookPr")
                m_texts.countsFrom1904 = TextToBool(attributes.value("date1904").toString());
            else if (xml.name() == u"workbookView")
                active = attributes.value("activeTab").toInt();
            else if (xml.name() == u"sheet")
                sheets.push_back(
                    {attributes.value("name").toString(), partOf(RelationOf(attributes)),
                     attributes.hasAttribute("state") && attributes.value("state") != u"visible"});
        }
    };
    if (!ReadPart(workbook, read))
        FailDamaged();
    if (const auto named = std::ranges::find(sheets, first, &TSheetEntry::name); named != sheets.end())
        active = int(named - sheets.begin());
    // Programs that delete sheets may leave a number that is too high.
    if (active > 0 && size_t(active) < sheets.size())
        std::rotate(sheets.begin(), sheets.begin() + active, sheets.begin() + active + 1);
    return sheets;
}

void TXlsxReader::ReadStyles(QXmlStreamReader& xml)
{
    bool isCellStyle = false;
    while (!xml.atEnd()) {
        xml.readNext();
        if (xml.name() == u"cellXfs")
            isCellStyle = xml.isStartElement();
        if (!xml.isStartElement())
            continue;
        const int number = xml.attributes().value("numFmtId").toInt();
        if (xml.name() == u"numFmt")
            m_texts.AddFormat(number, xml.attributes().value("formatCode").toString());
        else if (xml.name() == u"xf" && isCellStyle)
            m_texts.AddStyle(number);
    }
}

void TXlsxReader::ReadSharedTexts(QXmlStreamReader& xml)
{
    constexpr size_t mostTexts = 16'000'000;
    while (!xml.atEnd()) {
        if (xml.readNext() != QXmlStreamReader::StartElement || xml.name() != u"si")
            continue;
        m_sharedTexts.push_back(ReadRichText(xml));
        if (m_sharedTexts.size() > mostTexts)
            throw NqException("!!Die Tabelle ist zu groß");
    }
}

void TXlsxReader::ReadSheet(QXmlStreamReader& xml)
{
    constexpr int mostRows = 1'048'576;
    int row = -1;
    int column = -1;
    while (!xml.atEnd()) {
        xml.readNext();
        if (xml.isEndElement() && xml.name() == u"sheetData")
            return ReadMergedCells(xml);
        if (!xml.isStartElement())
            continue;
        // Rows and cells may leave out their place; then they follow the one before.
        if (xml.name() == u"row") {
            const QXmlStreamAttributes attributes = xml.attributes();
            row = attributes.hasAttribute("r") ? attributes.value("r").toInt() - 1 : row + 1;
            column = -1;
            if (TextToBool(attributes.value("hidden").toString()))
                m_cells.HideRow(row);
        } else if (xml.name() == u"c") {
            const QXmlStreamAttributes attributes = xml.attributes();
            column = attributes.hasAttribute("r") ? ColumnOfCell(attributes.value("r")) : column + 1;
            if (row < 0 || row >= mostRows || column < 0)
                FailDamaged();
            ReadCell(xml, column, row);
        }
    }
}

void TXlsxReader::ReadCell(QXmlStreamReader& xml, int column, int row)
{
    if (!m_cells.AddCell(column, row))
        return xml.skipCurrentElement();
    const QXmlStreamAttributes attributes = xml.attributes();
    const QStringView type = attributes.value("t");
    const int style = attributes.value("s").toInt();
    bool lacksResult = false;  // the formula comes from a program that doesn't calculate
    while (xml.readNextStartElement()) {
        if (xml.name() == u"v") {
            const QString value = xml.readElementText();
            lacksResult &= value.isEmpty();
            SetValue(column, row, type, style, value);
        } else if (xml.name() == u"is") {
            m_cells.SetCell(column, row, ReadRichText(xml));
        } else {
            lacksResult |= xml.name() == u"f" && type != u"str";  // an empty text is a result
            xml.skipCurrentElement();
        }
    }
    if (lacksResult)
        m_cells.SetUnreadable(column, row);
}

// Their list follows the cells.
void TXlsxReader::ReadMergedCells(QXmlStreamReader& xml)
{
    static const QRegularExpression area("^([A-Z]+)(\\d+):[A-Z]+(\\d+)$");
    while (!xml.atEnd() && !(xml.isEndElement() && xml.name() == u"mergeCells")) {
        if (xml.readNext() != QXmlStreamReader::StartElement || xml.name() != u"mergeCell")
            continue;
        const QRegularExpressionMatch match = area.match(xml.attributes().value("ref").toString());
        if (match.hasMatch())
            m_cells.MergeRows(ColumnOfCell(match.captured(1)), match.captured(2).toInt() - 1,
                              match.captured(3).toInt() - 1);
    }
}

void TXlsxReader::SetValue(int column, int row, QStringView type, int style, const QString& value)
{
    if (type == u"e")
        return m_cells.SetUnreadable(column, row);
    if (type == u"s") {
        const size_t index = value.toUInt();
        if (index >= m_sharedTexts.size())
            FailDamaged();
        return m_cells.SetCell(column, row, m_sharedTexts[index]);
    }
    if (type == u"d")
        return m_cells.SetCell(column, row, m_texts.DateText(QDateTime::fromString(value, Qt::ISODate)));
    if (type == u"b")
        return m_cells.SetCell(column, row, TCellTexts::BoolText(value == u'1'));
    const bool isNumber = type.isEmpty() || type == u"n";
    m_cells.SetCell(column, row, isNumber ? m_texts.NumberText(value, style) : DecodeText(value), isNumber);
}

void ReadXlsx(TSheetCells& cells, const QString& fileName, const QLocale& locale, const QString& sheet)
{
    TXlsxReader(cells, fileName, locale).Read(sheet);
}
