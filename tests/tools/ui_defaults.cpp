// The house style that tools give to new UI elements.
#include "tools/ui_defaults.h"

#include <filesystem>

#include "developer_page.h"
#include "engine/store/preferences.h"
#include "engine/uikit/screen.h"
#include "engine/uikit/widgets/hit_zone.h"

namespace torvex::game {
namespace {

using UIDefaults = UiTest;

// Looks styles up in a template. A sprite that isn't set is replaced by another, while an unknown
// animation name gives no controller at all.
TEST_F(UIDefaults, SpritesFallBackAndAnimationsGoByName) {
    const Ref<VantorUIDefaults> style =
        Show("  - {template: UIDefaults}")->FindInChildren<VantorUIDefaults>();
    EXPECT_EQ(style->DefaultKnobSprite().Name(), "slider_knob");
    EXPECT_EQ(style->DefaultRoundedSprite().Name(), "plate") << "has none of its own";

    struct Case {
        const char *name, *button, *screen;  // controllers; empty for none
    };
    // Case doesn't matter but a space does: TABBUTTON finds a controller, Tab Button none. Buttons
    // and screens are looked up apart, so a name may be known to one of them or, like default, to
    // both.
    const Case cases[] = {{"TABBUTTON", "ButtonTabButton", ""},
                          {"Tab Button", "", ""},
                          {"top bar", "", "ScreenTopBar"},
                          {"default", "ButtonDefault", "ScreenDefault"}};
    const auto nameOf = [](const Shared<AnimatorController>& controller) {
        return controller ? controller->Name() : "";
    };
    for (const Case& c : cases) {
        EXPECT_EQ(nameOf(style->FindButtonAnimByName(c.name)), c.button) << c.name;
        EXPECT_EQ(nameOf(style->FindScreenAnimByName(c.name)), c.screen) << c.name;
    }
}

TEST_F(UIDefaults, FlagsAreKeptOnTheDevice) {
    using enum VantorUIDefaults::Flag;
    const std::string file = std::filesystem::temp_directory_path() / "torvex-ui-flags.json";
    // Opens the same file twice, as two starts of the game would. The flag set in the first round
    // has to be read in the second. The file is removed at the end because the first round counts
    // on starting without it.
    for (const bool isSecondRun : {false, true}) {
        Preferences store(file);
        LocalSettings::SetStore(&store);
        EXPECT_TRUE(VantorUIDefaults::GetFlag(ExpandTextCharacter));
        EXPECT_EQ(VantorUIDefaults::GetFlag(ExpandFeedback), isSecondRun);
        VantorUIDefaults::SetFlag(ExpandFeedback, true);
        // The store is local to this round, so it is taken out before it goes and leaves a
        // dangling pointer.
        LocalSettings::SetStore(nullptr);
    }
    std::filesystem::remove(file);
}

TEST_F(UIDefaults, TheDeveloperPageShowsHitZones) {
    const OpenDeveloperPage page("UI defaults");
    // The same button switches on and then off, which also leaves the static switch off for later
    // tests.
    for (const bool isOn : {true, false}) {
        page.Press(" Show hit zones");
        EXPECT_EQ(InvisibleHitZone::Debug(), isOn);
        EXPECT_EQ(VantorUIDefaults::GetFlag(VantorUIDefaults::Flag::ShowHitZones), isOn);
    }
}

}  // namespace
}  // namespace torvex::game
