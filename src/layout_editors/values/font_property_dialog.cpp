/*
 * Shows the font and the row height of a property and lets the user change both. ChooseFont() and
 * TakeParentFont() change only the working copy m_font and then call ShowFont(), which refreshes
 * the labels and the sample. The row height has no copy of its own and lives in its number field.
 * Store() writes both back to the property.
 */
#include "foundation/text/translation.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "layout_editors/controls/font_dialog.h"
#include "layout_editors/controls/number_field.h"
#include "layout_editors/controls/preview_area.h"
#include "layout_editors/controls/rows.h"
#include "layout_editors/values/value_dialogs.h"
#include "layouts/stored_colors.h"

namespace {

class TFormPrintPropertyDlgFont : public TPropertyDialog
{
public:
    explicit TFormPrintPropertyDlgFont(TPrintPropertyFont& property);

protected:
    void Store() override;

private:
    void ShowFont();
    void ChooseFont();
    void TakeParentFont();

    TPrintPropertyFont& m_property;
    TConfigFont m_font;
    QLabel* m_name = Named("lb_name", new QLabel);
    QLabel* m_size = Named("lb_size", new QLabel);
    QLabel* m_style = Named("lb_Style", new QLabel);
    TNumberField* m_rowHeight = new TNumberField(
        "EditZeilenAbstand", {.maximum = 15, .keptDecimals = 4, .step = 0.1, .largeStep = 1});
    TPreviewArea* m_sample = Named("LabelBeispiel", new TPreviewArea({Scaled(360), Scaled(96)}));
};

TFormPrintPropertyDlgFont::TFormPrintPropertyDlgFont(TPrintPropertyFont& property)
    : TPropertyDialog("!!Schriftart auswählen..."),
      m_property(property),
      m_font(property.Font)
{
    Add(MakeCaption("!!Aktuelle Einstellung:"));
    QFormLayout& rows = AddRows();
    rows.addRow("!!Name:", m_name);
    rows.addRow("!!Grösse:", m_size);
    rows.addRow("!!Stil:", m_style);
    rows.addRow("!!Zeilenabstand:", m_rowHeight);
    m_rowHeight->SetValue(property.RowHeight);
    m_style->setWordWrap(true);
    // By default a QLabel guesses the format, and text that looks like markup would be shown as
    // rich text.
    for (QLabel* label : {m_name, m_size, m_style})
        label->setTextFormat(Qt::PlainText);
    Layout().Fields().addWidget(
        MakeButton("ButtonFont", "!!Schriftart wählen...", this, &TFormPrintPropertyDlgFont::ChooseFont), 0,
        Qt::AlignLeft);
    Add(m_sample);
    // Lifts the upper limit of the width, so that the layout can stretch the sample across the
    // dialog.
    m_sample->setMaximumWidth(QWIDGETSIZE_MAX);
    connect(Layout().AddSideButton("!!Standardschriftart übernehmen..."), &QPushButton::clicked, this,
            &TFormPrintPropertyDlgFont::TakeParentFont);
    // Reads m_font at each painting, so after a change an update() of the sample is enough.
    m_sample->OnPaint = [this](QPainter& painter) {
        painter.fillRect(m_sample->rect(), Qt::white);
        painter.setPen(ColorFromStoredName(m_font.color));
        painter.setFont(ToQFont(m_font));
        painter.drawText(m_sample->rect(), Qt::AlignCenter, TranslateText("!!Beispiel"));
    };
    ShowFont();
}

void TFormPrintPropertyDlgFont::ShowFont()
{
    QStringList styles;
    // Bit i of the style belongs to entry i of FontStyleNames(). The counter moves on for each
    // name, whether its bit is set or not: a style of 5, binary 101, picks the first and the third
    // name.
    for (int i = 0; const QString& style : FontStyleNames())
        if (m_font.style >> i++ & 1)
            styles += TranslateText(style);
    m_name->setText(m_font.name);
    // Shown without its sign, so a stored -12 reads 12.
    m_size->setText(QString::number(std::abs(m_font.size)));
    m_style->setText(styles.isEmpty() ? TranslateText("!!Normal") : styles.join(", "));
    m_sample->update();
}

void TFormPrintPropertyDlgFont::ChooseFont()
{
    TNqFontDialog dialog(this);
    dialog.SetFont(m_font);
    dialog.SetOptions(QFontDialog::ScalableFonts);
    // If Execute() returns false, m_font stays as it is and ShowFont() shows the same values
    // again.
    if (dialog.Execute())
        m_font = dialog.GetFont();
    ShowFont();
}

void TFormPrintPropertyDlgFont::TakeParentFont()
{
    // Without a parent property that holds a font, nothing changes. Otherwise its values are
    // copied into the dialog and reach the property only through Store().
    const auto* parent = dynamic_cast<const TPrintPropertyFont*>(m_property.FindParentProperty());
    if (!parent)
        return;
    m_font = parent->Font;
    m_rowHeight->SetValue(parent->RowHeight);
    ShowFont();
}

void TFormPrintPropertyDlgFont::Store()
{
    m_property.Font = m_font;
    m_property.RowHeight = m_rowHeight->GetValue();
}

}  // namespace

TPropertyDialogPtr MakeFontDialog(TPrintPropertyFont& font)
{
    return std::make_unique<TFormPrintPropertyDlgFont>(font);
}
