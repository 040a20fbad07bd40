/*
 * Fills the race popup for bosses, ladders, daily races and easy money. The panels share one set
 * of widgets, found among their parents on creation, and a common base that writes title, texts,
 * pictures, difficulty, prizes and race button. Setup stores the payload, draws the title and then
 * calls SetupContent, which the panels extend with their own parts. SetupRaceElements decides
 * first whether the race is locked, since the steps after it read that. In the easy money panel a
 * chosen button sends an event, upon which the panel redraws the race elements for that race
 * alone.
 */
#include "ui/entry/race_panels.h"

#include "core/enum_utils.h"
#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/widgets/screen_image_loader.h"
#include "game/data/wire/user_tier.h"
#include "game/entry/race_facts.h"
#include "game/entry/race_gate.h"
#include "game/garage/user_car_manager.h"
#include "game/player/opponent_names.h"
#include "game/race/race_difficulty.h"
#include "ui/cars/car_card.h"
#include "ui/entry/race_looks.h"
#include "ui/entry/race_prizes.h"
#include "ui/kit/frame.h"
#include "ui/kit/widgets.h"
#include "ui/race/hud.h"
#include "ui/race/race_event_name_element.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;
using Kind = RaceEventType;

// A boss speaks for itself, whatever the kind of race: its quote is the name of a text key, and a
// name that isn't one gives None. Kinds without a flavour, and classes without their own for
// DailyClass, give None too.
Key FlavourOf(const RaceEventPayload& payload) {
    if (const Shared<BossData> boss = BossOf(payload))
        return EnumUtils::TryParse<Key>(boss->FlavourQuote).value_or(Key::None);
    switch (payload.RaceEventType()) {
        case Kind::Ladder: return Key::RACETYPE_LADDER_FLAVOUR;
        case Kind::EasyMoney: return Key::RACETYPE_EASY_MONEY_FLAVOUR;
        case Kind::Daily: return Key::RACETYPE_DAILY_BATTLE_FLAVOUR;
        case Kind::DoublePayout: return Key::RACETYPE_DOUBLE_PAYOUT_FLAVOUR;
        case Kind::DailyClass:
            return KeyByClass(payload.CarClass(), Key::RACETYPE_DAILY_OFFROAD_BATTLE_FLAVOUR,
                              Key::RACETYPE_DAILY_TRACKS_AND_LAPS_BATTLE_FLAVOUR,
                              Key::RACETYPE_DAILY_ITALY_BATTLE_FLAVOUR);
        default: return Key::None;
    }
}

}  // namespace

// Gives an empty text when there is no race, no condition or a type without a case here. Param is
// the amount to reach for drifting, drafting and air time. For Position it isn't used, and the
// text names whom to beat instead: the boss if there is one, otherwise the opponent.
std::string WinConditionOf(const RaceEventPayload& payload) {
    using Type = RaceEventWinConditionType;
    const Shared<RaceEventData> race = payload.RaceEvent();
    if (!race || !race->WinCondition) return "";
    const int32_t amount = race->WinCondition->Param;
    switch (race->WinCondition->Type) {
        case Type::Position:
            if (const Shared<BossData> boss = BossOf(payload))
                return LocaliseFormat(Key::RACE_OBJECTIVE_DEFEAT, InSentence(BossName(*boss)));
            return LocaliseFormat(Key::RACE_OBJECTIVE_BEAT, HUD::GetOpponentName(race));
        case Type::DriftingDistance: return LocaliseFormat(Key::RACE_OBJECTIVE_DRIFTING, amount);
        case Type::DraftingDistance: return LocaliseFormat(Key::RACE_OBJECTIVE_DRAFTING, amount);
        case Type::AirTime: return LocaliseFormat(Key::RACE_OBJECTIVE_AIRTIME, amount);
        default: return "";
    }
}

DESCRIBE(RacePopupWidgets, Component) {
    FIELDS(m_frameColour, m_titleLabel, m_titleTierImage, m_raceTypeIcon, m_carClassIcon, m_backgroundImage,
           m_trackImage, m_raceDescriptionLabel, m_raceWinConditionLabel, m_raceNameElement);
    FIELDS(m_raceDifficultyRoot, m_raceDifficultyImage, m_raceDifficultyText, m_raceButton,
           m_raceButtonFuelContainer, m_raceButtonLockedLayout, m_raceButtonFuelLabel,
           m_raceButtonPPLockValueText, m_raceEventPrizesScrollRect);
}
DESCRIBE(RacePopupBasePanel, EventSubscriber) {}
DESCRIBE_VALUE(RacePopupBossPanel::Look) { FIELDS(tint, scale); }
DESCRIBE(RacePopupBossPanel, RacePopupBasePanel) {
    FIELDS(m_bossImages, m_bossNames, m_defeatedBoss, m_currentBoss, m_futureBoss);
}
DESCRIBE(RacePopupDefaultPanel, RacePopupBasePanel) {
    FIELDS(m_ladderSubTitle, m_ladderSubCount, m_dailyRacePanel, m_carCard);
}
DESCRIBE(RacePopupEasyMoneyButtonElement, Component) {
    FIELDS(m_button, m_highlight, m_lockedRoot, m_minPPLabel, m_pay);
    OPERATIONS(OnClicked);
}
DESCRIBE(RacePopupEasyMoneyPanel, RacePopupBasePanel) { FIELDS(m_raceButtons); }

