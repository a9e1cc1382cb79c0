/*
 * Takes link commands and price files from start options, handed-over arguments and messages, and
 * runs them one at a time from the event loop. Each piece of work goes into m_queue, and
 * WMRunQueuedLink takes it out when the window is started and free. RunLinkCommand splits a
 * command at its tabs and chooses a LinkShow method by the first field. These methods serve two
 * purposes: with checkOnly they just tell whether the target can be shown, otherwise they also go
 * there.
 */
#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "configuration/data_versions.h"
#include "database/catalogue_database.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/command_line.h"
#include "foundation/system/message_pump.h"
#include "foundation/text/encodings.h"
#include "frame/link_command.h"
#include "viewer/main_window.h"
#include "viewer/viewer_keys.h"

#include <QApplication>
#include <QScopedValueRollback>

namespace {

TAssemblyPath PathOf(const QStringList& fields)
{
    TAssemblyPath path;
    // Fields 1 and 2 form the first pair, 3 and 4 the next. value() gives an empty string past the
    // end, which ends the loop: "BP", "A", "1", "B" gives {A, 1} and {B, empty}, and stops at
    // fields 5 and 6.
    for (int i = 1; !fields.value(i).isEmpty() || !fields.value(i + 1).isEmpty(); i += 2)
        path += {fields.value(i), fields.value(i + 1)};
    return path;
}

}  // namespace

void TMainWindow::ReceiveHandOver(const QByteArray& argumentBlock)
{
    // The arguments arrive as one block, separated by tabs, and are read like those of a normal
    // start.
    HandleStartOptions(ReadStartOptions(ParamBlockToText(argumentBlock).split(u'\t')));
    // Clears just this one flag, so a maximized window comes back maximized.
    setWindowState(windowState() & ~Qt::WindowMinimized);
    // A modal form blocks the window below it, so the last one opened is activated instead, if
    // there is one.
    raise();
    (OpenModalForms().isEmpty() ? this : OpenModalForms().last())->activateWindow();
}

// The prices first: the part is to show its new one.
void TMainWindow::HandleStartOptions(const TStartOptions& options)
{
    // Work runs in the order of queueing. The name is copied because the options may be gone when
    // its turn comes.
    if (!options.priceFile.isEmpty())
        Queue([this, file = options.priceFile] { ImportPriceFile(file); });
    if (!options.link.isEmpty())
        QueueLinkCommand(LinkCommandOfOption(options.link));
}

void TMainWindow::ImportPriceFile(const QString& fileName)
{
    const bool hasPrices =
        GetConfig().GetDataVersion() >= firstWith::Currencies && GetConfig().Read(keys::WithPrices);
    if (!hasPrices || !m_registry.ImportPriceFile || !SafeFileExists(fileName))
        return;
    // The texts are refreshed afterwards, so that the pages show the new prices.
    m_registry.ImportPriceFile(*this, fileName);
    RefreshTexts();
}

bool TMainWindow::WMLinkCommand(const QByteArray& message)
{
    const QString text = Utf8ToWide(message);
    // Everything after the first tab, with its further tabs: a number followed by "D", "X" and "5"
    // leaves the command "D", "X", "5".
    const QString command = text.section(u'\t', 1);
    switch (TLinkRequest(text.section(u'\t', 0, 0).toInt())) {
    case TLinkRequest::Show:
        // Queued whatever the check says. The showing happens later, so the answer tells whether
        // the target can be found now, not that it has been shown.
        QueueLinkCommand(command);
        return RunLinkCommand(command, true);
    case TLinkRequest::Check:
        return RunLinkCommand(command, true);
    case TLinkRequest::ImportPriceFile:
        // The file is the one in the start options when the turn comes; the command text plays no
        // part.
        Queue([this] { ImportPriceFile(StartOptions().priceFile); });
        return true;
    }
    return false;
}

void TMainWindow::QueueLinkCommand(const QString& command)
{
    Queue([this, command] { RunLinkCommand(command, false); });
}

void TMainWindow::QueueAcrobatLink(const QString& command)
{
    // Here the fields come on separate lines, while RunLinkCommand splits at tabs. The copy is
    // needed because replace() changes the string it is called on.
    QueueLinkCommand(QString(command).replace("\r\n", "\t"));
}

