// The colours and small pictures that all screens share, by what they stand for. A tier, a currency or a kind of race
// looks the same everywhere, and changes in one place: content/ui/tokens.json and sprites.json.
//
//     m_tierLetter->SetSprite(SpritesPalette::GetTierLetterSprite(car->Tier));
#pragma once

#include "engine/uikit/sprite.h"
#include "game/data/crates/loot_crate.h"
#include "game/data/races/race_event_type.h"

namespace torvex::game {

// Turns a key, tier, rarity, upgrade type or currency into a colour or a sprite, through static
// methods that ask one shared instance of each asset. The methods whose bodies stand here do it by
// counting: they take the first key of a run and step on from there, so the order of the keys is
// part of the code. A key inserted into a run, or two swapped, changes what callers get without
// any error. Plus and Of don't know where a run ends, so callers keep to its range. SpritesPalette
// passes its steps on to GetSprite, which reports a missing picture.
class Palette : public DataAsset {
    REGISTERED(Palette)
public:
    // clang-format off
    NESTED_ENUM(Key, int32_t,
        PP, XP, Level, ShopHighlight, Cash, Gold, CustomisationCredits, GoldKey, SilverKey, BronzeKey,
        ResourceKey, FusionKey, GoldKeySecondary, SilverKeySecondary, BronzeKeySecondary,
        ResourceKeySecondary, FusionKeySecondary, ClubPoint, Tier1Main, Tier2Main, Tier3Main, Tier4Main,
        Tier5Main, Tier6Main, Tier1Secondary, Tier2Secondary, Tier3Secondary, Tier4Secondary,
        Tier5Secondary, Tier6Secondary, CarClassRoadMain, CarClassOffRoadMain, CarClassItalyMain,
        CarClassBuggyMain, CarClassTracksAndLapsMain, CarClassIconRoadSelected, CarClassIconRoadDeselected,
        CarClassIconOffRoadSelected, CarClassIconOffRoadDeselected, CarClassIconItalySelected,
        CarClassIconItalyDeselected, CarClassIconBuggySelected, CarClassIconBuggyDeselected,
        CarClassIconTracksAndLapsSelected, CarClassIconTracksAndLapsDeselected, Common, Uncommon, Rare,
        Epic, Legendary, Easy, Medium, Hard, Impossible, FusionCredits, Customisation,
        CustomisationThumbnailsLight, CustomisationThumbnailsGray, CustomisationThumbnailsDark,
        HalloweenBackground, HalloweenDarkBackground, LockedMapNode, LockedBGMapNode, PvEMapNode,
        BossHighlightMapNode, OfferUnlockingColor, OfferExpiringColor, PvGLeaderboardPosition1,
        PvGLeaderboardPosition2, PvGLeaderboardPosition3, PvGLeaderboardPositionRest,
        PvGLeaderboardPrizeBand1, PvGLeaderboardPrizeBand2, PvGLeaderboardPrizeBand3,
        PvGLeaderboardPrizeBand4, PvGLeaderboardPrizeBandRest)
    // clang-format on

    static void Create(const Shared<Palette>& palette);    // from now on the one that everybody asks
    static Colour GetColour(Key key);                      // magenta, with an error, for one that is missing
    static std::string GetHexColourString(Key key);        // "FF8000FF": red, green, blue, alpha
    static Colour GetCurrencyColour(Currency::Type type);  // white for none
    static Colour CarClassIconColor(CarClass carClass, bool isSelected);

