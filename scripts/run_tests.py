"""run_tests.py FOLDER [--verbose] [WORD…]: builds the tests and runs them on all cores.

With words, only the tests whose names hold one of them are built and run. A passing test prints nothing.
"""
import concurrent.futures
import glob
import json
import os
import pathlib
import re
import shlex
import subprocess
import sys
import tempfile
import time

from build import JOBS, build, show_line

NEEDED = ["torvex-backend", "content", "shaders"]
ALL_TEMPLATES_TEST = "tests/content/files.cpp"
BATCH_SECONDS = 4  # tests share a process until they take this long together
TIMEOUT_SECONDS = 1500  # of one process
TEST = re.compile(r"^TEST(?:_F|_P)?\(\s*(\w+),\s*(\w+)\s*\)", re.M)


def build_selection(folder, words):
    """Links a test program without the files in which no test matches."""
    sources = {path: pathlib.Path(path).read_text("utf-8") for path in glob.glob("tests/**/*.cpp", recursive=True)}
    tests = {path: [".".join(test) for test in TEST.findall(text)] for path, text in sources.items()}
    chosen = {path for path, names in tests.items() if any(word in name for word in words for name in names)}
    if not chosen:
        sys.exit("No test's name holds " + " or ".join(words))
    if ALL_TEMPLATES_TEST in chosen:  # it also builds the templates of components that other tests define
        chosen |= {path for path, text in sources.items() if "DESCRIBE(" in text}
    unwanted = {f"CMakeFiles/torvex-tests.dir/{path}.o" for path, names in tests.items() if names and path not in chosen}

    build(folder, ["build.ninja"])
    command = subprocess.check_output(["ninja", "-C", folder, "-t", "commands", "-s", "torvex-tests"], text=True)
    link = [argument for argument in shlex.split(command) if argument not in unwanted | {":", "&&"}]
    link[link.index("-o") + 1] = "torvex-tests-selection"
    programs = ["torvex-racing"] if any("/torvex-racing" in sources[path] for path in chosen) else []
    build(folder, [argument for argument in link if argument.endswith(".o")] + NEEDED + programs)
    if subprocess.run(link, cwd=folder).returncode != 0:
        sys.exit("The tests can't be linked. What several test files share belongs in a file without tests.")
    return f"{folder}/torvex-tests-selection"


def list_tests(program, words):
    pattern = ":".join(f"*{word}*" for word in words) or "*"
    listing = subprocess.check_output([program, "--gtest_list_tests", f"--gtest_filter={pattern}"], text=True)
    suite = ""
    for line in filter(str.strip, listing.splitlines()):
        if line.startswith(" "):
            yield suite + line.split()[0]
        else:
            suite = line.split()[0]


def make_batches(tests, seconds):
    """Neighbours of one suite share a process. The longest batches start first."""
    def length(batch):
        return sum(seconds.get(test, 1) for test in batch)

    batches = []
    for test in tests:
        if batches and batches[-1][0].split(".")[0] == test.split(".")[0] and length(batches[-1] + [test]) < BATCH_SECONDS:
            batches[-1].append(test)
        else:
            batches.append([test])
    return sorted(batches, key=length, reverse=True)


def run_batch(program, batch):
    """Yields (test, "OK", "SKIPPED" or "FAILED", seconds, log). After a crash the rest runs in a new process."""
    with tempfile.TemporaryDirectory(prefix="torvex-tests-", ignore_cleanup_errors=True) as scratch:
        with open(f"{scratch}/log", "w+", errors="replace") as log:
            command = ["timeout", str(TIMEOUT_SECONDS), program, "--gtest_filter=" + ":".join(batch)]
            code = subprocess.run(command, stdout=log, stderr=log, env={**os.environ, "TMPDIR": scratch}).returncode
            log.seek(0)
            output = log.read()

    results = []
    for section in output.split("[ RUN      ] ")[1:]:
        test, _, text = section.partition("\n")
        if end := re.search(rf"\[ +(OK|SKIPPED|FAILED) +\] {re.escape(test)}.* \((\d+) ms\)", text):
            results.append((test, end[1], int(end[2]) / 1000, text[:end.start()]))
        else:
            results.append((test, "FAILED", 1, f"{text}The process ended with code {code}.\n"))
    if not results:
        return [(test, "FAILED", 1, output) for test in batch]
    if code != 0 and all(result[1] != "FAILED" for result in results):  # a suite's set-up, or a leak at the end
        results[-1] = (results[-1][0], "FAILED", 1, f"{output}The process ended with code {code}.\n")
    rest = [test for test in batch if test not in {result[0] for result in results}]
    return results + (run_batch(program, rest) if rest else [])


def main():
    folder, *arguments = sys.argv[1:]
    words = [argument for argument in arguments if argument != "--verbose"]
    is_verbose = "--verbose" in arguments
    if words:
        program = build_selection(folder, words)
    else:
        build(folder, ["all"])
        program = f"{folder}/torvex-tests"

    times_file = f"{folder}/test-times.json"
    seconds = json.load(open(times_file)) if os.path.exists(times_file) else {}
    tests = list(list_tests(program, words))
    start, counts, failed = time.monotonic(), {"OK": 0, "SKIPPED": 0, "FAILED": 0}, []
    workers = 1 if os.environ.get("TORVEX_BENCH") else JOBS  # a benchmark gets the machine to itself
    with concurrent.futures.ThreadPoolExecutor(workers) as pool:
        runs = [pool.submit(run_batch, program, batch) for batch in make_batches(tests, seconds)]
        shown = start
        for run in concurrent.futures.as_completed(runs):
            for test, result, taken, log in run.result():
                counts[result] += 1
                if result != "SKIPPED":
                    seconds[test] = taken
                if result == "FAILED":
                    failed.append(test)
                if result == "FAILED" or (is_verbose and log and result == "OK"):
                    show_line("")
                    print(f"---- {result} {test}\n{log}", flush=True)
            if time.monotonic() - shown > (1 if sys.stderr.isatty() else 30):
                shown = time.monotonic()
                show_line(f"Testing: {sum(counts.values())} of {len(tests)}, {len(failed)} failed")
    show_line("")
    with open(times_file, "w") as file:
        json.dump(seconds, file, indent=0)

    for test in failed:
        print("FAILED", test)
    print(f"Tested in {time.monotonic() - start:.0f} s")
    print(f"{counts['OK']} passed, {counts['FAILED']} failed")
    sys.exit(bool(failed))


main()
