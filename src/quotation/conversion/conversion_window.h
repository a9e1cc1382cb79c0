// TKonvertDataBase: creates the tables of a database for a data version, and shows how far it is.
#pragma once

#include "frame/arv_form.h"

#include <QDeadlineTimer>

class QListWidget;
class QPushButton;
class TNqProgressBar;

enum class TConversionMode : quint8
{
    WithoutRows,
    AskForRows,  // when the database has any
    KeepRows
};

struct TConversionRequest
{
    TConversionMode mode = TConversionMode::KeepRows;
    int targetVersion = 0;  // in tenths
    bool isOfQuotations = false;
    bool letsUserChoose = false;  // which tables are converted
    std::function<void(const QString& table, TArvRecord& record)> onImport = {};
    std::function<void()> beforeCreate = {};
};

// True when the database was converted. Otherwise it is as it was, and the user knows why.
bool RunConversionDialog(TArvForm& owner, const TConversionRequest& request);

class TKonvertDataBase : public TArvForm
{
    Q_OBJECT

public:
    TKonvertDataBase(TArvForm& owner, const TConversionRequest& request);

    bool IsConverted() const { return m_isConverted; }

protected:
    void showEvent(QShowEvent* event) override;  // begins the work, once the window can be seen
    void closeEvent(QCloseEvent* event) override;

private:
    void Convert();
    void ConvertOpenDatabase();
    std::optional<QStringList> ChooseTables(bool keepsRows);
    bool Progress(int position, int maximum, const QString& text);
    void AddMessage(const QString& text);
    void ShowWarnings();

    const TConversionRequest m_request;
    QLabel* m_status;
    TNqProgressBar* m_bar;
    QListWidget* m_messages;
    QPushButton* m_end;
    QDeadlineTimer m_pause;
    QStringList m_warnings;
    bool m_hasBegun = false;
    bool m_isRunning = false;
    bool m_isCancelled = false;
    bool m_isConverted = false;
};
