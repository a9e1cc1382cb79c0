// Where assemblies, materials, drawings and chapters are used, and what can be reached from above. All of
// these end in a catalogue with cycles.
#pragma once

#include "database/drawing_key.h"
#include "database/hierarchies.h"
#include "foundation/containers/string_table.h"
#include "sql/record.h"

#include <QSet>

class TArvDbs;
class TBlackWhiteCache2Strings;

// A node for every way up. The tree ends with the first node of the stop assembly.
void BuildAssemblyHierarchy(TArvDbs& dbs, TBaugruppenHierarchie& root, const TAssemblyKey& assembly,
                            bool markFiltered, const TAssemblyKey& stopAssembly = {});
// The children of a chapter are the rows that open its node.
void BuildChapterHierarchy(TArvDbs& dbs, TKapitelHierarchie& root, const TChapterId& chapter,
                           bool markFiltered);

// The assembly is the target or lies below it. A cache serves one target and one state of the filter.
bool IsAssemblyReachable(TArvDbs& dbs, const TAssemblyKey& target, const TAssemblyKey& assembly,
                         TBlackWhiteCache2Strings& cache, bool useFilter);
// As the tree has it: the filter also looks at the materials on the way. No top: below any that nothing
// holds.
bool IsAssemblyShown(TArvDbs& dbs, const std::optional<TAssemblyKey>& top, const TAssemblyKey& assembly,
                     TBlackWhiteCache2Strings& cache);
// What that reads of their first ways up, for many assemblies in few questions; see ReadAhead.
void ReadWaysUpAhead(TArvDbs& dbs, const std::optional<TAssemblyKey>& top, QSet<TAssemblyKey> assemblies,
                     const TBlackWhiteCache2Strings& cache);
// Keeps the first position of each assembly that the display filter leaves a way to, and all of the root.
bool HasReachableRow(TArvDbs& dbs, TArvRecords& positions);

// What to show instead of one that the display filter cuts off; else that one itself. For an assembly it is
// the nearest one above that can be reached, for a chapter the next one on the way there.
TAssemblyKey FindNearestAssembly(TArvDbs& dbs, const TAssemblyKey& assembly);
TChapterId FindNearestChapter(TArvDbs& dbs, const TChapterId& chapter);

// A row for each use: K_VARI, K_VER, K_LFDNR, K_MENGE, K_MENGEART; of a drawing, the first two only. Those in
// the excluded assembly stay empty.
TCustom2DStringArray ListParentAssemblies(TArvDbs& dbs, const TAssemblyKey& assembly, bool useFilter,
                                          const TAssemblyKey& excluded = {}, TArvRecord* header = nullptr);
TCustom2DStringArray ListMaterialUsage(TArvDbs& dbs, const TMaterialKey& material, bool useFilter,
                                       const TAssemblyKey& excluded = {});
TCustom2DStringArray ListDrawingAssemblies(TArvDbs& dbs, const TDrawingKey& drawing, bool useFilter,
                                           const TAssemblyKey& excluded = {});
