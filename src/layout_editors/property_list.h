// TFormPrintObjectProperties: lists the properties of a node of a print layout, or those that several nodes
// have in common, and lets the user change them for all of these at once.
#pragma once

#include "frame/arv_form.h"

class TNqParamListBoxEx;
class TPrintConfigBaseObject;
class TPrintProperty;

// TPrintPropertyForm: the base of the editors of nodes. They change the layout at once.
class TPrintPropertyForm : public TArvForm
{
    Q_OBJECT

public:
    explicit TPrintPropertyForm(QWidget* parent = nullptr);

    virtual void RefreshValues() = 0;
    void DoChange() { emit OnChange(); }

signals:
    void OnChange();
};

class TFormPrintObjectProperties : public TPrintPropertyForm
{
    Q_OBJECT

public:
    explicit TFormPrintObjectProperties(QWidget* parent = nullptr);

    void SetPrintObject(TPrintConfigBaseObject& node) { SetPrintObjects({&node}); }
    void SetPrintObjects(const QList<TPrintConfigBaseObject*>& nodes);  // which outlive the form
    void RefreshValues() override { RebuildList(); }

protected:
    void RefreshTexts() override { RebuildList(); }

private:
    QList<TPrintProperty*> CommonProperties() const;
    TPrintProperty* FindProperty(const QString& key) const;  // of the first node
    QString ShownValue(const TPrintProperty& property) const;
    void RebuildList();

    void ParameterListParamClick(int row, const QString& key, QString& value);
    void ParameterListParamSelect(const QString& key, const QString& value);
    void Change(TPrintProperty& property, const std::function<bool()>& change);

    QList<TPrintConfigBaseObject*> m_nodes;
    TNqParamListBoxEx* m_list;
};
