/*
 * Drives real form windows through showing, closing, stacking, deleting and translating, and
 * checks what is left afterwards. ShowModal comes back only when its form has ended, so a modal
 * test first queues the user's actions with TScriptedWindows::Answer and then compares the
 * returned result. The queued answers run inside ShowModal, one for each window that opens, in the
 * order they were given. The translation tests put a text source with two languages in place for
 * their own duration. That source and the current language are shared by the whole process, so
 * both are reset when it goes.
 */
#include "interface/forms/form.h"

#include "foundation/system/errors.h"
#include "foundation/text/translation.h"
#include "interface/forms/component_translation.h"
#include "interface/forms/dialog_layout.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"

#include <QCloseEvent>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QScreen>
#include <QTabWidget>
#include <QVBoxLayout>

namespace {

// Two texts in two languages.
class TTwoTexts : public TTextSource
{
public:
    TTwoTexts() { SetTextSource(this); }
    ~TTwoTexts() override
    {
        // The source is a local object of a test, so a pointer left behind here would dangle in
        // the next test.
        SetTextSource(nullptr);
        SetCurrentLanguage("DE");
    }

    // The id is the position in the list, so both languages must keep their texts in the same
    // order. "Suche" gives 2, and GetText("FR", 2) gives "Recherche". A text that is not listed
    // gives -1, which is no valid index for GetText.
    int FindTextId(const QString& keyText) const override
    {
        return int(QStringList{"", "Blatt", "Suche"}.indexOf(keyText));
    }
    QString GetText(const QString& code, int id) const override
    {
        return code == "FR" ? QStringList{"", "Feuille", "Recherche"}[id]
                            : QStringList{"", "Blatt", "Suche"}[id];
    }
};

// Asks before it closes, as a form with unsaved changes does.
class TCarefulForm : public TNqForm
{
public:
    int asked = 0;
    bool mayClose = false;

protected:
    // An ignored close event leaves the window open. The base class sees the event only once
    // closing is allowed.
    void closeEvent(QCloseEvent* event) override
    {
        ++asked;
        if (mayClose)
            TNqForm::closeEvent(event);
        else
            event->ignore();
    }
};

// Throws while its texts are prepared, which makes ShowModal fail before the form is up.
class TFailingForm : public TNqForm
{
protected:
    void RefreshTexts() override { throw NqException("!!Keine Daten"); }
};

}  // namespace

class TFormTest : public QObject
{
    Q_OBJECT

private slots:
    void EndsByDefaultButtonEscapeAndResult();
    void WindowsStandAboveEachOtherByTurns();
    void EveryWayOutAsks();
    void ModalWindowStaysInSight();
    void ListsShrinkOnALowScreen();
    void ModalFormsStack();
    void FormThatCannotBeShownIsNotOpen();
    void DeletedFormIsNotOpen();
    void OwnerDeletesItsForms();
    void TranslatesThereAndBack();
    void TranslatesComponentsThatMakeOthers();
    void LeavesTextsOfTheProgramAlone();
};

void TFormTest::EndsByDefaultButtonEscapeAndResult()
{
    TNqForm form;
    auto* layout = new QVBoxLayout(&form);
    auto* edit = new QLineEdit;
    auto* apply = new QPushButton("!!OK");
    layout->addWidget(edit);
    layout->addWidget(new QPushButton("!!Abbrechen"));
    layout->addWidget(apply);
    // The default button is deliberately not the first one in the layout, so Return must go by the
    // default mark and not by the order.
    apply->setDefault(true);
    connect(apply, &QPushButton::clicked, &form, [&] { form.SetModalResult(ModalYes); });

    TScriptedWindows windows;
    // The answer must be queued before ShowModal, which does not return until the form has ended.
    windows.Answer([&](QWidget&) { QTest::keyClick(edit, Qt::Key_Return); });
    QCOMPARE(form.ShowModal(), int(ModalYes));
    windows.Answer([&](QWidget&) { QTest::keyClick(edit, Qt::Key_Escape); });
    QCOMPARE(form.ShowModal(), int(ModalCancel));
    // Results are plain numbers, so one without a named constant must come back unchanged.
    windows.Answer([&](QWidget&) { form.SetModalResult(42); });
    QCOMPARE(form.ShowModal(), 42);
    // With the edit gone, the focus can only be on a button. Return must still end the form
    // through the default one.
    delete edit;
    windows.Answer([&](QWidget&) { QTest::keyClick(form.focusWidget(), Qt::Key_Return); });
    QCOMPARE(form.ShowModal(), int(ModalYes));  // also where there are only buttons
    QVERIFY(TNqForm::OpenModalForms().isEmpty());
}