// The boss's name comes before the kind, so the BossLadder case is reached only when BossOf finds
// none. KeyByClass gives the Road ladder the general LADDER_TITLE, while BossLadder and DailyClass
// have no such fallback. The default case needs a payload with a tier event.
std::string RaceTitle(const RaceEventPayload& payload) {
    if (const Shared<BossData> boss = BossOf(payload)) return BossName(*boss);
    const CarClass carClass = payload.CarClass();
    switch (payload.RaceEventType()) {
        case Kind::Ladder:
            return Localise(KeyByClass(carClass, Key::OFFROAD_LADDER_TITLE, Key::TRACKS_AND_LAPS_LADDER_TITLE,
                                       Key::ITALY_LADDER_TITLE, Key::LADDER_TITLE));
        case Kind::BossLadder:
            return Localise(KeyByClass(carClass, Key::OFFROAD_BOSS_TITLE, Key::TRACKS_AND_LAPS_BOSS_TITLE,
                                       Key::ITALY_BOSS_TITLE));
        case Kind::DailyClass:
            return Localise(KeyByClass(carClass, Key::DAILY_OFFROAD_BATTLE_TITLE,
                                       Key::DAILY_TRACKS_AND_LAPS_BATTLE_TITLE,
                                       Key::DAILY_ITALY_BATTLE_TITLE));
        case Kind::EasyMoney: return Localise(Key::EASY_MONEY_TITLE);
        case Kind::Daily: return Localise(Key::DAILY_BATTLE_TITLE);
        case Kind::DoublePayout: return Localise(Key::DOUBLE_PAYOUT_TITLE);
        case Kind::Smash: return Localise(Key::SMASH_TITLE);
        default: return payload.TierEvent()->DisplayName;
    }
}

std::string RacePopupBackgroundImageNames::Of(CarClass carClass, int32_t tier,
                                              const std::string& trackScene) {
    switch (carClass) {
        case CarClass::Road:
            // Only the first tier has a night picture. The clamp below would treat a tier under 1
            // as the first, hence the comparison with <= here.
            if (tier <= 1 && trackScene.ends_with("_Night")) return kFirstTierAtNight;
            // Tiers count from 1 and the array from 0: tier 2 takes entry 1, tier 0 takes entry 0,
            // and a tier beyond the last picture keeps the last one.
            return kRoadTiers[std::clamp<int32_t>(tier, 1, std::size(kRoadTiers)) - 1];
        case CarClass::OffRoad: return kOffRoad;
        case CarClass::TracksAndLaps: return kTracksAndLaps;
        case CarClass::Italy: return kItaly;
        default:
            Debug::LogError("RacePopupBasePanel:Setup - Popup background not defined for car class: {0}",
                            NameOf(carClass));
            return kRoadTiers[0];
    }
}

// ---------------------------------------------------------------- all kinds

void RacePopupBasePanel::OnCreate() {
    EventSubscriber::OnCreate();
    m_widgets = FindInParents<RacePopupWidgets>();
}

// Returns before storing anything when the race or the widgets are missing. The steps that follow
// rely on this, as they use m_raceEventPayload, its race and m_widgets without checking them
// again.
void RacePopupBasePanel::Setup(const Payload& payload) {
    const Shared<RaceEventData> race = payload ? payload->RaceEvent() : nullptr;
    if (!race || !m_widgets) return;
    m_raceEventPayload = payload;
    SetupTitle(*payload);
    SetupContent();
}

