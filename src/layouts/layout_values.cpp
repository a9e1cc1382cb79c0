/*
 * Loads, saves, compares and describes the values that make up a print layout. Each kind of value
 * turns itself into configuration entries under a path and back, so its LoadFromConfig and
 * SaveToConfig have to agree on keys, order of items and numbers of enum values. Compound values
 * are mostly one text with semicolons, read item by item from the front. The display texts convert
 * lengths to centimetres or inches, while the stored numbers stay in the layout's own unit. Font
 * and offset also have Follow, which carries a change over to those parts that had not been set
 * differently.
 */
#include "layouts/layout_values.h"

#include "foundation/containers/string_lists.h"
#include "foundation/text/numbers.h"
#include "foundation/text/text.h"
#include "interface/forms/message_dialogs.h"
#include "interface/style/application.h"
#include "interface/style/desktop.h"
#include "layouts/stored_colors.h"
#include "layouts/stored_items.h"

namespace {

TMassSystem UnitOf(const TPrintProperty& property)
{
    return property.IsInchSystem() ? TMassSystem::Inch : TMassSystem::Centimetre;
}

QString ShownNumber(double value) { return FormatFloatFixed(u'g', 0, 15, value); }

// The label is a "!!" text that ends with its colon, or else gets one.
QString ShownLength(const TPrintProperty& property, const QString& label, double length)
{
    // The colon is looked for in the untranslated label, so a translation must keep the colon that
    // its label has: "x" becomes "x: ", whereas "!!Vorderseite X:" only gets a space.
    const TMassSystem unit = UnitOf(property);
    return TranslateText(label) + (label.endsWith(u':') ? QString(" ") : QString(": ")) +
           ShownNumber(ToDisplayUnit(unit, length)) + u' ' + GetMassSystemName(unit);
}

// Takes over a change unless the own value already differed. With 10 before and 12 now, an own 10
// becomes 12 and an own 8 stays 8. Equality is the only test, so a value that was set by hand to
// the same 10 follows as well.
template <typename T>
void FollowPart(T& own, const T& now, const T& before)
{
    if (own == before)
        own = now;
}

// Compares the resulting colours and not their names, since two different stored names can mean
// the same colour.
bool IsSameColor(const TConfigFont& a, const TConfigFont& b)
{
    return ColorFromStoredName(a.color) == ColorFromStoredName(b.color);
}

bool IsFontInstalled(const QString& family)
{
    // Built at the first call and kept until the program ends, so a font that is installed
    // meanwhile is not found before the next start.
    static const QSet<QString> installed = [] {
        QSet<QString> names;
        // "Helvetica [Cronyx]" is entered as "HELVETICA". Both sides are put in upper case, which
        // makes the search ignore case.
        for (const QString& name : ListFontFamilies())
            names.insert(WideUpperCase(name.section(" [", 0, 0)));  // without the maker, who may follow
        return names;
    }();
    return installed.contains(WideUpperCase(family));
}

// Serves both directions: 0 is left or top, 1 the middle, 2 right or bottom. Any other number
// counts as 0.
TMixedStringAlign AlignOfThird(int third)
{
    return third == 1   ? TMixedStringAlign::Centre
           : third == 2 ? TMixedStringAlign::End
                        : TMixedStringAlign::Start;
}

}  // namespace

QString GetPrintFontName() { return GetUnicodeFontName(); }

void TPrintPropertyString::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    // The present value is passed as the fallback for a missing entry, so what the constructor or
    // an earlier load has set can remain.
    Value = config.ReadString(path, Value);
}

void TPrintPropertyString::SaveToConfig(IArvConfigNat& config, const QString& path) const
{
    config.WriteString(path, Value);
}

bool TPrintPropertyString::DoEdit(const QPoint&)
{
    const std::optional<QString> text = ShowInputDialog("!!Ändern des Wertes", TranslateText(Caption), Value);
    // A cancelled dialog gives no text: the value stays and the result is false. An empty text
    // that was confirmed does replace the value.
    Value = text.value_or(Value);
    return text.has_value();
}

