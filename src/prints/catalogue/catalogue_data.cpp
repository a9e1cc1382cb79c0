/*
 * Supplies the values that a catalogue print shows for the assembly at m_index: its record, level
 * and key, and the database fields and part properties of its rows. A text field is filled from
 * the row being printed or, when its HigherLevel rule is active, from a record found by that rule.
 * Once the index has passed the end of the print list, the root header stands in for the assembly
 * record. Part properties pass a key check first, whose stored keys belong to the loaded parts
 * list and have to be cleared with it.
 */
#include "prints/catalogue/catalogue_data.h"

#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "configuration/languages.h"
#include "database/catalogue_database.h"
#include "database/custom_properties.h"
#include "database/katalog_rows.h"
#include "prints/catalogue/catalogue_layout.h"

// Null when the layout is of another class. GetSortProperty passes that on as null, while building
// the lists needs a TPrintConfig.
TPrintConfig* TPrintDataObjectCatalog::GetCatalogLayout() const
{
    return dynamic_cast<TPrintConfig*>(GetLayout());
}

QString TPrintDataObjectCatalog::GetCurrentLevel()
{
    // Checks the end itself, because GetAssemblyRecord would then still give the root header and
    // with it the root's level.
    return AllAssembliesDone() ? QString() : GetAssemblyRecord()->GetValue(KATALOG::K_EBENE);
}

TAssemblyKey TPrintDataObjectCatalog::GetCurrentAssembly() const
{
    return AllAssembliesDone() ? TAssemblyKey() : m_printList.GetItem(m_index).Id();
}

const TArvRecord* TPrintDataObjectCatalog::GetAssemblyRecord() const
{
    if (!AllAssembliesDone())
        return &m_printList.GetItem(m_index).Record;
    return m_rootHeader ? &*m_rootHeader : nullptr;
}

int TPrintDataObjectCatalog::GetPathDepth(int index) const
{
    // The path includes the assembly itself, so a sub-assembly of the root has depth 2. A negative
    // index from a failed search gives 0.
    return index >= 0 && index < m_printList.Count() ? int(m_printList.GetItem(index).Path.size()) : 0;
}

TPrintPropertySort* TPrintDataObjectCatalog::GetSortProperty()
{
    return GetCatalogLayout() ? &GetCatalogLayout()->StuecklistenSort : nullptr;
}

QString TPrintDataObjectCatalog::GetMainAssemblyDrawingFile()
{
    // An empty result is kept as well, so a catalogue without a main drawing is looked up once per
    // run. BeginPrint resets it.
    if (!m_mainDrawing) {
        const TArvRecords sheets = m_rootHeader ? ReadSheets({catalogueRoot}) : TArvRecords();
        m_mainDrawing = sheets.Count() > 0 ? WriteDrawing(sheets.GetRecord(0), {}) : QString();
    }
    return *m_mainDrawing;
}

// A language code, or the number of one of the run's languages.
QString TPrintDataObjectCatalog::ResolveLanguage(const QString& choice) const
{
    bool isNumber = false;
    qsizetype number = choice.toInt(&isNumber);
    // Text that is neither a number nor a known language code is treated like "1", the first
    // language of the run.
    if (!isNumber && IndexOfLanguage(choice) >= 0)
        return choice;
    if (!isNumber)
        number = 1;
    // With three languages "5" becomes min(5, 3) - 1 = 2, the last one. "0" or an empty list leads
    // to index -1, for which value() gives the default.
    return PrintLanguages.value(std::min(number, PrintLanguages.size()) - 1, "DE");
}

void TPrintDataObjectCatalog::FillDatabaseFields(const TArvRecord* record, const TPrintFields& fields)
{
    // Collects the plain fields of the row, so that one call fills them together.
    TPrintFields ofRecord;
    for (TPrintPropertyTextDataField* field : fields) {
        const bool isProperty = field->Kind == TTextDataKind::PartProperty;
        if (field->Kind != TTextDataKind::DatabaseField && !isProperty)
            continue;
        // Comes before the checks of the row, since such a field reads another record and can be
        // filled even if this row has no parts list keys.
        if (field->HigherLevel.Active)
            FillHigherLevelField(*field);
        else if (HasPartsListKeys(record) && isProperty)
            field->Value = GetPartProperty(*record, *field);
        else if (HasPartsListKeys(record))
            ofRecord.push_back(field);
    }
    if (!ofRecord.empty())
        FillValuesOfRow(*record, ofRecord);
}

void TPrintDataObjectCatalog::FillHigherLevelField(TPrintPropertyTextDataField& field)
{
    const TArvRecord* record = FindHigherLevelRecord(field.HigherLevel);
    if (!HasPartsListKeys(record))
        return;
    if (field.Kind == TTextDataKind::PartProperty)
        field.Value = GetPartProperty(*record, field);
    else
        FillValuesOfRow(*record, {&field});
}

