// Reports how the game is played. The boot creates it after login; until then every builder does nothing.
//
//     Analytics::SetCurrencyContext(Source::Car, Category::CarBuy, car.ModelName, id, tier, "");
//     Analytics::Car::Unlock(userCarId, car, CarReceivedSource::Shop);
//
// Names of events, keys and enumeration members are what the readers of the data rely on, odd ones too.
#pragma once

#include "core/events/event_router.h"
#include "game/data/enums.h"
#include "platform/analytics/payload.h"
#include "platform/service.h"

namespace torvex::game {

// Declarations are enough here, since the signatures below use these types through Shared or by
// reference. Code that looks inside one has to include its definition.
struct AnalyticsSaveData;
struct BattlePassPlayerData;
struct CarData;
struct ClubSeason;
struct Goal;
struct LootCrateData;
struct Offer;
struct OfferReceipt;
struct Prizes;
struct Refunds;
struct TXBattlePass;
struct TXClub;
struct UpgradeAugmentsData;
struct UserAugment;
struct UserCar;

// The builders are static functions in nested structs, so features report without holding an
// object. What must last between events lives in the instance or in static members: the
// subscriptions, the currency context, and notes such as the purchase source or the table being
// downloaded. Several builders rely on such a note being set beforehand.
class Analytics : public VantorSingleton<Analytics> {
    REGISTERED(Analytics)
public:
    using Payload = TextPayload;
    static constexpr const char *None = "None", *Zero = "0", *One = "1", *Yes = "YES", *No = "NO";
    // Values stored under a key or path are found again only by the same string, so a changed one
    // loses what earlier runs have kept.
    static constexpr const char *HasBroadcastPredictionPayerPrefsKey = "HasBroadcastPredictionPayer",
                                *AppOpenKey = "AppOpen", *SaveDataFilePath = "/analyticsSaveData.dat";
    // Matches the runs Cash1 to Cash6, Gold1 to Gold6 and Gold1Offer to Gold6Offer among the
    // categories below. A seventh product needs new members there as well.
    static constexpr int kNumCurrencyIAPs = 6;

    void OnCreate() override;
    void OnAppPause(bool isPaused) override;
    void OnDestroy() override;

    // ---- the run
    static void StartAttributionSession();
    static void SetAppOpen();
    // Has to come before anything that reads AnalyticsSaveData, which is null until then.
    static void UserUpdate(float bootSeconds);  // once in each boot; loads the save file
    // Firebase limits the length of user properties. The result is a new payload, so the one
    // passed in keeps its full values for other uses.
    static Payload TrimFirebaseUserProperties(const Payload& properties);
    static void DestroyDataFile();
    // The type needs game:: in front, because inside the class the plain name means this member.
    static Shared<game::AnalyticsSaveData> AnalyticsSaveData;  // none until the user update

    // ---- what the screens tell; names are empty where nothing is open
    struct OpenScreens {
        std::string previous, current, popup;
        bool isSplashLoading = false;  // the current screen is the splash, and it has a target
        std::string splashScene, splashScreen;
    };
    // A plain function pointer takes a free function or a lambda without captures. It is null
    // until somebody sets it, so check before calling. The result is a copy and doesn't follow
    // later changes of screen.
    static inline OpenScreens (*describeScreens)() = nullptr;  // app/connect_layers.cpp
    static inline float LastSplashScreenShowTime = 0, LastSplashScreenHideTime = 0;  // real seconds

