/*
 * Loads, saves and describes the values that govern pages, bands and printers. Page size, size
 * range, brochure and printer setup keep their parts under child keys, while the page counter
 * packs both of its parts into one text. The choices add only the names of their options, listed
 * in the order of their enumerations. From and To of the size range are indexes into the list of
 * drawing classes, which serves both the test of a drawing and the text shown.
 */
#include "layouts/page_values.h"

#include "foundation/text/numbers.h"
#include "layouts/layout_root.h"
#include "layouts/stored_items.h"

TPrintPropertyPageSize::TPrintPropertyPageSize(const QString& key, TPrintConfigBaseObject* owner,
                                               const QString& caption)
    : TPrintInheritedProperty(key, owner, caption)
{
    // A new page size follows the node above until it gets one of its own; IsDefault is true as
    // long as it does.
    Inherit();
}

void TPrintPropertyPageSize::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    if (!config.KeyExists(path))  // an inherited size is not stored, not even a user-defined one
        return;
    PageSize.SetHeight(config.ReadFloat(ChildKey(path, "Height")));
    PageSize.SetWidth(config.ReadFloat(ChildKey(path, "Width")));
    // Without a stored type the present one stays.
    PageSize.SetType(TPageSizeType(config.ReadInteger(ChildKey(path, "Typ"), int(PageSize.GetType()))));
}

void TPrintPropertyPageSize::SaveToConfig(IArvConfigNat& config, const QString& path) const
{
    config.WriteInteger(ChildKey(path, "Typ"), int(PageSize.GetType()));
    config.WriteFloat(ChildKey(path, "Height"), PageSize.GetHeight());
    config.WriteFloat(ChildKey(path, "Width"), PageSize.GetWidth());
}

QString TPrintPropertyPageSize::GetDisplayText() const
{
    return TranslateText(PageSizeNames().value(int(PageSize.GetType())));
}

const QList<TDrawingSizeClass>& DrawingSizeClasses()
{
    // Layouts store the index, so entries must keep their places. The empty one at 0 has a long
    // side of 0, which Accepts reads as no limit.
    static const QList<TDrawingSizeClass> classes = {{},
                                                     {"DIN A4", 2970},
                                                     {"DIN A3", 4200},
                                                     {"DIN A2", 5940},
                                                     {"DIN A1", 8410},
                                                     {"DIN A0", 11890},
                                                     {"DIN 2A0", 16820},
                                                     {"DIN 4A0", 23780}};
    return classes;
}

bool TPrintPropertyAutoPageSize::Accepts(int longSide) const
{
    // Nine tenths of the length, rounded, are compared with the class. Up to A4, 3300 gives 2970
    // and is accepted, while 3301 gives 2971 and is not. The 64 bits keep the product from
    // overflowing.
    const qint64 reduced = (qint64(longSide) * 9 + 5) / 10;
    // An index outside the list gives an empty class, and so no limit on that side.
    const int above = DrawingSizeClasses().value(From).longSide;
    const int upTo = DrawingSizeClasses().value(To).longSide;
    // The lower limit is excluded and the upper included, so a range up to A3 and one from A3 on
    // never both accept the same drawing.
    return (above == 0 || reduced > above) && (upTo == 0 || reduced <= upTo);
}

void TPrintPropertyAutoPageSize::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    // Tells a layout that stores no range from one that stores 0 and 0. It is not part of ValueOf,
    // so it does not count as a part of the value.
    KeyMissing = !config.KeyExists(path);
    From = config.ReadInteger(ChildKey(path, "From"), From);
    To = config.ReadInteger(ChildKey(path, "To"), To);
}

void TPrintPropertyAutoPageSize::SaveToConfig(IArvConfigNat& config, const QString& path) const
{
    config.WriteInteger(ChildKey(path, "From"), From);
    config.WriteInteger(ChildKey(path, "To"), To);
}

// From 1 and To 2 give "größer als DIN A4 und kleiner gleich DIN A3" before translation. With no
// limit at all the text is empty.
QString TPrintPropertyAutoPageSize::GetDisplayText() const
{
    QString text;
    if (From != 0)
        text += TranslateText("!!größer als") + u' ' + DrawingSizeClasses().value(From).name + u' ';
    if (From != 0 && To != 0)
        text += TranslateText("!!und") + u' ';
    if (To != 0)
        text += TranslateText("!!kleiner gleich") + u' ' + DrawingSizeClasses().value(To).name;
    return text;
}

