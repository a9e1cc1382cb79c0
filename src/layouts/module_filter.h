// TPrintPropertyModuleFilterList: the rules by which the print of a whole catalogue leaves assemblies out.
#pragma once

#include "layouts/layout_property.h"

#include <vector>

// The numbers are stored and also pick the caption in GetDisplayText, so a new function belongs at
// the end.
enum class TModuleFilterFunction
{
    OfType,
    WithoutDrawings,
    WithoutEntries
};

struct TPrintPropertyModuleFilterListElement
{
    TModuleFilterFunction FilterFunction = TModuleFilterFunction::OfType;  // the assemblies that are meant
    // Shown for OfType only, but stored and compared for every rule.
    QString Value = {};                                                    // the type of their parts list
    bool ShowInDirectory = false;                                          // in the table of contents
    bool ShowInDirectoryIfValidChilds = false;
    // This and HideChilds begin as true, and so they also come out of a stored rule that lacks
    // their keys.
    bool UseSubModulesForPageNo = true;
    bool HideModule = false;
    bool HideChilds = true;

    // Needed to compare the Elements that ValueOf hands out: two lists are equal only with the
    // same rules in the same order.
    bool operator==(const TPrintPropertyModuleFilterListElement&) const = default;
    QString GetDisplayText() const;
};

class TPrintPropertyModuleFilterList : public TPrintPropertyOf<TPrintPropertyModuleFilterList>
{
public:
    using TPrintPropertyOf::TPrintPropertyOf;
    using TElement = TPrintPropertyModuleFilterListElement;

    std::vector<TElement> Elements;
    static auto ValueOf(auto& p) { return std::tie(p.Elements); }

    int GetCount() const { return int(Elements.size()); }
    // A wrong index throws, a negative one too, since it becomes a huge size_t. The reference does
    // not outlast an AddElement that makes the vector grow.
    TElement& GetElement(int index) { return Elements.at(size_t(index)); }
    void AddElement(const TElement& element) { Elements.push_back(element); }
    void DeleteElement(int index) { DeleteListItem(Elements, index); }
    void ExchangeElements(int a, int b) { ExchangeListItems(Elements, a, b); }

    bool IsDefault() const override { return Elements.empty(); }
    void LoadFromConfig(const IArvConfigNat& config, const QString& path) override;
    void SaveToConfig(IArvConfigNat& config, const QString& path) const override;
    QString GetDisplayText() const override;
};
