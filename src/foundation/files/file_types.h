// Kinds of files, told by their extension: with or without the dot, in any letter case.
#pragma once

#include <QString>
#include <initializer_list>

// The table's entries are in upper case, without dot.
bool IsExtensionInList(const QString& extension, std::initializer_list<QStringView> table);

bool IsMovieExtension(const QString& extension);
bool IsAudioExtension(const QString& extension);
bool IsMediaExtension(const QString& extension);  // audio or movie
bool IsExecutableExtension(const QString& extension);
bool IsImageExtension(const QString& extension);
bool IsSvgExtension(const QString& extension);
bool IsXvlExtension(const QString& extension);
bool IsJtExtension(const QString& extension);
bool IsGearExtension(const QString& extension);   // SVG, XVL or JT
bool IsExcelExtension(const QString& extension);  // workbooks that Orvane reads itself

bool CanShowDocumentEmbedded(const QString& fileName);  // in Orvane's own viewers
// True for a drawing that loads in the background, so that its page has to be locked meanwhile. None does.
constexpr bool IsSvgFileName(const QString&) { return false; }