void TMainWindow::Queue(std::function<void()> work)
{
    m_queue += std::move(work);
    // Posted, not called, so the caller returns before the work begins. One call is posted for
    // each piece of work.
    QMetaObject::invokeMethod(this, &TMainWindow::WMRunQueuedLink, Qt::QueuedConnection);
}

// Not behind a dialog, nor within long work such as a print: a link may replace the very page that has begun
// it.
void TMainWindow::WMRunQueuedLink()
{
    // Returning leaves the work in the queue for a later call. m_isRunningQueued keeps a second
    // piece from starting if the first lets events through.
    if (m_queue.isEmpty() || !m_isStarted || m_isRunningQueued || QApplication::activeModalWidget() ||
        IsLettingMessagesThrough())
        return;
    const QScopedValueRollback running(m_isRunningQueued, true);
    // Lets "Back" return to the place that showed before the link.
    AddHistoryEntry();
    // Taken out before it runs, so that a call from within it can't start it a second time.
    m_queue.takeFirst()();
    // Other events get their turn between two pieces of work. The call that finds the queue empty
    // ends the chain.
    QMetaObject::invokeMethod(this, &TMainWindow::WMRunQueuedLink, Qt::QueuedConnection);
}

bool TMainWindow::RunLinkCommand(const QString& command, bool checkOnly)
{
    // A check also fails here, so a sender that asks too early is told that the target can't be
    // shown.
    if (!m_isStarted || !GetDbs().IsConnected())
        return false;
    const QStringList fields = command.split(u'\t');
    // A missing field reads as empty, so commands may leave out fields at their end.
    const auto field = [&](int index) { return fields.value(index); };
    const QString& target = fields.first();
    if (target == "D")
        return LinkShowDocument(checkOnly, {{}, field(1)}, field(2));
    // The language comes last here: "D2", "X", "1", "p", "de" gives the key {de, X, 1} and the
    // position p.
    if (target == "D2")
        return LinkShowDocument(checkOnly, {field(4), field(1), field(2)}, field(3));
    if (target == "K")
        return LinkShowChapter(checkOnly, {GetDocumentLanguage(), field(1)});
    if (target == "K2")
        return LinkShowChapter(checkOnly, {GetDocumentLanguage(), field(1), field(2)});
    // Carries its own language, in front of the number; the two forms above use the current
    // language of the documents.
    if (target == "K3")
        return LinkShowChapter(checkOnly, {field(1), field(2), field(3)}, field(4));
    // "E", "A", "1", "M7", "", "2" means assembly A in version 1, material M7 without a version,
    // sheet "2".
    if (target == "E")
        return LinkShowPart(checkOnly, {field(1), field(2)}, field(3), field(4), field(5));
    if (target == "M")
        return LinkShowMaterial(checkOnly, field(1), field(2));
    if (target == "I")
        return LinkShowImage(checkOnly, field(1), field(2));
    if (target == "S")
        return LinkShowStructure(checkOnly, field(1), field(2));
    // An unknown target ends here as well, and gives false.
    return target == "BP" && LinkShowPath(checkOnly, PathOf(fields));
}

bool TMainWindow::LinkShowDocument(bool checkOnly, TDocumentKey document, const QString& position)
{
    TDocumentPage* page = FindDocumentPage(document);
    if (page && !checkOnly) {
        SelectUserPage(*page);
        // The chapter comes first, since the position is looked for within what the page then
        // shows.
        page->SelectDocumentChapter(document);
        page->GoToPosition(position);
    }
    return page != nullptr;
}

bool TMainWindow::LinkShowChapter(bool checkOnly, const TDocumentKey& chapter, const QString& position)
{
    // The first page that has the chapter is taken, and later ones aren't asked.
    for (TDocumentPage* page : PagesOf<TDocumentPage>()) {
        if (!page->HasChapter(chapter))
            continue;
        if (!checkOnly) {
            SelectUserPage(*page);
            page->GotoChapter(chapter, position);
        }
        return true;
    }
    return false;
}

