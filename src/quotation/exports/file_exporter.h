// TFileExporter: the base of all exports into files.
#pragma once

#include <QString>
#include <QStringList>

enum class TExportType : quint8  // as the settings number them
{
    Html,
    Xml,  // not available
    Text
};

inline constexpr int exportTypeCount = 3;
QString GetExportTypeName(TExportType type);  // translated
bool IsExportTypeAvailable(TExportType type);

// The value with blanks in place of what parts values and lines in a file, and would shift those behind it.
QString WithoutBreaks(QString value, const QString& separator);

class TFileExporter
{
public:
    virtual ~TFileExporter() = default;

    QString FileName;
    QStringList Messages;  // why it failed, as "!!" texts

    virtual bool Export() = 0;
    virtual bool Open() = 0;
    virtual void Close() = 0;
    // One row at a time: its values, and then its end.
    virtual void AddValue(const QString&) {}
    virtual bool WriteLine() { return false; }
    void AddMessage(const QString& text);  // once
};
