// TNqSvgGear: the gear of SVG drawings. A hotspot is a line of text in the drawing: the one that reads as its
// key, or the first of several that do so together.
#pragma once

#include "imaging/svg_view.h"

// Image coordinates, and the rectangles of hotspots, are thousandths of the drawing's units.
class TNqSvgGear : public TNqSvg
{
    Q_OBJECT

public:
    using TNqSvg::TNqSvg;

    // Takes a text of the key that no other hotspot has: the one nearest to its rectangle, or the first when
    // it has none. Where it doesn't lie over the text, that one's own rectangle counts. Without any text it
    // is neither painted nor hit. Without a drawing nothing is added.
    int AddLink(const TGearLink& link) override;
    void ClearLinks() override;
    void LoadLinks(THotSpotLinksArray& links) override { LoadTextLinks(links); }
    const TGearLink* LinkOfTarget(const TSvgElement& target) const;

    int ViewToImageX(int x) const override;
    int ViewToImageY(int y) const override;
    void ScrollToImagePoint(int x, int y) override;
    void SaveAsImage(const QString& fileName, int maxSize) override;  // never above 2,000 pixels
    void CopyToClipboard() override;
    void ShowExtraFunctions() override { ShowContextMenu(); }

protected:
    std::optional<QRectF> LinkArea(int index) const override;

private:
    struct TLinkData
    {
        TSvgElement text;
        std::optional<QRectF> area;
    };

    qsizetype FindNearest(const QList<const TText*>& texts, const QRectF& place) const;

    QHash<QString, QList<const TText*>> m_freeTexts;   // by key; filled for the first hotspot
    std::vector<std::optional<TLinkData>> m_linkData;  // for each hotspot
};
