// TFormPreisDlg: loads the price file that the user chooses, also from a zip archive.
#pragma once

#include "frame/arv_form.h"
#include "imports/prices/price_files.h"

#include <QElapsedTimer>

class QPushButton;
class TNqFileNameEdit;
class TNqProgressBar;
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
    bool IsForbiddenByPlugin() const;
    void Load();
    int LoadFile(const QString& fileName);     // the result of the dialog; ModalNone keeps it open
    int LoadArchive(const QString& fileName);  // with the same results
    bool ImportFiles(const QStringList& fileNames);
    bool LegacyImport(const QStringList& fileNames, const QStringList& catalogueLists,
                      TPriceImportReport& report);
    TUnpackProgress ShowUnpacking();
    bool ShowLoading(int position, int maximum);  // false when the user has cancelled it
    static void TellNothingFound();

    bool m_isLoading = false;
    QElapsedTimer m_sinceMessages;

    TNqFileNameEdit* m_file;
    QLabel* m_info;
    TNqProgressBar* m_progress;
    QPushButton* m_load;
};
