// Names that a folder of thousands lacks, beside the bare question whether they exist.
#include "foundation/files/paths.h"
#include "measure.h"

#include <QTemporaryDir>

// Times finding the path for a name that a folder of 20,000 files lacks, and creating files under
// such names, beside the plain Qt calls.
int main()
{
    const QTemporaryDir folder;
    int count = 0;
    // The counter never goes back, so repeated runs also get names that were not used before.
    const auto newName = [&] { return folder.filePath(QString("Bild%1.svg").arg(++count)); };
    const auto create = [](const QString& path) { return QFile(path).open(QFile::WriteOnly); };
    const auto thousand = [](auto work) {
        // Copies work, because the returned function outlives the parameter.
        return [=] {
            for (int i = 0; i < 1000; ++i)
                work();
        };
    };
    while (count < 20'000)
        create(newName());
    Compare("1,000 missing names among 20,000", thousand([&] { ToDiskPath(newName()); }),
            thousand([&] { QFile::exists(newName()); }));
    Compare("1,000 new files among 20,000", thousand([&] { create(ToDiskPath(newName())); }),
            thousand([&] { create(newName()); }));
}
