#include "ui/results/event_complete.h"

#include "core/easing.h"
#include "core/letter_case.h"
#include "engine/uikit/localisation/texts.h"
#include "game/audio/audio_manager.h"
#include "game/base/game.h"
#include "game/data/api/milestones.h"
#include "game/data/events/live_event_util.h"
#include "game/live_events/milestone_event_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/scenery/animation_effects.h"
#include "ui/ghost_events/leaderboard.h"
#include "ui/kit/elements.h"
#include "ui/kit/frame.h"
#include "ui/kit/number_ticker.h"
#include "ui/kit/palette.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/live_events/event_logo.h"
#include "ui/main/screen_manager.h"
#include "ui/results/event_popups.h"
#include "ui/rewards/reward_item.h"
#include "ui/rewards/sample_rewards.h"

namespace torvex::game {

using Key = LocalisationKeys;

DESCRIBE(EventCompletePopupData, VantorPopupData) {}
DESCRIBE(EventCompletePopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_frameColour, m_eventName, m_eventLogo, m_rewardItems, m_screenShake,
           m_tapToContinue, m_noRewards, m_buttons);
    OPERATIONS(OnTapToContinue);
}
DESCRIBE(PvGEventCompletePopupData, EventCompletePopupData) {}
DESCRIBE(PvGEventCompletePopup, EventCompletePopup) {
    FIELDS(m_playerShieldImage, m_playerPositionLabel, m_playerTrophiesAwardedLabel, m_trophiesCategoryLabel,
           m_bandChangeLabel, m_trophiesCategoryImage, m_trophiesAnimatedNumber, m_trophiesFillBar,
           m_resultRoots, m_leaderboardRoot, m_leaderboardButton, m_leaderboard);
    OPERATIONS(OnShowLeaderboard);
}
DESCRIBE(MilestoneEventCompletePopupData, EventCompletePopupData) {}
DESCRIBE(MilestoneEventCompletePopup, EventCompletePopup) {
    FIELDS(m_playerMilestoneReachedLabel, m_totalMilestonesLabel, m_milestonesCompletedShadow,
           m_allMilestonesCompleteColor, m_oneMilestoneIncompleteColor,
           m_moreThanOneMilestoneIncompleteColor);
}

// ---------------------------------------------------------------- what both share

namespace {

// Gives everything to its manager. Cars and new levels are revealed later, the rest is for this popup's cards.
RewardItemData::Items HandOut(const Shared<Prizes>& eventPrizes, const Shared<Prizes>& levelUpPrizes,
                              const Shared<Refunds>& refunds) {
    Game& game = *Game::Get();
    if (eventPrizes) eventPrizes->BroadcastNetworkReceivedEvents();
    if (levelUpPrizes) {
        const auto levelUp = RewardItemData::GetRewardsDataList(levelUpPrizes, refunds);
        game.AddPendingCarsFromRewards(PendingCarsToReveal::LevelUpCars, levelUp);
        game.SetPendingLevelUpRewards(levelUp, refunds);
    }
    const auto rewards = RewardItemData::GetRewardsDataList(eventPrizes, refunds);
    game.AddPendingCarsFromRewards(PendingCarsToReveal::PrizeCars, rewards);
    return rewards;
}

template <class T>
Shared<T> RecordAt(const List<Value>& items, int index) {
    return items[index].If<Shared<T>>().value_or(nullptr);
}

}  // namespace

bool EventCompletePopup::HasCarReward() const {
    return m_popupData && std::ranges::any_of(m_popupData->m_rewards, [](const auto& reward) {
               return reward->m_type == RewardType::Car && reward->m_id.IsValid();
           });
}

void EventCompletePopup::RefreshContent(const Value& payload) {
    if (!payload.Is<List<Value>>()) return;
    BlurredPopupBase::RefreshContent(payload);
    m_numRewardsShown = 0;
    SetActive(m_tapToContinue, false);
    SetButtonsAlpha(0);
    for (const Ref<RewardItem>& card : m_rewardItems) SetActive(card, false);
    if (!m_popupData || !m_popupData->m_event) return;

    const EventBase& event = *m_popupData->m_event;
    SetText(m_eventName, event.name.value_or(""));
    if (m_eventLogo) m_eventLogo->Refresh(m_popupData->m_event);
    if (m_frameColour && event.backImageColour) m_frameColour->SetColour(*event.backImageColour);
    SetActive(m_noRewards, m_popupData->m_rewards.IsEmpty());
    ShowResult();
    if (!m_SFXPvGCompleteUI) m_SFXPvGCompleteUI = Instantiate("SFXPvGCompleteUI", GetNode());
}

