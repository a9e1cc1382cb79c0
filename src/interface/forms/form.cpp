#include "interface/forms/form.h"

#include "interface/edits/float_spin_edit.h"
#include "interface/forms/component_translation.h"
#include "interface/forms/control_tools.h"
#include "interface/forms/foreign_call.h"
#include "interface/forms/form_building.h"
#include "interface/forms/keys_ahead.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/waiting.h"
#include "interface/style/enter_key.h"
#include "interface/style/looks.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QCloseEvent>
#include <QCursor>
#include <QPushButton>
#include <QScopeGuard>
#include <QScreen>
#include <QSessionManager>
#include <QVBoxLayout>
#include <QWindow>

namespace {

QList<TNqForm*>& ModalForms()
{
    static QList<TNqForm*> forms;
    return forms;
}

QPointer<TNqForm>& TheMainForm()
{
    static QPointer<TNqForm> form;
    return form;
}

QRect ScreenArea(const QWidget& widget) { return widget.screen()->availableGeometry(); }

// The title bar and the borders of a window. Their size is known only once it is on the screen.
QSize FrameOf(const QWidget& window)
{
    if (window.windowFlags().testFlag(Qt::FramelessWindowHint))
        return {0, 0};
    return window.isVisible() ? window.frameSize() - window.size() : QSize(Scaled(8), Scaled(32));
}

// On a low screen the lists in a window shrink, so that its buttons stay in sight.
void FitIntoScreen(QWidget& window)
{
    const QSize room = ScreenArea(window).size() - FrameOf(window);
    if (window.windowType() == Qt::Dialog && window.testAttribute(Qt::WA_Resized))
        window.resize(window.size().boundedTo(room));
    if (!window.layout())
        return;
    window.ensurePolished();
    window.layout()->activate();
    const QSize least = window.minimumSize();
    if (least.boundedTo(room) == least)
        return;
    const int shortList = Scaled(3 * Measure::Row);
    for (auto* list : window.findChildren<QAbstractItemView*>())
        list->setMinimumHeight(std::min(list->minimumHeight(), shortList));
    window.layout()->setSizeConstraint(QLayout::SetNoConstraint);
    window.setMaximumSize(QWIDGETSIZE_MAX, QWIDGETSIZE_MAX);
    window.setMinimumSize(least.boundedTo(room));
    window.resize(window.size().expandedTo(least).boundedTo(room));
}

// The loop of a closed form still handles what has come together with the last click. The next click may be
// for the window that has asked, and would close it before it gets the answer.
class TWayBack : public QObject
{
public:
    TWayBack(QWidget& form, const QEventLoop& loop) : m_loop(loop) { form.installEventFilter(this); }

    bool eventFilter(QObject*, QEvent* event) override
    {
        if (event->type() == QEvent::Hide && !m_loop.isRunning())
            m_call.emplace();
        return false;
    }

private:
    const QEventLoop& m_loop;
    std::optional<TForeignCall> m_call;
};

}  // namespace

TNqForm::TNqForm(TNqForm* owner) : m_owner(owner)
{
    if (owner)
        owner->m_ownedForms += this;
}

TNqForm::~TNqForm()
{
    ModalForms().removeAll(this);
    if (m_modalLoop)
        m_modalLoop->exit();
    for (const QPointer<TNqForm>& form : std::exchange(m_ownedForms, {}))
        delete form.data();
    if (m_owner)
        m_owner->m_ownedForms.removeAll(this);
}

QList<TNqForm*> TNqForm::OwnedForms() const
{
    QList<TNqForm*> forms;
    for (const QPointer<TNqForm>& form : m_ownedForms)
        if (form)
            forms += form.data();
    return forms;
}

void TNqForm::EmbedInto(QWidget* host)
{
    if (!host->layout())
        MakeTightLayout<QVBoxLayout>(host, styleSpacing);
    host->layout()->addWidget(this);
}

const QList<TNqForm*>& TNqForm::OpenModalForms() { return ModalForms(); }

