#include "orders/order_page.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "dialogs/email.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/numbers.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "frame/plugin_manager.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/waiting.h"
#include "interface/grid/string_grid.h"
#include "orders/catalogue_news.h"
#include "orders/head_sheets.h"
#include "orders/imported_lists.h"
#include "orders/lists_elsewhere.h"
#include "orders/order_fields.h"
#include "orders/order_file.h"
#include "orders/order_lines.h"
#include "orders/typed_parts.h"
#include "prints/orders/order_print.h"

#include <QPointer>
#include <QRegularExpression>
#include <QTabBar>
#include <QTemporaryDir>

namespace {

TFileRequest OrderFileRequest(const QString& title, const QString& fileName = {})
{
    return {.title = title,
            .filter = TranslateText("!!Bestellliste") + " (*.xml)|*.xml",
            .fileName = fileName,
            .defaultExtension = "xml"};
}

QString MarkOfNow(const TOrderList& order, bool byMail)
{
    return FormatSent(QDateTime::currentDateTime(), byMail, order.IsInquiry());
}

QString NumberOf(const TOrderList& order) { return QString::number(order.id.toInt()); }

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

// Whoever asks for a price may name himself later.
bool LacksSender(const TOrderList& order)
{
    return !order.IsInquiry() && order.Address(TAddressKind::Sender).IsEmpty();
}

// An imported list without a sender is sent and billed as the user's others are.
void FillInAddresses(TOrderList& order, const TOrderList& newList)
{
    const bool isOwn = order.IsSenderTheUser();
    for (const TAddressKind kind : addressKinds)
        if (order.Address(kind).IsEmpty() && (isOwn || kind == TAddressKind::Recipient))
            order.SetAddress(newList.Address(kind));
}

// Names the list, and what it has got without the user's doing: the preselected addresses.
QString QuestionBeforeSending(const TOrderTexts& texts, const TOrderList& order, const TArvConfig& config,
                              const QString& mailbox, const QString& listName)
{
    const QString recipient = DescribeAddress(order.Address(TAddressKind::Recipient));
    const QString question = order.IsInquiry() ? QString("!!Die Anfrage jetzt an diesen Empfänger senden?")
                                               : "!!Die Bestellliste jetzt an diesen Empfänger senden?";
    QStringList paragraphs = {TranslateText(question) + u'\n' +
                                  (recipient.isEmpty() ? mailbox : QString(recipient + u'\n' + mailbox)),
                              TranslateText("!!Bestellliste") + ": " + listName};
    const QString& delivery = orderAddressSections[size_t(TAddressKind::Delivery)];
    if (const QString address = GetOrderAddressText(texts, config, delivery); !address.isEmpty())
        paragraphs += texts.GetSectionCaption(delivery) + ":\n" + address;
    if (order.Address(TAddressKind::Sender).IsEmpty())
        paragraphs += TranslateText("!!Die Bestellliste nennt keinen Absender.");
    if (const QStringList numbers = FindBareNumbers(order); !numbers.isEmpty())
        paragraphs +=
            TranslateText("!!Nicht im Katalog, ohne Bezeichnung und Preis:") + u' ' + numbers.join(", ");
    return paragraphs.join("\n\n");
}

std::optional<bool> IsCopyAfter(int answer)
{
    return answer == ModalYes ? std::optional(false) : answer == ModalNo ? std::optional(true) : std::nullopt;
}

}  // namespace

// Whether the list may be printed, exported or sent. The user is led to each mandatory field that is empty.
bool TFormStdBestell::CompleteForOutput(TButtonCode way)
{
    if (!Reload() || !IsOffered(way))
        return false;
    if (!MayGoOutAgain(way))  // nothing in it changes before the user wants that
        return false;
    const QString shown = m_order.id;
    const std::optional<bool> isCopy = AskWhetherCopy(way);
    if (!isCopy || m_order.id != shown || !Reload())
        return false;
    m_isCopy = *isCopy;
    if (!m_isCopy && m_order.WentOutLongAgo())
        OrderAgain();
    if (!m_isCopy && (!RenewRecipient() || !RenewLines()))
        return false;
    while (const std::optional<TOrderCell> empty = FindEmptyMandatoryField(GetConfig(), m_order)) {
        m_tabs->setCurrentIndex(PositionsSheet);
        m_grid->SelectRow(empty->line);
        const TOrderLine line = m_order.lines[empty->line];
        if (!AskAndStore("!!Position bearbeiten", {line, line}, empty->key))
            return false;
    }
    const TOrderAction action = way == MailList    ? TOrderAction::Mail
                                : way == PrintList ? TOrderAction::Print
                                                   : TOrderAction::Export;
    if (!HasApiPluginManager())
        return true;
    // A plug-in may send the list itself, write into it, and add a part, for which the user begins another
    // one.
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
                                                      m_order.SentOn() < QDate::currentDate());
    if (way != MailList || !mayBeOrdered || m_order.IsInquiryAboutSentOrder() || m_order.WentOutLongAgo())
        return true;
    return ConfirmMailingAgain(m_order) && m_order.id == id && Reload();
}

