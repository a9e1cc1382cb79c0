#include "dialogs/language_dialog.h"

#include "configuration/config.h"
#include "dialogs/dialogs_keys.h"
#include "foundation/text/language_libraries.h"
#include "foundation/text/translation.h"
#include "frame/language_flag.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "interface/forms/waiting.h"
#include "interface/style/looks.h"

#include <QFile>
#include <QRadioButton>

QIcon GetLanguageFlag(const QString& code)
{
    const QString file = ":/flags/" + code.toLower() + ".svg";
    return QIcon(QFile::exists(file) ? file : QString(":/flags/other.svg"));
}

// A caption, a radio button for each language, and the flag of the chosen one.
class TFormStdSpracheSelect::TLanguageRow : public QWidget
{
public:
    using TFlags = std::function<QIcon(const QString& code)>;

    // Without flags, none is shown.
    TLanguageRow(QGridLayout& rows, const QString& name, const QString& caption, const QStringList& codes,
                 const TFlags& flags)
        : m_caption(new QLabel(caption)),
          m_flag(new QLabel),
          m_flags(flags)
    {
        setObjectName(name);
        auto* buttons = MakeTightLayout<QGridLayout>(this, styleSpacing);
        buttons->setVerticalSpacing(0);
        const int columns = std::max(4, int(codes.size()) / 4 + 1);
        for (const QString& code : codes) {
            auto* button = new QRadioButton(code);
            button->setMinimumSize(Scaled(52), Scaled(Measure::Row));
            buttons->addWidget(button, int(m_buttons.size()) / columns, int(m_buttons.size()) % columns);
            connect(button, &QRadioButton::toggled, this, [this, code](bool isOn) {
                if (isOn)
                    Chosen(code);
            });
            m_buttons += button;
        }
        buttons->setColumnStretch(columns, 1);

        m_caption->setFixedHeight(Scaled(Measure::Row));
        m_flag->setFixedSize(Scaled(24), Scaled(Measure::Row));
        const int row = rows.rowCount();
        rows.addWidget(m_caption, row, 0, Qt::AlignTop);
        rows.addWidget(this, row, 1);
        rows.addWidget(m_flag, row, 2, Qt::AlignTop);
        SetOffered(true);
    }

    std::function<void(const QString& code)> OnChosen;

    const QString& Code() const { return m_code; }  // empty while none is chosen

    void Choose(const QString& code)  // if it is one of them
    {
        for (QRadioButton* button : std::as_const(m_buttons))
            if (button->text().compare(code, Qt::CaseInsensitive) == 0) {
                button->setChecked(true);
                setFocusProxy(button);
            }
    }

    void SetOffered(bool isOffered)
    {
        setHidden(!isOffered);
        m_caption->setHidden(!isOffered);
        m_flag->setHidden(!isOffered || !m_flags);
    }

private:
    void Chosen(const QString& code)
    {
        m_code = code;
        if (m_flags)
            m_flag->setPixmap(m_flags(code).pixmap(Scaled(24), Scaled(15)));
        if (OnChosen)
            OnChosen(code);
    }

    QLabel* m_caption;
    QLabel* m_flag;
    TFlags m_flags;
    QList<QRadioButton*> m_buttons;
    QString m_code;
};

TFormStdSpracheSelect::TFormStdSpracheSelect(TArvForm* owner) : TArvForm(owner)
{
    HelpContext = 5003;
    const TArvConfig& config = GetConfig();
    QStringList installed = config.GetViewerLanguages(true);
    GetLanguagePluginManager().RemoveUnavailableLanguages(installed);
    TLanguageRow::TFlags flags;
    TLanguageRow::TFlags flagsOfInterface;
    if (config.ShowLanguageFlags()) {
        flags = GetLanguageFlag;
        flagsOfInterface = [this](const QString& code) { return FlagOfInterfaceLanguage(*this, code); };
    }

    auto* layout = new TDialogLayout(*this, "!!Sprachumschaltung");
    auto* rows = new QGridLayout;
    layout->Fields().addLayout(rows);
    rows->setHorizontalSpacing(Scaled(16));
    auto* offered = new QLabel("!!verfügbare Sprachen");
    SetTextKind(*offered, TTextKind::Small);
    rows->addWidget(offered, 0, 1);
    m_interface = new TLanguageRow(*rows, "RadioGroup_Viewer", "!!Sprache Bedienoberfläche", installed,
                                   flagsOfInterface);
    m_data = new TLanguageRow(*rows, "RadioGroup_Data", "!!Sprache Datenbank", config.GetDatabaseLanguages(),
                              flags);
    m_documents = new TLanguageRow(*rows, "RadioGroup_Doku", "!!Sprache Dokumentation",
                                   config.GetDocumentLanguages(), flags);
    m_documents->SetOffered(false);
    layout->AddOkAndCancel();

    // A catalogue may have captions and prices for a language that the program lacks. Then none is chosen
    // here, so that "OK" keeps it.
    m_interface->Choose(config.GetViewerLanguage());
    m_data->Choose(config.GetDatabaseLanguage());
    m_documents->Choose(config.GetDocumentLanguage());
    m_interface->setFocus();  // else the keyboard would begin at the first language, chosen or not
    m_interface->OnChosen = [this](const QString& code) {
        for (TLanguageRow* row : {m_data, m_documents})
            if (!row->isHidden())
                row->Choose(code);
    };
}

void TFormStdSpracheSelect::SetDatabaseVisible(bool isVisible) { m_data->SetOffered(isVisible); }

void TFormStdSpracheSelect::SetDocumentationVisible(bool isVisible)
{
    const TArvConfig& config = GetConfig();
    const bool isOfUse =
        config.Read(keys::WithDocuments) || config.Read(keys::WithDocumentLanguage) || config.IsHostMode();
    m_documents->SetOffered(isVisible && isOfUse);
}

QIcon FlagOfInterfaceLanguage(const TArvForm& form, const QString& code)
{
    return FlagOfLibrary(form.GetLanguagePluginManager(), code, form.devicePixelRatio());
}

void TFormStdSpracheSelect::closeEvent(QCloseEvent* event)
{
    if (ModalResult() == ModalOk)
        StoreLanguages();
    TArvForm::closeEvent(event);
}

void TFormStdSpracheSelect::StoreLanguages()
{
    const auto cursor = CreateWaitCursor();
    TArvConfig& config = GetConfig();
    TUpdateGuard update(config);
    const QString shown = CurrentLanguage();
    if (!m_interface->Code().isEmpty())
        config.SetViewerLanguage(m_interface->Code());
    SetCurrentLanguage(shown);  // when storing fails, all windows go on in this one
    if (!m_data->Code().isEmpty())
        config.SetDatabaseLanguage(m_data->Code());
    if (!m_documents->Code().isEmpty())
        config.SetDocumentLanguage(m_documents->Code());
    update.Commit();
}
