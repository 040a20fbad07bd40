// Finds the managers of the player's state, and the services that all share. The running game holds them; each function
// is defined in the folder that knows its manager.
#pragma once

#include "engine/engine.h"

namespace torvex {
class AsyncLoadDelegate;
class RoutineManager;
}  // namespace torvex

namespace torvex::game {

class CampaignsManager;
class CarCustomisationDatabase;
class CarCustomisations;
class CarImageCapture;
class CarImageCaptureLoadQueue;
class CurrencyAnimationManager;
class DailyRewardManager;
class DeepLinkManager;
class FTUEManager;
class FuelManager;
class GameLiveConfigManager;
class LanguageProfanityManager;
class LiveEventsManager;
class LootCratesManager;
class MilestoneEventManager;
class OffersManager;
class PVELadderManager;
class PVGEventManager;
class ResourceShopManager;
class RewardedAdsManager;
class SmashEventManager;
class TXClubManager;
class TXGameSocketManager;
class TorvexPassManager;
class UserAugmentsManager;
class UserCarManager;
class UserProfileManager;
class UserResourcesManager;
class UserTierManager;

class GameManagers {
public:
    // ---- the player: what he has, and how far he is
    static Ref<game::CurrencyAnimationManager> CurrencyAnimationManager();
    static Ref<game::DailyRewardManager> DailyRewardManager();
    static Ref<game::FTUEManager> FTUEManager();
    static Ref<game::FuelManager> FuelManager();
    static Ref<game::TorvexPassManager> TorvexPassManager();
    static Ref<game::UserProfileManager> UserProfileManager();
    static Ref<game::UserTierManager> UserTierManager();

    // ---- his cars and parts
    static Ref<game::UserAugmentsManager> UserAugmentsManager();
    static Ref<game::UserCarManager> UserCarManager();
    static Ref<game::UserResourcesManager> UserResourcesManager();
    static const Shared<game::CarCustomisationDatabase>& CarCustomisationDatabase();
    static game::CarCustomisations& CarCustomisations();
    static void SetupCustomisationsData();  // the looks of the player's cars; once, until a reset

    // ---- live events
    static Ref<game::LiveEventsManager> LiveEventsManager();
    static Ref<game::MilestoneEventManager> MilestoneEventManager();
    static Ref<game::PVELadderManager> PVELadderManager();
    static Ref<game::PVGEventManager> PVGEventManager();
    static Ref<game::SmashEventManager> SmashEventManager();

    // ---- clubs
    static Ref<game::TXClubManager> ClubManager();
    static Ref<game::LanguageProfanityManager> ProfanityManager();
    static Ref<game::TXGameSocketManager> SocketManager();

    // ---- the shop
    static Ref<game::LootCratesManager> LootCratesManager();
    static Ref<game::OffersManager> OffersManager();
    static Ref<game::ResourceShopManager> ResourceShopManager();
    static Ref<game::RewardedAdsManager> RewardedAdsManager();

    // ---- shared services
    static Ref<torvex::AsyncLoadDelegate> AsyncLoadDelegate();
    static Ref<game::CampaignsManager> CampaignsManager();
    static Ref<game::CarImageCapture> CarImageCapture();
    static Ref<game::CarImageCaptureLoadQueue> CarImageCaptureLoadQueue();
    static Ref<game::DeepLinkManager> DeepLinkManager();
    static Ref<game::GameLiveConfigManager> LiveConfigManager();
    static Ref<torvex::RoutineManager> RoutineManager();

protected:
    Shared<game::CarCustomisationDatabase> m_carCustomisationDatabase;
    std::shared_ptr<game::CarCustomisations> m_carCustomisations;
};

}  // namespace torvex::game
