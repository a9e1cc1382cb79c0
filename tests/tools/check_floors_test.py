"""tools/check-floors names what goes up or sideways, and nothing else."""
import subprocess
import sys
import tempfile
from pathlib import Path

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

with tempfile.TemporaryDirectory() as folder:
    for name, text in FILES.items():
        path = Path(folder, name)
        path.parent.mkdir(parents=True, exist_ok=True)
        path.write_text(text, encoding="utf-8")
    tool = Path(__file__).resolve().parents[2] / "tools/check-floors"
    run = subprocess.run([sys.executable, tool, folder], capture_output=True, text=True)

if run.returncode != 1 or run.stdout.splitlines() != EXPECTED:
    sys.exit(f"check-floors ended with {run.returncode} and said:\n{run.stdout}{run.stderr}")
