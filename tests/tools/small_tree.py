"""What a tool says about a small tree of files."""
import subprocess
import sys
import tempfile
from pathlib import Path


def expect_problems(tool, files, expected):
    with tempfile.TemporaryDirectory() as folder:
        for name, text in files.items():
            path = Path(folder, name)
            path.parent.mkdir(parents=True, exist_ok=True)
            path.write_text(text, encoding="utf-8")
        tool = Path(__file__).resolve().parents[2] / "tools" / tool
        run = subprocess.run([sys.executable, tool, folder], capture_output=True, text=True)
    if run.returncode != 1 or run.stdout.splitlines() != expected:
        sys.exit(f"{tool.name} ended with {run.returncode} and said:\n{run.stdout}{run.stderr}")
