// TNqFontDialog: lets the user choose a font and its colour.
#pragma once

#include "configuration/key_tree.h"
#include "interface/forms/form.h"

#include <QFontDialog>
#include <functional>

class QPushButton;
class TColorButton;
class TDialogLayout;

QFont ToQFont(const TConfigFont& font);

class TNqFontDialog : public TNqForm
{
    Q_OBJECT

public:
    explicit TNqFontDialog(TNqForm* owner = nullptr);

    int MinFontSize = 0;
    int MaxFontSize = 0;  // below the smallest, there is no limit

    const TConfigFont& GetFont() const { return m_font; }
    void SetFont(const TConfigFont& font);
    void SetOptions(QFontDialog::FontDialogOptions options);  // which fonts are offered
    void SetApply(const std::function<void()>& apply);        // with a button that takes the font over

    bool Execute();  // true when the user has confirmed

protected:
    void closeEvent(QCloseEvent* event) override;

private:
    class TChooser;

    void TakeChosen();

    TConfigFont m_font;
    QFont m_shown;  // what the chooser makes of it
    TDialogLayout* m_layout;
    TChooser* m_chooser;
    TColorButton* m_color;
    bool m_isColorChosen = false;
};
