/*
 * Fills one row of the race results, either for the player or for the opponent. Both refreshes
 * first run a common part that resets the row, then add what belongs to their side, so a row can
 * change hands. An opponent may come in later than the player: his row then starts without a time
 * or car picture and receives both afterwards. The gap between the two stays hidden until it is
 * set by a call of its own.
 */
#include "ui/results/results_position.h"

#include "engine/uikit/localisation/texts.h"
#include "game/entry/race_facts.h"
#include "game/garage/car_data_utils.h"
#include "ui/cars/car_card.h"
#include "ui/kit/elements.h"
#include "ui/kit/palette.h"
#include "ui/kit/profile.h"
#include "ui/kit/widgets.h"
#include "ui/race/hud.h"

namespace torvex::game {
namespace {

// Places 1 to 3 have texts of their own, so 2 reads kFirst[1]. Anything else, 0 included, goes
// through the numbered form, which keeps the index inside the array.
std::string PositionText(int position) {
    using Key = LocalisationKeys;
    constexpr Key kFirst[] = {Key::POSITION_1ST, Key::POSITION_2ND, Key::POSITION_3RD};
    return position >= 1 && position <= 3 ? Localise(kFirst[position - 1])
                                          : LocaliseFormat(Key::POSITION_NTH, position);
}

}  // namespace

DESCRIBE(RaceResultsPositionElement, Component) {
    FIELDS(m_position, m_PP, m_name, m_carName, m_time, m_deltaTime, m_positionBackImage, m_carTier, m_image,
           m_stillRacing, m_profilePicture, m_bossPicture, m_stars, m_playerColor, m_opponentColor,
           m_aheadColour, m_behindColour, m_bonusClubPoints);
}

// Has to run first in both refreshes: it hides the still-racing sign and takes the club points
// bonus away, and the callers then set again what their side needs.
void RaceResultsPositionElement::RefreshImmediateData(bool isPlayer, int position, int32_t pp,
                                                      const std::string& name, const Shared<CarData>& car) {
    SetText(m_position, PositionText(position));
    SetActive(m_PP, pp >= 1);
    SetText(m_PP, FormatAmount(pp));
    SetActive(m_stillRacing, false);
    SetTint(m_positionBackImage, isPlayer ? m_playerColor : m_opponentColor);
    SetActive(m_name, !name.empty());
    SetText(m_name, name);
    SetText(m_carName, car ? car->ShortName() : "");
    // Without car data the row shows the sprite of tier 1 and no stars.
    SetSprite(m_carTier, SpritesPalette::GetTierSprite(car ? car->Tier : 1));
    if (m_stars) m_stars->Show(car ? car->Stars : 0, car ? CarDataUtils::CalculateMaxStars(car) : 0);
    if (m_bonusClubPoints) m_bonusClubPoints->Show(nullptr);
}

void RaceResultsPositionElement::ShowTime(std::optional<float> time) {
    // This text stays when there is no time yet.
    std::string text = Localise(Parse<LocalisationKeys>("RACERESULTS_STILL_RACING"));
    if (time) HUD::BuildDurationString(text, Duration::FromSeconds(*time));
    SetText(m_time, text);
}

void RaceResultsPositionElement::RefreshPlayerData(const Shared<CarData>& car, const Guid& userCarId,
                                                   int32_t pp, int position, float time) {
    RefreshImmediateData(true, position, pp, Localise(LocalisationKeys::RACERESULTS_YOU), car);
    SetActive(m_bossPicture, false);
    if (m_profilePicture) m_profilePicture->ShowOwn();
    if (m_image && car) CarImageLoader::Of(m_image).LoadCarPanel(userCarId, car->Guid);
    // A lent car has no valid id and so gets no bonus.
    if (m_bonusClubPoints && userCarId.IsValid()) m_bonusClubPoints->Show(car);
    ShowTime(time);
    SetActive(m_deltaTime, false);  // until the other one is in as well
}

void RaceResultsPositionElement::RefreshOpponentData(const Shared<CarData>& car,
                                                     const Shared<Sprite>& carPicture, int32_t pp,
                                                     int position, const std::string& name,
                                                     std::optional<float> time) {
    RefreshImmediateData(false, position, pp, name, car);
    if (m_image) CarImageLoader::Of(m_image).DeregisterAndClear();  // the row may have been the player's
    // The picture is held back while there is no time, even if the caller already has one.
    ShowOpponentsCar(time ? carPicture : nullptr);
    ShowTime(time);
    SetActive(m_deltaTime, false);
}

void RaceResultsPositionElement::ShowOpponentsCar(const Shared<Sprite>& picture) {
    SetActive(m_stillRacing, !picture);
    SetSprite(m_image, picture);
    // With no sprite the image is made fully transparent, so that no blank white area shows where
    // the car belongs.
    SetTint(m_image, Colour::kWhite.WithAlpha(picture ? 1 : 0));
}

void RaceResultsPositionElement::ShowOpponentPicture(const Shared<RaceEventPayload>& race) {
    const Shared<BossData> boss = race ? BossOf(*race) : nullptr;
    SetActive(m_bossPicture, boss != nullptr);
    if (boss) LoadPicture(m_bossPicture, boss->ProfileName, ScreenImageFlags::Boss);
    // Loaded for a boss race too; without a race it is given an empty id.
    if (m_profilePicture) m_profilePicture->Show(race ? race->GetSocialId() : "");
}

// Positive means the player was slower: 62.5 against 62.0 seconds gives +0.5 in the behind colour,
// and 61.8 against 62.0 gives -0.2 in the ahead colour.
void RaceResultsPositionElement::RefreshPlayerDeltaTime(float playerTime, float opponentTime) {
    const float difference = playerTime - opponentTime;
    SetActive(m_deltaTime, true);
    std::string text;
    // The sign is added separately, hence the absolute value. A dead heat is shown as a gap of
    // 0.001 with a minus, in the ahead colour, so the gap never reads zero.
    HUD::BuildDurationString(text, Duration::FromSeconds(std::max(std::abs(difference), 0.001f)));
    SetText(m_deltaTime, (difference > 0 ? "+" : "-") + text);
    SetTint(m_deltaTime, difference > 0 ? m_behindColour : m_aheadColour);
}

// Completes a row that RefreshOpponentData() has filled without a time; name, car and position
// stay as they were. The gap is not touched here and needs RefreshPlayerDeltaTime().
void RaceResultsPositionElement::ReceiveDelayedOpponentFinishingRecord(float time,
                                                                       const Shared<Sprite>& carPicture) {
    ShowTime(time);
    ShowOpponentsCar(carPicture);
}

}  // namespace torvex::game
