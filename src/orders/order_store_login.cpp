// The user's lists when his login has another name since.
#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "configuration/editions.h"
#include "database/catalogue_database.h"
#include "database/transfer/copied_items.h"
#include "drivers/local_engine.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/user_prompts.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "orders/order_store.h"
#include "orders/orders_keys.h"
#include "sql/block_reader.h"

#include <QFileInfo>
#include <unistd.h>

// FollowLogin reads the owner from this file, and MayColleaguesWrite the rights of the folder
// around it.
static QFileInfo FileOfTables(const TArvConfig& config)
{
    return QFileInfo(ToDiskPath(config.GetLocalDatabaseDir() + u'/' + userTablesFileName));
}

// On a share, everybody may seem to own all files.
static bool MayColleaguesWrite(const TArvConfig& config)
{
    // Links are resolved, so the rights checked are those of the real folder.
    const QString folder = FileOfTables(config).canonicalPath();
    // A group named like the owner passes for his private one. Write access for the group counts
    // with anna:staff, but not with anna:anna.
    const auto allows = [](const QFileInfo& place, QFile::Permission others, QFile::Permission group) {
        return place.permission(others) || (place.permission(group) && place.group() != place.owner());
    };
    // Yes is the careful answer where rights tell nothing: TakeListsOf asks first, and FollowLogin
    // doesn't call AskForFormerName.
    if (!IsOnFixedDrive(folder + u'/'))
        return true;
    bool may = allows(QFileInfo(folder), QFile::WriteOther, QFile::WriteGroup);
    // A writable folder is of use only to those who can pass through it and the folders above.
    // With 0777 on /home/anna/data but 0700 on /home/anna, the answer is no.
    for (QFileInfo place(folder); may && !place.isRoot(); place.setFile(place.path()))
        may = allows(place, QFile::ExeOther, QFile::ExeGroup);
    return may;
}

// Neither yes nor no: the next start asks again.
static TPromptButton AskWhetherOwn(const QString& name, TPromptButton preset)
{
    const QString question = WideFormat(
        TranslateText("!!In diesem Katalog stehen Bestelllisten von \"%s\". Sind es Ihre?"), {name});
    return TUserPrompts::Current().Ask(question, TPromptKind::Confirmation,
                                       PromptYes | PromptNo | PromptCancel, preset);
}

// An edition with older data writes lists without a user, also where the table has a column for him.
void TOrderStore::AdoptLists()
{
    // NULL is not found by a comparison with "=", so it needs a condition of its own beside the
    // empty text.
    const auto lackUser = [](const QString& table) {
        TSqlCondition condition;
        condition.AddValueCondition({table, BEST_H::B_USER}, "=", {});
        condition.AddIsNullCondition({table, BEST_H::B_USER}, TSqlConnector::Or);
        return condition;
    };
    const auto hasSome = [&](const QString& table) {
        return m_dbs.ReadRecordsWhere(table, lackUser(table)).Count() > 0;
    };
    // Without such rows, a start only reads and opens no transaction.
    if (!hasSome(BEST_H) && !hasSome(BESTELL))
        return;
    // Heads and lines change together: a list whose lines stood under another user than its head
    // would lose them.
    TArvTransaction transaction(m_dbs, {BEST_H, BESTELL});
    for (const QString& table : {BEST_H, BESTELL}) {
        TSqlFieldUpdate update = {table, BEST_H::B_USER, m_user, {}};
        update.where = lackUser(table);
        m_dbs.ExecuteUpdate(update);
    }
    transaction.Commit();
}

void TOrderStore::FollowLogin()
{
    TArvConfig& config = m_dbs.GetConfig();
    const bool isOwn = config.IsDatabaseLocal() && FileOfTables(config).ownerId() == geteuid();
    if (!isOwn || config.GetDataVersion() < firstWith::OrderUsers)
        return;
    // This goes first, so that MoveListsOf finds the numbers of the adopted lists taken and gives
    // others new ones.
    AdoptLists();
    if (const QString before = config.Read(keys::OwnerOfOrders); before != m_user) {
        const bool isDecided = before.isEmpty() || TakeListsOf(before);
        // Until the name is noted, the next start finds the difference again. That does no harm
        // once the lists have moved, as TakeListsOf returns at once when none are left.
        if (isDecided &&
            !config.Read(keys::AwaitsListsOfOtherEdition))  // they come with the former name, too
            config.Write(keys::OwnerOfOrders, m_user);
    }
    if (!MayColleaguesWrite(config))
        AskForFormerName();
}

