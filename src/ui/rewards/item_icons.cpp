/*
 * Builds display names for resources, augments and customisations, and fills the widgets of their
 * icons. The icon components hold no reward of their own: a refresh call sets visibility, sprites
 * and tints from what it is given, so one component can be reused for another item. A
 * customisation takes two steps, since its key is first resolved through the database tables into
 * a CustomisationItemInfo, which then feeds both the name and the icon.
 */
#include "ui/rewards/item_icons.h"

#include "engine/uikit/localisation/texts.h"
#include "game/base/game.h"
#include "game/data/cars/manufacturer_database.h"
#include "ui/cars/car_card.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

// Without a maker the badge is hidden and no load is started, because None has no picture to name.
void ShowMakerBadge(const Ref<Image>& image, Manufacturer maker) {
    SetVisible(image, maker != Manufacturer::None);
    if (maker != Manufacturer::None) LoadPicture(image, NameOf(maker) + "_Thumb", ScreenImageFlags::Car);
}

}  // namespace

DESCRIBE(ResourceItem, Component) {
    FIELDS(m_tierImage, m_resourceImage, m_manufacturerImage, m_randomResourceSprite);
}
DESCRIBE(AugmentItem, Component) { FIELDS(m_tierImage, m_upgradeTypeImage, m_manufacturerImage); }
DESCRIBE(FusionCreditsElement, Component) {
    FIELDS(m_manufacturerLogoImage, m_manufacturerFusionImage, m_manufacturerFusionImageGlow,
           m_manufacturerFusionImageZeroAmountAlpha, m_manufacturerNameLabel, m_manufacturerCreditsLabel,
           m_backgroundGlowImage, m_selectedBorderImage, m_backgroundGlowUnusedColour);
}
DESCRIBE(CustomisationItem, Component) {
    FIELDS(m_root, m_colourPreview, m_imagePreview, m_customisationTypeIcon, m_manufacturerImage, m_carImage,
           m_glossOverlayImage, m_mattOverlayImage, m_metallicOverlayImage, m_pearlescentOverlayImage,
           m_specialOverlayImage, m_carNameText, m_customisationTypeText, m_customisationTypeTextAllCaps);
}

// The stored displayname is the fallback for a row without a localisation key. Otherwise the
// category fills the placeholder in the localised text.
std::string DisplayNameOf(const UpgradeResourcesData& resource) {
    const LocalisationKeys key = resource.DisplayNameLocalisationKey();
    return key == LocalisationKeys::None ? resource.displayname : LocaliseFormat(key, resource.category);
}

// The maker is added in brackets only to a localised name. A row without a key returns its stored
// name as it is, even when it has a maker.
std::string DisplayNameOf(const UpgradeAugmentsData& augment) {
    const LocalisationKeys key = augment.DisplayNameLocalisationKey();
    if (key == LocalisationKeys::None) return augment.displayname;
    if (augment.manufacturer == Manufacturer::None) return Localise(key);
    return Format("{0} + ({1})", Localise(key), NameOf(augment.manufacturer));
}

std::string RarityNameOf(int32_t category, Manufacturer maker) {
    static constexpr Key kRarities[] = {Key::AUGMENT_COMMON, Key::AUGMENT_UNCOMMON, Key::AUGMENT_RARE,
                                        Key::AUGMENT_EPIC, Key::AUGMENT_LEGENDARY};
    // Categories start at 1 and the array at 0, so 3 reads index 2, AUGMENT_RARE. 0 and 6 give an
    // empty string, which RewardItem takes as a sign to show the full name instead.
    if (category < 1 || category > std::ssize(kRarities)) return "";
    const std::string& rarity = Localise(kRarities[category - 1]);
    return maker == Manufacturer::None ? rarity : Format("{0} {1}", NameOf(maker), rarity);
}

// The count is text that may already be formatted, so it is compared with "1" as a string. An
// empty count also leaves the bare name.
std::string WithCount(const std::string& count, const std::string& name) {
    return count.empty() || count == "1" ? name : Format("{0} × {1}", count, name);
}