TPrintPropertyBool::TPrintPropertyBool(const QString& key, TPrintConfigBaseObject* owner,
                                       const QString& caption, bool defaultValue)
    : TPrintPropertyOf(key, owner, caption),
      Value(defaultValue),
      DefaultValue(defaultValue)
{}

void TPrintPropertyBool::Assign(const TPrintProperty& source)
{
    // A source of another class changes nothing.
    if (const TPrintPropertyBool* same = Cast(source)) {
        Value = same->Value;
        DefaultValue = same->DefaultValue;
    }
}

void TPrintPropertyBool::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    // Falls back on DefaultValue and not on the present Value, so loading again into a used
    // property does not keep its old state.
    Value = config.ReadBool(path, DefaultValue);
}

void TPrintPropertyBool::SaveToConfig(IArvConfigNat& config, const QString& path) const
{
    config.WriteBool(path, Value);
}

QStringList TPrintPropertyBool::GetOptionTexts() const
{
    return {TranslateText("!!Nein"), TranslateText("!!Ja")};
}

void TPrintPropertyBool::SetOptionIndex(int index)
{
    // The index is that of GetOptionTexts, no before yes. Other numbers, such as -1 for no choice,
    // are ignored.
    if (index == 0 || index == 1)
        Value = index == 1;
}

TPrintPropertyBoolWithParent::TPrintPropertyBoolWithParent(const QString& key, TPrintConfigBaseObject* owner,
                                                           const QString& caption)
    : TPrintInheritedProperty(key, owner, caption)
{
    Inherit();
}

TPrintPropertyInteger::TPrintPropertyInteger(const QString& key, TPrintConfigBaseObject* owner,
                                             const QString& caption, int value)
    : TPrintPropertyOf(key, owner, caption),
      Value(value)
{}

void TPrintPropertyInteger::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    Value = config.ReadInteger(path, Value);
}

void TPrintPropertyInteger::SaveToConfig(IArvConfigNat& config, const QString& path) const
{
    config.WriteInteger(path, Value);
}

QString TPrintPropertyInteger::GetDisplayText() const
{
    // The number is treated as a length: it is shown in the user's unit but stored as it is.
    return ShownNumber(ToDisplayUnit(UnitOf(*this), Value));
}

void TPrintPropertyMassSystem::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    SetOptionIndex(config.ReadInteger(path));
}

TPrintPropertyFont::TPrintPropertyFont(const QString& key, TPrintConfigBaseObject* owner,
                                       const QString& caption)
    : TPrintInheritedProperty(key, owner, caption)
{
    // Name and colour are set before Inherit is called, so that they are in place when it runs.
    // The call belongs in this body, because the members of this class do not exist yet while the
    // base constructor runs.
    Font.name = GetPrintFontName();
    Font.color = "clWindowText";
    Inherit();
}

TConfigFont TPrintPropertyFont::PrintFont() const
{
    // Only the copy gets the substitute. The property keeps the name of the missing font, so the
    // layout is saved unchanged and prints with the right font where that is installed.
    TConfigFont font = Font;
    if (!IsFontInstalled(font.name))
        font.name = "Arial";
    return font;
}

bool TPrintPropertyFont::Equals(const TPrintProperty& other) const
{
    // The character set is not compared; the colour is left to IsSameColor, because its text may
    // differ for the same colour. A property of another class is never equal.
    const auto compared = [](const TPrintPropertyFont& p) {
        return std::tie(p.Font.name, p.Font.pitch, p.Font.size, p.Font.style, p.RowHeight);
    };
    const TPrintPropertyFont* same = Cast(other);
    return same && compared(*this) == compared(*same) && IsSameColor(Font, same->Font);
}

void TPrintPropertyFont::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    Font = config.ReadFont(path, Font);
    if (Font.name.startsWith(u'@'))  // the family's variant for vertical writing
        Font.name.remove(0, 1);
    // The row height is no part of the font entry and has a key of its own below it.
    RowHeight = config.ReadFloat(ChildKey(path, "RowHeight"), RowHeight);
}