    // ---- currencies: a feature sets the context, and the profile's changes that follow are booked on it
    // clang-format off
    NESTED_ENUM(CurrencyContextSource, int32_t, None = -1, Campaign, Car, Crate, DailyReward, FTUE, Fuel, Hub, Offer,
        PvE, PvG, PvM, Shop, Ads, Smash, Club, TorvexPass)
    NESTED_ENUM(CurrencyContextCategory, int32_t, None = -1, CampaignRaceReward, CarBuy, CarBuyCustomisations, CarSell,
        CarSellAugments, CarSkipUpgrade, CarStartUpgrade, CarBuyResource, CarBuyResources, CarStartFusion,
        CarSkipFusion, Cash1, Cash2, Cash3, Cash4, Cash5, Cash6, CrateBronze, CrateSilver, CrateGold, CrateResource,
        CrateFusion, CustomisationCredits, DailyReward, FTUEStarterCar, FTUETierCar, FTUEOffroadCar, FuelBuy, Gold1,
        Gold2, Gold3, Gold4, Gold5, Gold6, KeysBronze, KeysGold, KeysSilver, KeysResource, KeysFusion,
        OfferStandardLockedBox, OfferStandardOffer, OfferStarterLockBox, OfferStarterOffer, PvEEventPrize,
        PvERaceReward, PvERegistration, PvEBuyTickets, PvGEventPrize, PvGRaceReward, PvGRegistration, PvGBuyTickets,
        PvGRematchForGold, PVGRematchForAd, PvGRetryForGold, PVGRetryForAd, PVGAdForTicket, PvMRaceReward,
        PvMStageReward, PvMRegistration, PvMBuyTickets, AdsLadderCash, SmashRaceReward, Gold1Offer, Gold2Offer,
        Gold3Offer, Gold4Offer, Gold5Offer, Gold6Offer, ClubCreate, ClubSeasonPrize, TorvexPassBuyLevel,
        TorvexPassLevelUpPrize, TorvexPassSwapGoal)
    // clang-format on
    static void SetCurrencyContext(CurrencyContextSource source, CurrencyContextCategory category,
                                   const std::string& name = "", const std::string& id = "",
                                   const std::string& tier = "", const std::string& type = "");
    // The type, the index and the sale flag together pick one member. Gold has a run of its own
    // for sales, Cash has none, so the flag can't lead to a Cash offer.
    static CurrencyContextCategory CurrencyContextCategoryForCurrencyType(Currency::Type type,
                                                                          int currencyIAPIndex, bool isSale);
    static void RestorePurchasesStarted() { Send("RestorePurchases.Started"); }

    // ---- crates, gifts, augments and fusion
    NESTED_ENUM(CrateOpenedSource, int32_t, Shop, Ads, SmashEvent)
    static void CrateContentsViewed(const Shared<LootCrateData>& crate);
    // Fields that just one source knows go into supplemental, which is empty unless given.
    static void CrateOpened(const Guid& crateId, const std::string& crateName, const Shared<Prizes>& prizes,
                            const Shared<Refunds>& refunds, CrateOpenedSource source,
                            const Payload& supplemental = {});
    static void DailyReward(int dayCollected, const Shared<Prizes>& prizes, const Shared<Refunds>& refunds);
    static void AugmentUnlock(const UserAugment& userAugment, const UpgradeAugmentsData& augment);
    static void AugmentSold(const UpgradeAugmentsData& augment, int quantity);
    // Start, skip and completion of a fusion take the same userCarId, by which they can be
    // matched. The cars used up are passed only at the start.
    static void StartFusion(const Guid& userCarId, const Shared<CarData>& fusedCar,
                            const std::vector<Shared<UserCar>>& carsUsed);
    static void SkipFusion(const Guid& userCarId, const Shared<CarData>& fusedCar,
                           const std::string& timeRemaining);
    static void CompleteFusion(const Guid& userCarId, const Shared<CarData>& fusedCar);

    // ---- the device and the player's choices
    static void MemoryPressure(float megabytes);
    static void TermsOfServiceAccepted(const std::string& dateTime);
    static void AllowAppTracking(bool isAllowed);
    static void TiltControlsToggle(bool isOn);
    static void AccountDeleted() { Send("AccountDeleted"); }

    // ---- builders by feature; those without a definition below have a header of their own
    struct Ads;
    // Declared inside the class and defined outside it, as Analytics::Car for example. A new
    // builder needs its declaration here before any header can define it.
    struct AR;
    struct Boot;
    struct Car;
    struct Clubs;
    struct DatabaseAsset;
    struct Error;
    struct Flow;
    struct ForceUpdate;
    struct FTUE;
    struct FuelOut;
    struct GDPR;
    struct NetworkRequest;
    struct Notifications;
    // From here on, Offer inside the class means this builder. The offer itself has to be written
    // game::Offer.
    struct Offer;
    struct SocketRequest;
    struct TorvexPass;
    struct UI;
    struct VantorCampaigns;
    struct ZevoCrossPromo;
    // Incomplete for those who include just this header: a call also needs the header named here.
    struct Race;       // race_analytics.h
    struct LiveEvent;  // live_event_analytics.h, like the next four
    struct MilestoneEvents;
    struct PvELadder;
    struct PvGEvents;
    struct SmashEvents;

