/*
 * Keeps the multi-language texts of catalogue fields, the tokens of enumerations and simple
 * key-value pairs in the database. A field holds only a text number; the words lie in SPRACHE, one
 * row for each language, found through a key that TextKey builds according to the data version.
 * Reading goes from a record to its number and from there to GetText. Writing goes through
 * WriteMultiLanguageField, which finds or creates the number, has WriteTexts store the rows and
 * then updates the record, all in one transaction. Deleting takes the same path back, so that
 * records and their texts go together.
 */
#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "database/catalogue_database.h"
#include "database/text_keys.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QRandomGenerator>
#include <algorithm>

// The shape of the key depends on the data version. Older data finds a text by its number alone,
// so a number has to be free across all fields; newer data adds the field, so two fields may use
// the same number for different texts.
TArvKey KeyOfTexts(const TArvConfig& config, const QString& tableField, const QString& textNumber)
{
    if (config.GetDataVersion() < firstWith::TextsByField)
        return {{SPRACHE::S_TEXTNR, textNumber}};
    return {{SPRACHE::S_FELD, tableField}, {SPRACHE::S_TEXTNR, textNumber}};
}

TArvKey TArvDbs::TextKey(const QString& tableField, const QString& textNumber) const
{
    return KeyOfTexts(GetConfig(), tableField, textNumber);
}

// Takes the key by value, so the caller's key without a language stays usable for the next
// language.
TArvKey WithLanguage(TArvKey textKey, const QString& language)
{
    textKey.push_back({SPRACHE::S_SPRACH, language});
    return textKey;
}

QString TArvDbs::GetText(const QString& tableField, const QString& language, const QString& textNumber)
{
    // A field without a text has an empty number, which must not be looked up as a key.
    if (textNumber.isEmpty())
        return {};
    const auto row = ReadRecord(SPRACHE, WithLanguage(TextKey(tableField, textNumber), language));
    return row ? row->GetValue(SPRACHE::S_BENENN) : QString();
}

QString TArvDbs::GetTableFieldText(const QString& table, const QString& field, const QString& language,
                                   const QString& textNumber)
{
    return GetText(JoinTableField(table, field), language, textNumber);
}

// Takes two steps: the material's record gives the text number, and that number gives the words.
// An unknown material and a missing text both give an empty string.
QString TArvDbs::GetMaterialText(const QString& language, const TMaterialKey& material)
{
    const auto row = ReadRecord(MAT, {{MAT::M_MATNR, material.number}, {MAT::M_VER, material.version}});
    return row ? GetTableFieldText(MAT, MAT::M_TEXTNR, language, row->GetValue(MAT::M_TEXTNR)) : QString();
}

TArvMultiSprache TArvDbs::LoadTexts(const QString& tableField, const QString& textNumber)
{
    TArvMultiSprache texts;
    for (const TArvRecord& row : ReadRecords(SPRACHE, TextKey(tableField, textNumber)))
        texts.SetText(row.GetValue(SPRACHE::S_SPRACH), row.GetValue(SPRACHE::S_BENENN));
    return texts;
}

// Writes only the languages present in texts; rows of other languages stay. Rows are compared
// first, so an unchanged text causes no write.
void TArvDbs::WriteTexts(const QString& tableField, const QString& textNumber, const TArvMultiSprache& texts,
                         QStringList* warnings)
{
    const TArvKey textKey = TextKey(tableField, textNumber);
    TArvTransaction transaction(*this, {SPRACHE});
    // Read once before the loop. The pointer to a stored row points into this list, so the list
    // must outlive each pass and stay unchanged, even while rows are deleted in the database.
    const TArvRecords rows = ReadRows(OpenStoredRows(SPRACHE, textKey));
    for (const QString& language : texts.GetLanguages()) {
        const TArvKey key = WithLanguage(textKey, language);
        // A row held by an update is not written here. The same text passes silently; a different
        // one goes to RefuseRowsOfUpdate.
        if (IsHeldByUpdate(SPRACHE, key)) {
            if (GetText(tableField, language, textNumber) != texts.GetText(language))
                RefuseRowsOfUpdate(SPRACHE, key);
            continue;
        }
        const TArvRecord* stored = nullptr;
        for (const TArvRecord& row : rows) {
            const QString storedLanguage = row.GetValue(SPRACHE::S_SPRACH);
            if (storedLanguage == language)
                stored = &row;
            else if (WideUpperCase(storedLanguage) == language)  // "de" would hide the new text of "DE"
                DeleteRecords(SPRACHE, WithLanguage(textKey, storedLanguage));
        }
        TArvRecord row;
        // The new row needs the key fields as well as the text, because it may be inserted.
        for (const TArvKeyField& field : key)
            row.SetValue(field.name, field.value);
        row.SetValue(SPRACHE::S_BENENN, texts.GetText(language));
        if (!stored)
            InsertRecord(SPRACHE, row, warnings);
        else if (stored->GetValue(SPRACHE::S_BENENN) != texts.GetText(language))
            UpdateRecord(SPRACHE, key, row, warnings);
    }
    transaction.Commit();
}

