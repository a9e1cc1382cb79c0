// TServerMove: moves the database of an installed catalogue to a server.
#pragma once

#include "database/notes.h"
#include "database/transfer/export_mark.h"
#include "installer/network/database_transfer.h"
#include "installer/setup/user_tables.h"

#include <QDateTime>
#include <optional>

class TInstCfgList;

// The settings of the new database are made in a second project file. It takes the place of the first one
// when all rows have arrived, and only then the local files go. So whatever ends the move half-way, also a
// power cut, leaves a catalogue that opens.
//
// A new edition may replace one that is on a server already. The wizard then begins with the settings of that
// server. Until the move ends, also half-way, the catalogue there goes on being used. Its own tables are
// replaced when all new rows have come. Where it is the same edition, and whole, they stay.
//
// What fails is noted in the install log and in INSTERROR; the answer is false then.
class TServerMove
{
public:
    // The login is that for the server of the earlier edition, if the user has given it already. He is asked
    // again only when it is refused.
    explicit TServerMove(TInstCfgList& parameters, const std::optional<TLogin>& login = {});
    ~TServerMove();

    TArvConfig config;  // the project file that the current step needs
    TArvDbs dbs = TArvDbs(config);
    QString ExportFolder;     // gets the tables on their way; any folder
    QString agreedCatalogue;  // on the server, that the user wants to replace

    // The steps of the move, in the order in which they must be called.
    bool OpenServerProject();  // opens the second project file
    // Exports all tables into the folder and returns the number of rows in each; nothing when the export was
    // stopped.
    using TExport = std::function<std::optional<TRowCounts>(const QString& folder)>;
    bool Export(const TExport& exportAll);
    using TImport =
        std::function<bool(const QString& folder, int dataVersion, const QStringList& keptTables)>;
    bool Import(const TImport& importAll);

    bool Fail(const QString& object, const QString& message);  // always false
    // After a failure: lets the installation use the server of the earlier edition again, if there is one
    // that still has it.
    void ReturnToServer();

private:
    bool Attempt(const std::function<bool()>& step);
    void OpenProject(const QString& fileName);
    bool KeepViewersOut();
    bool OpenFormerProject(TArvConfig& former) const;  // false unless it leads to a server
    void ConnectTo(TArvDbs& former) const;
    std::optional<TLogin> LoginToFormerServer() const;
    bool HasCatalogue(TArvConfig& former) const;
    bool SendOwnRows();
    bool UseFormerServer();
    void WaitOnFormerServer();
    bool SaveUserTablesAgain();
    bool FailToReplace();  // always false
    bool ReplaceCatalogue(const TImport& importAll, const QStringList& keptTables);
    bool IsWhole();  // the catalogue on the server
    bool HaveAllRowsArrived();
    void ReplaceProject();
    void MoveOtherProjects();
    void DeleteLocalFiles();

    TInstCfgList& m_parameters;
    const std::optional<TLogin> m_formerLogin;
    const QString m_project;
    const QString m_serverProject;
    QString m_localProject;       // of the copied files: the installed one, unless that leads to a server
    QStringList m_otherProjects;  // that have followed the installed one
    const QString m_userFile;
    std::optional<TUserTables> m_installation;  // locks the installation, so that no viewer opens it
    QDateTime m_userFileDate;                   // when the export began
    TRowCounts m_rowCounts;
    std::vector<TStoredAttachment> m_attachments;
    std::optional<TExportMark> m_exportMark;
};

// For an installation without questions, whose catalogue is on a server: whether the edition of the medium is
// there already. False also when the server can't be asked, as without a stored login.
bool HasEditionOnServer(const TInstCfgList& parameters, const TArvConfig& medium);
// Then the copied files need no new tables there: the installation goes on reading from the server, which
// gets only what the user has written here. False when that failed; then it reads the earlier edition there.
bool StayOnServer(TInstCfgList& parameters, const std::optional<TLogin>& login);

// Tells users of a network installation where its catalogue is now. Empty when it is where they expect it.
QString DescribeUnexpectedPlace(const TInstCfgList& parameters);
