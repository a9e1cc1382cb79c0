// The flyer: two pictures of it, and the real one under the mouse.
#include "foundation/text/translation.h"
#include "gallery.h"
#include "interface/forms/flyer.h"

#include <QMouseEvent>
#include <QPainter>

namespace {

// Paints two flyers as still pictures and shows the first of them as a real flyer that follows the
// mouse. The constructor sets the picture source and then fills the cells; paintEvent renders both
// flyers into the page, and the mouse events place, show and hide m_fields. A change of language
// fills the cells again, since their labels are translated when they are set.
class TFlyerPage : public QWidget
{
public:
    TFlyerPage() : m_fields(new TFlyer(this)), m_hint(new TFlyer(this))
    {
        // Without tracking, Qt sends move events only while a mouse button is held down.
        setMouseTracking(true);
        // Set before FillFlyers, because the !!Status cell names pictures; a name that the icon
        // theme lacks gets the standard file icon.
        m_fields->SetOnHtmlImageNeeded([](const QString& name) {
            return QIcon::fromTheme(name, QApplication::style()->standardIcon(QStyle::SP_FileIcon))
                .pixmap(16);
        });
        FillFlyers();
    }

protected:
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        m_fields->render(&painter, {20, 20});
        // Leaves a gap of 20 below the first picture: with a height of 100 that one ends at 120
        // and this one starts at 140.
        m_hint->render(&painter, {20, 40 + m_fields->height()});
    }

    void mouseMoveEvent(QMouseEvent* event) override
    {
        m_fields->PlaceNear(event->globalPosition().toPoint());
        m_fields->ShowFlyer(true);
    }

    void leaveEvent(QEvent*) override { m_fields->ShowFlyer(false); }

    void changeEvent(QEvent* event) override
    {
        if (event->type() == QEvent::LanguageChange)
            FillFlyers();
        QWidget::changeEvent(event);
    }

private:
    void FillFlyers()
    {
        const QStringList rows[] = {
            {"!!Materialnummer", "4711-0815"},
            {"!!Bezeichnung", "Radialwellendichtring 45 × 62 × 8, FKM, mit Staublippe, beidseitig gefettet"},
            {"!!Preis", "<html><b>12,80&#160;EUR</b></html>"},
            {"!!Status", "<html><img src=\"dialog-ok;mail-attachment\"> lieferbar</html>"},
            {"!!Neuere Teile", "<html><a href=\"4711-0816\">4711-0816</a></html>"},
        };
        for (int row = 0; row < int(std::size(rows)); ++row) {
            // Only the labels in column 0 are translated and get a colon; the values go in as they
            // stand.
            m_fields->SetCell(0, row, TranslateText(rows[row][0]) + u':');
            m_fields->SetCell(1, row, rows[row][1]);
        }
        m_hint->SetCell(0, 0, TranslateText("!!Notizen vorhanden"));
    }

    TFlyer* m_fields;
    TFlyer* m_hint;
};

const TGalleryPage flyerPage("flyer", [] { return new TFlyerPage; });

}  // namespace
