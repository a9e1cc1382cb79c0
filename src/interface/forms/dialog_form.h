// TDialogForm: what the small dialogs of the system have in common: a picture beside a text, fields, buttons.
#pragma once

#include "interface/forms/form.h"

class QBoxLayout;
class QLabel;
class QPushButton;
class TDialogLayout;
class TMessageText;

class TDialogForm : public TNqForm
{
    Q_OBJECT

public:
    explicit TDialogForm(const QString& caption);

    // Texts may be "!!" texts.
    void SetText(const QString& text, bool isHtml = false);
    QString Text() const;

protected:
    void
    SetPicture(const QIcon& picture);  // makes it a message: its text has a headline in place of the caption
    QBoxLayout* Fields() { return m_fields; }                    // between the text and the buttons
    QPushButton* AddButton(const QString& caption, int result);  // ends the dialog with the result
    void SetMainStep(QPushButton& button);                       // the default one, at the right
    void AddOkAndCancel();

    void RefreshTexts() override;
    void keyPressEvent(QKeyEvent* event) override;  // copies the text, also when it has no focus

private:
    TDialogLayout* m_layout;
    QLabel* m_picture;
    TMessageText* m_text;
    QString m_textKey;
    bool m_isHtml = false;
    bool m_isMessage = false;
    QBoxLayout* m_fields;
};
