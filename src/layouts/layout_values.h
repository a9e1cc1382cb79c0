// The properties that say how the objects of a print layout look, and where they stand. Lengths are in
// 0.1 mm.
#pragma once

#include "configuration/key_tree.h"
#include "layouts/layout_property.h"
#include "pictures/mixed_strings.h"
#include "printing/print_geometry.h"

QString GetPrintFontName();  // the font that layouts begin with

class TPrintPropertyString : public TPrintPropertyOf<TPrintPropertyString>
{
public:
    using TPrintPropertyOf::TPrintPropertyOf;

    QString Value;
    static auto ValueOf(auto& p) { return std::tie(p.Value); }

    bool IsDefault() const override { return Value.isEmpty(); }
    void LoadFromConfig(const IArvConfigNat& config, const QString& path) override;
    void SaveToConfig(IArvConfigNat& config, const QString& path) const override;
    QString GetDisplayText() const override { return Value; }
    bool DoEdit(const QPoint& onScreen) override;
};

// A yes or no. Loading it from a missing key gives the default, whatever the value was before.
class TPrintPropertyBool : public TPrintPropertyOf<TPrintPropertyBool>
{
public:
    explicit TPrintPropertyBool(const QString& key = {}, TPrintConfigBaseObject* owner = nullptr,
                                const QString& caption = {}, bool defaultValue = false);

    bool Value;
    bool DefaultValue;
    static auto ValueOf(auto& p) { return std::tie(p.Value); }

    void Assign(const TPrintProperty& source) override;
    bool IsDefault() const override { return Value == DefaultValue; }
    void LoadFromConfig(const IArvConfigNat& config, const QString& path) override;
    void SaveToConfig(IArvConfigNat& config, const QString& path) const override;
    TPrintEditStyle GetEditStyle() const override { return TPrintEditStyle::Options; }
    QString GetDisplayText() const override { return GetOptionTexts().at(Value ? 1 : 0); }
    QStringList GetOptionTexts() const override;
    void SetOptionIndex(int index) override;
    void SetBoolValue(bool value) override { Value = value; }
};

class TPrintPropertyBoolWithParent
    : public TPrintInheritedProperty<TPrintPropertyBoolWithParent, TPrintPropertyBool>
{
public:
    explicit TPrintPropertyBoolWithParent(const QString& key = {}, TPrintConfigBaseObject* owner = nullptr,
                                          const QString& caption = {});

    void Assign(const TPrintProperty& source) override { TPrintPropertyBool::Assign(source); }
};

// A length. 0 is not stored, so it comes back as the value that the node began with.
class TPrintPropertyInteger : public TPrintPropertyOf<TPrintPropertyInteger>
{
public:
    explicit TPrintPropertyInteger(const QString& key = {}, TPrintConfigBaseObject* owner = nullptr,
                                   const QString& caption = {}, int value = 0);

    int Value;
    static auto ValueOf(auto& p) { return std::tie(p.Value); }

    bool IsDefault() const override { return Value == 0; }
    void LoadFromConfig(const IArvConfigNat& config, const QString& path) override;
    void SaveToConfig(IArvConfigNat& config, const QString& path) const override;
    TPrintEditStyle GetEditStyle() const override { return TPrintEditStyle::Length; }
    QString GetDisplayText() const override;
    void SetIntValue(int value) override { Value = value; }
};

class TPrintPropertyMassSystem : public TPrintPropertyChoice<TPrintPropertyMassSystem, TMassSystem>
{
public:
    using TPrintPropertyChoice::TPrintPropertyChoice;

    bool IsDefault() const override { return false; }
    void LoadFromConfig(const IArvConfigNat& config, const QString& path) override;

protected:
    QStringList OptionNames() const override { return MassSystemNames(); }
};

// A font that follows that of the node above part by part: with a size of its own it still takes a new
// family.
class TPrintPropertyFont : public TPrintInheritedProperty<TPrintPropertyFont>
{
public:
    explicit TPrintPropertyFont(const QString& key = {}, TPrintConfigBaseObject* owner = nullptr,
                                const QString& caption = {});

    TConfigFont Font;
    double RowHeight = 1;  // a factor for the distance between lines
    static auto ValueOf(auto& p) { return std::tie(p.Font, p.RowHeight); }

    TConfigFont PrintFont() const;  // with "Arial" in place of a family that is not installed

    bool Equals(const TPrintProperty& other) const override;  // whatever their character sets
    bool IsDefault() const override { return IsInherited(); }
    void LoadFromConfig(const IArvConfigNat& config, const QString& path) override;
    void SaveToConfig(IArvConfigNat& config, const QString& path) const override;
    QString GetDisplayText() const override;

protected:
    void Follow(const TPrintPropertyFont& now, const TPrintPropertyFont& before) override;
};

class TPrintPropertyColor : public TPrintPropertyOf<TPrintPropertyColor>
{
public:
    using TPrintPropertyOf::TPrintPropertyOf;

    bool Transparent = true;
    int Color = 0xFFFFFF;  // see stored_colors.h
    static auto ValueOf(auto& p) { return std::tie(p.Transparent, p.Color); }

    bool IsDefault() const override { return Transparent; }
    void LoadFromConfig(const IArvConfigNat& config, const QString& path) override;
    void SaveToConfig(IArvConfigNat& config, const QString& path) const override;
    QString GetDisplayText() const override;
};

// How a text is turned.
class TPrintPropertyFlagOption : public TPrintPropertyOf<TPrintPropertyFlagOption>
{
public:
    using TPrintPropertyOf::TPrintPropertyOf;