std::string DisplayNameOf(const CustomisationItemInfo& item) {
    // The numeric value of PaintCategory is the index here, so the order must follow that enum
    // from 0 on. A new finish needs its entry at the matching place.
    static constexpr Key kFinishes[] = {
        Key::DAILY_EVENT_INFO_PRIZE_COLOUR_SOLID,   Key::DAILY_EVENT_INFO_PRIZE_COLOUR_PEARLESCENT,
        Key::DAILY_EVENT_INFO_PRIZE_COLOUR_MATT,    Key::DAILY_EVENT_INFO_PRIZE_COLOUR_METALLIC,
        Key::DAILY_EVENT_INFO_PRIZE_COLOUR_SPECIAL, Key::DAILY_EVENT_INFO_PRIZE_COLOUR_FOIL,
        Key::DAILY_EVENT_INFO_PRIZE_COLOUR_CARBON};
    const std::string car = item.CarData ? item.CarData->DisplayName : "",
                      part = Localise(item.OfferCustomizationTypeKey);
    // Decals must be handled before the finish is looked at. Their category is set to Solid when
    // the info is built, so they would otherwise be named like a solid colour.
    if (item.CustomizationType == CustomisationItemInfo::CustomisationType::Decal)
        return Format("{0} {1}", car, part);
    const auto finish = static_cast<int>(item.PreviewColorCategory);
    // The range is checked before the array is read. With seven entries, 0 to 6 are accepted and
    // any other value gives an empty name.
    return finish < 0 || finish >= std::ssize(kFinishes) ? "" : LocaliseFormat(kFinishes[finish], car, part);
}

// ---------------------------------------------------------------- resources and augments

void ResourceItem::RefreshData(const Shared<UpgradeResourcesData>& resource) {
    // With no backing, no image name and no maker, Show hides all three widgets.
    if (!resource) return Show(nullptr, "", Manufacturer::None);
    Show(SpritesPalette::GetResourceSprite(resource->category), resource->imagename, resource->manufacturer);
}

// The rarity is known but the item is not, so the backing is that of the category and the mystery
// picture lies on top.
void ResourceItem::RefreshDataRandomResource(int32_t category) {
    Show(SpritesPalette::GetResourceSprite(category), kMysteryResourceName, Manufacturer::None);
}

// Here one sprite stands for the whole icon, and the picture above it stays hidden.
void ResourceItem::RefreshDataRandomResource() { Show(m_randomResourceSprite.Get(), "", Manufacturer::None); }

// The three refresh methods all end here and set the same widgets, so nothing of the item shown
// before remains when the icon is reused.
void ResourceItem::Show(const Shared<Sprite>& backing, const std::string& image, Manufacturer maker) {
    SetVisible(m_tierImage, backing != nullptr);
    SetSprite(m_tierImage, backing);
    SetVisible(m_resourceImage, !image.empty());
    LoadPicture(m_resourceImage, image, ScreenImageFlags::Resources);
    ShowMakerBadge(m_manufacturerImage, maker);
}

// Visibility is settled before the early return, so that a missing augment hides the widgets. The
// sprites need the augment's data and come after it.
void AugmentItem::RefreshData(const Shared<UpgradeAugmentsData>& augment) {
    SetVisible(m_tierImage, augment != nullptr);
    SetVisible(m_upgradeTypeImage, augment != nullptr);
    ShowMakerBadge(m_manufacturerImage, augment ? augment->manufacturer : Manufacturer::None);
    if (!augment) return;
    SetSprite(m_tierImage, SpritesPalette::GetAugmentSprite(augment->category));
    SetSprite(m_upgradeTypeImage, SpritesPalette::GetUpgradeTypeSprite(augment->carupgradetype));
}

