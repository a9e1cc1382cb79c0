#include "database/installed_tables.h"
#include "support/ordinary_rights.h"
#include "support/scripted_prompts.h"
#include "support/test_runner.h"
#include "updates/update_folder.h"
#include "updates/updates_keys.h"
#include "viewer/data_run.h"
#include "viewer/own_tables.h"

#include <QRandomGenerator>
#include <algorithm>
#include <array>
#include <map>
#include <unistd.h>

namespace {

struct TSession : TRun
{
    explicit TSession(const TTestProject& edition) : TRun(edition) { ChooseUpdateFolder(config); }
};

std::unique_ptr<TTestProject> MakeEdition(const QString& name, int year, bool hasIdentifier)
{
    const QString number = QString::number(year);
    auto edition = std::make_unique<TTestProject>();
    edition->config.Write(keys::InstallFolder, name + number);
    edition->config.Write(keys::InstallationTime,
                          QDateTime::currentDateTimeUtc().toString("yyyyMMddHHmmsszzz"));
    if (hasIdentifier)
        edition->config.Write(keys::CatalogIdentifier, "PUMPS" + number);
    edition->dbs.SetConnected(false);
    return edition;
}

void NoteShippedTables(const TTestProject& edition)
{
    TArvConfigXML log(edition.folder.filePath("Uninstall.log"));
    NoteInstalledTables(log, ShippedFile(edition));
}

// Somebody who works with a catalogue for some years, always in its newest edition. Each has a folder name of
// its own, and either lies in his home or was installed by the administrator for everybody.
class TUser
{
public:
    explicit TUser(quint32 seed)
        : m_random(seed),
          m_name(QString("in a row %1/user ").arg(seed)),
          m_hasIdentifiers(m_random.bounded(2))
    {
        Install();
        Write();
    }

    void DoSomething()
    {
        const int action = m_random.bounded(10);
        if (action == 0)
            Install();
        else if (action == 1)
            InstallWhileListsCannotBeRead();
        else if (action == 2)
            LookAtDisc();
        else if (action == 3)
            CopyHome();
        else if (action == 4)
            RemoveEarlierEdition();
        else if (action == 5 && !m_expected.isEmpty())
            Delete();
        else
            Write();
    }

    // Empty when he finds what he has written, and nothing else
    QString FindFault()
    {
        QStringList found;
        for (const TArvRecord& row : TSession(*m_editions.back()).dbs.ReadAllRecords(NOTIZ))
            found += row.GetValue(NOTIZ::N_TEXT);
        for (QStringList* notes : {&found, &m_expected})
            notes->sort();
        return found == m_expected ? QString()
                                   : m_steps.join(", ") + ": expected " + m_expected.join(u' ') + ", found " +
                                         found.join(u' ');
    }

private:
    std::unique_ptr<TTestProject> MakeEdition(int year) const
    {
        return ::MakeEdition(m_name, year, m_hasIdentifiers);
    }

    void Install()
    {
        m_editions.push_back(MakeEdition(m_nextYear));
        ++m_nextYear;
        TTestProject& edition = *m_editions.back();
        NoteShippedTables(edition);
        const bool isForEverybody = m_random.bounded(2);
        if (isForEverybody)
            QFile::setPermissions(ShippedFile(edition), QFile::ReadOwner);
        else
            MoveTablesToLocalFolder(edition);
        m_expected += std::exchange(m_writtenOnDisc, {});
        m_steps += isForEverybody ? QString("install for everybody") : QString("install");
    }

    void InstallWhileListsCannotBeRead()
    {
        const QString file = UserFileIn(TSession(*m_editions.back()).config.GetLocalDatabaseDir());
        QFile::setPermissions(file, {});
        m_steps += "forbid reading";
        Install();
        TScriptedPrompts prompts;
        prompts.Answer(PromptNo);  // he doesn't want to begin anew
        Write();
        prompts.TakeTexts();
        QFile::setPermissions(file, QFile::ReadOwner | QFile::WriteOwner);
        m_steps += "allow reading";
    }

