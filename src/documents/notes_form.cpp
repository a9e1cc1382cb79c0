/*
 * Builds the notes page and moves notes between the list and the fields. m_read is the shown note
 * as last read and m_typed is what the fields hold now; where they differ, there is something to
 * store. Edits change m_typed and end in UpdateControls, which sets the buttons and starts the
 * pause before storing. Selecting another row, beginning a new note or changing the subjects goes
 * through MayLeave first, and ShowNote then sets m_read, m_typed and the fields together.
 * SetParameters has to come before any editing, since without subjects nothing counts as changed.
 */
#include "documents/notes_form.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "foundation/text/dates.h"
#include "foundation/text/translation.h"
#include "interface/edits/lines_edit.h"
#include "interface/forms/control_tools.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/scrolling_rows.h"
#include "interface/forms/waiting.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"
#include "sql/driver.h"

#include <QCheckBox>
#include <QFormLayout>
#include <QGuiApplication>
#include <QLineEdit>
#include <QPushButton>
#include <QScopedValueRollback>
#include <QScreen>
#include <QShortcut>

namespace {

// The order must be that of the columns in AdjustColumns, since the grid's callbacks get a column
// by its number.
enum TColumn
{
    TitleColumn,
    DateColumn,
    SubjectColumn
};

}  // namespace

TFormStdNotizen::TFormStdNotizen(TNqForm* owner)
    : TArvForm(owner),
      m_list(new TNqStringGrid),
      m_title(new QLineEdit),
      m_titleNotice(new QLabel("!!Mehr Text passt nicht in den Titel.")),
      m_text(new TLinesEdit),
      m_limitNotice(new QLabel("!!Mehr Text kann diese Notiz nicht aufnehmen.")),
      m_storeError(new QLabel),
      m_attachmentRow(new QWidget),
      m_attachmentName(new QLineEdit),
      m_open(MakeButton("ButtonOpen", "!!Öffnen")),
      m_remove(MakeButton("ButtonRemove", "!!Entfernen")),
      m_everywhere(new QCheckBox("!!Für dieses Teil überall")),
      m_delete(MakeButton("ButtonDelete", "!!Löschen")),
      m_save(MakeButton("ButtonSave", "!!Speichern"))
{
    SetCaption("!!Notiz zu");
    TellWhenFull(*m_title);
    m_list->setObjectName("GridNotes");
    m_list->setFrameShape(QFrame::NoFrame);
    // SelectionChanged looks at the first selected row only.
    m_list->SetMultiSelect(false);
    // On a low screen the list gives way to an error, which would otherwise push the buttons off it.
    const auto heightOf = [](int rows) {
        // The half row on top of the whole ones leaves the next row partly visible: heightOf(3)
        // has room for the header and three and a half rows.
        return Scaled(Measure::ColumnHeader + rows * Measure::Row + Measure::Row / 2);
    };
    m_list->setMinimumHeight(heightOf(1));
    m_list->setMaximumHeight(heightOf(3));
    // A row's index is also the index into m_notes. The two must be kept in step, or at() throws.
    m_list->OnTextNeeded = [this](TNqGridItem& row, int column) {
        return CellText(m_notes.at(size_t(row.Index())), column);
    };
    m_list->OnStyleNeeded = [this](TNqGridItem& row, int column, TNqCellStyle& style) {
        if (column == TitleColumn && !m_notes.at(size_t(row.Index())).content.attachment.fileName.isEmpty())
            style.icons += GetNamedPicture("ImgNoteAnlagen");
    };
    connect(m_list, &TNqStringGrid::SelectionChanged, this, &TFormStdNotizen::SelectionChanged);
    // A click on the row that is already selected changes no selection, so SelectionChanged would
    // not read the note again.
    connect(m_list, &TNqStringGrid::CellClicked, this, [this](const TNqGridSpot& spot) {
        if (m_notes.at(size_t(spot.item->Index())).HasKeyOf(m_read))  // another one is shown a moment later
            ReadShownAgain();
    });
    // At the end of a session there may be no chance for a dialog, hence the variant that asks
    // nothing.
    connect(qGuiApp, &QGuiApplication::commitDataRequest, this, &TFormStdNotizen::StoreUnasked);
    // Each start sets the time back to its beginning, so StoreInPause runs only once the changes
    // have stopped for that long.
    m_pause.setSingleShot(true);
    m_pause.callOnTimeout(this, &TFormStdNotizen::StoreInPause);

    // MakeFields also sets m_fields, which is null until then. Nothing that shows or hides a row
    // may run earlier.
    auto* fields = new TScrollingRows(*MakeFields());
    fields->setMinimumHeight(Scaled(5 * Measure::Control / 2));
    auto* editor = new QVBoxLayout;
    editor->setContentsMargins(Scaled(16), Scaled(16), Scaled(16), Scaled(16));
    editor->setSpacing(Scaled(16));
    editor->addWidget(fields, 1);
    editor->addLayout(MakeButtons());
    auto* layout = MakeTightLayout<QVBoxLayout>(this);
    layout->addWidget(m_list);
    layout->addWidget(MakeHairline());
    layout->addLayout(editor, 1);
    setFocusProxy(m_title);
}