// A backup may have brought the lists back without the settings that know the name.
void TOrderStore::AskForFormerName()
{
    const TCopiedItems installed = TCopiedItems::Read(m_dbs);
    if (installed.Origin().isEmpty() && !installed.HasTakenFromUser())
        return;  // they may be the maker's
    QSet<QString> names;
    // Copied lists don't tell who has worked here, so their names don't count.
    for (const TArvRecord& head : m_dbs.ReadAllRecords(BEST_H))
        if (!installed.Has(KeyOfStoredRow(m_dbs, BEST_H, head)))
            names += head.GetValue(BEST_H::B_USER);
    TArvConfig& config = m_dbs.GetConfig();
    const QStringList others = config.Read(keys::OthersWithOrders);
    // Several names mean several people, and the user's own name means that his lists are here.
    // The size is checked first because begin() must not be read from an empty set.
    if (names.size() != 1 || names.contains(m_user) || others.contains(*names.begin()))
        return;
    const QString name = *names.begin();
    const TPromptButton answer = AskWhetherOwn(name, PromptYes);
    if (answer == PromptYes)
        MoveListsOf(name);
    else if (answer == PromptNo)
        config.Write(keys::OthersWithOrders, others + QStringList{name});
}

// The settings that know the name may be a copy of a colleague's, who goes on with his lists on the share.
bool TOrderStore::TakeListsOf(const QString& formerName)
{
    if (TOrderStore(m_dbs, formerName).ReadHeads().isEmpty())
        return true;
    // Where colleagues can write, the lists may well be theirs, so No is preset. Otherwise they
    // are moved without a question.
    const TPromptButton answer =
        MayColleaguesWrite(m_dbs.GetConfig()) ? AskWhetherOwn(formerName, PromptNo) : PromptYes;
    if (answer == PromptYes)
        MoveListsOf(formerName);
    // No is a decision, too: the lists stay where they are, and the caller may note the new name.
    return answer != PromptCancel;
}

// Those whose number the user has himself get new ones.
void TOrderStore::MoveListsOf(const QString& formerName)
{
    // The mark is made from the stored row, so it has to be read before the list moves and once
    // more afterwards, each time through the store that owns the row then.
    const auto markOf = [this](const TOrderStore& store, const QString& id) {
        const TArvRecords heads = m_dbs.ReadRecords(BEST_H, store.KeyOf(id));
        const TArvKey key = KeyOfStoredRow(m_dbs, BEST_H, heads.GetRecord(0));
        return MarkOf(key, ReadUserItem(m_dbs, UserItemKinds().back(), key));
    };
    TArvTransaction transaction(m_dbs, {BEST_H, BESTELL});
    const TOrderStore former(m_dbs, formerName);
    QHash<QString, QString> marks;
    for (TOrderList& list : former.ReadHeads()) {
        const QString mark = markOf(former, list.id);
        const bool isTaken = m_dbs.RecordExists(BEST_H, KeyOf(list.id));
        if (isTaken) {
            // ReadHeads has left out the lines. They must be read before the rows are deleted
            // below.
            list.lines = former.ReadLines(list.id);
            InsertRows(list);
        }
        for (const QString& table : {BESTELL, BEST_H}) {
            TSqlFieldUpdate update = {table, BEST_H::B_USER, m_user, {}};
            // All fields of the key become conditions, so that the update reaches this list alone
            // and not the others of the former user.
            for (const TArvKeyField& field : former.KeyOf(list.id))
                update.where.AddValueCondition({table, field.name}, "=", field.value);
            if (isTaken)
                m_dbs.DeleteRecords(table, former.KeyOf(list.id));
            else
                m_dbs.ExecuteUpdate(update);
        }
        // Only a list that keeps its number is followed from its old mark to the new one.
        if (!isTaken)
            marks[mark] = markOf(*this, list.id);
    }
    // Other editions know these lists by their marks.
    TCopiedItems copied = TCopiedItems::Read(m_dbs);
    copied.FollowMarks(marks);
    copied.Write(m_dbs);
    transaction.Commit();
}
