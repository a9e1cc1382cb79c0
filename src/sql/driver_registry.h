// The database engines, by the name of their type. Each library of engines has one function that registers
// them, and the program calls it.
#pragma once

#include "sql/driver.h"

struct TDriverType
{
    QString name;                // as the setting "DATABASE\TYP" has it
    QString caption;             // a "!!" text
    QString captionSuffix = {};  // follows it in every language
    QString unavailableText;     // what to tell when a program that the engine needs is missing
    bool isLocal = false;        // made of files, without a server
    std::function<bool()> isClientAvailable;
    std::function<std::unique_ptr<TArvDbsDataBase>(TArvConfig& config)> create;

    QString GetCaption() const;  // translated
};

void RegisterDriver(const TDriverType& type);         // replaces one of its name
const std::vector<TDriverType>& RegisteredDrivers();  // in the order in which they came
const TDriverType* FindDriver(const QString& typeName);
