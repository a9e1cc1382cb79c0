/*
 * Carries the tree of which every layout consists: each node owns its children, points back to its
 * owner and knows its properties by key. Orders such as PrepareData travel down to the children,
 * while questions about the data object, engine, configuration or origin climb until a class that
 * overrides them answers. Loading and cloning create nodes through the class registry, then fill
 * in the properties, then the children. A deletion is announced from the top, so that every node
 * can drop what refers to the removed one.
 */
#include "layouts/layout_node.h"

#include "configuration/key_tree.h"
#include "foundation/system/errors.h"
#include "foundation/system/message_pump.h"
#include "layouts/data_object.h"
#include "layouts/layout_classes.h"
#include "layouts/layout_root.h"

namespace {

// Large enough to clip nothing, for nodes that set no bounds of their own.
const QRectF anywhere(-1e12, -1e12, 2e12, 2e12);

}  // namespace

void TPrintDataState::Add(bool isAtStart, bool isDone)
{
    state = std::max(state, isDone ? Exhausted : Remaining);
    // The end of the list needs every part to be done, while a single part at its start is enough
    // for the start. One finished and one unfinished part thus give no list end.
    listEnd = listEnd && isDone;
    listStart = listStart || isAtStart;
}

TPrintConfigBaseObject& TPrintConfigBaseObject::Adopt(std::unique_ptr<TPrintConfigBaseObject> child)
{
    // Owner and place in the tree must agree, since the questions that climb follow the owner. The
    // node is destroyed when this throws.
    if (child->m_owner != this)
        throw std::logic_error("the node was made for another owner");
    return *m_children.emplace_back(std::move(child));
}

int TPrintConfigBaseObject::GetChildIndex(const TPrintConfigBaseObject& node) const
{
    const auto found =
        std::ranges::find_if(m_children, [&](const auto& child) { return child.get() == &node; });
    return found == m_children.end() ? -1 : int(found - m_children.begin());
}

void TPrintConfigBaseObject::SwapChildren(int a, int b) { ExchangeListItems(m_children, a, b); }

void TPrintConfigBaseObject::MoveChild(int from, int to)
{
    // Swapping neighbours step by step keeps the order of the others: moving A from 0 to 2 in A,
    // B, C gives B, C, A.
    for (const int step = from < to ? 1 : -1; from != to; from += step)
        SwapChildren(from, from + step);
}

void TPrintConfigBaseObject::DeleteChild(int index)
{
    TPrintConfigBaseObject& child = GetChild(index);
    // Descendants go first and one by one, so that each gets its own ObjectRemoved; references may
    // point at any of them.
    while (child.GetChildCount() > 0)
        child.DeleteChild(child.GetChildCount() - 1);
    // The node leaves the list but lives until the end of the function, so those told of its
    // removal can still compare it with their references.
    const std::unique_ptr<TPrintConfigBaseObject> removed = std::move(m_children[size_t(index)]);
    m_children.erase(m_children.begin() + index);

    TPrintConfigBaseObject* top = this;
    while (top->m_owner)
        top = top->m_owner;
    top->ObjectRemoved(*removed);
}

TPrintConfigBase* TPrintConfigBaseObject::GetRoot() { return FindSelfOrAncestor<TPrintConfigBase>(); }

TPrintProperty* TPrintConfigBaseObject::FindProperty(const QString& key) const
{
    const auto found = std::ranges::find(m_properties, key, &TPrintProperty::Key);
    return found == m_properties.end() ? nullptr : *found;
}

void TPrintConfigBaseObject::CopyPropertiesFrom(const TPrintConfigBaseObject& source)
{
    // Source and target may be of different classes: what only one of them has is left alone.
    for (const TPrintProperty* property : source.m_properties)
        if (TPrintProperty* own = FindProperty(property->Key))
            own->Assign(*property);
}

void TPrintConfigBaseObject::PassValueDown(const TPrintProperty& newValue, const TPrintProperty& oldValue)
{
    // The descent ends at the first node that has the property. Nodes without it pass both values
    // on, so the change reaches holders at any depth.
    if (TPrintProperty* own = FindProperty(newValue.Key)) {
        own->TakeOverValue(newValue, oldValue);
        return;
    }
    for (const auto& child : m_children)
        child->PassValueDown(newValue, oldValue);
}

void TPrintConfigBaseObject::Assign(const TPrintConfigBaseObject& source)
{
    // Without this check, a node assigned to itself would lose its children, as they are taken out
    // before the source is read.
    if (&source == this)
        return;
    const auto former = std::exchange(m_children, {});  // the source may be one of them
    CopyPropertiesFrom(source);
    // Clone calls Assign for the copy, and so the two work down through the whole subtree.
    for (const auto& child : source.m_children)
        child->Clone(*this);
}

std::unique_ptr<TPrintConfigBaseObject> TPrintConfigBaseObject::Clone() const { return CloneFor(nullptr); }

