// The kit's small displays. Each has a template of its name in content/templates/ui/kit.
#pragma once

#include "core/date.h"
#include "engine/uikit/image.h"
#include "engine/uikit/label.h"
#include "game/data/enums.h"

namespace torvex::game {

// How many things wait there. It hides at 0.
class Badge : public Component {
    REGISTERED(Badge)
public:
    void SetCount(int count);

private:
    Ref<Label> m_label;
};

// A currency's icon, then the amount.
class Amount : public Component {
    REGISTERED(Amount)
public:
    void Show(Currency::Type currency, int64_t amount);
    void Show(int64_t amount);                // with the icon that it has
    void ShowPrice(const std::string& text);  // real money stands alone: "$9.99"

private:
    Ref<Image> m_icon;
    Ref<Label> m_label;
    bool m_tintsIcon = true;  // in the currency's colour; off on a coloured ground
};

class ProgressBar : public Component {
    REGISTERED(ProgressBar)
public:
    float Value() const { return m_value; }
    void SetValue(float share);  // 0 to 1
    void AnimateTo(float share);

    void OnCreate() override { ShowFill(m_value); }
    void OnDisable() override { ShowFill(m_value); }

private:
    Routine Animate(float from);
    void ShowFill(float share);

    Ref<Rectangle> m_fill;
    float m_value = 0;
    RoutineHandle m_animation;
};

// The time until a moment of the server's clock. It turns to the alert colour in the last hour.
class Countdown : public Component {
    REGISTERED(Countdown)
public:
    void SetEnd(DateTime end);

    void OnCreate() override;
    void OnUpdate() override;

private:
    Ref<Graphic> m_icon;
    Ref<Label> m_label;
    bool m_warns = true;  // off where the end is good news, as for an upgrade
    Colour m_normalColour;
    std::optional<DateTime> m_end;
    std::optional<int64_t> m_shownSeconds;
};

// A car's stars.
class StarRow : public Component {
    REGISTERED(StarRow)
public:
    void Show(int stars, int outOf = 0);             // the missing ones are outlines
    void TintStar(int index, const Colour& colour);  // until the next Show

    void OnCreate() override { Show(m_stars, m_outOf); }

private:
    Colour m_colour = Colour::kWhite;
    int m_stars = 0, m_outOf = 0;
};

// Whoever speaks in a dialog, in the frame's Side slot. The plate makes room while there is a picture.
class Portrait : public Component {
    REGISTERED(Portrait)
public:
    void Show(const std::string& picture);  // empty for nobody

private:
    Ref<Image> m_image;
    bool m_hasRoom = false;
};

// One kind of reward: its picture and how much.
class RewardTile : public Component {
    REGISTERED(RewardTile)
public:
    void Show(const Shared<Sprite>& picture, const Shared<Sprite>& background, const std::string& amount);
    void Show(Currency::Type currency, int64_t amount);
    void ShowExperience(int64_t amount);
    void SetClaimed(bool isClaimed);
    void SetLocked(bool isLocked);

private:
    Ref<Image> m_picture, m_background;
    Ref<Label> m_amount;
    Ref<Node> m_claimed, m_locked;
    OrderedMap<Currency::Type, Asset<Sprite>> m_currencyPictures;
    Asset<Sprite> m_experiencePicture;
};

}  // namespace torvex::game
