/*
 * Loads an SVG drawing from a file, an http address or a stream, as a picture to paint and an
 * object tree that holds its texts. A load starts with ReleaseViewer; then Load has Read parse the
 * bytes, on a pool thread if loading is asynchronous, and DocumentLoaded takes the result. A
 * counter raised by each release lets results of an overtaken load be dropped. Texts are measured
 * when first asked for and kept until the drawing changes. The other methods convert between view
 * pixels, drawing pixels, document units and view box units.
 */
#include "imaging/svg_view.h"

#include "foundation/files/checked_files.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/message_pump.h"
#include "foundation/text/translation.h"
#include "foundation/text/urls.h"
#include "interface/forms/waiting.h"
#include "pictures/svg/svg_export.h"

#include <QFileInfo>
#include <QMenu>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QPromise>
#include <QThreadPool>
#include <future>

namespace {

QByteArray Download(const QString& address)
{
    const auto waitCursor = CreateWaitCursor();
    QNetworkAccessManager network;
    // Without an argument Qt's default timeout applies, so a stalled server ends in an error and
    // the loop below quits.
    network.setTransferTimeout();
    QNetworkReply* reply = network.get(QNetworkRequest(QUrl(address)));
    QEventLoop loop;
    QObject::connect(reply, &QNetworkReply::finished, &loop, &QEventLoop::quit);
    LetMessagesThroughUntilQuit(loop);
    if (reply->error() != QNetworkReply::NoError)  // its own text holds the address, and that a password
        throw NqException(TranslateText("!!Die Zeichnung kann nicht angezeigt werden"));
    return reply->readAll();
}

// Scales the pixel size so that its width becomes the root's own; the proportions stay those of
// the picture. With 800 by 400 pixels and a width of 200 the result is 200 by 100. If either
// attribute is missing, zero or a percentage, the pixel size stands.
QSizeF ReadDocumentSize(const TSvgSvgElement& root, const QSizeF& pixels)
{
    const auto number = [&](const QString& name) {
        const QString text = root.GetAttribute(name);
        return text.contains(u'%') ? 0 : ReadSvgNumbers(text).value(0);
    };
    const double width = std::min(number("width"), 1e9);
    return width > 0 && number("height") > 0 ? pixels * (width / pixels.width()) : pixels;
}

// Office programs put the words of a text deep into its spans, and several callouts into one text.
QList<TSvgTextContentElement> FindCallouts(const TSvgElement& element, bool looksIntoSpans)
{
    const TSvgTextContentElement text = {element};
    if (!text.GetText().simplified().isEmpty())
        return {text};
    QList<TSvgTextContentElement> callouts;
    // Reached only when the element has no words of its own. In "tspan" mode the caller already
    // lists nested spans one by one, so descending here would find them twice.
    for (auto child = element.GetFirstChild(); looksIntoSpans && child; child = child->GetNextSibling())
        if (child->GetNodeName() == "tspan" || child->GetNodeName() == "a")
            callouts += FindCallouts(*child, looksIntoSpans);
    return callouts;
}

}  // namespace

TNqSvg::TNqSvg(QWidget* parent) : TFlatView(parent), m_menu(new QMenu(this))
{
    // In the DOM a mouse event is a UI event too, so the narrower type is tested first.
    m_listener->SetOnEvent([this](const TEvent& event) {
        if (const auto* mouseEvent = dynamic_cast<const TMouseEvent*>(&event))
            HandleSvgMouseEvent(*mouseEvent);
        else if (const auto* viewEvent = dynamic_cast<const TUIEvent*>(&event))
            OnSvgDomEvent(*viewEvent);
    });
}

// The listener's callback holds a bare pointer to this view, so it must leave the root, which
// others may still hold.
TNqSvg::~TNqSvg() { Listen(false); }

void TNqSvg::LoadFromFile(const QString& fileName)
{
    ReleaseViewer();
    m_fileName = fileName;
    if (fileName.isEmpty())
        return;
    // Download lets messages through, so meanwhile this view may be deleted or told to load
    // something else. The number is taken after ReleaseViewer has raised it.
    const auto isStillWanted = [self = QPointer(this), number = m_loadNumber] {
        return self && self->m_loadNumber == number;
    };
    QByteArray bytes;
    QString folder;
    try {
        if (IsHttpUrl(fileName)) {
            bytes = Download(fileName);
        } else {
            TSourceFile file(fileName);
            bytes = file.readAll();
            folder = QFileInfo(file).absolutePath();
        }
    } catch (const NqException& failure) {
        if (isStillWanted())
            DocumentLoaded({.error = failure.Text()});
        return;
    }
    if (isStillWanted())
        Load(bytes, folder);
}

