// TPrintDataTextObject: a text on a page, made of fixed words and the values of the run.
#pragma once

#include "layouts/text_data.h"
#include "layouts/text_object.h"

#include <optional>

// A text about the drawing is written when all objects of its page have printed. One with the number of
// pages is written when all pages are there, without its frame and background.
class TPrintDataTextObject : public TPrintTextObject
{
public:
    using TPrintTextObject::TPrintTextObject;

    TPrintPropertyTextData Text{"Text", this, "!!Text", PartsListTableNames()};

    bool UsesTotalPages() const;
    bool UsesDrawingFields() const;

    QString GetText() const override;
    void PrepareData() override;
    bool Print() override;
    void PrintCurrentRecord() override;
    QString GetCaption() const override { return CaptionWithName("!!Textfeld"); }
    bool UsesRecordData() const override;

private:
    void FillFields(bool ofDrawing);

    std::optional<QRectF> m_waitingPlace;  // on the current page, for a text that comes later
};
