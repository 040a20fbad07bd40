// Clubs: finding one, founding one, and what its owner changes.
#include "backend/economy.h"
#include "backend/player_club.h"
#include "backend/routes.h"
#include "backend/rules/club_search.h"
#include "backend/rules/shown_text.h"
#include "core/format.h"
#include "core/text.h"

namespace torvex::backend {
namespace {

using namespace game;
using backend::Currency;

// ---------------------------------------------------------------- finding one

Shared<SearchClubsResponse> Search(Call& call, const SearchClubsRequest& request) {
    const auto response = Make<SearchClubsResponse>();
    try {
        response->clubs = List<Shared<TXClub>>(
            FindClubs(call.clubs.BoardOf(SeasonOfNow(call), call.Now()), request, call.clubs.MostMembers()));
    } catch (const Error& error) {
        // FindClubs reports a request that it can't serve by throwing an Error. Its text goes to
        // the player as a 400.
        Refuse(400, error.what());
    }
    return response;
}

Shared<SearchClubByIdResponse> GetClub(Call& call, const ClubRequest& request) {
    const auto response = Make<SearchClubByIdResponse>();
    // An unknown id isn't refused. The response goes out with its club unset.
    if (const auto found = call.clubs.Find(request.clubId, call.Now())) response->club = found->club;
    return response;
}

// ---------------------------------------------------------------- founding and changing one

void Check(const std::string& text, const TextRules& rules) {
    // FaultOf gives an empty text when the rules are kept; any other text is the reason that the
    // player reads.
    if (const std::string fault = FaultOf(text, rules); !fault.empty()) Refuse(400, fault);
}

// Gives back the name it was handed, so Fill can check and assign in one step.
const std::string& CheckPicture(const std::string& name, const std::vector<std::string>& known) {
    if (std::ranges::find(known, name) == known.end()) Refuse(400, "There is no such badge");
    return name;
}

Shared<ColorDto> CheckColour(const Shared<ColorDto>& colour) {
    if (!colour) Refuse(400, "The badge has no colour");
    // Anything that isn't above zero becomes 0, which also catches NaN, as it fails the
    // comparison. A colour of 1.5, -0.2, 0.4 comes out as 1, 0, 0.4, and the fourth part is always
    // 1.
    const auto within = [](float value) { return value > 0 ? std::min(value, 1.0f) : 0; };
    return Make<ColorDto>(Colour{within(colour->r), within(colour->g), within(colour->b), 1});
}

// What its owner decides. The rest of the request is the server's own business.
void Fill(TXClub& club, const ClubDetails& details, const Tables::BadgePictures& badges) {
    constexpr size_t kLongestName = 24, kLongestDescription = 160;
    // For a locked club the new texts are passed over without an error, and the rest of the
    // request still applies.
    if (!club.nameAndDescLocked) {
        // Texts from before these limits stay until their owner changes them.
        if (details.name != club.name) Check(details.name, {.longest = kLongestName});
        if (details.description != club.description)
            Check(details.description, {.longest = kLongestDescription, .allowsLines = true});
        // Finds nothing both in an empty name and in one made only of spaces. It runs for an
        // unchanged name too, unlike the length check above.
        if (details.name.find_first_not_of(' ') == std::string::npos) Refuse(400, "A club needs a name");
        club.name = details.name;
        club.description = details.description;
    }
    Check(details.locale, {.longest = 8});
    club.locale = details.locale;
    // None isn't kept as a join type; a request that leaves it so makes an open club.
    club.joinType = details.joinType == ClubJoinType::None ? ClubJoinType::Open : details.joinType;
    club.backgroundName = CheckPicture(details.backgroundName, badges.grounds);
    club.backgroundColor = CheckColour(details.backgroundColor);
    club.iconName = CheckPicture(details.iconName, badges.symbols);
    club.iconColor = CheckColour(details.iconColor);
}

// Both results have the same members for bad words.
template <class Result>
Result CheckWords(Call& call, const TXClub& club) {
    // The name is looked at first, so when both texts are bad the result speaks of the name. An
    // unset text counts as empty.
    if (call.GetTables().HasBadWords(club.name.value_or(""))) return Result::ProfanityFailName;
    if (call.GetTables().HasBadWords(club.description.value_or(""))) return Result::ProfanityFailDesc;
    return Result::Success;
}

Shared<CreateClubResponse> Create(Call& call, const CreateClubRequest& request) {
    RequireOpenToPlayer(call);
    call.Require(!call.clubs.ClubOf(call.player.id).IsValid(), "You are in a club already");
    // A key that names no currency gives an empty optional, which never equals Gold, so it is
    // refused here as well.
    call.Require(CurrencyOfKey(request.currencyType) == Currency::Gold, "A club costs gold");

    const auto club = Make<TXClub>();
    Fill(*club, request.club, call.GetTables().Badges());
    club->clubId = Guid::Random();
    // The id and the owner are set here and not taken from the request, so nobody can found a club
    // in another player's name.
    club->ownerId = call.player.id;
    const auto response = Make<CreateClubResponse>();
    // Bad words are a normal result and not a refusal. The check stands before the payment, so a
    // rejected name costs nothing.
    response->result = CheckWords<ClubCreationResult>(call, *club);
    if (response->result != ClubCreationResult::Success) return response;

    // Paid before the club is founded: if the payment ends the call, no club is left behind.
    call.Pay(Currency::Gold, ClubsConfigOf(call.GetTables())->clubCreationCost, "club");
    call.clubs.Found(club, call.Now());
    // Read back through OwnClub, so the answer shows the club as the call now finds it and not the
    // object filled above.
    response->club = OwnClub(call, club->clubId).club;
    return response;
}

Shared<ClubUpdateResultResponse> Update(Call& call, const UpdateClubRequest& request) {
    const ClubNow now = OwnClub(call, request.club.clubId.value_or(Guid()));
    RequireOwner(call, now);
    const auto response = Make<ClubUpdateResultResponse>();
    // Copied before Fill writes to the club. When the words are rejected, the answer still carries
    // the old texts and badge.
    response->club = now.club.Clone();
    Fill(*now.club, request.club, call.GetTables().Badges());
    response->result = CheckWords<ClubUpdateResult>(call, *now.club);
    if (response->result != ClubUpdateResult::Success) return response;
    // Reached only with accepted words; from here the answer carries the changed club in place of
    // the copy.
    call.clubs.Edit(now.club, call.Now());
    response->club = now.club;
    return response;
}

Shared<ClubUpdateResultResponse> Lock(Call& call, const LockClubRequest& request) {
    // The club comes from the player's own membership, as this request isn't asked for a club id.
    const ClubNow now = OwnClub(call, call.clubs.ClubOf(call.player.id));
    call.Require(!now.isSimulated, "Only a founded club can be locked");
    // While this is set, Fill leaves the name and the description alone. Clearing it lets the
    // owner change them again.
    now.club->nameAndDescLocked = request.locked;
    call.clubs.Edit(now.club, call.Now());
    const auto response = Make<ClubUpdateResultResponse>();
    response->club = now.club;
    return response;
}

}  // namespace

void AddClubRoutes(Routes& routes) {
    // Search is the one route here that is declared as only reading. The others keep the effect
    // that Add gives them.
    routes.Add(Api::SearchClubs, &Search).effect = Effect::Reads;
    routes.Add(Api::SearchClubById, &GetClub);
    routes.Add(Api::CreateClub, &Create);
    routes.Add(Api::UpdateClub, &Update);
    routes.Add(Api::DebugLockClub, &Lock);
}

}  // namespace torvex::backend
