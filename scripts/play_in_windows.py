"""play_in_windows.py GAME [--screens]: plays in small windows, at every quality level.

From level 1 on, everything is drawn as with a graphics card. With --screens, every screen is opened at the best level.
"""
import concurrent.futures
import os
import pathlib
import re
import subprocess
import sys
import tempfile
import time

from build import JOBS

BEST_LEVEL = 3
TIMEOUT_SECONDS = 600  # of one run
LINES_OF_LOG, LINE_LENGTH = 40, 300
LEFT_OUT = "what it paints there is left out"  # an effect whose shader doesn't suit the scene
DATE = "2026-12-27T12:00:00"  # every run is to see the same events


def plays():
    """(what is played, level, arguments, a screen that lies on the way)"""
    for level in range(BEST_LEVEL + 1):
        yield "a new player's first two races", level, ["--autoplay", "2"], "ShopCarsSelectOverlay"
    for level, errand, screen in ((1, "a ghost event", "PvGEventOpponentSelectScreen"), (2, "a smash event", "SmashEventIntroPopup"),
                                  (3, "new paint", "CustomisationScreen")):
        yield errand, level, ["--screen", "CarScreen", "--autoplay", "1", "--errand", errand], screen


def all_screens(game):
    names = subprocess.check_output([game, "--headless", "--screen", "list"], text=True, stderr=subprocess.DEVNULL).split()
    share = -(-len(names) // JOBS)
    for first in range(0, len(names), share):
        part = names[first:first + share]
        yield f"{part[0]} to {part[-1]}", BEST_LEVEL, ["--screens", "pictures", "--only", ",".join(part)], ""


def errors_of_screens(lines):
    opened = ""
    for line in lines:
        opened = line.partition("] Opening ")[2] or opened
        if re.match(r"\[f\d+:E:", line):
            yield f"{opened}: {line}"


def run(game, what, level, arguments, screen):
    """Returns the run's name, how long it took, and what went wrong: empty when all is well."""
    start = time.monotonic()
    with tempfile.TemporaryDirectory(prefix="torvex-window-", ignore_cleanup_errors=True) as folder:
        command = ["timeout", str(TIMEOUT_SECONDS), game, "--data", folder, "--size", "320x180", "--quality", str(level),
                   "--date", DATE, "--seed", "1", *(["--as-card"] if level > 0 else []), *arguments]
        ended = subprocess.run(command, cwd=folder, stdout=subprocess.PIPE, stderr=subprocess.STDOUT, text=True, errors="replace")
        log = pathlib.Path(folder, "game.log")
        output = (log.read_text("utf-8", "replace") if log.exists() else "") + ended.stdout

    problems = []
    if ended.returncode != 0:
        problems.append(f"It ended with code {ended.returncode}.")
    elif screen and not re.search(rf"^Seen: .*\b{screen}", output, re.M):
        problems.append(f"The player never came to {screen}.")
    elif "--screens" in arguments:
        problems += errors_of_screens(output.splitlines())
    problems += dict.fromkeys(line for line in output.splitlines() if LEFT_OUT in line)
    if problems:
        problems = [line[:LINE_LENGTH] for line in output.splitlines()[-LINES_OF_LOG:]] + problems
    return f"{what}, quality {level}", time.monotonic() - start, "\n".join(problems)


def main():
    game = os.path.abspath(sys.argv[1])
    failed = 0
    with concurrent.futures.ThreadPoolExecutor(JOBS) as pool:
        runs = [pool.submit(run, game, *play) for play in (all_screens(game) if "--screens" in sys.argv else plays())]
        for done in concurrent.futures.as_completed(runs):
            name, seconds, problems = done.result()
            failed += bool(problems)
            print(f"---- FAILED {name}\n{problems}" if problems else f"OK {name}: {seconds:.0f} s", flush=True)
    sys.exit(f"{failed} of {len(runs)} runs failed" if failed else 0)


main()
