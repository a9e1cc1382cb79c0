#include "layouts/layout_property.h"

#include "configuration/key_tree.h"
#include "layouts/layout_editors.h"
#include "layouts/layout_node.h"

#include <cxxabi.h>

TPrintProperty::TPrintProperty(const QString& key, TPrintConfigBaseObject* owner, const QString& caption)
    : Key(key),
      Caption(caption),
      m_owner(owner)
{
    if (owner)
        owner->m_properties.push_back(this);
}

bool TPrintProperty::IsInchSystem() const { return m_owner && m_owner->IsInchSystem(); }

std::unique_ptr<TPrintProperty> TPrintProperty::Clone() const
{
    std::unique_ptr<TPrintProperty> copy = CreateEmpty();
    copy->Visible = Visible;
    copy->Assign(*this);
    return copy;
}

const TPrintProperty* TPrintProperty::FindParentProperty() const
{
    for (const TPrintConfigBaseObject* node = m_owner ? m_owner->GetOwner() : nullptr; node;
         node = node->GetOwner()) {
        const TPrintProperty* property = node->FindProperty(Key);
        if (property && typeid(*property) == typeid(*this))
            return property;
    }
    return nullptr;
}

void TPrintProperty::PropagateToChildren(const TPrintProperty& oldValue) const
{
    if (!m_owner)
        return;
    for (TPrintConfigBaseObject* child : m_owner->Children())
        child->PassValueDown(*this, oldValue);
}

bool TPrintProperty::DoEdit(const QPoint& onScreen) { return RunPropertyEditor(*this, onScreen); }

void TPrintChoiceBase::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    SetOptionIndex(config.ReadInteger(path, GetOptionIndex()));
}

void TPrintChoiceBase::SaveToConfig(IArvConfigNat& config, const QString& path) const
{
    config.WriteInteger(path, GetOptionIndex());
}

QString TPrintChoiceBase::GetDisplayText() const
{
    return GetOptionTexts().value(GetOptionIndex(), noOptionText);
}

QStringList TPrintChoiceBase::GetOptionTexts() const
{
    QStringList texts = OptionNames();
    for (QString& text : texts)
        text = TranslateText(text);
    return texts;
}

QString ClassNameOf(const std::type_info& type)
{
    const std::unique_ptr<char, decltype(&std::free)> name(
        abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr), std::free);
    return QString::fromLatin1(name.get()).section("::", -1);
}
