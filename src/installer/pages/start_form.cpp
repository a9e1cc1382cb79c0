/*
 * Shows the installer's start window: a picture with a language list, up to four buttons that end
 * the dialog with their own result, and optional texts and places from a maker's design. The
 * constructor settles the language, the picture and which buttons show. RefreshTexts then fills
 * the texts and calls ArrangeControls, which places everything by hand and sets the window's size.
 * Arranging has to come after texts and visibility, because it measures the buttons by their
 * captions and leaves out hidden ones.
 */
#include "installer/pages/start_form.h"

#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "frame/language_flag.h"
#include "installer/setup/install_configuration.h"
#include "installer/setup/install_languages.h"
#include "installer/setup/setup_tools.h"
#include "interface/forms/component_translation.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/style/looks.h"

#include <QComboBox>

namespace {

constexpr int barHeight = 72;    // below the picture
// Counted when the picture is fitted, but not in setFixedSize, which measures a window without its
// frame.
constexpr int frameHeight = 40;  // of the window

}  // namespace

TFormStartDlg::TFormStartDlg(TArvForm& owner, TInstallRun& run)
    : TPictureForm(&owner),
      m_run(run),
      m_design(run.config),
      m_customName(Named("lb_Custom", new QLabel(this))),
      m_customText(Named("lb_KundenAdresse", new QLabel(this))),
      m_language(Named("cb_language", new QComboBox(this))),
      m_flag(Named("Flags", new QLabel(this)))
{
    setWindowFlag(Qt::FramelessWindowHint, false);
    // Closing the window by its frame gives the same result as the exit button.
    SetResultOfClosing(Exit);
    // The order of these calls is the order on screen, from left to right. The names are used
    // again to find the buttons in UpdateStartButtons and their places in a maker's design.
    AddButton("btn_exit", "!!&Beenden", Exit);
    AddButton("btnAcrobat", "!!&Acrobat installieren", InstallAcrobat);
    AddButton("btn_startCD", "!!&Start von CD", StartFromMedium);
    AddButton("Btn_Install", "!!&Installation starten", Install)->setDefault(true);
    m_buttons.last()->setFocus();
    SetTextKind(*m_customName, TTextKind::Name);
    for (QLabel* label : {m_customName, m_customText}) {
        label->setAlignment(Qt::AlignCenter);
        label->setWordWrap(true);
        label->setOpenExternalLinks(true);
    }

    // Comes before InstSprache is read, so that a language taken from the medium becomes the one
    // SetStartLanguage falls back on.
    TakeLanguageOfMedium(run.parameters);
    m_startLanguage = run.parameters.Value(params::InstSprache);
    for (const QString& code : ListOfferedLanguages(run.parameters, params::AvailLang, run.languages))
        m_language->addItem(LanguageNameForCode(run.languages, code), code);
    // activated reports only the user's choice. A signal for each change of index would also fire
    // from setCurrentIndex in SetStartLanguage and lead back into it.
    connect(m_language, &QComboBox::activated, this, &TFormStartDlg::StartLanguageChange);
    SetStartLanguage(m_startLanguage);

    const QPixmap own(m_design.IsWanted() ? m_design.Picture() : QString());
    const int heightBelow = Scaled(frameHeight + barHeight);
    // The pixmap is null without a wanted design, and also when the maker's picture can't be
    // loaded; both cases get the built-in picture.
    if (own.isNull())
        SetBuiltInPicture(heightBelow);
    else
        SetPicture(own, heightBelow);
    UpdateStartButtons();
}

QPushButton* TFormStartDlg::AddButton(const QString& name, const QString& caption, TResult result)
{
    QPushButton* button = MakeButton(name, caption, this, [this, result] { SetModalResult(result); });
    button->setParent(this);
    m_buttons += button;
    return button;
}

void TFormStartDlg::SetStartLanguage(const QString& code)
{
    QString chosen = code;
    // MatchFixedString ignores case, so "EN" finds an entry "en".
    int position = m_language->findData(code, Qt::UserRole, Qt::MatchFixedString);
    // With "de" at the start and "de" and "en" in the list, asking for "fr" shows the message and
    // selects "de". If the start language itself isn't in the list, no message appears: the
    // position stays -1, the list shows no selection, and the language is still passed on.
    if (position < 0 && m_language->count() > 0 && code != m_startLanguage) {
        const auto nameOf = [this](const QString& language) {
            const QString name = LanguageNameForCode(m_run.languages, language);
            return name.isEmpty() ? language : TranslateText(name);
        };
        ShowErrorMessage(TranslateText("!!Ungültiges Sprachkürzel") + u' ' + nameOf(code) + "\r\n" +
                         TranslateText("!!Default") + u' ' + nameOf(m_startLanguage));
        chosen = m_startLanguage;
        position = m_language->findData(chosen, Qt::UserRole, Qt::MatchFixedString);
    }
    m_language->setCurrentIndex(position);
    m_run.ChangeLanguage(chosen);
    ChangeInterfaceLanguage(CurrentLanguage());
    // Comes last because the flag is looked up by the language in the parameters.
    ShowLanguageFlag();
}

