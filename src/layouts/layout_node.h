// TPrintConfigBaseObject: a node of a print layout. A layout is a tree of root, sections, page templates and
// the objects on them; it is stored in the configuration and built again by the names of its classes.
#pragma once

#include "layouts/layout_property.h"

#include <QRectF>
#include <vector>

class QWidget;
class TArvConfig;
class TNqVPEngine;
class TPrintConfigBase;
class TPrintDataObjectBase;
class TPrintLayoutManager;

// The kind of record that texts within a node take their values from. Plug-ins get these numbers.
enum class TFieldContext
{
    None = 0,
    Charges = 2,
    PartsListTable = 3,
    TypeSection = 5
};

// The kind of layout. Plug-ins get these numbers too.
enum class TPrintContext
{
    None = -1,
    Catalogue,
    PartsList,
    Order
};

// How far the objects of a page that list records have got, all of them together
struct TPrintDataState
{
    enum TState
    {
        NoData,  // there is no such object
        Exhausted,
        Remaining
    };

    TState state = NoData;
    bool listEnd = true;     // every list has reached its end
    bool listStart = false;  // some list stands at its start

    void Add(bool isAtStart, bool isDone);  // one more object's answer
};

// A class of nodes has a constructor that takes the owner alone, from which its properties inherit. Unless a
// comment says otherwise, a virtual operation passes an order on to the children and a question to the
// parent.
class TPrintConfigBaseObject
{
public:
    explicit TPrintConfigBaseObject(TPrintConfigBaseObject* owner = nullptr) : m_owner(owner) {}
    virtual ~TPrintConfigBaseObject() = default;
    Q_DISABLE_COPY_MOVE(TPrintConfigBaseObject)

    // Children. A new one is the last; Adopt takes one that was made with this node as its owner.
    template <typename TNode>
    TNode& Add()
    {
        return static_cast<TNode&>(Adopt(std::make_unique<TNode>(this)));
    }
    TPrintConfigBaseObject& Adopt(std::unique_ptr<TPrintConfigBaseObject> child);
    int GetChildCount() const { return int(m_children.size()); }
    TPrintConfigBaseObject& GetChild(int index) const { return *m_children.at(size_t(index)); }
    int GetChildIndex(const TPrintConfigBaseObject& node) const;  // -1 when it is none
    void SwapChildren(int a, int b);                              // nothing for an index without a child
    void MoveChild(int from, int to);                             // those between them shift
    void DeleteChild(int index);                                  // all other nodes get ObjectRemoved
    void DeleteChildren() { m_children.clear(); }

    template <typename TNode = TPrintConfigBaseObject>
    std::vector<TNode*> Children() const
    {
        std::vector<TNode*> nodes;
        for (const auto& child : m_children)
            if (auto* node = dynamic_cast<TNode*>(child.get()))
                nodes.push_back(node);
        return nodes;
    }
    template <typename TNode>
    int CountChildrenOfClass() const
    {
        return int(Children<TNode>().size());
    }
    template <typename TNode>
    TNode& GetChildOfClass(int index) const
    {
        return *Children<TNode>().at(size_t(index));
    }

    // What lies above. A copy that stands outside the tree reaches it through a logical parent.
    TPrintConfigBaseObject* GetOwner() const { return m_owner; }
    TPrintConfigBaseObject* GetParentObject() const { return m_logicalParent ? m_logicalParent : m_owner; }
    void SetParentObject(TPrintConfigBaseObject* parent) { m_logicalParent = parent; }
    template <typename TNode>
    TNode* FindAncestorOfClass() const
    {
        return m_logicalParent || m_owner ? GetParentObject()->FindSelfOrAncestor<TNode>() : nullptr;
    }
    template <typename TNode>
    TNode* FindSelfOrAncestor()
    {
        auto* self = dynamic_cast<TNode*>(this);
        return self ? self : FindAncestorOfClass<TNode>();
    }
    TPrintConfigBase* GetRoot();

    // Properties, in the order in which they are listed and stored
    int GetPropertyCount() const { return int(m_properties.size()); }
    TPrintProperty& GetProperty(int index) const { return *m_properties.at(size_t(index)); }
    TPrintProperty* FindProperty(const QString& key) const;
    void CopyPropertiesFrom(const TPrintConfigBaseObject& source);  // those that both have
    void PassValueDown(const TPrintProperty& newValue, const TPrintProperty& oldValue);