void TNqForm::StackAboveActiveWindow(QWidget& dialog)
{
    QWidget* below = QApplication::activeWindow();
    if (!below)
        below = ModalForms().isEmpty() ? MainForm() : ModalForms().last();
    dialog.winId();  // makes the window
    QWindow* window = dialog.windowHandle();
    QWindow* parent = below && below != &dialog ? below->windowHandle() : nullptr;
    // What has stood above the dialog takes its place below. Windows in a ring would end the program.
    for (QWindow* next = parent; next; next = next->transientParent())
        if (next->transientParent() == window)
            next->setTransientParent(window->transientParent());
    window->setTransientParent(parent);
}

// A modal window has no button to minimise it: out of sight it would lock the program.
void TNqForm::BecomeModalWindow()
{
    constexpr auto all = Qt::WindowSystemMenuHint | Qt::WindowMaximizeButtonHint | Qt::WindowCloseButtonHint;
    const Qt::WindowFlags buttons = m_resultOfClosing == ModalNone ? Qt::CustomizeWindowHint : all;
    const bool isFrameless = windowFlags().testFlag(Qt::FramelessWindowHint);
    setWindowFlags(Qt::Dialog | (isFrameless ? Qt::FramelessWindowHint : Qt::WindowTitleHint | buttons));
    setWindowModality(Qt::ApplicationModal);
    StackAboveActiveWindow(*this);
}

// In a window of buttons alone, the first one would get the focus, and Return would press that.
void TNqForm::FocusDefaultButton()
{
    QPushButton* choice = nullptr;
    for (QWidget* control = nextInFocusChain(); control != this; control = control->nextInFocusChain()) {
        if (!(control->focusPolicy() & Qt::TabFocus) || !control->isVisibleTo(this) || !control->isEnabled())
            continue;
        auto* button = qobject_cast<QPushButton*>(control);
        if (!button)
            return;
        if (button->isDefault())
            choice = button;
    }
    if (choice && !focusWidget())
        choice->setFocus();
}

int TNqForm::ShowModal()
{
    const QPointer<TNqForm> self(this);
    const QPointer<QWidget> focusBefore(QApplication::focusWidget());
    std::optional<TWaitCursorHelperObject> arrow;  // the work that asks the user may have its wait cursor
    if (QApplication::overrideCursor())
        arrow.emplace(Qt::ArrowCursor);
    BecomeModalWindow();

    const QMetaObject::Connection session =
        connect(qGuiApp, &QGuiApplication::commitDataRequest, this, &TNqForm::EndSession);
    QEventLoop loop;
    const TWayBack wayBack(*this, loop);
    m_modalLoop = &loop;
    m_modalResult = ModalNone;
    ModalForms() += this;
    {
        const auto leave = qScopeGuard([&] {  // also when showing fails
            disconnect(session);
            if (!self)
                return;
            ModalForms().removeAt(ModalForms().lastIndexOf(this));  // an earlier call may not have returned
            m_modalLoop = nullptr;
        });
        SortTabOrderByPosition(*this);  // controls are made in any order
        FocusDefaultButton();
        show();
        loop.exec();
    }
    // What was done in the modal window may have shown another page, and given the focus to it.
    if (QWidget* focused = focusBefore ? focusBefore->window()->focusWidget() : nullptr)
        focused->setFocus();
    return self ? m_modalResult : int(ModalCancel);
}

void TNqForm::SetModalResult(int result)
{
    if (result == ModalOk && !CheckNumbers(*this))
        return;
    m_modalResult = result;
    if (m_modalLoop && !close())
        m_modalResult = ModalNone;
}

QString TNqForm::GetCaption() const
{
    const QString caption = windowTitle();
    return caption.startsWith("DEBUG - ") ? caption.mid(8) : caption;
}

void TNqForm::SetMainForm(TNqForm* form) { TheMainForm() = form; }

TNqForm* TNqForm::MainForm() { return TheMainForm(); }

void TNqForm::SetMinimizedTitle(const QString& title)
{
    if (MainForm() && MainForm()->isMinimized())
        MainForm()->windowHandle()->setTitle(title);
}

void TNqForm::RestoreMainTitle()
{
    if (MainForm() && MainForm()->windowHandle())
        MainForm()->windowHandle()->setTitle(MainForm()->windowTitle());
}

int TNqForm::ScaleForDpi(int size) const { return qRound(size * logicalDpiX() / 96.0); }

void TNqForm::CenterOnScreen()
{
    const QRect area = ScreenArea(*this);
    const QSize whole = size() + FrameOf(*this);
    move(std::max(area.left(), area.center().x() - whole.width() / 2),
         std::max(area.top(), area.center().y() - whole.height() / 2));
}

