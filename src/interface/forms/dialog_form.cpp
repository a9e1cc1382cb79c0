#include "interface/forms/dialog_form.h"

#include "foundation/text/translation.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/message_text.h"
#include "interface/style/looks.h"

#include <QBoxLayout>
#include <QClipboard>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QLabel>
#include <QStyle>

TDialogForm::TDialogForm(const QString& caption)
    : m_layout(new TDialogLayout(*this, caption)),
      m_picture(new QLabel),
      m_text(new TMessageText),
      m_fields(new QVBoxLayout)
{
    m_picture->setContentsMargins(0, 0, Scaled(8), 0);
    m_picture->hide();
    m_text->hide();

    auto* body = new QVBoxLayout;
    body->addStrut(Scaled(320));  // room for the window's title
    body->addWidget(m_text);
    body->addLayout(m_fields);
    auto* top = new QHBoxLayout;
    top->addWidget(m_picture, 0, Qt::AlignTop);
    top->addLayout(body, 1);
    top->setAlignment(body, Qt::AlignVCenter);
    m_layout->Fields().addLayout(top);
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
    return m_isHtml ? m_text->toPlainText() : TranslateText(m_textKey).replace("\r\n", "\n");
}

void TDialogForm::SetPicture(const QIcon& picture)
{
    m_isMessage = true;
    m_layout->Heading().hide();
    const int size = style()->pixelMetric(QStyle::PM_MessageBoxIconSize, nullptr, this);
    m_picture->setPixmap(picture.pixmap(size));
    m_picture->setVisible(!picture.isNull());
}

QPushButton* TDialogForm::AddButton(const QString& caption, int result)
{
    return m_layout->AddButton(caption, result);
}

void TDialogForm::SetMainStep(QPushButton& button) { m_layout->SetMainStep(button); }

void TDialogForm::AddOkAndCancel() { m_layout->AddOkAndCancel(); }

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
