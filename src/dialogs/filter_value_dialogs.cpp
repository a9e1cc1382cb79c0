/*
 * Lets the user enter filter values: TFormEdFilter edits a whole list, TfEditFilterDate asks for
 * one date that could not be read, and two functions hold a text field to a single number. In the
 * list dialog m_values is the truth, in stored form, and the grid asks it for each text. SetValues
 * must come first, as it chooses the editor by kind. Values reach the editor through Enter, which
 * notes them in m_shown; TakeTyped compares with that to see whether the user typed something.
 */
#include "dialogs/filter_value_dialogs.h"

#include "database/filter_values.h"
#include "foundation/files/text_files.h"
#include "foundation/text/dates.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/edits/date_edit.h"
#include "interface/edits/value_clicks.h"
#include "interface/forms/control_tools.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"

#include <QFileInfo>
#include <QFormLayout>
#include <QLineEdit>
#include <QPushButton>
#include <QRegularExpression>
#include <QValidator>

namespace {

TNqDateEdit* MakeDateEdit(const QString& format)
{
    auto* edit = new TNqDateEdit;
    edit->setObjectName("ed_date");
    edit->setDate(QDate::currentDate());
    edit->setDisplayFormat(format);
    return edit;
}

// A mail or a table may write it in groups, with decimals, and words around it. What stands for digits that
// nobody can read is refused: the rest would be another number.
class TOneNumber : public QValidator
{
public:
    using QValidator::QValidator;

    State validate(QString& text, int&) const override
    {
        // Words may stand around one number, plain or in groups. "Nr. 4711,00" passes, and "1.234"
        // as 1 and a group, but "4711,50" and "12-34" leave digits over and fail. The last group
        // may be short because the text is checked at each key: "1.2" must pass on the way to
        // "1.234". The empty choice lets the field be cleared.
        static const QRegularExpression oneNumber(
            R"(^(?!.*(\.\.|[?*_\p{No}]|(?<!\p{L})[OIl][0-9]))[^0-9]*(|[0-9]{1,18}([.,]0{0,2})?|[0-9]{1,3}([ .,'’\x{A0}\x{202F}][0-9]{3}){0,4})"
            R"([ .,'’\x{A0}\x{202F}][0-9]{0,3})(?!\p{L})[^0-9]*$)");
        // The text is the field's own, so the converted digits also appear there.
        text = WithUsualDigits(text);
        // Invalid, unlike Intermediate, makes the field refuse the input and emit inputRejected,
        // on which AcceptOneNumber shows the hint.
        return text.contains(oneNumber) ? Acceptable : Invalid;
    }
};

}  // namespace

void AcceptOneNumber(QLineEdit& edit)
{
    // The field owns the validator. Each call adds another one and another connection, so one call
    // for a field is enough.
    edit.setValidator(new TOneNumber(&edit));
    QObject::connect(&edit, &QLineEdit::inputRejected, &edit, [&edit] { TellOneNumber(edit); });
}

void TellOneNumber(QLineEdit& edit) { TellBelow(edit, TranslateText("!!Hier passt nur eine Zahl hinein.")); }

