/*
 * Shows numbered HTML pages from the program's resources, one at a time, in a dialog window. The
 * contents button and the links inside a page both lead to ShowTopic, which settles on a page
 * number in m_context and lets RefreshTexts load it. RefreshTexts works from m_context alone, so
 * calling it again after a change of language brings the same topic in the new one.
 */
#include "viewer/help_window.h"

#include "foundation/text/encodings.h"
#include "foundation/text/translation.h"
#include "interface/forms/form_building.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"

#include <QBoxLayout>
#include <QFile>
#include <QKeyEvent>
#include <QTextBrowser>

namespace {

QString PageFile(const QString& language, int context)
{
    return ":/help/ARV" + language + '/' + QString::number(context) + ".html";
}

// The help page in the language of the interface, else in English.
QString ReadPage(int context)
{
    const QString language = QFile::exists(PageFile(CurrentLanguage(), context)) ? CurrentLanguage() : "EN";
    QFile file(PageFile(language, context));
    return file.open(QIODevice::ReadOnly) ? Utf8ToWide(file.readAll()) : QString();
}

}  // namespace

THelpWindow::THelpWindow(TArvForm* owner) : TArvForm(owner), m_page(new QTextBrowser)
{
    setWindowFlags(Qt::Dialog);
    SetCaption("!!Hilfe");
    auto* bar = new TBar(TBarKind::HeadingLine);
    bar->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    m_contents = bar->addAction(GetThemePicture("view-list-text"), "!!In&halt", this,
                                [this] { ShowTopic(helpContents); });

    m_page->setFrameShape(QFrame::NoFrame);
    // Left to itself, the browser would follow a link past ShowTopic, and m_context and the
    // contents button would keep to the old page.
    m_page->setOpenLinks(false);
    m_page->document()->setDocumentMargin(Scaled(24));
    m_page->document()->setDefaultStyleSheet(
        "h4 { margin-top: 20px; margin-bottom: 0 } td { padding: 2px 16px 2px 0 }");
    // A link to "12.html" gives 12. A name that is no number gives 0, which ShowTopic checks like
    // other topics.
    connect(m_page, &QTextBrowser::anchorClicked, this,
            [this](const QUrl& link) { ShowTopic(link.path().section(u'.', 0, 0).toInt()); });

    auto* layout = MakeTightLayout<QVBoxLayout>(this);
    layout->addWidget(bar);
    layout->addWidget(m_page);
    resize(Scaled(620), Scaled(640));
    m_page->setFocus();
}

void THelpWindow::ShowTopic(int context)
{
    // The English page decides whether a topic exists, since ReadPage falls back on it.
    m_context = QFile::exists(PageFile("EN", context)) ? context : helpContents;
    RefreshTexts();
    // Inside another window the form just changes its page.
    if (!isWindow())
        return;
    // A modal dialog locks all windows but those that stand above it.
    if (!isActiveWindow())
        StackAboveActiveWindow(*this);
    show();
    raise();
    activateWindow();
}

void THelpWindow::RefreshTexts()
{
    m_page->setHtml(ReadPage(m_context));
    m_contents->setEnabled(m_context != helpContents);
}

void THelpWindow::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_Escape)
        close();
    else
        TArvForm::keyPressEvent(event);
}
