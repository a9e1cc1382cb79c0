/*
 * Shows the properties that all selected nodes share as rows of a parameter list and writes the
 * user's changes back to these nodes. CommonProperties picks and sorts the rows, RowOf makes their
 * markup, and ShownValue supplies the value. An edit comes back with the row's key, which
 * FindProperty looks up in the first node; that node's property stands for the others. Clicks and
 * entries both lead through Change, which copies the new value to the remaining nodes and emits
 * OnChange.
 */
#include "layout_editors/property_list.h"

#include "foundation/text/html_text.h"
#include "foundation/text/numbers.h"
#include "foundation/text/translation.h"
#include "interface/edits/float_spin_edit.h"
#include "interface/edits/parameter_list.h"
#include "interface/forms/form_building.h"
#include "layout_editors/property_dialog.h"
#include "layouts/layout_node.h"

namespace {

QString CaptionOf(const TPrintProperty& property)
{
    return property.Caption.isEmpty() ? property.Key : TranslateText(property.Caption);
}

QString RowOf(const TPrintProperty& property)
{
    const bool isLength = property.GetEditStyle() == TPrintEditStyle::Length;
    // The value's place is a link whose target is the key. For a length the quote after the key is
    // closed early to add a class: a key Width gives href="Width" class="SPIN", and the tail
    // common to both cases closes whichever quote is still open.
    const QString link = "<u><a href=\"" + property.Key + (isLength ? QString("\" class=\"SPIN") : QString());
    const QString unit = isLength ? u' ' + GetMassSystemName(UnitOf(property)) : QString();
    return EncodeHtmlText(CaptionOf(property)) + ": " + link + "\">?</a></u>" + unit;
}

}  // namespace

TPrintPropertyForm::TPrintPropertyForm(QWidget* parent) : TArvForm(MainForm())
{
    if (parent)
        setParent(parent);
}

TFormPrintObjectProperties::TFormPrintObjectProperties(QWidget* parent)
    : TPrintPropertyForm(parent),
      m_list(Named("ParameterList", new TNqParamListBoxEx))
{
    SetCaption("FormEigenschaften");
    MakeTightLayout<QVBoxLayout>(this)->addWidget(m_list);
    // The callbacks look the property up by its key each time instead of keeping a pointer, so
    // they follow SetPrintObjects to other nodes.
    m_list->OnParamPrepare = [this](int, const QString& key, QString& value) {
        if (const TPrintProperty* property = FindProperty(key))
            value = property->GetDisplayText();
    };
    m_list->OnParamClick = [this](int row, const QString& key, QString& value) {
        ParameterListParamClick(row, key, value);
    };
    m_list->OnParamList = [this](int, const QString& key) {
        const TPrintProperty* property = FindProperty(key);
        return property && property->GetEditStyle() == TPrintEditStyle::Options ? property->GetOptionTexts()
                                                                                : QStringList();
    };
    connect(m_list, &TNqParamListBoxEx::OnInitEdit, this,
            [](const QString&, const QString&, const QString&, QWidget* editor) {
                if (auto* number = qobject_cast<TNqFloatSpinEdit*>(editor))
                    number->setRange(-10000, 10000);  // what is below 0 is stored as 0
            });
    connect(m_list, &TNqParamListBoxEx::OnParamSelect, this,
            [this](int, const QString& key, const QString& value) { ParameterListParamSelect(key, value); });
}

void TFormPrintObjectProperties::SetPrintObjects(const QList<TPrintConfigBaseObject*>& nodes)
{
    m_nodes = nodes;
    RebuildList();
}

