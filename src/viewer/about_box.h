// TProtoAboutBox: tells what program and what catalogue this is.
#pragma once

#include "frame/picture_form.h"

#include <QTimer>

class TProtoAboutBox : public TPictureForm
{
    Q_OBJECT

public:
    explicit TProtoAboutBox(TArvForm* owner);

    void SetTimerEnabled(bool isOn);  // it closes by itself after two seconds
    void ShowLibraryNotices();

protected:
    void RefreshTexts() override;
    void keyPressEvent(QKeyEvent* event) override;
    void mousePressEvent(QMouseEvent*) override { SetModalResult(ModalOk); }

private:
    QWidget* MakeInformation();
    void AddLogo();
    void AddCustomName();

    bool m_hasOwnPicture;
    QWidget* m_information;
    QTimer m_timer;
};