void RacePopupBasePanel::SetupTitle(const RaceEventPayload& payload) const {
    const RacePopupWidgets& widgets = *m_widgets;
    const CarClass carClass = payload.CarClass();
    if (widgets.m_frameColour) widgets.m_frameColour->SetColour(RaceColour(carClass, payload.Tier()));
    SetText(widgets.m_titleLabel, RaceTitle(payload));
    SetSprite(widgets.m_raceTypeIcon, RaceSymbol(payload.RaceEventType(), carClass));
    // The tier badge and the class icon exclude each other: Road shows its tier, any other class
    // its icon.
    SetActive(widgets.m_titleTierImage, carClass == CarClass::Road);
    SetActive(widgets.m_carClassIcon, carClass != CarClass::Road);
    SetSprite(widgets.m_titleTierImage, SpritesPalette::GetTierSprite(payload.Tier()));
    SetSprite(widgets.m_carClassIcon, SpritesPalette::GetCarClassIconSprite(carClass));
}

void RacePopupBasePanel::SetupPictures(const Payload& payload) const {
    const Shared<RaceEventData> race = payload->RaceEvent();
    LoadPicture(
        m_widgets->m_backgroundImage,
        payload->RaceEventType() == Kind::Smash
            ? RacePopupBackgroundImageNames::kSmash
            : RacePopupBackgroundImageNames::Of(payload->CarClass(), payload->Tier(), race->TrackScene),
        ScreenImageFlags::Map);
    LoadPicture(m_widgets->m_trackImage, "track_" + race->TrackPrefab, ScreenImageFlags::Map);
    if (m_widgets->m_raceNameElement) m_widgets->m_raceNameElement->Refresh(payload);
}

void RacePopupBasePanel::SetupRaceElements(const Payload& payload) {
    // Has to come first, because the difficulty and the button below depend on it. Only Boss races
    // lock by PP, and meeting the minimum is enough: with a MinPP of 400, a car of 399 is locked
    // out and one of 400 may race.
    m_raceLocked =
        payload->RaceEventType() == Kind::Boss && payload->CurrentCarPP() < payload->RaceEvent()->MinPP;
    SetText(m_widgets->m_raceWinConditionLabel, WinConditionOf(*payload));
    // A panel whose ShowsCriteria is true leaves the criteria out of the description. The flavour
    // text then takes their place, as it does for a race without criteria.
    const std::string criteria =
        ShowsCriteria() ? "" : EntryCriteriaText(payload->RaceEvent()->EntryCriteriaID);
    SetText(m_widgets->m_raceDescriptionLabel, criteria.empty() ? Localise(FlavourOf(*payload)) : criteria);
    SetupPictures(payload);
    SetupRaceDifficulty(*payload);
    SetupRacePrizes(*payload);
    SetupRaceButton(*payload);
}

void RacePopupBasePanel::SetupRaceDifficulty(const RaceEventPayload& payload) {
    constexpr std::pair<Key, Palette::Key> kDifficulties[] = {
        {Key::DIFFICULTY_EASY, Palette::Key::Easy},
        {Key::DIFFICULTY_MEDIUM, Palette::Key::Medium},
        {Key::DIFFICULTY_HARD, Palette::Key::Hard},
        {Key::DIFFICULTY_IMPOSSIBLE, Palette::Key::Impossible}};
    SetActive(m_widgets->m_raceDifficultyRoot, !m_raceLocked);
    if (m_raceLocked) return;
    // Keeps the index inside the table of four, so -1 counts as easy and 5 as impossible. The
    // sprite uses the same clamped index and thus agrees with text and colour.
    const int32_t index = std::clamp(GetRaceEventDifficultyIndex(payload), 0, 3);
    const auto [text, colour] = kDifficulties[index];
    SetSprite(m_widgets->m_raceDifficultyImage, SpritesPalette::GetRaceDifficultySprite(index));
    SetTint(m_widgets->m_raceDifficultyImage, Palette::GetColour(colour));
    SetTint(m_widgets->m_raceDifficultyText, Palette::GetColour(colour));
    SetText(m_widgets->m_raceDifficultyText, Localise(text));
}

void RacePopupBasePanel::SetupRaceButton(const RaceEventPayload& payload) {
    const Shared<RaceEventData> race = payload.RaceEvent();
    // The button can be pressed even when the race is locked, because the boss panel answers that
    // press with a message about the car.
    SetInteractable(m_widgets->m_raceButton, true);
    SetActive(m_widgets->m_raceButtonLockedLayout, m_raceLocked);
    SetText(m_widgets->m_raceButtonPPLockValueText, FormatAmount(race->MinPP));
    // The fuel part is hidden for a locked race and for one that costs no fuel.
    SetActive(m_widgets->m_raceButtonFuelContainer, !m_raceLocked && race->FuelCost > 0);
    SetText(m_widgets->m_raceButtonFuelLabel, std::to_string(race->FuelCost));
}

