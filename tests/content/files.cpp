// Reads every file of the game's content, and makes each template and scene once, so that every path, asset and
// operation that one of them names is looked up.
#include <filesystem>
#include <set>

#include "core/files.h"
#include "engine/engine.h"
#include "engine/object/lifecycle.h"
#include "engine/uikit/sprite.h"
#include "engine/uikit/widgets/vantor_button.h"
#include "game/cars/car_attributes.h"
#include "game/data/cars/car_upgrades.h"

namespace torvex {
namespace {

// Turns each fault that the loaders report into a test failure with its file and line. A test
// therefore often only has to load something, and has no check of its own for what the loader
// finds.
class ContentFiles : public testing::Test {
protected:
    void SetUp() override {
        SetContentReport([](const std::string& file, int line, const std::string& what) {
            ADD_FAILURE() << file << ":" << line << ": " << what;
        });
    }
    void TearDown() override {
        // The report belongs to the running test, so it is taken away before anything else loads
        // content.
        SetContentReport(nullptr);
        Lifecycle::EndFrame();
    }
};

// The values of assets in the fields of all components below a node.
void CheckAssets(const Node& node) {
    // The dynamic_cast to void* gives the start of the whole object, even where Component isn't
    // its first base. The fields are looked up from that address.
    for (Component* component : node.Components())
        component->GetType().ForEachField(
            dynamic_cast<void*>(component), [&](const Field& field, void* value) {
                // Lists and plain values are passed over here; only a field whose own shape is an
                // asset has a name to look up.
                if (field.shape->kind != Shape::Kind::Asset) return;
                const std::string& name = *field.shape->assetName(value);
                // An empty name means that no asset is set, which is allowed.
                if (!name.empty() && Resources::PathOf(field.shape->assetKind, name).empty())
                    ADD_FAILURE() << component->Path() << " names " << name
                                  << ", but there is no such file in " << field.shape->assetKind;
            });
    for (const Ref<Node>& child : node.Children()) CheckAssets(*child);
}

TEST_F(ContentFiles, TemplatesAreSound) {
    const auto names = Resources::Names("templates");
    // Without this, a wrong folder would give no names, and the loop would pass without having
    // looked at anything.
    EXPECT_GT(names.size(), 20u);
    for (const std::string& name : names) {
        SCOPED_TRACE(name);
        const auto source = Resources::Load<Template>(name);
        ASSERT_TRUE(source);
        const Ref<Node> node = source->Build();  // asleep: nothing in it runs
        CheckAssets(*node);
        DestroyNow(node);
    }
}

TEST_F(ContentFiles, EveryButtonIsHeard) {
    // Buttons with these names may be without a click sound. The name of the node decides, in
    // whichever template it stands.
    const std::set<std::string> heardByCode{"Race", "Free", "Anyway", "Boost", "SuperBoost"};
    for (const std::string& name : Resources::Names("templates")) {
        const Ref<Node> node = Resources::Load<Template>(name)->Build();
        // Inactive ones count too, since panels that are hidden at first have buttons as well.
        for (const Ref<VantorButton>& button : node->FindAllInChildren<VantorButton>(Inactive::Too))
            if (!heardByCode.contains(button->GetNode()->Name()))
                EXPECT_NE(button->OnClickSound(), SoundClipNames::None) << name << ": " << button->Path();
        DestroyNow(node);
    }
}

// Walks through the whole tree, lists and maps alike, so a fault is found at any depth and named
// with its own line.
void ExpectStylesByName(const Yaml& yaml, const std::string& file) {
    // Both conditions are needed: a text that merely starts with # but is no colour passes.
    EXPECT_FALSE(yaml.text.starts_with('#') && Colour::FromHex(yaml.text))
        << file << ":" << yaml.line << ": " << yaml.text << " is a hex colour; name one of tokens.json";
    for (const Yaml& item : yaml.items) ExpectStylesByName(item, file);
    for (const auto& [key, value] : yaml.entries) {
        // Keys may have a path before the field: "Label.m_size" gives "m_size". Without a dot,
        // rfind returns npos, and npos + 1 wraps round to 0, so the whole key is taken.
        const std::string field = key.substr(key.rfind('.') + 1);
        EXPECT_FALSE((field == "m_size" || field == "m_minSize" || field == "m_font") && value.IsText())
            << file << ":" << value.line << ": " << field
            << " is set by hand; name a text style of tokens.json";
        ExpectStylesByName(value, file);
    }
}

TEST_F(ContentFiles, UiTemplatesNameTheirColoursAndTextStyles) {
    // Only templates below templates/ui are held to this; those of the world may set colours by
    // hand.
    for (const std::string& name : Resources::Names("templates"))
        if (const std::string file = Resources::PathOf("templates", name);
            file.find("/templates/ui/") != file.npos)
            ExpectStylesByName(ParseYaml(ReadFile(file).value_or(""), file), file);
}

// The image cache knows an image only by its file name.
TEST_F(ContentFiles, NoTwoImagesShareAName) {
    // From the name of an image to the first file that has it, over both roots and both kinds
    // together.
    std::map<std::string, std::string> files;
    for (const char* root : {TORVEX_SOURCE "/content", TORVEX_BUILD "/content"})
        for (const char* kind : {"/textures", "/sprites"}) {
            // With an error code, a folder that doesn't exist gives an empty loop instead of an
            // exception.
            std::error_code isMissing;
            for (const auto& file :
                 std::filesystem::recursive_directory_iterator(std::string(root) + kind, isMissing)) {
                if (!file.is_regular_file()) continue;
                // The stem has no ending and no folder, so a/Star.png and b/Star.jpg count as the
                // same name.
                const std::string name = file.path().stem();
                const bool isSprite = std::string_view(kind) == "/sprites";
                if (isSprite && Resources::Load<Sprite>(name)->texture.Name() == name)
                    continue;  // that very image
                // When the name is taken, emplace changes nothing and returns the earlier entry,
                // so the message can name both files.
                const auto [known, isNew] = files.emplace(name, file.path());
                EXPECT_TRUE(isNew) << known->second << " and " << file.path().string() << " have one name";
            }
        }
}

TEST_F(ContentFiles, ScenesAreSound) {
    for (const std::string& name : Resources::Names("scenes")) {
        SCOPED_TRACE(name);
        const std::string path = Resources::PathOf("scenes", name);
        // Scenes take another way than templates: they are turned into a template here and built
        // from that, with a report of their own passed along.
        const auto scene =
            Template::FromYaml(SceneAsTemplate(ParseYaml(ReadFile(path).value_or(""), path)), path,
                               [](const std::string& file, int line, const std::string& what) {
                                   ADD_FAILURE() << file << ":" << line << ": " << what;
                               });
        const Ref<Node> node = scene->Build();
        CheckAssets(*node);
        DestroyNow(node);
    }
}

TEST_F(ContentFiles, DataIsSound) {
    for (const std::string& name : Resources::Names("data")) {
        // Files of other kinds in this folder are no DataAsset and would fail to load.
        if (!Resources::PathOf("data", name).ends_with(".yaml")) continue;
        SCOPED_TRACE(name);
        EXPECT_TRUE(Resources::Load<DataAsset>(name));
    }
}

// A new star can bring a new stage, and then each stage is a smaller share of what the car can become.
TEST_F(ContentFiles, NoFusionLowersABarOfTheCar) {
    using namespace game;
    // Works out the bars with every part at the same share of its upgrades, and without a player's
    // car. They are kept by name, so that the two cars are compared bar by bar.
    const auto bars = [](const CarData* car, float part) {
        const auto friction = [&](eFloorMaterial floor) {
            return CarAttributes::CalculateTerrainModifierForwardFriction(nullptr, car, part, floor);
        };
        return std::map<std::string, float>{
            {"power", CarAttributes::CalculateMotorTorque(nullptr, car, part, part, part, part, 0)},
            {"boost", CarAttributes::CalculateBoostDuration(nullptr, car, part, 0)},
            {"handling", CarAttributes::CalculateDriftAssistSpeed(nullptr, car, part)},
            {"mud", friction(eFloorMaterial::Mud)},
            {"beach", friction(eFloorMaterial::Beach)},
            {"water", friction(eFloorMaterial::Water)}};
    };
    int fusions = 0;
    for (const Shared<CarData>& car : CarDatabase::All()) {
        // The last car of a chain has nothing to fuse into.
        if (!car->FuseNextCarId.IsValid()) continue;
        const Shared<CarData> fused = CarDatabase::GetByGUID(car->FuseNextCarId);
        const Shared<TierUpgradesData> tier = CarUpgradesDatabase::GetUpgradesData(car->Tier);
        // Goes through the stages of the car before fusion. The same stage is then asked of both
        // cars, each with its own stars, because the share that it stands for depends on them.
        for (int32_t level = 0; level < tier->NumLevels(car->Stars); ++level) {
            const auto before = bars(car.Get(), tier->GetUpgradePercent(level, car->Stars));
            // The factor only allows for rounding: a bar of 200 may come out as 199.98, but not
            // lower.
            for (const auto& [bar, value] : bars(fused.Get(), tier->GetUpgradePercent(level, fused->Stars)))
                EXPECT_GE(value, before.at(bar) * 0.9999f)
                    << fused->ModelName << ": " << bar << " at stage " << level;
        }
        ++fusions;
    }
    // If the links between the cars were lost, every car would be skipped and nothing compared.
    EXPECT_GT(fusions, 100);
}

}  // namespace
}  // namespace torvex