const TArvRecord* TPrintDataObjectCatalog::FindHigherLevelRecord(const TPrintConfigDataFromHigherLevel& rule)
{
    // Answered before the index is checked, so fields of the root can still be filled after the
    // last assembly.
    if (rule.Type == THigherLevel::Top)
        return m_rootHeader ? &*m_rootHeader : nullptr;
    if (AllAssembliesDone())
        return nullptr;
    const TPrintBaugruppenDaten& current = m_printList.GetItem(m_index);
    // The root has a path of length 1 and no row that leads to it, so it has no installation
    // point.
    if (rule.Type == THigherLevel::InstallationPoint)
        return current.Path.size() > 1 ? &current.ReferenceRecord : nullptr;

    // Looks from the root down: of several assemblies of the type, the first one counts.
    const qsizetype wanted = current.Path.size() - 1 - rule.EbenenNo;
    // With a path of four assemblies and EbenenNo 1, wanted is 4 - 1 - 1 = 2, the direct parent.
    // An EbenenNo beyond the root makes it negative, so no level matches and the result is null.
    for (qsizetype level = 0; level < current.Path.size(); ++level) {
        const int place = m_printList.Find(current.Path[level], 0);
        // An assembly can be on the path without being listed, because WalkAssembly lists only
        // those that have rows.
        if (place < 0)
            continue;
        const TArvRecord& record = m_printList.GetItem(place).Record;
        if (rule.Type == THigherLevel::LevelsAbove ? level == wanted
                                                   : record.GetValue(KATALOG::K_EBENE) == rule.TypeName)
            return &record;
    }
    return nullptr;
}

QString TPrintDataObjectCatalog::GetPartProperty(const TArvRecord& row,
                                                 const TPrintPropertyTextDataField& field)
{
    if (!MayHaveProperties(row))
        return {};
    QStringList texts;
    const TRelInfoPart part = {.position = PositionOfRow(row), .material = MaterialOfRow(row)};
    // Several properties may share the wanted key. Their texts are put on separate lines, in the
    // order in which they were read.
    for (const TCustomProperty& property :
         ReadCustomPartProperties(GetDatabase(), ResolveLanguage(field.Language), part))
        if (property.key == field.Name)
            texts += property.text;
    return texts.join("\r\n");
}

// Whether the row may have properties of its own. Most parts have none, and are not worth a query each.
bool TPrintDataObjectCatalog::MayHaveProperties(const TArvRecord& row)
{
    if (GetConfig().GetDataVersion() < firstWith::CustomProperties)
        return false;
    const auto keysOf = [](const TArvRecord& record) {
        const auto key = [&](bool ofPosition) {
            const auto value = [&](const QString& name, bool isWanted) {
                return isWanted ? record.GetValue(name) : QString();
            };
            // Each row gives two keys, one by its position and one by its material. The columns of
            // the other kind stay in the key with empty values.
            return TArvKey{{CUSTPROP::C_KVARI, value(KATALOG::K_VARI, ofPosition)},
                           {CUSTPROP::C_KVER, value(KATALOG::K_VER, ofPosition)},
                           {CUSTPROP::C_KLFDNR, value(KATALOG::K_LFDNR, ofPosition)},
                           {CUSTPROP::C_MATNR, value(KATALOG::K_MATNR, !ofPosition)},
                           {CUSTPROP::C_MVER, value(KATALOG::K_MVER, !ofPosition)}};
        };
        return std::array{key(true), key(false)};
    };
    // The first question after a parts list was loaded looks up the keys of all its rows. 250 rows
    // make three batches of 100, 100 and 50 rows, with two keys a row.
    constexpr int rowsAtOnce = 100;
    const int unknownRows = m_propertyKeys.empty() ? m_rows.Count() : 0;
    for (int first = 0; first < unknownRows; first += rowsAtOnce) {
        std::vector<TArvKey> keys;
        for (int i = first; i < std::min(first + rowsAtOnce, m_rows.Count()); ++i)
            std::ranges::copy(keysOf(m_rows.GetRecord(i)), std::back_inserter(keys));
        m_propertyKeys.emplace_back(GetDatabase(), CUSTPROP, keys);
    }
    return std::ranges::any_of(keysOf(row), [this](const TArvKey& key) {
        // One batch that rules a key out is enough. If no batch was read, all_of holds for the
        // empty vector, and the row counts as one that may have properties.
        return std::ranges::all_of(m_propertyKeys,
                                   [&](const TStoredKeys& stored) { return stored.MayHaveRows(key); });
    });
}
