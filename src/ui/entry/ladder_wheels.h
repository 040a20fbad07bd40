// The wheels with which the player browses the races of a class: its tiers, or the rounds of its boss ladder.
#pragma once

#include "engine/uikit/group.h"
#include "engine/uikit/lists/instance_container.h"
#include "engine/uikit/lists/spinner_scroll_rect.h"
#include "game/data/races/car_ladder.h"
#include "game/entry/class_tiers.h"

namespace torvex::game {

// One card of a wheel: up to two cars, and why it can't be raced. Towards the rim it shrinks and falls silent.
class LadderWheelCard : public Component {
    REGISTERED(LadderWheelCard)
public:
    void Show(const std::vector<Shared<CarData>>& cars, const Colour& stripe, bool isCompleted, bool isLocked,
              const std::string& state);
    void OnPositionChanged(float deltaToCenter);

private:
    Ref<Node> m_body;
    Ref<Graphic> m_stripe;
    Ref<Image> m_singleCarImage, m_doubleCarImageA, m_doubleCarImageB;
    Colour m_incompleteColour = Colour::kWhite, m_completedColour = Colour::kWhite;  // of the cars
    Ref<Node> m_completedCheckmarkImage, m_lockedImage;
    Ref<CanvasGroup> m_roundStateCanvasGroup;
    Ref<Label> m_roundStateText;
    float m_minScale = 0.6f, m_minScaleTValue = 0.5f;  // and the distance at which it is reached
    float m_minAlphaTextTValue = 0.5f, m_alphaTextTValueAdjust = 0.1f;
};

// ---------------------------------------------------------------- tiers

class TierEventScrollRectItem : public SpinnerScrollRectItem<ClassTier> {
    REGISTERED(TierEventScrollRectItem)
public:
    void OnPositionChanged(float deltaToCenter) override { m_card->OnPositionChanged(deltaToCenter); }

protected:
    void RefreshData(int index) override;

private:
    Ref<LadderWheelCard> m_card;
    Ref<Image> m_tierImage;
};

// Routes TierEventSelected with the index.
class TierEventScrollRect : public SpinnerScrollRect<TierEventScrollRectItem, ClassTier> {
    REGISTERED(TierEventScrollRect)
protected:
    void OnItemSelected(int index) override;
};

// ---------------------------------------------------------------- rounds

class CarLadderEventScrollRectItem : public SpinnerScrollRectItem<Shared<CarLadderRound>> {
    REGISTERED(CarLadderEventScrollRectItem)
public:
    void OnPositionChanged(float deltaToCenter) override { m_card->OnPositionChanged(deltaToCenter); }

protected:
    void RefreshData(int index) override;

private:
    Ref<LadderWheelCard> m_card;
    Ref<Label> m_roundText;
};

// Routes CarLadderRoundSelected with the round.
class CarLadderEventScrollRect
    : public SpinnerScrollRect<CarLadderEventScrollRectItem, Shared<CarLadderRound>> {
    REGISTERED(CarLadderEventScrollRect)
protected:
    void OnItemSelected(int index) override;
};

// ---------------------------------------------------------------- how far the player is

class LadderStateItemCheckmark : public Component {
    REGISTERED(LadderStateItemCheckmark)
public:
    void RefreshData(bool isComplete, bool isSelected);

private:
    Ref<Graphic> m_incompleteImage, m_completeImage;
    Colour m_selectedImageColor = Colour::kWhite, m_unselectedImageColor = Colour::kWhite.WithAlpha(0.6f);
};

// One mark for each tier or round.
class LadderStateItemBar : public InstanceContainer<LadderStateItemCheckmark> {
    REGISTERED(LadderStateItemBar)
public:
    void RefreshData(std::vector<bool> areComplete, int selectedIndex);

protected:
    void OnItemInstantiated(const Ref<LadderStateItemCheckmark>& item, int index) override;

private:
    std::vector<bool> m_areComplete;
    int m_selectedIndex = 0;
};

}  // namespace torvex::game
