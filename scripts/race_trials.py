"""race_trials.py GAME [--tune ROUNDS] [WORD…]: drives all races of the map, or those whose names hold a word.

The driver steers like a person of middling skill, in the car that a player has by then (content/tables/RaceTrials.csv).
It prints how many he wins, how close the rival is after three quarters of the way, and where he overtakes.
With --tune it drives each race ROUNDS times, gives the opponents the upgrades with which he wins as often as he should,
and writes TierImport and RaceTrials. Ten rounds tell enough. Build and drive once more then: the difficulties on the map
follow from them.
"""
import concurrent.futures
import csv
import os
import random
import re
import statistics
import subprocess
import sys
import tempfile
from collections import defaultdict

from economy import CARS, rating_of

JOBS = int(os.environ.get("TORVEX_JOBS") or os.cpu_count())
CLOSE = 3  # seconds between player and rival after three quarters of the way
BEGINNERS = ("Road D Tutorial", "Road D Easy Money Easy 1", "Road D Easy Money Easy 2", "Road D Easy Money Easy 3",
             "Road D Ladder 1")  # somebody who drives for the first time wins them too
SOON_AFTER = ("Road D Boss 1", "Road D Boss 2", "Road D Ladder 2", "Road D Ladder 3", "Road D Easy Money Medium 1")
WINS_SOON_AFTER = 0.95  # so that he wins nine of his first ten races
# How often he should win what the map calls easy, medium and hard, and how often at least against a boss: who has to
# beat him to go on mustn't fail for long.
WINS = [0.88, 0.8, 0.72]
WINS_AGAINST_BOSSES = 0.86
LEAST_LEAD, MOST_LEAD = 0.3, 2.8  # seconds at the finish; beyond, the rival would be left behind
LEAST_LEAD_OVER_BOSSES = 0.9  # people's drives differ more than trials: with 0.5 they lose one race in five
GOALS = {"DriftingDistance": "drifted", "AirTime": "flown"}
SPREAD = 0.12  # of the upgrades: who starts behind is faster than the one in front, and comes forward
WORTH_A_CHANGE = 0.04  # of his chance to win
# How much longer an opponent takes, as a share, for each share of the upgrades that he loses.
SLOWED = {"Road": 0.65, "OffRoad": 0.75, "Italy": 1.1, "TracksAndLaps": 0.42}


with open("content/data/GlobalCarParams.yaml", encoding="utf-8") as params:
    # By how much his PP must exceed the opponents' for a race to be called easy, medium or hard.
    THRESHOLDS = [float(least) for least in re.findall(r"DifficultyThreshold: ([\d.]+)", params.read())]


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
        self.results = []
        opponents = sum(bool(row[f"opponent{i}model"]) for i in range(1, 9))
        self.spread = SPREAD if opponents > 1 else 0

    def trial(self, dice, is_beginner):
        """No two people and no two drives are alike."""
        slow = is_beginner and self.name in BEGINNERS
        return {
            "racename": self.name, "modelname": self.player["modelname"], "upgrades": self.player["upgrades"],
            "opponentupgrademin": self.upgrades[0], "opponentupgrademax": self.upgrades[1],
            "opponentgridspacing": self.row["opponentgridspacing"], "seed": 0,
            "reactiontime": dice.uniform(0.4, 0.45) if slow else dice.uniform(0.27, 0.33),
            "tolerance": 18 if slow else dice.uniform(10.5, 13.5), "boosts": "FALSE" if slow else "TRUE",
            "opponents": "", "place": 1, "laps": 1}

    def usual_seconds(self):
        return statistics.median(result["playerseconds"] for result in self.results)

    def lead(self):
        return statistics.median(result["lead"] for result in self.results)

    def difficulty(self, lead):
        """What the map calls the race when the rival comes in so many seconds after him."""
        is_fixed = self.row["difficultyoverride"] != "-1" or self.row["raceeventtype"] == "EasyMoney"
        if is_fixed or self.tier.startswith("TracksAndLaps"):
            return int(self.results[-1]["difficulty"])
        track, laps = self.row["trackprefab"], max(int(self.row["lapcount"]), 1)
        alone = CARS[self.player["modelname"]].lap(track, float(self.player["upgrades"]))
        rated = float(self.player["rivalseconds"]) - float(self.player["playerseconds"])
        power = rating_of(track)
        ratio = self.results[-1]["strength"] * power(alone + rated / laps) / power(alone + lead / laps)
        return next((label for label, least in enumerate(THRESHOLDS) if ratio >= least), len(THRESHOLDS))

    def lead_for(self, wins, luck):
        """With which he wins so often. Luck is by how much leads on this track differ from what is usual in their race."""
        is_boss = self.row["raceeventtype"] in ("Boss", "BossLadder")
        wins, lead = (max(wins, WINS_AGAINST_BOSSES), LEAST_LEAD_OVER_BOSSES) if is_boss else (wins, LEAST_LEAD)
        wins = WINS_SOON_AFTER if self.name in SOON_AFTER else wins
        while lead < MOST_LEAD and chance(lead, luck) < wins:
            lead += 0.05
        return lead

    def set_goal(self, reached, share):
        """What he reaches as often as he should win, in round figures. The other cars don't matter."""
        wanted = reached[int(share * len(reached))]
        self.row["raceeventwinconditionparam"] = int(wanted) if wanted < 20 else int(wanted / 10) * 10
        self.player["playerseconds"] = self.player["rivalseconds"] = f"{self.usual_seconds():.2f}"

    def tune(self, luck):
        # In a slipstream the faster one gets less, so what he reaches says nothing.
        if self.name in BEGINNERS or self.row["raceeventwinconditiontype"] == "DraftingDistance":
            return
        if goal := GOALS.get(self.row["raceeventwinconditiontype"]):
            wins = WINS[min(int(self.results[-1]["difficulty"]), len(WINS) - 1)]
            return self.set_goal(sorted(result[goal] for result in self.results), 1 - wins)
        # A harder race gets a harder name, which asks for less wins. The first name that fits its own wins is right.
        leads = [self.lead_for(wins, luck) for wins in WINS]
        lead = next((lead for label, lead in enumerate(leads) if self.difficulty(lead) <= label), leads[-1])
        while self.difficulty(lead) == len(WINS) and lead < MOST_LEAD:  # out of reach
            lead += 0.05
        usual, now = self.usual_seconds(), self.lead()
        if abs(chance(now, luck) - chance(lead, luck)) > WORTH_A_CHANGE:
            share = self.upgrades[1] + (now - lead) / (SLOWED[self.tier.split()[0]] * usual)
            self.upgrades = [share + self.spread, share]
            now = lead
        for column, upgrades in zip(("opponentupgrademin", "opponentupgrademax"), self.upgrades):
            self.row[column] = round(upgrades, 3)
        self.player["playerseconds"], self.player["rivalseconds"] = f"{usual:.2f}", f"{usual + now:.2f}"


