// Where the links of a PDF document lead. TDestinations: the places that have a name.
#pragma once

#include "imaging/pdf_messages.h"

#include <QByteArray>
#include <QHash>
#include <QString>
#include <map>
#include <qpdf/QPDFObjectHandle.hh>

using TPageNumbers = std::map<QPDFObjGen, int>;

TPageNumbers NumbersOf(const std::vector<QPDFObjectHandle>& pages);
TPdfTarget TargetOf(QPDFObjectHandle place, const TPageNumbers& numbers);  // "[page /XYZ left top zoom]"

class TDestinations
{
public:
    void SetFile(const QString& fileName) { m_fileName = fileName; }
    void SetBytes(const QByteArray& bytes) { m_bytes = bytes; }

    TPdfTarget Find(const QString& name);

private:
    void Read();

    QString m_fileName;
    QByteArray m_bytes;
    bool m_isRead = false;  // when the first name is looked up
    QHash<QString, TPdfTarget> m_targets;
};
