#include "gallery.h"

#include "foundation/language_libraries.h"
#include "foundation/translation.h"
#include "interface/application.h"
#include "interface/component_translation.h"
#include "interface/form.h"

#include <QCheckBox>
#include <QComboBox>
#include <QCommandLineParser>
#include <QDir>
#include <QHBoxLayout>
#include <QListWidget>
#include <QStackedWidget>
#include <QStyleFactory>
#include <QToolTip>
#include <map>

namespace {

auto& Pages()
{
    static std::map<QString, QWidget* (*)()> pages;
    return pages;
}

void UsePalette(bool dark)
{
    QPalette palette = QApplication::style()->standardPalette();
    if (dark) {
        palette = QPalette(QColor(0x31, 0x36, 0x3b), QColor(0x2a, 0x2e, 0x32));
        palette.setColor(QPalette::Base, QColor(0x1b, 0x1e, 0x20));
        palette.setColor(QPalette::Highlight, QColor(0x3d, 0xae, 0xe9));
        palette.setColor(QPalette::Link, QColor(0x1d, 0x99, 0xf3));
        palette.setColor(QPalette::ToolTipBase, palette.color(QPalette::Window));
        palette.setColor(QPalette::ToolTipText, palette.color(QPalette::WindowText));
    }
    QApplication::setPalette(palette);
    QToolTip::setPalette(palette);
}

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
    }

    // One picture a page, named after it.
    void SavePages(const QString& folder)
    {
        QDir().mkpath(folder);
        for (int i = 0; i < m_stack->count(); ++i) {
            m_list->setCurrentRow(i);
            QApplication::processEvents();
            const QString name = std::next(Pages().begin(), i)->first.mid(2).toLower().replace(' ', '_');
            m_stack->currentWidget()->grab().save(folder + '/' + name + ".png");
        }
    }

protected:
    void RefreshTexts() override
    {
        for (int i = 0; i < m_list->count(); ++i)
            m_list->item(i)->setText(TranslateText(std::next(Pages().begin(), i)->first));
    }

private:
    QListWidget* m_list;
    QStackedWidget* m_stack;
};

}  // namespace

bool AddGalleryPage(const char* caption, QWidget* (*makePage)())
{
    return Pages().emplace(QString::fromUtf8(caption), makePage).second;
}

int main(int argc, char** argv)
{
    TNqApplication application(argc, argv);
    QApplication::setStyle(QStyleFactory::create("Fusion"));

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
    ChangeInterfaceLanguage(options.value("language"));
    UsePalette(options.isSet("dark"));

    TGalleryForm form;
    form.resize(form.ScaleForDpi(900), form.ScaleForDpi(600));
    form.show();
    if (options.isSet("save")) {
        form.SavePages(options.value("save"));
        return 0;
    }
    return QApplication::exec();
}
