#include "documents/text_viewer.h"

#include "database/catalogue_database.h"
#include "documents/confined_text.h"
#include "documents/document_files.h"
#include "documents/external_documents.h"
#include "documents/single_document_window.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/search_words.h"
#include "foundation/text/urls.h"
#include "interface/style/desktop.h"
#include "interface/style/looks.h"
#include "interface/style/shapes.h"
#include "pictures/picture_codecs.h"
#include "printing/painted_pages.h"

#include <QAbstractTextDocumentLayout>
#include <QAction>
#include <QPainter>
#include <QScopedValueRollback>
#include <QScrollBar>
#include <QTextBlock>
#include <QTextBrowser>
#include <QTextFrame>
#include <QWheelEvent>
#include <cmath>

namespace {

constexpr int textSize = 15;       // pixels
constexpr int longestLine = 760;   // at that size
constexpr int printedMargin = 76;  // two centimetres, in the pixels of HTML
constexpr double dotsPerPixel = TPaintedPages::Resolution / 96.0;

// Documents name their own colours, and mean them for white.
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
    void paintEvent(QPaintEvent* event) override
    {
        QTextBrowser::paintEvent(event);
        PaintFocusOfArea(*this, *viewport());
    }

    // Else the border of the focus would move with the text.
    void scrollContentsBy(int, int) override { viewport()->update(); }
};

// Tables would else make their columns narrower than a word. Listings have lines without a blank.
QTextOption::WrapMode WrapModeOf(const QString& fileName)
{
    return GetDocumentKind(fileName) == TDocumentKind::Html ? QTextOption::WordWrap
                                                            : QTextOption::WrapAtWordBoundaryOrAnywhere;
}

void SetWrapMode(QTextDocument& text, QTextOption::WrapMode mode)
{
    QTextOption option = text.defaultTextOption();
    option.setWrapMode(mode);
    text.setDefaultTextOption(option);
}

void BreakAllLines(QTextDocument& text)
{
    QTextBlockFormat breaking;
    breaking.setNonBreakableLines(false);
    QTextCursor cursor(&text);
    cursor.select(QTextCursor::Document);
    cursor.mergeBlockFormat(breaking);
    SetWrapMode(text, QTextOption::WrapAtWordBoundaryOrAnywhere);
}

// Answers with the share of its size that a text gets because it is too wide for the sheet. Lines that would
// become too small to read are broken instead.
double FitToSheet(QTextDocument& text, const QSizeF& body)
{
    constexpr double least = 0.5;
    text.setPageSize(body);
    const auto share = [&] {
        return std::min(1.0, body.width() / text.documentLayout()->documentSize().width());
    };
    if (share() < least)
        BreakAllLines(text);
    const double fitting = share();
    text.setPageSize((body / fitting).toSize());
    return fitting;
}

}  // namespace

TTextViewer::TTextViewer(TNqForm* owner) : TArvDokuForm(owner), m_browser(new TBrowser)
{
    m_back = AddTool("LinkBack", "imgBack", "!!Zurück zum Verweis", Qt::Key_Backspace, [this] { GoBack(); });
    Bar().addSeparator();
    AddZoomTools([this](int steps) { Zoom(steps); }, "!!Normale Schriftgröße");

    QPalette colors;
    for (const QPalette::ColorRole role : {QPalette::Base, QPalette::Text})
        colors.setColor(role, Paper().color(role));
    m_browser->setPalette(colors);
    m_browser->setFrameShape(QFrame::NoFrame);
    m_browser->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
    m_browser->setOpenLinks(false);
    m_browser->viewport()->installEventFilter(this);
    connect(m_browser, &QTextBrowser::anchorClicked, this, &TTextViewer::FollowLink, Qt::QueuedConnection);
    connect(m_browser->verticalScrollBar(), &QScrollBar::valueChanged, this, &TTextViewer::Scrolled);
    SetView(m_browser);
}

// Below which a document may have files. Those of a catalogue share their pictures and styles.
QString TTextViewer::Folder() const
{
    const QString own = QFileInfo(ToDiskPath(FileName())).path();
    QStringList shared = {GetConfig().GetPdfPath()};
    if (const TArvDbsNat* updates = GetSession().dbs ? GetDbs().GetUpdateDataBase() : nullptr)
        shared += updates->GetConfig().GetPdfPath();
    for (const QString& folder : std::as_const(shared))
        if (!folder.isEmpty() && IsInside(folder, own))
            return ToDiskPath(folder);
    return own;
}

bool TTextViewer::ReadDocument()
{
    m_word.clear();
    OpenFile(FileName());
    ReturnToDocument();
    return true;
}