    void LookAtDisc()
    {
        const int year = m_random.bounded(2027, m_nextYear + 1);
        const std::unique_ptr<TTestProject> disc = MakeEdition(year);
        disc->config.DeleteKey(keys::InstallationTime.key);
        QFile::setPermissions(ShippedFile(*disc), QFile::ReadOwner);
        m_steps += QString("look at disc %1").arg(year);
        TSession run(*disc);
        if (year != m_nextYear)
            return;
        if (m_random.bounded(3) == 0)
            m_writtenOnDisc += AddNote(run);
        if (m_random.bounded(2) == 0) {
            ++m_nextYear;
            m_steps += "leave this edition out";
        }
    }

    void CopyHome()  // without the times of its files
    {
        const QString home =
            QFileInfo(TSession(*m_editions.back()).config.Storage().GetUserConfigDir()).path();
        for (QDirIterator files(home, QDir::Files, QDirIterator::Subdirectories); files.hasNext();) {
            QFile file(files.next());
            if (file.open(QFile::Append))
                file.setFileTime(QDateTime::currentDateTime(), QFile::FileModificationTime);
        }
        m_steps += "copy home";
    }

    void RemoveEarlierEdition()
    {
        const int number = m_random.bounded(int(m_editions.size()));
        if (m_editions[number] != m_editions.back() && QFile::remove(m_editions[number]->File()))
            m_steps += QString("remove the %1.").arg(number + 1);
    }

    void Write()
    {
        TSession run(*m_editions.back());
        m_expected += AddNote(run);
    }

    void Delete()
    {
        const QString text = m_expected.takeAt(m_random.bounded(int(m_expected.size())));
        TSession(*m_editions.back()).dbs.DeleteRecords(NOTIZ, {{NOTIZ::N_TEXT, text}});
        m_steps += "delete " + text;
    }

    QString AddNote(TRun& run)
    {
        const QString text = QString::number(++m_lastNote);
        run.dbs.InsertRecord(NOTIZ, MakeRecord({{NOTIZ::N_LFDNR, text}, {NOTIZ::N_TEXT, text}}));
        m_steps += "write " + text;
        return text;
    }

    QRandomGenerator m_random;
    const QString m_name;
    const bool m_hasIdentifiers;
    std::vector<std::unique_ptr<TTestProject>> m_editions;
    QStringList m_expected;
    QStringList m_writtenOnDisc;
    QStringList m_steps;
    int m_nextYear = 2027;
    int m_lastNote = 0;
};

// Colleagues who go over to the next edition on different days. Its tables are shared by all, or each has his
// own because nobody may write beside the catalogue.
class TTeam
{
public:
    explicit TTeam(quint32 seed) : m_random(seed), m_name(QString("team %1/user ").arg(seed))
    {
        Install();
        for (int user = 0; user < std::ssize(m_editionOf); ++user)
            Write(user);
    }
    ~TTeam() { SetHome(m_homeOfTest); }

    void DoSomething()
    {
        const int user = m_random.bounded(int(std::ssize(m_editionOf)));
        const int action = m_random.bounded(6);
        if (action == 0)
            Install();
        else if (action <= 2)
            GoOver(user);
        else if (action == 3 && !TablesOf(user).notes.isEmpty())
            Delete(user);
        else
            Write(user);
    }

    QString FindFault()
    {
        for (int user = 0; user < std::ssize(m_editionOf); ++user) {
            QStringList found, expected = TablesOf(user).notes.values();
            for (const TArvRecord& row : Start(user)->dbs.ReadAllRecords(NOTIZ))
                found += row.GetValue(NOTIZ::N_TEXT);
            for (QStringList* notes : {&found, &expected})
                notes->sort();
            if (found != expected)
                return m_steps.join(", ") + QString(": %1 expected ").arg(user) + expected.join(u' ') +
                       ", found " + found.join(u' ');
        }
        return {};
    }

private:
    struct TTables
    {
        QSet<QString> notes;
        QSet<QString> taken;  // from earlier editions
    };

