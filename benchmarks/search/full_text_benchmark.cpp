// The full-text index of 1,000 PDF pages, beside reading their text with QPdfDocument. The aim is 1.5 times.
#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "drivers/drivers.h"
#include "measure.h"
#include "search/document_index.h"

#include <QGuiApplication>
#include <QPainter>
#include <QPdfDocument>
#include <QPdfSelection>
#include <QPdfWriter>
#include <QRandomGenerator>
#include <QTemporaryDir>

namespace {

// Writes PDF files of random German compounds, enters each as a document in a new database and
// times IndexDocuments beside reading all the pages with QPdfDocument. The two searches after it
// use the index that this comparison leaves behind, so they can't come first. The exit code tells
// whether the last search found a document.
constexpr int documentCount = 20;
constexpr int pagesInDocument = 50;

// Of 27,000 different words, and numbers.
QString MakeLine(QRandomGenerator& random)
{
    // Split once and kept, as MakeLine runs 40,000 times. A word joins one to three of the 30
    // pieces, which makes 30 + 900 + 27,000 possibilities. "gleit" and "ring" give a word that
    // main searches for.
    static const QStringList pieces =
        QString(
            "lauf rad gleit ring dicht ung wellen lager druck saug flansch deckel spalt motor kupp prüf öl "
            "stand feder schutz hülse mutter scheibe träger gehäuse ventil sitz kegel spindel hebel")
            .split(u' ');
    QString line = QString::number(random.bounded(100'000));
    // The length is checked before a word is added, so a line may end beyond 75 characters.
    while (line.size() < 75) {
        line += u' ';
        for (int count = random.bounded(1, 4); count > 0; --count)
            line += pieces[random.bounded(int(pieces.size()))];
    }
    return line;
}

void WritePdf(const QString& fileName, QRandomGenerator& random)
{
    QPdfWriter writer(fileName);
    writer.setResolution(96);
    // Destroyed before the writer, as it is declared after it, so painting ends while the writer
    // still exists.
    QPainter painter(&writer);
    for (int page = 0; page < pagesInDocument; ++page) {
        // The writer begins with a first page of its own.
        if (page > 0)
            writer.newPage();
        for (int line = 1; line <= 40; ++line)
            painter.drawText(0, 24 * line, MakeLine(random));
    }
}

}  // namespace

int main(int argc, char** argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication application(argc, argv);
    RegisterDrivers();
    const QTemporaryDir folder;
    TArvConfig config;
    config.OpenProjectFile(folder.filePath("Arv.nqk"));
    TArvDbs dbs(config);
    dbs.SetConnected(true);
    dbs.CreateTables(*config.GetDataBaseDescription(), {DOKU});

    // The fixed seed gives the same texts in each run. The generator is passed on by reference, so
    // the documents differ from each other.
    QRandomGenerator random(1);
    QStringList files;
    for (int number = 0; number < documentCount; ++number) {
        const QString name = QString::number(number);
        TArvRecord document;
        document.SetValue(DOKU::D_SPRACH, "DE");
        document.SetValue(DOKU::D_NR, name);
        document.SetValue(DOKU::D_FILE, name + ".pdf");
        dbs.InsertRecord(DOKU, document);
        // The database itself names the path for the key just inserted, and the PDF is written
        // there. Its folder is created first, since QPdfWriter doesn't do so.
        files += dbs.GetDocumentFilePath({"DE", name});
        QFileInfo(files.last()).dir().mkpath(".");
        WritePdf(files.last(), random);
    }

    Compare(
        "index 1,000 PDF pages", [&] { IndexDocuments(dbs); },
        [&] {
            for (const QString& file : files) {
                QPdfDocument pdf;
                pdf.load(file);
                for (int page = 0; page < pdf.pageCount(); ++page)
                    pdf.getAllText(page).text();
            }
        });
    qsizetype hits = 0;
    for (const char* word : {"gleitring", "*ringdichtung"}) {
        // The number of hits leaves the function through the captured variable, as Measure returns
        // the time.
        const double time = Measure([&] { hits = SearchDocuments(dbs, QLatin1String(word)).hits.size(); });
        std::printf("search %-37s %9.2f ms  %lld documents\n", word, time, qlonglong(hits));
    }
    return hits > 0 ? 0 : 1;
}
