// What is asked before an order list goes out.
#include "configuration/built_in_tables.h"
#include "foundation/text/numbers.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "frame/plugin_manager.h"
#include "interface/forms/message_dialogs.h"
#include "interface/grid/string_grid.h"
#include "orders/catalogue_news.h"
#include "orders/head_sheets.h"
#include "orders/imported_lists.h"
#include "orders/list_for_parts.h"
#include "orders/list_names.h"
#include "orders/lists_elsewhere.h"
#include "orders/order_fields.h"
#include "orders/order_lines.h"
#include "orders/order_page.h"
#include "orders/typed_parts.h"

#include <QTabBar>

namespace {

// For a correction of what the supplier has by mail
QString AdviceToReplace(const TOrderList& sent)
{
    const QString advice = "!!Soll die neue E-Mail die frühere ersetzen, hilft dem Lieferanten eine "
                           "Bemerkung wie \"Ersetzt die Bestellung vom %s\".";
    return "\n\n" + WideFormat(TranslateText(advice), {sent.SentOnText()});
}

bool ConfirmMailingAgain(const TOrderList& order)
{
    const QString text =
        order.IsInquiry() ? QString("!!Diese Anfrage ging schon am %s in eine E-Mail. Noch einmal senden?")
        : order.WasMailed()
            ? QString("!!Diese Bestellliste ging schon am %s in eine E-Mail. Was darin stand, wird noch "
                      "einmal bestellt. Trotzdem senden?")
            : QString("!!Diese Bestellliste wurde am %s gedruckt oder exportiert. Vielleicht ist damit schon "
                      "bestellt worden. Trotzdem senden?");
    QString question = WideFormat(TranslateText(text), {order.SentOnText()});
    if (!order.IsInquiry() && order.WasMailed() && order.HasChangedSinceSent())
        question += AdviceToReplace(order);
    return ShowMessageDialog(question, TPromptKind::Warning, PromptYes | PromptNo, PromptNo) == ModalYes;
}

bool ConfirmInDoubt(const QString& doubt, const QString& list)
{
    return ShowMessageDialog(TranslateText(doubt) + u'\n' + list + "\n\n" +
                                 TranslateText("!!Trotzdem fortfahren?"),
                             TPromptKind::Warning, PromptYes | PromptNo, PromptNo) == ModalYes;
}

// Whether only a copy goes out, which leaves the list as it is. A mail is none.
std::optional<bool> AskForCopy(const QString& question, bool isMail, bool presetsCopy,
                               const QString& yesCaption)
{
    const TPromptButton copy = isMail ? PromptCancel : PromptNo;
    const int answer = TMessageForm(question, TPromptKind::Confirmation, PromptYes | PromptCancel | copy,
                                    presetsCopy ? copy : PromptYes,
                                    {{PromptYes, yesCaption}, {PromptNo, "!!Nur eine Kopie"}})
                           .ShowModal();
    return answer == ModalYes ? std::optional(false) : answer == ModalNo ? std::optional(true) : std::nullopt;
}

}  // namespace

// None when the user wants the list to stay here.
std::optional<TOutgoingList> TFormStdBestell::PrepareOutput(TButtonCode way)
{
    if (!Reload() || !IsOffered(way) || !MayGoOutAgain(way))
        return std::nullopt;
    const QString shown = m_order.id;
    const std::optional<bool> isCopy = AskWhetherCopy(way);
    if (!isCopy || m_order.id != shown || !Reload())
        return std::nullopt;
    const bool isAboutOrder = m_order.IsInquiryAboutSentOrder();
    if (!*isCopy && !isAboutOrder && m_order.WentOutLongAgo())
        OrderAgain();
    // What a supplier has by mail stays, too: a print or a file may only be for the user himself.
    TOutgoingList out;
    out.isNoted = !*isCopy && !isAboutOrder && (way == MailList || !m_order.WasMailed());
    if (!*isCopy && (!RenewRecipient(out) || !RenewLines(out) || !FillMandatoryFields(out)))
        return std::nullopt;
    if (!MayGoOutByPlugins(out, way))
        return std::nullopt;
    out.stored = m_order;
    out.list = Renewed(out);
    if (!*isCopy)
        out.list.RenewDate();
    out.list.head.Set(BEST_H::B_BETREFF, SubjectOf(out.list, m_heads));
    return out;
}

TOrderList TFormStdBestell::Renewed(const TOutgoingList& out) const
{
    TOrderList order = m_order;
    order.SetAddress(out.recipient.value_or(order.Address(TAddressKind::Recipient)));
    order.lines = WithChanges(order.lines, out.changes);
    return order;
}

