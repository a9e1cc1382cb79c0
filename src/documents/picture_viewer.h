// TPictureViewer: shows a document that is a picture or a drawing, in the drawing view. Only TIFF files have
// more pages than one.
#pragma once

#include "documents/document_viewer.h"

class QLabel;
class TFormBaseImageViewer;

class TPictureViewer : public TArvDokuForm
{
    Q_OBJECT

public:
    explicit TPictureViewer(TNqForm* owner);

    void PrintOn(const TPrintRequest& request) override;

protected:
    bool ReadDocument() override;
    void ShowTarget(const QString& position) override;
    std::optional<QString> ReadersPosition() const override { return QString::number(m_page + 1); }
    int PageCount() const override { return std::max(1, int(m_tiffPages.size())); }

private:
    bool LoadInto(TFormBaseImageViewer& drawing, int page) const;
    void ShowPage(int page);

    TFormBaseImageViewer* m_drawing;
    QList<QAction*> m_pageTools;
    QAction* m_previous = nullptr;
    QLabel* m_pageLabel;
    QAction* m_next = nullptr;
    QByteArray m_bytes;
    QList<quint64> m_tiffPages;
    int m_page = 0;
};
