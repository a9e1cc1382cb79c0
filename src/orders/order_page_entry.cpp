#include "orders/order_page.h"

#include "catalogue/catalogue_keys.h"
#include "catalogue/order_position_dialog.h"
#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/katalog_rows.h"
#include "foundation/text/numbers.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/waiting.h"
#include "interface/grid/string_grid.h"
#include "orders/item_reader.h"
#include "orders/line_changes.h"
#include "orders/order_fields.h"
#include "orders/quantity_dialog.h"
#include "orders/typed_parts.h"
#include "sql/driver.h"

#include <QComboBox>
#include <QTabBar>

namespace {

struct TChosenParts
{
    QList<TBasketAddition> parts = {};
    QString otherVersions = {};  // for the status line, where the user wasn't asked
};

// The first position of each version
TArvRecords VersionsOf(const TTypedPart& part)
{
    TArvRecords versions;
    for (const TPartHit& place : part.places)
        if (std::ranges::find(versions, MaterialOfRow(place.row), MaterialOfRow) == versions.end())
            versions.Add(place.row);
    return versions;
}

QString DescribeOtherVersions(const TTypedPart& part)
{
    const auto ordered = std::ranges::find(part.places, part.addition.position, &TPartHit::Position);
    QStringList others;
    for (const TArvRecord& position : VersionsOf(part))
        if (const TMaterialKey version = MaterialOfRow(position); version != MaterialOfRow(ordered->row))
            others += (version.number + u' ' + version.version).trimmed();
    return others.isEmpty() ? QString() : TranslateText("!!Andere Versionen:") + u' ' + others.join(", ");
}

// Asks as the basket of a parts list does where a typed part has several versions and the user has named
// none, or where several parts share the number. None when he cancels. Without a question, it is the version
// that the order list has already, or the first; of several parts, it is none.
std::optional<TChosenParts> ChooseVersions(TArvForm& owner, const TOrderList& order, const TTypedPart& part,
                                           bool mayAsk)
{
    const TArvRecords versions = VersionsOf(part);
    const bool sharesNumber = part.SharesNumber();
    const bool isAsked =
        mayAsk && versions.Count() > 1 && (sharesNumber || owner.GetConfig().Read(keys::AskForOrderPosition));
    if (!isAsked)
        return sharesNumber ? TChosenParts() : TChosenParts{{part.addition}, DescribeOtherVersions(part)};
    const std::optional<TArvRecords> picked = ShowOrderPositionDialog(owner, versions);
    if (!picked)
        return {};
    TChosenParts chosen;
    for (const TArvRecord& position : *picked) {
        chosen.parts += part.addition;
        chosen.parts.last().position = ChoosePosition(order, part.places, MaterialOfRow(position));
    }
    return chosen;
}

}  // namespace

// The line that the user is asked for, and what has become of his answer
struct TFormStdBestell::TAskedLine
{
    const TArvConfig& config;
    const TOrderList order;  // as it was when he was asked
    const TLineChange offered;
    TLineChange typed;                                 // the change as he wants it
    TChosenParts known = {};                           // the catalogue's part of the number that he has typed
    std::optional<TUnansweredCommit> unanswered = {};  // nobody knows whether it is stored
    bool isListGone = false;
    bool isChangedMeanwhile = false;  // the line, in another window
    bool mayNameList = false;
    int namedList = -1;                         // whose name he has typed in place of a part
    std::optional<TLineChange> recounted = {};  // of the marked line, whose quantity he has typed

    bool IsNew() const { return offered.before.number.isEmpty(); }
    bool IsTotal() const { return offered.before == offered.after; }
    bool IsKnown() const { return !known.parts.isEmpty(); }
    TLineChange ChangeFor(const TOrderLine& line) const;
};

// Other values make another line of the list, or a new one.
TLineChange TFormStdBestell::TAskedLine::ChangeFor(const TOrderLine& line) const
{
    TLineChange listed = SplitOtherPieces(config, order.lines, {offered.before, line, IsTotal()});
    const bool isTyped = line.values.Get(priceCountryKey).isEmpty();
    if (isTyped || HaveSameCurrency(line, listed.after))
        CopyPrices(line, listed.after);
    return listed;
}

// Empty when the user has typed more than that
static QString NumberAloneIn(const TOrderLine& typed)
{
    const bool isAlone = typed.values.Names().size() == 2 && typed.Quantity() == 1;
    return isAlone ? TypedNumberIn(typed) : QString();
}

// What was typed in the box of the lists, and is no part, may be the name of one. -1 when it isn't.
int TFormStdBestell::FindListNamed(const TOrderLine& typed) const
{
    const QString name = NumberAloneIn(typed);
    return name.isEmpty() ? -1 : m_lists->findText(name, Qt::MatchStartsWith);
}

