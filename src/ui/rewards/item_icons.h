// The icons of things that a player can hold. Each has a template of its name, which takes any square size.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/label.h"
#include "engine/uikit/localisation/keys.h"
#include "game/data/cars/car_data.h"
#include "game/data/cars/upgrade_items.h"
#include "game/data/looks/customisation_rows.h"

namespace torvex::game {

// In the player's language.
std::string DisplayNameOf(const UpgradeResourcesData& resource);
std::string DisplayNameOf(const UpgradeAugmentsData& augment);
std::string RarityNameOf(int32_t category, Manufacturer maker = Manufacturer::None);  // empty beyond 1 to 5
// "3 × Spark Plug", since names have no plural. One stands without its number.
std::string WithCount(const std::string& count, const std::string& name);

class ResourceItem : public Component {
    REGISTERED(ResourceItem)
public:
    static constexpr const char* kMysteryResourceName = "Mystery_resource";

    void RefreshData(const Shared<UpgradeResourcesData>& resource);  // none blanks it
    void RefreshDataRandomResource(int32_t category);                // any resource of that rarity
    void RefreshDataRandomResource();                                // of any rarity

private:
    void Show(const Shared<Sprite>& backing, const std::string& image, Manufacturer maker);

    Ref<Image> m_tierImage, m_resourceImage, m_manufacturerImage;
    Asset<Sprite> m_randomResourceSprite;
};

class AugmentItem : public Component {
    REGISTERED(AugmentItem)
public:
    void RefreshData(const Shared<UpgradeAugmentsData>& augment);  // none blanks it

private:
    Ref<Image> m_tierImage, m_upgradeTypeImage, m_manufacturerImage;
};

// One maker's fusion credits; faded while there are none.
class FusionCreditsElement : public Component {
    REGISTERED(FusionCreditsElement)
public:
    static constexpr float kFusionCreditColourAlpha = 0.75f;

    void RefreshData(Manufacturer maker, int32_t amount);

private:
    Ref<Image> m_manufacturerLogoImage, m_manufacturerFusionImage, m_manufacturerFusionImageGlow;
    float m_manufacturerFusionImageZeroAmountAlpha = 0.5f;
    Ref<Label> m_manufacturerNameLabel, m_manufacturerCreditsLabel;
    Ref<Graphic> m_backgroundGlowImage, m_selectedBorderImage;
    Colour m_backgroundGlowUnusedColour{0, 0, 0, 0.25f};
};

// A paint, a decal or a colour, described by its key.
struct CustomisationItemInfo {
    NESTED_ENUM(CustomisationType, int32_t, CaliperColor, Decal, CarPaint, WheelColor)
    static constexpr const char *kCaliperImageName = "V4_customisation_caliper",
                                *kWheelImageName = "V4_customisation_wheel";

    explicit CustomisationItemInfo(const std::string& key);  // an unknown one is logged

    std::string CustomizationId;
    Colour PreviewColor = Colour::kWhite;
    PaintCategory PreviewColorCategory = PaintCategory::None;
    std::string PreviewImageName;   // the area's icon, of calipers and wheels
    std::string Thumbnail;          // of a decal
    Shared<game::CarData> CarData;  // the model that can wear it; none for an unknown key
    CustomisationType CustomizationType = CustomisationType::CaliperColor;
    LocalisationKeys CustomizationTypeKey = LocalisationKeys::None,
                     OfferCustomizationTypeKey = LocalisationKeys::None;
};

// With its car and finish; empty for an unknown finish.
std::string DisplayNameOf(const CustomisationItemInfo& item);

class CustomisationItem : public Component {
    REGISTERED(CustomisationItem)
public:
    void RefreshData(const CustomisationItemInfo* item);  // none blanks it

private:
    void RefreshSwatch(const CustomisationItemInfo& item);

    Ref<Node> m_root;  // holds all other widgets
    Ref<Image> m_colourPreview, m_imagePreview, m_customisationTypeIcon, m_manufacturerImage, m_carImage;
    Ref<Image> m_glossOverlayImage, m_mattOverlayImage, m_metallicOverlayImage, m_pearlescentOverlayImage,
        m_specialOverlayImage;
    Ref<Label> m_carNameText, m_customisationTypeText;
    bool m_customisationTypeTextAllCaps = false;  // the customisation screen's caption instead of an offer's
};

}  // namespace torvex::game
