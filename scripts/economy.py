"""economy.py [PLAYERS]: plays the road's campaign on the tables, without the game, and prints how players get on.

Run it after a change of prices, prizes or the power that races ask for. Races are won as often as their driven laps and
trials say (LapTimes, RaceTrials). Nobody in here pays, watches adverts, enters events, fuses or fits augments, so real
players are faster. ./test --career plays the real thing, once.
"""
import csv
import functools
import math
import random
import statistics
import sys
from collections import defaultdict

PARTS = ["Intake", "Exhaust", "Engine", "Boost", "Gearbox", "Tyres"]
TIERS = {1: "D", 2: "C", 3: "B", 4: "A", 5: "S"}
KEYS = {"bronzekeys": "Bronze Crate", "silverkeys": "Silver Crate", "goldkeys": "Gold Crate"}
# By how many seconds one drive differs from another, and how much better than in a trial people drive who have seen the
# track before. Both come from 256 races of the scripted player.
LUCK, PRACTICE = 1.1, 0.5
SECONDS_AROUND_RACE = 45  # menus, loading, countdown and results
RACES_OF_A_SITTING = 10  # a full tank; daily races are back at the next one
SHARE_OF_POINTS = 0.5  # of the cash that drifts, slipstreams and flights can pay
BY_THE_WAY = 0.1  # of each race's cash comes on top, by the season pass, gifts and offers
PATIENCE = 600  # races
LEAST_CHANCE = 0.4  # with which he tries a race
WORTH_IT = 1.04  # a little more power isn't worth a new car
STRONGER = 1.02  # than he was when he lost: then he comes back soon, or else much later
FEW_RACES, MANY_RACES = 2, 12

KINDS = {  # by how many seconds he is faster than a middling player, and his habits
    "weak": (-1.5, ""),
    "middling": (0, ""),
    "strong": (1.5, ""),
    "keeps all his cars": (0, "keeps cars"),
    "spends all before each new tier": (0, "wastes cash"),
    "finds the cheapest way": (0, "reckons"),
}


def read(name):
    with open(f"content/tables/{name}.csv", encoding="utf-8", newline="") as file:
        return list(csv.DictReader(file))


def numbers(cell):
    return [float(number) for number in cell.split(";")]


# ---------------------------------------------------------------- the tables

STAGES = {(part, int(row["tier"]), int(row["stage"])): row for part in PARTS for row in read("Imported" + part)}
STAGES_OF_TIER = {int(row["tier"]): numbers(row["maxlevel"]) for row in read("TierMaxLevel")}
LAPS = {(row["trackprefab"], row["modelname"]): row for row in read("LapTimes")}
TRIALS = {row["racename"]: row for row in read("RaceTrials")}
REWARDS = {row["name"]: row for row in read("RaceEventsRewardsImport")}
LEVELS = read("LevelsImport")


class Car:
    def __init__(self, row):
        self.name, self.tier, self.price = row["modelname"], int(row["tier"]), int(row["cost"])
        self.carclass = row["carclass"]
        self.sale = int(row["salecost"]) if row["sellable"] == "TRUE" else 0
        self.base = int(row["basepp"])
        self.curve = float(row["upgradeleadingcoefficient"]), float(row["upgradecoefficient"])
        self.most = len(PARTS) * (int(STAGES_OF_TIER[self.tier][int(row["stars"]) - 1]) - 1)  # upgrades

    def power(self, upgrades):
        return self.base + int(self.curve[0] * upgrades ** 2 + self.curve[1] * upgrades)

    def lap(self, track, share):
        """Seconds with that share of the upgrades, when nobody is in the way."""
        stock, half, full = (float(LAPS[track, self.name][key]) for key in ("stock", "half", "full"))
        return stock + (half - stock) * 2 * share if share < 0.5 else half + (full - half) * (2 * share - 1)


CARS = {row["modelname"]: Car(row) for row in read("Cars")}


