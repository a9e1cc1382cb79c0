#include "database/price_marks.h"

#include "database/catalogue_database.h"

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
    static const std::array<THeaderNumber, 2> numbers = {{{"user_version", 60}, {"application_id", 68}}};
    return numbers.at(size_t(mark));
}

}  // namespace

int ReadPriceMark(TArvDbs& openTables, TPriceMark mark)
{
    return openTables.GetDataBase()
        .CreateAbfrageSqlString("pragma " + Find(mark).pragma, {})
        .ReadQueryFieldByIndex(0)
        .toInt();
}

void WritePriceMark(TArvDbs& openTables, TPriceMark mark, int number)
{
    openTables.GetDataBase().CreateAbfrageSqlString(
        "pragma " + Find(mark).pragma + " = " + QString::number(number), {});
}

int ReadPriceMarkOfFile(const QString& userFile, TPriceMark mark)
{
    QFile file(userFile);
    qint32 number = 0;
    if (file.open(QFile::ReadOnly) && file.seek(Find(mark).position))
        file.read(reinterpret_cast<char*>(&number), sizeof(number));
    return qFromBigEndian(number);
}
