/*
 * Builds an event's logo from layers: a back, a middle, and one front picture chosen by the
 * event's front image type. Refresh loads the pictures first and then shows only the front layer
 * that fits. SetDefaultColor and SetGreyScaleColor afterwards colour the logo as open or locked.
 * Refresh loads its pictures in their normal colours, so a locked logo needs SetGreyScaleColor
 * again after it.
 */
#include "ui/live_events/event_logo.h"

#include "core/colour_utils.h"
#include "core/number_text.h"
#include "game/data/cars/car_data.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

using Front = EventForegroundImageType;

constexpr const char* k_defaultLiveLadderBacking = "Event_backing_02";
constexpr const char* k_defaultLiveLadderMiddle = "Event_middle_02";
constexpr const char* kExperiencePicture = "torvex_racing_xp";

// With the picture's own colours, or in the colour given.
void Load(const Ref<Image>& layer, const std::string& picture, const Colour& colour = Colour::kWhite) {
    LoadPicture(layer, picture, ScreenImageFlags::Event, colour);
}

// Changes only A to Z and leaves other bytes alone, so the result doesn't depend on the system's
// locale.
std::string ToLower(std::string text) {
    for (char& letter : text)
        if (letter >= 'A' && letter <= 'Z') letter += 'a' - 'A';
    return text;
}

// Badges stand on the shield and go without a middle layer, so both Refresh and LoadMiddle ask
// this.
bool IsBadge(Front type) { return type == Front::Manufacturer || type == Front::Tier; }

std::string NameOfEvent(const EventBase& event) { return event.name.value_or(""); }

}  // namespace

DESCRIBE(LiveEventLogoElement, Component) {
    FIELDS(m_canvasGroup, m_rearLayer, m_midLayer, m_frontLayerShieldBG, m_frontLayerCar, m_frontLayerBoss,
           m_frontLayerItem, m_frontLayerManufacturer, m_frontLayerTier, m_backgroundStarburst);
}

void LiveEventLogoElement::Refresh(const Shared<EventBase>& event) {
    // Stored before the loading, because LoadBack takes its tint from BackColour, which reads this
    // member.
    m_eventBaseData = event;
    // The pictures stay as they were, but BackColour is white from now on.
    if (!event) return;
    LoadBack(*event);
    LoadMiddle(*event);
    LoadFront(*event);

    const Front type = event->frontImageType;
    SetVisible(m_frontLayerShieldBG, IsBadge(type));
    SetVisible(m_frontLayerCar, type == Front::Car);
    SetVisible(m_frontLayerBoss, type == Front::Boss);
    // The item layer serves whatever has no layer of its own, XP among them. Null is left out, so
    // an event without a front image shows none of these layers.
    SetVisible(m_frontLayerItem,
               type != Front::Null && type != Front::Car && type != Front::Boss && !IsBadge(type));
    SetVisible(m_frontLayerManufacturer, type == Front::Manufacturer);
    SetVisible(m_frontLayerTier, type == Front::Tier);
}

void LiveEventLogoElement::LoadBack(EventBase& event) {
    if (!m_rearLayer) return;
    // Only events of type None get a default. It is written into the event itself, so the next
    // Refresh finds it and doesn't warn again. The colour is replaced along with the picture, and
    // BackColour below already sees it.
    if (event.backImage.value_or("").empty() && event.eventType == LiveEventType::None) {
        event.backImage = k_defaultLiveLadderBacking;
        event.backImageColour = Make<ColorDto>(Palette::GetColour(Palette::Key::PvEMapNode));
        Debug::LogWarning("No back image specified for Live event: {0}. Setting a default back image.",
                          NameOfEvent(event));
    }
    // Still empty for the other event types: the error is logged and the layer keeps its earlier
    // picture.
    if (event.backImage.value_or("").empty())
        return Debug::LogError("No back image specified for Live event: {0}", NameOfEvent(event));
    Load(m_rearLayer, *event.backImage, BackColour());
}

void LiveEventLogoElement::LoadMiddle(EventBase& event) {
    // Set on each call, so that a logo used again after a badge gets its middle layer back.
    SetVisible(m_midLayer, !IsBadge(event.frontImageType));
    if (!m_midLayer || IsBadge(event.frontImageType)) return;
    // The same default rule as for the back, but without a colour, as the middle layer is loaded
    // in white.
    if (event.middleImage.value_or("").empty() && event.eventType == LiveEventType::None) {
        event.middleImage = k_defaultLiveLadderMiddle;
        Debug::LogWarning(
            "No middle image specified for Live Ladder event: {0}. Setting a default middle image.",
            NameOfEvent(event));
    }
    if (event.middleImage.value_or("").empty())
        return Debug::LogError("No middle image specified for Live event: {0}", NameOfEvent(event));
    Load(m_midLayer, *event.middleImage);
}

