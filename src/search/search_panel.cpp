/*
 * Shows the fields for what is to be found, and tells the page when to look for it. A panel has
 * either one field for a word, made in the constructor, or an editor for each search column, made
 * in MakeEditors once the database is connected; m_word tells which. GetState and SetState carry
 * the typed text through a rebuild of the editors, and m_earlyState holds it while there are none.
 * A search is requested only after RequestSearch has found no input error, and the page then
 * fetches the text by GetWord or GetEntries.
 */
#include "search/search_panel.h"

#include "database/catalogue_database.h"
#include "database/lookups.h"
#include "editing/edit_control_functions.h"
#include "foundation/text/numbers.h"
#include "foundation/text/translation.h"
#include "interface/edits/value_clicks.h"
#include "interface/forms/control_tools.h"
#include "interface/forms/form_building.h"
#include "interface/style/enter_key.h"
#include "interface/style/looks.h"
#include "search/part_criteria.h"

#include <QFormLayout>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPushButton>
#include <QScrollArea>
#include <QScrollBar>
#include <QTextDocument>
#include <QToolTip>
#include <algorithm>

namespace {

// Beside the middle of its field, which is higher.
QLabel* MakeLabel(const QString& text)
{
    auto* label = new QLabel(text);
    // Keeps a "<" in a caption from being read as markup.
    label->setTextFormat(Qt::PlainText);
    label->setMinimumHeight(Scaled(Measure::Control));
    return label;
}

// TFieldScroller: scrolls the fields up and down only, and is no higher than they are: the buttons stand
// close below, always in view.
class TFieldScroller : public QScrollArea
{
public:
    explicit TFieldScroller(QWidget* fields)
    {
        UseBareLook(*this);
        // The size hint is the most it takes. With less room it shrinks, and the fields scroll.
        setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Maximum);
        setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        setWidget(fields);
    }

    // The hint of the base class is capped, and would make many fields scroll even where there is
    // room for them.
    QSize sizeHint() const override { return widget()->sizeHint(); }
    QSize minimumSizeHint() const override
    {
        // With no horizontal bar, the width must leave room for the vertical one. The height may
        // go down to 0, so that in a low window the fields give way and not the buttons.
        return {widget()->minimumSizeHint().width() + verticalScrollBar()->sizeHint().width(), 0};
    }

protected:
    bool event(QEvent* event) override
    {
        // Rows that come or go change the size hint, which the layout around it asks for again
        // only when told.
        if (event->type() == QEvent::LayoutRequest)
            updateGeometry();
        return QScrollArea::event(event);
    }
    void keyPressEvent(QKeyEvent* event) override { event->ignore(); }  // the panel has a use for the arrows
};

// Of a column from a spreadsheet. What a mail has broken at its hyphen is one number.
void KeepFirstNumber(QLineEdit& edit)
{
    // "4711\n4712" becomes "4711". "4110-\n0030" is kept whole because of the hyphen, and so is a
    // text with a line that has no digit.
    const QStringList lines = edit.text().split(u'\n', Qt::SkipEmptyParts);
    if (lines.size() < 2 || !std::ranges::all_of(lines, HasDigit) || lines[0].trimmed().endsWith(u'-'))
        return;
    // Replaces the text as an edit, which can be undone, while setText would clear the undo
    // history. If this reports another edit, the one line left ends it at the test above.
    edit.selectAll();
    edit.insert(lines[0].trimmed());
    TellBelow(edit, TranslateText("!!Gesucht wird nur die erste Nummer."));
}

}  // namespace

void LimitSearchedText(QLineEdit& edit)
{
    edit.setMaxLength(1000);
    TellWhenFull(edit);
    // textEdited follows the user's typing and pasting but not setText, so a restored text is not
    // cut to its first number.
    QObject::connect(&edit, &QLineEdit::textEdited, &edit, [&edit] { KeepFirstNumber(edit); });
}

