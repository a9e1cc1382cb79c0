// TPrintTextObject: the base of every text of a layout, the cells of tables included. Texts are mixed
// strings.
#pragma once

#include "layouts/page_object.h"

struct TVPETextFormat;

class TPrintTextObject : public TPrintPageObject
{
public:
    using TPrintPageObject::TPrintPageObject;

    TPrintPropertyFont Font{"Font", this, "!!Schriftart"};
    TPrintPropertyFrame Frame{"Frame", this, "!!Rahmen"};
    TPrintPropertyInteger Placement{"Placement", this, "!!Laufweite"};  // of each character; 0: its own width
    TPrintPropertyFlagOption Option{"Option", this, "!!Drehung"};
    TPrintPropertyColor BackColor{"BackColor", this, "!!Hintergrundfarbe"};
    TPrintPropertyFillChar FillChar{"FillChar", this, "!!Füllzeichen"};
    TPrintPropertyBool WordWrap{"WordWrap", this, "!!automatischer Zeilenumbruch", true};

    virtual QString GetText() const = 0;
    virtual TPrintFrame GetFrame() const { return Frame.Frame; }
    virtual int GetPlacement() const { return Placement.Value; }
    virtual int GetRotation() const { return Option.GetRotation(); }
    virtual QString GetOptionFlagsText() const { return Option.GetFlagText(); }

    bool Print() override;

    // Writes the text onto the document's current page. The frame brings the background; measureOnly leaves
    // the text out.
    void WriteTextInRect(const QString& text, const QRectF& rect, bool measureOnly, bool withFrame) const;
    void WriteTextAt(const QString& text, const QRectF& rect, bool withFrame) const
    {
        WriteTextInRect(text, rect, false, withFrame);
    }

    // The height that the text needs at the designed width, with the margins. A text that runs up or down
    // breaks at the height that it gets, and asks for none.
    double MeasureHeight() const { return MeasureHeight(GetText()); }
    double MeasureHeight(const QString& text) const;
    // Parts the text into what has room in that height, with the margins, and the rest.
    std::pair<QString, QString> PartText(const QString& text, double height) const;
    void RegisterTextPictures(const QString& text) const;

private:
    TVPETextFormat TextFormat() const;
    void WriteLeaders(const QString& text, const TVPETextFormat& format, const QRectF& outer,
                      const QRectF& inner) const;
};
