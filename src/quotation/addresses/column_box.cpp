#include "quotation/addresses/column_box.h"

#include "foundation/text/translation.h"
#include "interface/grid/typed_text.h"
#include "interface/style/looks.h"

#include <QHeaderView>
#include <QRegularExpression>
#include <QStandardItemModel>
#include <QTreeView>

namespace {

// What is typed finds the rows where any word begins with it: who calls names his company or himself. Enter
// then takes none when it fits nobody.
class TRowList : public QTreeView
{
public:
    void keyboardSearch(const QString& typed) override
    {
        const bool goesOn = m_typed.GoesOn();
        const QRegularExpression word("\\b" + QRegularExpression::escape(m_typed.Add(typed)),
                                      QRegularExpression::CaseInsensitiveOption |
                                          QRegularExpression::UseUnicodePropertiesOption);
        const int count = model()->rowCount();
        const int first = currentIndex().row() + (goesOn || !currentIndex().isValid() ? 0 : 1);
        for (int i = 0; i < count; ++i) {
            const QModelIndex row = model()->index((std::max(first, 0) + i) % count, 0);
            if (row.data().toString().contains(word))
                return setCurrentIndex(row);
        }
        setCurrentIndex({});
    }

private:
    TTypedText m_typed;
};

}  // namespace

TColumnBox::TColumnBox(const QStringList& captions)
    : m_captions(captions),
      m_rows(new QStandardItemModel(this))
{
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
