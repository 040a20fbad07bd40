"""ladder_rungs.py GAME [WORD…]: makes each rung of a live ladder a little harder than the one before.

It drives the rungs of all ladders, or of those whose names hold a word, as race_trials.py drives the races of the map. From
that it gives their opponents upgrades, and the PP that the difficulty follows from. Run it after a change of LadderRungs,
of the cars or of their driving. Rungs that ask for a drift, a slipstream or a flight stay as they are.
"""
import random
import statistics
import sys
from collections import Counter

from economy import CARS, rating_of, read
from race_trials import SLOWED, drive, write

# What the player is expected to have at the first rung and at the last, and by how many seconds he should win.
SHARES_OF_UPGRADES, LEADS = (0.3, 0.9), (4, 1.5)
ROUNDS, DRIVES = 2, 3  # after each round the opponents get other upgrades


def paint(row):
    """Who drives the same car as another wears a paint of its own."""
    seen = Counter()
    for i in range(1, 6):
        car = row[f"opponent{i}variant"].split("/")[0]
        row[f"opponent{i}variant"] = car + (f"/Rival{seen[car]}" if seen[car] else "/Default")
        seen[car] += 1


class Rung:
    def __init__(self, row, event, races):
        self.row, self.track, self.laps = row, row["raceTrack"], int(row["lapCount"])
        self.carclass, tier = event["carClass"], int(event["tier"])
        self.place = int(row["winConditionRequirement"]) if row["winConditionType"] == "Position" else 1
        share = (int(row["rung"]) - 1) / (int(event["totalRungs"]) - 1)
        self.upgrades, self.lead = (first + share * (last - first) for first, last in (SHARES_OF_UPGRADES, LEADS))
        self.car = min((car for car in CARS.values() if (car.carclass, car.tier) == (self.carclass, tier) and car.price),
                       key=lambda car: car.price)
        self.race = min((race for race in races if race["trackprefab"] == self.track),
                        key=lambda race: race["tierid"] != event["tierid"])
        # The best driver gets the fastest car, so that who beats him has won.
        columns = ("model", "carId", "variant")
        opponents = sorted(([row[f"opponent{i}{column}"] for column in columns] for i in range(1, 6)),
                           key=lambda opponent: CARS[opponent[0]].lap(self.track, 0))
        for i, opponent in enumerate(opponents, 1):
            row |= {f"opponent{i}{column}": value for column, value in zip(columns, opponent)}
        paint(row)
        self.models = [opponent[0] for opponent in opponents]

    def trial(self, dice):
        share = self.row["opponentsMaxUpgradeProgression"]
        return {"racename": self.race["raceeventname"], "modelname": self.car.name, "upgrades": self.upgrades,
                "opponentupgrademin": share, "opponentupgrademax": share,
                "opponentgridspacing": self.race["opponentgridspacing"], "seed": self.row["seed"],
                "reactiontime": dice.uniform(0.27, 0.33), "tolerance": dice.uniform(10.5, 13.5), "boosts": "TRUE",
                "opponents": ";".join(self.models), "place": self.place, "laps": self.laps}

    def settle(self, results, rating):
        seconds = statistics.median(result["playerseconds"] for result in results)
        surplus = statistics.median(result["lead"] for result in results) - self.lead
        share = float(self.row["opponentsMaxUpgradeProgression"]) + surplus / (SLOWED[self.carclass] * seconds)
        self.row["opponentsMinUpgradeProgression"] = self.row["opponentsMaxUpgradeProgression"] = round(share, 3)
        even = self.car.lap(self.track, self.upgrades) + self.lead / self.laps
        rival = CARS[self.models[self.place - 1]].lap(self.track, 0)
        for i, model in enumerate(self.models, 1):
            self.row[f"opponent{i}pp"] = round(rating(even * CARS[model].lap(self.track, 0) / rival))


def main():
    game, *words = sys.argv[1:]
    tiers = {(row["carclass"], row["tier"]): row["tierid"] for row in read("Tiers")}
    events = {row["event"]: row | {"tierid": tiers[row["carClass"], row["tier"]]} for row in read("LadderEvents")}
    races, rows = read("TierImport"), read("LadderRungs")
    rungs = [Rung(row, events[row["event"]], races) for row in rows if row["winConditionType"] == "Position"
             and (not words or any(word in row["event"] for word in words))]
    if not rungs:
        sys.exit("No ladder's name holds " + " or ".join(words))
    dice = random.Random(1)
    for _ in range(ROUNDS):
        results = drive(game, [rung.trial(dice) for rung in rungs for _ in range(DRIVES)])
        for i, rung in enumerate(rungs):
            driven = results[i * DRIVES:(i + 1) * DRIVES]
            won = sum(result["won"] == "1" for result in driven)
            print(f"{rung.row['event']:20}{rung.row['rung']:>3}  {rung.track:32}won {won} of {DRIVES}, by "
                  f"{statistics.median(result['lead'] for result in driven):5.1f} s of {rung.lead:.1f} s", flush=True)
            rung.settle(driven, rating_of(rung.track))
        write("LadderRungs", rows)


if __name__ == "__main__":
    main()