    // Tiers run from 1 to 6, so one is taken off before stepping: tier 3 is two places after
    // Tier1Main, which is Tier3Main. Tier 7 would already be Tier1Secondary, and 0 would be
    // ClubPoint.
    static Key TierToMainTierKey(int tier) { return Plus(Key::Tier1Main, tier - 1); }
    // Needs the same range of 1 to 6: tier 6 gives Tier6Secondary, while 7 would land on
    // CarClassRoadMain.
    static Key TierToSecondaryTierKey(int tier) { return Plus(Key::Tier1Secondary, tier - 1); }
    static Key CarClassToMainCarClassKey(CarClass carClass);
    static Key LootTypeToLootKey(LootType type);
    static Key LootTypeToSecondaryLootKey(LootType type);
    // From 1; the fourth colour is for all below the third.
    static Key PvGLeaderboardPositionToPvGLeaderboardPositionKey(int position) {
        // Position 2 is one place after the first. Position 4 is three places after it,
        // PvGLeaderboardPositionRest, the last key of this run.
        return Plus(Key::PvGLeaderboardPosition1, position - 1);
    }
    // From 0; the fifth colour is for all below the fourth.
    static Key PvGLeaderboardPrizeBandIndexToPvGLeaderboardPrizeBandKey(int index) {
        // The index is added as it is, since it starts from 0: index 0 stays on
        // PvGLeaderboardPrizeBand1, and index 4 gives PvGLeaderboardPrizeBandRest.
        return Plus(Key::PvGLeaderboardPrizeBand1, index);
    }

private:
    // The key goes through int and back, so the result is whatever key has that number. This
    // relies on the keys being numbered without gaps in the order they are listed.
    static Key Plus(Key key, int places) { return static_cast<Key>(static_cast<int>(key) + places); }
    static Shared<Palette> m_instance;
    OrderedMap<Key, Colour> m_colours;
    // A text copy made once, so a colour changed in m_colours later would not show up here.
    std::vector<std::string> m_hexColours;  // by key, as they were at Create
};

// None, without an error, for what has no picture.
class SpritesPalette : public DataAsset {
    // Several runs among these keys are counted through: six keys for each kind of tier picture,
    // five for each kind of rarity picture, eight currencies from Cash to FusionKey, and the
    // upgrade types from Intake. A new key belongs outside them, or at the end of one with its
    // callers' range widened.
    REGISTERED(SpritesPalette)
public:
    // clang-format off
    NESTED_ENUM(Key, int32_t,
        Cash, Gold, CustomisationCredits, GoldKey, SilverKey, BronzeKey, ResourceKey, FusionKey, ClubPoints,
        XP, Tier1, Tier2, Tier3, Tier4, Tier5, Tier6, Tier1Letter, Tier2Letter, Tier3Letter, Tier4Letter,
        Tier5Letter, Tier6Letter, Tier1Button, Tier2Button, Tier3Button, Tier4Button, Tier5Button,
        Tier6Button, Tier1Corner, Tier2Corner, Tier3Corner, Tier4Corner, Tier5Corner, Tier6Corner,
        Tier1Border, Tier2Border, Tier3Border, Tier4Border, Tier5Border, Tier6Border, Tier1TL, Tier2TL,
        Tier3TL, Tier4TL, Tier5TL, Tier6TL, CarClassRoadButton, CarClassOffRoadButton, CarClassItalyButton,
        CarClassBuggyButton, CarClassTracksAndLapsButton, CarClassRoadBackground, CarClassRoadBackgroundBig,
        CarClassOffRoadBackground, CarClassOffRoadBackgroundBig, CarClassItalyBackground,
        CarClassItalyBackgroundBig, CarClassBuggyBackground, CarClassBuggyBackgroundBig,
        CarClassTracksAndLapsBackground, CarClassTracksAndLapsBackgroundBig, CarClassRoadBorder,
        CarClassOffroadBorder, CarClassItalyBorder, CarClassBuggyBorder, CarClassTracksAndLapsBorder,
        CarClassRoadIcon, CarClassOffRoadIcon, CarClassItalyIcon, CarClassBuggyIcon,
        CarClassTracksAndLapsIcon, ResourceCommon, ResourceUncommon, ResourceRare, ResourceEpic,
        ResourceLegendary, AugmentCommon, AugmentUncommon, AugmentRare, AugmentEpic, AugmentLegendary,
        RaceDifficultyEasy, RaceDifficultyMedium, RaceDifficultyHard, RaceDifficultyImpossible,
        RaceTypeBoss, RaceTypeLadder, RaceTypeEasyMoney, RaceTypeDailyBattle, RaceTypeDoublePayout,
        RaceTypePVELadder, RaceTypeSmash, HubEventTypeH2H, HubEventTypeCup, HubEventTypeShootout,
        HubEventTypeLadder, HubEventTypeSmash, HubEventTypeMilestone,
        HubEventTypeMilestone_SmallRightAligned, UpgradeTypeGeneric, UpgradeTypeIntake, UpgradeTypeExhaust,
        UpgradeTypeEngine, UpgradeTypeBoost, UpgradeTypeGearbox, UpgradeTypeTyres, RaceBiomeBeachTown,
        RaceBiomeBeachValley, RaceBiomeDesertTown, RaceBiomeMountainDam, RaceBiomeOffRoad, RaceBiomeItaly,
        RaceBiomeTracksAndLaps, MapNodeDifficultyNull, MapNodeDifficultyEasy, MapNodeDifficultyMedium,
        MapNodeDifficultyHard, MapNodeDifficultyImpossible, RewardItemBackgroundBronze,
        RewardItemBackgroundCash, RewardItemBackgroundGold, RewardItemBackgroundGrey,
        RewardItemBackgroundCustomisationCredits, RewardItemBackgroundSilver, RewardItemBackgroundTierA,
        RewardItemBackgroundTierB, RewardItemBackgroundTierC, RewardItemBackgroundTierD,
        RewardItemBackgroundTierS, RewardItemBackgroundResourceKey, RewardItemBackgroundFusionKey,
        TrophySmallTier0, TrophySmallTier1, TrophySmallTier2, TrophySmallTier3, TrophySmallTier4,
        TrophySmallTier5, TrophySmallTier6, TrophyMediumTier0, TrophyMediumTier1, TrophyMediumTier2,
        TrophyMediumTier3, TrophyMediumTier4, TrophyMediumTier5, TrophyMediumTier6, StarRating)
    // clang-format on