bool TMainWindow::LinkShowPart(bool checkOnly, const TAssemblyKey& assembly, const QString& material,
                               const QString& materialVersion, const QString& sheet)
{
    const QList<TCataloguePage*> pages = PagesOf<TCataloguePage>();
    // A page that already shows the assembly is preferred to the one that FindCataloguePage would
    // give.
    const auto showing = std::ranges::find(pages, assembly, &TCataloguePage::GetShownAssembly);
    TCataloguePage* page = showing != pages.end() ? *showing : FindCataloguePage(assembly);
    if (page && !checkOnly) {
        SelectUserPage(*page);
        if (showing == pages.end())  // else its sheet stays
            page->ShowAssembly(assembly, 0);
        if (!material.isEmpty())
            page->SelectPartByMaterial(material, materialVersion);
        // Comes after the part, so a sheet named in the command has the last word.
        if (!sheet.isEmpty())
            page->ShowSheetByIndexText(sheet);
    }
    return page != nullptr;
}

bool TMainWindow::LinkShowMaterial(bool checkOnly, const QString& material, const QString& version)
{
    const TArvKey key = {{KATALOG::K_MATNR, material}, {KATALOG::K_MVER, version}};
    // Goes through the uses of the material until one lies in a catalogue page. If the first row
    // belongs to an assembly without a page and the second to one with a page, the second is
    // shown.
    for (const TArvRecord& row : GetDbs().ReadRecords(KATALOG, key))
        if (LinkShowPart(checkOnly, {row.GetValue(KATALOG::K_VARI), row.GetValue(KATALOG::K_VER)}, material,
                         version))
            return true;
    return false;
}

bool TMainWindow::LinkShowImage(bool checkOnly, const QString& drawing, const QString& version)
{
    const TArvKey key = {{IMAGES::I_IMAGES, drawing}, {IMAGES::I_PVER, version}};
    for (const TArvRecord& use : GetDbs().ReadRecords(IMAGES, key)) {
        const TAssemblyKey assembly = {use.GetValue(IMAGES::I_TIFFNAME), use.GetValue(IMAGES::I_VER)};
        if (!IsAssemblyInCataloguePage(assembly))
            continue;
        if (checkOnly)
            return true;
        // The drawing is found, but the page wants the number of its sheet, so all sheets of the
        // assembly are read and counted.
        TArvRecords sheets = GetDbs().ReadRecords(IMAGES, use.GetValues({IMAGES::I_TIFFNAME, IMAGES::I_VER}));
        GetDbs().GetFilter().FilterRecords(IMAGES, sheets);  // counted as the page counts them
        // Natural order puts sheet "2" before "10", which plain text order would not.
        sheets.SortByKinds({{IMAGES::I_BLATT, TSortKind::Natural}});
        // Counts from 0 and searches from the end: with three sheets and the drawing on the
        // second, it goes from 2 to 1 and stops. If several match, the last is taken; if none
        // does, the first sheet.
        int sheet = sheets.Count() - 1;
        while (sheet > 0 && !sheets.GetRecord(sheet).MatchesValues(key))
            --sheet;
        ShowAssemblySheet(assembly, sheet);
        return true;
    }
    return false;
}

// A node without rows would leave the user without any page.
bool TMainWindow::LinkShowStructure(bool checkOnly, const QString& node, const QString& version)
{
    const TArvKey key = {{STRUKT::S_KNOTEN, node}, {STRUKT::S_VER, version}};
    if (!HasMainSelection() || GetDbs().ReadRecords(STRUKT, key).Count() == 0)
        return false;
    // Building deletes the present user pages, so the node has to be tested before.
    if (!checkOnly)
        BuildMainSelection(node, version);
    return true;
}

bool TMainWindow::LinkShowPath(bool checkOnly, const TAssemblyPath& path)
{
    // The first assembly of the path decides on the page. An empty path is caught before first()
    // is called on it.
    TCataloguePage* page = path.isEmpty() ? nullptr : FindCataloguePage(path.first());
    if (page && !checkOnly) {
        page->ShowAssemblyAlongPath(path);
        SelectUserPage(*page);
    }
    return page != nullptr;
}