bool TNqSvg::LoadFromStreamDefault(QIODevice& stream)
{
    ReleaseViewer();
    m_fileName = "FileStream.svg";
    stream.seek(0);
    Load(stream.readAll(), {});
    // An asynchronous load has only begun here, so true doesn't yet mean that the drawing could be
    // read.
    return m_asyncLoading || IsLoaded();
}

TNqSvg::TDrawing TNqSvg::Read(const QByteArray& bytes, const QString& folder)
{
    TDrawing drawing;
    QString treeError;
    // The two take about as long, so they run side by side.
    auto parsing = std::async(std::launch::async, [&] { return TSvgDocument::Parse(bytes, treeError); });
    drawing.picture = TSvgPicture::Load(bytes, drawing.error, folder);
    // Waits for the parser, which writes treeError by reference; the text may be read only after
    // this.
    std::optional<TSvgDocument> document = parsing.get();
    if (!drawing.picture)
        return drawing;
    drawing.documentSize = drawing.picture->Size();
    drawing.root = document ? document->GetRootElement() : std::nullopt;
    if (!drawing.root) {
        LogFailure("The texts of a drawing could not be read: " + treeError);
        return drawing;
    }
    document->SetViewportSize(drawing.picture->Size());
    drawing.documentSize = ReadDocumentSize(*drawing.root, drawing.picture->Size());
    for (auto child = drawing.root->GetFirstChild(); child; child = child->GetNextSibling())
        drawing.useTextElements &= child->GetNodeName() != "svgmaker:init";
    return drawing;
}

void TNqSvg::Load(const QByteArray& bytes, const QString& folder)
{
    if (!m_asyncLoading)
        return DocumentLoaded(Read(bytes, folder));
    // QPromise can only be moved; the shared pointer lets the task be copied. The task holds
    // nothing of the view, so it may outlive it.
    const auto promise = std::make_shared<QPromise<TDrawing>>();
    auto* watcher = new QFutureWatcher<TDrawing>(this);
    // Connected before the future is set, so that the end can't be missed. The watcher belongs to
    // the view and goes with it.
    connect(watcher, &QFutureWatcherBase::finished, this, [this, watcher, number = m_loadNumber] {
        watcher->deleteLater();
        if (number == m_loadNumber)
            DocumentLoaded(watcher->result());
    });
    promise->start();
    watcher->setFuture(promise->future());
    RenderThreads().start([promise, bytes, folder] {
        promise->addResult(Read(bytes, folder));
        promise->finish();
    });
}

void TNqSvg::ReleaseViewer()
{
    // The number comes first, to make loads under way stale. Listen needs the old root, so it must
    // run before the drawing is cleared.
    ++m_loadNumber;
    Listen(false);
    ClearLinks();
    m_drawing = {};
    m_texts.reset();
    m_elementUnderMouse.reset();
    SetDrawing({});
}

void TNqSvg::DocumentLoaded(TDrawing drawing)
{
    m_drawing = std::move(drawing);
    m_texts.reset();
    // The painter gets its own copy of the picture and so doesn't depend on m_drawing.
    if (const std::optional<TSvgPicture> picture = m_drawing.picture) {
        SetDrawing(
            {.bounds = QRectF({0, 0}, picture->Size()), .render = [picture](const QRectF& area, QSize size) {
                 return picture->RenderPart(area, size);
             }});
    } else {
        LogFailure("A drawing could not be read: " + m_drawing.error);
    }
    Listen(true);
    emit Loaded();
}

