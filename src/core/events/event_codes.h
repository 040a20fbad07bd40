// The codes of the event bus. The sender of a code decides which payload it carries. Equal numbers of two
// enumerations are different events.
#pragma once

#include "core/shape.h"

namespace torvex {

enum class GameEventCode : int32_t;  // game_event_codes.h

// clang-format off

// What the player did on the screens, for code that has to react to it.
ENUM(GameUIEventCode, int32_t, None = -1,
    CarSell, CarSelected, CarCaptureSaved, CarSelectedInShop, CarsSelectedForSlot, CarFusionStarted,
    CarFusionSucceeded, CarFusionFailed, CustomisationSelectorTabChanged, RaceUpgradeRequested,
    RaceUnavailable, RaceSelected, RaceStarted, AugmentApply, AugmentRemove, ManufacturerSelected,
    ManufacturersApplied, TierSelected, TiersApplied, CarClassSelected, CarClassesApplied,
    UnlockedLockedFilterSelected, UnlockedLockedFilterApplied, UniquenessFilterSelected,
    UniquenessFilterApplied, ResetFilter, ResetSort, FilterApplied, SortSelected, SortApplied, BeginDrag,
    EndDrag, Drop, StraightRoadTest_SurfaceChanged, TopBar_Lock, TopBar_Unlock, TopBar_Hide, TopBar_Show,
    HUD_Enable, HUD_Reset, EasyMoneyRaceSelected, FTUE_ShowBoostOverlay, FTUE_ShowDriftOverlay,
    FTUE_SteeringButtonClicked, Option_Toggled, Shop_ChangeTab, Shop_GoToLootOverlay, Frontend_GoToScreen,
    BlurredBackground_Active, FacebookPopup_ServerLogInSuccess, StringSelectScrollItemSelected,
    LiveEvent_FocusFinished, LiveEvent_Selected, WorldMap_GoToEvent, CarLadderRoundSelected,
    TierEventSelected, FindClub_ClubSelected, SwipeButtonAnimEvent, RewardsAnimationFinished,
    LootCrateRewardsAnimationFinished, ClubSearchFilterReset, ClubSearchFilterApplied,
    PvGTestRaceCarUpgradeValueChanged, PvGTestRaceCarAugmentValueChanged, DailyPopup_EnableToggles,
    DailyNewsOverlay_CampaignSelected, HUD_ShowCheckpointMissed, HUD_ShowLapComplete, EventHub_EventSelected,
    CarModelNamesSelected, CarModelNamesApplied)

// Moves between screens, popups and overlays, and how far each of them has come.
ENUM(VantorUIEventCode, int32_t, None = -1,
    GoToScreen, OpenPopup, ClosePopup, CloseAllPopups, Back, RaycastAndBack, ScreenOpened,
    CloseUnusedOverlays, OpenOverlay, CloseOverlay, Prewarm, FindUITag, RefreshContent, ScreenCreated,
    ScreenClosed, PopupOpened, PopupClosed, HapticFeedback, OverlayOpened, OverlayClosed,
    ScreenWillTransitionIn, PopupWillTransitionIn, OverlayWillTransitionIn, ScreenHasTransitionedIn,
    PopupHasTransitionedIn, OverlayHasTransitionedIn, ScreenWillTransitionOut, PopupWillTransitionOut,
    OverlayWillTransitionOut, ScreenHasTransitionedOut, PopupHasTransitionedOut, OverlayHasTransitionedOut,
    DestroyScreen, DestroyPopup, DestroyOverlay, DestroyAllScreens, DestroyAllPopups, DestroyAllOverlays,
    DestroyAllScreensWithoutPrewarm)

// Sounds that the UI asks for; the payload is the name of the sound.
ENUM(VantorAudioEventCode, int32_t, None = -1, PlayOneShotSound, StopOneShotSound)

// Settings of the developers' test races.
ENUM(TestRaceUIEventCode, int32_t, None = -1,
    CarChanged, CarUpgradeLevelChanged, CarUpgradeAugmentChanged, TrackChanged, RaceEventChanged,
    EventModeChanged, SmashEventToggled, StatsSavePathChanged, FastestRacingLineToggled, GhostModeToggled,
    PickSplineSideToggled, GhostCarChanged, ConfigureMainCar, ConfigureGhostCar)

// The season pass of this game.
ENUM(TXBattlePassEventCode, int32_t, None = -1, ClaimPrizesReceived)

// The season pass.
ENUM(BattlePassEventCode, int32_t, None = -1,
    GoalComplete, BattlePassChanged, PlayerDataChanged, Network_ReceivedBattlePass,
    Network_ReceivedBattlePassData, Network_ReceivedBattlePassPlayerData, Network_ReceivedClaimPrizes)

// The lasting connection to the backend.
ENUM(SocketEventCode, int32_t, None = -1,
    Network_SocketConnectionFail, Network_SocketRequestFailed, Network_RequestMissingMessage)

// Clubs: their channel, what the backend sent, and what changed in the player's own.
ENUM(ClubEventCode, int32_t, None = -1,
    Network_ClubSocketFailedToConnect, Network_ClubSocketAttemptingConnection, Network_ClubSocketOpen,
    Network_ClubSocketClosed, Network_ClubSocketChannelJoined, Network_ClubSocketChannelLeft,
    Network_ClubSocketConnectionFail, Network_ReceivedClubsConfig, Network_ReceivedFakeClub,
    Network_ReceivedUserClub, Network_ReceivedUserClubSync, Network_ReceivedMemberStatusUpdate,
    Network_ReceivedMemberLeaveClub, Network_ReceivedLeaveClub, Network_ReceivedClubLeaderboardDeltas,
    Network_ReceivedKickMember, Network_ReceivedPromoteMember, Network_ReceivedDemoteMember,
    Network_ReceivedJoinClubError, Network_ReceivedCreateClubError, Network_ReceivedMemberJoin,
    Network_ReceivedUserClubPointsPrize, Network_InviteSendSuccess, Network_InviteSendFailed,
    Club_ConfigReceived, Club_UserClubReceived, Club_UserWillLeaveClub, Club_UserClubLeft,
    Club_SearchReceived, Club_UserClubCreated, Club_UserClubJoined, Club_UserClubEdited,
    Club_UserClubPointsUpdated, Club_MembersReceived, Club_MembersStatusReceived,
    Club_MembersLeaderboardReceived, Club_MembersLeaderboardUpdated, Club_MemberKicked, Club_MemberRemoved,
    Club_MemberPromoted, Club_MemberDemoted)

// The player reported a club, or somebody in one.
ENUM(ClubReportingEventCode, int32_t, None = -1, Club_Reported, Player_Reported)

// Club seasons: ranks and rewards.
ENUM(ClubSeasonLeaderboardEventCode, int32_t, None = -1,
    Network_ReceivedClubSeason, Network_ReceivedClubGlobalLeaderboard,
    Network_ReceivedClubGlobalLeaderboardRank, Network_ReceivedClubSeasonReward,
    Network_ReceivedClubSeasonClaimReward, Club_UserClubRankUpdated, Club_SeasonLeaderboardUpdated,
    Club_SeasonUpdated, Club_SeasonRewardUpdated, Club_SeasonClaimReward)
// clang-format on

}  // namespace torvex
