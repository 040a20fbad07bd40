// What a player owns is stored as JSON records, by kind and id. The kind follows from the record's type.
#pragma once

#include "game/data/enums.h"
#include "game/data/wire/forward.h"

namespace torvex::game {
struct BattlePassPlayerData;
}

namespace torvex::backend {

// A type without a line below can't be stored. The names are in players' databases: never change one.
template <class T>
struct ItemKind;

#define ITEM_KIND(T, name)                         \
    template <>                                    \
    struct ItemKind<T> {                           \
        static constexpr const char* kName = name; \
    };

struct CarPromise;
struct DrawCount;
struct SeasonTerms;

ITEM_KIND(game::UserCar, "car")                               // by userCarId
ITEM_KIND(game::UserAugment, "augment")                       // by userAugmentId
ITEM_KIND(game::UserResource, "resource")                     // by resourceId
ITEM_KIND(game::UnequippedCustomisation, "look")              // by id
ITEM_KIND(game::ManufacturerFusionCredits, "credit")          // by manufacturer
ITEM_KIND(game::UserTier, "tier")                             // by TierId()
ITEM_KIND(game::FTUEProgress, "story")                        // by story
ITEM_KIND(game::DailyReward, "gift")                          // one, as "state"
ITEM_KIND(game::BattlePassPlayerData, "pass")                 // by passId
ITEM_KIND(game::ResourceShopData, "shop")                     // one, as "state"
ITEM_KIND(game::AdProgress, "ad")                             // by the advert's type
ITEM_KIND(game::OfferReceipt, "offer")                        // by offerId
ITEM_KIND(game::EventLinkedOfferHistory, "event offers")      // by eventId
ITEM_KIND(game::LadderEventPlayerData, "entry")               // by eventId
ITEM_KIND(game::PvGEventPlayerData, "ghost entry")            // by eventId
ITEM_KIND(game::PvGRaceHistoryEntry, "ghost race")            // by number, rising
ITEM_KIND(game::MilestoneEventPlayerData, "milestone entry")  // by eventId
ITEM_KIND(game::SmashEventPlayerData, "smash entry")          // by eventId
ITEM_KIND(game::EventBase, "event")  // as it was when the player entered it; by its id
ITEM_KIND(game::LadderEvent, "event")
ITEM_KIND(game::PvGEvent, "event")
ITEM_KIND(game::MilestoneEvent, "event")
ITEM_KIND(game::SmashEvent, "event")
ITEM_KIND(SeasonTerms, "season")  // by passId
ITEM_KIND(DrawCount, "draw")      // by purpose
ITEM_KIND(CarPromise, "promise")  // by the car's GUID

// Which item of a kind: a GUID, the name of an enumeration's member, or a text.
struct ItemId {
    ItemId(const Guid& id) : text(id.ToString()) {}
    ItemId(DescribedEnum auto value) : text(NameOf(value)) {}
    ItemId(std::string text) : text(std::move(text)) {}
    ItemId(const char* text) : text(text) {}

    std::string text;
};

ItemId TierId(game::CarClass carClass, int32_t tier);

}  // namespace torvex::backend
