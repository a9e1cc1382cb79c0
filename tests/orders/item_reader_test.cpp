/*
 * Checks how a typed text is split into a part number and a quantity with the help of a test
 * catalogue. The reader has a method for each place a text can come from: the number's field, the
 * quantity's field, and the field behind a number, where the text may already belong to the next
 * item. Describe turns a result into a short string, so that the cases can be kept as tables of
 * input and expected text.
 */
#include "orders/item_reader.h"

#include "configuration/built_in_tables.h"
#include "database/database_keys.h"
#include "support/test_catalogue.h"
#include "support/test_runner.h"

class TItemReaderTest : public QObject
{
    Q_OBJECT

    // "5 × 4711", behind "?" when that is doubtful, and behind ">" when it is the next item
    static QString Describe(const TTypedItem& item)
    {
        // A quantity of 0 means that none was found and is left out. A result with neither
        // quantity nor number is therefore an empty string, or "? " if it is doubtful.
        const QString quantity =
            item.quantity > 0 ? QString::number(item.quantity, 'f', 0) + " × " : QString();
        return (item.isSure ? QString() : QString("? ")) + (item.isNext ? QString("> ") : QString()) +
               quantity + item.number;
    }

    static void AddParts(TTestCatalogue& catalogue)
    {
        // "250" is a part number that could just as well be a quantity, which makes it doubtful in
        // the quantity's field.
        for (const QString& number : QStringList{"41300070", "4110-0030", "250"}) {
            catalogue.AddMaterial(number, "Deckel rechts", "Cover");
            catalogue.AddPart("PUMP", number);
        }
    }

private slots:
    void ANumberMayHaveItsQuantityAndNameBesideIt()
    {
        TTestCatalogue catalogue;
        AddParts(catalogue);
        catalogue.AddMaterial("4140-0090", "Rad, B-Seite", "Wheel");
        const TItemReader reader(catalogue.dbs, "DE");
        // Known numbers let the rest of the text be judged. In the line with "Deckel M8 x 25" the
        // 4 in front gives way to the 3 behind the number, 25 belongs to a size, and 124,00 is an
        // amount in EUR. "12.00" and "15.10" have no currency: 12 could be a quantity and is taken
        // with doubt, while 15.10 is no whole number.
        const QList<std::pair<QString, QString>> cases = {
            {"4711", "4711"},
            {"3x4711", "3 × 4711"},
            {"4711x3", "3 × 4711"},
            {"4711\t2 Stk", "2 × 4711"},
            {"3 x 4110-0030 Deckel", "3 × 4110-0030"},
            {"4110-0030 Deckel", "4110-0030"},
            {"3 × 4140-0090 Rad", "3 × 4140-0090"},
            {"4110-0030 links", "4110-0030 links"},  // the catalogue doesn't say so
            {"3 x 99-1234", "? 3 × 99-1234"},        // unknown
            {"99-1234 3 pcs", "? 3 × 99-1234"},
            {"3 99-1234", "3 99-1234"},
            {"DIN 933 M8 x 20", "DIN 933 M8 x 20"},  // its size
            {"35 x 52 x 7", "35 x 52 x 7"},
            {"4110-0030 EUR 42,00", "4110-0030"},
            {"41300070 EUR 42", "41300070"},
            {"4110-0030 Deckel 42,- €", "4110-0030"},
            {"41300070 42 EUR 3 Stk", "3 × 41300070"},
            {"99-1234 EUR 42,00", "99-1234 EUR 42,00"},  // only the text tells its price
            {"4\t4110-0030\tDeckel M8 x 25\t3\tEUR 124,00", "3 × 4110-0030"},
            {"41300070\tDeckel\t3\t124.00", "3 × 41300070"},  // the heading has the currency
            {"41300070\tDeckel\t12.00\t15.10", "? 12 × 41300070"},
            {"41300070\t2,00", "? 2 × 41300070"},
            {"41300070\tDeckel\t15.10", "41300070"},
            {"4\t41300070", "? 4 × 41300070"},
            {"1\t5\t41300070\tDeckel", "? 5 × 41300070"},
            {"1\t41300070\tDeckel", "1 × 41300070"},
            {"41300070\tDeckel\t45\t2", "? 45 × 41300070"},
            {"1\t41300070\tDeckel\t24\tEUR 21.50\t1", "24 × 41300070"},  // a wearing part
            {"1\t41300070\tDeckel\t24\t\t1", "24 × 41300070"},
            {"41300070\tDeckel\t3 off", "3 × 41300070"},
            {"41300070\tDeckel\t2 no.", "? 2 × 41300070"},
            {"99-1234\t\t3", "3 × 99-1234"},
            {"4\t4110-0030\t41300070\t2", "2 × 4110-0030"},
            {"4\t99-1234\tDeckel\t3", "4\t99-1234\tDeckel\t3"},
        };
        for (const auto& [typed, expected] : cases)
            QCOMPARE(Describe(reader.ReadNumber({typed})), expected);
        // The second value is the place where the number begins: the two characters before it are
        // the quantity 12, and the rest is the number.
        QCOMPARE(Describe(reader.ReadNumber({"1299-1234", 2})), "12 × 99-1234");
    }

