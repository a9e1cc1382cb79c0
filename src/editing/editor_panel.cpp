/*
 * Builds a label, an editor and a hidden error line for each usable column, and carries values
 * between these editors and a record. Init must come first, as it creates the rows;
 * ReadFromDataSet then fills them and remembers both the stored value and what the editor made of
 * it, and WriteToDataSet and CountChanged compare against that memory. Each change of an editor
 * runs through EditorChanged, which checks the length and brings other editors of the same text
 * into line. Labels are registered with the form, which hands them back by the same index.
 */
#include "editing/editor_panel.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/records/editable_record.h"
#include "editing/edit_control_functions.h"
#include "editing/edit_helpers.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "frame/arv_form.h"
#include "interface/forms/form_building.h"
#include "interface/style/looks.h"

#include <QGridLayout>
#include <QScreen>
#include <QScrollBar>

namespace {

// The least width of an editor, in characters, for columns that are narrower or give no width.
constexpr int leastEditorChars = 30;
// Caps the minimum width, before scaling, so that a long field does not force the panel wide.
constexpr int widestEditor = 400;
constexpr int roomAroundPanel = 280;  // on the screen, for the rest of a dialog and the desktop's bars

}  // namespace

TEditUserControls::TEditUserControls(TArvForm& form) : m_form(form)
{
    UseBareLook(*this);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    SetLayout();
}

// Starts an empty grid. Setting a new widget makes the scroll area delete the previous one
// together with the labels in it, so this serves for the first layout and for each Reset.
void TEditUserControls::SetLayout()
{
    auto* rows = new QWidget;
    m_grid = MakeTightLayout<QGridLayout>(rows);
    m_grid->setHorizontalSpacing(Scaled(16));
    m_grid->setVerticalSpacing(Scaled(8));
    // The editors' column takes all spare width, while labels keep what they need.
    m_grid->setColumnStretch(1, 1);
    m_grid->setAlignment(Qt::AlignTop);
    setWidget(rows);
    // This has to follow setWidget, which switches the background filling on.
    rows->setAutoFillBackground(false);
    // A widget that is put into an already visible scroll area stays hidden until it is shown
    // explicitly.
    rows->show();
}

void TEditUserControls::Reset()
{
    // The editors go first, while their parent widget still exists, and the form forgets its rows
    // before SetLayout deletes the labels.
    m_rows.clear();
    m_form.ClearEditorRows();
    SetLayout();
}

void TEditUserControls::Init(const TEditFelder& columns)
{
    Reset();
    const auto description = m_form.GetConfig().GetDataBaseDescription();
    for (int i = 0; i < columns.VisibleCount(); ++i) {
        const TEditFeld& column = *columns.GetVisibleField(i);
        // A column that the database description does not know gives null here and is left out, so
        // an editor's index can be lower than its column's position among the visible ones.
        const TArvDataBaseField* field = description->FindFieldByKey(column.key);
        if (field && field->DataType() != TDataType::Binary)
            AddRow(column);
    }
    // Captions are set last because they are written into labels and editors that must exist by
    // then.
    RefreshCaptions(m_form.GetConfig().GetViewerLanguage());
}

// Each takes two rows of the grid: the second is for its error.
void TEditUserControls::AddRow(const TEditFeld& column)
{
    // Taken before the row is appended, so it is the new row's own index. It stays right for the
    // callback below, since rows are only appended until Reset removes them all.
    const int index = EditorCount();
    auto editor = CreateEditControl({.owner = m_form,
                                     .dbs = m_form.GetDbs(),
                                     .parent = widget(),
                                     .value = {},
                                     .displayLanguage = m_form.GetConfig().GetViewerLanguage(),
                                     .dataLanguage = m_form.GetDatabaseLanguage(),
                                     .field = column.GetFieldName(),
                                     .table = column.GetTableName(),
                                     .canChangeCatalogue = true});
    // A column bound to one language keeps its editor on that language; the others stay with the
    // languages passed above.
    if (editor->GetTexts() && !column.UseCurrentLanguage)
        editor->SetLanguage(column.language);
    editor->SetReadOnly(column.ReadOnly);
    editor->SetOnChange([this, index](TNqEditControl&) { EditorChanged(index); });
    // A column 10 characters wide is measured as 30. The result is then held to the scaled
    // maximum, and the ignored size policy lets the layout stretch the editor beyond it.
    const int width = CharsToPixels(editor->GetFont(), std::max(column.width, leastEditorChars));
    editor->Widget()->setMinimumWidth(std::min(width, Scaled(widestEditor)));
    editor->Widget()->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);

    auto* label = new QLabel;
    // Captions are data, so characters that look like markup must appear as they are.
    label->setTextFormat(Qt::PlainText);
    if (column.isMandatory)
        SetTextKind(*label, TTextKind::Caption);
    auto* error = new QLabel;
    error->setObjectName(column.GetFieldName() + "_Error");
    SetTextKind(*error, TTextKind::Error);

    // The editor with index 3 lies in grid row 6 and its error in row 7.
    m_grid->addWidget(label, 2 * index, 0);
    m_grid->addWidget(editor->Widget(), 2 * index, 1);
    m_grid->addWidget(error, 2 * index + 1, 1);
    error->hide();
    m_form.AddEditorRow(column.key, label, editor->Widget());
    m_rows.push_back({column, std::move(editor), error});
}