// The members still exist here. StoreUnasked catches and logs a failure of Store, which must not
// leave a destructor.
TFormStdNotizen::~TFormStdNotizen() { StoreUnasked(); }

QFormLayout* TFormStdNotizen::MakeFields()
{
    m_title->setObjectName("EditTitle");
    m_text->setObjectName("MemoText");
    m_text->setMinimumHeight(Scaled(2 * Measure::Control));
    SetTextKind(*m_titleNotice, TTextKind::Error);
    SetTextKind(*m_limitNotice, TTextKind::Error);
    m_storeError->setObjectName("StoreError");
    m_storeError->setTextFormat(Qt::PlainText);
    m_storeError->setWordWrap(true);
    SetTextKind(*m_storeError, TTextKind::Error);
    m_attachmentName->setObjectName("EditAttachment");
    m_attachmentName->setReadOnly(true);
    m_attachmentName->setFocusPolicy(Qt::NoFocus);
    QPushButton* choose = MakeButton("ButtonChoose", "…");
    choose->setToolTip("!!Eine Datei anhängen");
    choose->setFixedWidth(Scaled(Measure::Control));
    m_everywhere->setObjectName("CheckEverywhere");

    // The controls share one widget so that the row can be hidden as a whole. AttachData asks that
    // widget whether attachments are possible.
    auto* attachment = MakeTightLayout<QHBoxLayout>(m_attachmentRow, styleSpacing);
    for (QWidget* control : QList<QWidget*>{m_attachmentName, choose, m_open, m_remove})
        attachment->addWidget(control);
    m_fields = new QFormLayout;
    m_fields->setSpacing(Scaled(8));
    // On a small screen, the row of the attachment has no room beside its caption.
    if (screen()->availableSize().width() < Scaled(700))
        m_fields->setRowWrapPolicy(QFormLayout::WrapLongRows);
    m_fields->addRow("!!Titel", m_title);
    m_fields->addRow(QString(), m_titleNotice);
    m_fields->setRowVisible(m_titleNotice, false);
    m_fields->addRow("!!Notiz", m_text);
    m_fields->addRow(QString(), m_limitNotice);
    m_fields->setRowVisible(m_limitNotice, false);
    m_fields->addRow(QString(), m_storeError);
    m_fields->setRowVisible(m_storeError, false);
    m_fields->addRow("!!Anhang", m_attachmentRow);
    m_fields->addRow(QString(), m_everywhere);

    // textEdited comes from the user's own editing and not from setText, so ShowNote can fill the
    // title without its counting as typed.
    connect(m_title, &QLineEdit::textEdited, this, [this](const QString& title) {
        m_typed.title = GetDbs().CutWhileTyping(title, NOTIZ, NOTIZ::N_TITEL);
        // The title is set again only when something was cut, because setText moves the cursor to
        // the end.
        const bool isCut = m_typed.title != title;
        if (isCut)
            m_title->setText(m_typed.title);
        // The notice also appears when the title is exactly full, which one more character finds
        // out. With room for five, "Pumpe" plus x comes back as "Pumpe", so it is shown; "Pump"
        // plus x still fits, so it is not.
        m_fields->setRowVisible(
            m_titleNotice, isCut || GetDbs().CutWhileTyping(title + u'x', NOTIZ, NOTIZ::N_TITEL) == title);
        Typed();
    });
    connect(m_title, &QLineEdit::returnPressed, this, [this] { m_text->setFocus(); });
    m_text->OnCut = [this](const QString& text) {
        return GetDbs().CutWhileTyping(text, NOTIZ, NOTIZ::N_TEXT);
    };
    m_text->OnFull = [this] { m_fields->setRowVisible(m_limitNotice, true); };
    m_text->OnData = [this](const QMimeData& data) { return AttachData(data); };
    // The text edit hands over pasted data through OnData; for the title, eventFilter has to catch
    // the paste key.
    m_title->installEventFilter(this);
    // Unlike textEdited, this also comes when the program sets the text. ShowNote therefore blocks
    // it, while PutTextBack lets it through.
    connect(m_text, &QPlainTextEdit::textChanged, this, [this] {
        m_fields->setRowVisible(m_limitNotice, false);
        m_typed.text = m_text->toPlainText();
        Typed();
    });
    // The subject is part of what IsChanged compares, so a click here can make a stored note one
    // to save. clicked stays silent when ShowNote sets the box.
    connect(m_everywhere, &QCheckBox::clicked, this, &TFormStdNotizen::UpdateControls);
    connect(choose, &QPushButton::clicked, this, &TFormStdNotizen::ChooseAttachment);
    connect(m_open, &QPushButton::clicked, this, &TFormStdNotizen::OpenAttachment);
    connect(m_remove, &QPushButton::clicked, this, [this] {
        if (ShowMessageDialog("!!Den Anhang aus dieser Notiz entfernen?", TPromptKind::Confirmation,
                              PromptYes | PromptNo, PromptNo) == ModalYes)
            SetAttachment({});
    });
    return m_fields;
}

