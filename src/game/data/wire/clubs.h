// Clubs and their seasons. Member names are the keys.
#pragma once

#include "game/data/events/live_event.h"

namespace torvex::game {

// None at -1 puts the first real value at 0: Open is 0, InviteOnly 1, Closed 2. Inserting a value
// in the middle would shift the numbers of those behind it, here and in the enums below.
ENUM(ClubJoinType, int32_t, None = -1, Open, InviteOnly, Closed)
ENUM(ClubMemberRole, int32_t, None = -1, Member, Owner)
ENUM(ClubMemberOnlineStateObject, int32_t, Offline, Online)
ENUM(ClubReportType, int32_t, None = -1, Name, Description, Other)
ENUM(PlayerReportType, int32_t, Name, Avatar, Other)
ENUM(ClubSeasonState, int32_t, None = -1, Scheduling, Running, Awarding, Awarded, RetryAwarding, Finished,
     Seeding, RoundEnd, BetweenRounds, Killed)

struct ClubMember;

struct Club : Record {
    REGISTERED(Club)
public:
    ClubMemberRole GetMemberRole(const Shared<ClubMember>& member) const;  // None without a member

    Guid clubId, ownerId;
    std::optional<std::string> name, description;
    std::optional<std::string> locale;  // in lower case
    int32_t numMembers = 0;
    ClubJoinType joinType = ClubJoinType::Open;
};

struct TXClub : Club {
    REGISTERED(TXClub)
public:
    static constexpr const char *kDefaultBackground = "Club_Icon_Background_01",
                                *kDefaultClubIcon = "Club_Icon_Foreground_01";
    // Starts out filled, unlike the optional texts of Club, so a freshly made club already has a
    // complete badge to show.
    std::optional<std::string> backgroundName{kDefaultBackground};
    // Not null by default, while the colours in TXGlobalLeaderboardClubEntry start unset and have
    // to be checked before use.
    Shared<ColorDto> backgroundColor = Make<ColorDto>(Colour{1, 1, 1, 1});
    std::optional<std::string> iconName{kDefaultClubIcon};
    Shared<ColorDto> iconColor = Make<ColorDto>(Colour{0.5f, 0.5f, 0.5f, 1});
    int64_t clubPointsTotal = 0;
    bool hidden = false;  // strangers see its id in place of its name, and no search finds it
    bool nameAndDescLocked = false;
};

struct ClubMemberStatusObject : Record {
    REGISTERED(ClubMemberStatusObject)
public:
    Guid vantorId;
    ClubMemberOnlineStateObject onlineState = ClubMemberOnlineStateObject::Offline;
};

struct ClubLeaderboardEntryObject : Record {
    REGISTERED(ClubLeaderboardEntryObject)
public:
    Guid vantorId;
    // 32 bits here but 64 in ClubMember; UpdateData widens the value, which loses nothing.
    int32_t clubPoints = 0;
};

struct ClubMember : Record {
    REGISTERED(ClubMember)
public:
    Guid vantorId;
    std::optional<std::string> displayName;
    std::optional<std::string> socialId;  // finds the profile picture
    // The default 0 equals Member, since None is -1. Club::GetMemberRole does not read this field
    // but works from the ids.
    int32_t role = 0;                     // a ClubMemberRole
    // Only the club's socket sends these two.
    int64_t clubPoints = 0;
    ClubMemberOnlineStateObject onlineState = ClubMemberOnlineStateObject::Offline;

    // Keeping the larger total means that a late or repeated message can't undo a newer one: 200
    // followed by 150 leaves 200. A real reset therefore has to write clubPoints directly. The
    // parameter is int64_t because std::max needs both arguments to be of one type.
    void UpdateClubPoints(int64_t points) { clubPoints = std::max(clubPoints, points); }  // never down
    // The argument's type picks the overload, so a bare nullptr would be ambiguous; an empty
    // Shared of either type is accepted and ignored.
    void UpdateData(const Shared<ClubLeaderboardEntryObject>& entry);
    void UpdateData(const Shared<ClubMemberStatusObject>& status);
};

struct ClubPlayerDataObject : Record {
    REGISTERED(ClubPlayerDataObject)
public:
    Guid vantorId, clubId;
    int32_t clubPoints = 0;
};

struct ClubsConfigObject : Record {
    REGISTERED(ClubsConfigObject)
public:
    int32_t clubCreationCost = 25, maxClubMembers = 30;
    // 18000 seconds are five hours, 5 * 3600.
    int32_t seasonEndKickPreventionSeconds = 18000;
};

struct ClubSeasonRewardGroup : Record {
    REGISTERED(ClubSeasonRewardGroup)
public:
    List<Shared<LiveEventRewardTier>> tiers;
    Shared<LiveEventRewardTier> defaultTier;
};

struct ClubSeason : OnlineEventBase {
    REGISTERED(ClubSeason)
public:
    List<Shared<ClubSeasonRewardGroup>> rewardTrophyGroups;
    int32_t seasonNumber = 0;
    // None is -1, so a season whose state was not set can be told from Scheduling, which is 0.
    ClubSeasonState state = ClubSeasonState::None;
};

struct ClubSeasonReward : Record {
    REGISTERED(ClubSeasonReward)
public:
    Guid eventId, clubId;
    int64_t score = 0;
    int32_t position = 0;
    List<Shared<LiveEventReward>> rewards;
};

// One club on the season's board.
struct TXGlobalLeaderboardClubEntry : Record {
    REGISTERED(TXGlobalLeaderboardClubEntry)
public:
    Guid seasonId, clubId;
    int64_t score = 0, lastDelta = 0;
    std::optional<std::string> clubName, backgroundName;
    Shared<ColorDto> backgroundColor;
    std::optional<std::string> iconName;
    Shared<ColorDto> iconColor;
    bool hidden = false;
};

// The board of a season that is over.
struct SeasonContextLeaderboard : Record {
    REGISTERED(SeasonContextLeaderboard)
public:
    List<Shared<TXGlobalLeaderboardClubEntry>> top;         // from place 1 on
    List<Shared<TXGlobalLeaderboardClubEntry>> playerZone;  // around the player's club
    // The entry at index i of playerZone holds place playerZoneStart + i: with a start of 48,
    // index 2 is place 50. The default 0 is not a place.
    int32_t playerZoneStart = 0;                            // place of the first of these, from 1
};

struct ClubReport : Record {
    REGISTERED(ClubReport)
public:
    Guid reporter;
    // None keeps a report without a reason apart from one about the name, which is 0.
    ClubReportType ReasonReported = ClubReportType::None;
    std::optional<std::string> details;
};

struct PlayerReport : Record {
    REGISTERED(PlayerReport)
public:
    Guid reporter;
    // This enum has no None, so an untouched report already reads as one about the name; whoever
    // fills it in must set the reason.
    PlayerReportType ReasonReported = PlayerReportType::Name;
    std::optional<std::string> details;
};

struct ClubChatPlayerDataObject : Record {
    REGISTERED(ClubChatPlayerDataObject)
public:
    Guid vantorId;
    std::optional<std::string> appId;
    DateTime rulesAccepted, blocked;
    int32_t numChatBans = 0;
    List<Guid> gameWideMessageIds, mutedPlayers;
    Guid lastMessageSeen;
};

}  // namespace torvex::game
