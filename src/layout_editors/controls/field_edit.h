// A database field that the user types, or picks with the button beside it.
#pragma once

#include "interface/forms/form_building.h"
#include "interface/style/looks.h"

#include <QLineEdit>
#include <QPushButton>

inline QWidget* MakeFieldEdit(QLineEdit* field, QPushButton* picker)
{
    auto* area = new QWidget;
    auto* row = MakeTightLayout<QHBoxLayout>(area, Scaled(8));
    row->addWidget(field, 1);
    row->addWidget(picker);
    picker->setToolTip("!!Wählen Sie das gewünschte Feld aus");
    return area;
}
