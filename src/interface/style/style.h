// TStyle: the looks of all controls, laid over Fusion. The application installs it; windows use looks.h.
#pragma once

#include <QProxyStyle>

class QAbstractItemView;

QPalette MakePalette(bool isDark);

// Each drawing method, and standardIcon, handles the elements it has a case for and hands the
// others to QProxyStyle. An element that must stay invisible therefore needs an empty case of its
// own.
class TStyle : public QProxyStyle
{
    Q_OBJECT

public:
    TStyle();

    // style.cpp: colours, measures and manners
    using QProxyStyle::polish;
    // Without the using line above, these two overloads would hide the base class's
    // polish(QApplication*).
    void polish(QPalette& palette) override;
    void polish(QWidget* widget) override;
    int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override;
    int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                  QStyleHintReturn* answer) const override;
    QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& contents,
                           const QWidget* widget) const override;
    QRect subElementRect(SubElement element, const QStyleOption* option,
                         const QWidget* widget) const override;
    // The painting code asks this method where the combo box arrow, the spin buttons and the
    // handles of sliders and scroll bars lie, so a change of measures here also moves what is
    // drawn.
    QRect subControlRect(ComplexControl control, const QStyleOptionComplex* option, SubControl part,
                         const QWidget* widget) const override;

    // style_painting.cpp
    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                       const QWidget* widget) const override;
    void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override;
    void drawComplexControl(ComplexControl control, const QStyleOptionComplex* option, QPainter* painter,
                            const QWidget* widget) const override;
    QIcon standardIcon(StandardPixmap icon, const QStyleOption* option, const QWidget* widget) const override;

protected:
    bool eventFilter(QObject* control, QEvent* event) override;

private:
    void FollowOpenedList(QAbstractItemView& list, const QEvent& event);

    // A plain pointer, which Qt does not reset when the list is destroyed.
    const QObject* m_openedList = nullptr;  // of a combo box, until something is typed there
};
