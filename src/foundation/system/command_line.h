// The program's arguments: switches ("-NAME…" or "/NAME…"), and the block that one start hands to another.
#pragma once

#include <QByteArray>
#include <QCoreApplication>
#include <QStringList>

// A switch matches every argument that begins with its name, without regard to case; its value is the rest of
// the first such argument. "LINK:" finds "abc" in "/link:abc".
bool HasCommandLineSwitch(const QString& name);
QString CommandLineSwitchValue(const QString& name);
QString SwitchValueFromList(const QString& name, const QStringList& arguments);  // the first is the program
bool HasSwitchInList(const QString& name, const QStringList& arguments);

QByteArray BuildParamBlock(const QStringList& arguments = QCoreApplication::arguments());
QString ParamBlockToText(const QByteArray& block);  // each argument followed by a tab