    int Value = 0;  // quarters of a turn, clockwise
    static auto ValueOf(auto& p) { return std::tie(p.Value); }

    int GetRotation() const { return Value >= 1 && Value <= 3 ? Value * 900 : 0; }  // in tenths of a degree
    QString FlagText() const;     // "ROT 900"; empty when it is not turned
    QString GetFlagText() const;  // the same in brackets

    bool IsDefault() const override { return Value == 0; }
    void LoadFromConfig(const IArvConfigNat& config, const QString& path) override;
    void SaveToConfig(IArvConfigNat& config, const QString& path) const override;
    QString GetDisplayText() const override;
};

// Leaders: the dots that carry the eye from a text to the other end of its line.
class TPrintPropertyFillChar : public TPrintPropertyOf<TPrintPropertyFillChar>
{
public:
    using TPrintPropertyOf::TPrintPropertyOf;

    bool Active = false;
    double Space = 15;  // from one to the next
    QString FillChar = ".";
    static auto ValueOf(auto& p) { return std::tie(p.Active, p.Space, p.FillChar); }

    bool IsDefault() const override { return !Active; }
    void LoadFromConfig(const IArvConfigNat& config, const QString& path) override;
    void SaveToConfig(IArvConfigNat& config, const QString& path) const override;
    QString GetDisplayText() const override;
};

class TPrintPropertyPosition : public TPrintPropertyOf<TPrintPropertyPosition>
{
public:
    using TPrintPropertyOf::TPrintPropertyOf;

    TPrintPosition Position;
    static auto ValueOf(auto& p) { return std::tie(p.Position); }
    void SetPosition(const TPrintPosition& position) { Position = position; }

    void LoadFromConfig(const IArvConfigNat& config, const QString& path) override;
    void SaveToConfig(IArvConfigNat& config, const QString& path) const override;
    QString GetDisplayText() const override;
};

// The margins of pages. Each of the four follows the one above it.
class TPrintPropertyOffset : public TPrintInheritedProperty<TPrintPropertyOffset>
{
public:
    explicit TPrintPropertyOffset(const QString& key = {}, TPrintConfigBaseObject* owner = nullptr,
                                  const QString& caption = {});

    TPrintOffset Offset;
    static auto ValueOf(auto& p) { return std::tie(p.Offset); }
    void SetOffset(const TPrintOffset& offset) { Offset = offset; }

    void LoadFromConfig(const IArvConfigNat& config, const QString& path) override;
    void SaveToConfig(IArvConfigNat& config, const QString& path) const override;
    QString GetDisplayText() const override;

protected:
    void Follow(const TPrintPropertyOffset& now, const TPrintPropertyOffset& before) override;
};

// Where an object shows its content, and how far from its edges.
class TPrintPropertyAlign : public TPrintPropertyOf<TPrintPropertyAlign>
{
public:
    using TPrintPropertyOf::TPrintPropertyOf;

    TPrintAlignment Align = TPrintAlignment::TopLeft;
    QMarginsF Margins;
    static auto ValueOf(auto& p) { return std::tie(p.Align, p.Margins); }
    void SetAlign(TPrintAlignment align) { Align = align; }
    void SetMargins(const QMarginsF& margins) { Margins = margins; }

    TMixedStringAlign GetHorzAlign() const;
    TMixedStringAlign GetVertAlign() const;
    bool HasMargins() const;                 // one of them is above 0
    QRectF Inner(const QRectF& rect) const;  // without the margins

    bool IsDefault() const override { return Align == TPrintAlignment::TopLeft && Margins.isNull(); }
    void LoadFromConfig(const IArvConfigNat& config, const QString& path) override;
    void SaveToConfig(IArvConfigNat& config, const QString& path) const override;
    QString GetDisplayText() const override;
};

class TPrintPropertyFrame : public TPrintPropertyOf<TPrintPropertyFrame>
{
public:
    using TPrintPropertyOf::TPrintPropertyOf;

    TPrintFrame Frame;
    static auto ValueOf(auto& p) { return std::tie(p.Frame); }
    void SetFrame(const TPrintFrame& frame) { Frame = frame; }

    bool IsDefault() const override { return Frame == TPrintFrame(); }
    void LoadFromConfig(const IArvConfigNat& config, const QString& path) override;
    void SaveToConfig(IArvConfigNat& config, const QString& path) const override;
    QString GetDisplayText() const override;
};

enum class TGraphicSource
{
    File,
    Variable,  // of the run, from the catalogue's control file
    MainDrawing,
    Plugin
};

// Where a picture of the layout comes from.
class TPrintPropertyGraphic : public TPrintPropertyOf<TPrintPropertyGraphic>
{
public:
    using TPrintPropertyOf::TPrintPropertyOf;

    TGraphicSource SourceTyp = TGraphicSource::File;
    QString FileName;      // or the name of the variable, or the plug-in's "GROUP.FIELD"
    int UserLanguage = 0;  // from 1: the file is that of the run's first, second or third language
    TArvMultiSprache Files;
    QString Filter;  // of the file dialog
    static auto ValueOf(auto& p)
    {
        return std::tie(p.SourceTyp, p.FileName, p.UserLanguage, p.Files, p.Filter);
    }

    bool IsLanguageNeutral() const { return UserLanguage == 0; }

    void LoadFromConfig(const IArvConfigNat& config, const QString& path) override;
    void SaveToConfig(IArvConfigNat& config, const QString& path) const override;
    QString GetDisplayText() const override;

private:
    void LoadFiles(const IArvConfigNat& config, const QString& path);
    void SaveFiles(IArvConfigNat& config, const QString& path) const;
};
