// What the showroom's buttons do.
#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/clubs/club_manager.h"
#include "game/data/crates/loot_crate.h"
#include "game/data/races/race_database.h"
#include "game/data/wire/live_config.h"
#include "game/garage/user_car_manager.h"
#include "game/live_events/live_events_manager.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/player/ftue_manager.h"
#include "game/player/race_event_payload.h"
#include "game/player/torvex_pass_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/player/user_tier_manager.h"
#include "game/popups/confirmation_popup_data.h"
#include "game/popups/hub_popup_data.h"
#include "game/popups/message_popup_data.h"
#include "game/popups/rewards_popup_data.h"
#include "game/popups/shortfall_data.h"
#include "game/popups/splash_screen_data.h"
#include "game/shop/offers_manager.h"
#include "ui/cars/car_list.h"
#include "ui/main/destinations.h"
#include "ui/shop/car_filter_tab.h"
#include "ui/shop/shop_screen.h"
#include "ui/shop/showroom.h"

namespace torvex::game {
namespace {

using Text = LocalisationKeys;
using Splash = SplashScreenData;

// A car with both prices is a cash car.
struct Price {
    // Cash wins whenever Cost is above zero: Cost 500 with GoldCost 20 gives 500 cash. A car with
    // neither price comes out as 0 gold.
    explicit Price(const CarData& car)
        : currency(car.Cost > 0 ? Currency::Type::Cash : Currency::Type::Gold),
          amount(car.Cost > 0 ? car.Cost : car.GoldCost) {}
    // Positive when the player is short: a price of 500 against a balance of 420 gives 80. Zero or
    // less means the balance covers it.
    int32_t Missing() const { return amount - Game::UserProfileManager()->Balance(currency); }

