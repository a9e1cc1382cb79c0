#include "viewer/main_form.h"

#include "configuration/config.h"
#include "configuration/config_keys.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/message_pump.h"
#include "foundation/text/translation.h"
#include "frame/plugin_manager.h"
#include "interface/style/application.h"
#include "interface/style/named_pictures.h"
#include "updates/update_database.h"
#include "viewer/background_form.h"
#include "viewer/viewer_keys.h"

#include <QApplication>
#include <QScopedValueRollback>

namespace {

constexpr int idleInterval = 100;  // milliseconds
const QString standardIcon = "imgLogoTellmar";

void SetIdleHandler(std::function<void()> handler)
{
    if (auto* application = qobject_cast<TNqApplication*>(qApp))
        application->OnIdle = std::move(handler);
}

}  // namespace

// A timer goes on inside the event loops of modal windows, too.
TArvMainForm::TArvMainForm(const TArvSession& session, TStartOptions options)
    : TArvForm(session, nullptr),
      m_options(std::move(options))
{
    SetMainForm(this);
    m_idleTimer.callOnTimeout(this, &TArvMainForm::ApplicationIdle);
    connect(qApp, &QGuiApplication::applicationStateChanged, this, [this](Qt::ApplicationState state) {
        if (state != Qt::ApplicationActive)
            return;
        GetConfig().FollowOwnEdition();
        // The click that brings the user back should already meet what other viewers have changed.
        if (m_idleTimer.isActive())
            ApplicationIdle();
    });
}

TArvMainForm::~TArvMainForm()
{
    SetIdleHandler({});
    if (m_isApiStarted)
        GetApiPluginManager().ShutdownApi();
}

void TArvMainForm::WMStartUp()
{
    m_idleTimer.start(idleInterval);
    SetIdleHandler([this] { ApplicationIdle(); });
    if (!StartUp())
        StartHasFailed();
}

// One form that fails doesn't keep the others from their work. A box for every failure would come ten times a
// second.
void TArvMainForm::ApplicationIdle()
{
    if (m_isIdling)
        return;
    const QScopedValueRollback idling(m_isIdling, true);
    bool allDone = true;
    const auto attempt = [](const std::function<void()>& work) {
        try {
            work();
        } catch (const std::exception& error) {
            LogFailure("Idle work failed", error);
            if (auto* application = qobject_cast<TNqApplication*>(qApp))
                emit application->Failed(error);
        }
    };
    CorrectModalFocus();
    if (!IsLettingMessagesThrough()) {  // else a page may be half-way through a change
        attempt([this] { AddHistoryEntry(); });
        if (std::exchange(m_isAtNewPlace, false))
            attempt([this] { FollowEdition(); });
        ForEachForm([&](TArvForm& form) {
            bool done = true;
            attempt([&] { form.DoIdle(done); });
            allDone = allDone && done;
        });
    }
    if (const int interval = allDone ? idleInterval : 0; interval != m_idleTimer.interval())
        m_idleTimer.setInterval(interval);
}

// Another site may bring the next edition to the server, over which the updates of this one don't fit. Looked
// for only when the user has just read from there: a server that doesn't answer would block him.
void TArvMainForm::FollowEdition()
{
    if (!GetDbs().GetUpdateDataBase() || QApplication::activeModalWidget() ||
        UpdatesBelongToCatalogue(GetConfig(), GetDbs()))
        return;
    CheckPendingUpdate();
    RefreshTexts();
}

bool TArvMainForm::AddHistoryEntry()
{
    if (m_isNavigating)
        return true;
    THistoryObject entry;
    FillHistoryEntry(entry);
    m_isAtKeptPlace = entry.Valid;
    if (!entry.Valid)
        return false;
    if (m_historyPosition < 0 || !SameHistoryEntry(entry, m_history[m_historyPosition])) {
        ++m_historyPosition;
        m_history.resize(m_historyPosition + 1);
        m_isAtNewPlace = true;
    }
    m_history[m_historyPosition] = std::move(entry);
    return true;
}

// The place that the user leaves may be younger than the last idle pass, so it is kept first. Where that
// can't be, such as in the documentation without a document, the place before it is the last one kept.
void TArvMainForm::GoBack()
{
    const bool isKept = AddHistoryEntry();
    ShowHistoryEntry(isKept ? m_historyPosition - 1 : m_historyPosition, -1);
}

void TArvMainForm::GoForward()
{
    AddHistoryEntry();
    ShowHistoryEntry(m_historyPosition + 1, 1);
}

bool TArvMainForm::ReturnToHistoryEntry(const std::function<bool(const std::any& data)>& isMeant)
{
    const THistoryObject here = m_history.value(m_historyPosition);
    for (qsizetype position = m_historyPosition - 1; position >= 0; --position) {
        const THistoryObject& entry = m_history[position];
        if (entry.PageIndex == here.PageIndex && entry.ItemIndex == here.ItemIndex && isMeant(entry.Data)) {
            ShowHistoryEntry(position, -1);
            return true;
        }
    }
    return false;
}

// Or the next one in that direction: a chapter is gone when the user has chosen another language since.
void TArvMainForm::ShowHistoryEntry(qsizetype position, int direction)
{
    if (m_isNavigating)
        return;
    const QScopedValueRollback navigating(m_isNavigating, true);
    const qsizetype start = m_historyPosition;
    const THistoryObject from = m_history.value(start);
    const auto show = [this](qsizetype entry) {
        m_historyPosition = entry;
        return GoToHistoryEntry(THistoryObject(m_history[entry]));
    };
    const auto exists = [this](qsizetype entry) { return entry >= 0 && entry < m_history.size(); };
    const qsizetype first = position;
    for (; exists(position); position += direction) {
        const bool isSameAgain = position != first && SameHistoryEntry(m_history[position], from);
        if (!isSameAgain && show(position))
            return;
    }
    if (m_historyPosition == start || !exists(start))
        return;
    show(start);
    // Nothing is left in that direction.
    if (direction > 0)
        m_history.resize(start + 1);
    else
        m_history.remove(0, std::exchange(m_historyPosition, 0));
}

void TArvMainForm::ClearHistory()
{
    m_history.clear();
    m_historyPosition = -1;
}

// Each form hears of another interface language by itself.
bool TArvMainForm::event(QEvent* event)
{
    if (event->type() != QEvent::LanguageChange)
        return TArvForm::event(event);
    const QScopedValueRollback changing(m_isChangingLanguage, true);
    return TArvForm::event(event);
}

void TArvMainForm::RefreshTexts()
{
    UpdateCaption();
    if (m_isChangingLanguage)
        return;
    ForEachForm([this](TArvForm& form) {
        if (&form != this)
            form.RefreshTexts();
    });
}

void TArvMainForm::UpdateCaption()
{
    const QString name = ReadCatalogueName(GetConfig());
    SetCaption(name.isEmpty() ? TranslateText("!!Elektronischer Teilekatalog") : name);
}

void TArvMainForm::LoadApplicationIcon()
{
    QString file = GetConfig().Read(keys::ProgramIcon);
    if (file.isEmpty())
        file = GetProgramDir() + "/Tellmar.ico";
    const QIcon icon = SafeFileExists(file) ? QIcon(ToDiskPath(file)) : QIcon();
    QApplication::setWindowIcon(icon.pixmap(32).isNull() ? GetNamedPicture(standardIcon) : icon);
}
