/*
 * Turns errors of SQLite and MySQL into sentences that tell the user what is wrong.
 * ExplainSqlError first looks at the error's words, then searches the driver's table with
 * HasErrorCode, and returns an empty text when nothing fits. The tables hold untranslated texts,
 * which are translated only when one is returned.
 */
#include "drivers/sql_errors.h"

#include "configuration/away_data.h"
#include "configuration/config.h"
#include "configuration/config_keys.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QRegularExpression>
#include <algorithm>
#include <span>
#include <sqlite3.h>

namespace {

struct TExplanation
{
    QList<int> codes;
    QString text;
};

// These stand above the tables because those copy them when the program starts, in the order of
// the file.
const QString diskIsFull = "!!Auf dem Datenträger der Datenbank ist kein Platz mehr.";
const QString diskFails = "!!Der Datenträger der Datenbank antwortet nicht richtig.";
const QString isReadOnly = "!!Die Datenbank ist schreibgeschützt.";

// Codes are compared as a whole, so SQLITE_READONLY doesn't cover SQLITE_READONLY_DBMOVED. The
// latter is 1032, which means something else in MySQL, hence a table for each driver.
const TExplanation sqliteErrors[] = {
    {{SQLITE_FULL}, diskIsFull},
    {{SQLITE_IOERR}, diskFails},
    {{SQLITE_READONLY}, isReadOnly},
    {{SQLITE_READONLY_DBMOVED},
     "!!Die Datei der Datenbank wurde ersetzt. Bitte starten Sie das Programm neu."},
    {{SQLITE_BUSY, SQLITE_LOCKED}, othersWrite},
    {{SQLITE_CORRUPT, SQLITE_NOTADB}, "!!Die Datenbank ist beschädigt."},
};

const QList<int> unreachableErrors = {2002, 2003, 2005, 2006, 2013};

const TExplanation mySqlErrors[] = {
    {unreachableErrors, "!!Der Datenbankserver ist nicht erreichbar."},
    {{1021, 1114}, diskIsFull},
    {{1030}, diskFails},
    {{1036, 1142, 1290}, isReadOnly},
    {{1032}, "!!In der Tabelle fehlt ein Datensatz. Vielleicht ist sie beschädigt."},
    // Also when it is missing, which only those are told who have rights on it
    {{1044},
     "!!Dieser Benutzer hat keine Rechte an der Datenbank. Bitte melden Sie sich mit einem anderen an."},
    {{1049}, "!!Diese Datenbank gibt es auf dem Server nicht. Eine neue muss dort erst angelegt werden."},
};

std::span<const TExplanation> ErrorsOf(const QString& driver)
{
    if (driver == "QSQLITE")
        return sqliteErrors;
    if (driver == "QMYSQL")
        return mySqlErrors;
    return {};  // ODBC leads to any database
}

// The first character of a text that the table's character set lacks. MySQL gives its bytes, and some more:
// Incorrect string value: '\xF0\x9F\x98\x80 on...' for column …
QString RefusedCharacter(const QSqlError& error)
{
    // Takes only the unbroken run of bytes at the start. In the example above that is F09F9880
    // without the "\x", one emoji that QString holds as two units, so both must be kept. Without a
    // match all of this stays empty.
    static const QRegularExpression value(R"(^Incorrect string value: '((\\x[0-9A-F]{2})+))");
    const QString bytes = value.match(error.databaseText()).captured(1);
    const QString text = QString::fromUtf8(QByteArray::fromHex(ReplaceAll(bytes, "\\x", {}).toLatin1()));
    return text.left(!text.isEmpty() && text[0].isHighSurrogate() ? 2 : 1);
}

}  // namespace

QString DescribeMissingCatalogue(const TArvConfig& config)
{
    const QString away =
        config.IsDatabaseLocal() ? DescribeAwayFolder(config.Read(keys::AdsTableDataFolder)) : QString();
    return away.isEmpty() ? TranslateText("!!Die Daten des Katalogs fehlen. Bitte legen Sie seinen "
                                          "Datenträger ein, oder installieren Sie ihn neu.")
                          : away;
}

// The driver for SQLite gives no number for a commit that fails, only SQLite's words for it.
bool HasErrorCode(const QSqlError& error, int code)
{
    // The limit keeps out extended codes and MySQL's numbers. sqlite3_errstr looks only at the low
    // byte of an extended code, so 1032 would get the same words as 8, SQLITE_READONLY.
    if (error.nativeErrorCode().isEmpty())
        return code <= SQLITE_NOTICE && error.databaseText() == QString::fromUtf8(sqlite3_errstr(code));
    // ODBC may report several numbers at once, such as "3701;208". Splitting them keeps 208 from
    // matching inside a longer number.
    return error.nativeErrorCode().split(u';').contains(QString::number(code));
}

bool IsServerUnreachable(const QSqlError& error)
{
    return std::ranges::any_of(unreachableErrors, [&](int code) { return HasErrorCode(error, code); });
}

QString ExplainSqlError(const QSqlError& error, const QString& driver)
{
    // Must come before the table, where 1142 would call the database read-only.
    if (error.databaseText().startsWith("SELECT command denied"))  // by the same number as for writing
        return {};
    if (const QString character = RefusedCharacter(error); !character.isEmpty())
        return WideFormat(TranslateText("!!Die Datenbank kann das Zeichen %s nicht speichern. Das gilt für "
                                        "die meisten Emojis und einige seltene Schriftzeichen."),
                          {character});
    // The first entry that has the code wins.
    for (const auto& [codes, text] : ErrorsOf(driver))
        if (std::ranges::any_of(codes, [&](int code) { return HasErrorCode(error, code); }))
            return TranslateText(text);
    return {};
}
