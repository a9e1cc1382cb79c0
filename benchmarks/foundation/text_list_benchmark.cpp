// Splitting a text beside what Qt does alone.
#include "foundation/containers/string_lists.h"
#include "measure.h"

int main()
{
    const QString text = QString("Schraube M8 x 40;0012345;").repeated(50'000);
    qsizetype count = 0;
    Compare(
        "SplitString, 100,000 parts", [&] { count += SplitString(text, ";").size(); },
        [&] { count += text.split(u';').size(); });
    return count > 0 ? 0 : 1;
}
