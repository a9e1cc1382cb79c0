// TModelGear: loading, the display and the detail window.
#include "imaging/model_gear.h"

#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/message_pump.h"
#include "foundation/text/urls.h"
#include "imaging/detail_windows.h"
#include "interface/forms/control_tools.h"
#include "interface/forms/waiting.h"
#include "interface/forms/windows.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"
#include "pictures/drawing_picture.h"

#include <QApplication>
#include <QClipboard>
#include <QUrl>

namespace {

using namespace std::chrono_literals;

constexpr auto longestQueue = 10min;  // each load has a time limit of its own
constexpr auto longestBusyTime = 30s;
constexpr int savedSide = 2000;
constexpr int copiedSide = 500;
constexpr int unsetDetailSide = 5;
constexpr QRect firstDetailRect(466, 314, 208, 228);

}  // namespace

TModelGear::TModelGear(TLoadQueue& queue, TGearCapabilities capabilities, QWidget* parent)
    : TNqImageView(parent),
      m_queue(queue)
{
    m_capabilities = capabilities;
    m_topMargin = 30;
    SetGround(*this, QPalette::Base);
    m_displayModeTimer.setSingleShot(true);
    m_displayModeTimer.setInterval(50ms);
    // Reads the member when the time is up, so the mode requested last is the one applied.
    connect(&m_displayModeTimer, &QTimer::timeout, this, [this] { SetDisplayMode(m_requestedDisplayMode); });
}

// Also takes the gear off the shared queue, which would otherwise keep a dangling pointer and hold
// up the gears behind it.
TModelGear::~TModelGear() { ClosePlayer(); }

void TModelGear::LoadFromFile(const QString& fileName)
{
    m_capabilities &= ~(capAnimation | capAnimationStop);
    if (fileName.isEmpty()) {
        m_fileName.clear();
        ClosePlayer();
        return;
    }
    // A gear that still waits takes the new name, since StartLoad reads it only when its turn
    // comes. Once the load runs, a further name is ignored, so that m_fileName matches the file
    // being opened.
    if (m_loading)
        return;
    m_fileName = fileName;
    if (!m_player && !MakePlayer())
        return;
    if (!m_queue.contains(this))
        m_queue << this;
    // Starts at once only if this gear is first in the queue; otherwise LeaveQueue of a gear ahead
    // calls it later.
    StartLoad();
    if (!m_asyncLoading) {
        const auto waitCursor = CreateWaitCursor();
        // Ends when EndLoad or ClosePlayer has taken the gear off the queue. The messages let
        // through may also delete the gear, hence the QPointer; no member is used after the wait.
        LetMessagesThroughUntil([self = QPointer(this)] { return !self || !self->m_queue.contains(self); },
                                longestQueue);
    }
}

bool TModelGear::LoadFromStream(QIODevice& stream, const QString& extension)
{
    if (TNqImageView::LoadFromStream(stream, extension))
        return true;
    if (!m_player)
        MakePlayer();  // tells when there is none
    return false;
}

bool TModelGear::MakePlayer()
{
    m_player = CreatePlayer();
    if (!m_player)
        return false;
    m_player->setGeometry(rect());
    m_player->lower();  // below the hints
    setFocusProxy(m_player);
    SetPaintControl(m_player);
    connect(m_player, &TModelPlayer::Finished, this, &TModelGear::EndLoad);
    auto* mouse = new TMouseForwarder(*this, *m_player);
    // Later, when the player has reported what was picked.
    connect(
        mouse, &TMouseForwarder::DoubleClick, this, [this] { ReportClick(m_currentLink, true); },
        Qt::QueuedConnection);
    return true;
}

// When it is this gear's turn.
void TModelGear::StartLoad()
{
    // LeaveQueue calls this through the event loop, so it may arrive when the load already runs or
    // the order has changed. For an empty queue value(0) gives null, and nothing starts.
    if (m_loading || m_queue.value(0) != this)
        return;
    ForgetModel();
    m_loading = true;
    m_player->show();
    UpdateMainFormControls();
    QString source = IsHttpUrl(m_fileName) ? m_fileName : ToDiskPath(m_fileName);
    if (NeedsLocalFile() && !IsHttpUrl(source) && !IsOnFixedDrive(source)) {
        // Stored before copying, so that LeaveQueue deletes the copy even if it is incomplete.
        m_tempCopy = MakeTempFileName(ExtractExtNoDot(source));
        if (QFile::copy(source, m_tempCopy))  // else the player tries the file itself, and reports
            source = m_tempCopy;
    }
    m_player->Open(source, PlayerParameters());
}