// Before the list goes out, for plug-ins and for the windows in which the user fills in what is missing
bool TFormStdBestell::StoreRenewed(TOutgoingList& out)
{
    NoteRenewed(m_order.head, Renewed(out).head);
    StoreTyped();
    if (!out.changes.isEmpty() && !m_store.ChangeLines(m_order, out.changes)) {
        if (Reload())
            TellGoneOutMeanwhile();
        return false;
    }
    out.recipient.reset();
    out.changes.clear();
    return Reload();
}

// The user is led to each one that is empty.
bool TFormStdBestell::FillMandatoryFields(TOutgoingList& out)
{
    if (FindEmptyMandatoryField(GetConfig(), Renewed(out)) && !StoreRenewed(out))
        return false;
    while (const std::optional<TOrderCell> empty = FindEmptyMandatoryField(GetConfig(), Renewed(out))) {
        m_tabs->setCurrentIndex(PositionsSheet);
        m_grid->SelectRow(empty->line);
        const TOrderLine line = m_order.lines[empty->line];
        if (!AskAndStore("!!Position bearbeiten", {line, line}, empty->key))
            return false;
    }
    return true;
}

// A plug-in reads the list where it is stored. It may send it itself, write into it, and add a part, for
// which the user begins another one.
bool TFormStdBestell::MayGoOutByPlugins(TOutgoingList& out, TButtonCode way)
{
    if (!HasApiPluginManager())
        return true;
    if (out.isNoted && GetApiPluginManager().PluginCount() > 0 && !StoreRenewed(out))
        return false;
    const TOrderAction action = way == MailList    ? TOrderAction::Mail
                                : way == PrintList ? TOrderAction::Print
                                                   : TOrderAction::Export;
    const QString id = m_order.id;
    const bool isConfirmed = GetApiPluginManager().ConfirmOrderAction(id, action) && m_order.id == id;
    return Reload() && isConfirmed && IsOffered(way);
}

bool TFormStdBestell::MayGoOutAgain(TButtonCode way)
{
    const QString id = m_order.id;
    NoteListsThatHaveLeft(GetDbs());
    if (MayBeSentElsewhere(GetConfig(), m_order)) {
        ShowLists();  // there it may still look open
        return ConfirmInDoubt(maybeSentElsewhere, NameOf(m_order)) && m_order.id == id && Reload();
    }
    // A print or a file may only be for the user himself: the first mail after it orders.
    const bool isFirstTime = way == MailList ? !m_order.WasMailed() : !m_order.SentOn().isValid();
    if (!m_order.IsInquiry() && isFirstTime)
        if (const auto version = FindOrderedVersion(m_store, GetConfig(), m_order)) {
            const QString advice =
                way == MailList && version->WasMailed() ? AdviceToReplace(*version) : QString();
            return ConfirmInDoubt("!!Eine andere Fassung dieser Bestellliste ist vielleicht schon bestellt. "
                                  "Gleiche Teile kommen dann doppelt:",
                                  NameOf(*version) + u'\n' + DescribeSent(*version) + advice) &&
                   m_order.id == id && Reload();
        }
    // Who prints a list and then mails it does so at once; later, it may have been ordered from the paper.
    const bool mayBeOrdered = m_order.WasMailed() || (!m_order.IsInquiry() && m_order.SentOn().isValid() &&
                                                      !m_order.WasOnlyPrintedToday());
    if (way != MailList || !mayBeOrdered || m_order.IsInquiryAboutSentOrder() || m_order.WentOutLongAgo())
        return true;
    return ConfirmMailingAgain(m_order) && m_order.id == id && Reload();
}

// The list may be older than the catalogue's edition. False when the user wants to choose another recipient.
bool TFormStdBestell::RenewRecipient(TOutgoingList& out)
{
    const TArvBestAdress before = m_order.Address(TAddressKind::Recipient);
    out.recipient = FindRecipientInCatalogue(GetConfig(), before);
    if (out.recipient || before.IsEmpty())
        return true;
    const QString question =
        TranslateText("!!Der Katalog hat diesen Empfänger nicht mehr. Trotzdem fortfahren?");
    const bool goesOn = ShowMessageDialog(question + u'\n' + before.Name, TPromptKind::Warning,
                                          PromptYes | PromptNo, PromptNo) == ModalYes;
    if (!goesOn) {
        m_tabs->setCurrentIndex(AddressSheet);
        m_addresses->LeadTo(TAddressKind::Recipient);
    }
    return goesOn;
}

// A mail orders anew, and so do new lines, but not another remark or address. Else a print or a file of a
// list that has gone out is a copy. An open list that was forgotten may only be looked up. None when the user
// cancels.
std::optional<bool> TFormStdBestell::AskWhetherCopy(TButtonCode way) const
{
    if (m_order.IsInquiryAboutSentOrder())
        return false;
    if (m_order.WentOutLongAgo())
        return AskWhetherCopyOfOld(way);
    if (m_order.SentOn().isValid())
        return way != MailList && !m_order.HasNewLinesSinceSent();
    if (FindDoubt(m_store, GetConfig(), m_heads, m_order) != TListDoubt::Forgotten)
        return false;
    const QStringList question = {TranslateText("!!Soll diese alte Bestellliste jetzt hinausgehen?"),
                                  DescribeList(m_order), DescribeForgotten(m_order)};
    return AskForCopy(question.join(u'\n'), way == MailList, false, "!!&Ja");
}

