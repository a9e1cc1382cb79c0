/*
 * Lets the user choose conditions and prints the orders that meet them. The controls are filled
 * from the saved filter when the dialog opens, and Filter reads them back. The work is done in
 * closeEvent after OK: the filter is saved, the order table is searched, and the rows found go to
 * MakeOrderReport and the printer. The window is still open during the search, so it can show the
 * progress and can refuse to close when nothing was found.
 */
#include "quotation/reports/report_dialog.h"

#include "database/catalogue_database.h"
#include "foundation/text/dates.h"
#include "foundation/text/translation.h"
#include "interface/edits/date_edit.h"
#include "interface/forms/control_tools.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/progress.h"
#include "interface/forms/waiting.h"
#include "interface/style/looks.h"
#include "printing/simple_printer.h"
#include "quotation/addresses/address_select.h"
#include "quotation/quotation_keys.h"
#include "quotation/records/quotation_tables.h"
#include "sql/block_reader.h"

#include <QCheckBox>
#include <QCloseEvent>
#include <QComboBox>
#include <QGridLayout>
#include <QLineEdit>

void ShowQuoteReportDialog(TArvForm& owner) { TFormShowReport(owner).ShowModal(); }

TFormShowReport::TFormShowReport(TArvForm& owner)
    : TArvForm(&owner),
      m_from(Named("edtDateFrom", new TNqDateEdit)),
      m_to(Named("edtDateBis", new TNqDateEdit)),
      m_customer(new TFormAddressSelect(*this, TAddressChoice::UserOnly, TUserType::Customer)),
      m_state(Named("cbxStatus", new QComboBox)),
      m_creator(Named("edtUser", new QLineEdit)),
      m_progress(Named("stbMain", new TNqProgressBar))
{
    HelpContext = quotationHelpContext;
    // The index of an entry is cast to TReportState and back, so the entries must keep the
    // sequence of that enum.
    m_state->addItems({"!!Warenkorb angelegt", "!!Angebot abgeschossen", "!!Bestellung abgeschlossen"});

    auto* layout = new TDialogLayout(*this, "!!Bericht über Angebote/Bestellungen");
    auto* rows = MakeTightLayout<QGridLayout>(nullptr, Scaled(8));
    rows->setHorizontalSpacing(Scaled(16));
    rows->setColumnStretch(1, 1);
    layout->Fields().addLayout(rows);
    m_customerPart = AddPart(*rows, "gbxCustomer", "!!Kunde", {m_customer});
    m_period =
        AddPart(*rows, "gbxTime", "!!Zeitraum", {new QLabel("!!Von"), m_from, new QLabel("!!bis"), m_to});
    m_statePart = AddPart(*rows, "gbxStatus", "!!Status", {m_state});
    m_creatorPart = AddPart(*rows, "gbxCreateUser", "!!Angelegt von", {m_creator});
    layout->Fields().addWidget(m_progress);
    layout->Fields().addStrut(Scaled(520));
    layout->AddOkAndCancel();
    // The hidden bar keeps its place, so that the dialog doesn't change its layout when the search
    // shows it.
    QSizePolicy policy = m_progress->sizePolicy();
    policy.setRetainSizeWhenHidden(true);
    m_progress->setSizePolicy(policy);
    m_progress->hide();
    // This comes last, as it sets the check boxes that AddPart has just made.
    ShowFilter(TReportFilter::Load(GetConfig()));
}

// A condition counts while it is ticked.
QCheckBox* TFormShowReport::AddPart(QGridLayout& rows, const QString& name, const QString& caption,
                                    const QList<QWidget*>& fields)
{
    auto* part = Named(name, new QCheckBox(caption));
    auto* place = new QWidget;
    auto* row = MakeTightLayout<QHBoxLayout>(place, Scaled(8));
    // Labels keep their natural width, and the fields share the rest of the row.
    for (QWidget* field : fields)
        row->addWidget(field, qobject_cast<QLabel*>(field) ? 0 : 1);
    // The box starts unticked, and toggled is only emitted on a change. Without this line the
    // fields of a condition that stays off would remain enabled.
    place->setEnabled(false);
    connect(part, &QCheckBox::toggled, place, &QWidget::setEnabled);
    // Read once before anything is added, so that the box and its fields land in the same new row.
    const int position = rows.rowCount();
    rows.addWidget(part, position, 0);
    rows.addWidget(place, position, 1);
    return part;
}

