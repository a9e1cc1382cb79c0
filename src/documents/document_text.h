// What a document says, for the full-text index.
#pragma once

#include <QString>

// Of PDF, HTML and text; empty for other kinds. A file that is missing or damaged is an NqException. It opens
// no window, but needs a QGuiApplication.
QString ReadDocumentText(const QString& fileName, const QString& password);
