/*
 * Defines which fields and texts a layout object prints, reads and writes them in the
 * configuration, and builds the string to print. CollectFields hands out pointers to the fields,
 * whose values must be filled in before GetText puts them into a format with placeholders such as
 * %1. Plain text is escaped on that path, because the result is a mixed string in which "#" can
 * introduce a picture. Loading accepts an older form with a single value, while saving writes the
 * newer one. Grouping keeps a field list of its own and stores it below its own key.
 */
#include "layouts/text_data.h"

#include "configuration/built_in_tables.h"
#include "configuration/key_tree.h"
#include "fields/vis_object.h"
#include "foundation/text/field_keys.h"
#include "layouts/data_object.h"
#include "layouts/stored_items.h"
#include "pictures/mixed_string_text.h"

#include <QRegularExpression>

namespace {

// Lists of lines are joined with this when read and split at it when saved, so both must use the
// same one.
constexpr QStringView lineBreak = u"\r\n";

QString ReadLines(const IArvConfigNat& config, const QString& key)
{
    return config.ReadStringList(key).join(lineBreak);
}

// In one pass, so that a "%1" within a value stays. Of "%12", as many digits count as name a value.
QString InsertValues(const QString& format, const QStringList& values)
{
    QString text;
    for (qsizetype at = 0; at < format.size();) {
        const QChar character = format[at++];
        int number = 0;
        // With three values, "%12" gives the first value and then "2"; with twelve it gives the
        // twelfth. "%0" and "%4" name none of the three and stay as they are. The position moves
        // only past digits that were used, so the others are copied as text.
        for (; character == u'%' && at < format.size() && format[at] >= u'0' && format[at] <= u'9'; ++at) {
            const int longer = number * 10 + format[at].digitValue();
            if (longer == 0 || longer > values.size())
                break;
            number = longer;
        }
        if (number > 0)
            text += values[number - 1];
        else
            text += character;
    }
    return text;
}

// The mixed string for the value of a database field. A "#" that names no picture is doubled, also in the
// caption of an enumeration: that of "Screw #8" would take the rest of its line with it.
QString PrintTextOf(const TPrintPropertyTextDataField& field, const TPrintDataObjectBase& data)
{
    const TVisObject& vis = data.GetVisObject();
    const TTableField name = SplitTableField(field.GetTableFieldKey());
    const QString shown =
        vis.GetPrintText(name.table, name.field, field.Value, data.ResolveLanguage(field.Language));
    if (!shown.contains(u'#'))
        return shown;

    // A reference is pairs of hexadecimal digits in capitals between two "#". "#4A2F#" matches,
    // "#8" doesn't. Being static, the expression is built only once.
    static const QRegularExpression reference("#((?:[0-9A-F]{2})+)#");
    QString text;
    qsizetype done = 0;
    for (const QRegularExpressionMatch& match : reference.globalMatch(shown)) {
        // If the shown text differs from the stored value, its references are taken as they are.
        // In an unchanged value, a match counts only if there really is an image for it.
        const bool isOfType = shown != field.Value;
        if (isOfType || vis.PaintPrintReference(match.captured(1)).HasImage()) {
            text +=
                EscapeMixedStringText(shown.sliced(done, match.capturedStart() - done)) + match.captured();
            // This moves on only behind an accepted reference. A rejected one stays in the text
            // that is still to be escaped, and so gets its "#" doubled.
            done = match.capturedEnd();
        }
    }
    return text + EscapeMixedStringText(shown.sliced(done));
}

}  // namespace

bool TPrintPropertyTextDataField::Equals(const TPrintPropertyTextDataField& other) const
{
    // The value filled in for a run is not compared, so two fields with the same definition are
    // equal whatever they hold at the moment.
    return Kind == other.Kind && Name == other.Name && Language == other.Language &&
           HigherLevel == other.HigherLevel;
}

QString TPrintPropertyTextDataField::GetTableFieldKey() const
{
    if (Kind != TTextDataKind::DatabaseField)
        return {};
    // The key is the last two parts of the name, after a final ".V" is taken off: "A.B.V" and
    // "X.A.B" both give "A.B". A name without a dot gives an empty key.
    const QString key = Name.endsWith(u".V") ? Name.chopped(2) : Name;
    const qsizetype dots = key.count(u'.');
    return dots == 0 ? QString() : dots == 1 ? key : key.section(u'.', -2);
}

