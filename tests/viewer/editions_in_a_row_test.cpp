/*
 * Checks that order lists, notes and settings of a user survive when editions of a catalogue are
 * installed, replaced, removed or copied one after another. Helpers build editions as test
 * projects, and opening a TSession on one stands for a start, in which it takes over what earlier
 * editions hold; the order of these starts is therefore part of each scenario. TUser and TTeam
 * play random steps from a seed, keep their own record of what must be there, and compare it with
 * the tables after each step. The other tests play fixed sequences and compare subjects, counts or
 * states. Home folder, login name and file permissions are shared by the whole process, so whoever
 * changes the first two has to put them back.
 */
#include "database/installed_tables.h"
#include "database/transfer/copied_items.h"
#include "database/transfer/sent_rows.h"
#include "foundation/system/user_name.h"
#include "orders/lists_elsewhere.h"
#include "orders/order_store.h"
#include "orders/orders_keys.h"
#include "support/ordinary_rights.h"
#include "support/scripted_prompts.h"
#include "support/test_runner.h"
#include "updates/update_folder.h"
#include "updates/updates_keys.h"
#include "viewer/data_run.h"
#include "viewer/earlier_editions.h"
#include "viewer/own_tables.h"
#include "viewer/viewer_keys.h"

#include <QProcess>
#include <QRandomGenerator>
#include <algorithm>
#include <array>
#include <dlfcn.h>
#include <map>
#include <pwd.h>
#include <unistd.h>

static QByteArray nameOfColleague;  // empty while the process has its own user

// Order lists belong to the user of the process.
extern "C" passwd* getpwuid(uid_t user)
{
    // This definition takes precedence over that of the C library in the whole test program.
    // RTLD_NEXT looks for the next one after it, which is the real function; a plain call of
    // getpwuid would end up here again and recurse.
    static const auto find = reinterpret_cast<passwd* (*)(uid_t)>(dlsym(RTLD_NEXT, "getpwuid"));
    passwd* account = find(user);
    // An unknown user stays null. The name is borrowed from the bytes of nameOfColleague, so the
    // result must not be used after that variable has changed.
    if (account && !nameOfColleague.isEmpty())
        account->pw_name = nameOfColleague.data();
    return account;
}