TSearchPanel::TSearchPanel(TArvForm& owner, bool hasFields, bool hasScope)
    : TArvForm(&owner),
      m_rows(new QFormLayout)
{
    m_rows->setContentsMargins(Scaled(16), Scaled(16), Scaled(16), Scaled(16));
    m_rows->setHorizontalSpacing(Scaled(12));
    m_rows->setVerticalSpacing(Scaled(8));
    if (!hasFields) {
        m_word = new QLineEdit;
        m_word->setObjectName("edtWord");
        new TValueClicks(*m_word);
        LimitSearchedText(*m_word);
        m_rows->addRow(MakeLabel("!!Suchbegriff"), m_word);
        setFocusProxy(m_word);
    }
    if (hasScope)
        AddScopeRow();

    // Cleared is emitted here and not in ClearFields, so that the page resets the scope for the
    // user's click but not when code empties the fields.
    QPushButton* clear = MakeButton("btnClear", "!!Felder leeren", this, [this] {
        ClearFields();
        setFocus();
        emit Cleared();
    });
    QPushButton* start = MakeButton("btnSearch", "!!Suche starten", this, &TSearchPanel::RequestSearch);
    start->setDefault(true);
    auto* buttons = new QHBoxLayout;
    buttons->setContentsMargins(Scaled(16), Scaled(8), Scaled(16), Scaled(8));
    buttons->setSpacing(Scaled(8));
    buttons->addStretch();
    buttons->addWidget(clear);
    buttons->addWidget(start);

    auto* content = new QWidget;
    content->setLayout(m_rows);
    auto* layout = MakeTightLayout<QVBoxLayout>(this);
    // The scroller grows no higher than its fields, and the stretch at the end takes the rest.
    // Thus the buttons stand right below the last field.
    layout->addWidget(new TFieldScroller(content), 1);
    layout->addLayout(buttons);
    layout->addStretch();
}

void TSearchPanel::AddScopeRow()
{
    m_scope = new QLineEdit;
    m_scope->setObjectName("edtScope");
    m_scope->setReadOnly(true);
    // The scope is changed by the button alone, so the tab key passes over its text.
    m_scope->setFocusPolicy(Qt::NoFocus);
    QPushButton* choose = MakeButton("btnScope", "…", this, &TSearchPanel::ScopeRequested);
    choose->setToolTip("!!Wählen Sie die gewünschte Baugruppe");
    choose->setFixedWidth(Scaled(Measure::Control));
    auto* row = new QHBoxLayout;
    row->setSpacing(Scaled(8));
    row->addWidget(m_scope);
    row->addWidget(choose);
    m_rows->addRow(MakeLabel("!!Suchen in"), row);
}

// Captions and the choices of lists depend on the languages, and the choices come from the database.
void TSearchPanel::RefreshTexts()
{
    // A panel for a word has no editors to make, and the others need the database for their
    // choices.
    if (!m_word && GetDbs().IsConnected())
        MakeEditors();
    if (m_scope)
        m_scope->setMinimumWidth(fontMetrics().horizontalAdvance(TranslateText(wholeCatalogueCaption)) +
                                 Scaled(32));
}

void TSearchPanel::MakeEditors()
{
    // Taken before the editors go, and put back by SetState below. The first time it is what
    // LoadState has left in m_earlyState.
    const QStringList state = GetState();
    const bool hadFocus = isAncestorOf(window()->focusWidget());
    // The proxy is one of the editors about to be deleted.
    setFocusProxy(nullptr);
    // The editors fill the first rows, above the scope, so row 0 is removed once for each of them.
    // removeRow also deletes the label and the widget.
    for (; !m_editors.empty(); m_editors.pop_back())
        m_rows->removeRow(0);

    const QString language = GetConfig().GetViewerLanguage();
    for (const TStuecklistenFeld& field : ReadSearchFields(GetConfig())) {
        auto control = CreateEditControlOnParent({*this,
                                                  GetDbs(),
                                                  m_rows->parentWidget(),
                                                  {},
                                                  language,
                                                  GetDatabaseLanguage(),
                                                  field.GetFieldName(),
                                                  field.GetTableName()});
        // The number of editors made so far is the next free row above the scope, which keeps the
        // columns in their configured order.
        m_rows->insertRow(int(m_editors.size()), MakeLabel(GetConfig().GetFieldCaption(field)),
                          control->Widget());
        if (auto* line = qobject_cast<QLineEdit*>(control->Widget()))
            LimitSearchedText(*line);
        m_editors.push_back({field, std::move(control)});
    }
    QWidget* next = findChild<QPushButton*>(m_scope ? "btnScope" : "btnClear");
    // New widgets join the tab order at its end, behind the buttons. Each is moved to just before
    // the next control: after the first editor has been put there, it is the previous one, and the
    // second goes behind it.
    for (const TEditor& editor : m_editors)
        setTabOrder(next->previousInFocusChain(), editor.control->Widget());
    setFocusProxy(m_editors.front().control->Widget());
    SetState(state);
    if (hadFocus)
        setFocus();
}