QList<TPrintProperty*> TFormPrintObjectProperties::CommonProperties() const
{
    QList<TPrintProperty*> properties;
    for (int i = 0; !m_nodes.isEmpty() && i < m_nodes.first()->GetPropertyCount(); ++i) {
        TPrintProperty& property = m_nodes.first()->GetProperty(i);
        // The first node is tested too, so a property hidden there is left out. The type must
        // match exactly, since Change later assigns one node's property to another's.
        const bool isCommon = std::ranges::all_of(m_nodes, [&](const TPrintConfigBaseObject* node) {
            const TPrintProperty* own = node->FindProperty(property.Key);
            return own && own->Visible && typeid(*own) == typeid(property);
        });
        if (isCommon)
            properties += &property;
    }
    std::ranges::stable_sort(properties, [](const TPrintProperty* a, const TPrintProperty* b) {
        return QString::localeAwareCompare(CaptionOf(*a), CaptionOf(*b)) < 0;
    });
    return properties;
}

TPrintProperty* TFormPrintObjectProperties::FindProperty(const QString& key) const
{
    return m_nodes.isEmpty() ? nullptr : m_nodes.first()->FindProperty(key);
}

QString TFormPrintObjectProperties::ShownValue(const TPrintProperty& property) const
{
    // The result of FindProperty is used unchecked: the property must be one that CommonProperties
    // found, so that each node has its own.
    const bool isAlike = std::ranges::all_of(m_nodes, [&](const TPrintConfigBaseObject* node) {
        return node->FindProperty(property.Key)->Equals(property);
    });
    return isAlike ? property.GetDisplayText() : TranslateText("!!verschiedene Werte");
}

void TFormPrintObjectProperties::RebuildList()
{
    m_list->clear();
    for (const TPrintProperty* property : CommonProperties()) {
        m_list->addItem(RowOf(*property));
        m_list->SetParamValue(m_list->count() - 1, property->Key, ShownValue(*property));
    }
}

void TFormPrintObjectProperties::ParameterListParamClick(int row, const QString& key, QString& value)
{
    TPrintProperty* property = FindProperty(key);
    if (!property || property->GetEditStyle() != TPrintEditStyle::Dialog)
        return;
    const QPoint below = m_list->ItemRect(row).bottomLeft() + QPoint(40, 0);
    Change(*property, [&] { return property->DoEdit(below); });
    // Set also when DoEdit reports no change, where it gives the present value again.
    value = ShownValue(*property);
}

void TFormPrintObjectProperties::ParameterListParamSelect(const QString& key, const QString& value)
{
    TPrintProperty* property = FindProperty(key);
    if (!property)
        return;
    Change(*property, [&] {
        if (property->GetEditStyle() == TPrintEditStyle::Options) {
            // indexOf gives -1 for a text that is not among the options; the lambda then returns
            // false and Change leaves the other nodes alone.
            const int index = int(property->GetOptionTexts().indexOf(value));
            if (index >= 0)
                property->SetOptionIndex(index);
            return index >= 0;
        }
        const std::optional<double> number = TryTextToFloatWithDot(value);
        if (number)
            property->SetIntValue(std::max(0, RoundToNearest(FromDisplayUnit(UnitOf(*property), *number))));
        return number.has_value();
    });
    // Written even when the entry was refused, so that the row goes back to the stored value
    // instead of keeping a text that is no number.
    m_list->SetParamValueByName(key, ShownValue(*property));
}

// Each node hands its change on to what lies below it and had the node's old value.
void TFormPrintObjectProperties::Change(TPrintProperty& property, const std::function<bool()>& change)
{
    // The copy has to be taken before the change runs, as the old value is gone afterwards.
    const std::unique_ptr<TPrintProperty> before = property.Clone();
    if (!change())
        return;
    property.PropagateToChildren(*before);
    for (const TPrintConfigBaseObject* node : std::as_const(m_nodes)) {
        TPrintProperty* other = node->FindProperty(property.Key);
        if (other == &property)
            continue;
        // The nodes may have differed before, so each needs a copy of its own old value: when 5
        // and 8 both become 6, what lies below the second node is matched against 8, not 5.
        const std::unique_ptr<TPrintProperty> otherBefore = other->Clone();
        other->Assign(property);
        other->PropagateToChildren(*otherBefore);
    }
    DoChange();
}
