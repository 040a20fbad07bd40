/*
 * Opens the rewards popup over this screen once the transition in is over, and waits for it to
 * close. The popup's close callback calls GoOn, which starts the next race if the data has one and
 * quits otherwise. Without data or prizes it goes on at once.
 */
#include "ui/results/bonus_rewards_screen.h"

#include "ui/kit/screen_sample.h"
#include "ui/rewards/sample_rewards.h"

namespace torvex::game {

DESCRIBE(BonusRewardsScreenData, Record) {}
DESCRIBE(BonusRewardsScreen, ResultScreenBase) {}

void BonusRewardsScreen::RefreshContent(const Value& payload) {
    ResultScreenBase::RefreshContent(payload);
    // A payload without such data leaves the data already held in place.
    if (const auto data = Navigation::DataOf<Data>(payload, NameText())) m_data = data;
}

// The rewards popup shows the refunds and the converted club points itself, and closes last.
void BonusRewardsScreen::OnHasTransitionedIn() {
    ResultScreenBase::OnHasTransitionedIn();
    if (!m_data || !m_data->m_prizes) return GoOn();
    m_data->m_prizes->m_closeCallback = [self = Ref(this)] {
        if (self) self->GoOn();
    };
    PlaySound(SoundClipNames::RaceResultsBonusSpinners);
    Navigation::OpenPopup(PopupNames::RewardsPopup, m_data->m_prizes);
}

void BonusRewardsScreen::GoOn() {
    // Taken out first, so the same prizes can't be opened again without another refresh; the local
    // pointer keeps the next race's payload alive meanwhile.
    const Shared<Data> data = std::exchange(m_data, nullptr);
    if (data && data->m_nextRaceEventPayload)
        DoNextRace(data->m_nextRaceEventPayload);
    else
        Quit();
}

namespace {

Value SamplePrizes() {
    const auto data = Make<BonusRewardsScreenData>();
    data->m_prizes = Make<RewardsPopupData>();
    data->m_prizes->m_rewards = {SampleReward(RewardType::Resource)};
    return data;
}

const ScreenSample kSample({.name = ScreenNames::BonusRewardsScreen,
                            .data = SamplePrizes,
                            .opens = PopupNames::RewardsPopup});

}  // namespace

}  // namespace torvex::game
