// What the player does with clubs. The responses reach the player's club as events, like those of the socket.
#include "core/letter_case.h"
#include "core/random.h"
#include "game/base/analytics.h"
#include "game/clubs/club_manager.h"
#include "platform/device/vantor_core.h"
#include "platform/services/social.h"

namespace torvex::game {
namespace {

// Keeps what stands before the first hyphen, in lower case: "de-DE" gives "de". Without a hyphen
// find returns npos, and substr then keeps the whole text.
std::string DeviceLanguage() {
    const std::string language = ToLower(VantorCore::GetSystemLanguageString());
    return language.substr(0, language.find('-'));
}

// Copies the editable side of a club into the form that creating and updating both send. The
// club's id is left out on purpose: a new club has none to send, and NetworkEditClub adds it
// afterwards.
ClubDetails DetailsOf(const TXClub& club) {
    return {.name = OrEmpty(club.name),
            .description = OrEmpty(club.description),
            .locale = OrEmpty(club.locale),
            .joinType = club.joinType,
            .backgroundName = OrEmpty(club.backgroundName),
            .backgroundColor = club.backgroundColor,
            .iconName = OrEmpty(club.iconName),
            .iconColor = club.iconColor,
            .hidden = club.hidden,
            .nameAndDescLocked = club.nameAndDescLocked};
}

}  // namespace

// ---------------------------------------------------------------- finding

void TXClubManager::NetworkSearchClubs(const ClubSearchBuilder& search) {
    using Clubs = List<Shared<TXClub>>;
    // Success and failure end in the same event, so a listener that waits for the search hears
    // back in both cases. A response without a list and a failed request both arrive as an empty
    // list.
    Request(Api::SearchClubs, search.Request(), kQuiet)
        .OnSuccess([](SearchClubsResponse& response) {
            EventRouter::Route(ClubEventCode::Club_SearchReceived,
                               response.clubs.Exists() ? response.clubs : Clubs::New());
        })
        .OnFailure([](const RequestFailure& failure) {
            Debug::LogError("Club search error! {0} - {1}", failure.status, failure.message);
            EventRouter::Route(ClubEventCode::Club_SearchReceived, Clubs::New());
        });
}

void TXClubManager::NetworkSearchClubById(const Guid& clubId) {
    // Puts the single club into a list, so that a search by id reaches listeners in the same shape
    // as NetworkSearchClubs. A null club, which the failure handler passes too, becomes an empty
    // list.
    const auto receive = [](const Shared<TXClub>& club) {
        const auto found = List<Shared<TXClub>>::New();
        if (club) found.Add(club);
        EventRouter::Route(ClubEventCode::Club_SearchReceived, found);
    };
    Request(Api::SearchClubById, {clubId}, kQuiet)
        .OnSuccess([receive](SearchClubByIdResponse& response) { receive(response.club); })
        .OnFailure([receive](const RequestFailure&) { receive(nullptr); });
}

void TXClubManager::ShareClub(const Shared<TXClub>& club) {
    // The club is read without a check here, so callers must pass one that exists.
    VantorSocial_New::Get()->Post(
        Format(Localise(LocalisationKeys::CLUB_SHARE_MESSAGE), OrEmpty(club->name), club->clubId.ToString()),
        "", ESocialProvider::k_eShare);
    Analytics::Clubs::Share(club);
}

// ---------------------------------------------------------------- founding and changing

Shared<TXClub> TXClubManager::NewClub() const {
    // Makes a local draft with a random look. Nothing is sent or stored in the manager; the draft
    // reaches the server only once it is handed to NetworkCreateClub.
    const auto club = Make<TXClub>();
    club->locale = DeviceLanguage();

    const auto settings = ClubSettings();
    // Draws one entry at random and lets make turn it into the type of the target field. An empty
    // list leaves the field as it was, so no index is ever drawn from zero choices.
    const auto pick = [](const auto& available, auto& target, auto make) {
        if (!available.empty())
            target = make(available[Random::Effects().Index(static_cast<int>(available.size()))]);
    };
    // The two converters differ because names go into the club as they are, while a colour has to
    // be wrapped in a ColorDto of its own.
    const auto picture = [](const std::string& name) { return name; };
    const auto colour = [](const Colour& c) { return Make<ColorDto>(c); };
    pick(settings->AvailableIconBackgrounds(), club->backgroundName, picture);
    pick(settings->AvailableIconForegrounds(), club->iconName, picture);
    pick(settings->AvailableIconBackgroundColorPalete(), club->backgroundColor, colour);
    pick(settings->AvailableIconForegroundColorPalete(), club->iconColor, colour);
    return club;
}

void TXClubManager::NetworkCreateClub(const Shared<TXClub>& club, const std::string& currencyName) {
    using enum ClubEventCode;
    // The new club itself arrives through Network_ReceivedUserClub, routed ahead of the result.
    // Club_UserClubCreated follows success and refusal alike, so a listener that only needs the
    // outcome can rely on that one event.
    Request(Api::CreateClub, {currencyName, DetailsOf(*club)}).OnSuccess([](CreateClubResponse& response) {
        if (response.result == ClubCreationResult::Success)
            EventRouter::Route(Network_ReceivedUserClub, response.club);
        else
            EventRouter::Route(Network_ReceivedCreateClubError, response.result);
        EventRouter::Route(Club_UserClubCreated, response.result);
    });
}

void TXClubManager::NetworkEditClub(const Shared<TXClub>& club) {
    using enum ClubEventCode;
    // DetailsOf carries no id, so it is filled in here; it names the club that the update is meant
    // for.
    ClubDetails details = DetailsOf(*club);
    details.clubId = club->clubId;
    Request(Api::UpdateClub, {details}).OnSuccess([](ClubUpdateResultResponse& response) {
        // The club is passed on only after a successful update. A refusal has no error event of
        // its own here, unlike in NetworkCreateClub: it shows only in the result that
        // Club_UserClubEdited carries.
        if (response.result == ClubUpdateResult::Success)
            EventRouter::Route(Network_ReceivedUserClub, response.club);
        EventRouter::Route(Club_UserClubEdited, response.result);
    });
}

// ---------------------------------------------------------------- joining and leaving

void TXClubManager::NetworkJoinClub(const Guid& clubId) {
    using enum ClubEventCode;
    // A request that fails outright is reported as ClubJoinResult::Fail through
    // Club_UserClubJoined, the event that also ends an answered request.
    // Network_ReceivedJoinClubError is kept for refusals that the server gave a result for.
    Request(Api::JoinClub, {clubId})
        .OnSuccess([](JoinClubResponse& response) {
            if (response.result == ClubJoinResult::Success)
                EventRouter::Route(Network_ReceivedUserClub, response.club);
            else
                EventRouter::Route(Network_ReceivedJoinClubError, response.result);
            EventRouter::Route(Club_UserClubJoined, response.result);
        })
        .OnFailure(
            [](const RequestFailure&) { EventRouter::Route(Club_UserClubJoined, ClubJoinResult::Fail); });
}

void TXClubManager::NetworkLeaveClub() {
    if (!IsUserInClub()) return;
    // Stays set from here until the answer; both handlers clear it, so a failed request doesn't
    // leave the manager stuck in the middle of leaving.
    m_performingLeaveClub = true;
    Request(Api::LeaveClub, {m_userClub->Club->clubId})
        .OnSuccess(this,
                   [this](LeaveClubResponse& response) {
                       m_performingLeaveClub = false;
                       // The socket may have told it already.
                       const bool isStillIn = IsUserInClub() && response.club &&
                                              response.club->clubId == m_userClub->Club->clubId;
                       // Comparing the ids also covers a player who has joined another club while
                       // the request was under way: the late answer for the old club then leaves
                       // the new one alone.
                       if (isStillIn) LeaveByChoice();
                   })
        .OnFailure(this, [this](const RequestFailure&) { m_performingLeaveClub = false; });
}

void TXClubManager::NetworkInvitePlayerToClub(const Guid& playerId) {
    using enum ClubEventCode;
    // Without a club or a valid player id nothing is sent, and no event tells the caller so.
    if (!IsUserInClub() || !playerId.IsValid()) return;
    Request(Api::InvitePlayer, {m_userClub->Club->clubId, playerId})
        .OnSuccess([](InvitePlayerResponse& response) {
            if (response.status == ClubInviteStatus::Success)
                EventRouter::Route(Network_InviteSendSuccess);
            else
                EventRouter::Route(Network_InviteSendFailed, response.status);
        });
}

// ---------------------------------------------------------------- members

void TXClubManager::NetworkKickMember(const Shared<ClubMember>& member) {
    if (!IsUserInClub() || !member) return;
    // The handler holds its own copy of the member pointer, because the event and the analytics
    // below still need the member after the list has let go of it.
    Request(Api::KickMember, {m_userClub->Club->clubId, member->vantorId})
        .OnSuccess(this, [=, this](KickMemberResponse& response) {
            if (!response.club) return;
            ReceiveClub(response.club);
            // Has to come before Club_MembersReceived, which carries this list: otherwise
            // listeners would still be shown the kicked player.
            m_userClub->RemoveClubMember(member->vantorId);
            EventRouter::Route(ClubEventCode::Club_MembersReceived, m_userClub->ClubMembers);
            EventRouter::Route(ClubEventCode::Club_MemberKicked, member);
            Analytics::Clubs::Kicked(m_userClub->Club, member->vantorId, member->clubPoints);
        });
}

void TXClubManager::NetworkPromoteMember(const Shared<ClubMember>& member) {
    if (!IsUserInClub() || !member) return;
    // The new role isn't worked out here. It comes with the member in the response, and
    // OnReceivedMemberRole takes it over; demoting goes the same way with another event.
    Request(Api::PromoteMember, {m_userClub->Club->clubId, member->vantorId})
        .OnSuccess(this, [this](PromoteMemberResponse& response) {
            OnReceivedMemberRole(response.clubMember, ClubEventCode::Club_MemberPromoted);
        });
}

void TXClubManager::NetworkDemoteMember(const Shared<ClubMember>& member) {
    if (!IsUserInClub() || !member) return;
    Request(Api::DemoteMember, {m_userClub->Club->clubId, member->vantorId})
        .OnSuccess(this, [this](DemoteMemberResponse& response) {
            OnReceivedMemberRole(response.clubMember, ClubEventCode::Club_MemberDemoted);
        });
}

void TXClubManager::OnReceivedMemberRole(const Shared<ClubMember>& member, ClubEventCode event) {
    // The player may have left the club between request and answer, so the club is checked again
    // here.
    if (!m_userClub || !member) return;
    // Only the role is taken over; the held member object stays in place with its other values. If
    // the member is no longer on the list nothing changes, but both events still go out.
    if (const auto held = m_userClub->FindMember(member->vantorId)) held->role = member->role;
    EventRouter::Route(ClubEventCode::Club_MembersReceived, m_userClub->ClubMembers);
    EventRouter::Route(event, member);
}

}  // namespace torvex::game
