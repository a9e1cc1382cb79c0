#include "gallery_form.h"
#include "support/test_runner.h"

// A message box, a failed prompt or a damaged heap fails it, besides what is checked here.
class TEveryPageTest : public QObject
{
    Q_OBJECT

private slots:
    void OpensAndChangesItsLanguage_data()
    {
        QTest::addColumn<QString>("name");
        for (const QString& name : GalleryPageNames())
            QTest::newRow(qPrintable(name)) << name;
    }

    void OpensAndChangesItsLanguage()
    {
        QFETCH(const QString, name);
        m_demo.SetLanguage("DE");
        TGalleryForm gallery(m_demo);
        gallery.show();
        QWidget* page = gallery.ShowPage(name);
        QVERIFY(page->isVisible());
        m_demo.SetLanguage("EN");
        QCoreApplication::processEvents();  // lists that were filled anew are arranged by then
        const QImage picture = page->grab().toImage();
        QVERIFY2(picture != FilledLike(picture), "the page is empty");
    }

private:
    static QImage FilledLike(const QImage& picture)
    {
        QImage filled = picture;
        filled.fill(picture.pixelColor(0, 0));
        return filled;
    }

    TDemo m_demo;
};

ORVANE_TEST(TEveryPageTest)
#include "every_page_test.moc"
