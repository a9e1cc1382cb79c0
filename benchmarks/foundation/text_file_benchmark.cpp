// Reading a text file line by line beside what Qt does alone.
#include "foundation/files/text_files.h"
#include "measure.h"

#include <QTemporaryDir>
#include <QTextStream>

// Writes the same 100,000 lines in four encodings, one after the other, and times reading each
// file line by line beside QTextStream. All cases share one path, so each file replaces the one
// before and has to be read before the next case.
int main()
{
    constexpr int lineCount = 100'000;
    const QTemporaryDir folder;
    const QString path = folder.filePath("lines.txt");
    struct TCase
    {
        const char* name;
        TTextEncoding ours;
        QStringConverter::Encoding bare;
    };
    const std::vector<TCase> cases = {
        {"ANSI, 100,000 lines", TTextEncoding::Ansi, QStringConverter::Latin1},
        {"UTF-8", TTextEncoding::Utf8, QStringConverter::Utf8},
        {"UTF-16 little-endian", TTextEncoding::Utf16LittleEndian, QStringConverter::Utf16LE},
        {"UTF-16 big-endian", TTextEncoding::Utf16BigEndian, QStringConverter::Utf16BE},
    };
    // Adds up what both sides read. This gives the reading a visible result, and the exit code is
    // 1 if nothing was read.
    qsizetype length = 0;
    for (const TCase& test : cases) {
        TUnicodeFileWriter writer(path, test.ours);
        // The umlauts make the encodings differ: ü is one byte in Latin-1 and two in UTF-8.
        for (int i = 0; i < lineCount; ++i)
            writer.WriteLine(QString::number(i) + ";Schraube M8 x 40, für Gehäuse;0012345;12,50;Stück");
        // The file has to be complete on disk before the readers open it.
        writer.Close();

        Compare(
            test.name,
            [&] {
                TUnicodeFileReader reader(path);
                while (!reader.Eof())
                    length += reader.ReadLine().size();
            },
            [&] {
                QFile file(path);
                if (!file.open(QFile::ReadOnly))
                    return;
                QTextStream stream(&file);
                stream.setEncoding(test.bare);
                while (!stream.atEnd())
                    length += stream.readLine().size();
            });
    }
    return length > 0 ? 0 : 1;
}