    void AReplacedPartMayHaveItsQuantityBesideIt()
    {
        TTestCatalogue catalogue;
        catalogue.config.Write(keys::ShowNewerParts, true);
        // The reader must return the old number as typed and not its successor 4130-0070. The
        // version A is no part of the name, so "4130-0068 A" stays whole.
        catalogue.dbs.InsertRecord(HISTORY, MakeRecord({{HISTORY::H_MATNR_A, "4130-0068"},
                                                        {HISTORY::H_MVER_A, "A"},
                                                        {HISTORY::H_MATNR_N, "4130-0070"}}));
        const TItemReader reader(catalogue.dbs, "DE");
        const QList<std::pair<QString, QString>> cases = {
            {"4130-0068 x 5", "5 × 4130-0068"},   {"6 pcs 4130-0068", "6 × 4130-0068"},
            {"4130-0068 5", "? 5 × 4130-0068"},   {"3 x 4130-0068 Zahnkranz", "3 × 4130-0068"},
            {"4130-0068 Zahnkranz", "4130-0068"}, {"4130-0068 A", "4130-0068 A"},
        };
        for (const auto& [typed, expected] : cases)
            QCOMPARE(Describe(reader.ReadNumber({typed})), expected);
    }

    void TheNextNumberIsKnownInEachField()
    {
        TTestCatalogue catalogue;
        AddParts(catalogue);
        const TItemReader reader(catalogue.dbs, "DE");
        // A known number at the end of a row of digits is split off, so 341300070 is read as 3 and
        // 41300070. 34711 needs the place 1 for that. A place of 0 makes the whole text a number,
        // which settles the doubt about 250.
        const QList<std::pair<TItemText, QString>> quantities = {
            {{"3 pcs"}, "3 × "},
            {{"1000"}, "1000 × "},
            {{"250"}, "? 250 × "},
            {{"250", 0}, "> 250"},
            {{"4110-0030"}, "> 4110-0030"},
            {{"341300070"}, "> 3 × 41300070"},
            {{"1041300070"}, "> 10 × 41300070"},
            {{"34711", 1}, "> 3 × 4711"},
            {{"3 x 4711"}, ""},  // neither
            {{"99001234"}, "? 99001234 × "},
            {{"7700-1234", 0}, "? "},  // unknown
        };
        for (const auto& [typed, expected] : quantities)
            QCOMPARE(Describe(reader.ReadQuantity(typed)), expected);

        // The second text is the number entered before. If that was a mere 5 and a part number
        // follows, the 5 was the quantity, and the result is the same item without ">". Behind a
        // real part number, a short number such as 4711 counts as the next item only with a place
        // given.
        const QList<std::tuple<TItemText, QString, QString>> behindNumber = {
            {{"41300070"}, "99-1234", "> 41300070"},
            {{"41300070"}, "", "> 41300070"},
            {{"4711"}, "99-1234", ""},  // a name, or a price
            {{"4711", 0}, "99-1234", "> 4711"},
            {{"7700-1234"}, "99-1234", ""},
            {{"37700-1234", 1}, "99-1234", "> 3 × 7700-1234"},
            {{"Schlauch 2,5 m lang", 0}, "99-1234", ""},  // by a text tool
            {{"4711"}, "5", "5 × 4711"},                  // the quantity came first
            {{"241300070"}, "99", "> 2 × 41300070"},
            {{"12"}, "5", ""},
        };
        for (const auto& [typed, number, expected] : behindNumber)
            QCOMPARE(Describe(reader.ReadBehindNumber(typed, number)), expected);
    }
};

ORVANE_TEST(TItemReaderTest)
#include "item_reader_test.moc"
