// What a document says.
#pragma once

#include <QString>

// Reads PDF, HTML and plain text; other kinds give an empty text. A file that is missing or damaged is an
// NqException. Reading opens no window, but needs a QGuiApplication.
QString ReadDocumentText(const QString& fileName, const QString& password, const QString& language = {});
