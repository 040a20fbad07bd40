// Players to look at screens with: "./play --screen NAME --player mid". A feature adds what its screens need to the
// player who would have it.
#include "backend/economy.h"
#include "backend/entries.h"
#include "backend/live_races.h"
#include "backend/routes.h"
#include "backend/season.h"
#include "core/time_text.h"
#include "game/data/api/sync.h"
#include "game/data/cars/car_upgrades.h"
#include "game/data/races/race_database.h"
#include "game/data/wire/user_tier.h"

namespace torvex::backend {
namespace {

using namespace game;

constexpr const char* kReason = "sample player";

// Empties the balance first, so that it ends at exactly this amount whatever the player had: with
// 500 held, 500 are paid and then 6,450 given.
void SetBalance(Call& call, Currency currency, int64_t amount) {
    call.Pay(currency, call.player.Of(currency), kReason);
    call.Give(currency, amount, kReason);
}

// All tiers below are won; of this one, a share of the races. Beside the road, the tiers above are open too.
void ReachTier(Call& call, CarClass carClass, int32_t reached, float share) {
    for (const Shared<TierData>& data : TierDatabase::All()) {
        // Road tiers above the reached one get no item, which keeps them closed. In other classes
        // they are saved with no ladder or boss wins.
        if (data->CarClass != carClass || (carClass == CarClass::Road && data->Tier > reached)) continue;
        // The share is cut down to whole races: 7 races at 0.5 make 3. Tiers below the reached one
        // give all their races, those above it none.
        const auto won = [&](int races) {
            if (data->Tier > reached) return 0;
            return data->Tier < reached ? races : static_cast<int32_t>(static_cast<float>(races) * share);
        };
        UserTier tier;
        tier.carClass = carClass;
        tier.tierIndex = data->Tier;
        // Attempts equal wins, so the sample player has lost nothing. A tier without a ladder
        // counts 0 races.
        tier.ladderRacesWon = tier.ladderRacesAttempted =
            won(data->LadderEvent ? data->LadderEvent->RaceEvents.Count() : 0);
        tier.bossRacesWon = tier.bossRacesAttempted = won(data->BossEvents.Count());
        tier.bossLadderRacesWon = tier.bossLadderRacesAttempted = won(data->BossLadderEvents.Count());
        // The same 6 in each saved tier, even in those above the reached one.
        tier.easyMoneyRacesWon = tier.easyMoneyRacesAttempted = 6;
        call.SaveItem(TierId(carClass, data->Tier), tier);
    }
}

// Road cars of the highest tier come first, so that one of them is the selected car. Models repeat when they run out.
std::vector<Shared<UserCar>> GiveCars(Call& call, size_t count, int32_t highestTier) {
    // The models that may be given: enabled, approved and not above highestTier.
    std::vector<Shared<CarData>> models;
    for (const Shared<CarData>& model : CarDatabase::All())
        if (model->EnabledInGame && model->ApprovedForGame && model->Tier <= highestTier)
            models.push_back(model);
    // Pairs compare by their first part, and false comes before true, so road cars lead. The
    // negated tier puts the highest first. The sort is stable, so equals keep the order of the
    // database.
    std::ranges::stable_sort(models, {}, [](const Shared<CarData>& model) {
        return std::pair(model->CarClass != CarClass::Road, -model->Tier);
    });

    std::vector<Shared<UserCar>> cars;
    // Spreads the cars over the whole list. 60 models for 12 cars give a stride of 5: models 0, 5,
    // 10 and so on to 55. With 5 models the division gives 0, so the stride is 1 and the modulo
    // starts again at the first. The count must be at least 1.
    const size_t stride = std::max<size_t>(models.size() / count, 1);
    for (size_t i = 0; i < count; ++i)
        cars.push_back(call.GiveCar(models.at(i * stride % models.size())->Guid, CarReceivedSource::Unknown));
    return cars;
}

// The first event of a kind that admits a car of his, or else the first one, with something done in it.
template <class Entry, class Event, class Filler>
void EnterFirst(Call& call, const List<Shared<Event>>& events, Filler fill) {
    // Without events of this kind there is nothing to enter, and First below would have nothing to
    // return.
    if (events.IsEmpty()) return;
    const auto admitted = std::ranges::find_if(
        events, [&](const Shared<Event>& event) { return HasCarFor(call, event->entryCriteria); });
    const Event& event = admitted == events.end() ? *events.First() : **admitted;
    const Shared<Entry> entry = NewEntry<Entry>(call, event);
    entry->numTickets = 3;
    // The entry is saved only after the filler has run, so what it sets is kept.
    fill(*entry, event);
    call.SaveItem(entry->eventId, *entry);
}

// Needs the player's cars to be there already, since HasCarFor looks for one that fits. That is
// why MakeMid and MakeVeteran call this after GiveCars.
void EnterEvents(Call& call) {
    EnterFirst<LadderEventPlayerData>(call, LaddersOf(call),
                                      [](LadderEventPlayerData& entry, const LadderEvent& ladder) {
                                          entry.endDateTime = ladder.endDate;
                                          entry.rung = 2;
                                      });
    EnterFirst<MilestoneEventPlayerData>(call, MilestonesOf(call),
                                         [](MilestoneEventPlayerData& entry, const MilestoneEvent&) {
                                             entry.currentStage = 1;
                                             entry.currentLevel = 2;
                                         });
    EnterFirst<PvGEventPlayerData>(
        call, GhostEventsOf(call), [&](PvGEventPlayerData& entry, const PvGEvent&) {
            // The entry and the entrant row must name the same bucket. NewEntry has already set
            // eventId, which the row needs too. The new random bucket puts the player in one of
            // his own.
            entry.bucketId = Guid::Random();
            call.store.Do(
                "INSERT INTO entrant (event, player, bucket, trophies, wins, losses) VALUES (?, ?, ?, 180, "
                "12, 3)",
                entry.eventId, call.player.id, entry.bucketId);
        });
}

// A few of the commonest resources, and intake augments: four common ones, an uncommon one, and a rare one in that car.
void StockWorkshop(Call& call, const Shared<UserCar>& car) {
    // Only resources of no particular maker and of category 1. ChangeResource refuses more than a
    // resource's maximum, so 14 must stay within it.
    for (const auto& [type, byMaker] : CarUpgradesDatabase::Resources())
        for (const Shared<UpgradeResourcesData>& resource : byMaker[Manufacturer::None])
            if (resource->category == 1) ChangeResource(call, resource->id, 14);

    for (const int32_t category : {1, 1, 1, 1, 2, 3}) {
        UserAugment augment;
        // Each copy has its own id as its key. The four common ones are the same augment and would
        // overwrite each other under a shared key.
        augment.userAugmentId = Guid::Random();
        augment.augmentId =
            CarUpgradesDatabase::GetAugments(CarUpgradeType::Intake, category)[Manufacturer::None]
                .First()
                ->id;
        // The others keep userCarId unset and so aren't fitted to a car.
        if (category == 3) augment.userCarId = car->userCarId;
        call.SaveItem(augment.userAugmentId, augment);
    }
    // Raises the intake to 2, but doesn't lower a car that is further on.
    car->upgradeIntakeLevel = std::max(car->upgradeIntakeLevel, 2);
    call.SaveItem(car->userCarId, *car);
}

// As some events ask for.
void UpgradeSixTimes(Call& call, const Shared<UserCar>& car) {
    // Three parts at level 2 make the six upgrades. Levels are set and not added, so calling this
    // twice changes nothing.
    car->upgradeIntakeLevel = car->upgradeTyresLevel = car->upgradeEngineLevel = 2;
    call.SaveItem(car->userCarId, *car);
}

// All prizes of the levels so far are claimed.
void ReachPassPoints(Call& call, int32_t points, bool isVeteran) {
    BattlePassPlayerData& progress = *SeasonOf(call).progress;
    progress.isPro = progress.isVeteran = isVeteran;
    // Adds only the difference, so that the total comes to the wanted points whatever was there
    // before.
    AddPassPoints(call, points - progress.currentPoints);
    const PassLevels levels = LevelsOf(call.GetTables());
    // Levels count from 0. A veteran's second row of prizes is numbered after the whole first row:
    // with 50 levels, level 3 stands for prizes 3 and 53.
    for (int32_t level = 0; level < levels.LevelAt(points); ++level) {
        progress.prizeLevelsClaimed.Add(level);
        if (isVeteran) progress.prizeLevelsClaimed.Add(levels.Count() + level);
    }
}

// One of the stronger clubs that have room and speak the player's language.
void JoinClub(Call& call, int64_t points) {
    // Any language but DE gets the English clubs.
    const std::string locale = call.player.data->language == "DE" ? "de" : "en";
    const ClubBoard& board = call.clubs.BoardOf(LatestClubSeason(call.GetTables(), call.Now()), call.Now());
    // Takes the first entry in the board's order that has room, is open and fits the locale. If
    // none does, the player stays without a club.
    for (const ClubBoard::Entry& entry : board.clubs) {
        if (entry.club->numMembers >= call.clubs.MostMembers() ||
            entry.club->joinType != ClubJoinType::Open || entry.club->locale != locale)
            continue;
        // Copied out before Join, so that nothing below reads the board's entry again. The return
        // ends the walk over the board as well.
        const Guid club = entry.club->clubId;
        call.clubs.Join(call.player.id, club, call.Now());
        return call.clubs.AddPoints(call.player.id, club, points, call.Now());
    }
}

// Three weeks old, with a prize of the last season to claim.
void FoundClub(Call& call, int64_t points) {
    const auto daysAgo = [&](int days) { return call.Now() - Duration(days * SingleDay.Ticks()); };
    const auto club = Make<TXClub>();
    club->clubId = Guid::Random();
    club->ownerId = call.player.id;
    club->name = "The Understatement Racing Society";
    club->description = "We are never late. Everybody else is early.";
    club->locale = "en";
    club->backgroundColor = Make<ColorDto>(Colour(0.05f, 0.37f, 0.66f));
    club->iconColor = Make<ColorDto>(Colour(1, 0.75f, 0.18f));
    // The club must exist before it can be given points. They are then added twice, once as of a
    // week ago and once for now.
    call.clubs.Found(club, daysAgo(21));
    call.clubs.AddPoints(call.player.id, club->clubId, points, daysAgo(7));
    call.clubs.AddPoints(call.player.id, club->clubId, points, call.Now());
}

// Half-way through the first tier.
void MakeEarly(Call& call) {
    call.player.level = 4;
    call.player.xp = 60;
    SetBalance(call, Currency::Cash, 6'450);
    CompleteTutorial(call);
    // Half of the races in tier 1 are won; the road tiers above stay closed, and the one car below
    // is of tier 1 at most.
    ReachTier(call, CarClass::Road, 1, 0.5f);
    GiveCars(call, 1, 1);
}

// In the third tier and new in Italy, with an upgrade under way, entered events and a crate to open.
void MakeMid(Call& call) {
    call.player.data->socialName = "Juno";
    call.player.level = 17;
    call.player.xp = 900;
    call.player.trophies = 1'482;
    // Leaves the fuel 2 below what a new player has.
    call.SpendFuel(2);
    SetBalance(call, Currency::Cash, 248'300);
    SetBalance(call, Currency::Gold, 1'065);
    SetBalance(call, Currency::BronzeKeys, 140);
    SetBalance(call, Currency::SilverKeys, 60);
    SetBalance(call, Currency::GoldKeys, 25);
    CompleteTutorial(call);
    ReachTier(call, CarClass::Road, 3, 0.4f);
    ReachTier(call, CarClass::Italy, 1, 0.2f);
    JoinClub(call, 460);

    // At most tier 3, as far as the road is reached. The first car is the selected one and gets
    // the running upgrade, and the second gets the workshop's rare augment, so the two don't
    // disturb each other.
    const std::vector<Shared<UserCar>> cars = GiveCars(call, 12, 3);
    ReachPassPoints(call, 1'740, false);
    StockWorkshop(call, cars[1]);
    const Shared<UserCar> selected = cars.front();
    const Shared<CarData> model = CarModel(selected->carId);
    // One below the number of levels that this tier and these stars allow.
    selected->upgradeGearboxLevel =
        CarUpgradesDatabase::GetUpgradesData(model->Tier)->NumLevels(model->Stars) - 1;
    selected->upgradeIntakeLevel = selected->upgradeTyresLevel = selected->upgradeEngineLevel = 2;
    // The engine upgrade ends 1,500 seconds from now, so a screen opened soon after still shows it
    // running.
    selected->upgradeEngineCompletionTime = call.Now().AddSeconds(25 * 60);
    call.SaveItem(selected->userCarId, *selected);
    // The first of the twelve cars that is of tier 1; GiveCars spreads its choice over the tiers,
    // and this step counts on finding one.
    UpgradeSixTimes(call,
                    *std::ranges::find(cars, 1, [](const auto& car) { return CarModel(car->carId)->Tier; }));
    EnterEvents(call);
}

// The longest lists and the largest numbers.
void MakeVeteran(Call& call) {
    call.player.data->socialName = "Maximiliane von O.";
    call.player.level = 80;
    call.player.trophies = 99'999;
    SetBalance(call, Currency::Cash, 999'999'999);
    for (const Currency currency : {Currency::Gold, Currency::CustomisationCredits})
        SetBalance(call, currency, 999'999);
    for (const Currency keys : {Currency::BronzeKeys, Currency::SilverKeys, Currency::GoldKeys,
                                Currency::ResourceKeys, Currency::FusionKeys})
        SetBalance(call, keys, 99'999);
    CompleteTutorial(call);
    // A share of 1 wins the reached tier completely as well.
    ReachTier(call, CarClass::Road, 5, 1);
    ReachTier(call, CarClass::OffRoad, 3, 0.5f);
    ReachTier(call, CarClass::Italy, 2, 0.5f);
    ReachTier(call, CarClass::TracksAndLaps, 4, 0.5f);
    FoundClub(call, 99'999);
    // The second car gets both the fitted augment and the six upgrades. StockWorkshop raises the
    // intake to at least 2, and UpgradeSixTimes then sets it to exactly 2.
    const Shared<UserCar> car = GiveCars(call, 300, 6).at(1);
    StockWorkshop(call, car);
    UpgradeSixTimes(call, car);
    EnterEvents(call);
    // As a veteran he has both rows of prizes claimed.
    ReachPassPoints(call, 9'999, true);
}

Shared<TimeSyncResponse> MakeSamplePlayer(Call& call, const SamplePlayerRequest& request) {
    // The three kinds below all give cars, so a player made by one of them can't be made into
    // another. A player named "new" stays as he is and passes again; an unknown name gets a 404.
    call.Require(call.Items<UserCar>().IsEmpty(), "Only a new player can become a sample player");
    if (request.name == "early")
        MakeEarly(call);
    else if (request.name == "mid")
        MakeMid(call);
    else if (request.name == "veteran")
        MakeVeteran(call);
    else if (request.name != "new")
        Refuse(404, "There is no such sample player");
    return Make<TimeSyncResponse>();
}

}  // namespace

void AddSamplePlayerRoutes(Routes& routes) { routes.Add(Api::DebugMakeSamplePlayer, &MakeSamplePlayer); }

}  // namespace torvex::backend
