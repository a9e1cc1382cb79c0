/*
 * Copies the files of the installation while a panel shows the current file and the progress.
 * StartWork gets the work object from MakeCopying, connects the panel to it, runs it, and saves
 * what the host's run needs before the object is gone. Success and failure then lead to different
 * following pages. A set of discs takes the same path; the panel only adds the question for the
 * next disc.
 */
#include "installer/pages/copy_page.h"

#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "installer/network/server_move.h"
#include "installer/setup/cd_set_copy.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/progress.h"
#include "interface/forms/waiting.h"
#include "interface/style/looks.h"

#include <QFileInfo>
#include <QFormLayout>
#include <QScopedValueRollback>

namespace {

// Returns the chosen file, or an empty string when the dialog yields none. The start folder lies
// two steps above the file: for "/media/disc1/Qby.002" it is "/media". The check for the disc
// holds copies of both arguments, so it doesn't depend on the caller's variables.
QString AskForVolume(int number, const QString& expectedFile)
{
    const QString title =
        WideFormat(TranslateText("!!Bitte legen Sie die CD Nummer %s ein"), {QString::number(number)});
    // The last disc's own folder may have gone with it; the next one is mounted beside it.
    return ShowFileDialog({.title = title,
                           .filter = "!!Qby Zip Files (Qby.*)|Qby.*|All Files (*.*)|*.*",
                           .folder = QFileInfo(QFileInfo(expectedFile).path()).path(),
                           .fileName = expectedFile,
                           .hasArrived = [=] { return !FindDisc(expectedFile, number).isEmpty(); }})
        .value_or(QString());
}

}  // namespace

TCopyPanel::TCopyPanel()
    : m_file(Named("Bar1", new TNqProgressBar)),
      m_total(Named("Bar2", new TNqProgressBar)),
      m_source(Named("lblsrcFile", new QLabel)),
      m_target(Named("lblDestFile", new QLabel))
{
    auto* files = new QFormLayout;
    files->setHorizontalSpacing(Scaled(16));
    files->addRow(new QLabel("!!Quelldatei :"), m_source);
    files->addRow(new QLabel("!!Zieldatei  :"), m_target);
    auto* layout = MakeTightLayout<QVBoxLayout>(this, Scaled(8));
    layout->addLayout(files);
    layout->addSpacing(Scaled(16));
    layout->addWidget(new QLabel("!!Fortschritt aktuell"));
    layout->addWidget(m_file);
    layout->addSpacing(Scaled(8));
    layout->addWidget(new QLabel("!!Fortschritt gesamt "));
    layout->addWidget(m_total);
}

// Has to be called before the work runs, or its first signals are missed. The connections end with
// the work object, so the panel may outlive it.
void TCopyPanel::Watch(TInstallWork& copying)
{
    connect(&copying, &TInstallWork::FileStarted, this, [this](const QString& source, const QString& target) {
        m_source->setText(source);
        m_target->setText(target);
    });
    // This bar gets no maximum here, so FileProgress has to deliver values that fit the range it
    // already has.
    connect(&copying, &TInstallWork::FileProgress, m_file, &QProgressBar::setValue);
    connect(&copying, &TInstallWork::TotalProgress, this, [this](int position, int maximum) {
        // The maximum goes first because QProgressBar ignores a value outside its range: with a
        // maximum of 100, position 150 of 300 would be lost.
        m_total->setMaximum(maximum);
        m_total->setValue(position);
    });
    // Other kinds of copying give null here and never ask for a disc.
    if (auto* discs = qobject_cast<TCdSetCopy*>(&copying))
        discs->OnChooseVolume = AskForVolume;
}

TCopyFileDLg::TCopyFileDLg(TArvForm& owner, TInstHost& host)
    : TInstBaseForm(owner, host, "!!Kopieren"),
      m_panel(new TCopyPanel)
{
    SetInfo("!!%s wird auf Ihrem System installiert.");
    AddText("!!Dateien werden jetzt kopiert !");
    Content().addSpacing(Scaled(16));
    Content().addWidget(m_panel);
    Content().addStretch();
}

void TCopyFileDLg::Prepare() { m_host.SetButtonState(TInstButtonState::OnlyAbortVisible); }

void TCopyFileDLg::StartWork()
{
    const std::unique_ptr<TInstallWork> copying = MakeCopying(m_host.Run());
    m_panel->Watch(*copying);
    // An optional, so that the wait cursor can go as soon as the first file starts. Later files
    // reset an empty optional, which does nothing; the reset after Run covers a run in which no
    // file started.
    std::optional<TWaitCursorHelperObject> preparing(Qt::WaitCursor);
    connect(copying.get(), &TInstallWork::FileStarted, [&] { preparing.reset(); });
    bool isDone = false;
    {
        // RequestAbort reaches the work through this pointer, which is null again at the end of
        // the block, before the work object is destroyed.
        const QScopedValueRollback running(m_copying, copying.get());
        const QScopedValueRollback busy(m_isBusy, true);
        isDone = copying->Run();
        preparing.reset();
        // Taken over after a failure too, since the work object doesn't survive this method.
        m_host.Run().hasBegun = copying->HasBegun();
        m_host.Run().keepsEarlierEdition = copying->KeepsEarlierEdition();
        m_host.Run().serverLogin = copying->ServerLogin();
        const auto cursor = CreateWaitCursor();
        FinishCopying(Parameters(), GetConfig(), *copying);
        // Only a network installation that stopped after it had begun goes back to the server; one
        // that ended before changes nothing there.
        if (!isDone && copying->HasBegun() && Parameters().IsNetworkMode())
            TServerMove(Parameters(), copying->ServerLogin()).ReturnToServer();
    }
    if (isDone)
        m_host.AppendAfterCopyPages();
    else
        m_host.AppendFailurePages();
}

void TCopyFileDLg::RequestAbort()
{
    if (m_copying)
        m_copying->RequestAbort();
}

// Replaces the line the base constructor has just set. The copying itself is the inherited
// StartWork.
TCDCopyFileDLg::TCDCopyFileDLg(TArvForm& owner, TInstHost& host) : TCopyFileDLg(owner, host)
{
    SetInfo("!!Der CD/DVD Satz %s wird auf Ihrem System installiert.");
}
