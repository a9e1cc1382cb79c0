#include "dialogs/dialogs.h"

#include "dialogs/filter_dialog.h"

void RegisterDialogs()
{
    TArvForm::SetFilterDialog([](TArvForm& owner, TArvConfig& config, const QString& caption) {
        TFormSetViewerFilter dialog(&owner, &config);
        if (!caption.isEmpty())
            dialog.SetCaption(caption);
        dialog.ShowModal();
    });
}