TPrintConfigBaseObject& TPrintConfigBaseObject::Clone(TPrintConfigBaseObject& owner) const
{
    return owner.Adopt(CloneFor(&owner));
}

std::unique_ptr<TPrintConfigBaseObject> TPrintConfigBaseObject::CloneFor(TPrintConfigBaseObject* owner) const
{
    // The lookup uses the actual class of the node, so the copy has the same one even when called
    // through the base.
    const TPrintClass* own = FindPrintClass(typeid(*this));
    if (!own)
        throw std::logic_error(GetClassName().toStdString() + " is not registered");
    // Without an owner, the copy is the top of a tree of its own.
    std::unique_ptr<TPrintConfigBaseObject> copy = own->create(owner);
    copy->Assign(*this);
    return copy;
}

void TPrintConfigBaseObject::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    LoadProperties(config, path);
    LoadChildren(config, path);
}

void TPrintConfigBaseObject::SaveToConfig(IArvConfigNat& config, const QString& path) const
{
    // Commit comes last and is not reached when a step throws. Each child opens a guard of its own
    // within this one.
    TUpdateGuard update(config);
    SaveClassName(config, path);
    SaveProperties(config, path);
    SaveChildren(config, path, GetChildCount());
    update.Commit();
}

void TPrintConfigBaseObject::LoadProperties(const IArvConfigNat& config, const QString& path)
{
    for (TPrintProperty* property : m_properties)
        if (property->Stored)
            property->LoadFromConfig(config, ChildKey(path, property->Key));
}

void TPrintConfigBaseObject::LoadChildren(const IArvConfigNat& config, const QString& path)
{
    for (int index = 0;; ++index) {
        const QString key = ChildNodeKey(path, index);
        const QString className = config.ReadString(ChildKey(key, "ClassName"));
        // Children are numbered without gaps, and the first number without a class name ends the
        // list: with o1, o2 and o4 stored, only two are read.
        if (className.isEmpty())
            return;
        // A class that is not registered is skipped with all below it, but the objects after it
        // are still loaded.
        if (TPrintConfigBaseObject* child = CreatePrintObject(className, *this))
            child->LoadFromConfig(config, key);
    }
}

void TPrintConfigBaseObject::SaveClassName(IArvConfigNat& config, const QString& path) const
{
    config.WriteString(ChildKey(path, "ClassName"), GetClassName());
}

// Here and for the children, what an earlier layout has left at the path goes first: it would be loaded
// again.
void TPrintConfigBaseObject::SaveProperties(IArvConfigNat& config, const QString& path) const
{
    for (const TPrintProperty* property : m_properties) {
        if (!property->Stored)
            continue;
        const QString key = ChildKey(path, property->Key);
        config.DeleteKey(key);
        // A default value is not written, so after saving its key is missing.
        if (!property->IsDefault())
            property->SaveToConfig(config, key);
    }
}

void TPrintConfigBaseObject::SaveChildren(IArvConfigNat& config, const QString& path, int count) const
{
    // If five children were stored and three are saved now, o4 and o5 would otherwise come back at
    // the next loading. The count lets a caller save only the first children.
    config.DeleteKey(ChildKey(path, "Objects"));
    for (int index = 0; index < count; ++index)
        GetChild(index).SaveToConfig(config, ChildNodeKey(path, index));
}

TPrintDataObjectBase* TPrintConfigBaseObject::GetDataObject() const
{
    // A class that holds the data object overrides this and ends the climb; without one the result
    // is null. The engine is found in the same way.
    return GetParentObject() ? GetParentObject()->GetDataObject() : nullptr;
}

TNqVPEngine* TPrintConfigBaseObject::GetEngine() const
{
    return GetParentObject() ? GetParentObject()->GetEngine() : nullptr;
}

TArvConfig& TPrintConfigBaseObject::GetConfig() const
{
    // There is no null answer here: a tree whose top has no configuration throws.
    if (!GetParentObject())
        throw NqException("Kann kein gültiges ArvConfig-Object ermitteln");
    return GetParentObject()->GetConfig();
}

TPrintDataObjectBase& TPrintConfigBaseObject::Data() const
{
    // For callers that cannot do without data: they get a reference or an exception. GetDataObject
    // is for those that can cope with null.
    TPrintDataObjectBase* data = GetDataObject();
    if (!data)
        throw std::logic_error("the layout has no data object");
    return *data;
}

TNqVPEngine& TPrintConfigBaseObject::Engine() const
{
    TNqVPEngine* engine = GetEngine();
    if (!engine)
        throw std::logic_error("the layout has no document");
    return *engine;
}

// This and the next five only hand the order down. A class that overrides one has to call it as
// well, or its children hear nothing.
void TPrintConfigBaseObject::ResetPrintState() { TellChildren(&TPrintConfigBaseObject::ResetPrintState); }

