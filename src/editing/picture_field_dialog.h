// TFormEditPictureField: the dialog in which the icons of a picture field are chosen by their looks.
#pragma once

#include "frame/arv_form.h"

class TDialogLayout;
class TFormEditIcons;
class TFormEditPictureList;

// The new value, when the user confirms. Changes to the icons themselves are stored at once, whatever the
// user then does with the dialog, so only windows that edit the catalogue allow them.
std::optional<QString> EditPictureFieldDialog(TArvForm& owner, const QString& table, const QString& field,
                                              const QString& value, bool canEditIcons = true);

class TFormEditPictureField : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormEditPictureField(TNqForm* owner);

    void SetField(const QString& table, const QString& field, const QStringList& ids);
    void SetIconsReadOnly();
    QStringList GetResult() const;

    void RefreshTexts() override;

private:
    QWidget* MakePreview();
    void UpdatePreview();
    void AddSelectedIcons();
    bool CanAddIcons() const;

    TDialogLayout* m_layout;
    TFormEditIcons* m_icons;
    TFormEditPictureList* m_list;
    QLabel* m_preview;
    QString m_table;
    QString m_field;
};