void TTextViewer::OpenFile(const QString& fileName)
{
    auto text = std::make_unique<TConfinedText>(fileName, Folder(), Password());
    if (text->IsForBrowser())
        throw NqException(DocumentForBrowserText(fileName));
    const std::unique_ptr<TConfinedText> before(std::exchange(m_text, text.release()));
    const QScopedValueRollback placing(m_isPlacing, true);
    m_text->setParent(this);
    m_text->setLayoutEnabled(false);  // Arrange knows how
    m_browser->setDocument(m_text);
    m_browser->setWordWrapMode(WrapModeOf(fileName));
    m_character = 0;
    Arrange();
    FindHits();
}

void TTextViewer::ReturnToDocument()
{
    m_trail.clear();
    m_back->setEnabled(false);
    if (m_text->FileName() != ToDiskPath(FileName()))
        OpenFile(FileName());
}

void TTextViewer::FollowLink(const QUrl& link)
{
    if (IsHttpUrl(link.toString())) {
        OpenDocumentExternally(link.toString(QUrl::FullyEncoded));
        return;
    }
    if (link.scheme() == "mailto") {
        if (!OpenWithShell(link.toString(QUrl::FullyEncoded)))
            throw NqException("!!Das E-Mail-Programm konnte nicht gestartet werden.");
        return;
    }
    const QString file = m_text->FileOf(link);
    const TDocumentKind kind = GetDocumentKind(file);
    if (kind == TDocumentKind::Html || kind == TDocumentKind::Text) {
        const TPlace here = {m_text->FileName(), m_character};
        if (file != here.fileName)
            OpenFile(file);
        m_trail += here;
        m_back->setEnabled(true);
        ScrollTo(OrderOf(link.fragment()));
    } else if (kind != TDocumentKind::Other || (!file.isEmpty() && !CanFileRun(file))) {
        ShowDocumentSingle(*this, file, link.fragment().remove("page="), QFileInfo(file).fileName());
    } else if (const QString target = m_text->TargetOf(link); file.isEmpty() && !target.isEmpty()) {
        throw NqException(DocumentNotFoundText(target));
    }
}

void TTextViewer::GoBack()
{
    const TPlace place = m_trail.takeLast();
    m_back->setEnabled(!m_trail.isEmpty());
    if (place.fileName != m_text->FileName())
        OpenFile(place.fileName);
    ScrollTo(place.character);
}

void TTextViewer::Zoom(int steps)
{
    m_zoomSteps = steps == 0 ? 0 : std::clamp(m_zoomSteps + steps, -4, 10);
    Arrange();
}

void TTextViewer::Arrange()
{
    if (!m_text)
        return;
    const QScopedValueRollback placing(m_isPlacing, true);
    const double zoom = std::pow(1.125, m_zoomSteps);
    m_text->setLayoutEnabled(false);  // else each of these changes would break all lines anew
    QFont font = m_text->defaultFont();
    font.setPointSizeF(Scaled(textSize) * zoom * 72 / logicalDpiY());
    m_text->setDefaultFont(font);

    const int width = m_browser->viewport()->width();
    const int margin = std::max(Scaled(24), qRound(width - Scaled(longestLine) * zoom) / 2);
    QTextFrameFormat sheet = m_text->rootFrame()->frameFormat();
    sheet.setMargin(Scaled(24));
    sheet.setLeftMargin(margin);
    sheet.setRightMargin(margin);
    m_text->rootFrame()->setFrameFormat(sheet);
    m_text->FitPictures(zoom, std::max(1, width - 2 * margin), devicePixelRatio());
    m_text->setLayoutEnabled(true);
    ScrollTo(m_character, m_partAbove);
}

bool TTextViewer::eventFilter(QObject* watched, QEvent* event)
{
    if (event->type() == QEvent::Resize) {  // the browser has yet to hear of it
        m_isPlacing = true;
        const auto& resize = static_cast<QResizeEvent&>(*event);
        const auto arrange = [this, isWidthNew = resize.size().width() != resize.oldSize().width()] {
            if (isWidthNew)
                Arrange();
            else if (m_text)
                ScrollTo(m_character, m_partAbove);
            m_isPlacing = false;
        };
        QMetaObject::invokeMethod(this, arrange, Qt::QueuedConnection);
    } else if (event->type() == QEvent::Wheel) {
        const auto& wheel = static_cast<QWheelEvent&>(*event);
        if (wheel.modifiers().testFlag(Qt::ControlModifier) && wheel.angleDelta().y() != 0) {
            Zoom(wheel.angleDelta().y() > 0 ? 1 : -1);
            return true;
        }
    }
    return TArvDokuForm::eventFilter(watched, event);
}

