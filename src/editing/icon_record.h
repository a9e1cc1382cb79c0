// TArvIcon: a row of ICONS as it is edited, with its picture, which lies in a file meanwhile.
#pragma once

#include "database/records/editable_record.h"

// A picture that can't be stored is an NqException, and the row is not written either.
class TArvIcon : public TArvDatenSatz
{
public:
    TArvIcon();
    ~TArvIcon() override;

    QString GetIconName() const;
    void SetIconName(const QString& name);
    bool IsKeyValueValid(const QString& field, const QString& value) const
    {
        return AcceptsKeyValue(field, value);
    }
    QStringList GetColumnValues(TArvDbs& dbs, const TStuecklistenFelder& columns) const
    {
        return FillFieldValues(dbs, columns);
    }
    void AssignIcon(const TArvIcon& other);  // with a copy of a file that the other one owns

    const QString& PictureFile() const { return m_picture.file; }  // empty while there is none
    void ExtractPicture(TArvDbs& dbs);
    void MarkNewPicture();
    void SetPictureFile(const QString& fileName);  // stays the caller's; a missing one is ignored
    // At once. False for a missing file; without a name, the stored picture stays.
    bool StorePicture(TArvDbs& dbs, const QString& fileName);
    void ClearPicture(TArvDbs& dbs) { StorePicture(dbs, {}); }
    bool DeleteOwnedFile();

    bool IsTransparent(TArvDbs& dbs);
    bool CanBeTransparent(TArvDbs& dbs);
    bool SetTransparent(TArvDbs& dbs, bool isTransparent);  // false: the picture stays as it is

    void Clear() override;
    void AssignFrom(const TArvDatenSatz& other) override;  // only from another icon
    bool IsModified() const override { return m_picture.isChanged || TArvDatenSatz::IsModified(); }
    bool IsValidLanguage(const QString& language) const override;
    QStringList FillFieldValues(TArvDbs& dbs, const TStuecklistenFelder& columns) const override;
    void InsertIntoDataBase(TArvDbs& dbs, QStringList* warnings = nullptr) override;
    void UpdateInDataBase(TArvDbs& dbs, QStringList* warnings = nullptr) override;

private:
    struct TPicture
    {
        QString file;
        bool isOwned = false;  // a temporary file that goes with the icon
        bool isChanged = false;
        bool isExtracted = false;  // the database need not be asked for it
    };

    bool HasPictureFile(TArvDbs& dbs);
    void ImportPictureFile(TArvDbs& dbs, const QString& fileName) const;
    void CheckName() const;
    void WriteWithPicture(TArvDbs& dbs, const std::function<void()>& writeRow);

    TPicture m_picture;
};
