// TFormEditIcons: the catalogue's icons with their pictures, to import, replace, export and pick them.
#pragma once

#include "editing/grid_form.h"

class TArvIcon;
class TNqErrorCascade;

// The form reads its rows when it is made active.
class TFormEditIcons : public TArvGridForm
{
    Q_OBJECT

public:
    explicit TFormEditIcons(TNqForm* owner);

    void SetReadOnly();  // they can be picked and exported, and no more
    QStringList GetSelectedIconNames();
    void ImportFiles(const QStringList& files);  // with progress; failures are told at the end
    QString UniqueIconName(const QString& name) const;

    void DbsNotification(const TDbsNotificationInfo& change) override;
    void SetActive(bool active) override;
    void RefreshData() override { Refresh(); }

protected:
    std::optional<TArvDbsQuery> BuildSelect(TQueryMode mode, int maxRows) override;
    void LoadColumns() override;
    void CatchUp() override;
    void showEvent(QShowEvent* event) override;
    void closeEvent(QCloseEvent* event) override;

private:
    void MakeMenu();
    void NameColumn(const QString& field, const QString& caption);
    void UpdateIconMenu(const TArvRecord* record);
    std::optional<QString> GetIconCellText(const TArvRecord& record, const THeaderSectionInfo& column) const;
    QMimeData* StartDrag();
    void DropFiles(const QMimeData& dropped);

    bool LoadFocusedIcon(TArvIcon& icon);
    bool SaveWithPicture(TArvIcon& icon, const QString& file, TNqErrorCascade& errors);
    bool ImportPictureFile(TArvIcon& icon, const QString& file, TNqErrorCascade& errors);
    void Import();
    void Replace();
    void Export();
    void SwitchTransparency(bool isTransparent);

    QWidget* m_buttons;
    QAction* m_import = nullptr;
    QAction* m_export = nullptr;
    QAction* m_replace = nullptr;
    QAction* m_transparency = nullptr;
};
