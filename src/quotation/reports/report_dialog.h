// TFormShowReport: prints a list of the baskets, quotes and orders that pass a filter.
#pragma once

#include "frame/arv_form.h"
#include "quotation/reports/order_report.h"

class QCheckBox;
class QComboBox;
class QGridLayout;
class QLineEdit;
class TFormAddressSelect;
class TNqDateEdit;
class TNqProgressBar;

void ShowQuoteReportDialog(TArvForm& owner);

// The dialog begins with the filter that was used last.
class TFormShowReport : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormShowReport(TArvForm& owner);

protected:
    void closeEvent(QCloseEvent* event) override;  // stays open when the filter finds nothing

private:
    QCheckBox* AddPart(QGridLayout& rows, const QString& name, const QString& caption,
                       const QList<QWidget*>& fields);
    void ShowFilter(const TReportFilter& filter);
    TReportFilter Filter() const;
    TArvRecords CollectOrders(const TReportFilter& filter);
    QString DescribeFilter() const;
    void PrintReport(const TArvRecords& orders);

    QCheckBox* m_period;
    TNqDateEdit* m_from;
    TNqDateEdit* m_to;
    QCheckBox* m_customerPart;
    TFormAddressSelect* m_customer;
    QCheckBox* m_statePart;
    QComboBox* m_state;
    QCheckBox* m_creatorPart;
    QLineEdit* m_creator;
    TNqProgressBar* m_progress;
};
