#include "dialogs/configure_form.h"

#include "interface/edits/file_edits.h"
#include "interface/forms/component_translation.h"
#include "interface/forms/control_tools.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "interface/style/looks.h"

#include <QButtonGroup>
#include <QCloseEvent>
#include <QFormLayout>
#include <QRadioButton>

TConfigureForm::TConfigureForm(TArvDbsNat& database, TNqForm* owner, const QString& caption)
    : TArvForm(owner),
      m_database(database),
      m_home(new QWidget),
      m_panel(new QWidget),
      m_rows(MakeTightLayout<QFormLayout>(m_panel, styleSpacing))
{
    auto* layout = new TDialogLayout(*this, caption);
    layout->Fields().addWidget(m_home);
    layout->AddOkAndCancel();
    m_panel->setObjectName("PanelControls");
    m_rows->setHorizontalSpacing(Scaled(16));
    MakeTightLayout<QVBoxLayout>(m_home);
    m_home->layout()->addItem(new QSpacerItem(Scaled(520), 0, QSizePolicy::Minimum, QSizePolicy::Fixed));
    m_home->layout()->addWidget(m_panel);
}

TConfigureForm::~TConfigureForm() { delete m_panel.data(); }

void TConfigureForm::EmbedControls(QWidget* parent)
{
    QWidget* host = parent ? parent : m_home;
    if (!host->layout())
        MakeTightLayout<QVBoxLayout>(host);
    host->layout()->addWidget(m_panel);
    TranslateComponent(m_panel);  // the page may have been translated already
}

bool TConfigureForm::WhileClosed(const std::function<void()>& work)
{
    const bool wasOpen = m_database.IsConnected();
    m_database.SetConnected(false);
    if (m_database.IsConnected())
        return false;
    try {
        work();
    } catch (const std::exception&) {
        m_database.SetConnected(wasOpen);
        throw;
    }
    m_database.SetConnected(wasOpen);
    return true;
}

QLabel* TConfigureForm::AddSection(const QString& caption)
{
    auto* label = new QLabel(caption);
    SetTextKind(*label, TTextKind::Caption);
    label->setContentsMargins(0, m_rows->rowCount() == 0 ? 0 : Scaled(12), 0, 0);
    m_rows->addRow(label);
    return label;
}

QLineEdit* TConfigureForm::AddFolder(const QString& caption, const QString& name)
{
    auto* edit = new TNqFileNameEdit(TFileEditKind::Folder);
    edit->setObjectName(name);
    edit->request.title = "!!Datenbankverzeichnis auswählen";
    m_rows->addRow(caption, edit);
    return edit;
}

void TConfigureForm::AddCodings(TNqPersistStringType widest)
{
    const QStringList captions = {"!!ANSI-String", "!!UTF-8 Codierung", "!!Unicode-String"};
    auto* choices = new QWidget;
    choices->setObjectName("rgrNqPersistStringType");
    auto* line = MakeTightLayout<QHBoxLayout>(choices, Scaled(24));
    m_codings = new QButtonGroup(choices);
    for (int coding = 0; coding <= int(widest); ++coding) {
        m_codings->addButton(new QRadioButton(captions[coding]), coding);
        line->addWidget(m_codings->button(coding));
    }
    line->addStretch();
    m_codingRows = {AddSection("!!Codierung für internationalen Einsatz"), choices};
    m_rows->addRow(choices);
}

void TConfigureForm::ShowCoding(TNqPersistStringType coding, bool isOffered)
{
    m_codings->button(std::min(int(coding), int(m_codings->buttons().size()) - 1))->setChecked(true);
    for (QWidget* row : m_codingRows)
        m_rows->setRowVisible(row, isOffered);
}

TNqPersistStringType TConfigureForm::ChosenCoding() const
{
    return TNqPersistStringType(m_codings->checkedId());
}

// The buttons were there before the controls, and would have the focus first.
void TConfigureForm::showEvent(QShowEvent* event)
{
    TArvForm::showEvent(event);
    SortTabOrderByPosition(*this);
    for (QWidget* control : m_home->findChildren<QWidget*>()) {
        if (!focusWidget() && (control->focusPolicy() & Qt::TabFocus))
            control->setFocus();
    }
}

void TConfigureForm::closeEvent(QCloseEvent* event)
{
    if (ModalResult() == ModalOk && !SaveSettings())
        event->ignore();
    else
        TArvForm::closeEvent(event);
}