    // ---- sending, to all providers
    static void Send(const std::string& eventName, const Payload& payload = {});
    // Builds the payload only when there is somebody to send it.
    static void Report(const std::string& eventName, const std::function<void(Payload&)>& fill);

    // Source and category can be read from outside; name, id, tier and type can't.
    CurrencyContextSource ContextSource() const { return m_currencyContextSource; }
    CurrencyContextCategory ContextCategory() const { return m_currencyContextCategory; }

private:
    void OnABTestDataReceived();
    void SubscribeToPurchases();
    void SubscribeToCurrencies();
    // The old and new values give both direction and size: from 500 to 350 is a spending of 150.
    // The function is const, so it doesn't write the context members itself.
    void SendCurrencyChangedAnalytics(const std::string& currency, int oldValue, int newValue) const;
    void AddDefaultCurrencyPayload(Payload& payload, const std::string& currency, int amount) const;

    std::vector<RouterSubscription> Subscriptions;
    // None is -1 in both enums, so a context that was never set can't be taken for the first real
    // member, which is 0.
    CurrencyContextSource m_currencyContextSource = CurrencyContextSource::None;
    CurrencyContextCategory m_currencyContextCategory = CurrencyContextCategory::None;
    std::string m_currencyContextName, m_currencyContextId, m_currencyContextTier, m_currencyContextType;
};

// ---------------------------------------------------------------- economy (economy_analytics.cpp)

struct Analytics::Car {
    using Model = Shared<CarData>;
    // The id stands for the player's own car and the CarData for its model, so two cars of one
    // model can be told apart.
    static void Unlock(const Guid& userCarId, const Model& car, CarReceivedSource userCarSource);
    // The three lists run in parallel: entry i of each describes the same resource, so they need
    // equal lengths and the same order. An upgrade without resources has three empty lists.
    static void Upgrade(const Guid& userCarId, const Model& car, CarUpgradeType upgradeType, int upgradeLevel,
                        int upgradeCashCost, const std::vector<Guid>& resourcesIDs,
                        const std::vector<std::string>& resourcesNames,
                        const std::vector<int32_t>& resourcesAmounts);
    static void UpgradeSkip(const Guid& userCarId, const Model& car, CarUpgradeType upgradeType,
                            int upgradeLevel, int skipCost);
    // Three prices of type int follow each other, so swapping cash, gold and credits would compile
    // without complaint. Keep to this order.
    static void Customise(const Guid& userCarId, const Model& car, const std::string& customisationKey,
                          const std::string& customisationName, int cashCost, int goldCost,
                          int customisationCreditCost);
    // Takes the whole car and not just its id, so the caller has to hold on to it until the sale
    // is reported.
    static void Sold(const Shared<UserCar>& userCar, const Model& car);
};

// Within this struct the name Offer means the struct itself, hence game::Offer in the parameters.
struct Analytics::Offer {
    NESTED_ENUM(Location, int32_t, Unknown = -1, Hub, PvERace, PvERegistration, PvGRace, PvGRegistration,
                Shop)
    // With the offer's receipt, when the player has one.
    static void Open(const Shared<game::Offer>& offer, const Shared<OfferReceipt>& receipt,
                     Location location);
    // Takes the same arguments as Open, so views and purchases of an offer can be compared by
    // location.
    static void Purchased(const Shared<game::Offer>& offer, const Shared<OfferReceipt>& receipt,
                          Location location);
    static std::string TimeRemaining(const Shared<game::Offer>& offer, const Shared<OfferReceipt>& receipt);
};

struct Analytics::FuelOut {
    static void Empty();
    // Both arguments are int, so mind the order: fuel first, then cost.
    static void Error(int fuel, int cost);
    static void FreeRefill() { Send("FuelOut.FreeRefill"); }
};

struct Analytics::Ads {
    static void AdError(const std::string& showAdResult, int errorCode, const std::string& errorMessage);
    static void AdStarted();
    // The amount is text here, unlike the whole numbers in most economy events, so the caller
    // formats it.
    static void AdWatched(const std::string& rewardType, const std::string& adRewardAmount,
                          const std::string& adPlacement);
    // The revenue is a bare number without a currency. Figures can be added up only if callers use
    // the same unit.
    static void AdRevenuePaid(double revenue, const std::string& networkName, const std::string& placement,
                              const std::string& countryCode);
    static void TargetedAdsAccepted(const std::string& dateTime);
    static void TargetedAdsDeclined(const std::string& dateTime);
};

// Nothing is sent without the pass or the player's data.
struct Analytics::TorvexPass {
    NESTED_ENUM(PurchaseSource, int32_t, None = -1, HubPopUp, Store, TorvexPassScreen,
                TorvexPassLevelUpScreen, TorvexPassChallengeScreen)
    NESTED_ENUM(BattlePassType, int32_t, None = -1, Pro, Veteran, VeteranUpgrade)
    using Pass = Shared<TXBattlePass>;
    using PlayerData = Shared<BattlePassPlayerData>;