void TFormStartDlg::StartLanguageChange()
{
    ProposeLanguageOfUser(m_run.parameters, m_run.config);  // not later: it would replace his present choice
    SetStartLanguage(m_language->currentData().toString());
}

void TFormStartDlg::ShowLanguageFlag()
{
    m_flag->setVisible(m_run.config.ShowLanguageFlags());
    m_flag->setPixmap(
        FlagOfLibrary(m_run.languages, m_run.parameters.Value(params::InstSprache), devicePixelRatio())
            .pixmap(Scaled(24), Scaled(15)));
}

void TFormStartDlg::UpdateStartButtons()
{
    const bool isCdSet = m_run.parameters.IsOn(params::CdSatz);
    // findChild gives null for an unknown name, so these names must match those passed to
    // AddButton. A CD set hides both buttons.
    findChild<QPushButton*>("btnAcrobat")
        ->setVisible(m_run.parameters.IsOn(params::InstallAcrobatStart) && !isCdSet);
    findChild<QPushButton*>("btn_startCD")->setVisible(!IsDovrel(m_run.config) && !isCdSet);
}

void TFormStartDlg::RefreshTexts()
{
    SetCaption(m_run.parameters.Value(params::InstName));
    if (m_design.IsWanted()) {
        const QString name = m_design.Name();
        const QString link = m_design.Link();
        // A link needs a name to stand on; otherwise the name is set alone, even if empty. Both
        // parts are escaped because they become HTML, where an ampersand or a quotation mark has a
        // meaning of its own.
        m_customName->setText(
            link.isEmpty() || name.isEmpty()
                ? name
                : QString("<a href=\"%1\">%2</a>").arg(link.toHtmlEscaped(), name.toHtmlEscaped()));
        m_customName->setToolTip(link);
        m_customText->setText(m_design.Text(CurrentLanguage()));
    }
    // Without a wanted design both labels stay empty and are hidden here.
    for (QLabel* label : {m_customName, m_customText})
        label->setHidden(label->text().isEmpty());
    ArrangeControls();
}

// The usual arrangement: the buttons below the picture, the language at its top, the maker's texts below
// that.
void TFormStartDlg::ArrangeControls()
{
    const int space = Scaled(8);
    // One space is taken off in advance, because the loop adds one per button although there is
    // one gap fewer. Unscaled, two buttons of 100 need 40 + 108 + 108 = 256, which is 24 + 100 + 8
    // + 100 + 24.
    int needed = 2 * Scaled(24) - space;
    for (const QPushButton* button : std::as_const(m_buttons))
        needed += button->isHidden() ? 0 : button->sizeHint().width() + space;
    const QSize picture = PictureSize().expandedTo({needed, 0});  // a maker's logo may be small
    bool needsBar = false;
    int right = picture.width() - Scaled(24);
    // Runs from the last button to the first, as the row is aligned to the right. Unscaled, in a
    // picture 400 wide a last button of 100 covers 276 to 376, and the next one ends at 268. A
    // hidden button leaves no gap.
    for (int i = int(m_buttons.size()) - 1; i >= 0; --i) {
        QPushButton* button = m_buttons[i];
        if (button->isHidden())
            continue;
        const QSize size = button->sizeHint();
        button->setGeometry(right - size.width(), picture.height() + (Scaled(barHeight) - size.height()) / 2,
                            size.width(), size.height());
        right -= size.width() + space;
        // The bar below the picture is dropped when the design has a place for each button that
        // shows; a single one without a place keeps it.
        needsBar |= !m_design.IsWanted() || !m_design.HasPlace(button->objectName());
    }
    const QSize language = m_language->sizeHint().expandedTo({Scaled(150), 0});
    m_language->setGeometry(picture.width() - Scaled(24) - language.width(), Scaled(24), language.width(),
                            language.height());
    m_flag->setGeometry(m_language->x() - space - Scaled(24), m_language->y(), Scaled(24), language.height());
    m_customName->setGeometry(margin, Scaled(120), picture.width() - 2 * margin, Scaled(32));
    m_customText->setGeometry(margin, Scaled(160), picture.width() - 2 * margin, Scaled(80));
    // The usual places must be set by now: ApplyCustomLayout hands them to the design as its
    // starting point.
    if (m_design.IsWanted())
        ApplyCustomLayout();
    setFixedSize(picture.width(), picture.height() + (needsBar ? Scaled(barHeight) : 0));
}

void TFormStartDlg::ApplyCustomLayout()
{
    QWidgetList controls = {m_customName, m_customText, m_language, m_flag};
    for (QPushButton* button : std::as_const(m_buttons))
        controls += button;
    // PlaceOf receives the geometry that ArrangeControls has just set. Run twice without it, this
    // loop would start from places that were already moved.
    for (QWidget* control : std::as_const(controls))
        control->setGeometry(
            m_design.PlaceOf(control->objectName(), control->geometry(), PictureSize(), PictureScale()));
    m_customName->setAutoFillBackground(!m_design.IsNameTransparent());
}