void TPrintPropertyFont::SaveToConfig(IArvConfigNat& config, const QString& path) const
{
    config.WriteFont(path, Font);
    config.WriteFloat(ChildKey(path, "RowHeight"), RowHeight);
}

QString TPrintPropertyFont::GetDisplayText() const
{
    QStringList styles;
    const QStringList names = FontStyleNames();
    // Bit n of the style stands for the name at index n, so a style of 5 joins the names 0 and 2
    // with a plus sign. The shift binds tighter than the "&", which is why the condition needs no
    // brackets.
    for (int bit = 0; bit < names.size(); ++bit)
        if (Font.style & 1 << bit)
            styles << TranslateText(names[bit]);
    const QString text = Font.name + "  " + QString::number(Font.size) + "  " +
                         (styles.isEmpty() ? TranslateText("!!Normal") : styles.join(u'+'));
    // A row height of 1 is the normal case and is left out of the text.
    return RowHeight == 1 ? text : text + " (" + ShownNumber(RowHeight) + u')';
}

void TPrintPropertyFont::Follow(const TPrintPropertyFont& now, const TPrintPropertyFont& before)
{
    // The character set belongs to the family, so the two change together or not at all.
    if (Font.name == before.Font.name) {
        Font.name = now.Font.name;
        Font.charSet = now.Font.charSet;
    }
    if (IsSameColor(Font, before.Font))
        Font.color = now.Font.color;
    FollowPart(Font.pitch, now.Font.pitch, before.Font.pitch);
    FollowPart(Font.size, now.Font.size, before.Font.size);
    FollowPart(Font.style, now.Font.style, before.Font.style);
    FollowPart(RowHeight, now.RowHeight, before.RowHeight);
}

void TPrintPropertyColor::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    const QStringList items = SplitString(config.ReadString(path), ",");
    // An entry with fewer than two items leaves both fields as they were.
    if (items.size() < 2)
        return;
    Transparent = TextToBool(items[0]);
    // The transparency has been taken over by now, even if the colour is no number and the old one
    // stays.
    if (IsIntegerText(items[1]))
        Color = items[1].toInt();
}

void TPrintPropertyColor::SaveToConfig(IArvConfigNat& config, const QString& path) const
{
    config.WriteString(path, BoolToText(Transparent) + u',' + QString::number(Color));
}

QString TPrintPropertyColor::GetDisplayText() const
{
    // The colour number is still saved for a transparent value, but it is not shown.
    if (Transparent)
        return TranslateText("!!Transparent");
    const QColor color = ColorFromStored(Color);
    return TranslateText("!!Farbe:") +
           QString(" R:%1 G:%2 B:%3").arg(color.red()).arg(color.green()).arg(color.blue());
}

QString TPrintPropertyFlagOption::FlagText() const
{
    // The rotation is in tenths of a degree: 900 gives "ROT 900" here, "[ROT 900]" in GetFlagText
    // and 90° in the display text. Without a rotation all three are empty.
    return GetRotation() == 0 ? QString() : "ROT " + QString::number(GetRotation());
}

QString TPrintPropertyFlagOption::GetFlagText() const
{
    return GetRotation() == 0 ? QString() : u'[' + FlagText() + u']';
}

void TPrintPropertyFlagOption::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    // Only a text with exactly one item is accepted; with any other count the value stays as it
    // was.
    if (TStoredItems items(config.ReadString(path)); items.Count() == 1)
        items.Read(Value);
}

void TPrintPropertyFlagOption::SaveToConfig(IArvConfigNat& config, const QString& path) const
{
    config.WriteString(path, QString::number(Value) + u';');
}

QString TPrintPropertyFlagOption::GetDisplayText() const
{
    return GetRotation() == 0 ? QString()
                              : TranslateText("!!Drehung") + QString(" %1°").arg(GetRotation() / 10);
}

void TPrintPropertyFillChar::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    // A fresh object supplies the fallbacks, so a missing key gives the initial value and not what
    // an earlier load left in this object.
    const TPrintPropertyFillChar initial;
    Active = config.ReadBool(ChildKey(path, "Active"), initial.Active);
    FillChar = config.ReadString(ChildKey(path, "Zeichen"), initial.FillChar);
    Space = config.ReadFloat(ChildKey(path, "Space"), initial.Space);
}

