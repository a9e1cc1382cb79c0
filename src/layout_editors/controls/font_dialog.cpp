/*
 * Edits a stored font through Qt's own chooser and carries over only what the user has changed
 * there. SetFont comes first; Execute then notes what the chooser has made of that font, and
 * TakeChosen compares the chooser with this note. TakeChosen runs for the apply button and when
 * the form closes with OK, so a cancelled dialog keeps just what was applied before.
 */
#include "layout_editors/controls/font_dialog.h"

#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "interface/style/looks.h"
#include "layout_editors/controls/color_button.h"
#include "layouts/stored_colors.h"

#include <QFontDatabase>
#include <QKeyEvent>

// As a part of the form, it leaves Enter and Esc to that.
class TNqFontDialog::TChooser : public QFontDialog
{
public:
    TChooser()
    {
        // A QFontDialog is a window by default; as a plain widget it can lie in the layout of the
        // form.
        setWindowFlags(Qt::Widget);
        setOptions(NoButtons | DontUseNativeDialog);
        layout()->setContentsMargins(0, 0, 0, 0);
        setFixedSize(Scaled(720), Scaled(384));  // fits small screens
    }

    // Without its name, the style is looked for under that in the user's language, and not found.
    void ShowFont(QFont font)
    {
        for (const QString& style : QFontDatabase::styles(font.family()))
            if (QFontDatabase::weight(font.family(), style) == font.weight() &&
                QFontDatabase::italic(font.family(), style) == font.italic())
                font.setStyleName(style);
        setCurrentFont(font);
    }

    // Accepting or rejecting a QDialog ends here and would hide it; the chooser must stay visible
    // within the form.
    void done(int) override {}

protected:
    void keyPressEvent(QKeyEvent* event) override { event->ignore(); }
};

QFont ToQFont(const TConfigFont& font)
{
    // Sizes of -12 and 12 both give 12 points, and 0 gives 1, since QFont takes no point size
    // below 1.
    QFont result(font.name, std::max(1, std::abs(font.size)));
    result.setBold(font.style & TConfigFont::Bold);
    result.setItalic(font.style & TConfigFont::Italic);
    result.setUnderline(font.style & TConfigFont::Underline);
    result.setStrikeOut(font.style & TConfigFont::StrikeOut);
    return result;
}

static int StyleOf(const QFont& font)
{
    // All weights above Medium count as bold, so DemiBold is stored as Bold, too.
    return (font.weight() > QFont::Medium ? TConfigFont::Bold : 0) |
           (font.italic() ? TConfigFont::Italic : 0) | (font.underline() ? TConfigFont::Underline : 0) |
           (font.strikeOut() ? TConfigFont::StrikeOut : 0);
}

TNqFontDialog::TNqFontDialog(TNqForm* owner)
    : TNqForm(owner),
      m_chooser(new TChooser),
      m_color(new TColorButton("ColorBtn", "!!Farbe wählen"))
{
    auto* layout = new TDialogLayout(*this, "!!Schriftart wählen...");
    layout->Fields().addWidget(m_chooser);
    layout->Fields().addWidget(m_color, 0, Qt::AlignLeft);
    layout->AddOkAndCancel();
    m_apply = Named("ButtonApply", layout->AddSideButton("!!Übernehmen"));
    connect(m_apply, &QPushButton::clicked, this, &TNqFontDialog::Apply);
    connect(m_color, &TColorButton::OnChoose, this, [this] { m_isColorChosen = true; });
}

void TNqFontDialog::SetFont(const TConfigFont& font)
{
    m_font = font;
    m_chooser->ShowFont(ToQFont(font));
    m_color->SetColor(ColorFromStoredName(font.color));
    m_isColorChosen = false;
}

void TNqFontDialog::SetOptions(QFontDialog::FontDialogOptions options)
{
    // This replaces the whole set of options, so the two that the embedded chooser depends on are
    // added again.
    m_chooser->setOptions(options | QFontDialog::NoButtons | QFontDialog::DontUseNativeDialog);
}

bool TNqFontDialog::Execute()
{
    m_apply->setVisible(bool(OnApply));
    // Read back from the chooser rather than taken from m_font: for a missing family the two can
    // differ, and that must not look like a choice of the user.
    m_shown = m_chooser->currentFont();
    return ShowModal() == ModalOk;
}

void TNqFontDialog::Apply()
{
    TakeChosen();
    if (OnApply)
        OnApply();
}

void TNqFontDialog::closeEvent(QCloseEvent* event)
{
    if (ModalResult() == ModalOk)
        TakeChosen();
    TNqForm::closeEvent(event);
}

// What the chooser can't show stays until the user chooses something else: a family that is not installed,
// and the character set of a family.
void TNqFontDialog::TakeChosen()
{
    const QFont chosen = m_chooser->currentFont();
    // The note moves on with each call, so OK after an earlier apply takes over only what was
    // changed since.
    const QFont before = std::exchange(m_shown, chosen);
    if (chosen.family().compare(before.family(), Qt::CaseInsensitive) != 0) {
        m_font.name = chosen.family();
        m_font.charSet = TConfigFont().charSet;
    }
    if (chosen.pointSize() != before.pointSize()) {
        const int size = chosen.pointSize();
        // With limits of 8 and 72, a chosen 100 becomes 72. The first test also keeps std::clamp
        // from getting a lower limit above the upper one. A size that the user leaves alone is not
        // limited.
        m_font.size =
            MaxFontSize < MinFontSize || MaxFontSize == 0 ? size : std::clamp(size, MinFontSize, MaxFontSize);
    }
    if (StyleOf(chosen) != StyleOf(before))
        m_font.style = StyleOf(chosen);
    if (m_isColorChosen)
        m_font.color = ColorToStoredName(m_color->GetColor());
}