// Runs on Finished, after success and failure alike. LeaveQueue must come first: IsLoaded is false
// while m_loading is set, and SetDisplayMode merely postpones its work while the queue holds a
// gear.
void TModelGear::EndLoad()
{
    LeaveQueue();
    // SetDisplayMode lets messages through, and the gear may be deleted in them.
    const QPointer self(this);
    if (IsLoaded()) {
        PlayerLoaded();
        SetDisplayMode(m_requestedDisplayMode);
        if (self && m_detailWindowVisible)
            ShowDetailWindow(true);
    } else {
        ShowUnreadableNotice();
    }
    RestoreActiveControlFocus();
    if (self && m_asyncLoading)
        emit Loaded();
}

void TModelGear::LeaveQueue()
{
    m_loading = false;
    if (!m_tempCopy.isEmpty())
        ForceDeleteFile(std::exchange(m_tempCopy, {}), true);  // from a CD it is read-only
    // A gear that was not queued wakes nobody. If one from the middle leaves, the first is called
    // again, but returns at once when it is already loading. The queued call keeps the next load
    // out of this gear's EndLoad.
    if (m_queue.removeOne(this) && !m_queue.isEmpty())
        QMetaObject::invokeMethod(m_queue.first(), &TModelGear::StartLoad, Qt::QueuedConnection);
}

void TModelGear::ForgetModel()
{
    // This leaves m_detailWindowVisible as it is, so EndLoad opens the window again for the next
    // model.
    CloseDetailWindow();
    delete std::exchange(m_unreadableNotice, nullptr);
    m_parts.clear();
    m_linkMap.clear();
    m_selected.clear();
    m_currentLink = nullptr;
    HideLinkHint();
}

// The call may come from one of the player's own signals.
void TModelGear::ClosePlayer()
{
    m_displayModeTimer.stop();
    LeaveQueue();
    ForgetModel();
    // The member is null before the player is hidden, so whatever runs meanwhile finds IsLoaded
    // false. deleteLater lets a signal of the player finish first.
    if (TModelPlayer* player = std::exchange(m_player, nullptr)) {
        player->disconnect(this);
        player->removeEventFilter(this);
        setFocusProxy(nullptr);
        player->hide();
        player->deleteLater();
    }
}

void TModelGear::ShowUnreadableNotice()
{
    LogFailure(QUrl(m_fileName).fileName() + ": error " + QString::number(m_player->FileError()) +
               " of the player");
    // The player stays for the next file: StartLoad shows it again, after ForgetModel has removed
    // the notice.
    m_player->hide();
    m_unreadableNotice = new TEmptyNotice(this);
    m_unreadableNotice->SetNotice(GetNamedPicture("Img3DView"), "!!Die Zeichnung kann nicht angezeigt werden",
                                  "!!Sie fehlt, ist beschädigt oder hat ein unbekanntes Format.");
    m_unreadableNotice->setGeometry(rect());
    m_unreadableNotice->show();
}

bool TModelGear::WaitWhileBusy()
{
    const QPointer self(this);
    if (!m_queue.isEmpty()) {
        const auto waitCursor = CreateWaitCursor();
        // Waits for all loads of this format, not just the gear's own. The lambda holds the shared
        // queue instead of the gear, so it still works if the gear is deleted meanwhile.
        LetMessagesThroughUntil([&queue = m_queue] { return queue.isEmpty(); }, longestQueue);
    }
    // self is asked first, since the other checks touch the gear. When the time runs out the
    // player may still be busy; the result tells only whether there is a model.
    LetMessagesThroughUntil([&] { return !self || !IsLoaded() || !IsPlayerBusy(); }, longestBusyTime);
    return self && IsLoaded();
}

void TModelGear::SetDisplayMode(TDisplayMode mode)
{
    m_requestedDisplayMode = mode;
    // While any gear in the queue loads, the mode is just remembered and tried again after 50 ms.
    // A further call restarts the timer.
    if (!m_queue.isEmpty()) {
        m_displayModeTimer.start();
        return;
    }
    // Read before the base class overwrites it, because ApplyDisplayMode is given the mode that
    // was left.
    const TDisplayMode before = GetDisplayMode();
    TNqImageView::SetDisplayMode(mode);
    if (WaitWhileBusy())
        ApplyDisplayMode(before);
}

