/*
 * Shows plain text in a column on white paper, marks hits in it and prints it. The reader's place
 * is a character of the text, m_character, with m_partAbove for how far down the view it stands.
 * Whatever changes the layout ends in ScrollTo, which brings that character back. Scrolled goes
 * the other way and takes the character from the scroll bar; m_isPlacing keeps it out while the
 * view itself moves the bar.
 */
#include "documents/text_page_view.h"

#include "documents/document_files.h"
#include "documents/document_folder.h"
#include "documents/document_text.h"
#include "foundation/system/errors.h"
#include "foundation/text/search_words.h"
#include "interface/forms/form_building.h"
#include "interface/style/html_limits.h"
#include "interface/style/looks.h"
#include "interface/style/shapes.h"
#include "pictures/picture_codecs.h"
#include "printing/painted_pages.h"

#include <QAbstractTextDocumentLayout>
#include <QFontDatabase>
#include <QPainter>
#include <QScopedValueRollback>
#include <QScrollBar>
#include <QTextBlock>
#include <QTextBrowser>
#include <QTextFrame>
#include <QVBoxLayout>
#include <QWheelEvent>
#include <cmath>

namespace {

constexpr int textSize = 15;       // pixels
constexpr int longestLine = 760;   // at that size
constexpr int printedMargin = 76;  // two centimetres, in the pixels of HTML
constexpr double dotsPerPixel = TPaintedPages::Resolution / 96.0;

// White on a dark desktop, too, as other documents are
QPalette Paper()
{
    QPalette paper(Qt::white);
    paper.setColor(QPalette::Base, Qt::white);
    paper.setColor(QPalette::Text, QColor(0x1a2228));
    return paper;
}

class TBrowser : public QTextBrowser
{
protected:
    // The frame of the focus is painted last, so that the text doesn't cover it.
    void paintEvent(QPaintEvent* event) override
    {
        QTextBrowser::paintEvent(event);
        PaintFocusOfArea(*this, *viewport());
    }

    // Else the border of the focus would move with the text.
    void scrollContentsBy(int, int) override { viewport()->update(); }
};

}  // namespace

TTextPageView::TTextPageView() : m_browser(new TBrowser), m_text(m_browser->document())
{
    QPalette colors;
    // Just these two roles are set, and the others stay those of the desktop.
    for (const QPalette::ColorRole role : {QPalette::Base, QPalette::Text})
        colors.setColor(role, Paper().color(role));
    m_browser->setPalette(colors);
    m_browser->setFrameShape(QFrame::NoFrame);
    // A bar that comes and goes would change the width, and with it the margins and all line
    // breaks.
    m_browser->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
    m_browser->setWordWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
    m_browser->setUndoRedoEnabled(false);
    m_browser->viewport()->installEventFilter(this);
    connect(m_browser->verticalScrollBar(), &QScrollBar::valueChanged, this, &TTextPageView::Scrolled);
    MakeTightLayout<QVBoxLayout>(this)->addWidget(m_browser);
    setFocusProxy(m_browser);
}

TTextPageView::~TTextPageView() = default;

void TTextPageView::Open(const TDocumentFolder& document)
{
    // Reading and the check of the size come before any change, so that an exception leaves the
    // last document in place.
    const QString text = ReadDocumentText(document.FileName(), document.Password(), document.Language());
    if (!CanLayOutText(text))
        throw NqException(DocumentTooLargeText(document.FileName()));
    const QScopedValueRollback placing(m_isPlacing, true);
    // The cursors of the hits belong to the old text, and go before it is replaced.
    m_hits.clear();
    MarkHits(-1);
    m_document = std::make_unique<TDocumentFolder>(document);
    m_text->setPlainText(text);
    m_character = 0;
    Arrange();
}

// There are no steps here, so the number is ignored: the text is still there if the document is
// the same.
bool TTextPageView::ReturnTo(const TDocumentFolder& document, int /*step*/)
{
    return m_document && *m_document == document;
}

