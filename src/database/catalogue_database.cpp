#include "database/catalogue_database.h"

#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "foundation/text/encodings.h"
#include "foundation/text/translation.h"

TArvDbs::TArvDbs(TArvConfig& config) : TArvDbsNat(config)
{
    m_filter.OnChange = [this] { DoFilterChanged(); };
}

void TArvDbs::DoFilterChanged() const
{
    if (OnFilterChanged)
        OnFilterChanged();
}

bool TArvDbs::CloseDataBase(bool forced)
{
    if (IsConnected() && OnBeforeClose && !OnBeforeClose(forced))
        return false;
    TArvDbsNat::SetConnected(false);
    return true;
}

void TArvDbs::SetConnected(bool open)
{
    if (open)
        TArvDbsNat::SetConnected(true);
    else
        CloseDataBase(false);
}

void TArvDbs::RefuseRowsOfUpdate(const QString& table, const TArvKey& key)
{
    if (IsHeldByUpdate(table, key))
        throw NqException(
            TranslateText("!!Daten, die aus einem Update stammen, können nicht geändert werden."));
}

bool TArvDbs::RecordExistsForRecord(const QString& table, const QStringList& keyNames,
                                    const TArvRecord& record)
{
    return RecordExists(table, record.GetValues(keyNames));
}

bool TArvDbs::HasRecordsBySelect(const QString& table, const TArvKey& key)
{
    return ReadRecordsBySelect(table, key).Count() > 0;
}

QString TArvDbs::ReadBlobAsText(const QString& table, const TArvKey& key, const QString& field,
                                bool alsoUpdate)
{
    return Utf16ToWide(ReadBlob(table, key, field, alsoUpdate).value_or(QByteArray()));
}

bool TArvDbs::WriteBlobFromText(const QString& table, const TArvKey& key, const QString& field,
                                const QString& text, QStringList* warnings)
{
    return WriteBlob(table, key, field, WideToUtf16(text), warnings);
}

bool TArvDbs::SaveBlobToNewFile(const QString& table, const TArvKey& key, const QString& field,
                                const QString& fileName)
{
    ForceDeleteFile(fileName, true);
    return SaveBlobToFile(table, key, field, fileName, true);
}
