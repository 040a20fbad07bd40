// The image cache, the loaders that use it, and the spinner that shows meanwhile.
#include <malloc.h>

#include "caught_log.h"
#include "content_folder.h"
#include "developer_page.h"
#include "engine/resource/loaded.h"
#include "engine/store/data_folder.h"
#include "engine/uikit/screen.h"
#include "engine/uikit/widgets/screen_image_loader.h"
#include "engine/uikit/widgets/spinner_element.h"

namespace torvex {
namespace {

using enum ScreenImageFlags;
// Bare names, without a folder or file ending. The cache also treats longer spellings of a name as
// the same image, which the first test checks.
const std::string kCar = "Arden_Foxglove_Thumb", kOtherCar = "Auric_Solidus_Thumb",
                  kBoss = "BossTier1_01_Thumb";

// Gives each test an empty canvas and a new cache. The loaders are never handed m_cache; they
// reach it on their own, so a test asks through a loader and then looks at the cache or at the
// loader's image. Requests stay open until frames have run, hence Settle between asking and
// checking, unless the image is cached already.
class ImageCache : public UiTest {
protected:
    void SetUp() override {
        UiTest::SetUp();
        m_cache = Node::Make("Images")->Add<ScreenImages>();
    }

    // Every call shows another Screen with a Canvas of its own, so loaders made one after the
    // other live side by side and can compete for one image.
    static Ref<ScreenImageLoader> NewLoader() {
        return Show("  - {node: Art, components: [Image, ScreenImageLoader]}")
            ->FindInChildren<ScreenImageLoader>();
    }
    // Returns after Settle, so the request has been answered by then, one way or the other.
    static Ref<ScreenImageLoader> Load(const std::string& path, ScreenImageFlags flags) {
        const Ref<ScreenImageLoader> loader = NewLoader();
        loader->LoadFromResources(path, flags);
        Settle();
        return loader;
    }
    // Looks among the loaded resources and not in the cache, so it tells whether an image is still
    // held after its entry has gone.
    static bool IsInMemory(const std::string& name) {
        return std::ranges::any_of(LoadedResources(),
                                   [&](const auto& resource) { return resource->Name() == name; });
    }

