// Stores for the icons of rows and nodes, which read each picture once. A name is that of a file or, when
// there is no such file, that of a named picture.
#pragma once

#include "pictures/bitmaps.h"

#include <QIcon>

class TIconContainer
{
public:
    int Count() const { return int(m_entries.size()); }
    int IndexOfName(const QString& name) const;  // -1 when absent
    int MaxWidth() const { return m_maxWidth; }  // of all that were added since Clear

    void RemoveFileEntries();  // so that they are read again; the others move up
    void Clear() { *this = {}; }

protected:
    struct TEntry
    {
        QString name;
        bool isFile;
        TNqBitmap bitmap;  // without an image for a damaged file
    };

    static std::optional<TEntry> Load(const QString& name);
    int Add(const TEntry& entry);
    const TEntry* GetEntry(int index) const;

private:
    std::vector<TEntry> m_entries;
    int m_maxWidth = 0;
};

// TIconContainerBmpList: pictures of any size.
class TIconContainerBmpList : public TIconContainer
{
public:
    int AddPicture(const QString& name);  // its index; -1 when there is none of that name
    void AddPictures(const QStringList& names);
    const TNqBitmap* GetBitmap(int index) const;  // none outside the list

    // Reads the picture when the list doesn't have it yet. Empty when there is none of that name.
    TNqBitmap DrawPicture(const QString& name, bool transparent);
    QIcon PictureToGraphic(const QString& name, bool transparent);
};

// TIconContainerImgList: pictures of one size. Smaller ones stand at its top left.
class TIconContainerImgList : public TIconContainer
{
public:
    void Reset(QSize size);  // and empties the list

    // The picture's index; -1 for an unknown name, and for a picture that is both too wide and too high.
    int AddPicture(const QString& name, bool transparent);
    void AddPictures(const QStringList& names);
    QPixmap GetImage(int index) const;  // null outside the list

private:
    QSize m_size = {16, 16};
};

// TIconInfo: the icons for assemblies, parts and documents, as they are at the moment.
struct TIconInfo
{
    struct TIcon
    {
        explicit TIcon(const QString& pictureName);

        QString name;
        bool isTransparent;
    };

    TIcon assembly = TIcon("ImgBaugruppeUser");
    TIcon part = TIcon("ImgBauteilUser");
    TIcon document = TIcon("ImgDoku");
};

struct TIconInfos : std::vector<TIconInfo>
{
    TIconInfo& Add() { return emplace_back(); }
};