void TArvDbs::DeleteTexts(const QString& table, const QString& field, const QString& textNumber)
{
    // Without S_FELD, nobody knows whose text it is.
    if (!textNumber.isEmpty() && GetConfig().GetDataVersion() >= firstWith::TextsByField)
        DeleteRecords(SPRACHE, TextKey(JoinTableField(table, field), textNumber));
}

// Where not, nothing must be deleted: the user's tables are emptied beside a catalogue on a disc, too.
static bool HasTexts(const TArvDataBaseTable* table)
{
    return table && std::ranges::any_of(table->fields, &TArvDataBaseField::isMultiLanguage);
}

void TArvDbs::DeleteTextsOfTables(const QStringList& tables)
{
    if (GetConfig().GetDataVersion() < firstWith::TextsByField)
        return;
    // Whole tables are cleared by a pattern on S_FELD, one for each table with multi-language
    // fields, in the database that owns the table.
    const auto description = GetConfig().GetDataBaseDescription();
    for (const QString& table : tables)
        if (HasTexts(description->FindTable(table)))
            OwnerOfTable(table).DeleteRecordsLike(SPRACHE, {{SPRACHE::S_FELD, JoinTableField(table, "*")}});
}

// Tries the start value itself first, then random hex numbers before it: "4711", then for example
// "1A2B3C_4711". An empty start value gets a random number at once. After 5001 taken numbers it
// throws.
QString TArvDbs::NewTextNumber(const QString& tableField, const QString& startValue)
{
    const TTableField field = SplitTableField(tableField);
    for (int i = 0; i <= 5000; ++i) {
        QString number = startValue;
        if (i > 0 || startValue.isEmpty())
            number = QString::number(QRandomGenerator::global()->bounded(std::numeric_limits<int>::max()), 16)
                         .toUpper() +
                     "_" + startValue;
        // Shorten before the lookup, or the number tested would not be the number stored.
        number = TruncateToFieldLength(number, field.table, field.field);
        if (!RecordExists(SPRACHE, TextKey(tableField, number)))
            return number;
    }
    // Chooses the message. Four characters beyond the start value count as enough room: a start
    // value of 10 needs a length of 14, and with less the length is named as the cause.
    const int length = GetConfig().GetDataBaseDescription()->GetTextNumberLength();
    const int neededLength = int(startValue.size()) + 4;
    if (length >= neededLength)
        throw NqException(TranslateText("!!Kann keine neue Textnummer vergeben mit Startwert:") + startValue);
    throw NqException(WideFormat(TranslateText("!!Länge der Materialnummer (Länge=%d) zu kurz, um eindeutige "
                                               "Textnummer zu bestimmen (Länge=%d)"),
                                 {length, neededLength}));
}

// Merges the given texts into the field of the first record found under the key. An empty key
// throws, since it would not pick out a record; without a matching record nothing is written.
void TArvDbs::WriteMultiLanguageField(const QString& table, const TArvKey& key, const QString& field,
                                      const TArvMultiSprache& texts, QStringList* warnings)
{
    if (key.empty())
        throw NqException("!!Ungültiger Schlüssel");
    TArvTransaction transaction(*this, {table, SPRACHE});
    const TArvDbsQuery query = OpenStoredRows(table, key);
    if (query.Eof())
        return transaction.Commit();
    const QString tableField = JoinTableField(table, field);
    const QString oldNumber = query.ReadQueryRecord().GetValue(field);
    TArvMultiSprache allTexts;
    if (!oldNumber.isEmpty())
        allTexts = LoadTexts(tableField, oldNumber);
    // The merged texts only decide whether anything is left to keep. WriteTexts gets just the
    // given ones, as the others are stored already.
    allTexts.MergeFrom(texts);

    QString number = oldNumber;
    if (allTexts.IsEmpty()) {
        DeleteTexts(table, field, oldNumber);
        number.clear();
    } else {
        // An existing number is kept, so the record needs no change. A new one starts from the
        // value of the first key field.
        if (number.isEmpty())
            number = NewTextNumber(tableField, key.front().value);
        WriteTexts(tableField, number, texts, warnings);
    }
    // True only when a number was newly given or has been cleared. The texts are handled first,
    // and the transaction keeps both steps together.
    if (number != oldNumber) {
        TArvRecord change;
        change.SetValue(field, number);
        UpdateRecord(table, key, change, warnings);
    }
    transaction.Commit();
}

