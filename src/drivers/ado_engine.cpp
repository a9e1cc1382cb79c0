/*
 * Opens connections to a server over ODBC and describes the columns of its tables. Derived engines
 * supply the server's description and the usual connection text, which a text in ConnectionText
 * replaces. Columns come from a query without rows, and the primary key is asked for separately.
 */
#include "drivers/ado_engine.h"

#include "drivers/odbc.h"
#include "foundation/text/text.h"

#include <QSqlField>
#include <QSqlRecord>

namespace {

// ODBC's numbers for the types of long texts
constexpr int longVarChar = -1;
constexpr int wideLongVarChar = -10;

}  // namespace

TArvDbsDataBaseADO::TArvDbsDataBaseADO(TArvConfig& config, const TSqlDialect& dialect)
    : TServerEngine(config, "QODBC", dialect)
{}

void TArvDbsDataBaseADO::OpenConnection(TSqlConnection& connection, const TLogin& login) const
{
    TSqlServer server = DescribeServer();
    server.options += odbcOptions;
    connection.SetServer(server);
    if (ConnectionText.isEmpty())
        connection.Open(BuildConnectionText(login));
    else
        connection.Open(IsLoginUsed() ? WithLogin(ConnectionText, login) : ConnectionText);
}

std::vector<TFieldInfo> TArvDbsDataBaseADO::LoadFieldInfo(const QString& table) const
{
    const QString name = GetSqlTableName(table);
    // The condition is never true, so the columns are described without any row being fetched.
    const std::optional<QSqlRecord> record =
        Connection().RunIfTableExists("select * from " + name + " WHERE 1=2");
    if (!record)
        return {};
    const QStringList keyFields = Connection().PrimaryKeyOf(name);
    std::vector<TFieldInfo> columns;
    for (int i = 0; i < record->count(); ++i) {
        const QSqlField field = record->field(i);
        TFieldInfo& column = columns.emplace_back();
        column.name = WideUpperCase(field.name());
        // The second column of a key gets 2. One outside the key gets 0, since indexOf gives -1.
        column.keyPosition = int(keyFields.indexOf(column.name)) + 1;
        if (field.metaType().id() == QMetaType::QByteArray) {
            column.kind = TDataType::Binary;
        } else if (field.typeID() == longVarChar || field.typeID() == wideLongVarChar) {
            // Tested before QString, because long texts arrive as QString too and would pass for
            // ordinary ones.
            column.kind = TDataType::LongText;
            column.length = longTextLength;
        } else if (field.metaType().id() == QMetaType::QString) {
            // Qt gives -1 for an unknown length, which becomes 0 here.
            column.length = std::max(field.length(), 0);
        }
    }
    return columns;
}
