/*
 * Keeps the registered pages by name and shows the chosen one beside a list of the names. A
 * TGalleryPage object enters its function in the map behind Pages(); a change of the list's row
 * leads to OpenChosenPage, which makes the widget at its first showing and finds it in m_pages
 * from then on. ShowPage takes the same path by setting the row, and SavePages goes through
 * ShowPage. The texts in the list are the keys of the map, so they must stay untranslated.
 */
#include "gallery_form.h"

#include "foundation/text/translation.h"
#include "interface/forms/component_translation.h"
#include "interface/style/style.h"

#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QDir>
#include <QFrame>
#include <QHBoxLayout>
#include <QListWidget>
#include <QStackedWidget>
#include <map>

namespace {

auto& Pages()
{
    static std::map<QString, std::function<QWidget*(TDemo&)>> pages;
    return pages;
}

}  // namespace

// Entering is all that happens here, and the page itself is made later. A name that is already
// taken ends the program, so a clash shows at the first start and not as a page that is silently
// lost.
TGalleryPage::TGalleryPage(const QString& name, const std::function<QWidget*(TDemo&)>& makePage)
{
    if (!Pages().emplace(name, makePage).second)
        qFatal("Two pages of the gallery are called %s.", qPrintable(name));
}

// Wraps the function in one that ignores the demo and hands it on, so both kinds share one map and
// one check for double names.
TGalleryPage::TGalleryPage(const QString& name, const std::function<QWidget*()>& makePage)
    : TGalleryPage(name, [makePage](TDemo&) { return makePage(); })
{}

QStringList GalleryPageNames()
{
    QStringList names;
    // The map gives the names in sorted order, independent of the order in which the source files
    // entered them.
    for (const auto& [name, makePage] : Pages())
        names += name;
    return names;
}

QWidget* MakePageOfForms(const QList<TNqForm*>& forms)
{
    auto* page = new QWidget;
    auto* layout = new QVBoxLayout(page);
    for (TNqForm* form : forms) {
        auto* window = new QFrame;
        window->setFrameShape(QFrame::StyledPanel);
        form->EmbedInto(window);
        // Aligned to the left, a form keeps its own width instead of being drawn out to that of
        // the page.
        layout->addWidget(window, 0, Qt::AlignLeft);
    }
    layout->addStretch();
    return page;
}

TGalleryForm::TGalleryForm(TDemo& demo) : m_demo(demo), m_list(new QListWidget), m_stack(new QStackedWidget)
{
    SetCaption("Orvane");
    SetMainForm(this);
    m_list->addItems(GalleryPageNames());
    m_list->setMaximumWidth(ScaleForDpi(200));
    // No row is chosen in the constructor, so no page is made before the list or ShowPage asks for
    // one.
    connect(m_list, &QListWidget::currentRowChanged, this, &TGalleryForm::OpenChosenPage);

    auto* languages = new QComboBox;
    languages->addItems({"DE", "EN", "US", "FR"});
    languages->setCurrentText(CurrentLanguage());
    connect(languages, &QComboBox::currentTextChanged, this,
            [this](const QString& code) { m_demo.SetLanguage(code); });
    auto* dark = new QCheckBox("Dark");
    connect(dark, &QCheckBox::toggled, [](bool isDark) { QApplication::setPalette(MakePalette(isDark)); });

    auto* left = new QVBoxLayout;
    left->addWidget(m_list);
    left->addWidget(languages);
    left->addWidget(dark);
    auto* layout = new QHBoxLayout(this);
    layout->addLayout(left);
    layout->addWidget(m_stack, 1);
    resize(ScaleForDpi(1680), ScaleForDpi(860));  // the catalogue page needs it

    m_idleTimer.callOnTimeout(this, &TGalleryForm::DoIdle);
    m_idleTimer.start(100);
}

QWidget* TGalleryForm::ShowPage(const QString& name)
{
    // The name must be one of GalleryPageNames(): for another, indexOf gives -1 and there is no
    // current item for OpenChosenPage to read. If the row is already the current one, no signal
    // comes and the page shown stays.
    m_list->setCurrentRow(int(GalleryPageNames().indexOf(name)));
    for (int round = 0; round < 3; ++round)  // a scroll bar that comes changes the layout again
        QApplication::processEvents();
    while (!DoIdle()) {
    }
    return m_stack->currentWidget();
}

void TGalleryForm::SavePages(const QStringList& names, const QString& folder)
{
    QDir().mkpath(folder);
    for (const QString& name : names)
        ShowPage(name)->grab().save(folder + '/' + name + ".png");
}

void TGalleryForm::OpenChosenPage()
{
    const QString name = m_list->currentItem()->text();
    // A reference into the hash: a new name gets a null entry here, and the assignment below fills
    // it. Nothing else may be inserted in m_pages while it is in use.
    QWidget*& page = m_pages[name];
    if (!page) {
        page = Pages().at(name)(m_demo);
        m_stack->addWidget(page);
        TranslateComponent(page);
    }
    m_stack->setCurrentWidget(page);
}

// As the viewer's main window does: a parts list gets its icons then. True when no work is left.
bool TGalleryForm::DoIdle()
{
    bool done = true;
    if (auto* page = qobject_cast<TArvForm*>(m_stack->currentWidget()))
        page->ForEachForm([&](TArvForm& form) { form.DoIdle(done); });
    return done;
}
