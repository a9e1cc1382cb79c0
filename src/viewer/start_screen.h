// TArvStartBild: the picture that greets the user while a catalogue opens.
#pragma once

#include "frame/picture_form.h"

class TArvStartBild : public TPictureForm
{
    Q_OBJECT

public:
    explicit TArvStartBild(TArvForm* owner);

    bool Ready() const { return m_isReady; }
    void SetReady();        // ends the waiting, as a click, Enter and the end of the time do
    bool WaitUntilReady();  // lets messages through; false when it was closed instead

protected:
    void RefreshTexts() override;
    bool event(QEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void mousePressEvent(QMouseEvent*) override { SetReady(); }

private:
    void AddBottomLine();
    void StartAnimation();

    QLabel* m_hint = nullptr;  // a catalogue's own picture has none
    QEventLoop m_waiting;
    bool m_isReady = false;
    bool m_isClosed = false;
};
