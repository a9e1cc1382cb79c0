/*
 * Shows enumeration tokens by looking up the field's enumeration, then the token's entry in it,
 * and composing caption and picture as the entry's show mode asks. Names and enumerations come
 * from m_cache, which is filled on demand through Read, even from const methods. Entries are
 * handed out as shared pointers, so they stay valid when the cache is emptied during use. When no
 * entry is found, the text methods fall back to the stored token, while painting and measuring
 * give nothing.
 */
#include "fields/enum_type.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "fields/picture_files.h"
#include "foundation/text/html_text.h"

namespace {

// Tests the picture itself besides the mode, so an entry in Icon mode whose picture could not be
// loaded still shows its caption.
bool ShowsImage(const TEnumEntry& entry) { return entry.showMode != TEnumShowMode::Text && entry.HasImage(); }

// Where the picture is missing, the caption stands in for it.
QString ComposeEntryText(const TEnumEntry& entry, const QString& image, const QString& caption, bool isHtml)
{
    if (!ShowsImage(entry))
        return caption;
    if (entry.showMode == TEnumShowMode::Icon)
        return image;
    return isHtml ? QString(image + "<ind width=\"2\">" + caption + "</ind>")
                  : QString(image + u' ' + caption);
}

QString ComposeHtml(const TEnumEntry& entry, const QString& image, const QString& language)
{
    return ComposeEntryText(entry, image, EncodeHtmlText(entry.texts.GetText(language)), true);
}

}  // namespace

QString TDataTypeEnum::GetEnumName(const QString& table, const QString& field) const
{
    // An empty name here means that the cache knows none, and the database is asked, provided the
    // catalogue has enumerations.
    QString name = m_cache.GetEnumNameOfField(table, field);
    if (name.isEmpty() && IsActive()) {
        Read([&](TArvDbs& database) { name = database.GetEnumNameOfField(JoinTableField(table, field)); });
        m_cache.AddFieldLink(table, field, name);
    }
    return name;
}

std::shared_ptr<const TEnumValue> TDataTypeEnum::GetEnumValue(const QString& enumName) const
{
    if (!IsActive() || enumName.isEmpty())
        return nullptr;
    if (!m_cache.FindEnum(enumName)) {
        // The limit is tested before loading, so the enumeration added next survives for the
        // lookup below, and the cache may exceed the limit by that one. Clearing also drops the
        // field links, whose names are then read again.
        if (m_cache.GetDataSize() > cacheLimit)
            m_cache.Clear();
        Read([&](TArvDbs& database) { m_cache.AddEnum(enumName, LoadEnum(database, enumName)); });
    }
    // Looks again rather than assuming success: if the read added nothing, the result is null.
    return m_cache.FindEnum(enumName);
}

QByteArray TDataTypeEnum::ReadIconData(const QString& enumName, const QString& token) const
{
    QByteArray data;
    Read([&](TArvDbs& database) { data = ReadEnumIconData(database, enumName, token); });
    return data;
}

bool TDataTypeEnum::SaveIconToFile(const QString& enumName, const QString& token,
                                   const QString& fileName) const
{
    return SaveBlob(ENUM, {{ENUM::E_NAME, enumName}, {ENUM::E_TOKEN, token}}, ENUM::E_ICONDATA, fileName);
}

std::shared_ptr<const TEnumValue> TDataTypeEnum::EnumOf(const TFieldValue& value) const
{
    return GetEnumValue(GetEnumName(value.table, value.field));
}

std::shared_ptr<const TEnumEntry> TDataTypeEnum::FindEnumEntry(const TFieldValue& value) const
{
    const auto enumeration = EnumOf(value);
    // Shares ownership of the whole enumeration but points at one entry in it, so the entry lives
    // as long as the caller holds it. For an unknown token the pointer is null and tests as false.
    return {enumeration, enumeration ? enumeration->FindEntry(value.value) : nullptr};
}

TNqBitmap TDataTypeEnum::PaintValue(const TFieldValue& value, TPaintOptions options) const
{
    const auto enumeration = EnumOf(value);
    // An unknown token has index -1, for which PaintToken returns an empty bitmap. Of the options,
    // only thumbnail counts here.
    return enumeration ? enumeration->PaintToken(value.value, options.thumbnail) : TNqBitmap();
}

TNqBitmaps TDataTypeEnum::PaintValues(const TFieldValue& value, bool thumbnail) const
{
    TNqBitmaps bitmaps;
    if (const TNqBitmap bitmap = PaintValue(value, {.thumbnail = thumbnail}); bitmap.HasImage())
        bitmaps.Add(bitmap);
    return bitmaps;
}

QString TDataTypeEnum::GetCellText(const TFieldValue& value, const QString& language, bool) const
{
    const auto entry = FindEnumEntry(value);
    if (!entry)
        return TDataTypePlain::GetCellText(value, language, true);
    // The image element is always built, but ComposeEntryText leaves it out unless the entry shows
    // a picture.
    return WrapInHtml(ComposeHtml(*entry, MakeImageElement(value.ImageSource()), language));
}

QString TDataTypeEnum::GetInlineText(const TFieldValue& value, const QString& language, bool wrap) const
{
    return GetCellText(value, language, wrap);
}

QString TDataTypeEnum::GetExportText(const TFieldValue& value, const QString& language, bool wrap,
                                     TExportFiles& files) const
{
    // Cleared before anything else, so that a value without a picture leaves no files of an
    // earlier call in the list.
    files.needed.clear();
    const auto entry = FindEnumEntry(value);
    QString image;
    if (entry && ShowsImage(*entry)) {
        // The token is escaped because it becomes part of a file name; the source given to Add
        // keeps it as stored.
        const QString name = TImageSource{value.table, value.field, EscapeFileNameUtf8(value.value)}.AsText();
        // The stored bytes are read again because the file extension is derived from them, and the
        // entry holds only the decoded image.
        const QByteArray data = ReadIconData(GetEnumName(value.table, value.field), value.value);
        image = files.Add(name + u'.' + GetPictureStreamExtension(data), value.ImageSource());
    }
    const QString html = entry ? ComposeHtml(*entry, image, language) : QString();
    // The composed text is empty when the token has no entry, or when it shows no picture and its
    // caption is empty. The stored token then appears instead of a blank.
    return WrapInHtml(html.isEmpty() ? EncodeHtmlText(value.value) : html, wrap);
}

QString TDataTypeEnum::GetPrintText(const TFieldValue& value, const QString& language) const
{
    const auto entry = FindEnumEntry(value);
    if (!entry)
        return value.value;
    return ComposeEntryText(*entry, MakePrintImageRef(value.ImageSource()), entry->texts.GetText(language),
                            false);
}

QSize TDataTypeEnum::Measure(const QFont& font, const TFieldValue& value, const QString& language,
                             bool thumbnail) const
{
    const auto entry = FindEnumEntry(value);
    if (!entry)
        return {0, 0};
    // Entries loaded in Text mode hold an empty image of size 0 × 0, so only their caption counts
    // in the sum below.
    const QSize picture = (thumbnail ? entry->thumbnail : entry->image).image.size();
    if (ShowsImage(*entry) && entry->showMode == TEnumShowMode::Icon)
        return picture;
    const QSize caption =
        TDataTypePlain::Measure(font, {.value = entry->texts.GetText(language)}, language, thumbnail);
    // Picture and caption stand side by side: 16 × 16 beside 40 × 14 gives 56 × 16.
    return {picture.width() + caption.width(), std::max(picture.height(), caption.height())};
}
