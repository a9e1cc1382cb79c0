"""The floors of the libraries: the table in docs/architecture.md."""
import re


def read_floors(root):
    """The floor of each folder of src/."""
    floors = {}
    for line in (root / "docs/architecture.md").read_text(encoding="utf-8").splitlines():
        row = re.match(r"\| (\d+) \| ((?:`\w+`(?:, )?)+) \|", line)
        if row:
            for folder in re.findall(r"`(\w+)`", row[2]):
                floors[folder] = int(row[1])
    return floors
