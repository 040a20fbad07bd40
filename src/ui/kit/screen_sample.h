// How "./play --screen NAME" and the test of every screen open a screen. A sample is declared beside its screen:
//
//     const ScreenSample kSample({.name = PopupNames::MessagePopup,
//                                 .data = [] { return Make<MessagePopupData>(LocalisationKeys::FUEL_FULL); }});
//
// A screen without a sample is opened in the menus, without data. A name that only content knows is looked up later:
//
//     const ScreenSample kSample([] { return ScreenSample::Setup{.name = Parse<PopupNames>("YourWeekPopup")}; });
#pragma once

#include "engine/uikit/screens/names.h"

namespace torvex::game {

class ScreenSample {
public:
    enum class Stage : uint8_t {
        Menus,
        Race,  // shortly after the start
    };
    struct Setup {
        Value name;           // of a screen, popup or overlay
        std::string variant;  // another state of it, called "NAME.variant"; empty for the usual one
        Stage stage = Stage::Menus;
        ScreenNames over =
            ScreenNames::None;        // the screen under a popup or overlay, when it needs a certain one
        std::function<Value()> data;  // what it is opened with
        std::function<void()> open;   // instead, where the game has its own way to open it
        std::function<void()> then;   // once it is open: brings it into the state to be shown
        std::function<bool()> until;  // asked from then on: whether all of it has come
        PopupNames opens = PopupNames::None;  // what it opens by itself, and what belongs into its picture
    };

    explicit ScreenSample(std::function<Setup()> make) { Makers().push_back(std::move(make)); }
    explicit ScreenSample(Setup setup) : ScreenSample([setup = std::move(setup)] { return setup; }) {}

    static std::vector<Setup> All() {
        std::vector<Setup> samples;
        for (const auto& make : Makers()) samples.push_back(make());
        return samples;
    }

private:
    static std::vector<std::function<Setup()>>& Makers() {
        static std::vector<std::function<Setup()>> makers;
        return makers;
    }
};

}  // namespace torvex::game
