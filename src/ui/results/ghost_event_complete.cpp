/*
 * Turns the claim of a finished PvG event into popup data and plays what it did to the player's
 * trophies. CreatePopupDataFromEvent fills the data, ShowResult writes the fixed texts and cuts
 * the change of trophies into moves of one band each, and PlayResult shows those moves in turn.
 * ShowResult has to run before PlayResult, which takes the first of m_moves without a check. The
 * leaderboard takes the place of the result in the same popup. The samples at the end feed the
 * popup made-up data.
 */
#include "ui/results/ghost_event_complete.h"

#include "engine/uikit/localisation/texts.h"
#include "game/data/events/live_event_util.h"
#include "game/data/wire/prizes.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/player/user_profile_manager.h"
#include "ui/ghost_events/leaderboard.h"
#include "ui/kit/elements.h"
#include "ui/kit/number_ticker.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/main/screen_manager.h"
#include "ui/results/event_popups.h"
#include "ui/rewards/sample_rewards.h"

namespace torvex::game {

using Key = LocalisationKeys;

DESCRIBE(PvGEventCompletePopupData, EventCompletePopupData) {}
DESCRIBE(PvGEventCompletePopup, EventCompletePopup) {
    FIELDS(m_playerShieldImage, m_playerPositionLabel, m_playerTrophiesAwardedLabel, m_trophiesCategoryLabel,
           m_bandChangeLabel, m_trophiesCategoryImage, m_trophiesAnimatedNumber, m_trophiesFillBar,
           m_resultRoots, m_leaderboardRoot, m_leaderboardButton, m_leaderboard);
    OPERATIONS(OnShowLeaderboard);
}

// The last two digits are checked as well as the last one, because 11, 12 and 13 take the common
// ending. 22 has ten = 2 and hundred = 22 and gives "22nd"; 111 has ten = 1 but hundred = 11 and
// falls through to "111th".
std::string OrdinalText(int32_t position) {
    const int32_t ten = position % 10, hundred = position % 100;
    const Key key = ten == 1 && hundred != 11   ? Key::POSITION_NST
                    : ten == 2 && hundred != 12 ? Key::POSITION_NND
                    : ten == 3 && hundred != 13 ? Key::POSITION_NRD
                                                : Key::POSITION_NTH;
    return LocaliseFormat(key, position);
}

// With bands from 0, 100 and 300 trophies, going from 80 to 130 gives two moves: band 0 from 80 to
// 100 with the bar from 0.8 to 1, then band 1 from 100 to 130 with the bar from 0 to 0.15. Bands
// that lie between the first and the last get no move of their own.
std::vector<TrophyBandMove> TrophyBandMove::Between(const Shared<PvGConfig>& config, int32_t before,
                                                    int32_t after) {
    const auto bandAt = [&](int32_t band) { return config ? config->GetTrophyBand(band) : nullptr; };
    const auto moveIn = [&](int32_t band, int32_t from, int32_t to) {
        const Shared<PvGTrophyBand> own = bandAt(band), next = bandAt(band + 1);
        const int32_t start = own ? own->requiredTrophies : 0;
        if (!next) return TrophyBandMove{band, from, to, 1, 1};  // it has no end, so the bar is full
        // Both ends are held within the band, so a move that leaves it stops at the border while
        // the next move goes on from there.
        from = std::clamp(from, start, next->requiredTrophies);
        to = std::clamp(to, start, next->requiredTrophies);
        // At least 1, so that two bands with the same threshold don't lead to a division by zero.
        const auto width = static_cast<float>(std::max(next->requiredTrophies - start, 1));
        return TrophyBandMove{band, from, to, static_cast<float>(from - start) / width,
                              static_cast<float>(to - start) / width};
    };
    const int32_t first = LiveEventUtil::TrophyBandIndex(config, before),
                  last = LiveEventUtil::TrophyBandIndex(config, after);
    if (first == last) return {moveIn(first, before, after)};

    // It comes in from below, or from above.
    const int32_t entry = bandAt(last > first ? last : last + 1)->requiredTrophies;
    // Going up, the last band is entered at its own threshold, with an empty bar. Going down, it
    // is entered at the threshold of the band above it, with a full bar: from 130 to 80 the second
    // move runs from 100 to 80.
    return {moveIn(first, before, after), moveIn(last, entry, after)};
}

Shared<PvGEventCompletePopupData> PvGEventCompletePopup::CreatePopupDataFromEvent(const Value& payload) {
    const auto claim = FromPayload<PvGClaim>(payload, "PvGEventCompletePopup");
    if (!claim) return nullptr;
    const auto data = Make<Data>();
    data->m_event = claim->event;
    data->m_trophiesScored = claim->score;
    data->m_position = claim->position;
    data->m_rewards = Data::HandOut(claim->prizes, claim->levelUpPrizes, claim->refunds);
    data->m_leaderboard = claim->leaderboard;
    // This is the total after the event, read from the profile and not from the claim. ShowResult
    // subtracts m_trophiesScored from it to get the total before, so the profile must already
    // include the result.
    data->m_trophies = Game::UserProfileManager()->Trophies();
    return data;
}

void PvGEventCompletePopup::ShowResult() {
    const auto data = m_popupData.As<Data>();
    if (!data) return;
    // The result comes first even when there is a leaderboard; the button for it appears only if
    // the claim brought one.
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
    // Puts the first band in place before PlayResult starts, which shows the same move again from
    // its beginning.
    Show(m_moves.front());
}

void PvGEventCompletePopup::Show(const TrophyBandMove& move) {
    SetText(m_trophiesCategoryLabel, TrophyBandName(move.band));
    LoadPicture(m_trophiesCategoryImage, BigTrophyPicture(move.band), ScreenImageFlags::PvG);
    // The ticker is given the end of the move first and its start second.
    if (m_trophiesAnimatedNumber) m_trophiesAnimatedNumber->RefreshData(move.to, move.from);
    if (!m_trophiesFillBar) return;
    // The bar is set back to the start of this move before it is animated; otherwise it would run
    // on from where the band before left it.
    m_trophiesFillBar->SetValue(move.barFrom);
    m_trophiesFillBar->AnimateTo(move.barTo);
}

Routine PvGEventCompletePopup::PlayResult() {
    constexpr double kSecondsPerBand = 0.9;
    // A copy, because the loop holds references into the list across co_await, and ShowResult may
    // assign m_moves anew in the meantime.
    const std::vector<TrophyBandMove> moves = m_moves;
    // Compares the ends of the whole change, so an event that left the total as it was plays
    // without the ticking.
    m_isTicking = moves.front().from != moves.back().to;
    if (m_isTicking) PlaySound(SoundClipNames::PvGTrophyTickingLoop);
    for (const TrophyBandMove& move : moves) {
        // Can't be true for the first move. A second one exists only if the band changed, so the
        // label and its sound come once at most.
        if (move.band != moves.front().band) {
            const bool isUp = move.band > moves.front().band;
            SetText(m_bandChangeLabel,
                    Localise(isUp ? Key::PVG_COMPLETE_TIER_UP : Key::PVG_COMPLETE_TIER_DOWN));
            PlaySound(isUp ? SoundClipNames::PvGTierUp : SoundClipNames::PvGTierDown);
        }
        Show(move);
        co_await RealSeconds(kSecondsPerBand);
    }
    StopTicking();
}

void PvGEventCompletePopup::StopTicking() {
    // The flag is cleared as it is read, so the stop goes out once, although both the end of
    // PlayResult and the closing of the popup come here.
    if (!std::exchange(m_isTicking, false)) return;
    EventRouter::Route(VantorAudioEventCode::StopOneShotSound, SoundClipNames::PvGTrophyTickingLoop);
}

void PvGEventCompletePopup::OnWillTransitionOut() {
    EventCompletePopup::OnWillTransitionOut();
    // Needed when the popup closes while PlayResult is still counting, since its own call at the
    // end may then not be reached.
    StopTicking();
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
    // Three at the top and a playerZoneStart of 4 follow on directly, so there is no gap; from 5
    // on at least one place is missing between them. Without a gap both the index of the gap and
    // the place after it are passed as -1.
    const bool hasGap = !board.playerZone.IsEmpty() && board.playerZoneStart >= board.top.Count() + 2;
    m_leaderboard->Init(
        entries,
        Game::PVGEventManager()->RewardTrophyGroupForTrophies(data->m_event.As<PvGEvent>(), data->m_trophies),
        hasGap ? board.top.Count() : -1, hasGap ? board.playerZoneStart : -1);
}

namespace {

Shared<ContextLeaderboard> SampleLeaderboard() {
    const auto board = Make<ContextLeaderboard>();
    const auto add = [](auto& entries, std::initializer_list<const char*> names, int64_t points) {
        entries = List<Shared<PvGLeaderboardEntry>>::New();
        for (const char* name : names) {
            const auto entry = Make<PvGLeaderboardEntry>();
            entry->socialName = name;
            // Lowered before it is stored, so the top three get 1865, 1830 and 1795. With
            // playerZoneStart at 41 the sample has a gap after the third entry.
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
    // With 64 trophies won, the count starts at 1418.
    data->m_trophies = 1'482;
    data->m_trophiesScored = 64;
    data->m_leaderboard = SampleLeaderboard();
    data->m_rewards = {SampleReward(RewardType::Cash), SampleReward(RewardType::Gold),
                       SampleReward(RewardType::Resource), SampleReward(RewardType::SilverKeys),
                       SampleReward(RewardType::Car)};
    return data;
}

// The leaderboard sample calls the handler directly, which works because SampleGhostEvent fills
// m_leaderboard; without one the handler returns at once.
const ScreenSample kSamples[] = {
    ScreenSample({.name = PopupNames::PvGEventCompletePopup, .data = SampleGhostEvent}),
    ScreenSample({.name = PopupNames::PvGEventCompletePopup,
                  .variant = "last",
                  .data = SampleGhostEvent,
                  .until = PvGEventCompletePopup::SkipToButtons}),
    ScreenSample(
        {.name = PopupNames::PvGEventCompletePopup,
         .variant = "leaderboard",
         .data = SampleGhostEvent,
         .then =
             [] { ScreenManager::Get()->CurrentPopup().As<PvGEventCompletePopup>()->OnShowLeaderboard(); },
         .until = PvGEventCompletePopup::SkipToButtons}),
};

}  // namespace

}  // namespace torvex::game
