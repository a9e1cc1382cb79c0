// TMessageText: a text to be read, selected and copied. It is as large as the text; a long one wraps and
// scrolls.
#pragma once

#include <QTextEdit>

class TMessageText : public QTextEdit
{
    Q_OBJECT

public:
    TMessageText();

    void SetMessage(const QString& text);  // its first line or sentence is the headline, unless that is long

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return sizeHint(); }
};
