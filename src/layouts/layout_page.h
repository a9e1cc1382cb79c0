// TPrintPage: the template of a page. Each Print makes a page of the document from it, or leaves it out.
#pragma once

#include "layouts/layout_manager.h"
#include "layouts/page_values.h"
#include "layouts/property_object.h"

class TPrintPage : public TPrintPropertyObject
{
public:
    explicit TPrintPage(TPrintConfigBaseObject* owner = nullptr);

    TPrintPropertyFont Font{"Font", this, "!!Schriftart"};
    TPrintPropertyAutoA3Old AutoA3{"AutoA3", this, "!!Mischdruck A4/A3"};
    TPrintPropertyAutoPageSize AutoPageSize{"AutoPageSize", this,
                                            "!!Seite bei diesen Zeichnungsgrößen drucken"};
    TPrintPropertySpecialPrinter SpecialPrinter{"SpecialPrinter", this,
                                                "!!spezieller Drucker für diese Seite"};
    TPrintPropertyBool UseDataState{"UseDataState", this, "!!Seite auslassen, falls keine Daten anliegen"};
    TPrintPropertyBool OnlyDrawingExists{"OnlyDrawingExists", this,
                                         "!!Seite auslassen, falls die Baugruppe keine Zeichnungen enthält"};
    TPrintPropertyBool NotInContentList{"NotInContentList", this,
                                        "!!Die Seite hat keine Auswirkung auf das Inhaltsverzeichnis"};
    TPrintPropertyBool NotInPageNumbers{"NotInPageNumbers", this,
                                        "!!Die Seite wird bei der Seitennummerierung ignoriert"};
    TPrintPropertyBroschuerendruck BroschuerenFuellseite{"BroschuerenFuellseite", this,
                                                         "!!Füllseite für den Broschürendruck"};
    TPrintPropertyPageAtEnd PageAtEnd{"PageAtEnd", this, "!!Seitensteuerung"};
    TPrintPropertySatz PrintOnPages{"PrintOnPages", this, "!!Auf diesen Seiten drucken"};
    TPrintPropertyBoolWithParent QuerDruck{"QuerDruck", this, "!!Querdruck"};
    TPrintPropertyPageSize PageSize{"PageSize", this, "!!Seitengröße"};
    TPrintPropertyStkPageType StkPageType{"StkPageType", this, "!!Seitenart"};

    int GetEffectivePageWidth() const { return EffectiveSize().width(); }
    int GetEffectivePageHeight() const { return EffectiveSize().height(); }
    QPoint GetPageOffset(bool isBackSide) const;
    TPrintLayoutManager& GetLayoutManager() { return m_manager; }
    // Drawing objects call this in PrepareData with the long side of their picture, for AutoPageSize.
    void RaiseDrawingSize(int longSide) { m_largestDrawing = std::max(m_largestDrawing, longSide); }

    bool Print() override;
    void CalculateLayout() override;
    bool HasPendingOutput() const override { return AnyChild(&TPrintConfigBaseObject::HasPendingOutput); }
    bool HasPendingPictures() const override { return AnyChild(&TPrintConfigBaseObject::HasPendingPictures); }
    bool HasPendingRows() const override { return AnyChild(&TPrintConfigBaseObject::HasPendingRows); }

    void LoadFromConfig(const IArvConfigNat& config, const QString& path) override;
    QString GetCaption() const override { return CaptionWithName("!!Seite"); }
    bool AcceptsChildClass(const QString& className) const override;
    void ObjectRemoved(const TPrintConfigBaseObject& node) override;

private:
    QSize EffectiveSize() const;
    bool IsInTypeSection() const;
    bool PrintOnce();
    bool IsLeftOut(const TPrintDataState& state) const;
    void BeginDocumentPage() const;
    void ChoosePrinter(const QString& name) const;

    TPrintLayoutManager m_manager;
    int m_largestDrawing = 0;
};