    Currency::Type currency;
    int32_t amount;
};

bool CanBuyCar(const CarData& car) {
    if (!car.Purchasable) return false;
    if (!car.IAPid.empty()) return IAPManager::IsIAPAvailable(car.IAPid);
    // A car without a price has nothing missing, so the amount must also be above zero or it would
    // pass as affordable.
    return Price(car).amount > 0 && Price(car).Missing() <= 0;
}

void ClaimStarterCar(const CarData& car) {
    Game::FTUEManager()->ClaimFreeStarterCar(car, [](const Shared<UserCar>& claimed) {
        // The car is queued first, since the delivery is told only which queue to reveal.
        Game::Get()->AddPendingCar(PendingCarsToReveal::PrizeCars, claimed->userCarGUID());
        GoToCarDelivery(PendingCarsToReveal::PrizeCars);
    });
}

bool HasPrize(const auto& rewards, const CarData& car) {
    return std::ranges::any_of(rewards, [&](const auto& reward) {
        // Null entries are skipped, and the type is checked before the ID, because only a car
        // reward's ID names a car.
        return reward && reward->rewardType == RewardType::Car &&
               Guid::Parse(OrEmpty(reward->rewardId)) == car.Guid;
    });
}

bool CanHold(const Shared<LootCrateData>& crate, const CarData& car) {
    // A null crate ends the loop at once and gives false. Being listed under one rarity is enough;
    // the car's chance isn't looked at.
    for (int rarity = 0; crate && rarity < kRarities; ++rarity)
        if (std::ranges::count(crate->Cars(rarity), car.Guid, &CarChanceData::carid) > 0) return true;
    return false;
}

// The first offer that has the car, or a crate that may hold it. False without one.
bool OpenOfferOf(const CarData& car) {
    for (const Shared<Offer>& offer : Game::OffersManager()->AvailableOffers()) {
        if (offer->carId != car.Guid &&
            !CanHold(LootCratesDatabase::GetLootCrateByGUID(offer->lootCrateId), car))
            continue;
        Navigation::OpenPopup(PopupNames::OfferPopup,
                              Make<OfferPopupData>(offer, Analytics::Offer::Location::Shop));
        // True tells the caller that a popup has been opened, so it must show nothing more.
        return true;
    }
    return false;
}

// A running event in which the player can win the car; none without one.
Shared<EventBase> EventWithPrize(const CarData& car) {
    const Ref<PVGEventManager> ghosts = Game::PVGEventManager();
    const int32_t trophies = Game::UserProfileManager()->UserProfile()->trophies;
    for (const Shared<EventBase>& event : ghosts->GetUnlockedActiveEvents()) {
        // The group follows the player's present trophies, so an event that gives the car only to
        // another group is passed over.
        const auto group = ghosts->RewardTrophyGroupForTrophies(event.As<PvGEvent>(), trophies);
        if (group &&
            std::ranges::any_of(group->tiers, [&](const auto& tier) { return HasPrize(tier->rewards, car); }))
            return event;
    }
    for (const Shared<EventBase>& event : Game::PVELadderManager()->GetUnlockedActiveEvents())
        if (HasPrize(event.As<LadderEvent>()->rewards, car)) return event;
    return nullptr;
}

// Of the club season that runs now.
bool IsClubSeasonPrize(const CarData& car) {
    // Needs a leaderboard; OnCarNonPurchasable first asks whether the player is in a club.
    const ClubManagerSeasonLeaderboard& season = *Game::ClubManager()->SeasonLeaderboard();
    if (!season.SeasonInProgress()) return false;
    // Every trophy group counts here, not just the club's own, unlike in EventWithPrize.
    return std::ranges::any_of(season.ClubSeason()->rewardTrophyGroups, [&](const auto& group) {
        return std::ranges::any_of(group->tiers,
                                   [&](const auto& tier) { return HasPrize(tier->rewards, car); });
    });
}

// The map opens the event's popup at once, unless the player has yet to be shown its sign.
void OpenLiveEvent(const EventBase& event, RaceEventType type) {
    const auto race = Make<RaceEventOpenPayload>(event.carClass, event.tier, type, event.slotIndex, event.id);
    const bool isInHub = event.slotIndex == MapSlotIndex::Hub;
    // An event on a class's map that hasn't been introduced gets an empty payload, so its screen
    // opens without the popup. Hub events skip that check.
    const bool opensPopup = isInHub || UserTierManager::IsLiveEventIntroduced(
                                           event.carClass, event.tier, type, event.slotIndex, event.id);
    Splash::Show(Make<Splash>(Splash::RevealType::FadeIn, Splash::RevealImageType::NightTime,
                              Splash::SceneToSwitchTo::Frontend,
                              isInHub ? ScreenNames::EventHubScreenNew
                                      : RaceEventPayload::GetSourceScreenForCarClass(event.carClass),
                              opensPopup ? Value(race) : Value()));
}

}  // namespace

// A car that only races give may have more stars there than in the showroom.
Shared<RaceEventData> RaceWithPrize(const CarData& car) {
    const bool isOnlyInRaces = car.Availability == UnpurchasableShopItemAvailability::Events;
    const auto isThatCar = [&](const RaceEventReward::AdditionalRewardItem& item) {
        const Shared<CarData> prize = item.m_additionalRewardType == RewardType::Car
                                          ? CarDatabase::GetByGUID(item.m_additionalRewardId)
                                          : nullptr;
        // The null test covers rewards of another type and IDs the car database doesn't know. A
        // shared family is enough only for events-only cars; the others must match by ID.
        return prize && (prize->Guid == car.Guid || (isOnlyInRaces && prize->FamilyName == car.FamilyName));
    };
    for (const Shared<RaceEventData>& race : RaceEventsDatabase::All())
        if (const auto reward = RaceEventsDatabase::GetRewardByGUID(race->RewardID))
            if (std::ranges::any_of(reward->m_additionalRewardArray, isThatCar)) return race;
    return nullptr;
}

// ---------------------------------------------------------------- buying

void ShopCarsSelectOverlay::OnCarPurchase() {
    if (!m_selectedCarData) return;
    const CarData& car = *m_selectedCarData;
    // A player without a starter car claims this one free, so this comes before any look at price
    // or balance.
    if (!HasChosenStarterCar()) return ClaimStarterCar(car);
    // The mini shop is asked for just the missing amount: 500 gold against a balance of 420 opens
    // it for 80. Store cars are left out, as they aren't paid from the balance.
    if (const Price price(car); car.IAPid.empty() && price.Missing() > 0)
        return MiniShopPopupData::Show(price.currency, price.Missing());
    // The balance is settled by now, so this stops cars not for sale, cars without a price and
    // store cars the store doesn't offer.
    if (!CanBuyCar(car)) return;

    std::string text = Format("{0}\n{1}", Localise(Text::CONFIRM_PURCHASE_CAR), car.DisplayName);
    if (car.CarClass == CarClass::Road &&
        !Game::UserTierManager()->IsUserTierUnlocked(car.CarClass, car.Tier))
        text += "\n" + LocaliseFormat(Parse<Text>("CONFIRM_PURCHASE_CAR_OF_LOCKED_TIER"),
                                      TierDatabase::GetString(car.Tier));
    // The popup may be answered after the overlay has gone, so the callback holds a Ref and tests
    // it. It captures no car: CarPurchase reads the selection again.
    const auto question = Make<ConfirmationPopupData>(Text::CONFIRM_PURCHASE_TITLE, text, [self = Ref(this)] {
        if (self) self->CarPurchase();
    });
    question->m_confirmButtonLabel = Text::BUTTON_CONFIRM;
    question->m_carImagePath = car.ImageName + "_Panel";
    question->m_showCloseButton = true;
    Navigation::OpenPopup(PopupNames::ConfirmationPopup, question);
}

void ShopCarsSelectOverlay::CarPurchase() {
    // Checked again because the balance, the store or the selection may have changed while the
    // question was open.
    if (!m_selectedCarData || !CanBuyCar(*m_selectedCarData)) return;
    const CarData& car = *m_selectedCarData;
    // A running sale has its own product ID. Store cars never reach BuyCar; they arrive through
    // OnUserCarAdded.
    if (!car.IAPid.empty()) return StartIAPPurchase(IsCarSaleIAPActive(car) ? car.SaleIAPid : car.IAPid);

    Game::UserCarManager()->BuyCar(car, Price(car).currency,
                                   [self = Ref(this)](const Shared<UserCar>& bought) {
                                       if (!self) return;
                                       // This must come first: it queues the car that the delivery
                                       // then reveals.
                                       self->OnCarBought(*bought);
                                       if (self->m_inTracksAndLapsFTUE)
                                           GoToCarDelivery(PendingCarsToReveal::PrizeCars);
                                   });
}

void ShopCarsSelectOverlay::StartIAPPurchase(const std::string& productId) {
    const CarData& car = *m_selectedCarData;
    // Set before the base call, so that the purchase it starts is tied to this car. The selection
    // must not be null, which CarPurchase has tested.
    Analytics::SetCurrencyContext(Analytics::CurrencyContextSource::Car,
                                  Analytics::CurrencyContextCategory::CarBuy, car.ModelName,
                                  car.Guid.ToString(), std::to_string(car.Tier));
    ShopIAPOverlay::StartIAPPurchase(productId);
}

void ShopCarsSelectOverlay::OnUserCarAdded(const Value& payload) {
    const Shared<UserCar> car = payload.If<Shared<UserCar>>().value_or(nullptr);
    // Cars bought with cash or gold are handled in BuyCar's callback, and taking them here too
    // would queue them twice. The sound below plays for each payload.
    if (car && car->source == CarReceivedSource::IAP) {
        OnCarBought(*car);
        SetupElements();
    }
    PlaySound(SoundClipNames::PurchaseCar);
}

// Its card shows now, and it is delivered when the player leaves the shop.
void ShopCarsSelectOverlay::OnCarBought(const UserCar& car) const {
    Game::Get()->AddPendingCar(PendingCarsToReveal::PrizeCars, car.userCarGUID());
    // While the flag is set no card is shown, because the delivery follows at once: from BuyCar's
    // callback, or from IAPBlockerPopupClosed for store cars.
    if (!m_inTracksAndLapsFTUE)
        RewardsPopupData::Show({Make<RewardItemData>(RewardType::Car, car.userCarGUID())});
}

// The delivery waits until the blocker has closed. The pending check keeps the player in the
// showroom when the purchase was cancelled or failed and no car is queued.
void ShopCarsSelectOverlay::IAPBlockerPopupClosed() {
    if (m_inTracksAndLapsFTUE && Game::Get()->HasPendingCarToReveal(PendingCarsToReveal::PrizeCars))
        GoToCarDelivery(PendingCarsToReveal::PrizeCars);
}

// ---------------------------------------------------------------- cars that can't be bought

void ShopCarsSelectOverlay::OnCarNonPurchasable() {
    using enum UnpurchasableShopItemAvailability;
    const Ref<ShopScreen> shop = ShopScreen::Current();
    if (!m_selectedCarData || !shop) return;
    switch (m_selectedCarData->Availability) {
        case Events:
            // An offer comes first, then a running event, then a race, and the message only when
            // all three find nothing. OpenOfferOf opens its popup itself, so true ends the press.
            if (OpenOfferOf(*m_selectedCarData)) return;
            if (const Shared<EventBase> event = EventWithPrize(*m_selectedCarData)) {
                // When AskToSkipFusion returns true the screen change is dropped, but the press
                // still ends here instead of going on to the race lookup.
                if (!AskToSkipFusion()) OpenLiveEvent(*event, LiveEventsManager::GetRaceEventType(event));
                return;
            }
            if (const Shared<RaceEventData> race = RaceWithPrize(*m_selectedCarData)) {
                if (!AskToSkipFusion())
                    Splash::GoToScreen(RaceEventPayload::GetSourceScreenForCarClass(race->CarClass),
                                       Splash::RevealImageType::Daytime);
                return;
            }
            return ShowMessage(Text::SHOP_NO_ACTIVE_EVENTS_MESSAGE);
        case Clubs:
            // The season is read only once clubs are on and the player is in one. Clubs being off
            // and a season without this car give the same message.
            if (!Game::LiveConfigVars()->ClubsEnabledBool())
                return ShowMessage(Text::SHOP_NO_ACTIVE_CLUBS_MESSAGE);
            if (!Game::ClubManager()->IsUserInClub()) return ShowMessage(Text::SHOP_NOT_IN_CLUBS_MESSAGE);
            if (!IsClubSeasonPrize(*m_selectedCarData))
                return ShowMessage(Text::SHOP_NO_ACTIVE_CLUBS_MESSAGE);
            return SplashScreenData::GoToScreen(ScreenNames::ClubScreen,
                                                SplashScreenData::RevealImageType::NightTime,
                                                OverlayNames::ClubSeasonLeaderboardOverlay);
        case Offers:
            if (!OpenOfferOf(*m_selectedCarData)) ShowMessage(Text::SHOP_NO_ACTIVE_OFFERS_MESSAGE);
            return;
        case TorvexPass:
            if (!Game::TorvexPassManager()->IsCarPrize(m_selectedCarData->Guid))
                return ShowMessage(Text::SHOP_NO_ACTIVE_TORVEX_PASS_MESSAGE);
            return SplashScreenData::GoToScreen(ScreenNames::TorvexPassScreen,
                                                SplashScreenData::RevealImageType::NightTime,
                                                OverlayNames::TorvexPassRewardsOverlay);
        case LootCrates:
        case Both:
            if (!shop->HasTab(OverlayNames::ShopLootOverlay))
                return ShowMessage(Text::SHOP_NO_CRATES_AVAILABLE);
            // The payload names this overlay and holds the car list with the selected index, in
            // the showroom's own payload type.
            return EventRouter::Route(
                GameUIEventCode::Shop_GoToLootOverlay,
                List<Value>{OverlayName(), Make<Data>(m_carList, m_carSelectScrollRect->SelectedIndex())});
        default: return;
    }
}

void ShopCarsSelectOverlay::OnLockedClassClicked() {
    // Any action but the two named falls to TracksAndLaps, so another locked class would need its
    // own branch here.
    const CarClass carClass = m_action == Action::LockedOffRoad ? CarClass::OffRoad
                              : m_action == Action::LockedItaly ? CarClass::Italy
                                                                : CarClass::TracksAndLaps;
    // Once tier 1 of the class is unlocked, the press leads to the class's screen. TracksAndLaps
    // is left out and gets the notice whatever its tiers.
    if (carClass != CarClass::TracksAndLaps && Game::UserTierManager()->IsUserTierUnlocked(carClass, 1)) {
        if (!AskToSkipFusion())
            Splash::GoToScreen(RaceEventPayload::GetSourceScreenForCarClass(carClass),
                               Splash::RevealImageType::Daytime);
        return;
    }
    const auto [title, body] =
        carClass == CarClass::OffRoad ? std::pair(Text::BUTTON_PLAY_OFFROAD, Text::OFFROAD_UNLOCK_MESSAGE)
        : carClass == CarClass::Italy
            ? std::pair(Text::BUTTON_PLAY_ITALY, Text::ITALY_UNLOCK_MESSAGE)
            : std::pair(Text::BUTTON_PLAY_TRACKS_AND_LAPS, Text::TRACKS_AND_LAPS_UNLOCK_MESSAGE);
    const auto notice = Make<ConfirmationPopupData>(title, body);
    notice->m_cancelButtonLabel = Text::None;
    notice->m_showCloseButton = true;
    Navigation::OpenPopup(PopupNames::ConfirmationPopup, notice);
}

void ShopCarsSelectOverlay::OnBackButton() {
    const Ref<ShopScreen> shop = ShopScreen::Current();
    // Without a current shop screen there is no tab to go back to, so the overlay closes itself.
    // Otherwise it only asks for the switch to the filter tab.
    if (!shop) return Close();
    EventRouter::Route(GameUIEventCode::Shop_ChangeTab,
                       List<Value>{shop->ActiveOverlay(), OverlayNames::ShopCarsFilterOverlay});
}

}  // namespace torvex::game
