// By these it is known whether what was made for a catalogue, such as its updates, still belongs to the one
// that is there. Both are empty when nobody can tell, as for a catalogue that was copied by hand.
#pragma once

#include "database/catalogue_database.h"

#include <QDateTime>

// How new an edition is, by what a copy of its disc keeps: the last change of its rows, as
// drivers/catalogue_file.h reads it, and the version that its maker has given it, such as "1/2027".
QString GetAgeOfEdition(const QString& lastChange, const QString& version);

// Whoever has put a catalogue into its place notes that in its projects, with one time in all of them.
void NoteInstallation(TArvConfig& project, const QString& dataFolder, const QDateTime& time,
                      const QString& age = {});
// An installation leaves this file in the data folder from before it replaces the catalogue's file until the
// projects are noted. If it ends half-way, they still tell of the catalogue before it.
QString GetUnfinishedInstallationFile(const QString& dataFolder);
// An update leaves this file beside the projects from before it replaces the first document or program until
// one has brought all. Else those of two editions may lie there.
QString GetUnfinishedUpdateFile(const QString& projectFolder);
QByteArray MarkOfThisProcess();                      // which that file holds
bool IsUpdateRunning(const QString& projectFolder);  // on this machine

// A disc, or its copy on a stick or a share, is started without an installation. The next edition is copied
// over it, or somebody else gets it: what the user writes stays with his settings.
bool IsMedium(const TArvConfig& project);

QString GetCatalogueEdition(const TArvConfig& project);
QString GetInstallationTime(const TArvConfig& project);
QDateTime GetDateOfInstallation(const TArvConfig& project);  // the same

// Copies of one disc may have other dates, so editions are never compared as texts.
bool IsSameEdition(const QString& a, const QString& b);
bool IsNewerEdition(const QString& a, const QString& b);
bool HoldsEdition(const QString& dataFolder, const QString& edition);
QString GetEditionIn(const QString& dataFolder, const QString& age);  // without reading the whole file
// Whether that one, which lies in the folder, is older than the other
bool HoldsEarlierEdition(const QString& dataFolder, const QString& editionThere, const QString& edition);
QDate GetDateOfData(const QString& edition);  // to show; a copied disc without stamps has that of the copy
QDate GetDateOfLastChange(const QString& edition);  // the same, but also of texts and prices
// To compare with a catalogue in an archive, which tells no more than the date of its file. A copied disc may
// have files of today, so the last change counts where it is earlier.
QDate GetDateAsPacked(const QString& edition);
QString GetVersionOfEdition(const QString& edition);  // "1/2027"; empty when it has none of this form

// Several installations may read one database on a server, where each of them may put a new edition. So the
// tables take along whose they are, and there the open database tells it.
void NoteInstallation(TArvDbs& catalogue);  // as its project has it
QString GetCatalogueEdition(TArvDbs& catalogue);
QString GetInstallationTime(TArvDbs& catalogue);
QDateTime GetDateOfInstallation(TArvDbs& catalogue);
QDate GetDateOfEdition(TArvDbs& catalogue);  // when its data were made
// A catalogue that was copied by hand is known by the date of its file. Call this before a note about prices
// changes that date.
void KeepMarkOfFile(TArvDbs& catalogue);

// What a server holds before the catalogue of the project goes there
QString ReadOtherCatalogue(TArvDbs& server);  // its identifier; empty for the same one, and when nobody knows
bool HoldsThisEdition(TArvDbs& server);       // or with newer prices, also when it has been damaged since
bool HoldsNewerEdition(TArvDbs& server);
