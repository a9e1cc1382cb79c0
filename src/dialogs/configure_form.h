// TConfigureForm: the base of the dialogs in which a database engine is set up.
#pragma once

#include "frame/arv_form.h"
#include "sql/connection.h"

class QButtonGroup;
class QFormLayout;
class QLabel;
class QLineEdit;

// The form is shown as a dialog, or lends its controls to a page, which then checks and saves by itself.
class TConfigureForm : public TArvForm
{
    Q_OBJECT

public:
    ~TConfigureForm() override;

    // Which settings are offered, where the engine has them. Changes count from the next LoadSettings on.
    bool ShowLocalFolder = true;
    bool ShowPassword = true;
    bool FixUtf8 = false;  // the coding of texts is not offered

    void EmbedControls(QWidget* parent);  // none: back into the dialog
    virtual void LoadSettings() = 0;
    // An open database is opened again with the new settings. False when nothing was saved: the user has
    // declined something, or was told why.
    virtual bool SaveSettings() = 0;
    // Before a new database is made: what speaks against the chosen place.
    virtual QStringList CheckSettings() const { return {}; }

protected:
    TConfigureForm(TArvDbsNat& database, TNqForm* owner, const QString& caption);

    TArvDbsNat& Database() const { return m_database; }
    TArvConfig& Settings() const { return m_database.GetConfig(); }
    // Closes the database for the work, and opens it again in any case. False when it refuses to close.
    bool WhileClosed(const std::function<void()>& work);

    QFormLayout& Rows() const { return *m_rows; }
    QLabel* AddSection(const QString& caption);
    QLineEdit* AddFolder(const QString& caption, const QString& name);

    // The choice of how texts are stored, from 8 bits up to the widest kind.
    void AddCodings(TNqPersistStringType widest);
    void ShowCoding(TNqPersistStringType coding, bool isOffered);
    TNqPersistStringType ChosenCoding() const;
    QButtonGroup& Codings() const { return *m_codings; }  // with the kinds as their numbers

    void showEvent(QShowEvent* event) override;
    void closeEvent(QCloseEvent* event) override;

private:
    TArvDbsNat& m_database;
    QWidget* m_home;
    QPointer<QWidget> m_panel;  // a page that holds it may be deleted first
    QFormLayout* m_rows;
    QButtonGroup* m_codings = nullptr;
    QList<QWidget*> m_codingRows;
};
