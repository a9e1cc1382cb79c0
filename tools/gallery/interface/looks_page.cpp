// The shared pieces as a main window puts them together, and Qt's plain controls in our style.
#include "gallery.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"

#include <QtWidgets>

namespace {

// Puts together a sample main window from bars, a tree, a drawing area and a form, to show the
// shared pieces next to Qt's plain controls. MakeLooksPage builds the menu, the toolbar and the
// heading itself and takes the tree, the drawing and the fields from their own functions. Stack
// joins parts from top to bottom without gaps and is used at several levels, from the drawing with
// its tools up to the whole window. The controls are given fixed states, such as disabled, checked
// or default, so that these looks can be seen side by side.
QWidget* Stack(const QList<QWidget*>& parts)
{
    auto* stack = new QWidget;
    auto* layout = new QVBoxLayout(stack);
    // Zero margins and spacing let the parts touch, as bars and areas do in a window.
    layout->setContentsMargins({});
    layout->setSpacing(0);
    for (QWidget* part : parts)
        layout->addWidget(part);
    return stack;
}

QAction* AddTool(TBar& bar, const QString& picture, const QString& text = {}, bool isOn = false)
{
    QAction* tool = bar.addAction(GetNamedPicture(picture), text);
    // One flag serves both calls, because an action shows a checked state only if it is checkable.
    // A tool with isOn false is therefore a plain button and not a switch that is off.
    tool->setCheckable(isOn);
    tool->setChecked(isOn);
    return tool;
}

QWidget* MakeTree()
{
    auto* tree = new TNqStringGrid;
    tree->UseTreeLook();
    TNqGridItem& pumps = tree->AddItem({"Kreiselpumpen"});
    // No children are added to this item; it is only marked as having unknown ones, as is
    // Tauchpumpen below.
    tree->AddItem({"Mustra K 50-160"}, &pumps).SetChildrenUnknown(true);
    TNqGridItem& pump = tree->AddItem({"Mustra K 80-250"}, &pumps);
    for (const QString& name : QStringList{"Grundrahmen", "Hydraulikteil", "Lagerträger"})
        tree->AddItem({name}, &pump);
    tree->AddItem({"Tauchpumpen"}).SetChildrenUnknown(true);
    // Counted from zero, this is Hydraulikteil, the name that the heading in MakeLooksPage shows
    // too.
    tree->SelectItem(&pump.Child(1));
    return tree;
}

QWidget* MakeDrawing()
{
    auto* tools = new TBar(TBarKind::Area);
    // AddTool returns the action, so a state such as disabled can be set in the same line.
    AddTool(*tools, "imgBack")->setEnabled(false);
    AddTool(*tools, "imgForward");
    AddTool(*tools, "imgPreview", {}, true);
    tools->AddStretch();
    AddTool(*tools, "imgZoomMinus");
    auto* zoom = new QSlider(Qt::Horizontal);
    zoom->setFixedWidth(Scaled(84));
    tools->addWidget(zoom);
    AddTool(*tools, "imgZoomPlus");
    AddTool(*tools, "imgPan");
    auto* notice = new TEmptyNotice;
    notice->SetNotice(GetNamedPicture("ImgImage"), "Keine Zeichnung", "Wählen Sie links eine Baugruppe.");
    return Stack({tools, notice});
}

QWidget* MakeFields()
{
    auto* page = new QWidget;
    auto* fields = new QFormLayout(page);
    auto* ways = new QComboBox;
    ways->addItems({"Paketdienst", "Spedition"});
    auto* locked = new QLineEdit("4108-1040");
    locked->setEnabled(false);
    auto* urgent = new QCheckBox("Eilt");
    urgent->setChecked(true);
    auto* choices = new QHBoxLayout;
    choices->addWidget(urgent);
    for (const QString& language : QStringList{"DE", "FR"}) {
        // Both radio buttons end up as children of page, which makes them exclude each other
        // without a button group.
        auto* choice = new QRadioButton(language);
        choice->setChecked(language == "DE");
        choices->addWidget(choice);
    }
    auto* error = new QLabel("Mindestens ein Stück");
    SetTextKind(*error, TTextKind::Error);
    fields->addRow("!!Bezeichnung", new QLineEdit("Laufrad"));
    fields->addRow("!!Materialnummer", locked);
    fields->addRow("!!Versandart", ways);
    fields->addRow("!!Menge", new QSpinBox);
    // The empty label puts the error text in the field column, right under !!Menge.
    fields->addRow(QString(), error);
    fields->addRow("!!Bemerkung", new QPlainTextEdit("Bitte vorher anrufen."));
    fields->addRow(QString(), choices);

    auto* tabs = new QTabWidget;
    tabs->addTab(page, "!!Bestellung");
    tabs->addTab(new QWidget, "!!Adressen");
    // addTab runs first and returns the index of the new tab, here 2, which is then disabled.
    tabs->setTabEnabled(tabs->addTab(new QWidget, "!!Historie"), false);
    auto* buttons = new TBar(TBarKind::Buttons);
    auto* order = new QPushButton(GetNamedPicture("imgShopBasket"), "!!Bestellen");
    order->setDefault(true);
    buttons->addWidget(order);
    AddTool(*buttons, "imgPrinter", "!!Drucken");
    return Stack({tabs, buttons});
}

QWidget* MakeLooksPage()
{
    auto* menus = new QMenuBar;
    QMenu* file = menus->addMenu("!!Datei");
    file->addAction(GetNamedPicture("imgPrinter"), "!!Drucken", QKeySequence::Print);
    file->addAction("!!Löschen")->setEnabled(false);
    file->addSeparator();
    QAction* history = file->addMenu("!!Optionen")->addAction("!!Historie");
    history->setCheckable(true);
    history->setChecked(true);
    menus->addMenu("!!Hilfe");

    auto* pages = new TBar(TBarKind::Main);
    // The only tool of this bar that is on, so it appears as the current page.
    AddTool(*pages, "imgTeilekatalog", "!!Stückliste", true);
    AddTool(*pages, "imgSearchBig", "!!Suche");
    AddTool(*pages, "imgShopBasketBig", "!!Bestellung");
    pages->addSeparator();
    AddTool(*pages, "imgBackBig", "!!Zurück")->setEnabled(false);
    pages->AddStretch();
    auto* search = new QLineEdit;
    search->setPlaceholderText("!!Suche");
    search->setFixedWidth(Scaled(200));
    pages->addWidget(search);

    auto* heading = new TBar(TBarKind::HeadingLine);
    AddTool(*heading, "imgShowTree", {}, true);
    AddTool(*heading, "imgParentModul");
    heading->addWidget(new THeading("Hydraulikteil"));
    heading->AddStretch();
    // Uses the !!Datei menu of the menu bar a second time instead of building one for this tool;
    // the QMenuBar still owns it.
    AddTool(*heading, "ImgRelatedInfo")->setMenu(file);

    auto* areas = new TSplitter;
    areas->addWidget(MakeDrawing());
    areas->addWidget(MakeFields());
    QWidget* work = Stack({heading, areas});
    // Gives the heading and the areas below it one common ground in the Base colour.
    SetGround(*work, QPalette::Base);
    auto* middle = new TSplitter;
    middle->addWidget(MakeTree());
    middle->addWidget(work);
    // Lets the middle take the spare height, so that the menu, the toolbar and the status bar keep
    // their own.
    middle->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
    // One width for each part in the order they were added: first the tree, then the work area.
    middle->setSizes({Scaled(Measure::TreeWidth), Scaled(750)});

    auto* status = new QStatusBar;
    status->addWidget(new QLabel("Blatt 1 von 3"));
    return Stack({menus, pages, middle, status});
}

const TGalleryPage looksPage("looks", MakeLooksPage);

}  // namespace
