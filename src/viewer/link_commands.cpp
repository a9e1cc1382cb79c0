/*
 * Receives links and start options from other processes and leads the main window to the place
 * they name. Hand-overs and questions on the link channel end in m_queue, whose work runs one
 * piece at a time from the event loop, once the window has started and no dialog is open.
 * RunLinkCommand splits a command at its tabs and picks a LinkShow method by the first field. With
 * checkOnly, these methods look for the target and leave the window as it is, so a question can be
 * answered at once while the showing still waits in the queue.
 */
#include "viewer/link_commands.h"

#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "configuration/config_keys.h"
#include "database/catalogue_database.h"
#include "database/lookups.h"
#include "foundation/system/command_line.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/message_pump.h"
#include "foundation/text/encodings.h"
#include "frame/link_command.h"
#include "viewer/main_selection.h"
#include "viewer/main_window.h"

#include <QApplication>
#include <QScopedValueRollback>

namespace {

// Reads pairs from field 1 on and ends at the first pair that is wholly empty: BP, A, 1, B gives
// {A, 1} and {B, empty}. Fields past the end read as empty, so the loop needs no other limit.
TAssemblyPath PathOf(const QStringList& fields)
{
    TAssemblyPath path;
    for (int i = 1; !fields.value(i).isEmpty() || !fields.value(i + 1).isEmpty(); i += 2)
        path += {fields.value(i), fields.value(i + 1)};
    return path;
}

}  // namespace

TLinkCommands::TLinkCommands(TMainWindow& window, const TUserPages& pages, const TStartOptions& ownOptions)
    : m_window(window),
      m_pages(pages),
      m_ownOptions(ownOptions),
      m_linkChannel(linkChannelName)
{
    m_linkChannel.OnQuestion = [this](const QByteArray& message) { return WMLinkCommand(message); };
}

void TLinkCommands::Listen()
{
    // The name comes from the project file, so the configuration must know that file before this
    // call.
    m_handOver.emplace(HandOverNameOf(m_window.GetConfig().GetProjectFileName()));
    connect(&*m_handOver, &TProcessListener::MessageReceived, this, &TLinkCommands::ReceiveHandOver);
}

void TLinkCommands::StopListening()
{
    m_handOver.reset();
    m_linkChannel.StopListening();
}

void TLinkCommands::ReceiveHandOver(const QByteArray& argumentBlock)
{
    HandleStartOptions(ReadStartOptions(ParamBlockToText(argumentBlock).split(u'\t')));
    // Clears just the minimized flag, so a maximized window stays maximized.
    m_window.setWindowState(m_window.windowState() & ~Qt::WindowMinimized);
    // An open modal form locks the main window, so the last of them is activated instead. The work
    // queued above waits until it has closed.
    m_window.raise();
    (TNqForm::OpenModalForms().isEmpty() ? &m_window : TNqForm::OpenModalForms().last())->activateWindow();
}

// Loads the price file before following the link, so that the part shows its new price.
void TLinkCommands::HandleStartOptions(const TStartOptions& options)
{
    if (!options.priceFile.isEmpty())
        Queue([this, file = options.priceFile] { m_window.ImportPriceFile(file); });
    if (!options.link.isEmpty())
        QueueLinkCommand(LinkCommandOfOption(options.link));
}

void TLinkCommands::HandleOwnStartOptions()
{
    // Work may have arrived before the program's own options are handled. It is set aside and put
    // back behind them: with A waiting and an own link L, the queue becomes L, A.
    const auto arrived = std::exchange(m_queue, {});
    HandleStartOptions(m_ownOptions);
    m_queue += arrived;
}

bool TLinkCommands::WMLinkCommand(const QByteArray& message)
{
    const QString text = Utf8ToWide(message);
    // Takes everything after the first tab, as the command has tabs of its own.
    const QString command = text.section(u'\t', 1);
    switch (TLinkRequest(text.section(u'\t', 0, 0).toInt())) {
    case TLinkRequest::Show:
        // The sender is waiting, so the answer comes from a check now and the showing follows
        // later.
        QueueLinkCommand(command);
        return RunLinkCommand(command, true);
    case TLinkRequest::Check:
        return RunLinkCommand(command, true);
    case TLinkRequest::ImportPriceFile:
        // The command text is not used here; the file is the one in this program's own start
        // options.
        Queue([this] { m_window.ImportPriceFile(m_ownOptions.priceFile); });
        return true;
    }
    return false;
}

