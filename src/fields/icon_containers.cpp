/*
 * Keeps pictures in a vector of entries and hands out their places as indexes. AddPicture looks
 * for the name first and reads the picture only when it isn't there; the image list also draws it
 * onto a canvas of its own size before it is stored. An index holds until RemoveFileEntries or
 * Clear is called, and has to be asked for again after that.
 */
#include "fields/icon_containers.h"

#include "fields/picture_files.h"
#include "foundation/files/file_tools.h"
#include "interface/style/named_pictures.h"

#include <QPainter>

int TIconContainer::IndexOfName(const QString& name) const
{
    const auto entry = std::ranges::find(m_entries, name, &TEntry::name);
    return entry == m_entries.end() ? -1 : int(entry - m_entries.begin());
}

void TIconContainer::RemoveFileEntries()
{
    // Named pictures stay, and so does the greatest width, even when the picture that had it goes.
    std::erase_if(m_entries, [](const TEntry& entry) { return entry.isFile; });
}

std::optional<TIconContainer::TEntry> TIconContainer::Load(const QString& name)
{
    // A file that can't be read becomes an entry without an image, so it isn't tried again at each
    // call. An unknown name gives no entry.
    const TEntry entry = {name, SafeFileExists(name), LoadFileOrNamedPicture(name)};
    return entry.isFile || entry.bitmap.HasImage() ? std::optional(entry) : std::nullopt;
}

int TIconContainer::Add(const TEntry& entry)
{
    m_entries.push_back(entry);
    m_maxWidth = std::max(m_maxWidth, entry.bitmap.image.deviceIndependentSize().toSize().width());
    return Count() - 1;
}

// The pointer leads into the vector, so it holds only until entries are added or removed.
const TIconContainer::TEntry* TIconContainer::GetEntry(int index) const
{
    return index >= 0 && index < Count() ? &m_entries[size_t(index)] : nullptr;
}

int TIconContainerBmpList::AddPicture(const QString& name)
{
    if (const int index = IndexOfName(name); index >= 0)
        return index;
    const std::optional<TEntry> entry = Load(name);
    return entry ? Add(*entry) : -1;
}

void TIconContainerBmpList::AddPictures(const QStringList& names)
{
    for (const QString& name : names)
        AddPicture(name);
}

const TNqBitmap* TIconContainerBmpList::GetBitmap(int index) const
{
    const TEntry* entry = GetEntry(index);
    return entry ? &entry->bitmap : nullptr;
}

TNqBitmap TIconContainerBmpList::DrawPicture(const QString& name, bool transparent)
{
    const TNqBitmap* stored = GetBitmap(AddPicture(name));
    TNqBitmap bitmap = stored ? *stored : TNqBitmap();
    // Only this copy changes; the picture in the list keeps its own setting.
    SetTransparent(bitmap, transparent);
    return bitmap;
}

QIcon TIconContainerBmpList::PictureToGraphic(const QString& name, bool transparent)
{
    const TEntry* entry = GetEntry(AddPicture(name));
    if (!entry || !entry->bitmap.HasImage())
        return {};
    // The named picture itself follows the palette, and is sharp at every size.
    return entry->isFile ? QIcon(ToPixmap(DrawPicture(name, transparent))) : GetNamedPicture(name);
}

void TIconContainerImgList::Reset(QSize size)
{
    Clear();
    m_size = size;
}

int TIconContainerImgList::AddPicture(const QString& name, bool transparent)
{
    // A stored picture comes back as it was first added, whatever transparent says now.
    if (const int index = IndexOfName(name); index >= 0)
        return index;
    std::optional<TEntry> entry = Load(name);
    if (!entry)
        return -1;
    SetTransparent(entry->bitmap, transparent);
    const QImage picture = entry->bitmap.ShownImage();
    const QSizeF size = picture.deviceIndependentSize();
    // With a size of 16 x 16, a picture of 20 x 20 is refused, but one of 20 x 12 is taken and
    // loses 4 columns at its right.
    if (size.width() > m_size.width() && size.height() > m_size.height())
        return -1;

    QImage image(m_size * picture.devicePixelRatio(), QImage::Format_ARGB32_Premultiplied);
    image.setDevicePixelRatio(picture.devicePixelRatio());
    // A new QImage holds arbitrary pixels, which would show beside a smaller picture.
    image.fill(Qt::transparent);
    QPainter(&image).drawImage(0, 0, picture);
    entry->bitmap.image = image;
    entry->bitmap.transparent = false;
    return Add(*entry);
}

void TIconContainerImgList::AddPictures(const QStringList& names)
{
    for (const QString& name : names)
        AddPicture(name, true);
}

QPixmap TIconContainerImgList::GetImage(int index) const
{
    const TEntry* entry = GetEntry(index);
    return entry ? ToPixmap(entry->bitmap) : QPixmap();
}

TIconInfo::TIcon::TIcon(const QString& pictureName)
    : name(pictureName),
      isTransparent(HasTransparentPixels(GetNamedGraphic(pictureName).toImage()))
{}
