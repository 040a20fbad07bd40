// Cars that stand in menu scenes, and what loads them.
#include "caught_log.h"
#include "engine/app/app.h"
#include "game/base/database_asset_manager.h"
#include "game/car_body/async_loader.h"
#include "game/car_body/car_resources.h"
#include "game/car_body/load_resource.h"
#include "game/cars/scene_car_setup.h"
#include "game/driving/cars.h"

namespace torvex::game {
namespace {

class SceneCars : public testing::Test {
protected:
    // The scene is cleared here as well as afterwards, in case an earlier test left nodes behind.
    // SceneCarSetup then does its work on cars in the frames that follow.
    void SetUp() override {
        EndScene();
        DatabaseAssetManager::Initialise();
        m_setup = Node::Make("Cars")->Add<SceneCarSetup>();
    }
    void TearDown() override { EndScene(); }
    // The name matters, since the setup finds a car's model through the name of its node. It is
    // therefore set before any frame runs.
    static Ref<CarVisuals> Park(const std::string& name) {
        const Ref<CarVisuals> car = InstantiateAs<CarVisuals>("Halden_Coupe");
        car->GetNode()->SetName(name);
        return car;
    }

    Ref<SceneCarSetup> m_setup;
};

// Matching ignores case and text around the model's name. "hero pip_city_s (2)" contains both
// Pip_City and Pip_City_S, and the longer one must win or the wrong car would be loaded. A name
// without a known model comes back unchanged and logs the single error.
TEST_F(SceneCars, TheLongestModelNameWins) {
    struct Case {
        const char *sceneName, *prefabName;
    };
    const Case cases[] = {
        {"Left Pip_City", "Pip_City"},
        {"hero pip_city_s (2)", "Pip_City_S"},
        {"PIP_CITY_S_CUSTOM", "Pip_City_S_Custom"},
        {"Somebody", "Somebody"},
    };
    const CaughtLog log;
    for (const Case& c : cases)
        EXPECT_EQ(SceneCarSetup::GetCarPrefabNameFromSceneName(c.sceneName), c.prefabName);
    EXPECT_EQ(log.errors, 1);
}

TEST_F(SceneCars, WearTheirFactoryPaintOrWhatTheSceneSays) {
    const Ref<CarVisuals> plain = Park("Halden_Coupe"), rival = Park("Second halden_coupe"),
                          wrong = Park("Third Halden_Coupe");
    // Has to be filled before the first frame, which is when the cars are set up. "Rival1" leads
    // to the variant Halden_Coupe__Rival1; "Nothing" leads nowhere and causes the one logged
    // error.
    m_setup->m_carVariantOverrides = {{rival, "Rival1"}, {wrong, "Nothing"}};
    const CaughtLog log;
    App::RunFrame();
    EXPECT_EQ(log.errors, 1);
    const auto paint = [](const Ref<CarVisuals>& car) {
        return car->Variant->DefaultColorProperties.PaintDiffuseColorF0;
    };
    EXPECT_EQ(paint(plain),
              CarVariant::Load("Halden_Coupe__Factory")->DefaultColorProperties.PaintDiffuseColorF0);
    EXPECT_EQ(paint(rival),
              CarVariant::Load("Halden_Coupe__Rival1")->DefaultColorProperties.PaintDiffuseColorF0);
    EXPECT_EQ(paint(wrong), paint(plain)) << "an unknown look falls back to the factory's";
    EXPECT_TRUE(plain->CarDepthProxy);
    const Shared<CarVariant> before = plain->Variant;
    // A second setup must keep the variant the car already has, not load it anew.
    m_setup->SetupCarVisuals(plain);
    EXPECT_EQ(plain->Variant, before) << "once is enough";
}

TEST_F(SceneCars, ALoneLightShinesOnThem) {
    const Ref<CarVisuals> car = Park("Halden_Coupe");
    const Ref<SplineLight> light = Node::Make("Lamp")->Add<SplineLight>();
    light->Color = {0.5f, 0, 0, 1};
    for (int frame = 0; frame < 2; ++frame) App::RunFrame();
    // glm indexes matrices by column, so the matrix is transposed first to read row 0, which holds
    // the colour of the first light. The lamp's red of 0.5 arrives there as 0.25.
    const Vector4 colour = glm::transpose(car->GetPaintMaterial()->GetMatrix("_LightColors"))[0];
    EXPECT_EQ(Vector3(colour), Vector3(0.25f, 0, 0));
}

// Answers once before its first wait and once in a later frame, to show what a loader does with a
// second result.
Routine GiveTwice(Answer<int> result) {
    result.Give(1);
    co_await NextFrame();
    result.Give(2);
}

TEST_F(SceneCars, ALoaderKeepsWhatItGotLast) {
    const AsyncLoader<int> loader(*m_setup, [](Answer<int> result) { return GiveTwice(result); });
    // Already there without a frame having run: the loader starts its routine at once, and the
    // routine runs as far as its first co_await.
    EXPECT_EQ(loader.Result(), 1);
    for (int i = 0; i < 3; ++i) App::RunFrame();
    EXPECT_EQ(loader.Result(), 2);
    EXPECT_FALSE(loader.Coroutine().IsRunning());

    const CaughtLog log;
    EXPECT_EQ(CarResources::LoadDecalTexture("", ""), nullptr);
    EXPECT_TRUE(log.lines.empty());
    // A name that leads nowhere gives nullptr and a line in the log, not an exception.
    EXPECT_EQ(CarResources::LoadDecalTexture("", "Nowhere"), nullptr);
    // Fatal on purpose, since calling back on an empty vector is undefined behaviour.
    ASSERT_FALSE(log.lines.empty());
    EXPECT_NE(log.lines.back().find("Failed to load resource \"Nowhere\""), std::string::npos);
}

// Names are gathered in a set, so the order in which the folder is read does not matter. A folder
// that does not exist gives an empty list and exactly one line in the log.
TEST_F(SceneCars, AFolderLoadsWithAllThatLiesInIt) {
    std::set<std::string> names;
    for (const Shared<Template>& part : LoadAllResources<Template>("cars")) names.insert(part->Name());
    EXPECT_TRUE(names.contains("HeadLightGlow") && names.contains("CarBrakelightGroundGlow"));
    EXPECT_FALSE(names.contains("PostEffectsCamera")) << "that one lies elsewhere";

    const CaughtLog log;
    EXPECT_TRUE(LoadAllResources<Template>("").empty());
    EXPECT_TRUE(log.lines.empty());
    EXPECT_TRUE(LoadAllResources<Template>("nowhere").empty());
    ASSERT_EQ(log.lines.size(), 1u);
    EXPECT_NE(log.lines[0].find("Failed to load resource \"nowhere\""), std::string::npos);
}

}  // namespace
}  // namespace torvex::game
