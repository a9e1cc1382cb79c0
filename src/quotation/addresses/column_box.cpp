#include "quotation/addresses/column_box.h"

#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/grid/typed_text.h"
#include "interface/style/looks.h"

#include <QHeaderView>
#include <QKeyEvent>
#include <QRegularExpression>
#include <QStandardItemModel>
#include <QTreeView>
#include <array>

namespace {

// What is typed finds rows where any word begins with it: who calls names his company, himself, or his
// number. The same letter again goes on to the next. When it fits nobody, Enter takes none, and the closed
// list goes back to who was chosen before.
class TRowList : public QTreeView
{
public:
    void keyboardSearch(const QString& key) override
    {
        if (key.isEmpty())  // the list has just opened (see TStyle)
            return m_typed.Forget();
        const bool isSameAgain = !m_typed.GoesOn() && m_typed.Text() == key;
        if (!m_typed.GoesOn())
            m_rowBeforeTyping = currentIndex();
        const QModelIndexList found = FindRows(m_typed.Add(key));
        const qsizetype next = isSameAgain ? found.indexOf(currentIndex().siblingAtColumn(0)) + 1 : 0;
        if (!found.isEmpty())
            setCurrentIndex(found[next % found.size()]);
        else
            setCurrentIndex(isVisible() ? QModelIndex() : QModelIndex(m_rowBeforeTyping));
    }
    bool IsTypedIn() const { return m_typed.GoesOn(); }

    // The list has room for a part of its last row. When the mouse points at that, it stays where it is: a
    // click would choose another one.
    void scrollTo(const QModelIndex& index, ScrollHint hint) override
    {
        const QRect row = visualRect(index);
        const int mouse = viewport()->mapFromGlobal(QCursor::pos()).y();
        if (hint != EnsureVisible || mouse < row.top() || mouse > row.bottom())
            QTreeView::scrollTo(index, hint);
    }

private:
    // Those that are named so as a whole, those whose name begins with it, and the others
    QModelIndexList FindRows(const QString& typed) const
    {
        const QRegularExpression word("\\b" + QRegularExpression::escape(WideUpperCase(typed)),
                                      QRegularExpression::UseUnicodePropertiesOption);
        const auto rankOf = [&](const QString& stored) {
            const QString text = WideUpperCase(stored);
            if (text.startsWith(WideUpperCase(typed)))
                return text.size() == typed.size() ? 0 : 1;
            return text.contains(word) ? 2 : 3;
        };
        std::array<QModelIndexList, 4> rows;
        for (int i = 0; i < model()->rowCount(); ++i) {
            const QModelIndex row = model()->index(i, 0);
            int rank = 3;
            for (int column = 0; column < model()->columnCount(); ++column)
                rank = std::min(rank, rankOf(row.siblingAtColumn(column).data().toString()));
            rows.at(size_t(rank)) += row;
        }
        return rows[0] + rows[1] + rows[2];
    }

    TTypedText m_typed;
    QPersistentModelIndex m_rowBeforeTyping;
};

}  // namespace

TColumnBox::TColumnBox(const QStringList& captions)
    : m_captions(captions),
      m_rows(new QStandardItemModel(this))
{
    m_typingEnds.setSingleShot(true);
    m_typingEnds.callOnTimeout(this, &TColumnBox::EndTyping);
    auto* list = new TRowList;
    list->setRootIsDecorated(false);
    list->setUniformRowHeights(true);
    list->setAllColumnsShowFocus(true);
    list->setSelectionBehavior(QAbstractItemView::SelectRows);
    setModel(m_rows);
    setView(list);
    setSizeAdjustPolicy(AdjustToMinimumContentsLengthWithIcon);
    setMinimumContentsLength(20);
    ClearRows();
    // The first column is what the box shows. It is only narrow: by its rows the box computes how high the
    // list is, and those of a hidden column have no height.
    list->header()->setMinimumSectionSize(0);
    list->header()->resizeSection(0, 0);
    for (int column = 1; column < m_rows->columnCount(); ++column)
        list->header()->resizeSection(column, Scaled(180));
    list->setMinimumWidth(Scaled(180) * int(captions.size()) + Scaled(24));
}

// Each typed letter may choose another row. Only the one where the typing ends counts.
void TColumnBox::keyPressEvent(QKeyEvent* event)
{
    const QString text = event->text();
    const int keyCode = event->key();
    const bool isOfList = (keyCode >= Qt::Key_Home && keyCode <= Qt::Key_PageDown) || keyCode == Qt::Key_F4;
    const bool isTypedIn = static_cast<const TRowList*>(view())->IsTypedIn();
    const bool isLetter = !text.isEmpty() && text[0].isPrint() && (text != " " || isTypedIn);
    if (!isLetter) {
        if (isOfList || !text.isEmpty())  // "Shift" alone is on the way to a capital
            EndTyping();
        QComboBox::keyPressEvent(event);
        return;
    }
    if (!std::exchange(m_isTyping, true))
        m_rowBeforeTyping = currentIndex();
    const QSignalBlocker quiet(this);
    QKeyEvent letter(event->type(), Qt::Key_unknown, event->modifiers(), text);  // a blank opens no list
    QComboBox::keyPressEvent(&letter);
    m_typingEnds.start(QApplication::keyboardInputInterval());
}

void TColumnBox::focusOutEvent(QFocusEvent* event)
{
    EndTyping();
    QComboBox::focusOutEvent(event);
}

void TColumnBox::EndTyping()
{
    m_typingEnds.stop();
    if (std::exchange(m_isTyping, false) && currentIndex() != m_rowBeforeTyping)
        emit activated(currentIndex());
}

void TColumnBox::ClearRows()
{
    m_rows->setRowCount(0);
    QStringList captions = {{}};
    for (const QString& caption : m_captions)
        captions += TranslateText(caption);
    m_rows->setHorizontalHeaderLabels(captions);
}

void TColumnBox::AddRow(const QString& shown, const QStringList& cells)
{
    QList<QStandardItem*> row = {new QStandardItem(shown)};
    for (const QString& cell : cells)
        row += new QStandardItem(cell);
    m_rows->appendRow(row);
}
