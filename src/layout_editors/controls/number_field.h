// TNumberField: a number that the user types, with what is wrong with it below.
#pragma once

#include "interface/edits/float_spin_edit.h"
#include "printing/print_geometry.h"

#include <QWidget>
#include <optional>

class QLabel;

inline constexpr TNumberRange anyLength = {.maximum = 10000, .keptDecimals = 4, .step = 0.1};

// With a unit, the value is a length in 0.1 mm, and the range is in that unit. A value that the user leaves
// alone comes back as it was, even when the field can't show all of it.
class TNumberField : public QWidget
{
    Q_OBJECT

public:
    // The name is that of the edit within.
    TNumberField(const QString& name, const TNumberRange& range, std::optional<TMassSystem> unit = {});
    ~TNumberField() override;

    void SetValue(double value);
    double GetValue() const;

    bool HasNumber() const;  // one within the range

signals:
    void OnChange();

private:
    class TEdit;

    const std::optional<TMassSystem> m_unit;
    TEdit* m_edit;
    QLabel* m_error;
    double m_value = 0;  // as it was set
    double m_shown = 0;  // and as the edit shows it
};
