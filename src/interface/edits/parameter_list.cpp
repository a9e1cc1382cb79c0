/*
 * Keeps named values inside the HTML of list rows and lets the user edit them in place. The row's
 * text is the store: reading parses its links again, and writing replaces what stands between a
 * link's tags. A click or key leads through OpenLink to Qt's edit, whose delegate asks MakeEditor
 * for a widget. When it is finished, setModelData hands the value to EditorDone, which writes the
 * row and then tells the owner. m_editedName, m_editedValue and m_valueBefore carry the editor's
 * state between these steps.
 */
#include "interface/edits/parameter_list.h"

#include "foundation/containers/string_lists.h"
#include "foundation/text/dates.h"
#include "foundation/text/html_text.h"
#include "foundation/text/numbers.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/edits/choice_box.h"
#include "interface/edits/date_edit.h"
#include "interface/edits/float_spin_edit.h"
#include "interface/edits/pending_edit.h"
#include "interface/edits/value_clicks.h"
#include "interface/forms/component_translation.h"
#include "interface/style/enter_key.h"
#include "interface/style/looks.h"
#include "interface/style/shapes.h"

#include <QCalendarWidget>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPainter>
#include <QRegularExpression>
#include <QStyledItemDelegate>

namespace {

// A link in the HTML of a row.
struct TParameter
{
    QString name;
    QString editorClass;  // in upper case
    QString props;
    // Counted in the raw HTML, so position and length hold only for the very text that was parsed.
    qsizetype position = 0;  // of the value in the row
    qsizetype length = 0;
};

QList<TParameter> ParametersIn(const QString& row)
{
    // A ">" inside a quoted attribute does not end the tag. The text part is lazy, so a link ends
    // at the first closing tag.
    static const QRegularExpression link("<a\\b([^>\"]*(?:\"[^\"]*\"[^>\"]*)*)>(.*?)</a\\s*>",
                                         QRegularExpression::CaseInsensitiveOption |
                                             QRegularExpression::DotMatchesEverythingOption);
    static const QRegularExpression attribute("(\\w+)=\"([^\"]*)\"");
    QList<TParameter> parameters;
    for (const QRegularExpressionMatch& match : link.globalMatch(row)) {
        // Only values in double quotes are found. Names are stored in lower case, so HREF works as
        // href, and an absent attribute gives an empty string.
        QHash<QString, QString> attributes;
        for (const QRegularExpressionMatch& part : attribute.globalMatch(match.captured(1)))
            attributes[WideLowerCase(part.captured(1))] = part.captured(2);
        parameters += {attributes["href"], WideUpperCase(attributes["class"]), attributes["props"],
                       match.capturedStart(2), match.capturedLength(2)};
    }
    return parameters;
}

// The first link of that name wins when a row has several.
std::optional<TParameter> FindParameter(const QString& row, const QString& name)
{
    for (const TParameter& parameter : ParametersIn(row))
        if (WideCompareText(parameter.name, name) == 0)
            return parameter;
    return std::nullopt;
}

QStringList NamesIn(const QString& row)
{
    QStringList names;
    for (const TParameter& parameter : ParametersIn(row))
        names += parameter.name;
    return names;
}

QString ValueOf(const TParameter& parameter, const QString& row)
{
    const QString value = HtmlToPlainText(row.mid(parameter.position, parameter.length));
    // Blanks alone count as empty, which undoes the three blanks that SetParamValue writes for an
    // empty value.
    return TrimWide(value).isEmpty() ? QString() : value;
}

// An empty value says so: nobody would click a gap.
QString HtmlOf(QString row)
{
    const QList<TParameter> parameters = ParametersIn(row);
    // From the last link to the first: a replacement shifts only what stands behind it, so the
    // positions still to be visited stay right. A link around a picture has no plain text either,
    // but it can be seen and clicked, so it is left alone.
    for (auto link = parameters.rbegin(); link != parameters.rend(); ++link)
        if (ValueOf(*link, row).isEmpty() && !row.mid(link->position, link->length).contains("<img"))
            row.replace(link->position, link->length, "<i>" + TranslateText("!!(leer)") + "</i>");
    return WrapInHtml(row, !IsHtmlText(row));
}

constexpr int margin = 12;

QRect TextArea(const QRect& row) { return row.adjusted(margin, 0, -margin, 0); }

// Takes the last mark of either kind as the decimal one: "12,5" has 4 characters and its mark at
// 2, so 4 - 2 - 1 = 1 decimal.
int DecimalsIn(const QString& number)
{
    const qsizetype mark = std::max(number.lastIndexOf(u'.'), number.lastIndexOf(u','));
    return mark < 0 ? 0 : int(number.size() - mark - 1);
}

}  // namespace

