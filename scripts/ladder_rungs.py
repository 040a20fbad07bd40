"""ladder_rungs.py: gives the opponents of live ladders their upgrades and PP, so that each rung is a little harder.

A computer drives some tracks much better than people do, and others worse. How much so follows from the races that
race_trials.py has tuned there. Run this after it, or after a change of LadderEvents or LadderRungs.
"""
import math
import statistics
from collections import defaultdict

from economy import CARS, LAPS, TRIALS, read
from race_trials import SLOWED, write

# What the player is expected to have at the first rung and at the last, and by how many seconds he should win.
SHARES_OF_UPGRADES, LEADS = (0.3, 0.9), (5, 2)
# Five computers hold each other up. Against those who would be as fast alone people won by so many seconds, and of each
# second that they would be faster so much was left; both come from 93 rungs that the scripted player drove.
LEAD_OVER_EQUALS, SHARE_LEFT = 4.7, 0.55
OPPONENTS = range(1, 6)


def rating_of(track):
    """The PP that a time on a track is worth: the game's difficulties have the same."""
    laps = [(row, CARS[model]) for (place, model), row in LAPS.items() if place == track]
    times = sorted((-math.log(float(row[key])) for row, _ in laps for key in ("stock", "half", "full")))
    powers = sorted(math.log(car.power(car.most * half // 2)) for _, car in laps for half in range(3))
    tenths = [[statistics.mean(values[i * len(values) // 10:(i + 1) * len(values) // 10]) for i in range(10)]
              for values in (times, powers)]

    def power(seconds):
        time, (all_times, all_powers) = -math.log(seconds), tenths
        after = next((i for i in range(1, 9) if all_times[i] > time), 9)
        share = (time - all_times[after - 1]) / (all_times[after] - all_times[after - 1])
        return math.exp(all_powers[after - 1] + share * (all_powers[after] - all_powers[after - 1]))
    return power


def computers_pace(classes):
    """By class and track: with which upgrades a computer is as fast as a person whose car is as it comes."""
    paces = defaultdict(list)
    for race in read("TierImport"):
        trial, model, track = TRIALS[race["raceeventname"]], race["opponent1model"], race["trackprefab"]
        if race["raceeventwinconditiontype"] != "Position" or race["tierid"] not in classes:
            continue
        if (track, model) not in LAPS or (track, trial["modelname"]) not in LAPS:
            continue
        alone = CARS[trial["modelname"]].lap(track, float(trial["upgrades"]))
        rival = float(trial["rivalseconds"]) * alone / float(trial["playerseconds"])
        slower = rival / CARS[model].lap(track, 0) - 1
        carclass = classes[race["tierid"]]
        paces[carclass, track].append(float(race["opponentupgrademax"]) + slower / SLOWED[carclass])
    return {place: statistics.mean(values) for place, values in paces.items()}


def settle(rung, event, steps, pace, rating):
    track, carclass = rung["raceTrack"], event["carClass"]
    share = (int(rung["rung"]) - 1) / (steps - 1)
    upgrades, lead = (first + share * (last - first) for first, last in (SHARES_OF_UPGRADES, LEADS))
    cheapest = min((car for car in CARS.values() if car.carclass == carclass and car.tier == int(event["tier"]) and car.price),
                   key=lambda car: car.price)
    laps = int(rung["lapCount"])
    columns = ("model", "carId", "variant")
    opponents = sorted(([rung[f"opponent{i}{column}"] for column in columns] for i in OPPONENTS),
                       key=lambda opponent: CARS[opponent[0]].lap(track, 0))

    place = int(rung["winConditionRequirement"]) if rung["winConditionType"] == "Position" else 1
    rival, player = CARS[opponents[place - 1][0]].lap(track, 0), cheapest.lap(track, upgrades)
    alone = player + (lead - LEAD_OVER_EQUALS) / SHARE_LEFT / laps  # the rival's lap when nobody is in his way
    rung["opponentsMinUpgradeProgression"] = rung["opponentsMaxUpgradeProgression"] = round(
        pace[carclass, track] - (alone / rival - 1) / SLOWED[carclass], 3)
    for i, opponent in zip(OPPONENTS, opponents):
        rung |= {f"opponent{i}{column}": value for column, value in zip(columns, opponent)}
        slower = CARS[opponent[0]].lap(track, 0) / rival
        rung[f"opponent{i}pp"] = round(rating((player + lead / laps) * slower))


def main():
    rungs, events = read("LadderRungs"), {event["event"]: event for event in read("LadderEvents")}
    pace = computers_pace({tier["tierid"]: tier["carclass"] for tier in read("Tiers")})
    ratings = {track: rating_of(track) for track in {rung["raceTrack"] for rung in rungs}}
    for rung in rungs:
        event = events[rung["event"]]
        settle(rung, event, int(event["totalRungs"]), pace, ratings[rung["raceTrack"]])
    write("LadderRungs", rungs)


if __name__ == "__main__":
    main()
