/*
 * Makes the layout and the read-only fields that pages are put together from, with sizes passed
 * through Scaled. The fields refuse typing, but their text can still be selected and copied.
 */
#include "quotation/page_building.h"

#include "foundation/text/dates.h"
#include "interface/forms/form_building.h"
#include "interface/style/looks.h"

#include <QDateTimeEdit>
#include <QFormLayout>
#include <QLineEdit>

// The new layout is installed on the page, which then owns it, so the page must not have one yet.
QFormLayout* MakeSettingsRows(QWidget& page)
{
    auto* rows = new QFormLayout(&page);
    rows->setContentsMargins(0, Scaled(8), 0, 0);
    rows->setHorizontalSpacing(Scaled(16));
    rows->setVerticalSpacing(Scaled(8));
    return rows;
}

QLineEdit* AddSum(QFormLayout& rows, const QString& caption, const QString& name)
{
    auto* edit = Named(name, new QLineEdit);
    edit->setReadOnly(true);
    edit->setAlignment(Qt::AlignRight);
    edit->setFixedWidth(Scaled(160));
    rows.addRow(caption, edit);
    return edit;
}

// The edit has no parent yet: the caller must put it into a layout or under a widget.
QDateTimeEdit* MakeShownTime(const QString& name)
{
    auto* edit = Named(name, new QDateTimeEdit);
    edit->setReadOnly(true);
    edit->setFocusPolicy(Qt::ClickFocus);
    edit->setButtonSymbols(QAbstractSpinBox::NoButtons);
    edit->setDisplayFormat(LocalDateTimeFormat(QLocale()));
    return edit;
}
