// The documents are copied, and get the pictures that they name from the drawings. "x.pdf.html" becomes
// "x.pdf".
#include "builder/sample_pictures.h"
#include "builder/steps.h"
#include "configuration/built_in_tables.h"
#include "configuration/config_keys.h"
#include "database/catalogue_database.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/crypt.h"
#include "foundation/system/errors.h"

#include <QAbstractTextDocumentLayout>
#include <QBuffer>
#include <QDir>
#include <QPainter>
#include <QPdfWriter>
#include <QRegularExpression>
#include <QTextDocument>

namespace {

const QString pdfStyle = R"(
    h1, h2 { color: #17659f; }
    li { margin-bottom: 4px; }
    th { background-color: #d9e8f3; text-align: left; }
    .warning { background-color: #ffefa8; })";

// Finds only pictures whose src comes first in the tag and stands in double quotes. A picture that
// is used twice is listed twice.
QStringList PicturesIn(const QString& html)
{
    static const QRegularExpression source(R"re(<img src="([^"]+)")re");
    QStringList names;
    for (const QRegularExpressionMatch& match : source.globalMatch(html))
        names += match.captured(1);
    return names;
}

QImage RenderDrawing(const TSamples& samples, const QString& pictureName, double scale)
{
    // Only the name up to the first dot counts: "pump.png" is made from the drawing "pump".
    return Render(LoadSvg(ReadDrawing(samples, QFileInfo(pictureName).baseName())), scale);
}

QString PartsTable(TArvDbs& dbs, const QString& assembly, const QString& language)
{
    const auto caption = [&](const QString& table, const QString& field) {
        return dbs.GetConfig().GetFieldCaption(table, field, language);
    };
    // All four values go in with a single call of arg, so a value that itself contains "%1" is not
    // filled in again. The "%" of the width has no digit after it and stays.
    QString html = QString("<table width='100%' cellpadding='2'><tr><th>%1<th>%2<th>%3<th>%4")
                       .arg(caption(KATALOG, KATALOG::K_POS), caption(MAT, MAT::M_MATNR),
                            caption(MAT, MAT::M_TEXTNR), caption(KATALOG, KATALOG::K_MENGE));
    // The parts list is always that of version "A".
    for (const TArvRecord& row : dbs.ReadPartsList({assembly, "A"}, false, false).rows) {
        const QString part = row.GetValue(KATALOG::K_MATNR);
        const QString name = dbs.GetMaterialText(language, {part, row.GetValue(KATALOG::K_MVER)});
        html += QString("<tr><td>%1<td>%2<td>%3<td>%4")
                    .arg(row.GetValue(KATALOG::K_POS), part, name.toHtmlEscaped(),
                         row.GetValue(KATALOG::K_MENGE));
    }
    return html + "</table>";
}

// "{parts 4110-0000}" stands for the parts list of that assembly.
QString WithPartsTables(QString html, TArvDbs& dbs, const QString& language)
{
    static const QRegularExpression mark(R"(\{parts (\S+)\})");
    // Each round replaces every copy of the mark it found, so the loop ends once each different
    // mark has had its turn. A table must not bring a new mark with it.
    for (QRegularExpressionMatch match; (match = mark.match(html)).hasMatch();)
        html.replace(match.captured(), PartsTable(dbs, match.captured(1), language));
    return html;
}

// "<hr>" begins a new page, so that chapters and links can rely on the page numbers.
QByteArray MakePdf(const TSamples& samples, const QString& html)
{
    // Taken from the whole text, because after the split only the first page would hold it.
    // Without a title element it is empty.
    const QString title = html.section("<title>", 1).section("</title>", 0, 0);
    QBuffer file;
    file.open(QIODevice::WriteOnly);
    QPdfWriter writer(&file);
    writer.setTitle(title);
    writer.setResolution(96);
    // The margins are in points, while everything painted is in units of the 96 dpi above: 48
    // points are 64 units. Width and height of the writer leave the margins out.
    writer.setPageLayout({QPageSize(QPageSize::A4), QPageLayout::Portrait, {48, 48, 48, 32}});
    QFont font("Noto Sans");
    font.setPointSize(10);
    font.setHintingPreference(QFont::PreferNoHinting);

    QPainter painter(&writer);
    painter.setFont(font);
    const QRect area(0, 0, writer.width(), writer.height());
    // Two marks give three pages, each laid out as a document of its own, so a long page cannot
    // push the next ones on.
    const QStringList pages = html.split("<hr>");
    for (int number = 1; number <= pages.size(); ++number) {
        QTextDocument page;
        // Lets the layout measure with the resolution of the PDF and not with that of the screen.
        page.documentLayout()->setPaintDevice(&writer);
        page.setUseDesignMetrics(true);
        page.setDefaultFont(font);
        // A default style sheet has no effect on text that is already set, so it must come before
        // setHtml.
        page.setDefaultStyleSheet(pdfStyle);
        page.setHtml(pages[number - 1]);
        // The pictures must be known before the height is asked for, as they take up room in it.
        for (const QString& name : PicturesIn(pages[number - 1]))
            page.addResource(QTextDocument::ImageResource, QUrl(name), RenderDrawing(samples, name, 1));
        page.setTextWidth(area.width());
        // One line at the bottom stays free for the title and the page number. A page that is too
        // long is an error, since running over would shift the numbers that links rely on.
        if (page.size().height() > area.height() - painter.fontMetrics().height())
            throw NqException(QString("Page %1 of \"%2\" is too long").arg(number).arg(title));

        // The writer begins with an open page, so the first one needs no call.
        if (number > 1)
            writer.newPage();
        page.drawContents(&painter);
        painter.setPen(Qt::darkGray);
        painter.drawText(area, Qt::AlignBottom | Qt::AlignLeft, title);
        painter.drawText(area, Qt::AlignBottom | Qt::AlignRight, QString::number(number));
    }
    // The end of the PDF is written only here; before that, the buffer holds an incomplete file.
    painter.end();
    return file.data();
}

}  // namespace

void WriteDocuments(const TSamples& samples, TArvDbs& dbs)
{
    const QDir folder(dbs.GetConfig().GetPdfPath());
    const QString password = dbs.GetConfig().ReadEncryptedString(keys::AdsTablePassword);
    // Every file below goes through this, so that documents and pictures are enciphered alike, or
    // not at all.
    const auto write = [&](const QString& fileName, const QByteArray& bytes) {
        WriteTextToFile(fileName, password.isEmpty() ? bytes : EncryptWithPassword(bytes, password));
    };
    for (const QString& name : samples.FilesIn("documents")) {
        const QFileInfo target(folder.filePath(name));
        const QByteArray bytes = samples.Read("documents/" + name);
        const QString text = QString::fromUtf8(bytes);
        if (name.endsWith(".pdf.html")) {
            // The first folder is the language: "de/x.pdf.html" gives "DE", and its parts lists
            // get captions and names in it. The target loses only its last ending.
            const QString language = name.section(u'/', 0, 0).toUpper();
            write(target.dir().filePath(target.completeBaseName()),
                  MakePdf(samples, WithPartsTables(text, dbs, language)));
            continue;
        }
        // Without the byte-order mark, a text file counts as Windows-1252.
        write(target.filePath(), name.endsWith(".txt") ? QByteArray("\xEF\xBB\xBF" + bytes) : bytes);
        // The pictures lie beside the document, under the names that it uses. A PDF does not get
        // here, as it has its pictures inside.
        for (const QString& picture : PicturesIn(text))
            write(target.dir().filePath(picture), EncodePicture(RenderDrawing(samples, picture, 0.6), "png"));
    }
    // Drawings that the document table names as SVG files of their own come straight from the
    // samples, not from the documents folder.
    for (const TArvRecord& row : dbs.ReadAllRecords(DOKU))
        if (const QFileInfo file(dbs.GetDataFilePath(row.GetValue(DOKU::D_FILE), false));
            file.suffix() == "svg")
            write(file.filePath(), ReadDrawing(samples, file.baseName()));
}
