#include "interface/style/application.h"

#include "foundation/files/special_folders.h"
#include "foundation/files/temporary_files.h"
#include "foundation/files/text_files.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/message_pump.h"
#include "foundation/text/dates.h"
#include "foundation/text/translation.h"
#include "interface/forms/foreign_call.h"
#include "interface/forms/form.h"
#include "interface/forms/message_dialogs.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"
#include "interface/style/style.h"

#include <QAbstractButton>
#include <QContextMenuEvent>
#include <QFontDatabase>
#include <QIcon>
#include <QMenuBar>
#include <QPointer>
#include <QStandardPaths>
#include <QThread>
#include <QToolTip>
#include <QWindow>
#include <algorithm>
#include <cstdio>
#include <string_view>

namespace {

QString TextOfFailure(const std::exception& exception)
{
    if (const auto* forUser = dynamic_cast<const NqException*>(&exception))
        return TranslateText(forUser->Text());
    return TranslateText("!!Unbekannter Fehler") + "\r\n\r\n" + QString::fromUtf8(exception.what());
}

QString FirstLineOf(const QString& text) { return text.section(u'\n', 0, 0).trimmed(); }

// A log that can't be written must not hide the failure itself.
void WriteFailureLog(const QString& text)
{
    try {
        TUnicodeFileWriter log(FailureLogName(), TTextEncoding::Utf8);
        log.WriteLine(FormatDateTime(QDateTime::currentDateTime(), "dd.mm.yyyy hh:nn"));
        log.WriteLine(text);
        log.Close();
    } catch (const NqException& reason) {
        LogFailure(FailureLogName(), reason);
    }
}

// The same failure may come again while it is on the screen, from idle work for example. The message there
// may say more below its first line, such as what has become of the user's work.
void TellFailure(const QString& text)
{
    const auto isAboutIt = [&](const QWidget* window) {
        const auto* message = qobject_cast<const TMessageForm*>(window);
        return message && message->isVisible() && FirstLineOf(message->Text()) == FirstLineOf(text);
    };
    if (std::ranges::none_of(QApplication::topLevelWidgets(), isAboutIt))
        ShowErrorMessage(text);
}

bool IsClick(const QEvent& event)
{
    return event.type() == QEvent::MouseButtonPress || event.type() == QEvent::MouseButtonDblClick ||
           event.type() == QEvent::MouseButtonRelease;
}

// On a busy machine, the second click of a double click comes to a menu that has been closed by the first,
// and would carry its command out again.
bool IsForClosedMenu(const QObject* receiver, const QEvent& event)
{
    const auto* menu = IsClick(event) ? qobject_cast<const QMenu*>(receiver) : nullptr;
    return menu && !menu->isVisible();
}

// The side buttons of a mouse do what the window's keys for "back" and "forward" do, whatever is under the
// mouse: a list would select a row, or open it.
bool IsSideButton(const QObject* receiver, const QEvent& event)
{
    if (!IsClick(event) || !receiver->isWidgetType() || QApplication::activePopupWidget())
        return false;
    const Qt::MouseButton button = static_cast<const QMouseEvent&>(event).button();
    if (button != Qt::BackButton && button != Qt::ForwardButton)
        return false;
    const QKeySequence key(button == Qt::BackButton ? QKeySequence::Back : QKeySequence::Forward);
    const QList<QAction*> commands = static_cast<const QWidget*>(receiver)->window()->actions();
    const auto command = std::ranges::find(commands, key, &QAction::shortcut);
    if (command != commands.end() && event.type() == QEvent::MouseButtonRelease)
        (*command)->trigger();
    return true;
}

// Clicks and keys wait until long work is done, but what an input method has composed would come at once, and
// change what is being worked on.
bool IsComposedDuringWork(const QEvent& event)
{
    return event.type() == QEvent::InputMethod && IsInLongWork() && !QApplication::activeModalWidget();
}

// Not every keyboard has a key for the context menu.
bool OpensContextMenu(QObject* receiver, const QEvent& event)
{
    if (event.type() != QEvent::KeyPress || !receiver->isWindowType())
        return false;
    const auto& key = static_cast<const QKeyEvent&>(event);
    if (key.key() != Qt::Key_F10 || key.modifiers() != Qt::ShiftModifier)
        return false;
    QContextMenuEvent menu(QContextMenuEvent::Keyboard, {}, {});
    return QCoreApplication::sendEvent(receiver, &menu);
}

bool IsCommand(const QObject* receiver, QEvent::Type type)
{
    return type == QEvent::Shortcut ||
           (type == QEvent::MouseButtonPress &&
            (qobject_cast<const QAbstractButton*>(receiver) || qobject_cast<const QMenuBar*>(receiver)));
}

// A list tells its selection by a queued call, which keys and clicks overtake while the program is busy. The
// command is for what the user has selected. True when that has removed the command.
bool IsGoneWithSelection(QObject* receiver, QEvent::Type type)
{
    QWidget* list = IsCommand(receiver, type) ? QApplication::focusWidget() : nullptr;
    if (!list)
        return false;
    const QPointer<QObject> command(receiver);
    QCoreApplication::sendPostedEvents(list, QEvent::MetaCall);
    return !command;
}

// "hicolor" is what is left when a desktop has no theme; it holds no icon of its own.
void FollowPalette()
{
    QToolTip::setPalette(QApplication::palette());
    if (QStringList{"", "hicolor", "breeze", "breeze-dark"}.contains(QIcon::themeName()))
        QIcon::setThemeName(IsDark(QApplication::palette()) ? QString("breeze-dark") : "breeze");
}

// Without a display, QApplication ends the program by a crash.
int& RequireDisplay(int& argc, char** argv)
{
    const auto isSet = [](const char* name) { return !qEnvironmentVariableIsEmpty(name); };
    const bool namesPlatform = std::any_of(argv, argv + argc, [](std::string_view argument) {
        return argument == "-platform" || argument == "--platform";
    });
    if (!isSet("DISPLAY") && !isSet("WAYLAND_DISPLAY") && !isSet("QT_QPA_PLATFORM") && !namesPlatform) {
        std::fputs("This program needs a display.\n", stderr);
        std::exit(EXIT_FAILURE);
    }
    return argc;
}

}  // namespace

