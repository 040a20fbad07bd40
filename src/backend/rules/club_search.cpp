/*
 * Answers a club search by testing each club of the board in memory. The request's clauses are
 * first read into conditions, with their sizes checked and their text split into words; then each
 * open club is held against them. Within a clause all conditions must fit; the required clauses
 * filter, while the optional ones also decide the rank. What can't be understood ends the search
 * with FormatError, partly while reading and partly only when a club is compared.
 */
#include "backend/rules/club_search.h"

#include "core/json.h"
#include "core/letter_case.h"
#include "core/text.h"

namespace torvex::backend {

using namespace game;

namespace {

using Entry = ClubBoard::Entry;

// No value means that the field isn't a text, which Fits turns into an error. A field added here
// can be searched by term, match and wildcard at once.
std::optional<std::string> TextField(const TXClub& club, const std::string& field) {
    if (field == "name") return club.name;
    if (field == "description") return club.description;
    if (field == "locale") return club.locale;
    if (field == "iconName") return club.iconName;
    if (field == "ownerId") return club.ownerId.ToString();
    return std::nullopt;
}

std::optional<int64_t> NumberField(const Entry& entry, const std::string& field) {
    if (field == "numMembers") return entry.club->numMembers;
    if (field == "clubPointsTotal") return entry.club->clubPointsTotal;
    if (field == "trophies") return entry.trophies;
    return std::nullopt;
}

// Numbers may arrive as text: "12" gives 12, and text that doesn't begin with a number gives 0.
int64_t Number(const Value& value) {
    if (const auto text = value.If<std::string>()) return std::atoll(text->c_str());
    if (const auto large = value.If<int64_t>()) return *large;
    return value.As<int32_t>();
}

// Makes upper case words, so that comparing them ignores case: "Fast-Cars 24!" becomes FAST, CARS
// and 24.
std::vector<std::string> Words(const std::string& text) {
    std::string upper = ToUpper(text);
    // Bytes from 0x80 up are parts of UTF-8 letters and stay, or names in other scripts would fall
    // apart. The unsigned type matters, as std::isalnum isn't defined for negative values.
    std::ranges::replace_if(
        upper, [](unsigned char c) { return c < 0x80 && !std::isalnum(c); }, ' ');
    std::vector<std::string> words = Split(upper, ' ');
    // Neighbouring separators leave empty pieces, and an empty word would match another empty one.
    std::erase(words, "");
    return words;
}

// All bounds must hold: with gte 10 and lt 20, 10 fits and 20 doesn't. Without bounds every number
// fits.
bool IsInRange(int64_t number, const JsonObject& bounds) {
    for (const auto& [name, bound] : bounds) {
        const int64_t limit = Number(bound);
        const bool fits = name == "gte"   ? number >= limit
                          : name == "gt"  ? number > limit
                          : name == "lte" ? number <= limit
                          : name == "lt"  ? number < limit
                                          : throw FormatError("no range has the bound " + name);
        if (!fits) return false;
    }
    return true;
}

// One condition of a search, with the words that it looks for.
struct Condition {
    // The order of these members counts: ReadClause fills them by position, and Fits unpacks them
    // the same way.
    std::string kind, field;
    JsonObject wanted;
    std::vector<std::string> words;
};
using Clause = std::vector<Condition>;

// A clause is nested by kind, then field, then what is wanted, as in {"match": {"name": {"query":
// "fast"}}}. Each pair of kind and field becomes one condition.
Clause ReadClause(const JsonObject& clause) {
    constexpr size_t kMostConditions = 8, kLongestText = 100;  // more than the game asks for
    Clause conditions;
    for (const auto& [kind, fields] : clause)
        for (const auto& [field, wanted] : fields.As<JsonObject>()) {
            Condition condition{kind, field, wanted.As<JsonObject>(), {}};
            const char* key = kind == "match" ? "query" : "value";
            const auto text =
                condition.wanted.Contains(key) ? condition.wanted[key].If<std::string>() : std::nullopt;
            // The limits hold down the work for each club. A text of 100 bytes passes and one of
            // 101 doesn't; the ninth condition of a clause is refused, whatever its kind.
            if (text.value_or("").size() > kLongestText || conditions.size() == kMostConditions)
                throw FormatError("the search is too long");
            // Term and range may do without text, since they can compare numbers.
            if (!text && (kind == "match" || kind == "wildcard")) throw FormatError("the search has no text");
            condition.words = Words(text.value_or(""));
            conditions.push_back(std::move(condition));
        }
    return conditions;
}

// Required and optional clauses are read separately, so each group may have 16. With 8 conditions
// in each clause, a club is tested against at most 256.
std::vector<Clause> ReadClauses(const std::vector<JsonObject>& clauses) {
    constexpr size_t kMost = 16;
    if (clauses.size() > kMost) throw FormatError("the search is too long");
    std::vector<Clause> read;
    for (const JsonObject& clause : clauses) read.push_back(ReadClause(clause));
    return read;
}

bool Fits(const Entry& entry, const Condition& condition) {
    const auto& [kind, field, wanted, asked] = condition;
    const std::optional<int64_t> number = NumberField(entry, field);
    // Number fields come first and know just range and term. Any other kind falls through to the
    // text lookup, finds nothing there and throws.
    if (kind == "range" && number) return IsInRange(*number, wanted);
    if (kind == "term" && number) return *number == Number(wanted["value"]);

    const std::optional<std::string> text = TextField(*entry.club, field);
    if (!text) throw FormatError("clubs can't be searched by the " + kind + " of their " + field);
    // A term compares the whole text as it stands, case and punctuation included, unlike the kinds
    // below.
    if (kind == "term") return *text == wanted["value"].As<std::string>();

    const std::vector<std::string> words = Words(*text);
    // One whole word in common is enough: "fast cars" finds "Fast Team" but not "Faster".
    if (kind == "match")
        return std::ranges::any_of(
            asked, [&](const std::string& word) { return std::ranges::find(words, word) != words.end(); });
    // Only the first word asked for counts, as the beginning of any word of the text. Words has
    // dropped the star, so "fas*" looks for FAS and finds "Very Fast". Text without letters or
    // digits leaves no word and finds nothing.
    if (kind == "wildcard")
        return !asked.empty() && std::ranges::any_of(words, [&](const std::string& word) {
            return word.starts_with(asked.front());
        });
    throw FormatError("there is no search by " + kind);
}

// Stops at the first condition that fails, so an unknown field behind it goes unnoticed for that
// club. An empty clause fits every club.
bool FitsClause(const Entry& entry, const Clause& clause) {
    return std::ranges::all_of(clause, [&](const Condition& condition) { return Fits(entry, condition); });
}

}  // namespace

// First what fits best, then clubs of the player's language, then those with room, then the strongest.
std::vector<Shared<TXClub>> FindClubs(const ClubBoard& board, const SearchClubsRequest& request,
                                      int32_t mostMembers) {
    constexpr int32_t kLongestPage = 100;
    const std::vector<Clause> must = ReadClauses(request.mustInclude),
                              should = ReadClauses(request.shouldInclude);
    std::vector<std::pair<std::tuple<int64_t, bool, bool>, Shared<TXClub>>> found;
    for (const Entry& entry : board.clubs) {
        const TXClub& club = *entry.club;
        const auto fits = [&](const Clause& clause) { return FitsClause(entry, clause); };
        if (club.hidden || club.joinType == ClubJoinType::Closed) continue;
        if (!std::ranges::all_of(must, fits)) continue;
        const int64_t matches = std::ranges::count_if(should, fits);
        // With optional clauses a club must fit at least one of them. Without any, the required
        // ones decide alone.
        if (matches == 0 && !should.empty()) continue;
        // The smallest key comes first: matches are negated, and false sorts before true. So (-2,
        // false, false) precedes (-2, true, false), a club of another language, and both precede
        // any club with one match.
        found.push_back(
            {{-matches, club.locale != request.locale, club.numMembers >= mostMembers}, entry.club});
    }
    // Must be stable: clubs with equal keys keep the board's order, and the last rule, the
    // strongest first, rests on that order.
    std::ranges::stable_sort(found, {}, [](const auto& one) { return one.first; });

    std::vector<Shared<TXClub>> page;
    // A negative index is raised to 0 before the cast, which would otherwise make it huge.
    const size_t first = static_cast<size_t>(std::max(request.fromIndex, 0));
    const size_t count = static_cast<size_t>(std::clamp(request.maxResults, 0, kLongestPage));
    // The page ends with the list: of 240 clubs, index 200 with 100 results gives 40, and index
    // 250 gives none.
    for (size_t i = first; i < std::min(first + count, found.size()); ++i) page.push_back(found[i].second);
    return page;
}

}  // namespace torvex::backend