void TTextPageView::Zoom(int steps)
{
    // From 1.125^-4, about 0.62 of the normal size, to 1.125^10, about 3.25 times.
    m_zoomSteps = steps == 0 ? 0 : std::clamp(m_zoomSteps + steps, -4, 10);
    Arrange();
}

void TTextPageView::Arrange()
{
    const QScopedValueRollback placing(m_isPlacing, true);
    const double zoom = std::pow(1.125, m_zoomSteps);
    m_text->setLayoutEnabled(false);  // else each of these changes would break all lines anew
    QFont font = QFontDatabase::systemFont(QFontDatabase::FixedFont);  // tables are made of blanks
    // From pixels to points: 15 pixels at 96 dots per inch are 11.25 points.
    font.setPointSizeF(Scaled(textSize) * zoom * 72 / logicalDpiY());
    m_browser->setFont(font);

    QTextFrameFormat sheet = m_text->rootFrame()->frameFormat();
    const int width = m_browser->viewport()->width();
    // Centres the column: a view 1000 wide leaves 120 on each side of 760. The column widens with
    // the zoom, so that a line keeps its number of characters; 24 is the least margin.
    const int margin = std::max(Scaled(24), qRound(width - Scaled(longestLine) * zoom) / 2);
    sheet.setMargin(Scaled(24));
    sheet.setLeftMargin(margin);
    sheet.setRightMargin(margin);
    m_text->rootFrame()->setFrameFormat(sheet);
    m_text->setLayoutEnabled(true);
    ScrollTo(m_character, m_partAbove);
}

bool TTextPageView::eventFilter(QObject* watched, QEvent* event)
{
    if (event->type() == QEvent::Resize) {  // the browser has yet to hear of it
        // Stays set until the queued call has run, because the browser moves its bar when it
        // handles the event. Margins depend on the width alone, so a new height needs no new
        // layout.
        m_isPlacing = true;
        const auto& resize = static_cast<QResizeEvent&>(*event);
        const auto arrange = [this, isWidthNew = resize.size().width() != resize.oldSize().width()] {
            if (isWidthNew)
                Arrange();
            else
                ScrollTo(m_character, m_partAbove);
            m_isPlacing = false;
        };
        QMetaObject::invokeMethod(this, arrange, Qt::QueuedConnection);
    } else if (event->type() == QEvent::Wheel) {
        const auto& wheel = static_cast<QWheelEvent&>(*event);
        if (wheel.modifiers().testFlag(Qt::ControlModifier) && wheel.angleDelta().y() != 0) {
            Zoom(wheel.angleDelta().y() > 0 ? 1 : -1);
            // Taken here, else the browser would handle the turn of the wheel as well.
            return true;
        }
    }
    return TPageView::eventFilter(watched, event);
}

void TTextPageView::ScrollTo(int character, double partAbove)
{
    const QScopedValueRollback placing(m_isPlacing, true);
    // The count includes the end of the last paragraph, so it is at least 1 even for an empty
    // text.
    m_character = std::clamp(character, 0, m_text->characterCount() - 1);
    m_partAbove = partAbove;
    QTextCursor cursor(m_text);
    cursor.setPosition(m_character);
    QScrollBar& bar = *m_browser->verticalScrollBar();
    // This lays the text out to its end. The bar would only hear of it later.
    const int height = qRound(m_text->documentLayout()->documentSize().height());
    bar.setMaximum(std::max(bar.maximum(), height - m_browser->viewport()->height()));
    const int above = std::max(Scaled(16), qRound(partAbove * m_browser->viewport()->height()));
    // The rectangle counts from the top of the view, so the bar's value is added. With the bar at
    // 500, the character at 300 and a third of 600 above it, the bar goes to 500 + 300 - 200 =
    // 600. Character 0 shows the margin above the text too.
    bar.setValue(m_character == 0 ? 0 : bar.value() + m_browser->cursorRect(cursor).top() - above);
}

void TTextPageView::Scrolled()
{
    if (m_isPlacing)
        return;
    const bool isAtTop = m_browser->verticalScrollBar()->value() == 0;
    m_character = isAtTop ? 0 : m_browser->cursorForPosition({0, Scaled(24)}).position();
    m_partAbove = 0;
}

