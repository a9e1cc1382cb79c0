#include "database/price_marks.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "foundation/text/encodings.h"

#include <QCryptographicHash>
#include <QFile>
#include <QtEndian>
#include <array>

namespace {

struct THeaderNumber
{
    QString pragma;
    int position;
};

const THeaderNumber& Find(TPriceMark mark)
{
    // Indexed by the value of TPriceMark, so the order must match the enum.
    static const std::array<THeaderNumber, 2> numbers = {{{"user_version", 60}, {"application_id", 68}}};
    return numbers.at(size_t(mark));
}

// As a statement, of the file that has the prices
QString Pragma(TArvDbs& openTables, TPriceMark mark)
{
    // Only what stands before the first dot is kept, which names the database within the
    // connection.
    const QString file = openTables.GetDataBase().GetSelectTableName(PREISE).section(u'.', 0, 0);
    return "pragma " + file + u'.' + Find(mark).pragma;
}

}  // namespace

int ReadPriceMark(TArvDbs& openTables, TPriceMark mark)
{
    return openTables.GetDataBase()
        .CreateAbfrageSqlString(Pragma(openTables, mark), {})
        .ReadQueryFieldByIndex(0)
        .toInt();
}

void WritePriceMark(TArvDbs& openTables, TPriceMark mark, int number)
{
    openTables.GetDataBase().CreateAbfrageSqlString(
        Pragma(openTables, mark) + " = " + QString::number(number), {});
}

int ReadPriceMarkOfFile(const QString& priceFile, TPriceMark mark)
{
    QFile file(priceFile);
    // Stays 0 when the file cannot be opened.
    qint32 number = 0;
    if (file.open(QFile::ReadOnly) && file.seek(Find(mark).position))
        file.read(reinterpret_cast<char*>(&number), sizeof(number));
    // SQLite keeps its header numbers big-endian.
    return qFromBigEndian(number);
}

// Stored marks hold it, so it must stay the same.
QByteArray FingerprintOfPrices(TArvDbs& openTables)
{
    if (!openTables.TableExists(PREISE) || openTables.IsTableEmpty(PREISE))
        return {};
    QCryptographicHash hash(QCryptographicHash::Sha256);
    // The tab keeps "ab", "c" apart from "a", "bc".
    for (TArvDbsQuery rows = openTables.OpenTable(PREISE); !rows.Eof(); rows.Next())
        for (int column = 0; column < rows.Columns().size(); ++column)
            hash.addData(WideToUtf8(rows.ReadQueryFieldByIndex(column) + u'\t'));
    return hash.result().toHex();
}
