// TRadioGroup: a choice whose possibilities are all in sight.
#pragma once

#include <QWidget>

class QButtonGroup;
class QGridLayout;

class TRadioGroup : public QWidget
{
    Q_OBJECT

public:
    TRadioGroup(const QString& name, const QString& caption, int columns = 1);

    void SetItems(const QStringList& texts);  // "!!" texts too; none is chosen
    int GetIndex() const;                     // -1 when none is chosen
    void SetIndex(int index);
    void SetItemEnabled(int index, bool isEnabled);

signals:
    void OnClick(int index);  // also after SetIndex

private:
    const int m_columns;
    QButtonGroup* m_buttons;
    QGridLayout* m_layout;
};
