/*
 * Shows the icons whose keys a field value holds, as bitmaps or as HTML, export and print texts.
 * KeysOf splits and orders the value for the methods that handle several icons, so these agree on
 * the order. Bitmaps come through GetPicture, which reads a missing one from the database into
 * m_cache and afterwards answers from there. The texts carry only keys or file names, and the
 * export reads the blob just to find its extension.
 */
#include "fields/picture_type.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "fields/picture_files.h"
#include "foundation/text/html_text.h"

namespace {

TArvKey RowOf(const QString& key) { return {{ICONS::I_ICON, key}}; }

QByteArray ReadIconData(TArvDbs& database, const QString& key)
{
    return database.ReadBlob(ICONS, RowOf(key), ICONS::I_DATA, true).value_or(QByteArray());
}

TNqBitmap LoadIcon(TArvDbs& database, const QString& key)
{
    TNqBitmap icon = LoadPictureBytes(ReadIconData(database, key));
    // The name is set even without an image, because the cache stores by it. A key without a
    // picture is thus remembered too and not read from the database again and again.
    icon.name = key;
    const std::optional<TArvRecord> row =
        icon.HasImage() ? database.ReadRecord(ICONS, RowOf(key)) : std::nullopt;
    if (const QString hint = row ? row->GetValue(ICONS::I_HINT) : QString(); !hint.isEmpty())
        icon.texts = database.LoadTexts(JoinTableField(ICONS, ICONS::I_HINT), hint);
    return icon;
}

// In the order in which they are shown.
QStringList KeysOf(const TFieldValue& value)
{
    QStringList keys = TDataTypePlain::SplitValues(value.value);
    // Empty parts would otherwise be looked up as icons with an empty key.
    keys.removeAll(QString());
    const auto* settings = std::get_if<TPictureTypeConfig>(&value.settings);
    if (!settings || !settings->useConfigOrder || keys.size() < 2)
        return keys;
    return settings->SortByConfig(keys).value_or(keys);
}

}  // namespace

TNqBitmap TPictureElements::LoadBitmap(const QString& name, bool thumbnail) const
{
    const auto element = m_elements.find(name);
    if (element == m_elements.end())
        return {};
    return thumbnail ? element->thumbnail : element->picture;
}

void TPictureElements::StoreBitmap(const TNqBitmap& bitmap)
{
    // Removing the old entry first keeps its bytes from being counted twice in m_dataSize.
    // Thumbnails are not counted.
    DeleteByName(bitmap.name);
    m_elements.insert(bitmap.name, {bitmap, MakeThumbnail(bitmap)});
    m_dataSize += bitmap.image.sizeInBytes();
}

void TPictureElements::DeleteByName(const QString& name)
{
    // For an unknown name, take returns a default element whose image has 0 bytes, so the total
    // stays right.
    m_dataSize -= m_elements.take(name).picture.image.sizeInBytes();
}

TNqBitmap TDataTypePicture::GetPicture(const QString& key, TPaintOptions options) const
{
    if (!m_cache.Contains(key)) {
        // Tested before the new picture is stored, so the total may pass the limit by that last
        // picture. The whole cache is then emptied at the next miss.
        if (m_cache.GetDataSize() > cacheLimit)
            m_cache.Clear();
        Read([&](TArvDbs& database) { m_cache.StoreBitmap(LoadIcon(database, key)); });
    }
    TNqBitmap picture = m_cache.LoadBitmap(key, options.thumbnail);
    // Only pictures from BMP data can have their background put back; for others the option
    // changes nothing.
    if (options.transparent || !picture.bmpSource)
        return picture;
    picture = m_cache.LoadBitmap(key, false);  // the kept thumbnail has lost its background
    // The flag has to go before the thumbnail is made, as resizing would turn the colour into
    // alpha for good. The picture is a copy, so the cached one keeps its flag.
    picture.transparent = false;
    return options.thumbnail ? MakeThumbnail(picture) : picture;
}

bool TDataTypePicture::SaveIconToFile(const QString& key, const QString& fileName) const
{
    return SaveBlob(ICONS, RowOf(key), ICONS::I_DATA, fileName);
}

TNqBitmap TDataTypePicture::PaintValue(const TFieldValue& value, TPaintOptions options) const
{
    return GetPicture(value.value, options);
}

TNqBitmaps TDataTypePicture::PaintValues(const TFieldValue& value, bool thumbnail) const
{
    TNqBitmaps bitmaps;
    for (const QString& key : KeysOf(value))
        bitmaps.Add(GetPicture(key, {.thumbnail = thumbnail}));
    return bitmaps;
}

QString TDataTypePicture::GetCellText(const TFieldValue& value, const QString&, bool wrap) const
{
    QString html;
    for (const QString& key : KeysOf(value))
        html += MakeImageElement(key);
    return WrapInHtml(html, wrap);
}

QString TDataTypePicture::GetInlineText(const TFieldValue& value, const QString& language, bool) const
{
    // The wrap flag of the caller is ignored: inline texts are always wrapped.
    return GetCellText(value, language, true);
}

QString TDataTypePicture::GetExportText(const TFieldValue& value, const QString&, bool wrap,
                                        TExportFiles& files) const
{
    // The list is meant for this one text, so the files of an earlier value must not stay in it.
    files.needed.clear();
    QString html;
    for (const QString& key : KeysOf(value)) {
        QString extension;
        Read([&](TArvDbs& database) { extension = GetPictureStreamExtension(ReadIconData(database, key)); });
        // The extension comes from the blob's content; with less than four bytes of data the key
        // alone becomes the name.
        html += files.Add(extension.isEmpty() ? key : QString(key + u'.' + extension), key);
    }
    return WrapInHtml(html, wrap);
}

QString TDataTypePicture::GetPrintText(const TFieldValue& value, const QString&) const
{
    QString text;
    for (const QString& key : KeysOf(value))
        text += MakePrintImageRef(key);
    return text;
}

QSize TDataTypePicture::Measure(const QFont&, const TFieldValue& value, const QString&, bool thumbnail) const
{
    QSize size(0, 0);
    for (const QString& key : KeysOf(value)) {
        const TNqBitmap picture = GetPicture(key, {.thumbnail = thumbnail});
        // Widths add up without gaps and the tallest picture sets the height: 16 × 16 and 24 × 20
        // give 40 × 20.
        size = {size.width() + picture.Width(), std::max(size.height(), picture.Height())};
    }
    return size;
}
