// TPdfDocument: a PDF document, read and painted by the program pdf_reader. That ends when a request takes
// too much time or memory; only the request then fails, and the next one starts it anew.
#pragma once

#include "imaging/pdf_messages.h"

#include <QImage>
#include <QObject>
#include <QRectF>
#include <QRegularExpression>
#include <memory>
#include <optional>

class QProcess;

struct TPaintedPage
{
    QImage image;  // null when the page can't be painted
    QList<TPdfLink> links;
};

// Pages count from 0, and places on them in points from the upper left corner.
class TPdfDocument : public QObject
{
    Q_OBJECT

public:
    explicit TPdfDocument(QObject* owner = nullptr);
    ~TPdfDocument() override;

    // A document can be opened once. Of a file, no more is read than is needed.
    bool OpenFile(const QString& fileName) { return Open(fileName, {}); }
    bool OpenBytes(const QByteArray& bytes) { return Open({}, bytes); }
    bool IsUsed() const { return m_reader != nullptr; }  // also by a file that could not be opened
    bool IsOpen() const { return m_state == TPdfState::Open; }
    bool NeedsPassword() const { return m_state == TPdfState::Locked; }
    const QList<QSizeF>& PageSizes() const { return m_pageSizes; }

    // Starts painting the page, which PagePainted brings. A new request replaces one that waits.
    void RequestPage(int page, QSize size);

    // The next functions wait for their answer, which is empty when the document is damaged.
    QImage PaintPage(int page, QSize size);
    bool MayBePrinted();
    QByteArray CopyPages(const TPdfCopy& wanted);  // a PDF document; empty when it may not be printed, too
    using TFound = QList<QList<QRectF>>;           // the areas of each place where the pattern fits
    QList<TFound> Find(const QRegularExpression& pattern);  // by pages, up to one that takes too long
    std::optional<QString> TextOf(int page);
    std::optional<int> FindNamedPage(const QString& name);  // by a bookmark, else by a named destination
    TPdfTarget FindDestination(const QString& name);

signals:
    void Opened();
    void PagePainted(int page, QSize size, const TPaintedPage& painted);

private:
    bool Open(const QString& fileName, const QByteArray& bytes);
    bool Start();
    std::vector<std::unique_ptr<TPdfDocument>> MakeCopies(int count) const;
    template <typename... TValues>
    void Send(TPdfTask task, const TValues&... values);
    template <typename TAnswer, typename... TValues>
    std::optional<TAnswer> Ask(TPdfTask task, const TValues&... values);
    std::optional<QByteArray> TakeMessage();
    std::optional<QByteArray> WaitForMessage(TPdfTask task);
    void TakeRequestedPage();
    void FinishRequestedPage(const TPaintedPage& painted);

    QString m_fileName;
    QByteArray m_bytes;
    TPdfState m_state = TPdfState::Damaged;
    QList<QSizeF> m_pageSizes;
    std::unique_ptr<QProcess> m_reader;
    bool m_isWaiting = false;

    struct TRequest
    {
        int page;
        QSize size;
    };
    std::optional<TRequest> m_requested;
};
