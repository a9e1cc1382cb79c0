/*
 * Plays random years of ordering against the real order page and checks the page after each step
 * against a model kept beside it. Each step of TBuyer changes the catalogue tables or works the
 * page, and makes the same change to the expected parts and lines. FindFault then compares the
 * page's list with the expected one, and every list left behind with the snapshot taken when it
 * was left. Answers to windows are scripted before the click that opens them, so the model must
 * know beforehand which questions will come. All choices come from one seeded generator, so a seed
 * that failed can be played again.
 */
#include "database/katalog_rows.h"
#include "foundation/system/user_name.h"
#include "orders/order_file.h"
#include "support/test_runner.h"
#include "test_orders.h"

#include <QButtonGroup>
#include <QRandomGenerator>

namespace {

// What the catalogue says of a part now, whereas TOrdered holds what a line of the list was agreed
// with. The default price matches the one the constructor of TBuyer stores.
struct TPart
{
    QString price = "1.00";
    QString orderNumber = {};
    QString version = "A";
    bool isBlocked = false;
};

struct TOrdered
{
    int quantity = 0;
    QString price = {};
    QString orderNumber = {};
    QString version = {};

    // Compares all four fields, prices as text. FindFault relies on it for whole lists, Export to
    // find the lines that the catalogue has overtaken.
    bool operator==(const TOrdered&) const = default;
};

using TLines = QMap<QString, TOrdered>;  // by part

// Somebody who orders from one list for years, while the catalogue gets new prices, order numbers and
// editions.
class TBuyer
{
public:
    explicit TBuyer(quint32 seed) : m_random(seed)
    {
        SetOrderFields(m_orders.config, {{.key = nameKey}, {.key = orderNumberKey}, {.key = priceKey}});
        for (const QString& number : QStringList{"P1", "P2", "P3", "P4"}) {
            m_orders.AddMaterial(number, "Teil " + number, {});
            m_orders.AddPrice(number, "1.00");
            m_orders.AddPart("PUMP", number);
            m_parts[number].orderNumber = number;
        }
        // The base constructor has already built a page, before the fields and parts above
        // existed, so it is built again.
        m_orders.Restart();
    }

    void DoSomething()
    {
        // Draws 0 to 12. Adding has two numbers and exporting has 11 and 12 through the default,
        // so both come twice as often as any other step.
        switch (m_random.bounded(13)) {
        case 0:
            return ChangePrice();
        case 1:
            return ChangeOrderNumber();
        case 2:
            return Block();
        case 3:
            return Renumber();
        case 4:
            return LetAYearPass();
        case 5:
            return Restart();
        case 6:
            return ChangeQuantity();
        case 7:
            return DeleteLine();
        case 8:
        case 9:
            return Add();
        case 10:
            return RaiseVersion();
        default:
            return Export();
        }
    }

    // Returns an empty text while all is well, otherwise the steps so far and the fault. A fault
    // noted by Export is kept, because the lists are compared only while none is known.
    QString FindFault()
    {
        if (m_fault.isEmpty() && LinesOf(m_orders.page->Order()) != m_lines)
            m_fault = "the list has " + Describe(LinesOf(m_orders.page->Order())) + " instead of " +
                      Describe(m_lines);
        for (const TOrderList& former : m_former)
            if (Read(former.id) != former)
                m_fault = "the former list " + former.id + " has changed";
        return m_fault.isEmpty() ? QString() : m_steps.join(", ") + ": " + m_fault;
    }

private:
    static TLines LinesOf(const TOrderList& order)
    {
        // Keyed by part, so the order of the lines does not matter. The model likewise has one
        // line per part, whose quantity grows.
        TLines lines;
        for (const TOrderLine& line : order.lines)
            lines[line.Material().number] = {int(line.Quantity()), line.values.Get(priceKey),
                                             line.values.Get(orderNumberKey), line.Material().version};
        return lines;
    }

    // Gives for example "2 × P1 (P1-0 A) at 3.00": quantity, part, order number, version and
    // price.
    static QString Describe(const TLines& lines)
    {
        QStringList texts;
        for (const auto& [part, line] : lines.asKeyValueRange())
            texts += QString("%1 × %2 (%3 %4) at %5")
                         .arg(line.quantity)
                         .arg(part, line.orderNumber, line.version, line.price);
        return texts.join(" + ");
    }

    TOrderList Read(const QString& id)
    {
        // Reads from the store and not from the page, so that former lists can be checked after
        // the page has moved on. A list that is not found becomes an empty one.
        return TOrderStore(m_orders.dbs, GetCurrentUserName()).Read(id).value_or(TOrderList());
    }

