/*
 * Compares, stores and describes the settings that tie parts list rows to drawings and order the
 * table of contents. Comparisons look only at what takes effect, while loading and saving handle
 * every value, so a choice that is switched off survives in the configuration. The sort order
 * nested in the contents property shares its owner, and its entries lie one level below in the
 * configuration.
 */
#include "layouts/catalogue_values.h"

#include "configuration/key_tree.h"

bool TUseImageIndexValue::operator==(const TUseImageIndexValue& other) const
{
    if (Enabled != other.Enabled)
        return false;
    // Two values that are switched off are equal whatever else they hold. When both are on, the
    // field counts only if the matching uses it: "A.X" and "A.Y" differ for BySheetIndex but not
    // for AsPartsList.
    return !Enabled || (Typ == other.Typ && (Typ == TSheetMatching::AsPartsList || Field == other.Field));
}

void TPrintPropertyUseImageIndex::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    Value.Enabled = config.ReadBool(ChildKey(path, "Enabled"));
    Value.Typ = TSheetMatching(config.ReadInteger(ChildKey(path, "Typ")));
    Value.Field = config.ReadString(ChildKey(path, "Field"));
}

void TPrintPropertyUseImageIndex::SaveToConfig(IArvConfigNat& config, const QString& path) const
{
    config.WriteBool(ChildKey(path, "Enabled"), Value.Enabled);
    // Saved as a number, so reordering the enumerators of TSheetMatching would change the meaning
    // of stored layouts.
    config.WriteInteger(ChildKey(path, "Typ"), int(Value.Typ));
    config.WriteString(ChildKey(path, "Field"), Value.Field);
}

QString TPrintPropertyUseImageIndex::GetDisplayText() const
{
    return Value.Enabled ? TranslateText("!!wird verwendet") : TranslateText("!!wird nicht verwendet");
}

QStringList TPrintPropertyStkSortTyp::OptionNames() const
{
    // The captions stand in the order of TSheetOrder: in sequence first, then repeated.
    return {"!!Bilder und Stückliste der Reihe nach",
            "!!Zeichnungen und Stückliste bei mehreren Blättern wiederholen"};
}

TPrintPropertySortInhalt::TPrintPropertySortInhalt(const QString& key, TPrintConfigBaseObject* owner,
                                                   const QString& caption)
    : TPrintPropertyOf(key, owner, caption)
{
    // The nested sort property is a member built without an owner, so it has to be given one here.
    // Its choice of tables is set to those of the parts list.
    SortObject.SetOwner(owner);
    SortObject.TableNames = PartsListTableNames();
}

void TPrintPropertySortInhalt::Clear()
{
    // With this flag set the property counts as default again, whatever the other values are.
    SameAsBaugruppe = true;
    SortWithStruct = true;
    SortObject.Clear();
}

void TPrintPropertySortInhalt::SetOwner(TPrintConfigBaseObject* owner)
{
    TPrintProperty::SetOwner(owner);
    // The nested property must move along, or it would keep pointing to the former owner.
    SortObject.SetOwner(owner);
}

bool TPrintPropertySortInhalt::Equals(const TPrintProperty& other) const
{
    const TPrintPropertySortInhalt* same = Cast(other);
    // Cast gives null for a property of another type, which is never equal.
    if (!same || SameAsBaugruppe != same->SameAsBaugruppe)
        return false;
    // If both follow the assemblies, their own orders have no effect and are not compared.
    return SameAsBaugruppe || (SortWithStruct == same->SortWithStruct && SortObject.Equals(same->SortObject));
}

void TPrintPropertySortInhalt::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    // Both flags fall back to true, so a configuration without these entries loads as the default
    // order.
    SameAsBaugruppe = config.ReadBool(ChildKey(path, "SameAsBaugruppe"), true);
    SortWithStruct = config.ReadBool(ChildKey(path, "SortWithStruct"), true);
    SortObject.LoadFromConfig(config, ChildKey(path, SortObject.Key));
}

void TPrintPropertySortInhalt::SaveToConfig(IArvConfigNat& config, const QString& path) const
{
    config.WriteBool(ChildKey(path, "SameAsBaugruppe"), SameAsBaugruppe);
    config.WriteBool(ChildKey(path, "SortWithStruct"), SortWithStruct);
    // Written even when the order follows the assemblies, so the user's own order is still there
    // after switching back.
    SortObject.SaveToConfig(config, ChildKey(path, SortObject.Key));
}

QString TPrintPropertySortInhalt::GetDisplayText() const
{
    if (SameAsBaugruppe)
        return TranslateText("!!Wie Baugruppen");
    // The word in brackets tells whether sorting stays within each assembly: the text of the order
    // is followed by the translated yes or no.
    const QString withStructure = SortWithStruct ? TranslateText("!!Ja") : TranslateText("!!Nein");
    return SortObject.GetDisplayText() + " (" + withStructure + u')';
}
