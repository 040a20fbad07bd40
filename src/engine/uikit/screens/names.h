// Screens, popups and overlays by their names, and the small choices that their templates make. A new one needs
// only its template: see AddNamesOfContent.
#pragma once

#include "engine/uikit/screens/serializable_enum.h"

namespace torvex {

// clang-format off
OPEN_ENUM(ScreenNames, int32_t,
    None, SplashScreen, EmptyScreen, HUD, CarScreen, UpgradeScreen, ShopScreen, WorldMapScreen,
    CustomisationScreen, InventoryHomeScreen, CarDeliveryScreen, OptionsScreen, ResultScreen,
    BonusRewardsScreen, PvGEventOpponentSelectScreen, PvGEventResultsLeaderboardScreen,
    InventoryCarsScreen, InventoryAugmentsScreen, InventoryResourcesScreen,
    InventoryFusionCreditsScreen, FusionScreen, SuperBoostScreen, ARViewerScreen, TestRaceScreen,
    RepeatedTestRaceScreen, GhostViewerScreen, TestRaceEndScreen, ClubEditorScreen,
    TestRaceSimpleScreen, ClubScreen, FindClubScreen, HubPhotoScreen, TorvexPassScreen,
    SmashCrateRewardScreen, ItalyMapScreen, AirportSplashScreen, PvGTestRaceScreen,
    EventHubScreenNew, PrivacySettingsScreen)

OPEN_ENUM(PopupNames, int32_t,
    None, RacePopup, OutOfFuelPopup, CarSelectPopup, InstallAugmentPopup, LootCrateRewardPopup,
    ManufacturerSelectPopup, MessagePopup, SuperBoostRaceIAPPopup, LevelUpRewardPopup,
    IAPBlockerPopup, ConfirmationPopup, PauseRacePopup, MiniShopPopup, LootCrateInfoPopup,
    DailyRewardsPopup, RewardsPopup, RateTheAppPopup, CarFilterPopup, BossPopUp,
    SelectCarSlotsPopup, InventorySellAugmentsPopup, HardRacePopup, FreeFuelPopup,
    ConfirmCarFusionPopup, FusionCompletePopup, OfferPopup, InventoryAddResourcesPopup,
    ConfirmCarFusionSkipPopup, FusionHelpPopup, GetResourcesPopup, CarsNotNeededToFusePopup,
    PvELadderRacePopup, PvELadderEventEndedPopup, LiveEventPurchaseTicketsPopup, PvGEventRacePopup,
    PvGEventTrophyPopup, AllowNotificationsPopup, RaceEventInfoPopup, FTUEInfoPopup,
    RewardedAdsPopup, PvGEventCompletePopup, FacebookPopup, EndOfCampaignPopup, SpinnerPopup,
    GetAllRequiredResourcesPopup, NotificationSettingsPopup, WideRacePopup, ResourceInfoPopup,
    RaceRewardPopup, CarRequiredPopup, ClubIconEditorPopup, ClubOptionsPopup,
    ClubMemberActionsPopup, ResourceShopConfirmationPopup, OffroadHelpPopup, TransferAugmentPopup,
    RefundedResourcesPopup, CarSortPopup, RetryRaceAdPopup, SmashEventRacePopup,
    SmashCrateInfoPopup, SmashEventIntroPopup, AirportPopup, TermsOfServicePopup, ItalyHelpPopup,
    ClubIntroPopup, ClubReportPopup, TestRaceCarSelectPopup, TargetedAdsPopup,
    ClubSearchFilterPopup, GoldSaleOfferPopup, PlayerReportPopup, ClubSeasonResultsPopup,
    CoupeHelpPopup, HalfFuelPopup, AdvancedOptionsPopup, TorvexPassLevelUpPopup,
    TorvexPassProPassUnlockedPopup, LootCrateContentsPopup, DailyPopup, SmashEventIntroPopupNew,
    SmashEventRacePopupNew, TorvexPassProPassPopup, TorvexPassIntroPopup,
    TorvexPassProPassLevelOneUnlockedPopup, TracksAndLapsHelpPopup, EventTypeInfoPopup,
    RegionWillSunsetAtPopup, DataUpdateRequiredPopup, IAPValidatedDeferredPopup,
    MilestoneEventRacePopup, ConvertedClubPointsPopup, AccountDeletionCodeEntryPopup,
    AccountDeletionConfirmedPopup, MilestoneEventCompletePopup, AccountDeletionPopup,
    MilestoneEventRewardsInfoPopup, AgeGatePopup, TargetedAdsPopupCCPA)

OPEN_ENUM(OverlayNames, int32_t,
    None, TopBar, FTUECarScreenOverlay, FTUEUpgradeScreenOverlay, SmallCarBar,
    NetworkRequestOverlay, HUDStraightRoadTestOverlay, ShopOffersOverlay, ShopCurrencyOverlay,
    ShopLootOverlay, ShopCarsFilterOverlay, ShopCarsSelectOverlay, FTUEHudOverlay,
    FTUERacePopupOverlay, FTUEDialoguePhoneOverlay, FTUEShopCarsFilterOverlay,
    FTUEShopCarsSelectOverlay, FTUESteeringOverlay, InventoryCarReorderOverlay,
    FTUEInventoryCarsScreenOverlay, FTUECarDeliveryScreenOverlay, FTUEInventoryHomeScreenOverlay,
    FTUEWorldMapScreenOverlay, ClubMembersOverlay, ClubSeasonLeaderboardOverlay, ClubChatOverlay,
    ClubRequestsOverlay, ClubBoostsOverlay, ShopResourcesOverlay, SocketRequestOverlay,
    TorvexPassRewardsOverlay, TorvexPassChallengesOverlay, FTUESmashEventRacePopupOverlay,
    FTUEAirportPopupOverlay, FTUEWideRacePopupOverlay, DailyNewsOverlay, DailyRewardsOverlay,
    DailyEventInfoOverlay, TorvexPassChallengeCompleteOverlay, FTUETorvexPassRewardsOverlay,
    FTUETorvexPassChallengesOverlay, FTUETorvexPassScreenOverlay, FTUEDialogueTracksAndLapsOverlay,
    FTUEEventHubScreenNewOverlay, CrossPromoOverlay)

// What the back key does on a screen.
ENUM(BackActionType, int32_t, None, Default, PreviousScreen, Close, GoToScreen, OpenPopup, RaycastSendBack)
ENUM(ScreenAnimationNames, int32_t, None, Default, TopBar, BottomBar, Custom)

ENUM(ButtonActionType, int32_t, None, GoToScreen, OpenPopup, OnBackButton, Close, Confirm, Cancel, Prev, Next,
     ToggleExpanded, ToggleSelected, QuitApp, Custom)
ENUM(ButtonAnimationNames, int32_t, None, Default, PressureSensitive, ToggleButton, TabButton, Custom)
ENUM(RapidActionType, int32_t, None, Primary, Secondary, Gas, Brake, Turbo, Handbrake, GearUp, GearDown, Left, Right,
     Up, Down, Jump, Defend, GoToScreen, OpenPopup, Custom)
ENUM(UITagNames, int32_t, None, Default, Button1, Button2, Button3, Custom)

// Sounds of the UI. None is not the first.
ENUM(SoundClipNames, int32_t,
    ApplyAugment, Back, BoostReady, BuyCash, BuyGold, BuyKeys, CarDelivery,
    CarDeliveryStarLongFinalStar, CarDeliveryStarShort, ClockTickingLoop, CloseFinish,
    ClubSeasonComplete, CollectHighValueBoxes, CollectLowValueBoxes, CollectMediumValueBoxes,
    Confirm, ConvertToFusionPoints, CrateAppear, DefaultButtonPress, FirstStarAchieved, FitUpgrade,
    FTUEPhoneLoop, FuseComplete, FuseConfirm, LevelUpSting, LighteningBarLoop, LighteningBarLoopEnd,
    LockCar, None, Pause, PopupClosing, PopupOpening, PreFinish, Purchase, PurchaseCar,
    PurchaseCustomisations, PurchaseFuel, PvGStartSequence, PvGTierDown, PvGTierUp,
    PvGTrophyTickingLoop, RaceGo, RaceObjectiveShow, RaceResultsBonusRewardShown,
    RaceResultsBonusSpinners, RaceResultsPanel, RaceResultsPanelSwoosh, RaceResultsScoreCounters,
    TorvexBonusGained, TorvexPassChallengeComplete, RewardCarTierA, RewardCarTierB, RewardCarTierC,
    RewardCarTierD, RewardCarTierS, RewardItem, ScreenOpening, SearchingForOpponent,
    SecondStarAchieved, SellCarOrAugment, StartRace, StartUpgradeTimer, SwapOrAddCarToGarage,
    ThirdStarAchieved, ThreeTwoOne, Unpause, WorldMapContentUnlock)
// clang-format on

// Makes known what only content names: rows of the sheet of texts, and templates called "…Screen", "…Popup" or
// "…Overlay" in a folder of screens. Right after Resources::Index.
void AddNamesOfContent();

using BackActionTypeClass = SerializableEnum<BackActionType>;
using ButtonActionTypeClass = SerializableEnum<ButtonActionType>;
using ButtonAnimationNamesClass = SerializableEnum<ButtonAnimationNames>;
using OverlayNamesClass = SerializableEnum<OverlayNames>;
using PopupNamesClass = SerializableEnum<PopupNames>;
using RapidActionTypeClass = SerializableEnum<RapidActionType>;
using ScreenAnimationNamesClass = SerializableEnum<ScreenAnimationNames>;
using ScreenNamesClass = SerializableEnum<ScreenNames>;
using SoundClipNamesClass = SerializableEnum<SoundClipNames>;
using UITagNamesClass = SerializableEnum<UITagNames>;

// An overlay that a screen opens or keeps closed, for good or once.
struct OptionalOverlayNamesClass {
    // RefreshOverlays in the screen base reads these entries before the screen's fixed list of
    // overlays. An active entry joins the overlays to open, and a disabled one takes a fixed
    // overlay of the same name out. A disabled entry doesn't cancel an active one, because only
    // the fixed list is checked against the disabled names. With TopBar and ShopOffersOverlay
    // fixed, TopBar disabled and ClubChatOverlay active, what opens is ClubChatOverlay and then
    // ShopOffersOverlay.
    REGISTERED_VALUE(OptionalOverlayNamesClass)
    NESTED_ENUM(StateName, int32_t, None, Active, Disabled, ActiveOneShot, DisabledOneShot)