    // What went out stays as it is.
    void LeaveList()
    {
        // Must run before the click that makes the page begin another list, as the page's order
        // still has the old id here. The expected lines stay; a caller whose new list starts empty
        // clears them itself.
        m_former += Read(m_orders.page->Order().id);
        m_isSent = m_hasChanged = false;
    }

    // Sent, and a year has passed since. A list that never went out does not become old, however
    // many years pass.
    bool IsOld() const { return m_isSent && !m_isFresh; }

    void AnswerBeforeChange()
    {
        // Expects the question only for an old list, and only until it has been answered once,
        // here or in Add. Restart and StoreSent clear both flags, after which the page is expected
        // to ask again.
        if (!IsOld() || m_isContinued || m_isCorrected)
            return;
        m_isCorrected = m_random.bounded(2);
        m_steps += m_isCorrected ? QString("in the old list") : QString("in a new list");
        // No corrects the old list, Yes carries its lines into a new one. That is why m_lines is
        // kept here, while a new list begun in Add starts empty.
        m_orders.windows.Press(m_isCorrected ? ModalNo : ModalYes);
        if (!m_isCorrected)
            LeaveList();
    }

    QString AnyPart() { return m_parts.keys()[m_random.bounded(int(m_parts.size()))]; }

    // Read afresh each time, because Renumber moves the parts and RaiseVersion changes their
    // versions.
    TArvRecord RowOf(const QString& part)
    {
        return m_orders.dbs.ReadRecords(KATALOG, {{KATALOG::K_MATNR, part}}).GetRecord(0);
    }

    // Leaves m_lines alone, as do the other catalogue changes: FindFault thereby checks that a new
    // price does not creep into the list. The price is 1.00 to 3.00 and may be the same as before.
    void ChangePrice()
    {
        const QString part = AnyPart();
        m_parts[part].price = QString::number(m_random.bounded(1, 4)) + ".00";
        m_orders.dbs.UpdateRecord(PREISE, {{PREISE::P_MATNR, part}},
                                  MakeRecord({{PREISE::P_PREIS, m_parts[part].price}}));
        m_steps += part + " costs " + m_parts[part].price;
    }

    void ChangeOrderNumber()
    {
        const QString part = AnyPart();
        m_parts[part].orderNumber = part + '-' + QString::number(m_random.bounded(3));
        m_orders.dbs.UpdateRecord(MAT, {{MAT::M_MATNR, part}},
                                  MakeRecord({{MAT::M_BESTNR, m_parts[part].orderNumber}}));
        m_steps += part + " is " + m_parts[part].orderNumber;
    }

    void Block()
    {
        const QString part = AnyPart();
        bool& isBlocked = m_parts[part].isBlocked;
        isBlocked = !isBlocked;
        m_orders.dbs.UpdateRecord(MAT, {{MAT::M_MATNR, part}},
                                  MakeRecord({{MAT::M_BESTFLAG, isBlocked ? "0" : "1"}}));
        m_steps += (isBlocked ? "block " : "allow ") + part;
    }

    // The next edition has the part in its next version alone.
    void RaiseVersion()
    {
        const QString part = AnyPart();
        // The next letter, so "A" becomes "B".
        const QString version = QChar(RowOf(part).GetValue(KATALOG::K_MVER)[0].unicode() + 1);
        // The three tables change together, and by part number alone, so that no row of the old
        // version remains.
        m_orders.dbs.UpdateRecord(MAT, {{MAT::M_MATNR, part}}, MakeRecord({{MAT::M_VER, version}}));
        m_orders.dbs.UpdateRecord(KATALOG, {{KATALOG::K_MATNR, part}},
                                  MakeRecord({{KATALOG::K_MVER, version}}));
        m_orders.dbs.UpdateRecord(PREISE, {{PREISE::P_MATNR, part}}, MakeRecord({{PREISE::P_MVER, version}}));
        m_parts[part].version = version;
        m_steps += part + " has version " + version;
    }

    // The next edition has the same parts at other places of the assembly.
    void Renumber()
    {
        TArvRecords rows;
        for (const QString& part : m_parts.keys())
            rows.Add(RowOf(part));
        QStringList places;
        // All rows are taken out before the first goes back in, so two parts never hold the same
        // place in between.
        for (const TArvRecord& row : rows) {
            places += row.GetValue(KATALOG::K_LFDNR);
            m_orders.dbs.DeleteRecords(KATALOG, {{KATALOG::K_MATNR, row.GetValue(KATALOG::K_MATNR)}});
        }
        std::shuffle(places.begin(), places.end(), m_random);
        for (int i = 0; i < rows.Count(); ++i) {
            TArvRecord row = rows.GetRecord(i);
            row.SetValue(KATALOG::K_LFDNR, places[i]);
            m_orders.dbs.InsertRecord(KATALOG, row);
        }
        m_steps += "renumber " + places.join(u' ');
    }