    // Purchased has no parameter for the source, so this has to be called before the purchase is
    // reported. Until the first call it is None.
    static void SetPurchaseSource(PurchaseSource source) { m_purchaseSource = source; }
    static void Purchased(const Pass& pass, const PlayerData& playerData, BattlePassType battlePassType);
    static void Reward(const Pass& pass, const PlayerData& playerData,
                       const std::vector<int32_t>& prizeIndexArray, const Shared<Prizes>& prizes,
                       const Shared<Refunds>& refunds, bool claimedAllPrizes);
    // The level is the one that the player's points give.
    static void ChallengeComplete(const Pass& pass, const PlayerData& playerData, int level, const Goal& goal,
                                  bool isWeekly);

private:
    static inline PurchaseSource m_purchaseSource = PurchaseSource::None;
};

struct Analytics::Clubs {
    using Club = Shared<TXClub>;
    static void Join(const Club& club);
    static void Share(const Club& club);
    static void Created(const Club& club, int goldCost);
    // Leave is about the player himself, and kicked tells whether he was put out. Kicked names a
    // member by id and takes that member's points.
    static void Leave(bool kicked, const Club& club, int64_t clubPoints, int64_t userPoints,
                      int leaderboardPos);
    static void Kicked(const Club& club, const Guid& memberID, int64_t memberPoints);
    static void ClubPointsReceived(const Club& club, int64_t pointsReceived,
                                   const Shared<ClubSeason>& season);
    // The tier is the index of the season's reward tier for the club's position; -1 for none.
    static void SeasonRewards(const Club& club, int clubPoints, int clubPos, int64_t playerPoints,
                              int64_t playerPos, const Guid& seasonId, const Shared<ClubSeason>& season,
                              int rewardTierIndex, const Shared<Prizes>& seasonPrizes,
                              const Shared<Refunds>& seasonRefunds);
};

// ---------------------------------------------------------------- start, tutorial and services (flow_analytics.cpp)

struct Analytics::Flow {
    static void FirstBoot() { Send("Flow.FirstBoot"); }
    static void AgeGateComplete(const std::string& ageGroup);
};

struct Analytics::GDPR {
    static void PopUp(bool decisionMade, int count, const std::string& source, bool previousDecision);
};

struct Analytics::Notifications {
    static void NotificationsUserProperty(bool notificationsEnabled);
};

// A dialog that comes before the facade is reported by the next boot.
struct Analytics::ForceUpdate {
    // A preference outlives the run, which a static member doesn't; that carries the dialog over
    // to the next boot. An update of the game may lie between the two, so a new version has to use
    // the same key.
    static constexpr const char* kForceUpgradePlayerPrefsKey = "ForceUpgradeRequired";
    static void TryLogPopup();
    static void TryLogCachedPopupEvent();
};

struct Analytics::Boot {
    NESTED_ENUM(FirstInteractionLocation, int32_t, TermsAndConditionsPopup, TargetedAdsPopup, SunsetPopup,
                HomeScreen)
    static inline bool PerformedUpdate = false;  // newer tables were downloaded in this run
    // There is one start time and one sum, so a popup has to be closed before the next one is
    // opened. Popups of 5 s and 3 s then make 8 s that can be told from the boot's own time.
    static void OpenedPopupDuringBoot();
    static void ClosedPopupDuringBoot();
    static void BootTime(FirstInteractionLocation firstInteractionLocation);  // only the first call counts

private:
    // A class has no special access to the private members of a struct nested in it, so Analytics
    // needs this to reach the fields below.
    friend class Analytics;
    // Not stored anywhere by its declaration: it starts as false in each run, so each run can
    // report its own boot.
    static inline bool m_hasSentBootTime = false;
    static inline double m_startedShowingPopup = 0, m_timeSpentInBootPopups = 0;
};

struct Analytics::FTUE {
    NESTED_ENUM(InfoType, int32_t, Boss, BossLadder, Ladder, EasyMoney, Daily, ClassDaily, DoublePayout, PvE,
                PvG, Resources, Augments, CarImports, Customisation, PvM)
    static void Launch() { Send("Ftue.1.launch"); }
    // Car::Upgrade wants the car, its id and the costs; for the tutorial the kind and level are
    // enough.
    static void Upgrade(CarUpgradeType upgradeType, int upgradeLevel);
    // A step is known by story and step together. CompleteStep takes the same pair, so a start
    // without its completion shows where a player stopped.
    static void StartStep(FTUEStory story, FTUEStep step);
    static void CompleteStep(FTUEStory story, FTUEStep step);
    static void InfoPopup(InfoType infoType);
};

struct Analytics::UI {
    // A higher number widens the group of players whose screens ScreenOpen reports, and with it
    // the number of events.
    static constexpr int kNumDaysToLogScreenOpenEvents = 3;
    static void ScreenOpen(const std::string& screenName,
                           const Payload& payload = {});  // of new players only
    static void SocialOpen(const std::string& screenName, const Payload& payload = {});
};

struct Analytics::DatabaseAsset {
    // The download events below take no table name, so set this before DownloadStarted and leave
    // it until the download has ended. There is room for one table, so two downloads at once
    // couldn't be told apart.
    static std::string AssetType;                       // the table that is being downloaded
    // Being optional, it tells "never set" from an empty text. The setter takes a string and so
    // can't clear it; that takes an assignment of nullopt.
    static std::optional<std::string> TriggerLocation;  // what made the game ask for newer tables
    static void SetTriggerLocation(const std::string& location);