void TTextViewer::ScrollTo(int character, double partAbove)
{
    const QScopedValueRollback placing(m_isPlacing, true);
    m_character = std::clamp(character, 0, m_text->characterCount() - 1);
    m_partAbove = partAbove;
    QTextCursor cursor(m_text);
    cursor.setPosition(m_character);
    QScrollBar& bar = *m_browser->verticalScrollBar();
    // This lays the text out to its end. The bar would only hear of it later.
    const int height = qRound(m_text->documentLayout()->documentSize().height());
    bar.setMaximum(std::max(bar.maximum(), height - m_browser->viewport()->height()));
    const int above = std::max(Scaled(16), qRound(partAbove * m_browser->viewport()->height()));
    bar.setValue(m_character == 0 ? 0 : bar.value() + m_browser->cursorRect(cursor).top() - above);
}

void TTextViewer::Scrolled()
{
    if (m_isPlacing)
        return;
    const bool isAtTop = m_browser->verticalScrollBar()->value() == 0;
    m_character = isAtTop ? 0 : m_browser->cursorForPosition({0, Scaled(24)}).position();
    m_partAbove = 0;
}

int TTextViewer::OrderOf(const QString& position) const
{
    return position.startsWith(u'@') ? position.mid(1).toInt() : m_text->FindAnchor(position).value_or(0);
}

void TTextViewer::ShowTarget(const QString& position)
{
    ReturnToDocument();
    ScrollTo(OrderOf(position));
}

std::optional<QString> TTextViewer::ReadersPosition() const
{
    if (m_text->FileName() != ToDiskPath(FileName()))
        return {};
    return u'@' + QString::number(m_character);
}

QStringList TTextViewer::MarkWord(const QString& word)
{
    ReturnToDocument();
    m_word = word;
    return FindHits();
}

QStringList TTextViewer::FindHits()
{
    m_hits.clear();
    QStringList hits;
    // The text has a character for each position of the document.
    for (const QRegularExpressionMatch& match : PatternOfAnyWord(m_word).globalMatch(m_text->toPlainText())) {
        QTextCursor found(m_text);
        found.setPosition(int(match.capturedStart()));
        found.setPosition(int(match.capturedEnd()), QTextCursor::KeepAnchor);
        m_hits += found;
        hits += QString("1,%1,%2")
                    .arg(found.selectionStart() - found.block().position())
                    .arg(found.blockNumber());
    }
    MarkHits(-1);
    return hits;
}

void TTextViewer::MarkHits(int current)
{
    QList<QTextEdit::ExtraSelection> marks;
    for (const QTextCursor& hit : std::as_const(m_hits)) {
        QTextCharFormat format;
        format.setForeground(Paper().text());
        format.setBackground(
            ColorOf(marks.size() == current ? TSpecialColor::MarkedHotspot : TSpecialColor::SearchHitGround,
                    Paper()));
        marks += {hit, format};
    }
    m_browser->setExtraSelections(marks);
}

void TTextViewer::ShowHit(int index)
{
    ReturnToDocument();
    MarkHits(index);
    ScrollTo(m_hits.value(index).selectionStart(), 1.0 / 3);
}

void TTextViewer::PrintOn(const TPrintRequest& request)
{
    const QSize body =
        (TPaintedPages::GetSheetSize(request) / dotsPerPixel).shrunkBy(QMargins() + printedMargin);
    QImage ruler(1, 1, QImage::Format_RGB32);  // by which points become pixels, whatever the screen is
    ruler.setDotsPerMeterX(DpiToDotsPerMetre(96));
    ruler.setDotsPerMeterY(DpiToDotsPerMetre(96));
    TConfinedText text(m_text->FileName(), Folder(), Password());
    QFont font = text.defaultFont();
    font.setPointSize(10);
    font.setHintingPreference(QFont::PreferNoHinting);
    text.setDefaultFont(font);
    text.setUseDesignMetrics(true);
    text.documentLayout()->setPaintDevice(&ruler);
    text.setDocumentMargin(0);
    text.FitPictures(1, body.width(), dotsPerPixel);
    SetWrapMode(text, WrapModeOf(FileName()));
    const double share = FitToSheet(text, body);

    QFont numberFont = font;
    numberFont.setPixelSize(12);
    const auto paint = [&](int page, QPainter& painter, const QRect&) {
        painter.scale(dotsPerPixel, dotsPerPixel);
        painter.translate(printedMargin, printedMargin);
        painter.setFont(numberFont);
        painter.drawText(QRect(0, body.height(), body.width(), printedMargin * 2 / 3),
                         Qt::AlignRight | Qt::AlignBottom, QString::number(page + 1));
        QAbstractTextDocumentLayout::PaintContext context;
        const QSizeF part = text.pageSize();
        // A picture at the top of the next page begins a little above it.
        context.clip = QRectF({0, page * part.height()}, part + QSizeF(printedMargin, -1));
        context.palette = Paper();
        painter.scale(share, share);
        painter.translate(0, -context.clip.top());
        painter.setClipRect(context.clip);
        text.documentLayout()->draw(&painter, context);
    };
    TPaintedPages{.title = PrintTitle(), .count = text.pageCount(), .paint = paint}.Print(request);
}
