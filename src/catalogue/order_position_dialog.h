// TFormDlgPosBest: asks which parts to order when several share the number of one callout, or a part number.
#pragma once

#include "catalogue/parts_list_form.h"
#include "sql/record.h"

// The positions have K_VARI, K_VER and K_LFDNR, and the columns are those of the first one's assembly.
// Returns those that the user picks; none when he cancels.
std::optional<TArvRecords> ShowOrderPositionDialog(TArvForm& owner, const TArvRecords& positions);

class TFormDlgPosBest : public TArvStueckListForm
{
    Q_OBJECT

public:
    TFormDlgPosBest(TArvForm& owner, const TArvRecords& positions);

    TArvRecords PickedPositions() const;

protected:
    void ApplyLevel(const QString& levelName) override;

private:
    void ShowColumnsThatDiffer();

    QList<int> m_addedColumns;  // the parts list shows them only in hints
};