void EventCompletePopup::OnWillTransitionIn() {
    BlurredPopupBase::OnWillTransitionIn();
    AudioManager::StopMusic();
}

void EventCompletePopup::OnHasTransitionedIn() {
    BlurredPopupBase::OnHasTransitionedIn();
    m_sequence = Start(Play());
}

void EventCompletePopup::OnWillTransitionOut() {
    BlurredPopupBase::OnWillTransitionOut();
    Stop(m_sequence);
    AudioManager::StartMusic();
    SetButtonsAlpha(0);
}

void EventCompletePopup::OnHasTransitionedOut() {
    BlurredPopupBase::OnHasTransitionedOut();
    if (m_SFXPvGCompleteUI) Destroy(std::exchange(m_SFXPvGCompleteUI, nullptr));
}

Routine EventCompletePopup::PlayResult() { co_return; }

Routine EventCompletePopup::Play() {
    co_await PlayResult();
    co_await ShowPage();
}

// The cards come one after the other; then a tap is awaited, or the buttons fade in.
Routine EventCompletePopup::ShowPage() {
    constexpr double kSecondsPerCard = 0.25, kTapToContinueDelay = 0.2;
    constexpr float kButtonsFadeInTime = 0.2f;
    const RewardItemData::Items rewards = m_popupData ? m_popupData->m_rewards : RewardItemData::Items();
    for (const Ref<RewardItem>& card : m_rewardItems) SetActive(card, false);
    for (const Ref<RewardItem>& card : m_rewardItems) {
        if (m_numRewardsShown == rewards.Count()) break;
        const Shared<RewardItemData>& reward = rewards[m_numRewardsShown++];
        SetActive(card, true);
        card->RefreshData(reward);
        PlaySound(RevealSoundOf(reward));
        if (m_screenShake) m_screenShake->DoScreenShake(0);
        co_await RealSeconds(kSecondsPerCard);
    }

    if (m_numRewardsShown < rewards.Count()) {
        co_await RealSeconds(kTapToContinueDelay);
        co_return SetActive(m_tapToContinue, true);
    }
    for (float elapsed = 0; elapsed < kButtonsFadeInTime; elapsed += Clock::UnscaledStep()) {
        SetButtonsAlpha(Ease(Easing::SineIn, elapsed / kButtonsFadeInTime));
        co_await NextFrame();
    }
    SetButtonsAlpha(1);
}

void EventCompletePopup::SetButtonsAlpha(float alpha) {
    if (!m_buttons) return;
    m_buttons->SetAlpha(alpha);
    m_buttons->m_isInteractable = m_buttons->m_blocksRaycasts = alpha == 1;
}

void EventCompletePopup::OnTapToContinue() {
    if (!m_tapToContinue || !m_tapToContinue->IsActiveSelf()) return;
    SetActive(m_tapToContinue, false);
    m_sequence = Start(ShowPage());
}

void EventCompletePopup::OnBackButton() {
    if (m_buttons && m_buttons->Alpha() == 1) return Close();
    OnTapToContinue();
}

// ---------------------------------------------------------------- against ghosts

std::string OrdinalText(int32_t position) {
    const int32_t ten = position % 10, hundred = position % 100;
    const Key key = ten == 1 && hundred != 11   ? Key::POSITION_NST
                    : ten == 2 && hundred != 12 ? Key::POSITION_NND
                    : ten == 3 && hundred != 13 ? Key::POSITION_NRD
                                                : Key::POSITION_NTH;
    return LocaliseFormat(key, position);
}

std::vector<TrophyBandMove> TrophyBandMove::Between(const Shared<PvGConfig>& config, int32_t before,
                                                    int32_t after) {
    const auto bandAt = [&](int32_t band) { return config ? config->GetTrophyBand(band) : nullptr; };
    const auto moveIn = [&](int32_t band, int32_t from, int32_t to) {
        const Shared<PvGTrophyBand> own = bandAt(band), next = bandAt(band + 1);
        const int32_t start = own ? own->requiredTrophies : 0;
        if (!next) return TrophyBandMove{band, from, to, 1, 1};  // it has no end, so the bar is full
        from = std::clamp(from, start, next->requiredTrophies);
        to = std::clamp(to, start, next->requiredTrophies);
        const auto width = static_cast<float>(std::max(next->requiredTrophies - start, 1));
        return TrophyBandMove{band, from, to, static_cast<float>(from - start) / width,
                              static_cast<float>(to - start) / width};
    };
    const int32_t first = LiveEventUtil::TrophyBandIndex(config, before),
                  last = LiveEventUtil::TrophyBandIndex(config, after);
    if (first == last) return {moveIn(first, before, after)};

    // It comes in from below, or from above.
    const int32_t entry = bandAt(last > first ? last : last + 1)->requiredTrophies;
    return {moveIn(first, before, after), moveIn(last, entry, after)};
}

