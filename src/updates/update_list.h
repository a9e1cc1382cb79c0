// TArvUpdates: the list of the updates that a source offers, its file "update.txt".
#pragma once

#include <QDateTime>
#include <QLocale>
#include <QStringList>
#include <functional>
#include <vector>

inline const QString updateListFile = "update.txt";
inline const QStringList updateColumnTitles = {"!!UpdNr",        "!!CD-Kenn",  "!!Datum",
                                               "!!Beschreibung", "!!Zipdatei", "!!verfügbar"};

enum class TUpdateKind : quint8
{
    Data,
    Prices,
    Knowledge,  // a synchronisation that plug-ins do
    Unknown     // only newer programs know it
};

struct TArvUpdateItem
{
    QString Number;
    QString CdId;  // the catalogue that it belongs to
    QString ZipName = {};
    QDateTime Date = {};  // that of the reading when the list names none
    bool hasDate = true;
    QString Description = {};
    bool Available = false;
    TUpdateKind Kind = TUpdateKind::Data;
    QDate dateOfCorrected = {};  // of the price list that this one corrects, when that is dated later
    bool comesAgain = false;     // behind an older one that the user has chosen

    // Data and price lists have numbers of their own.
    bool operator==(const TArvUpdateItem& other) const
    {
        return Kind == other.Kind && Number == other.Number;
    }
    // To compare with others. A correction is no older than the price list that it corrects.
    QDate KnownDate() const
    {
        return dateOfCorrected.isValid() ? dateOfCorrected : hasDate ? Date.date() : QDate();
    }
    QString GetZipName() const;  // for a data update without a name: "update_12.zip"
};

// "9" before "10"; by their numbers alone, updates are in this order.
bool IsLowerNumber(const QString& number, const QString& other);

class TArvUpdates
{
public:
    QString Folder;  // that holds "update.txt"
    std::vector<TArvUpdateItem> Items;

    static QStringList FillColumnTitles(const QString& language = {});

    void LoadFromFile(const QLocale& locale = QLocale());  // no file: no updates
    // By the last price list that is installed
    void CorrectYears(const TArvUpdateItem& last,
                      const std::function<bool(const TArvUpdateItem& list)>& hasUsedNumber);
    int Count() const { return int(Items.size()); }
    const TArvUpdateItem& GetItem(int index) const { return Items.at(size_t(index)); }
    int IndexOfNumber(const QString& number, TUpdateKind kind) const;  // -1 when there is none
    QStringList FindRepeatedNumbers() const;  // of updates of one day: only one of each can be installed
    bool HasKind(TUpdateKind kind) const;
    bool HasFiles() const { return HasKind(TUpdateKind::Data) || HasKind(TUpdateKind::Prices); }

private:
    void FindCorrections();
};
