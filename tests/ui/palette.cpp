// Every key has its colour and its picture.
#include "ui/kit/palette.h"

namespace torvex::game {
namespace {

// Checks that the keys of both palettes lead to a colour or a sprite, and that values of the game
// lead to the right key. The fixture creates both palettes from their assets before each test,
// because the lookups are static and need them in place. One test walks through the enums by
// reflection, so a key added later is checked without a change here. The other feeds in game
// values, among them some just past the ends of their ranges.
class Palettes : public testing::Test {
protected:
    void SetUp() override {
        Palette::Create(Resources::Load<DataAsset>("Palette").As<Palette>());
        SpritesPalette::Create(Resources::Load<DataAsset>("SpritesPalette").As<SpritesPalette>());
    }
};

TEST_F(Palettes, AreComplete) {
    // Opaque magenta stands for a key without a colour here, so no entry of the palette may have
    // exactly that colour.
    for (const auto& [name, number] : DescribeEnum(Palette::Key{}).Members())
        EXPECT_FALSE(Palette::GetColour(static_cast<Palette::Key>(number)) == Colour(1, 0, 1, 1)) << name;
    for (const auto& [name, number] : DescribeEnum(SpritesPalette::Key{}).Members()) {
        // This key has no sprite to find; the case "a boss" below expects null for the same kind
        // of race.
        if (name == "RaceTypeBoss") continue;  // bosses show their faces
        EXPECT_TRUE(SpritesPalette::GetSprite(static_cast<SpritesPalette::Key>(number))) << name;
    }
    EXPECT_EQ(Palette::GetHexColourString(Palette::Key::Gold), "FFC02EFF");
}

TEST_F(Palettes, MapValuesOfTheGame) {
    using Sprites = SpritesPalette;
    struct Case {
        const char* name;
        Shared<Sprite> found;
        // Without a key the case expects a null sprite, as for background 6, one past the last.
        std::optional<Sprites::Key> key;
    };
    const Case cases[] = {
        {"tier 1", Sprites::GetTierLetterSprite(1), Sprites::Key::Tier1Letter},
        {"tier 6", Sprites::GetTierTLSprite(6), Sprites::Key::Tier6TL},
        {"a large field", Sprites::GetCarClassBackgroundSprite(CarClass::Italy, true),
         Sprites::Key::CarClassItalyBackgroundBig},
        {"no class", Sprites::GetCarClassIconSprite(CarClass::None), std::nullopt},
        {"cash has no crate", Sprites::GetLootTypeSprite(LootType::Cash), std::nullopt},
        {"a boss", Sprites::GetRaceTypeSprite(RaceEventType::Boss), std::nullopt},
        {"a live event", Sprites::GetRaceTypeSprite(RaceEventType::Milestone),
         Sprites::Key::RaceTypePVELadder},
        {"smash is live, too", Sprites::GetRaceTypeSprite(RaceEventType::Smash), Sprites::Key::RaceTypeSmash},
        {"below the easiest", Sprites::GetRaceDifficultySprite(-1), std::nullopt},
        {"the hardest", Sprites::GetMapNodeDifficultySprite(3), Sprites::Key::MapNodeDifficultyImpossible},
        {"above the last trophy", Sprites::GetTrophySmallSprite(7), std::nullopt},
        {"the last background", Sprites::GetTierBackgroundSprite(5), Sprites::Key::RewardItemBackgroundTierS},
        {"no sixth background", Sprites::GetTierBackgroundSprite(6), std::nullopt},
        {"tyres", Sprites::GetUpgradeTypeSprite(CarUpgradeType::Tyres), Sprites::Key::UpgradeTypeTyres},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(c.found, c.key ? Sprites::GetSprite(*c.key) : nullptr);
    }
    EXPECT_EQ(Palette::CarClassToMainCarClassKey(CarClass::Buggy), Palette::Key::CarClassBuggyMain);
    EXPECT_EQ(Palette::LootTypeToSecondaryLootKey(LootType::Fusion), Palette::Key::FusionKeySecondary);
    EXPECT_EQ(Palette::TierToSecondaryTierKey(6), Palette::Key::Tier6Secondary);
}

}  // namespace
}  // namespace torvex::game