    static void Create(const Shared<SpritesPalette>& palette);
    static Shared<Sprite> GetSprite(Key key);  // none, with an error, for one that is missing

    // Six tiers have pictures, and tier 4 is three places after Tier1. Outside 1 to 6 the step
    // reaches a neighbour: 0 would be XP and 7 would be Tier1Letter.
    static Shared<Sprite> GetTierSprite(int tier) { return Of(Key::Tier1, tier - 1); }
    // Also takes tiers read from event data. Tier 2 gives Tier2Letter; 7 would give Tier1Button.
    static Shared<Sprite> GetTierLetterSprite(int tier) { return Of(Key::Tier1Letter, tier - 1); }
    static Shared<Sprite> GetTierButtonSprite(int tier) { return Of(Key::Tier1Button, tier - 1); }
    static Shared<Sprite> GetTierCornerSprite(int tier) { return Of(Key::Tier1Corner, tier - 1); }
    static Shared<Sprite> GetTierBorderSprite(int tier) { return Of(Key::Tier1Border, tier - 1); }
    // The last of the six tier runs; the key after Tier6TL is CarClassRoadButton.
    static Shared<Sprite> GetTierTLSprite(int tier) { return Of(Key::Tier1TL, tier - 1); }
    static Shared<Sprite> GetTierBackgroundSprite(int tier);  // 1 to 5
    static Shared<Sprite> GetCarClassButtonSprite(CarClass carClass);
    // Each class has its plain and its big key side by side, so these keys can't be reached by
    // stepping one place for each class.
    static Shared<Sprite> GetCarClassBackgroundSprite(CarClass carClass, bool useBigBackground);
    static Shared<Sprite> GetCarClassBorderSprite(CarClass carClass);
    static Shared<Sprite> GetCarClassIconSprite(CarClass carClass);
    // Rarity counts from 1: 1 is ResourceCommon and 5 is ResourceLegendary. Rarity 6 would be
    // AugmentCommon.
    static Shared<Sprite> GetResourceSprite(int rarity) { return Of(Key::ResourceCommon, rarity - 1); }
    // The same five steps from 1; rarity 0 would be ResourceLegendary, the key just before this
    // run.
    static Shared<Sprite> GetAugmentSprite(int rarity) { return Of(Key::AugmentCommon, rarity - 1); }
    static Shared<Sprite> GetLootTypeSprite(LootType type);
    static Shared<Sprite> GetCurrencySprite(Currency::Type type) {
        // Currencies outside this range return none here, before the step could reach a neighbour
        // such as ClubPoints or XP.
        if (type < Currency::Type::Cash || type > Currency::Type::FusionKey) return nullptr;
        // Right only while Currency::Type lists its members from Cash to FusionKey in the same
        // order as the keys. The type one after Cash then gives Gold.
        return Of(Key::Cash, static_cast<int>(type) - static_cast<int>(Currency::Type::Cash));
    }
    static Shared<Sprite> GetRaceTypeSprite(RaceEventType type);
    static Shared<Sprite> GetUpgradeTypeSprite(CarUpgradeType type) {
        // Starts at Intake, not at UpgradeTypeGeneric before it, so the type with number 0 gets
        // Intake and number 5 gets Tyres. CarUpgradeType must keep the order of these keys.
        return Of(Key::UpgradeTypeIntake, static_cast<int>(type));
    }
    static Shared<Sprite> GetRaceDifficultySprite(int difficulty);     // 0 to 3
    static Shared<Sprite> GetMapNodeDifficultySprite(int difficulty);  // 0 to 3
    // Counts from 0, unlike the tier pictures above, as the trophies have a key for tier 0.
    static Shared<Sprite> GetTrophySmallSprite(int tier);              // 0 to 6
    static Shared<Sprite> GetTrophyMediumSprite(int tier);             // 0 to 6

private:
    static Shared<Sprite> Of(Key first, int places) {
        // The same counting as Palette::Plus, followed by the lookup, so a number with no sprite
        // behind it ends in GetSprite's error.
        return GetSprite(static_cast<Key>(static_cast<int>(first) + places));
    }
    static Shared<SpritesPalette> m_instance;
    OrderedMap<Key, Asset<Sprite>> m_sprites;
};

}  // namespace torvex::game
