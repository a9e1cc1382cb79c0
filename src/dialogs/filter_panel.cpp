/*
 * Shows one filter as a switch, a name and an editor that suits its kind, and writes entries
 * straight into the filter it was given. Entries in the lists go through SetValue, which replaces
 * the values, refreshes the display and emits OnValueChange if the filter is active. The edit
 * button instead opens a dialog for several values, and EditValues takes over its whole list.
 * m_hasNewValue marks an entry made since the switch was last used; UseNewValue relies on it to
 * switch the filter on in the end.
 */
#include "dialogs/filter_panel.h"

#include "database/catalogue_database.h"
#include "database/filter_values.h"
#include "dialogs/filter_value_dialogs.h"
#include "fields/combo_edits.h"
#include "foundation/text/translation.h"
#include "interface/edits/value_clicks.h"
#include "interface/forms/form_building.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"

#include <QBoxLayout>
#include <QLineEdit>
#include <QToolButton>

namespace {

QToolButton* MakeTool(const QString& name, const QIcon& picture, const QString& hint)
{
    auto* tool = Named(name, new QToolButton);
    tool->setIcon(picture);
    tool->setIconSize({Scaled(Measure::Icon), Scaled(Measure::Icon)});
    tool->setFixedSize(Scaled(Measure::Control), Scaled(Measure::Control));
    tool->setToolTip(hint);
    return tool;
}

}  // namespace

TNqFilterPanel::TNqFilterPanel(TArvForm& form, TArvFilter& filters, int filterIndex,
                               const QString& filterName)
    : m_form(form),
      m_filters(filters),
      m_filterIndex(filterIndex),
      m_switch(MakeTool("Switch", GetNamedPicture("ImgFilter"), "!!Filter ein- oder ausschalten")),
      m_name(new QLabel(filterName)),
      m_state(new QLabel("!!Aktiv"))
{
    setObjectName(Filter().Name);
    m_switch->setCheckable(true);
    m_switch->setFocusPolicy(Qt::StrongFocus);  // a click takes what was typed, too
    m_switch->setText("!!Filtern");
    m_switch->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    // MakeTool has fixed the width for a picture alone; here a text stands beside it, so the
    // limits are lifted again.
    m_switch->setMinimumWidth(0);
    m_switch->setMaximumWidth(QWIDGETSIZE_MAX);
    // The signal is clicked and not toggled, because ShowState calls setChecked: toggled would
    // then lead back into ToggleFilter.
    connect(m_switch, &QToolButton::clicked, this, &TNqFilterPanel::ToggleFilter);
    // A name with characters such as < is shown as it stands, and not read as markup.
    m_name->setTextFormat(Qt::PlainText);
    m_name->setWordWrap(true);
    m_name->setFont(FontOf(TTextKind::Caption));
    SetTextKind(*m_state, TTextKind::Caption);
    m_state->setForegroundRole(QPalette::BrightText);

    auto* layout = MakeTightLayout<QGridLayout>(this, styleSpacing);
    layout->setVerticalSpacing(0);
    layout->setColumnStretch(1, 1);
    layout->addWidget(m_switch, 0, 0);
    layout->addWidget(m_name, 0, 1);
    layout->addWidget(m_state, 0, 2);
    if (Filter().Art != TFilterKind::Boolean) {
        auto* row = new QHBoxLayout;
        row->setSpacing(Scaled(8));
        layout->addLayout(row, 1, 1, 1, 2);
        AddFilterEditor(*row);
    }
    // Comes after the editor, since making that can put preset values into the filter, and the
    // display should reflect them.
    ShowState();
}

TArvFilterTyp& TNqFilterPanel::Filter() const { return m_filters.GetFilter(m_filterIndex); }

void TNqFilterPanel::ToggleFilter()
{
    TArvFilterTyp& filter = Filter();
    // Using the switch is the user's own decision, so UseNewValue must not overrule it for a value
    // entered earlier.
    m_hasNewValue = false;
    filter.Active = !filter.Active;
    // A Boolean filter has no editor, so its preset values are the ones it works with.
    if (filter.Art == TFilterKind::Boolean && !filter.PreValues.isEmpty())
        filter.Values = filter.PreValues;
    m_filters.ChangedByUser = true;
    ShowState();
    // Switching on is signalled for filters with an editable list; for the others the change waits
    // until something saves it.
    if (filter.ComboLookup && filter.Active)
        emit OnValueChange();
}

void TNqFilterPanel::UseNewValue()
{
    if (m_hasNewValue)
        SwitchOn();
}

void TNqFilterPanel::SwitchOn()
{
    // ToggleFilter would switch an active filter off, hence the first test.
    if (!Filter().Active && !Filter().Values.isEmpty())
        ToggleFilter();
}

void TNqFilterPanel::ShowState()
{
    const bool isActive = Filter().Active;
    m_switch->setChecked(isActive);
    // The switch and this label can differ: the one follows Active, the other what IsFiltering
    // says.
    m_state->setVisible(Filter().IsFiltering());
    m_name->setForegroundRole(isActive ? QPalette::WindowText : QPalette::PlaceholderText);
}

