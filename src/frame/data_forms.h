// TTamselDataForm and its kinds: the bases of the dialogs that edit settings and records.
#pragma once

#include "frame/arv_form.h"

class TTamselDataForm : public TArvForm
{
    Q_OBJECT

public:
    using TArvForm::TArvForm;

    virtual bool CanSave() { return true; }  // tells the user why not
    virtual bool Save();                     // all settings in one batch
    virtual void WriteSettings() {}
};

// TTamselOptForm: a page of settings. It may stand in another one, which then hears of its changes.
class TTamselOptForm : public TTamselDataForm
{
    Q_OBJECT

public:
    using TTamselDataForm::TTamselDataForm;

    virtual void SetModified(bool isModified);
    bool IsModified() const { return m_isModified; }
    virtual void SetTitle(const QString& title) { m_title = title; }
    const QString& GetTitle() const { return m_title; }
    virtual void SetReadOnly(bool isReadOnly) { m_isReadOnly = isReadOnly; }
    bool IsReadOnly() const { return m_isReadOnly; }

    virtual bool CanContinue() { return true; }  // a wizard may leave the page
    virtual void LoadSettings() {}
    virtual void Changed();
    virtual void Validate(bool& /*isOk*/, QStringList& /*messages*/) {}
    // Whether the page still shows what it showed when its state was last accepted
    virtual void CheckUnchanged(bool& /*isUnchanged*/) {}
    virtual void AcceptState() {}
    // For a form that puts one of its own objects between the caller and the answer
    virtual int ForwardToObject(const std::function<int()>& object) { return object(); }

private:
    bool m_isModified = false;
    bool m_isReadOnly = false;
    QString m_title;
};

// TTamselWizardOptForm: a wizard, whose pages tell it whether the way on is free.
class TTamselWizardOptForm : public TTamselOptForm
{
    Q_OBJECT

public:
    using TTamselOptForm::TTamselOptForm;

    virtual void SetCanContinue(bool) {}
};

// TTamselDataRecordForm: the editor of one record.
class TTamselDataRecordForm : public TTamselDataForm
{
    Q_OBJECT

public:
    using TTamselDataForm::TTamselDataForm;

    virtual void SetReadOnly(bool) {}
};
