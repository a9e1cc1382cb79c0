// How windows look: measures, texts, the colours without a role, and the pieces that windows share.
// Controls get their looks from TStyle by themselves; docs/windows.md tells the rules.
#pragma once

#include <QLabel>
#include <QSplitter>
#include <QToolBar>

class QScrollArea;

// At density 1 and with the standard font: pass them through Scaled. Spaces are 4, 8, 12, 16 or 24.
namespace Measure {
constexpr int Corner = 4;
constexpr int SmallIcon = 16;  // in lists and fields
constexpr int Icon = 22;       // in bars and buttons
constexpr int LargeIcon = 40;  // in messages and empty areas
constexpr int ColumnHeader = 30;
constexpr int Row = 32;
constexpr int Control = 40;  // the height of buttons and fields
constexpr int ControlInBar = 36;
constexpr int TreeWidth = 224;
constexpr int FieldColumnWidth = 320;
}  // namespace Measure

int Scaled(int pixels);  // grown with the font of the program

enum class TTextKind
{
    Name,      // of what a window shows: 17, bold
    Headline,  // of a message or a page: 15, bold
    Caption,   // of an area: bold
    Second,    // what is less important: grey
    Small,     // column headers and the status bar: 12, grey
    Error,
};

QFont FontOf(TTextKind kind);
void SetTextKind(QWidget& label, TTextKind kind);  // its font and its colour

// All other colours are roles of the palette.
enum class TSpecialColor
{
    Warning,
    SearchHitGround,
    SearchHitText,
    Hotspot,
    MarkedHotspot,
};

bool IsDark(const QPalette& palette);
QColor ColorOf(TSpecialColor color, const QPalette& palette);
QColor MixColors(const QColor& a, const QColor& b, double partOfB);

// QPalette::Base for the work, QPalette::Window for finding the way.
void SetGround(QWidget& area, QPalette::ColorRole role);
QWidget* MakeHairline(Qt::Orientation orientation = Qt::Horizontal);

enum class TBarKind
{
    Main,         // icons with words; the checked action is the current page
    HeadingLine,  // the name of what is shown, and the ways from there
    Area,         // the tools of a drawing or a list, without a line below
    Buttons,      // below a page
};

// TBar: a line of actions and controls. Its ground is that of its parent.
class TBar : public QToolBar
{
    Q_OBJECT

public:
    explicit TBar(TBarKind kind, QWidget* parent = nullptr);

    TBarKind Kind() const { return m_kind; }
    void AddStretch();  // what follows stands at the right

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    const TBarKind m_kind;
};

// THeading: one line of plain text, which ends in "…" where room is short; the hint has it all then. With
// setWordWrap it takes as many lines as it needs.
class THeading : public QLabel
{
    Q_OBJECT

public:
    explicit THeading(const QString& text = {}, TTextKind kind = TTextKind::Name, QWidget* parent = nullptr);

    QSize minimumSizeHint() const override;

protected:
    void paintEvent(QPaintEvent* event) override;
};

// A heading for some fields or a list, in line with them.
THeading* MakeCaption(const QString& text, TTextKind kind = TTextKind::Caption);

// The area looks as if its widget stood in the window itself, and is no stop of the Tab key.
void UseBareLook(QScrollArea& area);

// TSplitter: its handles are hairlines that can be grabbed from either side.
class TSplitter : public QSplitter
{
    Q_OBJECT

public:
    using QSplitter::QSplitter;

protected:
    QSplitterHandle* createHandle() override;
};

// TEmptyNotice: stands in an area that has nothing to show.
class TEmptyNotice : public QWidget
{
    Q_OBJECT

public:
    explicit TEmptyNotice(QWidget* parent = nullptr);

    void SetNotice(const QIcon& icon, const QString& why, const QString& whatHelps = {});  // "!!" texts too
    QLabel& WhatHelpsLabel() const { return *m_whatHelps; }  // for a text with a link

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    class TPaleIcon;

    void FitIcon();

    TPaleIcon* m_icon;
    QLabel* m_why;
    QLabel* m_whatHelps;
};