QLayout* TFormStdNotizen::MakeButtons()
{
    QPushButton* begin = MakeButton("ButtonNew", "!!Neu", this, &TFormStdNotizen::BeginNote);
    m_save->setDefault(true);
    // The button's own shortcut would go with each translation of its caption.
    new QShortcut(QKeySequence::Save, m_save, m_save, &QPushButton::click);
    connect(m_delete, &QPushButton::clicked, this, &TFormStdNotizen::DeleteNote);
    connect(m_save, &QPushButton::clicked, this, &TFormStdNotizen::StoreOrAsk);

    auto* buttons = new QHBoxLayout;
    buttons->setSpacing(Scaled(8));
    buttons->addWidget(begin);
    buttons->addWidget(m_delete);
    buttons->addStretch();
    buttons->addWidget(m_save);
    return buttons;
}

// When the user chooses to stay with an unsaved note, the old subjects and their list remain as
// they are.
void TFormStdNotizen::SetParameters(const TNotizParameterList& subjects)
{
    if (!MayLeave())
        return;
    m_subjects = subjects;
    // With a single subject, front and back in ChosenSubject are the same, and the box would have
    // no effect.
    m_fields->setRowVisible(m_everywhere, subjects.size() > 1);
    m_fields->setRowVisible(m_attachmentRow, GetDbs().FieldExists(NOTIZ, NOTIZ::N_ATTACH));
    // A length of 0 must not get through: the field would then accept no character at all.
    if (const auto title = GetDbs().GetFieldInfo(NOTIZ, NOTIZ::N_TITEL); title && title->length > 0)
        m_title->setMaxLength(title->length);
    // The list has to be read before AdjustColumns, which measures the texts of its notes.
    Reload({});
    AdjustColumns();
    if (!m_notes.empty())
        ShowNote(m_notes.front());
}

void TFormStdNotizen::AdjustColumns()
{
    const auto widthOf = [this](const QString& text) {
        return fontMetrics().horizontalAdvance(TranslateText(text)) + Scaled(32);
    };
    // Starting from the two fixed texts keeps the column wide enough even while there are no
    // notes.
    int subjectWidth = std::max(widthOf("!!Diese Position"), widthOf("!!Dieses Teil"));
    for (const TNote& note : m_notes)
        subjectWidth = std::max(subjectWidth, widthOf(CellText(note, SubjectColumn)));
    m_list->SetColumns(
        {{.caption = "!!Titel", .stretches = true},
         {.caption = "!!Datum", .width = widthOf("00.00.0000")},
         {.caption = "!!Gilt für", .width = subjectWidth, .isVisible = m_subjects.size() > 1}});
}