// Shows the rows, and puts the editor on its link.
class TNqParamListBoxEx::TDelegate : public QStyledItemDelegate
{
public:
    explicit TDelegate(TNqParamListBoxEx& list) : QStyledItemDelegate(&list), m_list(list) {}

    void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override
    {
        const QString text = HtmlOf(index.data().toString());
        m_list.m_renderer.Paint(*painter, TextArea(option.rect), text, m_list.Style());
        painter->fillRect(option.rect.adjusted(0, option.rect.height() - 1, 0, 0), option.palette.window());
        // Past this check there is a current item, which LinkArea needs.
        if (!m_list.hasFocus() || index != m_list.currentIndex())
            return;
        const QRect link = m_list.LinkArea();
        // In a row without links the frame goes round the whole row, so the keyboard user still
        // sees where the focus is.
        PaintRoundBox(*painter, link.isEmpty() ? option.rect : link.adjusted(-4, -4, 4, 4), {},
                      option.palette.link().color(), 2);
    }

    QSize sizeHint(const QStyleOptionViewItem&, const QModelIndex& index) const override
    {
        // Measures the same HTML that paint shows, and adds the margins that TextArea takes off. A
        // text 30 high gets a row of 40, unless Measure::Row is more.
        const QSize text = m_list.m_renderer.Size(HtmlOf(index.data().toString()), m_list.Style());
        return {text.width() + 2 * margin, std::max(Scaled(Measure::Row), text.height() * 4 / 3)};
    }

    QWidget* createEditor(QWidget* parent, const QStyleOptionViewItem&, const QModelIndex&) const override
    {
        return m_list.MakeEditor(parent);
    }

    void setEditorData(QWidget*, const QModelIndex&) const override {}  // it was made with its value

    void setModelData(QWidget* editor, QAbstractItemModel*, const QModelIndex& index) const override
    {
        const QString value = m_list.m_editedValue();
        // m_valueBefore holds what the editor gave at first. After EditorChanged it holds none, so
        // the comparison fails and even an equal value is passed on as the user's entry.
        if (m_list.m_valueBefore == value)
            return;
        m_list.m_valueBefore = value;  // a dialog of the owner takes the focus, which brings us here again
        const bool hadFocus = editor->hasFocus();
        m_list.EditorDone(index.row(), m_list.m_editedName, value);
        if (hadFocus && editor->isHidden())  // the owner has filled the list anew
            m_list.setFocus();
    }

    void updateEditorGeometry(QWidget* editor, const QStyleOptionViewItem&, const QModelIndex&) const override
    {
        const QRect link = m_list.LinkArea();
        const QSize room = m_list.viewport()->size();
        const QSize size = editor->sizeHint().expandedTo({link.width() + 3 * margin, 0}).boundedTo(room);
        // Moves the editor left when it would stick out: in a room 300 wide, an editor of 100 for
        // a link at 250 goes to min(238, 200) = 200. The lower limit of 0 below serves links near
        // the left or top edge.
        const int left = std::min(link.left() - margin, room.width() - size.width());
        const int top = std::min(link.center().y() - size.height() / 2, room.height() - size.height());
        editor->setGeometry({{std::max(0, left), std::max(0, top)}, size});
    }

private:
    TNqParamListBoxEx& m_list;
};