Shared<PvGEventCompletePopupData> PvGEventCompletePopup::CreatePopupDataFromEvent(const Value& payload) {
    constexpr int kItems =
        8;  // event, player, score, position, level-up prizes, prizes, refunds, leaderboard
    const auto items = payload.If<List<Value>>();
    if (!items || items->Count() != kItems) return nullptr;
    const auto data = Make<Data>();
    data->m_event = RecordAt<EventBase>(*items, 0);
    data->m_trophiesScored = (*items)[2].If<int32_t>().value_or(0);
    data->m_position = (*items)[3].If<int32_t>().value_or(0);
    data->m_rewards =
        HandOut(RecordAt<Prizes>(*items, 5), RecordAt<Prizes>(*items, 4), RecordAt<Refunds>(*items, 6));
    data->m_leaderboard = RecordAt<ContextLeaderboard>(*items, 7);
    const auto& profile = Game::UserProfileManager()->UserProfile();
    data->m_trophies = profile ? profile->trophies : 0;
    return data;
}

void PvGEventCompletePopup::ShowResult() {
    const auto data = m_popupData.As<Data>();
    if (!data) return;
    SetLeaderboardShown(false);
    SetActive(m_leaderboardButton, data->m_leaderboard != nullptr);
    LoadPicture(m_playerShieldImage, "Event_backing_04", ScreenImageFlags::PvG,
                data->m_event->backImageColour ? data->m_event->backImageColour->ToColor() : Colour::kWhite);
    SetText(m_playerPositionLabel, OrdinalText(data->m_position));
    SetText(m_playerTrophiesAwardedLabel, data->m_trophiesScored > 0 ? FormatGain(data->m_trophiesScored)
                                                                     : FormatAmount(data->m_trophiesScored));
    m_moves = TrophyBandMove::Between(Game::PVGEventManager()->PvGConfig(),
                                      data->m_trophies - data->m_trophiesScored, data->m_trophies);
    SetText(m_bandChangeLabel, "");
    Show(m_moves.front());
}

void PvGEventCompletePopup::Show(const TrophyBandMove& move) {
    SetText(m_trophiesCategoryLabel, TrophyBandName(move.band));
    LoadPicture(m_trophiesCategoryImage, BigTrophyPicture(move.band), ScreenImageFlags::PvG);
    if (m_trophiesAnimatedNumber) m_trophiesAnimatedNumber->RefreshData(move.to, move.from);
    if (!m_trophiesFillBar) return;
    m_trophiesFillBar->SetValue(move.barFrom);
    m_trophiesFillBar->AnimateTo(move.barTo);
}

Routine PvGEventCompletePopup::PlayResult() {
    constexpr double kSecondsPerBand = 0.9;
    for (const TrophyBandMove& move : std::vector(m_moves)) {
        if (move.band != m_moves.front().band)
            SetText(m_bandChangeLabel,
                    Localise(move.band > m_moves.front().band ? Key::PVG_COMPLETE_TIER_UP
                                                              : Key::PVG_COMPLETE_TIER_DOWN));
        Show(move);
        co_await RealSeconds(kSecondsPerBand);
    }
}

void PvGEventCompletePopup::SetLeaderboardShown(bool isShown) {
    for (const Ref<Node>& root : m_resultRoots) SetActive(root, !isShown);
    SetActive(m_leaderboardRoot, isShown);
}

// The best, and behind a gap those around the player.
void PvGEventCompletePopup::OnShowLeaderboard() {
    const auto data = m_popupData.As<Data>();
    if (!data || !data->m_leaderboard || !m_leaderboard) return;
    SetLeaderboardShown(true);
    SetActive(m_leaderboardButton, false);

    const ContextLeaderboard& board = *data->m_leaderboard;
    auto entries = PvGEventLeaderboardScrollRect::Entries::New();
    for (const auto& entry : board.top) entries.Add(entry);
    for (const auto& entry : board.playerZone) entries.Add(entry);
    const bool hasGap = !board.playerZone.IsEmpty() && board.playerZoneStart >= board.top.Count() + 2;
    m_leaderboard->Init(
        entries,
        Game::PVGEventManager()->RewardTrophyGroupForTrophies(data->m_event.As<PvGEvent>(), data->m_trophies),
        hasGap ? board.top.Count() : -1, hasGap ? board.playerZoneStart : -1);
}

