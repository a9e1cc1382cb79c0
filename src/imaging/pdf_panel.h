// TNqPdf: a panel that shows one PDF document, and prints it.
#pragma once

#include <QWidget>

class QPdfDocument;
class QPdfView;
class QPrinter;

// Pages count from 0. Without a document the operations do nothing.
class TNqPdf : public QWidget
{
    Q_OBJECT

public:
    explicit TNqPdf(QWidget* parent = nullptr);
    ~TNqPdf() override;

    bool OpenDocument(const QString& fileName);  // closes the one before, whatever comes of it
    void CloseDocument();
    bool IsValid() const;
    const QString& GetFileName() const { return m_fileName; }  // of the last one that could be opened

    int GetNumPages() const;
    int GetCurrentPage() const;
    void GotoPage(int page);
    QPdfView& View() const { return *m_view; }  // each document has its own

    // In their true size. False when nothing was printed.
    bool PrintAllPages();        // asks for the printer
    bool PrintAllPagesSilent();  // on the standard printer
    bool PrintPages(QPrinter& printer);

protected:
    void changeEvent(QEvent* event) override;

private:
    void ReplaceView();
    void UseQuietGround();
    bool Load(const QString& fileName);
    void PaintPage(QPainter& painter, const QPrinter& printer, int page);

    QPdfView* m_view = nullptr;
    QPdfDocument* m_document = nullptr;
    QString m_fileName;
};
