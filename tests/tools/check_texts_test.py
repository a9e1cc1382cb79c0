"""tools/check-texts names each text without a row and each row that lacks something, and nothing else."""
from small_tree import expect_problems

HEADER = "key\tprogram\tGerman\tEnglish\tUS English\tFrench\n"
FILES = {
    "docs/architecture.md": "| 1 | `ground` | x |\n| 2 | `left`, `right` | x |\n",
    "src/ground/a.cpp": '''// "!!Kommentar"
f('"', '\\'','"', "!!" + name, R"(")", "kein Schlüssel", "!!Zwei "
  "Teile\\n");  // "
f("!!Links");
f("!!Nirgends");
''',
    "src/left/b.h": 'f("!!Links", "!!Rechts", "!!Zwei Teile\\n")',
    "locales/ground.tsv": HEADER + "Zwei Teile\\n\tboth\t\tTwo parts\\n\t\tDeux parties\\n\n",
    "locales/left.tsv": HEADER + "Links\tviewer\t\tLeft\t\tGauche\n"
                                 "%d von %s\tviewer\t\t%s of %d\t%d of %s\t%d de %s\n"
                                 "&Datei: \tviewer\t\t&File: \t\t&Fichier & plus:\n"
                                 "A|*.a\tviewer\tA\tA|*.a\t\t\n",
    "locales/right.tsv": HEADER + "Rechts\tviewer\t\tRight\t\tDroite\nA|*.a\tviewer\t\tA|*.a\t\tA|*.a\n",
}
EXPECTED = [
    "locales/left.tsv:3: other place-holders in en: '%d von %s'",
    "locales/left.tsv:4: other blanks at the end in fr: '&Datei: '",
    "locales/left.tsv:4: more than one & in fr: '&Datei: '",
    "locales/left.tsv:5: other number of | in de: 'A|*.a'",
    "locales/left.tsv:5: no text in fr: 'A|*.a'",
    "locales/right.tsv:3: stands in locales/left.tsv:5 too: 'A|*.a'",
    "src/ground/a.cpp:4: no row in locales/ground.tsv or below, only in locales/left.tsv:2: 'Links'",
    "src/ground/a.cpp:5: no row in locales/ground.tsv or below: 'Nirgends'",
    "src/left/b.h:1: no row in locales/left.tsv or below, only in locales/right.tsv:2: 'Rechts'",
]

expect_problems("check-texts", FILES, EXPECTED)