void FusionCreditsElement::RefreshData(Manufacturer maker, int32_t amount) {
    // A maker without a row is logged, but the refresh goes on: the glow turns white, while name
    // and amount are still shown.
    const Shared<ManufacturerData> data = ManufacturerDatabase::GetByManufacturerId(maker);
    if (!data) Debug::LogError("Unable to get ManufacturerData for " + NameOf(maker));
    const Colour glow =
        (data ? data->FusionCreditColour : Colour::kWhite).WithAlpha(kFusionCreditColourAlpha);
    // Zero and negative amounts count as not held. Border and glow then disappear, the background
    // takes its unused colour, and the fusion picture fades to its zero-amount alpha, 0.5 by
    // default.
    const bool isHeld = amount > 0;

    SetVisible(m_selectedBorderImage, isHeld);
    SetTint(m_backgroundGlowImage, isHeld ? glow : m_backgroundGlowUnusedColour);
    ShowMakerBadge(m_manufacturerLogoImage, maker);
    if (data)
        LoadPicture(m_manufacturerFusionImage, data->FusionCreditImage(), ScreenImageFlags::Fusion,
                    Colour::kWhite.WithAlpha(isHeld ? 1 : m_manufacturerFusionImageZeroAmountAlpha));
    SetVisible(m_manufacturerFusionImageGlow, isHeld);
    SetTint(m_manufacturerFusionImageGlow, glow);
    SetText(m_manufacturerNameLabel, NameOf(maker));
    SetText(m_manufacturerCreditsLabel, FormatAmount(amount));
}

// ---------------------------------------------------------------- customisations

namespace {

// Goes from the set's name to its record, and from the record's Guid to the car. Only the first
// matching record is used.
Shared<CarData> CarOfSet(const CarCustomisationDatabase& database, const std::string& setName) {
    const auto sets = database.CustomisationSetsTable().SelectByCustomisationSet(setName);
    const Shared<CarData> car =
        sets.empty() ? nullptr : CarDatabase::GetByCustomisationSet(sets.front()->Guid());
    // One message covers both failures and names the step that failed: no set record, or a record
    // without a car.
    if (!car)
        Debug::LogError(Format("CustomisationItemData - no {0} found for customisation set: {1}",
                               sets.empty() ? "CustomisationSetRecord" : "CarData", setName));
    return car;
}

}  // namespace

// Looks for the key in the caliper, decal, paint and wheel tables in that order, and the first hit
// decides the type. A key found in none of them leaves the default field values.
CustomisationItemInfo::CustomisationItemInfo(const std::string& key) : CustomizationId(key) {
    using Key = LocalisationKeys;
    const CarCustomisationDatabase& database = *Game::CarCustomisationDatabase();
    std::string setName;
    // The records are of different types, so a generic lambda fills the fields they share. It also
    // stores the set's name, which the car lookup at the end needs.
    const auto describe = [&](const auto& record, const auto& colour, CustomisationType type, Key caption,
                              Key offerCaption) {
        setName = record->CustomisationSet();
        // A record without a colour leaves the preview white. The alpha is forced to 1, so the
        // swatch is opaque whatever the stored colour says.
        if (colour) PreviewColor = colour->PreviewColour().WithAlpha(1);
        // A decal is put down as Solid whatever its record holds.
        PreviewColorCategory =
            type == CustomisationType::Decal ? PaintCategory::Solid : record->PaintCategory();
        CustomizationType = type;
        CustomizationTypeKey = caption;
        OfferCustomizationTypeKey = offerCaption;
    };

    if (const auto caliper = database.CarCaliperColoursTable().GetRecord(key)) {
        describe(caliper, caliper->Colour(), CustomisationType::CaliperColor,
                 Key::CAR_CUSTOMISATION_AREA_CALIPER_COLOUR,
                 Key::OFFER_CAR_CUSTOMISATION_AREA_CALIPER_COLOUR);
        PreviewImageName = kCaliperImageName;
    } else if (const auto decal = database.CarDecalsTable().GetRecord(key)) {
        describe(decal, decal->Colour(), CustomisationType::Decal, Key::CAR_CUSTOMISATION_AREA_DECAL,
                 Key::OFFER_CAR_CUSTOMISATION_AREA_DECAL);
        // A thumbnail makes RefreshSwatch draw a picture. A decal without one is shown as a plain
        // colour.
        if (decal->Decal()) Thumbnail = decal->Decal()->Thumbnail();
    } else if (const auto paint = database.CarPaintsTable().GetRecord(key)) {
        // A paint reaches its colour through a further record, which may be absent.
        describe(paint, paint->PaintRecord() ? paint->PaintRecord()->PaintColour() : nullptr,
                 CustomisationType::CarPaint, Key::CAR_CUSTOMISATION_AREA_BODY,
                 Key::OFFER_CAR_CUSTOMISATION_AREA_BODY);
    } else if (const auto wheel = database.CarWheelColoursTable().GetRecord(key)) {
        describe(wheel, wheel->Colour(), CustomisationType::WheelColor,
                 Key::CAR_CUSTOMISATION_AREA_WHEEL_COLOUR, Key::OFFER_CAR_CUSTOMISATION_AREA_WHEEL_COLOUR);
        PreviewImageName = kWheelImageName;
    }
    // This must follow the branches, since setName is filled only inside describe.
    CarData = CarOfSet(database, setName);
}

