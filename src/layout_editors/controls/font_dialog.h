// TNqFontDialog: lets the user choose a font and its colour.
#pragma once

#include "configuration/key_tree.h"
#include "interface/forms/form.h"

#include <QFontDialog>
#include <functional>

class QPushButton;
class TColorButton;

QFont ToQFont(const TConfigFont& font);

class TNqFontDialog : public TNqForm
{
    Q_OBJECT

public:
    explicit TNqFontDialog(TNqForm* owner = nullptr);

    int MinFontSize = 0;
    int MaxFontSize = 0;            // below the smallest, there is no limit
    std::function<void()> OnApply;  // with a button that takes the font over, and calls this

    const TConfigFont& GetFont() const { return m_font; }
    void SetFont(const TConfigFont& font);
    void SetOptions(QFontDialog::FontDialogOptions options);  // which fonts are offered

    bool Execute();  // true when the user has confirmed
    void Apply();

protected:
    void closeEvent(QCloseEvent* event) override;

private:
    class TChooser;

    void TakeChosen();

    TConfigFont m_font;
    QFont m_shown;  // what the chooser makes of it
    TChooser* m_chooser;
    TColorButton* m_color;
    QPushButton* m_apply;
    bool m_isColorChosen = false;
};