void TLinkCommands::QueueLinkCommand(const QString& command)
{
    // The command is copied because the work outlives this call. It can still fail then, even
    // after a good check, as the window may have changed in between.
    Queue([this, command] {
        if (!RunLinkCommand(command, false))
            LogFailure("The open catalogue has no place for the link \"" +
                       QString(command).replace(u'\t', u' ') + u'"');
    });
}

void TLinkCommands::Queue(std::function<void()> work)
{
    m_queue += std::move(work);
    ContinueQueue();
}

void TLinkCommands::ContinueQueue()
{
    // Posting keeps the work out of the caller's stack. A call too many does no harm, since an
    // empty queue ends it.
    if (!m_queue.isEmpty())
        QMetaObject::invokeMethod(this, &TLinkCommands::WMRunQueuedLink, Qt::QueuedConnection);
}

// Links wait for the end of a dialog and of long work such as a print: a link may replace the very page that
// has begun it.
void TLinkCommands::WMRunQueuedLink()
{
    // Work that runs an event loop of its own could let the next piece in, which m_isRunningQueued
    // prevents. Returning here posts nothing new: the work stays queued until ContinueQueue is
    // called again.
    if (m_queue.isEmpty() || !m_window.IsStarted() || m_isRunningQueued ||
        QApplication::activeModalWidget() || IsLettingMessagesThrough())
        return;
    const QScopedValueRollback running(m_isRunningQueued, true);
    m_window.AddHistoryEntry();
    const TKeepRows keep(m_window.GetDbs());
    // The work leaves the queue before it runs, so whatever it queues itself lines up behind the
    // rest.
    m_queue.takeFirst()();
    ContinueQueue();
}

bool TLinkCommands::RunLinkCommand(const QString& command, bool checkOnly)
{
    if (!m_window.IsStarted() || !m_window.GetDbs().IsConnected())
        return false;
    // Even an empty command yields one field, so first() is valid. Missing fields read as empty:
    // E, A, 1 asks for an assembly without a part or a sheet.
    const QStringList fields = command.split(u'\t');
    const auto field = [&](int index) { return fields.value(index); };
    const QString& target = fields.first();
    if (target == "D")
        return LinkShowDocument(checkOnly, {{}, field(1)}, field(2));
    // Here the first part of the key comes last in the command, behind the position.
    if (target == "D2")
        return LinkShowDocument(checkOnly, {field(4), field(1), field(2)}, field(3));
    // K and K2 name no language and take the window's; K3 brings its own as its first value.
    if (target == "K")
        return LinkShowChapter(checkOnly, {m_window.GetDocumentLanguage(), field(1)});
    if (target == "K2")
        return LinkShowChapter(checkOnly, {m_window.GetDocumentLanguage(), field(1), field(2)});
    if (target == "K3")
        return LinkShowChapter(checkOnly, {field(1), field(2), field(3)}, field(4));
    if (target == "E")
        return LinkShowPart(checkOnly, {field(1), field(2)}, {field(3), field(4)}, field(5));
    if (target == "M")
        return LinkShowMaterial(checkOnly, {field(1), field(2)});
    if (target == "I")
        return LinkShowImage(checkOnly, {field(1), field(2)});
    if (target == "S")
        return LinkShowStructure(checkOnly, {field(1), field(2)});
    return target == "BP" && LinkShowPath(checkOnly, PathOf(fields));
}

bool TLinkCommands::LinkShowDocument(bool checkOnly, TDocumentKey document, const QString& position)
{
    TDocumentPage* page = m_pages.FindDocument(document, m_window.GetConfig().GetDocumentLanguages());
    if (page && !checkOnly) {
        m_window.SelectUserPage(*page);
        page->SelectDocumentChapter(document);
        // The position counts within the chosen chapter, so it comes after the choice.
        page->GoToPosition(position);
    }
    return page != nullptr;
}