TNqApplication::TNqApplication(int& argc, char** argv) : QApplication(RequireDisplay(argc, argv), argv)
{
    RemoveLeftoverTempDirs();
    // Our texts, and the papers for others, have Latin digits, whatever the desktop has.
    if (const QLocale desktop; desktop.zeroDigit() != "0" || desktop.decimalPoint() == u"٫")
        QLocale::setDefault({QLocale::English, desktop.territory()});
    // The size is that of the desktop where the user has chosen a larger one. 9.75 points are 13 pixels.
    QFont dialogFont(GetDialogFontName());
    dialogFont.setPointSizeF(std::max(9.75, font().pointSizeF()));
    setFont(dialogFont);
    setStyle(new TStyle);
    setKeyboardInputInterval(1000);  // who copies a number from paper looks up in between
    setDoubleClickInterval(std::max(500, doubleClickInterval()));  // a slow one must not press a button twice

    // Without a desktop, Qt looks for icon themes in its own resources only.
    QIcon::setThemeSearchPaths(QIcon::themeSearchPaths() +
                               QStandardPaths::locateAll(QStandardPaths::GenericDataLocation, "icons",
                                                         QStandardPaths::LocateDirectory));
    FollowPalette();
    setWindowIcon(GetNamedPicture("imgLogoTellmar"));  // a catalogue may bring its own
}

bool TNqApplication::event(QEvent* event)
{
    if (event->type() == QEvent::ApplicationPaletteChange)
        FollowPalette();
    return QApplication::event(event);
}

// No window can be shown there.
bool TNqApplication::NotifyOtherThread(QObject& receiver, QEvent& event)
{
    try {
        return QApplication::notify(&receiver, &event);
    } catch (const std::exception& exception) {
        LogFailure(exception);
    } catch (...) {  // from a plug-in
        LogFailure("Unknown error in another thread");
    }
    return true;
}

bool TNqApplication::Deliver(QObject& receiver, QEvent& event)
{
    const TGivenCommand command(receiver, event);
    return QApplication::notify(&receiver, &event);
}

bool TNqApplication::notify(QObject* receiver, QEvent* event)
{
    if (QThread::currentThread() != thread())
        return NotifyOtherThread(*receiver, *event);
    const auto tell = [this, event](const std::exception& exception) {
        if (event->type() == QEvent::Close)
            event->ignore();
        HandleApplicationException(exception);
        emit Failed(exception);
        return true;
    };
    const QScopedValueRollback depth(m_eventDepth, m_eventDepth + 1);
    const QScopedValueRollback loop(m_loopOfEvent, QThread::currentThread()->loopLevel());
    try {
        return TForeignCall::HoldsBack(*receiver, *event) || m_lateInput.IsLate(*receiver, *event) ||
               m_lostKeys.Takes(*receiver, *event) || m_secondPress.IsSecond(*receiver, *event) ||
               IsForClosedMenu(receiver, *event) || IsSideButton(receiver, *event) ||
               m_heldKeys.IsRepetition(*receiver, *event) || IsComposedDuringWork(*event) ||
               OpensContextMenu(receiver, *event) || IsGoneWithSelection(receiver, event->type()) ||
               Deliver(*receiver, *event);
    } catch (const std::exception& exception) {
        return tell(exception);
    } catch (...) {  // from a window of a plug-in
        return tell(NqException("!!Unbekannter Fehler"));
    }
}

bool TNqApplication::IsHandlingEvent()
{
    return m_eventDepth > 0 && m_loopOfEvent == QThread::currentThread()->loopLevel();
}

void HandleApplicationException(const std::exception& exception)
{
    const QString text = TextOfFailure(exception);
    if (text.isEmpty())
        return;
    WriteFailureLog(text);
    TNqForm::RestoreMainTitle();
    TellFailure(text);
}

QString FailureLogName() { return ReadPersonalDir(GetPersonalFolder(), false) + "/QBYFail.log"; }

QString GetDialogFontName()
{
    static const QString name = QFontDatabase::hasFamily("Noto Sans")
                                    ? "Noto Sans"
                                    : QFontDatabase::systemFont(QFontDatabase::GeneralFont).family();
    return name;
}

QString GetUnicodeFontName() { return GetDialogFontName(); }
