/*
 * Edits one record in a modal dialog, or adds several in a row. The form works on its own copy of
 * the record: SetDataSet fills the editors from it, the checks and the caller's save step get that
 * copy or one made from it, and the caller's record is written by CopyBackTo after OK. OK is acted
 * on in closeEvent, which keeps the dialog open when a check or the save step refuses. SetDataSet
 * must come before SetMode, because titles and help are chosen by the record's table.
 */
#include "editing/record_dialog.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/records/editable_record.h"
#include "editing/edit_helpers.h"
#include "editing/editor_panel.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/message_dialogs.h"

#include <QCloseEvent>
#include <QGuiApplication>
#include <QLabel>
#include <QPushButton>

namespace {

struct TTitles
{
    QString caption;
    QString ofChange;
    QString ofInsert;
    int changeHelp = 0;
    int insertHelp = 0;
};

TTitles TitlesOf(const TArvConfig& config, const QString& table)
{
    if (table == MAT)
        return {"!!Materialstamm bearbeiten", "!!Material ändern", "!!Material anlegen", 8109, 8108};
    if (table == POOLENTRY)
        return {"!!Zeichnungen bearbeiten", "!!Zeichnung ändern", "!!Zeichnung anlegen", 8103, 8102};
    if (table == POOL)
        return {"!!Zeichnungsvarianten bearbeiten", "!!Zeichnungsvariante ändern",
                "!!Zeichnungsvariante anlegen", 8106, 8106};
    if (table == DOKU)
        return {"!!Dokumente bearbeiten", "!!Dokument ändern", "!!Dokument anlegen", 8129, 8129};
    // The pattern is translated first and the table's caption put in afterwards, so the text to
    // translate is the same for every table.
    const auto about = [&](const QString& title) {
        return WideFormat(TranslateText(title), {config.GetTableCaption(table)});
    };
    return {about("!!%s bearbeiten"), about("!!%s ändern"), about("!!%s einfügen")};
}

}  // namespace

bool EditRecordDialog(TArvForm& owner, const TRecordClass& recordClass, TArvDatenSatz& dataSet,
                      const TRecordDialogOptions& options)
{
    return ShowRecordEditDialog(owner, recordClass, dataSet, options, TRecordEditMode::Change);
}

bool InsertRecordDialog(TArvForm& owner, const TRecordClass& recordClass, TArvDatenSatz& dataSet,
                        const TRecordDialogOptions& options)
{
    return ShowRecordEditDialog(owner, recordClass, dataSet, options, TRecordEditMode::Insert);
}

bool AddRecordsDialog(TArvForm& owner, const TRecordClass& recordClass, TArvDatenSatz& dataSet,
                      const TRecordDialogOptions& options)
{
    return ShowRecordEditDialog(owner, recordClass, dataSet, options, TRecordEditMode::InsertSeveral);
}

// When several records are added, false does not mean that none was stored: it also comes back
// when the user cancels after SaveAndAddMore has stored some.
bool ShowRecordEditDialog(TArvForm& owner, const TRecordClass& recordClass, TArvDatenSatz& dataSet,
                          const TRecordDialogOptions& options, TRecordEditMode mode)
{
    TFormDatensatzRecordEdit dialog(owner, recordClass, options);
    dialog.SetDataSet(dataSet);
    dialog.SetMode(mode);
    if (dialog.ShowModal() != ModalOk)
        return false;
    dialog.CopyBackTo(dataSet);
    return true;
}

TFormDatensatzRecordEdit::TFormDatensatzRecordEdit(TArvForm& owner, TRecordClass recordClass,
                                                   TRecordDialogOptions options)
    : TTamselDataRecordForm(&owner),
      m_recordClass(std::move(recordClass)),
      m_options(std::move(options)),
      m_layout(new TDialogLayout(*this, {})),
      m_panel(std::make_unique<TEditUserControls>(*this))
{
    m_layout->Fields().addWidget(m_panel.get());
    m_saveAndMore = m_layout->AddSideButton("!!Speichern und weitere hinzufügen");
    m_saveAndMore->setObjectName("btnSaveAndMore");
    m_saveAndMore->hide();
    connect(m_saveAndMore, &QPushButton::clicked, this, &TFormDatensatzRecordEdit::SaveAndAddMore);
    m_ok = m_layout->AddOkAndCancel();
    m_ok->setObjectName("btnOk");
}

TFormDatensatzRecordEdit::~TFormDatensatzRecordEdit() = default;

std::unique_ptr<TArvDatenSatz> TFormDatensatzRecordEdit::CopyOf(const TArvDatenSatz& dataSet) const
{
    std::unique_ptr<TArvDatenSatz> copy = m_recordClass();
    copy->AssignFrom(dataSet);
    return copy;
}