// One that went out on paper may be this year's order, too.
std::optional<bool> TFormStdBestell::AskWhetherCopyOfOld(TButtonCode way) const
{
    const bool isMail = way == MailList;
    if (!isMail && m_order.WasMailed() && !m_order.HasNewLinesSinceSent())
        return true;
    const QString question =
        m_order.IsInquiry()
            ? QString("!!Diese Anfrage ging am %s hinaus. Noch einmal anfragen? Das gibt eine "
                      "neue Bestellliste, und diese bleibt, wie sie ist.")
            : "!!Diese Bestellliste ging am %s hinaus. Noch einmal bestellen? Das gibt eine "
              "neue Bestellliste, und diese bleibt, wie sie ist.";
    return AskForCopy(WideFormat(TranslateText(question), {m_order.SentOnText()}), isMail,
                      !m_order.HasNewLinesSinceSent(), "!!Neue Bestellliste");
}

static int AskWhetherToGoOnWith(const QStringList& changedParts)
{
    return ShowListMessageDialog("!!Diese Teile haben sich im Katalog geändert. Trotzdem fortfahren?",
                                 changedParts, TPromptKind::Warning, PromptYes | PromptNo, PromptNo);
}

static int AskWhetherToRenew(const TCatalogueNews& news)
{
    const TPromptButton preset = news.hasGoneParts      ? PromptCancel
                                 : news.MayBeOutdated() ? PromptNo
                                                        : PromptYes;
    return ShowListMessageDialog(news.Question(), news.texts,
                                 news.hasGoneParts ? TPromptKind::Warning : TPromptKind::Confirmation,
                                 PromptYes | PromptNo | PromptCancel, preset);
}

// False when the user wants to change something before.
bool TFormStdBestell::RenewLines(TOutgoingList& out)
{
    const TOrderList order = m_order;
    const TCatalogueNews news = FindCatalogueNews(*this, order);
    out.changes = news.translated;
    if (news.texts.isEmpty())
        return true;
    const bool canRenew = !news.renewed.isEmpty() || !news.replaced.isEmpty();
    const int answer = canRenew ? AskWhetherToRenew(news) : AskWhetherToGoOnWith(news.texts);
    if (m_order.id != order.id)
        return false;
    if (answer != ModalYes && !(canRenew && answer == ModalNo)) {
        m_tabs->setCurrentIndex(PositionsSheet);
        return false;
    }
    if (!Reload())
        return false;
    if (answer != ModalYes || !canRenew || m_order.HasGoneOutSince(order))  // from another viewer
        return true;
    const std::optional<QList<TLineChange>> changes = ChooseSuccessors(order, news);
    if (!changes || m_order.id != order.id)
        return false;
    out.changes = *changes;
    // Whoever has taken today's prices hasn't agreed to order what nobody delivers.
    if (news.blocked.isEmpty() || AskWhetherToGoOnWith(news.blocked) == ModalYes)
        return true;
    m_tabs->setCurrentIndex(PositionsSheet);
    return false;
}

std::optional<QList<TLineChange>> TFormStdBestell::ChooseSuccessors(const TOrderList& order,
                                                                    const TCatalogueNews& news)
{
    QList<TLineChange> changes = news.translated + news.renewed;
    for (const TOrderLine& line : news.replaced) {
        if (std::ranges::none_of(m_order.lines, [&](const auto& stored) { return stored.IsStill(line); }))
            continue;
        const TMaterialKey replaced = WithMaterial(GetDbs(), GetDatabaseLanguage(), line).Material();
        const QList<TBasketAddition> parts = WithSuccessors(
            *this,
            {{.position = line.position, .quantity = line.values.Get(quantityKey), .material = replaced}});
        if (parts.isEmpty())
            return std::nullopt;
        if (parts.size() == 1 && parts[0].material == replaced)
            continue;  // the user stays with the old part
        changes.removeIf([&](const TLineChange& change) { return change.before.number == line.number; });
        TLineChange change = {.before = line, .after = {}, .staysDeleted = true};
        for (const TBasketAddition& part : parts) {
            change.after = MakeLineOfToday(GetDbs(), GetDatabaseLanguage(), line, part.material);
            change.after.SetQuantity(TextToFloatWithDot(part.quantity));
            FillOtherColumns(GetDbs(), GetDatabaseLanguage(), order, change.after);
            TakeRemarks(GetConfig(), line, change.after);
            changes += change;
            change = {.before = {}, .after = {}, .isOwnLine = true};  // one may be replaced by several
        }
    }
    return changes;
}