// The widths are measured on translated texts, so another language needs them anew.
void TFormStdNotizen::RefreshTexts() { AdjustColumns(); }

QString TFormStdNotizen::CellText(const TNote& note, int column) const
{
    if (column == DateColumn)
        return QLocale().toString(note.changed.date(), LocalDateFormat(QLocale()));
    // Type M stands for the part itself, any other type for the position. An M note with
    // writtenFor "4711" gives "Dieses Teil (4711)" before translation.
    if (column == SubjectColumn) {
        const QString writtenFor = note.writtenFor.isEmpty() ? QString() : " (" + note.writtenFor + u')';
        return TranslateText(note.subject.type == u"M" ? QString("!!Dieses Teil") : "!!Diese Position") +
               writtenFor;
    }
    // Without a title the text stands in on one line: its line breaks and runs of blanks become
    // single blanks.
    return note.content.title.isEmpty() ? note.content.text.simplified() : note.content.title;
}

// A lost connection comes out of here as TConnectionCut before List is reached, so the old list is
// still whole. ListStored relies on that.
void TFormStdNotizen::Reload(const TNote& selected)
{
    FollowPosition(GetDbs(), m_subjects);
    List(ReadNotes(GetDbs(), m_subjects), selected);
}

void TFormStdNotizen::List(std::vector<TNote> notes, const TNote& selected)
{
    // The rows go before the notes are exchanged. If five notes became two, a row with index 4
    // would otherwise still ask for its text.
    m_list->SetRowCount(0);
    m_notes = std::move(notes);
    m_list->SetRowCount(int(m_notes.size()));
    // selected may be a reference to m_read, which ShowNote overwrites, so it is looked up first.
    const TNote* found = FindListed(selected);
    ShowNote(found ? *found : TNote());
}

// A server that goes away now must not make it look as if the note weren't stored, or deleted.
void TFormStdNotizen::ListStored(const TNote& deleted)
{
    try {
        Reload(m_read);
    } catch (const TConnectionCut& error) {
        std::vector<TNote> notes = m_notes;
        // The old list is brought up to date by hand: the earlier state of the saved note goes, as
        // does the deleted one. An empty running number means that nothing is stored to put in
        // their place.
        std::erase_if(notes,
                      [&](const TNote& note) { return note.HasKeyOf(m_read) || note.HasKeyOf(deleted); });
        if (!m_read.runningNumber.isEmpty())
            notes.insert(notes.begin(), m_read);
        List(std::move(notes), m_read);
        // This must follow List, whose ShowNote ends in UpdateControls and would hide the error
        // again.
        ShowStoreError(error.Text());
    }
}

// Somebody may have answered it since the list was read.
void TFormStdNotizen::ReadShownAgain()
{
    // A new note has nothing to be read, and ShowNote would overwrite what is typed but not yet
    // stored.
    if (m_read.runningNumber.isEmpty() || IsChanged())
        return;
    try {
        const auto waitCursor = CreateWaitCursor();
        const std::optional<TNote> now = FollowNote(GetDbs(), m_read);
        // The note is gone, so the whole list is read again and the fields change to a new note.
        if (!now)
            return Reload(m_read);
        for (TNote& note : m_notes)
            if (note.HasKeyOf(*now))
                note = *now;
        m_list->Refresh();  // in its place, where a double click meets it
        ShowNote(*now);
    } catch (const TConnectionCut& error) {
        // While the error is visible, StoreInPause calls this method again after storing, and a
        // successful read hides it.
        ShowStoreError(error.Text());
    }
}

// The pointer leads into m_notes and is valid only until that list is exchanged.
const TNote* TFormStdNotizen::FindListed(const TNote& note) const
{
    const auto found =
        std::ranges::find_if(m_notes, [&](const TNote& other) { return other.HasKeyOf(note); });
    return found == m_notes.end() ? nullptr : &*found;
}

void TFormStdNotizen::SelectShownNote()
{
    const TNote* listed = FindListed(m_read);
    // The distance from the first note is the row: the third one gives 2. The selection made here
    // leads to no new reading, since SelectionChanged returns for the key of m_read.
    m_list->SelectItem(listed ? &m_list->Row(int(listed - m_notes.data())) : nullptr);
}

