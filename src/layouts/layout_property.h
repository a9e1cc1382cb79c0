// TPrintProperty: one named value of a node of a print layout, which the user edits and the configuration
// stores. The classes of values are in layout_values.h and page_values.h.
#pragma once

#include "foundation/text/multi_language_text.h"
#include "foundation/text/translation.h"

#include <QPoint>
#include <memory>
#include <tuple>
#include <typeinfo>

class IArvConfigNat;
class TPrintConfigBaseObject;

enum class TPrintEditStyle
{
    Dialog,   // DoEdit
    Options,  // GetOptionTexts and SetOptionIndex
    Length    // SetIntValue
};

// A property is a member of its node, and enters itself into the node's list:
//     TPrintPropertyFont Font{"Font", this, "!!Schriftart"};
class TPrintProperty
{
public:
    explicit TPrintProperty(const QString& key = {}, TPrintConfigBaseObject* owner = nullptr,
                            const QString& caption = {});
    virtual ~TPrintProperty() = default;
    Q_DISABLE_COPY_MOVE(TPrintProperty)

    const QString Key;
    const QString Caption;
    bool Visible = true;  // in the editor's list
    bool Stored = true;

    TPrintConfigBaseObject* GetOwner() const { return m_owner; }
    virtual void SetOwner(TPrintConfigBaseObject* owner) { m_owner = owner; }  // without entering its list
    virtual bool IsInchSystem() const;

    // A property of another class is never equal, and assigning it changes nothing.
    virtual void Assign(const TPrintProperty& source) = 0;
    virtual bool Equals(const TPrintProperty& other) const = 0;
    std::unique_ptr<TPrintProperty> Clone() const;  // without an owner

    virtual bool IsDefault() const { return false; }  // it need not be stored
    virtual void LoadFromConfig(const IArvConfigNat& config, const QString& path) = 0;
    virtual void SaveToConfig(IArvConfigNat& config, const QString& path) const = 0;

    // Inheritance: after a change, what lies below the owner and still had the old value gets the new one.
    const TPrintProperty* FindParentProperty() const;  // the nearest above with this key and class
    void PropagateToChildren(const TPrintProperty& oldValue) const;
    virtual void TakeOverValue(const TPrintProperty& /*newValue*/, const TPrintProperty& /*oldValue*/) {}

    virtual bool References(const TPrintConfigBaseObject&) const { return false; }
    virtual void ReplaceReference(const TPrintConfigBaseObject&) {}

    // Editing
    virtual TPrintEditStyle GetEditStyle() const { return TPrintEditStyle::Dialog; }
    virtual QString GetDisplayText() const = 0;
    virtual QStringList GetOptionTexts() const { return {}; }
    virtual void SetOptionIndex(int) {}
    virtual void SetIntValue(int) {}
    virtual void SetBoolValue(bool) {}
    virtual bool DoEdit(const QPoint& onScreen);  // by the editor in layout_editors.h; true when confirmed

protected:
    virtual std::unique_ptr<TPrintProperty> CreateEmpty() const = 0;  // of this class, key and caption

private:
    TPrintConfigBaseObject* m_owner;
};

inline bool operator==(const TArvMultiSprache& a, const TArvMultiSprache& b) { return a.IsEqual(b); }

// Copies and compares for a class that names the members which make up its value:
//     static auto ValueOf(auto& p) { return std::tie(p.Active, p.Space); }
template <typename TSelf, typename TBase = TPrintProperty>
class TPrintPropertyOf : public TBase
{
public:
    using TBase::TBase;

    void Assign(const TPrintProperty& source) override
    {
        if (const TSelf* same = Cast(source))
            TSelf::ValueOf(static_cast<TSelf&>(*this)) = TSelf::ValueOf(*same);
    }

    bool Equals(const TPrintProperty& other) const override
    {
        const TSelf* same = Cast(other);
        return same && TSelf::ValueOf(static_cast<const TSelf&>(*this)) == TSelf::ValueOf(*same);
    }

protected:
    static const TSelf* Cast(const TPrintProperty& property) { return dynamic_cast<const TSelf*>(&property); }

    std::unique_ptr<TPrintProperty> CreateEmpty() const override
    {
        return std::make_unique<TSelf>(this->Key, nullptr, this->Caption);
    }
};

// A value that follows the same property of the nodes above: it starts as theirs, and their changes reach it
// as far as it has none of its own. The class calls Inherit in its constructor.
template <typename TSelf, typename TBase = TPrintProperty>
class TPrintInheritedProperty : public TPrintPropertyOf<TSelf, TBase>
{
public:
    using TPrintPropertyOf<TSelf, TBase>::TPrintPropertyOf;

    void TakeOverValue(const TPrintProperty& newValue, const TPrintProperty& oldValue) override
    {
        const TSelf* now = this->Cast(newValue);
        const TSelf* before = this->Cast(oldValue);
        if (!now || !before)
            return;
        const std::unique_ptr<TPrintProperty> own = this->Clone();
        Follow(*now, *before);
        this->PropagateToChildren(*own);
    }

protected:
    void Inherit()
    {
        if (const TPrintProperty* parent = this->FindParentProperty())
            TSelf::ValueOf(static_cast<TSelf&>(*this)) = TSelf::ValueOf(*this->Cast(*parent));
    }

    bool IsInherited() const
    {
        const TPrintProperty* parent = this->FindParentProperty();
        return parent && this->Equals(*parent);
    }

    // The value as a whole, unless the class follows part by part.
    virtual void Follow(const TSelf& now, const TSelf& before)
    {
        if (this->Equals(before))
            TSelf::ValueOf(static_cast<TSelf&>(*this)) = TSelf::ValueOf(now);
    }
};

// The base of the properties whose value is chosen from a list
class TPrintChoiceBase : public TPrintProperty
{
public:
    using TPrintProperty::TPrintProperty;

    bool IsDefault() const override { return GetOptionIndex() == 0; }
    void LoadFromConfig(const IArvConfigNat& config, const QString& path) override;
    void SaveToConfig(IArvConfigNat& config, const QString& path) const override;
    TPrintEditStyle GetEditStyle() const override { return TPrintEditStyle::Options; }
    QString GetDisplayText() const override;
    QStringList GetOptionTexts() const override;
    virtual int GetOptionIndex() const = 0;

protected:
    virtual QStringList OptionNames() const = 0;  // "!!" texts
};

// One value of an enumeration, chosen from a list and stored as its number.
template <typename TSelf, typename TEnum>
class TPrintPropertyChoice : public TPrintPropertyOf<TSelf, TPrintChoiceBase>
{
public:
    using TPrintPropertyOf<TSelf, TPrintChoiceBase>::TPrintPropertyOf;

    TEnum Value = {};
    static auto ValueOf(auto& p) { return std::tie(p.Value); }

    int GetOptionIndex() const override { return int(Value); }
    void SetOptionIndex(int index) override { Value = TEnum(index); }
};

// For properties that are lists. An index without an item changes nothing.
void DeleteListItem(auto& list, int index)
{
    if (index >= 0 && index < std::ssize(list))
        list.erase(list.begin() + index);
}

void ExchangeListItems(auto& list, int a, int b)
{
    if (std::min(a, b) >= 0 && std::max(a, b) < std::ssize(list))
        std::swap(list[size_t(a)], list[size_t(b)]);
}

inline constexpr char noOptionText[] = "   ";  // shown for "none", since an empty line could not be clicked

QString ClassNameOf(const std::type_info& type);  // as it is written in the code
