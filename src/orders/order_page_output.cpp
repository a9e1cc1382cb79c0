/*
 * Sends an order list out by print, XML file or mail, and brings one in from a file. The three
 * ways out begin with PrepareOutput, whose TOutgoingList holds the list as stored beside the list
 * as it goes out. NoteSent turns the difference and the mark of sending into typed changes of the
 * page and tries to store them; TellGoneOut then speaks to the user. Mail marks the list as under
 * way before it sends, and later settles that mark or takes it back. Import completes the list
 * that it has read and asks its questions before it inserts anything.
 */
#include "orders/order_page.h"

#include "configuration/built_in_tables.h"
#include "dialogs/email.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/waiting.h"
#include "interface/grid/string_grid.h"
#include "orders/catalogue_news.h"
#include "orders/head_sheets.h"
#include "orders/imported_lists.h"
#include "orders/order_fields.h"
#include "orders/order_file.h"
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

QString FileNameFor(const TOrderTexts& texts)
{
    // Each run of other characters becomes one space, so "Pumpe: 3/4 Zoll" gives "Pumpe 3 4 Zoll".
    // The Unicode option lets umlauts count as letters.
    static const QRegularExpression unfit("[^\\w-]+", QRegularExpression::UseUnicodePropertiesOption);
    return texts.Title().replace(unfit, " ").trimmed();
}

// Whoever asks for a price may name himself later.
bool LacksSender(const TOrderList& order)
{
    return !order.IsInquiry() && order.Address(TAddressKind::Sender).IsEmpty();
}

// An imported list without a sender is sent and billed as the user's others are.
void FillInAddresses(TOrderList& order, const TOrderList& newList)
{
    // Found out before the loop, which may itself set the sender. In a list of somebody else only
    // a missing recipient is filled in, and its other gaps stay.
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

}  // namespace

// "No" leads to the sender where that is missing.
bool TFormStdBestell::ConfirmSending(const QString& question)
{
    // Without a sender the question is a warning with "No" as its default, so that a hasty Enter
    // doesn't send.
    const bool lacksSender = LacksSender(m_order);
    const bool isConfirmed =
        ShowMessageDialog(question, lacksSender ? TPromptKind::Warning : TPromptKind::Confirmation,
                          PromptYes | PromptNo, lacksSender ? PromptNo : PromptYes) == ModalYes;
    if (!isConfirmed && lacksSender) {
        m_tabs->setCurrentIndex(AddressSheet);
        m_addresses->LeadTo(TAddressKind::Sender);
    }
    return isConfirmed;
}

void TFormStdBestell::NoteRenewed(const TOrderValues& before, const TOrderValues& now)
{
    for (const QString& field : HeadFields())
        if (now.Get(field) != before.Get(field))
            NoteTyped(field, before.Get(field), now.Get(field));
}

void TFormStdBestell::NoteSent(TOutgoingList& out, const QString& mark)
{
    m_continuedList.clear();
    m_correctedList.clear();
    // The first call takes the flag, and a second one for the same output stops below. It is used
    // up even when the page shows another list by now, whose head mustn't get this mark.
    const bool isNoted = std::exchange(out.isNoted, false);  // what is printed once more is a copy
    if (m_order.id != out.stored.id || !isNoted)
        return;
    NoteRenewed(out.stored.head, out.list.head);
    NoteTyped(SentField(), out.stored.head.Get(SentField()), mark);
    m_typed[SentField()].linesGoneOut = out.stored.lines;  // others may change them until the mark is stored
    m_typed[SentField()].renewed = out.changes;
    if (TryToStoreTyped())
        ReadBasketAgain();
}

// The user is the sender of all his lists, and types his address once.
void TFormStdBestell::TellGoneOut(const TOrderList& order, const QString& text)
{
    QStringList texts = {TranslateText(text)};
    // StoreFirstAddress is reached only for a list of the user's own, so this doesn't make a
    // colleague's sender the preset one.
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
    // The mark to be taken back may still wait among the typed values, so these go to the store
    // first.
    StoreTyped();
    // Read anew, since the list may have changed since it was sent. If it has been deleted, there
    // is no mark to take back.
    if (const std::optional<TOrderList> stored = m_store.Read(order.id)) {
        // The store is told which mark to expect and gets the one from before the mail, so an
        // earlier sending shows again.
        m_store.ChangeHead(
            *stored,
            {{SentField(), {.before = mark, .after = order.head.Get(SentField()), .isTakenBack = true}}});
        Reload();
    }
}

// Plug-ins were asked about the button.
bool TFormStdBestell::CanPrint() const { return m_buttons.value(PrintList)->isEnabled(); }

void TFormStdBestell::PrintBasket()
{
    std::optional<TOutgoingList> out = PrepareOutput(PrintList);
    if (!out)
        return;
    // The callback holds references to this local output, so it may only run while
    // PrintOrderDocument is running. It takes the time at that moment, not before the call.
    const TOrderList& order = out->list;
    PrintOrderDocument(*this, order.IsInquiry() ? TOrderDocumentKind::Request : TOrderDocumentKind::Order,
                       TOrderTexts(*this, order, FieldsOfOrder(GetConfig(), order)), GetDatabaseLanguage(),
                       {.onPrinted = [&] {
                           NoteSent(*out, MarkOfNow(order, false));
                           TellGoneOut(order);
                       }});
}

