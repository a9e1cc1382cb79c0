/*
 * Turns the exception in flight into a text and passes failures on to the user or the log. The two
 * free functions rethrow with a bare throw, so they may only be called while an exception is being
 * caught. The three methods share m_told, so a text that has gone through one of them is dropped
 * by the others.
 */
#include "plugins/plugin_failures.h"

#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/user_prompts.h"
#include "foundation/text/translation.h"

#include <QCoreApplication>

std::optional<QString> TextOfCaughtException()
{
    try {
        throw;
    } catch (const NqException& error) {
        return error.Text().isEmpty() ? std::nullopt : std::optional(TranslateText(error.Text()));
    } catch (const std::exception& error) {
        return QString::fromUtf8(error.what());
    } catch (const QString& text) {
        return text;
    } catch (const char* text) {
        return QString::fromUtf8(text);
    } catch (...) {
        return TranslateText("!!Unbekannter Fehler");
    }
}

void ThrowToPlugin()
{
    try {
        throw;
    } catch (const NqException& error) {
        // Any other type leaves through the bare throw above as it came.
        throw NqException(TranslateText(error.Text()), error.Origin());
    }
}

void TPluginFailures::Tell(const QString& text)
{
    if (text.isEmpty() || m_told.contains(text))
        return;
    m_told += text;
    TUserPrompts::Current().Tell(text, TPromptKind::Error);
}

void TPluginFailures::Log(const QString& text)
{
    if (m_told.contains(text))
        return;
    m_told += text;
    LogFailure(text);
}

void TPluginFailures::TellLater(const QString& plugin, const QString& text)
{
    if (text.isEmpty() || m_told.contains(text))
        return;
    m_told += text;
    LogFailure(text);
    // The name is in the list once a message of this plug-in has been queued.
    if (m_told.contains(plugin))
        return;
    m_told += plugin;
    const auto tell = [text] { TUserPrompts::Current().Tell(text, TPromptKind::Error); };
    QMetaObject::invokeMethod(QCoreApplication::instance(), tell, Qt::QueuedConnection);
}
