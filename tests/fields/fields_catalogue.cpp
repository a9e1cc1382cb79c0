/*
 * Fills a test database with typed fields, icons and an enumeration, and keeps a TVisObject that
 * reads them. The constructor describes the fields, sets up vis and then writes the icons and
 * tokens. SetFieldType ends in vis.Refresh(), whereas AddIcon and AddToken refresh nothing, so a
 * test that adds what vis has already looked for must drop the old state itself.
 */
#include "fields_catalogue.h"

#include <QBuffer>
#include <QPainter>

namespace {

TArvMultiSprache Texts(const QString& german, const QString& french)
{
    TArvMultiSprache texts;
    texts.SetText("DE", german);
    texts.SetText("FR", french);
    return texts;
}

}  // namespace

TFieldsCatalogue::TFieldsCatalogue(int dataVersion) : TTestDatabase(dataVersion)
{
    SetFieldType("U_PRICE", TDataType::Price, TPriceTypeConfig{.priceUseOsSettings = false});
    SetFieldType("U_FLAG", TDataType::Boolean, TBooleanTypeConfig());
    SetFieldType("U_SIGNS", TDataType::Pictures, TPictureTypeConfig());
    SetFieldType("U_STATE", TDataType::Enumeration);
    vis.Setup(config, dbs);

    const QByteArray red = BytesOf(MakePicture({20, 10}, Qt::red, Qt::white), "bmp");
    const QByteArray blue = BytesOf(MakePicture({30, 40}, Qt::blue), "png");
    AddIcon("red", red);
    AddIcon("blue", blue);
    // Older data versions keep the fields and the icons, but get neither the hint nor the tokens.
    if (dataVersion < 40)
        return;
    dbs.WriteMultiLanguageField(ICONS, {{ICONS::I_ICON, "red"}}, ICONS::I_HINT, Texts("Heiß", "Chaud"));
    dbs.InsertRecord(ENUMLINK, MakeRecord({{ENUMLINK::E_FELD, "MAT.U_STATE"}, {ENUMLINK::E_VALUE, "State"}}));
    // The second argument chooses what is shown: "0" the caption, "1" the icon, "2" both.
    AddToken("T", "0", "Lager <10>", "Stock", red);
    AddToken("I", "1", "Lager <9>", "Bloqué", red);
    AddToken("B", "2", "Neu", "Neuf", blue);
    AddToken("X", "1", "Alt", "Vieux");
}

// The type counts only while the field is being added; for an existing field just the settings are
// replaced.
void TFieldsCatalogue::SetFieldType(const QString& field, TDataType type, const TTypeConfig& settings)
{
    TArvDataBaseDescription description = *config.GetDataBaseDescription();
    if (!description.FindField(MAT, field))
        description.AddField(MAT, TArvDataBaseField(field, 11, type));
    description.tables.Find(MAT)->fields.Find(field)->typeConfig = settings;
    config.WriteDataBaseDescription(description);
    vis.Refresh();
}

void TFieldsCatalogue::AddIcon(const QString& key, const QByteArray& data)
{
    dbs.InsertRecord(ICONS, MakeRecord({{ICONS::I_ICON, key}}));
    dbs.WriteBlob(ICONS, {{ICONS::I_ICON, key}}, ICONS::I_DATA, data);
}

void TFieldsCatalogue::AddToken(const QString& token, const QString& showIcon, const QString& german,
                                const QString& french, const QByteArray& icon)
{
    const TArvKey key = {{ENUM::E_NAME, "State"}, {ENUM::E_TOKEN, token}};
    dbs.InsertRecord(ENUM, MakeRecord({key[0], key[1], {ENUM::E_SHOWICON, showIcon}}));
    // Without a German text the French one is not written either.
    if (!german.isEmpty())
        dbs.WriteMultiLanguageField(ENUM, key, ENUM::E_TEXT, Texts(german, french));
    if (!icon.isEmpty())
        dbs.WriteBlob(ENUM, key, ENUM::E_ICONDATA, icon);
}

QImage MakePicture(QSize size, const QColor& color, const QColor& frame)
{
    QImage picture(size,
                   color.alpha() < 255 || frame.alpha() < 255 ? QImage::Format_ARGB32 : QImage::Format_RGB32);
    // The frame fills everything first, then the colour covers all but the outermost pixels: 20 ×
    // 10 leaves an inside of 18 × 8.
    picture.fill(frame.isValid() ? frame : color);
    QPainter(&picture).fillRect(picture.rect().adjusted(1, 1, -1, -1), color);
    return picture;
}

QByteArray BytesOf(const QImage& picture, const char* format)
{
    QBuffer buffer;
    picture.save(&buffer, format);
    return buffer.data();
}