// Deletes the matching records and then the texts their multi-language fields point to.
void TArvDbs::DeleteRecordsWithTexts(const QString& table, const TArvKey& key)
{
    const auto description = GetConfig().GetDataBaseDescription();
    TArvTransaction transaction(*this, {table});
    // SPRACHE is opened for writing only when the table has such fields at all.
    if (HasTexts(description->FindTable(table)))
        GetDataBase().BeginWriting(SPRACHE);
    // The rows must be read before they are deleted, as they hold the text numbers needed
    // afterwards.
    const TArvRecords rows = ReadRows(OpenStoredRows(table, key));
    DeleteRecords(table, key);
    for (const TArvRecord& row : rows)
        for (int i = 0; i < row.FieldCount(); ++i)
            if (description->IsMultiLanguageField(table, row.GetField(i).Name()))
                DeleteTexts(table, row.GetField(i).Name(), row.GetField(i).value);
    transaction.Commit();
}

QString TArvDbs::GetEnumNameOfField(const QString& tableField)
{
    const auto link = ReadRecord(ENUMLINK, {{ENUMLINK::E_FELD, tableField}});
    return link ? link->GetValue(ENUMLINK::E_VALUE) : QString();
}

QStringList TArvDbs::GetEnumTokens(const QString& enumName)
{
    QStringList tokens;
    for (const TArvRecord& row : ReadRecords(ENUM, {{ENUM::E_NAME, enumName}}))
        tokens += row.GetValue(ENUM::E_TOKEN);
    return tokens;
}

QStringList TArvDbs::GetEnumTokensOfField(const QString& table, const QString& field)
{
    return GetEnumTokens(GetEnumNameOfField(JoinTableField(table, field)));
}

// E_TEXT holds a text number, not words, so a second lookup in SPRACHE follows. An unknown token
// gives an empty string.
QString TArvDbs::GetEnumText(const QString& enumName, const QString& token, const QString& language)
{
    const auto row = ReadRecord(ENUM, {{ENUM::E_NAME, enumName}, {ENUM::E_TOKEN, token}});
    return row ? GetTableFieldText(ENUM, ENUM::E_TEXT, language, row->GetValue(ENUM::E_TEXT)) : QString();
}

// Data from before KEYVALUE gives an empty string, as does a missing key; callers cannot tell
// these from a stored empty value.
QString TArvDbs::ReadKeyValue(const QString& key)
{
    if (GetConfig().GetDataVersion() < firstWith::KeyValues)
        return {};
    const auto row = ReadRecord(KEYVALUE, {{KEYVALUE::KV_KEY, key}});
    return row ? row->GetValue(KEYVALUE::KV_VALUE) : QString();
}

// Does nothing for data without KEYVALUE, and the caller is not told.
void TArvDbs::WriteKeyValue(const QString& key, const QString& value)
{
    if (GetConfig().GetDataVersion() < firstWith::KeyValues)
        return;
    TArvRecord row;
    row.SetValue(KEYVALUE::KV_KEY, key);
    row.SetValue(KEYVALUE::KV_VALUE, value);
    TArvTransaction transaction(*this);
    // Deleting first lets the same insert serve new and existing keys. The transaction keeps the
    // old value if the insert fails.
    DeleteRecords(KEYVALUE, {{KEYVALUE::KV_KEY, key}});
    InsertRecord(KEYVALUE, row);
    transaction.Commit();
}

void TArvDbs::WriteKeyValueFloat(const QString& key, double number)
{
    WriteKeyValue(key, FloatToTextWithDot(number));
}