// The one that the user sees as such while he types
std::optional<TOrderLine> TFormStdBestell::FindMarkedLine() const
{
    const QList<TOrderLine> lines = SelectedLines();
    return focusWidget() == m_grid && lines.size() == 1 ? std::optional(lines.first()) : std::nullopt;
}

std::optional<TLineChange> TFormStdBestell::AskAndStore(const QString& caption, const TLineChange& change,
                                                        const QString& missingKey)
{
    TFormOrderQuantity dialog(*this, caption, FieldsOfOrder(GetConfig(), m_order), change.after);
    TAskedLine asked = {
        .config = GetConfig(), .order = m_order, .offered = change, .typed = {change.before, change.after}};
    asked.typed.isTotal = asked.IsTotal();
    asked.mayNameList = asked.IsNew() && focusWidget() == m_lists;
    if (!asked.IsNew() && !asked.IsTotal())
        dialog.OfferMore(change.Added(), [&](const TOrderLine& line) {
            const TLineChange listed = asked.ChangeFor(line);
            TOrderLine found = listed.isOwnLine ? change.after : listed.before;
            found.SetQuantity(listed.before.Quantity());
            return found;
        });
    dialog.TellAllLines(m_order.QuantityOf(change.after.Material()) -
                        (asked.IsTotal() ? change.before.Quantity() : 0));
    if (!IsActive() && m_heads.size() > 1)
        dialog.TellList(DescribeList(m_order));
    if (!missingKey.isEmpty())
        dialog.AskForMissing(missingKey);
    if (asked.IsNew() && !change.after.IsFromCatalogue())
        dialog.TakeManyItems();
    dialog.OnAccept = [&](const TOrderLine& line) {
        const QWidget* field = dialog.focusWidget();
        const bool endsAtNumber = field && TypedNumberKeys().contains(field->objectName());
        return FindWhatIsMeant(asked, line, endsAtNumber, !dialog.IsInSeries()) &&
               (asked.namedList >= 0 || StoreAnswer(asked, line));
    };
    const bool isOk = dialog.ShowModal() == ModalOk && !asked.isListGone;
    ShowAnswer(asked);
    if (!isOk)
        DropUnstoredList();
    if (!isOk || asked.namedList >= 0 || asked.isChangedMeanwhile)
        return std::nullopt;
    if (!asked.IsKnown())
        return asked.typed;
    if (!asked.IsNew() && m_store.DeleteLines(m_order, {change.before}))
        Reload();
    return std::nullopt;
}

std::optional<TTypedPart> TFormStdBestell::FindInCatalogue(const TOrderLine& typed) const
{
    const auto cursor = CreateWaitCursor();
    return FindTypedPart(GetDbs(), GetDatabaseLanguage(), m_order, typed);
}

// False when the user cancels the choice of a version, or doesn't want what he has typed
bool TFormStdBestell::FindWhatIsMeant(TAskedLine& asked, const TOrderLine& line, bool endsAtNumber,
                                      bool mayAsk)
{
    asked.known = {};
    if (!asked.offered.after.IsFromCatalogue() && TypedPartIn(line) != TypedPartIn(asked.offered.before))
        if (const std::optional<TTypedPart> part = FindInCatalogue(line)) {
            const std::optional<TChosenParts> chosen = ChooseVersions(*this, m_order, *part, mayAsk);
            if (!chosen)
                return false;
            asked.known = *chosen;
        }
    if (std::exchange(asked.mayNameList, false) && endsAtNumber && !asked.IsKnown())
        asked.namedList = FindListNamed(line);
    asked.recounted = {};
    return asked.IsKnown() || !asked.IsNew() || !mayAsk || AskAboutMarked(asked, line);
}

// Who clicks on a line's quantity and types another one gets the dialog for a new item, with that as its
// number. False when he goes back to it.
bool TFormStdBestell::AskAboutMarked(TAskedLine& asked, const TOrderLine& typed)
{
    const std::optional<TOrderLine> marked = FindMarkedLine();
    const QString number = NumberAloneIn(typed);
    if (!marked || typed.IsFromCatalogue() || !IsFew(number))
        return true;
    const QString quantity = FormatQuantity(*ParseQuantity(number));
    const QString part = (TypedNumberIn(*marked) + u' ' + marked->values.Get(partNameKey)).trimmed();
    const QString question =
        "!!Der Katalog hat kein Teil mit der Nummer %s. Soll die Menge von %s jetzt %s sein?";
    const int answer = TMessageForm(WideFormat(TranslateText(question), {number, part, quantity}),
                                    TPromptKind::Confirmation, PromptYes | PromptNo | PromptCancel, PromptYes,
                                    {{PromptYes, "!!Menge ändern"}, {PromptNo, "!!Neue Position"}})
                           .ShowModal();
    if (answer == ModalYes) {
        asked.recounted = {*marked, *marked, true};
        asked.recounted->after.SetQuantity(*ParseQuantity(number));
    }
    return answer == ModalNo || (answer == ModalYes && MayChangeSentList());
}

