/*
 * Fills the card of one car, picks its picture, and sets the small bonus label and the icons that
 * tell how a car can be had. Either RefreshData settles m_userCar and m_carData, then Refresh
 * redraws the card from those two. Name, tier and stars read the model in m_carData, while timers,
 * hero slot and lock need the owned car. A running upgrade or fusion sets m_nextTimerTick, and
 * OnUpdate redraws the timed parts until neither sets it again.
 */
#include "ui/cars/car_card.h"

#include "engine/uikit/control.h"
#include "engine/uikit/group.h"
#include "engine/uikit/localisation/texts.h"
#include "game/base/game.h"
#include "game/cameras/car_image_capture.h"
#include "game/garage/car_data_utils.h"
#include "game/garage/user_car_manager.h"
#include "ui/kit/elements.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE(CarImageLoader, ScreenImageLoader) {}
DESCRIBE(ClubPointsBonus, Component) { FIELDS(m_label); }
DESCRIBE(CarSelectElement, Component) {
    FIELDS(m_carName, m_makerName, m_carImage, m_carManufacturerImage, m_useCarImageThumbnail,
           m_bottomPanelRoot, m_carPP, m_carPPIcon, m_stars, m_fusingStarColor, m_tierBG, m_tierImage,
           m_useSmallTierIcon);
    FIELDS(m_heroCarTag, m_heroCarTagLabel, m_shortHeroCarTagLabel, m_selectedBackground,
           m_deselectedBackground, m_highlightOutline, m_useBigBackgroundSprite, m_carClassIcon,
           m_overrideUseDarkCarClassIcon);
    FIELDS(m_fusionPointsLabel, m_showLongFusionPointsLabel, m_fusionRoot, m_upgradingRoot, m_lockedCarTag,
           m_fusionTimeLabel, m_upgradingTimeLabel);
    FIELDS(m_bonusClubPoints, m_elementCanvasGroup, m_selectButton, m_disabledAlpha);
}
DESCRIBE(CarAvailabilityElement, Component) {
    FIELDS(m_cashUnlockImage, m_goldUnlockImage, m_lootCratesUnlockImage, m_eventsUnlockImage,
           m_unlockedColor, m_lockedColor);
}

// ---------------------------------------------------------------- images

CarImageLoader& CarImageLoader::Of(const Ref<Image>& image) {
    const Ref<CarImageLoader> loader = image->Find<CarImageLoader>();
    return loader ? *loader : *image->GetNode()->Add<CarImageLoader>();
}

void CarImageLoader::LoadCarPanel(const Guid& userCarId, const Guid& carId) {
    using Capture = CarImageCapture;
    LoadCarCapture(userCarId, carId, Capture::kCarPanelDirectory, Capture::kCarPanelFilenameFormat,
                   Capture::kCarPanelFilenameSuffix);
}

void CarImageLoader::LoadCarThumbnail(const Guid& userCarId, const Guid& carId) {
    using Capture = CarImageCapture;
    LoadCarCapture(userCarId, carId, Capture::kCarThumbnailDirectory, Capture::kCarThumbnailFilenameFormat,
                   Capture::kCarThumbnailFilenameSuffix);
}

void CarImageLoader::LoadCarCapture(const Guid& userCarId, const Guid& carId, const char* directory,
                                    const char* format, const char* suffix) {
    // A catalogue car comes with an empty id, and an owned car may not have been captured yet;
    // both fall through to the catalogue's image.
    if (userCarId.IsValid() && CarImageCapture::HasCapture(directory, format, userCarId))
        return LoadWithWWW("file://" + CarImageCapture::PathOf(directory, format, userCarId),
                           ScreenImageFlags::Car);

    const Shared<CarData> car = CarDatabase::GetByGUID(carId);
    if (!car)
        return Debug::LogError("CarImageLoader:LoadDefaultResource - unknown car data GUID " +
                               carId.ToString());
    LoadFromResources(car->ImageName + suffix, ScreenImageFlags::Car);
}

// ---------------------------------------------------------------- the card

void CarSelectElement::RefreshData(const Shared<game::CarData>& car, const Shared<Sprite>& overrideCarImage,
                                   bool hideCarImage) {
    // Drops an owned car from an earlier use of the card, or its timers, lock and hero tag would
    // show on a catalogue car.
    m_userCar = nullptr;
    m_carData = car;
    Refresh(overrideCarImage, hideCarImage);
}

