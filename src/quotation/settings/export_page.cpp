#include "quotation/settings/export_page.h"

#include "configuration/config.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/processes.h"
#include "interface/edits/file_edits.h"
#include "interface/forms/form_building.h"
#include "interface/forms/wizard_pages.h"
#include "interface/style/looks.h"
#include "quotation/exports/file_exporter.h"
#include "quotation/page_building.h"
#include "quotation/quotation_keys.h"

#include <QButtonGroup>
#include <QFormLayout>
#include <QRadioButton>
#include <QStandardPaths>
#include <QTabWidget>

TFormExportConfig::TFormExportConfig(TArvForm& owner)
    : TTamselOptForm(&owner),
      m_types(new QButtonGroup(this)),
      m_quoteTemplate(Named("FNE_Quote", new TNqFileNameEdit)),
      m_orderTemplate(Named("FNE_Order", new TNqFileNameEdit)),
      m_editor(Named("FNE_Notepad", new TNqFileNameEdit))
{
    for (TNqFileNameEdit* edit : {m_quoteTemplate, m_orderTemplate}) {
        edit->request.filter = "!!HTML-Dateien (*.htm*)|*.htm*";
        edit->request.folder = GetHtmlFolder();
    }
    auto* pages = Named("PCtrl", new QTabWidget);
    pages->addTab(MakeTypePage(), "!!Allgemein");
    pages->addTab(MakeTemplatePage(), "!!HTML-Export");
    MakeTightLayout<QVBoxLayout>(this)->addWidget(pages);
}

QWidget* TFormExportConfig::MakeTypePage()
{
    auto* page = Named("RG_Export", new QWidget);
    QFormLayout* rows = MakeSettingsRows(*page);
    rows->addRow(MakeSectionCaption("!!Standard"));
    for (int type = 0; type < exportTypeCount; ++type) {
        m_types->addButton(new QRadioButton, type);
        m_types->button(type)->setEnabled(IsExportTypeAvailable(TExportType(type)));
        rows->addRow(m_types->button(type));
    }
    return page;
}

QWidget* TFormExportConfig::MakeTemplatePage()
{
    auto* page = new QWidget;
    QFormLayout* rows = MakeSettingsRows(*page);
    rows->addRow("!!HTML - Vorlage für Angebot", MakeTemplateRow(*m_quoteTemplate, "btn_Quote"));
    rows->addRow("!!HTML - Vorlage für  Bestellung", MakeTemplateRow(*m_orderTemplate, "Btn_Order"));
    rows->addRow("!!Editor für HTML-Dateien", m_editor);
    return page;
}

QLayout* TFormExportConfig::MakeTemplateRow(TNqFileNameEdit& edit, const QString& buttonName)
{
    QPushButton* button = MakeButton(buttonName, "!!Bearbeiten", this, [this, &edit] {
        if (SafeFileExists(edit.text()))
            StartProcess(m_editor->text(), {ToDiskPath(edit.text())});
    });
    const auto update = [button](const QString& file) { button->setEnabled(SafeFileExists(file)); };
    connect(&edit, &QLineEdit::textChanged, button, update);
    update({});
    auto* row = MakeTightLayout<QHBoxLayout>(nullptr, Scaled(8));
    row->addWidget(&edit, 1);
    row->addWidget(button);
    return row;
}

void TFormExportConfig::RefreshTexts()
{
    for (QAbstractButton* button : m_types->buttons())
        button->setText(GetExportTypeName(TExportType(m_types->id(button))));
}

QString TFormExportConfig::GetHtmlFolder() const
{
    const QString folder = QFileInfo(GetQuotationConfig().GetProjectFileName()).path() + "/html";
    QDir().mkpath(folder);
    return folder;
}

QString TFormExportConfig::GetDefaultEditor() { return QStandardPaths::findExecutable("xdg-open"); }

QStringList TFormExportConfig::Shown() const
{
    return {QString::number(m_types->checkedId()), m_editor->text(), m_quoteTemplate->text(),
            m_orderTemplate->text()};
}

void TFormExportConfig::LoadSettings()
{
    const TArvConfig& config = GetQuotationConfig();
    if (QAbstractButton* type = m_types->button(config.Read(keys::ExportType)))
        type->setChecked(true);
    const QString editor = config.Read(keys::HtmlEditor);  // perhaps on a colleague's computer
    m_editor->setText(SafeFileExists(editor) ? editor : GetDefaultEditor());
    m_quoteTemplate->setText(config.ReadPath(keys::QuoteTemplate.key, GetHtmlFolder() + u'/'));
    m_orderTemplate->setText(config.ReadPath(keys::OrderTemplate.key, GetHtmlFolder() + u'/'));
    m_loaded = Shown();
}

void TFormExportConfig::WriteSettings()
{
    const QStringList shown = Shown();
    if (shown == m_loaded)
        return;
    TArvConfig& config = GetQuotationConfig();
    TUpdateGuard update(config);
    if (shown[0] != m_loaded[0])
        config.Write(keys::ExportType, m_types->checkedId());
    if (shown[1] != m_loaded[1])
        config.Write(keys::HtmlEditor, m_editor->text());
    if (shown[2] != m_loaded[2])
        config.Write(keys::QuoteTemplate, m_quoteTemplate->text());
    if (shown[3] != m_loaded[3])
        config.Write(keys::OrderTemplate, m_orderTemplate->text());
    update.Commit();
}