// Hiding the root hides the whole icon, so the other widgets can be left untouched when there is
// no item.
void CustomisationItem::RefreshData(const CustomisationItemInfo* item) {
    SetActive(m_root, item != nullptr);
    if (!item) return;

    RefreshSwatch(*item);
    // The flag picks another localisation key; the text itself is not converted.
    SetText(m_customisationTypeText,
            Localise(m_customisationTypeTextAllCaps ? item->CustomizationTypeKey
                                                    : item->OfferCustomizationTypeKey));
    // Only calipers and wheels have a preview image name, so the type icon is hidden for decals
    // and paints.
    SetActive(m_customisationTypeIcon, !item->PreviewImageName.empty());
    LoadPicture(m_customisationTypeIcon, item->PreviewImageName, ScreenImageFlags::Customisation);

    const Shared<CarData>& car = item->CarData;
    ShowMakerBadge(m_manufacturerImage, car ? car->Manufacturer : Manufacturer::None);
    SetText(m_carNameText, car ? car->DisplayName : "");
    SetVisible(m_carImage, car != nullptr);
    // The loader is attached to the image widget, so both the widget and a car are needed.
    if (m_carImage && car) CarImageLoader::Of(m_carImage).LoadCarThumbnail({}, car->Guid);
}

// Shows either a tinted picture or a colour swatch with overlays for its finish. All overlays
// depend on isColour, so none of them covers a thumbnail.
void CustomisationItem::RefreshSwatch(const CustomisationItemInfo& item) {
    const bool isColour = item.Thumbnail.empty();
    SetVisible(m_imagePreview, !isColour);
    LoadPicture(m_imagePreview, item.Thumbnail, ScreenImageFlags::Customisation, item.PreviewColor);
    SetVisible(m_colourPreview, isColour);
    SetTint(m_colourPreview, item.PreviewColor);
    SetTint(m_specialOverlayImage, item.PreviewColor);

    const PaintCategory finish = item.PreviewColorCategory;
    // Gloss belongs to all finishes but Matt and combines with the others: Metallic shows the
    // gloss and the metallic overlay together, while Matt shows its own alone.
    SetVisible(m_glossOverlayImage, isColour && finish != PaintCategory::Matt);
    SetVisible(m_mattOverlayImage, isColour && finish == PaintCategory::Matt);
    SetVisible(m_metallicOverlayImage, isColour && finish == PaintCategory::Metallic);
    SetVisible(m_pearlescentOverlayImage, isColour && finish == PaintCategory::Pearlescent);
    SetVisible(m_specialOverlayImage, isColour && finish == PaintCategory::Special);
}

}  // namespace torvex::game
