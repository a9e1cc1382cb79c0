// The properties that steer whole pages, sections, bands and printers of a print layout.
#pragma once

#include "layouts/layout_values.h"

class TPrintPropertyPageSize : public TPrintInheritedProperty<TPrintPropertyPageSize>
{
public:
    explicit TPrintPropertyPageSize(const QString& key = {}, TPrintConfigBaseObject* owner = nullptr,
                                    const QString& caption = {});

    TPageSizeValue PageSize;
    static auto ValueOf(auto& p) { return std::tie(p.PageSize); }

    bool IsDefault() const override { return IsInherited(); }
    void LoadFromConfig(const IArvConfigNat& config, const QString& path) override;
    void SaveToConfig(IArvConfigNat& config, const QString& path) const override;
    QString GetDisplayText() const override;
};

// The classes of drawings by size, from 1 for A4 to 7 for four times A0. The first stands for "no limit".
struct TDrawingSizeClass
{
    QString name;
    int longSide = 0;  // in 0.1 mm
};
const QList<TDrawingSizeClass>& DrawingSizeClasses();

// The drawings for which a page is printed: those above one class, and up to another.
class TPrintPropertyAutoPageSize : public TPrintPropertyOf<TPrintPropertyAutoPageSize>
{
public:
    using TPrintPropertyOf::TPrintPropertyOf;

    int From = 0;
    int To = 0;
    bool KeyMissing = false;  // at the last loading
    static auto ValueOf(auto& p) { return std::tie(p.From, p.To); }

    bool Accepts(int longSide) const;  // a drawing may exceed its class by a ninth

    bool IsDefault() const override { return From == 0 && To == 0; }
    void LoadFromConfig(const IArvConfigNat& config, const QString& path) override;
    void SaveToConfig(IArvConfigNat& config, const QString& path) const override;
    QString GetDisplayText() const override;
};

// The drawings for which a page is printed, as older layouts store them in place of
// TPrintPropertyAutoPageSize
enum class TAutoA3
{
    AllDrawings,
    A4Drawings,
    A3Drawings
};

class TPrintPropertyAutoA3Old : public TPrintPropertyChoice<TPrintPropertyAutoA3Old, TAutoA3>
{
public:
    using TPrintPropertyChoice::TPrintPropertyChoice;

protected:
    QStringList OptionNames() const override;
};

// The part that a page plays in a section for parts lists
enum class TStkPageType
{
    Normal,
    Drawing,
    PartsList,
    Start,
    End,
    DrawingAndPartsList
};

class TPrintPropertyStkPageType : public TPrintPropertyChoice<TPrintPropertyStkPageType, TStkPageType>
{
public:
    using TPrintPropertyChoice::TPrintPropertyChoice;

protected:
    QStringList OptionNames() const override;
};

enum class TPrintSides
{
    Both,
    Back,  // pages with even numbers
    Front
};

class TPrintPropertySatz : public TPrintPropertyChoice<TPrintPropertySatz, TPrintSides>
{
public:
    using TPrintPropertyChoice::TPrintPropertyChoice;

    bool Allows(bool isFrontPage) const
    {
        return Value != (isFrontPage ? TPrintSides::Back : TPrintSides::Front);
    }

protected:
    QStringList OptionNames() const override;
};

enum class TPageAtEnd
{
    Stays,
    Moves,
    LeavesPlaceholder  // moves too
};

class TPrintPropertyPageAtEnd : public TPrintPropertyChoice<TPrintPropertyPageAtEnd, TPageAtEnd>
{
public:
    using TPrintPropertyChoice::TPrintPropertyChoice;

protected:
    QStringList OptionNames() const override;
};

// When a band is printed
enum class TBandDataControl
{
    Always,
    WithData,
    AtListStart,
    AtListEnd
};

class TPrintPropertyBandDataControl
    : public TPrintPropertyChoice<TPrintPropertyBandDataControl, TBandDataControl>
{
public:
    using TPrintPropertyChoice::TPrintPropertyChoice;

protected:
    QStringList OptionNames() const override;
};

// Makes a page a filler, which is printed until the brochure has a multiple of four pages.
class TPrintPropertyBroschuerendruck : public TPrintPropertyOf<TPrintPropertyBroschuerendruck>
{
public:
    using TPrintPropertyOf::TPrintPropertyOf;

    bool Active = false;
    int PagesFollows = 0;  // behind the fillers
    static auto ValueOf(auto& p) { return std::tie(p.Active, p.PagesFollows); }

    bool NeedsFiller(int pagesSoFar) const { return Active && (qint64(pagesSoFar) + PagesFollows) % 4 != 0; }

    bool IsDefault() const override { return !Active; }
    void LoadFromConfig(const IArvConfigNat& config, const QString& path) override;
    void SaveToConfig(IArvConfigNat& config, const QString& path) const override;
    QString GetDisplayText() const override;
};

class TPrintPropertyPageCounter : public TPrintPropertyOf<TPrintPropertyPageCounter>
{
public:
    using TPrintPropertyOf::TPrintPropertyOf;

    TPageCounterStyle Style = TPageCounterStyle::Decimal;
    bool Restart = false;
    static auto ValueOf(auto& p) { return std::tie(p.Style, p.Restart); }
    void SetStyle(TPageCounterStyle style) { Style = style; }
    void SetRestart(bool restart) { Restart = restart; }

    void LoadFromConfig(const IArvConfigNat& config, const QString& path) override;
    void SaveToConfig(IArvConfigNat& config, const QString& path) const override;
    QString GetDisplayText() const override;
};

// A printer with its settings, under the name by which pages ask for it.
class TPrintPropertySetup : public TPrintPropertyOf<TPrintPropertySetup>
{
public:
    using TPrintPropertyOf::TPrintPropertyOf;

    QString SetupName;
    QString DataB64;  // the setup file
    static auto ValueOf(auto& p) { return std::tie(p.SetupName, p.DataB64); }
    void SetData(const QString& base64) { DataB64 = base64; }

    void LoadFromConfig(const IArvConfigNat& config, const QString& path) override;
    void SaveToConfig(IArvConfigNat& config, const QString& path) const override;
    QString GetDisplayText() const override { return SetupName; }
};

// One of the layout's printers, or none.
class TPrintPropertySpecialPrinter
    : public TPrintPropertyOf<TPrintPropertySpecialPrinter, TPrintPropertyString>
{
public:
    using TPrintPropertyOf::TPrintPropertyOf;

    TPrintEditStyle GetEditStyle() const override { return TPrintEditStyle::Options; }
    QString GetDisplayText() const override { return Value.isEmpty() ? QString(noOptionText) : Value; }
    QStringList GetOptionTexts() const override;
    void SetOptionIndex(int index) override { Value = index > 0 ? GetOptionTexts().value(index) : QString(); }
};
