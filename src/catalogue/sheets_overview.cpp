/*
 * Shows drawings with captions in a scrolling grid and loads them bit by bit. Changes of entries
 * or sizes queue one LayoutAll, which places the entries and starts m_loadTimer. Each run of
 * LoadNextEntry looks after the viewers that are painting, starts at most one more drawing, and
 * sets the timer again while work is left. An entry swaps its viewer for a picture once that is
 * sharp. Keys and clicks arrive through eventFilter and reach the owner as queued signals.
 */
#include "catalogue/sheets_overview.h"

#include "foundation/files/checked_files.h"
#include "imaging/flat_view.h"
#include "imaging/image_viewer.h"
#include "interface/forms/form_building.h"
#include "interface/style/enter_key.h"
#include "interface/style/looks.h"
#include "interface/style/shapes.h"

#include <QBuffer>
#include <QFileInfo>
#include <QKeyEvent>
#include <QScrollArea>
#include <QScrollBar>
#include <QStyle>
#include <QTimer>
#include <QVBoxLayout>

namespace {

constexpr int mostPaintedAtOnce = 4;
constexpr int pauseForPainting = 50;     // milliseconds
constexpr int pauseAfterResizing = 250;  // the user may be drawing the window's edge

}  // namespace

// TZeichnung: an entry with a caption, and below it the drawing in a frame. The viewer that has painted the
// drawing is deleted, since it holds it in full size, and there may be a hundred. Only a model keeps its
// viewer.
class TZeichnung : public QWidget
{
public:
    TZeichnung(QWidget* parent, const QString& entryKey, const QStringList& caption,
               TFormPreview::TProvider entryProvider)
        : QWidget(parent),
          m_key(entryKey),
          m_provider(std::move(entryProvider)),
          m_caption(caption)
    {
        // Makes Qt repaint the entry when the mouse enters or leaves, which the border in
        // paintEvent depends on.
        setAttribute(Qt::WA_Hover);
    }

    void Place(const QRect& place, int captionHeight)
    {
        m_captionHeight = captionHeight;
        setGeometry(place);
        if (m_viewer)
            m_viewer->setGeometry(PicturePlace());
        // A picture of the wrong size is due again, but is drawn scaled until the new one is
        // ready. An entry without a picture keeps its state: it is waiting, being painted, or has
        // yielded nothing.
        m_isToRead |= HasPicture() && m_picture.deviceIndependentSize().toSize() != PicturePlace().size();
        update();
    }

    bool IsToRead() const { return m_isToRead && m_provider; }
    bool HasPicture() const { return !m_picture.isNull(); }
    void ReadAgain() { m_isToRead |= HasPicture(); }

    void Read(const QString& password)
    {
        // Reset before the provider runs, so that a drawing that fails isn't tried again and
        // again.
        m_isToRead = false;
        QBuffer stream;
        QString fileType;
        stream.open(QIODevice::ReadWrite);
        m_provider(m_key, fileType, stream);
        // The provider leaves the stream at its end, and the viewer has to read from the start.
        stream.seek(0);
        if (stream.size() == 0)
            return;
        CloseViewer();
        m_viewer = new TNqImgViewer(this);
        m_viewer->setAttribute(Qt::WA_TransparentForMouseEvents);
        m_viewer->SetCryptPassword(password);
        m_viewer->SetAsyncLoading(true);
        m_viewer->setGeometry(PicturePlace());
        // While an old picture can be shown, the new viewer works hidden, and nothing flickers.
        m_viewer->setVisible(!HasPicture());
        // The signal may come with nothing loaded, or after the viewer was closed; both are
        // checked.
        connect(m_viewer, &TNqImgViewer::Loaded, this, [this] {
            if (m_viewer && !m_viewer->IsLoaded())
                CloseViewer();
        });
        // No part of the viewer may take the focus, because the arrow keys are handled at the
        // scroll area.
        if (!m_viewer->LoadFromStream(&stream, fileType))
            CloseViewer();
        else
            for (QWidget* part : m_viewer->findChildren<QWidget*>())
                part->setFocusPolicy(Qt::NoFocus);
    }

    // False once there is nothing more to wait for.
    bool IsPainting()
    {
        // Anything but a flat view, such as a model, isn't waited for and keeps its viewer.
        const auto* view = m_viewer ? qobject_cast<TFlatView*>(m_viewer->Gear()) : nullptr;
        if (!view)
            return false;
        // This paints the viewer even while it is hidden. The result is kept only if the view is
        // sharp by then; otherwise the next run of the timer grabs again.
        const QPixmap picture = m_viewer->grab();
        if (!view->IsSharp())
            return true;
        m_picture = picture;
        CloseViewer();
        update();
        return false;
    }

