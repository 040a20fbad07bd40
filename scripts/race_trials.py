"""race_trials.py GAME [--tune ROUNDS] [WORD…]: drives all races of the map, or those whose names hold a word.

The driver steers like a person of middling skill, in the car that a player has by then (content/tables/RaceTrials.csv).
It prints how many he wins, how close the rival is after three quarters of the way, and where he overtakes.
With --tune it drives each race ROUNDS times, looks for the opponents' upgrades with which he wins as often as he should,
and writes TierImport and RaceTrials. Build and drive once more then: the difficulties on the map follow from them.
"""
import concurrent.futures
import csv
import os
import random
import statistics
import subprocess
import sys
import tempfile
from collections import defaultdict

JOBS = int(os.environ.get("TORVEX_JOBS") or os.cpu_count())
CLOSE = 3  # seconds between player and rival after three quarters of the way
BEGINNERS = ("Road D Tutorial", "Road D Easy Money Easy 1", "Road D Easy Money Easy 2", "Road D Easy Money Easy 3",
             "Road D Ladder 1")  # somebody who drives for the first time wins them too
# By how many seconds he should win, by the race's difficulty or kind. A lap race has more time for mishaps.
LEADS = {"Easy": 2.3, "Medium": 1.8, "Hard": 1.3, "Boss": 1.1, "BossLadder": 1.2}
USUAL_LEAD, LEAD_OF_BEGINNERS, MORE_FOR_LAPS = 1.6, 2.2, 2


def read(name):
    with open(f"content/tables/{name}.csv", encoding="utf-8", newline="") as file:
        return list(csv.DictReader(file))


def write(name, rows):
    with open(f"content/tables/{name}.csv", "w", encoding="utf-8", newline="") as file:
        table = csv.DictWriter(file, rows[0].keys(), lineterminator="\n")
        table.writeheader()
        table.writerows(rows)


class Race:
    def __init__(self, row, player, tier):
        self.row, self.player, self.tier, self.name = row, player, tier, row["raceeventname"]
        self.upgrades = [float(row["opponentupgrademin"]), float(row["opponentupgrademax"])]
        self.results, self.estimates = [], []

    def lead_wanted(self):
        if self.name in BEGINNERS:
            return LEAD_OF_BEGINNERS
        lead = LEADS.get(self.row["difficulty"]) or LEADS.get(self.row["raceeventtype"], USUAL_LEAD)
        return lead * (MORE_FOR_LAPS if self.row["lapcount"] != "1" else 1)

    def trial(self, dice, is_beginner):
        """No two people and no two drives are alike."""
        slow = is_beginner and self.name in BEGINNERS
        return {
            "racename": self.name, "modelname": self.player["modelname"], "upgrades": self.player["upgrades"],
            "opponentupgrademin": self.upgrades[0], "opponentupgrademax": self.upgrades[1],
            "opponentgridspacing": self.row["opponentgridspacing"], "seed": dice.randint(1, 10**6),
            "reactiontime": dice.uniform(0.4, 0.45) if slow else dice.uniform(0.27, 0.33),
            "tolerance": 18 if slow else dice.uniform(10.5, 13.5), "boosts": "FALSE" if slow else "TRUE"}

    def learn(self, result):
        """The rival's upgrades change his time by a known share; the last few drives count."""
        self.results.append(result)
        error = (result["lead"] - self.lead_wanted()) / (1.2 * result["playerseconds"])
        self.estimates.append(self.upgrades[1] + max(-0.1, min(0.1, error)))
        share = round(max(-0.9, min(0.9, statistics.mean(self.estimates[-5:]))), 3)
        self.upgrades = [share, share]


def drive(game, trials):
    """Answers the results in the order of the trials."""
    folder = tempfile.TemporaryDirectory(prefix="torvex-trials-")
    count = len(trials) // 12 + 1
    batches = [range(first, len(trials), count) for first in range(min(count, len(trials)))]

    def run(batch):
        path = f"{folder.name}/{batch[0]}.csv"
        with open(path, "w", newline="") as file:
            table = csv.DictWriter(file, trials[0].keys())
            table.writeheader()
            table.writerows(trials[i] for i in batch)
        subprocess.run([game, "--headless", "--scene", "RaceTrials", "--trials", path], check=True,
                       stdout=subprocess.DEVNULL, stderr=subprocess.DEVNULL)
        with open(path + ".driven", newline="") as file:
            return list(zip(batch, csv.DictReader(file)))

    results = [None] * len(trials)
    with folder, concurrent.futures.ThreadPoolExecutor(JOBS) as pool:
        for rows in pool.map(run, batches):
            for i, row in rows:
                for key in ("playerseconds", "rivalseconds", "strength"):
                    row[key] = float(row[key])
                row["lead"] = row["rivalseconds"] - row["playerseconds"]
                row["gap"] = float(row["gap"] or "inf")
                row["passed"] = [float(share) for share in row["passed"].split(";")]
                results[i] = row
    return results


def report(races):
    groups = defaultdict(list)
    for race in races:
        groups[race.tier] += race.results
    for label, name in enumerate(("easy", "medium", "hard", "out of reach")):
        groups["label: " + name] = [result for race in races for result in race.results if result["difficulty"] == str(label)]
    groups["all"] = [result for race in races for result in race.results]
    print(f"{'':24}drives   won   rival within {CLOSE} s   median lead   overtakes by quarter of the race")
    for name, results in groups.items():
        if not results:
            continue
        won = sum(result["won"] == "1" for result in results) / len(results)
        close = sum(abs(result["gap"]) <= CLOSE for result in results) / len(results)
        passed = [share for result in results for share in result["passed"] if share <= 1]
        quarters = [sum(min(int(share * 4), 3) == i for share in passed) / len(results) for i in range(4)]
        print(f"{name:24}{len(results):6}{won:6.0%}{close:15.0%}{statistics.median(r['lead'] for r in results):14.1f} s"
              + "      " + " ".join(f"{count:.1f}" for count in quarters))


def main():
    game, *words = sys.argv[1:]
    rounds = int(words.pop(words.index("--tune") + 1)) if "--tune" in words else 0
    words = [word for word in words if word != "--tune"]
    tiers = {row["tierid"]: f"{row['carclass']} {row['tiername']}" for row in read("Tiers")}
    rows, players = read("TierImport"), read("RaceTrials")
    by_name = {player["racename"]: player for player in players}
    races = [Race(row, by_name[row["raceeventname"]], tiers[row["tierid"]]) for row in rows
             if not words or any(word in row["raceeventname"] for word in words)]
    dice = random.Random(1)
    for _ in range(max(rounds, 1)):
        for race, result in zip(races, drive(game, [race.trial(dice, rounds > 0) for race in races])):
            if rounds:
                race.learn(result)
            else:
                race.results.append(result)
    if rounds:
        for race in races:
            race.row["opponentupgrademin"], race.row["opponentupgrademax"] = race.upgrades
            last = race.results[-5:]
            race.player["playerseconds"] = f"{statistics.mean(r['playerseconds'] for r in last):.2f}"
            race.player["rivalseconds"] = f"{statistics.mean(r['rivalseconds'] for r in last):.2f}"
            race.results = last
        write("TierImport", rows)
        write("RaceTrials", players)
    report(races)


main()
