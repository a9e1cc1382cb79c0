#include "foundation/system/helper_programs.h"

#include "foundation/files/paths.h"

// Tests and benchmarks do not lie beside the programs. An installed program never looks where it was built:
// on its machine that folder may be anybody's.
QString FindHelperProgram(const QString& name)
{
    const bool isAtHome = IsInside(ORVANE_BUILD_DIR, GetProgramDir());
    return (isAtHome ? QString(ORVANE_PROGRAM_DIR) : GetProgramDir()) + u'/' + name;
}
