#include "engine/uikit/widgets/animated_number.h"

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
    for (const auto& [start, shown] : {std::pair{0.0f, "2"}, {0.5f, "2.75"}}) {
        const auto number = Number("m_mode: LerpOverTime");
        number->SetStartEnd(start, 5);
        number->SetLerpTarget(0.5f);
        RunFor(1.1);
        EXPECT_EQ(TextOf(number), shown);
    }
}

}  // namespace
}  // namespace torvex