// The place of a text is the number of its value in TAutoA3, so the two must change together. The
// same holds for the lists of names below.
QStringList TPrintPropertyAutoA3Old::OptionNames() const
{
    return {"!!bei allen Zeichnungen", "!!bei A4 Zeichnungen", "!!bei A3 Zeichnungen"};
}

QStringList TPrintPropertyStkPageType::OptionNames() const
{
    return {"!!normale Seite", "!!Zeichnungsseite", "!!Stücklistenseite",
            "!!Startseite",    "!!Endseite",        "!!Seite mit Zeichnungen und Stücklisten"};
}

// Back pages come before front pages, as in TPrintSides.
QStringList TPrintPropertySatz::OptionNames() const
{
    return {"!!Vorder- und Rückseiten", "!!Rückseiten", "!!Vorderseiten"};
}

QStringList TPrintPropertyPageAtEnd::OptionNames() const
{
    return {"!!Normal", "!!Seite am Ende des Drucks anfügen",
            "!!Seite am Ende des Drucks anfügen und Füllseite einfügen"};
}

QStringList TPrintPropertyBandDataControl::OptionNames() const
{
    return {"!!keine Einschränkungen", "!!Daten anliegen", "!!am Anfang der Liste",
            "!!das Listenende erreicht ist"};
}

void TPrintPropertyBroschuerendruck::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    Active = config.ReadBool(ChildKey(path, "Active"));
    PagesFollows = config.ReadInteger(ChildKey(path, "PagesFollows"));
}

void TPrintPropertyBroschuerendruck::SaveToConfig(IArvConfigNat& config, const QString& path) const
{
    config.WriteBool(ChildKey(path, "Active"), Active);
    config.WriteInteger(ChildKey(path, "PagesFollows"), PagesFollows);
}

QString TPrintPropertyBroschuerendruck::GetDisplayText() const
{
    // The number of following pages is left out here, because NeedsFiller ignores it while the
    // brochure is off.
    if (!Active)
        return TranslateText("!!Nein");
    return TranslateText("!!Ja") + u' ' + TranslateText("!!Folgeseiten") + u':' +
           QString::number(PagesFollows);
}

void TPrintPropertyPageCounter::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    TStoredItems items(config.ReadString(path));
    // Starts from the present value, as a default for a text that has no second item.
    int restart = BoolToInt(Restart);
    // The items are taken one after the other, so the style must be read first, just as
    // SaveToConfig writes it.
    items.ReadEnum(Style);
    items.Read(restart);
    // Any number but 1 means that the counting goes on.
    Restart = restart == 1;
}

void TPrintPropertyPageCounter::SaveToConfig(IArvConfigNat& config, const QString& path) const
{
    // Both parts share one key, parted by a semicolon. The second must be 1 for yes, as loading
    // accepts nothing else.
    config.WriteString(path, QString::number(int(Style)) + u';' + BoolToText(Restart));
}

QString TPrintPropertyPageCounter::GetDisplayText() const
{
    const QString style = TranslateText(GetPageCounterStyleName(Style));
    return Restart ? style + " , " + TranslateText("!!beginnt neu") : style;
}

void TPrintPropertySetup::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    SetupName = config.ReadString(ChildKey(path, "Name"));
    // A missing key gives a single blank, so the data is then not empty in the sense of isEmpty.
    DataB64 = config.ReadString(ChildKey(path, "DataB64"), " ");
}

void TPrintPropertySetup::SaveToConfig(IArvConfigNat& config, const QString& path) const
{
    config.WriteString(ChildKey(path, "Name"), SetupName);
    config.WriteString(ChildKey(path, "DataB64"), DataB64);
}

QStringList TPrintPropertySpecialPrinter::GetOptionTexts() const
{
    const TPrintConfigBase* root = GetOwner() ? GetOwner()->GetRoot() : nullptr;
    // The text for "none" must stay at index 0, which SetOptionIndex turns into an empty value;
    // the layout's printers follow from 1. Without an owner or a root, "none" is the only option.
    return QStringList(QString(noOptionText)) + (root ? root->ListPrinters() : QStringList());
}
