/*
 * Small displays that screens fill by handing them values. Badge, Amount and RewardTile pass what
 * they get straight to their labels and images, so a later call simply overwrites an earlier one.
 * The others keep state between calls: ProgressBar its target and running animation, Countdown its
 * end and the last second drawn, StarRow its counts for the redraw in OnCreate, and Portrait
 * whether its plate has already made room. Sprites and currency colours come from the palettes,
 * while the fill time and the alert colour come from the styles.
 */
#include "ui/kit/elements.h"

#include "core/easing.h"
#include "engine/uikit/canvas.h"
#include "engine/uikit/layout.h"
#include "engine/uikit/styles.h"
#include "game/base/game.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

struct CurrencyLook {
    Palette::Key colour;
    SpritesPalette::Key background;
};

CurrencyLook LookOf(Currency::Type currency) {
    using Type = Currency::Type;
    using Tint = Palette::Key;
    using Back = SpritesPalette::Key;
    switch (currency) {
        case Type::Cash: return {Tint::Cash, Back::RewardItemBackgroundCash};
        case Type::Gold: return {Tint::Gold, Back::RewardItemBackgroundGold};
        case Type::CustomisationCredits:
            return {Tint::CustomisationCredits, Back::RewardItemBackgroundCustomisationCredits};
        case Type::GoldKey: return {Tint::GoldKey, Back::RewardItemBackgroundGold};
        case Type::SilverKey: return {Tint::SilverKey, Back::RewardItemBackgroundSilver};
        case Type::BronzeKey: return {Tint::BronzeKey, Back::RewardItemBackgroundBronze};
        case Type::ResourceKey: return {Tint::ResourceKey, Back::RewardItemBackgroundResourceKey};
        case Type::FusionKey: return {Tint::FusionKey, Back::RewardItemBackgroundFusionKey};
        case Type::None: break;
    }
    // None ends up here, as does a value without a case, so a tile gets a grey background instead
    // of failing.
    return {Tint::PP, Back::RewardItemBackgroundGrey};
}

}  // namespace

DESCRIBE(Badge, Component) { FIELDS(m_label); }
DESCRIBE(Amount, Component) { FIELDS(m_icon, m_label, m_tintsIcon); }
DESCRIBE(ProgressBar, Component) { FIELDS(m_fill, m_value); }
DESCRIBE(Countdown, Component) { FIELDS(m_icon, m_label, m_warns); }
DESCRIBE(StarRow, Component) { FIELDS(m_colour, m_stars, m_outOf); }
DESCRIBE(RewardTile, Component) {
    FIELDS(m_picture, m_background, m_amount, m_claimed, m_locked, m_currencyPictures, m_experiencePicture);
}

// Counts up to 99 are written out and 100 becomes "99+". Zero and negative counts switch off the
// badge's own node.
void Badge::SetCount(int count) {
    constexpr int kLargest = 99;
    GetNode()->SetActive(count > 0);
    SetText(m_label, count > kLargest ? Format("{0}+", kLargest) : std::to_string(count));
}

// ---------------------------------------------------------------- amounts

void Amount::Show(Currency::Type currency, int64_t amount) {
    SetSprite(m_icon, SpritesPalette::GetCurrencySprite(currency));
    if (m_tintsIcon) SetTint(m_icon, Palette::GetCurrencyColour(currency));
    Show(amount);
}

void Amount::Show(int64_t amount) {
    // An earlier ShowPrice may have hidden the icon, so it is switched on again here for both ways
    // of showing an amount.
    SetActive(m_icon, true);
    SetText(m_label, FormatAmount(amount));
}

void Amount::ShowPrice(const std::string& text) {
    SetActive(m_icon, false);
    SetText(m_label, text);
}

// ---------------------------------------------------------------- progress

void ProgressBar::SetValue(float share) {
    Stop(m_animation);
    m_value = Clamp01(share);
    ShowFill(m_value);
}

void ProgressBar::AnimateTo(float share) {
    // Read before SetValue moves the fill to its target. Taking the fill's place and not m_value
    // lets a call in mid-animation carry on from where the bar stands.
    const float from = m_fill ? m_fill->anchor.z : m_value;
    SetValue(share);
    // An inactive bar needs no routine, as SetValue has already put it at the target.
    if (IsActiveAndEnabled()) m_animation = Start(Animate(from));
}

Routine ProgressBar::Animate(float from) {
    const float seconds = Styles::GetNumber("motion.barFill.time");
    for (float time = 0; time < seconds; time += Clock::UnscaledStep()) {
        ShowFill(Lerp(from, m_value, Ease(Easing::ExpoOut, time / seconds)));
        co_await NextFrame();
    }
    // The last step of the loop falls short of the target, and a time of 0 skips the loop
    // altogether, so the exact value is set here.
    ShowFill(m_value);
}

