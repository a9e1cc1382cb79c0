/*
 * Measures the machine's memory and lists what an object offers to scripts. The address space is
 * measured by trial, with CanReserve as the test of a binary search. The members come from Qt's
 * meta-object, and HasDispatchFunction searches the same list, so both agree on what can be
 * called.
 */
#include "foundation/system/system_checks.h"

#include <QMetaMethod>
#include <algorithm>
#include <sys/mman.h>
#include <unistd.h>

namespace {

bool CanReserve(int megabytes)
{
    const size_t size = (size_t(megabytes) + 64) << 20;  // with room for what else is loaded
    // PROT_NONE and MAP_NORESERVE claim addresses only, no memory, and the block is given back at
    // once.
    void* const block = mmap(nullptr, size, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
    return block != MAP_FAILED && munmap(block, size) == 0;
}

bool IsFunction(const QMetaMethod& method)
{
    const bool isCallable =
        method.methodType() == QMetaMethod::Slot || method.methodType() == QMetaMethod::Method;
    const bool isDeclared = !(method.attributes() & QMetaMethod::Cloned);  // not a shorter form with defaults
    return isCallable && isDeclared && method.access() == QMetaMethod::Public;
}

}  // namespace

qint64 GetTotalPhysicalMemory() { return qint64(sysconf(_SC_PHYS_PAGES)) * sysconf(_SC_PAGESIZE); }

// Narrows the gap between a size that fits and one taken as too large. For 4 the bounds start at 0
// and 5; if 2, 3 and 4 fit, they end at 4 and 5, and the result is 4. Zero or less gives 0.
int GetMaxReservableMegabytes(int megabytes)
{
    int possible = 0;
    int tooMany = std::min(megabytes, 4031) + 1;
    while (tooMany - possible > 1) {
        const int middle = (possible + tooMany) / 2;
        (CanReserve(middle) ? possible : tooMany) = middle;
    }
    return possible;
}

QStringList ListDispatchMembers(const QObject* object, bool functions, bool withIdentifiers)
{
    QStringList members;
    const auto add = [&](int identifier, const QString& name) {
        members += withIdentifiers ? QString::number(identifier) + u' ' + name : name;
    };
    // Without an object the type is QObject itself, so both loops find nothing.
    const QMetaObject* const type = object ? object->metaObject() : &QObject::staticMetaObject;
    if (functions) {
        for (int i = QObject::staticMetaObject.methodCount(); i < type->methodCount(); ++i)
            if (IsFunction(type->method(i)))
                add(i, QString::fromLatin1(type->method(i).name()));
    } else {
        for (int i = QObject::staticMetaObject.propertyCount(); i < type->propertyCount(); ++i)
            add(i, QString::fromLatin1(type->property(i).name()));
    }
    return members;
}

bool HasDispatchFunction(const QObject* object, const QString& name)
{
    return ListDispatchMembers(object, true).contains(name);
}