    static void SetHome(const QString& folder)
    {
        for (const char* variable : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME"})
            qputenv(variable, folder.toUtf8());
    }

    TTables& TablesOf(int user)
    {
        const int edition = m_editionOf[user];
        return m_tables[{edition, m_isShared[edition] ? -1 : user}];
    }

    std::unique_ptr<TSession> Start(int user)
    {
        SetHome(m_homes.filePath(QString::number(user)));
        return std::make_unique<TSession>(*m_editions[m_editionOf[user]]);
    }

    void Install()
    {
        m_editions.push_back(MakeEdition(m_name, 2027 + int(m_editions.size()), false));
        TTestProject& edition = *m_editions.back();
        NoteShippedTables(edition);
        m_isShared.push_back(m_random.bounded(3) > 0);
        const bool isOfAdministrator = m_random.bounded(2);  // else all files seem to be the user's own
        m_steps += m_isShared.back() ? QString("install shared") : QString("install");
        if (!m_isShared.back()) {
            QFile::setPermissions(ShippedFile(edition), QFile::ReadOwner);
            return;
        }
        MoveTablesToLocalFolder(edition);
        const QString file = edition.folder.filePath("LOCAL/BEST_H.adt");
        QFile::setPermissions(file, QFile::Permissions::fromInt(0x6666));
        if (isOfAdministrator && chown(QFile::encodeName(file), 65534, gid_t(-1)) == 0)
            m_steps.back() += " by administrator";
    }

    void GoOver(int user)
    {
        const QSet<QString> earlier = TablesOf(user).notes;
        if (m_editionOf[user] == std::ssize(m_editions) - 1)
            return;
        m_editionOf[user] = int(std::ssize(m_editions)) - 1;
        TTables& tables = TablesOf(user);
        tables.notes += earlier - tables.taken;
        tables.taken += earlier;
        Start(user);
        m_steps += QString("%1 goes over").arg(user);
    }

    void Write(int user)
    {
        const auto run = Start(user);
        int number = 1;
        for (const TArvRecord& row : run->dbs.ReadAllRecords(NOTIZ))
            number = std::max(number, row.GetValue(NOTIZ::N_LFDNR).toInt() + 1);
        const QString text = QString::number(++m_lastNote);
        run->dbs.InsertRecord(
            NOTIZ, MakeRecord({{NOTIZ::N_LFDNR, FormatFiveDigits(number)}, {NOTIZ::N_TEXT, text}}));
        TablesOf(user).notes += text;
        m_steps += QString("%1 writes ").arg(user) + text;
    }

    void Delete(int user)
    {
        QStringList notes = TablesOf(user).notes.values();
        notes.sort();
        const QString text = notes[m_random.bounded(int(notes.size()))];
        Start(user)->dbs.DeleteRecords(NOTIZ, {{NOTIZ::N_TEXT, text}});
        TablesOf(user).notes -= text;
        m_steps += QString("%1 deletes ").arg(user) + text;
    }

    QRandomGenerator m_random;
    const QString m_name;
    const QString m_homeOfTest = QDir::homePath();
    const QTemporaryDir m_homes;
    std::vector<std::unique_ptr<TTestProject>> m_editions;
    std::vector<bool> m_isShared;
    std::array<int, 3> m_editionOf = {};              // by user
    std::map<std::pair<int, int>, TTables> m_tables;  // by edition and user; by -1 when they are shared
    QStringList m_steps;
    int m_lastNote = 0;
};

// ORVANE_SEEDS=100 tries other and more steps than each run of the tests.
template <class TWho>
void TryManySteps()
{
    const int seeds = std::max(qEnvironmentVariableIntValue("ORVANE_SEEDS"), 4);
    for (int seed = 0; seed < seeds; ++seed) {
        TScriptedPrompts prompts;
        TWho who(seed);
        for (int step = 0; step < 12; ++step) {
            who.DoSomething();
            const QString fault = who.FindFault();
            QVERIFY2(fault.isEmpty(), qPrintable(QString("seed %1: ").arg(seed) + fault));
        }
        prompts.TakeTexts();  // of lists that come along
    }
}

}  // namespace

class TEditionsInARowTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { KeepOrdinaryRights(); }

    void WhatWasWrittenIsThereAfterAnySteps() { TryManySteps<TUser>(); }
    void ColleaguesShareTheNextEditionToo() { TryManySteps<TTeam>(); }
};

ORVANE_TEST(TEditionsInARowTest)
#include "editions_in_a_row_test.moc"