// ---------------------------------------------------------------- milestones

Shared<MilestoneEventCompletePopupData> MilestoneEventCompletePopup::CreatePopupDataFromEvent(
    const Value& payload) {
    const auto items = payload.If<List<Value>>();
    if (!items || items->Count() != 3) {
        Debug::LogError("MilestoneEventCompletePopup:CreatePopupDataFromEvent expected three items");
        return nullptr;
    }
    const auto event = RecordAt<MilestoneEvent>(*items, 0);
    const auto claim = RecordAt<MilestoneEventClaimPrizesResponse>(*items, 1);
    if (!event || !claim) {
        Debug::LogError(
            "MilestoneEventCompletePopup:CreatePopupDataFromEvent - argument `milestoneEvent` or "
            "`claimPrizesResponse` was null");
        return nullptr;
    }
    const auto data = Make<Data>();
    data->m_event = event;
    data->m_rewards = HandOut(claim->eventPrizes, claim->levelUpPrizes, claim->refunds);
    data->PlayerData = claim->completedMilestoneEventPlayerData;
    data->PlayerCompletedEvent = (*items)[2].If<bool>().value_or(false);
    return data;
}

int32_t MilestoneEventCompletePopup::GetHighestMilestoneCompleted(
    const MilestoneEvent& event, const MilestoneEventCompletedPlayerData& player) {
    if (player.highestStageIndex >= event.stages.Count()) return event.stages.Count();
    const Shared<MilestoneStage>& stage = event.stages[std::max(player.highestStageIndex, 0)];
    const bool isStageDone =
        player.highestLevelIndex != -1 && stage && stage->levels.Count() == player.highestLevelIndex + 1;
    return player.highestStageIndex + (isStageDone ? 1 : 0);
}

void MilestoneEventCompletePopup::ShowResult() {
    const auto event = m_popupData->m_event.As<MilestoneEvent>();
    const auto data = m_popupData.As<Data>();
    if (!event || !data) return;
    SetText(m_playerMilestoneReachedLabel,
            std::to_string(data->PlayerData ? GetHighestMilestoneCompleted(*event, *data->PlayerData) : 0));
    SetText(m_totalMilestonesLabel, Format("/ {0}", event->stages.Count()));
    if (!m_milestonesCompletedShadow || !data->PlayerData) return;
    const int32_t missing = event->stages.Count() - data->PlayerData->highestStageIndex;
    m_milestonesCompletedShadow->m_colour = missing == 0   ? m_allMilestonesCompleteColor
                                            : missing == 1 ? m_oneMilestoneIncompleteColor
                                                           : m_moreThanOneMilestoneIncompleteColor;
    m_milestonesCompletedShadow->Redraw();
}

void ShowFinishedEvent(GameEventCode code, const Value& payload) {
    if (code == GameEventCode::PVG_ClaimedPrizes) {
        if (const auto data = PvGEventCompletePopup::CreatePopupDataFromEvent(payload))
            Navigation::OpenPopup(PopupNames::PvGEventCompletePopup, data);
    } else if (code == GameEventCode::Milestone_Completed) {
        if (const auto data = MilestoneEventCompletePopup::CreatePopupDataFromEvent(payload))
            Navigation::OpenPopup(PopupNames::MilestoneEventCompletePopup, data);
    } else if (const auto items = payload.If<List<Value>>(); items && items->Count() >= 2) {
        const auto ladder = RecordAt<LadderEvent>(*items, 0);
        const auto entry = RecordAt<LadderEventPlayerData>(*items, 1);
        if (ladder && entry)
            Navigation::OpenPopup(PopupNames::PvELadderEventEndedPopup,
                                  Make<PvELadderEventEndedPopupData>(ladder, entry));
    }
}

// ---------------------------------------------------------------- samples

