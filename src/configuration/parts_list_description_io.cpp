#include "configuration/parts_list_description_io.h"

#include "configuration/database_description.h"
#include "configuration/node.h"
#include "foundation/containers/string_lists.h"

namespace {

const QString partsListKey = "DATABASE\\Stueckliste";
const QString editListsKey = "DATABASE\\Edit\\Stueckliste";
const QString levelsKey = partsListKey + "\\Ebenen";
const QString standardLevelKey = partsListKey + "\\StdEbene";
constexpr double newFormVersion = 1.1;  // of the file's format
const QString defaultKeyField = "KATALOG.K_POS";

struct TFlagKey
{
    QString name;
    bool TStuecklistenFeld::*flag;
};

const TFlagKey flagKeys[] = {
    {"StdBreite", &TStuecklistenFeld::isStandardWidth},
    {"StdText", &TStuecklistenFeld::isStandardCaption},
    {"Visible", &TStuecklistenFeld::isVisible},
    {"InLinksAnzeigen", &TStuecklistenFeld::isInLinks},
    {"InFlyerAnzeigen", &TStuecklistenFeld::isInFlyer},
    {"InRelatedInfoAnzeigen", &TStuecklistenFeld::isInRelatedInfo},
    {"MussFeld", &TStuecklistenFeld::isMandatory},
    {"Editing", &TStuecklistenFeld::isEditable},
};

// Flags of a column that the old form of a level cannot hold.
const TFlagKey newFlagKeys[] = {
    {"Verwendungsfeld", &TStuecklistenFeld::isUsageField},
    {"InExport", &TStuecklistenFeld::isInExport},
    {"NoManEdit", &TStuecklistenFeld::isNotManuallyEditable},
    {"Accumulation", &TStuecklistenFeld::isAccumulated},
};

QString LevelKey(const QString& name) { return ChildKey(levelsKey, u'K' + name); }
QString FieldsKey(const QString& key) { return ChildKey(key, "Felder"); }

// Names are stored with a letter in front, since a key cannot begin with a digit.
QString NameOfKey(const QString& keyName) { return keyName.mid(1); }

TStuecklistenFeld ReadFeld(const IArvConfigNat& config, const QString& key)
{
    TStuecklistenFeld field;
    field.key = config.ReadString(key + "\\Name");
    field.width = config.ReadInteger(key + "\\Breite", 50);
    field.language = config.ReadString(key + "\\Sprache");
    field.caption = config.ReadMultiSprache(key + "\\Text");
    field.urlParameterName = config.ReadString(key + "\\URLParamName");
    for (const TFlagKey& flag : flagKeys)
        field.*flag.flag = config.ReadBool(ChildKey(key, flag.name), field.*flag.flag);
    for (const TFlagKey& flag : newFlagKeys)
        field.*flag.flag = config.ReadBool(ChildKey(key, flag.name), field.*flag.flag);
    return field;
}

void WriteOldFeld(IArvConfigNat& config, const QString& key, const TStuecklistenFeld& field)
{
    config.WriteInteger(key + "\\Breite", field.width);
    if (!field.language.isEmpty())
        config.WriteString(key + "\\Sprache", field.language);
    config.WriteMultiSprache(key + "\\Text", field.caption);
    for (const TFlagKey& flag : flagKeys)
        config.WriteBool(ChildKey(key, flag.name), field.*flag.flag);
}

void WriteFeld(IArvConfigNat& config, const QString& key, const TStuecklistenFeld& field)
{
    config.WriteString(key + "\\Name", field.key);
    WriteOldFeld(config, key, field);
    if (!field.urlParameterName.isEmpty())
        config.WriteString(key + "\\URLParamName", field.urlParameterName);
    for (const TFlagKey& flag : newFlagKeys)
        config.WriteBool(ChildKey(key, flag.name), field.*flag.flag);
}

std::shared_ptr<const TStuecklistenFelderMatrixOptionen>
ReadMatrix(const IArvConfigNat& config, const QString& key, const TArvDataBaseDescription& database)
{
    if (!config.ReadBool(key + "\\Enabled"))
        return nullptr;
    auto matrix = std::make_shared<TStuecklistenFelderMatrixOptionen>();
    matrix->width = config.ReadInteger(key + "\\Width", matrix->width);
    matrix->height = config.ReadInteger(key + "\\Height", matrix->height);
    matrix->headingFields = config.ReadStringList(key + "\\Heading\\Fields");
    matrix->headingText = config.ReadMultiSprache(key + "\\Heading\\Text");
    matrix->productDialogFields = ReadStuecklistenFelder(config, key + "\\ProductDialog", database);
    return matrix;
}

void WriteMatrix(IArvConfigNat& config, const QString& key, const TStuecklistenFelderMatrixOptionen* matrix)
{
    config.DeleteKey(key);
    if (!matrix)
        return;
    config.WriteBool(key + "\\Enabled", true);
    config.WriteInteger(key + "\\Width", matrix->width);
    config.WriteInteger(key + "\\Height", matrix->height);
    config.WriteStringList(key + "\\Heading\\Fields", matrix->headingFields);
    config.WriteMultiSprache(key + "\\Heading\\Text", matrix->headingText);
    WriteStuecklistenFelder(config, key + "\\ProductDialog", matrix->productDialogFields);
}

// Older files have their fields in keys that are named after them.
bool IsOldForm(const QStringList& keyNames) { return !keyNames.isEmpty() && !keyNames[0].startsWith("Feld"); }

TStuecklistenFelder ReadOldFelder(const IArvConfigNat& config, const QString& key,
                                  const QStringList& keyNames, const TArvDataBaseDescription& database)
{
    TStuecklistenFelder fields;
    fields.keyField = defaultKeyField;
    for (const QString& name : keyNames) {
        TStuecklistenFeld field = ReadFeld(config, ChildKey(FieldsKey(key), name));
        field.key = name;
        fields.Add(field);
    }
    UpdateFelderFromDescription(fields, database);
    return fields;
}

void WriteOldFelder(IArvConfigNat& config, const QString& key, const TStuecklistenFelder& fields)
{
    config.ClearSubKeys(FieldsKey(key));
    for (const TStuecklistenFeld& field : fields)
        WriteOldFeld(config, ChildKey(FieldsKey(key), field.key), field);
}

// NqException when a name of the level cannot be stored.
void CheckKeys(const TEbenenDaten& level, double fileVersion)
{
    CheckKey(LevelKey(level.name));
    if (fileVersion < newFormVersion)
        for (const TStuecklistenFeld& field : level.fields)
            CheckKey(ChildKey(FieldsKey(LevelKey(level.name)), field.key) + "\\Text");
}

}  // namespace

