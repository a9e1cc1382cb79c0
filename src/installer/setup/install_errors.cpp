#include "installer/setup/install_errors.h"

#include "foundation/files/file_tools.h"
#include "foundation/text/dates.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "installer/setup/install_log.h"

#include <algorithm>

static TInstallFailures ReadFailures(const TInstCfgList& parameters)
{
    TInstallFailures failures;
    if (SafeFileExists(parameters.InstallLogFile()))
        failures.Read(TArvConfigXML(parameters.InstallLogFile()));
    return failures;
}

QStringList DescribeInstallErrors(const TInstCfgList& parameters)
{
    const TInstallFailures failures = ReadFailures(parameters);
    if (failures.Objects().size() != failures.Messages().size())
        return {};

    const QString language = parameters.Value(params::InstSprache);
    QStringList lines = {"------ " + FormatDateTime(QDateTime::currentDateTime()) + " ------"};
    for (int i = 0; i < failures.Objects().size(); ++i) {
        const QString& message = failures.Messages()[i];
        lines += {" ", u'(' + language + ") " + TranslateText(message)};
        if (language != "DE" && language != "EN")
            lines += "(EN) " + TranslateText(message, "EN");
        lines += failures.Objects()[i];
    }
    return lines + QStringList{" ", QString(39, u'-')};
}

QString DescribeLastInstallError(const TInstCfgList& parameters)
{
    const TInstallFailures failures = ReadFailures(parameters);
    if (failures.IsEmpty() || failures.Messages().isEmpty())
        return {};
    QString object = failures.Objects().last().trimmed();
    if (const QString language = u'(' + parameters.Value(params::InstSprache) + ") ";  // for the log alone
        object.startsWith(language))
        object = object.mid(language.size());
    const QString message = TranslateText(failures.Messages().last());
    return object.isEmpty() ? message : message + u'\n' + object;
}

QString DescribeIncompleteDocuments(const QStringList& documents)
{
    constexpr int mostNames = 5;
    if (documents.isEmpty())
        return {};
    QStringList lines = {
        TranslateText("!!Diese Dateien des Katalogs fehlen oder sind unvollständig. Nach einem Update zeigt "
                      "der Viewer vielleicht noch die der vorigen Ausgabe. Wenn der Katalog kopiert wurde, "
                      "kopieren Sie ihn bitte noch einmal vollständig, und installieren Sie diese Kopie:")};
    lines += documents.first(std::min<qsizetype>(documents.size(), mostNames));
    if (documents.size() > mostNames)
        lines += WideFormat(TranslateText("!!und %d weitere"), {int(documents.size() - mostNames)});
    return lines.join(u'\n');
}