void TNqFilterPanel::AddFilterEditor(QBoxLayout& row)
{
    const TArvFilterTyp& filter = Filter();
    const QString format = filter.Art == TFilterKind::Date ? " (" + filterDatePicture + ')' : QString();
    auto* caption = new QLabel(TranslateText("!!Filterwert") + format);
    // The width allows for the date format even where none is shown, so that the editors of all
    // panels begin at the same place.
    caption->setFixedWidth(
        fontMetrics().horizontalAdvance(TranslateText("!!Filterwert") + " (" + filterDatePicture + ") "));
    row.addWidget(caption);
    // The order decides where several apply: an enumeration with ComboLookup gets the editable
    // list, and one with Combo the fixed list.
    if (filter.ComboLookup)
        AddEditableList(row);
    else if (filter.Combo)
        AddFixedList(row);
    else if (filter.Art == TFilterKind::Enumeration)
        AddEnumSelector(row);
    else
        AddButtonEdit(row);
}

void TNqFilterPanel::AddButtonEdit(QBoxLayout& row)
{
    TArvFilterTyp& filter = Filter();
    // Preset values are a start for a filter that has none; AddFixedList and AddEditableList
    // merely offer them.
    if (filter.Values.isEmpty())  // else the user has chosen among them
        filter.AddValues(filter.PreValues);
    auto* edit = new QLineEdit(DescribeFilterValues(filter.Art, filter.Values));
    edit->setReadOnly(true);
    edit->setFocusPolicy(Qt::NoFocus);
    QToolButton* button =
        MakeTool("EditValues", GetThemePicture("document-edit"), "!!Eingabe von Filterwerten");
    connect(button, &QToolButton::clicked, this, [this, edit] { EditValues(*edit); });
    row.addWidget(edit, 1);
    row.addWidget(button);
    setFocusProxy(button);
}

void TNqFilterPanel::EditValues(QLineEdit& edit)
{
    TFormEdFilter dialog(&m_form);
    dialog.Folder = m_filters.FilterImportDir;
    dialog.SetValues(edit.text(), Filter().Values, Filter().Art);
    // The result is not looked at: however the dialog is closed, its values count.
    dialog.ShowModal();
    m_filters.FilterImportDir = dialog.Folder;
    edit.setText(dialog.GetDisplayText());
    // The comparison has to come before the next line, which makes both lists equal.
    m_hasNewValue |= Filter().Values != dialog.GetValues();
    Filter().Values = dialog.GetValues();
    ShowState();
    // Emitted for an inactive filter too, unlike in SetValue, so the values and the folder are
    // saved at once.
    emit OnValueChange();
}

void TNqFilterPanel::AddFixedList(QBoxLayout& row)
{
    const TArvFilterTyp& filter = Filter();
    auto* list = new TNqComboEdit;
    // With several values none can stand for the whole, so the list starts at the entry for none.
    const QString chosen = filter.Values.size() == 1 ? filter.Values[0] : QString();
    list->addItem(TranslateText("!!<Kein>"), QString());
    // The chosen value is added in case it is not among the presets. Presets A, B and A with C
    // chosen give the entry for none, then A, B and C.
    for (const QString& value : filter.PreValues + QStringList(chosen))
        if (!value.isEmpty() && list->IndexOfToken(value) < 0)
            list->addItem(FilterValueToDisplay(filter.Art, value), value);
    list->SetValue(chosen);
    connect(list, &QComboBox::activated, this, [this, list] {
        m_hasNewValue = true;
        SetValue(list->GetValue());
    });
    row.addWidget(list, 1);
    setFocusProxy(list);
}

void TNqFilterPanel::AddEditableList(QBoxLayout& row)
{
    m_editableList = new QComboBox;
    m_editableList->setEditable(true);
    m_editableList->setInsertPolicy(QComboBox::NoInsert);
    m_editableList->setCompleter(nullptr);  // "47" may be meant where "4711" was typed before
    new TValueClicks(*m_editableList->lineEdit());
    m_editableList->lineEdit()->setPlaceholderText(TranslateText("!!<Kein>"));
    if (Filter().Art == TFilterKind::Number)
        AcceptOneNumber(*m_editableList->lineEdit());
    // Filled before the signals are connected, so that filling is not mistaken for input.
    FillEditableList();
    connect(m_editableList->lineEdit(), &QLineEdit::editingFinished, this, &TNqFilterPanel::TakeTypedValue);
    connect(m_editableList, &QComboBox::activated, this, &TNqFilterPanel::TakeTypedValue);
    // Enter also ends the editing, so TakeTypedValue runs twice; m_takenText makes the second run
    // do nothing. As it returns true for unchanged text, Enter can also switch on a filter whose
    // value was there before.
    connect(m_editableList->lineEdit(), &QLineEdit::returnPressed, this, [this] {
        if (TakeTypedValue())
            SwitchOn();
    });

    QToolButton* clear = MakeTool("Clear", GetNamedPicture("imgSmallDeleteSm"), "!!Alle löschen");
    connect(clear, &QToolButton::clicked, this, [this] {
        // The typed values are forgotten, but the presets stay. The list is filled last, since it
        // shows both the remaining entries and the now empty value.
        Filter().LookupValues.clear();
        SetValue({});
        FillEditableList();
    });
    row.addWidget(m_editableList, 1);
    row.addWidget(clear);
    setFocusProxy(m_editableList);
}

