// TFormOptDBAll: the page on which the type of a database is chosen.
#pragma once

#include "frame/data_forms.h"

class QAbstractButton;
class QButtonGroup;
class QCheckBox;
class QPushButton;
struct TDriverType;

// A type of earlier catalogues is offered only where it is in use.
//
// In a wizard the page is read-only: the next page has the settings, to which a button leads otherwise.
class TFormOptDBAll : public TTamselOptForm
{
    Q_OBJECT

public:
    TFormOptDBAll(const TArvSession& session, TNqForm* owner);

    void LoadSettings() override;
    void WriteSettings() override;
    void SetReadOnly(bool isReadOnly) override;
    bool CanContinue() override;  // what the chosen type needs is installed
    void CheckUnchanged(bool& isUnchanged) override;
    void AcceptState() override { m_storedType = ChosenType(); }

protected:
    QButtonGroup& Types() const { return *m_types; }
    const TDriverType& TypeOf(QAbstractButton* button) const;

private:
    QString ChosenType() const;  // empty for none
    void ShowMissingDrivers();
    void EditSettings();

    QString m_storedType;
    QWidget* m_typePanel;
    QButtonGroup* m_types;  // numbered as they are registered
    QCheckBox* m_createsOnDelete;
    QPushButton* m_settings;
    QPushButton* m_info;
};
