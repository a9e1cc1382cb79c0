/*
 * Arranges radio buttons in a grid and gives each its place in the list as id, which serves as the
 * index everywhere.
 */
#include "layout_editors/controls/radio_group.h"

#include "interface/style/looks.h"

#include <QButtonGroup>
#include <QGridLayout>
#include <QRadioButton>

TRadioGroup::TRadioGroup(const QString& name, const QString& caption, int columns)
    : QGroupBox(caption),
      m_columns(columns),
      m_buttons(new QButtonGroup(this)),
      m_layout(new QGridLayout(this))
{
    setObjectName(name);
    m_layout->setHorizontalSpacing(Scaled(16));
    // A change toggles two buttons, and only the one switched on is told. SetIndex causes this as
    // well, not just the mouse.
    connect(m_buttons, &QButtonGroup::idToggled, this, [this](int index, bool isOn) {
        if (isOn)
            emit OnClick(index);
    });
}

void TRadioGroup::SetItems(const QStringList& texts)
{
    qDeleteAll(m_buttons->buttons());
    for (int i = 0; i < texts.size(); ++i) {
        auto* button = new QRadioButton(texts[i]);
        m_buttons->addButton(button, i);
        // With 4 columns, item 5 lands in row 1, column 1.
        m_layout->addWidget(button, i / m_columns, i % m_columns);
    }
}

int TRadioGroup::GetIndex() const { return m_buttons->checkedId(); }

void TRadioGroup::SetIndex(int index)
{
    // An index without a button, such as -1, leaves the choice as it is.
    if (QAbstractButton* button = m_buttons->button(index))
        button->setChecked(true);
}

void TRadioGroup::SetItemEnabled(int index, bool isEnabled)
{
    m_buttons->button(index)->setEnabled(isEnabled);
}
