// TFormPdfReaderHttp: the viewer of PDF documents. Named targets are the titles of bookmarks, and named
// destinations.
#pragma once

#include "documents/document_viewer.h"

class QLineEdit;
class TNqPdf;

class TFormPdfReaderHttp : public TArvDokuForm
{
    Q_OBJECT

public:
    explicit TFormPdfReaderHttp(TNqForm* owner);

    void PrintOn(const TPrintRequest& request) override;

protected:
    bool ReadDocument() override;
    void ShowTarget(const QString& position) override;
    std::any PlaceInView() override;
    bool ShowPlace(const std::any& place) override;
    std::optional<QString> ReadersPosition() const override;
    int OrderOf(const QString& position) const override;
    QStringList MarkWord(const QString& word) override;
    void ShowHit(int index) override;
    int PageCount() const override;

    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void MakePageField();
    void GoToTypedPage();
    void FollowLink(const QString& address);
    void UpdateTools();

    TNqPdf* m_pdf;
    QAction* m_previous = nullptr;
    QLineEdit* m_pageField = nullptr;
    QAction* m_next = nullptr;
    mutable QHash<QString, int> m_namedPages;  // those that have been looked up
};