def chance(lead, luck):
    return statistics.mean(lead + seconds > 0 for seconds in luck)


def luck_by_track(races):
    luck = defaultdict(list)
    for race in races:
        if race.row["raceeventwinconditiontype"] == "Position":
            # A few drives lie closer to their own middle than to the true one.
            wider = (len(race.results) / max(len(race.results) - 1, 1)) ** 0.5
            luck[race.row["trackprefab"]] += [wider * (result["lead"] - race.lead()) for result in race.results]
    return luck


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
        save = f"{folder.name}/{batch[0]}"  # never the developer's own
        run = subprocess.run([game, "--headless", "--seed", "1", "--data", save, "--scene", "RaceTrials", "--trials", path],
                             stdout=subprocess.PIPE, stderr=subprocess.STDOUT, text=True, errors="replace")
        if run.returncode != 0:
            sys.exit(f"{run.stdout[-2000:]}\nThe game ended with code {run.returncode}, so the races have no results.")
        with open(path + ".driven", newline="") as file:
            return list(zip(batch, csv.DictReader(file)))

    results = [None] * len(trials)
    with folder, concurrent.futures.ThreadPoolExecutor(JOBS) as pool:
        for rows in pool.map(run, batches):
            for i, row in rows:
                for key in row.keys() - {"racename", "won", "place", "gap", "passed", "difficulty"}:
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
    print(f"{'':24}drives   won   rival within {CLOSE} s   median lead   he overtakes by quarter"
          "   is overtaken   rivals overtake   in sight   first to last   put back")
    for name, results in groups.items():
        if not results:
            continue
        won = sum(result["won"] == "1" for result in results) / len(results)
        rivals = [result for result in results if result["rivalseconds"] > 0] or results  # who drifts has none
        close = sum(abs(result["gap"]) <= CLOSE for result in rivals) / len(rivals)
        passed = [share for result in results for share in result["passed"] if share <= 1]
        quarters = [sum(min(int(share * 4), 3) == i for share in passed) / len(results) for i in range(4)]
        print(f"{name:24}{len(results):6}{won:6.0%}{close:15.0%}{statistics.median(r['lead'] for r in results):14.1f} s"
              + "       " + " ".join(f"{count:.1f}" for count in quarters)
              + "".join(f"{statistics.mean(r[key] for r in results):{width}}" for key, width in
                        (("lostplaces", "17.1f"), ("overtakes", "17.1f"), ("insight", "11.0%"), ("field", "12.0f")))
              + f" m{statistics.mean(r['putback'] for r in results):11.1f}")


def main():
    game, *words = sys.argv[1:]
    rounds = int(words.pop(words.index("--tune") + 1)) if "--tune" in words else 0
    words = [word for word in words if word != "--tune"]
    tiers = {row["tierid"]: f"{row['carclass']} {row['tiername']}" for row in read("Tiers")}
    rows, players = read("TierImport"), read("RaceTrials")
    by_name = {player["racename"]: player for player in players}
    races = [Race(row, by_name[row["raceeventname"]], tiers[row["tierid"]]) for row in rows
             if not words or any(word in row["raceeventname"] for word in words)]
    if not races:
        sys.exit("No race's name holds " + " or ".join(words))
    dice = random.Random(1)
    for _ in range(max(rounds, 1)):
        for race, result in zip(races, drive(game, [race.trial(dice, rounds > 0) for race in races])):
            race.results.append(result)
    if rounds:
        luck = luck_by_track(races)
        for race in races:
            race.tune(luck[race.row["trackprefab"]])
        write("TierImport", rows)
        conditions = {row["raceeventid"]: row["raceeventwinconditionparam"] for row in rows}
        events = read("RaceEventsImport")
        for event in events:
            event["raceeventwinconditionparam"] = conditions.get(event["raceid"], event["raceeventwinconditionparam"])
        write("RaceEventsImport", events)
        write("RaceTrials", players)
    report(races)


if __name__ == "__main__":
    main()