void TFormTest::WindowsStandAboveEachOtherByTurns()
{
    TNqForm help, dialog;
    // The second turn reverses the first: help stood below dialog and now has to stand above it.
    for (auto [active, above] : {std::pair(&help, &dialog), std::pair(&dialog, &help)}) {
        active->show();
        QApplication::setActiveWindow(active);
        TNqForm::StackAboveActiveWindow(*above);
        QCOMPARE(above->windowHandle()->transientParent(), active->windowHandle());
    }
    // The dialog got help as its parent in the first turn. That link must be gone after the
    // second, or the two windows would be each other's parent.
    QCOMPARE(dialog.windowHandle()->transientParent(), nullptr);
}

void TFormTest::EveryWayOutAsks()
{
    TCarefulForm form;
    TScriptedWindows windows;
    // Escape, close() and ModalOk are refused, and ModalYes is let through, which makes four
    // questions. The refused ModalOk must not show up in the result.
    windows.Answer([&](QWidget&) {
        QTest::keyClick(&form, Qt::Key_Escape);
        form.close();
        form.SetModalResult(ModalOk);
        QVERIFY(form.isVisible());
        form.mayClose = true;
        form.SetModalResult(ModalYes);
    });
    QCOMPARE(form.ShowModal(), int(ModalYes));
    QCOMPARE(form.asked, 4);
}

void TFormTest::ModalWindowStaysInSight()
{
    TNqForm form;
    TScriptedWindows windows;
    for (int resultOfClosing : {ModalCancel, ModalNone}) {
        form.SetResultOfClosing(resultOfClosing);
        windows.Answer([&](QWidget&) {
            constexpr auto all = Qt::WindowMinimizeButtonHint | Qt::WindowCloseButtonHint;
            // ModalNone means that closing has no result, so the window must not offer a close
            // button. A minimize button is unwanted in both cases.
            const auto expected =
                resultOfClosing == ModalNone ? Qt::WindowFlags() : Qt::WindowCloseButtonHint;
            QCOMPARE(form.windowFlags() & all, expected);
            form.SetModalResult(ModalOk);
        });
        form.ShowModal();
    }

    form.resize(5000, 5000);
    windows.Answer([&](QWidget&) {
        // Bounding the size by the screen changes nothing exactly when the window fits in both
        // directions. The frame counts, not only the area inside it.
        QCOMPARE(form.frameSize().boundedTo(form.screen()->availableSize()), form.frameSize());
        form.SetModalResult(ModalOk);
    });
    form.ShowModal();
}

void TFormTest::ListsShrinkOnALowScreen()
{
    TNqForm form;
    auto* layout = new TDialogLayout(form, "Preise");
    auto* list = new QListWidget;
    // The minimum is far more than the screen has, so the layout must go below it to keep the
    // buttons in sight.
    list->setMinimumHeight(5000);
    layout->Fields().addWidget(list);
    QPushButton* ok = layout->AddOkAndCancel();
    form.show();
    QVERIFY(QTest::qWaitForWindowExposed(&form));
    // Gives the event loop a moment for resizing that follows the first exposure.
    QTest::qWait(20);
    QCOMPARE(form.frameSize().boundedTo(form.screen()->availableSize()), form.frameSize());
    QVERIFY(form.rect().contains(ok->geometry()) && list->geometry().bottom() < ok->y());
}

void TFormTest::ModalFormsStack()
{
    TNqForm outer;
    TNqForm inner;
    TScriptedWindows windows;
    // This answer is for the outer form and opens the inner one, whose ShowModal then uses up the
    // second answer. Inner ends with ModalNo, the first answer goes on, and only then does outer
    // end with ModalOk.
    windows.Answer([&](QWidget&) {
        QCOMPARE(inner.ShowModal(), int(ModalNo));
        QVERIFY(outer.isVisible());
        outer.SetModalResult(ModalOk);
    });
    windows.Answer([&](QWidget&) {
        QCOMPARE(TNqForm::OpenModalForms(), QList<TNqForm*>({&outer, &inner}));
        inner.SetModalResult(ModalNo);
    });
    QCOMPARE(outer.ShowModal(), int(ModalOk));
}

void TFormTest::FormThatCannotBeShownIsNotOpen()
{
    TFailingForm form;
    // The exception must reach the caller, and the form must not stay in the list of open ones on
    // that way out.
    QVERIFY_EXCEPTION_THROWN(form.ShowModal(), NqException);
    QVERIFY(TNqForm::OpenModalForms().isEmpty());
}