@functools.cache
def rating_of(track):
    """The PP that a time on a track is worth, as the game's difficulties have it."""
    laps = [(row, CARS[model]) for (place, model), row in LAPS.items() if place == track]
    times = sorted(-math.log(float(row[key])) for row, _ in laps for key in ("stock", "half", "full"))
    powers = sorted(math.log(car.power(car.most * half // 2)) for _, car in laps for half in range(3))
    times, powers = ([statistics.mean(values[i * len(values) // 10:(i + 1) * len(values) // 10]) for i in range(10)]
                     for values in (times, powers))

    def power(seconds):
        time = -math.log(seconds)
        after = next((i for i in range(1, 9) if times[i] > time), 9)
        share = (time - times[after - 1]) / (times[after] - times[after - 1])
        return math.exp(powers[after - 1] + share * (powers[after] - powers[after - 1]))
    return power


def roll_tables(kind):
    return {(row["crate"], row["roll"]): row for row in read(kind + "Roll")}


ROLLS, CASH_ROLLS, CAR_ROLLS = read("Rolls"), roll_tables("Cash"), roll_tables("Car")
CARS_OF_CRATE = defaultdict(list)  # by crate and rarity
for rarity, name in enumerate(("Common", "Uncommon", "Rare", "Epic", "Legendary")):
    for row in read("Car" + name):
        CARS_OF_CRATE[row["crate"], rarity].append((CARS[row["car"]], float(row["chance"])))


class Race:
    def __init__(self, row):
        self.name, self.kind, self.track = row["raceeventname"], row["raceeventtype"], row["trackprefab"]
        self.power, self.bosses = int(row["minpp"]), int(row["minbossesbeaten"])
        self.lends_car, self.is_about_place = bool(row["playermodel"]), row["raceeventwinconditiontype"] == "Position"
        self.reward, self.trial = REWARDS[row["raceeventreward"]], TRIALS[self.name]
        self.seconds, self.rival_seconds = float(self.trial["playerseconds"]), float(self.trial["rivalseconds"])

    def chance(self, car, upgrades, skill):
        if not self.is_about_place:
            return 0.85  # what the tuning of the races aims at
        seconds = self.seconds
        if not self.lends_car:
            driven = CARS[self.trial["modelname"]].lap(self.track, float(self.trial["upgrades"]))
            seconds *= car.lap(self.track, upgrades / car.most) / driven
        return statistics.NormalDist(0, LUCK).cdf(self.rival_seconds - seconds + PRACTICE + skill)


RACES = defaultdict(list)  # by tier and kind
ROAD = {row["tierid"]: int(row["tier"]) for row in read("Tiers") if row["carclass"] == "Road"}
for row in read("TierImport"):
    if row["tierid"] in ROAD:
        kind = "Challenge" if row["isbosssuperboost"] == "TRUE" else row["raceeventtype"]
        RACES[ROAD[row["tierid"]], kind].append(Race(row))


# ---------------------------------------------------------------- a player

class Owned:
    def __init__(self, car):
        self.car, self.stages = car, dict.fromkeys(PARTS, 0)

    def upgrades(self):
        return sum(self.stages.values())

    def power(self):
        return self.car.power(self.upgrades())

    def most_power(self):
        return self.car.power(self.car.most)

    def prices(self):
        """Of all upgrades that are left, the cheapest first, with their parts."""
        left = [(part, stage) for part, fitted in self.stages.items()
                for stage in range(fitted + 1, self.car.most // len(PARTS) + 1)]
        return sorted((int(STAGES[part, self.car.tier, stage]["startupgradecash"]), stage, part) for part, stage in left)

    def price_to_reach(self, power):
        price, upgrades = 0, self.upgrades()
        for cost, _, _ in self.prices():
            if self.car.power(upgrades) >= power:
                break
            price, upgrades = price + cost, upgrades + 1
        return price

    def sale(self):
        return self.car.sale + sum(int(STAGES[part, self.car.tier, stage]["sellcash"])
                                   for part, fitted in self.stages.items() for stage in range(fitted + 1))


class Player:
    def __init__(self, kind, seed):
        self.skill, self.habits = KINDS[kind]
        self.dice = random.Random(seed)
        self.cash = next(int(row["value"]) for row in read("NewPlayer") if row["key"] == "cash")
        self.level, self.xp, self.tier, self.seconds = 1, 0, 1, 0
        self.races, self.wins, self.losses, self.most_losses = 1, 1, 0, 0  # the tutorial's
        self.won, self.raced, self.raced_today = defaultdict(int), defaultdict(int), defaultdict(int)
        self.put_off = {}  # lost races: the power with which he comes back, and when that was
        self.challenge = []  # once, when a tier is won
        self.tier_opened, self.cash_in_races, self.second_car = {1: 0}, {}, None
        starters = [car for car in CARS.values() if car.carclass == "Road" and 0 < car.price <= self.cash]
        self.cars = [Owned(self.dice.choice(starters))]

    def cars_of(self, tier):
        return [owned for owned in self.cars if owned.car.carclass == "Road" and owned.car.tier == tier]

    def best_car(self, tier):
        return max(self.cars_of(tier), key=Owned.power, default=None)

    def next_boss(self):
        return RACES[self.tier, "Boss"][self.won[self.tier, "Boss"]]

    def price_to_beat(self, boss, owned):
        """What upgrades cost with which the car is admitted and has a fair chance. None when it is too slow for that."""
        fair, price, upgrades = 0.6, 0, owned.upgrades()
        for cost, _, _ in [(0, 0, "")] + owned.prices():
            price += cost
            if owned.car.power(upgrades) >= boss.power and boss.chance(owned.car, upgrades, self.skill) >= fair:
                return price
            upgrades += 1
        return None

    def shop(self):
        return sorted((car for car in CARS.values() if car.carclass == "Road" and car.tier == self.tier and car.price),
                      key=lambda car: car.price)

    def spend(self):
        """On the car with which he'll beat the next boss. He may have to save for it."""
        if not self.cars_of(self.tier):
            if not (shop := [car for car in self.shop() if car.price <= self.cash]):
                return
            modest = [car for car in shop if car.price < 0.6 * self.cash]  # and leaves something for upgrades
            self.buy(max(modest, key=lambda car: car.base) if modest else shop[0])
        wanted = self.cheapest_way() if "reckons" in self.habits else self.obvious_way()
        if wanted not in self.cars:
            if wanted.car.price > self.cash:
                return
            self.sell(self.best_car(self.tier))
            wanted = self.buy(wanted.car)
        for cost, stage, part in wanted.prices():
            if cost > self.cash:
                return
            self.cash -= cost
            wanted.stages[part] = stage

    def obvious_way(self):
        """The car that he can upgrade for the next boss for the least money. With none he buys a better one."""
        needed = max(self.next_boss().power, self.put_off.get(self.next_boss().name, (0, 0))[0])
        owned = self.cars_of(self.tier)
        if able := [one for one in owned if one.most_power() >= needed]:
            return min(able, key=lambda one: (one.price_to_reach(needed), -one.power()))
        promising = max(owned, key=Owned.most_power)
        if promising.prices():
            return promising
        return next((Owned(car) for car in self.shop() if car.power(car.most) > WORTH_IT * promising.power()), promising)

    def cheapest_way(self):
        boss, strongest = self.next_boss(), self.best_car(self.tier)
        ways = [(price, owned) for owned in self.cars_of(self.tier)
                if (price := self.price_to_beat(boss, owned)) is not None]
        ways += [(car.price + price - strongest.sale(), new) for car in self.shop()
                 if (price := self.price_to_beat(boss, new := Owned(car))) is not None]
        return min(ways, key=lambda way: way[0])[1] if ways else strongest

    def buy(self, car):
        self.cash -= car.price
        self.cars.append(Owned(car))
        self.second_car = self.second_car or self.races
        return self.cars[-1]

    def sell(self, owned):
        if "keeps cars" not in self.habits:
            self.cars.remove(owned)
            self.cash += owned.sale()

    def win_car(self, car):
        self.cars.append(Owned(car))
        self.second_car = self.second_car or self.races
        if car.carclass == "Road" and any(owned.car.base >= car.base for owned in self.cars_of(car.tier)[:-1]):
            self.sell(self.cars[-1])

    # ------------------------------------------------------------ races

    def choose(self):
        """What opens the tier, the boss, then whatever earns money: in the tier below, for who has no car yet."""
        if self.challenge:
            return self.tier - 1, self.challenge.pop()
        tier = self.tier if self.cars_of(self.tier) else self.tier - 1
        owned = self.best_car(tier)

        def is_open(race):
            needed, last = self.put_off.get(race.name, (0, -PATIENCE))
            return (self.won[tier, "Boss"] >= race.bosses
                    and self.races - last > (FEW_RACES if owned.power() >= needed or race.lends_car else MANY_RACES)
                    and (race.lends_car or owned.power() >= race.power)
                    and race.chance(owned.car, owned.upgrades(), self.skill) > LEAST_CHANCE)

        easy = [race for race in RACES[tier, "EasyMoney"] if owned.power() >= race.power][-1:]
        ladder = RACES[tier, "Ladder"][self.won[tier, "Ladder"]:][:1]
        if tier == self.tier:
            for kind, races in ("EasyMoney", easy), ("Ladder", ladder):
                if not self.raced[tier, kind]:
                    return tier, races[0]
            if is_open(self.next_boss()):
                return tier, self.next_boss()
        daily = RACES[tier, "Daily"][:1] if not self.raced_today["Daily"] else []
        double = RACES[tier, "DoublePayout"][::-1] if self.raced_today["DoublePayout"] < 3 else []
        return tier, next((race for race in ladder + daily + double if is_open(race)), easy[0])

    def race(self, tier, race):
        owned = self.best_car(tier)
        is_won = self.dice.random() < race.chance(owned.car, owned.upgrades(), self.skill)
        self.races += 1
        self.wins += is_won
        self.losses = 0 if is_won else self.losses + 1
        self.most_losses = max(self.most_losses, self.losses)
        self.seconds += race.seconds + SECONDS_AROUND_RACE
        self.raced_today[race.kind] += 1
        self.raced[tier, race.kind] += 1
        if self.races % RACES_OF_A_SITTING == 0:
            self.raced_today.clear()
        self.cash += int(SHARE_OF_POINTS * int(race.reward["maxpointscashreward"]))
        self.cash += int((1 + BY_THE_WAY) * int(race.reward["cashwincondition" if is_won else "cashfailcondition"]))
        self.earn_xp(int(race.reward["xpwincondition" if is_won else "xpfailcondition"]))
        if is_won:
            self.won[tier, race.kind] += 1
            self.take_prizes(race.reward)
        else:
            self.put_off[race.name] = (STRONGER * owned.power(), self.races)
        if is_won and race.kind == "Boss" and self.won[tier, "Boss"] == len(RACES[tier, "Boss"]):
            self.open_tier(int(race.reward["cashwincondition"]))

    def open_tier(self, prize):
        usual = next(race for race in RACES[self.tier, "EasyMoney"] if race.power)
        self.cash_in_races[self.tier] = (self.cash - prize) / int(usual.reward["cashwincondition"])
        if "wastes" in self.habits:
            self.cash = prize
        self.challenge = RACES[self.tier, "Challenge"][:1]
        self.tier += 1
        self.tier_opened[self.tier] = self.races

    def take_prizes(self, reward):
        for number in ("", "2", "3", "4", "5"):
            kind, what = reward["rewardtype" + number], reward["additionalrewardname" + number]
            for _ in range(int(reward["additionalrewardamount" + number])):
                if kind == "Car":
                    self.win_car(CARS[what])
                elif kind.lower() in KEYS:
                    self.open_crate(KEYS[kind.lower()])
        if reward["lootcrate1name"] and self.dice.random() * 100 < float(reward["winlootcratechance"]):
            self.open_crate(reward["lootcrate1name"])

    def earn_xp(self, xp):
        self.xp += xp
        while self.level < len(LEVELS) and self.xp >= int(LEVELS[self.level - 1]["xp"]):
            self.xp -= int(LEVELS[self.level - 1]["xp"])
            prize = LEVELS[self.level]
            self.level += 1
            self.cash += int(prize["cash"])
            if prize["car1"]:
                self.win_car(CARS[prize["car1"]])
            for key, crate in KEYS.items():
                for _ in range(int(prize[key])):
                    self.open_crate(crate)

    def open_crate(self, crate):
        """Only for its cash and cars."""
        for row in ROLLS:
            if row["crate"] != crate:
                continue
            luck, key = self.dice.random() * 100, (crate, row["roll"])
            if luck < int(row["cash"]):
                self.cash += int(self.dice.choices(*map(numbers, (CASH_ROLLS[key]["amounts"], CASH_ROLLS[key]["probs"])))[0])
            elif luck < int(row["cash"]) + int(row["car"]):
                rarity = self.dice.choices(range(5), numbers(CAR_ROLLS[key]["tiers"]))[0]
                self.win_car(self.dice.choices(*zip(*CARS_OF_CRATE[crate, rarity]))[0])

    def play(self):
        while self.tier in TIERS and self.races < PATIENCE:
            self.spend()
            self.race(*self.choose())
        return self


# ---------------------------------------------------------------- the report

def spread(values):
    """The middle one, and those of the lowest and the highest tenth."""
    values = sorted(values)
    return f"{values[len(values) // 2]:.0f} ({values[len(values) // 10]:.0f}-{values[-1 - len(values) // 10]:.0f})" if values else "-"


def main():
    count = int(sys.argv[1]) if len(sys.argv) > 1 else 100
    columns = [f"tier {name}" for name in TIERS.values()]
    print("How many races each tier takes: the usual number, and that of the quickest and the slowest tenth\n"
          f"{'':38}" + "".join(f"{column:>14}" for column in columns) + "   won   lost in a row   2nd car   hours   got through")
    for kind in KINDS:
        players = [Player(kind, seed).play() for seed in range(count)]
        taken = [[player.tier_opened[tier + 1] - player.tier_opened[tier] for player in players
                  if tier + 1 in player.tier_opened] for tier in TIERS]
        print(f"{kind:38}" + "".join(f"{spread(races):>14}" for races in taken)
              + f"{sum(p.wins for p in players) / sum(p.races for p in players):6.0%}"
              + f"{spread(p.most_losses for p in players):>16}{spread(p.second_car for p in players if p.second_car):>12}"
              + f"{statistics.median(p.seconds for p in players) / 3600:6.1f}"
              + f"{statistics.mean(p.tier not in TIERS for p in players):14.0%}")
        cash = [spread(p.cash_in_races[tier] for p in players if tier in p.cash_in_races) for tier in TIERS]
        print(f"{'  cash left, in races':38}" + "".join(f"{races:>14}" for races in cash))


if __name__ == "__main__":
    main()