void TNqForm::CenterAtCursor()
{
    const QRect area = ScreenArea(*this);
    const QPoint corner = QCursor::pos() - QPoint(width() / 2, height() / 2);
    move(std::clamp(corner.x(), area.left(), std::max(area.left(), area.right() + 1 - width())),
         std::clamp(corner.y(), area.top(), std::max(area.top(), area.bottom() + 1 - height())));
}

void TNqForm::Translate()
{
    m_translated = true;
    TranslateComponent(this);
    RefreshTexts();
}

void TNqForm::TranslateNow()
{
    for (TNqForm* form : QList<TNqForm*>{this} + findChildren<TNqForm*>())
        if (!form->m_translated)
            form->Translate();
}

// Translated before it is shown, a window gets the size that its texts need.
void TNqForm::setVisible(bool visible)
{
    if (visible && !m_translated)
        Translate();
    if (visible && !isVisible() && isWindow())
        FitIntoScreen(*this);
    QWidget::setVisible(visible);
}

// An embedded form is shown by its host.
void TNqForm::showEvent(QShowEvent* event)
{
    if (!m_translated)
        Translate();
    QWidget::showEvent(event);
}

// At a scale of 1.5, Qt has windows sized in steps of two pixels of the screen. Counted from 0, they would
// take one from many dialogs, and fields and texts that fit would get a scroll bar.
void TNqForm::resizeEvent(QResizeEvent* event)
{
    QWidget::resizeEvent(event);
    if (isWindow())
        setBaseSize(minimumSize());
}

void TNqForm::changeEvent(QEvent* event)
{
    if (event->type() == QEvent::LanguageChange && m_translated)
        Translate();
    if (event->type() == QEvent::WindowStateChange && this == MainForm() && !isMinimized())
        RestoreMainTitle();
    QWidget::changeEvent(event);
}

bool TNqForm::MayDiscardInput() const
{
    return !HasUnstoredInput() ||
           AskToDiscardChanges("!!Ihre Eingaben sind noch nicht gespeichert.", TPromptKind::Confirmation);
}

void TNqForm::EndSession(QSessionManager& session) const
{
    if (!HasUnstoredInput() || !session.allowsInteraction())
        return;
    if (!MayDiscardInput())
        session.cancel();
    session.release();
}

// Only the title bar's button closes a window from outside.
bool TNqForm::event(QEvent* event)
{
    if (event->type() != QEvent::Close || !event->spontaneous() || !m_modalLoop || MayDiscardInput())
        return QWidget::event(event);
    event->ignore();
    return true;
}

// A form that asks "save first?" overrides this and ignores the event when the user wants to stay.
void TNqForm::closeEvent(QCloseEvent* event)
{
    if (m_modalLoop && m_modalResult == ModalNone)
        m_modalResult = m_resultOfClosing;
    event->setAccepted(!m_modalLoop || m_modalResult != ModalNone);
    if (m_modalLoop && event->isAccepted()) {
        TKeysAhead::LeaveWindow(*this);
        m_modalLoop->exit();
    }
}

// Long work shows its modal window without a loop.
void TNqForm::keyPressEvent(QKeyEvent* event)
{
    if (!isWindow() || !isModal() || event->modifiers() & ~Qt::KeypadModifier) {
        QWidget::keyPressEvent(event);
        return;
    }
    if (event->key() == Qt::Key_Escape) {
        if (MayDiscardInput())
            close();
    } else if (IsEnter(event->key())) {
        const QList<QPushButton*> buttons = findChildren<QPushButton*>();
        const auto main = std::ranges::find_if(
            buttons, [](const QPushButton* button) { return button->isDefault() && button->isVisible(); });
        if (main != buttons.end() && (*main)->isEnabled())
            (*main)->click();
    } else {
        QWidget::keyPressEvent(event);
    }
}

void CorrectModalFocus()
{
    if (TNqForm::OpenModalForms().isEmpty())
        return;
    TNqForm* topmost = TNqForm::OpenModalForms().last();
    const auto* active = qobject_cast<TNqForm*>(QApplication::activeWindow());
    if (active && active != topmost && !active->MayKeepFocus())
        topmost->activateWindow();
}