    static void DownloadStarted();
    static void DownloadCompleted(float sizeInMegabytes, float completionTime);
    // Both sizes are needed to see how far it got: 2 of 8 megabytes is a break after a quarter.
    static void DownloadFailed(float sizeInMegabytes, float downloadedDataInMegabytes,
                               const std::string& failureReason);
    // Saving is a step of its own after the download: a table may arrive whole and still not be
    // written.
    static void SaveCompleted();
    static void SaveFailed(const std::string& failureReason);
    // Hands over the function instead of a finished payload, so Report can skip the work when
    // nobody sends. AddContentVersion is public, and other events can add the same fields with it.
    static void ContentVersionUpdated() { Report("ContentVersion.Updated", &AddContentVersion); }
    static void AddContentVersion(Payload& payload);
};

struct Analytics::Error {
    static void RaceLoad(const std::string& errorMessage);
};

struct Analytics::NetworkRequest {
    // The caller builds the payload before the call, so unlike with Report that work is done even
    // when nobody sends it.
    static void InProgress(const Payload& payload) { Send("NetworkRequest.InProgress", payload); }
    static void Failed(const Payload& payload) { Send("NetworkRequest.Fail", payload); }
};

struct Analytics::SocketRequest {
    // Differs from NetworkRequest just in the event names, which keep the two kinds of traffic
    // apart.
    static void InProgress(const Payload& payload) { Send("SocketRequest.InProgress", payload); }
    static void Failed(const Payload& payload) { Send("SocketRequest.Fail", payload); }
};

struct Analytics::AR {
    static void ARModeStarted() { Send("AR.Started"); }
    static void ScreenshotTaken() { Send("AR.ScreenshotTaken"); }
};

struct Analytics::VantorCampaigns {
    // Holds its own copies of the texts, so a report doesn't depend on how long the campaign's
    // source lives.
    struct Campaign {
        std::string id, name;
        int version = 0;
        std::string ctaType, ctaTarget;
    };
    // Without a campaign, pass nullopt: a default Campaign would look like a real one with empty
    // texts and version 0.
    static void CampaignOpened(const std::optional<Campaign>& campaign);
    static void CallToActionPressed(const std::optional<Campaign>& campaign);
};

// Shares the campaigns' event names; "Type" tells them apart.
struct Analytics::ZevoCrossPromo {
    static void PromoTriggered(const std::string& gameName, const std::string& placement);
    // Takes neither game nor placement, unlike the two beside it, so its arguments alone don't
    // tell which promotion was pushed.
    static void PromoButtonPushed();
    static void PromoButtonClickThrough(const std::string& gameName, const std::string& placement);
};

}  // namespace torvex::game
