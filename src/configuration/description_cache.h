// TDescriptionCache: descriptions that are costly to build, kept for a minute and shared by those who read
// them.
#pragma once

#include <QDeadlineTimer>
#include <QHash>
#include <QString>
#include <chrono>
#include <memory>

// There is one for each configuration variant. All of them end together: with a change of the data version,
// some time after the first was built, since others may have changed the configuration, and with Clear. Who
// still holds an old one keeps it.
template <typename TDescription>
class TDescriptionCache
{
public:
    explicit TDescriptionCache(std::chrono::milliseconds lifetime = std::chrono::seconds(59))
        : m_lifetime(lifetime)
    {}

    // Calls build, which returns a description, when there is none.
    template <typename TBuild>
    std::shared_ptr<const TDescription> Get(const QString& variant, int dataVersion, TBuild build)
    {
        if (dataVersion != m_dataVersion || m_end.hasExpired())
            Clear();
        if (const auto found = m_descriptions.value(variant))
            return found;
        auto description = std::make_shared<const TDescription>(build());
        if (m_descriptions.isEmpty()) {
            m_end.setRemainingTime(m_lifetime);
            m_dataVersion = dataVersion;
        }
        return m_descriptions[variant] = description;
    }

    void Clear() { m_descriptions.clear(); }

private:
    std::chrono::milliseconds m_lifetime;
    QDeadlineTimer m_end;
    int m_dataVersion = 0;
    QHash<QString, std::shared_ptr<const TDescription>> m_descriptions;
};