    Ref<ScreenImages> m_cache;
};

TEST_F(ImageCache, OneLoadServesAllWhoAsk) {
    const Ref<ScreenImageLoader> loaders[] = {NewLoader(), NewLoader(), NewLoader()};
    int loaded = 0;
    // Folder and ending must not count: all three have to lead to one entry, otherwise the sprites
    // compared below would differ.
    const std::string paths[] = {kCar, "cars/" + kCar, "elsewhere/" + kCar + ".png"};
    for (int i = 0; i < 3; ++i) {
        loaders[i]->LoadFromResources(paths[i], Car, [&](ScreenImageLoader&) { ++loaded; });
        // Fully transparent while it waits, so that no blank rectangle shows; the tint turns white
        // on arrival.
        EXPECT_EQ(loaders[i]->InternalImage()->Tint().a, 0);
    }
    Settle();
    EXPECT_EQ(loaded, 3);
    for (const Ref<ScreenImageLoader>& loader : loaders) {
        EXPECT_EQ(loader->InternalImage()->GetSprite(), loaders[0]->InternalImage()->GetSprite());
        EXPECT_EQ(loader->InternalImage()->Tint(), Colour::kWhite);
    }
    const Ref<ScreenImageLoader> late = NewLoader();
    // Another flag than the first three used, yet the same entry serves it. No frame runs before
    // the check.
    late->LoadFromResources(kCar, Shop);
    EXPECT_TRUE(late->IsImageLoaded()) << "a cached one comes at once";
}

TEST_F(ImageCache, TheLastRequestCounts) {
    const Ref<ScreenImageLoader> loader = NewLoader();
    // This request is overtaken before it is answered, so its callback must never run, even though
    // its image still arrives in the cache.
    loader->LoadFromResources(kCar, Car, [](ScreenImageLoader&) { ADD_FAILURE(); });
    loader->LoadFromResources(kBoss, Boss);
    Settle();
    EXPECT_EQ(loader->InternalImage()->GetSprite()->Name(), kBoss);
    // Clearing returns true if there was an entry, which proves that the load was finished and
    // kept although its loader had moved on.
    EXPECT_TRUE(m_cache->ClearCachedImage(kCar)) << "the first still arrived";
    EXPECT_TRUE(loader->IsImageLoaded());
}

TEST_F(ImageCache, AnImageThatWasMadeAnewReplacesTheOldOneWhereverItIsShown) {
    const auto shown = Load(kCar, Car), other = Load(kBoss, Boss);
    const Shared<Sprite> old = shown->InternalImage()->GetSprite(),
                         boss = other->InternalImage()->GetSprite();
    // The loader that shows the car doesn't ask again; the cache has to hand it the new sprite
    // itself.
    m_cache->ReplaceCachedImage(kCar, Pixels(2, 2));
    m_cache->ReplaceCachedImage(kOtherCar, Pixels(2, 2));  // nobody has asked for it yet
    const Shared<Sprite> fresh = shown->InternalImage()->GetSprite();
    EXPECT_TRUE(fresh && fresh != old);
    // A later request must get the replacement as well, and not the image from the file again.
    EXPECT_EQ(Load(kCar, Car)->InternalImage()->GetSprite(), fresh);
    EXPECT_EQ(other->InternalImage()->GetSprite(), boss);
    // Replacing an image without an entry must not create one.
    EXPECT_FALSE(m_cache->FindCachedImage(kOtherCar));
}

TEST_F(ImageCache, ReleasesThoseThatHaveAllTheFlags) {
    // The flags of an entry add up: kOtherCar is asked for once with Car and once with Shop, so
    // its one entry has both.
    const auto car = Load(kCar, Car), both = Load(kOtherCar, Car), shop = Load(kOtherCar, Shop);
    const auto kept = Load(kBoss, Car | Shop);
    // Leaves this entry with Car alone. Clearing for Car | Shop must then spare it, as it spares
    // kCar, because one flag out of two is not enough.
    m_cache->FindCachedImage(kBoss)->RemoveImageFlags(Shop);
    m_cache->ClearAllCachedEntriesForFlags(Car | Shop, true);
    EXPECT_TRUE(car->IsImageLoaded());
    EXPECT_TRUE(kept->IsImageLoaded());
    EXPECT_FALSE(both->IsImageLoaded());
    // Both loaders shared the released entry, so the second one loses its image too.
    EXPECT_EQ(shop->InternalImage()->Tint().a, 0);
    EXPECT_FALSE(IsInMemory(kOtherCar));
}

TEST_F(ImageCache, AVisitReleasesOnlyWhatItBrought) {
    const Ref<ScreenImageLoader> before = NewLoader(), again = NewLoader(), during = NewLoader();
    // With no frame between these calls, a time that changes only from frame to frame couldn't
    // tell what came before the marker from what came after it.
    before->LoadFromResources(kCar, Car);  // all in one frame
    m_cache->SetCachedEntriesMarkerStartDateTime();
    // Asks after the marker for an image that was requested before it. The visit didn't bring this
    // entry, so it has to outlive the visit.
    again->LoadFromResources(kCar, Shop);
    during->LoadFromResources(kOtherCar, Shop);
    Settle();
    const OpenDeveloperPage page("Screen Images");
    // Two entries have the Shop flag: kCar, which got it from the second request, and kOtherCar.
    // After the release one is left.
    EXPECT_TRUE(page.Shows("Shop - 2"));

    const CaughtLog log;
    // With a start but no finish there is no span to clear, so the call logs one line instead.
    m_cache->ClearAllCachedEntriesRequestedDuringDateTimeMarkers(true);
    EXPECT_EQ(log.lines.size(), 1u) << "no finish marker";
    m_cache->SetCachedEntriesMarkerFinishDateTime();
    m_cache->ClearAllCachedEntriesRequestedDuringDateTimeMarkers(true);
    App::RunFrame();
    EXPECT_TRUE(again->IsImageLoaded());
    EXPECT_FALSE(during->IsImageLoaded());
    EXPECT_TRUE(page.Shows("Shop - 1"));
}

TEST_F(ImageCache, ACallbackMayAskAgainOrRelease) {
    const Ref<ScreenImageLoader> first = NewLoader(), second = NewLoader(), third = NewLoader();
    int released = 0;
    // Runs while the cache is handing out the image. It adds a loader and then removes the very
    // entry that is being handed out, so the cache must cope with both changes in the middle of
    // its round.
    first->LoadFromResources(kCar, Car, [&](ScreenImageLoader&) {
        third->LoadFromResources(kCar, Car);
        EXPECT_TRUE(third->IsImageLoaded());
        m_cache->ClearCachedImage(kCar);
    });
    // The last callback tells of a release. It must come exactly once, although the entry goes
    // while the loaders are still being served.
    second->LoadFromResources(kCar, Car, nullptr, nullptr, [&](ScreenImageLoader&) { ++released; });
    Settle();
    EXPECT_EQ(released, 1);
    for (const Ref<ScreenImageLoader>& loader : {first, second, third})
        EXPECT_FALSE(loader->InternalImage()->GetSprite());
}

TEST_F(ImageCache, WhatIsMissingOrBrokenFails) {
    const std::string folder = DataFolder() + "/images";
    ASSERT_TRUE(ReplaceFile(folder + "/textures/Broken.png", "no image"));
    ASSERT_TRUE(WritePng(folder + "/Captured.png", Pixels(4, 4)));
    const Ref<ScreenImageLoader> loader = NewLoader();
    const ContentFolder content(folder);
    const CaughtLog log;

    // Each path with whether it should load. The same good file format fails or succeeds by its
    // place: a file address has to point into the data folder.
    const std::pair<std::string, bool> cases[] = {
        {"Missing", false},
        {"Broken", false},
        {"file://" + folder + "/Captured.png", true},
        {"file://" + folder + "/textures/Broken.png", false},
        {"file://" TORVEX_SOURCE "/content/textures/cars/" + kCar + ".png",
         false},  // outside the data folder
    };
    for (const auto& [path, isLoaded] : cases) {
        SCOPED_TRACE(path);
        int failures = 0;
        // Both methods take the same arguments, so a pointer to either can be called in one way
        // below.
        const auto load = path.starts_with("file:") ? &ScreenImageLoader::LoadWithWWW
                                                    : &ScreenImageLoader::LoadFromResources;
        (*loader.*load)(
            path, Misc, nullptr, [&](ScreenImageLoader&) { ++failures; }, nullptr);
        // Taken while the request is still open, so that the cache can be asked for this key after
        // a failure too.
        const std::string key = loader->ImageKey();
        Settle();
        EXPECT_EQ(loader->InternalImage()->Tint().a, isLoaded ? 1 : 0);
        EXPECT_EQ(loader->LastImageLoadFailed(), !isLoaded);
        EXPECT_EQ(failures, isLoaded ? 0 : 1);
        // A failed load must leave no entry behind. For a good one this also empties the cache
        // before the next case.
        EXPECT_EQ(m_cache->ClearCachedImage(key), isLoaded);
    }
}

TEST_F(ImageCache, TheSpinnerTurnsAlsoInAPause) {
    const Ref<SpinnerElement> spinner =
        Show("  - {template: LoadingSpinner}")->FindInChildren<SpinnerElement>();
    const Ref<Node> arc = spinner->FindNode("Arc");
    // Stops the scaled time, so the arc can turn only by a clock that ignores the scale.
    Clock::SetScale(0);
    spinner->StartSpinner();
    for (int frame = 0; frame < 5; ++frame) App::RunFrame();
    Clock::SetScale(1);
    // The right-hand direction of a node turned by an angle has the sine of that angle as its y.
    // Five frames turn the arc by -72 degrees, so about -0.951 is expected.
    EXPECT_NEAR(arc->Right().y, std::sin(Radians(-72)), 0.001f);
    spinner->StopSpinner();
    EXPECT_FALSE(arc->Find<Image>()->IsEnabled());
}

using ImageCacheBenchmark = ImageCache;

// Prints figures and checks nothing; it runs only if TORVEX_BENCH is set. The alias above gives it
// a suite name of its own with the same fixture.
TEST_F(ImageCacheBenchmark, AVisit) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    const auto print = [](const char* when) {
        // Adds the blocks in use in the heap to those mapped separately, because large
        // allocations, as images often are, may be counted only in the second number.
        const struct mallinfo2 heap = mallinfo2();
        std::printf("%-44s %8.1f MB\n", when, static_cast<double>(heap.uordblks + heap.hblkhd) / 1e6);
    };
    std::vector<std::string> names = Resources::Names("textures");
    std::erase_if(names, [](const std::string& name) {
        return !name.ends_with("_Thumb") && !name.ends_with("_Panel");
    });
    // Fills the list up to 200; if the textures alone are more, they all stay.
    for (const std::string& sprite : Resources::Names("sprites"))
        if (names.size() < 200) names.push_back(sprite);
    // Drops what earlier tests left behind, so that it doesn't raise the first figure.
    Resources::UnloadUnused();

    print("heap before a visit with 200 images");
    m_cache->SetCachedEntriesMarkerStartDateTime();
    for (const std::string& name : names) NewLoader()->LoadFromResources(name, Shop);
    // Settle returns as soon as the clock isn't held, so it is repeated to give images that start
    // later time to arrive.
    for (int frame = 0; frame < 50; ++frame) Settle();
    print("during it");
    m_cache->SetCachedEntriesMarkerFinishDateTime();
    m_cache->ClearAllCachedEntriesRequestedDuringDateTimeMarkers(true);
    App::RunFrame();
    print("after it");
}

}  // namespace
}  // namespace torvex
