/*
 * Fills in the sign of one race and decides what a tap on it does. Refresh takes the payload,
 * swaps it for the super boost race while that is for sale, and derives the state; ShowState keeps
 * the state and has the virtual RefreshElements redraw from both. OnUpdate goes through ShowState
 * again about once a second where time can change the sign. The map's version lets the base draw
 * first, then picks its roots, logo and fades. Drawing reads m_raceEventPayload unchecked, so a
 * payload must be set before ShowState is called.
 */
#include "ui/map/race_event_element.h"

#include "core/colour_utils.h"
#include "engine/render/particles.h"
#include "engine/uikit/widgets/screen_image_loader.h"
#include "game/data/events/live_event_util.h"
#include "game/entry/race_facts.h"
#include "game/entry/race_gate.h"
#include "game/garage/user_car_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/race/race_difficulty.h"
#include "ui/entry/race_looks.h"
#include "ui/entry/race_prizes.h"
#include "ui/kit/widgets.h"
#include "ui/live_events/event_logo.h"
#include "ui/map/race_texts.h"
#include "ui/map/world_map_screen.h"

namespace torvex::game {
namespace {

using Kind = RaceEventType;
using Kinds = RaceEventTypeExtensions;

// Emptiness is read before the text is moved away; in the other order the label could be hidden
// although it has something to say.
void ShowOrHide(const Ref<Label>& label, std::string text) {
    SetActive(label, !text.empty());
    SetText(label, std::move(text));
}

// A picture that is still on its way takes over what its loader has.
void Fade(const Ref<Graphic>& graphic, float alpha) {
    if (!graphic) return;
    if (const Ref<ScreenImageLoader> loader = graphic->Find<ScreenImageLoader>())
        return loader->SetLoadedColour(Colour::kWhite.WithAlpha(alpha));
    // Without a loader just the alpha changes, so the background keeps the colour that
    // RefreshElements gave it.
    graphic->SetTint(graphic->Tint().WithAlpha(alpha));
}

// Shown where developers open all signs and the event has gone.
Shared<EventBase> PlaceholderEvent(const RaceEventPayload& payload) {
    const auto event = Make<EventBase>();
    event->frontImageType = EventForegroundImageType::Boss;
    event->frontImageValue = "BossTier1_01_Event";
    event->backImage = "Event_backing_03";
    event->middleImage = "Event_middle_02";
    // The same colour that SignColour falls back to without an event, so logo and background
    // match.
    event->backImageColour = Make<ColorDto>(RaceColour(payload.CarClass(), payload.Tier()));
    return event;
}

bool HasDifficulty(const RaceEventPayload& payload) {
    const Kind kind = payload.RaceEventType();
    if (kind == Kind::Smash || Kinds::IsLiveLadderEvent(kind) || Kinds::IsPvGEvent(kind)) return false;
    if (payload.IsAttemptingSuperBoostBossRace()) return false;  // the boss's car needs the room
    // On TracksAndLaps a boss or ladder race shows no difficulty, but a daily race does; in other
    // classes the checks above decide alone.
    return payload.CarClass() != CarClass::TracksAndLaps || (kind != Kind::Boss && kind != Kind::Ladder);
}

// It is only known for a car that may take part.
bool IsDifficultyKnown(const RaceEventPayload& payload) {
    if (Kinds::IsDailyRace(payload.RaceEventType())) return true;
    // Needs a payload with a race. RefreshDifficulty has checked that before it asks.
    const EntryCriteriaResult entry =
        LiveEventUtil::EvaluateEntryCriteria(payload.RaceEvent()->EntryCriteriaID);
    // Criteria that are met by another car aren't enough: the difficulty is that of the car the
    // player has selected now.
    return SelectedCarFits(payload) && entry.isMet && entry.car == Game::UserCarManager()->SelectedUserCar();
}

}  // namespace

Colour SignColour(const RaceEventPayload& payload) {
    const Shared<EventBase> event = LiveRaceOf(payload).event;
    const bool isPlainLadder = event && Kinds::IsLiveLadderEvent(payload.RaceEventType()) &&
                               event->frontImageType == EventForegroundImageType::Null;
    if (event && event->backImageColour && !isPlainLadder) return event->backImageColour->ToColor();
    return RaceColour(payload.CarClass(), payload.Tier());
}

DESCRIBE(RaceEventElement, WorldMapTransitionableElement) {
    FIELDS(m_clickedEvent, m_name, m_nameTitle, m_round, m_eventDescription, m_infoLabel, m_infoIcon,
           m_raceTypeImageBG, m_raceTypeImage, m_raceTypeCarImage, m_bossImage);
    FIELDS(m_tierImage, m_difficultyImage, m_tickImage, m_padlockImage, m_superBoostRaceImage,
           m_happyHourRoundBG, m_raceEventPrizesElement, m_particles);
    OPERATIONS(OnClicked);
}
DESCRIBE(MapRaceEventElement, RaceEventElement) {
    FIELDS(m_lockedRoot, m_lockedLargeRoot, m_unlockedRoot, m_panelButton, m_liveEventLogo, m_oldLogo);
}

void RaceEventElement::Refresh(const Shared<game::RaceEventPayload>& payload) {
    m_raceEventPayload = payload;
    // A null payload is stored, too. The sign keeps its last look, and OnUpdate and OnClicked do
    // nothing until a payload comes.
    if (!payload) return;
    m_isSuperBoostForSale = IsSuperBoostForSale(*payload);
    if (m_isSuperBoostForSale) m_raceEventPayload = SuperBoostRaceOf(*payload);
    // The flag is written into the object that the caller passed in, so whoever else holds it sees
    // the change.
    if (payload->SuperBoostBossRaceAvailable() && payload->IsAttemptingSuperBoostBossRace())
        payload->PlayerSuperBoostModeActive = true;
    ShowState(DetermineState(*m_raceEventPayload));
}

// A state passed in from outside doesn't last on a live event: after a second OnUpdate derives it
// again from the payload.
void RaceEventElement::ShowState(const RaceState& state) {
    m_state = state;
    // As completed, the sign would show its tick and the text for a finished race, and the map
    // could switch off the button that leads to the offer.
    if (m_isSuperBoostForSale) m_state.isCompleted = false;
    m_lastUpdateTime = Clock::RealTime();
    RefreshElements();
}

// Drawn at 100.0, the sign waits until 101.0. The whole state is derived again, not just the
// countdown, so that an event can open or close while the player watches. A timed race is followed
// while it is locked; once open, it changes with the next Refresh or ShowState. Whether the super
// boost is for sale is not asked again here.
void RaceEventElement::OnUpdate() {
    if (!m_raceEventPayload || Clock::RealTime() < m_lastUpdateTime + 1) return;
    const Kind kind = m_raceEventPayload->RaceEventType();
    if (Kinds::IsLiveEvent(kind) || (IsTimedRace(kind) && m_state.isLocked))
        ShowState(DetermineState(*m_raceEventPayload));
}

void RaceEventElement::RefreshElements() {
    const game::RaceEventPayload& payload = *m_raceEventPayload;
    const bool isLive = Kinds::IsLiveEvent(payload.RaceEventType());
    RefreshTexts();
    RefreshPicture();
    RefreshDifficulty();
    const Colour colour = SignColour(payload);
    // The tutorial's lock greys out the background alone; the particles below still take the hue
    // of the race.
    SetTint(m_raceTypeImageBG, m_state.inFTUELock ? Palette::GetColour(Palette::Key::LockedMapNode) : colour);
    for (const Ref<ParticleSystem>& particles : m_particles)
        particles->m_startColour = ColourUtils::WithHueOf(particles->m_startColour, colour);
    SetSprite(m_tierImage, SpritesPalette::GetTierSprite(payload.Tier()));
    SetActive(m_highlight, IsRecommended(payload, m_state));
    SetActive(m_tickImage, m_state.isCompleted);
    // A live event that is locked for another reason than the tutorial gets no padlock; its texts
    // tell of registration instead.
    SetActive(m_padlockImage, isLive ? m_state.inFTUELock : m_state.isLocked);
    SetActive(m_superBoostRaceImage, OwnsAttemptedSuperBoost(payload));
    SetActive(m_happyHourRoundBG, Kinds::IsPvGEvent(payload.RaceEventType()) && !m_state.inFTUELock &&
                                      PVGEventManager::IsHappyHourActive());
    if (m_raceEventPrizesElement)
        m_raceEventPrizesElement->Refresh(m_state.IsOpen() && !isLive ? payload.RaceEvent() : nullptr);
}

void RaceEventElement::RefreshTexts() {
    const game::RaceEventPayload& payload = *m_raceEventPayload;
    const RaceInfo info = InfoOf(payload, m_state);
    if (m_name) ShowOrHide(m_name, RaceName(payload));
    ShowOrHide(m_nameTitle, RaceKindTitle(payload));
    ShowOrHide(m_round, RoundText(payload));
    ShowOrHide(m_eventDescription, EventDescription(payload, m_state));
    ShowOrHide(m_infoLabel, info.text);
    SetActive(m_infoIcon, info.isPower);
}

void RaceEventElement::RefreshPicture() {
    const game::RaceEventPayload& payload = *m_raceEventPayload;
    const Shared<RaceEventData> race = payload.RaceEvent();
    // The boss and the car are looked up just where the sign has an image for them. A sign without
    // those images falls back to the symbol.
    const Shared<BossData> boss = m_bossImage ? BossOf(payload) : nullptr;
    const bool lendsCar = race && Kinds::IsDailyRace(payload.RaceEventType()) && m_state.IsOpen();
    const Shared<CarData> car =
        lendsCar && m_raceTypeCarImage ? CarDatabase::GetByGUID(race->PlayerCarVariantDataGuid) : nullptr;

    SetActive(m_bossImage, boss != nullptr);
    SetActive(m_raceTypeCarImage, car != nullptr);
    SetActive(m_raceTypeImage, !boss && !car);
    // A boss goes before a lent car, and either one leaves the symbol's sprite untouched, as it is
    // switched off.
    if (boss) return LoadPicture(m_bossImage, boss->ProfileName, ScreenImageFlags::Boss);
    if (car) return LoadPicture(m_raceTypeCarImage, car->ImageName + "_Thumb", ScreenImageFlags::Car);
    SetSprite(m_raceTypeImage, RaceSymbol(payload.RaceEventType(), payload.CarClass()));
}

void RaceEventElement::RefreshDifficulty() {
    const game::RaceEventPayload& payload = *m_raceEventPayload;
    const bool isShown =
        m_difficultyImage && m_state.IsOpen() && payload.RaceEvent() && HasDifficulty(payload);
    SetActive(m_difficultyImage, isShown);
    if (!isShown) return;
    // Open to the player, but not yet rated for the selected car: the sign keeps its place for the
    // difficulty and shows the neutral sprite.
    m_difficultyImage->SetSprite(
        IsDifficultyKnown(payload)
            ? SpritesPalette::GetMapNodeDifficultySprite(GetRaceEventDifficultyIndex(payload))
            : SpritesPalette::GetSprite(SpritesPalette::Key::MapNodeDifficultyNull));
}

void RaceEventElement::OnClicked() {
    if (!m_raceEventPayload || m_state.IsHeldBack()) return;
    // Tested before m_clickedEvent, so that a sign set to start its race at once doesn't start one
    // that is unavailable. A boss's car for sale takes the same route, with the swapped payload.
    if (m_isSuperBoostForSale || IsUnavailable(*m_raceEventPayload, m_state))
        EventRouter::Route(GameUIEventCode::RaceUnavailable, m_raceEventPayload);
    else if (m_clickedEvent == ClickedEvent::RaceStarted)
        TryRaceStart(m_raceEventPayload);
    else
        EventRouter::Route(GameUIEventCode::RaceSelected, m_raceEventPayload);
}

void MapRaceEventElement::RefreshElements() {
    // Must come first: it tints the background anew and chooses the picture, and FadePictures
    // works on that result.
    RaceEventElement::RefreshElements();
    const Kind kind = m_raceEventPayload->RaceEventType();
    const Shared<EventBase> event = kind == Kind::Smash ? nullptr : LiveRaceOf(*m_raceEventPayload).event;
    SetAttractState(event && m_state.IsOpen() ? event->animationType : EventNodeAnimationType::None);
    const bool canBeBrowsed = kind == Kind::Ladder && m_raceEventPayload->CarClass() != CarClass::Road;
    // A sign without the large root shows the ordinary locked one instead. Of the three roots
    // below, the state thus selects exactly one.
    const bool isClosedCampaign = m_lockedLargeRoot && IsLapsCampaignClosed(m_raceEventPayload->CarClass());
    SetActive(m_lockedRoot, !m_state.IsOpen() && !isClosedCampaign);
    SetActive(m_lockedLargeRoot, !m_state.IsOpen() && isClosedCampaign);
    SetActive(m_unlockedRoot, m_state.IsOpen());
    if (Kinds::IsLiveEvent(kind)) ShowLiveEventLogo();
    FadePictures();
    // A closed ordinary race stays tappable, so that OnClicked can report it as unavailable. A
    // completed one doesn't, except for ladders outside Road, which can still be browsed.
    SetInteractable(m_panelButton, !m_state.IsHeldBack() && !(Kinds::IsLiveEvent(kind) && m_state.isLocked) &&
                                       (canBeBrowsed || !m_state.isCompleted));
}

void MapRaceEventElement::FadePictures() {
    const Kind kind = m_raceEventPayload->RaceEventType();
    const bool isLive = Kinds::IsLiveEvent(kind);
    // A live event fades under the tutorial's lock, and a live ladder also once it is completed.
    // Waiting for registration doesn't fade it.
    const bool isFaded = isLive ? (m_state.isLocked && m_state.inFTUELock) ||
                                      (Kinds::IsLiveLadderEvent(kind) && m_state.isCompleted)
                                : !m_state.IsOpen();
    const bool isBoss = IsBossRace(kind);
    // Full alpha is set again as well, so a sign recovers when its race opens. A closed daily race
    // gets 0.7 for symbol or car and 0.4 for the background; a closed boss race dims the boss to
    // 0.5 and leaves symbol and background at 1.
    Fade(m_bossImage, isFaded ? 0.5f : 1);
    Fade(m_raceTypeImage, !isFaded || isBoss ? 1 : isLive ? 0.5f : 0.7f);
    Fade(m_raceTypeCarImage, isFaded ? 0.7f : 1);
    Fade(m_raceTypeImageBG, isFaded && !isBoss ? 0.4f : 1);
}

// An event that has gone leaves its logo behind until the sign goes, too.
void MapRaceEventElement::ShowLiveEventLogo() {
    if (!m_liveEventLogo) return;
    if (const Shared<EventBase> event = LiveRaceOf(*m_raceEventPayload).event) {
        SetActive(m_liveEventLogo, true);
        SetActive(m_oldLogo, false);
        // This runs with each redraw, about once a second, so the logo is refreshed just when the
        // event is another object than the one shown. An event that arrives after the placeholder
        // replaces it in the same way.
        if (std::exchange(m_shownEvent, event) != event) m_liveEventLogo->Refresh(event);
    } else if (WorldMapScreen::ForceAllMapElementUnlocked && !m_shownEvent) {
        m_shownEvent = PlaceholderEvent(*m_raceEventPayload);
        m_liveEventLogo->Refresh(m_shownEvent);
    }
    // The same lock that fades a live event's pictures. Setting the default colour otherwise
    // brings the logo back when the lock ends.
    if (m_state.isLocked && m_state.inFTUELock)
        m_liveEventLogo->SetGreyScaleColor();
    else
        m_liveEventLogo->SetDefaultColor();
}

}  // namespace torvex::game