    // Only a sent list is dated back. Its changed state survives, since StoreSent writes it again
    // from m_hasChanged.
    void LetAYearPass()
    {
        m_steps += "a year";
        if (m_isSent)
            StoreSent(QDateTime::currentDateTime().addYears(-1));
        m_isFresh = false;
    }

    void StoreSent(const QDateTime& time)
    {
        // Writes the times straight into the list's header and has the page read them. The changed
        // field gets the same time if the list was changed after it went out, otherwise it is
        // emptied.
        const QString sent = FormatSent(time, false);
        m_orders.dbs.UpdateRecord(
            BEST_H, {{BEST_H::B_SATZID, m_orders.page->Order().id}},
            MakeRecord({{SentField(), sent}, {ChangedField(), m_hasChanged ? sent : QString()}}));
        m_orders.page->ReadBasketAgain();
        m_isContinued = m_isCorrected = false;
    }

    void Restart()
    {
        m_orders.Restart();
        m_isContinued = m_isCorrected = false;
        m_steps += "restart";
    }

    void Add()
    {
        const QString part = AnyPart();
        if (m_parts[part].isBlocked)
            return;
        m_steps += "add " + part;
        // Adding to any sent list raises the question, even to a fresh one, unless it was already
        // continued. One time in three the answer begins a new, empty list.
        if (m_isSent && !m_isContinued) {
            const bool beginsAnew = m_random.bounded(3) == 0;
            m_orders.windows.Press(beginsAnew ? ModalYes : ModalNo);
            m_isContinued = !beginsAnew;
            if (beginsAnew) {
                m_steps += "to a new list";
                m_lines.clear();
                LeaveList();
            }
        }
        m_orders.Add({{"PUMP", "A"}, RowOf(part).GetValue(KATALOG::K_LFDNR)});
        TOrdered& line = m_lines[part];
        // A new line takes today's order number, an existing one keeps its own, while version and
        // price follow the catalogue. If P1 was ordered at 1.00 and is now P1-2 at 3.00, adding it
        // again gives 2 × P1 (P1 A) at 3.00.
        if (line.quantity == 0)
            line.orderNumber = m_parts[part].orderNumber;
        ++line.quantity;
        line.version = m_parts[part].version;
        line.price = m_parts[part].price;
        m_hasChanged = m_isSent;
    }

    // Leaves the part in m_selected for the caller. Returns false on an empty list, where there is
    // nothing to change or delete.
    bool SelectAny()
    {
        const QList<TOrderLine>& lines = m_orders.page->Order().lines;
        if (lines.isEmpty())
            return false;
        const int row = m_random.bounded(int(lines.size()));
        m_selected = lines[row].Material().number;
        m_orders.Grid().SelectRow(row);
        QCoreApplication::processEvents();  // the buttons follow
        return true;
    }

    void ChangeQuantity()
    {
        if (!SelectAny())
            return;
        const int quantity = m_random.bounded(1, 9);
        m_steps += QString("%1 × %2").arg(quantity).arg(m_selected);
        // The question about an old list comes before the quantity dialog, so its answer is
        // scripted first.
        AnswerBeforeChange();
        m_orders.windows.Answer([&](QWidget& dialog) {
            Type(dialog, "edtQuantity", QString::number(quantity));
            Confirm(dialog);
        });
        Click(*m_orders.page, "btnEditItem");
        // Compared before the new quantity is stored. Entering 3 where 3 stood is no change, and
        // the list still goes out as a copy afterwards.
        m_hasChanged = m_hasChanged || (m_isSent && m_lines[m_selected].quantity != quantity);
        m_lines[m_selected].quantity = quantity;
    }

    void DeleteLine()
    {
        if (!SelectAny())
            return;
        m_steps += "delete " + m_selected;
        AnswerBeforeChange();
        Click(*m_orders.page, "btnDeleteItem");
        m_lines.remove(m_selected);
        m_isSent = m_isSent && !m_lines.isEmpty();  // an empty list is like a new one
        m_hasChanged = m_isSent;
    }

