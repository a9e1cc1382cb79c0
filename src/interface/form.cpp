/*
 * Runs windows that can own one another, be shown modally or sit inside a host widget. ShowModal
 * waits in an event loop of its own until closeEvent or the destructor ends it; SetModalResult and
 * Escape both go through close. Open modal forms share one list, the latest last, from which
 * CorrectModalFocus takes the topmost. Texts are translated at the first showing, and again when
 * the language changes.
 */
#include "interface/form.h"

#include "interface/component_translation.h"

#include <QApplication>
#include <QCloseEvent>
#include <QCursor>
#include <QPushButton>
#include <QScreen>
#include <QVBoxLayout>
#include <QWindow>

namespace {

QList<TNqForm*>& ModalForms()
{
    static QList<TNqForm*> forms;
    return forms;
}

QRect ScreenArea(const QWidget& widget) { return widget.screen()->availableGeometry(); }

}  // namespace

TNqForm::TNqForm(TNqForm* owner) : m_owner(owner)
{
    if (owner)
        owner->m_ownedForms += this;
}

TNqForm::~TNqForm()
{
    // Otherwise ShowModal would go on waiting for a form that is gone.
    if (m_modalLoop)
        m_modalLoop->exit();
    // The list is emptied first, because each form removes itself from its owner's list while it
    // is deleted. The pointer is null for a form that was deleted meanwhile.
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
    if (!host->layout()) {
        auto* layout = new QVBoxLayout(host);
        layout->setContentsMargins(0, 0, 0, 0);
    }
    host->layout()->addWidget(this);
}

const QList<TNqForm*>& TNqForm::OpenModalForms() { return ModalForms(); }

int TNqForm::ShowModal()
{
    // The form may be deleted while the loop runs. ShowModal then touches none of its members any
    // more and answers ModalCancel.
    const QPointer<TNqForm> self(this);
    const QPointer<QWidget> focusBefore(QApplication::focusWidget());
    QWidget* below = QApplication::activeWindow();

    setWindowFlags(Qt::Dialog | (windowFlags() & ~Qt::WindowType_Mask));
    setWindowModality(Qt::ApplicationModal);
    winId();  // makes the window, which can then stay above the one that it belongs to
    if (below && below != this)
        windowHandle()->setTransientParent(below->windowHandle());

    QEventLoop loop;
    m_modalLoop = &loop;
    m_modalResult = ModalNone;
    ModalForms() += this;
    show();
    loop.exec();
    ModalForms().removeAll(this);
    if (focusBefore)
        focusBefore->setFocus();
    if (!self)
        return ModalCancel;
    m_modalLoop = nullptr;
    return m_modalResult;
}

void TNqForm::SetModalResult(int result)
{
    // Set before close, as closeEvent turns ModalNone into ModalCancel. When the form refuses to
    // close, the result is taken back.
    m_modalResult = result;
    if (!close())
        m_modalResult = ModalNone;
}

// At 120 dpi, 10 gives 12.5, which is rounded to 13.
int TNqForm::ScaleForDpi(int size) const { return qRound(size * logicalDpiX() / 96.0); }

void TNqForm::CenterOnScreen()
{
    const QRect area = ScreenArea(*this);
    // A form larger than the screen keeps its upper left corner in view.
    move(std::max(area.left(), area.center().x() - width() / 2),
         std::max(area.top(), area.center().y() - height() / 2));
}

void TNqForm::CenterAtCursor()
{
    const QRect area = ScreenArea(*this);
    const QPoint corner = QCursor::pos() - QPoint(width() / 2, height() / 2);
    // On a screen from 0 to 1919, with a width of 400 and the cursor at 1900, 1700 becomes 1520.
    // The inner max keeps the upper limit from falling below the lower one, which std::clamp does
    // not allow.
    move(std::clamp(corner.x(), area.left(), std::max(area.left(), area.right() + 1 - width())),
         std::clamp(corner.y(), area.top(), std::max(area.top(), area.bottom() + 1 - height())));
}

void TNqForm::Translate()
{
    m_translated = true;
    TranslateComponent(this);
    RefreshTexts();
}

void TNqForm::showEvent(QShowEvent* event)
{
    if (!m_translated)
        Translate();
    QWidget::showEvent(event);
}

void TNqForm::changeEvent(QEvent* event)
{
    // A form that was not shown yet gets its texts in showEvent.
    if (event->type() == QEvent::LanguageChange && m_translated)
        Translate();
    QWidget::changeEvent(event);
}

// A form that asks "save first?" overrides this and ignores the event when the user wants to stay.
void TNqForm::closeEvent(QCloseEvent* event)
{
    event->accept();
    if (!m_modalLoop)
        return;
    if (m_modalResult == ModalNone)
        m_modalResult = ModalCancel;
    m_modalLoop->exit();
}

void TNqForm::keyPressEvent(QKeyEvent* event)
{
    // Enter on the number pad comes with KeypadModifier, so this one is let through.
    if (!m_modalLoop || event->modifiers() & ~Qt::KeypadModifier) {
        QWidget::keyPressEvent(event);
        return;
    }
    if (event->key() == Qt::Key_Escape) {
        close();
    } else if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) {
        // A button with the focus goes before the default one. When the chosen button is disabled,
        // the key does nothing.
        auto* focused = qobject_cast<QPushButton*>(focusWidget());
        for (QPushButton* button : findChildren<QPushButton*>())
            if (!focused && button->isDefault() && button->isVisible())
                focused = button;
        if (focused && focused->isEnabled())
            focused->click();
    } else {
        QWidget::keyPressEvent(event);
    }
}

void CorrectModalFocus()
{
    if (TNqForm::OpenModalForms().isEmpty())
        return;
    TNqForm* topmost = TNqForm::OpenModalForms().last();
    // An active window that is no TNqForm gives null here and is left alone.
    const auto* active = qobject_cast<TNqForm*>(QApplication::activeWindow());
    if (active && active != topmost && !active->MayKeepFocus())
        topmost->activateWindow();
}
