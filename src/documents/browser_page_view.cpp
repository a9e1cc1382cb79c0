/*
 * Shows one HTML document in a browser widget that a helper library makes, and lets its callers
 * scroll, search, zoom and print it. Open and ReturnTo put the new folder into m_document before
 * the browser starts, because the browser reads the page's files back through it. Questions to the
 * page go through Ask, which runs a script and lets messages through until the answer comes.
 * Scrolling ends in SetPlace, which keeps the place asked for beside the one reached. Print takes
 * a snapshot of the page, has TBrowserPages make a PDF document of it and puts its sheets on
 * paper.
 */
#include "documents/browser_page_view.h"

#include "documents/browser_pages.h"
#include "documents/document_files.h"
#include "documents/document_folder.h"
#include "documents/page_address.h"
#include "foundation/system/errors.h"
#include "foundation/system/helper_programs.h"
#include "foundation/system/message_pump.h"
#include "foundation/system/user_prompts.h"
#include "foundation/text/search_words.h"
#include "imaging/pdf_document.h"
#include "interface/forms/form_building.h"
#include "interface/style/looks.h"
#include "pictures/raster/raster.h"
#include "printing/painted_pages.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QLibrary>
#include <QPainter>
#include <QPointer>
#include <QVBoxLayout>
#include <cmath>

namespace {

constexpr double printedMargin = 52;  // pixels of HTML; with that of most pages it makes two centimetres
// HTML counts 96 pixels to the inch and PDF 72 points, so the margin of 52 pixels is 39 points.
constexpr double dotsPerPixel = TPaintedPages::Resolution / 96.0;
constexpr double pointsPerPixel = 72 / 96.0;
constexpr std::chrono::seconds longestAnswer(5);

// The quotes make it a string literal for the scripts below. The white palette keeps the colour
// independent of that of the window.
QString CssOf(TSpecialColor color) { return u'\'' + ColorOf(color, QPalette(Qt::white)).name() + u'\''; }

// The result tells whether the user has agreed; a mere message counts as agreed.
bool TellForPage(const QString& text, bool isQuestion)
{
    TUserPrompts& user = TUserPrompts::Current();
    if (isQuestion)
        return user.Ask(text, TPromptKind::Confirmation, PromptOk | PromptCancel, PromptOk) == PromptOk;
    user.Tell(text, TPromptKind::Information);
    return true;
}

}  // namespace

TBrowserPageView::TBrowserPageView() : m_layout(MakeTightLayout<QVBoxLayout>(this)) {}

TBrowserPageView::~TBrowserPageView() = default;

void TBrowserPageView::MakeBrowser()
{
    // Resolved once for the whole process. A failure is remembered, too, and then m_browser stays
    // empty.
    static const auto make =
        reinterpret_cast<TMakeHtmlView*>(QLibrary::resolve(FindHelperProgram("html_view"), makeHtmlViewName));
    if (!make)
        return;
    // The calls look up m_document when they are made, so exchanging it is enough to send the
    // browser to other files.
    const THtmlViewCalls calls = {
        .readFile = [this](const QUrl& file) { return m_document->ReadLinkedFile(file); },
        .followLink =
            [this](const QUrl& link, bool isByUser) {
                if (isByUser)
                    emit LinkClicked(link);
                else
                    emit LedOn(link);
            },
        .goneTo =
            [this](const QUrl& page) {
                // Document() and the reading of files have to follow the page that is shown. The
                // new folder is made from the old one before that is released.
                if (!m_document->FileOf(page).isEmpty())
                    m_document = std::make_unique<TDocumentFolder>(m_document->Linked(page));
            },
        .stepTaken = [this] { emit StepTaken(); },
        .zoom = [this](int steps) { Zoom(steps); },
        .print = [this] { emit PrintWanted(); },
        .tell = &TellForPage};
    // This deletes the former browser together with its steps and its zoom, which is why the zoom
    // is set again below.
    m_browser.reset(make(calls));
    m_layout->addWidget(m_browser.get());
    setFocusProxy(m_browser.get());
    UpdateZoom();
}

// True says that loading has ended, not that it went well, so callers ask IsLoaded afterwards.
bool TBrowserPageView::WaitForPage(TProgressPrompt& progress) const
{
    const auto isDone = [this] { return !m_browser->IsLoading(); };
    while (!LetMessagesThroughUntil(isDone, std::chrono::milliseconds(100)))
        if (progress.IsCancelled())
            return false;
    return true;
}