    void LeaveView()
    {
        // An unfinished drawing or a model is read anew when it comes near again. A finished
        // picture has no viewer any more and simply stays.
        m_isToRead |= m_viewer != nullptr;
        CloseViewer();
    }

    bool isCurrent = false;
    bool isMarked = false;

protected:
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        const int lineHeight = fontMetrics().height();
        // Draws only lines that fit as a whole. With a font height of 16 and a caption height of
        // 36, these are two, as a third would need 48.
        for (int line = 0; (line + 1) * lineHeight <= m_captionHeight; ++line)
            painter.drawText(QRect(0, line * lineHeight, width(), lineHeight), Qt::AlignCenter,
                             fontMetrics().elidedText(m_caption.value(line), Qt::ElideRight, width()));
        const QColor ground = isCurrent ? palette().color(QPalette::AlternateBase) : QColor();
        const QPalette::ColorRole border = isMarked                    ? QPalette::Link
                                           : isCurrent || underMouse() ? QPalette::Dark
                                                                       : QPalette::Mid;
        PaintRoundBox(painter, Frame(), ground, palette().color(border), isMarked ? 2 : 1);
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        if (HasPicture())
            painter.drawPixmap(PicturePlace(), m_picture);
    }

private:
    QRect Frame() const { return rect().adjusted(0, m_captionHeight, 0, 0); }
    QRect PicturePlace() const { return Frame().adjusted(Scaled(6), Scaled(6), -Scaled(6), -Scaled(6)); }

    void CloseViewer()
    {
        // The member is emptied first, so that nothing reaches a viewer that is about to go.
        if (TNqImgViewer* viewer = std::exchange(m_viewer, nullptr)) {
            viewer->hide();
            viewer->deleteLater();  // it may be loading
        }
    }

    const QString m_key;
    const TFormPreview::TProvider m_provider;
    const QStringList m_caption;
    int m_captionHeight = 0;
    bool m_isToRead = true;
    TNqImgViewer* m_viewer = nullptr;
    QPixmap m_picture;  // as the viewer has painted it
};

TFormPreview::TFormPreview(TNqForm* owner)
    : TNqForm(owner),
      m_scrollBox(new QScrollArea),
      m_loadTimer(new QTimer(this))
{
    m_scrollBox->setObjectName("ScrollBox");
    m_scrollBox->setFrameShape(QFrame::NoFrame);
    m_scrollBox->setWidget(new QWidget);
    m_scrollBox->widget()->setToolTip("!!Ein Doppelklick zeigt das Blatt groß.");
    SetGround(*m_scrollBox->widget(), QPalette::Base);
    SetGround(*m_scrollBox->viewport(), QPalette::Base);
    // The filter sees the area's resizing, showing and key presses before the area itself does.
    m_scrollBox->installEventFilter(this);
    MakeTightLayout<QVBoxLayout>(this)->addWidget(m_scrollBox);

    // Each start replaces one that is pending, so a burst of scroll steps ends in a single run.
    m_loadTimer->setSingleShot(true);
    connect(m_loadTimer, &QTimer::timeout, this, &TFormPreview::LoadNextEntry);
    for (const QScrollBar* bar : {m_scrollBox->horizontalScrollBar(), m_scrollBox->verticalScrollBar()})
        connect(bar, &QScrollBar::valueChanged, m_loadTimer, [this] { m_loadTimer->start(0); });
}

void TFormPreview::SetColumns(int columns)
{
    // LayoutAll divides by this number, so it must not be 0.
    m_columns = std::max(1, columns);
    RequestLayout();
}

void TFormPreview::SetAspectRatio(double heightByWidth)
{
    // Has to be above 0, since LayoutAll divides by it. A ratio of 1.5 makes a picture area 200
    // wide 300 high.
    m_aspectRatio = heightByWidth;
    RequestLayout();
}

void TFormPreview::SetSingleRow(bool isSingleRow)
{
    m_isSingleRow = isSingleRow;
    RequestLayout();
}

void TFormPreview::SetCaptionLines(int lines)
{
    m_captionLines = lines;
    RequestLayout();
}