void TEditUserControls::RefreshCaptions(const QString& language)
{
    // The accessible name repeats the caption because the label is a separate widget that a screen
    // reader would not connect with the editor.
    for (int i = 0; i < EditorCount(); ++i) {
        const QString caption =
            GetColumn(i).GetCaption(m_form.GetConfig(), language, editGlobals.ShowFieldNames);
        m_form.GetEditorRowLabel(i)->setText(caption);
        GetEditor(i)->Widget()->setAccessibleName(caption);
    }
}

void TEditUserControls::ReadFromDataSet(const TArvDatenSatz& dataSet)
{
    for (int i = 0; i < EditorCount(); ++i) {
        TRow& row = m_rows[size_t(i)];
        TNqEditControl& editor = *row.editor;
        // Editors of another table, or of a field that the record lacks, keep their content and
        // their remembered values.
        if (editor.GetTable() != dataSet.GetTableName() || !row.column.RecordHasField(dataSet.GetRecord()))
            continue;
        row.storedValue = row.column.GetRecordValue(dataSet.GetRecord());
        // The record's texts may be newer than those that are stored under their number.
        if (const TArvMultiSprache* texts = dataSet.GetMultiLanguage(editor.GetTable(), editor.GetField()))
            editor.SetTexts(*texts);
        else
            editor.SetValue(row.storedValue);
        // Read back from the editor rather than copied, since the editor may show an empty stored
        // value as "0.00". Comparing with the stored value would then report a change that nobody
        // made.
        row.valueAtFirst = editor.GetValue();
        // A value can be too long already when it is loaded, before the user types anything.
        ShowError(i, LengthError(editor));
    }
}

void TEditUserControls::WriteToDataSet(TArvDatenSatz& dataSet) const
{
    for (const TRow& row : m_rows) {
        const QString& table = row.editor->GetTable();
        const QString& field = row.editor->GetField();
        if (table != dataSet.GetTableName())
            continue;
        QString value = row.editor->GetValue();
        // "No" and "0.00" fill a mandatory field, else it could not be saved with them.
        const bool mayStayEmpty = dataSet.IsStored() && !row.column.isMandatory;
        // An untouched editor normally gives back the stored value. If that was empty and the
        // editor shows "0.00", a stored record with an optional field keeps the empty value, while
        // a new record or a mandatory field gets "0.00".
        if (value == row.valueAtFirst && (mayStayEmpty || !row.storedValue.isEmpty()))
            value = row.storedValue;
        // Texts are handed over with all their languages, so the single value worked out above
        // plays no part for them.
        if (const TArvMultiSprache* texts = row.editor->GetTexts())
            dataSet.SetMultiLanguageValue(table, field, *texts);
        else
            dataSet.SetValue(table, field, m_form.GetDbs().TruncateToFieldLength(value, table, field));
    }
}

int TEditUserControls::CountChanged() const
{
    // A value that was changed and then changed back does not count.
    return int(std::ranges::count_if(
        m_rows, [](const TRow& row) { return row.editor->GetValue() != row.valueAtFirst; }));
}

TNqEditControl* TEditUserControls::GetEditor(int index) const
{
    // Null for an index out of range is what lets the other operations do nothing for such an
    // index.
    return index >= 0 && index < EditorCount() ? m_rows[size_t(index)].editor.get() : nullptr;
}

int TEditUserControls::IndexOfEditorByField(const QString& field) const
{
    // The table is not compared, and where a field has several editors, the first one is found.
    const auto found =
        std::ranges::find_if(m_rows, [&](const TRow& row) { return row.editor->GetField() == field; });
    return found == m_rows.end() ? -1 : int(found - m_rows.begin());
}

QString TEditUserControls::GetLabelCaption(int index) const
{
    return GetEditor(index) ? m_form.GetEditorRowLabel(index)->text() : QString();
}

bool TEditUserControls::IsEditorValueValid(int index) const
{
    return IsEditControlValueValid(GetEditor(index));
}

