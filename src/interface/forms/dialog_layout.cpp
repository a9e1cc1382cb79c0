#include "interface/forms/dialog_layout.h"

#include "interface/forms/form.h"
#include "interface/style/looks.h"

#include <QButtonGroup>
#include <QPushButton>

TDialogLayout::TDialogLayout(TNqForm& form, const QString& caption)
    : QVBoxLayout(&form),
      m_heading(new THeading(caption)),
      m_fields(new QVBoxLayout),
      m_buttonRow(new QHBoxLayout),
      m_buttons(new QButtonGroup(&form))
{
    form.SetCaption(caption);
    m_heading->setContentsMargins(0, 0, 0, Scaled(8));
    m_buttonRow->addStretch();
    connect(m_buttons, &QButtonGroup::idClicked, &form, &TNqForm::SetModalResult);

    setContentsMargins(Scaled(24), Scaled(20), Scaled(24), Scaled(20));
    addWidget(m_heading);
    addLayout(m_fields, 1);
    addSpacing(Scaled(16));
    addLayout(m_buttonRow);
    setSizeConstraint(QLayout::SetFixedSize);
}

QPushButton* TDialogLayout::AddButton(const QString& caption, int result)
{
    auto* button = new QPushButton(caption);
    // The way out stands first.
    m_buttonRow->insertWidget(result == ModalCancel ? m_sideCount + 1 : -1, button);
    m_buttons->addButton(button, result);
    return button;
}

QPushButton* TDialogLayout::AddSideButton(const QString& caption)
{
    auto* button = new QPushButton(caption);
    m_buttonRow->insertWidget(m_sideCount++, button);
    return button;
}

void TDialogLayout::AddSideNote(QLabel& note) { m_buttonRow->insertWidget(m_sideCount++, &note); }

void TDialogLayout::SetMainStep(QPushButton& button)
{
    m_buttonRow->removeWidget(&button);
    m_buttonRow->addWidget(&button);
    button.setDefault(true);
}

QPushButton* TDialogLayout::AddOkAndCancel()
{
    AddButton("!!Abbrechen", ModalCancel);
    QPushButton* ok = AddButton("!!OK", ModalOk);
    SetMainStep(*ok);
    return ok;
}
