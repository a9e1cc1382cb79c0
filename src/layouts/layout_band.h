// TPrintBand: a group of objects that is placed as one, and may be printed only at the start or the end of a
// list.
#pragma once

#include "layouts/layout_manager.h"
#include "layouts/page_object.h"

class TPrintBand : public TPrintPageObject
{
public:
    explicit TPrintBand(TPrintConfigBaseObject* owner = nullptr);

    TPrintPropertyFont Font{"Font", this, "!!Schriftart"};
    TPrintPropertyBandDataControl BandDataControl{"BandDataControl", this, "!!Seite drucken, wenn"};

    TPrintLayoutManager& GetLayoutManager() { return m_manager; }

    void ResetPrintState() override;
    void UpdateAutoHeight() override;
    void CalculateLayout() override;
    bool Print() override;
    void PrintCurrentRecord() override;
    bool HasPendingOutput() const override
    {
        return m_isPending || AnyChild(&TPrintConfigBaseObject::HasPendingOutput);
    }
    bool HasPendingPictures() const override { return AnyChild(&TPrintConfigBaseObject::HasPendingPictures); }
    bool HasPendingRows() const override { return AnyChild(&TPrintConfigBaseObject::HasPendingRows); }

    QPointF GetDesignOrigin() const override { return GetDesignRect().topLeft(); }
    QPointF GetPrintOrigin() const override { return GetPrintRect().topLeft(); }
    QRectF GetDesignClipRect() const override { return GetDesignRect(); }
    QRectF GetPrintClipRect() const override;

    QString GetCaption() const override { return CaptionWithName("!!Gruppierung"); }
    bool AcceptsChildClass(const QString& className) const override;

private:
    bool IsWantedNow() const;
    double FindRoom() const;

    TPrintLayoutManager m_manager;
    double m_room = 0;         // the height that the children may use on this page
    bool m_isPending = false;  // it belongs at the list's end, where there was no room
};
