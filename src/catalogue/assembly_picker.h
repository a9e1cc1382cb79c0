// TFormDlgSelectBaugruppe: the dialog in which the user picks an assembly from the tree.
#pragma once

#include "database/places.h"
#include "frame/arv_form.h"

class TFormArvTreeView;

struct TPickedAssembly
{
    TAssemblyKey assembly;
    QString caption;
};

// None when the user cancels.
std::optional<TPickedAssembly> SelectAssemblyDialog(TArvForm& owner, const TAssemblyKey& root,
                                                    const TAssemblyKey& current, bool useDisplayFilter);

class TFormDlgSelectBaugruppe : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormDlgSelectBaugruppe(TArvForm& owner);

    TFormArvTreeView& Tree() const { return *m_tree; }
    void SetRoot(const TAssemblyKey& root);
    TPickedAssembly GetSelection() const;

private:
    TFormArvTreeView* m_tree;
};
