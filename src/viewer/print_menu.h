// TPrintMenu: prints what the current page shows, and offers only that. Ctrl+P prints all of it.
#pragma once

#include "frame/pages.h"

#include <QMenu>
#include <QPointer>

class TPrintMenu : public QMenu
{
    Q_OBJECT

public:
    explicit TPrintMenu(QWidget* parent);

    void SetPage(TArvViewerForm* page);  // also after its contents have changed; none while there is no page

private:
    void AddCataloguePrint(TPrintScope scope, const QString& name, const QString& caption);
    void UpdateCataloguePrints(const TCataloguePage* page);

    QPointer<TArvViewerForm> m_page;
    QMap<TPrintScope, QAction*> m_catalogue;
    QAction* m_document;
    QAction* m_order;
};
