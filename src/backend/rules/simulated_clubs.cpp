/*
 * Makes up clubs and their members from dice that are seeded with ids, so the same input gives the
 * same people each time. SimulateClubs fills whole clubs and NewcomersTo finds joiners for a
 * founded one; both build members through SimulateMember. A member keeps only a seed and habits,
 * from which racing and points are worked out for whatever time is asked. The order of draws is
 * part of the result: one more or one fewer changes all that follow it.
 */
#include "backend/rules/simulated_clubs.h"

#include "backend/rules/schedule.h"
#include "backend/rules/simulated_players.h"
#include "core/format.h"
#include "core/time_text.h"

namespace torvex::backend {

using namespace game;

namespace {

struct DescriptionRow {
    REGISTERED_VALUE(DescriptionRow)
    std::string en, de;
};

constexpr double kHour = 3600.0 * static_cast<double>(Duration::kTicksPerSecond);

// The fixed date leaves only the club and the number to decide the id, so a member is the same
// person on every call.
Guid MemberId(const Guid& club, int32_t number) {
    return IdOf(club.ToString() + " member " + std::to_string(number), DateTime());
}

// Its colours are some of those in content/data/ClubSettings.yaml.
void PickBadge(TXClub& club, const Tables::BadgePictures& pictures, torvex::Random& dice) {
    static constexpr const char* kDark[] = {"#0E5FA8", "#087A5E", "#8A5700", "#AD2A0E",
                                            "#7A1FB0", "#A6124E", "#27241D"};
    static constexpr const char* kBright[] = {"#F3EFE6", "#D8FF2E", "#FFC02E", "#FF8FB3",
                                              "#6DB4FF", "#3DDC97", "#FFFFFF"};
    const auto any = [&](const std::vector<std::string>& names) {
        return names[static_cast<size_t>(dice.Index(static_cast<int>(names.size())))];
    };
    const auto pick = [&](const auto& colours) {
        return Make<ColorDto>(
            Colour::FromHex(colours[dice.Index(static_cast<int>(std::size(colours)))]).value());
    };
    // A dark ground under a bright symbol keeps the badge readable whichever colours are drawn.
    club.backgroundName = any(pictures.grounds);
    club.iconName = any(pictures.symbols);
    club.backgroundColor = pick(kDark);
    club.iconColor = pick(kBright);
}

// Each number has a name of its own.
std::string ClubName(int32_t number) {
    static constexpr const char* kFirst[] = {"Harbour",  "Midnight", "Copper",   "Granite", "Velvet",
                                             "Northern", "Crimson",  "Paper",    "Silent",  "Salty",
                                             "Golden",   "Rusty",    "Polar",    "Cobalt",  "Wild",
                                             "Lucky",    "Hollow",   "Electric", "Dusty",   "Amber"};
    static constexpr const char* kSecond[] = {"Otters",   "Comets",  "Foxes",  "Pistons", "Herons",
                                              "Badgers",  "Sparks",  "Wolves", "Turbos",  "Magpies",
                                              "Drifters", "Hornets", "Ravens", "Pirates", "Lynxes"};
    constexpr int32_t kNames = std::size(kFirst) * std::size(kSecond);
    // The first word changes with each number, the second after every 20. Number 47 has remainder
    // 7 and quotient 2: "Paper Foxes".
    const std::string name = std::string(kFirst[number % std::size(kFirst)]) + " " +
                             kSecond[number / std::size(kFirst) % std::size(kSecond)];
    // The 300 pairs then start over with a count behind them: number 347 is "Paper Foxes 2".
    return number < kNames ? name : name + " " + std::to_string(number / kNames + 1);
}

}  // namespace

DESCRIBE_VALUE(DescriptionRow) { MEMBER_KEYS(en, de); }

// ---------------------------------------------------------------- members

SimulatedMember SimulateMember(const Guid& id, DateTime joined, float zeal,
                               std::set<std::string>& takenNames) {
    torvex::Random dice = DiceOf(id);
    SimulatedMember member;
    member.id = id;
    member.joined = joined;
    // A name that is taken costs these dice no extra draws, so the habits below don't depend on
    // who else is in the club.
    const SimulatedPerson person = SimulatePerson(dice, takenNames);
    member.name = person.name;
    member.socialId = person.socialId;
    member.trophies = static_cast<int32_t>(dice.Index(4000) * zeal);
    member.m_share = dice.Range(0.25f, 0.95f);
    // Racing may begin late in the day and last up to two and a half hours, so it can run past
    // midnight. The methods below therefore look at the day before as well.
    member.m_firstTick = static_cast<int64_t>(dice.Range(0, 24) * kHour);
    member.m_ticks = static_cast<int64_t>(dice.Range(0.3f, 2.5f) * kHour);
    member.m_pointsPerHour = dice.Range(40, 260) * zeal;
    member.m_seed = dice.Next();
    return member;
}

// Each day has dice of its own, made from the seed and the day's number. The answer for a day is
// thus the same whenever and in whatever order days are asked.
bool SimulatedMember::RacesOn(int64_t day) const {
    return torvex::Random(m_seed + static_cast<uint64_t>(day) * 0x9e3779b97f4a7c15u).Chance(m_share);
}

// How long of the time between was spent racing that began on this day.
Duration SimulatedMember::RacedOn(int64_t day, DateTime from, DateTime to) const {
    const int64_t first = day * SingleDay.Ticks() + m_firstTick;
    // Only the overlap counts: racing from 20:00 to 22:00, asked about 21:00 to 23:00, gives one
    // hour. Without an overlap the days' dice aren't thrown at all.
    const int64_t start = std::max(first, from.Ticks()), end = std::min(first + m_ticks, to.Ticks());
    return Duration(end > start && RacesOn(day) ? end - start : 0);
}

bool SimulatedMember::IsRacing(DateTime now) const {
    const int64_t today = now.Ticks() / SingleDay.Ticks();
    // A span of a single tick asks about this very moment. At 00:30 it is yesterday's run, begun
    // at 23:00, that may still be going on.
    const DateTime next(now.Ticks() + 1);
    return RacedOn(today, now, next).Ticks() > 0 || RacedOn(today - 1, now, next).Ticks() > 0;
}

int64_t SimulatedMember::PointsBetween(DateTime from, DateTime to) const {
    Duration raced;
    // Starts a day early for a run that began before midnight and reaches into the span.
    for (int64_t day = from.Ticks() / SingleDay.Ticks() - 1; day <= to.Ticks() / SingleDay.Ticks(); ++day)
        raced = raced + RacedOn(day, from, to);
    // The fraction is cut once, from the whole sum. Adding up short spans can give less than one
    // long span, so measure from a fixed start. The joining date isn't looked at here: from has to
    // allow for it.
    return static_cast<int64_t>(static_cast<double>(raced.Ticks()) / kHour *
                                static_cast<double>(m_pointsPerHour));
}

// ---------------------------------------------------------------- clubs

std::vector<SimulatedClub> SimulateClubs(const Tables& tables) {
    constexpr int32_t kFewestMembers = 5;
    const int64_t count = tables.Number("Clubs", "simulatedClubs");
    // Must not be below the fewest, or the draw of the member count has no range to draw from.
    const int32_t most = static_cast<int32_t>(tables.Number("Clubs", "maxClubMembers", kFewestMembers));
    std::vector<SimulatedClub> clubs;
    for (int32_t number = 0; number < count; ++number) {
        SimulatedClub& simulated = clubs.emplace_back();
        TXClub& club = *(simulated.club = Make<TXClub>());
        club.clubId = IdOf("simulated club " + std::to_string(number), DateTime());
        torvex::Random dice = DiceOf(club.clubId);
        const bool isGerman = dice.Chance(0.4f);
        const auto& texts = tables.Rows<DescriptionRow>("ClubDescriptions");
        const DescriptionRow& text = texts[static_cast<size_t>(dice.Index(static_cast<int>(texts.size())))];
        club.locale = isGerman ? "de" : "en";
        club.name = ClubName(number);
        club.description = isGerman ? text.de : text.en;
        PickBadge(club, tables.Badges(), dice);
        constexpr int32_t kLocked = 23, kInviteOnly = 31, kHiddenOf = 60;  // one, one, and one of so many
        club.nameAndDescLocked = number == kLocked;
        if (number == kInviteOnly) club.joinType = ClubJoinType::InviteOnly;
        // Hides numbers 59, 119 and so on; with fewer than 60 clubs none is hidden.
        club.hidden = number % kHiddenOf == kHiddenOf - 1;

        // One zeal for the whole club, so that its members are strong or weak together.
        const float zeal = dice.Range(0.3f, 1);
        const int32_t members = kFewestMembers + dice.Index(most - kFewestMembers + 1);
        std::set<std::string> names;
        // Joining dates one tick apart, at the very start of the calendar, put the members in
        // order. The first is the longest-serving and becomes the owner below.
        for (int32_t i = 0; i < members; ++i)
            simulated.members.push_back(SimulateMember(MemberId(club.clubId, i), DateTime(i), zeal, names));
        club.ownerId = simulated.members.front().id;
    }
    return clubs;
}

// The first comes within the hour, the last on the third day.
std::vector<SimulatedMember> NewcomersTo(const Guid& club, DateTime founded, int32_t most) {
    constexpr double kSlowest = 3 * 86'400.0;  // seconds
    torvex::Random dice = DiceOf(club);
    // Between half and all of the places: with 20, from 10 to 20 newcomers.
    const int32_t count = most - dice.Index(most / 2 + 1);
    std::vector<SimulatedMember> newcomers;
    std::set<std::string> names;
    for (int32_t i = 0; i < count; ++i) {
        // Squaring the share crowds the joins into the first hours and spreads out the later ones.
        // Of 20 places, the first is taken after half a minute to nine minutes. The draw spans
        // less than one step, so the dates keep rising. Some may still lie ahead, which the caller
        // has to check against the time.
        const double share = (static_cast<double>(i) + static_cast<double>(dice.Range(0.2f, 0.9f))) / most;
        newcomers.push_back(SimulateMember(MemberId(club, i), founded.AddSeconds(kSlowest * share * share),
                                           dice.Range(0.3f, 1), names));
    }
    return newcomers;
}

}  // namespace torvex::backend
