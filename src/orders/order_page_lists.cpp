/*
 * Puts the order lists into words for the box of lists, its tooltips and the line about sending,
 * and switches, adds, copies and deletes lists. NameOf and DescribeSent supply the parts from
 * which the longer texts are built. ShowLists keeps the id of each list in its item of the box,
 * and ChooseList and RemoveList read it back from there. Adding, copying and deleting a list end
 * by passing an id to SwitchTo.
 */
#include "orders/order_page.h"

#include "configuration/built_in_tables.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/forms/message_dialogs.h"
#include "orders/head_sheets.h"
#include "orders/list_for_parts.h"
#include "orders/list_names.h"
#include "orders/lists_elsewhere.h"

#include <QComboBox>
#include <QLineEdit>
#include <QTabBar>

// A list without an id shows the number that the store would give next. Through toInt, leading
// zeros go: "0012" becomes 12.
static QString NumberOf(const TOrderList& order, const TOrderStore& store)
{
    return QString::number((order.id.isEmpty() ? store.NextId() : order.id).toInt());
}

QString TFormStdBestell::NameOf(const TOrderList& order) const
{
    const QString subject = SubjectOf(order, m_heads);
    QStringList texts = {subject.isEmpty() ? TranslateText("!!Bestellliste") + u' ' + NumberOf(order, m_store)
                                           : subject,
                         order.head.Get(BEST_H::B_DATUM)};
    texts.removeAll(QString());
    return texts.join(", ");
}

static QString WithRemarks(const TOrderList& order, QString sent)
{
    if (IsOfInquiry(order.head.Get(SentField())))
        sent = WideFormat(TranslateText("!!%s, als Anfrage"), {sent});
    return order.HasChangedSinceSent() ? WideFormat(TranslateText("!!%s, seitdem geändert"), {sent}) : sent;
}

QString TFormStdBestell::DescribeSent(const TOrderList& order) const
{
    if (MayBeSentElsewhere(GetConfig(), order))
        return TranslateText(maybeSentElsewhere);
    if (!order.SentOn().isValid())
        return {};
    const QString text = order.IsMailUncertain() ? QString("!!Zum Senden übergeben am %s")
                         : order.WasMailed()     ? QString("!!Zuletzt gesendet am %s")
                                                 : "!!Zuletzt gedruckt oder exportiert am %s";
    return WithRemarks(order, WideFormat(TranslateText(text), {order.SentOnText()}));
}

QString TFormStdBestell::DescribeList(const TOrderList& order) const
{
    QStringList texts = {NameOf(order), DescribeSent(order)};
    if (const TArvBestAdress delivery = order.Address(TAddressKind::Delivery); !delivery.IsEmpty())
        texts += TranslateText(GetBestAdressCaption(delivery.Kind)) + ": " + DescribeAddress(delivery);
    texts.removeAll(QString());
    return texts.join(u'\n');
}

QString TFormStdBestell::ChoiceOf(const TOrderList& order) const
{
    if (MayBeSentElsewhere(GetConfig(), order))
        return NameOf(order) + "  ??";
    if (!CountsAsOrdered(GetConfig(), m_heads, order))
        return NameOf(order);
    const QString mark =
        order.WasMailed() ? QString("✓") : "✓ " + TranslateText("!!gedruckt oder exportiert");
    return NameOf(order) + "  " + WithRemarks(order, mark);
}

void TFormStdBestell::ShowLists()
{
    m_lists->clear();
    for (const TOrderList& order : m_heads) {
        const bool isShown = order.id == m_order.id;
        m_lists->addItem(ChoiceOf(isShown ? m_order : order), order.id);
        m_lists->setItemData(m_lists->count() - 1, DescribeSent(order), Qt::ToolTipRole);
        if (isShown)
            m_lists->setCurrentIndex(m_lists->count() - 1);
    }
    m_sent->setText(DescribeSent(m_order));
    m_sent->setVisible(!m_sent->text().isEmpty());
}

void TFormStdBestell::ChooseList(int index)
{
    // Read before anything is stored, because the index is only good as long as the box isn't
    // filled again. If storing fails, ShowLists sets the box back to the list that is still shown.
    const QString id = m_lists->itemData(index).toString();
    if (TryToStoreTyped())
        SwitchTo(id);
    else
        ShowLists();
}

void TFormStdBestell::AddList()
{
    StoreTyped();
    SwitchTo(m_store.Insert(m_store.MakeNew()));
    m_tabs->setCurrentIndex(DetailsSheet);
    m_details->Subject().setFocus();
}

void TFormStdBestell::OrderAgain()
{
    // Taken before the switch, after which the selection would no longer be that of the old list.
    const QList<TOrderLine> selected = SelectedLines();
    SwitchTo(m_store.Insert(MakeListLike(m_order, m_heads, m_store)));
    SelectAgain(selected);
    ShowStatusText(TranslateText("!!Neue Bestellliste") + ": " + NameOf(m_order));
}

void TFormStdBestell::RemoveList()
{
    // On a full disk, deleting may be what helps.
    if (TryToStoreTyped() && !Reload())
        return;
    const QString question = TranslateText("!!Diese Bestellliste löschen?") + u'\n' + NameOf(m_order);
    // Read before the question, so that Delete is given the list as it was when the user was
    // asked. When it is gone already, there is nothing to delete and only the switch remains.
    const std::optional<TOrderList> order = m_store.Read(m_order.id);
    const int index = m_lists->currentIndex();  // the list that takes its place shows next
    // Of three lists, index 0 leads to 1, and the last, 2, back to 1. With a single list the index
    // is -1, whose item data is an empty id.
    const QString next = m_lists->itemData(index + 1 < m_lists->count() ? index + 1 : index - 1).toString();
    if (ShowMessageDialog(question, TPromptKind::Confirmation, PromptYes | PromptNo, PromptNo) != ModalYes)
        return;
    if (order && !m_store.Delete(*order)) {
        Reload();
        TellChangedMeanwhile();
        return;
    }
    // What couldn't be stored belonged to the deleted list and mustn't reach the next one.
    m_typed.clear();
    SwitchTo(next);
}
