// The devices on which pages are drawn. They know pages only by three questions, and count them from 0.
#pragma once

#include "pictures/drawing_picture.h"
#include "printing/print_request.h"

#include <QHash>
#include <functional>

class TPrintJob;

class TNqPrinterBasic
{
public:
    TNqPrinterBasic() = default;
    virtual ~TNqPrinterBasic() = default;
    Q_DISABLE_COPY_MOVE(TNqPrinterBasic)

    std::function<int()> OnGetPageCount;
    std::function<TPageFormat(int pageIndex)> OnGetPageFormat;
    std::function<void(int pageIndex, QPainter& painter)> OnRenderPage;

    virtual bool IsPreview() const { return false; }
    virtual double GetResolutionX() const = 0;  // dots to the inch
    virtual double GetResolutionY() const = 0;
    double ToDeviceX(double tenths) const { return tenths * GetResolutionX() / TenthsPerInch; }
    double ToDeviceY(double tenths) const { return tenths * GetResolutionY() / TenthsPerInch; }

    int GetPageCount() const { return OnGetPageCount ? OnGetPageCount() : 0; }
    TPageFormat GetPageFormat(int pageIndex, int defaultPaperCode) const;  // with the size of its paper
    QSize GetPageSize(int pageIndex, int defaultPaperCode) const;          // as it is drawn: turned, perhaps
    void RenderPage(int pageIndex, QPainter& painter) const;

    // A picture is read once while one page after the other shows it, and a PDF then holds it once.
    const TDrawingPicture& LoadPicture(const QString& fileName);  // empty when it cannot be read
    const QImage& LoadPictureForPaper(const QString& fileName, QSize dots);
    void ForgetPicturesExcept(const QStringList& fileNames);

private:
    struct TKnownPicture
    {
        TDrawingPicture picture;
        QSize dots;
        QImage forPaper;  // at that size
    };

    QHash<QString, TKnownPicture> m_pictures;
};

class TNqPrinterBasicPreview : public TNqPrinterBasic
{
public:
    explicit TNqPrinterBasicPreview(QSizeF screenResolution) : m_screenResolution(screenResolution) {}

    int Zoom = 100;  // per cent

    bool IsPreview() const override { return true; }
    double GetResolutionX() const override { return m_screenResolution.width() * Zoom / 100; }
    double GetResolutionY() const override { return m_screenResolution.height() * Zoom / 100; }

private:
    QSizeF m_screenResolution;
};

class TNqPrinterBasicPrint : public TNqPrinterBasic
{
public:
    double GetResolutionX() const override;
    double GetResolutionY() const override { return GetResolutionX(); }

    // What is PDF already, in this order. Empty when it must be drawn.
    std::function<QByteArray(const QList<int>& pageIndexes)> OnCopyPages;

    // Shows its progress. False when the user cancels; nothing is printed then. What fails is an NqException.
    bool Print(const QString& documentName, const QString& progressText, const TPrintRequest& request);

private:
    bool AddCopiedPages(TPrintJob& job, const QList<int>& pass, int passes, int paperCode) const;
};