void TPrintConfigBaseObject::UpdateAutoHeight() { TellChildren(&TPrintConfigBaseObject::UpdateAutoHeight); }

void TPrintConfigBaseObject::CalculateLayout() { TellChildren(&TPrintConfigBaseObject::CalculateLayout); }

void TPrintConfigBaseObject::PrepareData() { TellChildren(&TPrintConfigBaseObject::PrepareData); }

void TPrintConfigBaseObject::CancelPrepare() { TellChildren(&TPrintConfigBaseObject::CancelPrepare); }

void TPrintConfigBaseObject::ReportLeftovers() { TellChildren(&TPrintConfigBaseObject::ReportLeftovers); }

void TPrintConfigBaseObject::GetDataState(TPrintDataState& state) const
{
    for (const auto& child : m_children)
        child->GetDataState(state);
}

bool TPrintConfigBaseObject::Print()
{
    bool hasPrinted = false;
    for (const auto& child : m_children) {
        // Asked before each child, so an abort stops the rest, but what was printed before still
        // counts in the result.
        if (Data().CheckAbort())
            break;
        // The call has to stand on the left of the ||: on the right, the children after the first
        // success would not be printed.
        hasPrinted = child->Print() || hasPrinted;
        // Clicks and keys wait, or they could close the window whose data is being printed. A progress
        // dialog, being modal, lets its own through when it is asked.
        LetMessagesThrough(QEventLoop::ExcludeUserInputEvents);
    }
    return hasPrinted;
}

QPointF TPrintConfigBaseObject::GetDesignOrigin() const
{
    // The nearest ancestor with an origin of its own answers, such as a band with its top left
    // corner.
    return GetParentObject() ? GetParentObject()->GetDesignOrigin() : QPointF();
}

QPointF TPrintConfigBaseObject::GetPrintOrigin() const
{
    return GetParentObject() ? GetParentObject()->GetPrintOrigin() : QPointF();
}

QRectF TPrintConfigBaseObject::GetDesignClipRect() const { return anywhere; }

QRectF TPrintConfigBaseObject::GetPrintClipRect() const { return anywhere; }

bool TPrintConfigBaseObject::IsInchSystem() const
{
    return GetParentObject() && GetParentObject()->IsInchSystem();
}

bool TPrintConfigBaseObject::UsesRecordData() const { return m_owner && m_owner->UsesRecordData(); }

TFieldContext TPrintConfigBaseObject::GetFieldContext() const
{
    return m_owner ? m_owner->GetFieldContext() : TFieldContext::None;
}

TPrintContext TPrintConfigBaseObject::GetPrintContext() const
{
    return m_owner ? m_owner->GetPrintContext() : TPrintContext::None;
}

bool TPrintConfigBaseObject::References(const TPrintConfigBaseObject& item) const
{
    const auto refers = [&](const auto& holder) { return holder->References(item); };
    // The search covers the node's own properties and then the whole subtree, and stops at the
    // first hit.
    return std::ranges::any_of(m_properties, refers) || std::ranges::any_of(m_children, refers);
}

void TPrintConfigBaseObject::ReplaceReference(const TPrintConfigBaseObject& item)
{
    for (TPrintProperty* property : m_properties)
        property->ReplaceReference(item);
    for (const auto& child : m_children)
        child->ReplaceReference(item);
}

void TPrintConfigBaseObject::ObjectRemoved(const TPrintConfigBaseObject& node)
{
    // Counting down keeps the indexes of the children still to be told valid if the one just told
    // leaves the list.
    for (int index = GetChildCount() - 1; index >= 0; --index)
        GetChild(index).ObjectRemoved(node);
}

void TPrintConfigBaseObject::CopyPicturesTo(const QString& folder)
{
    for (const auto& child : m_children)
        child->CopyPicturesTo(folder);
}

TPrintDataState TPrintConfigBaseObject::DataStateOfChildren() const
{
    TPrintDataState state;
    // The qualified name bypasses an override. A class can therefore ask for its children's state
    // within its own GetDataState without calling itself forever.
    TPrintConfigBaseObject::GetDataState(state);
    return state;
}

bool TPrintConfigBaseObject::AnyChild(bool (TPrintConfigBaseObject::*question)() const) const
{
    // Stops at the first child that says yes; without children the answer is no.
    return std::ranges::any_of(m_children, [&](const auto& child) { return std::invoke(question, child); });
}

void TPrintConfigBaseObject::TellChildren(void (TPrintConfigBaseObject::*order)())
{
    for (const auto& child : m_children)
        std::invoke(order, child);
}

QString ChildNodeKey(const QString& path, int index)
{
    // Stored numbers begin at 1: index 0 becomes "Objects\o1" below the path. Loading and saving
    // both use this function and so agree on the keys.
    return ChildKey(path, "Objects\\o" + QString::number(index + 1));
}