void CarSelectElement::RefreshData(const Shared<game::UserCar>& userCar,
                                   const Shared<Sprite>& overrideCarImage, bool hideCarImage) {
    SetUserCar(userCar);
    Refresh(overrideCarImage, hideCarImage);
}

void CarSelectElement::SetUserCar(const Shared<game::UserCar>& userCar) {
    m_userCar = userCar;
    // The model can be null for an owned car too, when the database doesn't know its GUID, so code
    // that reads m_carData has to test it.
    m_carData = userCar ? CarDatabase::GetByGUID(userCar->carGUID()) : nullptr;
}

void CarSelectElement::Refresh(const Shared<Sprite>& overrideCarImage, bool hideCarImage) {
    RefreshName();
    RefreshImage(overrideCarImage, hideCarImage);
    SetActive(m_bottomPanelRoot, m_userCar || m_carData);
    RefreshPP();
    RefreshStars();
    RefreshTierAndClass();
    RefreshHeroTag();
    RefreshFusionPoints();
    // Has to come before the two updates below: they set the tick again if a countdown runs, and a
    // reset after them would stop it.
    m_nextTimerTick.reset();
    UpdateUpgradingState();
    UpdateFusionState();
    RefreshBonusClubPoints();
    UpdateLockedState();

    m_isSelected = m_isHighlighted = false;
    SelectLock(false);
    Interactable(true);
}

void CarSelectElement::RefreshName() {
    SetText(m_makerName, m_carData ? NameOf(m_carData->Manufacturer) : "");
    SetText(m_carName, !m_carData    ? Localise(LocalisationKeys::NO_CAR_SELECTED)
                       : m_makerName ? m_carData->ShortName()
                                     : m_carData->DisplayName);

    SetVisible(m_carManufacturerImage, m_carData != nullptr);
    if (m_carData)
        LoadPicture(m_carManufacturerImage, CarDataUtils::GetManufacturerImageName(*m_carData, true),
                    ScreenImageFlags::Car);
}

void CarSelectElement::RefreshImage(const Shared<Sprite>& overrideCarImage, bool hideCarImage) {
    if (!m_carImage) return;
    m_carImage->SetEnabled(!hideCarImage);
    // UseCarImage also cancels a load that is still under way. When the image is hidden without an
    // override, it is given no sprite.
    if (hideCarImage || overrideCarImage) return UseCarImage(overrideCarImage);

    const CarDatabase::Cars silhouettes = CarDatabase::GetAllByTier(1);
    // Without a car, the first one of tier 1 lends its shape, which is tinted black below. If that
    // tier is empty as well, car stays null and the image turns transparent.
    const Shared<game::CarData> car = m_carData || silhouettes.IsEmpty() ? m_carData : silhouettes[0];
    if (!car) return m_carImage->SetTint(Colour::kWhite.WithAlpha(0));

    CarImageLoader& loader = CarImageLoader::Of(m_carImage);
    loader.SetLoadedColour(m_carData ? Colour::kWhite : Colour::kBlack);
    const Guid userCarId = m_userCar ? m_userCar->userCarGUID() : Guid();
    if (m_useCarImageThumbnail)
        loader.LoadCarThumbnail(userCarId, car->Guid);
    else
        loader.LoadCarPanel(userCarId, car->Guid);
}

void CarSelectElement::UseCarImage(const Shared<Sprite>& sprite) {
    if (!m_carImage) return;
    // A pending load would replace it. A new loader would wipe it once the card becomes active.
    if (const auto loader = m_carImage->Find<CarImageLoader>()) loader->DeregisterAndClear();
    m_carImage->SetSprite(sprite);
    // Undoes the transparent tint that a card without a car may have left.
    m_carImage->SetTint(Colour::kWhite);
}

void CarSelectElement::ShowPhotograph(const Shared<Sprite>& photograph, const std::string& upperLine,
                                      const std::string& name) {
    // Draws the card as one without a car, which also clears owned states, and only then writes
    // the two lines, since the redraw fills both labels itself. The typed null picks the overload
    // for a catalogue car; a bare nullptr would fit both.
    RefreshData(Shared<game::CarData>(), photograph);
    SetText(m_makerName, upperLine);
    SetText(m_carName, name);
}

