/*
 * Describes which fields each column of an import file fills, and keeps that in the configuration.
 * A TExcelUmsetzFeld is one column: its system fields, and its targets with their languages in a
 * parallel list. TExcelUmsetzListe holds the columns in order, finds names that are used twice or
 * unknown to the database, and turns them into captions. Loading also converts old system fields
 * into targets.
 */
#include "imports/mapping/column_mapping.h"

#include "configuration/built_in_tables.h"
#include "foundation/text/field_keys.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <ranges>

void TExcelUmsetzFeld::AddTarget(const QString& field, const QString& language)
{
    m_targets += field;
    SetTargetLanguage(TargetCount() - 1, language);
}

void TExcelUmsetzFeld::SetTargetLanguage(int index, const QString& language)
{
    // Brings the languages to the length of the targets, new ones empty; AddTarget relies on this
    // for the field it has just added. An index out of range sets no language.
    m_languages.resize(m_targets.size());
    if (index >= 0 && index < TargetCount())
        m_languages[index] = language;
}

void TExcelUmsetzFeld::Clear()
{
    SystemFelder.clear();
    m_targets.clear();
    m_languages.clear();
}

// Earlier programs had a system field for the material's text, and one for each further language.
void TExcelUmsetzFeld::ConvertLegacyNames()
{
    const QString prefix = "Bezfremd";
    const QString target = JoinTableField(MAT, MAT::M_TEXTNR);
    // exchange empties the list before the loop, so that names that stay can be put back into it.
    // BezfremdEN becomes the text target with the language EN.
    for (const QString& name : std::exchange(SystemFelder, {})) {
        if (name.startsWith(prefix))
            AddTarget(target, name.mid(prefix.size(), 2));
        else if (name == "Bezeichnung")
            AddTarget(target);
        else
            SystemFelder += name;
    }
}

void TExcelUmsetzFeld::LoadFromConfig(const IArvConfigNat& config, const QString& key)
{
    SystemFelder = config.ReadStringList(ChildKey(key, "SystemFelder"));
    m_targets = config.ReadStringList(ChildKey(key, "DatenbankFelder"));
    m_languages = config.ReadStringList(ChildKey(key, "DatenbankFelderSprachen"));
    // A shorter stored list is filled up with empty languages, so that the pairs match before the
    // conversion adds more.
    m_languages.resize(m_targets.size());
    ConvertLegacyNames();
    PropertyName = config.ReadString(ChildKey(key, "PropertyName"));
    PropertySprache = config.ReadString(ChildKey(key, "PropertySprache"));
}

void TExcelUmsetzFeld::SaveToConfig(IArvConfigNat& config, const QString& key) const
{
    QStringList targets;
    QStringList languages;
    for (int i = 0; i < TargetCount(); ++i) {
        // A blank target is dropped along with its language, or the later pairs would shift.
        if (TrimWide(m_targets[i]).isEmpty())
            continue;
        targets += TrimWide(m_targets[i]);
        languages += TrimWide(m_languages[i]);
    }
    config.WriteStringList(ChildKey(key, "SystemFelder"), SystemFelder);
    config.WriteStringList(ChildKey(key, "DatenbankFelder"), targets);
    config.WriteStringList(ChildKey(key, "DatenbankFelderSprachen"), languages);
    if (!PropertyName.isEmpty()) {
        config.WriteString(ChildKey(key, "PropertyName"), PropertyName);
        config.WriteString(ChildKey(key, "PropertySprache"), PropertySprache);
    }
}

int TExcelUmsetzListe::CountUses(const QString& name, const QString& language) const
{
    int count = 0;
    for (const TExcelUmsetzFeld& column : m_columns) {
        count += int(column.SystemFelder.count(name));
        // Name and language must both match, so the same field in two languages is not a double
        // use.
        for (int i = 0; i < column.TargetCount(); ++i)
            count += column.GetTarget(i) == name && column.GetTargetLanguage(i) == language;
    }
    return count;
}

QString TExcelUmsetzListe::GetSystemFieldCaption(const QString& name) const
{
    // A field that isn't offered is shown by its own name.
    const auto offered = std::ranges::find(OfferedFields, name, &AnzRec::name);
    return offered == OfferedFields.end() ? name : TranslateText(offered->caption);
}

QStringList TExcelUmsetzListe::CaptionsOf(const QStringList& names) const
{
    QStringList captions;
    for (const QString& name : names)
        captions += GetSystemFieldCaption(name);
    return captions;
}

QStringList TExcelUmsetzListe::GetDuplicateNames() const
{
    QStringList names;
    for (const TExcelUmsetzFeld& column : m_columns) {
        // A name used twice is found at both places, hence removeDuplicates at the end.
        for (const QString& name : column.SystemFelder)
            if (CountUses(name) > 1)
                names += name;
        for (int i = 0; i < column.TargetCount(); ++i)
            if (!TrimWide(column.GetTarget(i)).isEmpty() &&
                CountUses(column.GetTarget(i), column.GetTargetLanguage(i)) > 1)
                names += column.GetTarget(i);
    }
    names.removeDuplicates();
    return names;
}

QStringList TExcelUmsetzListe::GetDuplicateFields() const { return CaptionsOf(GetDuplicateNames()); }

QStringList TExcelUmsetzListe::GetUnknownFieldNames(const TArvConfig& config) const
{
    const auto description = config.GetDataBaseDescription();
    QStringList names;
    for (const TExcelUmsetzFeld& column : m_columns) {
        for (int i = 0; i < column.TargetCount(); ++i)
            if (!TrimWide(column.GetTarget(i)).isEmpty() && !description->FindFieldByKey(column.GetTarget(i)))
                names += column.GetTarget(i);
    }
    names.removeDuplicates();
    return names;
}

QStringList TExcelUmsetzListe::GetFieldsNotInDatabase(const TArvConfig& config) const
{
    return CaptionsOf(GetUnknownFieldNames(config));
}

static QString KeyOfColumn(const QString& key, int column)
{
    return ChildKey(key, "Feld" + QString::number(column));
}

void TExcelUmsetzListe::LoadFromConfig(const IArvConfigNat& config, const QString& key)
{
    // The number of subkeys gives the number of columns, so the keys must run without gaps: three
    // are Feld0, Feld1 and Feld2.
    m_columns.assign(size_t(config.ReadSubKeyNames(key).size()), {});
    for (int i = 0; i < Count(); ++i)
        GetColumn(i).LoadFromConfig(config, KeyOfColumn(key, i));
}

void TExcelUmsetzListe::SaveToConfig(IArvConfigNat& config, const QString& key) const
{
    // Empty columns at the end are left out; those in between stay, as the number is the column's
    // position. With five columns, the last two empty, base() stands at 3, and 0 to 2 are written.
    // If all are empty, none is.
    const auto last = std::ranges::find_if_not(m_columns | std::views::reverse, &TExcelUmsetzFeld::IsEmpty);
    TUpdateGuard update(config);
    // Old subkeys have to go, or a list that has become shorter would be loaded with the left-over
    // columns.
    config.ClearSubKeys(key);
    for (int i = 0; i < int(last.base() - m_columns.begin()); ++i)
        GetColumn(i).SaveToConfig(config, KeyOfColumn(key, i));
    update.Commit();
}
