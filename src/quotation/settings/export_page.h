// TFormExportConfig: the settings page of exports: the usual kind of file, and the HTML templates.
#pragma once

#include "frame/data_forms.h"

class QButtonGroup;
class TNqFileNameEdit;

class TFormExportConfig : public TTamselOptForm
{
    Q_OBJECT

public:
    explicit TFormExportConfig(TArvForm& owner);

    QString GetHtmlFolder() const;  // beside the quotation configuration; made when it is missing
    static QString GetDefaultEditor();

    void LoadSettings() override;
    void WriteSettings() override;

protected:
    void RefreshTexts() override;

private:
    QWidget* MakeTypePage();
    QWidget* MakeTemplatePage();
    QLayout* MakeTemplateRow(TNqFileNameEdit& edit, const QString& buttonName);
    QStringList Shown() const;

    QButtonGroup* m_types;  // numbered as TExportType
    TNqFileNameEdit* m_quoteTemplate;
    TNqFileNameEdit* m_orderTemplate;
    TNqFileNameEdit* m_editor;
    QStringList m_loaded;
};
