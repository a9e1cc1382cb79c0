// TDemoPage: a page of the gallery that shows windows on the demo catalogue, in the gallery's language.
#pragma once

#include "database/catalogue_database.h"
#include "fields/user_settings.h"
#include "fields/vis_object.h"
#include "gallery.h"
#include "support/test_page_host.h"

#include <QTemporaryDir>

struct TDemo
{
    QTemporaryDir folder;
    TArvConfig config;
    TArvDbs dbs = TArvDbs(config);
    TVisObject vis;
    TArvUserSettings userSettings;
    TTestHost host;
};

// The catalogue is its first base, so that it outlives the forms. Building it takes seconds, which those who
// came for another page are spared: the content is made when the page is first shown.
class TDemoPage : public TDemo, public TArvForm
{
public:
    using TMakeContent = std::function<QWidget*(TDemoPage& demo)>;

    explicit TDemoPage(TMakeContent makeContent);

    QString GetDatabaseLanguage() const override;

protected:
    void showEvent(QShowEvent* event) override;
    void RefreshTexts() override;

private:
    void Open();

    TMakeContent m_makeContent;
};
