// TSearchingViewer: the real viewer, with what tests need of its search page.
#pragma once

#include "configuration/config_keys.h"
#include "interface/grid/grid_texts.h"
#include "interface/grid/string_grid.h"
#include "search/part_hit_list.h"
#include "search/search_page.h"
#include "support/demo_copy.h"
#include "support/test_session.h"
#include "viewer/test_viewer.h"
#include "viewer/viewer_parts.h"

#include <QLineEdit>
#include <QTest>

using enum TFormStdSucheUndPdf::TKind;

struct TSearchingViewer
{
    explicit TSearchingViewer(const TDemoCopy& demo)
        : viewer({"-STARTCONFIG:" + demo.ProjectFile()}, RegisterViewerParts())
    {
        // A constructor can't return a failure, so it throws, and no test goes on with a viewer
        // that hasn't started.
        if (!viewer.Start())
            throw std::runtime_error("the viewer has not started");
        // Both languages are set before RefreshTexts, so that the window, which is already open,
        // takes its texts from them.
        viewer.objects.config.SetDatabaseLanguage("DE");
        viewer.objects.config.SetDocumentLanguage("DE");
        viewer.window.RefreshTexts();
        viewer.window.activateWindow();
        // activateWindow only asks for the activation; its events have to be handled before a test
        // can rely on the keyboard focus.
        QCoreApplication::processEvents();
    }

    TFormStdSucheUndPdf& Page() const { return ControlOf<TFormStdSucheUndPdf>(viewer.window); }
    TCataloguePage& Catalogue() const { return ControlOf<TCataloguePage>(viewer.window); }
    TPartHitList& Hits(TFormStdSucheUndPdf::TKind kind = Parts) const { return *Page().Pane(kind).parts; }
    QLineEdit& Field(const QString& name, TFormStdSucheUndPdf::TKind kind = Parts) const
    {
        return ControlOf<QLineEdit>(*Page().Pane(kind).splitter, name);
    }
    QString Column(int column) const
    {
        // Single words are sorted, not cells, so a test needn't know the order of the hits: "Ring
        // B A" becomes "A B Ring".
        QStringList texts = GetColumnText(Hits().Grid(), column, false, true).simplified().split(u' ');
        texts.sort();
        return texts.join(u' ');
    }
    void Enter(QLineEdit& field, const QString& text) const
    {
        field.setText(text);
        QTest::keyClick(&field, Qt::Key_Return);
        Wait();
    }
    void Wait() const
    {
        // Waits up to 60 seconds until neither the Parts nor the Combined pane is searching. A
        // failing QVERIFY leaves only this method, so the calling test still runs on.
        QVERIFY(
            QTest::qWaitFor([&] { return !Hits().IsSearching() && !Hits(Combined).IsSearching(); }, 60'000));
    }

    TTestViewer viewer;
};
