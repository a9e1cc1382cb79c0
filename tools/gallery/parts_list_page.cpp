// A drawing with its parts list, in all its layouts, and with buttons in place of the icons.
#include "gallery.h"

#include "catalogue/drawing_list_form.h"
#include "catalogue/sheets_overview.h"
#include "configuration/built_in_tables.h"
#include "foundation/files/checked_files.h"
#include "imaging/image_viewer.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"
#include "pictures/svg/svg_picture.h"

#include <QAction>

namespace {

const QString sampleFile = ":/samples/drawings/pump-end-1.svg";

// Fills the parts list form without a database: the rows are made up in FillList, and the sheets
// all use one sample drawing. The switches call the form's own setters, so its layouts can be
// tried by hand.
class TPartsListPage : public TFormZeichnungStueckliste
{
public:
    TPartsListPage()
    {
        AddSheetAction(MakeSwitch("ImgPreview", "!!Alle Zeichnungsblätter in der Übersicht",
                                  [this](bool isOn) { SetPreviewMode(isOn); }));
        AddListAction(MakeSwitch("ImgShopBasket", "!!Bestellen", [this](bool isOn) {
            SetOrderButtonShown(isOn);
            SetRelatedInfoButtonShown(isOn);
        }));
        // The switch means "list below" while the setter asks for "list on the right", hence the
        // negation. It starts unchecked, which agrees with the call to SetPartsListRight(true)
        // further down.
        AddListAction(MakeSwitch("ImgPartlistDown", "!!Stückliste unten",
                                 [this](bool isOn) { SetPartsListRight(!isOn); }));
        SetPartsListRight(true);
        FillList();
        LoadSheets();
        // Comes last, since there is no row to select before FillList has run.
        SelectRow(4);
    }

private:
    // The action belongs to the page and calls turn with its new state. The signal toggled comes
    // only when the state changes, so turn is not called for the initial unchecked state.
    QAction* MakeSwitch(const QString& picture, const QString& caption, const std::function<void(bool)>& turn)
    {
        auto* action = new QAction(GetNamedPicture(picture), caption, this);
        action->setCheckable(true);
        connect(action, &QAction::toggled, this, turn);
        return action;
    }

    // Appends one column: the count is raised first, so that the last index exists when its
    // description is assigned.
    void AddColumn(const QString& caption, int width, const QString& table, const QString& field)
    {
        Model().SetColumnCount(Model().ColumnCount() + 1);
        Model().columns.GetItem(Model().ColumnCount() - 1) = {caption,       -1,   false, TSortKind::Natural,
                                                              Scaled(width), true, table, field};
    }

    void FillList()
    {
        // Cuts the model back to the columns in front of the data, so the first AddColumn lands
        // exactly at ColumnFirstField. That makes "Pos." the column used below for the hotspot key
        // and the first sort key.
        Model().SetColumnCount(ColumnFirstField);
        Model().columns.GetItem(ColumnIcons).visible = true;
        AddColumn("Pos.", 48, KATALOG, KATALOG::K_POS);
        AddColumn("!!Bestellnummer", 110, MAT, MAT::M_BESTNR);
        AddColumn("!!Bezeichnung", 120, MAT, MAT::M_TEXTNR);
        Model().hotspotKeyColumn = ColumnFirstField;
        Model().MakeFirstSortKey(ColumnFirstField);
        const QStringList names = {"Spiralgehäuse DN 80", "Spaltring", "Laufradmutter", "Sicherungsscheibe",
                                   "Laufrad Ø 250",       "O-Ring",    "Gehäusedeckel"};
        // Number 1 becomes "4108-1010" and number 300 "4108-4000". The seven names repeat, so
        // number 8 is again the first one.
        for (int number = 1; number <= 300; ++number) {
            const QStringList texts = {QString::number(number), QString("4108-%1").arg(1000 + 10 * number),
                                       names[(number - 1) % names.size()]};
            TStueckRow& row = Model().AddRow({.isOrderable = true, .values = texts, .displayTexts = texts});
            // Row 11 looks like a search hit and rows 15 to 300 like parts that are not on the
            // sheet; rows 1 to 10 and 12 to 14 keep the look they were added with.
            row.look = number == 11 ? TRowLook::SearchHit : number > 14 ? TRowLook::NotOnSheet : row.look;
            for (const QString& icon : QStringList{"ImgBauteil", "ImgRelatedInfo", "ImgShopBasket"})
                row.icons.append({icon, GetNamedPicture(icon)});
        }
        ApplyColumns();
        FillGrid();
    }

    void LoadSheets()
    {
        TSourceFile file(sampleFile);
        LoadDrawingStream(&file, "SVG");
        QString error;
        const TSvgPicture sample = TSvgPicture::LoadFromFile(sampleFile, error).value();
        // Runs until a callout number is missing in the drawing, so a gap would leave out the
        // numbers after it. The key is the same text as in the "Pos." column, which is how a link
        // and its row find each other. Boxes are multiplied by 1000 before toRect rounds them,
        // which keeps three decimal places.
        for (int number = 1; const auto box = sample.ElementBox(QString("callout-%1").arg(number)); ++number)
            ImageViewer().AddLink({.rect = QRectF(box->topLeft() * 1000, box->size() * 1000).toRect(),
                                   .key = QString::number(number),
                                   .linkColor = Qt::yellow,
                                   .linkStyle = lsFull});
        // Twelve entries from the same file give the overview something to show; the second sheet,
        // index 1, is marked.
        for (int sheet = 0; sheet < 12; ++sheet)
            Preview().AddEntryEx({}, sampleFile, {}, {}, {});
        Preview().MarkEntry(1);
    }
};

QWidget* MakePartsListPage() { return new TPartsListPage; }

}  // namespace

ORVANE_GALLERY_PAGE("!!Stückliste rechts", MakePartsListPage)