void TNqFilterPanel::FillEditableList()
{
    const TArvFilterTyp& filter = Filter();
    QStringList values = filter.PreValues + filter.LookupValues;
    values.removeDuplicates();
    values.removeAll(QString());
    m_editableList->clear();
    for (const QString& value : std::as_const(values))
        m_editableList->addItem(FilterValueToDisplay(filter.Art, value));
    m_takenText = filter.Values.size() == 1 ? FilterValueToDisplay(filter.Art, filter.Values[0]) : QString();
    // A value outside the list gives index -1, which empties the field, so the text is set
    // afterwards.
    m_editableList->setCurrentIndex(m_editableList->findText(m_takenText));
    m_editableList->setEditText(m_takenText);
}

bool TNqFilterPanel::TakeTypedValue()
{
    TArvFilterTyp& filter = Filter();
    QString text = m_editableList->currentText();
    // A preset may itself begin or end with blanks, so a text that matches one exactly is left
    // alone.
    if (!filter.PreValues.contains(text))
        text = text.trimmed();  // it may be a copy from a mail
    // The new text is noted before any dialog opens: the field loses the focus to it, and the
    // resulting editingFinished must find nothing new.
    if (text == std::exchange(m_takenText, text))
        return true;
    QString stored = FilterValueToStored(filter.Art, text);
    // An empty result for a text that is not empty means that it could not be read. For a date the
    // user is asked again; giving up brings back the last value.
    if (stored.isEmpty() && !text.isEmpty() && filter.Art == TFilterKind::Date) {
        TfEditFilterDate dialog;
        if (dialog.ShowModal() != ModalOk) {
            FillEditableList();
            return false;
        }
        stored = FilterValueToStored(filter.Art, dialog.DateText());
    }
    if (stored.isEmpty() && !text.isEmpty() && filter.Art == TFilterKind::Number) {
        FillEditableList();
        TellOneNumber(*m_editableList->lineEdit());
        return false;
    }
    m_hasNewValue = true;
    // Only a valid value is kept for later choice. An empty text reaches SetValue as well and
    // clears the filter.
    if (filter.IsValidValue(stored))
        filter.AddLookupValue(stored);
    SetValue(stored);
    // Shows the value in its display form and notes that form in m_takenText, so that leaving the
    // field does not count as another entry.
    FillEditableList();
    return true;
}

void TNqFilterPanel::AddEnumSelector(QBoxLayout& row)
{
    const TArvFilterTyp& filter = Filter();
    m_tokens = new TNqEnumSelect;
    if (!filter.Items.empty())
        m_tokens->FillForField(m_form.GetDbs(), filter.Items[0].Tabelle, filter.Items[0].Von,
                               m_form.GetDatabaseLanguage());
    if (filter.Values.size() == 1)
        m_tokens->SelectValue(filter.Values[0]);
    else if (filter.Values.isEmpty() && !filter.PreValues.isEmpty())
        m_tokens->SelectValue(filter.PreValues.last());
    connect(m_tokens, &QComboBox::activated, this, [this] {
        m_hasNewValue = true;
        TakeToken();
    });
    // No focus proxy is set: the dialog would put the focus here when it opens, and moving on
    // would take the suggestion.
    m_tokens->installEventFilter(this);
    row.addWidget(m_tokens, 1);
}

// The token that the catalogue suggests counts as chosen when the user passes through the field.
bool TNqFilterPanel::eventFilter(QObject* editor, QEvent* event)
{
    // m_hasNewValue stays as it was, so a suggestion taken in passing does not make UseNewValue
    // switch the filter on. The event still goes on to the selector.
    if (event->type() == QEvent::FocusOut && isVisible() && !m_tokens->GetValue().isEmpty())
        TakeToken();
    return QWidget::eventFilter(editor, event);
}

void TNqFilterPanel::TakeToken()
{
    // Passing through without a change must not make the views load again.
    if (Filter().Values != QStringList(m_tokens->GetValue()))
        SetValue(m_tokens->GetValue());
}

void TNqFilterPanel::SetValue(const QString& stored)
{
    TArvFilterTyp& filter = Filter();
    filter.Values.clear();
    if (!stored.isEmpty())
        filter.AddValue(stored);
    ShowState();
    if (filter.Active)
        emit OnValueChange();
}
