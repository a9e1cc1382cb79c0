// TTestProject: the small catalogue as a project that a viewer opens. TTestViewer: a viewer in this process.
#pragma once

#include "support/demo_copy.h"
#include "support/test_catalogue.h"
#include "viewer/main_window.h"
#include "viewer/viewer_objects.h"

// With settings of its own: what the user has written in another test doesn't come along.
void BeginAsFirstCatalogue(TArvConfig& config);

// Its user's files lie in a folder of their own.
struct TTestProject : TTestCatalogue
{
    explicit TTestProject(int dataVersion = 41);

    void Seal();
    QString File() const { return config.GetProjectFileName(); }
    QString Option() const { return "-STARTCONFIG:" + File(); }
};

struct TOwnDemo : TDemoCopy  // with user files of its own
{
    TOwnDemo();
};

struct TTestViewer
{
    explicit TTestViewer(const QStringList& arguments, const TPageRegistry& pages = {},
                         const QString& pluginFolder = GetProgramDir());

    bool Start();  // to its end: true when the first page shows, false when the program would end
    QAction& Action(const QString& name) const;

    TViewerObjects objects;
    TMainWindow window;
};