QString TPrintPropertyTextDataField::GetDisplayText() const
{
    // The brackets tell the kinds apart. A number loaded from the configuration may match no kind,
    // and then the text is empty.
    switch (Kind) {
    case TTextDataKind::DatabaseField:
    case TTextDataKind::PartProperty:
        return u'[' + Name + (Language.isEmpty() ? QString() : " (" + Language + u')') + u']';
    case TTextDataKind::Function:
        return u'{' + GetFieldFunctionCaption(Name) + u'}';
    case TTextDataKind::Variable:
        return u'<' + Name + u'>';
    case TTextDataKind::FixedText:
        return u'\'' + Name + u'\'';
    default:
        return {};
    }
}

void TPrintPropertyTextDataField::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    Name = config.ReadString(ChildKey(path, "Value"));
    Kind = TTextDataKind(config.ReadInteger(ChildKey(path, "ValueTyp")));
    Language = config.ReadString(ChildKey(path, "Sprache"));
    // Assigning the whole rule also puts its other members back to their defaults, so nothing of
    // an earlier one remains when it is inactive.
    HigherLevel = {config.ReadBool(ChildKey(path, "AusRootKnoten"))};
    if (!HigherLevel.Active)
        return;
    const QString rule = ChildKey(path, "UseHigherLevel");
    HigherLevel.Type = THigherLevel(config.ReadInteger(ChildKey(rule, "Type")));
    // The current value, just set to its default, serves when the key is missing.
    HigherLevel.EbenenNo = config.ReadInteger(ChildKey(rule, "EbenenNo"), HigherLevel.EbenenNo);
    HigherLevel.TypeName = config.ReadString(ChildKey(rule, "TypeName"));
}

void TPrintPropertyTextDataField::SaveToConfig(IArvConfigNat& config, const QString& path) const
{
    config.WriteString(ChildKey(path, "Value"), Name);
    config.WriteInteger(ChildKey(path, "ValueTyp"), int(Kind));
    config.WriteString(ChildKey(path, "Sprache"), Language);
    config.WriteBool(ChildKey(path, "AusRootKnoten"), HigherLevel.Active);
    if (!HigherLevel.Active)
        return;
    const QString rule = ChildKey(path, "UseHigherLevel");
    config.WriteInteger(ChildKey(rule, "Type"), int(HigherLevel.Type));
    config.WriteInteger(ChildKey(rule, "EbenenNo"), HigherLevel.EbenenNo);
    config.WriteString(ChildKey(rule, "TypeName"), HigherLevel.TypeName);
}

TPrintFieldListProperty::TPrintFieldListProperty(const QString& key, TPrintConfigBaseObject* owner,
                                                 const QString& caption, const QStringList& tableNames)
    : TPrintProperty(key, owner, caption),
      TableNames(tableNames)
{}

void TPrintFieldListProperty::CollectFields(TPrintFields& fields)
{
    for (TPrintPropertyTextDataField& field : Fields)
        fields.push_back(&field);
}

void TPrintFieldListProperty::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    // Loading replaces the list and doesn't add to it.
    Fields.clear();
    for (const QString& key : ListedKeys(config, ChildKey(path, "Fields")))
        Fields.emplace_back().LoadFromConfig(config, key);
}

void TPrintFieldListProperty::SaveToConfig(IArvConfigNat& config, const QString& path) const
{
    const QString list = ChildKey(path, "Fields");
    // Without this, a list cut from five fields to three would leave the old entries 4 and 5
    // behind, and they would be loaded again. It also removes the rules of fields that no longer
    // have an active one.
    config.DeleteKey(list);
    for (int number = 1; const TPrintPropertyTextDataField& field : Fields)
        field.SaveToConfig(config, NumberedKey(list, number++));
}

QStringList TPrintFieldListProperty::FieldDisplayTexts() const
{
    QStringList texts;
    for (const TPrintPropertyTextDataField& field : Fields)
        texts << field.GetDisplayText();
    return texts;
}

QStringList PartsListTableNames() { return {KATALOG, MAT, INFO, PREISE}; }

void TPrintPropertyTextData::Clear()
{
    // TableNames is left alone, as it belongs to the property and not to its contents.
    Fields.clear();
    Format.clear();
    Formats.Clear();
    ValueType = runLanguage;
}

