// TRelatedInfoCommonInfo: the page with a position's fields and custom properties, a caption and a value
// each.
#pragma once

#include "configuration/property_categories.h"
#include "information/providers.h"

struct TInfoLine
{
    QString caption;
    QString value;              // plain or HTML
    bool isCaptionKey = false;  // that of a property without a category: it may be cut
};

class TRelatedInfoCommonInfo : public TRelatedInfoBaseExe
{
public:
    using TRelatedInfoBaseExe::TRelatedInfoBaseExe;

    void LoadVisibility(const QString& key) override;
    void SaveVisibility(const QString& key) override;

    QList<TInfoLine> ReadLines() const;

protected:
    TRelatedInfoBaseForm* MakePageForm() override;

private:
    std::optional<TPositionKey> FindPosition() const;
    QList<TInfoLine> ReadFields() const;
    QList<TInfoLine> ReadProperties() const;

    QStringList m_sections = {"PartsList", "None"};
    TNoteCategoryList m_categories;
};
