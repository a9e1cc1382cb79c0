/*
 * Two things live here: the rules by which the files of a table are named, found and deleted, and
 * the code that streams their XML. The writer gathers text in memory and passes it on in pieces;
 * each element needs StartElement, then its attributes, then EndElement, and Commit comes once at
 * the end. The reader pulls one element after the other, so a file need not fit into memory, and
 * TTableRowForm turns the attributes of each into a record.
 */
#include "database/transfer/table_files.h"

#include "configuration/xml_document.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "sql/sql_dialect.h"

#include <QRegularExpression>
#include <algorithm>

constexpr qsizetype flushSize = 65'536;  // characters

QString TableIndexFile(const QString& folder, const QString& table)
{
    return ToDiskPath(folder + u'/' + CheckTableName(table) + ".XML");
}

// "MAT11.XML" could be the eleventh part of MAT, or the first of a table MAT1.
QString TablePartName(const TArvDataBaseDescription& description, const QString& table, int number)
{
    // One such name gives the dash to all parts: beside a table MAT1, part 1 of MAT is MAT-1.XML,
    // since MAT1.XML is the index of the other. The test of the size keeps the table itself out,
    // and the index below within the name.
    const bool isShared = std::ranges::any_of(description.tables, [&](const TArvDataBaseTable& other) {
        const QString& name = other.Name();
        return name.startsWith(table, Qt::CaseInsensitive) && name.size() > table.size() &&
               name[table.size()].isDigit();
    });
    return table + (isShared ? QString("-") : QString()) + QString::number(number) + ".XML";
}

QString FindTableFile(const QString& folder, const QString& name)
{
    const QString path = ToDiskPath(folder + u'/' + name);
    if (name.contains(u'/') || name.contains(u'\\') || !IsInside(folder, path) || !SafeFileExists(path))
        throw NqException(TranslateText("!!Datei wurde nicht gefunden:") + u' ' + path);
    return path;
}

void DeleteTableFiles(const TArvDataBaseDescription& description, const QString& folder)
{
    QStringList tables;
    for (const TArvDataBaseTable& table : description.tables)
        tables += table.Name();
    DeleteTableFiles(tables, folder);
}

// A blob's name doesn't tell its table, so all blobs in the folder go, even when the list has a
// single table.
void DeleteTableFiles(const QStringList& tables, const QString& folder)
{
    // The index and the parts of a table, and blobs as MakeRandomFileName calls them
    const QRegularExpression pattern("^((" + tables.join(u'|') + ")-?[0-9]*\\.xml|[0-9]{12}\\.blob)$",
                                     QRegularExpression::CaseInsensitiveOption);
    for (const QString& name : ListFolder(folder, "*"))
        if (pattern.match(name).hasMatch())
            ForceDeleteFile(folder + u'/' + name, true);
}

TTableFileWriter::TTableFileWriter(const QString& fileName)
    : m_file(fileName),
      m_text("<?xml version=\"1.0\" encoding=\"UTF-8\"?>\r\n<TELLMAR Version=\"1.1\">\r\n")
{}

// The tag stays open for AddAttribute. There is room for one name only, so these elements can't be
// nested.
void TTableFileWriter::StartElement(const QString& name)
{
    m_element = name;
    m_text += u'<' + name;
}

void TTableFileWriter::AddAttribute(const QString& name, const QString& value)
{
    m_text.append(u' ').append(name).append(u"=\"").append(EncodeXmlText(value)).append(u'"');
}

void TTableFileWriter::EndElement()
{
    m_text.append(u">\r\n</").append(m_element).append(u">\r\n");
    // Tested only between elements, so m_text can exceed flushSize by what the last element added.
    if (m_text.size() >= flushSize)
        Flush();
}

void TTableFileWriter::Commit()
{
    m_text += "</TELLMAR>\r\n";
    Flush();
    m_file.Commit();
}

void TTableFileWriter::Flush()
{
    m_file.Write(m_text.toUtf8());
    // Unlike clear, this keeps the memory for the next piece.
    m_text.truncate(0);
}

TTableFileReader::TTableFileReader(const QString& fileName, const QString& elementName)
    : TTableFileReader(std::make_unique<TSourceFile>(fileName), ToDiskPath(fileName), elementName)
{}

// m_reader works on *m_content, which must therefore be declared before it: made first, destroyed
// last.
TTableFileReader::TTableFileReader(std::unique_ptr<QIODevice> content, const QString& fileName,
                                   const QString& elementName)
    : m_content(std::move(content)),
      m_fileName(fileName),
      m_elementName(elementName),
      m_reader(*m_content)
{
    m_reader.setNamespaceProcessing(false);
}

bool TTableFileReader::Next()
{
    // The root has depth 1, its children 2. A match returns at depth 2, and the next call meets
    // its end tag first and goes back to 1.
    while (!m_reader.atEnd()) {
        const QXmlStreamReader::TokenType token = m_reader.readNext();
        if (token == QXmlStreamReader::EndElement)
            --m_depth;
        else if (token == QXmlStreamReader::StartElement && ++m_depth == 2 &&
                 m_reader.qualifiedName() == m_elementName)
            return true;
    }
    // The loop ends on an error too. Without this test a file cut short would pass for a shorter
    // table.
    if (m_reader.hasError())
        throw NqException(WideFormat(TranslateText("!!Datei %s ist beschädigt"), {m_fileName}) + "\r\n" +
                          m_reader.ErrorWithPlace());
    return false;
}

QString TTableFileReader::ValueOf(const QXmlStreamAttribute& attribute)
{
    const QStringView value = attribute.value();
    // One final "\n" is dropped: "a\n" gives "a", but "a\r\n" stays whole.
    return (value.endsWith(u'\n') && !value.endsWith(u"\r\n") ? value.chopped(1) : value).toString();
}

bool TRisingKeys::Add(const TArvKey& key)
{
    // False doesn't prove a duplicate: after A and C, B gives false though it is new, and C stays
    // the greatest.
    const auto value = &TArvKeyField::value;
    const bool isGreater = std::ranges::lexicographical_compare(m_greatest, key, {}, value, value);
    if (isGreater)
        m_greatest = key;
    return isGreater;
}

TTableRowForm::TTableRowForm(const TArvDataBaseTable* table)
{
    if (!table)
        return;
    for (const TArvDataBaseField& field : table->fields) {
        if (field.DataType() == TDataType::Binary)
            blobFields += field.Name();
        else
            emptyRecord.SetValue(field.Name(), {});
    }
}

TArvRecord TTableRowForm::ReadRecord(const QXmlStreamAttributes& attributes) const
{
    TArvRecord record = emptyRecord;
    const int count = record.FieldCount();
    int next = 0;  // as a rule they come in the order of the fields
    for (const QXmlStreamAttribute& attribute : attributes) {
        // The search starts after the last hit and wraps round. With five fields and attributes
        // for 0, 1 and 3, the hits come at steps 0, 0 and 1, and next becomes 1, 2 and 4. An
        // attribute that matches no field, such as one for a blob, leaves next alone.
        for (int step = 0; step < count; ++step) {
            TArvField& field = record.GetField((next + step) % count);
            if (field.Name() == attribute.qualifiedName()) {
                field.value = TTableFileReader::ValueOf(attribute);
                next += step + 1;
                break;
            }
        }
    }
    return record;
}