TFormEdFilter::TFormEdFilter(TArvForm* owner)
    : TArvForm(owner),
      m_list(new TNqStringGrid),
      m_text(new QLineEdit),
      m_date(MakeDateEdit(LocalDateFormat(QLocale())))
{
    auto* layout = new TDialogLayout(*this, "!!Eingabe von Filterwerten");
    m_list->setObjectName("Lbx_Values");
    m_list->SetColumns({{.caption = "!!Filterwerte", .stretches = true}});
    m_list->SetMultiSelect(false);
    m_list->setMinimumWidth(Scaled(260));
    // The rows hold no text of their own. An index beyond the list gives an empty text.
    m_list->OnTextNeeded = [this](TNqGridItem& row, int) {
        const QString value = m_values.value(row.Index());
        return m_kind == TFilterKind::Date ? DateFromYyyymmdd(value).toString(m_date->displayFormat())
                                           : value;
    };
    connect(m_list, &TNqStringGrid::SelectionChanged, this, [this] {
        const QString selected = m_values.value(m_list->GetSelectedRow());
        // A value that the editor already holds is not entered again, which would replace the text
        // as typed and change m_shown.
        if (!selected.isEmpty() && selected != EnteredValue())
            Enter(selected);
    });
    m_text->setObjectName("ed_value");
    new TValueClicks(*m_text);

    auto* column = new QVBoxLayout;
    column->addStrut(Scaled(200));
    column->addWidget(m_text);
    column->addWidget(m_date);
    const auto addButton = [&](const QString& name, const QString& caption, void (TFormEdFilter::*click)()) {
        QPushButton* button = MakeButton(name, caption, this, click);
        column->addWidget(button);
        return button;
    };
    // As the default button it also answers Return in the editor; AddValue tells the two apart by
    // the focus.
    addButton("Btn_neu", "!!Hinzufügen", &TFormEdFilter::AddValue)->setDefault(true);
    // These make sense only with values in the list, so ShowValues disables them when it is empty.
    // Loading stays possible.
    m_buttonsForEntries = {addButton("Btn_change", "!!Ändern", &TFormEdFilter::ChangeValue),
                           addButton("btn_Delete", "!!Wert löschen", &TFormEdFilter::DeleteValue)};
    column->addSpacing(Scaled(16));
    column->addStretch();
    addButton("Btn_Load", "!!Laden", &TFormEdFilter::LoadFile);
    m_buttonsForEntries += addButton("btn_DelAll", "!!Alle löschen", &TFormEdFilter::DeleteAll);

    auto* sides = new QHBoxLayout;
    sides->setSpacing(Scaled(16));
    column->setSpacing(Scaled(8));
    sides->addWidget(m_list, 1);
    sides->addLayout(column);
    layout->Fields().addLayout(sides);
    layout->AddButton("!!Schließen", ModalCancel);
}

void TFormEdFilter::SetValues(const QString& currentText, const QStringList& values, TFilterKind kind)
{
    // The kind comes before all else: the focus, the conversion and the grid's texts depend on it.
    m_kind = kind;
    m_values = values;
    const bool isDate = kind == TFilterKind::Date;
    m_date->setHidden(!isDate);
    m_text->setHidden(isDate);
    if (kind == TFilterKind::Number)
        AcceptOneNumber(*m_text);
    FocusEditor();

    // The caller passes the text it displays, which may describe several values or none. Then the
    // editor starts empty and no row is selected.
    const QString current =
        IsRealFilterValue(currentText) ? FilterValueToStored(kind, currentText) : QString();
    Enter(current);
    m_text->selectAll();
    ShowValues(m_values.indexOf(current));
}

QString TFormEdFilter::GetDisplayText() const { return DescribeFilterValues(m_kind, m_values); }

QString TFormEdFilter::EnteredValue() const
{
    // Both kinds come out in stored form, so the result can be compared with m_values. A number
    // that cannot be read gives an empty text.
    return m_kind == TFilterKind::Date ? DateToYYYYMMDD(m_date->date())
                                       : FilterValueToStored(m_kind, m_text->text().trimmed());
}

void TFormEdFilter::Enter(const QString& value)
{
    if (m_kind == TFilterKind::Date)
        m_date->setDate(value.isEmpty() ? QDate::currentDate() : DateFromYyyymmdd(value));
    else
        m_text->setText(value);
    // Read back rather than copied from the argument: for an empty date the editor shows today,
    // and today must then count as shown and not as typed.
    m_shown = EnteredValue();
}

void TFormEdFilter::FocusEditor()
{
    (m_kind == TFilterKind::Date ? static_cast<QWidget*>(m_date) : m_text)->setFocus();
}

void TFormEdFilter::ShowValues(qsizetype selected)
{
    // Dropping all rows first clears the old selection and makes the grid ask for every text
    // again, even if the number of rows is the same.
    m_list->SetRowCount(0);
    m_list->SetRowCount(int(m_values.size()));
    if (selected >= 0)
        m_list->SelectRow(int(selected));
    for (QPushButton* button : std::as_const(m_buttonsForEntries))
        button->setEnabled(!m_values.isEmpty());
}

