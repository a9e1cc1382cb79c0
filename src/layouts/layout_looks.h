// What default layouts are made of, so that they look like the pages of one manual: lines between rows
// only, numbers at the right, and whatever merely helps to find the way in grey.
#pragma once

#include "layouts/data_text_object.h"
#include "layouts/table_object.h"

struct TListColumn
{
    QString caption;  // as it is printed
    TPrintPropertyTextDataField field;
    int width = 0;  // 0: what the others leave
    bool isNumber = false;
    int leftMargin = 15;
};

// Gives the table these columns, with one header row and one data row in the table's font.
void SetListColumns(TPrintTableObject& table, const QList<TListColumn>& columns);

TPrintDataTextObject& AddDataText(TPrintConfigBaseObject& parent, const QRectF& rect,
                                  const std::vector<TPrintPropertyTextDataField>& fields,
                                  TPrintAlignment align = TPrintAlignment::TopLeft);
// "Seite 2 von 5" at the right, in each language of the viewer.
TPrintDataTextObject& AddPageNumbers(TPrintConfigBaseObject& parent, const QRectF& rect);

// Makes the text as high as it has to be for the data of the layout, and gives by how much it has grown.
double GrowWithText(TPrintDataTextObject& text);

void MakeSecondText(TPrintTextObject& text);
void DrawLineBelow(TPrintTextObject& text, int width);