// A race without a prize list passes an empty one, so that the prizes of the race shown before
// don't stay.
void RacePopupBasePanel::SetupRacePrizes(const RaceEventPayload& payload) {
    if (m_widgets->m_raceEventPrizesScrollRect)
        m_widgets->m_raceEventPrizesScrollRect->Init(PrizeListOf(payload).value_or(RacePrizeList()));
}

void RacePopupBasePanel::OnRaceClicked() {
    if (m_raceEventPayload) TryRaceStart(m_raceEventPayload);
}

// ---------------------------------------------------------------- bosses

void RacePopupBossPanel::SetupContent() {
    RacePopupBasePanel::SetupContent();
    const RaceEventPayload& payload = *m_raceEventPayload;
    const Shared<UserTier> progress = ProgressOf(payload);
    // Without progress there is no telling which boss is next, so the row of bosses is left as it
    // is.
    if (!progress) return;
    const CarClass carClass = payload.CarClass();
    const bool isLadder = payload.RaceEventType() == Kind::BossLadder;
    // A boss ladder belongs to a class as a whole and counts its rounds there, whereas ordinary
    // bosses are counted within the payload's tier.
    const int bosses = isLadder ? TierDatabase::GetCarClassBossLadderEvents(carClass, false).Count()
                                : TierDatabase::Get(carClass, payload.Tier())->BossEvents.Count();
    const int slots = static_cast<int>(m_bossImages.size());
    // The number of wins is also the index of the next boss: after 1 win it is slot 1, the second.
    // With 3 bosses in 3 slots, 3 wins are capped at 2, so the last boss stays the current one
    // after its defeat. With no bosses it is -1 and matches no slot.
    const int current = std::min({progress->getNumRacesWon(payload.RaceEventType()), slots - 1, bosses - 1});

    for (int slot = 0; slot < slots; ++slot) {
        const Ref<Image>& image = m_bossImages[static_cast<size_t>(slot)];
        const Ref<Label> name =
            slot < std::ssize(m_bossNames) ? m_bossNames[static_cast<size_t>(slot)] : nullptr;
        // Bosses are numbered from 1, hence slot + 1, and those of a ladder are looked up under
        // tier 0. A slot beyond the number of bosses gets none and is hidden.
        const Shared<BossData> boss =
            slot < bosses ? BossDatabase::Get(carClass, isLadder ? 0 : payload.Tier(), slot + 1) : nullptr;
        // Hiding, scaling and ordering all act on the image's parent, so whatever else sits under
        // that node goes along with the picture.
        const Ref<Node> place = image->GetNode()->Parent();
        place->SetActive(boss != nullptr);
        SetActive(name, boss && slot == current);
        if (!boss) continue;

        const Look& look = slot < current ? m_defeatedBoss : slot == current ? m_currentBoss : m_futureBoss;
        LoadPicture(image, boss->PanelName, ScreenImageFlags::Boss);
        image->Find<ScreenImageLoader>()->SetLoadedColour(look.tint);
        place->SetLocalScale(Vector3(look.scale));
        SetText(name, BossName(*boss));
    }
    // From the outside in, so that each one overlaps its outer neighbour.
    for (int distance = slots; distance >= 0; --distance)
        for (const int slot : {current - distance, current + distance})
            if (slot >= 0 && slot < slots) {
                // Each place is moved to the end of its siblings, so the one moved last lies on
                // top. With 3 slots and current 0 the order of moves is 2, 1, 0. With current 1,
                // slots 0 and 2 move first and 1 follows, twice without harm, as distance 0 names
                // it two times.
                const Ref<Node> place = m_bossImages[static_cast<size_t>(slot)]->GetNode()->Parent();
                place->SetSiblingIndex(place->Parent()->ChildCount() - 1);
            }
}

void RacePopupBossPanel::OnRaceClicked() {
    // An open race starts as in the base. A locked one never gets to TryRaceStart, and so the
    // click sound and the message are given here.
    if (!m_raceLocked) return RacePopupBasePanel::OnRaceClicked();
    PlaySound(SoundClipNames::DefaultButtonPress);
    OpenCarTooWeakMessage(*m_raceEventPayload);
}

// ---------------------------------------------------------------- ladders and daily races