// The list may be older than the catalogue's edition. False when the user wants to choose another recipient.
bool TFormStdBestell::RenewRecipient()
{
    const TArvBestAdress before = m_order.Address(TAddressKind::Recipient);
    const std::optional<TArvBestAdress> now = FindRecipientInCatalogue(GetConfig(), before);
    if (!now && !before.IsEmpty()) {
        const QString question =
            TranslateText("!!Der Katalog hat diesen Empfänger nicht mehr. Trotzdem fortfahren?");
        const bool goesOn = ShowMessageDialog(question + u'\n' + before.Name, TPromptKind::Warning,
                                              PromptYes | PromptNo, PromptNo) == ModalYes;
        if (!goesOn)
            m_tabs->setCurrentIndex(AddressSheet);
        return goesOn;
    }
    for (size_t i = 0; now && i < AddressFields().size(); ++i)
        if (const auto value = AddressFields()[i].value; before.*value != (*now).*value)
            NoteTyped(HeadFieldOf(TAddressKind::Recipient, i), before.*value, (*now).*value);
    StoreTyped();
    m_addresses->ShowOrder();
    return true;
}

// A mail orders anew, and so do new lines, but not another remark or address. Else a print or a file of a
// list that has gone out is a copy. An open list of some time ago may only be looked up. None when the user
// cancels.
std::optional<bool> TFormStdBestell::AskWhetherCopy(TButtonCode way) const
{
    if (m_order.IsInquiryAboutSentOrder())
        return false;
    if (m_order.WentOutLongAgo())
        return AskWhetherCopyOfOld(way);
    if (way == MailList || m_order.HasNewLinesSinceSent())
        return false;
    if (m_order.SentOn().isValid())
        return true;
    if (!IsLongAgo(m_order.Date()))
        return false;
    const QString question =
        "!!Diese Bestellliste ist vom %s. Geht sie jetzt hinaus, mit dem heutigen Datum? "
        "Bei \"Nein\" bleibt sie, wie sie ist.";
    return IsCopyAfter(ShowMessageDialog(WideFormat(TranslateText(question), {TextOfDate(m_order.Date())}),
                                         TPromptKind::Confirmation, PromptYes | PromptNo | PromptCancel,
                                         PromptYes));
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
    const TPromptButton other = isMail ? PromptCancel : PromptNo;
    return IsCopyAfter(TMessageForm(WideFormat(TranslateText(question), {m_order.SentOnText()}),
                                    TPromptKind::Confirmation, PromptYes | PromptCancel | other,
                                    m_order.HasNewLinesSinceSent() ? PromptYes : other,
                                    {{PromptYes, "!!Neue Bestellliste"}, {PromptNo, "!!Nur eine Kopie"}})
                           .ShowModal());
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
bool TFormStdBestell::RenewLines()
{
    const TOrderList order = m_order;
    const TCatalogueNews news = FindCatalogueNews(*this, order);
    if (!news.translated.isEmpty()) {
        m_store.ChangeLines(order, news.translated);
        if (!Reload())
            return false;
    }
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
    if (!m_store.ChangeLines(order, *changes)) {
        if (Reload())
            TellGoneOutMeanwhile();
        return false;
    }
    if (!Reload())
        return false;
    // Whoever has taken today's prices hasn't agreed to order what nobody delivers.
    if (news.blocked.isEmpty() || AskWhetherToGoOnWith(news.blocked) == ModalYes)
        return true;
    m_tabs->setCurrentIndex(PositionsSheet);
    return false;
}

std::optional<QList<TLineChange>> TFormStdBestell::ChooseSuccessors(const TOrderList& order,
                                                                    const TCatalogueNews& news)
{
    QList<TLineChange> changes = news.renewed;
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

// "No" leads to the sender where that is missing.
bool TFormStdBestell::ConfirmSending(const QString& question)
{
    const bool lacksSender = LacksSender(m_order);
    const bool isConfirmed =
        ShowMessageDialog(question, lacksSender ? TPromptKind::Warning : TPromptKind::Confirmation,
                          PromptYes | PromptNo, lacksSender ? PromptNo : PromptYes) == ModalYes;
    if (!isConfirmed && lacksSender) {
        m_tabs->setCurrentIndex(AddressSheet);
        m_addresses->Kinds().SelectRow(int(TAddressKind::Sender));
    }
    return isConfirmed;
}

TOrderList TFormStdBestell::ListGoingOut() const
{
    TOrderList order = m_order;
    if (!m_isCopy)
        order.RenewDate();
    return order;
}

void TFormStdBestell::NoteSent(const TOrderList& order, const QString& mark)
{
    if (m_order.id != order.id || m_isCopy)
        return;
    NoteTyped(SentField(), order.head.Get(SentField()), mark);
    m_typed[SentField()].linesGoneOut = order.lines;  // others may change them until the mark is stored
    NoteTyped(BEST_H::B_DATUM, m_order.head.Get(BEST_H::B_DATUM), order.head.Get(BEST_H::B_DATUM));
    m_details->ShowOrder();
    m_continuedList.clear();
    m_correctedList.clear();
    TryToStoreTyped();
}

// The user is the sender of all his lists, and types his address once.
void TFormStdBestell::TellGoneOut(const TOrderList& order, const QString& text)
{
    QStringList texts = {TranslateText(text)};
    if (order.IsSenderTheUser() && StoreFirstAddress(GetConfig(), order.Address(TAddressKind::Sender))) {
        texts += TranslateText("!!Neue Bestelllisten beginnen mit diesem Absender.");
        m_addresses->ShowOrder();
    }
    texts.removeAll(QString());
    if (!texts.isEmpty())
        ShowStatusText(texts.join(u' '));
}

void TFormStdBestell::TakeBackSent(const TOrderList& order, const QString& mark)
{
    ShowStatusText({});  // it says that the order went out
    StoreTyped();
    if (const std::optional<TOrderList> stored = m_store.Read(order.id)) {
        m_store.ChangeHead(
            *stored,
            {{SentField(), {.before = mark, .after = order.head.Get(SentField()), .isTakenBack = true}}});
        Reload();
    }
}

QString TFormStdBestell::SuggestedFileName() const
{
    static const QRegularExpression unfit("[^\\w-]+", QRegularExpression::UseUnicodePropertiesOption);
    return TOrderTexts(*this, m_order, {}).Title().replace(unfit, " ").trimmed();
}

// Plug-ins were asked about the button.
bool TFormStdBestell::CanPrint() const { return m_buttons.value(PrintList)->isEnabled(); }

void TFormStdBestell::PrintBasket()
{
    if (!CompleteForOutput(PrintList))
        return;
    const TOrderList order = ListGoingOut();
    PrintOrderDocument(*this, order.IsInquiry() ? TOrderDocumentKind::Request : TOrderDocumentKind::Order,
                       TOrderTexts(*this, order, FieldsOfOrder(GetConfig(), order)), GetDatabaseLanguage(),
                       {.onPrinted =
                            [&] {
                                NoteSent(order, MarkOfNow(order, false));
                                TellGoneOut(order);
                            },
                        .number = NumberOf(order)});
}

void TFormStdBestell::Export()
{
    if (!CompleteForOutput(ExportList))
        return;
    const TOrderList order = ListGoingOut();
    const bool hasSubject = !order.head.Get(BEST_H::B_BETREFF).isEmpty();  // else all would have one name
    const QString name = SuggestedFileName() + (hasSubject ? QString() : u' ' + NumberOf(order));
    const QString suggested = PluginTextOr("OrderStandardXMLFilename", name + ".xml");
    if (const auto file = ShowSaveFileDialog(OrderFileRequest("!!Exportieren", suggested))) {
        WriteOrderFile(WithExportedValues(GetConfig(), order), *file);
        NoteSent(order, MarkOfNow(order, false));
        TellGoneOut(order, "!!Die Bestellliste wurde exportiert.");
    }
}

bool TFormStdBestell::MayImport(const TOrderList& order, const QString& file) const
{
    const std::optional<TListHere> here = FindListHere(m_store, GetConfig(), order);
    if (!here)
        return true;
    if (here->likeness == TLikeness::Doubtful)
        return MayImportBeside(*here, order, file);
    QStringList question = {
        TranslateText(here->likeness == TLikeness::Same
                          ? QString("!!Diese Bestellliste ist schon hier:")
                          : "!!Eine andere Fassung dieser Bestellliste ist schon hier. Gleiche "
                            "Teile stehen dann in beiden:"),
        NameOf(here->list), DescribeSent(here->list)};
    question.removeAll(QString());
    return ShowMessageDialog(question.join(u'\n') + "\n\n" + TranslateText("!!Noch einmal importieren?"),
                             TPromptKind::Warning, PromptYes | PromptNo, PromptNo) == ModalYes;
}

// It may be a colleague's order, which would get lost if it weren't imported.
bool TFormStdBestell::MayImportBeside(const TListHere& here, const TOrderList& order,
                                      const QString& file) const
{
    const auto describe = [](const QString& text, const QStringList& name, const TOrderList& list) {
        QStringList texts = name + QStringList(DescribeAddress(list.Address(TAddressKind::Sender)));
        texts.removeAll(QString());
        return WideFormat(TranslateText(text), {texts.join(", ")});
    };
    QStringList lists = {
        TranslateText("!!Teile dieser Bestellung stehen schon in einer anderen Bestellliste."),
        describe("!!Neu: %s", {QFileInfo(file).fileName(), order.head.Get(BEST_H::B_BETREFF)}, order),
        describe("!!Schon hier: %s", {NameOf(here.list)}, here.list), DescribeSent(here.list)};
    lists.removeAll(QString());
    QStringList parts;
    for (const auto& [line, lineHere] : here.shared)
        parts += WideFormat(
            TranslateText("!!%s: neu %s, schon hier %s"),
            {NumberAndNameOf(line), FormatQuantity(line.Quantity()), FormatQuantity(lineHere.Quantity())});
    const QStringList question = {lists.join(u'\n'), parts.join(u'\n'),
                                  TranslateText("!!Als eigene Bestellung importieren?")};
    return ShowMessageDialog(question.join("\n\n"), TPromptKind::Confirmation, PromptYes | PromptNo,
                             PromptYes) == ModalYes;
}

void TFormStdBestell::Import()
{
    StoreTyped();
    TFileRequest request = OrderFileRequest("!!Importieren");
    // Whoever looks for an order that was sent as text is told what to ask for when he opens it.
    request.filter += u'|' + TranslateText("!!Alle Dateien(*.*)|*.*");
    const std::optional<QString> file = ShowFileDialog(request);
    if (!file)
        return;
    std::optional<TWaitCursorHelperObject> cursor(Qt::WaitCursor);
    TOrderList order = ReadOrderFile(*file);
    ReadTypedPrices(GetConfig(), order);
    const std::optional<TArvBestAdress> recipient =
        FindRecipientInCatalogue(GetConfig(), order.Address(TAddressKind::Recipient));
    const bool isReplaced = !recipient && !order.Address(TAddressKind::Recipient).IsEmpty();
    order.SetAddress(recipient.value_or(TArvBestAdress()));
    FillInFromCatalogue(GetDbs(), GetDatabaseLanguage(), order);
    DescribeImportedNumbers(GetDbs(), GetDatabaseLanguage(), order);
    cursor.reset();
    if (!MayImport(order, *file))
        return;
    QStringList dropped;
    for (const TAddressKind kind : addressKinds)
        if (!m_store.HasRoomFor(kind) && !order.Address(kind).IsEmpty())
            dropped += TranslateText(GetBestAdressCaption(kind));
    if (!dropped.isEmpty() &&
        ShowListMessageDialog(
            "!!Dieser Katalog kann die folgenden Adressen nicht speichern. Sie werden weggelassen.", dropped,
            TPromptKind::Warning, PromptOk | PromptCancel) != ModalOk)
        return;
    FillInAddresses(order, m_store.MakeNew());
    if (!MayCut(order))
        return;
    cursor.emplace(Qt::WaitCursor);
    SwitchTo(m_store.Insert(order));
    m_tabs->setCurrentIndex(PositionsSheet);
    ShowStatusText(TranslateText("!!Die Bestellliste wurde importiert."));
    if (isReplaced)
        ShowInfoMessage(
            TranslateText("!!Der Katalog kennt den Empfänger der Bestellliste nicht. Sie geht jetzt an:") +
            u'\n' + order.Address(TAddressKind::Recipient).Name);
}

void TFormStdBestell::Mail()
{
    ShowStatusText({});  // what it says of an earlier mail would pass for this one
    if (!CompleteForOutput(MailList))
        return;
    const TOrderList asked = ListGoingOut();
    const TOrderList order = WithExportedValues(GetConfig(), asked);
    const TOrderTexts texts(*this, order, ExportedFieldsOf(GetConfig(), order));
    TNqEmail mail(*this);
    mail.SetShowAttachmentChoice(true);
    if (!mail.SetupOnFirstTime())
        return;
    const TEmailSettings settings = mail.GetSettings();
    mail.HdrFrom = order.Address(TAddressKind::Sender).Email.trimmed();
    mail.HdrTo = PluginTextOr("HdrTo", order.Address(TAddressKind::Recipient).Email.trimmed());
    mail.HdrBetreff = texts.Title();
    mail.EmailText = texts.AsPlainText().split(u'\n');
    // A mail program shows the mail before it goes, but not what is missing; a server would take it at once.
    const bool needsLook = settings.system == nqdSmtp || order.Address(TAddressKind::Sender).IsEmpty() ||
                           !FindBareNumbers(asked).isEmpty();
    const auto beginAnew = [this] {
        ShowInfoMessage(TChangedMeanwhile().Text());
        Mail();
    };
    if (needsLook && !mail.HdrTo.isEmpty()) {
        if (!ConfirmSending(QuestionBeforeSending(texts, asked, GetConfig(), mail.HdrTo, NameOf(asked))) ||
            !Reload())
            return;
        TOrderList now = ListGoingOut();
        now.SetAddress(asked.Address(TAddressKind::Recipient));  // that of the catalogue may be stored cut
        if (now != asked)
            return beginAnew();
    }

    const QTemporaryDir folder(GetWritableTempDir() + "/order-XXXXXX");
    if (!folder.isValid())
        throw NqException(folder.errorString());
    const QString attachment =
        folder.filePath(SuggestedFileName() + (settings.attachesXml ? ".xml" : ".txt"));
    if (settings.attachesXml)
        WriteOrderFile(order, attachment);
    else
        WriteTextToFile(attachment, (QChar(QChar::ByteOrderMark) + mail.EmailText.join("\r\n")).toUtf8());
    mail.EmailFiles = QStringList(attachment) + PluginAttachments();
    const QString mark = MarkOfNow(order, true);
    mail.OnLateFailure = [page = QPointer(this), asked, mark] {
        if (page)
            page->TakeBackSent(asked, AsUncertain(mark));  // a mail program
    };
    TOrderList underWay = asked;
    underWay.head.Set(SentField(), AsUnderWay(mark));
    if (!m_store.MarkUnderWay(asked, AsUnderWay(mark)))
        return beginAnew();
    if (!mail.Send()) {
        if (mail.MayHaveArrived())
            NoteSent(underWay, AsUncertain(mark));
        else
            TakeBackSent(asked, AsUnderWay(mark));
        return;
    }
    NoteSent(underWay, settings.system == nqdSmtp ? mark : AsUncertain(mark));
    if (settings.system == nqdSmtp) {
        TellGoneOut(asked);
        ShowInfoMessage(order.IsInquiry() ? QString("!!Die Anfrage wurde gesendet.")
                                          : "!!Die Bestellliste wurde gesendet.");
    } else {
        TellGoneOut(asked, order.IsInquiry()
                               ? QString("!!Die Anfrage wurde an das E-Mail-Programm übergeben.")
                               : "!!Die Bestellliste wurde an das E-Mail-Programm übergeben.");
    }
}