void TFormDatensatzRecordEdit::SetDataSet(const TArvDatenSatz& dataSet)
{
    // The columns are set up by the first call only, so later records must be of the same table.
    if (!m_workingCopy)
        LoadColumns(dataSet.GetTableName());
    // Stays as it was given and serves SaveAndAddMore as the pattern for each further record.
    m_startingCopy = CopyOf(dataSet);
    m_workingCopy = CopyOf(dataSet);
    UpdateHelpContext();
    ReadValues();
}

void TFormDatensatzRecordEdit::LoadColumns(const QString& table)
{
    TEditFelder columns;
    // Taken once and copied; the pointer is cleared, so the caller's object is not used after
    // this.
    if (const TEditFelder* given = std::exchange(m_options.columns, nullptr))
        columns = *given;
    else
        columns.LoadTableFields(table, GetConfig(), false);
    // Backwards, because deleting an entry shifts those behind it.
    for (int i = columns.Count() - 1; i >= 0; --i)
        if (columns.GetField(i).GetTableName() != table)
            columns.Delete(i);
    m_panel->Init(columns);
    ApplyReadOnlyAndColours();
}

void TFormDatensatzRecordEdit::SetMode(TRecordEditMode mode)
{
    m_mode = mode;
    const bool isForSeveral = mode == TRecordEditMode::InsertSeveral;
    m_saveAndMore->setVisible(isForSeveral);
    // The default button is the one the Enter key presses: on to the next record when several are
    // added, otherwise OK.
    m_saveAndMore->setDefault(isForSeveral);
    m_ok->setDefault(!isForSeveral);
    UpdateTitles();
    UpdateHelpContext();
}

void TFormDatensatzRecordEdit::SetEditAllowed(bool isAllowed)
{
    m_isEditAllowed = isAllowed;
    ApplyReadOnlyAndColours();
}

void TFormDatensatzRecordEdit::ApplyReadOnlyAndColours()
{
    for (int i = 0; i < m_panel->EditorCount(); ++i) {
        const bool isReadOnly = !m_isEditAllowed || m_panel->GetColumn(i).ReadOnly;
        m_panel->SetEditorReadOnly(i, isReadOnly);
        m_panel->SetEditorColor(i, isReadOnly ? palette().color(QPalette::Window) : QColor());
    }
}

void TFormDatensatzRecordEdit::UpdateTitles()
{
    const TTitles titles = TitlesOf(GetConfig(), m_workingCopy->GetTableName());
    SetCaption(TranslateText(titles.caption));
    m_layout->Heading().setText(
        TranslateText(m_mode == TRecordEditMode::Change ? titles.ofChange : titles.ofInsert));
}

void TFormDatensatzRecordEdit::UpdateHelpContext()
{
    const TTitles titles = TitlesOf(GetConfig(), m_workingCopy->GetTableName());
    HelpContext = m_mode == TRecordEditMode::Change ? titles.changeHelp : titles.insertHelp;
}

void TFormDatensatzRecordEdit::RefreshTexts()
{
    // Without a record there is no table to take the titles from.
    if (m_workingCopy)
        UpdateTitles();
    m_panel->RefreshCaptions(GetConfig().GetViewerLanguage());
}

void TFormDatensatzRecordEdit::showEvent(QShowEvent* event)
{
    TTamselDataRecordForm::showEvent(event);
    // A spontaneous event comes from the window system, for instance when a minimised window is
    // restored; the focus then stays where the user left it.
    if (!event->spontaneous())
        m_panel->FocusEditor(m_options.focusIndex);
}

bool TFormDatensatzRecordEdit::HasUnstoredInput() const { return m_panel->CountChanged() > 1; }

void TFormDatensatzRecordEdit::closeEvent(QCloseEvent* event)
{
    // The save step is optional, and RunSaveStep returns false without one, so its absence is
    // tested first. Any result but OK skips the checks and the saving.
    if (ModalResult() == ModalOk && !(CanSave() && (!m_options.save || RunSaveStep())))
        event->ignore();
    else
        TTamselDataRecordForm::closeEvent(event);
}

void TFormDatensatzRecordEdit::ReadValues() { m_panel->ReadFromDataSet(*m_workingCopy); }

void TFormDatensatzRecordEdit::WriteValues()
{
    QGuiApplication::inputMethod()->commit();  // a word that an on-screen keyboard still holds back
    m_panel->WriteToDataSet(*m_workingCopy);
}

void TFormDatensatzRecordEdit::CopyBackTo(TArvDatenSatz& dataSet)
{
    if (ModalResult() != ModalOk)  // else they are there, with what the steps have made of them
        WriteValues();
    dataSet.AssignFrom(*m_workingCopy);
}

bool TFormDatensatzRecordEdit::CanSave()
{
    // Comes first, since the checks on key, mandatory and naming fields read the working copy. The
    // chain stops at the first refusal, so the user gets one message at a time, and the caller's
    // own check sees only a record that passed the others.
    WriteValues();
    return CheckInput() && CheckTooLongFields() && CheckPrimaryKey() && CheckMandatoryFields() &&
           CheckNamingFields() && (!m_options.check || m_options.check(*this, *m_workingCopy));
}

