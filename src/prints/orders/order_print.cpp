#include "prints/orders/order_print.h"

#include "frame/arv_form.h"
#include "prints/layout_preview.h"
#include "prints/orders/order_layout.h"
#include "prints/orders/order_print_data.h"
#include "prints/prints_keys.h"

void PrintOrderDocument(TArvForm& owner, TOrderDocumentKind kind, const IArvOrderData& order,
                        const QString& language)
{
    TPrintDataObjectBestell data(owner.GetSession(), order, kind, language);
    TPrintConfigBestell layout;
    layout.SetDataObject(data);
    layout.LoadFromConfig(owner.GetConfig(), keys::OrderLayout);
    if (layout.GetChildCount() == 0)
        layout.BuildDefault();
    ShowLayoutPreview(layout, (GetOrderKindCaption(kind) + u' ' + data.GetValue("MISC.O_DISPID")).trimmed());
}