// False when the dialog is to stay open
bool TFormStdBestell::StoreAnswer(TAskedLine& asked, const TOrderLine& line)
{
    asked.isListGone = false;
    if (m_heads.isEmpty())  // there was no server since the page came up
        Reload();
    asked.typed = asked.recounted ? *asked.recounted : asked.ChangeFor(line);
    const bool isNew = asked.IsNew() && !asked.IsKnown() && !asked.recounted;
    if (isNew && !ChooseListForParts())
        return false;
    if (m_order.id != asked.order.id && !asked.recounted)
        asked.typed = ForAnotherList(asked.typed);
    if (isNew && !asked.typed.after.IsFromCatalogue())
        asked.typed = ChangeThatAdds(GetDbs(), GetDatabaseLanguage(),
                                     m_store.Read(m_order.id).value_or(m_order), asked.typed.after, true);
    try {
        if (asked.IsKnown() ? AddParts(asked.known.parts, line.values, asked.known.otherVersions)
                            : StoreLines(isNew || asked.recounted ? m_order : asked.order, {asked.typed})) {
            if (!asked.IsKnown())
                ShowStored(asked.typed);
            return true;
        }
        asked.isListGone = !asked.order.id.isEmpty() && !m_store.Read(asked.order.id);
        return asked.isListGone;
    } catch (const TUnansweredCommit& error) {
        asked.unanswered = error;  // another press of "OK" might order the part twice
        return true;
    } catch (const TChangedMeanwhile&) {
        asked.isChangedMeanwhile = true;
        return true;
    }
}

void TFormStdBestell::ShowAnswer(const TAskedLine& asked)
{
    if (asked.unanswered) {
        m_changeMark.clear();
        throw TUnansweredCommit(*asked.unanswered);
    }
    if (asked.namedList >= 0)
        ChooseList(asked.namedList);
    if (asked.isChangedMeanwhile) {
        ShowInfoMessage(TChangedMeanwhile().Text());
        EditSelectedLine();  // as it is now
    }
}

// Without a server, the entry opens over the list as it was read last: what is typed stays there until it can
// be stored.
bool TFormStdBestell::ReloadForEntry()
{
    try {
        return Reload();
    } catch (const TConnectionCut&) {
        return true;
    }
}

void TFormStdBestell::TypeLine()
{
    if (!ReloadForEntry())
        return;
    m_tabs->setCurrentIndex(PositionsSheet);
    TOrderLine line;
    line.SetQuantity(1);
    if (const std::optional<TLineChange> added = AskAndStore("!!Neue Position", {{}, line}))
        ShowStatusText(DescribeAdded(*added) + ": " + NameOf(m_order));
}

bool TFormStdBestell::IsKnownNumber(const QString& typed) const
{
    const auto cursor = CreateWaitCursor();
    return HasDigit(typed) &&
           NamePartsIfCut({typed.trimmed()}, [&] { return IsNumberOfPart(GetDbs(), typed.trimmed()); });
}

void TFormStdBestell::AddNumber(const QString& typed)
{
    m_tabs->setCurrentIndex(PositionsSheet);
    TOrderLine line;
    line.values.Set(TypedNumberKeys().first(), typed.trimmed());
    line.SetQuantity(1);
    NamePartsIfCut({typed.trimmed()}, [&] {
        const std::optional<TTypedPart> part = FindInCatalogue(line);
        if (part && part->SharesNumber()) {
            m_host.QuickSearchFor(typed);  // the next scan would answer a question
            return false;
        }
        const auto chosen = part ? ChooseVersions(*this, m_order, *part, false) : std::nullopt;
        return chosen && AddParts(chosen->parts, line.values, chosen->otherVersions);
    });
}

void TFormStdBestell::EditSelectedLine()
{
    if (!IsOffered(EditLine))
        return;
    const QList<TNqGridItem*> selected = m_grid->SelectedItems();
    const TNqGridItem* focused = m_grid->GetSelectedItem();
    const TOrderLine shown =
        m_order.lines[(selected.contains(focused) ? focused : selected.first())->Index()];
    const QString id = m_order.id;
    ReloadForEntry();  // another viewer may have changed the line, or deleted it
    const auto line =
        std::ranges::find_if(m_order.lines, [&](const TOrderLine& read) { return read.IsStill(shown); });
    if (m_order.id != id || line == m_order.lines.end())
        return;
    if (const TOrderLine chosen = *line; MayChangeSentList())
        AskAndStore("!!Position bearbeiten", {chosen, chosen});
}
