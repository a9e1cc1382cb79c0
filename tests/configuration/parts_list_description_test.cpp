/*
 * Checks how the levels and fields of parts lists are written, read and searched. LevelComesBack
 * writes a level in the old and the new form and compares what is read; other tests write single
 * keys to see how gaps and missing entries are handled. Reading takes the database description as
 * well, because fields get widths and captions from it unless they have their own. The searches in
 * levels and field lists are tried on objects in memory, without a file.
 */
#include "configuration/parts_list_description_io.h"

#include "configuration/built_in_tables.h"
#include "configuration/config_file.h"
#include "configuration/database_description.h"
#include "support/test_runner.h"

namespace {

// The level named "1" is stored as K1, since an XML element name can't begin with a digit. The K
// is removed again when names are read.
const QString levelKey = "DATABASE\\Stueckliste\\Ebenen\\K1";

TArvDataBaseDescription Database()
{
    TArvDataBaseDescription database = DeclareBuiltInTables(41);
    // The single caption in this description, so that tests can tell a text from the database from
    // a field's own.
    database.tables.Find(MAT)->fields.Find(MAT::M_TEXTNR)->captions.SetText("DE", "Benennung");
    return database;
}

TArvMultiSprache German(const QString& text)
{
    TArvMultiSprache texts;
    texts.SetText("DE", text);
    return texts;
}

// Keeps order and duplicates, so comparing two lists of keys checks both.
QStringList Keys(const TStuecklistenFelder& fields)
{
    QStringList keys;
    for (const TStuecklistenFeld& field : fields)
        keys += field.key;
    return keys;
}

}  // namespace

class TPartsListDescriptionTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void LevelComesBack_data();
    void LevelComesBack();
    void FindsLevels();
    void FindsFields();
    void CompletesFieldsFromDatabase();
    void ReadsFieldsWithGapsInTheirNumbers();
    void ReadsListsForEditing();

private:
    QTemporaryDir m_folder;
    std::unique_ptr<TArvConfigXMLFast> m_config;
    const TArvDataBaseDescription m_database = Database();
};

void TPartsListDescriptionTest::init()
{
    // The folder outlives a test function, so the file has to go, or levels of the previous test
    // would be read again.
    QFile::remove(m_folder.filePath("Arv.nqk"));
    m_config = std::make_unique<TArvConfigXMLFast>(m_folder.filePath("Arv.nqk"));
}

void TPartsListDescriptionTest::LevelComesBack_data()
{
    QTest::addColumn<double>("fileVersion");

    QTest::newRow("old form") << 1.0;
    QTest::newRow("new form") << 1.1;
}