void TPrintPropertyFillChar::SaveToConfig(IArvConfigNat& config, const QString& path) const
{
    config.WriteBool(ChildKey(path, "Active"), Active);
    config.WriteString(ChildKey(path, "Zeichen"), FillChar);
    config.WriteFloat(ChildKey(path, "Space"), Space);
}

QString TPrintPropertyFillChar::GetDisplayText() const
{
    return Active ? TranslateText("!!eingeschaltet") : TranslateText("!!ausgeschaltet");
}

void TPrintPropertyPosition::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    TPrintPosition& p = Position;
    // Clears what an earlier load has set, except allowsAutoHeight: that is not stored and so must
    // be carried over. The right side is complete before it is assigned, which lets it read the
    // old value.
    p = {.width = 0, .height = 0, .maxHeight = 0, .allowsAutoHeight = p.allowsAutoHeight};
    TStoredItems items(config.ReadString(path));
    // The order of the items is that of SaveToConfig: x, y, width, height, anchor, automatic
    // height, greatest height, least height.
    for (double* length : {&p.x, &p.y, &p.width, &p.height})
        items.Read(*length);
    items.ReadEnum(p.anchor);
    // After a damaged item the rest of the text is not interpreted.
    if (!items.IsIntact())
        return;
    // Where automatic height is not allowed, its item is not even read. That does no harm to the
    // order, because nothing after it is read then either.
    p.autoHeight = p.allowsAutoHeight && TextToBool(items.ReadText());
    // Without automatic height the greatest height is the height itself. For a height of 3 and a
    // stored greatest height of 8, the result is 3 when it is off and 8 when it is on.
    p.maxHeight = p.height;
    if (p.autoHeight) {
        items.Read(p.maxHeight);
        items.Read(p.minHeight);
    }
}

void TPrintPropertyPosition::SaveToConfig(IArvConfigNat& config, const QString& path) const
{
    const TPrintPosition& p = Position;
    // All eight items are written, even when automatic height is off and loading will pass over
    // the last two.
    const QStringList items = {StoredLength(p.x),
                               StoredLength(p.y),
                               StoredLength(p.width),
                               StoredLength(p.height),
                               QString::number(int(p.anchor)),
                               BoolToText(p.autoHeight),
                               StoredLength(p.maxHeight),
                               StoredLength(p.minHeight)};
    config.WriteString(path, items.join(u';'));
}

QString TPrintPropertyPosition::GetDisplayText() const
{
    // Anchors 1 to 4 name a side, so 3 gives index 2, "!!Links". Anchor 0 gives index -1, for
    // which value() returns an empty string, and the position is described by its lengths instead.
    const QString side =
        QStringList{"!!Oben", "!!Unten", "!!Links", "!!Rechts"}.value(int(Position.anchor) - 1);
    if (!side.isEmpty())
        return TranslateText(side);
    return QStringList{ShownLength(*this, "x", Position.x), ShownLength(*this, "y", Position.y),
                       ShownLength(*this, "!!Breite", Position.width),
                       ShownLength(*this, "!!Höhe", Position.height)}
        .join(u' ');
}

TPrintPropertyOffset::TPrintPropertyOffset(const QString& key, TPrintConfigBaseObject* owner,
                                           const QString& caption)
    : TPrintInheritedProperty(key, owner, caption)
{
    Inherit();
}

void TPrintPropertyOffset::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    Offset = {};
    TStoredItems items(config.ReadString(path));
    // The back page comes first in the stored text, although the display text begins with the
    // front page. Another order here would swap the margins of stored layouts.
    for (double* length : {&Offset.backX, &Offset.backY, &Offset.frontX, &Offset.frontY})
        items.Read(*length);
}

void TPrintPropertyOffset::SaveToConfig(IArvConfigNat& config, const QString& path) const
{
    const QStringList items = {StoredLength(Offset.backX), StoredLength(Offset.backY),
                               StoredLength(Offset.frontX), StoredLength(Offset.frontY)};
    config.WriteString(path, items.join(u';'));
}