void CarSelectElement::RefreshPP() {
    SetVisible(m_carPPIcon, m_userCar != nullptr);
    if (!m_carData) return SetText(m_carPP, "");
    SetText(m_carPP, FormatAmount(m_userCar ? CarDataUtils::CalculatePP(m_userCar)
                                            : CarDataUtils::CalculateBasePP(m_carData)));
}

// Lasts until the next RefreshPP, which writes the car's own points over it, so it belongs after
// RefreshData.
void CarSelectElement::ShowPP(int32_t points) { SetText(m_carPP, FormatAmount(points)); }

void CarSelectElement::RefreshStars() {
    if (!m_stars) return;
    if (!m_carData) return m_stars->Show(0);
    m_stars->Show(m_carData->Stars, CarDataUtils::CalculateMaxStars(m_carData));
    // Stars count from 1 and the tint's index from 0: on a car with 3 stars, the third one, index
    // 2, is tinted.
    if (IsFusing()) m_stars->TintStar(m_carData->Stars - 1, m_fusingStarColor);
}

void CarSelectElement::RefreshTierAndClass() {
    const bool hasClassIcon = m_carData && m_carData->CarClass != CarClass::Road;
    SetActive(m_carClassIcon, hasClassIcon);
    SetActive(m_tierImage, m_carData != nullptr);
    SetVisible(m_tierBG, m_carData != nullptr);
    if (!m_carData) return;

    const int tier = m_carData->Tier;
    SetSprite(m_tierImage, m_useSmallTierIcon ? SpritesPalette::GetTierLetterSprite(tier)
                                              : SpritesPalette::GetTierSprite(tier));
    SetTint(m_tierBG, Palette::GetColour(Palette::TierToMainTierKey(tier)));
    SetSprite(m_deselectedBackground,
              SpritesPalette::GetCarClassBackgroundSprite(m_carData->CarClass, m_useBigBackgroundSprite));
    SetSprite(m_carClassIcon, SpritesPalette::GetCarClassIconSprite(m_carData->CarClass));
}

void CarSelectElement::RefreshHeroTag() {
    // The index counts from 0, so index 0 becomes slot 1, and an index of -1 becomes 0, which
    // hides the tag just as having no owned car does.
    const int slot =
        m_userCar && m_heroCarTag ? Game::UserCarManager()->GetHeroCarIndex(m_userCar->userCarGUID()) + 1 : 0;
    SetActive(m_heroCarTag, slot > 0);
    SetText(m_heroCarTagLabel, m_shortHeroCarTagLabel
                                   ? std::to_string(slot)
                                   : LocaliseFormat(LocalisationKeys::CAR_INFO_HERO_CAR_SLOT_MESSAGE, slot));
}

void CarSelectElement::RefreshFusionPoints() {
    using Key = LocalisationKeys;
    if (!m_fusionPointsLabel) return;
    const int32_t points = m_userCar ? CarDataUtils::CalculateFusionPointsConversionValue(m_userCar)
                           : m_carData && m_carData->Fusable ? m_carData->FusionPointsValue
                                                             : 0;
    const Key sentence = points < 1    ? Key::CAR_FUSION_POINTS_CANT_BE_USED_LABEL
                         : points == 1 ? Key::CAR_FUSION_POINTS_SINGLE_LABEL
                                       : Key::CAR_FUSION_POINTS_MULTIPLE_LABEL;
    SetText(m_fusionPointsLabel,
            m_showLongFusionPointsLabel ? LocaliseFormat(sentence, points) : FormatAmount(points));
}

void CarSelectElement::RefreshBonusClubPoints() {
    if (m_bonusClubPoints) m_bonusClubPoints->Show(m_carData);
}

void ClubPointsBonus::Show(const Shared<CarData>& car) {
    // A multiplier of 1.15 becomes 15. Rounding matters, as the subtraction can leave slightly
    // less than 15, which cutting off would turn into 14. With no car or a multiplier of 1 or
    // less, the percentage isn't above 0 and this node is hidden.
    const int percent = car ? ToInt32(RoundToEven((car->ClubPointsMultiplier - 1) * 100)) : 0;
    GetNode()->SetActive(percent > 0);
    SetText(m_label, Format("+{0}%", percent));
}