    // Copies, with all that lies below. Their classes must be registered (layout_classes.h).
    virtual void Assign(const TPrintConfigBaseObject& source);
    std::unique_ptr<TPrintConfigBaseObject> Clone() const;  // without an owner
    TPrintConfigBaseObject& Clone(TPrintConfigBaseObject& owner) const;

    // The stored form. Loading adds to the children that are there, and skips classes that it doesn't know.
    QString GetClassName() const { return ClassNameOf(typeid(*this)); }
    virtual void SetRegisteredName(const QString&) {}  // after it was made by that name
    virtual void LoadFromConfig(const IArvConfigNat& config, const QString& path);
    virtual void SaveToConfig(IArvConfigNat& config, const QString& path) const;
    void LoadProperties(const IArvConfigNat& config, const QString& path);
    void LoadChildren(const IArvConfigNat& config, const QString& path);
    void SaveClassName(IArvConfigNat& config, const QString& path) const;
    void SaveProperties(IArvConfigNat& config, const QString& path) const;
    void SaveChildren(IArvConfigNat& config, const QString& path, int count) const;  // the first ones

    // What a run works with. Data and Engine throw a std::logic_error where GetDataObject and GetEngine have
    // none.
    virtual TPrintDataObjectBase* GetDataObject() const;
    virtual TNqVPEngine* GetEngine() const;
    virtual TArvConfig& GetConfig() const;  // an NqException when nobody above has one
    TPrintDataObjectBase& Data() const;
    TNqVPEngine& Engine() const;

    // The run, in its order
    virtual void ResetPrintState();  // when a section begins
    virtual void UpdateAutoHeight();
    virtual void PlaceInLayout(TPrintLayoutManager&) {}
    virtual void CalculateLayout();
    virtual void GetDataState(TPrintDataState& state) const;
    virtual void PrepareData();           // before a page is decided on, and again before it is printed
    virtual void CancelPrepare();         // the page or band is left out: undo what PrepareData did
    virtual bool Print();                 // true when something was printed
    virtual void PrintCurrentRecord() {}  // all objects of the page have printed
    virtual void ReportLeftovers();       // all templates of the section have had their turn

    // Whether the page had no room for everything, so that its template prints again. False in this class.
    virtual bool HasPendingOutput() const { return HasPendingPictures() || HasPendingRows(); }
    virtual bool HasPendingPictures() const { return false; }
    virtual bool HasPendingRows() const { return false; }

    // Where the positions of the children count from, and what they must stay in (here: anywhere), as it was
    // designed and as it is on the page that is being printed.
    virtual QPointF GetDesignOrigin() const;
    virtual QPointF GetPrintOrigin() const;
    virtual QRectF GetDesignClipRect() const;
    virtual QRectF GetPrintClipRect() const;

    // For the editors
    virtual QString GetCaption() const { return GetClassName(); }  // translated
    virtual QWidget* CreateEditor(QWidget* /*parent*/) { return nullptr; }
    virtual bool AcceptsChildClass(const QString& /*className*/) const { return false; }
    virtual bool AcceptsParent(TPrintConfigBaseObject&) const { return true; }
    virtual bool IsInchSystem() const;
    virtual bool UsesRecordData() const;  // its fields may take their values from assemblies above
    virtual TFieldContext GetFieldContext() const;
    virtual TPrintContext GetPrintContext() const;
    virtual bool References(const TPrintConfigBaseObject& item) const;
    virtual void ReplaceReference(const TPrintConfigBaseObject& item);
    virtual void ObjectRemoved(const TPrintConfigBaseObject& node);
    virtual void CopyPicturesTo(const QString& folder);

protected:
    TPrintDataState DataStateOfChildren() const;
    bool AnyChild(bool (TPrintConfigBaseObject::*question)() const) const;

private:
    friend class TPrintProperty;

    std::unique_ptr<TPrintConfigBaseObject> CloneFor(TPrintConfigBaseObject* owner) const;
    void TellChildren(void (TPrintConfigBaseObject::*order)());

    TPrintConfigBaseObject* m_owner;
    TPrintConfigBaseObject* m_logicalParent = nullptr;
    std::vector<std::unique_ptr<TPrintConfigBaseObject>> m_children;
    std::vector<TPrintProperty*> m_properties;  // members of the classes below
};

QString ChildNodeKey(const QString& path, int index);  // where the child is stored, counted from 0
