/*
 * Stacks the pages of a wizard under one title and keeps title, buttons and focus in step with the
 * page shown. ShowPage sets all of these, then emits PageShown, where a slot can still change the
 * ways with SetWays. The buttons only emit signals; whoever listens decides which page comes next.
 * HoldStep and eventFilter together drop a click that comes too early for "next" or the last step.
 */
#include "interface/forms/wizard_pages.h"

#include "foundation/text/translation.h"
#include "interface/forms/control_tools.h"
#include "interface/forms/form.h"
#include "interface/forms/form_building.h"
#include "interface/style/looks.h"

#include <QStackedWidget>

QWidget* MakeSectionCaption(const QString& text)
{
    THeading* caption = MakeCaption(text);
    caption->setContentsMargins(0, Scaled(8), 0, 0);
    return caption;
}

TWizardPages::TWizardPages(TNqForm& form)
    : m_title(Named("Titel", new THeading)),
      m_pages(Named("pctMain", new QStackedWidget)),
      m_buttons(MakeTightLayout<QHBoxLayout>(nullptr, Scaled(8))),
      m_back(MakeButton("btnBack", "!!< zurück", this, &TWizardPages::BackClicked)),
      m_next(MakeButton("btnNext", "!!weiter >", this, &TWizardPages::NextClicked))
{
    m_buttons->addStretch();
    m_buttons->addWidget(MakeButton("btnCancel", "!!Abbruch", &form, &QWidget::close));
    m_buttons->addWidget(m_back);
    m_buttons->addWidget(m_next);
    // Back and cancel get no filter, so HoldStep leaves them usable.
    m_next->installEventFilter(this);
    m_title->setContentsMargins(0, 0, 0, 0);
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(Scaled(24), Scaled(16), Scaled(24), Scaled(16));
    layout->setSpacing(Scaled(16));
    layout->addWidget(m_title);
    layout->addWidget(m_pages, 1);
    layout->addLayout(m_buttons);
    MakeTightLayout<QVBoxLayout>(&form)->addWidget(this);
}

void TWizardPages::AddPage(const QString& name, const QString& caption, QWidget* page)
{
    // Page and caption share one index, and Count() counts the captions. A page added to the stack
    // in another way would shift them against each other.
    m_pages->addWidget(Named(name, page));
    m_captions += caption;
}

int TWizardPages::CurrentPage() const { return m_pages->currentIndex(); }

void TWizardPages::ShowPage(int index)
{
    m_pages->setCurrentIndex(index);
    // Captions have their ampersands doubled: "A && B" is shown as "A & B".
    m_title->setText(TranslateText(m_captions[index]).replace("&&", "&"));
    // With three pages, index 0 leads only on, index 1 both ways, and index 2 only back.
    SetWays(index > 0, index < Count() - 1);
    emit PageShown();
    FocusPage();
}

void TWizardPages::showEvent(QShowEvent* event)
{
    QWidget::showEvent(event);
    FocusPage();
}

// The buttons were there before the pages, and would have the focus first.
void TWizardPages::FocusPage()
{
    if (QWidget* first = SortTabOrderByPosition(*this))
        first->setFocus();
}

void TWizardPages::SetLastStep(QPushButton& button)
{
    m_last = &button;
    button.installEventFilter(this);
    m_buttons->addWidget(&button);
}

void TWizardPages::SetWays(bool leadsBack, bool leadsOn)
{
    m_back->setEnabled(leadsBack);
    m_next->setEnabled(leadsOn);
    // Without a last step "next" stays the default button even when it is disabled. Otherwise the
    // default moves to the last step as soon as no way leads on.
    m_next->setDefault(leadsOn || !m_last);
    if (m_last)
        m_last->setDefault(!leadsOn);
}

void TWizardPages::HoldStep()
{
    // The queued call ends the hold when the event loop next delivers posted events, so it needs
    // no counterpart from the caller.
    m_isHeld = true;
    QMetaObject::invokeMethod(
        this, [this] { m_isHeld = false; }, Qt::QueuedConnection);
}

bool TWizardPages::eventFilter(QObject*, QEvent* event)
{
    // Dropping the press is enough, as a button does not click on a release alone. Shortcut covers
    // its access key.
    return m_isHeld && (event->type() == QEvent::MouseButtonPress || event->type() == QEvent::Shortcut);
}