void TFormTest::DeletedFormIsNotOpen()
{
    // Made with new because the answer deletes it while ShowModal is still running. ShowModal must
    // then return ModalCancel without touching the form again.
    auto* form = new TNqForm;
    TScriptedWindows windows;
    windows.Answer([](QWidget& window) {
        delete &window;
        QVERIFY(TNqForm::OpenModalForms().isEmpty());  // a message that tells why may follow here
    });
    QCOMPARE(form->ShowModal(), int(ModalCancel));
}

void TFormTest::OwnerDeletesItsForms()
{
    auto* owner = new TNqForm;
    const QPointer<TNqForm> owned(new TNqForm(owner));
    const QPointer<TNqForm> deleted(new TNqForm(owner));
    QWidget host;
    // Being embedded in a foreign widget must not change who owns the form.
    owned->EmbedInto(&host);
    // A form that is deleted early has to leave its owner's list, or the owner would delete it a
    // second time.
    delete deleted.data();
    QCOMPARE(owner->OwnedForms(), QList<TNqForm*>({owned.data()}));
    delete owner;
    QVERIFY(!owned);
}

void TFormTest::TranslatesThereAndBack()
{
    // Declared before the form so that it outlives it.
    const TTwoTexts texts;
    TNqForm form;
    form.SetCaption("!!Suche");
    auto* layout = new QVBoxLayout(&form);
    auto* label = new QLabel("!!Blatt");
    label->setToolTip("!!Suche");
    auto* tabs = new QTabWidget;
    tabs->addTab(new QWidget, "!!Blatt");
    layout->addWidget(label);
    layout->addWidget(tabs);
    auto* embedded = new TNqForm(&form);
    embedded->SetCaption("!!Blatt");
    embedded->EmbedInto(tabs->widget(0));
    // Reads the texts anew at each call, so the same list serves for all languages.
    const auto shown = [&] {
        return QStringList{form.GetCaption(), label->text(), label->toolTip(), tabs->tabText(0),
                           embedded->GetCaption()};
    };

    const QStringList german = {"Suche", "Blatt", "Suche", "Blatt", "Blatt"};
    form.show();
    QCOMPARE(shown(), german);
    ChangeInterfaceLanguage("FR");
    QCOMPARE(shown(), QStringList({"Recherche", "Feuille", "Recherche", "Feuille", "Feuille"}));
    QCOMPARE(QCoreApplication::translate("QAbstractFileIconProvider", "Folder"), "Dossier");  // by Qt
    // "Feuille" is no key text of the source, so the way back works only if the original text was
    // remembered.
    ChangeInterfaceLanguage("DE");
    QCOMPARE(shown(), german);
}

void TFormTest::LeavesTextsOfTheProgramAlone()
{
    const TTwoTexts texts;
    QWidget window;
    auto* label = new QLabel("!!Blatt", &window);
    auto* edit = new QLineEdit("!!Blatt", &window);
    TranslateComponent(&window);
    // From here on the text belongs to the program, and a change of language must not bring
    // "Blatt" back.
    label->setText("Blatt 3 von 5");
    ChangeInterfaceLanguage("FR");
    TranslateComponent(&window);
    QCOMPARE(label->text(), "Blatt 3 von 5");
    // What stands in an edit is input, so even the mark is left as it is.
    QCOMPARE(edit->text(), "!!Blatt");

    // A newly marked text puts the label under translation again.
    label->setText("!!Suche");
    TranslateComponent(&window);
    QCOMPARE(label->text(), "Recherche");
    // Once forgotten, "Recherche" is just a text without a mark, and the change to German leaves
    // it alone.
    ForgetTranslations(&window);
    SetCurrentLanguage("DE");
    TranslateComponent(&window);
    QCOMPARE(label->text(), "Recherche");
}

// As a menu bar does for menus that have no room any more.
void TFormTest::TranslatesComponentsThatMakeOthers()
{
    // Adds siblings in the middle of the translation, as soon as a dynamic property is set on it.
    // The window has 2 children then and 102 afterwards, so the limit of 100 stops a second round.
    // A walk over the live list of children would be upset by this.
    struct TLabel : QLabel
    {
        using QLabel::QLabel;
        bool event(QEvent* event) override
        {
            if (event->type() == QEvent::DynamicPropertyChange && parent()->children().size() < 100)
                for (int i = 0; i < 100; ++i)
                    new QObject(parent());
            return QLabel::event(event);
        }
    };
    const TTwoTexts texts;
    QWidget window;
    new TLabel("!!Suche", &window);
    // Stands behind the label that makes the others, so it is translated only if the walk gets
    // past that one.
    auto* last = new QLabel("!!Blatt", &window);
    SetCurrentLanguage("FR");
    TranslateComponent(&window);
    QCOMPARE(last->text(), "Feuille");
    SetCurrentLanguage("DE");
}

ORVANE_TEST(TFormTest)
#include "form_test.moc"