TStuecklistenDescription ReadStuecklistenDescription(const IArvConfigNat& config,
                                                     const TArvDataBaseDescription& database)
{
    TStuecklistenDescription description;
    description.standardLevel = config.ReadString(standardLevelKey);
    for (const QString& name : config.ReadSubKeyNames(levelsKey))
        description.levels.push_back(ReadLevel(config, NameOfKey(name), database));
    return description;
}

TEbenenDaten ReadLevel(const IArvConfigNat& config, const QString& name,
                       const TArvDataBaseDescription& database)
{
    const QString key = LevelKey(name);
    const QStringList fieldNames = config.ReadSubKeyNames(FieldsKey(key));
    TEbenenDaten level;
    level.name = name;
    level.fields = IsOldForm(fieldNames) ? ReadOldFelder(config, key, fieldNames, database)
                                         : ReadStuecklistenFelder(config, key, database);
    level.text = config.ReadMultiSprache(key + "\\Text");
    level.headingText = config.ReadMultiSprache(key + "\\UeberschriftText");
    level.headingFields = config.ReadStringList(key + "\\UeberschriftFelder");
    level.sortField = config.ReadString(key + "\\SortFeld");
    level.sheetIndexField = config.ReadString(key + "\\BlattIndexFeld");
    level.icon = config.ReadPath(key + "\\Icon");
    level.isIconTransparent = config.ReadAttributeBool(key + "\\Icon", "Transparent", true);
    for (size_t i = 0; i < level.linkColors.size(); ++i) {
        const QString number = QString::number(i);
        level.linkColors[i] = config.ReadInteger(key + "\\LinkColor" + number, level.linkColors[i]);
        level.linkForms[i] = config.ReadInteger(key + "\\LinkForm" + number, level.linkForms[i]);
    }
    return level;
}

TStuecklistenFelder ReadStuecklistenFelder(const IArvConfigNat& config, const QString& key,
                                           const TArvDataBaseDescription& database)
{
    TStuecklistenFelder fields;
    fields.keyField = config.ReadString(key + "\\KeyFeld", defaultKeyField);
    QStringList names = config.ReadSubKeyNames(FieldsKey(key));
    SortStringsNatural(names);  // Feld1, Feld2, …; numbers may be missing
    for (const QString& name : names)
        fields.Add(ReadFeld(config, ChildKey(FieldsKey(key), name)));
    fields.matrix = ReadMatrix(config, key + "\\Matrix", database);
    UpdateFelderFromDescription(fields, database);
    return fields;
}