namespace {

// Stands for one start of an edition. It is used as a temporary or in a block of its own where the
// next start has to come after its end.
struct TSession : TRun
{
    explicit TSession(const TTestProject& edition) : TRun(edition) { ChooseUpdateFolder(config); }
};

// The install folder is made of name and year: "settings/user " and 2027 give "settings/user
// 2027". Editions with the same name and year therefore differ only in their project folder and in
// the time of installation, which is the present one in milliseconds. An identifier is written on
// request only, so that editions with and without one can be played.
std::unique_ptr<TTestProject> MakeEdition(const QString& name, int year, bool hasIdentifier,
                                          int dataVersion = 41)
{
    const QString number = QString::number(year);
    auto edition = std::make_unique<TTestProject>(dataVersion);
    edition->config.Write(keys::InstallFolder, name + number);
    edition->config.Write(keys::InstallationTime,
                          QDateTime::currentDateTimeUtc().toString("yyyyMMddHHmmsszzz"));
    if (hasIdentifier)
        edition->config.Write(keys::CatalogIdentifier, "PUMPS" + number);
    // The caller may move the tables or take away their permissions next, and sessions open them
    // by themselves, so no connection is left open here.
    edition->dbs.SetConnected(false);
    return edition;
}

void SetHome(const QString& folder)
{
    // The XDG variables take precedence over HOME where they are set, so all three must point to
    // the same folder. They hold for the whole process until somebody sets them again.
    for (const char* variable : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME"})
        qputenv(variable, folder.toUtf8());
}

void NoteShippedTables(const TTestProject& edition)
{
    TArvConfigXML log(edition.folder.filePath("Uninstall.log"));
    // The note describes the shipped file as it is now. Rows of the maker must be in it before
    // this call, and rows that are to count as the user's are written after it.
    NoteInstalledTables(log, ShippedFile(edition));
}

// Lies in the user's home, where he writes beside it.
std::unique_ptr<TTestProject> InstallForUser(const QString& name, int year)
{
    // The tables are noted before they are moved, because the note is taken from the shipped file.
    auto edition = MakeEdition(name, year, false);
    NoteShippedTables(*edition);
    MoveTablesToLocalFolder(*edition);
    return edition;
}

// Nobody may write beside it.
std::unique_ptr<TTestProject> InstallForAll(const QString& name, int year)
{
    auto edition = MakeEdition(name, year, false);
    NoteShippedTables(*edition);
    // Without the right to write here, the rows of a user have to go to a file of his own. This
    // works only for a process without the rights of root, which would write in spite of the
    // permissions.
    QFile::setPermissions(ShippedFile(*edition), QFile::ReadOwner);
    return edition;
}

// Replaces the present time that MakeEdition has written, so that a test can decide which edition
// is the later one, regardless of the order in which it makes them.
void SetEdition(TTestProject& edition, int year)
{
    const QString time = QString("%10110120000").arg(year);
    edition.config.Write(keys::CatalogueEdition, "4096-" + time);
    edition.config.Write(keys::InstallationTime, time + "000");
}

void WriteListAndNote(const TTestProject& edition, const QString& text)
{
    TSession run(edition);
    // The list gets one empty line. Its subject and the note have the same text, so a text that
    // has come along whole appears twice in ListsAndNotesIn(): once among the lists and once among
    // the notes.
    TOrderList list = {.lines = {{}}};
    list.head.Set(BEST_H::B_BETREFF, text);
    TOrderStore(run.dbs, GetCurrentUserName()).Insert(list);
    run.AddNote(text);
}

// The texts of the lists, then those of the notes
QStringList ListsAndNotesIn(const TTestProject& edition)
{
    TSession run(edition);
    QStringList lists, notes;
    // Reads the lists of all users, unlike DescribeLists(). Both halves are sorted by themselves,
    // since the order of the rows depends on when they were taken over: lists b and a with their
    // notes give a, b, a, b. A row that came twice shows up twice.
    for (const TArvRecord& row : run.dbs.ReadAllRecords(BEST_H))
        lists += row.GetValue(BEST_H::B_BETREFF);
    for (const TArvRecord& row : run.dbs.ReadAllRecords(NOTIZ))
        notes += row.GetValue(NOTIZ::N_LFDNR);
    lists.sort();
    notes.sort();
    return lists + notes;
}

// What their user sees of the order lists
QString DescribeLists(const TTestProject& edition)
{
    TSession run(edition);
    QStringList lists;
    for (const TOrderList& list : TOrderStore(run.dbs, GetCurrentUserName()).ReadHeads()) {
        // A time of sending decides first, and doubt is asked about only without one. A list "a"
        // that was not sent here but may have been elsewhere gives "a in doubt".
        const QString state = list.SentOn().isValid()                ? QString("sent")
                              : MayBeSentElsewhere(run.config, list) ? QString("in doubt")
                                                                     : "open";
        lists += list.head.Get(BEST_H::B_BETREFF) + u' ' + state;
    }
    lists.sort();
    return lists.join(", ");
}

// The user and a colleague have a list each.
std::unique_ptr<TTestProject> InstallOnServer(TTestServer& server, int year)
{
    auto edition = InstallForUser("on server/user ", year);
    {
        // The edition is started once while its tables are still local; only after the end of this
        // start do they go to the server.
        TSession run(*edition);
    }
    TMovedCatalogue moved(server, edition->File());
    // Leaves word of where the lists of this edition lie, which is what a later edition on this
    // computer can go by.
    moved.config.Write(keys::LastEditionOnServer, {edition->File(), "1"});
    // Both lists are written through the connection to the server, so neither is in the local
    // tables. The one of the colleague has to stay behind when the user's comes along.
    for (const QString& user : {GetCurrentUserName(), QString("colleague")})
        TOrderStore(moved.dbs, user).Insert({.lines = {{}}});
    return edition;
}

// Somebody who works with a catalogue for some years, always in its newest edition. Each has a folder name of
// its own, and either lies in his home or was installed by the administrator for everybody.
class TUser
{
public:
    // The members are initialised in the order of their declaration, so m_random has to stay in
    // front of m_hasIdentifiers, which draws from it. The seed is part of the name to keep the
    // editions of different seeds apart.
    explicit TUser(quint32 seed)
        : m_random(seed),
          m_name(QString("in a row %1/user ").arg(seed)),
          m_hasIdentifiers(m_random.bounded(2))
    {
        // Up to three editions are used from disc before the first installation, with one note
        // written in each. Every draw moves the generator on, so a draw that is added, dropped or
        // moved changes what each seed plays.
        for (int discs = m_random.bounded(4); discs > 0; --discs) {
            StartFromDisc();
            Write();
        }
        // Without a disc there must be an installation, because the other methods rely on
        // m_editions.back().
        if (m_editions.empty() || m_random.bounded(2))
            Install();
        Write();
    }

    void DoSomething()
    {
        // Of the eleven numbers, 6 to 9 write a note, and so does 5 when there is nothing left to
        // delete. The other numbers stand for one action each.
        const int action = m_random.bounded(11);
        if (action == 0)
            Install();
        else if (action == 10)
            GoOnInEarlierEdition();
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
        // Opens the newest edition once more, so this check is a start of its own and takes over
        // whatever has been written elsewhere since.
        QStringList found;
        for (const TArvRecord& row : TSession(*m_editions.back()).dbs.ReadAllRecords(NOTIZ))
            found += row.GetValue(NOTIZ::N_TEXT);
        // Sorted lists are compared instead of sets, so a note that has come along twice is a
        // fault as well. m_expected is sorted in place, and Delete() draws from it in that order.
        for (QStringList* notes : {&found, &m_expected})
            notes->sort();
        return found == m_expected ? QString()
                                   : m_steps.join(", ") + ": expected " + m_expected.join(u' ') + ", found " +
                                         found.join(u' ');
    }

private:
    std::unique_ptr<TTestProject> MakeEdition(int year) const
    {
        // The qualification is needed, since the method hides the function of the same name and
        // would otherwise be meant itself.
        return ::MakeEdition(m_name, year, m_hasIdentifiers);
    }

    void Install()
    {
        // Years count as installed from here on when there was no edition yet or the last one ran
        // from disc. LookAtDisc() chooses its years from this one on.
        if (m_editions.empty() || !IsInstalled(*m_editions.back()))
            m_firstInstalled = m_nextYear;
        m_editions.push_back(MakeEdition(m_nextYear));
        ++m_nextYear;
        TTestProject& edition = *m_editions.back();
        NoteShippedTables(edition);
        const bool isForEverybody = m_random.bounded(2);
        // Either nobody may write beside the tables, or they lie in a folder of the user; the next
        // start has to find the earlier notes in both cases.
        if (isForEverybody)
            QFile::setPermissions(ShippedFile(edition), QFile::ReadOwner);
        else
            MoveTablesToLocalFolder(edition);
        // What was written when the user tried a disc is expected from now on, as it belongs to an
        // edition that was newer than his own at that time. The exchange empties the list, so the
        // next installation doesn't expect it again.
        m_expected += std::exchange(m_writtenOnDisc, {});
        m_steps += isForEverybody ? QString("install for everybody") : QString("install");
    }

    // Or from a copy of it that can be written to
    void StartFromDisc()
    {
        m_editions.push_back(MakeEdition(m_nextYear++));
        TTestProject& disc = *m_editions.back();
        // An edition without a time of installation is one that runs from disc, which is how
        // IsInstalled() tells them apart.
        disc.config.DeleteKey(keys::InstallationTime.key);
        const bool isCopied = m_random.bounded(2);
        // The copied disc keeps its writable tables and gets an empty file "Installer" beside
        // them, while the disc itself becomes read-only. The shipped tables are not noted in
        // either case, since nothing is installed.
        if (isCopied)
            WriteTextToFile(disc.folder.filePath("Installer"), {});
        else
            QFile::setPermissions(ShippedFile(disc), QFile::ReadOwner);
        m_steps += isCopied ? QString("start from copied disc") : QString("start from disc");
    }

    void InstallWhileListsCannotBeRead()
    {
        // The path is asked for while the file can still be read, because this takes a start of
        // the last edition.
        const QString file = UserFileIn(TSession(*m_editions.back()).config.GetLocalDatabaseDir());
        QFile::setPermissions(file, {});
        m_steps += "forbid reading";
        // The new edition is installed and started while the notes of the last one can't be read.
        // They stay in m_expected all the same: FindFault() runs after the permissions are back,
        // and by then they must have come along late.
        Install();
        TScriptedPrompts prompts;
        prompts.Answer(PromptNo);  // he doesn't want to begin anew
        Write();
        prompts.TakeTexts();
        // Must come before the end of the method, as the next start is the one that is checked.
        QFile::setPermissions(file, QFile::ReadOwner | QFile::WriteOwner);
        m_steps += "allow reading";
    }

    static bool IsInstalled(const TTestProject& edition)
    {
        return !edition.config.Read(keys::InstallationTime).isEmpty();
    }

    void LookAtDisc()
    {
        if (!IsInstalled(*m_editions.back()))
            return;  // else he would go over to it
        // The upper bound is exclusive, so m_nextYear itself can be drawn. With 2027 as the first
        // year and 2029 as the next, the disc is of 2027, 2028 or 2029, and only the last of these
        // is newer than what is installed.
        const int year = m_random.bounded(m_firstInstalled, m_nextYear + 1);
        const std::unique_ptr<TTestProject> disc = MakeEdition(year);
        disc->config.DeleteKey(keys::InstallationTime.key);
        QFile::setPermissions(ShippedFile(*disc), QFile::ReadOwner);
        m_steps += QString("look at disc %1").arg(year);
        TSession run(*disc);
        // A disc of an edition that is already known is just started and left again, which must
        // not change what the installed one shows.
        if (year != m_nextYear)
            return;
        // The note goes to m_writtenOnDisc and not to m_expected, because the installed edition is
        // older than this disc and has to do without it until the next installation.
        if (m_random.bounded(3) == 0)
            m_writtenOnDisc += AddNote(run);
        if (m_random.bounded(2) == 0) {
            // The year is skipped, so the next installation is later than the disc and has to take
            // over from an edition that was never installed.
            ++m_nextYear;
            m_steps += "leave this edition out";
        }
    }

    void CopyHome()  // without the times of its files
    {
        const QString home =
            QFileInfo(TSession(*m_editions.back()).config.Storage().GetUserConfigDir()).path();
        for (QDirIterator files(home, QDir::Files, QDirIterator::Subdirectories); files.hasNext();) {
            // Opening for appending keeps the contents, and the time can be set on an open file
            // only. All files end up with about the present time, as in a plain copy, so the next
            // start can't tell from the times which file is newer. A file that can't be written to
            // keeps its time.
            QFile file(files.next());
            if (file.open(QFile::Append))
                file.setFileTime(QDateTime::currentDateTime(), QFile::FileModificationTime);
        }
        m_steps += "copy home";
    }

    void GoOnInEarlierEdition()
    {
        const TTestProject* earlier =
            m_editions.size() < 2 ? nullptr : m_editions[m_editions.size() - 2].get();
        // The last but one may have been removed by RemoveEarlierEdition(), or may have run from
        // disc; nothing is written there then.
        if (!earlier || !QFile::exists(earlier->File()) || !IsInstalled(*earlier))
            return;
        m_steps += "in the last but one";
        TSession run(*earlier);
        // Written in the old edition after the newer one has been in use, this note must still
        // turn up in the newer one at its next start.
        m_expected += AddNote(run);
    }

    void RemoveEarlierEdition()
    {
        // The number is drawn from all editions, but the newest stays: drawing it, or one whose
        // file is already gone, does nothing and adds no step. Notes of the removed edition remain
        // expected.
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
        // Needs at least one expected note. The texts are unique, so the condition meets a single
        // row. The note may still be in earlier editions, and a later start must not bring it back
        // from there.
        const QString text = m_expected.takeAt(m_random.bounded(int(m_expected.size())));
        TSession(*m_editions.back()).dbs.DeleteRecords(NOTIZ, {{NOTIZ::N_TEXT, text}});
        m_steps += "delete " + text;
    }

    QString AddNote(TRun& run)
    {
        // Number and text are the same and count through all editions, so two notes never share a
        // number, whichever editions they were written in. TTeam is the one that lets numbers
        // meet.
        const QString text = QString::number(++m_lastNote);
        run.dbs.InsertRecord(NOTIZ, MakeRecord({{NOTIZ::N_LFDNR, text}, {NOTIZ::N_TEXT, text}}));
        m_steps += "write " + text;
        return text;
    }

    // Has to stay the first member, as others are initialised from it.
    QRandomGenerator m_random;
    const QString m_name;
    const bool m_hasIdentifiers;
    std::vector<std::unique_ptr<TTestProject>> m_editions;
    QStringList m_expected;
    // Notes written on the disc of an edition that isn't installed yet; Install() moves them to
    // m_expected.
    QStringList m_writtenOnDisc;
    QStringList m_steps;
    int m_nextYear = 2027;
    int m_firstInstalled = 0;  // its year
    int m_lastNote = 0;
};

// Colleagues who go over to the next edition on different days. Its tables are shared by all, or each has his
// own because nobody may write beside the catalogue.
class TTeam
{
public:
    // Every third seed, such as 2 and 5, gives all editions the same install folder.
    explicit TTeam(quint32 seed) : TTeam(seed, seed % 3 == 2) {}
    TTeam(quint32 seed, bool hasOneName)
        : m_random(seed),
          m_name(QString("team %1 %2/user ").arg(seed).arg(hasOneName)),
          m_hasOneName(hasOneName)
    {
        // The first edition must be there before anybody writes, since m_editionOf and m_openedBy
        // begin with edition 0 for each of the three users.
        InstallSomehow();
        for (int user = 0; user < std::ssize(m_editionOf); ++user)
            Write(user);
    }
    ~TTeam()
    {
        // Start() has changed the home folder and the login name for the whole process, and the
        // tests that follow rely on the real ones.
        SetHome(m_homeOfTest);
        nameOfColleague.clear();
    }

    void DoSomething()
    {
        const int user = m_random.bounded(int(std::ssize(m_editionOf)));
        // Five of the nine numbers lead away from plain notes: 0 installs, 8 looks at the newest
        // edition, 5 to 7 change lists. A 3 deletes a note if there is one and otherwise falls
        // through to writing, like 4.
        const int action = m_random.bounded(9);
        if (action == 0)
            InstallSomehow();
        else if (action == 8)
            LookAtNewest(user);
        else if (action <= 2)
            GoOver(user);
        else if (action == 3 && !TablesOf(user).notes.isEmpty())
            Delete(user);
        else if (action <= 4)
            Write(user);
        else
            ChangeLists(user);
    }

    QString FindFault()
    {
        for (int user = 0; user < std::ssize(m_editionOf); ++user) {
            // The start has to come before the expected notes are read, because Start() also adds
            // late notes from older editions to the record.
            const auto run = Start(user);
            QStringList found, expected = TablesOf(user).notes.values() + m_listsOf[user].values();
            for (const TArvRecord& row : run->dbs.ReadAllRecords(NOTIZ))
                found += row.GetValue(NOTIZ::N_TEXT);
            // The table may be shared, so only lists of the present login count. Notes have no
            // owner here and are compared in full.
            for (const TArvRecord& list :
                 run->dbs.ReadRecords(BEST_H, {{BEST_H::B_USER, GetCurrentUserName()}}))
                found += list.GetValue(BEST_H::B_BETREFF);
            for (QStringList* notes : {&found, &expected})
                notes->sort();
            if (found != expected)
                return m_steps.join(", ") + QString(": %1 expected ").arg(user) + expected.join(u' ') +
                       ", found " + found.join(u' ');
        }
        return {};
    }

    // Its tables are shared by all, or each user gets his own.
    void Install(bool isShared, bool isOfAdministrator)
    {
        // With one name, all editions are of 2027 and have the same install folder; otherwise the
        // years go up with the editions: 2027, 2028, 2029.
        m_editions.push_back(MakeEdition(m_name, m_hasOneName ? 2027 : 2027 + int(m_editions.size()), false));
        TTestProject& edition = *m_editions.back();
        NoteShippedTables(edition);
        m_isShared.push_back(isShared);
        m_steps += isShared ? QString("install shared") : QString("install");
        if (!isShared) {
            QFile::setPermissions(ShippedFile(edition), QFile::ReadOwner);
            return;
        }
        MoveTablesToLocalFolder(edition);
        const QString file = SharedFile();
        // The four digits stand for owner, user, group and others, and 6 for reading and writing.
        // All may therefore write to the shared tables.
        QFile::setPermissions(file, QFile::Permissions::fromInt(0x6666));
        // The group stays as it is. Changing the owner needs special rights; where they are
        // lacking, the call fails, the step is noted without the addition, and the test goes on
        // with a file of the user.
        if (isOfAdministrator && chown(QFile::encodeName(file), 65534, gid_t(-1)) == 0)
            m_steps.back() += " by administrator";  // else all files seem to be the user's own
    }

    // Means the newest edition. Who needs the file of an earlier one has to ask before the next
    // Install().
    QString SharedFile() const { return m_editions.back()->folder.filePath("LOCAL/BEST_H.adt"); }

    void GoOver(int user)
    {
        const int newest = int(std::ssize(m_editions)) - 1;
        QList<int>& opened = m_openedBy[user];
        // He has been there before, as after LookAtNewest(), so nothing is taken over a second
        // time; he just goes on there.
        if (opened.last() == newest) {
            m_editionOf[user] = newest;
            return;
        }
        // Both references point into a std::map, whose entries stay in place when the second call
        // adds a new one.
        TTables& tables = TablesIn(newest, user);
        const TTables& last = TablesIn(opened.last(), user);
        // Notes that a colleague has brought along already are left out. Say user 0 brought note 5
        // to the shared tables and it was deleted there: when user 1 goes over, 5 is in taken and
        // must not come back. This is why taken grows after notes, and not before.
        tables.notes += last.notes - tables.taken;
        tables.taken += last.notes;
        tables.known += last.known;
        opened += newest;
        m_editionOf[user] = newest;
        // The session is closed at once; what counts is that the edition was started. Start()
        // opens the edition in m_editionOf, so this has to be set before.
        Start(user);
        m_steps += QString("%1 goes over").arg(user);
    }

    // And goes on in the old one for a while
    void LookAtNewest(int user)
    {
        const int old = m_editionOf[user];
        if (m_openedBy[user].last() == std::ssize(m_editions) - 1)
            return;
        // The newest edition is really started and takes everything over; only then does he
        // return. What he writes in the old one from now on is late, and Start() adds it when he
        // is in the newest again.
        GoOver(user);
        m_editionOf[user] = old;
        m_steps += "and back";
    }

    // Nobody else sees a user's order lists, so he has the same ones in whatever edition he goes on.
    void WriteList(int user, int number)  // in place of the one that has this number
    {
        // Makes room for the number, so that there is one row with this user and number
        // afterwards. For a new number it does nothing.
        DeleteList(user, number);
        // Some come back to what they were before.
        const QString text = QString("list%1=%2").arg(number).arg(++m_lastNote % 5);
        Start(user)->dbs.InsertRecord(BEST_H, MakeRecord({{BEST_H::B_USER, GetCurrentUserName()},
                                                          {BEST_H::B_SATZID, FormatFiveDigits(number)},
                                                          {BEST_H::B_BETREFF, text}}));
        // Kept by user and not by edition, so FindFault() expects the same lists wherever he is.
        m_listsOf[user][number] = text;
        m_steps += QString("%1 writes ").arg(user) + text;
    }

    void DeleteList(int user, int number)
    {
        // take() gives an empty text for an unknown number and removes a known one from the record
        // in the same step.
        const QString text = m_listsOf[user].take(number);
        if (text.isEmpty())
            return;
        Start(user)->dbs.DeleteRecords(BEST_H,
                                       {{BEST_H::B_USER, GetCurrentUserName()}, {BEST_H::B_BETREFF, text}});
        m_steps += QString("%1 deletes ").arg(user) + text;
    }

private:
    // What one set of tables should hold, as opposed to what FindFault() reads from it.
    struct TTables
    {
        QSet<QString> notes;
        QSet<QString> taken;  // from earlier editions
        QSet<QString> known;  // all that was ever here, or where these have come from
        int lastNumber = 0;   // of a note
    };

    TTables& TablesOf(int user) { return TablesIn(m_editionOf[user], user); }
    // The key for shared tables has -1 in place of the user, so all users reach the same entry;
    // otherwise each has his own. An entry that doesn't exist yet is created empty.
    TTables& TablesIn(int edition, int user) { return m_tables[{edition, m_isShared[edition] ? -1 : user}]; }

    std::unique_ptr<TSession> Start(int user)
    {
        TTables& tables = TablesOf(user);
        for (int edition : m_openedBy[user])  // what was written there since he has left it
            if (edition < m_editionOf[user]) {
                const QSet<QString> notes = TablesIn(edition, user).notes;
                // Only what was never known here is late. A note 7 written in edition 0 after he
                // went over to edition 1 is missing in known and comes in. A note 3 that came
                // along earlier and was deleted in edition 1 is in known, so it stays away
                // although edition 0 still has it.
                tables.notes += notes - tables.known;
                tables.known += notes;
            }
        // Home and login must be set before the session is made, since it finds the user's files
        // and his name through them.
        SetHome(m_homes.filePath(QString::number(user)));
        nameOfColleague = "colleague " + QByteArray::number(user);
        return std::make_unique<TSession>(*m_editions[m_editionOf[user]]);
    }

    // A user has one file for all editions of one name that he can't write in.
    void InstallSomehow() { Install(m_random.bounded(3) > 0 || m_hasOneName, m_random.bounded(2)); }

    // A note with the number of a deleted one would count as its later state in the next edition.
    int LastNumber(int user, TSession& run)
    {
        // The highest number is remembered even when its note is gone. If 00004 was the last one
        // and is deleted, the next note still gets 00005.
        int& number = TablesOf(user).lastNumber;
        for (const TArvRecord& row : run.dbs.ReadAllRecords(NOTIZ))
            number = std::max(number, row.GetValue(NOTIZ::N_LFDNR).toInt());
        return number;
    }

    void Write(int user)
    {
        const auto run = Start(user);
        // Numbers go by the tables and texts by the whole team, so two editions may give the same
        // number to different notes. Both have to survive when they meet in a later edition.
        const int number = LastNumber(user, *run) + 1;
        const QString text = QString::number(++m_lastNote);
        run->dbs.InsertRecord(
            NOTIZ, MakeRecord({{NOTIZ::N_LFDNR, FormatFiveDigits(number)}, {NOTIZ::N_TEXT, text}}));
        TablesOf(user).notes += text;
        TablesOf(user).known += text;
        m_steps += QString("%1 writes ").arg(user) + text;
    }

    void Delete(int user)
    {
        QStringList notes = TablesOf(user).notes.values();
        // The order of a set may differ from run to run. Without sorting, the same seed could
        // delete another note, and a fault could not be repeated.
        notes.sort();
        const QString text = notes[m_random.bounded(int(notes.size()))];
        const auto run = Start(user);
        // Called for what it remembers, not for its result: after the deletion, the number of this
        // note could no longer be read from the table.
        LastNumber(user, *run);
        run->dbs.DeleteRecords(NOTIZ, {{NOTIZ::N_TEXT, text}});
        TablesOf(user).notes -= text;
        m_steps += QString("%1 deletes ").arg(user) + text;
    }

    void ChangeLists(int user)
    {
        const QList<int> numbers = m_listsOf[user].keys();
        // One more than there are lists: the highest value stands for a new list. With lists 1 and
        // 3, the draws 0 and 1 choose one of them and 2 creates list 4. If the last list was
        // deleted, its number is used again.
        const int chosen = m_random.bounded(int(numbers.size()) + 1);
        if (chosen == numbers.size())
            WriteList(user, numbers.isEmpty() ? 1 : numbers.last() + 1);
        else if (m_random.bounded(2))
            WriteList(user, numbers[chosen]);
        else
            DeleteList(user, numbers[chosen]);
    }

    QRandomGenerator m_random;
    const QString m_name;
    const bool m_hasOneName;  // of all editions, whose folders differ
    const QString m_homeOfTest = QDir::homePath();
    const QTemporaryDir m_homes;
    std::vector<std::unique_ptr<TTestProject>> m_editions;
    std::vector<bool> m_isShared;
    // The edition in which he is working now, which may be older than the last one he has opened.
    std::array<int, 3> m_editionOf = {};  // by user
    // In the order of opening, so last() is the newest that he has seen. Start() looks through the
    // earlier ones for late notes.
    std::array<QList<int>, 3> m_openedBy = {{{0}, {0}, {0}}};
    std::array<QMap<int, QString>, 3> m_listsOf;      // by user, and by their numbers
    std::map<std::pair<int, int>, TTables> m_tables;  // by edition and user; by -1 when they are shared
    QStringList m_steps;
    int m_lastNote = 0;
};

// ORVANE_SEEDS=100 tries other and more steps than each run of the tests.
template <class TWho>
void TryManySteps()
{
    // An unset or smaller value leaves four seeds, which include 2 and thus a team whose editions
    // all have one name.
    const int seeds = std::max(qEnvironmentVariableIntValue("ORVANE_SEEDS"), 4);
    for (int seed = 0; seed < seeds; ++seed) {
        TScriptedPrompts prompts;
        TWho who(seed);
        for (int step = 0; step < 12; ++step) {
            who.DoSomething();
            // Checked after each step, so the steps in the message end with the one that has led
            // to the fault. As the check starts the editions itself, the steps of a seed don't
            // mean the same without it.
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
    // Must precede all tests, since many of them take away permissions to force another way of
    // storing, and a process with the rights of root would not notice.
    void initTestCase() { KeepOrdinaryRights(); }

    void WhatWasWrittenIsThereAfterAnySteps() { TryManySteps<TUser>(); }
    void ColleaguesShareTheNextEditionToo() { TryManySteps<TTeam>(); }

    void SomeGoOnInAnEarlierEdition_data()
    {
        QTest::addColumn<int>("first");
        QTest::addColumn<bool>("hasOneName");
        for (const bool hasOneName : {false, true}) {
            // User 1 is the one who skips the middle edition, so 1 as the first to go over makes
            // him take it before user 0 does.
            QTest::addRow("who has left an edition out goes over first, %d", hasOneName) << 1 << hasOneName;
            QTest::addRow("who has left an edition out goes over last, %d", hasOneName) << 0 << hasOneName;
        }
    }
    void SomeGoOnInAnEarlierEdition()
    {
        QFETCH(int, first);
        QFETCH(bool, hasOneName);
        TScriptedPrompts prompts;
        // Serves as the seed as well. The constructor has already installed edition 0, so the
        // three installations below are the editions 1 to 3.
        TTeam team(first, hasOneName);
        const auto install = [&] { team.Install(true, true); };
        install();
        for (int user : {0, 1}) {
            team.GoOver(user);
            for (int number : {1, 2, 3})
                team.WriteList(user, number);
        }
        install();
        team.GoOver(0);
        // User 0 does this in edition 2 and user 1 still in edition 1. List 1 is changed, list 2
        // deleted and list 3 left alone, so edition 3 has to tell all three cases apart from two
        // sources.
        for (int user : {0, 1}) {
            team.WriteList(user, 1);
            team.DeleteList(user, 2);
        }
        install();
        for (int user : {first, 1 - first}) {
            team.GoOver(user);
            // Checked after each of the two, as the second must not undo what the first has
            // brought along.
            const QString fault = team.FindFault();
            QVERIFY2(fault.isEmpty(), qPrintable(fault));
        }
        prompts.TakeTexts();  // of lists that come along
    }

    void DataMayReachANewComputerAfterTheFirstStart_data()
    {
        QTest::addColumn<bool>("isLastEditionTriedToo");
        QTest::newRow("of the next edition") << false;
        QTest::newRow("of both") << true;
    }
    void DataMayReachANewComputerAfterTheFirstStart()
    {
        QFETCH(bool, isLastEditionTriedToo);
        std::array<std::unique_ptr<TTestProject>, 2> editions;
        for (size_t i = 0; i < editions.size(); ++i) {
            editions[i] =
                MakeEdition(QString("moved later %1/user ").arg(isLastEditionTriedToo), 2027 + int(i), false);
            editions[i]->dbs.SetConnected(true);
            // The maker's note is in both editions, and must be counted once in the end.
            editions[i]->dbs.InsertRecord(NOTIZ, MakeRecord({{NOTIZ::N_TEXT, "the maker's"}}));
            editions[i]->dbs.SetConnected(false);
            NoteShippedTables(*editions[i]);
            // With read-only tables, the user's rows lie in his configuration folder, which is
            // what gets copied between the computers below.
            QFile::setPermissions(ShippedFile(*editions[i]), QFile::ReadOwner);
        }
        QString data;
        {
            const TSession run(*editions[0]);
            data = run.config.Storage().GetUserConfigDir();
        }
        const QTemporaryDir computers;
        const QString old = computers.filePath("old"), tried = computers.filePath("tried");
        // The state of a computer on which nothing has been written yet, kept for setting up the
        // new computer again.
        QCOMPARE(QProcess::execute("cp", {"-a", data, tried}), 0);
        const auto write = [&](const QString& text) {
            TSession(*editions[0])
                .dbs.InsertRecord(NOTIZ, MakeRecord({{NOTIZ::N_LFDNR, text}, {NOTIZ::N_TEXT, text}}));
        };
        write("1");
        // From here on "old" is the data of the former computer, and data is where the present one
        // looks.
        QVERIFY(QDir().rename(data, old));
        if (isLastEditionTriedToo)
            QCOMPARE(QProcess::execute("cp", {"-a", tried, data}), 0);
        {
            // The next edition is started before the data of the old computer arrive; what it
            // notes about them now must not keep it from taking them later.
            const TSession firstStart(*editions[1]);
        }
        TScriptedPrompts prompts;
        for (const int count : {2, 3, 4}) {  // he goes on there, and copies once more
            // The target must be gone first, as cp would otherwise put the copy inside it as a
            // subfolder.
            QDir(data).removeRecursively();
            QCOMPARE(QProcess::execute("cp", {"-a", old, data}), 0);  // with the times of its files
            // One is the maker's note, the others are his: "1" makes 2, "2" from the first round
            // makes 3, "3" from the second makes 4.
            QCOMPARE(TSession(*editions[1]).dbs.GetTableRecordCount(NOTIZ), count);
            QDir(data).removeRecursively();
            // Back to the old computer for one more note. Its data are in their usual place just
            // for this write.
            QVERIFY(QDir().rename(old, data));
            write(QString::number(count));
            QVERIFY(QDir().rename(data, old));
            QCOMPARE(QProcess::execute("cp", {"-a", tried, data}), 0);
            const TSession look(*editions[1]);  // before it is copied
        }
        prompts.TakeTexts();
    }

    void ComputersOfOneLoginShareTheNextEdition_data()
    {
        QTest::addColumn<bool>("hasOneName");
        QTest::addColumn<bool>("isClone");
        for (const bool hasOneName : {false, true})
            for (const bool isClone : {false, true})
                QTest::addRow("one name %d, clone %d", hasOneName, isClone) << hasOneName << isClone;
    }
    void ComputersOfOneLoginShareTheNextEdition()
    {
        QFETCH(const bool, hasOneName);
        QFETCH(const bool, isClone);
        // The home folder is captured before it changes. The guard also runs when a failed
        // comparison leaves the function early.
        const auto restore = qScopeGuard([home = QDir::homePath()] { SetHome(home); });
        const QTemporaryDir homes;
        const QString name = QString("one login %1 %2/user ").arg(hasOneName).arg(isClone);
        std::array<std::unique_ptr<TTestProject>, 2> own;
        for (size_t i = 0; i < own.size(); ++i) {
            SetHome(homes.filePath(QString::number(i)));
            own[i] = InstallForUser(name, 2027);
            // Stands for computers that were set up from the same image: each has the text "both",
            // and the common edition may show it only once.
            if (isClone)
                WriteListAndNote(*own[i], "both");
            WriteListAndNote(*own[i], QString::number(i));
        }
        const auto common = InstallForUser(name, hasOneName ? 2027 : 2028);
        TScriptedPrompts prompts;
        QStringList expected = isClone ? QStringList{"both"} : QStringList();
        // Each computer starts the common edition twice. The first round expects its own text in
        // addition to what is there; the second adds nothing, so a list taken over again would be
        // a fault.
        for (const int computer : {0, 1, 0, 1}) {
            SetHome(homes.filePath(QString::number(computer)));
            if (const QString text = QString::number(computer); !expected.contains(text))
                expected.prepend(text);
            expected.sort();
            // The lists come first and the notes second, with the same texts in both.
            QCOMPARE(ListsAndNotesIn(*common), expected + expected);
        }
        prompts.TakeTexts();
    }

    // He goes from an installation of his own to a common one, and comes back there after another of his own.
    void ListsComeAlongToAnEditionThatReplacesAnEarlierOne()
    {
        const QString name = "there and back/user ";
        const auto first = InstallForUser(name, 2027), common = InstallForUser(name, 2027),
                   own = InstallForUser(name, 2027);
        TScriptedPrompts prompts;
        int year = 2027;
        // The common edition comes second as 2028 and again last as 2030. It then has to fetch the
        // list of 2029 from his own edition without doubling those of 2027 and 2028, which it has
        // already.
        for (TTestProject* edition : {first.get(), common.get(), own.get(), common.get()}) {
            SetEdition(*edition, year);
            if (year < 2030)
                WriteListAndNote(*edition, QString::number(year));
            ++year;
        }
        const QStringList expected = {"2027", "2028", "2029"};
        QCOMPARE(ListsAndNotesIn(*common), expected + expected);
        prompts.TakeTexts();
    }

    void TheFirstNoteMayBeWrittenInTheNextEdition()
    {
        std::array<std::unique_ptr<TTestProject>, 2> editions;
        for (size_t i = 0; i < editions.size(); ++i)
            editions[i] = InstallForUser("empty at first/user ", 2027 + int(i));
        {
            // Leaves the first edition started but empty, so that there is nothing to take over
            // when the next one begins.
            const TSession look(*editions[0]);
        }
        for (const size_t edition : {1, 0, 1, 0}) {
            TSession run(*editions[edition]);
            // The count goes up within an edition and the edition follows it, so the four texts
            // differ from each other, as in "0/1" for the first one.
            const QString text =
                QString::number(run.dbs.GetTableRecordCount(NOTIZ)) + u'/' + QString::number(edition);
            run.dbs.InsertRecord(NOTIZ, MakeRecord({{NOTIZ::N_LFDNR, text}, {NOTIZ::N_TEXT, text}}));
        }
        // Two notes come from each edition; those of the earlier one were written after the later
        // one was already in use.
        QCOMPARE(TSession(*editions[1]).dbs.GetTableRecordCount(NOTIZ), 4);
    }

    void SettingsFollowWhereTheyHaveNotChanged()
    {
        std::array<std::unique_ptr<TTestProject>, 3> editions;
        for (size_t i = 0; i < editions.size(); ++i)
            editions[i] = InstallForUser("settings/user ", 2027 + int(i));
        const QString key = "USER\\Bestellung\\Lieferung";
        const auto write = [&](int edition, const QString& text) {
            TSession(*editions[edition]).config.WriteString(key, text);
        };
        const auto read = [&](int edition) { return TSession(*editions[edition]).config.ReadString(key); };
        // An edition follows the earlier one for as long as its own value was not changed. "a" and
        // "b" reach edition 1 that way; after it got its own "c", the "d" of edition 0 leaves it
        // alone, and the "c" doesn't go back either.
        write(0, "a");
        QCOMPARE(read(1), "a");
        write(0, "b");
        QCOMPARE(read(2), "b");  // although the last one was only looked at
        QCOMPARE(read(1), "b");
        write(1, "c");
        write(0, "d");
        QCOMPARE(read(1), "c");
        QCOMPARE(read(0), "d");

        // The value must stay when the key disappears from the edition it came from: a missing key
        // is not a change to follow.
        const QString followed = read(2);
        TSession(*editions[0]).config.DeleteKey(key);  // as a reset does, or a new file
        QVERIFY(!followed.isEmpty());
        QCOMPARE(read(2), followed);

        const QString settings = TSession(*editions[0]).config.GetUserFileName();
        // What is left breaks off after 100 bytes. Edition 1 keeps its own value and doesn't
        // bother the user about a file that is not its own.
        QVERIFY(QFile::resize(settings, 100));
        const TScriptedPrompts prompts;  // a complaint would be one
        QCOMPARE(read(1), "c");
    }

    void ListsThatHaveGoneToAServerMayHaveBeenSentThere()
    {
        const auto old = InstallForUser("server/user ", 2027), own = InstallForUser("server/user ", 2028),
                   common = MakeEdition("server/user ", 2029, false);
        NoteShippedTables(*common);
        QFile::setPermissions(ShippedFile(*common), QFile::ReadOwner);
        {
            TSession run(*old);
            TOrderStore(run.dbs, GetCurrentUserName()).Insert({.lines = {{}}});
            // Leaves the note that the lists were copied to a server, while the rows themselves
            // are still in the local tables.
            TCopiedItems("a server", run.dbs).Write(run.dbs);
        }
        // Both kinds of installation have to tell the user, the one with read-only tables as well
        // as his own. Number 00001 must not be the current list there, because it may have been
        // sent from the server.
        for (const TTestProject* next : {common.get(), own.get()}) {
            TScriptedPrompts prompts;
            TSession run(*next);
            QVERIFY(prompts.TakeTexts().join(u' ').contains("liegen auf dem Server"));
            QVERIFY(TOrderStore(run.dbs, GetCurrentUserName()).ReadCurrent() != "00001");
            QVERIFY(MayBeSentElsewhere(run.config, {.id = "00001"}));
        }
    }

    void ListsThatHaveComeBackFromAServerGoOn()
    {
        const auto old = InstallForUser("left server/user ", 2027),
                   next = InstallForUser("left server/user ", 2028);
        {
            TSession run(*old);
            TOrderStore(run.dbs, GetCurrentUserName()).Insert({.lines = {{}}});
            // The counterpart of the test above: here the note says that the rows come from a
            // server. The user can go on with list 00001, without a word about the server.
            TCopiedItems::OfServer(run.dbs, run.dbs).Write(run.dbs);
        }
        TScriptedPrompts prompts;
        TSession run(*next);
        QVERIFY(!prompts.TakeTexts().join(u' ').contains("liegen auf dem Server"));
        QCOMPARE(TOrderStore(run.dbs, GetCurrentUserName()).ReadCurrent(), "00001");
    }

    void ListsOnTheServerOfTheLastEditionComeAlong()
    {
        TTestServer server;
        const auto old = InstallOnServer(server, 2027), next = InstallForUser("on server/user ", 2028);
        TScriptedPrompts prompts;
        const auto start = [&](qsizetype lists, const QString& told) {
            TSession run(*next);
            TOrderStore store(run.dbs, GetCurrentUserName());
            // Counted before the insertion below, so the number describes what the start has
            // brought.
            QCOMPARE(run.dbs.GetTableRecordCount(BEST_H), lists);
            const QString texts = prompts.TakeTexts().join(u' ');
            // An empty text means that no prompt may appear.
            QVERIFY2(told.isEmpty() ? texts.isEmpty() : texts.contains(told), qPrintable(texts));
            if (lists == 0)
                store.Insert({.lines = {{}, {}}});
        };
        // With the server away, the first start finds no lists, and the user begins one. Once the
        // server is back, his list from there joins it, which makes two, without that of the
        // colleague. The last start needs the server no more and says nothing.
        server.Kill();
        prompts.Answer(PromptNo);
        start(0, "auf einem Server");
        server.Start();
        start(2, "vom Server");
        server.Kill();
        start(2, {});
    }

    // A computer leaves the server with a copy, and comes back with the next edition, which is there by now.
    void ListsOfTheRoadReachTheNextEditionOnTheServer_data()
    {
        QTest::addColumn<bool>("isDatabaseNew");
        QTest::addColumn<bool>("hasOneName");
        QTest::newRow("existing database") << false << false;
        QTest::newRow("existing database, same name") << false << true;
        QTest::newRow("new database") << true << false;
    }
    void ListsOfTheRoadReachTheNextEditionOnTheServer()
    {
        QFETCH(const bool, isDatabaseNew);
        QFETCH(const bool, hasOneName);
        const auto install = [&](int edition) {
            return InstallForUser(QString("road %1 %2/user ").arg(isDatabaseNew).arg(hasOneName),
                                  hasOneName ? 2027 : 2027 + edition);
        };
        TTestServer server;
        const auto common = MakeEdition("road/common", 2027, false);
        TMovedCatalogue first(server, common->File());
        // The lists of one user get rising numbers, so "changed" is 00001 and "deleted" is 00002,
        // which is the one that is deleted on the road.
        const auto insert = [](TArvDbs& dbs, const QString& user, const QString& subject) {
            TOrderList list = {.lines = {{}}};
            list.head.Set(BEST_H::B_BETREFF, subject);
            return TOrderStore(dbs, user).Insert(list);
        };
        const QString user = GetCurrentUserName();
        insert(first.dbs, user, "changed");
        insert(first.dbs, user, "deleted");
        insert(first.dbs, "colleague", "colleague's");
        const auto laptop = install(0);
        const auto change = [&](TArvDbs& dbs, const QString& from, const QString& to) {
            dbs.UpdateRecord(BEST_H, {{BEST_H::B_BETREFF, from}}, MakeRecord({{BEST_H::B_BETREFF, to}}));
        };
        {
            TSession run(*laptop);
            for (const QString& table : {BEST_H, BESTELL})
                run.dbs.CopyTableFrom(first.dbs, table);
            // Notes what was copied, after the copy and before the changes, so that these can be
            // recognised as changes later.
            TCopiedItems::OfServer(first.dbs, run.dbs).Write(run.dbs);
            change(run.dbs, "changed", "road");
            TOrderStore lists(run.dbs, user);
            QVERIFY(lists.Delete(lists.Read("00002").value()));
            insert(run.dbs, user, "new");
            run.AddNote();
        }
        // Written on the server while the laptop is away. It must survive the return.
        insert(first.dbs, user, "meanwhile");
        const auto next = install(1);
        std::optional<TMovedCatalogue> moved;
        const auto join = [&](const TTestProject& edition) {
            moved.emplace(server, edition.File());
            ChooseUpdateFolder(moved->config);
            if (isDatabaseNew)
                return;
            // With the connection of the first catalogue, the next edition works on the same
            // database and finds the old rows there. Otherwise it keeps a new and empty one.
            moved->config.CopyKeyFrom(first.config, "DATABASE\\" + first.config.GetDatabaseType());
            moved->dbs.Reconnect();
        };
        const auto listsAfterStart = [&] {
            SendListsOfEarlierEditions(moved->dbs);
            QStringList found;
            for (const TArvRecord& list : moved->dbs.ReadAllRecords(BEST_H))
                found += list.GetValue(BEST_H::B_BETREFF);
            found.sort();
            return found.join(u' ');
        };
        join(*next);
        // "changed" has become "road" and "deleted" is gone, also from the existing database.
        // Lists that others wrote there are found only if the database is the old one. The second
        // start shows that nothing is sent twice.
        const QString others = isDatabaseNew ? QString() : "colleague's meanwhile ";
        for (int start = 0; start < 2; ++start) {
            QCOMPARE(listsAfterStart(), others + "new road");
            QCOMPARE(moved->dbs.GetTableRecordCount(NOTIZ), 1);
        }
        // The server changes one list and the laptop another one, in the old edition. "sent" must
        // stay and "late" must replace "road".
        change(moved->dbs, "new", "sent");
        {
            TSession run(*laptop);  // once more in the old edition
            change(run.dbs, "road", "late");
        }
        const QString late = isDatabaseNew ? QString("late sent") : "colleague's late meanwhile sent";
        QCOMPARE(listsAfterStart(), late);
        const auto last = install(2);
        join(*last);
        // The edition after that sends nothing again: its lists went to the server with the one
        // before, so a new database stays empty and the existing one remains as it was.
        QCOMPARE(listsAfterStart(), isDatabaseNew ? QString() : late);
    }

    void AListThatIsSentInTheNextEditionIsSentOnTheServer()
    {
        TTestServer server;
        const auto old = InstallOnServer(server, 2027), next = InstallForUser("on server/user ", 2028);
        TScriptedPrompts prompts;
        TSession run(*next);
        prompts.TakeTexts();
        // Marked as sent in the local tables only; the server still has the list as an open one.
        run.dbs.UpdateRecord(BEST_H, {{BEST_H::B_SATZID, "00001"}, {BEST_H::B_USER, GetCurrentUserName()}},
                             MakeRecord({{SentField(), "20281231T120000"}}));
        TArvConfig catalogue;
        // Opens the server through the project of the old edition, as somebody else would who
        // still works there.
        catalogue.OpenProjectFile(old->File());
        TArvDbs onServer(catalogue);
        onServer.Reconnect();
        SendUserRows(run.dbs, onServer, TFileOf::Installation);
        const QList<TOrderList> lists = TOrderStore(onServer, GetCurrentUserName()).ReadHeads();
        // The time of sending has reached the list on the server, and no second list was made for
        // it.
        QCOMPARE(lists.size(), 1);
        QVERIFY(lists[0].SentOn().isValid());
    }

    // The installer has brought them from the server of the last one.
    void ListsOfAnEditionThatWasReplacedStay()
    {
        const auto edition = InstallForUser("replaced/user ", 2027);
        {
            TSession run(*edition);
            TOrderStore(run.dbs, GetCurrentUserName()).Insert({.lines = {{}}});
            TCopiedItems::OfServer(run.dbs, run.dbs).Write(run.dbs);
        }
        // The same project gets a new name and time while its tables stay, as an installer does
        // that keeps them. The rows are then both old and new, and the list must be neither
        // dropped nor doubled.
        edition->config.Write(keys::InstallFolder, "replaced/user 2028");
        edition->config.Write(keys::InstallationTime,
                              QDateTime::currentDateTimeUtc().toString("yyyyMMddHHmmsszzz"));
        TScriptedPrompts prompts;
        TSession run(*edition);
        QCOMPARE(TOrderStore(run.dbs, GetCurrentUserName()).ReadHeads().size(), 1);
        prompts.TakeTexts();
    }

    void ListsThatALaterEditionHasTakenMayHaveBeenSentThere()
    {
        const auto old = InstallForUser("sent later/user ", 2027),
                   next = InstallForUser("sent later/user ", 2028);
        const auto isInDoubt = [](const TTestProject& edition) {
            TSession run(edition);
            TOrderStore lists(run.dbs, GetCurrentUserName());
            // A list is created in the first start only. In the next edition it has come along,
            // and the third start finds it again.
            if (lists.ReadHeads().isEmpty())
                lists.Insert({.lines = {{}}});
            return MayBeSentElsewhere(run.config, lists.ReadHeads().first());
        };
        // The order is the point: the list is free of doubt until the next edition has taken it.
        // From then on it may have been sent there, so the old edition is no longer sure.
        QVERIFY(!isInDoubt(*old));
        QVERIFY(!isInDoubt(*next));
        QVERIFY(isInDoubt(*old));
    }

    void AnEditionThatReplacesTheFirstKnowsWhatWasSentInTheSecond()
    {
        const QString name = "replaces the first/user ";
        const auto first = InstallForUser(name, 2027), second = InstallForUser(name, 2027);
        SetEdition(*first, 2100);
        SetEdition(*second, 2101);
        TScriptedPrompts prompts;
        for (const QString& text : QStringList{"a", "b"})
            WriteListAndNote(*first, text);
        TSession(*second).dbs.UpdateRecord(BEST_H, {{BEST_H::B_BETREFF, "b"}},
                                           MakeRecord({{SentField(), "21010201T120000"}}));
        // The second edition has both lists, so the first one can't be sure of either, not even of
        // "a", which is still open there.
        QCOMPARE(DescribeLists(*first), "a in doubt, b in doubt");
        // The first edition is now the latest of the two. It takes over from the second and
        // replaces its doubts by what it finds there.
        SetEdition(*first, 2102);
        QCOMPARE(DescribeLists(*first), "a open, b sent");
        prompts.TakeTexts();
    }

    void TheUserOfARemovedEditionGoesOnInTheEarlierOne_data()
    {
        QTest::addColumn<int>("year");
        QTest::newRow("one name") << 2027;
        QTest::newRow("other name") << 2028;
    }
    void TheUserOfARemovedEditionGoesOnInTheEarlierOne()
    {
        QFETCH(const int, year);
        const QString name = QString("goes back from %1/user ").arg(year);
        const auto first = InstallForUser(name, 2027), second = InstallForUser(name, year);
        SetEdition(*first, 2100);
        SetEdition(*second, 2101);
        TScriptedPrompts prompts;
        for (const QString& text : QStringList{"a", "b", "c"})
            WriteListAndNote(*first, text);
        WriteListAndNote(*second, "d");
        {
            TSession run(*second);
            run.dbs.UpdateRecord(BEST_H, {{BEST_H::B_BETREFF, "b"}},
                                 MakeRecord({{SentField(), "21010201T120000"}}));
            run.dbs.DeleteRecords(BEST_H, {{BEST_H::B_BETREFF, "c"}});
        }
        QCOMPARE(DescribeLists(*first), "a in doubt, b in doubt, c in doubt");
        // The uninstaller leaves the tables.
        QVERIFY(QFile::rename(second->File(), second->File() + ".removed"));
        // The earlier edition is now the one in use and takes the state of the later one: "c"
        // disappears, "d" arrives and nothing is in doubt any longer.
        QCOMPARE(DescribeLists(*first), "a open, b sent, d open");
        WriteListAndNote(*first, "e");
        // Four lists, without "c", and then five notes, including the one of "c".
        QCOMPARE(ListsAndNotesIn(*first).join(u' '), "a b d e a b c d e");
        QVERIFY(QFile::rename(second->File() + ".removed", second->File()));  // installed again
        // Installed again, the second edition gets "e" from the first, so the way back works as
        // well.
        QCOMPARE(ListsAndNotesIn(*second).join(u' '), "a b d e a b c d e");
        prompts.TakeTexts();
    }

    void EditionsThatAreBothInstalledAgainKeepTheirOrder_data()
    {
        QTest::addColumn<QString>("firstName");
        QTest::addColumn<QString>("secondName");
        QTest::newRow("one name") << "one again/user"
                                  << "one again/user";
        QTest::newRow("only the second has its year") << "second again/user"
                                                      << "second again/user 2028";
        QTest::newRow("only the first has its year") << "first again/user 2027"
                                                     << "first again/user";
    }
    void EditionsThatAreBothInstalledAgainKeepTheirOrder()
    {
        QFETCH(const QString, firstName);
        QFETCH(const QString, secondName);
        const auto first = InstallForUser({}, 2027), second = InstallForUser({}, 2028);
        // Written afterwards, because InstallForUser() would add the year to both names, and here
        // it is missing in one or in both.
        first->config.Write(keys::InstallFolder, firstName);
        second->config.Write(keys::InstallFolder, secondName);
        SetEdition(*first, 2100);
        SetEdition(*second, 2101);
        TScriptedPrompts prompts;
        WriteListAndNote(*first, "a");
        QCOMPARE(DescribeLists(*second), "a open");
        // Pointers are listed, because a std::unique_ptr can't be copied into the list.
        for (const auto& edition : {&first, &second})
            QVERIFY(QFile::rename((*edition)->File(), (*edition)->File() + ".removed"));
        const auto installAgain = [](TTestProject& edition, const QString& time) {
            QVERIFY(QFile::rename(edition.File() + ".removed", edition.File()));
            edition.config.Write(keys::InstallationTime, time);
        };
        // Both get later times than before, the first still before the second. "b", written
        // between the two installations, has to reach the second one.
        installAgain(*first, "21020101120000000");
        WriteListAndNote(*first, "b");
        installAgain(*second, "21030101120000000");
        // The second start must not add anything to what the first one has brought.
        for (int start = 0; start < 2; ++start)
            QCOMPARE(DescribeLists(*second), "a open, b open");
        prompts.TakeTexts();
    }

    void AnEditionThatIsInstalledAgainStaysTheEarlierOne()
    {
        const auto old = InstallForUser("again/user ", 2027), next = InstallForUser("again/user ", 2028);
        const auto write = [&](const QString& text) {
            TSession(*old).dbs.InsertRecord(NOTIZ,
                                            MakeRecord({{NOTIZ::N_LFDNR, text}, {NOTIZ::N_TEXT, text}}));
        };
        write("1");
        QCOMPARE(TSession(*next).dbs.GetTableRecordCount(NOTIZ), 1);
        // The old edition now has the later time of installation. It must still count as the
        // earlier one, so that its note "2" goes on to the next edition.
        old->config.Write(keys::InstallationTime,
                          QDateTime::currentDateTimeUtc().toString("yyyyMMddHHmmsszzz"));
        write("2");
        QCOMPARE(TSession(*next).dbs.GetTableRecordCount(NOTIZ), 2);
    }

    // Copies of his data come from a computer where his login has another name.
    void ListsFollowTheLogin()
    {
        const auto restore = qScopeGuard([] { nameOfColleague.clear(); });
        const auto old = InstallForUser("login/user ", 2027), next = InstallForUser("login/user ", 2028);
        TScriptedPrompts prompts;
        const auto change = [&](const TTestProject& edition, const QString& login, const QString& text) {
            nameOfColleague = login.toUtf8();
            TSession run(edition);
            // The row and the noted owner name the same login, as if the data came from the
            // computer where he is called that.
            run.config.Write(keys::OwnerOfOrders, login);
            const TArvKey list = {{BEST_H::B_USER, login}, {BEST_H::B_SATZID, "00001"}};
            // The list is replaced under its key, so it is the same list with another text.
            run.dbs.DeleteRecords(BEST_H, list);
            TArvRecord row = MakeRecord(list);
            row.SetValue(BEST_H::B_BETREFF, text);
            run.dbs.InsertRecord(BEST_H, row);
        };
        const auto listsOf = [&](const TTestProject& edition) {
            // Read under the new login in each case. The start has to move the lists of "anna" to
            // "anna.berg".
            nameOfColleague = "anna.berg";
            QStringList texts;
            for (const TArvRecord& row : TSession(edition).dbs.ReadAllRecords(BEST_H))
                texts += row.GetValue(BEST_H::B_USER) + u' ' + row.GetValue(BEST_H::B_BETREFF);
            return texts.join(u'|');
        };
        // The list is followed under its new owner while the next edition hasn't changed it. After
        // that, both editions keep their own text.
        change(*old, "anna", "open");
        QCOMPARE(listsOf(*next), "anna.berg open");
        change(*old, "anna", "sent");
        QCOMPARE(listsOf(*next), "anna.berg sent");
        change(*next, "anna.berg", "changed");
        QCOMPARE(listsOf(*old), "anna.berg sent");
        QCOMPARE(listsOf(*next), "anna.berg changed");
        prompts.TakeTexts();
    }

    // The settings come from there, too, and only know the former place.
    void ListsFollowTheLoginToAnotherPlace()
    {
        const auto restore = qScopeGuard([] { nameOfColleague.clear(); });
        // Not const, because this edition is destroyed below to make its place disappear.
        auto former = InstallForUser("login and place/user ", 2027);
        const auto moved = InstallForUser("login and place/user ", 2027);
        nameOfColleague = "anna";
        {
            TSession run(*former);
            TOrderStore(run.dbs, "anna").FollowLogin();
            TOrderStore(run.dbs, "anna").Insert({.lines = {{}}});
        }
        const QString file = "/LOCAL/BEST_H.adt";
        // QFile::copy() doesn't replace a file, so the one that is there has to go first.
        QVERIFY(QFile::remove(moved->folder.path() + file));
        QVERIFY(QFile::copy(former->folder.path() + file, moved->folder.path() + file));
        // The settings still name the former place, which is gone now. The list must be found in
        // the new one through the login alone.
        former.reset();
        nameOfColleague = "anna.berg";
        TSession run(*moved);
        QCOMPARE(TOrderStore(run.dbs, "anna.berg").ReadHeads().size(), 1);
    }

    // His home is a copy of a colleague's.
    void AUserIsAskedOnceAboutListsOfAnotherName()
    {
        const auto restore = qScopeGuard([] { nameOfColleague.clear(); });
        const auto shared = InstallForUser("asked once/user ", 2027);
        for (const QString& folder :
             {QDir::tempPath(), shared->folder.path(), shared->folder.filePath("LOCAL")})
            QFile::setPermissions(folder, QFile::Permissions::fromInt(0x7777));
        nameOfColleague = "anna";
        {
            TSession run(*shared);
            TOrderStore(run.dbs, "anna").FollowLogin();
            TOrderStore(run.dbs, "anna").Insert({.lines = {{}}});
        }
        nameOfColleague = "ben";
        TScriptedPrompts prompts;
        // He declines once. The start and the explicit FollowLogin() together may lead to a single
        // prompt.
        prompts.Answer(PromptNo);
        TSession run(*shared);
        TOrderStore(run.dbs, "ben").FollowLogin();
        QCOMPARE(prompts.TakeTexts().size(), 1);
    }

    // The folder of an edition that has taken them over was copied to a computer where his login has another
    // name.
    void AUserFindsHisListsBesideThoseOfTheMaker()
    {
        const auto restore = qScopeGuard([] { nameOfColleague.clear(); });
        std::array<std::unique_ptr<TTestProject>, 2> editions;
        for (auto& edition : editions) {
            edition = MakeEdition("beside the maker's/user ", 2027, false);
            edition->dbs.SetConnected(true);
            TOrderStore(edition->dbs, "the maker").Insert({.lines = {{}}});
            // Notes the maker's list as part of the installation, so that it doesn't pass for one
            // of the user's.
            TCopiedItems::OfInstalled(edition->dbs).Write(edition->dbs);
            edition->dbs.SetConnected(false);
            NoteShippedTables(*edition);
            MoveTablesToLocalFolder(*edition);
        }
        TScriptedPrompts prompts;
        nameOfColleague = "anna";
        WriteListAndNote(*editions[0], "hers");
        // The second edition takes over the list of "anna" under her old login, before the login
        // changes.
        TSession(*editions[1]).dbs.SetConnected(false);
        prompts.TakeTexts();
        nameOfColleague = "anna.berg";
        prompts.Answer(PromptYes);
        TSession run(*editions[1]);
        TOrderStore lists(run.dbs, "anna.berg");
        lists.FollowLogin();
        QVERIFY(prompts.TakeTexts().last().contains("anna"));
        // Of the two lists in the table, his is the one that follows the login; the maker's stays
        // with its owner.
        QCOMPARE(lists.ReadHeads().size(), 1);
    }

    void TheNextEditionMayHaveTheSameNameInAnotherFolder()
    {
        std::array<std::unique_ptr<TTestProject>, 2> editions;
        for (auto& edition : editions) {
            edition = MakeEdition("same name/user ", 2027, false);
            edition->dbs.SetConnected(true);
            edition->dbs.InsertRecord(NOTIZ, MakeRecord({{NOTIZ::N_TEXT, "the maker's"}}));
            edition->dbs.SetConnected(false);
            NoteShippedTables(*edition);
            MoveTablesToLocalFolder(*edition);
        }
        TScriptedPrompts prompts;
        // A row that the maker shipped and the user has changed is the user's by now. It has to
        // take the place of the unchanged one in the next edition.
        TSession(*editions[0])
            .dbs.UpdateRecord(NOTIZ, {{NOTIZ::N_TEXT, "the maker's"}}, MakeRecord({{NOTIZ::N_TEXT, "1"}}));
        TSession run(*editions[1]);
        QCOMPARE(run.dbs.OpenTable(NOTIZ).ReadQueryField(NOTIZ::N_TEXT), "1");
        prompts.TakeTexts();
    }

    void AnEditionThatWasThrownAwayMayComeBack()
    {
        const auto last = InstallForUser("thrown away/user ", 2027);
        const auto next = InstallForUser("thrown away/user ", 2027);
        const QTemporaryDir trash;
        const QString folder = last->folder.path(), wastebasket = trash.filePath("thrown away");
        WriteListAndNote(*last, "1");
        TSession(*last).dbs.SetConnected(false);
        TScriptedPrompts prompts;
        // Only the folder disappears; what the home folder knows of the edition remains, so the
        // next one can tell that something is missing.
        QVERIFY(QDir().rename(folder, wastebasket));
        WriteListAndNote(*next, "2");
        // The user is told which folder is missing, and once only: the next start is silent.
        QVERIFY(prompts.TakeTexts().join(u' ').contains(folder));
        QCOMPARE(ListsAndNotesIn(*next), QStringList({"2", "2"}));
        QCOMPARE(prompts.TakeTexts(), QStringList());
        QVERIFY(QDir().rename(wastebasket, folder));
        // The folder is back in its old place, and its list and note join those that were written
        // meanwhile.
        QCOMPARE(ListsAndNotesIn(*next), QStringList({"1", "2", "1", "2"}));
        prompts.TakeTexts();
    }

    // A copy of the folder stands for the old one, and the same folder with new tables for the next.
    void TheNextEditionMayComeToTheSamePlace_data()
    {
        QTest::addColumn<bool>("hasWritten");
        QTest::addColumn<bool>("isReplaced");
        QTest::addColumn<bool>("isBeside");
        QTest::addColumn<int>("warnings");
        QTest::addColumn<QStringList>("expected");
        QTest::newRow("old folder renamed") << true << false << true << 0 << QStringList{"1", "1"};
        QTest::newRow("old folder thrown away") << true << false << false << 1 << QStringList();
        QTest::newRow("nothing written") << false << false << false << 0 << QStringList();
        QTest::newRow("repaired, all deleted since a copy") << true << true << true << 0 << QStringList();
    }
    void TheNextEditionMayComeToTheSamePlace()
    {
        QFETCH(const bool, hasWritten);
        QFETCH(const bool, isReplaced);
        QFETCH(const bool, isBeside);
        QFETCH(const int, warnings);
        QFETCH(const QStringList, expected);
        // The sum of the two flags is 0, 1 or 2. Together with the third flag it gives each row of
        // the data a name of its own.
        const auto edition = InstallForUser(
            QString("same place %1 %2/user ").arg(hasWritten + isReplaced).arg(isBeside), 2027);
        const QTemporaryDir trash;
        const QString folder = edition->folder.path(), tables = folder + "/LOCAL/BEST_H.adt";
        // Beside the folder, the copy can be found as the old edition; in the other temporary
        // folder, it can't.
        const QString old = isBeside ? folder + " 2026" : trash.filePath("old");
        const auto removeOld = qScopeGuard([&] { QDir(folder + " 2026").removeRecursively(); });
        // Taken before the first start, so these are the tables as shipped, which the next edition
        // brings again.
        QVERIFY(QFile::copy(tables, trash.filePath("tables")));
        TScriptedPrompts prompts;
        if (hasWritten)
            WriteListAndNote(*edition, "1");
        else
            TSession(*edition).dbs.SetConnected(false);
        QCOMPARE(QProcess::execute("cp", {"-a", folder, old}), 0);
        // In a repair the user's tables stay, and he has deleted everything himself. The copy
        // beside it still has the rows, which must not come back. Otherwise the shipped tables are
        // put in, as a new edition does.
        if (isReplaced) {
            TSession run(*edition);
            for (const QString& table : {BEST_H, BESTELL, NOTIZ})
                run.dbs.EmptyTable(table);
        } else {
            QVERIFY(QFile::remove(tables) && QFile::copy(trash.filePath("tables"), tables));
        }
        edition->config.Write(keys::InstallationTime, "21000101120000000");
        for (int start = 0; start < 2; ++start)
            QCOMPARE(ListsAndNotesIn(*edition), expected);
        // Two starts and at most one warning. It is recognised by the folder it names.
        QCOMPARE(prompts.TakeTexts().filter(folder).size(), warnings);
        if (warnings > 0) {
            // The thrown-away folder reappears beside the new one, and now its rows come along.
            QVERIFY(QDir().rename(old, folder + " 2026"));
            QCOMPARE(ListsAndNotesIn(*edition), QStringList({"1", "1"}));
            prompts.TakeTexts();
        }
    }

    void AnEditionMayComeBackAfterAnEarlierOneWasTakenOver_data()
    {
        QTest::addColumn<bool>("hasOneName");
        QTest::addColumn<bool>("isFirstAwayToo");
        for (const bool hasOneName : {false, true})
            for (const bool isFirstAwayToo : {false, true})
                QTest::addRow("one name %d, first away %d", hasOneName, isFirstAwayToo)
                    << hasOneName << isFirstAwayToo;
    }
    void AnEditionMayComeBackAfterAnEarlierOneWasTakenOver()
    {
        QFETCH(const bool, hasOneName);
        QFETCH(const bool, isFirstAwayToo);
        const QString name =
            QString("comes after an earlier one %1 %2/user ").arg(hasOneName).arg(isFirstAwayToo);
        std::array<std::unique_ptr<TTestProject>, 3> editions;
        for (size_t i = 0; i < editions.size(); ++i) {
            editions[i] = InstallForUser(name, hasOneName ? 2027 : 2027 + int(i));
            SetEdition(*editions[i], 2100 + int(i));  // after all that is written here
        }
        const auto& [first, last, next] = editions;
        const auto deleteList = [](const TTestProject& edition, const QString& text) {
            TSession(edition).dbs.DeleteRecords(BEST_H, {{BEST_H::B_BETREFF, text}});
        };
        const QTemporaryDir trash;
        const auto throwAway = [&](const TTestProject& edition) {
            const QString folder = edition.folder.path();
            return QDir().rename(folder, trash.filePath(QFileInfo(folder).fileName()));
        };
        const auto restore = [&](const TTestProject& edition) {
            const QString folder = edition.folder.path();
            return QDir().rename(trash.filePath(QFileInfo(folder).fileName()), folder);
        };
        TScriptedPrompts prompts;
        // The last edition takes these four lists over, then changes "b", deletes "c" and adds
        // "e". All this disappears with its folder before the next edition begins.
        for (const QString& text : QStringList{"a", "b", "c", "d"})
            WriteListAndNote(*first, text);
        TSession(*last).dbs.UpdateRecord(BEST_H, {{BEST_H::B_BETREFF, "b"}},
                                         MakeRecord({{BEST_H::B_BETREFF, "sent"}}));
        deleteList(*last, "c");
        WriteListAndNote(*last, "e");
        QVERIFY(throwAway(*last));
        // Here the next edition finds neither of the two at its first start, and gets the first
        // one back later.
        if (isFirstAwayToo) {
            QVERIFY(throwAway(*first));
            TSession(*next).dbs.SetConnected(false);
            QVERIFY(restore(*first));
        }
        // This start takes a, b, c and d from the first edition, and then "d" is deleted in the
        // next one.
        deleteList(*next, "d");
        QVERIFY(restore(*last));
        for (int start = 0; start < 2; ++start)
            QCOMPARE(ListsAndNotesIn(*next).join(u' '), "a e sent a b c d e");
        prompts.TakeTexts();
    }

    // Beside his own installation, the user has written from a disc or in a shared one, or has copied the
    // home of another computer over his.
    void TheNextEditionTakesOverAllFormerFolders_data()
    {
        QTest::addColumn<QString>("other");
        QTest::addColumn<bool>("hasOneName");
        QTest::addColumn<bool>("isNextShared");
        for (const QString& other : QStringList{"disc", "disc at last", "shared", "shared at last", "home"})
            for (const auto& [hasOneName, isNextShared] :
                 {std::pair(false, false), std::pair(true, false), std::pair(true, true)})
                QTest::addRow("%s, one name %d, next shared %d", qPrintable(other), hasOneName, isNextShared)
                    << other << hasOneName << isNextShared;
    }
    void TheNextEditionTakesOverAllFormerFolders()
    {
        QFETCH(const QString, other);
        QFETCH(const bool, hasOneName);
        QFETCH(const bool, isNextShared);
        const auto restore = qScopeGuard([home = QDir::homePath()] { SetHome(home); });
        const QTemporaryDir homes;
        const QString name =
            QString("several folders %1 %2 %3/user ").arg(other).arg(hasOneName).arg(isNextShared);
        const int nextYear = hasOneName ? 2027 : 2028;
        SetHome(homes.filePath("own"));
        TScriptedPrompts prompts;
        const auto own = InstallForUser(name, 2027),
                   last = MakeEdition(name, other.startsWith("disc") ? nextYear : 2027, false);
        if (other.startsWith("disc"))
            last->config.DeleteKey(keys::InstallationTime.key);
        NoteShippedTables(*last);
        QFile::setPermissions(ShippedFile(*last), QFile::ReadOwner);
        for (const QString& text : QStringList{"a", "c", "b"})
            WriteListAndNote(*own, text);
        if (other == "home")
            SetHome(homes.filePath("other"));
        // Written either before the last changes in his own edition or after them, since the
        // edition that was used last must not be taken for the only source.
        if (!other.endsWith("at last"))
            WriteListAndNote(*last, "d");
        if (other == "home") {
            // The dot copies the contents into the existing home, so files of the other one
            // replace those of the same name and the rest stays.
            QCOMPARE(QProcess::execute("cp", {"-a", homes.filePath("other/."), homes.filePath("own")}), 0);
            SetHome(homes.filePath("own"));
        }
        {
            TSession run(*own);
            run.dbs.UpdateRecord(BEST_H, {{BEST_H::B_BETREFF, "b"}},
                                 MakeRecord({{BEST_H::B_BETREFF, "sent"}}));
            run.dbs.DeleteRecords(BEST_H, {{BEST_H::B_BETREFF, "c"}});
        }
        WriteListAndNote(*own, "e");
        if (other.endsWith("at last"))
            WriteListAndNote(*last, "d");
        const auto next = isNextShared ? InstallForAll(name, nextYear) : InstallForUser(name, nextYear);
        for (int start = 0; start < 2; ++start)
            QCOMPARE(ListsAndNotesIn(*next).join(u' '), "a d e sent a b c d e");
        prompts.TakeTexts();
    }

    // The first shared edition has taken over his lists, and said that it won't do so again.
    void TheNextSharedEditionTakesWhatWasWrittenSinceALookAtTheLastOne_data()
    {
        QTest::addColumn<bool>("hasOneName");
        QTest::addColumn<bool>("hasOwnNextEdition");
        for (const bool hasOneName : {false, true})
            for (const bool hasOwnNextEdition : {false, true})
                QTest::addRow("one name %d, own next edition %d", hasOneName, hasOwnNextEdition)
                    << hasOneName << hasOwnNextEdition;
    }
    void TheNextSharedEditionTakesWhatWasWrittenSinceALookAtTheLastOne()
    {
        QFETCH(const bool, hasOneName);
        QFETCH(const bool, hasOwnNextEdition);
        const QString name = QString("look at shared %1 %2/user ").arg(hasOneName).arg(hasOwnNextEdition);
        int year = 2027;
        TScriptedPrompts prompts;
        auto own = InstallForUser(name, year);
        WriteListAndNote(*own, "a");
        const auto shared = InstallForAll(name, year);
        QCOMPARE(ListsAndNotesIn(*shared).join(u' '), "a a");
        std::unique_ptr<TTestProject> former;
        // The older installation is kept in former, since destroying it would take its folder
        // away.
        if (hasOwnNextEdition)
            former = std::exchange(own, InstallForUser(name, hasOneName ? year : ++year));
        TSession(*own).dbs.UpdateRecord(BEST_H, {{BEST_H::B_BETREFF, "a"}},
                                        MakeRecord({{BEST_H::B_BETREFF, "sent"}}));
        WriteListAndNote(*own, "b");
        // The shared edition had its takeover before and doesn't follow any longer, so it still
        // shows the old state.
        QCOMPARE(ListsAndNotesIn(*shared).join(u' '), "a a");
        const auto next = InstallForAll(name, hasOneName ? year : ++year);
        // The next one begins with "a" from the shared edition, but his own has turned that into
        // "sent". Both "a" and "sent" would be the same list twice.
        for (int start = 0; start < 2; ++start)
            QCOMPARE(ListsAndNotesIn(*next).join(u' '), "b sent a b");
        prompts.TakeTexts();
    }

    // His own edition has them from there, and the next shared one begins with those of the last.
    void ListsOfASharedEditionThatHaveChangedInHisOwnAreNotDoubled()
    {
        const QString name = "written in shared/user ";
        TScriptedPrompts prompts;
        const auto own = InstallForUser(name, 2027);
        WriteListAndNote(*own, "a");
        const auto shared = InstallForAll(name, 2027);
        for (const QString& text : QStringList{"b", "c", "d"})
            WriteListAndNote(*shared, text);
        // His own edition has got b, c and d from the shared one, so they have a common origin in
        // both.
        QCOMPARE(ListsAndNotesIn(*own).join(u' '), "a b c d a b c d");
        {
            TSession run(*own);
            run.dbs.UpdateRecord(BEST_H, {{BEST_H::B_BETREFF, "b"}},
                                 MakeRecord({{BEST_H::B_BETREFF, "sent"}}));
            run.dbs.DeleteRecords(BEST_H, {{BEST_H::B_BETREFF, "c"}});
        }
        const auto next = InstallForAll(name, 2027);
        for (int start = 0; start < 2; ++start)
            QCOMPARE(ListsAndNotesIn(*next).join(u' '), "a d sent a b c d");
        prompts.TakeTexts();
    }

    void AListThatIsDeletedWhileItsFolderIsReadOnlyStaysAway()
    {
        const auto last = InstallForUser("read only/user ", 2027);
        const QString file = last->folder.filePath("LOCAL/BEST_H.adt");
        TScriptedPrompts prompts;
        for (const QString& text : QStringList{"a", "b"})
            WriteListAndNote(*last, text);
        // From here on the file in the folder can't change. "c" and the deletion of "a" have to be
        // kept elsewhere, while "a" is still in the old file.
        QFile::setPermissions(file, QFile::ReadOwner);
        WriteListAndNote(*last, "c");
        TSession(*last).dbs.DeleteRecords(BEST_H, {{BEST_H::B_BETREFF, "a"}});
        const auto next = InstallForUser("read only/user ", 2027);
        for (int start = 0; start < 2; ++start)
            QCOMPARE(ListsAndNotesIn(*next).join(u' '), "b c a b c");
        prompts.TakeTexts();
    }

    // On a new computer, the backup of the last edition may come after the next one is in use.
    void AnEditionThatComesBackLaterStaysTheEarlierOne()
    {
        const auto install = [](int year) {
            auto edition = MakeEdition("comes back/user ", 2027, false);
            SetEdition(*edition, year);
            NoteShippedTables(*edition);
            edition->dbs.SetConnected(true);
            const QString text = QString::number(year);
            // Inserted after the shipped tables were noted, so it counts as written by the user
            // and not by the maker.
            edition->dbs.InsertRecord(NOTIZ, MakeRecord({{NOTIZ::N_LFDNR, text}, {NOTIZ::N_TEXT, text}}));
            MoveTablesToLocalFolder(*edition);
            return edition;
        };
        TScriptedPrompts prompts;
        const auto next = install(2028), old = install(2027);
        // The next edition is used first and has just its own note. Once the old one is there, its
        // note comes along, which makes 2; the old one keeps to its own in both starts.
        for (const auto& [edition, notes] : {std::pair(&next, 1), {&old, 1}, {&next, 2}, {&old, 1}})
            QCOMPARE(TSession(**edition).dbs.GetTableRecordCount(NOTIZ), notes);
        prompts.TakeTexts();
    }

    // Both states of a list that was changed in both editions stay, and the copy follows its list.
    void AListThatWasChangedInBothIsThereTwiceAtMost()
    {
        const QString name = "changed in both/user ";
        const auto old = InstallForUser(name, 2027), next = InstallForUser(name, 2028);
        TScriptedPrompts prompts;
        const TArvKey list = {{BEST_H::B_USER, GetCurrentUserName()}, {BEST_H::B_SATZID, "00001"}};
        const auto write = [&](const TTestProject& edition, const QString& text) {
            TSession run(edition);
            // Replaces the list under the same key. An empty text leaves it deleted.
            run.dbs.DeleteRecords(BEST_H, list);
            if (!text.isEmpty())
                run.dbs.InsertRecord(BEST_H, MakeRecord({{BEST_H::B_USER, GetCurrentUserName()},
                                                         {BEST_H::B_SATZID, "00001"},
                                                         {BEST_H::B_BETREFF, text}}));
        };
        const auto listsOf = [&](const TTestProject& edition) {
            QStringList texts;
            for (const TArvRecord& row : TSession(edition).dbs.ReadAllRecords(BEST_H))
                texts += row.GetValue(BEST_H::B_BETREFF);
            texts.sort();
            return texts.join(u' ');
        };
        write(*old, "a");
        QCOMPARE(listsOf(*next), "a");
        write(*next, "b");
        QCOMPARE(listsOf(*old), "a");
        // "b" was changed in the next edition and stays. The state of the old one stands beside it
        // and is replaced each time: "b c", "b d", "b e", not "b c d e".
        for (const QString& text : QStringList{"c", "d", "e"}) {
            write(*old, text);
            QCOMPARE(listsOf(*next), "b " + text);
        }
        write(*old, {});
        // The list is deleted in the old edition, so its copy goes as well; the one that was
        // changed in the next edition stays.
        QCOMPARE(listsOf(*next), "b");
        prompts.TakeTexts();
    }

    void ListsOfOtherDataVersionsComeAlong_data()
    {
        QTest::addColumn<bool>("isForEverybody");
        QTest::addColumn<int>("nextYear");
        QTest::addColumn<int>("oldVersion");
        QTest::addColumn<int>("nextVersion");
        for (const bool isForEverybody : {false, true})
            for (const int nextYear : {2027, 2028})
                for (const auto& [oldVersion, nextVersion] :
                     {std::pair(24, 41), std::pair(41, 30), std::pair(30, 20), std::pair(20, 24)})
                    QTest::addRow("%d %d %d %d", isForEverybody, nextYear, oldVersion, nextVersion)
                        << isForEverybody << nextYear << oldVersion << nextVersion;
    }
    void ListsOfOtherDataVersionsComeAlong()
    {
        QFETCH(bool, isForEverybody);
        QFETCH(int, nextYear);
        QFETCH(int, oldVersion);
        QFETCH(int, nextVersion);
        // The next version is not part of the name, since each old version occurs with one next
        // version only.
        const QString name =
            QString("other data %1 %2 %3/user ").arg(isForEverybody).arg(nextYear).arg(oldVersion);
        const auto old = MakeEdition(name, 2027, false, oldVersion),
                   next = MakeEdition(name, nextYear, false, nextVersion);
        for (TTestProject* edition : {old.get(), next.get()}) {
            NoteShippedTables(*edition);
            if (isForEverybody)
                QFile::setPermissions(ShippedFile(*edition), QFile::ReadOwner);
            else
                MoveTablesToLocalFolder(*edition);
        }
        TScriptedPrompts prompts;
        WriteListAndNote(*old, "1");
        for (int start = 0; start < 2; ++start)
            QCOMPARE(ListsAndNotesIn(*next).size(), 2);
        prompts.TakeTexts();
    }

    void AnEditionThatReplacesOneWithOldDataHasItsListsOnce()
    {
        const auto edition = MakeEdition("old data replaced/user ", 2027, false, 22);
        NoteShippedTables(*edition);
        MoveTablesToLocalFolder(*edition);
        SetEdition(*edition, 2100);
        WriteListAndNote(*edition, "1");
        // The tables stay in place while the data version and the time change. The list is then
        // found in the same place as before, and must not be taken over as if it came from another
        // edition.
        edition->config.Write(keys::DataVersion, 4.1);
        edition->Seal();
        SetEdition(*edition, 2101);
        QCOMPARE(ListsAndNotesIn(*edition), QStringList({"1", "1"}));
    }

    // A list that was cut would pass for one that has changed.
    void ListsWithLongerTextsComeAlongWhole()
    {
        const auto old = InstallForUser("longer texts/user ", 2027),
                   next = InstallForUser("longer texts/user ", 2028);
        // The field is longer in the old edition only, so the next one has to make room for 150
        // characters.
        old->config.WriteInteger("DATABASE\\TABLES\\BEST_H\\Felder\\B_BETREFF\\Size", 150);
        old->config.WriteInteger("DATABASE\\TABLES\\BEST_H\\Felder\\B_BETREFF\\LaengenTyp", 0);
        old->Seal();
        TScriptedPrompts prompts;
        TSession(*old).dbs.InsertRecord(
            BEST_H, MakeRecord({{BEST_H::B_USER, GetCurrentUserName()}, {BEST_H::B_SATZID, "00001"}}));
        // The first text arrives as a new list, the second as a change to it. As one list is
        // expected each time, the copy must have been recognised as the same one.
        for (const QChar letter : {u'a', u'b'}) {
            const QString text(150, letter);
            TSession(*old).dbs.UpdateRecord(BEST_H, {{BEST_H::B_SATZID, "00001"}},
                                            MakeRecord({{BEST_H::B_BETREFF, text}}));
            QCOMPARE(DescribeLists(*next), text + " open");
        }
        prompts.TakeTexts();
    }

    // Old data have no time stamps that would tell which lines have gone out.
    void AListOfOldDataPassesForSentWhenItsCopyIs()
    {
        const QString name = "old data sent/user ";
        const auto old = MakeEdition(name, 2027, false, 24), next = MakeEdition(name, 2028, false);
        for (TTestProject* edition : {old.get(), next.get()}) {
            NoteShippedTables(*edition);
            MoveTablesToLocalFolder(*edition);
        }
        TScriptedPrompts prompts;
        WriteListAndNote(*old, "a");
        QCOMPARE(DescribeLists(*next), "a open");
        // Marked as sent in the next edition only; the old one doesn't learn of it.
        TSession(*next).dbs.UpdateRecord(BEST_H, {{BEST_H::B_BETREFF, "a"}},
                                         MakeRecord({{SentField(), "21010201T120000"}}));
        {
            TSession run(*old);
            TOrderStore lists(run.dbs, GetCurrentUserName());
            // Touches the lines of the old list, so it passes for changed. The next edition takes
            // it as a second list, which must count as sent like the first, or it could be ordered
            // twice.
            lists.ChangeLines(lists.ReadHeads().first(), {{.before = {}, .after = {}}});
        }
        QCOMPARE(DescribeLists(*next), "a sent, a sent");
        prompts.TakeTexts();
    }

    void PricesThatWereLoadedBeforeTheFirstOrderStay()
    {
        TTestProject edition;
        edition.config.Write(keys::InstallationTime, "1");
        NoteShippedTables(edition);
        QFile::setPermissions(ShippedFile(edition), QFile::ReadOwner);
        // The mark is set before there is an order list of his. The start after it must keep the
        // mark.
        TSession(edition).config.Write(keys::PricesWereLoaded, true);
        const TScriptedPrompts prompts;  // "were replaced" would be one
        QVERIFY(TSession(edition).config.Read(keys::PricesWereLoaded));
    }

    void AListThatABackupLacksIsNotDeleted()
    {
        TScriptedPrompts prompts;
        TTeam team(0);
        team.Install(true, false);
        for (int user : {0, 1, 2})
            team.GoOver(user);
        team.WriteList(1, 1);
        // Asked for now, because SharedFile() means the next edition after the installation below.
        const QString file = team.SharedFile(), backup = file + ".backup";
        QVERIFY(QFile::copy(file, backup));
        // The second list is written after the backup, so the backup has only the first.
        team.WriteList(1, 2);
        team.Install(true, false);
        // User 0 goes over first and so carries the rows of the shared tables along while they
        // still have both lists.
        team.GoOver(0);
        // Now the old tables lack list 2 without anybody having deleted it. When users 1 and 2 go
        // over, this must not count as a deletion in the new edition.
        QVERIFY(QFile::remove(file) && QFile::rename(backup, file));
        for (int user : {1, 2})
            team.GoOver(user);
        const QString fault = team.FindFault();
        QVERIFY2(fault.isEmpty(), qPrintable(fault));
        prompts.TakeTexts();
    }
};

ORVANE_TEST(TEditionsInARowTest)
#include "editions_in_a_row_test.moc"
