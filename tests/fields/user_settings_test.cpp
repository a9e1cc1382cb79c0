/*
 * Checks how a user's view settings are laid over those of the catalogue, and how column widths
 * are kept for each catalogue. A TArvUserSettings holds the values in between: Load fills it from
 * the configuration, Save writes it back and Reset drops what the user saved. Every test starts
 * with a new configuration in a new folder.
 */
#include "fields/user_settings.h"

#include "configuration/config.h"
#include "configuration/config_keys.h"
#include "fields/fields_keys.h"
#include "interface/grid/grid_types.h"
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

void TUserSettingsTest::init()
{
    // The old configuration goes before its folder does, as it also does at the end, where members
    // are destroyed in reverse order.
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
    // 300 and the last 1 were written above; 60 and the shown tree are defaults.
    const QList ofCatalogue = {300, 60, 1, 1};
    QCOMPARE(load(true), ofCatalogue);

    settings.SetInt(settings.PixelTree, 120);
    settings.SetBool(settings.ShowTree, false);
    settings.SetBool(settings.StuecklisteUnten, false);
    settings.Save(config);
    QCOMPARE(load(true), QList({120, 60, 0, 0}));
    QCOMPARE(load(false), ofCatalogue);

    // The last load took the catalogue's values, so this save replaces the user's 120 by 300. The
    // tree is then hidden although it was saved as shown, because the catalogue no longer offers
    // it.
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
    // Nothing was set, so nothing may be stored; a saved zero would hide the defaults that are
    // expected below.
    settings.Save(*m_config);
    settings.Load(*m_config, true);
    QCOMPARE(settings.GetInt(settings.PixelTree), 230);
    QVERIFY(settings.GetBool(settings.ShowTree));
}

void TUserSettingsTest::KeepsColumnWidthsByCatalogue()
{
    TArvConfig& config = *m_config;
    const auto columns = [](int width) {
        return QList<TNqGridColumn>{{.width = width}, {.width = width + 1}};
    };
    const auto store = [&](const QString& catalogue, int width) {
        config.Write(keys::CatalogIdentifier, catalogue);
        TArvUserSettings settings;
        settings.PartsListSettings().StoreColumns("Gruppe", {"MAT.A", "MAT.B"}, columns(width));
        settings.Save(config);
    };
    const auto secondColumn = [&](const QString& catalogue, const QStringList& fields) {
        config.Write(keys::CatalogIdentifier, catalogue);
        TArvUserSettings settings;
        settings.Load(config, true);
        // The columns start with 65 and 66, so a second width of 66 means that no stored width was
        // applied.
        QList<TNqGridColumn> shown = columns(65);
        settings.PartsListSettings().ApplyColumns("Gruppe", fields, shown);
        return std::pair(shown[1].width, shown[1].isNarrowed);
    };
    store("Bagger", 50);
    store("Kran", 70);
    store("Bagger", 60);

    // Bagger returns its later width. 61 is less than the 66 the column had and counts as
    // narrowed; 71 is not.
    QCOMPARE(secondColumn("Bagger", {"MAT.A", "MAT.B"}), std::pair(61, true));
    QCOMPARE(secondColumn("Kran", {"MAT.A", "MAT.B"}), std::pair(71, false));
    // Widths apply only to the same list of fields; a third field makes the stored ones unusable.
    QCOMPARE(secondColumn("Kran", {"MAT.A", "MAT.B", "MAT.C"}), std::pair(66, false));
    QCOMPARE(secondColumn("Walze", {"MAT.A", "MAT.B"}), std::pair(66, false));
    // Walze is the current catalogue by now and gets the third key, so storing Bagger twice took
    // only one. Kran has Key1.
    QCOMPARE(TArvUserSettings::GetUserKeyPath(config, false), "USER\\UserSettings\\CDKey\\Key2");
    const QString stored = "USER\\UserSettings\\CDKey\\Key1\\PartsListSettings\\Settings0";
    QCOMPARE(config.ReadString(stored), "70;71");
    QCOMPARE(config.ReadAttribute(stored, "FieldNames"), "MAT.A;MAT.B");
}

ORVANE_TEST(TUserSettingsTest)
#include "user_settings_test.moc"