TStuecklistenFelderEditListe ReadStuecklistenFelderEditListe(const IArvConfigNat& config, const QString& key,
                                                             const TArvDataBaseDescription& database)
{
    TStuecklistenFelderEditListe editLists;
    editLists.standardType = config.ReadString(key + "\\StdTyp");
    const QString itemsKey = key + "\\Items";
    for (const QString& name : config.ReadSubKeyNames(itemsKey))
        editLists.lists.push_back(
            {NameOfKey(name), ReadStuecklistenFelder(config, ChildKey(itemsKey, name), database)});
    if (editLists.lists.empty() && config.KeyExists(FieldsKey(key))) {
        editLists.standardType = "Default";
        editLists.lists.push_back({"Default", ReadStuecklistenFelder(config, key, database)});
    }
    return editLists;
}

void UpdateFeldFromDescription(TStuecklistenFeld& field, const TArvDataBaseDescription& database)
{
    const TArvDataBaseField* described = database.FindFieldByKey(field.key);
    if (!described)
        return;
    if (field.isStandardWidth)
        field.width = described->isMultiLanguage ? database.GetTextLength() : described->Length();
    if (field.isStandardCaption || field.caption.IsEmpty())
        field.caption = described->captions;
    field.isMultiLanguage = described->isMultiLanguage;
}

void UpdateFelderFromDescription(TStuecklistenFelder& fields, const TArvDataBaseDescription& database)
{
    for (TStuecklistenFeld& field : fields)
        UpdateFeldFromDescription(field, database);
}

void WriteStuecklistenDescription(IArvConfigNat& config, const TStuecklistenDescription& description,
                                  double fileVersion)
{
    for (const TEbenenDaten& level : description.levels)
        CheckKeys(level, fileVersion);
    TUpdateGuard update(config);
    config.ClearSubKeys(levelsKey);
    config.WriteString(standardLevelKey, description.standardLevel);
    for (const TEbenenDaten& level : description.levels)
        WriteLevel(config, level, fileVersion);
    update.Commit();
}

void WriteLevel(IArvConfigNat& config, const TEbenenDaten& level, double fileVersion)
{
    TUpdateGuard update(config);
    const QString key = LevelKey(level.name);
    config.WriteMultiSprache(key + "\\Text", level.text);
    config.WriteMultiSprache(key + "\\UeberschriftText", level.headingText);
    config.WriteStringList(key + "\\UeberschriftFelder", level.headingFields);
    config.WriteString(key + "\\SortFeld", level.sortField);
    config.WriteString(key + "\\BlattIndexFeld", level.sheetIndexField);
    config.WritePath(key + "\\Icon", level.icon);
    config.WriteAttributeBool(key + "\\Icon", "Transparent", level.isIconTransparent);
    for (size_t i = 0; i < level.linkColors.size(); ++i) {
        config.WriteInteger(key + "\\LinkColor" + QString::number(i), level.linkColors[i]);
        config.WriteInteger(key + "\\LinkForm" + QString::number(i), level.linkForms[i]);
    }
    if (fileVersion < newFormVersion)
        WriteOldFelder(config, key, level.fields);
    else
        WriteStuecklistenFelder(config, key, level.fields);
    update.Commit();
}

void WriteStuecklistenFelder(IArvConfigNat& config, const QString& key, const TStuecklistenFelder& fields)
{
    TUpdateGuard update(config);
    config.WriteString(key + "\\KeyFeld", fields.keyField);
    config.ClearSubKeys(FieldsKey(key));
    int number = 0;
    for (const TStuecklistenFeld& field : fields)
        WriteFeld(config, FieldsKey(key) + "\\Feld" + QString::number(++number), field);
    WriteMatrix(config, key + "\\Matrix", fields.matrix.get());
    update.Commit();
}

QStringList GetPartsListLevelNames(const IArvConfigNat& config, const TStuecklistenDescription& description,
                                   const TArvDataBaseDescription& database)
{
    QStringList names;
    for (const TEbenenDaten& level : description.levels)
        names += level.name;
    for (const auto& list : ReadStuecklistenFelderEditListe(config, editListsKey, database).lists)
        if (!names.contains(list.name))
            names += list.name;
    return names;
}