TNqParamListBoxEx::TNqParamListBoxEx(QWidget* parent) : QListWidget(parent)
{
    setItemDelegate(new TDelegate(*this));
    // Qt's own ways to start editing are off, because OpenLink must first call OnParamClick and
    // settle which link is meant.
    setEditTriggers(NoEditTriggers);
    setHorizontalScrollMode(ScrollPerPixel);
    // Without tracking, mouseMoveEvent would come only while a button is down, and the hand cursor
    // would not show.
    setMouseTracking(true);
    setFrameShape(NoFrame);
    // Each new row starts at its first link. A press changes the row before the release comes, so
    // mouseReleaseEvent can set m_link without losing it here.
    connect(this, &QListWidget::currentRowChanged, this, [this] { m_link = 0; });
}

QListWidgetItem& TNqParamListBoxEx::Row(int row) const
{
    if (!item(row))
        throw std::out_of_range("Invalid item index");
    return *item(row);
}

QString TNqParamListBoxEx::GetParamValue(int row, const QString& name) const
{
    const QString text = Row(row).text();
    // A name that the row lacks gives a parameter of length 0, and so an empty value.
    return ValueOf(FindParameter(text, name).value_or(TParameter()), text);
}

void TNqParamListBoxEx::SetParamValue(int row, const QString& name, const QString& value)
{
    QString text = Row(row).text();
    if (const auto parameter = FindParameter(text, name)) {
        // Encoded, so that a "<" in the value does not turn into a tag. Tags that stood inside the
        // link are replaced along with the old value.
        const QString html = EncodeHtmlText(value.isEmpty() ? QString(3, u' ') : value);
        Row(row).setText(text.replace(parameter->position, parameter->length, html));
    }
}

void TNqParamListBoxEx::SetParamValueByName(const QString& name, const QString& value)
{
    int row = 0;
    while (row < count() && !FindParameter(Row(row).text(), name))
        ++row;
    if (row < count())
        SetParamValue(row, name, value);
}

QRect TNqParamListBoxEx::ItemRect(int row) const
{
    const QRect area = visualItemRect(&Row(row));
    return {viewport()->mapToGlobal(area.topLeft()), area.size()};
}

THtmlStyle TNqParamListBoxEx::Style() const
{
    return {.font = font(),
            .color = palette().color(QPalette::Text),
            .linkColor = palette().color(QPalette::Link)};
}

QString TNqParamListBoxEx::LinkAt(const QPoint& point)
{
    const QListWidgetItem* row = itemAt(point);
    // Has to use the same area and HTML as paint: the words shown for an empty value move all that
    // follows them.
    return row ? m_renderer.SpotAt(point, TextArea(visualItemRect(row)), HtmlOf(row->text()), Style()).link
               : QString();
}

QRect TNqParamListBoxEx::LinkArea()
{
    const QListWidgetItem& row = *currentItem();
    const QString name = NamesIn(row.text()).value(m_link);
    for (const THtmlSpot& spot :
         m_renderer.Spots(TextArea(visualItemRect(&row)), HtmlOf(row.text()), Style()))
        if (spot.link == name)
            return spot.rectangle;
    return {};
}

void TNqParamListBoxEx::mouseMoveEvent(QMouseEvent* event)
{
    viewport()->setCursor(LinkAt(event->pos()).isEmpty() ? Qt::ArrowCursor : Qt::PointingHandCursor);
    QListWidget::mouseMoveEvent(event);
}

void TNqParamListBoxEx::mouseReleaseEvent(QMouseEvent* event)
{
    QListWidget::mouseReleaseEvent(event);
    const QString name = LinkAt(event->pos());
    if (event->button() != Qt::LeftButton || name.isEmpty() || itemAt(event->pos()) != currentItem())
        return;
    m_link = int(NamesIn(currentItem()->text()).indexOf(name));
    OpenLink();
}

