// TDestinations: the places of a PDF document that have a name.
#pragma once

#include <QByteArray>
#include <QHash>
#include <QString>

class TDestinations
{
public:
    void SetFile(const QString& fileName) { m_fileName = fileName; }
    void SetBytes(const QByteArray& bytes) { m_bytes = bytes; }

    int PageOf(const QString& name);  // -1 when there is no such name

private:
    void Read();

    QString m_fileName;
    QByteArray m_bytes;
    bool m_isRead = false;  // when the first name is looked up
    QHash<QString, int> m_pages;
};
