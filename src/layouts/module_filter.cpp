/*
 * Turns the list of filter rules into stored keys and back, and into the short text that stands
 * for it. One table of names and member pointers drives loading, saving and the marks of the text,
 * so a switch added there takes part in all three. The rules lie under numbered keys below
 * "Typen", in the order of the list.
 */
#include "layouts/module_filter.h"

#include "configuration/key_tree.h"
#include "layouts/stored_items.h"

namespace {

using TRule = TPrintPropertyModuleFilterListElement;

// In the order in which a rule's text marks them
const std::pair<QString, bool TRule::*> switches[] = {
    {"HideModule", &TRule::HideModule},
    {"ShowInDirectory", &TRule::ShowInDirectory},
    {"ShowInDirectoryIfValidChilds", &TRule::ShowInDirectoryIfValidChilds},
    {"UseSubModulesForPageNo", &TRule::UseSubModulesForPageNo},
    {"HideChilds", &TRule::HideChilds}};

}  // namespace

// A rule of type X with the switches as they begin gives the caption, "(X)" and then " | | |x|x":
// the last two of the five are on.
QString TPrintPropertyModuleFilterListElement::GetDisplayText() const
{
    const QStringList captions = {"!!Stücklistentyp", "!!ohne Zeichnungen", "!!ohne Stücklisteneinträge"};
    // The captions stand in the order of TModuleFilterFunction. The number is loaded unchecked, so
    // value() is used: outside 0 to 2 it gives an empty text, where at() would fail.
    QString text = TranslateText(captions.value(int(FilterFunction)));
    if (FilterFunction == TModuleFilterFunction::OfType)
        text += " (" + Value + u')';
    QStringList marks;
    for (const auto& [name, isOn] : switches)
        marks << QChar(this->*isOn ? u'x' : u' ');
    return text + u' ' + marks.join(u'|');
}

void TPrintPropertyModuleFilterList::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    Elements.clear();
    for (const QString& key : ListedKeys(config, ChildKey(path, "Typen"))) {
        TElement& rule = Elements.emplace_back();
        rule.FilterFunction = TModuleFilterFunction(config.ReadInteger(ChildKey(key, "FilterFunction")));
        rule.Value = config.ReadString(ChildKey(key, "Value"));
        // A switch without a key keeps what the new rule began with.
        for (const auto& [name, isOn] : switches)
            rule.*isOn = config.ReadBool(ChildKey(key, name), rule.*isOn);
    }
}

void TPrintPropertyModuleFilterList::SaveToConfig(IArvConfigNat& config, const QString& path) const
{
    const QString list = ChildKey(path, "Typen");
    // Without this, saving one rule over three would leave the other two keys in place, to be
    // found at the next loading.
    config.DeleteKey(list);
    for (int number = 0; const TElement& rule : Elements) {
        const QString key = NumberedKey(list, number++);
        config.WriteInteger(ChildKey(key, "FilterFunction"), int(rule.FilterFunction));
        config.WriteString(ChildKey(key, "Value"), rule.Value);
        for (const auto& [name, isOn] : switches)
            config.WriteBool(ChildKey(key, name), rule.*isOn);
    }
}

QString TPrintPropertyModuleFilterList::GetDisplayText() const
{
    QStringList texts;
    for (const TElement& rule : Elements)
        texts << rule.GetDisplayText();
    return texts.join("; ");
}
