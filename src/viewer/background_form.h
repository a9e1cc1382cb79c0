// TFormBackground: fills the main window while no page does.
#pragma once

#include "frame/arv_form.h"

class TEmptyNotice;

QString ReadCatalogueName(const TArvConfig& config);  // empty without one, and between two projects

class TFormBackground : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormBackground(TArvForm* owner);

    void SetLoading(bool isLoading);  // false: the catalogue is open, but has no page to show

protected:
    void RefreshTexts() override;
    void paintEvent(QPaintEvent* event) override;

private:
    TEmptyNotice* m_notice;  // gives way to the catalogue's own picture
    QPixmap m_picture;
    bool m_isLoading = true;
};
