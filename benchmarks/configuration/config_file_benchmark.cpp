// Loading a project file beside QXmlStreamReader walking the same bytes; finding one key among many.
#include "configuration/config_file.h"
#include "measure.h"

#include <QFile>
#include <QTemporaryDir>
#include <QXmlStreamReader>

// A project file with 100,000 texts is written first, then loaded again and again, and last a
// single key is read from one loaded copy. What the work finds is added to count, which decides
// the exit code, so the compiler can't drop the work.
int main()
{
    const QTemporaryDir folder;
    const QString fileName = folder.filePath("Arv.cfg");
    {
        TArvConfigXMLFast file(fileName);
        // Holds the writes together until Commit; the block then closes guard and file before the
        // same path is read below.
        TUpdateGuard update(file);
        for (int table = 0; table < 1000; ++table)
            for (int field = 0; field < 100; ++field)
                file.WriteString(
                    QString("DATABASE\\TABLES\\T%1\\Felder\\F%2\\Bezeichnung").arg(table).arg(field),
                    QString("Sechskantschraube M8 x %1").arg(field));
        update.Commit();
    }
    QFile file(fileName);
    if (!file.open(QIODevice::ReadOnly))
        return 1;
    // Read once, so the XML reader works from memory, while our side is given the file name each
    // time.
    const QByteArray bytes = file.readAll();
    std::printf("%.1f MB\n", double(bytes.size()) / 1e6);

    qsizetype count = 0;
    Compare(
        "load", [&] { count += TArvConfigXMLFast(fileName).KeyExists("DATABASE"); },
        [&] {
            QXmlStreamReader reader(bytes);
            while (!reader.atEnd())
                count += reader.readNext() == QXmlStreamReader::StartElement;
        });

    const TArvConfigXMLFast config(fileName);
    // Asks for the last field of the last table written.
    std::printf("%-44s %9.2f ms\n", "read 100,000 keys", Measure([&] {
                    for (int i = 0; i < 100'000; ++i)
                        count += config.ReadString("DATABASE\\TABLES\\T999\\Felder\\F99\\Bezeichnung").size();
                }));
    return count > 0 ? 0 : 1;
}
