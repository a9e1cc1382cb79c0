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

namespace {

struct TSession : TRun
{
    explicit TSession(const TTestProject& edition) : TRun(edition) { ChooseUpdateFolder(config); }
};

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
    std::unique_ptr<TTestProject> MakeEdition(int number) const
    {
        const QString year = QString::number(number);
        auto edition = std::make_unique<TTestProject>();
        edition->config.Write(keys::InstallFolder, m_name + year);
        edition->config.Write(keys::InstallationTime,
                              QDateTime::currentDateTimeUtc().toString("yyyyMMddHHmmsszzz"));
        if (m_hasIdentifiers)
            edition->config.Write(keys::CatalogIdentifier, "PUMPS" + year);
        edition->dbs.SetConnected(false);
        return edition;
    }

    void Install()
    {
        m_editions.push_back(MakeEdition(m_nextYear));
        ++m_nextYear;
        TTestProject& edition = *m_editions.back();
        TArvConfigXML log(edition.folder.filePath("Uninstall.log"));
        NoteInstalledTables(log, ShippedFile(edition));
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

}  // namespace

class TEditionsInARowTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { KeepOrdinaryRights(); }

    // ORVANE_SEEDS=100 tries other and more steps than each run of the tests.
    void WhatWasWrittenIsThereAfterAnySteps()
    {
        const int seeds = std::max(qEnvironmentVariableIntValue("ORVANE_SEEDS"), 4);
        for (int seed = 0; seed < seeds; ++seed) {
            TScriptedPrompts prompts;
            TUser user(seed);
            for (int step = 0; step < 12; ++step) {
                user.DoSomething();
                const QString fault = user.FindFault();
                QVERIFY2(fault.isEmpty(), qPrintable(QString("seed %1: ").arg(seed) + fault));
            }
            prompts.TakeTexts();  // of lists that come along
        }
    }
};

ORVANE_TEST(TEditionsInARowTest)
#include "editions_in_a_row_test.moc"
