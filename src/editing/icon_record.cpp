/*
 * Edits a row of ICONS together with its picture, which lies in a file between the database and
 * the user. The state in m_picture tells which file that is, whether the icon has to delete it,
 * whether it is new, and whether the database must still be asked. The stored picture is fetched
 * when a question about transparency first needs it. Inserting and updating both go through
 * WriteWithPicture, which checks the name and then writes row and picture as one.
 */
#include "editing/icon_record.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "fields/picture_files.h"
#include "fields/picture_import.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"

TArvIcon::TArvIcon() : TArvDatenSatz(ICONS) {}

TArvIcon::~TArvIcon() { DeleteOwnedFile(); }

QString TArvIcon::GetIconName() const { return Value(ICONS::I_ICON); }

void TArvIcon::SetIconName(const QString& name) { SetValue(ICONS, ICONS::I_ICON, name); }

void TArvIcon::Clear()
{
    TArvDatenSatz::Clear();
    // Must come before m_picture is reset, which holds the name of the file to delete.
    DeleteOwnedFile();
    m_picture = {};
}

void TArvIcon::AssignFrom(const TArvDatenSatz& other)
{
    // Another kind of data set is ignored, and this icon keeps its contents.
    if (const auto* icon = dynamic_cast<const TArvIcon*>(&other))
        AssignIcon(*icon);
}

void TArvIcon::AssignIcon(const TArvIcon& other)
{
    if (&other == this)
        return;
    TPicture picture = other.m_picture;
    // Two icons must not own the same file, or the first one destroyed would take it from the
    // other. A file that is not owned is shared by its path.
    if (picture.isOwned) {
        picture.file = MakeTempFileName(ExtractExtNoDot(other.PictureFile()));
        CopyFileIfChanged(other.PictureFile(), picture.file);
    }
    Clear();
    TArvDatenSatz::AssignFrom(other);
    // Set last, since Clear empties it.
    m_picture = picture;
}

bool TArvIcon::IsValidLanguage(const QString& language) const
{
    return language.isEmpty() || TArvDatenSatz::IsValidLanguage(language);
}

QStringList TArvIcon::FillFieldValues(TArvDbs& dbs, const TStuecklistenFelder& columns) const
{
    return ValuesForColumns(dbs, columns, {&GetRecord()});
}

bool TArvIcon::DeleteOwnedFile()
{
    if (!m_picture.isOwned)
        return true;
    // If the file can't be deleted, the icon goes on owning it, and the next call tries again.
    m_picture.isOwned = !DeleteFileAndForget(m_picture.file);
    return !m_picture.isOwned;
}

// What a file holds is told by its content, so any name will do.
void TArvIcon::ExtractPicture(TArvDbs& dbs)
{
    DeleteOwnedFile();
    const QString file = MakeTempFileName("tif");
    // Asks by the stored name, as the user may have typed another one since. Without a picture,
    // isExtracted is set all the same, so the database is not asked again.
    const bool hasPicture = dbs.SaveIconToFile(GetStoredKey().at(0).value, file);
    m_picture = {.file = hasPicture ? file : QString(), .isOwned = hasPicture, .isExtracted = true};
}

void TArvIcon::MarkNewPicture()
{
    DeleteOwnedFile();
    m_picture = {.file = {}, .isChanged = true};
}

void TArvIcon::SetPictureFile(const QString& fileName)
{
    if (!fileName.isEmpty() && !SafeFileExists(fileName))
        return;
    MarkNewPicture();
    m_picture.file = fileName;
    // An empty name takes the file away and leaves this false, so the next question about
    // transparency reads the stored picture.
    m_picture.isExtracted = !fileName.isEmpty();
}

bool TArvIcon::StorePicture(TArvDbs& dbs, const QString& fileName)
{
    if (!fileName.isEmpty()) {
        if (!SafeFileExists(fileName))
            return false;
        ImportPictureFile(dbs, fileName);
    }
    // Forgets the local file, so that the picture just imported is read from the database when it
    // is next needed.
    MarkNewPicture();
    return true;
}

void TArvIcon::ImportPictureFile(TArvDbs& dbs, const QString& fileName) const
{
    QStringList reasons;
    if (!dbs.ImportIcon(GetIconName(), fileName, &reasons))
        throw NqException(reasons.isEmpty() ? "!!Icon konnte nicht gespeichert werden."
                                            : reasons.join("\r\n"));
}

// Commas and semicolons stand between the names in a picture field. An old name may keep them.
void TArvIcon::CheckName() const
{
    // A stored "a,b" can be saved again as "a,b", but neither a new icon nor a renamed one may be
    // called "a;c".
    const bool isNew = !IsStored() || GetStoredKey().at(0).value != GetIconName();
    if (isNew && (GetIconName().contains(u',') || GetIconName().contains(u';')))
        throw NqException("!!Der Name einer Grafik darf kein Komma und kein Semikolon enthalten.");
}

void TArvIcon::WriteWithPicture(TArvDbs& dbs, const std::function<void()>& writeRow)
{
    CheckName();
    WriteAsOne(dbs, TArvIcon(), [&] {
        writeRow();
        // After the row, because the picture is imported under the current name, which a rename
        // has only just written.
        if (!PictureFile().isEmpty())
            ImportPictureFile(dbs, PictureFile());
    });
    // Not reached after an exception, so the icon still counts as modified then.
    m_picture.isChanged = false;
}

void TArvIcon::InsertIntoDataBase(TArvDbs& dbs, QStringList* warnings)
{
    WriteWithPicture(dbs, [&] { TArvDatenSatz::InsertIntoDataBase(dbs, warnings); });
}

void TArvIcon::UpdateInDataBase(TArvDbs& dbs, QStringList* warnings)
{
    WriteWithPicture(dbs, [&] { TArvDatenSatz::UpdateInDataBase(dbs, warnings); });
}

bool TArvIcon::HasPictureFile(TArvDbs& dbs)
{
    if (!m_picture.isExtracted)
        ExtractPicture(dbs);
    return SafeFileExists(PictureFile());
}

bool TArvIcon::IsTransparent(TArvDbs& dbs) { return HasPictureFile(dbs) && HasTransparency(PictureFile()); }

bool TArvIcon::CanBeTransparent(TArvDbs& dbs) { return HasPictureFile(dbs) && !IsJpegFile(PictureFile()); }

bool TArvIcon::SetTransparent(TArvDbs& dbs, bool isTransparent)
{
    if (!CanBeTransparent(dbs))
        return false;
    const TPictureTarget target = {GetWritableTempDir(),
                                   ExtractFileNameWithoutExt(MakeGuidTempFileName("png"), true)};
    const QString rewritten = MakeWebPictureTransparent(PictureFile(), target, isTransparent);
    if (rewritten.isEmpty())
        return false;
    // Deletes the old owned file, so it must wait until that has been rewritten. It also resets
    // the ownership, which is why isOwned is set after it.
    SetPictureFile(rewritten);
    m_picture.isOwned = true;
    return true;
}
