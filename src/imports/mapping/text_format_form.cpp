/*
 * Lets the user choose how text files are split into columns and shows the result at once in an
 * embedded preview. The combo box and the check box hold the state; their signals pass each change
 * on to the preview, which reads its file again.
 */
#include "imports/mapping/text_format_form.h"

#include "configuration/key_tree.h"
#include "foundation/files/paths.h"
#include "imports/mapping/file_format.h"
#include "interface/forms/form_building.h"
#include "interface/style/looks.h"

#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>

TFormFormatExcelAscii::TFormFormatExcelAscii(TArvForm& owner)
    : TArvForm(&owner),
      m_separator(Named("ComboBoxTrennzeichen", new QComboBox)),
      m_removeQuotes(Named("CheckBoxHochkomma", new QCheckBox("!!Hochkommata entfernen"))),
      m_preview(new TFormExcelGrid(*this))
{
    SetCaption("!!Format der ASCII-Datei...");
    for (const QString& separator : ImportSeparators())
        m_separator->addItem(SeparatorCaption(separator), separator);

    auto* fields = new QFormLayout;
    fields->addRow("!!Trennzeichen:", m_separator);
    fields->addRow(QString(), m_removeQuotes);
    auto* preview = new QWidget;
    auto* layout = MakeTightLayout<QVBoxLayout>(this, Scaled(8));
    layout->addLayout(fields);
    layout->addWidget(new QLabel("!!Vorschau:"));
    layout->addWidget(preview, 1);
    m_preview->EmbedInto(preview);

    // Filling the combo box chose its first entry before anything was connected, so the preview
    // needs the separator by hand. The check box needs no such call: it and the preview both start
    // without the removal of quotes.
    m_preview->SetSeparator(GetSeparator());
    connect(m_separator, &QComboBox::currentIndexChanged, this,
            [this] { m_preview->SetSeparator(GetSeparator()); });
    connect(m_removeQuotes, &QCheckBox::toggled, m_preview, &TFormExcelGrid::SetRemoveQuotes);
}

void TFormFormatExcelAscii::LoadSettings(const IArvConfigNat& config, const QString& key)
{
    // The position in ImportSeparators() is stored, not the separator, so another order there
    // would change the meaning of saved settings. Negative positions and those behind the end
    // become 0.
    const int separator = config.ReadInteger(ChildKey(key, "Trennzeichen"));
    m_separator->setCurrentIndex(separator < m_separator->count() ? std::max(separator, 0) : 0);
    m_removeQuotes->setChecked(config.ReadBool(ChildKey(key, "Hochkommata"), true));
}

void TFormFormatExcelAscii::SaveSettings(IArvConfigNat& config, const QString& key) const
{
    config.WriteInteger(ChildKey(key, "Trennzeichen"), m_separator->currentIndex());
    config.WriteBool(ChildKey(key, "Hochkommata"), GetRemoveQuotes());
}

bool TFormFormatExcelAscii::GetRemoveQuotes() const { return m_removeQuotes->isChecked(); }

QString TFormFormatExcelAscii::GetSeparator() const { return m_separator->currentData().toString(); }

void TFormFormatExcelAscii::SetFileList(const QStringList& files)
{
    // Without such a file, the preview stays as it is.
    const auto file = std::ranges::find_if(files, [](const QString& name) {
        return ExtractExtNoDot(name).compare("XLS", Qt::CaseInsensitive) != 0;
    });
    if (file != files.end())
        m_preview->LoadFile(*file);
}
