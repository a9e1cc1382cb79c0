// TCopyDbDLG: the page that moves the installed catalogue's database to a server.
#pragma once

#include "installer/network/server_move.h"
#include "installer/pages/install_page.h"

class TTransferForm;

class TCopyDbDLG : public TInstBaseForm
{
    Q_OBJECT

public:
    TCopyDbDLG(TArvForm& owner, TInstHost& host);
    ~TCopyDbDLG() override;

    void Prepare() override;
    void StartWork() override;  // moves the database, only the first time
    void RequestAbort() override;

private:
    void ExportDatabase();
    void ImportDatabase();
    bool ChooseServer();
    void ShowTransfer(TTransferForm& transfer, const QString& message, const QString& folderCaption);
    void Finish(bool isDone);
    TArvSession ServerSession();

    QLabel* m_message;
    QLabel* m_folder;
    QLabel* m_database;
    QWidget* m_transferPanel;
    bool m_hasStarted = false;
    std::unique_ptr<TServerMove> m_move;  // set while the move or a transfer runs
    TTransferForm* m_transfer = nullptr;
};
