// TFormPreisDlg: loads the price file that the user chooses, also from a zip archive.
#pragma once

#include "frame/arv_form.h"

#include <QElapsedTimer>

class QPushButton;
class TNqFileNameEdit;
class TNqProgressBar;
struct TArchiveEntry;

class TFormPreisDlg : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormPreisDlg(TArvForm& owner);

    bool OldPriceFormat = false;  // the catalogue's prices have no countries
    bool Cancelled = false;

    // Without showing the dialog. A plug-in may keep the file from being loaded. True: it was cancelled.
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
    int LoadArchive(const QString& fileName);  // alike
    bool IsPriceFile(const TArchiveEntry& entry) const;
    bool ImportFiles(const QStringList& fileNames);
    bool LegacyImport(const QStringList& fileNames);
    bool ShowLoading(int position, int maximum);  // false when the user has cancelled it
    static void TellNothingFound();

    QString m_defaultFileName;
    QString m_priceFileName;  // also in an archive; with "*", all that the archive holds are price files
    bool m_isPacked = false;
    bool m_isLoading = false;
    QElapsedTimer m_sinceMessages;

    TNqFileNameEdit* m_file;
    QLabel* m_info;
    TNqProgressBar* m_progress;
    QPushButton* m_load;
};