bool TPrintPropertyTextData::UsesFunction(QStringView name) const
{
    return std::ranges::any_of(Fields, [&](const auto& field) { return field.IsFunction(name); });
}

QString TPrintPropertyTextData::GetText(const QStringList& userLanguages, const QString& language) const
{
    const TPrintDataObjectBase* data = GetOwner() ? GetOwner()->GetDataObject() : nullptr;
    // Only a data object without display texts leaves stored values in the database fields, which
    // PrintTextOf then converts. In the other cases, also without an owner or data object, the
    // value counts as plain text and is escaped.
    const bool hasStoredValues = data && !data->HasDisplayTexts();
    QStringList values;
    // The values keep the order of the fields, because %1 in the format stands for the first.
    for (const TPrintPropertyTextDataField& field : Fields)
        values << (hasStoredValues && field.Kind == TTextDataKind::DatabaseField
                       ? PrintTextOf(field, *data)
                       : EscapeMixedStringText(field.Value));
    return FormatText(values, userLanguages, language);
}

QString TPrintPropertyTextData::FormatText(const QStringList& values, const QStringList& userLanguages,
                                           const QString& language) const
{
    // ValueType counts the user languages from 1: 2 takes the second in the list. A number without
    // an entry, 0 included, falls back to the language passed in.
    const QString format = IsLanguageNeutral()
                               ? Format
                               : Formats.GetText(userLanguages.value(qsizetype(ValueType) - 1, language));
    // Only the format is escaped here, and before the values go in, as the callers pass values
    // that are escaped already. Without a format the values are joined with blanks.
    return format.isEmpty() ? values.join(u' ') : InsertValues(EscapeMixedStringText(format), values);
}

void TPrintPropertyTextData::Assign(const TPrintProperty& source)
{
    TPrintPropertyOf::Assign(source);
    // The table names are taken over only from a property of the same class; for any other, Cast
    // gives null.
    if (const TPrintPropertyTextData* same = Cast(source))
        TableNames = same->TableNames;
}

void TPrintPropertyTextData::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    Clear();
    // A "ValueTyp" directly below the path marks the older form, and -1 stands for its absence.
    // SaveToConfig writes none there, so a saved property is read by the code below.
    if (const int storedKind = config.ReadInteger(ChildKey(path, "ValueTyp"), -1); storedKind != -1)
        return LoadSingleValue(config, path, storedKind);
    Format = ReadLines(config, ChildKey(path, "FormatString"));
    Formats = config.ReadMultiSprache(ChildKey(path, "FormatStringMulti"));
    ValueType = config.ReadInteger(ChildKey(path, "UserLanguage"));
    TPrintFieldListProperty::LoadFromConfig(config, path);
}

// Older layouts have a text or one field, and count the kinds of fields from 1.
void TPrintPropertyTextData::LoadSingleValue(const IArvConfigNat& config, const QString& path, int storedKind)
{
    // The older form has one text for all languages, so FormatText has to use Format and not
    // Formats.
    ValueType = neutral;
    const QString text = ReadLines(config, ChildKey(path, "Value"));
    if (storedKind == 0) {
        Format = text;
        return;
    }
    // A stored 1 to 4 becomes 0 to 3 in the enumeration, so 2 is read as 1. 5 is the exception
    // with a kind of its own, and any other number is taken as a database field.
    const TTextDataKind kind = storedKind == 5                      ? TTextDataKind::PartProperty
                               : storedKind >= 1 && storedKind <= 4 ? TTextDataKind(storedKind - 1)
                                                                    : TTextDataKind::DatabaseField;
    AddField({kind,
              text,
              config.ReadString(ChildKey(path, "Sprache")),
              {config.ReadBool(ChildKey(path, "AusRootKnoten"))}});
}

void TPrintPropertyTextData::SaveToConfig(IArvConfigNat& config, const QString& path) const
{
    config.DeleteKey(path);  // the older form would be read in place of this one
    // Empty formats need no key: the old ones are deleted above, and a missing one is read as
    // empty.
    if (!Format.isEmpty())
        config.WriteStringList(ChildKey(path, "FormatString"), Format.split(lineBreak.toString()));
    if (!Formats.IsEmpty())
        config.WriteMultiSprache(ChildKey(path, "FormatStringMulti"), Formats);
    config.WriteInteger(ChildKey(path, "UserLanguage"), ValueType);
    TPrintFieldListProperty::SaveToConfig(config, path);
}

