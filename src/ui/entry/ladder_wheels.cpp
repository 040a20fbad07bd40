/*
 * Draws the wheels on which tiers and rounds are chosen, and the bar of checkmarks that shows
 * progress through them. The tier and round items turn their value into cars, a stripe colour and
 * a state text, and share LadderWheelCard for the drawing. When an item is selected, its wheel
 * routes an event that the ladder panels subscribe to, so the wheels need not know the panels. The
 * panels in turn hand the completion flags and the selected index to the bar.
 */
#include "ui/entry/ladder_wheels.h"

#include "engine/uikit/localisation/texts.h"
#include "ui/cars/car_card.h"
#include "ui/entry/race_looks.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

// Two cars of different families that the shop shows.
std::vector<Shared<CarData>> CarsOf(const ClassTier& tier) {
    // Takes the first fitting car in database order, then the next one of another family. Families
    // A, A, B give the first A and the B. The result may hold one car or none, and the card adapts
    // to its size.
    std::vector<Shared<CarData>> cars;
    for (const Shared<CarData>& car : CarDatabase::GetAllByCarClass(tier.CarClass))
        if (car->VisibleInStore && car->Tier == tier.Tier && cars.size() < 2 &&
            (cars.empty() || cars[0]->FamilyName != car->FamilyName))
            cars.push_back(car);
    return cars;
}

}  // namespace

DESCRIBE(LadderWheelCard, Component) {
    FIELDS(m_body, m_stripe, m_singleCarImage, m_doubleCarImageA, m_doubleCarImageB, m_incompleteColour,
           m_completedColour, m_completedCheckmarkImage, m_lockedImage, m_roundStateCanvasGroup,
           m_roundStateText);
    FIELDS(m_minScale, m_minScaleTValue, m_minAlphaTextTValue, m_alphaTextTValueAdjust);
}
DESCRIBE(TierEventScrollRectItem, SpinnerScrollRectItemBase) { FIELDS(m_card, m_tierImage); }
DESCRIBE(TierEventScrollRect, SpinnerScrollRectBase) {}
DESCRIBE(CarLadderEventScrollRectItem, SpinnerScrollRectItemBase) { FIELDS(m_card, m_roundText); }
DESCRIBE(CarLadderEventScrollRect, SpinnerScrollRectBase) {}
DESCRIBE(LadderStateItemCheckmark, Component) {
    FIELDS(m_incompleteImage, m_completeImage, m_selectedImageColor, m_unselectedImageColor);
}
DESCRIBE(LadderStateItemBar, InstanceContainerBase) {}

void LadderWheelCard::Show(const std::vector<Shared<CarData>>& cars, const Colour& stripe, bool isCompleted,
                           bool isLocked, const std::string& state) {
    SetTint(m_stripe, stripe);
    // The card has one layout for a single car and one for a pair, and count says which of them an
    // image belongs to. An image is shown when the number of cars matches: one car uses the single
    // image, two use A and B, and an empty list hides all three. The test also keeps index within
    // the list.
    const auto show = [&](const Ref<Image>& image, size_t index, size_t count) {
        SetActive(image, cars.size() == count);
        if (!image || cars.size() != count) return;
        CarImageLoader& loader = CarImageLoader::Of(image);
        // The tint is handed to the loader before the load begins, so that it is in place for the
        // thumbnail.
        loader.SetLoadedColour(isCompleted ? m_completedColour : m_incompleteColour);
        loader.LoadCarThumbnail({}, cars[index]->Guid);
    };
    show(m_singleCarImage, 0, 1);
    show(m_doubleCarImageA, 0, 2);
    show(m_doubleCarImageB, 1, 2);
    SetActive(m_completedCheckmarkImage, isCompleted);
    SetActive(m_lockedImage, isLocked);
    // An empty state means an open, unfinished tier or round, and hides the text's group.
    SetActive(m_roundStateCanvasGroup, !state.empty());
    SetText(m_roundStateText, state);
}