void RacePopupDefaultPanel::SetupContent() {
    RacePopupBasePanel::SetupContent();
    const RaceEventPayload& payload = *m_raceEventPayload;
    SetActive(m_ladderSubTitle, payload.RaceEventType() == Kind::Ladder);
    // The index counts from 0 and the display from 1: index 4 of 10 races reads "5/10". The text
    // is set for every kind, though the subtitle is active for ladders only.
    SetText(m_ladderSubCount,
            Format("{0}/{1}", payload.RaceEventIndex + 1, payload.TierEvent()->RaceEvents.Count()));

    // Daily races are driven in a lent car named by the race. If the database doesn't know it,
    // lent is null and the panel shows the player's selected car, as for other kinds.
    const Shared<CarData> lent = RaceEventTypeExtensions::IsDailyRace(payload.RaceEventType())
                                     ? CarDatabase::GetByGUID(payload.RaceEvent()->PlayerCarVariantDataGuid)
                                     : nullptr;
    SetActive(m_dailyRacePanel, lent != nullptr);
    if (!m_carCard) return;
    if (!lent) return m_carCard->RefreshData(Game::UserCarManager()->SelectedUserCar());
    m_carCard->RefreshData(lent);
    const float part = payload.RaceEvent()->PlayerUpgradePercent;
    // One value from the race stands for all six upgrades, so the PP shown is that of the lent car
    // with each of them at the same level.
    m_carCard->ShowPP(CarRules::CalculatePP(lent, part, part, part, part, part, part));
}

// ---------------------------------------------------------------- easy money

void RacePopupEasyMoneyButtonElement::Setup(const Shared<RaceEventPayload>& payload) {
    m_raceEventPayload = payload;
    const Shared<RaceEventData> race = payload ? payload->RaceEvent() : nullptr;
    // The check for a race comes first, so a missing payload is never read. Such a button is
    // locked and shows "000" and a pay of 0, and a race without a known reward also shows 0.
    const bool isLocked = !race || payload->CurrentCarPP() < race->MinPP;
    SetText(m_minPPLabel, race ? FormatAmount(race->MinPP) : "000");
    const auto reward = race ? RaceEventsDatabase::GetRewardByGUID(race->RewardID) : nullptr;
    if (m_pay) m_pay->Show(Currency::Type::Cash, reward ? reward->m_cashForWin : 0);
    SetInteractable(m_button, !isLocked);
    SetActive(m_lockedRoot, isLocked);
}

// A button that was given no payload is never highlighted, since the panel selects only payloads
// that exist.
void RacePopupEasyMoneyButtonElement::ShowSelection(const Shared<RaceEventPayload>& selected) {
    SetActive(m_highlight, m_raceEventPayload == selected);
}

// The button doesn't know its panel. The event reaches the panel through its subscription, which
// then updates the highlight of all buttons, this one included.
void RacePopupEasyMoneyButtonElement::OnClicked() {
    EventRouter::Route(GameUIEventCode::EasyMoneyRaceSelected, m_raceEventPayload);
}

void RacePopupEasyMoneyPanel::Subscribe() {
    SubscribeTo(GameUIEventCode::EasyMoneyRaceSelected, &RacePopupEasyMoneyPanel::OnEasyMoneyRaceSelected);
}

void RacePopupEasyMoneyPanel::SetupContent() {
    RacePopupBasePanel::SetupContent();
    const auto payloads = BuildRaceEventPayloadsForDifficulties(m_raceEventPayload);
    // Stops at the shorter of the two lists: 3 buttons and 2 payloads set up the first 2 buttons.
    for (size_t i = 0; i < std::min(m_raceButtons.size(), payloads.size()); ++i)
        m_raceButtons[i]->Setup(payloads[i]);
    // After the buttons have their new payloads, because the highlight compares those with the
    // selection.
    Select(m_raceEventPayload);
}

void RacePopupEasyMoneyPanel::Select(const Payload& payload) {
    m_selectedRaceEventPayload = payload;
    for (const auto& button : m_raceButtons) button->ShowSelection(payload);
}

void RacePopupEasyMoneyPanel::OnEasyMoneyRaceSelected(const Value& value) {
    const Payload payload = value.If<Payload>().value_or(nullptr);
    if (!payload)
        return Debug::LogError(
            "RacePopupEasyMoneyPanel:OnEasyMoneyRaceSelected expected to receive a RaceEventPayload.");
    // A second press on the selected race changes nothing, and a panel that isn't active ignores
    // the event. The race is checked because SetupRaceElements reads it unconditionally.
    if (!IsActiveAndEnabled() || payload == m_selectedRaceEventPayload || !payload->RaceEvent()) return;
    Select(payload);
    // Just the race elements are drawn again. SetupContent would build new payloads and go back to
    // the race the popup was opened with, which m_raceEventPayload still holds.
    SetupRaceElements(payload);
}

void RacePopupEasyMoneyPanel::OnRaceClicked() {
    // Starts the race chosen by button, where the base would start the one from Setup.
    if (m_selectedRaceEventPayload) TryRaceStart(m_selectedRaceEventPayload);
}

}  // namespace torvex::game
