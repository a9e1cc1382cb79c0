/*
 * Builds a grid of radio buttons whose ids are their places in the list of texts, so that index,
 * id and cell come from one number.
 */
#include "interface/edits/radio_group.h"

#include "interface/forms/form_building.h"
#include "interface/style/looks.h"

#include <QButtonGroup>
#include <QGridLayout>
#include <QRadioButton>

TRadioGroup::TRadioGroup(const QString& name, const QString& caption, int columns)
    : m_columns(columns),
      m_buttons(new QButtonGroup(this)),
      m_layout(MakeTightLayout<QGridLayout>(this, Scaled(8)))
{
    setObjectName(name);
    m_layout->setHorizontalSpacing(Scaled(16));
    if (!caption.isEmpty())
        m_layout->addWidget(MakeCaption(caption), 0, 0, 1, columns);
    connect(m_buttons, &QButtonGroup::idToggled, this, [this](int index, bool isOn) {
        // A change toggles two buttons; reporting only the one switched on gives one signal.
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
        // Row 0 belongs to the caption: with 3 columns, item 4 goes to row 2, column 1.
        m_layout->addWidget(button, 1 + i / m_columns, i % m_columns);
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
