// Clubs and their seasons. Member names are the keys.
#pragma once

#include "game/data/events/live_event.h"

namespace torvex::game {

ENUM(ClubJoinType, int32_t, None = -1, Open, InviteOnly, Closed)
ENUM(ClubSeasonState, int32_t, None = -1, Scheduling, Running, Awarding, Awarded, RetryAwarding, Finished,
     Seeding, RoundEnd, BetweenRounds, Killed)

struct Club : Record {
    REGISTERED(Club)
public:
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
    std::optional<std::string> backgroundName{kDefaultBackground};
    Shared<ColorDto> backgroundColor;
    std::optional<std::string> iconName{kDefaultClubIcon};
    Shared<ColorDto> iconColor;
    int64_t clubPointsTotal = 0;
    bool hidden = false;  // its name is not shown
    bool nameAndDescLocked = false;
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
