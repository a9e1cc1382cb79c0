// TNqVPEngine: the print document, pages of texts, pictures, lines and boxes in memory. Preview, printer and
// PDF draw them by one routine. Lengths are tenths of a millimetre, pages count from 1, and a page that does
// not exist is a std::out_of_range.
#pragma once

#include "printing/document_objects.h"
#include "printing/print_request.h"

#include <QHash>
#include <functional>

class TNqPrinterBasic;

class TNqVPEngine
{
public:
    void OpenDocument();   // one empty page; the named pictures and the paper code stay
    void ClearDocument();  // it must then be opened again
    void SetDefaults();

    void SetTitle(const QString& title) { m_title = title; }
    const QString& GetTitle() const { return m_title; }

    // Pages. A new one is the current one, and has the current format and special printer.
    bool HasPages() const { return !m_pages.empty(); }
    int GetPageCount() const { return int(m_pages.size()); }
    void AppendPage();
    void PageBreak() { AppendPage(); }
    int GetCurrentPage() const { return m_currentPage; }
    void SetCurrentPage(int page) { m_currentPage = page; }
    const std::vector<TVPEObject>& GetPageObjects(int page) const { return Page(page).objects; }
    void ExchangePages(int a, int b) { std::swap(Page(a), Page(b)); }
    void OffsetPage(int page, int dx, int dy);
    TVPEPageControl* GetPageControl(int page) const { return Page(page).control.get(); }
    void SetPageControl(int page, std::unique_ptr<TVPEPageControl> control);

    // The current format, which each change also gives to the current page.
    void ApplyPageFormat() { Page(m_currentPage).format = m_format; }
    void SetPaperFormat(int paperCode);  // upright; a code without a size leaves width and height
    int GetPaperFormat() const { return m_format.paperCode; }
    void SetOrientation(int orientation);  // a change swaps width and height
    int GetOrientation() const { return m_format.orientation; }
    void SetPageWidth(int width);
    int GetPageWidth() const { return m_format.width; }
    void SetPageHeight(int height);
    int GetPageHeight() const { return m_format.height; }
    TPageFormat GetPageFormat(int page) const { return Page(page).format; }
    void SetPageFormat(int page, const TPageFormat& format) { Page(page).format = format; }

    // What objects get that are added from now on.
    void SetFont(const TVPEFont& font) { m_text.font = font; }
    const TVPEFont& GetFont() const { return m_text.font; }
    void SetFontName(const QString& name) { m_text.font.name = name; }
    const QString& GetFontName() const { return m_text.font.name; }
    void SetFontSize(int points) { m_text.font.size = points; }
    int GetFontSize() const { return m_text.font.size; }
    void SetBold(bool bold) { m_text.font.bold = bold; }
    bool GetBold() const { return m_text.font.bold; }
    void SetItalic(bool italic) { m_text.font.italic = italic; }
    bool GetItalic() const { return m_text.font.italic; }
    void SetStrikeOut(bool strikeOut) { m_text.font.strikeOut = strikeOut; }
    bool GetStrikeOut() const { return m_text.font.strikeOut; }
    void SetUnderline(bool underline) { m_text.font.underline = underline; }
    bool GetUnderline() const { return m_text.font.underline; }
    void SetTextColor(const QColor& color) { m_text.color = color.rgb(); }
    QColor GetTextColor() const { return m_text.color; }
    void SetLineAlignment(TMixedStringAlign align) { m_text.lineAlign = align; }
    TMixedStringAlign GetLineAlignment() const { return m_text.lineAlign; }
    void SetRotation(int tenthsOfDegree) { m_text.rotation = tenthsOfDegree; }  // clockwise
    int GetRotation() const { return m_text.rotation; }
    void SetCharPitch(int pitch) { m_text.charPitch = pitch; }
    void ResetTextAttributes();  // and the fill colour
    void SetPenWidth(int dots) { m_box.penWidth = dots; }
    int GetPenWidth() const { return m_box.penWidth; }
    void SetPenColor(const QColor& color) { m_box.penColor = color.rgb(); }
    QColor GetPenColor() const { return m_box.penColor; }
    void SetFillColor(const QColor& color) { m_box.fillColor = color.rgb(); }
    QColor GetFillColor() const { return m_box.fillColor; }
    void SetTransparent(bool transparent) { m_box.transparent = transparent; }
    bool GetTransparent() const { return m_box.transparent; }

