/*
 * Opens files, addresses and programs by way of the desktop, fills the clipboard and looks up
 * fonts and icons. ShellExecuteFile, also behind OpenWithShell, first searches the disk and then
 * takes one of three ways: with arguments the file is started as a program, without them it goes
 * to xdg-open, and what isn't on the disk may still be an address for QDesktopServices. An
 * NqException from starting a process is logged and doesn't reach the caller.
 */
#include "interface/style/desktop.h"

#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/processes.h"
#include "foundation/system/user_prompts.h"
#include "foundation/text/translation.h"
#include "interface/forms/waiting.h"

#include <QApplication>
#include <QClipboard>
#include <QDesktopServices>
#include <QFileIconProvider>
#include <QFontDatabase>
#include <QMimeDatabase>
#include <QRegularExpression>
#include <QUrl>

using namespace std::chrono_literals;

namespace {

bool IsStarted(const QString& program, const QStringList& arguments, const QString& folder)
{
    try {
        StartProcess(program, arguments, folder);
        return true;
    } catch (const NqException& reason) {
        LogFailure(reason);
        return false;
    }
}

// Qt says only that the desktop was asked. The exit code says whether it has a program for the file; what is
// still running then is that program.
bool OpenFile(const QString& path)
{
    const auto waitCursor = CreateWaitCursor();
    try {
        const auto tell = [path] {
            TUserPrompts::Current().Tell(TranslateText("!!Dateibetrachter konnte nicht gestartet werden") +
                                             u'\n' + path,
                                         TPromptKind::Error);
        };
        // No exit code within the five seconds counts as success through value_or(0); a code other
        // than 0 gives false.
        return StartProcessAndWaitFor(5s, "xdg-open", {path}, tell).value_or(0) == 0;
    } catch (const NqException& reason) {  // a desktop without xdg-open
        LogFailure(reason);
        return QDesktopServices::openUrl(QUrl::fromLocalFile(path));
    }
}

}  // namespace

void SetClipboardWideText(const QString& text) { QGuiApplication::clipboard()->setText(text); }

bool ShellExecuteFile(const QString& file, const QString& folder, const QStringList& arguments)
{
    if (file.isEmpty())
        return false;
    // The folder matters only for a relative name, as absoluteFilePath leaves an absolute one
    // alone. An empty result means that there is no such file.
    const QString found =
        FindFileIgnoringCase(QDir(ToNativePath(folder)).absoluteFilePath(ToNativePath(file)));
    // With arguments, a file that isn't found ends here with false and is never tried as an
    // address.
    if (!arguments.isEmpty())
        return !found.isEmpty() && IsStarted(found, arguments, folder);
    if (!found.isEmpty())
        return OpenFile(found);
    // Qt would take the name of a missing file for that of a server. One letter and a colon are a drive.
    static const QRegularExpression address("^(www\\.|[a-z][a-z0-9+.-]+:)",
                                            QRegularExpression::CaseInsensitiveOption);
    return address.match(file).hasMatch() && QDesktopServices::openUrl(QUrl::fromUserInput(file));
}

bool OpenWithShell(const QString& fileOrAddress)
{
    const auto waitCursor = CreateWaitCursor();
    return ShellExecuteFile(fileOrAddress);
}

QIcon GetFileIcon(const QString& fileName, bool specificOnly)
{
    const QFileInfo file(ToDiskPath(fileName));
    // Goes by the file's name without reading its content. The default type is the one Qt gives
    // when it knows no better.
    const bool isUnknown = QMimeDatabase().mimeTypeForFile(file, QMimeDatabase::MatchExtension).isDefault();
    return specificOnly && isUnknown ? QIcon() : QFileIconProvider().icon(file);
}

QFont GetSystemFont(TSystemFont kind)
{
    switch (kind) {
    case TSystemFont::Caption:
        return QFontDatabase::systemFont(QFontDatabase::TitleFont);
    case TSystemFont::SmallCaption:
        return QFontDatabase::systemFont(QFontDatabase::SmallestReadableFont);
    case TSystemFont::Menu:
        // For this and the next two kinds, Qt falls back to the application's font when the widget
        // class has none of its own.
        return QApplication::font("QMenu");
    case TSystemFont::Status:
        return QApplication::font("QStatusBar");
    case TSystemFont::Message:
        return QApplication::font("QMessageBox");
    }
    return {};
}

QStringList ListFontFamilies() { return QFontDatabase::families(); }
