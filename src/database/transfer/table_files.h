// The files of table XML, written and read element by element.
//
// A table T is a set of files in one folder. T.XML has an element File for each part file: T1.XML, T2.XML and
// so on, or T-1.XML where another table may own those names. Those have an element Record for each row, with
// an attribute for each field. For a blob field F, the attribute "F.blob" names a file with its bytes.
#pragma once

#include "configuration/database_description.h"
#include "foundation/files/checked_files.h"
#include "foundation/text/xml_reader.h"
#include "sql/record.h"

#include <memory>

inline const QString blobSuffix = ".blob";

QString TableIndexFile(const QString& folder, const QString& table);
QString TablePartName(const TArvDataBaseDescription& description, const QString& table, int number);
// A file that a table file names. NqException when it is missing, or when the name leads out of the folder.
QString FindTableFile(const QString& folder, const QString& name);

// Deletes the files that exports of the tables have written. Other files of the folder stay.
void DeleteTableFiles(const QStringList& tables, const QString& folder);
void DeleteTableFiles(const TArvDataBaseDescription& description, const QString& folder);

// TTableFileWriter: the file is there once it is committed. What can't be written is an NqException.
class TTableFileWriter
{
public:
    explicit TTableFileWriter(const QString& fileName);

    QString FileName() const { return m_file.fileName(); }
    void StartElement(const QString& name);
    void AddAttribute(const QString& name, const QString& value);
    void EndElement();
    void Commit();

private:
    void Flush();

    TTargetFile m_file;
    QString m_element;  // that is open
    QString m_text;     // not written yet
};

// TTableFileReader: walks the elements of one name directly below the root. A file that is damaged or cut
// short is an NqException that names it and the place.
class TTableFileReader
{
public:
    TTableFileReader(const QString& fileName, const QString& elementName);
    // For a file that is not read as it is, but deciphered, for example.
    TTableFileReader(std::unique_ptr<QIODevice> content, const QString& fileName, const QString& elementName);

    bool Next();  // false at the end
    QXmlStreamAttributes Attributes() const { return m_reader.attributes(); }
    static QString ValueOf(const QXmlStreamAttribute& attribute);

private:
    std::unique_ptr<QIODevice> m_content;
    QString m_fileName;
    QString m_elementName;
    TXmlReader m_reader;
    int m_depth = 0;
};

// TRisingKeys: exported rows come in the order of their keys. While they do, a table that was empty has none
// with the next key, and the database need not be asked.
class TRisingKeys
{
public:
    bool Add(const TArvKey& key);  // true when it is greater than all before

private:
    TArvKey m_greatest;
};

// TTableRowForm: what the attributes of an element Record mean to a table.
struct TTableRowForm
{
    explicit TTableRowForm(const TArvDataBaseTable* table);  // none: the rows have no fields

    TArvRecord ReadRecord(const QXmlStreamAttributes& attributes) const;  // a field without one is empty

    TArvRecord emptyRecord;  // the described fields without the blobs
    QStringList blobFields;
};
