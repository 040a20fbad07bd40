"""Checks that compilers don't make: includes that point to a higher layer, and habits that this code avoids."""
import csv
import pathlib
import re
import subprocess
import sys

SHARED = ("src/platform/data/", "src/game/data/")  # what game and backend share knows only core
LAYERS = ["core", "engine", "platform", "game", "ui", "tools", "app"]


def sources(*folders):
    listing = subprocess.run(["git", "ls-files", "-co", "--exclude-standard", *folders], stdout=subprocess.PIPE, text=True)
    names = [name for name in listing.stdout.splitlines() if name.endswith((".h", ".cpp")) and pathlib.Path(name).exists()]
    if listing.returncode != 0 or not names:
        sys.exit("git can't list the sources, so nothing was checked")
    for name in names:
        yield name, pathlib.Path(name).read_text("utf-8").splitlines()


def may_include(name, included):
    layer, other = name.split("/")[1], included.split("/")[0]
    if other not in LAYERS and other != "backend":
        return True
    if layer == "backend" or name.startswith(SHARED):
        return other == "core" or ("src/" + included).startswith(SHARED) or (layer == other == "backend")
    return other != "backend" and LAYERS.index(other) <= LAYERS.index(layer)


def check_layers():
    for name, lines in sources("src"):
        for number, line in enumerate(lines, 1):
            include = re.match(r'#include "([^"]+)"', line)
            if include and not may_include(name, include[1]):
                yield f"{name}:{number}: {name.split('/')[1]} can't include {include[1]}"


HABITS = [
    (r"\bstd::(format|cout|ostringstream|stringstream)\b", ("src/",), "texts come from Format and the log"),
    (r"\bstd::sort\b", ("src/platform", "src/game", "src/ui", "src/tools"), "Sort is safe with comparers that contradict themselves"),
    (r"\b(rand|srand)\(|std::mt19937|std::random_device", ("src/", "content/"), "random numbers come from Random"),
]


def check_style():
    for name, lines in sources("src", "content", "tests"):
        for number, line in enumerate(lines, 1):
            for pattern, folders, reason in HABITS:
                if name.startswith(folders) and re.search(pattern, line.split("//")[0]):
                    yield f"{name}:{number}: {reason}"


def check_names():
    """What only content names: C++ must name it rightly, and a text must be shown somewhere."""
    with open("content/tables/Localization.csv", encoding="utf-8", newline="") as file:
        texts = [row["key"] for row in csv.DictReader(file)]
    known = set(texts) | {path.stem for path in pathlib.Path("content/templates/ui").rglob("*.yaml")}
    words = set()
    for name, lines in sources("src", "content/generator"):
        for number, line in enumerate(lines, 1):
            words.update(re.findall(r"\w+", line))
            for called in re.findall(r'\bParse<\w+>\("(\w+)"\)', line.split("//")[0]):
                if called not in known:
                    yield f"{name}:{number}: neither a text nor a template is called {called}"
    for path in pathlib.Path("content").rglob("*"):
        if path.suffix in (".yaml", ".csv", ".json") and path.name != "Localization.csv":
            words.update(re.findall(r"\w+", path.read_text("utf-8")))
    for text in texts:
        if text not in words:
            yield f"content/tables/Localization.csv: nobody shows the text {text}"


def main():
    checks = {"layers": [check_layers], "style": [check_style, check_names]}
    faults = [fault for check in checks[sys.argv[1]] for fault in check()]
    print("\n".join(faults) if faults else f"{sys.argv[1]}: nothing to report")
    sys.exit(bool(faults))


main()
