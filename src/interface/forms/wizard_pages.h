// TWizardPages: the pages of a wizard below their title, and the ways back and on. It fills the form.
#pragma once

#include <QStringList>
#include <QWidget>

class QBoxLayout;
class QPushButton;
class QStackedWidget;
class THeading;
class TNqForm;

QWidget* MakeSectionCaption(const QString& text);  // above some of a page's fields, with space before it

class TWizardPages : public QWidget
{
    Q_OBJECT

public:
    explicit TWizardPages(TNqForm& form);

    void AddPage(const QString& name, const QString& caption, QWidget* page);  // a "!!" text
    int Count() const { return int(m_captions.size()); }
    int CurrentPage() const;
    void ShowPage(int index);
    QStackedWidget& Pages() const { return *m_pages; }

    // Behind the others. It ends the wizard, and is the main step where no way leads on.
    void SetLastStep(QPushButton& button);
    QPushButton& BackButton() const { return *m_back; }
    QPushButton& NextButton() const { return *m_next; }
    void SetWays(bool leadsBack, bool leadsOn);
    // For a page that has just got something to tell: the click that is on its way on, or to the last step,
    // is dropped.
    void HoldStep();

signals:
    void BackClicked();
    void NextClicked();
    void PageShown();

protected:
    void showEvent(QShowEvent* event) override;
    bool eventFilter(QObject* button, QEvent* event) override;

private:
    void FocusPage();

    THeading* m_title;
    QStackedWidget* m_pages;
    QStringList m_captions;
    QBoxLayout* m_buttons;
    QPushButton* m_back;
    QPushButton* m_next;
    QPushButton* m_last = nullptr;
    bool m_isHeld = false;
};
