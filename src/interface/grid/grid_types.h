// What a grid and its owner tell each other about columns and cells.
#pragma once

#include "foundation/containers/sort_object.h"
#include "interface/grid/grid_item.h"
#include "interface/style/html_renderer.h"

#include <QIcon>
#include <optional>

enum class TNqFieldKind
{
    Text,
    Number,   // at the right
    Boolean,  // a check box for texts such as "1" and "0"
};

struct TNqGridColumn
{
    QString caption = {};  // this and the hint may be "!!" texts
    int width = 100;       // in pixels
    TNqFieldKind kind = TNqFieldKind::Text;
    Qt::Alignment alignment = {};  // none: as the kind wants it
    bool isVisible = true;
    bool stretches = false;   // takes the room that the others leave
    bool isResized = false;   // by the user, so that it gives no room to the others
    bool isNarrowed = false;  // by the user, so that numbers may be cut
    bool isEditable = false;
    std::optional<TSortKind> sortKind = {};  // how a click on the caption sorts; none: it doesn't
    bool canFilter = false;                  // the user can enter a filter below the caption
    QString filter = {};
    QString hint = {};
    bool hasItemNumbers = false;  // a typed number is looked for here first
    int leastWidth = 0;           // where all columns fit in so; 0: its usual one

    Qt::Alignment AlignmentOfTexts() const;
};

struct TNqCellStyle
{
    QFont font;
    QColor color = {};                   // none: what can be read on the background
    QColor background = {};              // none: the grid's
    std::optional<bool> isChecked = {};  // a check box
    QList<QIcon> icons = {};             // between the check box and the text
    bool wraps = false;                  // in a row of several lines
};

// What lies under a point of the grid.
struct TNqGridSpot
{
    TNqGridItem* item = nullptr;  // none beside the rows
    int column = -1;
    bool isCheckBox = false;
    int icon = -1;        // which of the cell's icons
    THtmlSpot html = {};  // the link or picture in the cell's text
};