QString TPrintPropertyTextData::GetDisplayText() const
{
    QStringList values = FieldDisplayTexts();
    // The display texts are escaped like values, so that a "#" in a field's name is still there
    // after ExtractMixedStringText. Line breaks and tabs then become blanks, which keeps the
    // result on one line.
    std::ranges::transform(values, values.begin(), EscapeMixedStringText);
    return ExtractMixedStringText(FormatText(values, {}, CurrentLanguage()))
        .replace(lineBreak.toString(), " ")
        .replace(u'\t', u' ');
}

void TPrintPropertySort::Assign(const TPrintProperty& source)
{
    TPrintPropertyOf::Assign(source);
    if (const TPrintPropertySort* same = Cast(source))
        TableNames = same->TableNames;
}

TPrintPropertyGrouping::TPrintPropertyGrouping(const QString& key, TPrintConfigBaseObject* owner,
                                               const QString& caption)
    : TPrintPropertyOf(key, owner, caption)
{
    // The inner list is a property with an owner of its own. It has to be set here and again in
    // SetOwner, or the list would keep the old one.
    Fields.SetOwner(owner);
    Fields.TableNames = PartsListTableNames();
}

void TPrintPropertyGrouping::Reset()
{
    // A fresh object supplies the defaults, so they are stated in one place only. It is given the
    // present table names first, so that assigning it doesn't lose them.
    TPrintPropertyGrouping initial;
    initial.Fields.TableNames = Fields.TableNames;
    Assign(initial);
}

void TPrintPropertyGrouping::SetOwner(TPrintConfigBaseObject* owner)
{
    TPrintProperty::SetOwner(owner);
    Fields.SetOwner(owner);
}

bool TPrintPropertyGrouping::Equals(const TPrintProperty& other) const
{
    const TPrintPropertyGrouping* same = Cast(other);
    if (!same || Enabled != same->Enabled)
        return false;
    // Settings that have no effect don't count: a maximum of 3 equals one of 5 while the limit is
    // off. Likewise, two groupings that are both disabled are equal whatever else they hold.
    const bool hasSameLimit =
        LimitNumValues == same->LimitNumValues &&
        (!LimitNumValues || (MaxNumValues == same->MaxNumValues && PlaceHolder == same->PlaceHolder));
    return !Enabled || (Fields.Equals(same->Fields) && Separator == same->Separator && hasSameLimit);
}

void TPrintPropertyGrouping::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    // After the reset each member holds its default, which is passed on below as the value for a
    // missing key.
    Reset();
    Enabled = config.ReadBool(ChildKey(path, "Enabled"), Enabled);
    Separator = config.ReadString(ChildKey(path, "Separator"), Separator);
    // The separator is stored in quotes, which come off here. An empty one is stored as two quotes
    // and becomes empty again, while a single quote without others around it is kept as the
    // separator itself.
    if (Separator.size() > 1) {
        if (Separator.startsWith(u'"'))
            Separator.remove(0, 1);
        if (Separator.endsWith(u'"'))
            Separator.chop(1);
    }
    LimitNumValues = config.ReadBool(ChildKey(path, "LimitNumValues"), LimitNumValues);
    MaxNumValues = config.ReadInteger(ChildKey(path, "MaxNumValues"), MaxNumValues);
    PlaceHolder = config.ReadString(ChildKey(path, "PlaceHolder"), PlaceHolder);
    Fields.LoadFromConfig(config, ChildKey(path, Fields.Key));
}

void TPrintPropertyGrouping::SaveToConfig(IArvConfigNat& config, const QString& path) const
{
    // All settings are written even when grouping is disabled, so they are still there when it is
    // switched on again.
    config.WriteBool(ChildKey(path, "Enabled"), Enabled);
    config.WriteString(ChildKey(path, "Separator"), u'"' + Separator + u'"');  // or it would lose its blanks
    config.WriteBool(ChildKey(path, "LimitNumValues"), LimitNumValues);
    config.WriteInteger(ChildKey(path, "MaxNumValues"), MaxNumValues);
    config.WriteString(ChildKey(path, "PlaceHolder"), PlaceHolder);
    Fields.SaveToConfig(config, ChildKey(path, Fields.Key));
}

QString TPrintPropertyGrouping::GetDisplayText() const
{
    return Enabled ? TranslateText("!!Ja") + u' ' + Fields.GetDisplayText() : TranslateText("!!Nein");
}