namespace {

Shared<ContextLeaderboard> SampleLeaderboard() {
    const auto board = Make<ContextLeaderboard>();
    const auto add = [](auto& entries, std::initializer_list<const char*> names, int64_t points) {
        entries = List<Shared<PvGLeaderboardEntry>>::New();
        for (const char* name : names) {
            const auto entry = Make<PvGLeaderboardEntry>();
            entry->socialName = name;
            entry->eventScore = points -= 35;
            entries.Add(entry);
        }
    };
    add(board->top, {"Rosa", "Milo", "Juno"}, 1'900);
    add(board->playerZone, {"Ines", "Otto", "Kasimir"}, 1'100);
    board->playerZoneStart = 41;
    return board;
}

Value SampleGhostEvent() {
    const auto data = Make<PvGEventCompletePopupData>();
    const auto event = Make<PvGEvent>();
    event->name = "Harbour Duel";
    data->m_event = event;
    data->m_position = 3;
    data->m_trophies = 1'482;
    data->m_trophiesScored = 64;
    data->m_leaderboard = SampleLeaderboard();
    data->m_rewards = {SampleReward(RewardType::Cash), SampleReward(RewardType::Gold),
                       SampleReward(RewardType::Resource), SampleReward(RewardType::SilverKeys),
                       SampleReward(RewardType::Car)};
    return data;
}

Shared<MilestoneEventCompletePopupData> SampleMilestones(RewardItemData::Items rewards) {
    const auto data = Make<MilestoneEventCompletePopupData>();
    const auto event = Make<MilestoneEvent>();
    event->name = "Coast Miles";
    event->stages = List<Shared<MilestoneStage>>::New();
    for (int stage = 0; stage < 9; ++stage) event->stages.Add(Make<MilestoneStage>());
    data->m_event = event;
    data->PlayerData = Make<MilestoneEventCompletedPlayerData>();
    data->PlayerData->highestStageIndex = rewards.IsEmpty() ? 0 : 3;
    data->PlayerData->highestLevelIndex = -1;
    data->m_rewards = std::move(rewards);
    return data;
}

Value SampleMilestonesReached() {
    return SampleMilestones({SampleReward(RewardType::Gold), SampleReward(RewardType::Cash)});
}

// With every kind of prize that such an event may have.
Value MadeUpMilestones() {
    const auto& looks = *Game::CarCustomisationDatabase();
    const auto data = SampleMilestones(
        {Make<RewardItemData>(RewardType::Cash, 15'000), Make<RewardItemData>(RewardType::Gold, 250),
         Make<RewardItemData>(RewardType::SilverKeys, 75), Make<RewardItemData>(RewardType::ResourceKeys, 35),
         Make<RewardItemData>(RewardType::Customisation, looks.CarCaliperColoursTable().Records()[1]->Key(),
                              1),
         SampleReward(RewardType::Customisation), Make<RewardItemData>(RewardType::XP, 3'750),
         Make<RewardItemData>(RewardType::ClubPoints, 22'775), SampleReward(RewardType::Car),
         Make<RewardItemData>(RewardType::BronzeKeys, 185),
         Make<RewardItemData>(RewardType::Car, CarDatabase::GetAllByTier(4)[0]->Guid)});
    EventBase& event = *data->m_event;
    event.name = "Milestone Test";
    event.backImageColour = Make<ColorDto>(Colour{0, 0, 1, 1});
    event.frontImageType = EventForegroundImageType::Tier;
    event.frontImageValue = "1";
    return data;
}

const ScreenSample kSamples[] = {
    ScreenSample({.name = PopupNames::PvGEventCompletePopup, .data = SampleGhostEvent}),
    ScreenSample(
        {.name = PopupNames::PvGEventCompletePopup,
         .variant = "leaderboard",
         .data = SampleGhostEvent,
         .then =
             [] { ScreenManager::Get()->CurrentPopup().As<PvGEventCompletePopup>()->OnShowLeaderboard(); }}),
    ScreenSample({.name = PopupNames::MilestoneEventCompletePopup, .data = SampleMilestonesReached}),
    ScreenSample({.name = PopupNames::MilestoneEventCompletePopup,
                  .variant = "nothing",
                  .data = [] { return SampleMilestones({}); }}),
};

}  // namespace

void MilestoneEventCompletePopup::DebugShowFakePopup(const Shared<MilestoneEvent>& event,
                                                     bool withPlayerProgress) {
    if (!event) return Navigation::OpenPopup(PopupNames::MilestoneEventCompletePopup, MadeUpMilestones());

    const MilestoneEventManager& manager = *Game::MilestoneEventManager();
    const auto entry = manager.GetPlayerData(event);
    const auto& settings = RewardAggregator::DefaultAggregatorSettings();
    const auto data = Make<Data>();
    data->m_event = event;
    data->m_rewards = RewardItemData::Items::New();
    if (withPlayerProgress)
        data->m_rewards = manager.GetAccruedMilestoneStageRewards(event, settings);
    else
        manager.RewardAggregator()->Aggregate(event, data->m_rewards, settings);
    data->PlayerData = Make<MilestoneEventCompletedPlayerData>();
    data->PlayerData->highestLevelIndex = -1;
    data->PlayerData->highestStageIndex = !withPlayerProgress ? event->stages.Count()
                                          : entry             ? entry->currentStage
                                                              : 0;
    Navigation::OpenPopup(PopupNames::MilestoneEventCompletePopup, data);
}

}  // namespace torvex::game