    // Objects of the current page. A text is cut at its rectangle, in which -1 lies beyond the paper's edge.
    void WriteText(int x1, int y1, int x2, int y2, const QString& mixedString,
                   TMixedStringAlign hAlign = TMixedStringAlign::Start,
                   TMixedStringAlign vAlign = TMixedStringAlign::Start, bool wordWrap = true,
                   double lineSpacing = 1);
    void WritePlainText(int x1, int y1, int x2, int y2, const QString& text,
                        TMixedStringAlign hAlign = TMixedStringAlign::Start,
                        TMixedStringAlign vAlign = TMixedStringAlign::Start, bool wordWrap = true,
                        double lineSpacing = 1);
    void AddPicture(int x1, int y1, int x2, int y2, const QString& fileName);  // read when the page is drawn
    void AddLine(int x1, int y1, int x2, int y2);
    void AddBox(int x1, int y1, int x2, int y2);
    // After a line and its box were added. If they go on to the right from another such pair, with only texts
    // between, they become one with it: the rule below a row then costs a PDF no more than that of one cell.
    void JoinFrameLines();

    // The size of the block, broken for this width and before it is turned.
    QSize MeasureText(const QString& mixedString, const TVPETextFormat& format, int width) const;
    QSize MeasurePlainText(const QString& text, const TVPETextFormat& format, int width) const;
    QStringList BreakPlainText(const QString& text, const TVPETextFormat& format,
                               int width) const;  // its lines

    // The pictures that mixed strings name.
    void AddNamedGraphic(const QString& name, const TNqBitmap& bitmap) { m_namedGraphics[name] = bitmap; }
    bool HasNamedGraphic(const QString& name) const { return m_namedGraphics.contains(name); }
    void LoadNamedGraphic(TNqBitmap& bitmap, const QString& name) const;
    void ClearNamedGraphics() { m_namedGraphics.clear(); }

    // Special printers, for single pages.
    void AddPagePrinter(const QString& name, const QString& setupFile);  // the first of a name stays
    bool HasPagePrinter(const QString& name) const { return IndexOfPagePrinter(name) >= 0; }
    bool HasPagePrinters() const { return !m_pagePrinters.isEmpty(); }
    void SetPagePrinter(const QString& name);  // from the current page on; an unknown name is none
    TNqPagePrinter GetPagePrinter(int page) const;

    // print_document_painting.cpp
    void RenderPage(TNqPrinterBasic& device, int pageIndex, QPainter& painter) const;  // from 0
    void ConnectDevice(TNqPrinterBasic& device) const;  // which then shows this document

    // print_document_printing.cpp. What fails is an NqException; false means that the user has cancelled.
    void WritePdf(const QString& fileName) const;  // asks no printer: pages without a paper are A4
    bool PrintPages(const TPrintRequest& request, int jobNumber = 0) const;
    bool PrintWithPagePrinters() const;
    bool PrintDirect() const;
    QString GetJobTitle(int jobNumber, bool withApplicationTitle) const;
    // For PrintDirect.
    void SetPrinterName(const QString& name) { m_directPrint.printer.name = name; }
    const QString& GetPrinterName() const { return m_directPrint.printer.name; }
    void SetPrinterSetup(const TDevMode& setup) { m_directPrint.printer.setup = setup; }
    void SetCopies(int copies) { m_directPrint.copies = copies; }
    void SetCollate(bool collate) { m_directPrint.collate = collate; }

    // print_document_windows.cpp
    void SetPreviewInchRulers(bool inch) { m_hasInchRulers = inch; }
    // Until the user closes it, which may be much later than he has printed.
    void ShowPreview(bool takeMainWindowPlace, const std::function<void()>& onPrinted = {}) const;
    bool PrintDocument() const;  // offers the special printers, else the dialog
    bool PrintWithDialog() const;
    static bool EditPrinterSetupFile(const QString& fileName);  // true when the user confirms

private:
    static constexpr TVPEBoxObject usualBox = {{}, 0, qRgb(0, 0, 0), true, qRgb(255, 255, 255)};

    TVPEPage& Page(int page) { return m_pages.at(size_t(page) - 1); }
    const TVPEPage& Page(int page) const { return m_pages.at(size_t(page) - 1); }
    void Add(TVPEObject object) { Page(m_currentPage).objects.push_back(std::move(object)); }
    int IndexOfPagePrinter(const QString& name) const;
    TMixedStringPictureSource PictureSource() const;

    QString m_title;
    std::vector<TVPEPage> m_pages;
    int m_currentPage = 0;
    TPageFormat m_format;
    TVPETextFormat m_text;
    TVPEBoxObject m_box = usualBox;
    QHash<QString, TNqBitmap> m_namedGraphics;
    QList<TNqPagePrinter> m_pagePrinters;
    int m_pagePrinterIndex = -1;
    TPrintRequest m_directPrint;
    bool m_hasInchRulers = false;
};

// Draws one side of a frame as a black bar, so many tenths of a millimetre thick. Pen and fill are white
// afterwards, the pen's width is 0, and boxes are transparent.
void DrawFrameLine(TNqVPEngine& document, int width, double x1, double y1, double x2, double y2);
