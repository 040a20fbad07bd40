/*
 * Sets pictures, tints, buttons and texts on widgets that may be absent, and formats numbers,
 * times and dates for the player. An image filled by name gets a ScreenImageLoader, and from then
 * on its tint and its replacement must take that loader into account. That is why LoadPicture,
 * ReplacePicture and TintPicture belong together, while SetSprite and SetTint act on the image
 * directly.
 */
#include "ui/kit/widgets.h"

#include "core/letter_case.h"
#include "core/time_text.h"
#include "engine/uikit/control.h"
#include "engine/uikit/group.h"
#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/widgets/screen_image_loader.h"
#include "game/base/game.h"

namespace torvex::game {

void SetSprite(const Ref<Image>& image, const Shared<Sprite>& sprite) {
    if (image) image->SetSprite(sprite);
}

void LoadPicture(const Ref<Image>& image, const std::string& name, ScreenImageFlags flags,
                 const Colour& tint) {
    if (!image || name.empty()) return;
    Ref<ScreenImageLoader> loader = image->Find<ScreenImageLoader>();
    // An existing loader is used again, so repeated calls don't pile up loaders on one node.
    if (!loader) loader = image->GetNode()->Add<ScreenImageLoader>();
    loader->SetLoadedColour(tint);
    loader->LoadFromResources(name, flags);
}

void ReplacePicture(const Ref<Image>& image, const Shared<Sprite>& sprite, const Colour& tint) {
    if (!image) return;
    // Comes before the new sprite, or a load still running could put its picture over it.
    if (const Ref<ScreenImageLoader> loader = image->Find<ScreenImageLoader>()) loader->DeregisterAndClear();
    image->SetSprite(sprite);
    image->SetTint(tint);
}

void SetTint(const Ref<Graphic>& graphic, const Colour& colour) {
    if (graphic) graphic->SetTint(colour);
}

void TintPicture(const Ref<Graphic>& graphic, const Colour& colour) {
    // The loader gets the colour, because tinting the image itself could make it visible before
    // its picture has come.
    if (const Ref<ScreenImageLoader> loader = graphic ? graphic->Find<ScreenImageLoader>() : nullptr)
        loader->SetLoadedColour(colour);
    else
        SetTint(graphic, colour);
}

void SetInteractable(const Ref<Control>& control, bool isInteractable) {
    if (control) control->SetInteractable(isInteractable);
}

// The face only turns invisible, so the button keeps its width.
void SetWaiting(const Ref<Control>& button, bool isWaiting) {
    const Ref<Node> face = button ? button->FindNode("Face") : nullptr;
    if (!face) return;
    const auto groupOf = [](const Ref<Node>& node) {
        return node->Find<CanvasGroup>() ? node->Find<CanvasGroup>() : node->Add<CanvasGroup>();
    };
    groupOf(face)->SetAlpha(isWaiting ? 0.0f : 1.0f);
    // Blocks presses through a group on the button, not through the control, so what
    // SetInteractable has set still holds after the wait.
    groupOf(button->GetNode())->m_isInteractable = !isWaiting;

    Ref<Node> spinner = button->FindNode("ButtonSpinner");
    // Made on the first wait only; later it is found again and just shown or hidden.
    if (!spinner && isWaiting) spinner = Instantiate("ButtonSpinner", button->GetNode());
    SetActive(spinner, isWaiting);
    if (const Ref<Label> label = face->FindInChildren<Label>(); label && spinner)
        SetTint(spinner->Find<Graphic>(), label->Tint());
}

std::string CarClassName(CarClass carClass) {
    using Key = LocalisationKeys;
    return Localise(carClass == CarClass::OffRoad         ? Key::CAR_CLASS_OFFROAD
                    : carClass == CarClass::Buggy         ? Key::CAR_CLASS_DUNES
                    : carClass == CarClass::TracksAndLaps ? Key::CAR_CLASS_TRACKS
                    : carClass == CarClass::Italy         ? Key::CAR_CLASS_ITALY
                                                          : Key::CAR_CLASS_ROAD);
}

std::string FormatAmount(int64_t amount) { return FormatNumber("{0:#,##0}", amount); }

// Zero gives "+0"; a negative amount brings its own minus sign.
std::string FormatGain(int64_t amount) { return (amount >= 0 ? "+" : "") + FormatAmount(amount); }

std::string FormatCountdown(Duration left) {
    using Key = LocalisationKeys;
    // Rounded up, so 0.2 seconds left still shows as 1 and zero appears only when the time is
    // over. Negative times count as zero.
    const auto seconds = static_cast<int64_t>(std::ceil(std::max(left.TotalSeconds(), 0.0)));
    const auto unit = [](int64_t count, Key key) { return std::to_string(count) + Localise(key); };
    const int64_t minutes = seconds / 60, hours = minutes / 60, days = hours / 24;
    // Days start at two: 50 hours give 2 days and 2 hours, but 30 hours give 30 hours and 0
    // minutes, as the hours below are not cut at 24.
    if (days > 1) return unit(days, Key::TIME_DAY) + " " + unit(hours % 24, Key::TIME_HOUR);
    if (hours > 0) return unit(hours, Key::TIME_HOUR) + " " + unit(minutes % 60, Key::TIME_MINUTE);
    if (minutes > 0) return unit(minutes, Key::TIME_MINUTE) + " " + unit(seconds % 60, Key::TIME_SECOND);
    return unit(seconds, Key::TIME_SECOND);
}

namespace {

// "de-AT", or "en-AT" for who plays in English there.
std::string PlayerCulture() {
    const std::string language = ToLower(Languages::Current()), device = Game::DefaultSystemCulture();
    const size_t dash = device.find('-');
    const std::string country = dash == device.npos ? "" : device.substr(dash);
    // A language that already names its region is used without the device's country.
    if (language.find('-') != language.npos) return language;
    // Without a country from the device, "en" becomes "en-US", while "de" stays as it is.
    return language == "en" && country.empty() ? "en-US" : language + country;
}

}  // namespace

std::string FormatDate(DateTime date) { return ToCultureShortString(date, PlayerCulture()); }
std::string FormatLongDate(DateTime date) { return ToCultureLongString(date, PlayerCulture()); }
std::string FormatTimeOfDay(DateTime date) { return ToCultureTimeString(date, PlayerCulture()); }

void EnsureChildren(const Ref<Node>& parent, const std::string& childTemplate, int count) {
    // Stops when a copy can't be made, since the count would never be reached. Surplus children
    // stay; FillRows hides them.
    while (parent->ChildCount() < count)
        if (!Instantiate(childTemplate, parent)) return;
}

}  // namespace torvex::game
