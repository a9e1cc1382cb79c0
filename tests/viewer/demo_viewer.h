// TDemoViewer: the real viewer on the demo catalogue, driven as a person would.
#pragma once

#include "catalogue/assembly_form.h"
#include "catalogue/assembly_tree.h"
#include "catalogue/catalogue_page.h"
#include "catalogue/drawing_list_form.h"
#include "configuration/config_keys.h"
#include "imaging/image_viewer.h"
#include "interface/grid/grid_model.h"
#include "interface/grid/string_grid.h"
#include "support/demo_copy.h"
#include "support/scripted_windows.h"
#include "viewer/test_viewer.h"
#include "viewer/viewer_keys.h"
#include "viewer/viewer_parts.h"

#include <QLabel>
#include <QTest>

inline const TAssemblyKey pumpEnd = {"4110-0000", "A"};

inline QStringList asked;  // of the basket and of the related information

struct TNotingBasket : TFormBestell
{
    using TFormBestell::TFormBestell;

    TArvDbs& GetQuotationDbs() const override { return GetDbs(); }
    bool IsQuotationSystem() const override { return false; }
    bool IsBasketPending() const override { return false; }
    // A single part 00003 is noted as "one 00003", the parts 00003 and 00004 as "all 00003 00004".
    // An empty list counts as "all", too.
    bool AddToBasket(const QList<TBasketAddition>& parts) override
    {
        QStringList numbers;
        for (const TBasketAddition& part : parts)
            numbers += part.position.runningNumber;
        asked += (parts.size() == 1 ? QString("one ") : "all ") + numbers.join(u' ');
        return true;
    }
    bool HasBaskets() const override { return true; }
    void PrintBasket() override {}
};

struct TNotingInfo : TRelatedInfoWindow
{
    using TRelatedInfoWindow::TRelatedInfoWindow;

    void SetRequest(const TRelInfoData& request) override
    {
        // Number and key follow each other without a gap: number 123 and key X give "info 123X".
        asked += "info " + request.part.material.number + request.preferredKey;
    }
    void Refresh() override {}
};

inline TPageRegistry PagesWithStandIns()
{
    TPageRegistry pages = RegisterViewerParts();
    // These two makers replace those of the registered viewer parts; the rest of the registry
    // stays as it is.
    pages.MakeOrderList = [](TArvForm& owner, TPageHost&) { return new TNotingBasket(&owner); };
    pages.MakeRelatedInfoWindow = [](TArvForm& owner, TPageHost&) { return new TNotingInfo(&owner); };
    return pages;
}

inline void Settle()  // clicks are told later, and so is what follows from them
{
    // Handling one event may post another, so one pass need not be enough. Timers that are due
    // later are not waited for.
    for (int pass = 0; pass < 3; ++pass)
        QCoreApplication::processEvents();
}

inline void Click(QWidget* widget, const QPoint& point, Qt::KeyboardModifiers modifiers = {})
{
    QTest::mouseClick(widget, Qt::LeftButton, modifiers, point);
    Settle();
}

inline void DoubleClick(QWidget* widget, const QPoint& point)
{
    // The first click is settled alone, so what it selects is in place before the double click
    // comes. The release ends the second press.
    Click(widget, point);
    QTest::mouseDClick(widget, Qt::LeftButton, {}, point);
    QTest::mouseRelease(widget, Qt::LeftButton, {}, point);
    Settle();
}

inline void Press(Qt::Key key, Qt::KeyboardModifiers modifiers = {})
{
    // The key goes to the widget that has the focus now, so the window must be active and
    // something in it focused.
    QTest::keyClick(QApplication::focusWidget(), key, modifiers);
    Settle();
}

inline QPoint PlaceOf(TNqStringGrid& grid, TNqGridItem& item, int column)
{
    // Scrolling moves the cells, so the item has to be visible before its rectangle is taken. The
    // cast needs a grid whose model is a TNqGridModel.
    grid.MakeVisible(item);
    return grid.visualRect(static_cast<TNqGridModel*>(grid.model())->IndexOf(item, column)).center();
}

struct TDemoViewer : TDemoCopy
{
    explicit TDemoViewer(const std::function<void(TArvConfig&)>& configure = {})
    {
        {
            TArvConfig config;
            config.OpenProjectFile(ProjectFile());
            BeginAsFirstCatalogue(config);
            config.Write(keys::AutoPreview, false);
            config.Write(keys::WithListSearch, true);
            config.Write(keys::WithMultiSelection, true);
            // Comes after the defaults above, so a test can overrule them.
            if (configure)
                configure(config);
        }
        if (!viewer.Start())
            throw std::runtime_error("the viewer has not started");
        viewer.objects.config.SetDatabaseLanguage("DE");
        viewer.window.RefreshTexts();
        viewer.window.showNormal();
        viewer.window.resize(1280, 800);
        Activate();
        asked.clear();
    }