void TFormEdFilter::AddValue()
{
    const QString value = EnteredValue();
    if (value.isEmpty()) {
        // Something was typed but is no number. An empty field is passed over in silence.
        if (m_kind == TFilterKind::Number && !m_text->text().isEmpty())
            TellOneNumber(*m_text);
        return;
    }
    // With 47 alone in the list and in the editor, typing 48 and Return leaves 48 only, while the
    // button gives 47 and 48.
    if (m_text->hasFocus() || m_date->hasFocus())  // Return, and not the button
        TakeTyped();
    if (!m_values.contains(value))
        m_values += value;
    ShowValues(m_values.indexOf(value));
    FocusEditor();
    m_text->selectAll();  // for the next one
}

void TFormEdFilter::ChangeValue()
{
    const int row = m_list->GetSelectedRow();
    const QString value = EnteredValue();
    // A value that is already in the list, the row's own included, changes nothing, so no
    // duplicate arises here.
    if (row < 0 || value.isEmpty() || m_values.contains(value))
        return;
    m_values[row] = value;
    ShowValues(row);
}

void TFormEdFilter::DeleteValue()
{
    // What goes is the value in the editor, not the selected row. A loaded file can hold a value
    // twice, and then the last one goes.
    if (const qsizetype row = m_values.lastIndexOf(EnteredValue()); row >= 0)
        m_values.removeAt(row);
    ShowValues(-1);
    // Without this, a value that was typed, added and then deleted would still stand in the
    // editor, and TakeTyped would add it again on closing.
    Enter({});
    FocusEditor();
}

void TFormEdFilter::DeleteAll()
{
    m_values.clear();
    ShowValues(-1);
    Enter({});
    FocusEditor();
}

// Who goes on to the next machine types its number over the last one, and closes the window.
void TFormEdFilter::TakeTyped()
{
    const QString value = EnteredValue();
    if (value == m_shown || value.isEmpty() || m_values.contains(value))
        return;
    // The new value replaces the old one only if that was the sole entry and the one shown. With
    // several values it is added to them.
    if (m_values == QStringList(m_shown))
        m_values.clear();
    m_values += value;
}

void TFormEdFilter::closeEvent(QCloseEvent* event)
{
    // The caller reads the values once the dialog is closed, so a value that was typed but not
    // added must be in the list by then.
    TakeTyped();
    TArvForm::closeEvent(event);
}

// A value in each line
void TFormEdFilter::LoadFile()
{
    const std::optional<QString> file = ShowFileDialog({.filter = FileFilter, .folder = Folder});
    if (!file)
        return;
    // The folder is remembered even if the file is then refused.
    Folder = QFileInfo(*file).absolutePath();
    QStringList lines;
    for (TUnicodeFileReader reader(*file, IsUtf8File(*file)); !reader.Eof();)
        lines += reader.ReadLine().trimmed();
    lines.removeAll(QString());
    const auto isDate = [](const QString& line) {
        // The length is checked as well, so a line with more or fewer than eight characters is
        // refused whatever the conversion makes of it.
        return line.size() == 8 && DateFromYyyymmdd(line).isValid();
    };
    // One wrong line refuses the whole file, and the old values stay. The test for no lines is
    // needed because all_of is true for an empty list.
    if (m_kind == TFilterKind::Date && (lines.isEmpty() || !std::ranges::all_of(lines, isDate))) {
        ShowErrorMessage("!!Dateiinhalt nicht im ISO 8601 - Datumsformat");
        return;
    }
    // The file replaces the list instead of adding to it.
    m_values = lines;
    ShowValues(-1);
    Enter({});
}

TfEditFilterDate::TfEditFilterDate()
    : TDialogForm("!!Datum"),
      m_date(MakeDateEdit(ConvertDateFormatPicture(filterDatePicture)))
{
    SetText(TranslateText("!!Die Eingabe entspricht nicht dem  vorgesehenen Datumsformat") + "\r\n" +
            TranslateText("!!Geben Sie den Wert ein") + " (" + filterDatePicture + ')');
    auto* rows = new QFormLayout;
    rows->addRow("!!Datum", m_date);
    Fields()->addLayout(rows);
    SetMainStep(*AddButton("!!OK", ModalOk));
    m_date->setFocus();
}

// Gives the display form, as if the user had typed it correctly; the filter panel converts it to
// the stored form like any other text.
QString TfEditFilterDate::DateText() const { return YyyymmddToDisplayDate(DateToYYYYMMDD(m_date->date())); }
