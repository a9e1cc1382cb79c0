// A page of a megabyte whose style sheet has two thousand rules, as the sheets of today's help tools.
#include "documents/confined_text.h"
#include "foundation/files/file_tools.h"
#include "measure.h"

#include <QApplication>
#include <QTemporaryDir>

// Builds a page from a large style sheet and a repeated section, writes it to a file and times
// TConfinedText on it. The bare side is a QTextDocument that gets the body alone, without the
// style sheet.
int main(int argc, char** argv)
{
    // Qt reads this when the application is made, so it has to be set before.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(argc, argv);
    QByteArray css;
    for (int rule = 0; rule < 2000; ++rule) {
        const QByteArray number = QByteArray::number(rule);
        css += ".card-" + number + " > .row p:not(.x), .text-" + number +
               " a{color:#123456;margin:0 auto}\n" + "@media (min-width:768px){.col-" + number +
               "{text-align:right}}\n";
    }
    const QByteArray section =
        "<div class='row card-7'><div class='col-9'><h2>Dichtung</h2><p class='text-8'>Die "
        "Welle <b>von Hand</b> drehen, und den <a href='#a'>Spalt</a> messen.</p></div></div>\n";
    // Whole sections only, so the body stays below 1,000,000 bytes by less than one section. Of
    // the numbered classes it uses just card-7, text-8 and col-9.
    const QByteArray body = section.repeated(1'000'000 / section.size());
    const QTemporaryDir folder;
    const QString file = folder.filePath("page.html");
    WriteTextToFile(file, "<style>" + css + "</style>" + body);

    Compare(
        "a page of 1 MB with a sheet of 200 kB",
        [&] {
            const TConfinedText text({file, folder.path(), {}});
        },
        [&] {
            QTextDocument text;
            text.setHtml(QString::fromLatin1(body));
        });
}