    void Activate()
    {
        viewer.window.activateWindow();
        if (!QTest::qWaitForWindowActive(&viewer.window))
            throw std::runtime_error("the viewer is not active");
    }

    TFormTreeImageView& Page() const { return *viewer.window.findChild<TFormTreeImageView*>(); }
    TNqStringGrid& Tree() const { return Page().Tree().TreeView(); }
    TFormStdStueckListe& List() const { return Page().PartsList(); }
    TFormZeichnungStueckliste& Grid() const { return List().Grid(); }
    QWidget* Rows() const { return Grid().GridListe().viewport(); }
    TNqImageView* Drawing() const { return Grid().ImageViewer().Gear(); }

    QPoint Node(const QString& caption) const
    {
        // The first item whose caption contains the text is taken, so the text has to be
        // distinctive.
        for (TNqGridItem* node : Tree().Items())
            if (Tree().TextOf(*node, 0).contains(caption))
                return PlaceOf(Tree(), *node, 0);
        throw std::runtime_error("no node " + caption.toStdString());
    }

    int RowOf(const QString& runningNumber) const
    {
        int row = 0;
        // The loop ends at a match, so the number must be in the list.
        while (Grid().Model().Row(row).position.runningNumber != runningNumber)
            ++row;
        return row;
    }

    QPoint Row(const QString& runningNumber) const
    {
        return PlaceOf(Grid().GridListe(), Grid().GridListe().Row(RowOf(runningNumber)), ColumnFirstField);
    }

    QPoint Icon(const QString& runningNumber, const QString& name) const
    {
        const int row = RowOf(runningNumber);
        const int y = Row(runningNumber).y();
        // The icons of the row are built before their places are asked for. The scan from the left
        // meets the left edge first, and four pixels further lies inside: an icon that begins at x
        // = 40 is clicked at 44.
        List().BuildRowIcons(row);
        for (int x = 0; x < Rows()->width(); ++x)
            if (Grid().Model().IconName(row, Grid().IconAtPosition(row, x)) == name)
                return {x + 4, y};
        throw std::runtime_error("no icon " + name.toStdString());
    }

    QPoint Callout(const QString& key) const
    {
        const TGearLink* link = Drawing()->FindLinkByKey(key);
        if (!link)
            throw std::runtime_error("no callout " + key.toStdString());
        QPoint point;
        // Inverts the conversion from view to image by trying pixel after pixel. At two image
        // units per pixel and a centre at 101, it stops at 51, which is image position 102.
        while (Drawing()->ViewToImageX(point.x()) < link->rect.center().x())
            ++point.rx();
        while (Drawing()->ViewToImageY(point.y()) < link->rect.center().y())
            ++point.ry();
        return point;
    }

    // As in "4110-0000 sheet 0 row 00003 marked 3", when tree, heading and list agree on the assembly.
    QString State() const
    {
        const QString heading = List().findChild<QLabel*>("LabelUeberschrift")->text();
        if (Page().Tree().GetSelectedPath() != List().GetPath() ||
            Page().Tree().SelectedAssembly() != List().Assembly() ||
            Page().Tree().GetSelectedText() != heading)
            return "tree at " + Page().Tree().GetSelectedText() + ", list at " + heading;
        QString state = QString("%1 sheet %2").arg(List().Assembly().number).arg(List().CurrentSheetIndex());
        if (const TStueckRow* row = Grid().SelectedRowObject())
            state += " row " + row->position.runningNumber;
        // The set names a key once even if several links with it are selected. With several keys,
        // their order in the text is not fixed.
        QSet<QString> marked;
        for (int i = 0; Drawing() && i < Drawing()->GetLinkCount(); ++i)
            if (Drawing()->GetLink(i).selected)
                marked += Drawing()->GetLink(i).key;
        return marked.isEmpty() ? state : state + " marked " + marked.values().join(u' ');
    }

    void SetFilter(const std::function<void(TArvFilter&)>& change)
    {
        change(viewer.objects.dbs.GetFilter());
        viewer.objects.dbs.DoFilterChanged();
        Settle();
    }

    // Declared before the viewer, hence built before it and destroyed after it.
    TScriptedWindows windows;
    TTestViewer viewer = TTestViewer({"-STARTCONFIG:" + ProjectFile()}, PagesWithStandIns());
};