void TBrowserPageView::Open(const TDocumentFolder& document)
{
    if (!m_browser)
        MakeBrowser();
    ReadDocumentBytes(document.FileName(), document.Password());  // says what is wrong with it
    if (!m_browser)
        throw NqException(DocumentForBrowserText(document.FileName()));
    // The old folder is kept for the way back. It also keeps the parameter alive when a caller
    // passes this view's own Document().
    std::unique_ptr<TDocumentFolder> before =
        std::exchange(m_document, std::make_unique<TDocumentFolder>(document));
    m_askedPlace = m_reachedPlace = 0;
    const std::unique_ptr<TProgressPrompt> progress =
        TUserPrompts::Current().StartProgress("!!Laden...", true);
    bool isCancelled = false;
    int triesLeft = 3;  // what the browser does to the page before may end this one, too
    // Loads three times at most; a cancel ends the tries early.
    do {
        m_browser->Load(MakePageAddress(document.FileName(), document.Query()));
        isCancelled = !WaitForPage(*progress);
    } while (!m_browser->IsLoaded() && !isCancelled && --triesLeft > 0);
    // Otherwise FindAnchor would answer from the list of the page before.
    m_anchorsAge.invalidate();
    if (m_browser->IsLoaded())
        return;
    MakeBrowser();  // a page may keep the old one too busy to answer
    // The folder comes back first, since the browser reads through it. This load is not waited
    // for.
    if (before) {
        m_document = std::move(before);
        m_browser->Load(MakePageAddress(m_document->FileName(), m_document->Query()));
    }
    throw NqException(DocumentForBrowserText(document.FileName()));
}

bool TBrowserPageView::ReturnTo(const TDocumentFolder& document, int step)
{
    // Step() gives 0 while there is no browser, so 0 is no step to return to.
    if (!m_browser || step == 0)
        return false;
    if (!m_browser->HasStep(step)) {
        m_browser->ForgetSteps();  // else what is loaded in its place would get the number of one behind it
        return false;
    }
    if (step == m_browser->Step())
        return m_browser->IsLoaded();
    ReadDocumentBytes(document.FileName(), document.Password());  // says what is wrong with it
    m_document = std::make_unique<TDocumentFolder>(document);
    m_browser->GoToStep(step);
    // The prompt lives until the end of this statement, which is as long as the wait. A cancel
    // shows in IsLoaded below.
    WaitForPage(*TUserPrompts::Current().StartProgress("!!Laden...", true));
    m_anchorsAge.invalidate();
    return m_browser->IsLoaded();
}

// Gives an invalid value without a loaded page or after five seconds of silence; callers turn that
// into 0, an empty text or an empty list. Messages run meanwhile, so the view may change during
// the call.
QVariant TBrowserPageView::Ask(const QString& script) const
{
    if (!m_browser || !m_browser->IsLoaded())
        return {};
    // Shared with the callback, because the answer may come after this function has stopped
    // waiting and returned.
    const auto answer = std::make_shared<std::optional<QVariant>>();
    m_browser->Run(script, [answer](const QVariant& value) { *answer = value; });
    LetMessagesThroughUntil([&] { return answer->has_value(); }, longestAnswer);
    return answer->value_or(QVariant());
}

void TBrowserPageView::Zoom(int steps)
{
    // Zero goes back to the plain size. The limits stand for factors of about 0.62 and 3.25.
    m_zoomSteps = steps == 0 ? 0 : std::clamp(m_zoomSteps + steps, -4, 10);
    UpdateZoom();
}

void TBrowserPageView::UpdateZoom()
{
    m_anchorsAge.invalidate();
    if (m_browser)
        m_browser->SetZoom(Scaled(100) / 100.0 * std::pow(1.125, m_zoomSteps));
}

bool TBrowserPageView::IsAtReachedPlace() const
{
    // Less than two pixels of difference count as no scrolling. Without a browser there is nothing
    // to wait for.
    return !m_browser || std::abs(m_browser->ScrolledBy() - m_reachedPlace) < 2;
}

int TBrowserPageView::Place() const
{
    // If 1000 was asked for and the page ends at 900, this gives 1000 until somebody scrolls; at
    // 850 it gives 850.
    return IsAtReachedPlace() ? m_askedPlace : qRound(m_browser->ScrolledBy());
}

// The browser learns later how far its page has been scrolled.
void TBrowserPageView::SetPlace(const QVariant& asked, const QVariant& reached)
{
    m_askedPlace = qRound(asked.toDouble());
    m_reachedPlace = reached.toDouble();
    // Without this wait Place would take the old position for a scroll by the user.
    LetMessagesThroughUntil([this] { return IsAtReachedPlace(); }, std::chrono::milliseconds(500));
}

void TBrowserPageView::resizeEvent(QResizeEvent* event)
{
    m_anchorsAge.invalidate();
    TPageView::resizeEvent(event);
}

void TBrowserPageView::TakeAnchors(const QVariant& places) const
{
    m_anchors = places.toMap();
    m_anchorsAge.start();
}