void TNqParamListBoxEx::keyPressEvent(QKeyEvent* event)
{
    const int links = currentItem() ? int(NamesIn(currentItem()->text()).size()) : 0;
    // Key 0 matches no branch, so while editing or without links the list handles the key itself.
    // This also keeps links - 1 from falling below 0 in the clamp.
    const int key = state() == EditingState || links == 0 ? 0 : event->key();
    if (key == Qt::Key_Left || key == Qt::Key_Right) {
        // Stops at the ends: with three links, Right on the last gives clamp(3, 0, 2) = 2.
        m_link = std::clamp(m_link + (key == Qt::Key_Left ? -1 : 1), 0, links - 1);
        viewport()->update();
    } else if (IsEnter(key) || key == Qt::Key_Space || key == Qt::Key_F2) {
        OpenLink();
    } else {
        QListWidget::keyPressEvent(event);
    }
}

// The owner's functions may open dialogs and fill the list anew.
void TNqParamListBoxEx::OpenLink()
{
    const int row = currentRow();
    const QString name = NamesIn(currentItem()->text()).value(m_link);
    if (OnParamClick) {
        const QString before = GetParamValue(row, name);
        QString value = before;
        OnParamClick(row, name, value);
        // The owner has gone to another row, so name and value no longer belong to the current
        // one.
        if (row != currentRow())
            return;
        if (value != before) {
            SetParamValue(row, name, value);
            emit OnParamChanged(currentRow(), name, before, value);
        }
    }
    // Looked up again by name, as the owner may have rebuilt the row and m_link may be back at 0.
    const int link = currentItem() ? int(NamesIn(currentItem()->text()).indexOf(name)) : -1;
    if (link < 0)
        return;
    m_link = link;
    // Qt edits no item without this flag. AllEditTriggers then starts the editor in spite of
    // NoEditTriggers.
    currentItem()->setFlags(currentItem()->flags() | Qt::ItemIsEditable);
    edit(currentIndex(), AllEditTriggers, nullptr);
    // Opens the choices at once, which saves a second click.
    if (auto* choices = viewport()->findChild<QComboBox*>())
        choices->showPopup();
}

QWidget* TNqParamListBoxEx::MakeEditor(QWidget* parent)
{
    const int row = currentRow();
    const TParameter link = ParametersIn(currentItem()->text()).value(m_link);
    QString value = GetParamValue(row, link.name);
    if (OnParamPrepare)
        OnParamPrepare(row, link.name, value);
    QStringList choices;
    if (link.editorClass == "LIST")
        choices = SplitString(HtmlToPlainText(link.props), ",", false, u'"');
    else if (OnParamList)
        choices = OnParamList(row, link.name);
    if (paramListSorted)
        SortStringsNatural(choices);

    // Choices win over the class: a link of class EDIT gets a list when OnParamList has entries
    // for it. With neither choices nor a known class there is no editor, and the link does nothing
    // more.
    QWidget* editor = !choices.isEmpty()           ? MakeListEditor(choices, value, parent)
                      : link.editorClass == "DATE" ? MakeDateEditor(value, parent)
                      : link.editorClass == "SPIN" ? MakeNumberEditor(value, parent)
                      : link.editorClass == "EDIT" ? MakeTextEditor(value, parent)
                                                   : nullptr;
    if (!editor)
        return nullptr;
    emit OnInitEdit(link.name, value, choices.isEmpty() ? link.editorClass : "LIST", editor);
    m_editedName = link.name;
    // Read from the editor itself, and after OnInitEdit, so that what a handler sets there counts
    // as the beginning and an untouched editor writes nothing.
    m_valueBefore = m_editedValue();
    FinishBeforeCommands(*editor, [this, editor] {
        FinishEditor(editor);
        return true;
    });
    return editor;
}

