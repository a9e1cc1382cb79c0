// Where the last prices of a catalogue are from. The database of a server tells it to all who share them; a
// local copy has a mark in its file.
#pragma once

#include <QDate>
#include <QMap>
#include <QSet>
#include <optional>

class TArvConfig;
class TArvDbs;

// Days from the one on which next year's list is sent, in autumn, until it is valid. One that is dated
// further ahead has a typing mistake.
inline constexpr int longestNotice = 126;
inline constexpr int usualNotice = 42;  // of lists during the year
int NoticeOf(const QDate& dateOfList);
// Further ahead than such a list is sent. A typing mistake would make all later lists older for months.
bool IsDatedTooFarAhead(const QDate& dateOfList);

struct TPriceOrigin
{
    QString update = "LOADED";  // by a user himself; else the update's number, none for the catalogue's own
    QDate date = {};            // of the update
    bool keepsNewer = false;    // newer prices stay beside them
    bool wasTaken = true;       // else there are newer ones for all its parts
    // Nearly all of them keep prices that were loaded by hand, so it doesn't count as installed.
    bool isBehindLoaded = false;
    // Of loaded prices: they take the place of those that updates have brought for the same countries.
    bool replacesUpdates = true;

    bool IsLoadedByHand() const { return update == TPriceOrigin().update; }
};

// Whether the database can tell it to others: older data have no table for it.
bool CanTellOfLastPrices(TArvDbs& catalogue);

// Whether the prices in effect are now those of this origin. Else they are still those of a newer update.
bool IsInEffect(TArvDbs& catalogue, const TPriceOrigin& origin);

// Older programs have stamped the rows of an update with the time of the import. Gives them the update's
// date. That is only known until the next prices come, so every import begins with it.
void CorrectPriceStamps(TArvDbs& catalogue);

// Which prices the user sees: he may choose other ones, or load a list, also in another window.
QStringList GetShownPrices(const TArvConfig& catalogue);

// The time stamp that tells how new its prices are
QString StampOf(TArvDbs& catalogue, const TPriceOrigin& origin);

// Call it when prices were stored. Others also learn the currencies that the countries among them have now.
// Given the time of the installation that has got the prices, it notes nothing once another site has replaced
// that.
void NoteLastPrices(TArvDbs& catalogue, const TPriceOrigin& origin,
                    const QMap<QString, QStringList>& currencies = {},
                    const std::optional<QString>& installation = {});
void NoteOwnPrices(TArvDbs& catalogue, const QString& update);  // the mark of a local copy alone

// The user has loaded a list himself, whose rows have their stamps from this one on. Where it has brought the
// same prices again, the rows had these.
void NoteLoadedRows(TArvDbs& catalogue, const QString& firstStamp, const QStringList& repeated = {});
void NoteRepeatedPrices(TArvDbs& catalogue, const QStringList& stamps);  // the same by an update
// How many prices nobody has changed since he has loaded them, or anybody who shares the prices; none when
// nobody can tell.
std::optional<int> CountOwnLoadedPrices(TArvDbs& catalogue);
std::optional<int> CountLoadedPrices(TArvDbs& catalogue);
std::optional<int> CountLoadedRows(TArvDbs& catalogue);  // without those that have been brought again since

// TPriceSources: tells by the stamp of a price who has brought it.
enum class TPriceSource
{
    Catalogue,
    Update,
    User  // who has loaded it by hand
};
class TPriceSources
{
public:
    explicit TPriceSources(TArvDbs& catalogue);
    TPriceSource Of(const QString& stamp) const;
    // Whether the price is newer than an update of that day: the user has loaded it since, or another update
    // has brought it that is dated later. The catalogue's own are older than any update, whatever their day.
    bool IsNewerThan(const QDate& update, const QString& stamp) const;

private:
    bool IsOfDatedUpdate(const QString& stamp) const;

    QMap<QString, QString> m_loads;
    bool m_areLoadsKnown;
    QString m_ofCatalogueList;  // of its prices that a user has loaded again
    QString m_lastOfCatalogue;
};

// Those of prices that somebody has loaded for all who share them
QSet<QString> FindStampsOfCommonLoads(TArvDbs& catalogue, const QSet<QString>& stamps);

int NumberOfPrices(const QString& update);       // as marks have it; never 0
int ReadNumberOfLastPrices(TArvDbs& catalogue);  // 0 when the prices are those of the catalogue
bool WerePricesLoaded(TArvDbs& catalogue);       // the last ones, by a user himself
// These have taken the place of the updates, for all who share them.
bool AreUpdatesReplacedByHand(TArvDbs& catalogue);
// The last update before that; empty when nobody can tell.
QString ReadUpdateBelowLoaded(TArvDbs& catalogue);

// The updates that were installed for all who share the prices, with their dates if they have any
QMap<QString, QDate> ReadCommonPriceUpdates(TArvDbs& catalogue);

QDate DateOfPricesInEffect(TArvDbs& catalogue);  // of the last price update; none when nobody can tell

// The day from which the last ones count that were loaded. Updates may have replaced some since, or all.
QDate DateOfLoadedPrices(TArvDbs& catalogue);
// Those that it has brought are in effect, and no newer ones.
bool HasOnlyCataloguePrices(TArvDbs& catalogue);
// So it is again: the user has had an update that was newer than the price with this stamp.
bool IsFromBeforeUpdate(TArvDbs& catalogue, const QString& stamp);

// NqException: by now, these updates aren't what the user has decided on.
[[noreturn]] void RefuseUpdatesAfterOthers();
