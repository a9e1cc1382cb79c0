// TPenWidthCombo: a choice of line widths, each shown as such a line.
#pragma once

#include <QComboBox>

class TPenWidthCombo : public QComboBox
{
    Q_OBJECT

public:
    explicit TPenWidthCombo(QWidget* parent = nullptr);

    void AddWidth(const QString& width)
    {
        addItem(width);
    }  // what is no number is drawn as wide as its index

    int PenWidthOf(int index) const;

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    class TDelegate;
};