bool TFormDatensatzRecordEdit::CheckInput()
{
    int first = -1;
    // Backwards, so that every faulty editor is marked and first ends at the lowest index: with
    // errors in 2 and 5 it becomes 5, then 2.
    for (int i = m_panel->EditorCount() - 1; i >= 0; --i) {
        if (const QString error = m_panel->GetEditor(i)->InputError(); !error.isEmpty()) {
            m_panel->ShowError(i, error);
            first = i;
        }
    }
    if (first >= 0)
        m_panel->FocusEditor(first);
    return first < 0;
}

bool TFormDatensatzRecordEdit::CheckTooLongFields()
{
    QStringList captions;
    int first = -1;
    for (int i = m_panel->EditorCount() - 1; i >= 0; --i) {
        // Too long is only a question: after a yes the record goes on as it is. Prepending makes
        // up for the backward walk, so the captions stand in the order of the editors.
        if (!m_panel->IsEditorValueValid(i)) {
            captions.prepend(m_panel->GetLabelCaption(i));
            first = i;
        }
    }
    captions.removeDuplicates();
    if (captions.isEmpty() || ConfirmSaveWithTooLongFields(captions) == ModalYes)
        return true;
    m_panel->FocusEditor(first);
    return false;
}

bool TFormDatensatzRecordEdit::CheckPrimaryKey()
{
    if (m_options.allowEmptyKey)
        return true;
    const QStringList keyFields =
        GetConfig().GetDataBaseDescription()->GetPrimaryKeyFields(m_workingCopy->GetTableName());
    QList<int> editors;
    // One value is enough: of three key fields, the second alone lets the record pass. The value
    // is not trimmed, so a blank counts as one.
    for (const QString& field : keyFields) {
        if (!m_workingCopy->GetRecord().GetValue(field).isEmpty())
            return true;
        if (const int index = m_panel->IndexOfEditorByField(field); index >= 0)
            editors += index;
    }
    // The key needs only one value, so the error stands at the first editor.
    return Refuse(editors.mid(0, 1), "!!Primärschlüssel darf nicht leer sein!");
}

bool TFormDatensatzRecordEdit::CheckMandatoryFields()
{
    QList<int> editors;
    for (int i = 0; i < m_panel->EditorCount(); ++i) {
        const TEditFeld& column = m_panel->GetColumn(i);
        // An editor whose GetTexts gives something is left out; for the others, a value of blanks
        // counts as empty.
        if (column.isMandatory && !m_panel->GetEditor(i)->GetTexts() &&
            TrimWide(column.GetRecordValue(m_workingCopy->GetRecord())).isEmpty())
            editors += i;
    }
    return editors.isEmpty() || Refuse(editors, "!!Mussfelder dürfen nicht leer sein!");
}

bool TFormDatensatzRecordEdit::CheckNamingFields()
{
    QList<int> editors;
    // One filled field out of the list will do, and an empty list demands nothing.
    for (const QString& field : m_options.namingFields) {
        if (!TrimWide(m_workingCopy->GetRecord().GetValue(field)).isEmpty())
            return true;
        editors += m_panel->IndexOfEditorByField(field);
    }
    return editors.isEmpty() || Refuse(editors, "!!Mussfelder dürfen nicht leer sein!");
}

// Marks the editors, tells the user and focuses the first. The result is false in every case, so
// that a check can end in it directly.
bool TFormDatensatzRecordEdit::Refuse(const QList<int>& emptyEditors, const QString& message)
{
    for (const int index : emptyEditors)
        m_panel->ShowError(index, "!!Bitte ausfüllen");
    ShowInfoMessage(message);
    m_panel->FocusEditor(emptyEditors.value(0, -1));
    return false;
}

// On a copy, so that a failure leaves nothing behind for the next try.
bool TFormDatensatzRecordEdit::RunSaveStep()
{
    std::unique_ptr<TArvDatenSatz> saved = CopyOf(*m_workingCopy);
    if (!m_options.save || !m_options.save(*this, *saved))
        return false;
    // What the step has made of the record becomes the new working copy, which CopyBackTo then
    // hands on.
    m_workingCopy = std::move(saved);
    return true;
}

void TFormDatensatzRecordEdit::SaveAndAddMore()
{
    if (!CanSave() || !RunSaveStep())
        return;
    // The next record starts from the one first given, not from what was just typed. prepareNext
    // has to change the copy before ReadValues shows it.
    m_workingCopy = CopyOf(*m_startingCopy);
    if (m_options.prepareNext)
        m_options.prepareNext(*m_workingCopy);
    ReadValues();
    m_panel->FocusFirstEditable();
}
