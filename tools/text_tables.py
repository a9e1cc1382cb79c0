"""The tables of texts in locales/: a file for each folder of src/, a row for each text.

The columns have tabs between them: the key (what follows "!!" in the code), the program that shows the text
(viewer, installer or both), and the German, English, US English and French text. An empty German cell means
"as the key", an empty US English cell "as English". "\\n", "\\r", "\\t" and "\\\\" stand for line feed, carriage
return, tab and backslash. A key stands in one table only.
"""
import re
import sys
from dataclasses import dataclass

HEADER = "key\tprogram\tGerman\tEnglish\tUS English\tFrench"
ESCAPES = {"n": "\n", "r": "\r", "t": "\t", "\\": "\\"}


@dataclass
class Text:
    place: str  # file:line
    key: str
    program: str
    translations: dict  # by language: de, en, us, fr


def read_table(path):
    lines = path.read_text(encoding="utf-8").rstrip("\n").split("\n")
    if lines[0] != HEADER:
        sys.exit(f"{path}:1: the first line must be: {HEADER}")
    return [read_row(f"{path}:{number}", line) for number, line in enumerate(lines[1:], 2)]


def read_row(place, line):
    cells = line.split("\t")
    if len(cells) != 6 or not cells[0] or cells[1] not in ("viewer", "installer", "both"):
        sys.exit(f"{place}: not a key, a program and four texts: {line}")
    try:
        key, program, de, en, us, fr = (re.sub(r"\\(.?)", lambda match: ESCAPES[match[1]], cell) for cell in cells)
    except KeyError as letter:
        sys.exit(f"{place}: unknown escape \\{letter.args[0]}")
    return Text(place, key, program, {"de": de or key, "en": en, "us": us or en, "fr": fr})
