/*
 * Gives the installer's pages their common frame: a heading and an info line that stay in place,
 * and a content area below that scrolls. The setters for headline and info only store the texts,
 * and RefreshTexts brings them to the labels. Derived pages fill the content through AddText and
 * Content, which work from their constructors on.
 */
#include "installer/pages/install_page.h"

#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/forms/form_building.h"
#include "interface/style/looks.h"

#include <QBoxLayout>
#include <QScrollArea>

QLabel* MakeParagraph(const QString& text)
{
    auto* label = new QLabel(text);
    label->setWordWrap(true);
    // Plain text keeps Qt from reading a text with angle brackets as markup.
    label->setTextFormat(Qt::PlainText);
    return label;
}

namespace {

// On a low screen the content scrolls, so that the buttons below it stay in sight.
QBoxLayout* AddScrollingContent(QBoxLayout& page)
{
    auto* content = new QWidget;
    auto* scroller = new QScrollArea;
    UseBareLook(*scroller);
    scroller->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    scroller->setWidget(content);
    for (QWidget* ground : {scroller->viewport(), content})
        SetGround(*ground, QPalette::Base);
    page.addWidget(scroller, 1);
    return MakeTightLayout<QVBoxLayout>(content, styleSpacing);
}

}  // namespace

TInstBaseForm::TInstBaseForm(TArvForm& owner, TInstHost& host, const QString& caption)
    : TArvForm(&owner),
      m_host(host),
      m_caption(caption),
      m_headline(caption),
      m_heading(new THeading({}, TTextKind::Name)),
      m_info(MakeParagraph())
{
    m_heading->setContentsMargins({});
    SetTextKind(*m_info, TTextKind::Second);
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(Scaled(24), Scaled(24), Scaled(24), Scaled(24));
    layout->addWidget(m_heading);
    layout->addWidget(m_info);
    layout->addSpacing(Scaled(16));
    // Added last, so the heading and info line stay above the scrolling part.
    m_content = AddScrollingContent(*layout);
}

QString TInstBaseForm::WithName(const QString& text) const
{
    // Translated before the name is filled in, as the lookup needs the text with its %s intact.
    return WideFormat(TranslateText(text), {Parameters().Value(params::InstName)});
}

void TInstBaseForm::RefreshTexts()
{
    m_heading->setText(TranslateText(m_headline));
    m_info->setText(WithName(m_infoText));
    // An empty info line is hidden so that it takes no room in the layout.
    m_info->setHidden(m_infoText.isEmpty());
}

QLabel* TInstBaseForm::AddText(const QString& text)
{
    QLabel* label = MakeParagraph(text);
    m_content->addWidget(label);
    return label;
}
