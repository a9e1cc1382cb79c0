// TPrintConfigBestell: the layout of quotes, orders and requests, with a section for each kind.
#pragma once

#include "layouts/layout_root.h"
#include "layouts/layout_section.h"
#include "prints/orders/order_print.h"

QString GetOrderKindCaption(TOrderDocumentKind kind);  // translated

class TPrintOrderSection : public TPrintSection
{
public:
    using TPrintSection::TPrintSection;

    virtual TOrderDocumentKind GetKind() const = 0;
    QString GetCaption() const override { return GetOrderKindCaption(GetKind()); }
    bool AcceptsParent(TPrintConfigBaseObject& parent) const override;
};

class TPrintQuoteTypSection : public TPrintOrderSection
{
public:
    using TPrintOrderSection::TPrintOrderSection;

    TOrderDocumentKind GetKind() const override { return TOrderDocumentKind::Quote; }
};

class TPrintOrderTypSection : public TPrintOrderSection
{
public:
    using TPrintOrderSection::TPrintOrderSection;

    TOrderDocumentKind GetKind() const override { return TOrderDocumentKind::Order; }
};

class TPrintRequestTypSection : public TPrintOrderSection
{
public:
    using TPrintOrderSection::TPrintOrderSection;

    TOrderDocumentKind GetKind() const override { return TOrderDocumentKind::Request; }
};

class TPrintConfigBestell : public TPrintConfigBase
{
public:
    using TPrintConfigBase::TPrintConfigBase;

    // Makes the default layout, with the columns and the addresses of the run's order. It is for A4, or for
    // Letter if the printer that was chosen last has that, or else the default one.
    void BuildDefault();
    // The section for this kind of document; else the first, so that a catalogue need not have one for each.
    TPrintOrderSection* GetSectionForKind(TOrderDocumentKind kind) const;

    TPrintContext GetLayoutType() const override { return TPrintContext::Order; }
    bool AcceptsChildClass(const QString& className) const override;
    QString SelectDatabaseFieldFor(const QStringList& tables, const QString& current,
                                   TFieldContext context) override;

protected:
    bool PrintSections() override;
};
