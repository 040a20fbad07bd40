// What the player's cars wear: the rules, the file, and the numbers that reach the shaders.
#include <filesystem>
#include <set>

#include "caught_log.h"
#include "core/events/game_event_codes.h"
#include "core/files.h"
#include "engine/render/texture.h"
#include "engine/store/data_folder.h"
#include "game/customisation/car_customisations.h"
#include "game/customisation/customisation_preview.h"

namespace torvex::game {
namespace {

using Library = CarPaintLibrary;

// Checks how a car's look is chosen, saved, read back and turned into values for drawing. All
// tests share one database, whose tables are fixed up on first use. The fixture makes a car that
// owns one paint and one decal, and writes the events it hears as words, so a test can check which
// came and in what order. Changes go to a look first, and only ApplyToProfile brings them to the
// car's file. The last tests compare paint colours and their export directly.
const Shared<CarCustomisationDatabase>& Tables() {
    static const auto database = CarCustomisationDatabase::Load();
    if (!database->TablesFixedUp()) database->FixupTables();
    return database;
}

// "+" stands for the beginning of all keys of the coupe.
std::string Spelt(std::string text) {
    // Ends because the replacement has no plus sign in it. "+Paint_Lido" becomes
    // "Halden_Coupe_Paint_Lido".
    for (size_t at; (at = text.find('+')) != text.npos;) text.replace(at, 1, "Halden_Coupe_");
    return text;
}

class Customisation : public testing::Test {
protected:
    void SetUp() override {
        m_car = NewCar();
        // Each event adds a word with a space after it, so "changed retake " shows both what came
        // and the order. The subscription is a member and so listens as long as the test runs.
        m_listening = EventRouter::Global().Subscribe<GameEventCode>(
            EventHandler([this](const EventCode& code, const Value&) {
                if (code == GameEventCode::Car_CustomisationVisualsChanged) m_heard += "changed ";
                if (code == GameEventCode::Car_CustomisationAppliedToProfile) m_heard += "retake ";
                if (code == GameEventCode::Car_CustomisationDeleteSavedCaptures) m_heard += "drop ";
            }));
    }
    // Owns the Lido paint and the Jet stripes and nothing else, which decides what the tests on
    // files may keep. The random id gives each car a file of its own.
    static Shared<UserCar> NewCar() {
        const auto car = Make<UserCar>();
        car->userCarId = Guid::Random();
        car->carId = CarDatabase::GetByModel("Halden_Coupe_1_Star")->Guid;
        car->customisationsPaintBody = {Spelt("+Paint_Lido")};
        car->customisationsDecal = {Spelt("+Decal_Stripe_Jet")};
        return car;
    }
    static std::string FileOf(const UserCar& car) {
        return DataFolder() + "/Customisation_" + car.userCarId.ToString() + ".dat";
    }
    // A missing file reads as "none", to tell it from one that exists but is empty.
    std::string File() const { return ReadFile(FileOf(*m_car)).value_or("none"); }
    static Shared<CarPaintRecord> Paint(const char* name) {
        return Tables()->CarPaintsTable().GetRecord(Spelt("+Paint_") + name);
    }
    // Empties the text as it returns it, so each check sees only what came since the one before.
    std::string Heard() { return std::exchange(m_heard, ""); }

