// TNqPictureEdit: the keys of a picture field as a text, and a button for choosing them by their looks.
#pragma once

#include <QLineEdit>

class TNqPictureEdit : public QLineEdit
{
    Q_OBJECT

public:
    explicit TNqPictureEdit(QWidget* parent = nullptr);

signals:
    void ButtonClicked();  // also by Alt+Down
};