    void Export()
    {
        if (m_lines.isEmpty())
            return;
        // The list as it would be with today's catalogue, quantities kept. The parts in told are
        // those the page must name: they differ from the catalogue or are blocked.
        TLines renewed = m_lines;
        QStringList told;
        for (const auto& [part, line] : m_lines.asKeyValueRange()) {
            renewed[part].price = m_parts[part].price;
            renewed[part].orderNumber = m_parts[part].orderNumber;
            renewed[part].version = m_parts[part].version;
            if (renewed[part] != line || m_parts[part].isBlocked)
                told += part;
        }
        // A sent list without changes goes out again as a copy, unasked. For an old one the page
        // asks, and Yes makes a new list of the same lines, whether it was changed or not.
        bool isCopy = m_isSent && !m_hasChanged;
        if (IsOld()) {
            isCopy = m_random.bounded(2);
            m_steps += isCopy ? QString("as a copy") : QString("once more");
            m_orders.windows.Press(isCopy ? ModalNo : ModalYes);
            if (!isCopy)
                LeaveList();
        }
        // A copy repeats what was agreed, so differences from the catalogue are not asked about.
        const bool isAsked = !told.isEmpty() && !isCopy;
        int answer = ModalYes;
        if (isAsked) {
            // If parts are only blocked and nothing differs, the choice is between Yes and No, and
            // No then stops the export. With differences, Yes renews the lines, No sends them as
            // they are and Cancel stops.
            answer = QList{ModalYes, ModalNo, ModalCancel}[m_random.bounded(renewed != m_lines ? 3 : 2)];
            m_orders.windows.Answer([this, answer](QWidget& question) {
                const auto& buttons = ControlOf<QButtonGroup>(question);
                if (!buttons.button(answer))
                    m_fault = "an answer is missing";
                // Falls back to No if the expected button is missing, so that the question still
                // closes and the fault can be reported.
                buttons.button(buttons.button(answer) ? answer : ModalNo)->click();
            });
        }
        const auto isBlocked = [this](const QString& part) { return m_parts[part].isBlocked; };
        if (isAsked && answer == ModalYes && renewed != m_lines && std::ranges::any_of(told, isBlocked))
            m_orders.windows.Press(ModalYes);  // those are asked about once more
        const bool goesOut = answer == ModalYes || (answer == ModalNo && renewed != m_lines);
        m_steps += QString("export (%1)").arg(!isAsked ? "unasked" : QString::number(answer));
        const QString file = m_orders.folder.filePath("order.xml");
        // A file from an earlier export must not be mistaken for this one's.
        QFile::remove(file);
        if (goesOut)
            m_orders.windows.Choose(file);
        // Discards the texts of earlier windows, so that those taken after the click belong to
        // this export alone.
        m_orders.windows.TakeTexts();
        Click(*m_orders.page, "btnExport");

        const QString question = m_orders.windows.TakeTexts().join(u' ');
        if (!m_fault.isEmpty())
            m_fault += ": " + question;
        // Checks both ways: each expected part is named and no other is. This works by plain
        // search because none of the names P1 to P4 is the beginning of another.
        for (const QString& part : m_parts.keys())
            if (question.contains("Teil " + part) != (isAsked && told.contains(part)))
                m_fault = "asked: " + question;
        if (!goesOut)
            return;
        if (isAsked && answer == ModalYes)
            m_lines = renewed;
        if (const TLines exported = LinesOf(ReadOrderFile(file)); exported != m_lines)
            m_fault = "the file has " + Describe(exported) + " instead of " + Describe(m_lines);
        // A copy leaves the state of the list as it was, including the time it was sent.
        if (isCopy)
            return;
        m_isSent = m_isFresh = true;
        // Cleared before StoreSent, which reads it to decide whether the changed field is filled.
        m_hasChanged = false;
        StoreSent(QDateTime::currentDateTime().addSecs(-60 - ++m_exports));  // no two in one second
    }

    QRandomGenerator m_random;
    TTestOrders m_orders;
    QMap<QString, TPart> m_parts;
    // The lines the page should show now.
    TLines m_lines;
    QString m_selected;
    QStringList m_steps;
    QString m_fault;
    int m_exports = 0;
    bool m_isSent = false;
    bool m_isFresh = false;  // it went out a few days ago
    // Changed after it went out, so true only while m_isSent is.
    bool m_hasChanged = false;
    bool m_isContinued = false;
    bool m_isCorrected = false;
    // Snapshots of the lists left behind. None is ever removed, so each is compared again after
    // every later step.
    QList<TOrderList> m_former;
};

}  // namespace

class TOrderYearTest : public QObject
{
    Q_OBJECT

private slots:
    // ORVANE_SEEDS=100 tries other and more steps than each run of the tests.
    void AListGoesOutAsItWasAgreed()
    {
        // An unset variable counts as 0, so at least four seeds are played.
        const int seeds = std::max(qEnvironmentVariableIntValue("ORVANE_SEEDS"), 4);
        for (int seed = 0; seed < seeds; ++seed) {
            TBuyer buyer(seed);
            for (int step = 0; step < 30; ++step) {
                buyer.DoSomething();
                // Checked after every single step, so the last step in the message is the one that
                // brought the fault to light.
                const QString fault = buyer.FindFault();
                QVERIFY2(fault.isEmpty(), qPrintable(QString("seed %1: ").arg(seed) + fault));
            }
        }
    }
};

ORVANE_TEST(TOrderYearTest)
#include "order_year_test.moc"
