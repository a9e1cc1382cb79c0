#include "installer/setup/destination_folder.h"

#include "drivers/catalogue_file.h"
#include "drivers/local_engine.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/temporary_files.h"
#include "foundation/text/text.h"
#include "installer/setup/bigger_ini_file.h"
#include "installer/setup/installer_keys.h"
#include "installer/setup/quotes_in_place.h"

#include <QFileInfo>
#include <QLocale>
#include <QRegularExpression>

namespace {

void SetFolder(TInstCfgList& parameters, const TInstParam& param, const QString& path)
{
    parameters.SetInstallParam(param, path, QFileInfo(ToDiskPath(path)).isDir() ? "1" : "0");
    parameters.SetInstallParam(params::BackupPath,
                               parameters.InstallFolder() + BackslashesToSlashes(params::BackupPath.value),
                               parameters.Flag(params::InstDir));
}

}  // namespace

bool CanCreateFolder(const QString& folder)
{
    if (!IsAbsolutePath(folder))
        return false;
    const QString path = ToDiskPath(folder);
    QStringList made;  // the innermost first
    for (QString part = path; !QFileInfo::exists(part); part = QFileInfo(part).path())
        made += part;
    const bool isMade = QDir().mkpath(path);
    for (const QString& part : made)
        QDir().rmdir(part);
    return isMade;
}

bool CheckFolder(TInstCfgList& parameters, const TInstParam& param, const QString& folder)
{
    const QString path = ExcludeTrailingSlash(ToNativePath(TrimWide(folder)));
    SetFolder(parameters, param, path);
    return IsAbsolutePath(path) &&
           (parameters.IsOn(param) ? CanWriteInDirectory(path) : CanCreateFolder(path));
}

QString ComplaintAboutContents(const TInstCfgList& parameters)
{
    const QFileInfo target(ToDiskPath(parameters.InstallFolder()));
    if (target.exists() &&
        target.canonicalFilePath() == QFileInfo(parameters.MediumFolder()).canonicalFilePath())
        return "!!Der Katalog kann nicht in den Ordner installiert werden, aus dem er kommt.";
    if (HoldsQuotes(parameters.InInstallFolder("DATA/" + catalogueFileName)) &&
        ListSettingsOfQuotesInPlace(parameters).isEmpty())
        return "!!Der Katalog kann nicht in den Ordner einer Angebotsdatenbank installiert werden.";
    return {};
}

static QSet<QString> NamesOfMonthsAndSeasons()
{
    QSet<QString> names = {"spring", "summer", "autumn",   "fall",   "winter",  "frühjahr",  "frühling",
                           "sommer", "herbst", "hiver",    "été",    "automne", "printemps", "primavera",
                           "verano", "otoño",  "invierno", "estate", "autunno", "inverno"};
    for (const QLocale& locale :
         QLocale::matchingLocales(QLocale::AnyLanguage, QLocale::LatinScript, QLocale::AnyTerritory))
        for (int month = 1; month <= 12; ++month)
            names += locale.standaloneMonthName(month).toLower();
    return names;
}

// The editions of a catalogue differ in dates and versions. Any other number may be that of a machine.
static QString WithoutEdition(const QString& name)
{
    static const QRegularExpression edition(
        R"(\b(version|ausgabe|auflage|edition|édition|ed|issue|release|revision|révision|rev|stand|nr|no)\b)"
        R"(\W*\d[\w.]*)"
        R"(|\b[vq]\d[\d.]*\b)"
        R"(|\b\d\w*\W*(half|halbjahr|quarter|quartal|semester|semestre|trimestre)\b)"
        R"(|\b(\d{1,2}[./-]){0,2}20[2-9]\d([./-]\d{1,4}){0,2}\b)"
        R"(|\b\d{1,2}[./-]\d{1,2}[./-]\d{2}\b|\b[2-9]\d/\d\b)",
        QRegularExpression::CaseInsensitiveOption | QRegularExpression::UseUnicodePropertiesOption);
    static const QSet<QString> dates = NamesOfMonthsAndSeasons();
    static const QRegularExpression gap("\\W+", QRegularExpression::UseUnicodePropertiesOption);
    QStringList words = QString(name).remove(edition).toLower().split(gap, Qt::SkipEmptyParts);
    words.removeIf([](const QString& word) { return dates.contains(word); });
    return words.join(u' ');
}

// "TK0127" and "TK0727" are, and so are "PUMPA" and "PUMPB". The names alone don't tell: many makers call
// theirs "Spare parts".
static bool AreOfOneCatalogue(const QString& one, const QString& other)
{
    static const QRegularExpression digits("\\d");
    const QString first = QString(one).remove(digits).toLower(),
                  second = QString(other).remove(digits).toLower();
    const auto [end, otherEnd] = std::ranges::mismatch(first, second);
    return end - first.begin() >= std::min(first.size(), second.size()) - 1;
}

TInstalledCatalogue FindInstalledCatalogue(const TInstCfgList& parameters, const TArvConfig& medium)
{
    const QString project = parameters.InInstallFolder("Arv.nqk");
    TArvConfig installed;
    if (!SafeFileExists(project) || !installed.OpenProjectFile(project))
        return {};
    const auto nameIn = [&](const TArvConfig& config) {
        return config.ReadMultiSprache(keys::InstallationName)
            .GetTextOrOther(parameters.Value(params::InstSprache));
    };
    const QString identifier = medium.GetCatalogIdentifier(),
                  installedIdentifier = installed.GetCatalogIdentifier();
    const bool isSame = !identifier.isEmpty() && identifier == installedIdentifier;
    return {nameIn(installed) + u'\n' + parameters.InstallFolder(),
            !isSame && (WithoutEdition(nameIn(installed)) != WithoutEdition(nameIn(medium)) ||
                        !AreOfOneCatalogue(identifier, installedIdentifier))};
}

void TakeFolderOfMedium(TInstCfgList& parameters)
{
    const QString folder = ReadIniValue(parameters.MediumFolder() + "/INSTALL.INI", "PATH", "ROOT");
    if (!folder.isEmpty())
        SetFolder(parameters, params::InstDir, ExcludeTrailingSlash(ToNativePath(folder)));
}
