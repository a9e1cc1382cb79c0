/*
 * Runs a modal dialog around an assembly tree and gives back the chosen assembly with its caption,
 * or nothing when it closes with anything but OK. The filter setting must come before the root,
 * since the tree reads sub-assemblies with it. The current assembly is located last, because that
 * search starts from the roots.
 */
#include "catalogue/assembly_picker.h"

#include "catalogue/assembly_tree.h"
#include "database/lookups.h"
#include "interface/forms/dialog_layout.h"
#include "interface/style/looks.h"

#include <QPushButton>

std::optional<TPickedAssembly> SelectAssemblyDialog(TArvForm& owner, const TAssemblyKey& root,
                                                    const TAssemblyKey& current, bool useDisplayFilter)
{
    TFormDlgSelectBaugruppe dialog(owner);
    dialog.Tree().SetUseDisplayFilter(useDisplayFilter);
    dialog.SetRoot(root);
    // When no way leads to current, the selection made before stays.
    dialog.Tree().SelectAssembly(current, false);
    if (dialog.ShowModal() != ModalOk)
        return {};
    return dialog.GetSelection();
}

TFormDlgSelectBaugruppe::TFormDlgSelectBaugruppe(TArvForm& owner)
    : TArvForm(&owner),
      m_tree(new TFormArvTreeView(this))
{
    auto* layout = new TDialogLayout(*this, "!!Wählen Sie die gewünschte Baugruppe");
    layout->setSizeConstraint(QLayout::SetDefaultConstraint);
    layout->Fields().addWidget(m_tree);
    layout->AddButton("!!Abbrechen", ModalCancel)->setObjectName("CancelBtn");
    QPushButton* ok = layout->AddButton("!!OK", ModalOk);
    ok->setObjectName("OKBtn");
    layout->SetMainStep(*ok);
    // OK goes with the selection: an empty key, as with nothing selected, disables it.
    connect(m_tree, &TFormArvTreeView::Changed, ok,
            [this, ok] { ok->setEnabled(!m_tree->SelectedAssembly().IsEmpty()); });
    m_tree->setFocus();
    resize(Scaled(480), Scaled(520));
}

void TFormDlgSelectBaugruppe::SetRoot(const TAssemblyKey& root)
{
    m_tree->SetRoot({root, wholeCatalogueCaption});
}

TPickedAssembly TFormDlgSelectBaugruppe::GetSelection() const
{
    return {m_tree->SelectedAssembly(), m_tree->GetSelectedText()};
}
