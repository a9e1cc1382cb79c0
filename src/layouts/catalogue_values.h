// Properties of the layouts that print assemblies: how rows and drawings come together, and how the table of
// contents is ordered.
#pragma once

#include "layouts/text_data.h"

enum class TSheetMatching
{
    AsPartsList,  // as the settings of the parts list say
    BySheetIndex,
    ByPositionNumber
};

struct TUseImageIndexValue
{
    bool Enabled = false;
    TSheetMatching Typ = TSheetMatching::AsPartsList;
    QString Field = {};  // "TABLE.FIELD"

    bool operator==(const TUseImageIndexValue& other) const;  // in what takes effect
};

// Whether a sheet is printed with its own rows only. It begins switched off, whatever the nodes above say,
// and follows their later changes.
class TPrintPropertyUseImageIndex : public TPrintInheritedProperty<TPrintPropertyUseImageIndex>
{
public:
    using TPrintInheritedProperty::TPrintInheritedProperty;

    TUseImageIndexValue Value;
    static auto ValueOf(auto& p) { return std::tie(p.Value); }

    bool IsDefault() const override { return !Value.Enabled; }
    void LoadFromConfig(const IArvConfigNat& config, const QString& path) override;
    void SaveToConfig(IArvConfigNat& config, const QString& path) const override;
    QString GetDisplayText() const override;
};

enum class TSheetOrder
{
    InSequence,  // the drawings, then the parts list
    Repeated     // each page has the next drawing and the next rows; the shorter kind begins again
};

class TPrintPropertyStkSortTyp : public TPrintPropertyChoice<TPrintPropertyStkSortTyp, TSheetOrder>
{
public:
    using TPrintPropertyChoice::TPrintPropertyChoice;

protected:
    QStringList OptionNames() const override;
};

// The order of the table of contents.
class TPrintPropertySortInhalt : public TPrintPropertyOf<TPrintPropertySortInhalt>
{
public:
    explicit TPrintPropertySortInhalt(const QString& key = {}, TPrintConfigBaseObject* owner = nullptr,
                                      const QString& caption = {});

    bool SameAsBaugruppe = true;  // that of the printed assemblies
    bool SortWithStruct = true;   // within each assembly, not through all of them
    TPrintPropertySort SortObject{"SortObject"};
    static auto ValueOf(auto& p)
    {
        return std::tie(p.SameAsBaugruppe, p.SortWithStruct, p.SortObject.Fields, p.SortObject.TableNames);
    }

    void Clear();

    void SetOwner(TPrintConfigBaseObject* owner) override;
    bool Equals(const TPrintProperty& other) const override;
    bool IsDefault() const override { return SameAsBaugruppe; }
    void LoadFromConfig(const IArvConfigNat& config, const QString& path) override;
    void SaveToConfig(IArvConfigNat& config, const QString& path) const override;
    QString GetDisplayText() const override;
};