void TPartsListDescriptionTest::LevelComesBack()
{
    QFETCH(const double, fileVersion);
    const bool isNewForm = fileVersion > 1.0;
    // isStandardWidth has to be false for the 7 to survive reading; for a field with standard
    // width the database decides, and CompletesFieldsFromDatabase gets 24 for this key.
    TStuecklistenFeld position{
        .key = "KATALOG.K_POS", .width = 7, .isStandardWidth = false, .language = "EN"};
    position.isInFlyer = position.isEditable = true;
    TStuecklistenFeld text{.key = "MAT.M_TEXTNR", .caption = German("Text"), .isStandardCaption = false};
    text.isVisible = false;
    // Set just for the new form. With the old one the test expects these settings, like the
    // matrix, to be at their defaults after reading.
    text.isUsageField = text.isAccumulated = isNewForm;
    text.urlParameterName = isNewForm ? QString("t") : QString();

    TEbenenDaten level;
    level.name = "1";
    level.text = German("Maschine");
    level.headingText = German("%1 (%2)");
    level.headingFields = QStringList{"MAT.M_MATNR", "MAT.M_TEXTNR"};
    level.sortField = position.key;
    level.icon = m_folder.filePath("machine.png");
    level.isIconTransparent = false;
    // One entry that differs from the rest is enough: the whole arrays are compared later, so a
    // shift by one place would be noticed.
    level.linkColors[1] = 0x123456;
    level.linkForms[3] = 2;
    level.fields.Add(position);
    level.fields.Add(text);
    level.fields.keyField = position.key;  // what hotspots stand for; old files don't name it
    if (isNewForm) {
        level.fields.keyField = "MAT.M_TEXTNR";
        TStuecklistenFelderMatrixOptionen matrix;
        matrix.height = 20;
        matrix.productDialogFields.Add(position);
        level.fields.matrix = std::make_shared<TStuecklistenFelderMatrixOptionen>(matrix);
    }
    WriteStuecklistenDescription(*m_config, {{level}, "1"}, fileVersion);
    // The old form uses the key of a field as the name of its branch, the new one does not. This
    // makes sure that both forms were really written, and not the same one twice.
    QCOMPARE(m_config->KeyExists(levelKey + "\\Felder\\KATALOG.K_POS"), !isNewForm);

    const TStuecklistenDescription description = ReadStuecklistenDescription(*m_config, m_database);
    QCOMPARE(description.levels.size(), 1u);
    const TEbenenDaten& read = description.levels[0];
    QCOMPARE(read.name, level.name);
    QVERIFY(read.text.IsEqual(level.text) && read.headingText.IsEqual(level.headingText));
    QCOMPARE(read.headingFields, level.headingFields);
    // The sort field is stored as a key but found as an object: the pointer must lead to the first
    // field of the level read, not to a copy.
    QCOMPARE(read.GetSortField(), &read.fields.GetItem(0));
    QVERIFY(!read.GetSheetIndexField());
    QCOMPARE(read.icon, level.icon);
    QCOMPARE(read.isIconTransparent, false);
    QVERIFY(read.linkColors == level.linkColors && read.linkForms == level.linkForms);

    QCOMPARE(Keys(read.fields), Keys(level.fields));
    QCOMPARE(read.fields.keyField, level.fields.keyField);
    const TStuecklistenFeld& readPosition = read.fields.GetItem(0);
    QCOMPARE(readPosition.width, 7);
    QCOMPARE(readPosition.language, "EN");
    QVERIFY(readPosition.isInFlyer && readPosition.isEditable && !readPosition.isInLinks);
    const TStuecklistenFeld& readText = read.fields.GetItem(1);
    QVERIFY(readText.caption.IsEqual(text.caption) && !readText.isVisible && readText.isMultiLanguage);
    // In the old form the two settings were not set, so the expression has to be false there.
    QCOMPARE(readText.isUsageField && readText.isAccumulated && !readText.isInExport, isNewForm);
    QCOMPARE(readText.urlParameterName, text.urlParameterName);
    QCOMPARE(read.fields.matrix != nullptr, isNewForm);
    if (isNewForm) {
        QCOMPARE(read.fields.matrix->height, 20);
        QCOMPARE(Keys(read.fields.matrix->productDialogFields), QStringList("KATALOG.K_POS"));
    }
}

void TPartsListDescriptionTest::FindsLevels()
{
    TStuecklistenDescription description;
    // Without levels there is nothing to fall back to, so the result is null.
    QVERIFY(!description.GetLevel("1"));
    description.levels.resize(3);
    description.levels[1].name = description.levels[2].name = "2";
    // An unknown name leads to the first level as long as no standard level is set. Afterwards it
    // leads to the standard level, and of two with the name "2" the last is taken.
    QCOMPARE(description.GetLevel("7"), &description.levels[0]);
    description.standardLevel = "2";
    QCOMPARE(description.GetLevel("7"), &description.levels[2]);
}

void TPartsListDescriptionTest::FindsFields()
{
    TStuecklistenFelder fields;
    fields.Add({.key = "MAT.M_MATNR", .isVisible = false});
    fields.Add({.key = "KATALOG.K_VER"});
    fields.Add({.key = "MAT.M_MATNR", .language = "EN", .isUsageField = true});
    // The part number stands in the list twice, at 0 as an ordinary field and at 2 as a usage
    // field. The last argument picks the kind.
    QCOMPARE(fields.IndexOfKey("MAT.M_MATNR", true), 2);
    QCOMPARE(fields.IndexOfKeyAndKind(MAT, MAT::M_MATNR, false), 0);
    // The number is the place where the search begins: from 1 it passes over the hit at 0 and
    // finds 2. Beginning behind the last field gives -1.
    QCOMPARE(fields.IndexOfFieldName(MAT::M_MATNR, 1), 2);
    QCOMPARE(fields.IndexOfTableField(MAT, MAT::M_MATNR, 3), -1);
    QCOMPARE(fields.IndexOfTableFieldLanguage(MAT, MAT::M_MATNR, 0, "EN"), 2);
    // "KAT" is just the beginning of a table name, and the whole name up to the dot has to match.
    QVERIFY(fields.HasTable(KATALOG) && !fields.HasTable("KAT"));
    QCOMPARE(fields.VisibleCount(), 2);
    // Counts visible fields alone. The first field is hidden, so visible 1 is item 2, and there is
    // no visible 2.
    QCOMPARE(fields.GetVisibleItem(1), &fields.GetItem(2));
    QVERIFY(!fields.GetVisibleItem(2));

    TStuecklistenFelder more = fields;
    // Removes both fields with this key, leaving K_VER. AddMissing then puts both back, since they
    // differ in kind, and does not double K_VER.
    more.RemoveByKey("MAT.M_MATNR");
    more.AddMissing(fields);
    QCOMPARE(Keys(more), QStringList({"KATALOG.K_VER", "MAT.M_MATNR", "MAT.M_MATNR"}));  // part and assembly
}

