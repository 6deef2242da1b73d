#!/usr/bin/env python3
"""Prints clusters.inc from the Unicode character database, whose folder is the argument.

Each version of it lies in https://www.unicode.org/Public/VERSION/ucd/. Debian's package
unicode-data has one in /usr/share/unicode."""
import re
import sys

KINDS = ["control", "other", "sign", "linker", "joiner", "parter", "consonant", "prefix", "picture",
         "flag", "leading", "vowel", "trailing"]  # as in clusters.cpp

NAMES = {"CR": "control", "LF": "control", "Control": "control", "Extend": "sign",
         "SpacingMark": "sign", "ZWJ": "joiner", "Prepend": "prefix", "Regional_Indicator": "flag",
         "L": "leading", "V": "vowel", "T": "trailing", "Extended_Pictographic": "picture",
         "Consonant": "consonant", "Invisible_Stacker": "linker"}

# Of the signs that silence a consonant's vowel, those that also draw the next one to it. After
# others a joiner does that.
JOINING_VIRAMAS = [0x94D, 0x9CD, 0xACD, 0xB4D, 0xC4D, 0xCCD, 0xD4D]
PARTER = 0x200C

# What isn't seen belongs to the letter before it, though Unicode has some of it by itself.
UNSEEN = [0xAD, 0x61C, 0x200B, 0x200E, 0x200F, *range(0x202A, 0x202F), *range(0x2060, 0x2070),
          0xFEFF, *range(0xE0000, 0xE1000)]


def read(file):
    for line in open(f"{sys.argv[1]}/{file}", encoding="utf-8"):
        fields = [field.strip() for field in line.split("#")[0].split(";")]
        if len(fields) > 1:
            ends = [int(end, 16) for end in fields[0].split("..")]
            yield range(ends[0], ends[-1] + 1), fields


with open(f"{sys.argv[1]}/extracted/DerivedGeneralCategory.txt", encoding="utf-8") as first:
    version = re.search(r"-([\d.]+)\.txt", first.readline())[1]

kinds = {}
for block, fields in read("extracted/DerivedGeneralCategory.txt"):
    if fields[1] != "Cn":  # what is not in use yet goes with its neighbours, which saves room
        kinds.update(dict.fromkeys(block, "other"))
for file in ["emoji/emoji-data.txt", "auxiliary/GraphemeBreakProperty.txt",
             "IndicSyllabicCategory.txt"]:
    for block, fields in read(file):
        if fields[1] in NAMES:
            kinds.update(dict.fromkeys(block, NAMES[fields[1]]))
kinds.update(dict.fromkeys(UNSEEN, "sign"))
kinds.update(dict.fromkeys(JOINING_VIRAMAS, "linker"))
kinds[PARTER] = "parter"

print(f"// Made by makeclusters.py from https://www.unicode.org/Public/{version}/ucd/.")
print("// Where each kind of character begins. The last digit is the kind.")
last, line = None, ""
for character in sorted(kinds):
    if kinds[character] == last:
        continue
    last = kinds[character]
    entry = f"0x{character << 4 | KINDS.index(last):X},"
    if len(line) + len(entry) >= 100:
        print(line)
        line = ""
    line += (" " if line else "") + entry
print(line)