void LiveEventLogoElement::LoadFront(const EventBase& event) {
    const std::string value = event.frontImageValue.value_or("");
    switch (event.frontImageType) {
        case Front::Null: return;
        case Front::Car: return LoadCar(event);
        // The one front picture with a fixed name, so frontImageValue isn't needed here.
        case Front::XP: return Load(m_frontLayerItem, kExperiencePicture);
        case Front::Manufacturer: return LoadManufacturer(event);
        case Front::Tier: return ShowTier(event);
        case Front::Boss:
            if (value.empty())
                return Debug::LogError("No front image boss name specified for Live event: {0}",
                                       NameOfEvent(event));
            return Load(m_frontLayerBoss, value);
        // For the remaining types the value is itself the name of the picture.
        default:
            if (value.empty())
                return Debug::LogError("No front image {0} name specified for Live event: {1}",
                                       NameOf(event.frontImageType), NameOfEvent(event));
            return Load(m_frontLayerItem, value);
    }
}

void LiveEventLogoElement::LoadCar(const EventBase& event) {
    const std::string value = event.frontImageValue.value_or("");
    if (value.empty())
        return Debug::LogError("No front image car GUID specified for Live event: {0}", NameOfEvent(event));
    // The value must be a GUID that CarDatabase knows. Each failing step logs its own error and
    // leaves the layer's picture unchanged.
    const std::optional<Guid> id = Guid::Parse(value);
    if (!id)
        return Debug::LogError("Invalid front image car GUID specified for Live event: {0}",
                               NameOfEvent(event));
    const Shared<CarData> car = CarDatabase::GetByGUID(*id);
    if (!car)
        return Debug::LogError("No car data found for {0} front image GUID: {1}", NameOfEvent(event), *id);
    // A car whose ImageName is "Abc" loads "Abc_Thumb".
    Load(m_frontLayerCar, car->ImageName + "_Thumb");
}

void LiveEventLogoElement::LoadManufacturer(const EventBase& event) {
    const std::string value = event.frontImageValue.value_or("");
    if (value.empty())
        return Debug::LogError("No front image manufacturer int value specified for Live event: {0}",
                               NameOfEvent(event));
    const std::optional<int32_t> number = TryParseNumber<int32_t>(value);
    if (!number)
        return Debug::LogError("Unable to parse front image manufacturer int value {0} for PVG event: {1}",
                               ToLower(value), NameOfEvent(event));
    // The number is turned into the enum member's name, and none comes back for a number without a
    // member. That name begins the picture's name, so renaming a Manufacturer member also changes
    // which picture is loaded.
    const std::string* const name = DescribeEnum(Manufacturer{}).NameOf(*number);
    if (!name)
        return Debug::LogError(
            "Unable to parse front image manufacturer int value {0} to a Manufacturer, for PVG event: {1}",
            *number, NameOfEvent(event));
    Load(m_frontLayerManufacturer, *name + "_Panel");
}

void LiveEventLogoElement::ShowTier(const EventBase& event) {
    const std::string value = event.frontImageValue.value_or("");
    if (value.empty())
        return Debug::LogError("No front image tier int value specified for Live event: {0}",
                               NameOfEvent(event));
    const std::optional<int32_t> tier = TryParseNumber<int32_t>(value);
    if (!tier)
        return Debug::LogError("Unable to parse front image tier int value {0} for PVG event: {1}",
                               ToLower(value), NameOfEvent(event));
    // Comes straight from the palette and not through a load by name. Value "3" gives Tier3Letter;
    // the palette has letters for 1 to 6.
    SetSprite(m_frontLayerTier, SpritesPalette::GetTierLetterSprite(*tier));
}

// ---------------------------------------------------------------- open or locked

Colour LiveEventLogoElement::BackColour() const {
    return m_eventBaseData && m_eventBaseData->backImageColour ? m_eventBaseData->backImageColour->ToColor()
                                                               : Colour::kWhite;
}

// Undoes everything SetGreyScaleColor changes. A new change there needs its counterpart here, or a
// logo once locked keeps it after opening.
void LiveEventLogoElement::SetDefaultColor() {
    TintPicture(m_rearLayer, BackColour());
    SetTint(m_frontLayerShieldBG, Colour::kWhite);
    if (m_canvasGroup) m_canvasGroup->SetAlpha(1);
    // Starts from the starburst's present tint and passes BackColour for the hue, so the starburst
    // follows the event's back colour.
    if (m_backgroundStarburst)
        m_backgroundStarburst->SetTint(ColourUtils::WithHueOf(m_backgroundStarburst->Tint(), BackColour()));
    TintPictures(Colour::kWhite);
}

void LiveEventLogoElement::SetGreyScaleColor() {
    // The same grey for all layers, in place of the event's own back colour.
    const Colour grey = Palette::GetColour(Palette::Key::LockedMapNode);
    TintPicture(m_rearLayer, grey);
    SetTint(m_frontLayerShieldBG, grey);
    // Fades the whole group to half on top of the grey; SetDefaultColor sets it back to 1.
    if (m_canvasGroup) m_canvasGroup->SetAlpha(0.5f);
    TintPictures(grey);
}

void LiveEventLogoElement::TintPictures(const Colour& colour) {
    // The rear layer and the shield are missing here because the callers tint them: the rear needs
    // BackColour when open, and the shield isn't loaded by name. TintPicture also suits layers
    // whose load is still running.
    for (const Ref<Image>& layer : {m_midLayer, m_frontLayerCar, m_frontLayerBoss, m_frontLayerItem,
                                    m_frontLayerManufacturer, m_frontLayerTier})
        TintPicture(layer, colour);
}

}  // namespace torvex::game
