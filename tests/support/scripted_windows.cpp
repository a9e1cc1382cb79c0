/*
 * Watches the whole application for windows that wait for a user and answers each from a queue.
 * The event filter sees a window being shown and posts AnswerWindow, which runs once the window's
 * own event loop is turning. Scripts form a chain through m_before, and only the newest one
 * answers. If anything fails, the window is cancelled, as its modal loop would otherwise hold up
 * the test.
 */
#include "support/scripted_windows.h"

#include "interface/forms/dialog_form.h"
#include "interface/style/application.h"
#include "support/test_runner.h"

#include <QtTest>
#include <QtWidgets>

namespace {

TScriptedWindows* currentScript = nullptr;

void Fail(const QString& reason) { QTest::qFail(qPrintable(reason), __FILE__, __LINE__); }

bool WaitsForUser(QWidget* window)
{
    // A TNqForm is judged by the list of open modal forms, not by Qt's modal flag.
    if (auto* form = qobject_cast<TNqForm*>(window))
        return TNqForm::OpenModalForms().contains(form);
    return qobject_cast<QDialog*>(window) && window->isModal();
}

void Cancel(QWidget& window)
{
    if (auto* form = qobject_cast<TNqForm*>(&window))
        form->SetModalResult(ModalCancel);
    else
        window.close();
}

}  // namespace

TScriptedWindows::TScriptedWindows(QObject* parent)
    : QObject(parent),
      m_before(std::exchange(currentScript, this))
{
    qApp->installEventFilter(this);
}

TScriptedWindows::~TScriptedWindows()
{
    currentScript = m_before;
    // An answer left over means that an expected window never came.
    if (!m_answers.empty())
        Fail(QString("%1 answers in the script, but no window").arg(m_answers.size()));
}

void TScriptedWindows::Press(int modalResult)
{
    Answer([modalResult](QWidget& window) {
        const auto* buttons = window.findChild<QButtonGroup*>();
        // The group's button ids are the modal results.
        QAbstractButton* button = buttons ? buttons->button(modalResult) : nullptr;
        if (button)
            QTest::mouseClick(button, Qt::LeftButton);
        else
            Fail(QString("no button with the result %1").arg(modalResult));
    });
}

void TScriptedWindows::Type(const QString& text)
{
    Answer([text](QWidget& window) {
        QTest::keyClicks(window.focusWidget(), text);
        QTest::keyClick(window.focusWidget(), Qt::Key_Return);
    });
}

void TScriptedWindows::Choose(const QString& file)
{
    Answer([file](QWidget& window) {
        if (auto* dialog = qobject_cast<QFileDialog*>(&window)) {
            dialog->selectFile(file);
            // QFileDialog makes accept protected; through QDialog it is public, and the call still
            // reaches the override.
            static_cast<QDialog*>(dialog)->accept();
        }
    });
}

bool TScriptedWindows::eventFilter(QObject* object, QEvent* event)
{
    // Outer scripts keep their filters installed, so they have to stay silent here.
    if (event->type() == QEvent::Show && this == currentScript && object->isWidgetType()) {
        auto* window = static_cast<QWidget*>(object);
        if (WaitsForUser(window))
            QTimer::singleShot(0, window, [this, window] { AnswerWindow(*window); });
    }
    return false;
}

void TScriptedWindows::AnswerWindow(QWidget& window)
{
    const auto* dialog = qobject_cast<TDialogForm*>(&window);
    const QString text = dialog ? dialog->Text() : window.windowTitle();
    if (dialog)
        m_texts += text;
    if (m_answers.empty()) {
        Fail("a window that the script does not answer: " + text);
        Cancel(window);
        return;
    }
    const TAnswer answer = m_answers.front();
    // Removed before it runs, because the answer may open another window, which takes the next
    // one.
    m_answers.pop_front();
    answer(window);
    if (QTest::currentTestFailed())
        Cancel(window);
}

int RunWindowTests(int argc, char** argv)
{
    return RunTests(argc, argv, [](int& count, char** values) -> std::unique_ptr<QCoreApplication> {
        auto application = std::make_unique<TNqApplication>(count, values);
        // The application owns this script. It has no answers, so an unexpected window fails a
        // test that has no script of its own.
        new TScriptedWindows(application.get());
        return application;
    });
}
