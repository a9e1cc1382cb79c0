// HTML texts as the cells of a grid show them, and as a label.
#include "gallery.h"
#include "interface/style/html_renderer.h"

#include <QIcon>
#include <QPainter>
#include <QWidget>

namespace {

// Paints HTML and plain texts through one THtmlRenderer, first as three rows of a grid and then as
// a wrapping label below them. paintEvent draws the ground of each row and leaves the cells to
// PaintRow, and both take font and colours from Style, so that the texts follow the palette of the
// widget. All sizes are multiples of the font height, which lets the picture grow with the font.
class THtmlTextPage : public QWidget
{
public:
    THtmlTextPage()
    {
        // Names that the icon theme lacks get the standard file icon, so each picture tag has
        // something to show.
        m_renderer.SetPictureSource([](const QString& name) {
            return QIcon::fromTheme(name, QApplication::style()->standardIcon(QStyle::SP_FileIcon))
                .pixmap(16);
        });
    }

protected:
    void paintEvent(QPaintEvent*) override
    {
        const QStringList rows[] = {
            {"<html><img src=\"folder;mail-attachment\"></html>", "4711-0815",
             "Radialwellendichtring 45 × 62 × 8",
             "<html><p align=\"right\"><b>12,80&#160;EUR</b></p></html>"},
            {"<html><img src=\"document-new\"></html>", "<html><a href=\"4711-0816\">4711-0816</a></html>",
             "<html>Sechskantschraube&#160;M8&#160;&#215;&#160;40, <i>verzinkt</i></html>",
             "<html><p align=\"right\"><b>1.234.567,50&#160;EUR</b></p></html>"},
            {"<html><img src=\"document-new\"></html>", "4711-0817",
             "<html><font color=\"#c03030\">nicht mehr lieferbar</font></html>", ""},
        };
        QPainter painter(this);
        const int unit = fontMetrics().height();
        int top = unit;
        for (const QStringList& row : rows) {
            // Compares addresses, which works only because row is a reference into rows; with a
            // copy no row would count as selected.
            const bool isSelected = &row == &rows[1];
            // The 31 units are the sum of the column widths in PaintRow, 4 + 6 + 15 + 6; change
            // both together, or the ground no longer ends with the last cell.
            const QRect line(unit, top, 31 * unit, 2 * unit);
            painter.fillRect(line, palette().color(isSelected ? QPalette::Highlight : QPalette::Base));
            PaintRow(painter, line, row, isSelected);
            top += 2 * unit;
        }
        THtmlStyle style = Style(QPalette::WindowText);
        // Set for the label alone; the cells above keep the default of THtmlStyle.
        style.wraps = true;
        // After three rows of two units top stands at 7 units, so the label starts at 8, one unit
        // below the grid.
        m_renderer.Paint(
            painter, {unit, top + unit, 24 * unit, 10 * unit},
            "<html><p><b>Einbau:</b> Dichtlippe fetten und den Ring <u>gerade</u> einpressen. Die Welle muss "
            "frei von Riefen sein.</p><p align=\"center\"><img src=\"dialog-warning\"> Siehe "
            "<a href=\"TI-204\">Technische Information 204</a></p></html>",
            style);
    }

private:
    THtmlStyle Style(QPalette::ColorRole role)
    {
        // On a selected row links take the colour of the text, since the usual link colour is
        // meant for the normal ground and not for the highlight.
        const QPalette::ColorRole linkRole = role == QPalette::HighlightedText ? role : QPalette::Link;
        return {.font = font(), .color = palette().color(role), .linkColor = palette().color(linkRole)};
    }

    void PaintRow(QPainter& painter, const QRect& line, const QStringList& cells, bool isSelected)
    {
        const int unit = fontMetrics().height();
        int left = line.left();
        for (int column = 0; column < cells.size(); ++column) {
            const int width = QList<int>{4, 6, 15, 6}[column] * unit;
            // Keeps 2 pixels free on either side: a column 64 wide leaves 60 for the text.
            const QRect cell(left + 2, line.top(), width - 4, line.height());
            m_renderer.Paint(painter, cell, cells[column],
                             Style(isSelected ? QPalette::HighlightedText : QPalette::Text));
            left += width;
        }
    }

    THtmlRenderer m_renderer;
};

const TGalleryPage htmlTextPage("html-texts", [] { return new THtmlTextPage; });

}  // namespace