void TModelGear::ShowAllParts()
{
    if (IsLoaded())
        m_player->ShowAllParts(true);
}

QPoint TModelGear::OwnMenuPosition() const { return m_player->mapFromGlobal(GetCursorPosSafe()); }

void TModelGear::ShowExtraFunctions()
{
    if (IsLoaded())
        m_player->ShowOwnMenu(OwnMenuPosition());
}

QImage TModelGear::RenderPicture(int side)
{
    const auto waitCursor = CreateWaitCursor();
    return IsLoaded() ? m_player->RenderPicture(PictureSize(side)).convertToFormat(QImage::Format_RGB32)
                      : QImage();
}

void TModelGear::SaveAsImage(const QString& fileName, int)
{
    // The size passed by the caller is not used; savedSide goes to PictureSize, which may ignore
    // it too.
    TDrawingPicture picture(RenderPicture(savedSide));
    picture.SetExportFormat(TExportFormat::Bmp);
    if (!picture.ExportToFile(fileName))
        throw NqException("!!Die Zeichnung kann nicht angezeigt werden");
}

void TModelGear::CopyToClipboard()
{
    // Without a model the clipboard keeps what it holds.
    if (const QImage picture = RenderPicture(copiedSide); !picture.isNull())
        QGuiApplication::clipboard()->setImage(picture);
}

void TModelGear::ShowDetailWindow(bool visible)
{
    m_detailWindowVisible = visible;
    if (!visible)
        CloseDetailWindow();
    // The order matters. WaitWhileBusy lets messages through, in which another call may have
    // opened the window, so m_detailWindow is checked after it. If the gear is gone, the wait
    // gives false and the member is not read.
    if (!visible || !IsLoaded() || !WaitWhileBusy() || m_detailWindow)
        return;
    m_detailWindow = CreateDetailWindow();
    if (!m_detailWindow)
        return;
    const QRect place = GetDetailWindowRect();
    // A stored width of 0 to 5 counts as unset and gives 208 by 228 at 466, 314; a width of 300
    // keeps the stored place.
    m_detailWindow->setGeometry(place.width() > unsetDetailSide ? place : firstDetailRect);
    // When the window reports that it was closed, the wish for it goes too, and the next load does
    // not bring it back.
    connect(m_detailWindow, &TModelDetailWindow::Closed, this, [this] {
        ShowDetailWindow(false);
        emit DetailWindowClosed();
    });
    connect(m_detailWindow, &TModelDetailWindow::Placed, this, [this] {
        const QRect now = m_detailWindow->geometry();
        SetDetailWindowLeft(now.left());
        SetDetailWindowTop(now.top());
        SetDetailWindowWidth(now.width());
        SetDetailWindowHeight(now.height());
    });
    m_detailWindow->show();
    m_detailWindow->LoadFile(IsHttpUrl(m_fileName) ? m_fileName : ToDiskPath(m_fileName), PlayerParameters());
    UpdateDetailWindow();
}

void TModelGear::CloseDetailWindow()
{
    if (TModelDetailWindow* window = std::exchange(m_detailWindow, nullptr)) {
        // Disconnected before hiding, so that no Closed signal from here reaches
        // ShowDetailWindow(false) and clears the wish for the window.
        window->disconnect(this);
        window->hide();
        window->deleteLater();
    }
}

void TModelGear::UpdateDetailWindow()
{
    if (!m_detailWindow)
        return;
    // The selection from the parts list goes first; only without one does the window show the part
    // picked in the model. Parts are passed by name, as the window shows the file in a player of
    // its own.
    if (m_selected.isEmpty()) {
        ShowPickInDetailWindow(*m_detailWindow);
        return;
    }
    QStringList names;
    for (const TModelPart part : std::as_const(m_selected))
        names << m_player->Name(part);
    m_detailWindow->ShowNamedParts(names);
}

bool TModelGear::IsDetailWindowVisible() const { return m_detailWindow && m_detailWindow->isVisible(); }

bool TModelGear::IsDetailWindowActive() const
{
    return m_detailWindow && QApplication::activeWindow() == m_detailWindow;
}

void TModelGear::resizeEvent(QResizeEvent* event)
{
    TNqImageView::resizeEvent(event);
    // Both may be null: there is no player before the first load, and a notice only after a failed
    // one.
    for (QWidget* filling : std::initializer_list<QWidget*>{m_player, m_unreadableNotice})
        if (filling)
            filling->setGeometry(rect());
}