void TPartsListDescriptionTest::CompletesFieldsFromDatabase()
{
    TStuecklistenFelder fields;
    fields.Add({.key = "MAT.M_TEXTNR"});
    fields.Add({.key = "KATALOG.K_POS"});
    fields.Add({.key = "UNKNOWN.FIELD", .width = 3});
    fields.Add({.key = "MAT.M_TEXTNR", .caption = German("Text"), .isStandardCaption = false});
    fields.Add({.key = "MAT.M_TEXTNR", .isStandardCaption = false});
    UpdateFelderFromDescription(fields, m_database);
    QCOMPARE(fields.GetItem(0).width, 50);
    QCOMPARE(fields.GetItem(1).width, 24);
    // The database does not know this field, so its own width stays.
    QCOMPARE(fields.GetItem(2).width, 3);

    fields.GetItem(0).caption.SetText("EN", "Name");
    // An empty text counts as missing: Italian falls back to the German caption, as the second
    // comparison shows.
    fields.GetItem(0).caption.SetText("IT", {});
    const auto captions = [&](const QString& language) {
        QStringList texts;
        for (const TStuecklistenFeld& field : fields)
            texts += field.GetCaption(language);
        return texts;
    };
    // "Text" is the field's own caption and is used for a language it lacks. The last field claims
    // an own caption but has none, so it gets that of the database.
    QCOMPARE(captions("EN"), QStringList({"Name", "", "", "Text", "Benennung"}));
    QCOMPARE(captions("IT"), QStringList({"Benennung", "", "", "Text", "Benennung"}));
}

void TPartsListDescriptionTest::ReadsFieldsWithGapsInTheirNumbers()
{
    // Written out of order and with gaps. Reading must sort by number: sorting as text would put
    // Feld10 before Feld5, and stopping at the first gap would lose fields.
    for (const int number : {10, 1, 5})
        m_config->WriteString("LIST\\Felder\\Feld" + QString::number(number) + "\\Name",
                              "MAT.F" + QString::number(number));
    const TStuecklistenFelder fields = ReadStuecklistenFelder(*m_config, "LIST", m_database);
    QCOMPARE(Keys(fields), QStringList({"MAT.F1", "MAT.F5", "MAT.F10"}));
    // No key field is written here, so the position is the default.
    QCOMPARE(fields.keyField, "KATALOG.K_POS");
}

void TPartsListDescriptionTest::ReadsListsForEditing()
{
    const QString key = "DATABASE\\Edit\\Stueckliste";
    // Reads the configuration again at each call and so sees the keys written in between.
    const auto names = [&] {
        return GetPartsListLevelNames(*m_config, ReadStuecklistenDescription(*m_config, m_database),
                                      m_database);
    };
    // Any key below K1 is enough to make the level "1" exist.
    m_config->WriteString(levelKey + "\\SortFeld", "");
    m_config->WriteString(key + "\\Felder\\Feld1\\Name", "MAT.M_MATNR");
    const TStuecklistenFelderEditListe lists = ReadStuecklistenFelderEditListe(*m_config, key, m_database);
    // The fields stand directly below the key and not below Items, so they form one list, which
    // gets the name "Default".
    QCOMPARE(lists.standardType, "Default");
    QCOMPARE(Keys(lists.lists[0].fields), QStringList("MAT.M_MATNR"));
    QCOMPARE(names(), QStringList({"1", "Default"}));

    for (const QString& name : QStringList{"K1", "KSpecial"})
        m_config->WriteString(key + "\\Items\\" + name + "\\KeyFeld", "");
    // With lists below Items, "Default" is no longer offered. K1 is both a level and a list, but
    // "1" appears once.
    QCOMPARE(names(), QStringList({"1", "Special"}));
}

ORVANE_TEST(TPartsListDescriptionTest)
#include "parts_list_description_test.moc"
