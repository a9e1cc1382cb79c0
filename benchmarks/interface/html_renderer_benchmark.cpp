// Painting the cells of a grid beside bare documents of Qt.
#include "interface/style/html_renderer.h"

#include "foundation/text/html_text.h"
#include "measure.h"

#include <QAbstractTextDocumentLayout>
#include <QApplication>
#include <QPainter>
#include <QTextDocument>

namespace {

// Paints 300 cells of a grid into an image, once through the renderer and once through a new
// QTextDocument for each cell, for plain, encoded and tagged text. The texts are made before the
// timing, and one renderer serves all runs of a comparison.
constexpr int cellCount = 300;

// Six cells to a row: cell 7 lies at (200, 20), and cell 299 at (1000, 980) ends exactly in the
// corner of the 1200 × 1000 image.
QRect CellRectangle(int i) { return {i % 6 * 200, i / 6 * 20, 200, 20}; }

void ComparePainting(const char* name, const QString& format)
{
    QImage screen(1200, 1000, QImage::Format_ARGB32_Premultiplied);
    screen.fill(Qt::white);
    QPainter painter(&screen);
    THtmlRenderer renderer;
    const THtmlStyle style = {QApplication::font(), Qt::black, Qt::blue};
    QStringList cells;
    for (int i = 0; i < cellCount; ++i)
        cells += format.arg(i);

    const auto paintOurs = [&] {
        for (int i = 0; i < cellCount; ++i)
            renderer.Paint(painter, CellRectangle(i), cells[i], style);
    };
    const auto paintBare = [&] {
        for (int i = 0; i < cellCount; ++i) {
            QTextDocument document;
            document.setDefaultFont(style.font);
            document.setHtml(cells[i]);
            // The layout draws from the origin. Without save and restore, the shifts of all
            // earlier cells would add up.
            painter.save();
            painter.translate(CellRectangle(i).topLeft());
            document.documentLayout()->draw(&painter, {});
            painter.restore();
        }
    };
    Compare(name, paintOurs, paintBare);
}

}  // namespace

int main(int argc, char** argv)
{
    const QApplication application(argc, argv);
    ComparePainting("300 plain cells", "Sechskantschraube M8 × %1");
    // The placeholder has to survive the encoding, because the number is filled in only later, for
    // each cell.
    ComparePainting("300 encoded cells", WrapInHtml(EncodeHtmlText("Sechskantschraube M8 × %1")));
    ComparePainting("300 cells with tags", "<html><p align=\"right\"><b>%1,50 EUR</b></p></html>");
}
