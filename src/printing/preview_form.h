// TFormNqArvPreview: the print preview, one page at a time between two rulers.
#pragma once

#include "frame/arv_form.h"
#include "printing/print_device.h"

class QLabel;
class QScrollArea;
class QScrollBar;
class TPageRuler;
class TStatusBar;

enum class TPreviewOutput
{
    Printer,
    Pdf  // its button is hidden until an owner shows it
};

class TFormNqArvPreview : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormNqArvPreview(const QString& title, TNqForm* owner = nullptr);

    TNqPrinterBasicPreview& Device() { return m_device; }  // from which the pages come
    void SetInchRulers(bool inch);
    int GetZoom() const { return m_device.Zoom; }
    void SetZoom(int percent);
    QSize GetPageSizePixels();
    void RefreshPage();

signals:
    void PrintRequest(TPreviewOutput output);

protected:
    bool eventFilter(QObject* object, QEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void RefreshTexts() override;

private:
    QWidget* MakeTools();
    QLayout* MakePageArea();
    QWidget* MakeStatusBar();
    void ShowPage(int index);
    void ZoomAround(const QPoint& place, bool isIn);  // that place of the view stays where it is
    void UpdateControls();
    void UpdateRulers();
    void TrackMouse(const QPoint& place);
    void PaintPage(const QRect& area);
    QRect Sheet() const;  // within the page box

    const QString m_title;
    TNqPrinterBasicPreview m_device;
    std::optional<int> m_defaultPaperCode;
    int m_pageIndex = 0;
    bool m_isInch = false;

    QScrollArea* m_scrollBox;
    QWidget* m_pageBox;
    TPageRuler* m_topRuler;
    TPageRuler* m_leftRuler;
    QLabel* m_unit;
    TStatusBar* m_status;
    QScrollBar* m_pageBar;
    QAction* m_zoomIn;
    QAction* m_zoomOut;
    QList<QAction*> m_backwards;
    QList<QAction*> m_forwards;
};
