// TFormPreisDlg: loads the price file that the user chooses, also from a zip archive.
#pragma once

#include "frame/arv_form.h"

#include <QElapsedTimer>

class QPushButton;
class TNqFileNameEdit;
class TNqProgressBar;
struct TArchiveEntry;
struct TPriceImportReport;

class TFormPreisDlg : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormPreisDlg(TArvForm& owner);

    bool OldPriceFormat = false;  // the catalogue's prices have no countries
    bool Cancelled = false;

    // Imports a file without showing the dialog, unless a plug-in forbids it. True when the import was
    // cancelled.
    bool ImportPriceFile(const QString& fileName);

protected:
    void closeEvent(QCloseEvent* event) override;

private:
    void Prepare();
    void SetFileFilter();
    void Fne1BeforeDialogExecute();
    QString FileIn(const QString& place) const;  // which may be a file itself
    bool IsForbiddenByPlugin() const;
    QStringList FindCatalogueLists(const QString& folder);
    QStringList UnpackPrices(const QString& archive, const QString& folder);
    void Load();
    int LoadFile(const QString& fileName);     // the result of the dialog; ModalNone keeps it open
    int LoadArchive(const QString& fileName);  // with the same results
    bool IsPriceFile(const TArchiveEntry& entry) const;
    bool ImportFiles(const QStringList& fileNames);
    bool LegacyImport(const QStringList& fileNames, const QStringList& catalogueLists,
                      TPriceImportReport& report);
    bool ShowLoading(int position, int maximum);  // false when the user has cancelled it
    static void TellNothingFound();

    QString m_defaultFileName;
    // The price file's expected name, also within an archive; with "*", any file of the archive.
    QString m_priceFileName;
    bool m_isPacked = false;
    bool m_isLoading = false;
    QElapsedTimer m_sinceMessages;

    TNqFileNameEdit* m_file;
    QLabel* m_info;
    TNqProgressBar* m_progress;
    QPushButton* m_load;
};