void TFormStdNotizen::ShowNote(const TNote& note)
{
    // A failed attempt belongs to the note that is being left; FindUnconfirmed must not look for
    // it on behalf of another.
    m_unconfirmed.reset();
    m_read = note;
    m_typed = note.content;
    m_slips.Begin(note.content);
    // Setting an unchanged text would move the cursor of a user who goes on typing.
    if (m_title->text() != m_typed.title) {
        m_title->setText(m_typed.title);
        m_fields->setRowVisible(m_titleNotice, false);
    }
    if (const QSignalBlocker blocker(m_text); m_text->toPlainText() != m_typed.text) {
        m_text->setPlainText(m_typed.text);
        m_fields->setRowVisible(m_limitNotice, false);
    }
    // A new note has no type, so the box is cleared and the note goes to the first subject.
    m_everywhere->setChecked(note.subject.type == u"M");
    SelectShownNote();
    // This has to come after the box is set. Otherwise a stored note of type M, shown after one
    // for the position, would pass for changed.
    UpdateControls();
}

void TFormStdNotizen::ShowStoreError(const QString& text)
{
    m_storeError->setText(TranslateText(text));
    m_fields->setRowVisible(m_storeError, true);
    StoreLater();  // then it is tried again
}

void TFormStdNotizen::UpdateControls()
{
    const bool hasAttachment = !m_typed.attachment.fileName.isEmpty();
    m_attachmentName->setText(m_typed.attachment.fileName);
    m_open->setEnabled(hasAttachment);
    m_remove->setEnabled(hasAttachment);
    // A new note that is only typed can be deleted too, which just empties the fields.
    m_delete->setEnabled(!m_read.runningNumber.isEmpty() || IsChanged());
    if (m_save->hasFocus() && !IsChanged())
        m_text->setFocus();  // else it would leave the page
    m_save->setEnabled(IsChanged());
    if (!IsChanged())
        m_fields->setRowVisible(m_storeError, false);
    StoreLater();
}

// The list of subjects must not be empty; IsChanged checks that before it calls this.
const TNotizParameter& TFormStdNotizen::ChosenSubject() const
{
    return m_everywhere->isChecked() ? m_subjects.back() : m_subjects.front();
}

void TFormStdNotizen::SelectionChanged()
{
    const QList<TNqGridItem*> rows = m_list->SelectedItems();
    if (rows.isEmpty())
        return;
    // A copy, because MayLeave may store the present note and thereby exchange m_notes.
    const TNote wanted = m_notes.at(size_t(rows[0]->Index()));
    if (wanted.HasKeyOf(m_read))
        return;
    // The wanted note is looked up again in what may be a new list. If it has gone, or the user
    // stays, the selection returns to the shown note.
    if (const TNote* next = MayLeave() ? FindListed(wanted) : nullptr) {
        ShowNote(*next);
        ReadShownAgain();
    } else {
        SelectShownNote();
    }
}

void TFormStdNotizen::Typed()
{
    // The slips keep the longer text: when "x" replaces 200 characters, their copy stays, and
    // HasLostText finds 4 * 1 below 200.
    m_slips.Follow(m_typed);
    UpdateControls();
}

void TFormStdNotizen::BeginNote()
{
    if (!MayLeave())
        return;
    // Nothing is written yet: an empty note equals what was read, so IsChanged is false until
    // something is entered.
    ShowNote({});
    m_title->setFocus();
}

void TFormStdNotizen::DeleteNote()
{
    if (ShowMessageDialog("!!Diese Notiz löschen?", TPromptKind::Confirmation, PromptYes | PromptNo,
                          PromptNo) != ModalYes)
        return;
    // An earlier save may have succeeded without its answer arriving. That note is then taken as
    // m_read, so that it is deleted as well.
    FindUnconfirmed();
    const bool isStored = !m_read.runningNumber.isEmpty();
    const bool stays = isStored && !DeleteNoteAsRead(GetDbs(), m_read);
    // m_read is emptied before ListStored runs, which would otherwise select the deleted note or
    // put it back into the list. A note that stays keeps its key and is shown as it is now.
    ListStored(stays ? TNote() : std::exchange(m_read, {}));
    emit NotesChanged();
    if (stays)
        ShowInfoMessage(
            "!!Die Notiz wurde inzwischen von anderer Seite geändert und deshalb nicht gelöscht.");
    else if (!m_notes.empty())
        ShowNote(m_notes.front());
}
