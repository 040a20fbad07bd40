/*
 * Checks number labels and fill bars that move to a target over several frames. Each test builds a
 * small screen from a text of components, sets a target, lets time run and then reads the label,
 * the image's fill or the sounds sent through the global router. A number and its label sit on one
 * node, as do a bar and its image, so one is found from the other.
 */
#include "engine/uikit/widgets/animated_number.h"

#include "engine/uikit/image.h"
#include "engine/uikit/screen.h"

namespace torvex {
namespace {

class AnimatedNumbers : public UiTest {
protected:
    static Ref<AnimatedNumber> Number(const std::string& fields) {
        return Show("  - {node: Number, components: [VantorText, {AnimatedNumber: {" + fields + "}}]}")
            ->FindInChildren<AnimatedNumber>();
    }
    static std::string TextOf(const Ref<AnimatedNumber>& number) { return number->Find<Label>()->GetText(); }
};

TEST_F(AnimatedNumbers, MoveToTheirTargetInGameTime) {
    const auto number = Number("m_mode: ValueOverTime, m_commaSeparatedFormat: true, m_format: \"+{0}\"");
    EXPECT_EQ(TextOf(number), "+0");
    number->SetTargetValue(12'500);
    RunFor(0.1);
    const float onItsWay = number->CurrentValue();
    EXPECT_TRUE(onItsWay > 0 && onItsWay < 12'500) << onItsWay;
    Clock::SetScale(0);
    RunFor(0.5);
    EXPECT_EQ(number->CurrentValue(), onItsWay);
    Clock::SetScale(1);
    RunFor(1);
    EXPECT_EQ(TextOf(number), "+12,500");

    number->m_instant = true;
    number->SetTargetValue(7);
    App::RunFrame();
    EXPECT_EQ(TextOf(number), "+7");
}

TEST_F(AnimatedNumbers, AreWholeBetweenWholeEnds) {
    // Halfway from 0 to 5 is 2.5, shown as the whole number 2 because both ends are whole. From
    // 0.5 it is 0.5 + 4.5 / 2 = 2.75, and the fraction stays.
    for (const auto& [start, shown] : {std::pair{0.0f, "2"}, {0.5f, "2.75"}}) {
        const auto number = Number("m_mode: LerpOverTime");
        number->SetStartEnd(start, 5);
        number->SetLerpTarget(0.5f);
        RunFor(1.1);
        EXPECT_EQ(TextOf(number), shown);
    }
}

TEST_F(AnimatedNumbers, SoundEachStepAndTheLastOne) {
    std::vector<SoundClipNames> sounds;
    const RouterSubscription subscription = EventRouter::Global().Subscribe(
        [&](const Value& sound) { sounds.push_back(sound.As<SoundClipNames>()); },
        std::vector<EventCode>{VantorAudioEventCode::PlayOneShotSound});
    const auto number = Number(
        "m_mode: LerpOverTime, m_endValue: 1000, m_soundWhenNumberChange: Back, m_soundWhenReachTarget: "
        "Confirm");
    number->SetLerpTarget(1);
    RunFor(1.1);
    EXPECT_EQ(TextOf(number), "1000");
    ASSERT_GT(sounds.size(), 5u);
    EXPECT_EQ(sounds.back(), SoundClipNames::Confirm);
    // The step that reaches the target sounds Confirm in place of Back, so all the others are
    // Back.
    EXPECT_EQ(std::ranges::count(sounds, SoundClipNames::Back), std::ssize(sounds) - 1);
}

TEST_F(AnimatedNumbers, ABarFillsBetweenItsMarks) {
    const auto bar =
        Show("  - {node: Bar, components: [Image, {AnimatedFillBar: {m_mode: LerpOverTime, m_fill: .}}]}")
            ->FindInChildren<AnimatedFillBar>();
    bar->SetProgressTarget(0.5f);
    RunFor(1.1);
    // Both expected fills fit 0.3 + 0.7 * progress: 0.5 gives 0.65, and 0.65 as the next progress
    // gives 0.755.
    EXPECT_NEAR(bar->Find<Image>()->Fill(), 0.65f, 1e-5f);
    bar->m_instant = true;
    bar->SetProgressTarget(bar->Find<Image>()->Fill());  // a progress that equals the old fill
    App::RunFrame();
    EXPECT_NEAR(bar->Find<Image>()->Fill(), 0.755f, 1e-5f);
}

}  // namespace
}  // namespace torvex
