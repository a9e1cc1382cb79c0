#include "fields/user_settings.h"

#include "configuration/config.h"
#include "configuration/config_keys.h"
#include "fields/fields_keys.h"
#include "support/test_runner.h"

class TUserSettingsTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void LaysTheUsersViewOverTheCatalogues();
    void SavesNoSettingThatWasNeverSet();
    void KeepsColumnWidthsByCatalogue();

private:
    std::optional<QTemporaryDir> m_folder;
    std::optional<TArvConfig> m_config;
};

static TColDescriptions Columns(const QStringList& fields, int firstWidth)
{
    TColDescriptions columns;
    columns.SetCount(int(fields.size()));
    for (int i = 0; i < columns.Count(); ++i)
        columns.GetItem(i) = {.width = firstWidth + i, .tableName = "MAT", .fieldName = fields[i]};
    return columns;
}

void TUserSettingsTest::init()
{
    m_config.emplace();
    m_config->OpenProjectFile(m_folder.emplace().filePath("Arv.nqk"));
}

void TUserSettingsTest::LaysTheUsersViewOverTheCatalogues()
{
    TArvConfig& config = *m_config;
    config.WriteInteger(keys::CatalogueViewSection + TArvUserSettings::PixelTree, 300);
    config.Write(keys::PartsListBelow, true);
    TArvUserSettings settings;
    const auto load = [&](bool fromUser) {
        settings.Load(config, fromUser);
        return QList{settings.GetInt(settings.PixelTree), settings.GetInt(settings.PercentImagePortrait),
                     settings.GetInt(settings.ShowTree), settings.GetInt(settings.StuecklisteUnten)};
    };
    const QList ofCatalogue = {300, 60, 1, 1};
    QCOMPARE(load(true), ofCatalogue);

    settings.SetInt(settings.PixelTree, 120);
    settings.SetBool(settings.ShowTree, false);
    settings.SetBool(settings.StuecklisteUnten, false);
    settings.Save(config);
    QCOMPARE(load(true), QList({120, 60, 0, 0}));
    QCOMPARE(load(false), ofCatalogue);

    settings.Save(config);
    config.Write(keys::TreeIsOffered, false);
    QCOMPARE(load(true), QList({300, 60, 0, 1}));

    settings.SetInt(settings.PixelTree, 120);
    settings.Save(config);
    settings.Reset(config);
    QCOMPARE(load(true).first(), 300);
}

void TUserSettingsTest::SavesNoSettingThatWasNeverSet()
{
    TArvUserSettings settings;
    settings.Save(*m_config);
    settings.Load(*m_config, true);
    QCOMPARE(settings.GetInt(settings.PixelTree), 230);
    QVERIFY(settings.GetBool(settings.ShowTree));
}

void TUserSettingsTest::KeepsColumnWidthsByCatalogue()
{
    TArvConfig& config = *m_config;
    TStuecklistenDescription levels;
    levels.levels.emplace_back().name = levels.standardLevel = "Gruppe";
    config.WriteStuecklistenDescription(levels);
    const auto store = [&](const QString& catalogue, int firstWidth) {
        config.Write(keys::CatalogIdentifier, catalogue);
        TArvUserSettings settings;
        settings.PartsListSettings().StoreColumns("Gruppe", Columns({"A", "B"}, firstWidth), config);
        settings.Save(config);
    };
    const auto secondWidth = [&](const QString& catalogue, const QStringList& fields) {
        config.Write(keys::CatalogIdentifier, catalogue);
        TArvUserSettings settings;
        settings.Load(config, true);
        TColDescriptions columns = Columns(fields, 10);
        settings.PartsListSettings().ApplyColumns("no such level", columns, config);
        return columns.GetItem(1).width;
    };
    store("Bagger", 50);
    store("Kran", 70);
    store("Bagger", 60);

    QCOMPARE(secondWidth("Bagger", {"A", "B"}), 61);
    QCOMPARE(secondWidth("Kran", {"A", "B"}), 71);
    QCOMPARE(secondWidth("Kran", {"A", "B", "C"}), 11);
    QCOMPARE(secondWidth("Walze", {"A", "B"}), 11);
    QCOMPARE(TArvUserSettings::GetUserKeyPath(config, false), "USER\\UserSettings\\CDKey\\Key2");
    QCOMPARE(config.ReadString("USER\\UserSettings\\CDKey\\Key1\\PartsListSettings\\Settings0"), "70;71");
}

ORVANE_TEST(TUserSettingsTest)
#include "user_settings_test.moc"
