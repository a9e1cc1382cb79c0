// Reads back what was printed.
#pragma once

#include <QPainter>
#include <QPdfDocument>
#include <QPdfSelection>

// Loads a PDF when built and gives its page count, text, paper size and rendered pictures, so that
// tests can check the printed result itself.
class TPrintedPages
{
public:
    explicit TPrintedPages(const QString& pdfFile) { m_document.load(pdfFile); }

    int Count() const { return m_document.pageCount(); }
    // Pages count from 1.
    QString Text(int page) { return m_document.getAllText(page - 1).text().remove(u'\r'); }
    // PDF sizes are in points of 1/72 inch: 595 x 842 points become 210 x 297 mm after rounding.
    QSize Millimetres(int page) const { return (m_document.pagePointSize(page - 1) * 25.4 / 72).toSize(); }

    QStringList Texts()
    {
        QStringList texts;
        for (int page = 1; page <= Count(); ++page)
            texts += Text(page);
        return texts;
    }

    QImage Picture(int page, QSize size)
    {
        QImage paper(size, QImage::Format_RGB32);
        paper.fill(Qt::white);
        // The rendered page can be transparent where nothing is printed, hence the white ground
        // beneath it.
        QPainter(&paper).drawImage(0, 0, m_document.render(page - 1, size));
        return paper;
    }

private:
    QPdfDocument m_document;
};