void TFormPreview::AddEntry(const QString& key, const QString& caption1, const QString& caption2,
                            TProvider provider)
{
    auto* entry = new TZeichnung(m_scrollBox->widget(), key, {caption1, caption2}, std::move(provider));
    // Count() is the index that this entry is about to get, so SetCurrent may be called before the
    // entry exists.
    entry->isCurrent = Count() == m_current;
    entry->installEventFilter(this);
    m_entries += entry;
    RequestLayout();
}

void TFormPreview::AddEntryEx(const QString& key, const QString& fileName, const QString& caption1,
                              const QString& caption2, TProvider provider)
{
    // A file name takes precedence over the given provider. The file is read at once, and its
    // bytes stay in memory as long as the entry, for each later reading.
    if (!fileName.isEmpty())
        provider = [bytes = TSourceFile(fileName).readAll(), type = QFileInfo(fileName).suffix()](
                       const QString&, QString& fileType, QIODevice& stream) {
            fileType = type;
            stream.write(bytes);
        };
    AddEntry(key, caption1, caption2, std::move(provider));
}

void TFormPreview::Clear()
{
    // m_current survives, so after a refill the entry at the same index is the current one again.
    for (TZeichnung* entry : std::exchange(m_entries, {})) {
        entry->hide();
        entry->deleteLater();  // it may be loading
    }
    RequestLayout();
}

void TFormPreview::EndUpdate()
{
    // The lock is a count: only the call that brings it to 0 gets a layout queued.
    --m_updateLock;
    RequestLayout();
}

void TFormPreview::RequestLayout()
{
    // The flag lets many changes in a row queue a single layout. While the lock is held it isn't
    // touched, so that EndUpdate can still set it.
    if (m_updateLock == 0 && !std::exchange(m_isLayoutPending, true))
        QMetaObject::invokeMethod(this, &TFormPreview::LayoutAll, Qt::QueuedConnection);
}

// The scroll bar takes its room from the right margin, so that its coming and going moves nothing.
void TFormPreview::LayoutAll()
{
    // SetCurrent may have done the layout already; the queued call then finds nothing to do.
    if (!std::exchange(m_isLayoutPending, false))
        return;
    const int gap = Scaled(12);
    const int right = std::max(gap, style()->pixelMetric(QStyle::PM_ScrollBarExtent) + 2);
    const int captionHeight = (fontMetrics().height() + 2) * m_captionLines;
    const auto widthOf = [&](int columns) { return (m_scrollBox->width() - right) / columns - gap; };
    // Where the area is wide and low, a row takes more entries, so that each can be seen whole.
    const double widest = std::max<double>(
        Scaled(96), (m_scrollBox->height() - captionHeight - Scaled(4) - gap) / m_aspectRatio);
    // Starts with the wished columns and adds more until an entry fits the height. Say the area is
    // 1000 by 430, the gap 12, the right margin 20, the caption 36, the top margin 4 and the ratio
    // 1.5: then widest is 252, three columns would be 314 wide, and four give 233.
    m_rowLength = m_columns;
    while (widthOf(m_rowLength) > widest)
        ++m_rowLength;
    const int width = std::max(Scaled(32), widthOf(m_rowLength));
    const int height = captionHeight + qRound(width * m_aspectRatio);
    QRect all;
    for (int i = 0; i < Count(); ++i) {
        // In a single row the entries run on to the right, but keep the width worked out for
        // m_rowLength columns.
        const int column = m_isSingleRow ? i : i % m_rowLength;
        const int row = m_isSingleRow ? 0 : i / m_rowLength;
        const QRect place(gap + column * (width + gap), Scaled(4) + row * (height + gap), width, height);
        m_entries[i]->Place(place, captionHeight);
        m_entries[i]->show();
        all |= place;
    }
    m_scrollBox->widget()->resize(all.right() + 1, all.bottom() + gap);
    // Pictures that exist can be shown scaled until the resizing is over. Without any, loading
    // starts at once.
    m_loadTimer->start(std::ranges::any_of(m_entries, &TZeichnung::HasPicture) ? pauseAfterResizing : 0);
}