bool TLinkCommands::LinkShowChapter(bool checkOnly, const TDocumentKey& chapter, const QString& position)
{
    // The first page that has the chapter wins.
    for (TDocumentPage* page : m_pages.OfKind<TDocumentPage>()) {
        if (!page->HasChapter(chapter))
            continue;
        if (!checkOnly) {
            m_window.SelectUserPage(*page);
            page->GotoChapter(chapter, position);
        }
        return true;
    }
    return false;
}

bool TLinkCommands::LinkShowPart(bool checkOnly, const TAssemblyKey& assembly, const TMaterialKey& material,
                                 const QString& sheet)
{
    const QList<TCataloguePage*> pages = m_pages.OfKind<TCataloguePage>();
    // A page that already shows the assembly is preferred, so that the link doesn't open it a
    // second time elsewhere.
    const auto showing = std::ranges::find(pages, assembly, &TCataloguePage::GetShownAssembly);
    TCataloguePage* page = showing != pages.end() ? *showing : m_pages.FindCatalogue(assembly);
    if (page && !checkOnly) {
        m_window.SelectUserPage(*page);
        page->ShowAssemblyWith(assembly, material);
        if (!material.number.isEmpty())
            page->SelectPartByMaterial(material);
        if (!sheet.isEmpty())
            page->ShowSheetByIndexText(sheet);
    }
    return page != nullptr;
}

bool TLinkCommands::LinkShowMaterial(bool checkOnly, const TMaterialKey& material)
{
    // Goes through the uses of the material until one lies in an assembly that has a page. If A
    // has none and B has one, the link leads to B.
    for (const TArvRecord& row : m_window.GetDbs().ReadRecords(KATALOG, MaterialUsesKey(material)))
        if (LinkShowPart(checkOnly, {row.GetValue(KATALOG::K_VARI), row.GetValue(KATALOG::K_VER)}, material))
            return true;
    return false;
}

bool TLinkCommands::LinkShowImage(bool checkOnly, const TDrawingKey& drawing)
{
    // The same key finds the uses of the drawing and then recognises its sheet within an assembly.
    const TArvKey key = {{IMAGES::I_IMAGES, drawing.number}, {IMAGES::I_PVER, drawing.version}};
    for (const TArvRecord& use : m_window.GetDbs().ReadRecords(IMAGES, key)) {
        const TAssemblyKey assembly = {use.GetValue(IMAGES::I_TIFFNAME), use.GetValue(IMAGES::I_VER)};
        if (!m_pages.FindCatalogue(assembly))
            continue;
        const TArvRecords sheets = ReadSheetsOfAssembly(m_window.GetDbs(), assembly, true);
        // Searches from the last sheet down and ends at -1 without a match. If sheets 1 and 2 of
        // four match, 2 is shown.
        int sheet = sheets.Count() - 1;
        while (sheet >= 0 && !sheets.GetRecord(sheet).MatchesValues(key))
            --sheet;
        if (sheet < 0)  // the filter hides it
            continue;
        if (!checkOnly)
            m_window.ShowAssemblySheet(assembly, sheet);
        return true;
    }
    return false;
}

bool TLinkCommands::LinkShowStructure(bool checkOnly, const TStructureNode& node)
{
    if (!m_window.HasMainSelection() || !HasPages(m_window.GetDbs(), node))
        return false;
    if (!checkOnly)
        m_window.BuildMainSelection(node);
    return true;
}

bool TLinkCommands::LinkShowPath(bool checkOnly, const TAssemblyPath& path)
{
    // first() must not be called on an empty path, hence the test before it. The first assembly
    // alone decides which page is used.
    TCataloguePage* page = path.isEmpty() ? nullptr : m_pages.FindCatalogue(path.first());
    if (page && !checkOnly) {
        page->ShowAssemblyAlongPath(path);
        m_window.SelectUserPage(*page);
    }
    return page != nullptr;
}
