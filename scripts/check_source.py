"""Checks that compilers don't make: includes that point to a higher layer, and habits that this code avoids."""
import csv
import pathlib
import re
import sys

SHARED = ("src/platform/data/", "src/game/data/")  # what game and backend share knows only core
LAYERS = ["core", "engine", "platform", "game", "ui", "tools", "app"]


def sources(*folders):
    for path in sorted(path for folder in folders for path in pathlib.Path(folder).rglob("*")):
        if path.suffix in (".h", ".cpp"):
            yield str(path), path.read_text("utf-8").splitlines()


def game_floors():
    """The floor of each folder of the game, as its README lists them."""
    floors = {}
    with open("src/game/README.md", encoding="utf-8") as file:
        for line in file:
            if heading := re.match(r"\*\*(\d+),", line):
                floor = int(heading[1])
            elif folder := re.match(r"- `(\w+)`:", line):
                floors[folder[1]] = floor
    return floors


def may_include(name, included):
    layer, other = name.split("/")[1], included.split("/")[0]
    if other not in LAYERS and other != "backend":
        return True
    if layer == "backend" or name.startswith(SHARED):
        return other == "core" or ("src/" + included).startswith(SHARED) or (layer == other == "backend")
    return other != "backend" and LAYERS.index(other) <= LAYERS.index(layer)


def fault_between_floors(floors, name, included):
    """What is wrong with an include inside the game; none when it goes to the same folder or to a lower floor."""
    folder, other = name.split("/")[2], included.split("/")[1]
    for unknown in {folder, other} - floors.keys():
        return f"{unknown} is on no floor of src/game/README.md"
    if folder != other and floors[other] >= floors[folder]:
        return f"{folder} (floor {floors[folder]}) can't include {included} (floor {floors[other]})"


def check_layers():
    floors = game_floors()
    for name, lines in sources("src"):
        is_in_game = re.match(r"src/game/\w+/", name)
        # The precompiled header shows Game to every file, so no include gives these away.
        knows_no_game = name.startswith(("src/game/tracks/", "src/game/scenery/", "src/game/customisation/"))
        for number, line in enumerate(lines, 1):
            include = re.match(r'#include "([^"]+)"', line)
            if include and not may_include(name, include[1]):
                yield f"{name}:{number}: {name.split('/')[1]} can't include {include[1]}"
            elif include and is_in_game and re.match(r"game/\w+/", include[1]):
                if fault := fault_between_floors(floors, name, include[1]):
                    yield f"{name}:{number}: {fault}"
            elif knows_no_game and re.search(r"\bGame::", line.split("//")[0]):
                yield f"{name}:{number}: {name.split('/')[2]} can't ask Game; hand it what it needs"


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


def private_fields(lines):
    """The number of the line and the name of each field that its class keeps to itself, as clang-format lays them out."""
    is_private = {}  # by the indent of the fields
    begins = True  # a statement
    for number, line in enumerate(lines, 1):
        code = line.split("//")[0].rstrip()
        indent = len(code) - len(code.lstrip())
        if section := re.match(r" *(public|protected|private):", code):
            is_private[indent + 4] = section[1] != "public"
        elif code.endswith("};"):
            is_private.pop(indent + 4, None)
        elif begins and is_private.get(indent) and "(" not in re.sub(r"\{.*\}| = .*", "", code):
            plain = re.sub(r"\{.*?\}|<.*>|\[\w*\]| = [^,;]*", "", code)
            if field := re.match(r" +(?!using|friend|return|enum|class|struct)(?:[\w:]+[ *&]+)+(\w+(?:, \*?\w+)*)[;,]$", plain):
                yield from ((number, name.strip("*")) for name in field[1].split(", "))
        begins = not code or code.endswith((";", "{", "}", ":"))


def design_names():
    """README.md says what the checks make of them."""
    return set(pathlib.Path("scripts/design_names.txt").read_text("utf-8").split())


def check_fields():
    """README.md has the rule."""
    given = design_names()
    for name, lines in sources("src"):
        if not name.endswith(".h"):
            continue
        for number, field in private_fields(lines):
            if field not in given and not re.fullmatch(r"m_[A-Za-z0-9]+|[gs]_[a-z]\w*|k[A-Z]\w*", field):
                yield f"{name}:{number}: the private field {field} is written m_likeThis"


# Where a function is declared or defined. What the language calls by itself, as those of routines, has small letters.
FUNCTION = re.compile(r" *(?!return|co_|else|throw|new|case)(?:\[\[\w+\]\] )?(?:(?:\w+::)*\w+(?:<.*?>+)?[ *&]+)+?(?:\w+::)*([A-Z]\w*)\(")


def check_calls():
    """Functions of headers whose name stands nowhere else, whatever its class."""
    declared, used = {}, design_names()
    for name, lines in sources("src", "tests", "content"):
        for number, line in enumerate(lines, 1):
            code = line.split("//")[0]
            is_header = name.endswith(".h")
            function = FUNCTION.match(code) if is_header or code[:1] != " " else None
            if function and not re.search(r"\b(virtual|override)\b", code):
                if is_header and name.startswith("src"):
                    declared[function[1]] = f"{name}:{number}"
                code = code[:function.start(1)] + code[function.end(1):]
            used.update(re.findall(r"\w+", code))
    for path in pathlib.Path("content").rglob("*.yaml"):
        used.update(re.findall(r"\w+", path.read_text("utf-8")))
    for function in declared.keys() - used:
        yield f"{declared[function]}: nobody calls {function}"


def check_names():
    """What only content names: C++ must name it rightly, and a text must be shown somewhere."""
    with open("content/tables/Localization.csv", encoding="utf-8", newline="") as file:
        texts = [row["key"] for row in csv.DictReader(file)]
    known = set(texts) | {path.stem for path in pathlib.Path("content/templates/ui").rglob("*.yaml")}
    words, beginnings = set(), set()
    for name, lines in sources("src", "content/generator"):
        for number, line in enumerate(lines, 1):
            words.update(re.findall(r"\w+", line))
            beginnings.update(re.findall(r'Parse<\w+>\("(\w+_)" \+', line))
            for called in re.findall(r'\bParse<\w+>\("(\w+)"\)', line.split("//")[0]):
                if called not in known:
                    yield f"{name}:{number}: neither a text nor a template is called {called}"
    for path in pathlib.Path("content").rglob("*"):
        if path.suffix in (".yaml", ".csv", ".json") and path.name != "Localization.csv":
            words.update(re.findall(r"\w+", path.read_text("utf-8")))
    for text in texts:
        if text not in words and not text.startswith(tuple(beginnings)):
            yield f"content/tables/Localization.csv: nobody shows the text {text}"


def main():
    checks = {"layers": [check_layers], "style": [check_style, check_fields, check_calls, check_names]}
    faults = [fault for check in checks[sys.argv[1]] for fault in check()]
    print("\n".join(faults) if faults else f"{sys.argv[1]}: nothing to report")
    sys.exit(bool(faults))


main()
