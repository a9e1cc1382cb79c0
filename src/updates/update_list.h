// TArvUpdates: the list of the updates that a source offers, its file "update.txt".
#pragma once

#include <QDateTime>
#include <QLocale>
#include <QStringList>
#include <vector>

inline const QString updateListFile = "update.txt";
inline const QStringList updateColumnTitles = {"!!UpdNr",        "!!CD-Kenn",  "!!Datum",
                                               "!!Beschreibung", "!!Zipdatei", "!!verfügbar"};

enum class TUpdateKind : quint8
{
    Data,
    Prices,
    Knowledge,  // plug-ins synchronise it
    Unknown     // for newer programs
};

struct TArvUpdateItem
{
    QString Number;
    QString CdId;  // the catalogue that it belongs to
    QString ZipName = {};
    QDateTime Date = {};
    QString Description = {};
    bool Available = false;
    TUpdateKind Kind = TUpdateKind::Data;

    QString GetZipName() const;  // data updates have a name without being given one
};

class TArvUpdates
{
public:
    QString Folder;  // in which the list lies
    std::vector<TArvUpdateItem> Items;

    static QStringList FillColumnTitles(const QString& language = {});

    void LoadFromFile(const QLocale& locale = QLocale());  // no file: no updates
    int Count() const { return int(Items.size()); }
    const TArvUpdateItem& GetItem(int index) const { return Items.at(size_t(index)); }
    int IndexOfNumber(const QString& number) const;  // -1 when there is none
    bool HasKind(TUpdateKind kind) const;
    bool HasFiles() const { return HasKind(TUpdateKind::Data) || HasKind(TUpdateKind::Prices); }
};