void TFormShowReport::ShowFilter(const TReportFilter& filter)
{
    m_period->setChecked(filter.hasPeriod);
    m_from->setDate(filter.from);
    m_to->setDate(filter.to);
    m_customerPart->setChecked(filter.hasCustomer);
    m_customer->SelectUserById(filter.customer);
    m_statePart->setChecked(filter.hasState);
    // Index -1 leaves the box without a choice, and Filter turns it back into nullopt.
    m_state->setCurrentIndex(filter.state ? int(*filter.state) : -1);
    m_creatorPart->setChecked(filter.hasCreator);
    m_creator->setText(filter.creator);
}

TReportFilter TFormShowReport::Filter() const
{
    const int state = m_state->currentIndex();
    return {.hasPeriod = m_period->isChecked(),
            .from = m_from->date(),
            .to = m_to->date(),
            .hasCustomer = m_customerPart->isChecked(),
            .customer = m_customer->GetSelectedUserId(),
            .hasState = m_statePart->isChecked(),
            .state = state < 0 ? std::nullopt : std::optional(TReportState(state)),
            .hasCreator = m_creatorPart->isChecked(),
            .creator = m_creator->text()};
}

void TFormShowReport::closeEvent(QCloseEvent* event)
{
    // Any other result goes straight to the base class, and the saved filter stays as it was.
    if (ModalResult() == ModalOk) {
        const TReportFilter filter = Filter();
        // Saved before the search, so the conditions are kept even when they find nothing.
        filter.Save(GetConfig());
        const TArvRecords orders = CollectOrders(filter);
        if (orders.Count() == 0) {
            ShowErrorMessage("!!Der gewählte Filter liefert keine Datensätze");
            // The ignored event keeps the dialog open with its entries, so that the user can
            // change the filter and try again.
            event->ignore();
            return;
        }
        PrintReport(orders);
    }
    TArvForm::closeEvent(event);
}

TArvRecords TFormShowReport::CollectOrders(const TReportFilter& filter)
{
    constexpr int rowsInStep = 500;
    TArvRecords orders;
    TArvDbsBlockReader reader;
    // A table that can't be opened gives an empty list, which closeEvent reports like a filter
    // without results.
    if (!reader.Open(GetQuotationDbs(), ORDERTAB))
        return orders;
    m_progress->SetMax(GetQuotationDbs().GetTableRecordCount(ORDERTAB));
    m_progress->show();
    int position = 0;
    for (TArvRecord order; reader.ReadNext(order); ++position) {
        if (filter.Matches(order))
            orders.Add(order);
        // The bar moves at rows 0, 500, 1000 and so on. Repainting for each row would slow down
        // the search.
        if (position % rowsInStep == 0) {
            m_progress->SetPosition(position);
            UpdateComponentTree(*this);
        }
    }
    m_progress->hide();
    return orders;
}

// The filter in words, such as "Zeitraum von 1.1.2026 bis 31.1.2026; Kunde: Wasserwerk Süd"
QString TFormShowReport::DescribeFilter() const
{
    // Takes the texts as the controls show them, not the values of the filter, so the heading has
    // the customer's name and not his id. Conditions that are off are left out.
    QStringList parts;
    if (m_period->isChecked())
        parts += QStringList{m_period->text(), TranslateText("!!Von"), m_from->text(), TranslateText("!!bis"),
                             m_to->text()}
                     .join(u' ');
    const auto add = [&](const QCheckBox& part, const QString& value) {
        if (part.isChecked())
            parts += part.text() + ": " + value;
    };
    // The combo box is found by its object name inside the address selection. The name here must
    // match the one given there, as findChild returns null for an unknown one.
    add(*m_customerPart, m_customer->findChild<QComboBox*>("cbxCustomer")->currentText());
    add(*m_statePart, m_state->currentText());
    add(*m_creatorPart, m_creator->text());
    return parts.join("; ");
}

void TFormShowReport::PrintReport(const TArvRecords& orders)
{
    TOrderReport report;
    {
        // The cursor object lives only in this block, so the wait cursor covers the making of the
        // report and not the printing.
        const auto waitCursor = CreateWaitCursor();
        report = MakeOrderReport(GetDbs(), GetQuotationDbs(), orders);
    }
    PrintStringTable(GetCaption(), DescribeFilter(), report.table, report.captions, report.headerAlignments,
                     report.cellAlignments, {});
}
