// The codes of the event bus. The sender of a code decides which payload it carries. Equal numbers of two
// enumerations are different events.
#pragma once

#include "core/shape.h"

namespace torvex {

// clang-format off

// What happened in the game. Network_Received… says that data of the backend has arrived, the others that the
// state of the game has changed.
ENUM(GameEventCode, int32_t, None = -1,
    Save_Reset,
    Car_CaptureRuntimePanel, Car_CaptureRuntimeThumbnail, Car_CustomisationVisualsChanged,
    Car_CustomisationAppliedToProfile, Car_CustomisationDeleteSavedCaptures, Car_LiveCarDataUpdated,
    IAP_PurchaseStarted, IAP_PurchaseComplete, IAP_PurchaseRestored, IAP_PurchaseFailed,
    IAP_PurchaseDeferred, IAP_PurchaseCancelled, IAP_ValidationSucceeded, IAP_ValidationFailed,
    IAP_StoreUnavailable, IAP_StoreAvailable, IAP_RestoreFinished, IAP_RestoreFailed,
    Race_Started, Race_Finished, Race_Quit, Race_Debug_OpponentCreated,
    Opponent_FinishedRace,
    Network_SyncStarted, Network_SyncSucceeded, Network_SyncFailed, Network_PVGTicketAdCompleted,
    Network_PVGRematchAdCompleted, Network_RaceRematchAdCompleted, Network_RequestStarted,
    Network_RequestSucceeded, Network_RequestRequeued, Network_RequestFailed, Network_ReceivedOfferwall,
    Network_ReceivedFuel, Network_ReceivedFuelCost, Network_ReceivedFuelRegenTime, Network_ReceivedUserCars,
    Network_ReceivedUserCar, Network_ReceivedUserCarUpgrade, Network_ReceivedUserProfile,
    Network_ReceivedUserTiers, Network_ReceivedUserTier, Network_ReceivedUnlockedUserTiers,
    Network_ReceivedDailyReward, Network_ReceivedDailyRewardConfig, Network_ReceivedUserAugments,
    Network_ReceivedUserAugment, Network_ReceivedUserResources, Network_ReceivedUserResource,
    Network_ReceivedOffers, Network_ReceivedOfferReceipts, Network_ReceivedUnequippedCustomisations,
    Network_ReceivedRewardedAd, Network_ReceivedFTUEProgress, Network_ReceivedPVELadders,
    Network_ReceivedPVELaddersPlayerData, Network_ReceivedPVGConfig, Network_ReceivedPVGEvents,
    Network_ReceivedPVGEventsPlayerData, Network_ReceivedPVGRematch, Network_ReceivedPVGTicket,
    Network_ReceivedAdRematch, Network_ReceivedSmashEvents, Network_ReceivedSmashEventsPlayerData,
    Network_ReceivedMilestoneEvents, Network_ReceivedMilestoneEventsPlayerData,
    Network_ReceivedManufacturerFusionCredits, Network_ReceivedManufacturerFusionCredit,
    Network_ReceivedManufacturerFusionCreditPrize, Network_ReceivedCarLiveData,
    Network_ReceivedResourceShopItem, Network_ReceivedLiveConfigData, Network_ReceivedEventLinkedOffer,
    Network_ReceivedEventLinkedOffers, Network_ReceivedContentVersion,
    UserCar_CarAdded, UserCar_CarRemoved, UserCar_CarsChanged, UserCar_GarageSlotChanged,
    UserCar_SelectedCarChanged, UserCar_CarUpgradesChanged, UserCar_CarUpgradeStarted,
    UserCar_CarUpgradeSkipped, UserCar_CarUpgradeFinished, UserCar_CarCustomisationsChanged,
    UserCar_CarCustomisationsUnequippedCustomisationApplied,
    UserCar_CarCustomisationsUnequippedCustomisationsChanged, UserCar_CarsSoldForFusionPoints,
    UserCar_CarFused, UserCar_CarLocked, UserCar_CarFusionSkipped, UserCar_CarSold,
    UserProfile_CashChanged, UserProfile_GoldChanged, UserProfile_XPChanged, UserProfile_LevelChanged,
    UserProfile_BronzeKeysChanged, UserProfile_SilverKeysChanged, UserProfile_GoldKeysChanged,
    UserProfile_TrophiesChanged, UserProfile_ResourceKeysChanged, UserProfile_FusionKeysChanged,
    UserProfile_CustomisationCreditsChanged, UserProfile_SocialNameToggled,
    UserTier_TiersChanged, UserTier_TierChanged, UserTier_TierAdded,
    Fuel_FuelChanged,
    DailyReward_DailyRewardConfigChanged, DailyReward_DailyRewardChanged, DailyReward_DailyRewardClaimed,
    UserAugment_AugmentsChanged, UserAugment_AugmentAdded, UserAugment_AugmentEquipped,
    UserAugment_AugmentUnequipped, UserAugment_RequestAugmentTransfer, UserAugment_AugmentsSold,
    UserAugment_AugmentsUnequippedByFusion, UserAugment_AugmentsUnequippedBySell,
    UserAugment_RemoveFusionFeederCarAugments, UserAugment_EmptyUpgradeSlotOpened,
    UserResource_ResourcesChanged, UserResource_ResourceChanged,
    RaceEnd_ReceivedRewardsBreakdown, RaceEnd_ReceivedRacePrizes, RaceEnd_ReceivedLevelUpPrizes,
    RaceEnd_RefreshRaceHistory,
    LootCrates_ReceivedLootCratePrizes,
    Offers_OfferExpired, Offers_OfferTriggered, Offers_OfferClaimed,
    RewardedAd_RewardedAdChanged, RewardedAd_RewardedAdStarted, RewardedAd_RewardedAdFinished,
    RewardedAd_RewardedAdFailed,
    FTUE_StepStarted, FTUE_StepCompleted, FTUE_ProgressChanged,
    LiveEvents_ReceivedEvents, LiveEvents_SyncedEvents,
    PVE_EventRemoved, PVE_RegisteredForLadder, PVE_RefilledTicketsForLadder, PVE_CompletedLadder,
    PVG_EventRemoved, PVG_RegisteredForEvent, PVG_RefilledTicketsForEvent, PVG_ReceivedLeaderboard,
    PVG_ReceivedRaceHistory, PVG_MatchmakeSuccess, PVG_ClaimedPrizes, PVG_EventEnded,
    Smash_EventRemoved, Smash_EventEnded,
    Milestone_EventRemoved, Milestone_EventEnded, Milestone_RegisteredForEvent, Milestone_RefilledTickets,
    Milestone_Completed,
    ManufacturerFusionCreditsChanged, ManufacturerFusionCreditChanged,
    AR_Entered, AR_Exited,
    Boot_SceneReady,
    TiltControls_Off, TiltControls_On, RearViewMirror_Off, RearViewMirror_On, SwapNitrousChanged,
    ShowHudOptionChanged, ShowOpponentTagOptionChanged, ShowOpponentGhostOptionChanged,
    ShowRacingLineOptionChanged, ShowTorvexPointsOptionChanged,
    ResourceShop_DataChanged,
    Shop_GoldOfferDatesChanged,
    Campaign_Seen,
    MoreGamesPanelOpened)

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
