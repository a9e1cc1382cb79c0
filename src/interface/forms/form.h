// TNqForm: the base of every window. Embedded it is a child in its host's layout, alone it is a window.
#pragma once

#include <QEventLoop>
#include <QList>
#include <QPointer>
#include <QWidget>

class QSessionManager;

// What a modal form ends with. A form may also use numbers of its own above these.
enum TModalResult
{
    ModalNone = 0,
    ModalOk = 1,
    ModalCancel = 2,
    ModalAbort = 3,
    ModalRetry = 4,
    ModalIgnore = 5,
    ModalYes = 6,
    ModalNo = 7,
    ModalAll = 8,
    ModalNoToAll = 9,
    ModalYesToAll = 10,
};

// Controls carry "!!" texts, which the form translates when it is shown first and whenever the interface
// language changes. Their objectNames are public: plug-ins and settings use them.
class TNqForm : public QWidget
{
    Q_OBJECT

public:
    // The owner hands on what all windows share, and deletes the form when it goes itself. Where the form is
    // shown is another matter: EmbedInto, or a window of its own.
    explicit TNqForm(TNqForm* owner = nullptr);
    ~TNqForm() override;

    TNqForm* Owner() const { return m_owner; }
    QList<TNqForm*> OwnedForms() const;

    void EmbedInto(QWidget* host);  // fills the host, whose layout is made when it has none

    // Shows the form as a modal window until it is closed, and returns its modal result. Enter presses the
    // default button, Esc closes; every way out passes closeEvent, which may refuse.
    int ShowModal();
    // Ends ShowModal, unless closeEvent refuses, or ModalOk meets a field with something else than its
    // number.
    void SetModalResult(int result);
    int ModalResult() const { return m_modalResult; }
    // The modal result of Esc and of the title bar's button; with ModalNone these do nothing. Call it before
    // the form is shown.
    void SetResultOfClosing(int result) { m_resultOfClosing = result; }
    static const QList<TNqForm*>& OpenModalForms();  // in the order in which they were opened

    virtual bool MayKeepFocus() const { return false; }  // true: also beside a modal form
    // True when closing would lose more than a value, which is soon typed again. Then a modal form asks
    // before Esc, the title bar's button or the end of the session closes it; "Cancel" does so at once.
    virtual bool HasUnstoredInput() const { return false; }

    QString GetCaption() const;  // without a leading "DEBUG - "
    void SetCaption(const QString& caption) { setWindowTitle(caption); }

    // The program's main window, whose title dialogs carry.
    static void SetMainForm(TNqForm* form);
    static TNqForm* MainForm();
    static void StackAboveActiveWindow(QWidget& dialog);  // above the main form when no window is active
    // Progress for the task bar, shown only while the main form is minimised. Its caption comes back when it
    // is restored, and after a failure.
    static void SetMinimizedTitle(const QString& title);
    static void RestoreMainTitle();

    void setVisible(bool visible) override;
    // Before the form and those in it get their data: translated when they are first shown, they would read
    // it once more.
    void TranslateNow();

    int ScaleForDpi(int size) const;  // from 96 dots per inch to the screen's
    void CenterOnScreen();
    void CenterAtCursor();

protected:
    // Puts into the window what depends on the language and isn't a plain control text. Called after each
    // translation.
    virtual void RefreshTexts() {}

    void BecomeModalWindow();

    bool event(QEvent* event) override;
    void changeEvent(QEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    void Translate();
    void FocusDefaultButton();
    bool MayDiscardInput() const;
    void EndSession(QSessionManager& session) const;

    QPointer<TNqForm> m_owner;
    QList<QPointer<TNqForm>> m_ownedForms;
    QEventLoop* m_modalLoop = nullptr;
    int m_modalResult = ModalNone;
    int m_resultOfClosing = ModalCancel;
    bool m_translated = false;
};

// Gives the focus back to the topmost modal form when another form took it. Idle work calls it.
void CorrectModalFocus();
