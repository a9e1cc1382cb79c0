/*
 * Keeps the screen up to date while the program is too busy to return to its event loop.
 * CreateHostMessageForm builds a message window and passes it to ShowAtOnce, which waits until the
 * window system has exposed it and then paints it directly. PaintUncoveredWindows does the reverse
 * after a window has closed, and ProcessMessagesAndIdle also runs the idle handler of the
 * application.
 */
#include "interface/forms/waiting.h"

#include "foundation/system/message_pump.h"
#include "foundation/text/translation.h"
#include "interface/forms/form.h"
#include "interface/forms/form_building.h"
#include "interface/style/application.h"

#include <QBoxLayout>
#include <QDeadlineTimer>
#include <QLabel>
#include <QThread>
#include <QWindow>
#include <algorithm>

using namespace std::chrono_literals;

TWaitCursorHelperObject::TWaitCursorHelperObject(Qt::CursorShape cursor)
{
    // Qt keeps a stack of override cursors, so these objects may be nested. Each pushes one and
    // pops one, which a copy would upset.
    QApplication::setOverrideCursor(cursor);
}

TWaitCursorHelperObject::~TWaitCursorHelperObject() { QApplication::restoreOverrideCursor(); }

void ShowAtOnce(QWidget& window)
{
    window.show();
    // show() only asks for the window. Waiting ends after 500 ms even if it is never exposed, for
    // example because it is covered.
    const QDeadlineTimer patience(500);
    while (!window.windowHandle()->isExposed() && !patience.hasExpired() &&
           LetMessagesThrough(QEventLoop::ExcludeUserInputEvents))
        QThread::msleep(1);
    window.repaint();
}

void PaintUncoveredWindows()
{
    // Without a visible window none can get the focus, and the wait below would use up its 200 ms
    // for nothing.
    if (std::ranges::none_of(QGuiApplication::topLevelWindows(), &QWindow::isVisible))
        return;
    // The display takes the closed window away before it gives the focus to another one.
    LetMessagesThroughUntil(
        [] {
            const QWindow* focused = QGuiApplication::focusWindow();
            return focused && focused->isVisible();
        },
        200ms);
    LetMessagesThrough(QEventLoop::ExcludeUserInputEvents);
}

std::unique_ptr<TNqForm> CreateHostMessageForm(const QString& message, bool show, QWidget* hosted)
{
    auto form = std::make_unique<TNqForm>();
    form->setWindowFlags(Qt::SplashScreen | Qt::WindowStaysOnTopHint);
    if (hosted)
        hosted->setParent(form.get());

    auto* panel = new QLabel(TranslateText(message));
    // The panel joins the form after the hosted control and so is stacked above it; its filled
    // background hides the control.
    panel->setAutoFillBackground(true);
    panel->setAlignment(Qt::AlignCenter);
    panel->setMinimumSize(form->ScaleForDpi(200), form->ScaleForDpi(40));
    QFont bold = panel->font();
    bold.setBold(true);
    panel->setFont(bold);
    MakeTightLayout<QVBoxLayout>(form.get())->addWidget(panel);

    form->adjustSize();
    // The hosted control is in no layout, so it has to be given its size by hand once the form has
    // its own.
    if (hosted)
        hosted->resize(form->size());
    form->CenterOnScreen();
    if (show)
        ShowAtOnce(*form);
    return form;
}

void ProcessMessagesAndIdle()
{
    LetMessagesThrough();
    if (const auto* application = qobject_cast<TNqApplication*>(qApp); application && application->OnIdle)
        application->OnIdle();
}