QStringList TTextPageView::MarkWord(const QString& word)
{
    m_hits.clear();
    QStringList hits;
    // The text has a character for each position of the document.
    for (const QRegularExpressionMatch& match : PatternOfAnyWord(word).globalMatch(m_text->toPlainText())) {
        QTextCursor found(m_text);
        found.setPosition(int(match.capturedStart()));
        found.setPosition(int(match.capturedEnd()), QTextCursor::KeepAnchor);
        m_hits += found;
        // A text counts as one page; x is the character in its paragraph and y the paragraph, both
        // from 0. A hit 4 characters into the third paragraph is "1,4,2".
        hits += QString("1,%1,%2")
                    .arg(found.selectionStart() - found.block().position())
                    .arg(found.blockNumber());
    }
    MarkHits(-1);
    return hits;
}

void TTextPageView::MarkHits(int current)
{
    QList<QTextEdit::ExtraSelection> marks;
    for (const QTextCursor& hit : std::as_const(m_hits)) {
        QTextCharFormat format;
        format.setForeground(Paper().text());
        // One mark is added per hit, so the size so far is the index of this hit. With -1 none is
        // the current one.
        format.setBackground(
            ColorOf(marks.size() == current ? TSpecialColor::MarkedHotspot : TSpecialColor::SearchHitGround,
                    Paper()));
        marks += {hit, format};
    }
    m_browser->setExtraSelections(marks);
}

void TTextPageView::ShowHit(int index)
{
    MarkHits(index);
    ScrollTo(m_hits.value(index).selectionStart(), 1.0 / 3);
}

void TTextPageView::Print(const TPrintRequest& request, const QString& title)
{
    // From dots to the pixels of HTML: A4 has about 794 x 1123 of them, and 642 x 971 within the
    // margins.
    const QSize body =
        (TPaintedPages::GetSheetSize(request) / dotsPerPixel).shrunkBy(QMargins() + printedMargin);
    QImage ruler(1, 1, QImage::Format_RGB32);  // by which points become pixels, whatever the screen is
    ruler.setDotsPerMeterX(DpiToDotsPerMetre(96));
    ruler.setDotsPerMeterY(DpiToDotsPerMetre(96));
    // A copy, so that font, margins and page size of the view stay as they are.
    const std::unique_ptr<QTextDocument> text(m_text->clone());
    QFont font = text->defaultFont();
    font.setPointSize(10);
    font.setHintingPreference(QFont::PreferNoHinting);
    text->setDefaultFont(font);
    text->setUseDesignMetrics(true);
    text->documentLayout()->setPaintDevice(&ruler);
    // Drops the margins made for the window; the sheet has its own.
    text->rootFrame()->setFrameFormat({});
    text->setPageSize(body);

    QFont numberFont = font;
    numberFont.setPixelSize(12);
    const auto paint = [&](int page, QPainter& painter, const QRect&) {
        painter.scale(dotsPerPixel, dotsPerPixel);
        painter.translate(printedMargin, printedMargin);
        painter.setFont(numberFont);
        // Drawn before the clipping is set, which would cut it off: it stands below the body, in
        // the upper two thirds of the margin.
        painter.drawText(QRect(0, body.height(), body.width(), printedMargin * 2 / 3),
                         Qt::AlignRight | Qt::AlignBottom, QString::number(page + 1));
        QAbstractTextDocumentLayout::PaintContext context;
        // The layout is one long strip with a page every body height. With a body of 971, page 2
        // begins at 1942 and is moved up by that much; the clipping hides its neighbours.
        context.clip = QRect({0, page * body.height()}, body);
        context.palette = Paper();
        painter.translate(0, -context.clip.top());
        painter.setClipRect(context.clip);
        text->documentLayout()->draw(&painter, context);
    };
    TPaintedPages{.title = title, .count = text->pageCount(), .paint = paint}.Print(request);
}
