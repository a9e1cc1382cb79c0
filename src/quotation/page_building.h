// What the pages of the wizards and of the settings are built of.
#pragma once

#include <QString>

class QDateTimeEdit;
class QFormLayout;
class QLineEdit;
class QWidget;

QFormLayout* MakeSettingsRows(QWidget& page);
QLineEdit* AddSum(QFormLayout& rows, const QString& caption, const QString& name);  // which is only shown
QDateTimeEdit* MakeShownTime(const QString& name);  // nobody types there, so Tab passes by
