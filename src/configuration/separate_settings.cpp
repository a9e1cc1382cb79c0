/*
 * Gives a catalogue that isn't the owner of the shared user file a file of its own for the
 * sections in separateSections. MountSeparateSettings first settles who the owner is, and for the
 * owner and its editions nothing more happens. For another catalogue it looks for an existing
 * separate file, or fills a new one from what the catalogue used before, or else from the project
 * file. Mounting comes last, when the file has its contents.
 */
#include "configuration/separate_settings.h"

#include "configuration/config_keys.h"
#include "configuration/config_storage.h"
#include "configuration/edition_settings.h"
#include "configuration/editions.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/translation.h"

#include <QFileInfo>

namespace {

const QString ownerKey = "CATALOGUE";  // beside "USER": the identifier of the first one
// Relative to keys::UserSection. The list decides both what is copied into a new file and what is
// mounted from it, so a section added here isn't copied into files that already exist.
const QStringList separateSections = {
    "DeleteLocal", "Update\\Download",       "ShowItemsOnImage",           "SNRFilter",
    "Preis",       "Bestellung\\EMPFAENGER", "BestellAdressen\\Empfänger", "UserSettings\\Empfaenger",
    "Quotation"};

// The way out of the user's network, whoever made the catalogue
const QStringList proxySettings = {"Http\\ProxyHost", "Http\\ProxyPort", "Http\\WithProxy",
                                   "Ftp\\ProxyHost",  "Ftp\\ProxyPort",  "Ftp\\WithProxy"};

bool AreEditionsIn(const QString& folder, const QString& identifier, const QString& other)
{
    const QString name = QFileInfo(folder).fileName();
    return AreEditionsOfOne({name, identifier}, {name, other});
}

// Older programs have left no owner: then it is the one that has a folder there.
QString FindOwner(const QString& folder, const QString& identifier)
{
    // A subfolder of an edition of this catalogue settles it at once. Otherwise the last one
    // listed with a valid edition date wins, and without any the catalogue becomes the owner
    // itself.
    QString owner = identifier;
    for (const QString& other : ListFolder(folder, "*", QDir::Dirs | QDir::NoDotAndDotDot)) {
        if (AreEditionsIn(folder, identifier, other))
            return identifier;
        if (ReadEditionData(folder + u'/' + other).date.isValid())
            owner = other;
    }
    return owner;
}

// Empty when there is none yet
QString FindSeparateFile(const QString& folder, const QString& identifier)
{
    for (const QString& file : ListFolder(folder, "OvtUser.*.cfg"))
        if (AreEditionsIn(folder, identifier, file.section(u'.', 1, -2)))
            return folder + u'/' + file;
    return {};
}

// What the catalogue has used so far: with older programs the shared file, or that of its last edition. Empty
// when it is new.
QString FindFormerFile(const QString& folder, const QString& identifier)
{
    for (const QString& other : ListFolder(folder, "*", QDir::Dirs | QDir::NoDotAndDotDot))
        if (AreEditionsIn(folder, identifier, other))
            return FindFileIgnoringCase(folder + userFileName);
    for (const TEditionData& edition : ListDataOfOtherEditions(folder, identifier)) {
        // The settings lie one level above the edition's data. The separate file there is tried
        // before the shared one, which may hold another catalogue's sections.
        const QString last = QFileInfo(edition.folder).path();
        for (const QString& file :
             {FindSeparateFile(last, identifier), FindFileIgnoringCase(last + userFileName)})
            if (!file.isEmpty())
                return file;
    }
    return {};
}

void BeginSeparateFile(const QString& fileName, const QString& formerFile, const TArvConfigXMLFast& shared,
                       const TArvConfigXMLFast& project)
{
    // A former file that can't be parsed counts as none, and the catalogue then starts like a new
    // one.
    std::optional<TArvConfigXMLFast> former;
    if (!formerFile.isEmpty() && CanBeParsed(formerFile))
        former.emplace(formerFile);
    const IArvConfigNat& last = former ? *former : shared;
    TArvConfigXMLFast file(fileName);
    TUpdateGuard update(file);
    // Without a former file the sections come from the project, and those beginning with
    // personalSection are left out.
    for (const QString& section : separateSections)
        if (former || !section.startsWith(personalSection))
            file.CopyKeyFrom(former ? last : project, ChildKey(keys::UserSection, section));
    // These come from the shared file even for a new catalogue. They are copied after the
    // sections, so that they win over the project's Update\Download; a setting that is absent
    // there leaves the project's value alone.
    for (const QString& setting : proxySettings)
        if (const QString key = ChildKey(keys::UserSection, "Update\\Download\\" + setting);
            last.KeyExists(key))
            file.CopyKeyFrom(last, key);
    file.CopyKeyFrom(last, givenKey);
    update.Commit();
}

}  // namespace

void MountSeparateSettings(TArvConfigNat& storage)
{
    TArvConfigXMLFast shared(storage.GetFileNameForKey(keys::UserSection));
    const QString folder = storage.GetUserConfigDir();
    const QString identifier = storage.Read(keys::CatalogIdentifier);
    if (shared.ReadString(ownerKey).isEmpty())
        try {
            // Recorded once, so that later starts compare with this entry and needn't search the
            // folders again.
            shared.WriteString(ownerKey, FindOwner(folder, identifier));
        } catch (const NqException& error) {  // a full disk
            LogFailure(error);
        }
    if (AreEditionsIn(folder, identifier, shared.ReadString(ownerKey)))
        return;
    QString file = FindSeparateFile(folder, identifier);
    if (file.isEmpty()) {
        // A slash or backslash would turn the name into a path: "A/B" gives "OvtUser.A_B.cfg".
        const QString name = QString(identifier).replace(u'/', u'_').replace(u'\\', u'_');
        file = folder + "/OvtUser." + name + ".cfg";
        BeginSeparateFile(file, FindFormerFile(folder, identifier), shared,
                          TArvConfigXMLFast(storage.GetProjectFileName()));
    }
    QStringList prefixes;
    for (const QString& section : separateSections)
        prefixes += ChildKey(keys::UserSection, section);
    // Going on without the mount would leave these sections in the owner's file, so a failure ends
    // in an exception.
    if (!storage.MountFile(prefixes, file))
        throw NqException(TranslateText("!!Fehler in Datei:") + u' ' + file);
}
