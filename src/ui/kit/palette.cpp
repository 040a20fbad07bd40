/*
 * Finds colours and sprites by key in two shared assets, which their Create methods must install
 * before the first lookup. A key without a colour gives magenta and one without a sprite gives
 * null, both with an error in the log. Several methods reach a key by counting on from the first
 * of a run, so the order of the enum's members matters: a key moved or inserted within such a run
 * shifts the results without any error. Others use the small tables below, where a place outside
 * the table quietly gives null.
 */
#include "ui/kit/palette.h"

namespace torvex::game {
namespace {

// The classes stand in this order wherever there is one key for each of them.
std::optional<int> PlaceOf(CarClass carClass) {
    // The place is used as a distance from a Road key, so this order must match the order of the
    // keys. Buggy is 3, for example.
    constexpr CarClass kOrder[] = {CarClass::Road, CarClass::OffRoad, CarClass::Italy, CarClass::Buggy,
                                   CarClass::TracksAndLaps};
    const auto found = std::find(std::begin(kOrder), std::end(kOrder), carClass);
    // No place is returned instead of a default, so that each caller can choose its own fallback.
    if (found == std::end(kOrder)) return std::nullopt;
    return static_cast<int>(found - kOrder);
}

template <class Key>
std::string TextOf(Key key) {
    const auto name = DescribeEnum(key).NameOf(static_cast<int64_t>(key));
    // A value without a name is written as its number, so the log still tells which key was asked
    // for.
    return name ? std::string(*name) : std::to_string(static_cast<int>(key));
}

constexpr Colour kMagenta{1, 0, 1, 1};

using enum SpritesPalette::Key;
// Here and in the trophy tables the place is the number that callers pass, counted from 0:
// difficulty 2 gives the hard sprite.
constexpr SpritesPalette::Key kRaceDifficultySpritePaletteKeys[] = {
    RaceDifficultyEasy, RaceDifficultyMedium, RaceDifficultyHard, RaceDifficultyImpossible};
constexpr SpritesPalette::Key kMapNodeDifficultySpritePaletteKeys[] = {
    MapNodeDifficultyEasy, MapNodeDifficultyMedium, MapNodeDifficultyHard, MapNodeDifficultyImpossible};
constexpr SpritesPalette::Key kTrophySmallSpritePaletteKeys[] = {
    TrophySmallTier0, TrophySmallTier1, TrophySmallTier2, TrophySmallTier3,
    TrophySmallTier4, TrophySmallTier5, TrophySmallTier6};
constexpr SpritesPalette::Key kTrophyMediumSpritePaletteKeys[] = {
    TrophyMediumTier0, TrophyMediumTier1, TrophyMediumTier2, TrophyMediumTier3,
    TrophyMediumTier4, TrophyMediumTier5, TrophyMediumTier6};
// Tiers count from 1, so tier 1 is D at place 0 and tier 5 is S at place 4.
constexpr SpritesPalette::Key kTierBackgroundKeys[] = {RewardItemBackgroundTierD, RewardItemBackgroundTierC,
                                                       RewardItemBackgroundTierB, RewardItemBackgroundTierA,
                                                       RewardItemBackgroundTierS};

// None outside the table.
Shared<Sprite> SpriteAt(std::span<const SpritesPalette::Key> keys, int place) {
    // The sign is tested before the cast, which would turn -1 into a huge index.
    if (place < 0 || place >= std::ssize(keys)) return nullptr;
    return SpritesPalette::GetSprite(keys[static_cast<size_t>(place)]);
}

}  // namespace

DESCRIBE(Palette, DataAsset) { FIELDS(m_colours); }
DESCRIBE(SpritesPalette, DataAsset) { FIELDS(m_sprites); }

Shared<Palette> Palette::m_instance;
Shared<SpritesPalette> SpritesPalette::m_instance;

// ---------------------------------------------------------------- colours

void Palette::Create(const Shared<Palette>& palette) {
    // Set before the loop, because GetColour reads from m_instance.
    m_instance = palette;
    // The same palette may be installed again, and its new strings would otherwise land behind the
    // old ones.
    palette->m_hexColours.clear();
    // Each member gets a string, even one without a colour, which is logged and stored as magenta.
    // GetHexColourString uses the key's number as the index, so the members must be listed by
    // number, from 0 and without gaps.
    for (const auto& [name, number] : DescribeEnum(Key{}).Members()) {
        const Colour colour = GetColour(static_cast<Key>(number));
        // A channel of 0.5 gives 127.5, which rounds to 128 and prints as 80. Without the clamp,
        // 1.2 would give 306 and print three digits.
        const auto byte = [](float channel) { return ToInt32(RoundToEven(Clamp01(channel) * 255)); };
        palette->m_hexColours.push_back(Format("{0:X02}{1:X02}{2:X02}{3:X02}", byte(colour.r), byte(colour.g),
                                               byte(colour.b), byte(colour.a)));
    }
}

Colour Palette::GetColour(Key key) {
    if (!m_instance) {
        Debug::LogError("Palette:Create has not been called yet!");
        return kMagenta;
    }
    if (const Colour* colour = m_instance->m_colours.Find(key)) return *colour;
    Debug::LogError("Provided palette key [{0}] doesn't have a colour!", TextOf(key));
    return kMagenta;
}

std::string Palette::GetHexColourString(Key key) {
    const auto place = static_cast<size_t>(key);
    // Before Create, or for a key beyond the list, this falls through to GetColour. A negative key
    // becomes a huge place and fails the same test.
    if (m_instance && place < m_instance->m_hexColours.size()) return m_instance->m_hexColours[place];
    return GetColour(key).ToHexWithoutHash();  // magenta, and the log says why
}

Palette::Key Palette::CarClassToMainCarClassKey(CarClass carClass) {
    const auto place = PlaceOf(carClass);
    if (!place) Debug::LogError("Palette - Car class:  '{0}' CarClass key does not exist!", NameOf(carClass));
    // An unknown class is logged and then treated as Road, since the fallback place is 0.
    return Plus(Key::CarClassRoadMain, place.value_or(0));
}

Colour Palette::GetCurrencyColour(Currency::Type type) {
    // None has no key of its own and must not reach the sum below, which would land outside the
    // run.
    if (type == Currency::Type::None) return Colour::kWhite;
    // The colour keys from Cash on must keep the order of Currency::Type: the type two after Cash
    // takes the key two after Key::Cash.
    return GetColour(Plus(Key::Cash, static_cast<int>(type) - static_cast<int>(Currency::Type::Cash)));
}

Colour Palette::CarClassIconColor(CarClass carClass, bool isSelected) {
    const auto place = PlaceOf(carClass);
    // Each class has two keys, selected first. OffRoad has place 1, so it takes the keys 2 and 3
    // after the first.
    if (place) return GetColour(Plus(Key::CarClassIconRoadSelected, *place * 2 + (isSelected ? 0 : 1)));
    Debug::LogError("Palette - Car class:  '{0}' icon color does not exist!", NameOf(carClass));
    return kMagenta;
}

Palette::Key Palette::LootTypeToLootKey(LootType type) {
    switch (type) {
        case LootType::Silver: return Key::SilverKey;
        case LootType::Bronze: return Key::BronzeKey;
        case LootType::Resource: return Key::ResourceKey;
        case LootType::Fusion: return Key::FusionKey;
        // Gold comes here, and so does a type without a case. GetLootTypeSprite differs there and
        // gives null for such a type.
        default: return Key::GoldKey;
    }
}

Palette::Key Palette::LootTypeToSecondaryLootKey(LootType type) {
    // Each secondary key must stand as far behind its main key as the gold one does, because that
    // one distance serves for all of them.
    return Plus(LootTypeToLootKey(type),
                static_cast<int>(Key::GoldKeySecondary) - static_cast<int>(Key::GoldKey));
}

// ---------------------------------------------------------------- pictures

void SpritesPalette::Create(const Shared<SpritesPalette>& palette) { m_instance = palette; }

Shared<Sprite> SpritesPalette::GetSprite(Key key) {
    if (!m_instance) {
        Debug::LogError("SpritesPalette:Create has not been called yet!");
        return nullptr;
    }
    if (const Asset<Sprite>* sprite = m_instance->m_sprites.Find(key)) return sprite->Get();
    Debug::LogError("Provided palette key [{0}] doesn't have a sprite!", TextOf(key));
    return nullptr;
}

Shared<Sprite> SpritesPalette::GetTierBackgroundSprite(int tier) {
    // Tier 0 becomes place -1 and gives null, as does a tier above 5.
    return SpriteAt(kTierBackgroundKeys, tier - 1);
}
Shared<Sprite> SpritesPalette::GetRaceDifficultySprite(int difficulty) {
    return SpriteAt(kRaceDifficultySpritePaletteKeys, difficulty);
}
Shared<Sprite> SpritesPalette::GetMapNodeDifficultySprite(int difficulty) {
    return SpriteAt(kMapNodeDifficultySpritePaletteKeys, difficulty);
}
Shared<Sprite> SpritesPalette::GetTrophySmallSprite(int tier) {
    return SpriteAt(kTrophySmallSpritePaletteKeys, tier);
}
Shared<Sprite> SpritesPalette::GetTrophyMediumSprite(int tier) {
    return SpriteAt(kTrophyMediumSpritePaletteKeys, tier);
}

Shared<Sprite> SpritesPalette::GetCarClassButtonSprite(CarClass carClass) {
    const auto place = PlaceOf(carClass);
    // A class without a place gives null and logs nothing, unlike the class colours above.
    return place ? Of(Key::CarClassRoadButton, *place) : nullptr;
}
Shared<Sprite> SpritesPalette::GetCarClassBackgroundSprite(CarClass carClass, bool useBigBackground) {
    const auto place = PlaceOf(carClass);
    // Two keys for each class again, here with the small background first: Buggy has place 3 and
    // takes 6 for the small one and 7 for the big one.
    return place ? Of(Key::CarClassRoadBackground, *place * 2 + (useBigBackground ? 1 : 0)) : nullptr;
}
Shared<Sprite> SpritesPalette::GetCarClassBorderSprite(CarClass carClass) {
    const auto place = PlaceOf(carClass);
    return place ? Of(Key::CarClassRoadBorder, *place) : nullptr;
}
Shared<Sprite> SpritesPalette::GetCarClassIconSprite(CarClass carClass) {
    const auto place = PlaceOf(carClass);
    return place ? Of(Key::CarClassRoadIcon, *place) : nullptr;
}

Shared<Sprite> SpritesPalette::GetLootTypeSprite(LootType type) {
    switch (type) {
        case LootType::Gold: return GetSprite(Key::GoldKey);
        case LootType::Silver: return GetSprite(Key::SilverKey);
        case LootType::Bronze: return GetSprite(Key::BronzeKey);
        case LootType::Resource: return GetSprite(Key::ResourceKey);
        case LootType::Fusion: return GetSprite(Key::FusionKey);
        default: return nullptr;
    }
}

Shared<Sprite> SpritesPalette::GetRaceTypeSprite(RaceEventType type) {
    // The two group tests come before the switch, so a type that belongs to either group never
    // gets as far as its own case. A type in both would count as a smash event.
    if (RaceEventTypeExtensions::IsSmashEvent(type)) return GetSprite(Key::RaceTypeSmash);
    if (RaceEventTypeExtensions::IsLiveEvent(type)) return GetSprite(Key::RaceTypePVELadder);
    switch (type) {
        case RaceEventType::Ladder: return GetSprite(Key::RaceTypeLadder);
        case RaceEventType::EasyMoney: return GetSprite(Key::RaceTypeEasyMoney);
        case RaceEventType::Daily:
        case RaceEventType::DailyClass: return GetSprite(Key::RaceTypeDailyBattle);
        case RaceEventType::DoublePayout: return GetSprite(Key::RaceTypeDoublePayout);
        // An event type without a picture is an ordinary result here, so nothing is logged and
        // callers must be ready for null.
        default: return nullptr;
    }
}

}  // namespace torvex::game