const std::vector<TNqSvg::TText>& TNqSvg::Texts() const
{
    if (m_texts)
        return *m_texts;
    // The list counts as filled from here on: what the deadline cuts off stays missing until the
    // next load.
    std::vector<TText>& texts = m_texts.emplace();
    if (!m_drawing.root)
        return texts;
    const QDeadlineTimer deadline(std::chrono::seconds(5));  // the window waits
    const auto addTextsOf = [&](const TSvgElement& holder) {
        for (const QString& name :
             {UseTextElements() ? QString("text") : QString("tspan"), QString("textPath")}) {
            QList<TSvgElement> elements = holder.GetElementsByTagName(name);
            // GetElementsByTagName finds descendants only, so a holder that is itself a text is
            // added by hand.
            if (holder.GetNodeName() == name)
                elements.prepend(holder);
            for (const TSvgElement& element : std::as_const(elements)) {
                if (deadline.hasExpired())
                    return false;
                for (const TSvgTextContentElement& text : FindCallouts(element, UseTextElements()))
                    if (text.IsDisplayed())
                        texts.push_back({text, text.GetText().simplified(), text.GetTextBounds(),
                                         text.GetCTM(), !holder.IsSame(*m_drawing.root)});
            }
        }
        return true;
    };
    if (!addTextsOf(*m_drawing.root) || !m_drawing.root->VisitPlacedTexts(addTextsOf))
        LogFailure("Not all texts of a drawing could be measured in time.");
    return texts;
}

void TNqSvg::LoadTextLinks(THotSpotLinksArray& links) const
{
    const auto thousandths = [](double units) {
        // Adding 0 turns a negative zero into a plain one: -0.0004 units round to -0, which would
        // read "-0".
        return QString::number(std::round(units * 1000) + 0, 'f', 0);
    };
    links.Clear();
    for (const TText& text : Texts())
        links.AddSenRow(text.key, "N", thousandths(text.bounds.left()), thousandths(text.bounds.top()),
                        thousandths(text.bounds.right()), thousandths(text.bounds.bottom()));
}

double TNqSvg::UnitsPerDrawingPixel() const
{
    return Picture() ? m_drawing.documentSize.width() / Picture()->Size().width() : 0;
}

TNqSvg::TFitMetrics TNqSvg::GetFitMetrics() const
{
    const TViewport& viewport = Viewport();
    // The fitted view measured in drawing pixels, less the drawing: the room of both sides
    // together, hence the half below. A view of 1000 by 500 shows a drawing of 100 by 100 at scale
    // 5, so 200 by 100 less 100 by 100 leaves 50 on the left and right and none above.
    const QSizeF room = viewport.View().size() / viewport.FitScale() - viewport.Bounds().size();
    return {.unitsPerPixel = UnitsPerDrawingPixel() / viewport.Scale(),
            .margin = QPointF(room.width(), room.height()) / 2 * UnitsPerDrawingPixel()};
}

QPointF TNqSvg::ViewToDocument(const QPointF& inView) const
{
    return Viewport().ToImage(inView) * UnitsPerDrawingPixel();
}

QTransform TNqSvg::ViewBoxToDrawing() const
{
    if (!m_drawing.root)
        return {};
    // QTransform applies the left factor first: the corner is added, then the root's matrix leads
    // to drawing pixels. Read sets a root only beside a picture, so Picture() holds one here.
    const QPointF corner = Picture()->ViewBox().topLeft();
    return QTransform::fromTranslate(corner.x(), corner.y()) * m_drawing.root->GetCTM();
}

QPointF TNqSvg::ViewToViewBox(const QPointF& inView) const
{
    return IsLoaded() ? ViewBoxToDrawing().inverted().map(Viewport().ToImage(inView)) : QPointF();
}

void TNqSvg::CenterOnDocumentPoint(const QPointF& point)
{
    if (IsLoaded())
        CenterOn(point / UnitsPerDrawingPixel());
}

void TNqSvg::CenterOnViewBoxPoint(const QPointF& point) { CenterOn(ViewBoxToDrawing().map(point)); }

QImage TNqSvg::CopyViewToBitmap(int longSide) const
{
    QSize size(longSide, longSide);
    return Picture() ? RenderToBitmap(*Picture(), size) : QImage();
}

void TNqSvg::ShowContextMenu()
{
    m_menu->clear();
    const auto add = [&](const QString& text, double zoom) {
        // An entry that would change nothing is greyed: at zoom 100, shrinking is clamped to 100
        // again.
        const int percent = std::clamp(qRound(zoom), 100, GetMaxZoom());
        m_menu->addAction(TranslateText(text), this, [this, percent] { SetZoom(percent); })
            ->setEnabled(percent != GetZoom());
    };
    add("!!Vergrößern", GetZoom() * zoomStep);
    add("!!Verkleinern", GetZoom() / zoomStep);
    add("!!Ganze Zeichnung zeigen", 100);
    m_menu->popup(QCursor::pos());
}
