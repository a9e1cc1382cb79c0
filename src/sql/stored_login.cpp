#include "sql/stored_login.h"

#include "configuration/config_keys.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/registry.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

namespace {

const QString lastLoginName = "LastLoginName";

QString LoginKey(const QString& databaseType) { return "DATABASE\\" + databaseType + "\\LoginInfo\\"; }

// Where the project is write-protected, the user's file keeps the new password. It counts as long as the
// project has the one that it replaces.
const QString ownPassword = "USER\\DatabasePassword";
const QString replacedPassword = "Replaces";

QString StoredPassword(const TArvConfig& config, const QString& databaseType)
{
    const QString key = LoginKey(databaseType) + "Password";
    const QString replaced = config.ReadAttribute(ownPassword, replacedPassword);
    const bool isReplaced = !replaced.isEmpty() && replaced == config.ReadString(key);
    return config.ReadEncryptedString(isReplaced ? ownPassword : key);
}

void WriteOwnPassword(TArvConfig& config, const QString& databaseType, const QString& password)
{
    TUpdateGuard update(config);
    config.WriteEncryptedString(ownPassword, password, 0);
    config.WriteAttribute(ownPassword, replacedPassword,
                          config.ReadString(LoginKey(databaseType) + "Password"));
    update.Commit();
}

// A line of the login dialog, below its title
QString Row(const QString& caption, const QString& name) { return '\n' + caption + '\t' + name.simplified(); }

std::optional<TLogin> ExecuteLoginDialog(const QString& typeCaption, const QString& rows, TLogin suggested,
                                         const TLoginCheck& check)
{
    if (suggested.user.isEmpty())
        suggested.user = ReadLastLoginName();
    const QString refusal =
        check.refusal.isEmpty() ? QString() : u'\n' + ReplaceAll(check.refusal, "\r\n", "\n");
    const std::optional<TLogin> login = TUserPrompts::Current().AskLogin(
        "!!Datenbankanmeldung" + Row("!!Datenbanktyp", typeCaption) + rows + refusal, suggested,
        [&](const TLogin& tried) { return check.tryLogin ? check.tryLogin(tried) : QString(); });
    if (login)
        WriteLastLoginName(login->user);
    return login;
}

}  // namespace

std::optional<TLogin> ReadLoginInfo(const TArvConfig& config, const QString& databaseType)
{
    const QString key = LoginKey(databaseType);
    if (!config.ReadBool(key + "Auto"))
        return std::nullopt;
    return TLogin{config.ReadString(key + "User"), StoredPassword(config, databaseType)};
}

void WriteLoginInfo(TArvConfig& config, const QString& databaseType, const std::optional<TLogin>& login)
{
    const QString key = LoginKey(databaseType);
    TUpdateGuard update(config);
    config.WriteBool(key + "Auto", login.has_value());
    if (login) {
        config.WriteString(key + "User", login->user);
        config.WriteEncryptedString(key + "Password", login->password, 0);
    } else {
        config.DeleteKey(key + "User");
        config.DeleteKey(key + "Password");
    }
    update.Commit();
}

void StoreNewPassword(TArvConfig& config, const TLogin& used)
{
    const QString type = config.GetDatabaseType();
    const std::optional<TLogin> stored = ReadLoginInfo(config, type);
    if (!stored || stored->user != used.user || stored->password == used.password)
        return;
    try {
        if (config.Storage().IsReadOnly())
            WriteOwnPassword(config, type, used.password);
        else
            WriteLoginInfo(config, type, used);
    } catch (const NqException& error) {  // the next start asks for it again
        LogFailure("The new password of the database can't be stored", error);
    }
}

QString ReadLastLoginName()
{
    return ReadRegistryStringDefault(TRegistryRoot::CurrentUser, keys::ProgramRegistryPath, lastLoginName,
                                     {});
}

void WriteLastLoginName(const QString& name)
{
    try {
        WriteRegistryWideString(TRegistryRoot::CurrentUser, keys::ProgramRegistryPath, lastLoginName, name);
    } catch (const NqException&) {
        // The user types it again.
    }
}

std::optional<TLogin> LoginDialogAlias(const QString& typeCaption, const QString& alias,
                                       const TLogin& suggested, const TLoginCheck& check)
{
    return ExecuteLoginDialog(typeCaption, Row("!!Alias", alias), suggested, check);
}

std::optional<TLogin> LoginDialogServer(const QString& typeCaption, const QString& server,
                                        const QString& database, const TLogin& suggested,
                                        const TLoginCheck& check)
{
    const QString serverCaption = TranslateText("!!Server:").section(u':', 0, 0).trimmed();
    return ExecuteLoginDialog(typeCaption, Row(serverCaption, server) + Row("!!Datenbank", database),
                              suggested, check);
}