// ---------------------------------------------------------------- looks

void CarSelectElement::Select(bool isSelected) {
    // The flag keeps what was asked for apart from the lock, so lifting the lock brings the true
    // state back into view.
    m_isSelected = isSelected;
    SetVisible(m_selectedBackground, isSelected || m_isSelectLocked);
    SetVisible(m_deselectedBackground, !isSelected && !m_isSelectLocked);
    if (m_carData)
        SetTint(m_carClassIcon,
                Palette::CarClassIconColor(m_carData->CarClass, isSelected || m_overrideUseDarkCarClassIcon));
}

void CarSelectElement::SelectLock(bool isSelectLocked) {
    m_isSelectLocked = isSelectLocked;
    // Select and Highlight get their own present values: the states don't change, but both looks
    // are drawn again with the lock counted in.
    Select(m_isSelected);
    Highlight(m_isHighlighted);
}

void CarSelectElement::Highlight(bool isHighlighted) {
    m_isHighlighted = isHighlighted;
    SetVisible(m_highlightOutline, isHighlighted || m_isSelectLocked);
}

void CarSelectElement::Interactable(bool isInteractable) {
    if (m_elementCanvasGroup) m_elementCanvasGroup->SetAlpha(isInteractable ? 1 : m_disabledAlpha);
    SetInteractable(m_selectButton, isInteractable);
}

// ---------------------------------------------------------------- states of an owned car

bool CarSelectElement::IsFusing() const {
    return m_userCar && m_userCar->isWaitingForFusionTimer(Game::ServerUtcDateTime());
}

void CarSelectElement::UpdateUpgradingState() {
    // Without a label for the time there is no upgrading state to show: the root is hidden and no
    // tick is asked for.
    const bool isUpgrading = m_upgradingTimeLabel && m_userCar && m_userCar->anyUpgradeTimerActive();
    SetActive(m_upgradingRoot, isUpgrading);
    if (!isUpgrading) return;
    SetText(m_upgradingTimeLabel,
            m_userCar->getFormattedTimeSpanToAllUpgradesCompletion(Game::ServerUtcDateTime()));
    m_nextTimerTick = Clock::RealTime() + 1;
}

void CarSelectElement::UpdateFusionState() {
    const bool isFusing = IsFusing();
    SetActive(m_fusionRoot, isFusing && m_fusionTimeLabel);
    if (!isFusing) return;
    SetText(m_fusionTimeLabel, m_userCar->getFormattedTimeSpanToFusionCompletion(Game::ServerUtcDateTime()));
    // Asked for even without a time label, because the tinted star has to turn back when the
    // fusion ends.
    m_nextTimerTick = Clock::RealTime() + 1;
}

void CarSelectElement::UpdateLockedState() {
    SetActive(m_lockedCarTag, m_userCar && m_userCar->fusionLocked);
}

void CarSelectElement::OnCarFusionStateChanged() {
    UpdateFusionState();
    RefreshStars();
}

void CarSelectElement::OnUpdate() {
    if (!m_nextTimerTick || Clock::RealTime() < *m_nextTimerTick) return;
    // Cleared first, so that the updates below decide whether there is another tick. Say an
    // upgrade ends at 10.4 and the tick comes at 11: that pass hides the countdown, redraws the
    // points and, with no fusion running, sets no new tick.
    m_nextTimerTick.reset();
    UpdateUpgradingState();
    OnCarFusionStateChanged();
    RefreshPP();  // an upgrade may be done
}

void CarAvailabilityElement::RefreshData(const CarData& car) {
    const auto show = [this](const Ref<Graphic>& icon, bool applies) {
        // Icons are tinted, not hidden. Both colours start as white, so the two states look alike
        // until the fields are given different ones.
        SetTint(icon, applies ? m_unlockedColor : m_lockedColor);
    };
    // A price of 0 means that the car isn't sold for that currency, and a car that isn't
    // purchasable counts for neither.
    show(m_cashUnlockImage, car.Cost != 0 && car.Purchasable);
    show(m_goldUnlockImage, car.GoldCost != 0 && car.Purchasable);
    show(m_lootCratesUnlockImage, car.ShowAvailableInCrates);
    show(m_eventsUnlockImage, car.ShowAvailableInEvents);
}

}  // namespace torvex::game
