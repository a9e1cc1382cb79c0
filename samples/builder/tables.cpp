// The table files of the samples become table XML, which the database imports.
#include "builder/sample_pictures.h"
#include "builder/steps.h"
#include "configuration/built_in_tables.h"
#include "database/notes.h"
#include "database/transfer/table_files.h"
#include "database/transfer/table_xml.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "foundation/system/user_name.h"
#include "foundation/text/field_keys.h"

#include <QTemporaryDir>

namespace {

// The import would pass over an unknown field, cut a long value and drop a second row of a key without a
// word. In the samples these are slips, so they are looked for.
class TTableFiller
{
public:
    TTableFiller(const TSamples& samples, TArvDbs& dbs) : m_samples(samples), m_dbs(dbs) {}

    void Fill(const QString& table);
    void FillTexts() { Import(SPRACHE, m_texts); }  // of the tables that were filled

private:
    QString AddTexts(const TArvDataBaseTable& table, const QString& field, const TArvRecord& row);
    void WriteRow(TTableFileWriter& file, const QString& table, const TArvRecord& row);
    void Import(const QString& table, const TArvRecords& rows);

    const TSamples& m_samples;
    TArvDbs& m_dbs;
    // Declared behind m_dbs because its initialiser uses that reference, and members are
    // initialised in the order of their declaration.
    std::shared_ptr<const TArvDataBaseDescription> m_description = m_dbs.GetConfig().GetDataBaseDescription();
    // The XML and picture files of all imports gather here and go with the filler.
    QTemporaryDir m_folder;
    // Gathered over all tables and imported once, because Import compares the record count of the
    // whole table with the rows it was given.
    TArvRecords m_texts;
};

void TTableFiller::Fill(const QString& tableName)
{
    const TArvDataBaseTable* table = m_description->FindTable(tableName);
    if (!table)
        throw NqException("There is no table " + tableName);
    TArvRecords rows;
    // A copy, since the row is changed below before it is kept.
    for (TArvRecord row : m_samples.Rows("tables/" + tableName + ".tsv")) {
        // The text number goes into the field's plain column. The columns with a language, such as
        // "NAME:DE", stay in the row, and WriteRow leaves them out.
        for (const TArvDataBaseField& field : table->fields)
            if (field.isMultiLanguage)
                row.SetValue(field.Name(), AddTexts(*table, field.Name(), row));
        // Whatever the sample says, the rows belong to the user who builds the demo.
        if (table->HasField(BEST_H::B_USER))
            row.SetValue(BEST_H::B_USER, GetCurrentUserName());
        rows.Add(row);
    }
    Import(tableName, rows);
}

// Gives their number, which is made of the row's key; empty without texts.
QString TTableFiller::AddTexts(const TArvDataBaseTable& table, const QString& field, const TArvRecord& row)
{
    // With the key values "A" and "2" the number is "A/2". Several fields of one row share it and
    // are told apart by S_FELD.
    QStringList key;
    for (const QString& name : table.GetPrimaryKeyFields())
        key += row.GetValue(name);
    const QString number = key.join(u'/');
    const TArvMultiSprache texts = TextsOf(row, field);
    for (const QString& language : texts.GetLanguages()) {
        TArvRecord text;
        text.SetValue(SPRACHE::S_FELD, JoinTableField(table.Name(), field));
        text.SetValue(SPRACHE::S_TEXTNR, number);
        text.SetValue(SPRACHE::S_SPRACH, language);
        text.SetValue(SPRACHE::S_BENENN, texts.GetText(language));
        m_texts.Add(text);
    }
    return texts.IsEmpty() ? QString() : number;
}

void TTableFiller::WriteRow(TTableFileWriter& file, const QString& table, const TArvRecord& row)
{
    file.StartElement("Record");
    for (int i = 0; i < row.FieldCount(); ++i) {
        const QString& name = row.GetField(i).Name();
        const QString& value = row.GetField(i).value;
        // The name is checked up to the colon, so "NAME:DE" needs a field NAME. This comes before
        // empty values are skipped, so that a misspelt column is noticed even when its cells are
        // empty.
        const TArvDataBaseField* field = m_description->FindField(table, name.section(u':', 0, 0));
        if (!field)
            throw NqException("There is no field " + JoinTableField(table, name));
        if (value.isEmpty() || name.contains(u':'))
            continue;
        // A binary cell holds a file name. The picture is made under that name beside the XML, and
        // the attribute with blobSuffix refers to it; for NOTIZ it is packed as an attachment
        // first.
        if (field->DataType() == TDataType::Binary) {
            const QByteArray picture = MakePicture(m_samples, value);
            WriteTextToFile(m_folder.filePath(value),
                            table == NOTIZ ? PackAttachment({value, picture}) : picture);
            file.AddAttribute(name + blobSuffix, value);
        } else if (field->DataType() == TDataType::LongText || value.size() <= field->Length()) {
            file.AddAttribute(name, value);
        } else {
            throw NqException("Too long for " + JoinTableField(table, name) + ": " + value);
        }
    }
    file.EndElement();
}

void TTableFiller::Import(const QString& table, const TArvRecords& rows)
{
    const QString partName = table + "1.XML";
    TTableFileWriter part(m_folder.filePath(partName));
    for (const TArvRecord& row : rows)
        WriteRow(part, table, row);
    // Both files must be complete before ImportTableFromXml reads the folder: the part with the
    // rows, and the index that names it.
    part.Commit();

    TTableFileWriter index(TableIndexFile(m_folder.path(), table));
    index.StartElement("File");
    index.AddAttribute("Name", partName);
    index.EndElement();
    index.Commit();

    ImportTableFromXml(m_dbs, table, m_folder.path());
    // Of three rows with two on the same key, two records remain, and 2 is not 3. The count is
    // that of the whole table, so after the import it may hold nothing but these rows.
    if (m_dbs.GetTableRecordCount(table) != rows.Count())
        throw NqException("Rows of " + table + " share a key");
}

}  // namespace

void FillTables(const TSamples& samples, TArvDbs& dbs, const QStringList& keptTables)
{
    // One filler serves all tables, since it gathers their texts.
    TTableFiller filler(samples, dbs);
    for (const QString& file : samples.FilesIn("tables"))
        if (const QString table = file.section(u'.', 0, 0); !keptTables.contains(table))
            filler.Fill(table);
    // Last, because each Fill may add texts.
    filler.FillTexts();
}