void TFormStdBestell::Export()
{
    std::optional<TOutgoingList> out = PrepareOutput(ExportList);
    if (!out)
        return;
    const QString name = FileNameFor(TOrderTexts(*this, out->list, {}));
    const QString suggested = PluginTextOr("OrderStandardXMLFilename", name + ".xml");
    if (const auto file = ShowSaveFileDialog(OrderFileRequest("!!Exportieren", suggested))) {
        // Written before it is noted: if writing throws, the list keeps its old mark.
        WriteOrderFile(WithExportedValues(GetConfig(), out->list), *file);
        NoteSent(*out, MarkOfNow(out->list, false));
        TellGoneOut(out->list, "!!Die Bestellliste wurde exportiert.");
    }
}

bool TFormStdBestell::MayImport(const TOrderList& order, const QString& file) const
{
    const std::optional<TListHere> here = FindListHere(m_store, GetConfig(), order);
    if (!here)
        return true;
    // The doubtful case has a question of its own, with "Yes" as its default. Below, the default
    // is "No", since the same parts would then be in two lists.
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
    // One line for each shared part, with both quantities: 2 in the file and 5 in the list here
    // read "neu 2, schon hier 5".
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
    // Optional, so that the wait cursor can go before the questions and come back for storing. A
    // throw in between removes it too.
    std::optional<TWaitCursorHelperObject> cursor(Qt::WaitCursor);
    TOrderList order = ReadOrderFile(*file);
    ReadTypedPrices(GetConfig(), order);
    const std::optional<TArvBestAdress> recipient =
        FindRecipientInCatalogue(GetConfig(), order.Address(TAddressKind::Recipient));
    // Must be worked out before the next line overwrites the file's recipient. An unknown one is
    // emptied there and later replaced by that of a new list in FillInAddresses.
    const bool isReplaced = !recipient && !order.Address(TAddressKind::Recipient).IsEmpty();
    order.SetAddress(recipient.value_or(TArvBestAdress()));
    FillInFromCatalogue(GetDbs(), GetDatabaseLanguage(), order);
    DescribeImportedNumbers(GetDbs(), GetDatabaseLanguage(), order);
    cursor.reset();
    if (!MayImport(order, *file))
        return;
    // Collected before FillInAddresses, so that the preset addresses of a new list aren't reported
    // as left out of the imported one.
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
    std::optional<TOutgoingList> out = PrepareOutput(MailList);
    if (!out)
        return;
    // A copy, which keeps the earlier mark when out->stored gets the new one below. It serves to
    // detect changes and to restore that mark.
    const TOrderList asked = out->stored;
    const TOrderList order = WithExportedValues(GetConfig(), out->list);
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
                           !FindBareNumbers(out->list).isEmpty();
    const auto beginAnew = [this] {
        ShowInfoMessage(TChangedMeanwhile().Text());
        Mail();
    };
    if (needsLook && !mail.HdrTo.isEmpty()) {
        const QString question =
            QuestionBeforeSending(texts, out->list, GetConfig(), mail.HdrTo, NameOf(out->list));
        if (!ConfirmSending(question) || !Reload())
            return;
        // The question may have stood open for long. What goes out must be what the user has
        // agreed to, so any difference from the list that he was asked about begins anew.
        if (m_order != asked)
            return beginAnew();
    }

    // The folder and the attachment in it are deleted when this method returns, whichever way it
    // does.
    const QTemporaryDir folder(GetWritableTempDir() + "/order-XXXXXX");
    if (!folder.isValid())
        throw NqException(folder.errorString());
    const QString attachment = folder.filePath(FileNameFor(texts) + (settings.attachesXml ? ".xml" : ".txt"));
    // The byte order mark lets editors recognise the plain text as UTF-8; its lines end as on
    // Windows.
    if (settings.attachesXml)
        WriteOrderFile(order, attachment);
    else
        WriteTextToFile(attachment, (QChar(QChar::ByteOrderMark) + mail.EmailText.join("\r\n")).toUtf8());
    mail.EmailFiles = QStringList(attachment) + PluginAttachments();
    // Made once, because the variants for under way and uncertain must come from the same time:
    // TakeBackSent names the mark that it expects in the store by this text.
    const QString mark = MarkOfNow(order, true);
    // May run after this method has ended, so it holds copies, and a guarded pointer that is null
    // once the page is gone. The mark is the uncertain one that NoteSent has noted for a mail
    // program.
    mail.OnLateFailure = [page = QPointer(this), asked, mark] {
        if (page)
            page->TakeBackSent(asked, AsUncertain(mark));  // a mail program
    };
    // Stored before sending, so that a crash in between leaves a trace. When this fails, nothing
    // has gone out yet, and the list is prepared again.
    if (!m_store.MarkUnderWay(asked, AsUnderWay(mark)))
        return beginAnew();
    // Keeps the copy in step with the store, as NoteSent names this mark as the one that it
    // replaces.
    out->stored.head.Set(SentField(), AsUnderWay(mark));
    // After a failure, a mail that may have arrived is noted as uncertain, so that nobody orders
    // twice unawares. Otherwise the earlier mark comes back.
    if (!mail.Send()) {
        if (mail.MayHaveArrived())
            NoteSent(*out, AsUncertain(mark));
        else
            TakeBackSent(asked, AsUnderWay(mark));
        return;
    }
    // Only sending through a mail server counts as certain; a handover to a mail program stays
    // uncertain.
    NoteSent(*out, settings.system == nqdSmtp ? mark : AsUncertain(mark));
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