void TEditUserControls::FocusEditor(int index)
{
    TNqEditControl* editor = GetEditor(index);
    // FocusFirstEditable comes back here with an enabled editor only, so the two calls cannot go
    // round in circles. If no editor is enabled, the focus stays where it is.
    if (!editor || !editor->IsEnabled()) {
        FocusFirstEditable();
        return;
    }
    // The focus moves at once, but the scrolling is queued with the editor as its context, so it
    // is dropped if Reset destroys the editor first.
    editor->Focus();
    // When a window that is just being shown has got its size.
    QMetaObject::invokeMethod(
        editor, [this, editor] { ensureWidgetVisible(editor->Widget()); }, Qt::QueuedConnection);
}

void TEditUserControls::FocusFirstEditable()
{
    const auto found = std::ranges::find_if(m_rows, [](const TRow& row) { return row.editor->IsEnabled(); });
    if (found != m_rows.end())
        FocusEditor(int(found - m_rows.begin()));
}

void TEditUserControls::SetEditorsEnabled(bool isEnabled)
{
    for (const TRow& row : m_rows)
        row.editor->SetEnabled(isEnabled);
}

void TEditUserControls::SetEditorReadOnly(int index, bool isReadOnly)
{
    SetEditControlReadOnly(GetEditor(index), isReadOnly);
    // Disabling it as well keeps FocusFirstEditable from choosing it.
    SetEditControlEnabled(GetEditor(index), !isReadOnly);
}

void TEditUserControls::SetEditorColor(int index, const QColor& color)
{
    SetEditControlColor(GetEditor(index), color);
}

void TEditUserControls::ShowError(int index, const QString& text)
{
    if (!GetEditor(index))
        return;
    QLabel* error = m_rows[size_t(index)].error;
    error->setText(TranslateText(text));
    error->setVisible(!text.isEmpty());
}

void TEditUserControls::EditorChanged(int index)
{
    // This replaces or clears whatever error the editor showed before, including one set from
    // outside.
    ShowError(index, LengthError(*GetEditor(index)));
    SyncLanguageEditors(*GetEditor(index));
}

// A text that is shown in several languages stays one value.
void TEditUserControls::SyncLanguageEditors(const TNqEditControl& changed)
{
    // An editor without texts ends the loop at once, as it has nothing to share.
    for (int i = 0; i < EditorCount() && changed.GetTexts(); ++i) {
        TNqEditControl& other = *GetEditor(i);
        if (&other != &changed && other.GetTable() == changed.GetTable() &&
            other.GetField() == changed.GetField()) {
            other.SetTexts(*changed.GetTexts());
            // The length check covers every language of the text, so one message below the changed
            // editor is enough.
            ShowError(i, {});
        }
    }
}

QString TEditUserControls::LengthError(const TNqEditControl& editor) const
{
    // Field lengths are asked of the database, so nothing can be checked without a connection.
    if (!m_form.GetDbs().IsConnected())
        return {};
    const auto errorOf = [&](const QString& text, const QString& table, const QString& field) {
        // If 45 characters were typed and 40 survive the cut, the message says 5.
        const qsizetype excess = text.size() - m_form.GetDbs().CutWhileTyping(text, table, field).size();
        return excess > 0 ? WideFormat(TranslateText("!!Um %d Zeichen zu lang"), {int(excess)}) : QString();
    };
    const TArvMultiSprache* texts = editor.GetTexts();
    if (!texts)
        return errorOf(editor.GetValue(), editor.GetTable(), editor.GetField());
    // Each language is measured against the field of the text table rather than the editor's own.
    // The first one that is too long is named in brackets, and the rest are not reported.
    for (const QString& language : texts->GetLanguages())
        if (const QString error = errorOf(texts->GetText(language), SPRACHE, SPRACHE::S_BENENN);
            !error.isEmpty())
            return error + " (" + language + u')';
    return {};
}

QSize TEditUserControls::sizeHint() const
{
    // A screen with 1040 usable pixels leaves 760 at a scale of 1. On a very low screen, the
    // height of three controls is the least.
    const int tallest = std::max(screen()->availableGeometry().height() - Scaled(roomAroundPanel),
                                 Scaled(3 * Measure::Control));
    if (MaxEditorBottom() <= tallest)
        return {MaxEditorRight(), MaxEditorBottom()};
    // The vertical scroll bar needs width of its own; without it the editors would be cut off, as
    // the horizontal bar is switched off.
    return {MaxEditorRight() + verticalScrollBar()->sizeHint().width(), tallest};
}

bool TEditUserControls::eventFilter(QObject* object, QEvent* event)
{
    // The scroll area filters the events of its widget. When an error line appears or goes, the
    // rows ask for a new layout, and this passes the request on so that sizeHint is asked again.
    if (event->type() == QEvent::LayoutRequest)
        updateGeometry();
    return QScrollArea::eventFilter(object, event);
}
