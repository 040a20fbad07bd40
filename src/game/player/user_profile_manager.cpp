/*
 * Turns backend messages into the player's current profile and fusion credits, and tells the rest
 * of the game what changed. A profile comes by itself or inside a store purchase's response, and
 * both ways end in ReceiveUserProfile, which swaps the held record and compares old and new
 * numbers through a table. Fusion credits come as a full list, as one maker's new total or as a
 * prize to add. Requests that go out are kept as handles, which answer whether one is still under
 * way.
 */
#include "game/player/user_profile_manager.h"

#include "core/events/game_event_codes.h"
#include "engine/uikit/screens/screen_base.h"
#include "game/base/game.h"
#include "game/data/api/account.h"
#include "game/data/wire/economy.h"
#include "game/player/payloads.h"

namespace torvex::game {
namespace {

using Profile = TorvexRacingUserAppProfile;
using Event = GameEventCode;

// In the order in which their changes are announced.
constexpr std::pair<int32_t Profile::*, Event> kNumbers[] = {
    {&Profile::hardCurrency2, Event::UserProfile_CashChanged},
    {&Profile::hardCurrency1, Event::UserProfile_GoldChanged},
    {&Profile::bronzeKeys, Event::UserProfile_BronzeKeysChanged},
    {&Profile::silverKeys, Event::UserProfile_SilverKeysChanged},
    {&Profile::goldKeys, Event::UserProfile_GoldKeysChanged},
    {&Profile::hardCurrency3, Event::UserProfile_ResourceKeysChanged},
    {&Profile::softCurrency1, Event::UserProfile_FusionKeysChanged},
    {&Profile::customisationCredits, Event::UserProfile_CustomisationCreditsChanged},
    {&Profile::xp, Event::UserProfile_XPChanged},
    {&Profile::level, Event::UserProfile_LevelChanged},
    {&Profile::trophies, Event::UserProfile_TrophiesChanged}};

// An unchanged number stays silent, so a profile that repeats the old values routes nothing. Cash
// going from 500 to 350 routes one record with OldValue 500 and NewValue 350.
void CheckValueChange(Event event, int32_t oldValue, int32_t newValue) {
    if (oldValue == newValue) return;
    const auto change = Make<UserProfileManager::ValueChanged>();
    change->OldValue = oldValue;
    change->NewValue = newValue;
    EventRouter::Route(event, change);
}

}  // namespace

// Cash and gold have sounds of their own and the rest share the one for keys. A type added to the
// enum gets the key sound too, unless it is handled here.
void Currency::PlayCurrencySound(Type type) {
    if (type == Type::None || type == Type::CustomisationCredits) return;
    PlaySound(type == Type::Cash   ? SoundClipNames::BuyCash
              : type == Type::Gold ? SoundClipNames::BuyGold
                                   : SoundClipNames::BuyKeys);
}
DESCRIBE(UserProfileManager, EventSubscriber) {}
DESCRIBE(UserProfileManager::ValueChanged, Record) {}
DESCRIBE(UserProfileManager::ManufacturerFusionCreditsValueChanged, UserProfileManager::ValueChanged) {}

// The alias needs the game:: prefix, because inside this class the plain name
// ManufacturerFusionCredits finds the getter and not the type.
void UserProfileManager::Subscribe() {
    using Credits = game::ManufacturerFusionCredits;
    SubscribeTo(Event::Network_ReceivedUserProfile, [this](const Value& payload) {
        ReceiveUserProfile(RecordPayload<Profile>(
            payload,
            "UserProfileManager:OnReceivedUserProfile - expected to receive a TorvexRacingUserAppProfile."));
    });
    SubscribeTo(Event::Network_ReceivedManufacturerFusionCredits,
                &UserProfileManager::OnReceivedManufacturerFusionCredits);
    // The amount in this message is the maker's new total, so it replaces the old one.
    SubscribeTo(Event::Network_ReceivedManufacturerFusionCredit, [this](const Value& payload) {
        const auto credits = RecordPayload<Credits>(payload,
                                                    "UserProfileManager:OnReceivedManufacturerFusionCredit - "
                                                    "expected to receive a ManufacturerFusionCredits.");
        ReceiveManufacturerFusionCredits(credits, false);
    });
    // The amount in this message is only what was won, so it is added to what the player holds.
    SubscribeTo(Event::Network_ReceivedManufacturerFusionCreditPrize, [this](const Value& payload) {
        const auto prize =
            RecordPayload<Credits>(payload,
                                   "UserProfileManager:OnReceivedManufacturerFusionCreditPrize - expected to "
                                   "receive a ManufacturerFusionCredits.");
        ReceiveManufacturerFusionCredits(prize, true);
    });
    // UserTierManager listens to the same event and takes the tier out of the response; here only
    // the "user" part is read.
    SubscribeTo(Event::IAP_ValidationSucceeded, [this](const Value& payload) {
        const JsonObject response = StorePurchaseResponse(payload, "UserProfileManager");
        ReceiveUserProfile(Game::NetworkDeserializeObject<Profile>(response, "user"));
    });
}

// ---------------------------------------------------------------- the profile

// The new profile is stored first, so that the handlers of its changes read it.
void UserProfileManager::ReceiveUserProfile(const Shared<Profile>& profile) {
    if (!profile) return;

    // The exchange stores the new profile and hands back the old one. The first profile has no
    // predecessor, so it announces no changes.
    if (const Shared<Profile> old = std::exchange(m_userProfile, profile)) {
        // After a sync the level counts as already shown: -1 makes the last line of this method
        // take over the new one. Without a sync, a player last shown level 4 who is now at 6 keeps
        // 4, and LevelHasIncreased stays true until SetPreviousLevel is called.
        if (Game::SyncRequested()) m_previousLevel = -1;
        for (const auto& [number, event] : kNumbers) CheckValueChange(event, *old.*number, *profile.*number);
    }
    if (m_previousLevel == -1) m_previousLevel = profile->level;
}

int32_t UserProfileManager::Balance(Currency::Type currency) const {
    if (!m_userProfile) return 0;
    // There is no default label, so a compiler that warns of unhandled enum values can point out a
    // currency that was forgotten here.
    switch (currency) {
        case Currency::Type::Cash: return m_userProfile->cash();
        case Currency::Type::Gold: return m_userProfile->gold();
        case Currency::Type::CustomisationCredits: return m_userProfile->customisationCredits;
        case Currency::Type::GoldKey: return m_userProfile->goldKeys;
        case Currency::Type::SilverKey: return m_userProfile->silverKeys;
        case Currency::Type::BronzeKey: return m_userProfile->bronzeKeys;
        case Currency::Type::ResourceKey: return m_userProfile->resourceKeys();
        case Currency::Type::FusionKey: return m_userProfile->fusionKeys();
        case Currency::Type::None: break;
    }
    return 0;
}

// False also when no profile has come yet, so it doesn't prove that the flag is off.
bool UserProfileManager::HasFlag(TorvexRacingUserAppProfileFlags flag) const {
    return m_userProfile && m_userProfile->hasFlagSet(static_cast<int32_t>(flag));
}

void UserProfileManager::ToggleSocialName() {
    if (!m_userProfile) return;
    // Sends the wanted state, the opposite of the held profile's flag. The success handler only
    // routes an event, so the flag read here changes with the next profile.
    const bool hide = !HasFlag(TorvexRacingUserAppProfileFlags::HideSocialName);
    m_socialNameRequest =
        Request(Api::ToggleSocialName, {hide}).OnSuccess(this, [](SocialNameUpdatedResponse&) {
            EventRouter::Route(Event::UserProfile_SocialNameToggled);
        });
}

// ---------------------------------------------------------------- fusion credits

int32_t UserProfileManager::GetFusionCreditsForManufacturer(Manufacturer maker) const {
    // An unknown maker and one with no credits both give 0, which lets a first prize start from 0.
    for (const auto& credits : m_manufacturerFusionCredits)
        if (credits->manufacturerId == maker) return credits->amount;
    return 0;
}

void UserProfileManager::OnReceivedManufacturerFusionCredits(const Value& payload) {
    const auto credits = ListPayload<game::ManufacturerFusionCredits>(
        payload,
        "UserProfileManager:OnReceivedManufacturerFusionCredits - expected to receive a "
        "List<ManufacturerFusionCredits>.");
    // A payload without a list keeps the old credits, but an empty list replaces them.
    if (!credits.Exists()) return;
    m_manufacturerFusionCredits = credits;
    // Credits that come before the first profile are stored without an event.
    if (m_userProfile) EventRouter::Route(Event::ManufacturerFusionCreditsChanged, credits);
}

// Keeps a copy: a prize's record may still be waiting to be shown when the next one adds to it.
void UserProfileManager::ReceiveManufacturerFusionCredits(
    const Shared<game::ManufacturerFusionCredits>& credits, bool isFusionCreditsDelta) {
    if (!credits) return;
    const auto change = Make<ManufacturerFusionCreditsValueChanged>();
    change->Manufacturer = credits->manufacturerId;
    // Has to be read before the new record goes into the list below, or old and new would be the
    // same.
    change->OldValue = GetFusionCreditsForManufacturer(credits->manufacturerId);
    // With 30 held, a prize of 20 gives 50, while a plain total of 20 gives 20.
    change->NewValue = credits->amount + (isFusionCreditsDelta ? change->OldValue : 0);

    const auto total = credits.Clone();
    total->amount = change->NewValue;
    auto& held = m_manufacturerFusionCredits;
    if (!held.Exists()) held = List<Shared<game::ManufacturerFusionCredits>>::New();
    const auto place = std::ranges::find_if(
        held, [&](const auto& other) { return other->manufacturerId == total->manufacturerId; });
    if (place == held.end())
        held.Add(total);
    else
        *place = total;
    // Routed after the list is updated, so a handler that asks for the maker's credits gets
    // NewValue. Unlike the profile's numbers, this is announced even when the amount is the same.
    EventRouter::Route(Event::ManufacturerFusionCreditChanged, change);
}

// ---------------------------------------------------------------- for developers

bool UserProfileManager::IsWaitingForDebugValueChange(const std::string& stat) const {
    // Looks the stat up without adding it. Finished requests stay in the map, so finding one isn't
    // enough and its state must be asked.
    const auto request = m_debugValueRequests.find(stat);
    return request != m_debugValueRequests.end() && request->second.IsWaiting();
}

void UserProfileManager::DebugNetworkChangeValue(const std::string& stat, int32_t delta) {
    if (IsWaitingForDebugValueChange(stat))
        return Debug::LogWarning(
            "UserProfileManager:DebugNetworkChangeValue - debug network value change already in progress for "
            "{0}",
            stat);
    if (delta == 0)
        return Debug::LogWarning(
            "UserProfileManager:DebugNetworkChangeValue - ignoring value delta of 0 for {0}", stat);
    // Each stat has its own handle, so changes to different stats can run side by side, and a new
    // request takes the place of the finished one.
    m_debugValueRequests[stat] = Request(Api::DebugChangeValue, {stat, delta}, kQuiet);
}

void UserProfileManager::DebugNetworkAdjustFusionCredits(Manufacturer maker, int32_t delta) {
    if (IsWaitingForDebugFusionCredits())
        return Debug::LogWarning(
            "UserProfileManager:DebugNetworkAdjustFusionCredits - debug network adjust fusion credits "
            "already in "
            "progress.");
    if (delta == 0)
        return Debug::LogWarning(
            "UserProfileManager:DebugNetworkAdjustFusionCredits - ignoring value delta of 0.");
    // A delta goes out but a total comes back, hence the false. With 30 held and a delta of 10,
    // the response says 40; adding it would make 70.
    m_debugFusionCreditsRequest = Request(Api::DebugAdjustFusionCredits, {maker, delta}, kQuiet)
                                      .OnSuccess(this, [this](AdjustFusionCreditsResponse& response) {
                                          ReceiveManufacturerFusionCredits(response.fusionCredits, false);
                                      });
}

}  // namespace torvex::game
