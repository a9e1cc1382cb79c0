/*
 * Edits a text that exists in several languages, one at a time. m_value holds all of them,
 * m_language says which is shown, and either m_line or m_lines is the control for it. What the
 * user enters goes through EditorChanged into m_value and the list, and then OnChange is emitted.
 * Changes by the program go the other way, through ValueChanged and LanguageChanged, with the
 * control's signals blocked, so they don't emit OnChange.
 */
#include "interface/edits/multi_language_edit.h"

#include "foundation/text/text.h"
#include "interface/edits/file_edits.h"
#include "interface/edits/lines_edit.h"
#include "interface/edits/memo_edit.h"
#include "interface/forms/component_translation.h"
#include "interface/forms/control_tools.h"
#include "interface/forms/form_building.h"
#include "interface/style/looks.h"

#include <QComboBox>
#include <QHeaderView>
#include <QKeyEvent>
#include <QStandardItemModel>
#include <QTreeView>
#include <climits>

namespace {

// Leaves out characters such as * ? and |. For paths, EditorChanged adds the colon and both
// slashes.
const QStringList nameCharacters = {"0..9", "A..Z", "a..z", " !#$%&()+,-.;=@[]^_`{}~"};

QString FirstLine(const QString& text)
{
    // Expects stored line ends: "a", CR LF, "b" gives "a...".
    const qsizetype end = text.indexOf("\r\n");
    return end < 0 ? text : text.left(end) + "...";
}

}  // namespace

TNqSprachEdit::TNqSprachEdit(TNqSprachEditorType type, QWidget* parent)
    : QWidget(parent),
      m_type(type),
      m_languages(new QStandardItemModel(0, 2, this)),
      m_box(new QComboBox)
{
    auto* list = new QTreeView;
    m_box->setModel(m_languages);
    m_box->setView(list);
    m_box->setFocusPolicy(Qt::ClickFocus);  // Tab leads to the text
    list->setRootIsDecorated(false);
    list->header()->hide();
    list->header()->setSectionResizeMode(0, QHeaderView::ResizeToContents);
    // activated comes only from the user's choice. LanguageChanged can therefore set the index
    // without being called again from here.
    connect(m_box, &QComboBox::activated, this, [this](int index) {
        SelectLanguage(m_box->itemText(index));
        setFocus();
    });

    auto* layout = MakeTightLayout<QHBoxLayout>(this, Scaled(4));
    layout->addWidget(m_box, 0, Qt::AlignTop);
    // Comes last, since it adds the control to the layout and sets the tab order after the box.
    CreateEditor();
}

bool TNqSprachEdit::IsForPaths() const
{
    return m_type == TNqSprachEditorType::FileEditCtrl || m_type == TNqSprachEditorType::DirEditCtrl;
}

void TNqSprachEdit::CreateEditor()
{
    // Editor() and others take a null m_line to mean that m_lines is in use, so both are cleared
    // before one is made. The text isn't lost: it is in m_value, and LanguageChanged at the end
    // puts it into the new control.
    delete std::exchange(m_line, nullptr);
    delete std::exchange(m_lines, nullptr);
    m_value.isFile = IsForPaths();
    if (IsForPaths()) {
        auto* name = new TNqFileNameEdit(m_type == TNqSprachEditorType::DirEditCtrl ? TFileEditKind::Folder
                                                                                    : TFileEditKind::Open);
        connect(name, &TNqFileNameEdit::OnBeforeDialogExecute, this,
                [this, name] { name->request = request; });
        m_line = name;
    } else if (m_type == TNqSprachEditorType::MemoCtrl) {
        m_line = new TNqMemoEdit;
    } else if (m_isMultiLine) {
        m_lines = new TLinesEdit;
        m_lines->setLineWrapMode(QPlainTextEdit::NoWrap);
        connect(m_lines, &QPlainTextEdit::textChanged, this, &TNqSprachEdit::EditorChanged);
    } else {
        m_line = new QLineEdit;
    }
    if (m_line) {
        // The control itself sets no limit; DropExcess does that.
        m_line->setMaxLength(INT_MAX);
        connect(m_line, &QLineEdit::textChanged, this, &TNqSprachEdit::EditorChanged);
    }
    Editor()->installEventFilter(this);
    layout()->addWidget(Editor());
    setSizePolicy(QSizePolicy::Expanding, m_line ? QSizePolicy::Fixed : QSizePolicy::Expanding);
    setTabOrder(m_box, Editor());
    setFocusProxy(Editor());
    TranslateComponent(Editor());
    LanguageChanged();
}

QWidget* TNqSprachEdit::Editor() const { return m_line ? static_cast<QWidget*>(m_line) : m_lines; }

QString TNqSprachEdit::EditorText() const
{
    return m_line ? ToStoredLines(m_line->text()) : m_lines->StoredLines();
}

// Takes back what was typed or pasted too much. A stored text that is longer stays whole: Qt's own limit
// would cut it as soon as it is shown.
void TNqSprachEdit::DropExcess()
{
    // The document counts one more character than the text has, for its closing paragraph end.
    const auto length = m_line ? m_line->text().size() : m_lines->document()->characterCount() - 1;
    // Without the CRs, a line end counts as one here too, as in the control.
    const auto before = GetLanguageText(m_language).remove(u'\r').size();
    // With a limit of 10 and 8 characters stored, 13 are 3 too many. If 14 are stored already, 15
    // are only 1 too many. A limit of 0 or less is none.
    const int excess = int(length - std::max<qsizetype>(m_maxLength, before));
    if (m_maxLength <= 0 || excess <= 0)
        return;
    // Otherwise the removal would call EditorChanged again in the middle of this call.
    const QSignalBlocker quiet(Editor());
    if (m_line) {
        // What was just entered ends at the caret, so the excess is taken from there backwards.
        m_line->setSelection(m_line->cursorPosition() - excess, excess);
        m_line->del();
    } else {
        QTextCursor cursor = m_lines->textCursor();
        cursor.movePosition(QTextCursor::PreviousCharacter, QTextCursor::KeepAnchor, excess);
        cursor.removeSelectedText();
    }
}

