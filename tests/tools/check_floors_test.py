"""tools/check-floors names what goes up or sideways, and nothing else."""
from small_tree import expect_problems

FILES = {
    "docs/architecture.md": "| floor | folder |\n|---|---|\n| 1 | `ground` | x |\n| 2 | `left`, `right` | x |\n",
    "src/ground/a.h": "#pragma once\n",
    "src/ground/up.cpp": '#include "ground/a.h"\n#include "left/b.h"\n',
    "src/left/b.h": '#include "ground/a.h"\n#include <vector>\n',
    "src/right/sideways.cpp": '  #  include "left/b.h"\n',
    "src/attic/c.cpp": "",
}
EXPECTED = [
    "src/attic/c.cpp: the folder attic has no floor in docs/architecture.md",
    "src/ground/up.cpp:2: ground (floor 1) includes up from left (floor 2)",
    "src/right/sideways.cpp:1: right (floor 2) includes sideways from left (floor 2)",
]

expect_problems("check-floors", FILES, EXPECTED)