QString TPrintPropertyOffset::GetDisplayText() const
{
    return QStringList{ShownLength(*this, "!!Vorderseite X:", Offset.frontX),
                       ShownLength(*this, "!!Vorderseite Y:", Offset.frontY),
                       ShownLength(*this, "!!Rückseite X:", Offset.backX),
                       ShownLength(*this, "!!Rückseite Y:", Offset.backY)}
        .join(u' ');
}

void TPrintPropertyOffset::Follow(const TPrintPropertyOffset& now, const TPrintPropertyOffset& before)
{
    // Each of the four lengths follows by itself: one that was set differently does not hold back
    // the other three.
    for (const auto part :
         {&TPrintOffset::backX, &TPrintOffset::backY, &TPrintOffset::frontX, &TPrintOffset::frontY})
        FollowPart(Offset.*part, now.Offset.*part, before.Offset.*part);
}

// The alignments are numbered row by row in a grid of three by three. Number 5 has 5 % 3 = 2, the
// end of the line, and 5 / 3 = 1, the middle of the height. Its number is also what is stored, so
// the order of the enum has to stay.
TMixedStringAlign TPrintPropertyAlign::GetHorzAlign() const { return AlignOfThird(int(Align) % 3); }

TMixedStringAlign TPrintPropertyAlign::GetVertAlign() const { return AlignOfThird(int(Align) / 3); }

bool TPrintPropertyAlign::HasMargins() const
{
    // One margin above zero is enough; if all are zero or negative, Inner returns the rectangle
    // unchanged.
    return std::max({Margins.left(), Margins.top(), Margins.right(), Margins.bottom()}) > 0;
}

QRectF TPrintPropertyAlign::Inner(const QRectF& rect) const
{
    // The margins are rounded to whole numbers before they are taken off, so 2.4 takes off 2.
    return HasMargins() ? rect.marginsRemoved(Margins.toMargins()) : rect;
}

void TPrintPropertyAlign::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    TStoredItems items(config.ReadString(path));
    items.ReadEnum(Align);
    // Starts from zeros, so nothing of the earlier margins is left. The order is left, top, right,
    // bottom, as in SaveToConfig.
    std::array<double, 4> margins = {};
    for (double& margin : margins)
        items.Read(margin);
    Margins = {margins[0], margins[1], margins[2], margins[3]};
}

void TPrintPropertyAlign::SaveToConfig(IArvConfigNat& config, const QString& path) const
{
    QStringList items = {QString::number(int(Align))};
    for (const double margin : {Margins.left(), Margins.top(), Margins.right(), Margins.bottom()})
        items << StoredLength(margin);
    config.WriteString(path, items.join(u';'));
}

QString TPrintPropertyAlign::GetDisplayText() const
{
    const QStringList margins = {
        ShownLength(*this, "!!L", Margins.left()), ShownLength(*this, "!!O", Margins.top()),
        ShownLength(*this, "!!R", Margins.right()), ShownLength(*this, "!!U", Margins.bottom())};
    return TranslateText(GetAlignmentName(Align)) + " + " + TranslateText("!!Rand: ") + margins.join(u' ');
}

void TPrintPropertyFrame::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    Frame.Clear();
    TStoredItems items(config.ReadString(path));
    items.ReadEnum(Frame.kind);
    // Each side takes two items, the switch and the width, and both are read even for a side that
    // is off; otherwise the following items would shift.
    for (TPrintFrame::TSide& side : Frame.sides) {
        side.isOn = items.ReadText() == "1";
        items.Read(side.width);
    }
    // Older layouts have no common width.
    Frame.lineWidth = Frame.kind == TPrintFrameKind::AllSides ? Frame.sides[TPrintFrame::Left].width : 1;
    items.Read(Frame.lineWidth);
    // Comes last, since it needs the kind, the sides and the common width.
    Frame.ApplyKind();
}