    CarCustomisations m_looks{Tables()};
    Shared<UserCar> m_car;

private:
    RouterSubscription m_listening;
    std::string m_heard;
};

TEST_F(Customisation, OnlyWhatACarLacksCanBePurchased) {
    const std::vector purchased{Paint("Lido")};
    EXPECT_TRUE(CanPurchaseRecord(Paint("Poppy"), purchased));
    // One is owned already, one is the factory's, and one isn't in the table at all.
    for (const char* name : {"Lido", "Factory", "NoSuchPaint"})
        EXPECT_FALSE(CanPurchaseRecord(Paint(name), purchased)) << name;
}

TEST_F(Customisation, APaintSurvivesARestartAndGoesWithItsCar) {
    const Shared<CarCustomisation> look = m_looks.GetCustomisation(m_car);
    EXPECT_TRUE(look->Records()->AreFactoryRecords());
    EXPECT_EQ(look->Variant()->SteerAngle, -30);
    EXPECT_EQ(Heard(), "changed ") << "its first records are news too";
    const auto chosen = Make<CarCustomisationRecords>();
    chosen->m_body_paint = Paint("Lido");
    look->SetRecords(chosen);
    // The clone is another object with the same records. Records are compared by content, so
    // setting it again mustn't send a second event.
    look->SetRecords(chosen.Clone());
    EXPECT_EQ(Heard(), "changed ");
    EXPECT_EQ(File(), "none");
    EXPECT_TRUE(look->ApplyToProfile());
    EXPECT_EQ(Heard(), "retake ");
    // Five fields with commas between them: caliper, decal, body paint, wheels, and whether the
    // decal was taken off. An empty field stands for the factory's record.
    EXPECT_EQ(File(), ",,Halden_Coupe_Paint_Lido,,False");

    // A second set on the same tables knows nothing of the first, so it has to get the paint from
    // the file, as after a restart.
    CarCustomisations afterRestart(Tables());
    EXPECT_EQ(afterRestart.GetCustomisation(m_car)->Variant()->DefaultColorProperties.Name, "Lido");
    EXPECT_EQ(Heard(), "changed ");
    EXPECT_EQ(look->BaseVariant()->DefaultColorProperties.Name, "Factory");

    // Back to the factory's records but without a decal. That still differs from the factory's
    // look, so a file is written, with True as its last field, and the picture is taken again.
    look->SetRecords(Make<CarCustomisationRecords>());
    look->ClearDecal();
    look->ApplyToProfile();
    EXPECT_EQ(Heard(), "changed changed retake ") << "the model's picture may have stripes";
    EXPECT_EQ(File(), ",,,,True");
    EXPECT_EQ(look->Variant()->DecalAlbedo, "");

    // Now nothing differs from the factory, so the saved pictures are dropped and none is taken
    // anew.
    look->SetRecords(Make<CarCustomisationRecords>());
    look->ApplyToProfile();
    EXPECT_EQ(Heard(), "changed drop ");

    m_looks.Reset(false);
    // The event must make afterRestart let go of the one car it held, and no file may be left.
    EventRouter::Route(GameEventCode::UserCar_CarRemoved, m_car);
    EXPECT_EQ(File(), "none");
    EXPECT_EQ(afterRestart.Count(), 0);
}

TEST_F(Customisation, AFileIsBelievedAsFarAsTheCarOwnsIt) {
    struct Case {
        const char *name, *before, *after;  // "" after: as before
        const char *paint, *heard;
    };
    // A file counts only with exactly five fields and true or false as the last, in any case and
    // with space around it. Otherwise the factory's look is used and the file stays as it was. A
    // key that isn't in the tables gives no paint at all. Records that aren't owned go back to the
    // factory's: the file is rewritten if something owned remains, and removed if not.
    const Case cases[] = {
        {"owned", ",,+Paint_Lido,, tRUE\n", "", "+Paint_Lido", ""},
        {"six fields", ",,+Paint_Lido,,,False", "", "+Paint_Factory", ""},
        {"four fields", ",+Paint_Lido,,False", "", "+Paint_Factory", ""},
        {"no word at the end", ",,+Paint_Lido,,1", "", "+Paint_Factory", ""},
        {"empty", "", "", "+Paint_Factory", ""},
        {"a key of nothing", ",,Tartan,,False", "", "", ""},
        {"only the factory's", "+Caliper_Factory,,+Paint_Factory,,False", "", "+Paint_Factory", ""},
        {"one of two owned", ",+Decal_Stripe_Jet,+Paint_Ink,,False",
         ",+Decal_Stripe_Jet,+Paint_Factory,,False", "+Paint_Factory", "drop "},
        {"none owned", ",,+Paint_Ink,+Wheel_Gold,False", "none", "+Paint_Factory", "drop "}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // A new car for each case, so that neither a look nor a file is left from the case before.
        m_car = NewCar();
        ReplaceFile(FileOf(*m_car), Spelt(c.before));
        const Shared<CarCustomisation> look = m_looks.GetCustomisation(m_car);
        EXPECT_EQ(look->BodyPaint() ? look->BodyPaint()->Key() : "", Spelt(c.paint));
        EXPECT_EQ(File(), Spelt(*c.after ? c.after : c.before));
        // A drop comes before the change, as the file is put right while it is read. Without a
        // paint there is no change to hear of.
        EXPECT_EQ(Heard(), std::string(c.heard) + (*c.paint ? "changed " : ""));
    }
}

TEST_F(Customisation, AFileThatCantBeWrittenIsNoSuccess) {
    const CaughtLog log;
    // A folder with something in it stands where the file should go, so it can't be replaced by a
    // file.
    std::filesystem::create_directories(FileOf(*m_car) + "/in the way");
    const Shared<CarCustomisation> look = m_looks.GetCustomisation(m_car);
    look->SetBodyPaint(Paint("Lido"));
    // Throws away the events of loading and painting, so the next check hears only the failed
    // save.
    Heard();
    EXPECT_FALSE(look->ApplyToProfile());
    EXPECT_EQ(Heard(), "");
    EXPECT_EQ(look->SaveData(), nullptr);
}

TEST_F(Customisation, TheFirstCarsAreReadAtOnceAndUnknownOnesSkipped) {
    const CaughtLog log;
    const auto cars = List<Shared<UserCar>>::New();
    for (int i = 0; i < 7; ++i) cars.Add(NewCar());
    cars[1]->carId = Guid::Random();
    m_looks.Init(cars);
    // Six of the seven cars are known, yet only four are read now. The others wait until they are
    // asked for, as the sixth is below.
    EXPECT_EQ(m_looks.Count(), 4);
    EXPECT_GT(log.errors, 0);
    EXPECT_EQ(m_looks.GetCustomisation(cars[1]), nullptr);
    EXPECT_EQ(m_looks.GetAvailableOptions(cars[5])->UserCarID(), cars[5]->userCarId);

    m_looks.GetCustomisation(m_car)->ApplyToProfile();
    EXPECT_NE(File(), "none");
    // With true, the reset also deletes the saved file.
    m_looks.Reset(true);
    EXPECT_EQ(File(), "none");
}

TEST_F(Customisation, DecalsAndCalipersChangeBackAndForth) {
    const Shared<CarCustomisation> look = m_looks.GetCustomisation(m_car);
    // Both references are taken once and read after each change, so the look has to alter its
    // variant in place and not put a new one there.
    const CarVariant &variant = *look->Variant(), &base = *look->BaseVariant();
    // GREEN opens only the second of the four channels, and ALL opens every one.
    for (const auto& [channel, opacities] :
         {std::pair("GREEN", Vector4(0, 1, 0, 0)), std::pair("ALL", Vector4(1))}) {
        CarDecalsData row;
        row.decal = "Roundel";
        row.colour = "Poppy";
        row.channel = channel;
        const auto decal = Make<CarDecalRecord>(row);
        // The record is made by hand and not read from a table, so its names have to be looked up
        // in the tables before it is used.
        decal->Fixup(*Tables());
        // Sets the mark for no decal, which SetDecal then has to take back.
        look->ClearDecal();
        look->SetDecal(decal);
        EXPECT_FALSE(look->Records()->m_no_decal);
        EXPECT_EQ(variant.DecalAlbedo, "decal_roundel");
        EXPECT_EQ(variant.DecalQuadTint2.Name, "Poppy");
        EXPECT_EQ(variant.DecalOpacities, opacities);
    }
    // Null brings back the base decal, whereas ClearDecal leaves none.
    look->SetDecal(nullptr);
    EXPECT_EQ(variant.DecalAlbedo, base.DecalAlbedo);
    EXPECT_EQ(variant.DecalQuadTint2.CompareTo(base.DecalQuadTint2), 0);

    look->SetCaliperColour(Tables()->CarCaliperColoursTable().GetRecord(Spelt("+Caliper_Lime")));
    EXPECT_EQ(variant.BrakeCaliperQuadTint2.Name, "Chalk");
    CarCaliperColoursData row;
    row.colour = "Fern";
    const auto unlettered = Make<CarCaliperColourRecord>(row);
    const CaughtLog log;
    unlettered->Fixup(*Tables());
    look->SetCaliperColour(unlettered);
    EXPECT_EQ(variant.BrakeCaliperQuadTint1.Name, "Fern");
    // The Lime caliper before it had set this tint to Chalk. A record without a colour for it must
    // restore the base tint and not leave the old one.
    EXPECT_EQ(variant.BrakeCaliperQuadTint2.CompareTo(base.BrakeCaliperQuadTint2), 0)
        << "as it will be after a restart";
}

TEST_F(Customisation, PaintsAreSplitByTheirFinish) {
    const CarCustomisationOptions options(Guid(), *CarDatabase::GetByPrefabName("Halden_Coupe"), *Tables());
    const auto& metallic = options.m_body_paints.RecordsForPaintCategory(PaintCategory::Metallic);
    // Without this, the loop below would pass on an empty list.
    EXPECT_FALSE(metallic.empty());
    for (const auto& paint : metallic) EXPECT_EQ(paint->PaintCategory(), PaintCategory::Metallic);
    EXPECT_TRUE(options.m_body_paints.RecordsForPaintCategory(PaintCategory::None).empty());
}

// Else the player's new car would look otherwise than the one in the shop.
TEST_F(Customisation, FactoryRecordsAreTheBaseVariant) {
    for (const std::string& name : CarDatabase::PrefabNames()) {
        SCOPED_TRACE(name);
        const Shared<CarData> car = CarDatabase::GetByPrefabName(name);
        const auto look = CarCustomisation::Create(Guid(), car, *Tables(),
                                                   CarCustomisationOptions(Guid(), *car, *Tables()), nullptr);
        ASSERT_TRUE(look->BodyPaint() && look->WheelColour() && look->CaliperColour());
        const CarVariant &worn = *look->Variant(), &base = *look->BaseVariant();
        EXPECT_EQ(worn.DefaultMaterialProperties.BodyMaterial, base.DefaultMaterialProperties.BodyMaterial);
        // Compared as hex, so that differences too small for eight bits in a channel don't count.
        EXPECT_EQ(worn.DefaultColorProperties.PaintDiffuseColorF0.ToHex(),
                  base.DefaultColorProperties.PaintDiffuseColorF0.ToHex());
        EXPECT_EQ(worn.FrontWheelColors1.SpecColor.ToHex(), base.FrontWheelColors1.SpecColor.ToHex());
    }
}

TEST_F(Customisation, TheFactorysStripesCanBePutBack) {
    int striped = 0;
    for (const std::string& name : CarDatabase::PrefabNames()) {
        SCOPED_TRACE(name);
        const Shared<CarData> car = CarDatabase::GetByPrefabName(name);
        const CarCustomisationOptions options(Guid(), *car, *Tables());
        const auto look = CarCustomisation::Create(Guid(), car, *Tables(), options, nullptr);
        const std::string stripes = look->BaseVariant()->DecalAlbedo;
        const auto factory = CarCustomisationRecordUtils::FactoryRecord(options.m_decals);
        // A car has a factory decal exactly when its base variant shows one.
        EXPECT_EQ(factory != nullptr, !stripes.empty());
        if (!factory) continue;
        ++striped;
        look->ClearDecal();
        EXPECT_EQ(look->Variant()->DecalAlbedo, "");
        look->SetDecal(factory);
        EXPECT_EQ(look->Variant()->DecalAlbedo, stripes);
    }
    // Cars without stripes are skipped above, so this makes sure that the rest of the loop ran at
    // least once.
    EXPECT_GT(striped, 0);
}

TEST_F(Customisation, EachDecalHasAThumbnailOfItsOwn) {
    std::set<std::vector<uint8_t>> pictures;
    for (const Shared<DecalRecord>& decal : Tables()->DecalsTable().Records()) {
        const Shared<Texture> thumbnail = Resources::Load<Texture>(decal->Thumbnail());
        ASSERT_TRUE(thumbnail) << decal->Key();
        // The set holds the pixels themselves, so the insertion fails if another decal's picture
        // is the same, even under another name.
        EXPECT_TRUE(pictures.insert(thumbnail->GetPixels().rgba).second) << decal->Key();
    }
    EXPECT_FALSE(pictures.empty());
}

TEST(PaintLibrary, WhatIsMirroredIsNotScattered) {
    using enum Library::eBodyMaterial;
    struct Case {
        Library::eBodyMaterial material;
        float specular;  // red, from the front
        float left;      // of the diffuse colour
    };
    // The specular value is squared on its way to the shader, so 0.75 becomes 0.5625. On metal,
    // that much is taken from the diffuse red: 0.99 - 0.5625 = 0.4275, and green stays at 0.36 of
    // it. At 1 and 1.5 nothing is left, and the result stops at zero instead of going below. Gloss
    // and carbon fibre keep their 0.99.
    for (const Case& c : {Case{METALLIC, 0.75f, 0.4275f}, Case{GLOSS, 0.75f, 0.99f},
                          Case{CARBON_FIBRE, 1, 0.99f}, Case{METALLIC, 1, 0}, Case{METALLIC, 1.5f, 0}}) {
        Library::PaintColorProperties paint;
        paint.PaintSpecColorF0.r = c.specular;
        const auto vectors = paint.GetShaderColourVectors(c.material);
        EXPECT_LT(glm::distance(vectors.PaintDiffuseColorF0, Vector4(c.left, 0.36f * c.left, 0, 1)), 1e-5f)
            << c.specular;
        EXPECT_FLOAT_EQ(vectors.PaintSpecColorF0.x, c.specular * c.specular);
    }
}

TEST(PaintLibrary, ComparesAndExports) {
    Library::ColorProperties a, b;
    // Too small a difference to count, so the two are still equal. The roughness set next does
    // count, and swapping the two sides must turn the sign round.
    b.SpecColor.g += 1e-6f;
    EXPECT_EQ(a.CompareTo(b), 0);
    b.Roughness = 0.5f;
    EXPECT_EQ(a.CompareTo(b), 1);
    EXPECT_EQ(b.CompareTo(a), -1);

    Library library;
    library.Colors = {b};
    // One day, 13 hours and 5 minutes after the epoch, which gives the 19700102_1305 in the file
    // names.
    const DateTime now = DateTime::FromUnixSeconds(86400 + 13 * 3600 + 300);
    library.SaveColorsToCSV(DataFolder(), now);
    library.SaveColorGroupsToCSV(DataFolder(), now);
    const std::string folder = DataFolder() + "/Cars/CarPaintExport/";
    EXPECT_EQ(ReadFile(folder + "CarPaintLibraryColors_19700102_1305.csv"),
              "Name,Diffuse Color,Spec Color,Roughness\nNone,FFFFFFFF,333333FF,0.5\n");
    // The library was given no groups, so no file is written for them.
    EXPECT_FALSE(ReadFile(folder + "CarPaintLibraryColorGroups_19700102_1305.csv"));
}

}  // namespace
}  // namespace torvex::game
