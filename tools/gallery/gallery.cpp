/*
 * Shows all registered pages in one window with a list to choose from, or saves a picture of each
 * and ends. AddGalleryPage fills the map behind Pages(), and the constructor of TGalleryForm makes
 * a widget from each entry, so a page has to be entered before the form is constructed. Map order,
 * list rows and stack indexes are one and the same sequence, and switching, naming the pictures
 * and translating the captions all rely on that.
 */
#include "gallery.h"

#include "foundation/text/language_libraries.h"
#include "foundation/text/translation.h"
#include "frame/arv_form.h"
#include "interface/forms/component_translation.h"
#include "interface/forms/form.h"
#include "interface/style/application.h"
#include "interface/style/style.h"

#include <QCheckBox>
#include <QComboBox>
#include <QCommandLineParser>
#include <QDir>
#include <QHBoxLayout>
#include <QListWidget>
#include <QStackedWidget>
#include <QTimer>
#include <map>

namespace {

// The map is built at the first call, so a page can be entered during static initialisation,
// whatever order the source files are initialised in. It sorts by the untranslated caption.
auto& Pages()
{
    static std::map<QString, QWidget* (*)()> pages;
    return pages;
}

void UsePalette(bool dark) { QApplication::setPalette(MakePalette(dark)); }

class TGalleryForm : public TNqForm
{
public:
    TGalleryForm() : m_list(new QListWidget), m_stack(new QStackedWidget)
    {
        SetCaption("Orvane");
        SetMainForm(this);
        for (const auto& [caption, makePage] : Pages()) {
            m_list->addItem(TranslateText(caption));
            m_stack->addWidget(makePage());
        }
        m_list->setMaximumWidth(ScaleForDpi(200));
        connect(m_list, &QListWidget::currentRowChanged, m_stack, &QStackedWidget::setCurrentIndex);
        m_list->setCurrentRow(0);

        auto* languages = new QComboBox;
        languages->addItems({"DE", "EN", "US", "FR"});
        // Set before the signal is connected, as choosing the text would otherwise start a change
        // of language while the window is still being built.
        languages->setCurrentText(CurrentLanguage());
        connect(languages, &QComboBox::currentTextChanged, this, &ChangeInterfaceLanguage);
        auto* dark = new QCheckBox("Dark");
        connect(dark, &QCheckBox::toggled, this, &UsePalette);

        auto* left = new QVBoxLayout;
        left->addWidget(m_list);
        left->addWidget(languages);
        left->addWidget(dark);
        auto* layout = new QHBoxLayout(this);
        layout->addLayout(left);
        layout->addWidget(m_stack, 1);

        m_idleTimer.callOnTimeout(this, &TGalleryForm::DoIdle);
        m_idleTimer.start(100);
    }

    // One picture a page, named after it.
    void SavePages(const QString& folder)
    {
        QDir().mkpath(folder);
        for (int i = 0; i < m_stack->count(); ++i) {
            m_list->setCurrentRow(i);
            for (int round = 0; round < 3; ++round)  // a scroll bar that comes changes the layout again
                QApplication::processEvents();
            // Repeats the idle work until none is left, so that the picture isn't taken of a
            // half-finished page.
            while (!DoIdle()) {
            }
            // Cuts the two marks in front of the caption: "!!Eigenschaften" is saved as
            // eigenschaften.png. The name comes from the key and not from the list, so it is the
            // same in each language.
            const QString name = std::next(Pages().begin(), i)->first.mid(2).toLower().replace(' ', '_');
            m_stack->currentWidget()->grab().save(folder + '/' + name + ".png");
        }
    }

protected:
    void RefreshTexts() override
    {
        // Translates from the keys again, because the items hold just the text of the language
        // before.
        for (int i = 0; i < m_list->count(); ++i)
            m_list->item(i)->setText(TranslateText(std::next(Pages().begin(), i)->first));
    }

private:
    // As the viewer's main window does: a parts list gets its icons then. True when no work is left.
    bool DoIdle()
    {
        bool done = true;
        // A page of another type leaves done at true, so the loop in SavePages ends after one call
        // for it.
        if (auto* page = qobject_cast<TArvForm*>(m_stack->currentWidget()))
            page->ForEachForm([&](TArvForm& form) { form.DoIdle(done); });
        return done;
    }

    QListWidget* m_list;
    QStackedWidget* m_stack;
    QTimer m_idleTimer;
};

}  // namespace

bool AddGalleryPage(const char* caption, QWidget* (*makePage)())
{
    // emplace keeps an entry that is already there: a second page with the same caption isn't
    // taken, and the result is false.
    return Pages().emplace(QString::fromUtf8(caption), makePage).second;
}

int main(int argc, char** argv)
{
    TNqApplication application(argc, argv);

    QCommandLineParser options;
    options.addHelpOption();
    options.addOptions({
        {"save", "Save a picture of every page in this folder and end.", "folder"},
        {"language", "DE, EN, US or FR.", "code", "DE"},
        {"dark", "Start with a dark palette."},
    });
    options.process(application);

    TNqLPluginManager languages;
    ActivateLanguageLibraries(languages);
    // Has to come before the form, whose constructor translates the captions and asks for the
    // current language.
    ChangeInterfaceLanguage(options.value("language"));
    if (options.isSet("dark"))
        UsePalette(true);

    TGalleryForm form;
    form.resize(form.ScaleForDpi(1680), form.ScaleForDpi(860));  // the catalogue page needs it
    form.show();
    if (options.isSet("save")) {
        form.SavePages(options.value("save"));
        return 0;
    }
    return QApplication::exec();
}
