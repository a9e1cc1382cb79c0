// TGalleryForm: the list of the pages, and the one that is chosen.
#pragma once

#include "demo.h"

#include <QTimer>

class QListWidget;
class QStackedWidget;

class TGalleryForm : public TNqForm
{
    Q_OBJECT

public:
    explicit TGalleryForm(TDemo& demo);

    QWidget* ShowPage(const QString& name);                           // with its idle work done
    void SavePages(const QStringList& names, const QString& folder);  // a PNG each

private:
    void OpenChosenPage();
    bool DoIdle();

    TDemo& m_demo;
    QListWidget* m_list;
    QStackedWidget* m_stack;
    QHash<QString, QWidget*> m_pages;  // those that have been shown
    QTimer m_idleTimer;
};