    OverlayNamesClass Overlay;
    // None leaves the entry without effect. RefreshOverlays sets the two one-shot states back to
    // None as soon as it has read them, so they count for one refresh and must then be set again,
    // while Active and Disabled stay. An entry whose Overlay is None is skipped before its state
    // is read, so a one-shot state isn't used up there.
    StateName State = StateName::None;
};

// A layer of the scene, by its name.
struct VantorLayerName {
    // The name is kept, not an index. LayerIndex looks it up anew on each call, so a change to
    // m_name counts from the next call and there is no stored number to bring up to date.
    REGISTERED_VALUE(VantorLayerName)
    std::string m_name = "UI";
    // A failed lookup is turned into 0, so the result alone doesn't tell an unknown name from a
    // layer that really has index 0. A caller that must know the difference has to ask
    // Layers::Find, which keeps the two apart.
    int LayerIndex() const;  // 0 for a name that no layer has
};

// What GoToScreen carries. Going back leaves the target's own way back as it was.
struct EventPayloadGoToScreen {
    // Navigation::GoToScreen and VantorScreenBase::GoToScreenWithPayload fill this in as they were
    // given it, None included. The back key is stricter: OnBackButton returns before it sends
    // anything when its target is None.
    ScreenNames m_target = ScreenNames::None;
    // What the target is to show. A screen that leads to another fills it from
    // CreateScreenPayload, which gives nothing unless a subclass overrides it. It has a field of
    // its own here, whereas the data for a popup or an overlay travels as the second item of a
    // list, behind the name.
    Value m_payload;
    // OnBackButton sends false when the template's back action is GoToScreen; a press that leads
    // on through VantorScreenBase::GoToScreen sends true, as does Navigation::GoToScreen. The back
    // action PreviousScreen doesn't use this payload at all, since GoBack routes the Back event
    // instead.
    bool m_isForward = true;
};

}  // namespace torvex
