// TNqPdf: a panel that shows one PDF document, and prints it.
#pragma once

#include "imaging/pdf_pages_view.h"

#include <optional>

struct TPrintRequest;

// Pages count from 0. Without a document the operations do nothing.
class TNqPdf : public QWidget
{
    Q_OBJECT

public:
    explicit TNqPdf(QWidget* parent = nullptr);

    bool OpenDocument(const QString& fileName);  // closes the one before, whatever comes of it
    bool OpenDocumentFromMemory(const QByteArray& bytes, const QString& fileName);
    void CloseDocument();
    bool IsValid() const;
    bool NeedsPassword() const;                                // which is why it could not be opened
    const QString& GetFileName() const { return m_fileName; }  // of the last one that could be opened

    int GetNumPages() const;
    int GetCurrentPage() const;
    void GotoPage(int page);
    TPdfPagesView& View() const { return *m_view; }  // each document has its own
    std::optional<int> FindNamedPage(const QString& name) const;
    QList<TPdfPlace> FindText(const QString& words) const;  // any of them, as a search finds them

    // In their true size, unless the paper is smaller. False when the user cancels; what fails is an
    // NqException.
    bool PrintAllPages();        // asks for the printer
    bool PrintAllPagesSilent();  // on the standard printer
    bool PrintPages(const TPrintRequest& request) const;

signals:
    void Changed();                            // the current page, the zoom, or the way back
    void LinkClicked(const QString& address);  // outside the document

private:
    void ReplaceView();
    bool Load(const QString& fileName);
    QString PrintTitle() const;
    void PaintPage(int page, QPainter& painter, const QRect& sheet) const;

    TPdfPagesView* m_view = nullptr;
    TPdfDocument* m_document = nullptr;
    QString m_fileName;
};
