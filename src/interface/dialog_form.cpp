/*
 * Builds the common frame of a dialog: a heading or a picture, a text, room for fields, and a row
 * of buttons. Each button's id in the group is its modal result, so a click goes straight to
 * SetModalResult. The text is kept as its untranslated key, from which RefreshTexts fills the text
 * widget.
 */
#include "interface/dialog_form.h"

#include "foundation/translation.h"
#include "interface/looks.h"
#include "interface/message_text.h"

#include <QBoxLayout>
#include <QButtonGroup>
#include <QClipboard>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>
#include <QStyle>

TDialogForm::TDialogForm(const QString& caption)
    : m_heading(new THeading(caption)),
      m_picture(new QLabel),
      m_text(new TMessageText),
      m_fields(new QVBoxLayout),
      m_buttonRow(new QHBoxLayout),
      m_buttons(new QButtonGroup(this))
{
    SetCaption(caption);
    m_heading->setContentsMargins(0, 0, 0, Scaled(8));
    m_picture->setContentsMargins(0, 0, Scaled(8), 0);
    m_picture->hide();
    m_text->hide();
    // This stretch stays item 0 of the row. It pushes the buttons to the right, and AddButton and
    // SetMainStep count on it.
    m_buttonRow->addStretch();
    connect(m_buttons, &QButtonGroup::idClicked, this, &TDialogForm::SetModalResult);

    auto* body = new QVBoxLayout;
    body->addStrut(Scaled(320));  // room for the window's title
    body->addWidget(m_text);
    body->addLayout(m_fields);
    auto* top = new QHBoxLayout;
    top->addWidget(m_picture, 0, Qt::AlignTop);
    top->addLayout(body, 1);
    top->setAlignment(body, Qt::AlignVCenter);

    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(Scaled(24), Scaled(20), Scaled(24), Scaled(20));
    layout->addWidget(m_heading);
    layout->addLayout(top);
    layout->addSpacing(Scaled(16));
    layout->addLayout(m_buttonRow);
    // The window follows its content, for example when the text is shown or hidden, and the user
    // can't resize it.
    layout->setSizeConstraint(QLayout::SetFixedSize);
}

void TDialogForm::SetText(const QString& text, bool isHtml)
{
    m_textKey = text;
    m_isHtml = isHtml;
    m_text->setVisible(!text.isEmpty());
    RefreshTexts();
}

// As it was given: the line end behind a headline is no part of it.
QString TDialogForm::Text() const
{
    // With HTML the key holds markup, so the readable text comes from the widget.
    return m_isHtml ? m_text->toPlainText() : TranslateText(m_textKey).replace("\r\n", "\n");
}

void TDialogForm::SetPicture(const QIcon& picture)
{
    // This only takes effect at the next RefreshTexts, so a message sets its picture before its
    // text.
    m_isMessage = true;
    m_heading->hide();
    const int size = style()->pixelMetric(QStyle::PM_MessageBoxIconSize, nullptr, this);
    m_picture->setPixmap(picture.pixmap(size));
    m_picture->setVisible(!picture.isNull());
}

QPushButton* TDialogForm::AddButton(const QString& caption, int result)
{
    auto* button = new QPushButton(caption);
    // Index 1 is right behind the stretch, and -1 appends: "Help", "OK" and then a cancel button
    // give Cancel, Help, OK.
    m_buttonRow->insertWidget(result == ModalCancel ? 1 : -1, button);  // the way out stands first
    // The result must not be -1, for which QButtonGroup would choose an id of its own.
    m_buttons->addButton(button, result);
    return button;
}

void TDialogForm::SetMainStep(QPushButton& button)
{
    m_buttonRow->removeWidget(&button);
    m_buttonRow->addWidget(&button);
    button.setDefault(true);
    // Tab follows the order on the screen, not that of creation. Item 0 is the stretch and has no
    // widget, so the first pair is items 1 and 2.
    for (int i = 2; i < m_buttonRow->count(); ++i)
        setTabOrder(m_buttonRow->itemAt(i - 1)->widget(), m_buttonRow->itemAt(i)->widget());
}

void TDialogForm::AddOkAndCancel()
{
    AddButton("!!Abbrechen", ModalCancel);
    SetMainStep(*AddButton("!!OK", ModalOk));
}

void TDialogForm::RefreshTexts()
{
    const QString text = TranslateText(m_textKey);
    if (m_isHtml)
        m_text->setHtml(text);
    else if (m_isMessage)
        m_text->SetMessage(text);
    else
        m_text->setPlainText(text);
}

void TDialogForm::keyPressEvent(QKeyEvent* event)
{
    if (event->matches(QKeySequence::Copy))
        QGuiApplication::clipboard()->setText(Text());
    else
        TNqForm::keyPressEvent(event);
}
