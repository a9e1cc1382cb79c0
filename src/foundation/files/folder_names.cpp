#include "foundation/files/folder_names.h"

#include "foundation/text/text.h"

#include <QDateTime>
#include <QDeadlineTimer>
#include <QFileInfo>
#include <QMultiHash>
#include <dirent.h>
#include <map>
#include <mutex>
#include <sys/inotify.h>
#include <unistd.h>

namespace {

constexpr size_t mostFolders = 64;
// Changes by another machine to a shared folder show only in the folder's time, and late: some file systems
// count in steps of two seconds.
constexpr qint64 settlingMilliseconds = 3000;

// The names that one folder held when it was read, and those that came since. Some may be gone by now.
class TFolderNames
{
public:
    explicit TFolderNames(const QString& folder)
    {
        const QDateTime changed = QFileInfo(folder).lastModified();
        if (std::abs(changed.msecsTo(QDateTime::currentDateTime())) > settlingMilliseconds)
            m_changed = changed;
        if (DIR* entries = opendir(QFile::encodeName(folder).constData())) {
            while (const dirent* entry = readdir(entries))
                Add(entry->d_name);
            closedir(entries);
        }
        m_youth.setRemainingTime(settlingMilliseconds);
    }

    bool IsYoung() const { return !m_youth.hasExpired(); }
    bool IsCurrent(const QString& folder) const
    {
        return IsYoung() || QFileInfo(folder).lastModified() == m_changed;
    }

    void Add(const char* entry)
    {
        const QString spelling = QFile::decodeName(entry);
        const QString key = SpellingKey(spelling);
        if (!m_spellings.contains(key, spelling))
            m_spellings.insert(key, spelling);
    }

    QStringList Spellings(const QString& name) const { return m_spellings.values(SpellingKey(name)); }

private:
    QMultiHash<QString, QString> m_spellings;  // by their keys
    QDateTime m_changed;                       // none when it was too fresh to rely on
    QDeadlineTimer m_youth;
};

// The system reports each new name before the call that made it returns. So a folder that is being filled
// need not be read again, and no file of this machine is overlooked.
class TWatchedFolders
{
public:
    QStringList Spellings(const QString& folder, const QString& name)
    {
        const std::scoped_lock lock(m_mutex);
        if (m_process != getpid())
            Start();
        TakeReports();
        const int watch = inotify_add_watch(m_reports, QFile::encodeName(folder).constData(),
                                            IN_CREATE | IN_MOVED_TO | IN_ONLYDIR);
        if (watch < 0)
            return TFolderNames(folder).Spellings(name);
        auto known = m_folders.find(watch);
        if (known == m_folders.end() && m_folders.size() >= mostFolders)
            Forget(m_folders.begin()->first);  // watches are numbered in their order
        if (known == m_folders.end() || !known->second.IsCurrent(folder))
            known = m_folders.insert_or_assign(watch, TFolderNames(folder)).first;
        return known->second.Spellings(name);
    }

private:
    // Starts anew in a forked process too, which would take the reports away from its parent.
    void Start()
    {
        if (m_reports >= 0)
            close(m_reports);
        m_folders.clear();
        m_reports = inotify_init1(IN_NONBLOCK | IN_CLOEXEC);
        m_process = getpid();
    }

    void TakeReports()
    {
        alignas(inotify_event) char buffer[4096];
        for (ssize_t size = 0; (size = read(m_reports, buffer, sizeof buffer)) > 0;) {
            for (const char* next = buffer; next < buffer + size;) {
                const auto& report = *reinterpret_cast<const inotify_event*>(next);
                Take(report);
                next += sizeof report + report.len;
            }
        }
    }

    void Take(const inotify_event& report)
    {
        while ((report.mask & IN_Q_OVERFLOW) && !m_folders.empty())
            Forget(m_folders.begin()->first);
        const auto known = m_folders.find(report.wd);
        if (known == m_folders.end())
            return;
        if (report.len > 0 && known->second.IsYoung())
            known->second.Add(report.name);
        else
            Forget(report.wd);
    }

    void Forget(int watch)
    {
        inotify_rm_watch(m_reports, watch);
        m_folders.erase(watch);
    }

    std::mutex m_mutex;
    pid_t m_process = 0;
    int m_reports = -1;
    std::map<int, TFolderNames> m_folders;  // by their watch, which is the same for every path to a folder
};

}  // namespace

QString SpellingKey(const QString& name)
{
    return WideUpperCase(name.normalized(QString::NormalizationForm_C));
}

QString SpellingOnDisk(const QString& folder, const QString& name)
{
    static auto* const folders = new TWatchedFolders;  // stays for those who write files as the program ends
    QStringList spellings = folders->Spellings(folder.isEmpty() ? QString(".") : folder, name);
    spellings.sort();
    for (const QString& spelling : spellings)
        if (const QFileInfo entry(folder + spelling); entry.exists() || entry.isSymLink())
            return spelling;
    return name;
}