void ProgressBar::ShowFill(float share) {
    if (m_fill) m_fill->anchor.z = share;
}

// ---------------------------------------------------------------- time

void Countdown::OnCreate() {
    // OnUpdate overwrites the label's tint, so the normal one is kept to return to when a new end
    // lies more than an hour off.
    if (m_label) m_normalColour = m_label->Tint();
}

void Countdown::SetEnd(DateTime end) {
    m_end = end;
    // Forgetting the shown second forces a redraw, which the direct call to OnUpdate then does
    // without waiting for the next frame.
    m_shownSeconds.reset();
    OnUpdate();
}

void Countdown::OnUpdate() {
    constexpr int64_t kLastHour = 3600;
    if (!m_end) return;
    const Duration left = *m_end - Game::ServerUtcDateTime();
    // Rounded up, so 0 appears only once the end is reached, and a past end stays at 0. With
    // 3599.2 seconds left this gives 3600, which is not yet the last hour.
    const auto seconds = static_cast<int64_t>(std::ceil(std::max(left.TotalSeconds(), 0.0)));
    // Text and tints change only with the whole second, not on each frame.
    if (std::exchange(m_shownSeconds, seconds) == seconds) return;

    const Colour colour = m_warns && seconds < kLastHour ? Styles::GetColour("alert") : m_normalColour;
    SetText(m_label, FormatCountdown(left));
    SetTint(m_label, colour);
    SetTint(m_icon, colour);
}

// ---------------------------------------------------------------- stars

void StarRow::Show(int stars, int outOf) {
    constexpr float kMissingAlpha = 0.45f;
    m_stars = stars;
    m_outOf = outOf;
    // With 3 stars out of 5 and six children, the first three are full, the next two are faint
    // outlines and the sixth is hidden. With outOf at 0 only the earned stars show. Each child
    // needs an Image.
    for (int i = 0; i < GetNode()->ChildCount(); ++i) {
        const Ref<Image> star = GetNode()->Child(i)->Find<Image>();
        SetActive(star, i < std::max(stars, outOf));
        star->SetSprite(std::string(i < stars ? "icon_star" : "icon_star_empty"));
        star->SetTint(i < stars ? m_colour : m_colour.WithAlpha(kMissingAlpha));
    }
}

void StarRow::TintStar(int index, const Colour& colour) {
    if (index >= 0 && index < GetNode()->ChildCount())
        SetTint(GetNode()->Child(index)->Find<Image>(), colour);
}

// ---------------------------------------------------------------- rewards

void RewardTile::Show(const Shared<Sprite>& picture, const Shared<Sprite>& background,
                      const std::string& amount) {
    SetSprite(m_picture, picture);
    SetSprite(m_background, background);
    SetText(m_amount, amount);
}

void RewardTile::Show(Currency::Type currency, int64_t amount) {
    // A currency without an entry passes a null picture, but its background and amount are still
    // set.
    const Asset<Sprite>* picture = m_currencyPictures.Find(currency);
    Show(picture ? picture->Get() : nullptr, SpritesPalette::GetSprite(LookOf(currency).background),
         FormatAmount(amount));
}

void RewardTile::ShowExperience(int64_t amount) {
    Show(m_experiencePicture.Get(), SpritesPalette::GetSprite(SpritesPalette::Key::RewardItemBackgroundTierD),
         FormatAmount(amount));
}

void RewardTile::SetClaimed(bool isClaimed) { SetActive(m_claimed, isClaimed); }

void RewardTile::SetLocked(bool isLocked) { SetActive(m_locked, isLocked); }

DESCRIBE(Portrait, Component) { FIELDS(m_image); }

void Portrait::Show(const std::string& picture) {
    constexpr float kIndent = 132, kWidening = 96, kShift = 72;
    const bool isShown = !picture.empty();
    GetNode()->SetActive(isShown);
    LoadPicture(m_image, picture);

    // The search takes in inactive nodes, since this node may just have been switched off and the
    // plate must still give the room back.
    const Ref<Column> plate = FindInParents<Column>(Inactive::Too);
    // The changes below are relative, so they may run only when the picture appears or goes.
    // Otherwise a second speaker would widen the plate by another 96. The plate is tested first,
    // so m_hasRoom changes only along with it.
    if (!plate || std::exchange(m_hasRoom, isShown) == isShown) return;
    const float sign = isShown ? 1 : -1;
    plate->m_padding.x += sign * kIndent;
    plate->Find<Rectangle>()->size.x += sign * kWidening;
    plate->Find<Rectangle>()->position.x += sign * kShift;
}

}  // namespace torvex::game