void TNqSprachEdit::EditorChanged()
{
    // Must come before SetText below, as it compares with the stored text from before this change.
    DropExcess();
    if (m_usesFilenameChar && m_line) {
        const QSignalBlocker quiet(m_line);
        FilterEditChars(*m_line, nameCharacters + QStringList(IsForPaths() ? QString(":\\/") : QString()));
    }
    m_value.SetText(m_language, EditorText());
    // Only this row's preview changes; rebuilding the list at every key would be needless.
    m_languages->item(m_box->currentIndex(), 1)->setText(FirstLine(EditorText()));
    SetHintToText(*Editor(), EditorText());
    emit OnChange();
}

void TNqSprachEdit::AssignValue(const TArvMultiSprache& value)
{
    m_value = value;
    // Keeps the mark of a value that has it already, even if this control isn't one for paths.
    m_value.isFile |= IsForPaths();
    ValueChanged();
}

void TNqSprachEdit::StoreLanguageText(const QString& code, const QString& text)
{
    m_value.SetText(code, text);
    ValueChanged();
}

void TNqSprachEdit::ValueChanged()
{
    m_languages->setRowCount(0);
    // The rows follow the order of GetLanguages, because LanguageChanged uses an index in that
    // list as the row in the box.
    for (const QString& code : m_value.GetLanguages())
        m_languages->appendRow(
            {new QStandardItem(code), new QStandardItem(FirstLine(m_value.GetText(code)))});
    // The user stays in his language if the new value has it; otherwise the first one is shown.
    if (!HasCurrentLanguage())
        m_language = m_value.GetLanguages().value(0);
    LanguageChanged();
}

void TNqSprachEdit::SelectLanguage(const QString& code)
{
    m_language = WideUpperCase(code);
    LanguageChanged();
}

void TNqSprachEdit::LanguageChanged()
{
    // Seen only when the index below is -1: the box then still names a language that the value
    // lacks.
    m_box->setPlaceholderText(m_language);
    m_box->setCurrentIndex(int(m_value.GetLanguages().indexOf(m_language)));
    const QString text = m_value.GetText(m_language);
    // Showing a text is no change by the user. A TNqMemoEdit doesn't hear of it either, so its
    // hint is set below.
    const QSignalBlocker quiet(Editor());
    if (m_line)
        m_line->setText(ReplaceAll(text, "\r\n", "\n"));
    else
        m_lines->setPlainText(text);
    SetHintToText(*Editor(), text);
    UpdateReadOnlyState();
}

void TNqSprachEdit::UpdateReadOnlyState()
{
    const bool isReadOnly = m_isReadOnly || !HasCurrentLanguage();
    if (m_line)
        m_line->setReadOnly(isReadOnly);
    else
        m_lines->setReadOnly(isReadOnly);
    // Starts out empty, so that a control that may be edited again gets back its inherited colors.
    QPalette colors;
    if (isReadOnly)
        colors.setBrush(QPalette::Base, palette().window());
    Editor()->setPalette(colors);
}

void TNqSprachEdit::SetReadOnly(bool readOnly)
{
    m_isReadOnly = readOnly;
    UpdateReadOnlyState();
}

void TNqSprachEdit::SetEditorType(TNqSprachEditorType type)
{
    m_type = type;
    // Replaces the control, so pointers to the former one are no longer valid.
    CreateEditor();
}

void TNqSprachEdit::SetMultiLine(bool multiLine)
{
    m_isMultiLine = multiLine;
    CreateEditor();
}

void TNqSprachEdit::changeEvent(QEvent* event)
{
    // The read-only background is a copy of the window's color and has to be taken anew.
    if (event->type() == QEvent::PaletteChange)
        UpdateReadOnlyState();
    QWidget::changeEvent(event);
}

void TNqSprachEdit::resizeEvent(QResizeEvent* event)
{
    m_box->view()->setMinimumWidth(width());  // room for the texts
    QWidget::resizeEvent(event);
}

bool TNqSprachEdit::eventFilter(QObject*, QEvent* event)
{
    // True keeps the key from the control.
    return event->type() == QEvent::KeyPress && EditorKeyDown(static_cast<QKeyEvent&>(*event));
}

bool TNqSprachEdit::EditorKeyDown(const QKeyEvent& key)
{
    if (key.key() == Qt::Key_F4) {
        m_box->showPopup();
        return true;
    }
    const bool isUpOrDown = key.key() == Qt::Key_Up || key.key() == Qt::Key_Down;
    const bool isInText = m_lines && m_lines->blockCount() > 1;
    // In a text of several lines the arrows move the caret. With Shift, Ctrl or Alt they also stay
    // with the control, such as Alt+Down, which opens the window of a TNqMemoEdit. The keypad flag
    // alone doesn't matter.
    if (!isUpOrDown || isInText || key.modifiers() & ~Qt::KeypadModifier)
        return false;
    const QStringList codes = m_value.GetLanguages();
    // For a language that isn't in the list indexOf gives -1, so Down leads to the first one and
    // Up does nothing.
    const qsizetype next = codes.indexOf(m_language) + (key.key() == Qt::Key_Up ? -1 : 1);
    if (next >= 0 && next < codes.size())
        SelectLanguage(codes[next]);
    // The key is used up even at the first or last language, where nothing changes.
    return true;
}