void LadderWheelCard::OnPositionChanged(float deltaToCenter) {
    // The sign is dropped, so cards on either side of the centre look alike.
    const float distance = std::abs(deltaToCenter);
    // Gives how much of whole has been covered, from 0 to 1. A whole of 0 is replaced by 1 to
    // avoid dividing by zero.
    const auto share = [](float way, float whole) { return Clamp01(way / (whole == 0 ? 1 : whole)); };
    // Full size at the centre, shrinking to m_minScale at a distance of m_minScaleTValue and no
    // further. With a minimum of 0.6 reached at 1, a distance of 0.5 gives a scale of 0.8.
    if (m_body) m_body->SetLocalScale(Vector3(Lerp(1.0f, m_minScale, share(distance, m_minScaleTValue))));
    if (m_roundStateCanvasGroup)
        m_roundStateCanvasGroup->SetAlpha(
            1 - share(Clamp01(distance + m_alphaTextTValueAdjust), m_minAlphaTextTValue));
}

void TierEventScrollRectItem::RefreshData(int index) {
    const ClassTier& tier = m_spinnerValues[index];
    SetSprite(m_tierImage, SpritesPalette::GetTierSprite(tier.Tier));
    // Locked wins over completed, and its text names the previous tier.
    const std::string state =
        tier.Locked      ? LocaliseFormat(Key::EVENT_TIER_LOCKED, TierDatabase::GetString(tier.PrevTier))
        : tier.Completed ? Localise(Key::EVENT_ROUND_COMPLETED)
                         : "";
    m_card->Show(CarsOf(tier), Palette::GetColour(Palette::TierToMainTierKey(tier.Tier)), tier.Completed,
                 tier.Locked, state);
}

void TierEventScrollRect::OnItemSelected(int index) {
    SpinnerScrollRect::OnItemSelected(index);
    // An index outside the list goes to the base class but routes no event. RacePopupLadderPanel
    // reads the payload as an int index into its own list of tiers, so both lists must keep the
    // same order.
    if (index >= 0 && index < m_values.Count()) EventRouter::Route(GameUIEventCode::TierEventSelected, index);
}

void CarLadderEventScrollRectItem::RefreshData(int index) {
    const CarLadderRound& round = *m_spinnerValues[index];
    SetText(m_roundText, LocaliseFormat(Key::EVENT_ROUND, round.RoundIndex + 1));
    // RoundIndex counts from zero, so used without adding one it is the number of the round
    // before. The item with index 2 is titled round 3, and its locked text says 2.
    const std::string state = round.Locked        ? LocaliseFormat(Key::EVENT_ROUND_LOCKED, round.RoundIndex)
                              : round.Completed() ? Localise(Key::EVENT_ROUND_COMPLETED)
                                                  : "";
    std::vector<Shared<CarData>> cars;
    // At most one car here, so the card uses its single image or none.
    if (round.RoundCarData) cars.push_back(round.RoundCarData);
    m_card->Show(cars, Palette::GetColour(Palette::TierToMainTierKey(round.Tier)), round.Completed(),
                 round.Locked, state);
}

void CarLadderEventScrollRect::OnItemSelected(int index) {
    SpinnerScrollRect::OnItemSelected(index);
    if (index >= 0 && index < m_values.Count())
        EventRouter::Route(GameUIEventCode::CarLadderRoundSelected, m_values[index]);
}

void LadderStateItemCheckmark::RefreshData(bool isComplete, bool isSelected) {
    SetActive(m_incompleteImage, !isComplete);
    SetActive(m_completeImage, isComplete);
    // The tint goes to the image that was just made visible; the hidden one keeps its old colour
    // until its state comes up.
    SetTint(isComplete ? m_completeImage : m_incompleteImage,
            isSelected ? m_selectedImageColor : m_unselectedImageColor);
}

void LadderStateItemBar::RefreshData(std::vector<bool> areComplete, int selectedIndex) {
    // Flags and selected index are stored before RefreshItems, because OnItemInstantiated reads
    // both from the members.
    m_areComplete = std::move(areComplete);
    m_selectedIndex = selectedIndex;
    RefreshItems(m_areComplete);
}

void LadderStateItemBar::OnItemInstantiated(const Ref<LadderStateItemCheckmark>& item, int index) {
    // One item stands for one flag, so index stays within m_areComplete as long as the items are
    // made from that same list.
    item->RefreshData(m_areComplete[static_cast<size_t>(index)], index == m_selectedIndex);
}

}  // namespace torvex::game
