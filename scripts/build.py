"""build.py FOLDER TARGET…: runs the build, with a progress line. All of its output goes to FOLDER/build.log."""
import fcntl
import os
import re
import subprocess
import sys
import threading
import time

JOBS = int(os.environ.get("TORVEX_JOBS") or os.cpu_count())
CONTENT_SECONDS = 160  # of one core, to make all cars, tracks and sounds


def show_line(text):
    """Rewrites the last line of a terminal; elsewhere a new line for each text that isn't empty."""
    if sys.stderr.isatty():
        print(f"\r\033[K{text}", end="", file=sys.stderr, flush=True)
    elif text:
        print(text, file=sys.stderr, flush=True)


class Progress:
    """One line that rewrites itself on a terminal; elsewhere a new line now and then. Short builds show nothing."""

    def __init__(self, content_seconds):
        self.start, self.done, self.total = time.monotonic(), 0, 0
        self.content_seconds = content_seconds
        self.finished = threading.Event()
        self.thread = threading.Thread(target=self.show, daemon=True)
        self.thread.start()

    def text(self):
        elapsed = time.monotonic() - self.start
        if self.done < 20:
            return f"Building: step {self.done} of {self.total}"
        left = elapsed * (self.total - self.done) / self.done + self.content_seconds
        return f"Building: step {self.done} of {self.total}, about {int(left) // 60}:{int(left) % 60:02} left"

    def show(self):
        pause = 3
        while not self.finished.wait(pause):
            show_line(self.text())
            pause = 1 if sys.stderr.isatty() else 30

    def finish(self, is_built):
        self.finished.set()
        self.thread.join()
        seconds = time.monotonic() - self.start
        show_line("")
        if is_built and seconds > 3:
            print(f"Built in {seconds:.0f} s", file=sys.stderr)


def errors_in(lines):
    """What the failed steps printed, without their command lines, and each error once. The content's faults come before
    their step is called failed."""
    seen, is_failed, is_new = set(), False, True
    for line in lines:
        if line.startswith(("FAILED:", "ninja:", "[")):
            is_failed, is_new = not line.startswith("["), True
        if "error:" in line:
            is_new = line not in seen
            seen.add(line)
        if line.startswith("error: "):
            if is_new:
                yield line.rstrip()
        elif is_failed and is_new and not re.match(r"FAILED:|ninja: (Entering|build stopped: (subcommand|cannot))|cd \S+ && |In file included|\S*compile\.sh |: && |\d+ errors? generated", line):
            yield line[:240].rstrip()


def wait_for_other_builds(lock):
    try:
        fcntl.flock(lock, fcntl.LOCK_EX | fcntl.LOCK_NB)
    except BlockingIOError:
        print("Another build is running here; waiting for it", file=sys.stderr)
        fcntl.flock(lock, fcntl.LOCK_EX)


def build(folder, targets):
    """Ends the program with a line that says why when it fails."""
    try:
        with open(f"{folder}/.lock", "w") as lock:
            wait_for_other_builds(lock)
            run_ninja(folder, targets)
    except KeyboardInterrupt:
        sys.exit("\nStopped. The next start goes on from here.")
    except OSError as error:
        sys.exit(f"The build can't go on: {error.strerror}: {error.filename or folder}")


def run_ninja(folder, targets):
    is_first = not os.path.isdir(f"{folder}/content/meshes")
    progress = Progress(CONTENT_SECONDS / JOBS if is_first else 0)
    command = ["ninja", "-C", folder, "-k", "0", "-j", str(JOBS), *targets]
    lines = []
    with open(f"{folder}/build.log", "w", buffering=1) as log, \
         subprocess.Popen(command, text=True, errors="replace", stdout=subprocess.PIPE, stderr=subprocess.STDOUT,
                          env={**os.environ, "NINJA_STATUS": "[%f/%t] "}) as ninja:
        for line in ninja.stdout:
            log.write(line)
            lines.append(line)
            if step := re.match(r"\[(\d+)/(\d+)\] ", line):
                progress.done, progress.total = int(step[1]), int(step[2])
            if line.endswith("] Making content\n"):
                progress.content_seconds = 0
    is_built = ninja.wait() == 0
    progress.finish(is_built)
    print("".join(line for line in lines if line.startswith("warning: ")), end="", file=sys.stderr)
    if not is_built:
        print("\n".join(list(errors_in(lines))[:150]), file=sys.stderr)
        sys.exit(f"The build failed; all of it is in {folder}/build.log")


if __name__ == "__main__":
    build(sys.argv[1], sys.argv[2:])