QWidget* TNqParamListBoxEx::MakeListEditor(const QStringList& choices, const QString& value, QWidget* parent)
{
    auto* box = new TChoiceBox(parent);
    box->addItems(choices);
    // A value that is not among the choices gives -1, which selects none.
    box->setCurrentIndex(int(choices.indexOf(value)));
    box->OnClosed = [this, box] { FinishEditor(box); };
    connect(box, &QComboBox::activated, this, &TNqParamListBoxEx::EditorChanged);
    m_editedValue = [box] { return box->currentText(); };
    return box;
}

QWidget* TNqParamListBoxEx::MakeDateEditor(const QString& value, QWidget* parent)
{
    auto* date = new TNqDateEdit(parent);
    TranslateCalendarTexts(*date->calendarWidget());
    const QDate present = QLocale().toDate(value, date->displayFormat());
    // An empty or unreadable value begins with today, yet closing the untouched editor leaves the
    // row as it was. A click on today in the calendar does count, through EditorChanged.
    date->setDate(present.isValid() ? present : QDate::currentDate());
    connect(date->calendarWidget(), &QCalendarWidget::clicked, this, &TNqParamListBoxEx::EditorChanged);
    m_editedValue = [date] { return date->text(); };
    return date;
}

QWidget* TNqParamListBoxEx::MakeNumberEditor(const QString& value, QWidget* parent)
{
    auto* number = new TNqFloatSpinEdit(parent);
    // Two decimals at least, more if the value has them: "1.5" gets two, "2.125" three.
    number->SetDecimal(std::max(2, DecimalsIn(value)));
    number->setSingleStep(0.1);
    number->largeStep = 1;
    if (const std::optional<double> present = TryTextToFloatWithDot(value))
        number->setValue(*present);
    else
        number->clear();
    m_editedValue = [number] {
        // Takes over what is typed but not yet confirmed, before value() is read.
        number->interpretText();
        return FormatFloatFixed(u'g', 0, 15, number->value());
    };
    connect(number->findChild<QLineEdit*>(), &QLineEdit::textEdited, this,
            [this, number, before = m_editedValue()] {
                // Typing a valid number counts as an entry, even if it equals the old one. While
                // the text is no acceptable number, the first value is put back for setModelData
                // to compare with.
                m_valueBefore = number->hasAcceptableInput() ? std::nullopt : std::optional(before);
            });
    return number;
}

QWidget* TNqParamListBoxEx::MakeTextEditor(const QString& value, QWidget* parent)
{
    auto* text = new QLineEdit(value, parent);
    new TValueClicks(*text);
    // No signal leads to EditorChanged here, so a text counts as entered only when it differs from
    // the one at the beginning.
    m_editedValue = [text] { return text->text(); };
    return text;
}

void TNqParamListBoxEx::FinishEditor(QWidget* editor)
{
    if (editor->isHidden())  // the list has closed it when it went to another row
        return;
    // Commits first, since setModelData reads the value out of the editor that closing gives up.
    commitData(editor);
    closeEditor(editor, QAbstractItemDelegate::NoHint);
}

// Tab, too, only leaves the editor. A hidden one went with the rows when the list was filled anew.
void TNqParamListBoxEx::closeEditor(QWidget* editor, QAbstractItemDelegate::EndEditHint)
{
    if (!editor->isHidden())
        QListWidget::closeEditor(editor, QAbstractItemDelegate::NoHint);
}

void TNqParamListBoxEx::EditorDone(int row, const QString& name, const QString& value)
{
    const QListWidgetItem& edited = Row(row);
    // Read before it is overwritten. Choosing the same value again sends OnParamSelect alone;
    // OnParamChanged needs a difference.
    const QString before = GetParamValue(row, name);
    SetParamValue(row, name, value);
    const int newRow = this->row(&edited);  // a sorted list may have moved it
    emit OnParamSelect(newRow, name, value);
    if (value != before)
        emit OnParamChanged(newRow, name, before, value);
}
