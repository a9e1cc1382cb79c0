// TFormDlgPosBest: asks which parts to order when several share the number of one callout.
#pragma once

#include "catalogue/parts_list_form.h"
#include "sql/record.h"

// The positions are of one assembly, with K_VARI, K_VER and K_LFDNR. Those that the user picks; none when he
// cancels.
std::optional<TArvRecords> ShowOrderPositionDialog(TArvForm& owner, const TAssemblyKey& assembly,
                                                   const TArvRecords& positions);

class TFormDlgPosBest : public TArvStueckListForm
{
    Q_OBJECT

public:
    TFormDlgPosBest(TArvForm& owner, const TAssemblyKey& assembly, const TArvRecords& positions);

    TArvRecords PickedPositions() const;

protected:
    void ApplyLevel(const QString& levelName) override;

private:
    void ShowColumnsThatDiffer();

    QList<int> m_addedColumns;  // the parts list shows them only in hints
};