// Waits for the page only when there is no valid list. A list older than a second still answers
// this call, while a new one is fetched for later calls.
std::optional<int> TBrowserPageView::FindAnchor(const QString& name) const
{
    if (!m_anchorsAge.isValid()) {
        TakeAnchors(Ask("viewer.anchors()"));
    } else if (m_browser && m_anchorsAge.hasExpired(1000)) {
        // Restarted before the answer is there, so that calls in the meantime don't ask again.
        m_anchorsAge.start();
        m_browser->Run("viewer.anchors()", [self = QPointer(this)](const QVariant& places) {
            if (self)
                self->TakeAnchors(places);
        });
    }
    return m_anchors.contains(name) ? std::optional(qRound(m_anchors[name].toDouble())) : std::nullopt;
}

void TBrowserPageView::ScrollTo(int place)
{
    SetPlace(place, Ask(QString("viewer.scrollTo(%1)").arg(place)));
}

TViewPlace TBrowserPageView::PlaceInView() const
{
    return {Place(), m_browser ? m_browser->ScrolledBy() : 0};
}

void TBrowserPageView::ShowPlace(const TViewPlace& place)
{
    // Fixed notation keeps the digits: by default an offset of 1234567 would be written as
    // 1.23457e+06.
    SetPlace(place.place, Ask(QString("viewer.scrollTo(%1, %2)").arg(place.place).arg(place.offset, 0, 'f')));
}

// The matches are pairs of offsets into the text that the page has given, and go back to it as one
// list. Two hits are named "1,0,0" and "1,0,1"; the last number is the position of the pair in
// that list.
QStringList TBrowserPageView::MarkWord(const QString& word)
{
    Ask("viewer.unmark()");
    QStringList hits;
    QJsonArray places;
    for (const QRegularExpressionMatch& match :
         PatternOfAnyWord(word).globalMatch(Ask("viewer.text()").toString())) {
        hits += QString("1,0,%1").arg(hits.size());
        places += QJsonArray{match.capturedStart(), match.capturedEnd()};
    }
    Ask("viewer.mark(" + QString::fromLatin1(QJsonDocument(places).toJson(QJsonDocument::Compact)) + ", " +
        CssOf(TSpecialColor::SearchHitGround) + u')');
    return hits;
}

void TBrowserPageView::ShowHit(int index)
{
    const QVariantList places =
        Ask(QString("viewer.showMark(%1, ").arg(index) + CssOf(TSpecialColor::MarkedHotspot) + ", " +
            CssOf(TSpecialColor::SearchHitGround) + u')')
            .toList();
    // The page answers with the place of the mark and the place reached. Without an answer both
    // become 0.
    SetPlace(places.value(0), places.value(1));
}

void TBrowserPageView::Print(const TPrintRequest& request, const QString& title)
{
    // What the margins leave of the sheet, in pixels of HTML: A4 has about 794 by 1123 of them,
    // which leaves 690 by 1019.
    const QSizeF body =
        (QSizeF(TPaintedPages::GetSheetSize(request)) / dotsPerPixel).shrunkBy(QMarginsF() + printedMargin);
    // The address of the page and its HTML as it is now, which may differ from the stored file.
    const QVariantList page = Ask("viewer.snapshot()").toList();
    const std::optional<QByteArray> sheets = TBrowserPages::Instance().Print(
        m_document->Linked(FromPageAddress(page.value(0).toUrl())), page.value(1).toString().toUtf8(), body);
    TPdfDocument pdf;
    if (!sheets || !pdf.OpenBytes(*sheets))
        throw NqException(DocumentForBrowserText(m_document->FileName()));
    const auto paint = [&](int sheet, QPainter& painter, const QRect&) {
        const QImage picture = pdf.PaintPage(sheet, (body * dotsPerPixel).toSize());
        if (picture.isNull())
            throw NqException("!!Die Seite kann nicht angezeigt werden");
        // From here on the painter counts in pixels of HTML instead of dots.
        painter.scale(dotsPerPixel, dotsPerPixel);
        painter.drawImage(QRectF({printedMargin, printedMargin}, body), ToPlainImage(picture));
        QFont numberFont = font();
        numberFont.setPixelSize(12);
        painter.setFont(numberFont);
        painter.drawText(
            QRectF(printedMargin, body.height() + printedMargin, body.width(), printedMargin * 2 / 3),
            Qt::AlignRight | Qt::AlignBottom, QString::number(sheet + 1));
    };
    // The same layout for PDF output, in points: the body gets its margins back, so A4 is about
    // 595 by 842 again.
    const auto copy = [&](const QList<int>& pages) {
        return pdf.CopyPages({.pages = pages,
                              .sheet = (body + QSizeF(2, 2) * printedMargin) * pointsPerPixel,
                              .numberedMargin = printedMargin * pointsPerPixel});
    };
    // Both functions refer to local variables and can't be used after this call.
    TPaintedPages{.title = title, .count = int(pdf.PageSizes().size()), .paint = paint, .copy = copy}.Print(
        request);
}
