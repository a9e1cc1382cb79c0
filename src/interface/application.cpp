/*
 * Catches the standard exceptions that escape from event handlers, so that a failed action doesn't
 * end the program. TNqApplication::notify passes them to HandleApplicationException, which turns
 * them into text, writes a log and shows a message. The constructor sets the dialog font and the
 * icon theme for all windows.
 */
#include "interface/application.h"

#include "foundation/dates.h"
#include "foundation/errors.h"
#include "foundation/translation.h"
#include "interface/form.h"
#include "interface/message_dialogs.h"

#include <QDir>
#include <QEvent>
#include <QFontDatabase>
#include <QIcon>
#include <QSaveFile>
#include <QStandardPaths>

namespace {

QString TextOfFailure(const std::exception& exception)
{
    if (const auto* forUser = dynamic_cast<const NqException*>(&exception))
        return TranslateText(forUser->Text());
    return TranslateText("!!Unbekannter Fehler") + "\r\n\r\n" + QString::fromUtf8(exception.what());
}

// A log that can't be written must not hide the failure itself.
void WriteFailureLog(const QString& text)
{
    const QFileInfo log(FailureLogName());
    log.dir().mkpath(".");
    // QSaveFile replaces the old log only at commit, so the file holds just the last failure, and
    // a write that breaks off leaves the one before.
    QSaveFile file(log.filePath());
    if (!file.open(QIODevice::WriteOnly))
        return;
    const QString time = FormatDateTime(QDateTime::currentDateTime(), "dd.mm.yyyy hh:nn");
    file.write((QChar::ByteOrderMark + time + "\r\n" + text + "\r\n").toUtf8());
    file.commit();
}

// The same failure may come again while it is on the screen, from a timer for example.
void TellFailure(const QString& text)
{
    static QStringList onScreen;
    if (onScreen.contains(text))
        return;
    onScreen += text;
    ShowErrorMessage(text);
    onScreen.removeOne(text);
}

}  // namespace

TNqApplication::TNqApplication(int& argc, char** argv) : QApplication(argc, argv)
{
    // A changed copy of the current font, so that size and weight stay as the system has them.
    QFont dialogFont = font();
    dialogFont.setFamily(GetDialogFontName());
    setFont(dialogFont);
    QIcon::setThemeSearchPaths(QStandardPaths::locateAll(QStandardPaths::GenericDataLocation, "icons",
                                                         QStandardPaths::LocateDirectory));
    QIcon::setThemeName("breeze");
}

bool TNqApplication::notify(QObject* receiver, QEvent* event)
{
    try {
        return QApplication::notify(receiver, event);
    } catch (const std::exception& exception) {
        // A close event starts out as accepted: without this, a window whose handler threw would
        // close all the same.
        if (event->type() == QEvent::Close)
            event->ignore();
        HandleApplicationException(exception);
        return true;
    }
}

void HandleApplicationException(const std::exception& exception)
{
    const QString text = TextOfFailure(exception);
    if (text.isEmpty())
        return;
    // The log comes before the message, so a repeat that TellFailure holds back is still logged.
    WriteFailureLog(text);
    TNqForm::RestoreMainTitle();
    TellFailure(text);
}

QString FailureLogName()
{
    return QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation) + "/QBYFail.log";
}

QString GetDialogFontName()
{
    // Found once, at the first call. The font database needs the application object, so that call
    // must not come before QApplication is constructed.
    static const QString name = [] {
        for (const QString& family : QStringList{"Segoe UI", "Tahoma"})
            if (QFontDatabase::hasFamily(family))
                return family;
        return QFontDatabase::systemFont(QFontDatabase::GeneralFont).family();
    }();
    return name;
}

QString GetUnicodeFontName() { return GetDialogFontName(); }