// Loads one drawing at a time, so that the window answers in between: first those in view, then those a page
// away. Some are painted meanwhile.
void TFormPreview::LoadNextEntry()
{
    // Nothing is lost by leaving without a new start: showing the area requests a layout, and each
    // layout starts the timer.
    if (!isVisible() || m_isLayoutPending)
        return;
    const QRect view(-m_scrollBox->widget()->pos(), m_scrollBox->viewport()->size());
    // A view of 800 by 600 is extended by 800 to both sides and by 600 up and down.
    const QRect near = view.adjusted(-view.width(), -view.height(), view.width(), view.height());
    const auto waitingIn = [this](const QRect& area) {
        const auto found = std::ranges::find_if(m_entries, [&](const TZeichnung* entry) {
            return entry->IsToRead() && !entry->isHidden() && area.intersects(entry->geometry());
        });
        return found == m_entries.end() ? nullptr : *found;
    };
    qsizetype painting = 0;
    for (TZeichnung* entry : std::as_const(m_entries)) {
        // Done before counting, so that an entry that was scrolled away takes no place among those
        // that paint.
        if (!near.intersects(entry->geometry()))
            entry->LeaveView();
        painting += entry->IsPainting();
    }
    TZeichnung* entry = waitingIn(view);
    if (!entry)
        entry = waitingIn(near);
    // Looks again after a pause if the limit is reached, or if viewers are painting and no entry
    // waits. With neither, the timer rests until scrolling, a layout or a new palette starts it.
    if (painting == mostPaintedAtOnce || (!entry && painting > 0))
        m_loadTimer->start(pauseForPainting);
    if (painting == mostPaintedAtOnce || !entry)
        return;
    const auto goOn = qScopeGuard([this] { m_loadTimer->start(0); });  // also after a drawing that fails
    entry->Read(CryptPassword);
}

void TFormPreview::SetCurrent(int entry)
{
    m_current = entry;
    for (int i = 0; i < Count(); ++i)
        m_entries[i]->isCurrent = i == entry;
    m_scrollBox->widget()->update();
    // Null for an index out of range, such as -1: then no entry is current and nothing scrolls.
    if (TZeichnung* current = m_entries.value(entry)) {
        // A pending layout is done now, since scrolling to the entry needs its final place.
        LayoutAll();
        m_scrollBox->ensureWidgetVisible(current, 0, Scaled(4));
    }
}

void TFormPreview::MarkEntry(int entry)
{
    if (TZeichnung* marked = m_entries.value(entry)) {
        marked->isMarked = true;
        marked->update();
    }
}

bool TFormPreview::IsMarked(int entry) const { return m_entries.value(entry) && m_entries[entry]->isMarked; }

void TFormPreview::ClearMarks()
{
    for (TZeichnung* entry : m_entries)
        entry->isMarked = false;
    m_scrollBox->widget()->update();
}

// The owner may clear the entries, which have to be done with the mouse by then.
void TFormPreview::TellLater(void (TFormPreview::*signal)())
{
    QMetaObject::invokeMethod(this, signal, Qt::QueuedConnection);
}

bool TFormPreview::TakeKey(int key)
{
    // In a single row, up and down move by one entry, like left and right.
    const int rowLength = m_isSingleRow ? 1 : m_rowLength;
    const QHash<int, int> steps = {
        {Qt::Key_Left, -1}, {Qt::Key_Right, 1}, {Qt::Key_Up, -rowLength}, {Qt::Key_Down, rowLength}};
    // The target is clamped: with 10 entries in rows of 4, down from index 8 leads to 9. Without a
    // current entry, an arrow key chooses the first. A key that isn't used here returns false and
    // goes on to the scroll area.
    if (IsEnter(key) && m_entries.value(m_current))
        TellLater(&TFormPreview::DblClicked);
    else if (steps.contains(key) && Count() > 0)
        SetCurrent(m_current < 0 ? 0 : std::clamp(m_current + steps[key], 0, Count() - 1));
    else
        return false;
    return true;
}

bool TFormPreview::eventFilter(QObject* watched, QEvent* event)
{
    const QEvent::Type type = event->type();
    if (watched == m_scrollBox) {
        if (type == QEvent::Resize || type == QEvent::Show)
            RequestLayout();
        return type == QEvent::KeyPress && TakeKey(static_cast<QKeyEvent*>(event)->key());
    }
    if (type == QEvent::PaletteChange) {
        // The cast holds because the filter is installed only on the scroll area, dealt with
        // above, and on entries. Their pictures were painted with the old colours.
        static_cast<TZeichnung*>(watched)->ReadAgain();
        m_loadTimer->start(0);
    }
    const bool isClick = type == QEvent::MouseButtonPress || type == QEvent::MouseButtonDblClick;
    if (!isClick || static_cast<QMouseEvent*>(event)->button() != Qt::LeftButton)
        return false;
    SetCurrent(int(m_entries.indexOf(watched)));
    // Qt sends a press before the double click, so the owner hears Clicked first and then
    // DblClicked.
    TellLater(type == QEvent::MouseButtonPress ? &TFormPreview::Clicked : &TFormPreview::DblClicked);
    return true;
}