// Fields left empty are included; the page drops those that make no criterion.
QList<TSearchPanel::TEntry> TSearchPanel::GetEntries() const
{
    QList<TEntry> entries;
    for (const TEditor& editor : m_editors)
        entries += {editor.field, editor.control->GetValue()};
    return entries;
}

QString TSearchPanel::GetWord() const { return m_word->text().trimmed(); }

// With an empty list every field gets an empty text. m_earlyState is emptied as well, so old
// values do not return with editors made later.
void TSearchPanel::ClearFields() { SetState({}); }

void TSearchPanel::SetScopeText(const QString& text)
{
    m_scope->setText(text);
    // Makes markup of the text, so that a long caption wraps in the tip and its special characters
    // are shown as they are.
    m_scope->setToolTip(Qt::convertFromPlainText(text, Qt::WhiteSpaceNormal));
    // Of a caption too long for the field, the beginning is to be seen.
    m_scope->setCursorPosition(0);
}

// The word, or "TABLE.FIELD=value" for each editor.
QStringList TSearchPanel::GetState() const
{
    if (m_word)
        return {m_word->text()};
    // Before there are editors, what was loaded is given back unchanged, so storing the state does
    // not lose it.
    if (m_editors.empty())
        return m_earlyState;
    QStringList state;
    for (const TEntry& entry : GetEntries())
        state += entry.field.key + u'=' + entry.value;
    return state;
}

void TSearchPanel::SetState(const QStringList& state)
{
    m_earlyState = state;
    if (m_word)
        m_word->setText(state.value(0));
    for (qsizetype i = 0; const TEditor& editor : m_editors) {
        const QString line = state.value(i++);
        // A value is taken only if the line at this place has the key of this column; after a
        // change of the search columns, the field stays empty instead of getting another's text.
        // Only the first "=" divides, so "T.F=a=b" gives "a=b".
        editor.control->SetValue(line.section(u'=', 0, 0) == editor.field.key ? line.section(u'=', 1)
                                                                              : QString());
    }
}

void TSearchPanel::BeginTyping()
{
    QWidget* last = focusWidget();
    // Goes on in the field used last. If that was a button, is hidden, or there was none, the
    // proxy gets the cursor: the word, or the first editor.
    const bool isField = last && last->isVisibleTo(this) && !qobject_cast<QPushButton*>(last);
    (isField ? last : this)->setFocus();
    SelectTypedText();
}

void TSearchPanel::SelectTypedText()
{
    QWidget* last = focusWidget();
    // If no child has had the focus yet, the proxy is meant. An editor that is no line edit is
    // left as it is.
    if (auto* line = qobject_cast<QLineEdit*>(last ? last : focusProxy()))
        line->selectAll();
}

void TSearchPanel::RequestSearch()
{
    // The first field with an error gets the cursor and a tip below it, and nothing is searched. A
    // panel for a word has no editors, and passes.
    for (const TEditor& editor : m_editors) {
        if (const QString error = editor.control->InputError(); !error.isEmpty()) {
            QWidget* widget = editor.control->Widget();
            editor.control->Focus();
            QToolTip::showText(widget->mapToGlobal(widget->rect().bottomLeft()), error, widget);
            return;
        }
    }
    BeginTyping();  // the click on the button has taken the cursor
    emit SearchRequested();
}

void TSearchPanel::keyPressEvent(QKeyEvent* event)
{
    // Gets the keys that the field with the cursor has not used. Enter starts the search from any
    // such field, and the arrow down leads to the hits, if there are some.
    if (IsEnter(event->key()))
        RequestSearch();
    else if (event->key() == Qt::Key_Down)
        emit HitsRequested();
    else
        TArvForm::keyPressEvent(event);
}