void TPrintPropertyFrame::SaveToConfig(IArvConfigNat& config, const QString& path) const
{
    // ApplyKind changes the frame, and saving must not, so it works on a copy. The sides that are
    // written then agree with the kind.
    TPrintFrame frame = Frame;
    frame.ApplyKind();
    QStringList items = {QString::number(int(frame.kind))};
    for (const TPrintFrame::TSide& side : frame.sides)
        items << BoolToText(side.isOn) << QString::number(side.width);
    items << QString::number(frame.lineWidth);
    config.WriteString(path, items.join(u';'));
}

QString TPrintPropertyFrame::GetDisplayText() const
{
    return TranslateText(
        QStringList{"!!kein Rahmen", "!!mit Rahmen", "!!Benutzerdefiniert"}.value(int(Frame.kind)));
}

void TPrintPropertyGraphic::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    const bool olderVariable = config.ReadBool(ChildKey(path, "Steuerdatei"));
    // The older switch only supplies the fallback for a layout without "SourceTyp". The source is
    // stored as a number, so the values of TGraphicSource must keep theirs.
    SourceTyp = TGraphicSource(config.ReadInteger(ChildKey(path, "SourceTyp"), BoolToInt(olderVariable)));
    // FileName has three meanings, by source: a file, a variable or the value for a plugin. For
    // the main drawing nothing more is read, and FileName keeps what it had.
    if (SourceTyp == TGraphicSource::File)
        LoadFiles(config, path);
    else if (SourceTyp == TGraphicSource::Variable)
        FileName = config.ReadString(ChildKey(path, "File"));
    else if (SourceTyp == TGraphicSource::Plugin)
        FileName = config.ReadString(ChildKey(path, "ApiValue"));
}

void TPrintPropertyGraphic::SaveToConfig(IArvConfigNat& config, const QString& path) const
{
    if (SourceTyp == TGraphicSource::File)
        SaveFiles(config, path);
    else if (SourceTyp == TGraphicSource::Variable)
        config.WriteString(ChildKey(path, "File"), FileName);
    else if (SourceTyp == TGraphicSource::Plugin)
        config.WriteString(ChildKey(path, "ApiValue"), FileName);
    config.WriteInteger(ChildKey(path, "SourceTyp"), int(SourceTyp));
}

QString TPrintPropertyGraphic::GetDisplayText() const
{
    if (SourceTyp == TGraphicSource::MainDrawing)
        return TranslateText("!!Zeichnung der Hauptbaugruppe");
    // Only a file can depend on the language; then the file of the current language is shown, with
    // that language in brackets before it.
    if (SourceTyp != TGraphicSource::File || IsLanguageNeutral())
        return FileName;
    return u'(' + CurrentLanguage() + ") " + Files.GetText(CurrentLanguage());
}

void TPrintPropertyGraphic::LoadFiles(const IArvConfigNat& config, const QString& path)
{
    UserLanguage = config.ReadInteger(ChildKey(path, "UserLanguage"));
    if (IsLanguageNeutral()) {
        // Older layouts have the file at the path itself; it is used when there is no "File" below
        // it.
        const QString olderFile = config.ReadPath(path);
        FileName = config.ReadPath(ChildKey(path, "File"), olderFile);
        return;
    }
    // Languages from an earlier load would otherwise remain beside the ones read now.
    Files.Clear();
    const QString filesKey = ChildKey(path, "Files");
    for (const QString& language : config.ReadSubKeyNames(filesKey))
        Files.SetText(language, config.ReadPath(ChildKey(filesKey, language)));
}

void TPrintPropertyGraphic::SaveFiles(IArvConfigNat& config, const QString& path) const
{
    config.WriteInteger(ChildKey(path, "UserLanguage"), UserLanguage);
    if (IsLanguageNeutral()) {
        config.WritePath(ChildKey(path, "File"), FileName);
        return;
    }
    const QString filesKey = ChildKey(path, "Files");
    // LoadFiles takes each key found here for a language, so one that was removed since the last
    // save would come back if its key stayed.
    config.ClearSubKeys(filesKey);
    for (const QString& language : Files.GetLanguages())
        config.WritePath(ChildKey(filesKey, language), Files.GetText(language));
}
